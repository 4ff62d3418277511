// The self-check of incremental saves.
#include "HyxIdentifierOf.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxMathDebug.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamDebug.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelTransaction.h"
#include "HyxReplaySteps.h"
#include "HyxRootContainerQel.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTextStream.h"
#include "HyxTime.h"
#include "QelStreamMeasure.h"
#include <atomic>
#include <fstream>
#include <optional>

namespace {

typedef unsigned long long u64;
typedef HyxQelIncrementalStreamGlobalData Changes;

constexpr u64 bytesForEachObject = 64;   // a hint

// The text appears when the trace is activated. Verdicts, times and statistics go to GetOut
// directly, so they are written in either case.
void Trace(const char* text) {
  if (HyxQelDebug::IsIncrementalStreamTraceActivated()) HyxQelOutput::GetOut() << text << "\n";
}

// A factory that the check makes, and closes at its end.
class TemporaryFactory {
public:
  explicit TemporaryFactory(double unit) : _factory(HyxCreateQelContainer(unit)) {}
  // A copy would close the same factory a second time. For this reason RunSecondRound builds its
  // factories in place with emplace.
  TemporaryFactory(const TemporaryFactory&) = delete;
  ~TemporaryFactory() {
    // An error that left a destructor would end the program, and this one also runs while the
    // error of a failed check is on its way to the caller.
    HyxIgnoringErrors([&] { HyxCloseQelContainer(_factory); });
  }
  HyxRootSharedDataQel& GetSharedData() const { return HyxRequired(HyxRootSharedDataQel::GetSharedData(_factory)); }
  HyxQelContainer& GetContainer() const { return *GetSharedData()._Container; }

private:
  HyxGeoFactory* const _factory;
};

// A stream in memory whose engine knows that it serves the check.
class CheckStream : public HyxQelStream {
public:
  // Both settings are made here, so they are in force before a save or a load touches the engine.
  explicit CheckStream(u64 sizeHint) : HyxQelStream(sizeHint, HyxQelStreamMemory) {
    GetEngine().SetIncrementalCheckActivated(true);
    GetEngine().SetCleanAuthorization(0);
  }
};

// Feeds the status file of a test run, if the setting asks for it.
class StatusFile {
public:
  // The measure starts here, so the object has to be made right before the incremental save. With
  // the setting off, _isOpen stays false and the other methods return at once.
  StatusFile() : _isOpen(HyxSettings::Get().HyxIncrementalStreamMeasure) {
    if (!_isOpen) return;
    HyxQelStreamDebug::GetQelStreamDebug()->OpenStatusFile(HyxQelStreamStatus::AdditionalStatus);
    QelStreamMeasure::Activate();
    QelStreamMeasure::Reset();
    QelStreamMeasure::Start();
  }
  StatusFile(const StatusFile&) = delete;
  ~StatusFile() { Close(); }

