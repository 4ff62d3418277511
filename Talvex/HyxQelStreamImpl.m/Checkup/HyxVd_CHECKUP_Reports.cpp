// What the checks of objects report, and how it is read.
#include "HyxDebuggerHooks.h"
#include "HyxGuards.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxMathDebug.h"
#include "HyxQelCheckBehavior.h"
#include "HyxQelContainer.h"
#include "HyxQelName.h"
#include "HyxQelObjectHashTable.h"
#include "HyxQelOutput.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_SetOfAnomalyManager.h"
#include <algorithm>
#include <tuple>

namespace {

// The predicates are written as plain functions so that they can stand as pointers both in the
// table of kinds and as arguments of Count.
bool IsError(const HyxVdReport& report) { return report.event == HyxVdReport::Error; }
bool IsWarning(const HyxVdReport& report) { return report.event == HyxVdReport::Warning; }
bool IsRespect(const HyxVdReport& report) { return report.event == HyxVdReport::Respect; }
// An error that was tolerated remains an error for IsError, but not for this one. With three
// errors of which one is tolerated, NumberOfErrors gives 3 and NumberOfRepressiveErrors gives 2.
bool IsSevere(const HyxVdReport& report) { return IsError(report) && !report.isTolerated; }

// One row for each KindOfReport: which reports are kept while it is the checkup's, and which GetReportOn selects.
struct KindRow {
  // The rows fill these by position. The first three flags answer IsWithOffensePotDeVin,
  // IsWithWarning and IsWithRespect; the fourth is asked by ReportError alone, so a kind may keep
  // ordinary errors and still drop those that come in with a HyxError.
  bool keepsErrors, keepsWarnings, keepsRespects, keepsCleanerErrors;
  bool (*selects)(const HyxVdReport&);
};
// The value of the kind is the index of its row, so the rows must stay in the order of the
// enumeration, and a new enumerator needs its row at the same place. The second row, for the value
// 1, keeps nothing but respects.
constexpr KindRow kinds[] = {
    {true, false, false, true, IsError},
    {false, false, true, false, IsRespect},
    {true, true, true, true, [](const HyxVdReport&) { return true; }},
    {true, true, false, true, [](const HyxVdReport& report) { return IsError(report) || IsWarning(report); }},
    {true, true, false, true, [](const HyxVdReport& report) { return !IsRespect(report) || report.isFromCleaner; }},
    {false, true, false, false, IsWarning},
    {true, false, false, true, [](const HyxVdReport& report) { return IsError(report) && report.isTolerated; }},
    {true, false, false, false, [](const HyxVdReport& report) { return report.isFromCleaner; }},
    {true, false, false, true, [](const HyxVdReport& report) { return IsWarning(report) || report.isFromCleaner; }},
};
// Its predicate is a real function that refuses each report, since GetReportOn calls the pointer
// without a test for null.
constexpr KindRow unknownKind = {false, false, false, false, [](const HyxVdReport&) { return false; }};

// The cast turns a negative kind into a very large number, so one comparison covers both ends of
// the range. With nine rows, 8 gives the last one, while 9 and -1 give unknownKind, under which
// nothing is kept or selected.
const KindRow& RowOf(HyxVd_CHECKUP::KindOfReport kind) {
  return unsigned(kind) < std::size(kinds) ? kinds[kind] : unknownKind;
}

constexpr const char* subject = "HyxVd_CHECKUP";   // under which the test harness knows the checkup

// Tells the current check behaviour what has been found.
void TellBehavior(const HyxQelObject* object, const char* name = nullptr, int textCount = 0,
                  const HyxUnicodeString* texts = nullptr, HyxGeoClnIDs::RuleID rule = {}) {
  // Without a current behaviour the message isn't even built, which spares the naming of the
  // object.
  HyxQelCheckBehavior* const behavior = HyxQelCheckBehavior::GetCurrentFilter();
  if (!behavior) return;
  HyxUnicodeString message;
  HyxVdName(object, message);
  if (name) message += HyxUnicodeString(" ") + name;
  // The parts are joined by single blanks. The name "Gap" with the texts "3" and "mm" adds " Gap 3
  // mm" to what HyxVdName has written.
  for (int i = 0; i < textCount; ++i) message += HyxUnicodeString(" ") + texts[i];
  behavior->SetCurrentErrorMsg(message, rule);
}

bool IsCancelledByBehavior(HyxQelCheck::Category category, const HyxQelObject& object) {
  HyxQelCheckBehavior* const behavior = HyxQelCheckBehavior::GetCurrentFilter();
  // Only the answer 1 cancels. Without a behaviour no error is cancelled.
  return behavior && behavior->CancelError(category, object.GetInterface()) == 1;
}

// Whether the defect is one that a damaged file may contain, on an object that was loaded from such a file.
bool IsExpectedOnCorruptedObject(HyxQelCheck::Category category, HyxQelObject& object) {
  // These three categories are never excused by the state of the file; the others depend on what
  // the container says of this object.
  switch (category) {
    case HyxQelCheck::Streamability:
    case HyxQelCheck::Strict:
    case HyxQelCheck::VeryStrict: return false;
    default: break;
  }
  const HyxQelContainer* const container = object.GetContainerImpl();
  // An object without a container gets no such excuse.
  return container && container->IsCorruptedUnstreamedAllowed(&object);
}

bool IsInvalid(HyxIQelUnknown* interface) {
  HyxQelObject_Invalidity verdict;
  HyxQelValidObject(interface, verdict);
  // The interface is followed only after the verdict has found it valid, so the order of the two
  // operands matters. A container counts as invalid here, even a living one, because the callers
  // ask for an object.
  return verdict != HyxQelObject_Valid || interface->IsQelKb()->IsContainer();
}

bool IsInvalid(HyxQelObject* object) {
  HyxIQelUnknown* interface;
  HyxQelObject_Invalidity verdict;
  HyxQelValidObjectKbQelDiag(object, interface, verdict);
  // The first diagnosis also delivers the interface, which is looked at only when the object
  // itself has passed.
  return verdict != HyxQelObject_Valid || IsInvalid(interface);
}

// As SortHyxVdReport, which takes all reports without an object for equal. They differ by the address that they name.
std::strong_ordering Compare(const HyxVdReport& a, const HyxVdReport& b) {
  if (const int order = SortHyxVdReport(&a, &b)) return order <=> 0;
  // Two reports that SortHyxVdReport finds equal are still kept apart by index and then by
  // address. Without the address, the reports of two different invalid pointers could fall
  // together in Simplify and one would be lost.
  return std::tie(a.index, a.invalidAddress) <=> std::tie(b.index, b.invalidAddress);
}

}

