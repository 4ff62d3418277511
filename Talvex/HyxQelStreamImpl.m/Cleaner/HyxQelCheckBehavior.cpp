/*
 * Holds how checks run, and which cleaner rules to use or skip, for as long as a behaviour object
 * lives. Each behaviour enters a ring when it is made and becomes the current one; the static
 * queries start from that one. Marks for a single body or object go another way: they are kept in
 * a cleaner attribute on the object and don't depend on a behaviour.
 */
#include "HyxQelCheckBehavior.h"
#include "HyxBody.h"
#include "HyxQelCleanerAttribute.h"
#include "HyxQelnull.h"

namespace {

HyxQelCleanerAttribute* GetCleanerAttribute(HyxIQelObject* object) {
  HyxRequired(object);
  return static_cast<HyxQelCleanerAttribute*>(object->GetAttribute(HyxQelCleanerAttribute::GetId()));
}

// Used by the calls that set a mark. The queries and UnsetQelCleanerRuleStatusKO go through
// GetCleanerAttribute instead, so they never give an object an attribute.
HyxQelCleanerAttribute& ProvideCleanerAttribute(HyxIQelObject* object) {
  HyxQelCleanerAttribute* const present = GetCleanerAttribute(object);
  return present ? *present : *HyxCreateCheckAttribute(object);
}

void AddOnce(HyxRawCollint& rules, HyxGeoClnIDs::RuleID rule) {
  if (!rules.Locate(rule)) rules.Append(rule);
}

}

HyxQelCheckBehavior* HyxQelCheckBehavior::_CurrentBehavior = nullptr;

// In the ring, Next leads from a behaviour to the one made before it, and from the oldest to the newest.
HyxQelCheckBehavior::HyxQelCheckBehavior(HyxQelCheckDefinition kind) : _kind(kind) {
  InsertInChain(_CurrentBehavior);
  _CurrentBehavior = this;
}

HyxQelCheckBehavior::~HyxQelCheckBehavior() {
  // This runs while the behaviour is still in the ring, so Next still gives the one made before
  // it. The end of a behaviour that isn't current leaves the current one in place.
  if (_CurrentBehavior == this) _CurrentBehavior = IsAlone() ? nullptr : Next();
}

void HyxQelCheckBehavior::AddQelCleanerRule(HyxGeoClnIDs::RuleID rule) { AddOnce(_rules, rule); }
void HyxQelCheckBehavior::AddQelCleanerRuleToSkip(HyxGeoClnIDs::RuleID rule) { AddOnce(_rulesToSkip, rule); }

void HyxQelCheckBehavior::SetCurrentErrorMsg(const HyxUnicodeString& message, HyxGeoClnIDs::RuleID rule) {
  _errorMessage = message;
  _errorRule = rule;
}

void HyxQelCheckBehavior::GetCurrentErrorMsg(HyxUnicodeString& message, HyxGeoClnIDs::RuleID& rule) const {
  message = _errorMessage;
  rule = _errorRule;
}

HyxQelCheckDefinition HyxQelCheckBehavior::GetCurrentBehavior() {
  return _CurrentBehavior ? _CurrentBehavior->_kind : HyxQelCheckAsConfigured;
}

HyxQelCheckBehavior* HyxQelCheckBehavior::GetCurrentQelCleanerFilter() {
  HyxQelCheckBehavior* behavior = _CurrentBehavior;
  if (!behavior) return nullptr;
  // Previous goes from the newest to the oldest and then up again: with A, B and C made in this
  // order, the walk asks C, A, B, and the first with cleaner rules is the answer.
  do {
    if (behavior->GetNbCleanerRules() > 0) return behavior;
    behavior = behavior->Previous();
  } while (behavior != _CurrentBehavior);
  return nullptr;
}

void HyxQelCheckBehavior::GetListOfQelCleanerRulesInAllBehaviors(HyxRawCollint* rules, HyxRawCollint* rulesToSkip) {
  const HyxQelCheckBehavior* behavior = _CurrentBehavior;
  if (!behavior) return;
  do {
    // The rules are added to what the caller's list already holds, and RemoveDuplicates then works
    // on that whole list. Either list may be null.
    if (rules) rules->Append(behavior->_rules);
    if (rulesToSkip) rulesToSkip->Append(behavior->_rulesToSkip);
    behavior = behavior->Previous();
  } while (behavior != _CurrentBehavior);
  if (rules) rules->RemoveDuplicates();
  if (rulesToSkip) rulesToSkip->RemoveDuplicates();
}

void HyxQelCheckBehavior::AddQelCleanerRuleToSkip(HyxBody* body, HyxGeoClnIDs::RuleID rule) {
  ProvideCleanerAttribute(body).SetRuleToSkip(rule);
}

unsigned char HyxQelCheckBehavior::IsQelCleanerRuleToSkip(HyxBody* body, HyxGeoClnIDs::RuleID rule) {
  const HyxQelCleanerAttribute* const attribute = GetCleanerAttribute(body);
  return attribute && attribute->IsRuleToSkip(rule);
}

void HyxQelCheckBehavior::SetQelCleanerRuleStatusKO(HyxIQelObject* object, HyxGeoClnIDs::RuleID rule) {
  ProvideCleanerAttribute(object).SetRuleStatusKO(rule);
}

unsigned char HyxQelCheckBehavior::IsQelCleanerRuleStatusKO(HyxIQelObject* object, HyxGeoClnIDs::RuleID rule) {
  const HyxQelCleanerAttribute* const attribute = GetCleanerAttribute(object);
  return attribute && attribute->IsRuleStatusKO(rule);
}

void HyxQelCheckBehavior::UnsetQelCleanerRuleStatusKO(HyxIQelObject* object, HyxGeoClnIDs::RuleID rule) {
  HyxQelCleanerAttribute* const attribute = GetCleanerAttribute(object);
  if (attribute) attribute->UnsetRuleStatusKO(rule);
}
