/*
 * Lets code call the operations of the cleaner's rules without being linked to the library that
 * carries them out. One table of rows, each with a result, a name and a parameter list, is
 * expanded twice: into the pure virtual functions of the bridge and into the static functions of
 * HyxQelCleaner, so the two can't drift apart. A call goes from such a static function to the
 * object behind the shared static _bridge, and from there into the library's override. Calls made
 * before that object is there, or after it has withdrawn, are lost and not made up for later.
 */
#pragma once
#include "HyxBaseUnknown.h"
#include "HyxBridge.h"
#include "HyxGeoClnIDs.h"
#include "HyxQelCheck.h"
#include "HyxRawColl.h"
#include <iosfwd>

// The table uses these types only through pointers and references, so declarations are enough
// here. Whoever looks into an answer, such as a HyxQelRuleDef, must include its definition.
class HyxCheckRule;
class HyxGeoFactory;
class HyxIQelUnknown;
class HyxListPtrHyxIQelObject;
class HyxQelCheckBehavior;
class HyxQelCheckRule;
class HyxQelCleanerImpl;
class HyxQelRuleDefHashTable;
class HyxSoftwareConfiguration;
class HyxVd_CHECKUP;
struct HyxQelRuleDef;

// The fixed underlying type makes each int a valid value although no enumerator is named, so a
// mode can be passed on without knowing the cleaner's numbers.
enum HyxQelCleanerFailureMode : int {};   // the cleaner's own numbers

// What the library of the cleaner's rules does. HyxBridge.h tells how to read a row. No such library comes with this
// one. Unless the program has one, every operation does nothing and answers 0 or null.
// clang-format off
#define HYX_QEL_CLEANER_SERVICES(operation)                                                                           \
  operation(void,                     DeleteStaticQelRuleDefsAndQelRules, ())                                         \
  operation(HyxQelCleanerFailureMode, GetEnvFailureMode, ())                                                          \
  operation(void,                     SetFailureMode, (HyxQelCleanerFailureMode))                                     \
  operation(HyxQelCleanerFailureMode, GetFailureMode, ())                                                             \
  operation(void,                     ActivateHyxJorEvtGenericNamedRules, ())                                         \
  operation(void,                     DeleteStaticTablesOfChkQelEnts, (HyxGeoFactory*))                               \
  operation(void,                     SetShowErrorDialogs, (unsigned char))                                           \
  operation(unsigned char,            IsShowErrorDialogs, ())                                                         \
  operation(unsigned char,            IsActive, ())                                                                   \
  operation(void,                     ActivateApplyCreatedQelRulesTraces, (unsigned char))                            \
  operation(HyxQelRuleDefHashTable*,  CreateStaticTabOfAllQelRuleDefs, (unsigned char))                               \
  operation(unsigned,                 Dec_NB_AtCompletedAndActive_Rules, ())                                          \
  operation(void,                     DecodeCodeLevel, (int level, char* text))                                       \
  operation(int,                      DetectUserActivatedRulesForPerfo,                                               \
                                      (HyxQelCleanerImpl*, HyxSoftwareConfiguration*, HyxIQelUnknown*,                \
                                       const HyxRawCollint& rules, HyxVd_CHECKUP*, HyxQelCheckBehavior*,              \
                                       HyxQelCheckClean::CallMethod, HyxListPtrHyxIQelObject*))                       \
  operation(unsigned,                 DumpQelRuleStats, (std::ostream&))                                              \
  operation(void,                     FillExtendedCheckErrorMsg, (HyxCheckRule*, HyxListValHyxUnicodeString&))        \
  operation(void,                     FillExtendedCleanErrorMsg, (HyxCheckRule*, HyxListValHyxUnicodeString&))        \
  operation(void,                     ForceActivateAllQelRules, (unsigned char))                                      \
  operation(unsigned,                 GetBreakpointTag, ())                                                           \
  operation(void,                     GetCleanMessages, (HyxCheckRule*, HyxUnicodeString&, HyxUnicodeString&))        \
  operation(void,                     GetEnvRules,                                                                    \
                                      (HyxListValHyxUnicodeString*, HyxListValHyxUnicodeString*,                      \
                                       HyxListValHyxUnicodeString*))                                                  \
  operation(HyxQelRuleDef*,           Get_ORIGINAL_Qel_RULE_DEF_FromNumInTab, (int position))                         \
  operation(unsigned,                 Inc_NB_AtCompletedAndActive_Rules, ())                                          \
  operation(unsigned char,            IsBreakpoint, ())                                                               \
  operation(unsigned char,            IsDumpCallStack, ())                                                            \
  operation(unsigned char,            IsShowTraces, (HyxQelCheckRule*))                                               \
  operation(void,                     SetActive, (unsigned char))                                                     \
  operation(void,                     SetBreakpoint, (unsigned char))                                                 \
  operation(void,                     SetBreakpointTag, (unsigned))                                                   \
  operation(void,                     SetDumpCallStack, (unsigned char))                                              \
  operation(void,                     SetShowTraces, (unsigned char))                                                 \
  operation(void,                     SetVerbose, (unsigned char))

