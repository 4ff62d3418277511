#pragma once
#include "HyxGMErrorInfo.h"
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelOperator.h"
#include "HyxQelProgressBar.h"
#include "HyxQelReplayLiveAttrInitMode.h"
#include "HyxQelUnknown.h"
#include "HyxRawColl.h"
#include "HyxString.h"
#include <memory>
#include <optional>
#include <string>

class HyxGeoYboScaleManager;
class HyxQelInputError;
class HyxQelPad;
class HyxVd_AuthorizedAnomaliesForQelOperator;
struct HyxMultipleRun;

// What a warning of the advanced mode is about, as bits.
enum HyxQelWarningAdvanced : int { HyxQelWarningNothing = 0, HyxQelWarningOverModelSize = 1, HyxQelWarningAny = 15 };

// What an operator has beyond its factory. It is made when it is first needed, so that a plain operator stays small. A
// derived extension changes how an operator is run, recorded and described without a new class of operator: it is given
// to the operator's constructor.
class HyxExtGeoOperator : public HyxQelUnknown {
public:
  HyxDeclareClassPool(HyxExtGeoOperator, 5, hyxqelPoolTEMP)

  explicit HyxExtGeoOperator(HyxQelOperator*);

  // The operator that it belongs to; null when that has ended. A second operator is fatal.
  HyxQelOperator* GetGMOperator() const { return _operator; }
  void SetOperator(HyxQelOperator*);
  // Takes the extension from its operator, which is about to end, and releases it.
  static void Clear(HyxExtGeoOperator*);

  // What a derived extension may change.
  virtual bool IsMultipleRun() { return false; }   // whether one record holds several runs
  virtual HyxQelOperator* CreateOrUpdate(HyxQelStream&, short version, short subVersion);   // fatal unless overridden
  virtual void DumpMultipleRun(HyxQelStream&, HyxQelOutput&);
  // These three write, read and describe the inputs of one run. The pad is not used.
  virtual void WriteInputMultipleRun(HyxQelStream&, HyxQelPad*);
  virtual void ReadInputMultipleRun(HyxQelStream&, short version, HyxQelPad*);
  virtual void DumpInputMultipleRun(HyxQelStream&, HyxQelPad*, HyxQelOutput&);
  virtual bool BeforeRun(int /*level*/, int /*applicationLevel*/) { return false; }   // true: AfterRun is called too
  virtual void AfterRun(int /*success*/, int /*level*/, int /*result*/) {}
  virtual const HyxString* GetOperatorId() const { return nullptr; }
  virtual bool AllowMultiRun() const { return false; }
  virtual int RunOperator() { return 0; }
  virtual int RunExactOperator() { return 0; }
  virtual int RunPolyOperator() { return 0; }
  virtual void SetFactory(HyxGeoFactory* factory) { _factory = factory; }
  virtual HyxGeoFactory* GetInputFactory() { return _inputFactory; }
  virtual bool WithFastRunContext() { return false; }
  virtual bool IsPolyOperator() { return false; }   // whether its inputs need no check before a run
  virtual void Mayday_Decorate(int /*mode*/, HyxechAttribute*) {}
  virtual void CreateErrorInfo(HyxError*, bool removeObjects);   // keeps what is to be recorded of an error
  // The bar that tells a user's function, or a trigger, of the progress. It is null when there is neither.
  virtual HyxQelProgressBar* GetProgressBar();
  // Tells the bar of the progress (HyxQelProgressBar::SetProgress), and answers true to go on. The question counts for
  // triggers also when there is no bar.
  virtual bool SetProgress(double done, double total, bool interrupts, const char* what);
  virtual void MustInterruptExecution(int done, int total);   // raises the interrupt error when the run must stop
  virtual HyxQelInputError* GetHyxQelWarning() { return nullptr; }   // the warning that a run has left
  virtual void UpdateSettingsFromExtQelReplay(HyxExtQelReplay*) {}
  virtual void GetParametersForDynFilteringOfAnomalies(HyxVd_AuthorizedAnomaliesForQelOperator*) {}
  virtual void HyxQelReplay_GetAsynchronous(HyxListValHyxUnicodeString& steps);   // appends the steps that it offers
  virtual void CheckInputDefinitionCompliance() {}   // raises an error to refuse the inputs before a run

  // The factories are not referenced. The input factory is set only once.
  HyxGeoFactory* GetFactory() const { return _factory; }
  void SetInputFactory(HyxGeoFactory*);
  void SetDataForScaleManager(HyxGeoYboScaleManager*, HyxGeoFactory*);
  HyxGeoYboScaleManager* GetYboScaleManager() const { return _scaleManager; }
  HyxGeoFactory* GetInFactory() const { return _scaleManagerFactory; }

  // Gives the operator a configuration, unless its level is below the activation level. The operator doesn't reference
  // it.
  static void SetConfig(HyxQelOperator*, HyxSoftwareConfiguration*, short activationLevel);
  bool IsAGeoOperator() const { return _isGeometric; }
  void SetIsAGeoOperator(bool is) { _isGeometric = is; }

