#pragma once
#include "HyxProfileSurface.h"

struct HyxMathAxis;

class HyxRevolutionSurface : public HyxProfileSurface {
  HyxDeclareInterface(HyxRevolutionSurface, HyxProfileSurface)

  virtual void GetAxis(HyxMathAxis&) const = 0;
  virtual double GetStartAngle() const = 0;   // radians
  virtual double GetEndAngle() const = 0;
};
