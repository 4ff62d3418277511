/*
 * Records the runs of operators in the set of the session, with attributes and streams from which
 * they can be replayed. HyxQelOperator_mayday is called before a run and again after it: the first
 * call puts a PublishedRun on a stack of the thread, the second takes the innermost off and ends
 * it. Begin publishes the inputs and, for the outermost published run, starts a second record that
 * End completes with the results. A run that isn't published still goes on the stack, so that the
 * calls stay paired. The replay steps go through Attempt, which keeps their errors from the
 * operator.
 */
#include "HyxQelOperator_mayday.h"
#include "HyxExtGeoOperator.h"
#include "HyxExtQelReplay.h"
#include "HyxFile.h"
#include "HyxIdentifierOf.h"
#include "HyxMultipleRun.h"
#include "HyxPerThread.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelStreamVersion.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"
#include <algorithm>
#include <map>
#include <memory>
#include <vector>

namespace {

// Each record of the session holds one run. What an ordinary record of the operator has collected of several runs is
// set aside for the scope.
class SingleRun {
public:
  // Has to live for as long as the replay is being saved, so that the save finds no collected
  // runs. For an operator that isn't a multiple run it does nothing.
  explicit SingleRun(HyxExtGeoOperator& extension) : _extension(extension) {
    if (!extension.IsMultipleRun()) return;
    // Read before the reset, and given back by the destructor together with the runs.
    _isRecorded = extension.IsUnderMultipleRunRecord();
    _runs = std::exchange(extension.RequireMultipleRun(), {});
    extension.ResetMultipleRun();
  }
  // A copy would give the runs back twice.
  SingleRun(const SingleRun&) = delete;
  ~SingleRun() {
    if (!_extension.IsMultipleRun()) return;
    _extension.RequireMultipleRun() = std::move(_runs);
    _extension.SetMultipleRunRecorded(_isRecorded);
  }

private:
  HyxExtGeoOperator& _extension;
  HyxMultipleRun _runs;
  bool _isRecorded = false;
};

// A replay object that is closed in the end.
class OpenReplay {
public:
  explicit OpenReplay(HyxQelOperator& op) : _replay(HyxExtQelReplay::GetHyxExtQelReplay(&op)) {}
  OpenReplay(const OpenReplay&) = delete;
  ~OpenReplay() {
    // Also reached when an error leaves the scope. In Results the object lives from Begin to End,
    // so the replay stays open during the run.
    if (_replay) _replay->Close();
  }
  explicit operator bool() const { return _replay != nullptr; }
  HyxExtQelReplay* operator->() const { return _replay.get(); }

private:
  const HyxKept<HyxExtQelReplay> _replay;
};

// One run between its two publications. Without an attribute nothing is recorded, and End does
// nothing.
class PublishedRun {
public:
  explicit PublishedRun(HyxQelOperator& op) : _operator(op) {}
  PublishedRun(const PublishedRun&) = delete;
  ~PublishedRun() {
    // End drops the attribute when it is through, so one that is still here means that the run
    // wasn't brought to its end, for instance because an error left Begin. It is then published as
    // failed.
    if (_attribute) HyxGMayday::PublishOperator(_attribute.get(), HyxAfterFailedRun, 0);
  }

  bool IsPublished() const { return _attribute != nullptr; }
  void Begin(bool isOutermost);
  void End(int mode, HyxError*);

private:
  // The record of the results. It is begun before the run, with the inputs.
  struct Results {
    explicit Results(HyxQelOperator& op) : replay(op) {}
    // Declared ahead of the stream, so the stream is destroyed first and the replay closed after
    // it.
    OpenReplay replay;
    std::unique_ptr<HyxQelStream> stream;
    // Position and level are filled by OpenWriteStreamHeader, and CloseWriteStreamHeader must get
    // the same two back after the run.
    HyxQelStream::u64 position = 0;
    unsigned short level = 0;
  };