// The row of GetBreakpointTag becomes "virtual unsigned GetBreakpointTag () = 0;". A parameter
// list stands in parentheses, so its commas don't split it: the eight parameters of
// DetectUserActivatedRulesForPerfo are still one macro argument.
#define HYX_CLEANER_VIRTUAL(Result, Name, parameters, ...) virtual Result Name parameters = 0;
// The rows above end with their parameter list, so the last argument handed on here is empty.
#define HYX_CLEANER_FORWARDER(Result, Name, parameters, ...) \
  HYX_BRIDGE_STATIC(Result, Name, Name, parameters, __VA_ARGS__)
// clang-format on

// The bridge to the library of the cleaner's rules, HyxQelCleaner. That library makes the one bridge, and owns it.
class HyxQelCleanerBridge {
public:
  // A new row in the table adds a pure virtual function here, so the library's class stays
  // abstract until it overrides it. Inserting or moving rows also changes the layout of the
  // virtual table, so both sides have to be built from the same table.
  HYX_QEL_CLEANER_SERVICES(HYX_CLEANER_VIRTUAL)

  // Answers null if there is no such library.
  static HyxQelCleanerBridge* GetCleaner() { return _bridge.Get(); }

protected:
  // Doesn't touch _bridge: the overrides can't be reached while this base is still being
  // constructed.
  HyxQelCleanerBridge() = default;
  // Protected and not virtual, so nobody can delete the library's object through the pointer from
  // GetCleaner. The derived part is already gone when this runs, so no operation may be under way
  // or begin by then.
  ~HyxQelCleanerBridge() { _bridge.Withdraw(this); }

private:
  static LibraryFunction Init();

  // Private, so the library's derived class can't reach it directly; its withdrawal is left to the
  // destructor above.
  static HyxBridge<HyxQelCleanerBridge> _bridge;
};

// The operations of the bridge as functions for everybody.
class HyxQelCleaner : public HyxBaseUnknown {
  HyxDeclareClass(HyxQelCleaner, HyxBaseUnknown)

  using FailureMode = HyxQelCleanerFailureMode;

  // Without a library a setter isn't remembered: after SetActive(1), IsActive still answers 0.
  // CreateStaticTabOfAllQelRuleDefs then gives null, and DecodeCodeLevel leaves `text` as it was,
  // so callers should fill it beforehand.
  HYX_QEL_CLEANER_SERVICES(HYX_CLEANER_FORWARDER)

private:
  // Asks anew at each call and keeps no copy, as a stored pointer would dangle once the library's
  // object is destroyed.
  static HyxQelCleanerBridge* GetQelImplement() { return HyxQelCleanerBridge::GetCleaner(); }
};

#undef HYX_CLEANER_VIRTUAL
#undef HYX_CLEANER_FORWARDER
