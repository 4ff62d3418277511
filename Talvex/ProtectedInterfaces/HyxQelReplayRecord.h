#pragma once
#include "HyxGuid.h"
#include "HyxQelReplayLiveAttrInitMode.h"
#include <atomic>
#include <memory>
#include <optional>
#include <string>
#include <utility>

class HyxExtGeoOperator;
class HyxExtQelReplay;
class HyxQelOperator;
class HyxQelStream;
class HyxUnicodeString;
class HyxechMeta;
struct HyxRecordOption;

// Selects the record that is being written, for HyxQelReplayRecord::SaveIfSelected, and answers its operator.
extern "C" HyxQelOperator* HyxQelReplayRecordForceKeepWritingRecord();

// Whether runs of operators are recorded into files, which of them, and where the files go. A user says so in the
// setting HyxQelReplay:
//
//   HyxQelDebug=1 HyxQelReplay=2,Home=/tmp/records,Keep=Fillet program
//
// The setting is read when one of the values is first needed, and a program may change them afterwards. They belong to
// the process, and change only while no thread runs operators. A text is null while it is not set. The setters copy
// theirs.
class HyxQelReplayRecord {
public:
  // Which records are kept.
  enum Mode : int {
    Inactive = 0,        // none: nothing is recorded
    SaveAnyway = 1,      // each, without results; it is whole before the run begins
    SaveIfOk = 2,        // those of runs that have succeeded or raised an error, with the results or the error
    SaveIfKo = 3,        // those whose inputs or outputs fail the operator's own check, without results
    SaveIfSelected = 4   // the one that was selected by ForceKeepWritingRecord, without results
  };
  static Mode GetMode() { return Initialised(_IsRecording); }
  static Mode Set(Mode mode) { return std::exchange(Initialised(_IsRecording), mode); }   // answers the former one

  // Which operators are recorded.
  enum Category : int { AllOperators = 0, GeoOperators = 1, TopoOperators = 2 };
  static Category GetCategory() { return Initialised(_Category); }
  static void SetCategory(Category category) { Initialised(_Category) = category; }
  static bool IsInCategory(bool isTopological) {
    return GetCategory() == AllOperators || isTopological == (_Category == TopoOperators);
  }
  // Only operators whose identifier contains the name. A null or empty one lets all pass.
  static const char* GetKeepName() { return Initialised(_KeepName); }
  static void SetKeepName(const char* name);
  static unsigned char RecordOnlyFirstLevel() { return Initialised(_RecordOnlyFirstLevel); }
  static void SetRecordOnlyFirstLevel(unsigned char on) { Initialised(_RecordOnlyFirstLevel) = on; }
  static unsigned char RecordOnlyIfFastRunContext() { return Initialised(_RecordOnlyIfFastRunContext); }
  static void SetRecordOnlyIfFastRunContext(unsigned char on) { Initialised(_RecordOnlyIfFastRunContext) = on; }
  static unsigned char RecordOnlyMultipleRun() { return Initialised(_RecordOnlyMultipleRun); }
  static void SetRecordOnlyMultipleRun(unsigned char on) { Initialised(_RecordOnlyMultipleRun) = on; }
  // Of nested runs, only the outermost geometric one, or the outermost topological one.
  static unsigned char QelReplayFirstGeo() { return Initialised(_QelReplayFirstGeo); }
  static void SetQelReplayFirstGeo(unsigned char on) { Initialised(_QelReplayFirstGeo) = on; }
  static unsigned char QelReplayFirstTopo() { return Initialised(_QelReplayFirstTopo); }
  static void SetQelReplayFirstTopo(unsigned char on) { Initialised(_QelReplayFirstTopo) = on; }

  // Where the files go, and their names. Without a folder that can be read, recording is switched off, and an operator
  // that asks for a record of itself gets it in the default folder, if that is there.
  static const char* GetRecordDirectory() { return Initialised(_RecordDirectory); }
  static void SetRecordDirectory(const char* folder);
  static const char* GetPrefixeName() { return _PrefixOfThread ? _PrefixOfThread : Initialised(_PrefixName); }
  static void SetPrefixeName(const char* prefix);
  // Takes the place of that prefix on the calling thread, unless it is null. An operator may set it for its own run.
  static constinit thread_local const char* _PrefixOfThread;   // not copied
  // Takes the place of the other prefix. A null or empty one changes nothing.
  static const char* GetForcedPrefixName() { return Initialised(_ForcedPrefixName); }
  static void SetForcedPrefixeName(const char* prefix);
  // With 1 each run has a file of its own. With 0 a run replaces the file of the operator's last one.
  static short GetDifferentName() { return Initialised(_LastOnly) == 0; }
  static void SetDifferentName(short isDifferent) { Initialised(_LastOnly) = isDifferent == 0; }

