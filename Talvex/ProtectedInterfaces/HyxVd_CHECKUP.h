#pragma once
#include "HyxGeoClnIDs.h"
#include "HyxListPtr.h"
#include "HyxQelCheck.h"
#include "HyxQelClassPool.h"
#include "HyxRawColl.h"
#include "HyxUnicodeString.h"
#include "HyxVdReport.h"
#include <atomic>
#include <iosfwd>
#include <memory>
#include <vector>

class HyxError;
class HyxGeoClnCheckParameter;
class HyxGeoFactory;
class HyxIQelUnknown;
class HyxListPtrHyxGeoClnCheckParameter;
class HyxListPtrHyxIQelObject;
class HyxListPtrHyxQelObject;
class HyxQelAttribute;
class HyxQelCheckBehavior;
class HyxQelContainer;
class HyxQelHashTable;
class HyxQelObject;
class HyxQelOutput;
class HyxSoftwareConfiguration;
class HyxVd_SetOfAnomalyManager;

typedef HyxListPtr<HyxVdReport> HyxListPtrHyxVdReport;   // positions count from 1

// Checks objects and keeps what it finds:
//
//   HyxVd_CHECKUP checkup("", 0);
//   if (checkup.Generate(factoryContainer, HyxVd_CHECKUP::ErrorsAndWarnings, HyxVd_CHECKUP::AllRoots) > 0)
//     checkup.DumpStream(std::cout);
//
// A class of objects takes part by its CheckUp, which calls Offense, PotDeVin, Warning or Respect for what it finds. An
// error that such a check raises becomes an offense, and the run goes on. Nothing in the model changes, except that
// faulty geometry is shown while a developer's display is there (HyxQelDebugUI). The checkup may be read and printed
// when its objects are gone. Several threads may run checkups, each on a factory of its own.
class HyxVd_CHECKUP {
public:
  HyxDeclareClassPool(HyxVd_CHECKUP, 10, hyxqelPoolTEMP)

  // Which reports are kept, and which GetReportOn selects. "Errors" are offenses and pots-de-vin.
  enum KindOfReport {
    Errors = 0,
    Respects = 1,
    Everything = 2,
    ErrorsAndWarnings = 3,
    ErrorsWarningsAndCleaners = 4,
    Warnings = 5,           // keeps warnings only
    ToleratedErrors = 6,    // keeps all errors, and selects the tolerated ones
    Cleaners = 7,           // keeps errors, and selects those of the cleaner
    ErrorsAndCleaners = 8   // keeps errors, and selects warnings and those of the cleaner
  };
  using KindOfEvent = HyxVdReport::KindOfEvent;

  // Which objects of a container are checked.
  enum KindOfScan {
    ShownBodies = 0,   // the container itself, each object alone, and the shown bodies with all that they refer to
    AllRoots = 1       // the objects that no other refers to, with all that they refer to
  };

  // The operator id is that of the operator that asks; it is empty for a user's own checkup.
  HyxVd_CHECKUP(const HyxUnicodeString& operatorId, unsigned char isForCompletion);
  ~HyxVd_CHECKUP();
  HyxVd_CHECKUP(const HyxVd_CHECKUP&) = delete;
  HyxVd_CHECKUP& operator=(const HyxVd_CHECKUP&) = delete;

  // Runs. Each answers the number of reports.

  // Checks the object and all that it refers to, each once. Null stands for all containers. `level` is 0 for a call
  // from outside, and 1 within a run.
  int Generate(HyxQelObject*, KindOfReport, int level);
  int Generate(HyxQelContainer*, KindOfReport, int scan);   // null stands for all containers
  int Generate(HyxGeoFactory*, HyxListPtrHyxIQelObject&, KindOfReport);
  // Runs only the checks of these objects themselves, and then of those in the table that haven't been checked. Without
  // a table it checks each object with all that it refers to. It does nothing when the first object is in no factory.
  int CheckupExplicit(HyxListPtrHyxQelObject&, HyxQelHashTable*);
  // Checks one object, if checks are on, and answers the number of severe errors. What is wrong is written on
  // HyxQelOutput::GetOut. An object that is removed or destroyed raises HyxGeoObInError, and null is fatal.
  static int Checkup(HyxQelObject*);
  void InitCheckUp(HyxQelObject*, KindOfReport);
  // Runs the object's own check, unless that is under way already. An error becomes an offense of that family,
  // "Interrupted".
  void CheckAlone(HyxQelObject&, const char* family = "CheckUp");
  // Makes that offense of an error which has ended some other part of the object's check. It flushes the error.
  void ReportInterruption(HyxQelObject&, const char* family, HyxError*);

