// Loading a whole record. Its layout is told in HyxExtQelReplay_Write.cpp.
#include "../Records/HyxRecordFrames.h"
#include "../Records/HyxRunSections.h"
#include "HyxExtGeoOperator.h"
#include "HyxICreateInstance.h"
#include "HyxMathDebug.h"
#include "HyxMultipleRun.h"
#include "HyxOperatorHead.h"
#include "HyxQelDb_Common.h"
#include "HyxQelQuerySession.h"
#include "HyxQelSession.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelTransaction.h"
#include "HyxQelVersionDefinition.h"
#include "HyxReadableText.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxechSet.h"

namespace {

std::string ReadName(HyxQelStream& stream, const char* what) {
  std::string name;
  stream.ReadString(name);
  if (name.empty()) HyxRaiseDamaged(what, stream);
  return name;
}

// Answers null for a part that the record leaves out.
std::unique_ptr<HyxQelStream> ReadPart(HyxQelStream& stream) {
  unsigned length;
  stream.ReadULong(length);
  if (length == 0) return nullptr;
  // The length comes from the record, so it is checked before that much memory is requested.
  stream.CheckCount(length, 1);
  auto part = std::make_unique<HyxQelStream>(length, HyxQelStreamMemory);
  stream.ReadStream(*part->GetImpl(), length);
  // Back to the start, so that the part is read from its first byte.
  part->Reset();
  const HyxQelStreamQelImpl& whole = stream.GetEngine();
  // The part has an engine of its own, which must know the file and the factory of a deferred read
  // just as the whole record does.
  part->GetEngine().SetFilename(whole.IsFilenamed());
  part->GetEngine().SetDifferedRead(whole.IsReadDiffered(), whole.GetDifferedReadFactory());
  return part;
}

// What stands in a record before its operator.
class RecordFront {
public:
  // WithoutVariations is enough for the name of the operator. The variations then stay unread, and
  // the end of the header passes over them.
  enum Extent { Everything, WithoutVariations };

  // className takes each name in turn and ends as the class. The forms are the class alone; NOP,
  // the version and the class; or NOP, the version, ExtendedRun, the section of the runs and the
  // class. With a single stream control the version is left out.
  RecordFront(HyxQelStream& stream, Extent extent) : _stream(stream), _record(stream.GetQelImpl()) {
    className = ReadName(stream, "name of a stream factory");
    if (className != "NOP") return;   // an old record begins with the class
    if (!_record.IsSingleStreamControl()) ReadVersion();
    className = ReadName(stream, "name of a stream factory");
    if (className != "ExtendedRun") return;
    unsigned char sectionVersion;
    stream.ReadUChar(sectionVersion);
    // Uses the version number that ReadVersion has set, so it can't be moved in front of that.
    if (!_record.IsSingleStreamControl()) HyxQelStreamControl().UnstreamAndSet(_record, _record.GetVersionNumber());
    HyxReadInHeader(stream, [&] { ReadRuns(extent); });
    className = ReadName(stream, "name of a stream factory");
  }

  // Reads the operator where it stands: in the record itself, or in that of several runs.
  template <class Read> void ReadOperator(Read read) {
    // Without several runs the operator follows the front directly in the same stream.
    if (!root) return read(_stream);
    constexpr unsigned char rootVersion = 2;
    HyxReadInHeader(*root, [&] {
      unsigned char version;
      root->ReadUChar(version);
      if (version != rootVersion) HyxRaiseDamaged("version of a record of several runs", *root);
      HyxQelStreamExtendedReplay replayed;
      root->GetQelImpl().ReadExtendedReplay(replayed);
      root->GetQelImpl().SetWithoutVariationalParameters(replayed);
      read(*root);
    });
  }

  std::string className;
  std::unique_ptr<HyxQelStream> root;   // null unless there are several runs
  HyxMultipleRun::Variations variations;
  bool hasReference = false;   // only with several runs: whether their results follow

private:
  // The record holds the label of a version. The stream needs its number, so a label without a
  // definition can't be read any further.
  void ReadVersion() {
    std::string label;
    _stream.ReadString(label);
    const auto* const version = HyxQelVersionDefinition::QueryVersionDefinition(label.c_str());
    if (!version) {
      HyxQelOutput::GetErr() << "<**  FAILED QueryVersionDefinition (\"" << HyxTextForMessage(label) << "\""
                             << std::endl;
      HyxRaiseDamaged("version of a record", _stream);
    }
    _record.SetVersionNumber(version->GetVersionNumber());
  }

