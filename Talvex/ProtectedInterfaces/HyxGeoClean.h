#pragma once
#include "HyxBridge.h"
#include "HyxGeoClnIDs.h"
#include "HyxQelClassPool.h"
#include "HyxQelEventType.h"
#include <atomic>

class HyxError;
class HyxIQelUnknown;
class HyxListPtrHyxIQelUnknown;

// How the cleaner is to behave: a set of bits that the cleaner gives their meaning, except CleaningBit.
class HyxGeoBehavior {
  HyxDeclareClassPool(HyxGeoBehavior, 10, hyxqelPoolTEMP)

  explicit HyxGeoBehavior(unsigned mask = 0) : _mask(mask) {}

  // Both leave alone what is not among KnownBits.
  void Add(const HyxGeoBehavior& other) { _mask |= other._mask & KnownBits; }
  void Remove(const HyxGeoBehavior& other) { _mask &= ~(other._mask & KnownBits); }

  // Whether the cleaner repairs what it finds.
  unsigned char Cleaning() const { return (_mask & CleaningBit) != 0; }

  static constexpr unsigned CleaningBit = 0x10;
  static constexpr unsigned KnownBits = 0x1 | 0x2 | 0x4 | 0x8 | CleaningBit | 0x40000000 | 0x80000000;

private:
  unsigned _mask;
};

// What a cleaner does. HyxBridge.h tells how to read a row. No cleaner comes with this library. Unless the program has
// one, every operation does nothing and answers 0 or null.
// clang-format off
#define HYX_CLEANER_SERVICES(operation, byHand)                                                                        \
  /* Runs the rules on the objects. It answers null, or an error that the caller releases. */                          \
  operation(HyxError*,     Run,                                                                                        \
                           (const HyxListPtrHyxIQelUnknown& objects, int ruleCount, const HyxGeoClnIDs::RuleID* rules, \
                            HyxQelEventType occasion, const HyxGeoBehavior*))                                          \
  byHand   (unsigned char, IsActivedAt, (HyxQelEventType occasion, HyxGeoBehavior&))                                   \
  operation(unsigned char, IsChecking, (HyxGeoClnIDs::RuleID))                                                         \
  byHand   (const HyxGeoClnIDs::RuleID*, GetActivedRules, (int& count))                                                \
  operation(void,          DefineAt, (unsigned char on, HyxQelEventType occasion, const HyxGeoBehavior&))              \
  operation(void,          DefineRule, (unsigned char on, HyxGeoClnIDs::RuleID))
// clang-format on

// The bridge to a library that checks and repairs objects by rules (HyxQelDynamic::HyxGeoClean). It is looked for only
// while debugging is available.
class HyxGeoClean {
public:
  HYX_CLEANER_SERVICES(HYX_BRIDGE_FORWARDER, HYX_BRIDGE_NOTHING)

  // Whether the cleaner is active on that occasion. Unlike the other operations, this one loads the library only if the
  // debug setting HyxGeoClean is defined.
  static unsigned char IsActivedAt(HyxQelEventType occasion, HyxGeoBehavior&);

  // Without a cleaner it answers null and sets `count` to 0.
  static const HyxGeoClnIDs::RuleID* GetActivedRules(int& count);

  // Runs the activated rules on one object or factory, if the cleaner is active on that occasion. An error that the
  // cleaner answers is dropped.
  static void RunAt(HyxQelEventType occasion, HyxIQelUnknown* object) {
    if (!_idle) RunIfActivedAt(occasion, object);
  }

  // Answers null if there is no cleaner.
  static HyxGeoClean* GetBridge() { return _Bridge.Get(); }

protected:
  // A cleaner installs itself when it is made, in place of any earlier one.
  HyxGeoClean();
  HYX_CLEANER_SERVICES(HYX_BRIDGE_VIRTUAL, HYX_BRIDGE_VIRTUAL)
  virtual ~HyxGeoClean();

private:
  static HyxGeoClean* GetQelImplement() { return GetBridge(); }
  static void RunIfActivedAt(HyxQelEventType, HyxIQelUnknown*);

  static HyxBridge<HyxGeoClean> _Bridge;
  static std::atomic<bool> _idle;   // IsActivedAt has found that there is no cleaner, and none has come since
};
