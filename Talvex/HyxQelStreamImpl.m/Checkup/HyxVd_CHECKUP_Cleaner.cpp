// What a checkup asks of libraries that may be missing: the cleaner, and the developers' viewers.
#include "HyxGetFunctionAddress.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelOutput.h"
#include "HyxVd_CHECKUP.h"

namespace {

constexpr const char* cleanerLibrary = "HyxQelCleaner";
constexpr const char* viewerLibrary = "Hyx3DControl";

// A function of another library. It is kept once it has been found, and looked for at each call until then.
template <class Function> class Entry {
public:
  // Being constexpr, it allows the static entries below to be constinit. Only the pointers are
  // kept, so the texts must outlive the entry.
  constexpr Entry(const char* library, const char* name) : _library(library), _name(name) {}

  Function* Find() {
    // Nothing checks that Function matches the real signature in the other library. The two must
    // be changed together.
    if (!_function) _function = reinterpret_cast<Function*>(HyxGetFunctionAddress(_library, _name));
    return _function;
  }
  // Says on the standard trace when there is none.
  Function* Require() {
    // As long as the function is missing, each call looks for it again and writes this message
    // again.
    if (!Find()) {
      HyxQelOutput::GetOut() << "\n<***  The function " << _name << " could not be found in the Shared-Library "
                             << _library << " ***>\n";
    }
    return _function;
  }

private:
  const char* const _library;
  const char* const _name;
  Function* _function = nullptr;
};

typedef void SelectRule(HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*);

void Select(Entry<SelectRule>& entry, HyxGeoClnIDs::RuleID rule, HyxGeoClnCheckParameter* parameter) {
  if (SelectRule* const select = entry.Require()) select(rule, parameter);
}

void ShowIn(const char* viewer, HyxQelObject* object) {
  // The entry is local because the name differs from call to call, so a viewer is looked up each
  // time. Find is used instead of Require, since a missing viewer is no reason for a message.
  Entry<void(HyxQelObject*)> entry(viewerLibrary, viewer);
  if (auto* const show = entry.Find()) show(object);
}

}

// Runs the check of the cleaner and keeps its errors from the caller, except severe ones in a
// positive failure mode. Without the cleaner it returns after the message of Require, and the
// checkup gets no reports from it. The list of parameters is not passed on.
void HyxVd_CHECKUP::QelCleanerCheck(HyxIQelUnknown* object, const HyxRawCollint* rules,
                                    HyxListPtrHyxGeoClnCheckParameter*, HyxQelCheckClean::CallMethod method,
                                    HyxVd_CHECKUP* checkup, HyxQelCheckBehavior* behavior,
                                    HyxListPtrHyxIQelObject* links) {
  typedef void Check(HyxIQelUnknown*, const HyxRawCollint*, HyxQelCheckClean::CallMethod, HyxVd_CHECKUP*,
                     HyxQelCheckBehavior*, HyxListPtrHyxIQelObject*);
  static constinit Entry<Check> entry(cleanerLibrary, "HyxQelCleanerCheckMethod");
  Check* const check = entry.Require();
  if (!check) return;
  HyxError* error = HyxErrorRaisedBy([&] { check(object, rules, method, checkup, behavior, links); });
  if (!error) return;
  HyxQelOutput::GetOut() << "<*** throw HyxVd_CHECKUP::QelCleanerCheck ***>\n";
  // Only this case reaches the caller. Any other error is flushed below once the trace has been
  // written, and the caller goes on as after a normal check.
  if (error->GetId() == SevereErrors && GetHyxQelCleanerFailureMode() > 0) error->Throw();
  HyxError::Flush(error);
}

void HyxVd_CHECKUP::QelCleanerCheck(HyxIQelUnknown* object, const HyxRawCollint* rules,
                                    HyxQelCheckClean::CallMethod method, HyxVd_CHECKUP* checkup,
                                    HyxQelCheckBehavior* behavior) {
  QelCleanerCheck(object, rules, nullptr, method, checkup, behavior, nullptr);
}

void HyxVd_CHECKUP::QelCleanerSpecificCheck(HyxIQelUnknown* object, HyxVd_CHECKUP* checkup) {
  // Null rules and a null behavior are handed on as they are, so it is up to the cleaner to
  // choose.
  QelCleanerCheck(object, nullptr, HyxQelCheckClean::BySpecificCheck, checkup, nullptr);
}

void HyxVd_CHECKUP::QelCleanerCheckSelectRuleAdd(HyxGeoClnIDs::RuleID rule, HyxGeoClnCheckParameter* parameter) {
  // Each of these methods has a static entry of its own, so a function that has been found is not
  // looked up again.
  static constinit Entry<SelectRule> entry(cleanerLibrary, "HyxQelCleanerAddRuleMethod");
  Select(entry, rule, parameter);
}

void HyxVd_CHECKUP::QelCleanerCheckSelectRuleBegin(HyxGeoClnIDs::RuleID rule, HyxGeoClnCheckParameter* parameter) {
  static constinit Entry<SelectRule> entry(cleanerLibrary, "HyxQelCleanerBeginRuleMethod");
  Select(entry, rule, parameter);
}

unsigned char HyxVd_CHECKUP::QelCleanerCheckVerifyRuleActivation(HyxGeoClnIDs::RuleID rule) {
  static constinit Entry<unsigned char(HyxGeoClnIDs::RuleID)> entry(cleanerLibrary, "HyxQelCleanerVerifyRuleMethod");
  auto* const verify = entry.Require();
  // A missing cleaner gives the same answer as a rule that isn't active.
  return verify && verify(rule);
}

void HyxVd_CHECKUP::View(HyxQelObject* object) { ShowIn("AppliKetchup", object); }
void HyxVd_CHECKUP::Dump(HyxQelObject* object) { ShowIn("EntryDump", object); }

void HyxVd_CHECKUP::QuickView(HyxVd_CHECKUP* checkup, HyxQelObject* object, const char*) {
  static constinit Entry<void(HyxVd_CHECKUP*, HyxQelObject*)> entry(viewerLibrary, "hyxvdquick");
  // The viewer gets the checkup itself, not a copy. That is why IfDebugCompletedAfter doesn't
  // delete it after this call.
  if (auto* const view = entry.Find()) view(checkup, object);
}