  // What a check calls for what it finds on an object. Each answers the report, which stays the checkup's, or null when
  // such reports aren't kept. The family and the name are the key of a message (HyxVdReport).

  // A defect.
  HyxVdReport* Offense(HyxQelCheck::Category, HyxQelObject*, const char* family, const char* name, int objectCount = 0,
                       HyxQelObject* const* objects = nullptr, int integerCount = 0, const int* integers = nullptr,
                       int textCount = 0, const HyxUnicodeString* texts = nullptr, int isTolerated = 0,
                       HyxGeoClnIDs::RuleID = {});
  // A defect that may be tolerated. Its first text is the value that was measured, if there is one.
  HyxVdReport* PotDeVin(HyxQelCheck::Category, HyxQelObject*, const char* family, const char* name, int objectCount = 0,
                        HyxQelObject* const* objects = nullptr, int integerCount = 0, const int* integers = nullptr,
                        int textCount = 0, const HyxUnicodeString* texts = nullptr);
  // A defect that is always tolerated.
  HyxVdReport* KeepItAsBribe(HyxQelCheck::Category, HyxQelObject*, const char* family, const char* name,
                             int objectCount = 0, HyxQelObject* const* objects = nullptr, int integerCount = 0,
                             const int* integers = nullptr, int textCount = 0, const HyxUnicodeString* texts = nullptr,
                             HyxGeoClnIDs::RuleID = {});
  // A defect that is tolerated on an object that was loaded.
  HyxVdReport* OffenseIfCreatedPotDeVinOtherwise(HyxQelCheck::Category, HyxQelObject*, const char* family,
                                                 const char* name, int objectCount = 0,
                                                 HyxQelObject* const* objects = nullptr, int integerCount = 0,
                                                 const int* integers = nullptr, int textCount = 0,
                                                 const HyxUnicodeString* texts = nullptr, HyxGeoClnIDs::RuleID = {});
  HyxVdReport* Warning(HyxQelObject*, const char* family, const char* name, int objectCount = 0,
                       HyxQelObject* const* objects = nullptr, int integerCount = 0, const int* integers = nullptr,
                       int textCount = 0, const HyxUnicodeString* texts = nullptr, HyxGeoClnIDs::RuleID = {});
  // A check that was passed.
  HyxVdReport* Respect(HyxQelObject*, const char* family, int objectCount = 0, HyxQelObject* const* objects = nullptr,
                       int integerCount = 0, const int* integers = nullptr, int textCount = 0,
                       const HyxUnicodeString* texts = nullptr);
  HyxVdReport* ReportError(HyxQelObject*, HyxQelObject* second, HyxError*, HyxQelCheck::Category, int isTolerated);

  // Whether reports of that family are kept. A check may save itself the work otherwise.
  bool IsWithOffensePotDeVin() const;
  bool IsWithWarning() const;
  bool IsWithRespect() const;

  // Reads what was found. The counts are 0 before the first run.
  int NumberOfErrors() const;
  int NumberOfRepressiveErrors() const;   // the severe errors: those that are not tolerated
  int NumberOfWarnings() const;
  int NumberOfCleaners() const;
  int NumberOfObjections() const { return _objections; }   // the tolerated errors
  // Answers the reports that the kind selects and that name the object, or null when there is none. A null object
  // stands for all. The reports stay the checkup's.
  std::unique_ptr<HyxListPtrHyxVdReport> GetReportOn(const HyxQelObject*, KindOfReport) const;
  // A null report is fatal.
  static HyxQelObject* DecodeMainObject(const HyxVdReport*, KindOfEvent&);
  static HyxUnicodeString DecodeParagraph(const HyxVdReport*, HyxListPtrHyxQelObject& objects, KindOfEvent&,
                                          int withNames);

  // Writes a summary in a frame, and then a line for each report.
  void DumpStream(std::ostream&) const;

