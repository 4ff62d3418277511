#pragma once
#include "HyxListVal.h"
#include "HyxSurParam.h"

// A list of positions on surfaces. It owns copies of them, and counts them from 1.
class HyxListValHyxSurParam : public HyxListVal<HyxSurParam> {
public:
  using HyxListVal::HyxListVal;
};