  // What is in a record.
  static const char* GetFreeText() { return Initialised(_FreeText); }
  static void SetFreeText(const char* text);
  static unsigned char IsNoZipFile() { return Initialised(_NoZipFile); }   // all in one stream
  static void SetNoZipFile(unsigned char on) { Initialised(_NoZipFile) = on; }
  static unsigned char WithGraphicalChangeSet() { return Initialised(_GraphicalChangeSet); }
  static void SetGraphicalChangeSet(unsigned char on) { Initialised(_GraphicalChangeSet) = on; }
  static unsigned char RecordDisableMultipleRecording() { return Initialised(_RecordDisableMultipleRecording); }
  static void SetRecordDisableMultipleRecording(unsigned char on) { Initialised(_RecordDisableMultipleRecording) = on; }
  static HyxQelReplayLiveAttrInitMode GetLiveAttrInitMode() { return Initialised(_LiveAttrInitMode); }
  static void SetLiveAttrInitMode(HyxQelReplayLiveAttrInitMode mode) { Initialised(_LiveAttrInitMode) = mode; }
  static unsigned char IsEnableHiddenSeamCell() { return Initialised(_IsHiddenSeamCell); }
  static void SetEnableHiddenSeamCell(unsigned char on) { Initialised(_IsHiddenSeamCell) = on; }
  static const HyxechMeta& WithNoZipFile();   // the key by which an attribute asks for one stream

  // The level that a replay follows. In a closed configuration it is the recorded one, and in an open one the newest.
  // An equal one has the newest level too, but its record also tells the level of the run.
  enum ConfigurationMode : short { ClosedConfig = 0, OpenConfig = 1, EqualConfig = 2 };
  static short GetOpenConfig() { return Initialised(_OpenConfig); }
  static void SetOpenConfig(short mode) { Initialised(_OpenConfig) = mode; }
  static unsigned char GetOpenConfigInChar() { return SoftConfigMode_FromShortToUChar(GetOpenConfig()); }
  // Takes what is no ConfigurationMode as an open one.
  static unsigned char SoftConfigMode_FromShortToUChar(short mode) {
    const bool isKnown = mode == ClosedConfig || mode == EqualConfig;
    return static_cast<unsigned char>(isKnown ? ConfigurationMode(mode) : OpenConfig);
  }
  // Levels are given as texts: a number, or the name of a level (HyxQelVersionLevel.h). "0" sets no limit.
  static const char* GetLevelVers() { return Initialised(_LevelVers); }
  static void SetLevelVers(const char* level);
  static const char* GetInfLevelLimit() { return Initialised(_InfLevelLimit); }
  static void SetInfLevelLimit(const char* level);
  static void InitInfLevelLimit();
  static const char* GetSupLevelLimit() { return Initialised(_SupLevelLimit); }
  static void SetSupLevelLimit(const char* level);
  static void InitSupLevelLimit();
  static int GetLevelFromString(const char* level);   // 0 for null, an empty text and an unknown name
  static bool IsVersLevelActivated(const char* level);

  // Whether journals are written, or left out where nobody asks for them.
  static unsigned char IsForceJournaling();
  static unsigned char IsDisableJournalingByDefault();

  // Reads a text such as "2,Home=/tmp/records", in capital or small letters:
  //
  //   0 to 4                                  the mode
  //   Home=folder  Prefix=text                where the files go, and how their names begin
  //   FwName                                  into a folder there, named after the framework under test
  //   All  Last                               a file for each run, or one for each operator
  //   Keep=name  Geo  Topo                    which operators
  //   FirstLevel  FastRun  OnlyMultipleRun    which of their runs; FirstLevel: the outermost topological ones
  //   ClosedConfig  OpenConfig  EqualConfig   the level of a replay
  //   InfLevelLimit=level  SupLevelLimit=level  LevelVers=level
  //   Check=sum                               1 to check inputs, 2 to check outputs
  //   FreeText=text  Live=No|Auto|Always  Step  NoStep  Zip  NoZip  DisableMultipleRecording
  //   Help                                    shows these fields
  //
  // A field that is wrong is reported, and the others hold. So is a text that records nothing since no folder is named.
  // The report goes to HyxQelOutput::GetYbo while a harness listens there, and otherwise to GetErr.
  static void HyxQelReplay(const char* options);

