#pragma once
#include "HyxGeoClnIDs.h"

// What one rule of the cleaner is told for a check. All but the rule is for that rule alone.
class HyxGeoClnCheckParameter {
public:
  HyxGeoClnIDs::RuleID rule = HyxGeoClnIDs::NoRule;
  unsigned long long first = 0, second = 0, third = 0;
  int number = -1;
  int option = 0;
};