  void SetOperatorId(const HyxString&);
  unsigned GetSessionIdentifier() const { return _sessionIdentifier; }
  short GetNumberOfReplay() const { return _runCount; }
  bool IsRunning() const { return _isRunning; }
  void GetResultStatus(short& first, short& second) const;
  void SetResultStatus(short first, short second);
  bool IsRunDone() const { return _isRunDone; }
  void SetRunIsDone(bool done) { _isRunDone = done; }

  HyxQelWarning GetWarningMode() const;   // the mode that the environment forces on all operators, if any
  void SetWarningMode(HyxQelWarning);
  // What the advanced mode warns of; nothing in the other modes. This is a setting: an operator that adds to it in its
  // run makes a record that can't be loaded.
  HyxQelWarningAdvanced GetWarningAdvancedMode(int mask) const;
  void AddWarningAdvancedMode(int warnings);   // a sum of HyxQelWarningAdvanced; ignored in the other modes

  bool QelReplayIsRecording() const { return _isRecording; }
  void SetQelReplayIsRecording(bool is) { _isRecording = is; }
  bool QelReplayIsPlaying(HyxQelReplayLiveAttrInitMode* = nullptr) const;
  void SetQelReplayIsPlaying(bool, HyxQelReplayLiveAttrInitMode);
  // Whether a record of the operator is open. Another library may set the mark before a run to ask for a record of it,
  // also while recording is off. The second mark then says that it is kept only if the run succeeds.
  bool IsWritingRecordOpen() const { return _isWritingRecordOpen; }
  void SetWritingRecordOpen(bool is) { _isWritingRecordOpen = is; }
  bool IsRecordKeptOnlyIfOk() const { return _isRecordKeptOnlyIfOk; }
  void SetRecordKeptOnlyIfOk(bool is) { _isRecordKeptOnlyIfOk = is; }
  // Whether a record must hold everything in one stream.
  void DenyCompositeManagement(bool deny) { _deniesCompositeManagement = deny; }
  bool IsDenyingCompositeManagement();
  void SetUnderControlOfLoadedReplay(HyxExtQelReplay*);   // null is fatal
  HyxExtQelReplay* UnderControlOfLoadedReplay() const { return _loadedReplay.get(); }
  void SetHistoryKey() { _hasHistoryKey = true; }
  void ResetHistoryKey() { _hasHistoryKey = false; }
  bool HasHistoryKey() const { return _hasHistoryKey; }

  // Several runs in one record (HyxMultipleRun.h). The operator asks for it before its first run, and the writer of the
  // record says whether it is done. Only then are the inputs of each run kept.
  void SetMultipleRun() { _isMultipleRunRequested = true; }
  void SetMultipleRunRecorded(bool is) { _isMultipleRunRecorded = is; }
  void ResetMultipleRun() { _isMultipleRunRecorded = false; }
  bool IsUnderMultipleRunRecord() const { return _isMultipleRunRequested && _isMultipleRunRecorded; }
  HyxMultipleRun* GetMultipleRun() const { return _multipleRun.get(); }   // null until it is first required
  HyxMultipleRun& RequireMultipleRun();
  // Keeps the present inputs as one more variation. The stream is that of the record. Null is fatal.
  void CacheInputMultipleRun(HyxQelStream&, HyxExtQelReplay*);
  unsigned GetGlobalNumberOfStepsToReplay() const;   // 1 for an operator without variations
  unsigned GetNumberOfRemaingMultipleRun() const;
  // Gives the operator the inputs of the next variation. Answers false when there is none left.
  bool NextRemaingMultipleRun(short version);

  // The error of the last run, and the one that a record says the run must end with. Both may be null.
  HyxGMErrorInfo* GetResErrorInfo() const { return _resultError.get(); }
  HyxGMErrorInfo* GetRefErrorInfo() const { return _referenceError.get(); }
  // Where the last recorded run was told to stop. Its questions of progress (SetProgress) are counted from its start,
  // so that a trigger interrupts a replay there.
  struct Interrupt {
    int question = 0;        // the number of the question, among those of its name if it has one; 0 for none
    std::string name;        // of that question
    int questionCount = 0;   // all that the run has asked
  };
  const Interrupt& GetInterrupt() const { return _interrupt; }
  // The section of a record that keeps how a run ended, and where it was interrupted. Damaged data raises
  // HyxMathStreamError.
  void WriteStochasticAfterRun(HyxQelStream&, HyxError*);
  void ReadStochasticAfterRun(HyxQelStream&);

  // The trigger interrupts an outermost run at the question of that number (SetProgress), among those of that name if
  // it has a label. The extension keeps a copy of the label. With `takesOwnership` it also deletes the given one, which
  // was made with new[].
  void ActivateTrigger(int count, const char* label, bool takesOwnership);
  int GetTrigger(const char* label) const;   // the number; 0 when there is no trigger for that label
  bool HasTrigger() const { return _triggerCount != 0; }
  void ResetTrigger();

