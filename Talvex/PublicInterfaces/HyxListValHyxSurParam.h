#pragma once
#include "HyxListVal.h"
#include "HyxSurParam.h"

// List of positions on surfaces; it owns copies of them.
class HyxListValHyxSurParam : public HyxListVal<HyxSurParam> {
public:
  using HyxListVal::HyxListVal;
};