  // Answers the mode in which a run of the operator is recorded, or Inactive. While recording is off, that is the mode
  // in which the operator asks for a record of itself (HyxExtGeoOperator::SetWritingRecordOpen). The two flags, which
  // may be null, get whether its inputs and outputs are checked. `depth` is above 0 inside the run of a recorded
  // operator.
  static Mode IsRecording(HyxQelOperator*, unsigned char* checksInput, unsigned char* checksOutput, int depth);
  // Answers the path of the record of a run, or nothing if it gets none. With `suppressed` it always gets none. With
  // `forced` it gets one also while recording is off or for other operators, and recording is then switched on: in the
  // mode SaveIfOk for `forcedIfOk`, otherwise SaveAnyway.
  static std::optional<std::string> FilenameRequired(HyxQelOperator*, short suppressed, short forced, short forcedIfOk);

  // Opens the record of a run, with a stream header around all that follows. The caller keeps the position and the
  // level until it calls one of the three operations below, which end the stream and set it to null. Each answers S_OK,
  // or E_FAIL when there is no record.
  static HRESULT OpenWritingRecord(HyxExtQelReplay*, HyxQelOperator*, HyxQelStream*&, unsigned long long& position,
                                   unsigned short& level);
  static HRESULT CloseWritingRecord(HyxQelOperator*, HyxQelStream*&, unsigned long long position,
                                    unsigned short level);   // keeps the record
  static HRESULT DeleteWritingRecord(HyxQelOperator*, HyxQelStream*&, unsigned long long position,
                                     unsigned short level);   // drops it
  static HRESULT CloseWritingRecordIfSelected(HyxQelOperator*, HyxQelStream*&, unsigned long long position,
                                              unsigned short level);

  // Selects the record that is being written, for the mode SaveIfSelected: that of the innermost run. With `isSticky`
  // it selects the one that ends next instead.
  static void ForceKeepWritingRecord(int isSticky);

  // Gives the names of all operators that can be made from a record, in alphabetical order, and answers how many there
  // are. With a filter, only the stream factories count whose class is named in that text.
  static int GetAvailableOperators(std::unique_ptr<HyxUnicodeString[]>& names, const char* filter);

  static void CleanForExit();   // frees all texts

  static short _IsInitialised;
  static Mode _IsRecording;
  static unsigned char _RecordOnlyFirstLevel;
  // The path of the record that the calling thread is writing. When it ends, that is the one of the outer run again.
  // The last path stays until another operator asks for a record; null when that gets none.
  static constinit thread_local const char* _CurrentFileName;

private:
  static void InitIsRequired();
  static void ReadSettings();
  static bool Take(const HyxRecordOption&);
  static const char* FolderForRecord();   // the default folder, if it is there, where none is set
  static Mode ModeFor(const HyxExtGeoOperator&);
  template <class T> static T& Initialised(T& value) {
    if (!std::atomic_ref(_IsInitialised).load(std::memory_order_acquire)) InitIsRequired();
    return value;
  }

  static std::atomic<Category> _Category;   // runs set it too, where only the first of their kind are recorded
  static const char *_RecordDirectory, *_PrefixName, *_ForcedPrefixName, *_KeepName;
  static const char *_InfLevelLimit, *_SupLevelLimit, *_LevelVers, *_FreeText;
  static short _LastOnly, _OpenConfig;
  enum Check : short { InputChecked = 1, OutputChecked = 2 };
  static short _CheckInputOutput;   // a sum of Check
  static unsigned char _IsFwName;   // whether records lie in a folder named after the framework under test
  static HyxQelReplayLiveAttrInitMode _LiveAttrInitMode;
  static unsigned char _NoZipFile, _GraphicalChangeSet, _RecordOnlyIfFastRunContext, _RecordOnlyMultipleRun;
  static unsigned char _RecordDisableMultipleRecording, _IsHiddenSeamCell, _QelReplayFirstGeo, _QelReplayFirstTopo;
};
