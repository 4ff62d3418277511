#pragma once
#include "HyxConic.h"

class HyxHyperbola : public HyxConic {
  HyxDeclareInterface(HyxHyperbola, HyxConic)

  virtual double GetMajorRadius() const = 0;   // half axes
  virtual double GetMinorRadius() const = 0;
};
