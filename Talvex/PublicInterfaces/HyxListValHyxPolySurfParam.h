#pragma once
#include "HyxListVal.h"
#include "HyxPolySurfParam.h"

// A list of positions on polyhedral surfaces. It owns copies of them, and counts them from 1.
class HyxListValHyxPolySurfParam : public HyxListVal<HyxPolySurfParam> {
public:
  using HyxListVal::HyxListVal;
};
