#pragma once
#include "HyxGeoClnIDs.h"
#include "HyxQelStreamAttribute.h"
#include <vector>

// What the cleaner notes on an object: which of its rules are to be skipped there, and which have failed. It is saved
// with the object.
class HyxQelCleanerAttribute : public HyxQelStreamAttribute {
  HyxDeclareAttribute(HyxQelCleanerAttribute)

  // Both answer 0 for a rule of which nothing has been noted.
  unsigned char IsRuleToSkip(HyxGeoClnIDs::RuleID) const;
  unsigned char IsRuleStatusKO(HyxGeoClnIDs::RuleID) const;

  void SetRuleToSkip(HyxGeoClnIDs::RuleID rule) { GetRule(rule).isToSkip = true; }
  void UnsetRuleToSkip(HyxGeoClnIDs::RuleID rule) { GetRule(rule).isToSkip = false; }
  void SetRuleStatusKO(HyxGeoClnIDs::RuleID rule) { GetRule(rule).hasFailed = true; }
  void UnsetRuleStatusKO(HyxGeoClnIDs::RuleID rule) { GetRule(rule).hasFailed = false; }

  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  struct RuleFlag {
    unsigned short rule;
    bool isToSkip = false, hasFailed = false;
  };

  const RuleFlag* ReadRule(HyxGeoClnIDs::RuleID) const;   // null when there is none
  RuleFlag& GetRule(HyxGeoClnIDs::RuleID);                // makes a missing one

  std::vector<RuleFlag> _rules;   // in the order in which they were first met
};

// Puts a new, empty cleaner attribute on the object, and answers it. Null raises HyxFatalError.
HyxQelCleanerAttribute* HyxCreateCheckAttribute(HyxIQelObject*);
