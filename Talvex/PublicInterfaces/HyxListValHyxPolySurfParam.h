#pragma once
#include "HyxListVal.h"
#include "HyxPolySurfParam.h"

// List of positions on polyhedral surfaces; it owns copies of them.
class HyxListValHyxPolySurfParam : public HyxListVal<HyxPolySurfParam> {
public:
  using HyxListVal::HyxListVal;
};
