#pragma once
#include "HyxCrvParam.h"
#include "HyxListVal.h"

// A list of positions on curves. It owns copies of them, and counts them from 1.
class HyxListValHyxCrvParam : public HyxListVal<HyxCrvParam> {
public:
  using HyxListVal::HyxListVal;
};