  void ReadRuns(Extent extent) {
    unsigned char hasRuns, isKept;
    _stream.ReadBoolean(hasRuns);
    // Set in both cases, so a mark left on the stream from before doesn't survive.
    _record.SetMark(HyxMathStreamImpl::ManyVariations, hasRuns);
    if (!hasRuns) return;
    _stream.ReadBoolean(isKept);
    hasReference = isKept;
    root = ReadPart(_stream);
    if (!root) HyxRaiseDamaged("record of several runs", _stream);
    // The operator is read from this stream, so OperatorReader::ReadRun looks for the mark here.
    // It then leaves the results to ReadRecord.
    root->GetQelImpl().SetMark(HyxMathStreamImpl::ManyVariations);
    if (extent == WithoutVariations) return;
    unsigned count;
    _stream.ReadULong(count);
    constexpr unsigned bytesOfLength = 4;
    // Each variation takes at least the four bytes of its length. A count of 1000 therefore needs
    // 4000 bytes, and a damaged count is noticed before the loop.
    _stream.CheckCount(count, bytesOfLength);
    // A variation that is left out keeps its place as null, so the positions of the others still
    // tell their runs.
    for (unsigned i = 0; i < count; ++i) variations.push_back(ReadPart(_stream));
  }

  HyxQelStream& _stream;
  HyxQelStreamImpl& _record;
};

// Answers null when no such class can be made.
HyxKept<HyxExtQelReplay> MakeReplay(const std::string& className) {
  void* made = nullptr;
  if (HyxCreateClassInstance(className.c_str(), IID_HyxIQelStreamable, &made) != S_OK) {
    HyxQelOutput::GetErr() << "<*** HyxExtQelReplay::HyxLoadQelReplay HyxCreateClassInstance IID_HyxIQelStreamable "
                              "FAILED for \""
                           << HyxTextForMessage(className) << "\"" << std::endl;
    return {};
  }
  const HyxKept<HyxIQelStreamable> factory(static_cast<HyxIQelStreamable*>(static_cast<HyxBaseUnknown*>(made)));
  return HyxKeep(factory->GetQelExtension());
}

// Success without an operator counts as a failure too, since the steps behind this use the
// operator unchecked.
void ReadOperator(HyxExtQelReplay& replay, RecordFront& front) {
  front.ReadOperator([&](HyxQelStream& stream) {
    void* op = nullptr;
    if (replay.ReadOperator(stream, op) == S_OK && op) return;
    HyxQelOutput::GetErr() << "<** HyxExtQelReplay::HyxLoadQelReplay()  : Null Operator/ Read Failure " << std::endl;
    HyxRaiseDamaged("operator of a record", stream);
  });
}

// Lets the session count the factory, as it counts those of models.
void TellSession(HyxGeoFactory* factory, const char* path) {
  // A factory without shared data, or whose shared data has no _Replay, is passed over, as is the
  // case without a session.
  HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory);
  HyxIQelSession* const session = shared && shared->_Replay ? HyxQelQuerySession() : nullptr;
  if (!session) return;
  // State and path are set before the event, so that whoever handles it finds them.
  shared->_LastChangeSetState = HyxQelSession::InitOpen;
  if (path) shared->_InitURL = path;
  session->ChangeSetEvent_Idle_InitOpen(nullptr, nullptr, nullptr, factory, 0);
}

// Gives the operator the inputs of its first run, and keeps those of the others.
void TakeVariations(HyxExtQelReplay& replay, RecordFront& front, HyxQelStreamImpl& record) {
  // The streams are tied to the replay while front still holds them, as they are moved away below.
  for (const auto& variation : front.variations) {
    if (!variation) continue;
    variation->GetQelImpl().SetAssociatedQelReplay(&replay);
    variation->GetQelImpl().SetDedicatedToReplay(&replay);
  }
  HyxExtGeoOperator& extension = *replay.GetQelOperator()->GetExtensible(true);
  HyxMultipleRun& runs = extension.RequireMultipleRun();
  runs.read = std::move(front.variations);
  // The variations are read later, one run at a time, so the version and control of the record are
  // kept with them.
  record.StreamControlGet(runs.readVersion, runs.readControl);
  // Comes last, because the streams and their control must be in place when the first run is
  // taken.
  extension.NextRemaingMultipleRun(static_cast<short>(replay.GetVersionOfStream()));
}

// The replay is handed out through the parameter as soon as it is made. If a later step raises an
// error, HyxLoadQelReplay can still close it.
void ReadRecord(HyxQelStream& stream, HyxKept<HyxExtQelReplay>& replay) {
  const HyxQelTransaction lookUps(HyxQelTransaction::ManyLookUpsByTag);
  HyxReadInHeader(stream, [&] {
    RecordFront front(stream, RecordFront::Everything);
    replay = MakeReplay(front.className);
    // A class that can't be made is no damage: the load then answers null.
    if (!replay) return;
    const HyxQelStreamQelImpl& engine = stream.GetEngine();
    // The factory of a deferred read belongs to the caller. It is excluded before the operator is
    // read, because TakeFactories registers factories for closing.
    if (engine.IsReadDiffered()) replay->AddFactoryToNotClose(engine.GetDifferedReadFactory());
    HyxQelStreamImpl& record = stream.GetQelImpl();
    const HyxStreamOfReplay ours(record, replay.get());
    ReadOperator(*replay, front);
    // A session that fails to take note doesn't make the load fail.
    HyxIgnoringErrors([&] { TellSession(replay->GetQelOperator()->GetFactory(), record.IsFilenamed()); });
    // With a single run, OperatorReader::ReadRun has already dealt with the results.
    if (!front.root) return;
    TakeVariations(*replay, front, record);
    if (!front.hasReference) return;
    HyxReadInHeader(stream, [&] {
      // The results behind the variations have a stream control of their own in front, which must
      // be set before they are read.
      record.StreamControlReadAndSet();
      // Both flags hold whatever the build, since WriteAfter writes all sections behind
      // variations.
      HyxRunSections(*replay, *replay->GetQelOperator(), stream).ReadAfterRun(/*hasEnd*/ true, /*hasReference*/ true);
    });
  });
}