  // Both answer 1 when the pointer leads to no live object in a container, and report its address under that text.
  // Memory that has gone to a new object isn't recognised. Before InitCheckUp such a pointer is fatal.
  int IsInvalidHyxQelObject(HyxQelObject*, const char* text);
  int IsInvalidHyxIQelObject(HyxIQelUnknown*, const char* text);

  // How pots-de-vin are taken: as the settings and the anomaly manager say, all as severe errors, or all as tolerated.
  enum ExplicitCheckLevel { AsConfigured = 0, AllSevere = 1, AllTolerated = 2 };
  void SetExplicitCheckLvl(short level) { _explicitCheckLevel = level; }
  bool IsExplicitCheckEnabled() const { return _explicitCheckLevel != AsConfigured; }
  void GetOperatorId(HyxUnicodeString& id) const { id = _operatorId; }
  int GetCheckUpId() const { return _id; }   // checkups are numbered from 1

  // Whether completed objects are checked now. A checkup that somebody makes himself always works.

  // Tells whether Completed and Check run checks on the object; for null they don't.
  static bool IsActive(const HyxQelObject*);
  // Severe errors are raised with ChecksThrow and ChecksUnderHarness. Any other status above 0 only reports them, or
  // ends the case of the test harness with the exit code SevereErrors.
  enum DebugStatus { ChecksOff = 0, ChecksThrow = 1, ChecksUnderHarness = 9 };
  static int GetDebugStatus();
  static void SetDebugStatus(int status);
  static void DisableCompleted(unsigned char on) { __DisableCompleted = on; }
  static unsigned char IsCompletedDisabled() { return __DisableCompleted; }

  // Checks an object that an operator has completed, if that is wanted. What is wrong is written on the output of the
  // test harness or else on HyxQelOutput::GetOut. Severe errors may raise HyxTalvexInternalError with the key
  // SevereErrors. The name of the operator may be null.
  enum ErrorKey : unsigned { SevereErrors = 66 };
  static void IfDebugCompleted(HyxQelObject*, const char* operatorName);
  // The same for an attribute of the object, by the function that is given.
  typedef void AttributeCheck(HyxQelAttribute*, HyxQelObject*, HyxVd_CHECKUP*);
  static void IfDebugCompletedAttribute(HyxQelAttribute*, HyxQelObject*, AttributeCheck*, const char* operatorName);
  // Makes the checkup for an object that will be completed, so that an operator may report into it before. It answers
  // null when the object won't be checked. The checkup isn't the caller's, and lives at most until another one ends.
  // While an object is being completed, its checkup is the answer.
  static HyxVd_CHECKUP* CreateCheckUpForCompleted(HyxQelObject*, const char* operatorName);
  static void DeleteCheckUpForCompleted();
  static bool IsCheckUpAlreadyCreated() { return __StaticCheckUpForCompleted; }

  // The cleaner. Without its library nothing is checked, which the standard trace tells. Rules and links may be null.

  static void QelCleanerCheck(HyxIQelUnknown*, const HyxRawCollint* rules, HyxListPtrHyxGeoClnCheckParameter*,
                              HyxQelCheckClean::CallMethod, HyxVd_CHECKUP*, HyxQelCheckBehavior*,
                              HyxListPtrHyxIQelObject* links);
  static void QelCleanerCheck(HyxIQelUnknown*, const HyxRawCollint* rules, HyxQelCheckClean::CallMethod, HyxVd_CHECKUP*,
                              HyxQelCheckBehavior*);
  static void QelCleanerSpecificCheck(HyxIQelUnknown*, HyxVd_CHECKUP*);
  static void QelCleanerCheckSelectRuleAdd(HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*);
  static void QelCleanerCheckSelectRuleBegin(HyxGeoClnIDs::RuleID, HyxGeoClnCheckParameter*);
  static unsigned char QelCleanerCheckVerifyRuleActivation(HyxGeoClnIDs::RuleID);

  // The developers' viewers. Without them nothing happens.
  static void View(HyxQelObject*);
  static void Dump(HyxQelObject*);
  static void QuickView(HyxVd_CHECKUP*, HyxQelObject*, const char* text);