  // Ends the measure that the constructor started. If it were called any later, the ordinary save
  // would be counted as part of the incremental one.
  void TakeIncrementalSave(u64 length) {
    if (!_isOpen) return;
    QelStreamMeasure::End();
    QelStreamMeasure::UpdateMeasureData(QelStreamMeasure::IncrementalSave);
    QelStreamMeasure::SetStreamSize(length, QelStreamMeasure::IncrementalSave);
    const QelStreamMeasureData* const measure = QelStreamMeasure::GetGlobalMeasure();
    HyxQelStreamDebug::GetQelStreamDebug()->FillStatusFile_IncrementalSave(
        HyxSettings::Get().Zud_Ybo_OUT, /*feature*/ 1, /*featureKO*/ 0, /*saveKO*/ 0, measure, /*isContainerTest*/ 1);
  }
  void Close() {
    // The flag is cleared before anything is closed, so a second call does nothing. Run closes the
    // file early; the destructor covers the case that an error comes first.
    if (!std::exchange(_isOpen, false)) return;
    QelStreamMeasure::Inactive();
    HyxQelStreamDebug::GetQelStreamDebug()->CloseStatusFile(HyxQelStreamStatus::AdditionalStatus);
  }

private:
  bool _isOpen;
};

// Puts the objects into the order of their tags, so that equal models give equal streams.
void Reorder(const TemporaryFactory& factory) {
  HyxRawCollHyxULONGPTR tags;
  for (const HyxQelObject* object : factory.GetContainer().Objects()) tags.Append(object->GetPersistentTag());
  HyxRawCollPV holder;
  // The container takes a list of lists, here with a single entry. The holder has just the address
  // of tags, so tags must live until Reorder returns.
  holder.Append(&tags);
  factory.GetContainer().Reorder(holder);
}

// Saves the model both as an increment and ordinarily, loads the whole chain of increments into
// one temporary factory and the ordinary save into another, saves both factories again and
// compares the two results. Comparing the second saves makes the bytes comparable, since an
// increment and a full save differ by nature. An object serves for one Run; its differences stay
// readable afterwards, so that LogError can use them.
class IncrementCheck {
public:
  // The container must have its shared data and its incremental data already, since both pointers
  // are dereferenced here; CheckIncrementalStream sees to that. The temporary factories get the
  // unit of the model, and the default version is replaced by the one that is really saved.
  IncrementCheck(HyxRootContainerQel& container, int version, HyxQelOperator* op)
      : _container(container), _shared(*container.GetSharedData()), _changes(*container.GetIncrementalGlobalData()),
        _version(version == HyxQelDebug::DefaultVersion ? HyxQelStreamVersionOfNQelSaved() : version), _operator(op),
        _chained(_shared._Unit), _whole(_shared._Unit) {}

  void Run();
  void LogError(const HyxError&) const;

private:
  // Runs a step, and writes its time on the trace.
  template <class Step> unsigned Timed(const char* name, Step);
  // Such a step whose error is a failed check.
  template <class Step> unsigned Proven(const char* name, const char* failure, Step);

  void CollectObjects();
  void SaveOrdinarily(HyxQelStream&, const HyxRootSharedDataQel&) const;
  void LoadChain();
  void MakePersistent(const TemporaryFactory&) const;
  void SaveAgain(std::unique_ptr<CheckStream>&, const TemporaryFactory&, const char* announcement) const;
  void RunSecondRound();
  void Compare();
  void Judge() const;
  void WriteStatistics() const;
  // Adds a row to the log of the test harness. The columns are those behind the differences.
  void Log(const std::string& columns) const;

  HyxRootContainerQel& _container;
  HyxRootSharedDataQel& _shared;
  Changes& _changes;
  const int _version;
  HyxQelOperator* const _operator;

  // Empty outside such a test, and an empty list means that everything is saved. The objects
  // belong to the checked container, so the list is of no use for the temporary factories.
  HyxListPtrHyxIQelObject _federators;   // of a test of a single operator
  // Tags and not pointers, because they are looked up again in other factories, where the same
  // objects are different ones in memory.
  std::vector<unsigned> _persistent;     // the tags of a test of features