// A defect that may be tolerated.
struct HyxVd_CHECKUP::Defect {
  // PotDeVin fills the fields by position, so their order must match the braces there. The
  // pointers are borrowed from its arguments and serve only during that call. The integers of the
  // report are left out, so they have no part in whether it is tolerated.
  HyxQelObject* object;
  const char* family;
  const char* name;
  int objectCount;
  HyxQelObject* const* objects;
  int textCount;
  const HyxUnicodeString* texts;
};

// While _hasReports is false, this and the next two refuse whatever the kind is, so a check can
// ask them first and save the work of preparing a report.
bool HyxVd_CHECKUP::IsWithOffensePotDeVin() const { return _hasReports && RowOf(_kind).keepsErrors; }
bool HyxVd_CHECKUP::IsWithWarning() const { return _hasReports && RowOf(_kind).keepsWarnings; }
bool HyxVd_CHECKUP::IsWithRespect() const { return _hasReports && RowOf(_kind).keepsRespects; }

// The list owns the report, and the pointer given back is only borrowed. It survives growth and
// sorting of the list, because these move the owners and not the reports, but it dangles once
// Simplify has dropped the report as a duplicate.
HyxVdReport* HyxVd_CHECKUP::Append(std::unique_ptr<HyxVdReport> report) {
  _reports.push_back(std::move(report));
  return _reports.back().get();
}

HyxVdReport* HyxVd_CHECKUP::AppendError(std::unique_ptr<HyxVdReport> report, bool isTolerated) {
  // The hooks are told before the report is handed over, since the pointer is empty after the
  // move.
  if (isTolerated) hyxvdkowarn(report->GetMainObject());
  else hyxvdko(report->GetMainObject());
  report->isTolerated = isTolerated;
  // The flag adds 0 or 1, so this counts the tolerated errors in the list. Simplify takes back the
  // share of those it drops.
  _objections += isTolerated;
  return Append(std::move(report));
}

// Whether the test harness treats the checkup hard. It is asked once, or by several threads at first, with the same
// answer. A check behaviour that raises leaves the question for later.
bool HyxVd_CHECKUP::IsTreatedHard() {
  // While HyxQelCheckAndThrow is in force and the setting is off, the harness isn't asked and the
  // flag is returned as it stands. Once the answer is known, the behaviour no longer matters.
  const bool mayAsk = HyxSettings::Get().HyxVd_CHECKUP_PotDeVin_NoCheck_BehaviorThrow ||
                      HyxQelCheckBehavior::GetCurrentBehavior() != HyxQelCheckAndThrow;
  if (!_forbiddenPotDeVinIsKnown && mayAsk) {
    _isTreatedHard = HyxQelIsAuthorized::FrameworkWithHardTreatment(subject);
    _forbiddenPotDeVinIsKnown = true;   // last, since it tells other threads that the answer is there
  }
  return _isTreatedHard;
}