  // Pots-de-vin are judged by the anomaly manager when the test harness treats the checkup hard. The answer is kept
  // until it is forgotten here.
  static void ReInitForbiddenPotDeVinIsKnown() { _forbiddenPotDeVinIsKnown = _isTreatedHard = false; }
  static HyxVd_SetOfAnomalyManager& GetSetOfAnomalyManager();
  // Makes the manager ready for a checkup of that factory (HyxVd_SetOfAnomalyManager::Prepare). Null is ignored.
  static void Init_HyxVd_SetOfAnomalyManager(HyxQelContainer*, unsigned char = 0);
  static bool Is_Qel_Context();
  static double GetHyxTopTolerantSharpAngle() { return 0.0401425727958696; }   // 2.3 degrees
  static bool IsPotDeVinRelevant(const HyxUnicodeString*, HyxQelObject*, HyxQelObject* const*, int) { return false; }

  // All checkups share one software configuration, which lives while somebody holds it.
  static HyxSoftwareConfiguration* InitStaticSoftConfig();   // the caller gives it back with ReleaseStaticSoftConfig
  static HyxSoftwareConfiguration* GetStaticSoftConfig() { return _pSoftConfig; }
  static void ReleaseStaticSoftConfig();

  // How many checks have run. DumpQelRuleStats answers the number of all, and ResetQelRuleStats 0.
  static unsigned DumpQelRuleStats(std::ostream*);
  static unsigned ResetQelRuleStats();
  static unsigned __NbSpecificCheckCalls;                            // outside a completion
  static unsigned __NbBodyCompletedCalls;                            // within one
  static unsigned __NbPerformedChecks;                               // all
  static constinit thread_local unsigned char __BodyCompletedCall;   // 1 while an object is being completed
  static unsigned char __DisableCompleted;

  // The log of the test harness, and with it whether the settings have been read. A test sets SettingsUnread to have
  // them read again.
  enum LogState { NoLog = -2, SettingsUnread = -1, LogNotMade = 0, LogMade = 1 };
  static int YboCheckUpLog;

private:
  class Run;
  struct Defect;
  typedef std::vector<std::unique_ptr<HyxVdReport>> Reports;

  void PrepareFor(HyxQelObject* subject, KindOfReport);
  template <class Work> int DoInRun(HyxQelObject* published, Work);
  void CheckContainer(Run&, HyxQelContainer&, int scan);
  int ReportGone(const HyxQelObject*, KindOfReport, int level);
  int CheckAttribute(HyxQelAttribute*, HyxQelObject&, AttributeCheck*, KindOfReport);
  static void CountCheck();

  static bool IsDoneForGood(const HyxQelObject&);
  static bool IsCompletionActive(const HyxQelObject* object) { return !__DisableCompleted && IsActive(object); }
  template <class Check> static void CheckForCompletion(HyxQelObject&, const char* operatorName, Check);
  static HyxVd_CHECKUP& GetCheckUpForCompleted(const char* operatorName);
  void IfDebugCompletedAfter(HyxQelObject&);
  static void SaveForDebug(const char* occasion, const HyxQelObject&);
  static void ReadSettings();
  static void log_INDEX(const Reports&);

  int Count(bool (*isWanted)(const HyxVdReport&)) const;
  HyxVdReport* Append(std::unique_ptr<HyxVdReport>);
  HyxVdReport* AppendError(std::unique_ptr<HyxVdReport>, bool isTolerated);
  bool IsTolerated(const Defect&) const;
  static bool IsTreatedHard();
  static bool IsToleratedByManager(const Defect&, const HyxUnicodeString& operatorId);
  static bool IsAuthorizedByFile(const Defect&);
  bool ReportInvalid(const void* address, const char* text);
  void Simplify();
  void MarkOnDisplay() const;

  static constinit thread_local HyxVd_CHECKUP* __StaticCheckUpForCompleted;
  static int _GetDebugStatus, _debugStatus;
  static std::atomic<bool> _forbiddenPotDeVinIsKnown, _isTreatedHard;
  static HyxSoftwareConfiguration* _pSoftConfig;

  const HyxUnicodeString _operatorId;
  const bool _isForCompletion;
  const int _id;
  short _explicitCheckLevel = 0;
  KindOfReport _kind = Errors;
  HyxKept<HyxQelObject> _object;   // what the checkup was asked for; null for all containers
  Run* _run = nullptr;             // the one that is under way
  bool _isPrepared = false;        // InitCheckUp has been called for the next run
  bool _hasReports = false;        // there is a list, which may be empty
  Reports _reports;
  int _objections = 0;
};

HyxQelOutput& operator<<(HyxQelOutput&, const HyxVd_CHECKUP&);
