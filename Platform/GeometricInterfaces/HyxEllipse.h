#pragma once
#include "HyxConic.h"

class HyxEllipse : public HyxConic {
  HyxDeclareInterface(HyxEllipse, HyxConic)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
};