bool HyxVd_CHECKUP::IsToleratedByManager(const Defect& defect, const HyxUnicodeString& operatorId) {
  if (!HyxVd_SetOfAnomalyManager::IsActive()) return false;
  HyxListValHyxUnicodeString values;
  for (int i = 0; i < defect.textCount; ++i) values.Append(defect.texts[i]);
  const HyxKeptAnomaly anomaly(HyxVd_Anomaly::CreateAnomaly(defect.family, defect.name, defect.object, defect.objects,
                                                            defect.objectCount, values, HyxAnomalyUnclassified));
  HyxVd_SetOfAnomalyManager::SetCurrentAnomaly(anomaly.get());
  HyxVd_SetOfAnomalyManager::SetOperatorId(&operatorId);
  // Declared after the anomaly, so it runs before the anomaly is released, and only after
  // RunSingle has given its answer. The manager is thus not left with a pointer to an anomaly that
  // is gone or to the caller's operator.
  const HyxAtScopeEnd forget([] {
    HyxVd_SetOfAnomalyManager::SetCurrentAnomaly(nullptr);
    HyxVd_SetOfAnomalyManager::SetOperatorId(nullptr);
  });
  return HyxVd_SetOfAnomalyManager::RunSingle();
}

// Whether the harness has a file that authorises this defect.
bool HyxVd_CHECKUP::IsAuthorizedByFile(const Defect& defect) {
  // Under this setting no file is looked up, so none can authorise the defect.
  if (HyxQelIsUnderYbo::IsUnderYbo() && HyxSettings::Get().HyxQelNonAuthorizedMecanism) return false;
  const std::string file = HyxVdReport::BuildIndex(defect.object, defect.family, defect.name) + ".txt";
  // The harness answers 1 when the defect is to be treated hard; another answer counts as
  // authorisation.
  return HyxQelIsAuthorized::HardTreatment(file.c_str(), /*isFile*/ 1) != 1;
}

HyxVdReport* HyxVd_CHECKUP::Offense(HyxQelCheck::Category category, HyxQelObject* object, const char* family,
                                    const char* name, int objectCount, HyxQelObject* const* objects, int integerCount,
                                    const int* integers, int textCount, const HyxUnicodeString* texts, int isTolerated,
                                    HyxGeoClnIDs::RuleID rule) {
  // Null comes back when there is no object, when the kind keeps no errors or when the behaviour
  // cancels, so callers must test the result before they touch the report.
  if (!object || !IsWithOffensePotDeVin()) return nullptr;
  // The behaviour gets the message before it is asked whether to cancel, and also when the defect
  // is already tolerated and that question is skipped.
  TellBehavior(object, name, textCount, texts, rule);
  if (!isTolerated) {
    if (IsCancelledByBehavior(category, *object)) return nullptr;
    // A defect that the caller did not tolerate may still become tolerated here, so the report's
    // own flag can differ from the argument.
    isTolerated = IsExpectedOnCorruptedObject(category, *object);
  }
  return AppendError(std::make_unique<HyxVdReport>(category, object, family, HyxVdReport::Error, name, objectCount,
                                                   objects, integerCount, integers, textCount, texts, 0, rule,
                                                   _isForCompletion),
                     isTolerated);
}

HyxVdReport* HyxVd_CHECKUP::PotDeVin(HyxQelCheck::Category category, HyxQelObject* object, const char* family,
                                     const char* name, int objectCount, HyxQelObject* const* objects, int integerCount,
                                     const int* integers, int textCount, const HyxUnicodeString* texts) {
  // Offense makes the same test, but it comes first here so that neither the manager nor the
  // harness is bothered for an error that would not be kept.
  if (!object || !IsWithOffensePotDeVin()) return nullptr;
  const bool isTolerated = IsTolerated({object, family, name, objectCount, objects, textCount, texts});
  HyxVdReport* const report = Offense(category, object, family, name, objectCount, objects, integerCount, integers,
                                      textCount, texts, isTolerated);
  if (report) report->isForced = !isTolerated && _explicitCheckLevel == AllSevere;
  return report;
}

