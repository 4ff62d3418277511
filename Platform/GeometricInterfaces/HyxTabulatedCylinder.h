#pragma once
#include "HyxProfileSurface.h"

class HyxTabulatedCylinder : public HyxProfileSurface {
  HyxDeclareInterface(HyxTabulatedCylinder, HyxProfileSurface)

  virtual void GetDirection(HyxMathDirection&) const = 0;
  virtual double GetStart() const = 0;
  virtual double GetEnd() const = 0;
};