  void MakeName();
  void ChooseFile();
  void DescribeRun(const HyxRootSharedDataQel&);
  void PublishInputs();
  void BeginResults();
  void DescribeEnd(const HyxError*);
  void PublishResults(HyxError*);
  std::unique_ptr<HyxQelStream> MakeStream() const;
  void AddToSet(std::unique_ptr<HyxQelStream>);
  // Covers the ways in which a record can fail to appear: an error that Attempt has caught, a
  // status other than S_OK, or an end that isn't complete.
  void NoteMissingRecord() const {
    if (HyxechSetup::_IsAutomaticByEnvironnementVariable) HyxechSetup::Recording_Error(_name, 1);
  }
  // Does a step of the recording, whose error goes no further. Answers whether there was none.
  template <class Step> bool Attempt(Step step) {
    // Needs the attribute, on which the failure is noted before the error is flushed.
    HyxError* error = HyxErrorRaisedBy(step);
    if (!error) return true;
    HyxGMayday::NoteFailure(*_attribute, *error);
    HyxError::Flush(error);
    return false;
  }

  HyxQelOperator& _operator;
  HyxKept<HyxechSet> _set;
  HyxKept<HyxechAttribute> _attribute;   // the record of the run; null while it isn't published
  HyxUnicodeString _type, _name;         // of the operator and of the run
  HyxUnicodeString _path;                // of the file beside the session; empty when the records stay in memory
  unsigned _highestTag = 0;              // before the run
  std::unique_ptr<Results> _results;
};

void PublishedRun::Begin(bool isOutermost) {
  HyxExtGeoOperator& extension = *_operator.GetExtensible(true);
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(_operator.GetFactory());
  _set = HyxKeep(HyxechSetup::GetPlackBackForRecording());
  // Without shared data or a set there is no attribute, so the run counts as unpublished.
  if (!shared || !_set) return;
  MakeName();
  _attribute = HyxKeep(HyxGMayday::BeforePublishOperator(HyxechSetup::Operators, _name));
  if (!_attribute) return;
  DescribeRun(*shared);
  // Must precede the records, as MakeStream and AddToSet go by the path to choose between file and
  // memory.
  ChooseFile();
  PublishInputs();
  // Runs inside a published one get only their inputs. This record begins now because its inputs
  // must be those from before the run.
  if (isOutermost && !HyxechSetup::_MinimalWithoutOutputs) BeginResults();
  HyxIgnoringErrors([&] { extension.Mayday_Decorate(HyxBeforeRun, _attribute.get()); });
  // Comes last, when the attribute has its description and the inputs.
  HyxGMayday::PublishOperator(_attribute.get(), HyxBeforeRun, 0);
}

void PublishedRun::End(int mode, HyxError* error) {
  if (!_attribute) return;
  DescribeEnd(error);
  // An error completes the record whatever the mode is. A run that ends in another mode without
  // one drops what was begun, and the record of the inputs remains.
  if (_results && (mode == HyxAfterRun || error)) PublishResults(error);
  _results.reset();
  HyxIgnoringErrors([&] { _operator.GetExtensible(true)->Mayday_Decorate(mode, _attribute.get()); });
  HyxGMayday::PublishOperator(_attribute.get(), mode, 0);
  // Tells the destructor that there is nothing left to publish.
  _attribute.reset();
}

void PublishedRun::MakeName() {
  // Shared by the threads, and guarded by the lock that HyxQelOperator_mayday holds.
  static unsigned publishedRuns = 0;
  _type = HyxIdentifierOf(&_operator, "NULL_GetOperatorId");
  // The number has eight hexadecimal digits: run 26 of an operator Fillet is _0000001A_Fillet, and
  // with 2 former runs _0000001A_Fillet_  2.
  _name = HyxUnicodeString::Format("_%08X_", ++publishedRuns) + _type;
  if (const int formerRuns = _operator.GetNumberOfReplay()) _name += HyxUnicodeString::Format("_%3d", formerRuns);
}

void PublishedRun::DescribeRun(const HyxRootSharedDataQel& shared) {
  // The map is never destroyed, so it can still be used while other static objects are. The lock
  // of HyxQelOperator_mayday guards it too.
  static auto& runsOfFactories = *new std::map<unsigned, int>;   // by the number of the factory
  const unsigned factory = shared._FactoryNumber;
  const HyxSoftwareConfiguration* const configuration = _operator.GetSoftwareConfiguration();
  // DescribeEnd subtracts it: with 120 before the run and 135 after it, 15 entities were created.
  _highestTag = shared._MaxTag;
  _attribute->SetInteger(HyxechSetup::GeoSessionIdOutput(), static_cast<int>(factory));
  _attribute->SetInteger(HyxechSetup::OperatorId(), ++runsOfFactories[factory]);
  if (const int formerRuns = _operator.GetNumberOfReplay()) _attribute->SetInteger(HyxechSetup::MultiRun(), formerRuns);
  _attribute->SetInteger(HyxechSetup::SoftLevel(),
                         configuration ? GetQelLevel(configuration, "HyxQelOperator_mayday") : GetNuvQelLevel());
  _attribute->SetValue(HyxechSetup::OperatorType(), &_type);
}

// The host may want the records as files, beside the archive of the session.
void PublishedRun::ChooseFile() {
  const bool mayBeFile = HyxQelStreamVersionOfNQelSaved() >= HyxQelStreamVersion::WithCompositeRecords &&
                         !_operator.GetExtensible(true)->IsDenyingCompositeManagement() &&
                         HyxechSetup::_IsSynchronous && HyxSettings::Get().HyxQelZipZip;
  // The path stays empty here, which means memory to the methods that follow.
  if (!mayBeFile || !HyxechSetup::_OutputZipIsDefined) {
    _attribute->SetValue(HyxQelReplayRecord::WithNoZipFile());
    return;
  }
  std::string folder = HyxechSetup::_OutputZip.CastToCharPtr();
  // The folder is the path of the archive up to its last .zip: out/part.zip gives out/part. A path
  // without that ending is taken whole.
  const size_t ending = folder.rfind(".zip");
  if (ending != std::string::npos) folder.resize(ending);
  const std::string file = HyxAsPlainName(_name.CastToCharPtr()) + ".QelReplay";
  _path = HyxJoinPath(folder.c_str(), file.c_str());
}

std::unique_ptr<HyxQelStream> PublishedRun::MakeStream() const {
  if (_path.GetLengthInChar() == 0) return std::make_unique<HyxQelStream>(0, HyxQelStreamMemory);
  return std::make_unique<HyxQelStream>(_path.CastToCharPtr(), HyxQelStreamWrite);
}

void PublishedRun::AddToSet(std::unique_ptr<HyxQelStream> stream) {
  const HyxUnicodeString name = _name + (_path.GetLengthInChar() ? ".zip.QelReplay" : ".QelReplay");
  // The release hands the stream to the data object, so the caller must not use it afterwards.
  // Both records of a run get the same name and link.
  auto* const data = new HyxechDataHyxMathStream(stream.release(), "QelReplay", 0, _set.get(), _attribute.get());
  _set->SetDataLink("DataLink", name, data, _attribute.get());
}

void PublishedRun::PublishInputs() {
  // Kept beside the answer of Attempt, which tells only of errors: a save can also end with a
  // status other than S_OK.
  bool isPublished = false;
  Attempt([&] {
    const OpenReplay replay(_operator);
    if (!replay) {
      _attribute->SetValue(HyxechSetup::Recording_NoReplay());
      isPublished = true;   // as far as that can be
      return;
    }
    // Made after the replay and before the stream, so on leaving, the stream goes first, then the
    // runs are given back, and the replay is closed last.
    const SingleRun run(*_operator.GetExtensible(true));
    std::unique_ptr<HyxQelStream> stream = MakeStream();
    if (_path.GetLengthInChar() == 0) replay->SetRecording(_attribute.get(), _set.get());
    isPublished =
        replay->HyxSaveQelReplay(&_operator, *stream, HyxQelStreamVersion::NotSet, HyxExtQelReplay::WithoutResults,
                                 /*isHeaderOpen=*/0, _attribute.get()) == S_OK;
    if (isPublished) AddToSet(std::move(stream));
  });
  if (!isPublished) NoteMissingRecord();
}

void PublishedRun::BeginResults() {
  Attempt([&] {
    // Handed to the member only when the save has succeeded, so End finds either a record that can
    // be completed or none.
    auto results = std::make_unique<Results>(_operator);
    if (!results->replay) return;
    // Ends with this step, so the operator has its collected runs back when it runs.
    const SingleRun run(*_operator.GetExtensible(true));
    results->stream = MakeStream();
    HyxQelStream& stream = *results->stream;
    stream.GetQelImpl().BootSingleVersion();
    // The header is opened here and stays open until PublishResults, which is why the save is told
    // so, unlike in PublishInputs.
    stream.OpenWriteStreamHeader(results->position, results->level);
    const HRESULT status =
        results->replay->HyxSaveQelReplay(&_operator, stream, HyxQelStreamVersion::NotSet, HyxExtQelReplay::WithResults,
                                          /*isHeaderOpen=*/1, _attribute.get());
    if (status == S_OK) _results = std::move(results);
  });
}

void PublishedRun::DescribeEnd(const HyxError* error) {
  // Zeros and empty texts are left out, so a missing value in the record means none.
  const auto setNumber = [this](const HyxechMeta& key, int number) {
    if (number != 0) _attribute->SetInteger(key, number);
  };
  const auto setText = [this](const HyxechMeta& key, const HyxUnicodeString& text) {
    if (text.GetLengthInChar() != 0) _attribute->SetValue(key, &text);
  };
  // The run may have closed its factory.
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(_operator.GetFactory());
  if (shared) setNumber(HyxechSetup::CreatedEntities(), static_cast<int>(shared->_MaxTag - _highestTag));
  const HyxExtGeoOperator::Interrupt& interrupt = _operator.GetExtensible(true)->GetInterrupt();
  setNumber(HyxQelInterruptProgress::Interrupt_Counter(), interrupt.questionCount);
  setNumber(HyxQelInterruptProgress::Interrupt_History(), interrupt.question);
  setText(HyxQelInterruptProgress::Interrupt_HistoryLabel(), interrupt.name.c_str());
  if (!error) return;
  // Set even when it is 0, so its presence shows that the run had an error.
  _attribute->SetInteger(HyxechSetup::ErrorId(), static_cast<int>(error->GetId()));
  setText(HyxechSetup::ErrorMsgCatalog(), error->GetMsgCatalog());
  setText(HyxechSetup::ErrorMsgId(), error->GetMsgId());
}

// The record with the results takes the place of the one that has only the inputs.
void PublishedRun::PublishResults(HyxError* error) {
  // Stays 0 if the step raises an error before it is set, so the one test at the end covers both
  // kinds of failure.
  unsigned char isComplete = 0;
  Attempt([&] {
    HyxQelStream& stream = *_results->stream;
    _results->replay->CompositeWriteAfter(stream, stream.GetQelImpl(), &_operator, error, isComplete);
    if (!isComplete) return;
    // The header can be closed only when the content is complete, and before AddToSet takes the
    // stream away; the reference is not to be used after that.
    stream.CloseWriteStreamHeader(_results->position, _results->level);
    AddToSet(std::move(_results->stream));
  });
  if (!isComplete) NoteMissingRecord();
}

// The runs of this thread between their two publications, the innermost last.
std::vector<std::unique_ptr<PublishedRun>>& OpenRuns() {
  static HyxPerThread<std::vector<std::unique_ptr<PublishedRun>>> runs;
  return *runs;
}

}

void HyxQelOperator_mayday(int mode, HyxQelOperator* op, HyxError* error) {
  if (!op) return;
  // Held for the call and not for the run between two calls, so runs inside this one and on other
  // threads can be recorded meanwhile.
  const std::lock_guard lock(HyxechSetup::_SetMutex);
  auto& runs = OpenRuns();
  if (mode == HyxBeforeRun) {
    auto run = std::make_unique<PublishedRun>(*op);
    // Asks for published runs and not for an empty stack: a run inside one that isn't published
    // counts as outermost and gets its results recorded.
    const bool isOutermost = std::ranges::none_of(runs, [](const auto& outer) { return outer->IsPublished(); });
    // During a check-up the run isn't begun but is still pushed, or the call after it would end
    // the run around it.
    if (!HyxQelTransaction::TrueSearch(HyxQelTransaction::CheckUp)) run->Begin(isOutermost);
    runs.push_back(std::move(run));
  } else if (!runs.empty()) {
    // Taken off before it is ended, so the stack is right even if End raises an error.
    const std::unique_ptr<PublishedRun> run = std::move(runs.back());
    runs.pop_back();
    run->End(mode, error);
  }
}
