#pragma once
#include "HyxListOfHyxBodies.h"
#include "HyxQelHashTableOfAnomaly.h"

class HyxGeoFactory;
class HyxQelOperator;
class HyxUnicodeString;
class HyxVd_SetOfAnomalies_DynamicFiltering;
class HyxVd_SetOfAnomalyManager;

// Knows which operator runs, on which bodies, and whether its inputs or its results are being checked. The topology
// library implements it, and registers it with the manager, through which all calls on it go.
class HyxVd_SetOfAnomalyTracker {
public:
  virtual ~HyxVd_SetOfAnomalyTracker() = default;
  HyxVd_SetOfAnomalyTracker(const HyxVd_SetOfAnomalyTracker&) = delete;
  HyxVd_SetOfAnomalyTracker& operator=(const HyxVd_SetOfAnomalyTracker&) = delete;

  virtual void SetInputBodies(const HyxListPtrHyxBody&) = 0;
  virtual void SetResultBody(HyxBody*) = 0;
  virtual void SetQelOperator(HyxQelOperator*, unsigned char) = 0;
  virtual HyxQelOperator* GetQelOperator() = 0;
  // What the running operator may leave because of its parameters; null when nothing is known.
  virtual HyxVd_SetOfAnomalies_DynamicFiltering* GetDynamicFiltering() = 0;
  // Answers the position of the anomaly among those known, from 0, or -1. `isFound` tells whether it is known.
  virtual int Find(HyxVd_Anomaly*, int& isFound) = 0;
  virtual int Run() = 0;
  virtual unsigned char IsInContextOfRunOperator() = 0;
  virtual void ReInitLocalContext(HyxQelOperator*) = 0;
  // The phase of a check of inputs: below 1 while there is none.
  virtual short IsCheckInput() = 0;
  virtual unsigned char IsCheckResultBody() = 0;
  virtual unsigned CheckInput() = 0;
  virtual HyxQelHashTableOfAnomaly* GetHashTableOfAnomaly() = 0;   // its own anomalies; may be null
  virtual void EnableCleanerCheck(unsigned char) = 0;
  virtual unsigned char IsCleanerCheckAsked() = 0;
  virtual unsigned char IsClosedConfig() = 0;

  static void Set_SetOfAnomalyManager(HyxVd_SetOfAnomalyManager* manager) { _pSetOfAnomalyManager = manager; }
  // Whether the inputs of the operators have been checked in this factory.
  static unsigned char IsCheckInputOperatorsDone() { return _isInputCheckDone; }
  static void SetCheckInputOperatorsDone(unsigned char on) { _isInputCheckDone = on; }

protected:
  HyxVd_SetOfAnomalyTracker() = default;

  inline static HyxVd_SetOfAnomalyManager* _pSetOfAnomalyManager = nullptr;

private:
  inline static bool _isInputCheckDone = false;
};

// Decides, under the test harness, whether an operator may leave an anomaly that a checkup has found. It remembers all
// anomalies of the process, and writes new ones to report files for the harness. It is active only when the harness
// treats "HyxVd_CHECKUP" hard (HyxQelIsAuthorized). One thread at a time runs checkups.
class HyxVd_SetOfAnomalyManager {
public:
  // Whether it is active. The first question decides for the process.
  static unsigned char IsActive();
  static void Define() { IsActive(); }
  // Whether objects are checked at all (HyxQelCheckBehavior).
  static unsigned char IsCheckUpActivated();

  // Makes an active manager ready for a checkup of that factory. A checkup calls it first. What belongs to another
  // factory is forgotten, the tracker too. Null stands for the factory that it is ready for.
  static void Prepare(const HyxGeoFactory*);

  // The steps of Prepare.

  enum ContextChange { NoContext = 0, SameFactory = 1, OtherFactory = 2 };
  static ContextChange HasGlobalContextModified(const HyxGeoFactory*);
  // A tracker that is at work is deleted when its operation returns. Nothing happens for a null manager.
  static void ReInitGlobalContext(const HyxVd_SetOfAnomalyManager*);
  static void SetFactory(const HyxGeoFactory*);
  static HyxGeoFactory* GetFactory();   // null once it is closed
  // Checks that factory with a checkup of that name, and writes what is wrong on HyxQelOutput::GetOut. Answers the
  // number of severe errors.
  static int CheckFactory(const char* name);
  static void InitHashTable();   // makes the set of anomalies, if there is none
  static unsigned char IsInitSetOfAnomalyManager() { return _isPrepared; }
  static void SetInitSetOfAnomalyManager(unsigned char on) { _isPrepared = on; }

  // The decision. A checkup sets the anomaly that it has met, and the id of the operator that has asked for the
  // checkup. Then it runs the decision, and sets both back to null.

  static void SetCurrentAnomaly(HyxVd_Anomaly*);                                // adds a reference
  static void SetOperatorId(const HyxUnicodeString* id) { _operatorId = id; }   // not owned
  static int RunSingle();                                                       // answers 1 to tolerate the anomaly