bool HyxVd_CHECKUP::IsTolerated(const Defect& defect) const {
  // The order of these lines is the order of precedence: the trace and AllSevere win over the
  // levels that tolerate, and these win over the harness.
  if (HyxTraces::CheckPotDeVin.active || _explicitCheckLevel == AllSevere) return false;
  if (_explicitCheckLevel >= AllTolerated) return true;
  // The manager and the file are asked only under hard treatment, and the file only if the manager
  // doesn't tolerate the defect. Their consent does not settle the matter, since the rule on
  // documents below still applies.
  if (IsTreatedHard() && !IsToleratedByManager(defect, _operatorId) && !IsAuthorizedByFile(defect)) return false;
  const HyxQelContainer* const container = defect.object->GetContainerImpl();
  const bool isInDocument = container && container->GetQelDocument();
  // An object whose container belongs to a document is not tolerated at this point. One without a
  // container, or whose container has no document, is.
  return !isInDocument;
}

HyxVdReport* HyxVd_CHECKUP::KeepItAsBribe(HyxQelCheck::Category category, HyxQelObject* object, const char* family,
                                          const char* name, int objectCount, HyxQelObject* const* objects,
                                          int integerCount, const int* integers, int textCount,
                                          const HyxUnicodeString* texts, HyxGeoClnIDs::RuleID rule) {
  // Passing 1 skips both the cancelling and the question about damaged files, so the behaviour
  // can't suppress this report.
  HyxVdReport* const report = Offense(category, object, family, name, objectCount, objects, integerCount, integers,
                                      textCount, texts, /*isTolerated*/ 1, rule);
  if (report) report->isForced = false;
  return report;
}

HyxVdReport* HyxVd_CHECKUP::OffenseIfCreatedPotDeVinOtherwise(HyxQelCheck::Category category, HyxQelObject* object,
                                                              const char* family, const char* name, int objectCount,
                                                              HyxQelObject* const* objects, int integerCount,
                                                              const int* integers, int textCount,
                                                              const HyxUnicodeString* texts,
                                                              HyxGeoClnIDs::RuleID rule) {
  // A defect in a loaded object may come from the file and is tolerated, while one in an object
  // made in this session goes through the full path. A null object also takes the second way,
  // where Offense refuses it.
  if (object && object->HasBeenLoaded())
    return KeepItAsBribe(category, object, family, name, objectCount, objects, integerCount, integers, textCount, texts,
                         rule);
  return Offense(category, object, family, name, objectCount, objects, integerCount, integers, textCount, texts,
                 /*isTolerated*/ 0, rule);
}

HyxVdReport* HyxVd_CHECKUP::Warning(HyxQelObject* object, const char* family, const char* name, int objectCount,
                                    HyxQelObject* const* objects, int integerCount, const int* integers, int textCount,
                                    const HyxUnicodeString* texts, HyxGeoClnIDs::RuleID rule) {
  // Warnings go neither through TellBehavior nor through the cancelling, and don't touch
  // _objections.
  if (!object || !IsWithWarning()) return nullptr;
  hyxvdwarn(object);
  return Append(std::make_unique<HyxVdReport>(HyxQelCheck::Information, object, family, HyxVdReport::Warning, name,
                                              objectCount, objects, integerCount, integers, textCount, texts, 0, rule,
                                              _isForCompletion));
}

HyxVdReport* HyxVd_CHECKUP::Respect(HyxQelObject* object, const char* family, int objectCount,
                                    HyxQelObject* const* objects, int integerCount, const int* integers, int textCount,
                                    const HyxUnicodeString* texts) {
  if (!object || !IsWithRespect()) return nullptr;
  return Append(std::make_unique<HyxVdReport>(HyxQelCheck::Information, object, family, HyxVdReport::Respect, nullptr,
                                              objectCount, objects, integerCount, integers, textCount, texts, 0,
                                              HyxGeoClnIDs::RuleID(), _isForCompletion));
}

HyxVdReport* HyxVd_CHECKUP::ReportError(HyxQelObject* object, HyxQelObject* second, HyxError* error,
                                        HyxQelCheck::Category category, int isTolerated) {
  if (!_hasReports || !RowOf(_kind).keepsCleanerErrors) return nullptr;
  TellBehavior(object);
  if (!object || !second) {
    HyxQelOutput::GetErr() << "<**HyxVd_CHECKUP:: No Obj\n";
    return nullptr;
  }
  // Unlike Offense, this doesn't ask whether a damaged file explains the error; the caller's flag
  // decides alone.
  if (!isTolerated && IsCancelledByBehavior(category, *object)) return nullptr;
  HyxVdReport* const report =
      AppendError(std::make_unique<HyxVdReport>(object, second, error, category, _isForCompletion), isTolerated);
  // No test for null is needed, since AppendError always gives back the report it has stored.
  report->isForced = !isTolerated;
  return report;
}

