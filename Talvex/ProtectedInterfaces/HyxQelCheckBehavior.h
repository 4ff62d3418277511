#pragma once
#include "HyxGeoClnIDs.h"
#include "HyxQelCheck.h"
#include "HyxQelClassPool.h"
#include "HyxQelEventType.h"
#include "HyxRawColl.h"
#include "HyxRing.h"
#include "HyxUnicodeString.h"

class HyxBody;
class HyxIQelObject;
class HyxIQelUnknown;

// Says how objects are checked while it lives: whether at all, and by which rules of the cleaner. The one that was made
// last holds; behaviours may end in any order. One thread at a time makes them and runs checks.
class HyxQelCheckBehavior : HyxRingMember<HyxQelCheckBehavior> {
  friend HyxRingMember;

public:
  HyxDeclareClassPool(HyxQelCheckBehavior, 10, hyxqelPoolTEMP)

  explicit HyxQelCheckBehavior(HyxQelCheckDefinition);
  virtual ~HyxQelCheckBehavior();

  // Answers 1 for an error that must not be reported.
  virtual unsigned char CancelError(HyxQelCheck::Category, HyxIQelUnknown* object) = 0;

  void AddQelCleanerRule(HyxGeoClnIDs::RuleID);
  void AddQelCleanerRuleToSkip(HyxGeoClnIDs::RuleID);
  const HyxRawCollint& GetListOfQelCleanerRules() const { return _rules; }
  const HyxRawCollint& GetListOfQelCleanerRulesToSkip() const { return _rulesToSkip; }
  int GetNbCleanerRules() const { return _rules.Size(); }
  int GetNbCleanerRulesToSkip() const { return _rulesToSkip.Size(); }

  // What the checkup found last.
  void SetCurrentErrorMsg(const HyxUnicodeString& message, HyxGeoClnIDs::RuleID rule);
  void GetCurrentErrorMsg(HyxUnicodeString& message, HyxGeoClnIDs::RuleID& rule) const;

  void SetSpecificContext(HyxQelEventType context) { _specificContext = context; }
  HyxQelEventType GetSpecificContext(HyxQelEventType mask) const { return HyxQelEventType(_specificContext & mask); }
  void SetCleanerInitialised() { _isCleanerInitialised = true; }
  unsigned char GetCleanerInitialised() const { return _isCleanerInitialised; }

  static HyxQelCheckDefinition GetCurrentBehavior();   // HyxQelCheckAsConfigured when there is none
  static HyxQelCheckBehavior* GetCurrentFilter() { return _CurrentBehavior; }
  // The current behaviour if it has rules to run, and otherwise the oldest one that has; null if there is none.
  static HyxQelCheckBehavior* GetCurrentQelCleanerFilter();
  // Appends the rules of all behaviours, each once: those of the current behaviour first, and then from the oldest
  // behaviour on. Either list may be null.
  static void GetListOfQelCleanerRulesInAllBehaviors(HyxRawCollint* rules, HyxRawCollint* rulesToSkip);

  // What the cleaner notes on one object (HyxQelCleanerAttribute). A null object raises HyxFatalError.
  static void AddQelCleanerRuleToSkip(HyxBody*, HyxGeoClnIDs::RuleID);
  static unsigned char IsQelCleanerRuleToSkip(HyxBody*, HyxGeoClnIDs::RuleID);
  static void SetQelCleanerRuleStatusKO(HyxIQelObject*, HyxGeoClnIDs::RuleID);
  static unsigned char IsQelCleanerRuleStatusKO(HyxIQelObject*, HyxGeoClnIDs::RuleID);
  static void UnsetQelCleanerRuleStatusKO(HyxIQelObject*, HyxGeoClnIDs::RuleID);

private:
  static HyxQelCheckBehavior* _CurrentBehavior;

  HyxQelCheckDefinition _kind;
  HyxRawCollint _rules, _rulesToSkip;
  HyxGeoClnIDs::RuleID _errorRule{};
  HyxUnicodeString _errorMessage;
  HyxQelEventType _specificContext{};
  bool _isCleanerInitialised = false;
};

// A behaviour that reports every error.
class HyxQelCleanerCheckBehavior : public HyxQelCheckBehavior {
public:
  explicit HyxQelCleanerCheckBehavior(HyxQelCheckDefinition kind) : HyxQelCheckBehavior(kind) {}
  unsigned char CancelError(HyxQelCheck::Category, HyxIQelUnknown*) override { return 0; }
};
