/*
 * Connects the program to a cleaner that is loaded on demand and asked at given events whether it
 * wants to run. RunIfActivedAt asks first, then fetches the rules and runs them on the one object.
 */
#include "HyxGeoClean.h"
#include "HyxError.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxMathDebug.h"

constinit HyxBridge<HyxGeoClean> HyxGeoClean::_Bridge([] {
  return HyxQelDebugAvailable() ? HyxQelDynamic::Load(HyxQelDynamic::HyxGeoClean) : nullptr;
});
constinit std::atomic<bool> HyxGeoClean::_idle = false;

unsigned char HyxGeoClean::IsActivedAt(HyxQelEventType occasion, HyxGeoBehavior& behavior) {
  static const bool wanted = HyxMathDebug::_stringGetEnv("HyxGeoClean");
  // Without the environment variable the cleaner is not looked up from here, unless that has
  // already happened elsewhere.
  HyxGeoClean* const cleaner = wanted || _Bridge.WasLookedUp() ? GetBridge() : nullptr;
  _idle = !_Bridge.GetInstalled();
  return cleaner && cleaner->DoIsActivedAt(occasion, behavior);
}

const HyxGeoClnIDs::RuleID* HyxGeoClean::GetActivedRules(int& count) {
  count = 0;
  HyxGeoClean* const cleaner = GetBridge();
  return cleaner ? cleaner->DoGetActivedRules(count) : nullptr;
}

HyxGeoClean::HyxGeoClean() {
  _Bridge.Install(this);
  // A new cleaner ends the idle state that an earlier question may have left.
  _idle = false;
}

HyxGeoClean::~HyxGeoClean() { _Bridge.Withdraw(this); }

void HyxGeoClean::RunIfActivedAt(HyxQelEventType occasion, HyxIQelUnknown* object) {
  HyxGeoBehavior behavior;
  if (!IsActivedAt(occasion, behavior)) return;
  HyxListPtrHyxIQelUnknown objects;
  objects.Append(object);
  int count;
  const HyxGeoClnIDs::RuleID* const rules = GetActivedRules(count);
  HyxError* error = Run(objects, count, rules, occasion, &behavior);
  HyxError::Flush(error);
}