  // Finds out where a new anomaly comes from (SetAnomalyType), and remembers it. Answers 1 when it is tolerated. A null
  // anomaly is fatal, and so is a missing set.
  static int AddAnomaly(HyxVd_Anomaly*, const HyxUnicodeString& operatorId);
  // The same for an anomaly of an operator's inputs. It answers 1 when the anomaly was new to the tracker. `isFound`
  // tells whether the manager knew it.
  static int Insert(HyxVd_Anomaly*, int& isFound);
  // Answers the position of an equal anomaly, or -1. While the tracker checks results, the tracker answers.
  static int Find(HyxVd_Anomaly*, int& isFound);
  static HyxVd_Anomaly* Locate(const HyxVd_Anomaly&);   // the equal anomaly, or null
  static int Remove(HyxVd_Anomaly*);                    // as the set does; -1 without a set
  static HyxQelHashTableOfAnomaly* GetHashTableOfAnomaly();
  // Whether the operator may always leave anomalies of that id. A null name is fatal.
  static unsigned char IsAuthorizedAnomalyForOperator(const char* operatorId, const HyxUnicodeString& anomalyId);
  static void Dump();   // on HyxQelOutput::GetOut

  // Report files for the harness, where each line has its values between commas: HyxVd_SetOfAnomalyManager_Reports.cpp

  // Writes a line on the anomaly to the files that are asked for: with the setting HyxVd_SetOfAnomalyManagerDump to one
  // for all processes, and with HyxVd_SetOfAnomalyManagerLocalDump to one for this process, in the harness's folder for
  // output. The operator is the one that runs, or null; the id is that of the checkup.
  static void ReportAnomaly(HyxQelOperator*, const HyxUnicodeString& operatorId, const HyxVd_Anomaly*);
  // Writes a line on each anomaly that the manager remembers.
  static void ReportAllAnomalies();
  // Notes the running case in the file of those that meet an authorised anomaly. The two texts make the file's name. It
  // does so only with the setting HyxVd_SetOfAnomalyManagerDump.
  static void ReportAuthorizedFile(const char* first, const char* second);

  // Deletes the anomalies and the tracker. It is called at exit too, and answers 0.
  static int CleanAtExit();

  // What runs at the moment.

  // Anomalies that are met during an internal operation are tolerated. Nothing is noted while the manager isn't active.
  static void SetInternalOperation(unsigned char on);
  static unsigned char IsInternalOperation() { return _isInternalOperation; }
  static void SetContextOfSpecificService(unsigned char on) { _isInSpecificService = on; }
  static unsigned char IsInContextOfSpecificService() { return _isInSpecificService; }
  static void SetPriorCheckHasBeenDone(unsigned char on) { _isPriorCheckDone = on; }
  static unsigned char IsPriorCheckHasBeenDone() { return _isPriorCheckDone; }
  // The tracker's class keeps this one.
  static void SetCheckInputOperatorsDone(unsigned char on) {
    HyxVd_SetOfAnomalyTracker::SetCheckInputOperatorsDone(on);
  }
  static unsigned char IsCheckInputOperatorsDone() { return HyxVd_SetOfAnomalyTracker::IsCheckInputOperatorsDone(); }
  // Lets bodies be checked that were completed before.
  static void EnableCheckBody(unsigned char on) { _isBodyCheckEnabled = on; }
  static unsigned char IsCheckBodyEnabled() { return _isBodyCheckEnabled; }

  // The tracker. The manager owns it.
  static void SetImplementation(HyxVd_SetOfAnomalyTracker*);
  static HyxVd_SetOfAnomalyTracker* GetImplementation();
  // Whether the tracker has been given an operator for this factory.
  static unsigned char AtLeastOneRunOperator() { return _hasRunOperator; }

  // These call the tracker. Without one they do nothing, and answer 0 or null where no other value is given here.
  static void SetInputBodies(const HyxListPtrHyxBody&);
  static void SetResultBody(HyxBody*);
  static void SetQelOperator(HyxQelOperator*, unsigned char);
  static HyxQelOperator* GetQelOperator();
  static int Run();   // -1
  static unsigned char IsInContextOfRunOperator();
  static void ReInitLocalContext(HyxQelOperator*);
  static short IsCheckInput();
  static unsigned char IsCheckResultBody();
  static unsigned CheckInput();
  static void EnableCleanerCheck(unsigned char on);
  static unsigned char IsCleanerCheckAsked();   // 1
  static unsigned char IsClosedConfig();

private:
  inline static bool _isPrepared = false, _isInternalOperation = false, _isInSpecificService = false;
  inline static bool _isPriorCheckDone = false, _isBodyCheckEnabled = false;
  inline static bool _hasRunOperator = false;
  inline static HyxKeptAnomaly _currentAnomaly;
  inline static const HyxUnicodeString* _operatorId = nullptr;
};
