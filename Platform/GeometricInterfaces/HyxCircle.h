#pragma once
#include "HyxConic.h"

class HyxCircle : public HyxConic {
  HyxDeclareInterface(HyxCircle, HyxConic)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void SetRadius(double) = 0;
  virtual void Set(double radius, const HyxMathPlane&, double start, double end) = 0;
};