  std::unique_ptr<CheckStream> _increment, _ordinary;              // of the factory
  std::unique_ptr<CheckStream> _chainedAgain, _wholeAgain;         // of what they were loaded as
  const TemporaryFactory _chained, _whole;                         // the chain, and the ordinary save
  // _chainedTwice is filled in a test of features, _wholeTwice just when RestreamForUndoObjects is
  // set as well.
  std::optional<TemporaryFactory> _chainedTwice, _wholeTwice;      // of the second round
  unsigned _estimate = 0, _incrementTime = 0, _ordinaryTime = 0;   // milliseconds
  // The binary value is a flag of 0 or 1, however many bytes differ. The dump value is a sum, and
  // it can leave 0 just when the flag is 1.
  int _binaryDifferences = 0, _dumpDifferences = 0;
};

// If the step raises an error, no line with a time is written and the error goes on to the caller.
// Of the two times that are read, the first is written and returned.
template <class Step> unsigned IncrementCheck::Timed(const char* name, Step step) {
  const int timer = HyxResetTimes();
  step();
  unsigned time, elapsed;
  HyxGetTimes(timer, &time, &elapsed);
  HyxQelOutput::GetOut() << "NumberOfIncrementalSave = " << _changes.GetNumberOfIncrementalSave() << " = " << name
                         << " = " << time << "\n";
  return time;
}

template <class Step> unsigned IncrementCheck::Proven(const char* name, const char* failure, Step step) {
  return Timed(name, [&] {
    // A null pointer means that the step went through. Otherwise the failure is written first and
    // the same error is thrown on, so CheckIncrementalStream can still log its number and texts.
    HyxError* const error = HyxErrorRaisedBy(step);
    if (!error) return;
    HyxQelOutput::GetOut() << "QelIncrementalStreamCheckFailed  : " << failure << "\n";
    error->Throw();
  });
}

void IncrementCheck::Run() {
  // Spans the whole run, and with it the look-ups by tag in CollectObjects and MakePersistent.
  const HyxQelTransaction transaction(HyxQelTransaction::ManyLookUpsByTag);
  // Read before anything is saved, and kept for the statistics at the end.
  _estimate = _changes.GetNbEstimatedObjectsToSave();
  CollectObjects();

  // For 1000 objects the hint is 64000 bytes. The product is one of 64 bits, so 100 million
  // objects give 6.4 billion without an overflow.
  const u64 sizeHint = bytesForEachObject * _shared._ObjectCount;
  StatusFile status;
  _increment = std::make_unique<CheckStream>(sizeHint);
  Trace("\nStream en mode check\n");
  _incrementTime = Proven("StreamIncrementalTime", "StreamIncremental error", [&] {
    HyxListPtrHyxQelObject federators;
    for (const HyxIQelObject* federator : _federators) federators.Append(federator->IsQelKb());
    // The list is handed over just when it has entries. Outside a test of features, SaveOrdinarily
    // decides by the same list, so both saves cover the same objects.
    if (federators.Size() > 0) _increment->GetEngine().SetIncrementalFederatorsList(federators);
    _increment->GetEngine().Serialize_Incremental(*_increment, &_shared, _version, /*isFull*/ false);
  });
  status.TakeIncrementalSave(_increment->GetLength());

  _ordinary = std::make_unique<CheckStream>(sizeHint);
  HyxQelOutput::GetOut() << "Stream standard current factory \n";
  _ordinaryTime = Timed("StreamStandardTime", [&] { SaveOrdinarily(*_ordinary, _shared); });

  // An error while the chain is loaded counts as a failed check, hence Proven. The ordinary load
  // below is merely timed, and an error there goes on without the line of failure.
  Proven("UnstreamIncrementalTime", "UnstreamIncremental error", [&] { LoadChain(); });
  Timed("UnstreamstandardTime", [&] {
    Trace("UnStream standard en mode check ");
    _ordinary->GetEngine().Unserialize_QelGeom(*_ordinary, Full, &_whole.GetSharedData());
    // Closed here and not at the end of the method, so that the saves for the comparison don't get
    // into the measure.
    status.Close();
  });
  // Both factories must be reordered before they are saved again. The chain builds its objects up
  // in several loads, and a mere difference in order would show as different bytes.
  Reorder(_chained);
  Reorder(_whole);
  if (_changes.IsFeatureTestMode()) {
    // Has to come before the factories are saved again, and has to be done to both, or the flags
    // themselves would make a difference.
    Timed("SetPersistentFlagTime", [&] {
      MakePersistent(_whole);
      MakePersistent(_chained);
    });
  }
  Timed("ReStreamFactoryTime", [&] {
    SaveAgain(_wholeAgain, _whole, "ReStream standard factory");
    SaveAgain(_chainedAgain, _chained, "ReStream incremental factory");
  });
  if (_changes.IsFeatureTestMode()) RunSecondRound();
  // Compare fills the two differences that Judge reads. The statistics come last, since they need
  // the lengths and times of both first saves.
  Compare();
  Judge();
  WriteStatistics();
}

void IncrementCheck::CollectObjects() {
  if (_changes.IsSingleOperatorTestMode()) {
    const HyxRawCollHyxULONG32& tags = _changes.GetFederatorTags();
    // This collection counts from 1. A tag without an object of the wanted type is passed over; if
    // that happens to all of them, the list stays empty and everything is saved.
    for (int i = 1; i <= tags.Size(); ++i)
      if (HyxIQelObject* const federator = _container.FindObjectFromTag(tags[i], HyxGeometryType))
        _federators.Append(federator);
  }
  if (_changes.IsFeatureTestMode())
    for (const HyxQelObject* object : _container.Objects())
      if (object->IsPersistent()) _persistent.push_back(object->GetPersistentTag());
}

// A test of features goes before a list of federators, and without either the whole contents are
// saved. SaveAgain makes the same choice but for the federators, so the two methods must be
// changed together.
void IncrementCheck::SaveOrdinarily(HyxQelStream& stream, const HyxRootSharedDataQel& shared) const {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  if (_changes.IsFeatureTestMode()) engine.Serialize_QelGeom(stream, _version, &shared);
  else if (_federators.Size() > 0) engine.Serialize_Federators(stream, _federators, _version);
  else engine.Serialize_AllContents(stream, &shared, _version);
}

// The increment of the check isn't one of the chain, and comes last here.
void IncrementCheck::LoadChain() {
  HyxListPtrHyxQelStream chain;
  // The result isn't looked at, because CheckIncrementalStream has made the same call and goes on
  // just after S_OK.
  _changes.GetPreviousIncrementsList(chain);
  for (HyxQelStream* const stream : chain) stream->GetImpl()->Reset();
  // The list borrows the stream, which _increment still owns. With three earlier increments the
  // trace tells of 4, and the engine of the newest one conducts the load of them all.
  chain.Append(_increment.get());
  _increment->GetImpl()->Reset();
  const std::string text = "UnStream en mode check: " + std::to_string(chain.Size()) + " increments";
  Trace(text.c_str());
  _increment->GetEngine().Unserialize_Incremental(chain, &_chained.GetSharedData());
}

void IncrementCheck::MakePersistent(const TemporaryFactory& factory) const {
  for (const unsigned tag : _persistent)
    if (HyxIQelObject* const object = factory.GetContainer().FindObjectFromTag(tag, HyxQelObject::AnyType))
      object->IsQelKb()->SetPersistent(1);
}

void IncrementCheck::SaveAgain(std::unique_ptr<CheckStream>& stream, const TemporaryFactory& factory,
                               const char* announcement) const {
  // The ordinary save has about the length to expect, so it gives a better hint than the count of
  // objects. In the second round this assignment frees the stream of the first, which must have
  // been loaded by then.
  stream = std::make_unique<CheckStream>(_ordinary->GetLength());
  HyxQelOutput::GetOut() << announcement << "\n";
  HyxQelStreamQelImpl& engine = stream->GetEngine();
  const HyxRootSharedDataQel& shared = factory.GetSharedData();
  if (_changes.IsFeatureTestMode()) engine.Serialize_QelGeom(*stream, _version, &shared);
  else engine.Serialize_AllContents(*stream, &shared, _version);
}

// A save that was loaded again no longer has objects that only the session knew of.
void IncrementCheck::RunSecondRound() {
  const auto load = [&](std::optional<TemporaryFactory>& factory, CheckStream& stream) {
    Trace("UnStream standard en mode check ");
    factory.emplace(_shared._Unit);
    stream.GetEngine().Unserialize_QelGeom(stream, Full, &factory->GetSharedData());
  };
  // Without this setting, just the save of the chain is loaded once more, which shows that it can
  // be loaded. Compare then works on the bytes of the first round.
  const bool comparesBoth = HyxSettings::Get().RestreamForUndoObjects;
  if (comparesBoth) load(_wholeTwice, *_wholeAgain);
  Timed("UnstreamstandardIncContTime", [&] { load(_chainedTwice, *_chainedAgain); });
  if (!comparesBoth) return;
  // Both optionals are filled at this point, which the return above makes sure of; to dereference
  // an empty one would be undefined.
  for (const auto* const factory : {&*_chainedTwice, &*_wholeTwice}) {
    Reorder(*factory);
    MakePersistent(*factory);
  }
  // Replaces the streams of the first round, so from here on Compare sees those of the second.
  SaveAgain(_wholeAgain, *_wholeTwice, "ReStream standard factory");
  SaveAgain(_chainedAgain, *_chainedTwice, "ReStream incremental factory");
}

void IncrementCheck::Compare() {
  u64 length, chainedLength;
  const auto* const whole = static_cast<const char*>(_wholeAgain->GetImpl()->GetBuffer(length));
  const auto* const chained = static_cast<const char*>(_chainedAgain->GetImpl()->GetBuffer(chainedLength));
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  // Streams of different lengths count as different at once, and no positions are written for
  // them.
  if (length == chainedLength) {
    trace << "StreamSize = " << length << " \n";
    // The loop goes on behind the first difference. Three bytes that differ give three positions
    // on the trace, while the flag stays 1.
    for (u64 i = 0; i < length; ++i) {
      if (whole[i] == chained[i]) continue;
      trace << "DifferentBuffer in Idx=" << i;
      _binaryDifferences = 1;
    }
  } else {
    _binaryDifferences = 1;
  }
  Trace(("binary difference result " + std::to_string(_binaryDifferences)).c_str());
  // Equal bytes settle the check. The slower comparison of the objects is there to explain a
  // difference, not to find one.
  if (_binaryDifferences == 0) return;

  HyxQelContainer& chainedObjects = _chainedTwice ? _chainedTwice->GetContainer() : _chained.GetContainer();
  Timed("DiffDumpTime", [&] {
    trace << "Before : Standard, After : Incremental \n";
    // Both directions are added up, so if each of them finds one difference, the sum is 2.
    _dumpDifferences += _whole.GetContainer().DiffUnordered(&chainedObjects, _version, /*verbose*/ 1);
    trace << "Before : Incremental, After : Standard \n";
    _dumpDifferences += chainedObjects.DiffUnordered(&_whole.GetContainer(), _version, /*verbose*/ 1);
  });
  Trace(("dump difference result New One  " + std::to_string(_dumpDifferences)).c_str());
}

void IncrementCheck::Judge() const {
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  if (_binaryDifferences == 0 && _dumpDifferences == 0) {
    trace << "QelIncrementalStreamCheckOK\n";
    return;
  }
  trace << "QelIncrementalStreamCheckFailed \n";
  if (_dumpDifferences > 0) trace << "QelIncrementalStreamCheckDumpDiff \n";
  if (_binaryDifferences > 0) trace << "QelIncrementalStreamCheckBinaryDiff \n";
  // Blank columns take the place of the error that LogError would put there. The row and the lines
  // above are written before the failure is raised.
  Log("  ");
  HyxQelnull();
}

void IncrementCheck::WriteStatistics() const {
  // A measured time of 12 is written as 42, so whoever reads the line has to take 30 off again.
  constexpr unsigned addedToTimes = 30;   // the line has always had it
  HyxQelIncrementalStreamStatisticsData& statistics = *_changes.GetIncrementalStreamStatisticsData();
  statistics._NbStdStreamObjects = _ordinary->GetEngine().GetExpectedNumberOfObjects();
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  static std::atomic<bool> hasHeading = false;
  // exchange answers the former value, so the heading is written once in a process, even if two
  // threads come here together.
  if (!hasHeading.exchange(true)) {
    trace << "DumpIncrementalStreamStatistic=NumberOf Incremental Save =NbObjects"
             " InContainer=StdStream NbObj=IncStream NbObj=NbEstimated ObjToSave"
             "=NbNew Objects=NbRemoved Objects=NbDeleted Objects"
             "=CurrentStandard StreamSize=CurrentIncremental StreamSize=CurrentStandard CPUTime=CurrentIncremental "
             "CPUTime\n";
  }
  trace << "DumpIncrementalStreamStatistic = " << _changes.GetNumberOfIncrementalSave();
  // The order has to match the heading above, which names these eleven values behind the number of
  // the save. The casts give the list the single type that it needs.
  for (const u64 value :
       {u64(_shared._ObjectCount), u64(statistics._NbStdStreamObjects),
        u64(_increment->GetEngine().GetExpectedNumberOfObjects()), u64(_estimate), u64(statistics._NbNewObjects),
        u64(statistics._NbRemovedObjects), u64(statistics._NbDeletedObjects), u64(_ordinary->GetLength()),
        u64(_increment->GetLength()), u64(_ordinaryTime + addedToTimes), u64(_incrementTime + addedToTimes)})
    trace << " = " << value;
  trace << "\n";
}

void IncrementCheck::Log(const std::string& columns) const {
  constexpr const char* step = "CheckOutput.IncrementalStream";
  // Without an operator there is nothing to name the row after, so none is written. An operator
  // without a configuration gets a row with the level -1.
  if (!_operator) return;
  const HyxSoftwareConfiguration* const configuration = _operator->GetSoftwareConfiguration();
  const int level = configuration ? GetQelLevel(configuration, step) : -1;
  HyxTextStream row;
  // With level 4, two dump differences and different bytes, the row is " 4,
  // CheckOutput.IncrementalStream,  2, 1", followed by the given columns.
  row << " " << level << ", " << step << ",  " << _dumpDifferences << ", " << _binaryDifferences << columns;
  HyxReplaySteps::AsynchronousLOG(step, "HyxQelReplay.Asynchronous", HyxIdentifierOf(_operator), row.str().c_str(),
                                  " Framework, YboName, iOperatorId, Step, Scenario, SoftLevel, ControlStep, "
                                  "diff_dump, diff_binary, Internal_Error \n");
}

void IncrementCheck::LogError(const HyxError& error) const {
  if (_binaryDifferences > 0) return;   // it is logged already
  // A text may be null, and a std::string must not be made from a null pointer. An error 12
  // without texts gives the number and two empty columns.
  const auto text = [](const char* given) { return std::string(given ? given : ""); };
  Log(" ,   " + std::to_string(error.GetId()) + ", " + text(error.GetMsgCatalog()) + ", " + text(error.GetMsgId()) +
      " ");
}

// Tells the test harness, if it wants to know, that a run has nothing to check.
void NoteEmptyRun() {
  if (!HyxSettings::Get().HyxIncrementalStreamEmpty) return;
  const HyxUnicodeString path = HyxQelIsUnderYbo::GetOutputFile("ISempty");
  // An empty path means that there is nowhere to write. The file is opened for appending, so the
  // notes of several runs add up, and it is closed at the end of the statement.
  if (path.GetLengthInChar() > 0)
    std::ofstream(path.CastToCharPtr(), std::ios::app)
        << "StreamIncrementalEmpty this ybo didn't use incrementalstream yet \n";
}

}