int HyxVd_CHECKUP::IsInvalidHyxQelObject(HyxQelObject* object, const char* text) {
  // The result is 1 when the object is invalid, and the report is then already made; for a valid
  // one it is 0 and nothing is added.
  return IsInvalid(object) && ReportInvalid(object, text);
}

int HyxVd_CHECKUP::IsInvalidHyxIQelObject(HyxIQelUnknown* interface, const char* text) {
  return IsInvalid(interface) && ReportInvalid(interface, text);
}

bool HyxVd_CHECKUP::ReportInvalid(const void* address, const char* text) {
  if (!_hasReports) HyxQelnull();
  // The pointer can't be trusted to lead to an object, so the report gets none and carries the
  // bare address instead. The text takes the place of the family. The kind isn't asked, so this
  // error is kept even by a checkup that keeps no others.
  Append(std::make_unique<HyxVdReport>(HyxQelCheck::Consistency, nullptr, text, HyxVdReport::Error, nullptr, 0, nullptr,
                                       0, nullptr, 0, nullptr, 0, HyxGeoClnIDs::RuleID(), _isForCompletion))
      ->invalidAddress = address;
  return true;
}

int HyxVd_CHECKUP::Count(bool (*isWanted)(const HyxVdReport&)) const {
  // The reports are counted anew at each call, so the numbers can fall once Simplify has removed
  // duplicates.
  return int(std::ranges::count_if(_reports, [&](const auto& report) { return isWanted(*report); }));
}
int HyxVd_CHECKUP::NumberOfErrors() const { return Count(IsError); }
int HyxVd_CHECKUP::NumberOfRepressiveErrors() const { return Count(IsSevere); }
int HyxVd_CHECKUP::NumberOfWarnings() const { return Count(IsWarning); }
int HyxVd_CHECKUP::NumberOfCleaners() const {
  return Count([](const HyxVdReport& report) { return report.isFromCleaner; });
}

std::unique_ptr<HyxListPtrHyxVdReport> HyxVd_CHECKUP::GetReportOn(const HyxQelObject* object, KindOfReport kind) const {
  auto selected = std::make_unique<HyxListPtrHyxVdReport>();
  for (const auto& report : _reports) {
    // A null object stands for no restriction, and the kind alone then selects.
    const bool isConcerned = !object || report->IsConcernedBy(object);
    if (isConcerned && RowOf(kind).selects(*report)) selected->Append(report.get());
  }
  // An empty selection is given as null, which callers must expect. The reports in the list still
  // belong to the checkup. The kind can only choose among what was kept: a checkup whose row keeps
  // no warnings has none to show here.
  return selected->Size() ? std::move(selected) : nullptr;
}

HyxQelObject* HyxVd_CHECKUP::DecodeMainObject(const HyxVdReport* report, KindOfEvent& kind) {
  return HyxRequired(report).GetMainObject(kind);
}

HyxUnicodeString HyxVd_CHECKUP::DecodeParagraph(const HyxVdReport* report, HyxListPtrHyxQelObject& objects,
                                                KindOfEvent& kind, int withNames) {
  HyxUnicodeString message;
  HyxRequired(report).BuildMessage(objects, kind, withNames, message);
  return message;
}

// Sorts the reports, and keeps the last one of those that are equal.
void HyxVd_CHECKUP::Simplify() {
  // The sort must be stable, so that among equal reports the one added last also stands last and
  // is the one that stays.
  std::ranges::stable_sort(_reports, [](const auto& a, const auto& b) { return Compare(*a, *b) < 0; });
  size_t kept = 0;
  for (size_t i = 0; i < _reports.size(); ++i) {
    const bool isLastOfEquals = i + 1 == _reports.size() || Compare(*_reports[i], *_reports[i + 1]) != 0;
    if (isLastOfEquals) {
      // Swapping keeps the dropped reports alive behind the kept ones until the end. With A1, A2,
      // B, where A1 equals A2, the first is passed over, then the list becomes A2, A1, B and then
      // A2, B, A1, and two are kept. Entries after i are still untouched, so the comparison with
      // the next one holds.
      std::swap(_reports[kept], _reports[i]);
      ++kept;
    } else {
      // Equal reports may differ in whether they are tolerated, so the flag of the dropped one is
      // what counts.
      _objections -= _reports[i]->isTolerated;
    }
  }
  // The owners past the kept ones are destroyed here, and their reports with them.
  _reports.resize(kept);
}
