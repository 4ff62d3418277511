#pragma once
#include "HyxIQelStreamFactory.h"
#include "HyxKept.h"
#include "HyxQelOperator.h"
#include "HyxRecordedRun.h"
#include "HyxReplayBelongings.h"
#include "HyxReplayMarks.h"
#include "HyxReplaySteps.h"
#include <atomic>

class HyxError;
class HyxQelStreamImpl;
class HyxTopologicalOperator;

// Follows the runs of a replay for its caller.
class HyxExtQelReplayRunMeasure {
public:
  virtual ~HyxExtQelReplayRunMeasure() = default;
  virtual void Start(HyxQelOutput&) = 0;   // just before each run
  virtual void Stop(HyxQelOutput&) = 0;    // just after it, also when it has raised an error
};

// Why a validation has failed, where that isn't said by the operator itself.
enum HyxExtQelReplay_ValidateOutputDiagType {
  HyxValidationAsOperatorSays = 0,
  HyxValidationOfTopologyFailed = 3,
  HyxValidationOfErrorFailed = 4   // only one of the two runs, the recorded and the replayed one, has raised an error
};

// The replay of one operator run. While the run is recorded, it writes the record. Later it makes the operator again
// from there, runs it, and compares the results. Close ends it with all that the record has brought into memory.
//
// The operators of a library are recorded by a class derived from this one, which names their library and is registered
// with HyxImplementStreamFactory (HyxQelStreamFactory.h). An operator hands out a new object of it in IsRecordable.
//
// A factory that the replay is set on (HyxQelContainer::SetExtQelReplay) holds the replay in turn, so both live until
// one of them is closed.
//
// Its sources are the files HyxExtQelReplay*.cpp in four folders of Replay_Talvex.m: `src` has the life of the object,
// its configurations (_Config) and what it asks of an operator (_Forwarders), `Records` writes records (_Write,
// _WriteAfter), `Replays` reads them, makes the operator (_Load, _Read), runs, compares and copies it (_Run, _Validate,
// _Duplicate), and `Steps` tells a reader of all that (_Dumps).
class HyxExtQelReplay : public HyxIQelStreamFactory,
                        public HyxReplayBelongings,
                        public HyxReplayMarks,
                        public HyxReplaySteps {
  HyxDeclareClass(HyxExtQelReplay, HyxIQelStreamFactory)

  // The short name is made of a number in this process and the identifier of the operator: "#00000001_Fillet". The
  // replay takes it from the operator that SetShortName gives first, or else from its own. GetShortName answers E_FAIL
  // while there is neither. After the close no name is made any more.
  int GetShortName(HyxUnicodeString& name) const override;
  void SetShortName(HyxQelOperator*);

  // Where the record keeps what stands beside its bytes. The attribute and the set are made when they are first asked
  // for, and have the short name; without one, the attribute is fatal. A set that was made here is emptied in the end.
  // A set that SetRecording gave is left as it is.
  HyxechAttribute* GetRecording(HyxechSet** set = nullptr) const override;
  HRESULT SetRecording(HyxechAttribute*, HyxechSet*) override;
  bool HasGivenRecordingSet() const { return _recordingSet && !_ownsRecordingSet; }
  // Where a replayed run finds and leaves such things. Both may be null.
  HyxechAttribute* GetReplaying(HyxechSet** set = nullptr) const override;
  HRESULT SetReplaying(HyxechAttribute*, HyxechSet*) override;
  // Keeps the set that the record was loaded from, and locks it against being emptied until the close.
  void LockSet(HyxechSet*);
  // Keeps the report to which each step of the replay adds how it went. The close hands it in (HyxQelDb_Common).
  void SetFeedbackSteps(HyxechAttribute* report);
  HyxechAttribute* GetFeedbackSteps() const { return _feedbackSteps.get(); }

  const char* GetOperatorString(void* op) override;
  // Here these two give null and an empty list. Each answers 0.
  int GetSharedlibOfOperator(const char* name, char*& library) override = 0;
  int GetAvailableOperators(HyxListValHyxString& names) override = 0;
  HyxExtQelReplay* GetQelExtension() override { return this; }

  HRESULT WriteOperator(void* op, HyxMathStream&, int version, short flag) override;
  // Takes the operator and what the record says of its run. The replay owns the operator. An error is described on
  // HyxQelOutput::GetErr, and goes no further.
  HRESULT ReadOperator(HyxMathStream&, void*& op) override;
  // Calls the loader HyxLoad<name> in the library of the operator. The caller deletes the operator, which is null when
  // there is no such loader, or when that has made none. An error of the loader passes on.
  virtual HyxQelOperator* MakeOperator(const char* name, HyxQelStream&, short version, short subVersion);
  virtual HRESULT Write(void* op, HyxMathStream&);   // in the version that is saved
  virtual HRESULT Read(HyxMathStream&, void*& op);

  // Lets go of the operator, the factories and all else, and always answers S_OK. A second call does nothing more. What
  // goes wrong on the way is dropped.
  virtual HRESULT Close();

  // What a derived class may add to a replay.
  virtual bool IsTopological() { return true; }   // whether its operators are topological
  virtual void DumpReference(HyxQelOperator*, HyxQelOutput&) {}
  virtual void DumpDefinition(HyxQelOperator*, HyxQelOutput&) {}
  virtual void DumpResultAfterRun(HyxQelOperator*, HyxQelOutput&) {}
  virtual HyxQelOperator::HyxCheckDiagnostic CheckInputBeforeRun(HyxQelOperator*, HyxQelOutput&);
  virtual HyxQelOperator::HyxCheckDiagnostic CheckOutputAfterRun(HyxQelOperator*, HyxQelOutput&);
  virtual bool ValidateReference(HyxQelOperator*, HyxQelOutput&) { return true; }

  // Answers the replay object of the operator with its short name, which the caller closes and releases. It is null for
  // a null operator, and for one that can't be recorded or has no identifier.
  static HyxExtQelReplay* GetHyxExtQelReplay(HyxQelOperator*);
  // Answers what the operator's IsRecordable does; null for a null operator.
  static HyxExtQelReplay* IsRecordableOperator(HyxQelOperator*, short& version, short& subVersion);

  // Writes a record of the operator into the stream. The version is that of model files, or HyxQelStreamVersion::NotSet
  // for the one that is saved. The flag is a RecordFlag. Unless `isHeaderOpen` is set, the record gets a stream header
  // of its own. The attribute, which may be null, takes what stands beside the bytes. Answers S_OK or E_FAIL.
  enum RecordFlag : short { WithoutResults = 1, WithResults = 2 };
  HRESULT HyxSaveQelReplay(HyxQelOperator*, HyxQelStream&, int version, short flag, unsigned char isHeaderOpen,
                           HyxechAttribute*);
  // Writes what came out of the run, or its error, behind that. `keep` says whether the record is worth keeping.
  HRESULT CompositeWriteAfter(HyxQelStream&, HyxQelStreamImpl&, HyxQelOperator*, HyxError*, unsigned char& keep);

  // Makes the operator of a record again, with its inputs and all that the record says of its run. The caller closes
  // the replay object in the end, and releases it. The last argument has no effect.
  //
  // It is null when no class of the name in the record can be made. Any other fault of the record raises an error, as a
  // rule a HyxMathStreamError. What has failed is told on HyxQelOutput::GetErr. Nothing of the record stays in memory.
  static HyxExtQelReplay* HyxLoadQelReplay(HyxQelStream&, HyxechAttribute* = nullptr);
  // Does the same for a record whose inputs the factory still holds. The operator gets these, and no copies. The close
  // leaves the factory open. What the record has of another factory comes into a new one, which the close closes.
  static HyxExtQelReplay* HyxRebindOnLoadQelReplay(HyxGeoFactory*, HyxQelStream&);
  // Gives the name of the recorded operator, without making it, and leaves the stream behind the record.
  static void HyxQelReplayToOperatorName(HyxQelStream&, HyxUnicodeString& name);
  // Reads what CompositeWriteAfter has written. The first header levels may lack the sections on how the run ended and
  // on how the operator warned, which the two flags tell.
  HRESULT CompositeReadAfter(HyxQelStream&, HyxQelStreamImpl&, HyxQelOperator*, unsigned char hasEnd,
                             unsigned char hasReference);

  // The operator that was made from the record. The replay owns it. Giving it one more operator deletes the former one.
  HyxQelOperator* GetQelOperator() const { return _operator.get(); }
  void SetQelOperator(HyxQelOperator*);
  // The operator of the topological replay that this thread has loaded last; null when that is closed.
  static HyxTopologicalOperator* GetLastTopologicalOperatorLoadedFromReplay();
  // The factory of the inputs, which is the operator's own unless another one was set. No reference is held on it.
  HyxGeoFactory* GetInFactory() const { return _inputFactory; }
  void SetInFactory(HyxGeoFactory* factory) { _inputFactory = factory; }
  // From then on, the inputs may lie in another factory than that of the operator.
  void AllowDistinctInput_CreationAndLoadedFactory() { _allowsDistinctInput = true; }
  bool AllowsDistinctInput() const { return _allowsDistinctInput; }

  // Each gives nulls and answers E_FAIL while no operator was made from a record.
  HRESULT GetReplayDefinition(HyxQelOperator*&, HyxGeoFactory*& inputs) const;
  HRESULT GetValidateDefinition(unsigned char& hasOutputs, HyxTopCheckJournal*&) const;

  // What the record says of its run. The getters below ask the same.
  HyxRecordedRun& GetRecordedRun() { return _recorded; }
  const HyxRecordedRun& GetRecordedRun() const { return _recorded; }
  const char* GetInfLevelLimit() const { return _recorded.infLevelLimit.c_str(); }
  const char* GetSupLevelLimit() const { return _recorded.supLevelLimit.c_str(); }
  const char* GetLevelVers() const { return _recorded.levelVers.c_str(); }
  const char* GetFreeText() const { return _recorded.freeText.c_str(); }
  unsigned char GetRefError() const { return _recorded.isError; }
  unsigned char GetRefWarningResult() const { return _recorded.hasWarning; }
  int GetInterruptHistory() const { return _recorded.interruptHistory; }
  int GetVersionOfStream() const { return _recorded.version; }
  int GetUnStreamHeaderLevel() const { return _recorded.headerLevel; }
  // Gives the factory the mark whether the operator mixes exact and polyhedral inputs. Null does nothing.
  void TransferDataToFactory(HyxGeoFactory*) const;

  // The layout of the headers that the replay writes: 6, unless the setting HyxQelReplayStreamHeader names an older
  // one.
  int GetStreamHeaderLevel() const { return _headerLevel; }

  // Runs the operator, and then once more with the inputs of each variation. With `singleRun` it runs only once, and
  // the operator gets the inputs of the next variation, so that the next call runs with these. `result` is what the
  // last run answers, and `errorNumber` the number of its error, or 0; that pointer may be null, as the measure may.
  //
  // An error goes no further. Where the recorded run has raised one too, which need not be the same, the answer is
  // S_OK. Otherwise it is the return code of the error, which is never S_OK. It is E_FAIL without an operator.
  HRESULT RunReplay(HyxQelOutput&, unsigned char singleRun, HyxExtQelReplayRunMeasure*, int& result,
                    unsigned* errorNumber);
  HRESULT Run(HyxQelOutput&, int& result, unsigned* errorNumber, unsigned char singleRun);
  // Takes note of an error that a run has raised, tells of it, and gives the answer for RunReplay. `mayBeInterrupted`
  // says that the run had to stop where the recorded one was interrupted. The caller keeps the error.
  HRESULT HyxQelReplay_Run_Throw(unsigned char mayBeInterrupted, HyxError*, HyxQelOutput&);
  HyxReplayedRun& GetReplayedRun() { return _replayed; }
  void GetSummaryMessage(HyxUnicodeString& summary) const { summary = _replayed.summary; }

  // How the operator judges its inputs before a run, and its outputs after it. Both say so on the output. An error
  // raised on the way is told and counts as CheckError, which is the answer without an operator too. The outputs of a
  // run that has raised an error aren't checked: the answer is CheckError.
  HyxQelOperator::HyxCheckDiagnostic CheckInput(HyxQelOutput&);
  HyxQelOperator::HyxCheckDiagnostic CheckOutput(HyxQelOutput&);
  // Compares what came out of the last run, its results or its error, with the record. Answers S_OK when they agree,
  // and E_FAIL otherwise, also for a record that was kept without results. The pointer may be null.
  HRESULT ValidateOutput(HyxQelOutput&, HyxExtQelReplay_ValidateOutputDiagType* = nullptr);

  // These tell a reader what the replay runs, what its record says of the outputs, and what came out of the last run.
  // An error of the operator is told too, and goes no further.
  void Dump(HyxQelOutput&);
  void DumpReference(HyxQelOutput&);
  void DumpResult(HyxQelOutput&);
  // Tells of an error. Null gives the heading only, which names what has failed.
  static void DumpError(const char* label, const HyxError*, HyxQelOutput&);

  // Gives an empty stream a copy of the recorded outputs, ready to be read. Answers E_FAIL when there are none.
  HRESULT GetCopyOfOuput(HyxQelStream&);
  // Puts the texts of the run's error into the set, beside the record. Does nothing when an argument is null.
  static void CompositeError(HyxQelOperator*, HyxError*, HyxechSet*, HyxechAttribute* record);

  // Copies the operator with its inputs, by way of a record. The copies of its inputs lie in a factory of their own.
  // The answer is a replay that holds the copy; the caller closes and releases it. An operator that can't be recorded
  // and made again is fatal.
  static HyxExtQelReplay* DuplicateQelOperator(HyxQelOperator*);
  // Writes the record that such a copy is made from. It has no results, and the operator may be in the middle of being
  // recorded. Nothing is written of one that can't be recorded.
  static void WriteAsItIs(HyxQelOperator&, HyxQelStream&);

  // The object that the replay belongs to, on which it holds a reference; or null.
  void SetHyxQelReplay(HyxBaseUnknown* holder) { _holder = HyxKeep(holder); }
  HyxBaseUnknown* GetHyxQelReplay() const { return _holder.get(); }

  // Each does what the operator's own operation of that name does; if the operator has an extension, that is asked
  // instead. The answer for a null operator is an error, false or null.
  static HyxQelOperator::HyxCheckDiagnostic CheckInputOperator(HyxQelOperator*, HyxQelOutput&);
  static HyxQelOperator::HyxCheckDiagnostic CheckOutputOperator(HyxQelOperator*, HyxQelOutput&);
  static bool ValidateOutputOperator(HyxQelOperator*, HyxQelStream&, HyxQelOutput&, int version);
  static bool ValidateTopOutputOperator(HyxQelOperator*, HyxTopCheckJournal*, HyxQelOutput&);
  static void DumpOperator(HyxQelOperator*, HyxQelOutput&);
  static void DumpOutputOperator(HyxQelOperator*, HyxQelOutput&);
  static void DumpOutputOperator(HyxQelOperator*, HyxQelStream&, HyxQelOutput&, int version);
  static void DumpTopOutputOperator(HyxQelOperator*, HyxTopCheckJournal*, HyxQelOutput&);
  static void WriteInputOperator(HyxQelOperator*, HyxQelStream&);
  static void WriteOutputOperator(HyxQelOperator*, HyxQelStream&);
  static void WriteTopOutputOperator(HyxQelOperator*, HyxQelStream&);
  static HyxTopCheckJournal* ReadTopOutputOperator(HyxQelOperator*, HyxQelStream&);

  // Software configurations. The mode says what becomes of the level that a configuration had when it was recorded: in
  // a closed one it is replayed (HyxQelReplayRecord::ConfigurationMode).
  short GetOpenConfig() const { return _configurationMode; }
  void SetOpenConfig(short mode) { _configurationMode = mode; }
  unsigned char GetOpenConfigInChar() const;

  // StreamConfig writes a configuration, null included, in the mode of the replay that the stream is associated with,
  // and closed without one. UnStreamConfig reads it into a new configuration, which the caller releases. That is null
  // when a null one was written, and after an error. The replay of the stream keeps a reference of its own on it.
  // Damaged data raises HyxMathStreamError.
  static void StreamConfig(const HyxSoftwareConfiguration*, HyxQelStream&);
  static void UnStreamConfig(HyxQelStream&, HyxSoftwareConfiguration*& configuration);
  // Takes an open configuration below the upper level limit of the record, if that names a level of this build.
  void ForceSupLevelLimit(HyxSoftwareConfiguration*) const;
  // Tells whether the text names a level of this build.
  static bool IsLevelVersActivated(const char* level);
  // Tells whether the record is to be left out, because only those of the newest level are wanted (the setting
  // HyxQelLastVersionOnly).
  bool IsQelReplayToFilter() const;

  // Posts the operator's configuration for code that has none at hand (HyxMathDirtyQelLevel), and takes it back. The
  // guard HyxConfigMail pairs the two.
  void SendConfigMail() const;
  void UnSendConfigMail() const;
  // Gives the code and the key under which it is posted. The anchor is always null.
  void GetConfigMailData(int& code, void*& key, void*& anchor) const;

protected:
  HyxExtQelReplay();
  ~HyxExtQelReplay() override;   // closes what is open

private:
  void MakeShortName(HyxQelOperator*) const;
  void ReleaseRecordingSet();
  void TellSessionOfEnd() const;
  void ForgetTexts();
  void DumpRecordedOutput(HyxQelOutput&);
  void _Close();

  static std::atomic<int> _CounterOfOperators;   // numbers the short names
  static constinit thread_local HyxExtQelReplay* _LastLoadedTopologicalCQelReplay;

  std::unique_ptr<HyxQelOperator> _operator;
  HyxGeoFactory* _inputFactory = nullptr;
  HyxRecordedRun _recorded;
  HyxReplayedRun _replayed;
  HyxKept<HyxBaseUnknown> _holder;

  mutable HyxUnicodeString _shortName;
  mutable HyxKept<HyxechAttribute> _recordingAttribute;
  mutable HyxKept<HyxechSet> _recordingSet;
  HyxKept<HyxechAttribute> _replayingAttribute, _feedbackSteps;
  HyxKept<HyxechSet> _replayingSet, _lockedSet;
  mutable std::vector<HyxKept<HyxSoftwareConfiguration>> _postedConfigurations;

  short _configurationMode, _headerLevel;
  bool _isClosed = false, _allowsDistinctInput = false;
  mutable bool _hasShortName = false, _ownsRecordingSet = false;
};

// The version of the build that wrote the record which the calling thread is reading. The loader of an operator may
// report it: with a `set` other than 0 the version is taken, and otherwise it is answered. It is -1 while nobody has
// reported one.
void HyxExtQelReplayForceUnstreamVersion(int set, int& version);

// Posts the configuration of a replay's operator for the scope.
class HyxConfigMail {
public:
  explicit HyxConfigMail(const HyxExtQelReplay& replay) : _replay(replay) { _replay.SendConfigMail(); }
  HyxConfigMail(const HyxConfigMail&) = delete;
  ~HyxConfigMail() { _replay.UnSendConfigMail(); }

private:
  const HyxExtQelReplay& _replay;
};