  HyxQelProgressBar* GetProgressBarNoCreation() const { return _progressBar.get(); }
  void SetParentProgressBar(HyxQelProgressBar*, double start, double end);   // fatal when there is a bar already
  void SetProgressBarFunction(HyxQelProgressBar::InterruptFunction);
  // Raises the interrupt error when the function of the open transaction of the kind OperatorRun answers true.
  static void S_MustInterruptExecution(int done, int total);

  static unsigned _SessionBorn;   // how many extensions were made
  static unsigned _SessionRun;    // how many runs there were

  enum Level1Allocation_Type { Level1Created = 1, Level1Thrown = 2 };
  // Writes which extensions made outside all runs are left, when the setting HyxQelOperator_Level1Debug asks for it.
  // The clean-up at the exit calls it.
  static void ReportLevel1AtExit();

protected:
  ~HyxExtGeoOperator() override;

  virtual void WriteInput(HyxQelStream&);
  virtual void Dump(HyxQelOutput&);

  // What a replay asks of an operator. Each calls the operation of that name of the operator, without which it is
  // fatal.
  virtual HyxExtQelReplay* IsRecordableExt(short& version, short& subVersion);
  virtual void DumpExt(HyxQelOutput&);
  virtual void DumpOutputExt(HyxQelStream&, HyxQelOutput&, int);
  virtual void DumpOutputExt(HyxQelOutput&);
  virtual void WriteInputExt(HyxQelStream&);
  virtual void WriteTopOutputExt(HyxQelStream&);
  virtual HyxTopCheckJournal* ReadTopOutputExt(HyxQelStream&);
  virtual bool ValidateTopOutputExt(HyxTopCheckJournal*, HyxQelOutput&);
  virtual void DumpTopOutputExt(HyxTopCheckJournal*, HyxQelOutput&);
  virtual HyxQelOperator::HyxCheckDiagnostic CheckInputExt(HyxQelOutput&);
  virtual HyxQelOperator::HyxCheckDiagnostic CheckOutputExt(HyxQelOutput&);
  virtual void WriteOutputExt(HyxQelStream&);
  virtual bool ValidateOutputExt(HyxQelStream&, HyxQelOutput&, int);
  virtual void ReadTopOpStochasticAfterRun(HyxQelStream&) {}
  virtual void WriteTopOpStochasticAfterRun(HyxQelStream&) {}

  const HyxString* _GetOperatorId() const;   // the identifier that was set, else that of GetOperatorId

  // Follows an extension that was made outside all runs, so that those left at the end of the process are reported.
  // `force` follows one anew that is followed already.
  void ___AllocationForRemainingLevel1QelOperator___(Level1Allocation_Type, int force);

private:
  friend HyxExtQelReplay;
  friend HyxQelOperator;

  HyxQelOperator& RequireOperator() const;   // fatal when there is none
  void StopFollowing();
  HyxSoftwareConfiguration* GetConfig(const HyxQelOperator*) const;
  void CopyGeoExtDataPreRunFrom(HyxExtGeoOperator*);
  void CopyGeoExtDataPostRunFrom(HyxExtGeoOperator*);
  void PrepareToRead(HyxQelStream& variation) const;
  void DumpVariations(HyxQelOutput&);

  HyxQelOperator* _operator;
  HyxSoftwareConfiguration* _configuration = nullptr;   // not referenced
  HyxGeoFactory* _factory = nullptr;
  HyxGeoFactory* _inputFactory = nullptr;
  HyxGeoYboScaleManager* _scaleManager = nullptr;
  HyxGeoFactory* _scaleManagerFactory = nullptr;
  std::optional<HyxString> _operatorId;
  std::unique_ptr<HyxGMErrorInfo> _resultError, _referenceError;
  HyxKept<HyxQelProgressBar> _progressBar;
  HyxKept<HyxExtQelReplay> _loadedReplay;
  std::unique_ptr<HyxMultipleRun> _multipleRun;
  unsigned _sessionIdentifier;
  HyxQelWarning _warningMode = HyxQelWarningOff;
  bool _isOverModelSize = false;
  short _runCount = 0;   // modulo 32
  bool _wasGivenConfiguration = false, _isGeometric = false;
  bool _isRunning = false, _isRunDone = false;
  bool _isFirstStatusOk = true, _isSecondStatusOk = true;
  bool _isRecording = false, _isPlaying = false, _deniesCompositeManagement = false, _hasHistoryKey = false;
  bool _isWritingRecordOpen = false, _isRecordKeptOnlyIfOk = false;
  bool _isMultipleRunRequested = false, _isMultipleRunRecorded = false;
  bool _isFollowed = false;                                  // as one that was made outside all runs
  HyxQelReplayLiveAttrInitMode _liveAttrMode = LiveAttrNo;   // that unless it is playing
  int _triggerCount = 0;
  HyxString _triggerLabel;   // empty when the trigger counts all questions
  Interrupt _interrupt;
};

// The warning mode that the environment forces on every operator, or the given one.
HyxQelWarning GetHyxQelWarningForceMode(HyxQelWarning);
