#pragma once
#include "HyxConic.h"

class HyxParabola : public HyxConic {
  HyxDeclareInterface(HyxParabola, HyxConic)

  virtual double GetFocal() const = 0;
};
