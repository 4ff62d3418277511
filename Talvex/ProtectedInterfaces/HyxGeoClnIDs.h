#pragma once

// The rules of the cleaner.
class HyxGeoClnIDs {
public:
  enum RuleID : int {};   // the number of a rule; 0 stands for no rule
};
