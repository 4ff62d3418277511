#pragma once
#include "HyxCurve.h"

class HyxHelix : public HyxCurve {
  HyxDeclareInterface(HyxHelix, HyxCurve)

  virtual const HyxLaw* GetLaw(int i) const = 0;   // 1 to 3: the laws that shape it; null = absent
};