// Begins the report to which the steps of the replay add how they went.
void BeginReport(HyxExtQelReplay& replay, const char* path) {
  // A report that the replay already has is kept.
  if (!HyxQelDb_Common::WithFeedReporting() || replay.GetFeedbackSteps()) return;
  HyxQelOperator& op = *replay.GetQelOperator();
  const char* const identifier = replay.GetOperatorString(&op);
  const std::string file = path ? path : "";
  const HyxSoftwareConfiguration* const configuration = op.GetSoftwareConfiguration();
  const HyxKept<HyxechAttribute> report(new HyxechAttribute(identifier ? identifier : ""));
  // Null and empty texts leave their key out of the report.
  const auto setText = [&](const HyxechMeta& key, const char* text) {
    const HyxUnicodeString value(text ? text : "");
    if (value.GetLengthInChar() > 0) report->SetValue(key, &value);
  };
  setText(HyxQelDb_Common::Protocol(), "HyxQelReplay");
  setText(HyxQelDb_Common::OperatorName(), identifier);
  // Keeps what follows the last slash: "a/b.rec" gives "b.rec". Without a slash the search answers
  // npos, and adding 1 wraps to 0, which keeps the whole name.
  setText(HyxQelDb_Common::FileName(), file.substr(file.find_last_of('/') + 1).c_str());
  setText(HyxQelDb_Common::Framework(), HyxQelIsUnderYbo::GetFwName());
  setText(HyxQelDb_Common::TestName(), HyxQelIsUnderYbo::GetYboName());
  setText(HyxQelDb_Common::Scenario(), HyxMathYbo::GetScenarioOr(nullptr));
  report->SetInteger(HyxQelDb_Common::LoadMarker(), 0);
  report->SetInteger(HyxQelDb_Common::SoftLevel(), configuration ? configuration->GetLevel() : -GetNuvQelLevel());
  report->SetInteger(HyxQelDb_Common::NumberOfSteps(), replay.GetRecordedRun().hasOutputs ? 2 : 1);
  replay.SetFeedbackSteps(report.get());
}

}

// Answers null if the class can't be made, and raises an error for a record that can't be read. On
// success the caller takes over the replay.
HyxExtQelReplay* HyxExtQelReplay::HyxLoadQelReplay(HyxQelStream& stream, HyxechAttribute*) {
  HyxQelStreamImpl& record = stream.GetQelImpl();
  record.SetMark(HyxMathStreamImpl::ReplayLoader);
  HyxKept<HyxExtQelReplay> replay;
  try {
    ReadRecord(stream, replay);
    if (!replay) return nullptr;
    BeginReport(*replay, record.IsFilenamed());
    if (record.GetCompositeSet()) {
      // The set is locked before the asynchronous load begins to use it.
      replay->LockSet(record.GetCompositeSet());
      replay->Asynchronous_Load(stream);
    }
    return replay.release();
  } catch (...) {
    LogFailedLoad(record.IsFilenamed());
    // Closes a replay that was only partly read, then passes the same error on.
    if (replay) replay->Close();
    throw;
  }
}

HyxExtQelReplay* HyxExtQelReplay::HyxRebindOnLoadQelReplay(HyxGeoFactory* factory, HyxQelStream& stream) {
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  // The factory is used in place of a new one while reading. The mark is taken off again even if
  // the load raises an error, so later reads of the stream aren't deferred.
  engine.SetDifferedRead(1, &HyxRequired(factory));
  const HyxAtScopeEnd stop([&] { engine.SetDifferedRead(0, nullptr); });
  return HyxLoadQelReplay(stream);
}

// Makes no operator: it reads the front and the head, and the ends of the headers pass over the
// rest. The name stays empty if reading fails.
void HyxExtQelReplay::HyxQelReplayToOperatorName(HyxQelStream& stream, HyxUnicodeString& name) {
  name = "";
  HyxReadInHeader(stream, [&] {
    RecordFront front(stream, RecordFront::WithoutVariations);
    front.ReadOperator([&](HyxQelStream& operatorStream) { name = HyxOperatorHead(operatorStream).name.c_str(); });
  });
}
