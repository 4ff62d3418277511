#pragma once
#include "HyxPCurve.h"

class HyxPEllipse : public HyxPCurve {
  HyxDeclareInterface(HyxPEllipse, HyxPCurve)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetAxisAngle() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void GetCenter(HyxSurParam&) const = 0;
};
