#pragma once
#include "HyxBridge.h"
#include "HyxGeoClnIDs.h"
#include "HyxQelClassPool.h"
#include "HyxQelEventType.h"

class HyxError;
class HyxIQelUnknown;
class HyxListPtrHyxIQelUnknown;

// How the cleaner is to behave: a set of bits that it fills and reads itself.
class HyxGeoBehavior {
  HyxDeclareClassPool(HyxGeoBehavior, 10, hyxqelPoolTEMP)

  explicit HyxGeoBehavior(unsigned mask = 0) : _mask(mask) {}
  unsigned char Cleaning() const { return (_mask & CleaningBit) != 0; }   // it repairs what it finds

  static constexpr unsigned CleaningBit = 0x10;

private:
  unsigned _mask;
};

// What a cleaner does. HyxBridge.h tells how to read the list. The error of Run, null for none, is the caller's to
// release.
// clang-format off
#define HYX_CLEANER_SERVICES(operation, byHand)                                                                                             \
  operation(HyxError*, Run, (const HyxListPtrHyxIQelUnknown&, int ruleCount, const HyxGeoClnIDs::RuleID*, HyxQelEventType, const HyxGeoBehavior*)) \
  byHand   (unsigned char, IsActivedAt, (HyxQelEventType, HyxGeoBehavior&))                                                                 \
  operation(unsigned char, IsChecking, (HyxGeoClnIDs::RuleID))                                                                              \
  byHand   (const HyxGeoClnIDs::RuleID*, GetActivedRules, (int& count))                                                                     \
  operation(void, DefineAt, (unsigned char on, HyxQelEventType, const HyxGeoBehavior&))                                                     \
  operation(void, DefineRule, (unsigned char on, HyxGeoClnIDs::RuleID))
// clang-format on

// The bridge to a library that checks and repairs objects by rules (HyxQelDynamic::HyxGeoClean). It is looked for only
// while debugging is available.
class HyxGeoClean {
public:
  // looks for the library only when the debug setting HyxGeoClean is there
  HYX_CLEANER_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)
  static unsigned char IsActivedAt(HyxQelEventType, HyxGeoBehavior&);
  static const HyxGeoClnIDs::RuleID* GetActivedRules(int& count);   // null and 0 without a cleaner

  // Runs the activated rules on one object or factory, if the cleaner is active on that occasion. The error it answers
  // is dropped.
  static void RunAt(HyxQelEventType occasion, HyxIQelUnknown* object) {
    if (!_idle) RunIfActivedAt(occasion, object);
  }

  static HyxGeoClean* GetBridge() { return _Bridge.Get(); }   // null without a cleaner

protected:
  HyxGeoClean();   // the last one made serves
  HYX_CLEANER_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)
  virtual ~HyxGeoClean();

private:
  static HyxGeoClean* GetQelImplement() { return GetBridge(); }
  static void RunIfActivedAt(HyxQelEventType, HyxIQelUnknown*);

  static HyxBridge<HyxGeoClean> _Bridge;
  static bool _idle;   // IsActivedAt has found that there is no cleaner, and none has come since
};
