#pragma once
#include "HyxPCurve.h"

class HyxPCircle : public HyxPCurve {
  HyxDeclareInterface(HyxPCircle, HyxPCurve)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void GetCenter(HyxSurParam&) const = 0;
};