// Answers true when a check has run without a difference and false when there was nothing to
// check. A failure comes as an error, not as false.
bool HyxRootContainerQel::CheckIncrementalStream(int version, HyxQelOperator* op) {
  if (!_shared) HyxQelnull();
  if (&Worker() != this) return Worker().CheckIncrementalStream(version, op);
  Trace("--> HyxRootContainerQel::CheckIncrementalStream ");
  // Has to come before the incremental data is dereferenced, both in the next line and in the
  // constructor of IncrementCheck.
  if (!StartIncrementalStream()) HyxQelnull();
  const Changes& changes = *GetIncrementalGlobalData();
  HyxListPtrHyxQelStream kept;
  const bool hasChain = changes.HasBeenSavedIncrementally() && changes.GetPreviousIncrementsList(kept) == S_OK;
  // A test of single operators without tags must end here. Further on, its empty list of
  // federators would be taken for a wish to save everything.
  if (!hasChain || (changes.IsSingleOperatorTestMode() && changes.GetFederatorTags().Size() == 0)) {
    NoteEmptyRun();
    Trace("<** HyxQelContainer::CheckIncrementalStream() No Execution --> there is no increments to unserialize ");
    return false;
  }

  // Stands outside the guarded call, so that its differences are still there for LogError when the
  // run has failed.
  IncrementCheck check(*this, version, op);
  if (HyxError* const error = HyxErrorRaisedBy([&] { check.Run(); })) {
    Trace("<** HyxQelContainer::CheckIncrementalStream() (exception thrown) ");
    check.LogError(*error);
    error->Throw();
  }
  Trace("<-- HyxRootContainerQel::CheckIncrementalStream() completed ");
  return true;
}
