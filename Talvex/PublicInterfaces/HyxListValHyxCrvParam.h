#pragma once
#include "HyxCrvParam.h"
#include "HyxListVal.h"

// List of positions on curves; it owns copies of them.
class HyxListValHyxCrvParam : public HyxListVal<HyxCrvParam> {
public:
  using HyxListVal::HyxListVal;
};
