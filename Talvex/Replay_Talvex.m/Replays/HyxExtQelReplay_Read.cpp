// Making the operator of a record again. The layout of the record is told in HyxExtQelReplay_Write.cpp.
#include "../Records/HyxRecordFrames.h"
#include "../Records/HyxRunSections.h"
#include "HyxExtGeoOperator.h"
#include "HyxGeoFactory.h"
#include "HyxGetFunctionAddress.h"
#include "HyxOperatorHead.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxReadableText.h"
#include "HyxSameFactory.h"
#include "HyxSettings.h"
#include "HyxechSet.h"
#include <algorithm>
#include <string_view>

// The first short is either a level or, in old records, already the flag. Flags lie below
// WithLevel, so a value from there on is a level with the flag behind it.
HyxOperatorHead::HyxOperatorHead(HyxQelStream& stream) {
  stream.ReadShort(flag);
  if (flag >= HyxRecordHeader::WithLevel) {
    level = flag;
    stream.ReadShort(flag);
  }
  stream.ReadString(name);
}

namespace {

// Reads the results that lie in the set beside the record.
void ReadResultsBeside(HyxExtQelReplay& replay, HyxQelOperator& op, const HyxQelStreamImpl& record,
                       const HyxechData& data, bool hasEnd, bool hasReference) {
  HyxQelStream::u64 length;
  const void* const bytes = data.GetBuffer(length);
  // Data without a buffer becomes an empty stream, whatever length was reported. The cast is only
  // for the constructor, as the stream is just read here.
  HyxQelStream results(const_cast<void*>(bytes), bytes ? length : 0);
  HyxQelStreamImpl& impl = results.GetQelImpl();
  impl.SetUnderCompositeManagement(record.GetCompositeSet(), record.GetCompositeAttribute());
  impl.SetMetaDescriptor(&replay);
  const HyxStreamOfReplay ours(impl, &replay);
  HyxReadInHeader(results, [&] { HyxRunSections(replay, op, results).ReadAfterRun(hasEnd, hasReference); });
}

// The head is read on construction, so Read goes on right behind the name. The steps in Read
// depend on each other: the loader needs the versions, the factories come from the operator, and
// the build that ReadRun asks for comes from the factories.
class OperatorReader {
public:
  OperatorReader(HyxExtQelReplay& replay, HyxQelStream& stream)
      : _replay(replay), _recorded(replay.GetRecordedRun()), _stream(stream), _head(stream) {}

  void Read() {
    ReadRestOfHead();
    // A record that ends behind its head is refused before a loader is called on it.
    if (_stream.GetImpl()->IsAtEnd()) Refuse("Read() No DATA  Operator of type ");
    _replay.SetQelOperator(_replay.MakeOperator(_head.name.c_str(), _stream, _version, _subVersion));
    if (!_replay.GetQelOperator()) Refuse("ReadOperator() Null Operator of type ");
    TakeFactories();
    _replay.AsynchronousFilter(HyxExtQelReplay::HyxQelReplay_filtering());
    ReadRun();
  }

private:
  // The name comes from the record, so it is made readable before it is printed.
  [[noreturn]] void Refuse(const char* reason) const {
    HyxQelOutput::GetErr() << "<** HyxExtQelReplay::" << reason << HyxTextForMessage(_head.name) << std::endl;
    HyxRaiseDamaged("operator", _stream);
  }

  void ReadRestOfHead() {
    using namespace HyxRecordHeader;
    // The layout of a newer level is unknown, so nothing behind it could be placed.
    if (_head.level > Newest) HyxRaiseDamaged("level of a record", _stream);
    _recorded.headerLevel = _head.level;
    _stream.ReadShort(_version);
    _stream.ReadShort(_subVersion);
    _recorded.version = _subVersion;

    // These values hold for levels that don't write the fields.
    short liveMode = LiveAttrNo, mixesInputs = 0;
    if (_head.level >= WithLiveMode) _stream.ReadShort(liveMode);
    // Checked as a number, before the cast turns it into the enumeration.
    if (liveMode < LiveAttrNo || liveMode > LiveAttrAlways) HyxRaiseDamaged("mode of live attributes", _stream);
    _recorded.liveAttributes = HyxQelReplayLiveAttrInitMode(liveMode);
    if (_head.level >= WithMixedInputs) {
      _stream.ReadShort(mixesInputs);
      // The setting has no effect on older levels, which stay without mixed inputs.
      if (HyxSettings::Get().HyxQelReplay_ForceQelComponentUse) mixesInputs = 1;
    }
    _recorded.mixesInputs = mixesInputs != 0;
    // Below this level, ReadBeforeRun takes the texts from the section in front of the run.
    if (_head.level < WithTexts) return;
    for (std::string* text : {&_recorded.infLevelLimit, &_recorded.supLevelLimit, &_recorded.freeText})
      _stream.ReadString(*text);
  }

  // Settles which factory holds the inputs. One named by the extension comes first and may differ
  // from that of the operator, and then both are to be closed. Otherwise the replay keeps the one
  // it has, or takes that of the operator if it has none.
  void TakeFactories() {
    HyxQelOperator& op = *_replay.GetQelOperator();
    HyxExtGeoOperator& extension = *op.GetExtensible(true);
    extension.SetUnderControlOfLoadedReplay(&_replay);
    extension.UpdateSettingsFromExtQelReplay(&_replay);
    if (HyxGeoFactory* const inputs = extension.GetInputFactory()) {
      _replay.SetInFactory(inputs);
      _replay.AllowDistinctInput_CreationAndLoadedFactory();
      if (op.GetFactory()) _replay.AddFactoryToClose(op.GetFactory());
    }
    // Two different factories are damage unless distinct inputs have been allowed, which the
    // branch above does.
    if (!_replay.GetInFactory()) _replay.SetInFactory(op.GetFactory());
    else if (!_replay.AllowsDistinctInput() && !HyxIsSameFactory(_replay.GetInFactory(), op.GetFactory()))
      HyxRaiseDamaged("factory of the inputs", _stream);
    if (_replay.GetInFactory()) _replay.AddFactoryToClose(_replay.GetInFactory());
  }

  void ReadRun() {
    // These builds matter only without a level. Build 15 wrote the warning mode but not the end of
    // the run, and build 12 neither. An unknown build, 0, counts as having neither.
    constexpr unsigned firstBuildWithMode = 13, firstBuildWithEnd = 17;
    const unsigned build = GetBuild();
    const bool hasLevel = _head.level >= HyxRecordHeader::WithLevel;
    const bool hasMode = hasLevel || build >= firstBuildWithMode, hasEnd = hasLevel || build >= firstBuildWithEnd;
    HyxQelOperator& op = *_replay.GetQelOperator();
    if (hasMode) HyxRunSections(_replay, op, _stream).ReadBeforeRun(build);
    HyxQelStreamImpl& record = _stream.GetQelImpl();
    // The results of several runs stand behind the variations, which are read later.
    if (_head.flag == HyxExtQelReplay::WithResults && !record.HasMark(HyxMathStreamImpl::ManyVariations))
      _replay.CompositeReadAfter(_stream, record, &op, hasEnd, hasMode);
    else if (const HyxechData* const data = FindResultsBeside(record))
      ReadResultsBeside(_replay, op, record, *data, hasEnd, hasMode);
  }

  // Results that were put into the set later. The record doesn't name them.
  static const HyxechData* FindResultsBeside(const HyxQelStreamImpl& record) {
    if (!record.GetCompositeSet() || !record.GetCompositeAttribute()) return nullptr;
    // An attribute named "A" leads to the link "A_WriteOutput" and in it to the data
    // "A_WriteOutput.HyxQelStream".
    const HyxUnicodeString link = record.GetCompositeAttribute()->GetName() + "_WriteOutput";
    return record.GetCompositeSet()->GetDataLink(link, link + ".HyxQelStream");
  }

  // The build that wrote the record; 0 when nobody knows.
  unsigned GetBuild() const {
    int reported;
    HyxExtQelReplayForceUnstreamVersion(0, reported);
    HyxGeoFactory* const factory = _replay.GetInFactory();
    if (!factory) return 0;
    // A build reported while the record was being read goes before that of the factory; -1 means
    // that none was reported. With 16 reported the answer is 16, but without a factory it is 0
    // even then.
    return reported == -1 ? HyxQelDebug::GetQelBuildVersion(factory) : static_cast<unsigned>(reported);
  }

  HyxExtQelReplay& _replay;
  HyxRecordedRun& _recorded;
  HyxQelStream& _stream;
  const HyxOperatorHead _head;
  short _version, _subVersion;
};

// The reported build outlives a single read, so it is set to the -1 that GetBuild takes for none.
void ForgetReportedBuild() {
  int none = -1;
  HyxExtQelReplayForceUnstreamVersion(1, none);
}

}

// Leaves op null unless it answers S_OK. Errors inside the reader are reported and become E_FAIL.
HRESULT HyxExtQelReplay::ReadOperator(HyxMathStream& record, void*& op) {
  op = nullptr;
  HyxQelStream* const stream = record.GetImpl() ? record.GetImpl()->CastToHyxQelStream() : nullptr;
  if (!stream) return E_FAIL;
  ForgetReportedBuild();
  // Forgotten before and after, so that a build reported for one record never counts for the next,
  // even if reading fails.
  const HyxAtScopeEnd forget(ForgetReportedBuild);
  HyxQelStreamImpl& impl = stream->GetQelImpl();
  // The number is captured here, before reading can change it, and is put back on every way out.
  const HyxAtScopeEnd putVersionBack([&impl, version = impl.GetVersionNumber()] { impl.SetVersionNumber(version); });
  if (!HyxReportingErrors(*this, impl, "Read", [&] { OperatorReader(*this, *stream).Read(); })) return E_FAIL;
  op = GetQelOperator();
  return S_OK;
}

// Making an operator

namespace {

typedef HyxQelOperator* (*Loader)(HyxQelStream&, short version, short subVersion);

// A name of 120 characters is still looked up, one of 121 is not. The limit is on the name,
// without the prefix of the entry.
Loader FindLoader(const char* library, const char* operatorName, const std::string& entry) {
  constexpr size_t longestName = 120;
  if (std::string_view(operatorName).size() > longestName) return nullptr;
  return reinterpret_cast<Loader>(HyxGetFunctionAddress(library, entry.c_str()));
}

// The errors of these loaders leave no text for the user.
bool IsSilentAbout(const std::string& entry) {
  return entry == "HyxLoadHyxVariationalManager" || entry == "HyxLoadDeformEdgeSubdivOper" ||
         entry == "HyxLoadHyxTopManifolder";
}

void SetLoadError(const char* what, const std::string& entry, const std::string& library) {
  HyxQelExplicitErrorLoad::SetLoadError((what + entry + " of " + library).c_str());
}

}

// Finds the function that makes the operator by its name: an operator "X" is made by the entry
// "HyxLoadX" of its library. Null means that there is no such function or that it made nothing,
// and OperatorReader::Read then refuses the record.
HyxQelOperator* HyxExtQelReplay::MakeOperator(const char* name, HyxQelStream& stream, short version, short subVersion) {
  char* given = nullptr;
  GetSharedlibOfOperator(name, given);
  // Takes over the array that was handed out, so it is freed on every way out, also when the
  // loader raises an error.
  const std::unique_ptr<const char[]> keptName(given);
  const std::string library = given ? given : "", entry = std::string("HyxLoad") + name;
  const std::string readable = HyxTextForMessage(entry);   // it comes from the record
  const auto tell = [&](const char* what) {
    HyxQelOutput::GetErr() << "<** HyxExtQelReplay::MakeOperator() " << what << " : sharedlib=" << library
                           << " Entry=" << readable << std::endl;
  };

  const Loader load = FindLoader(given, name, entry);
  if (!load) {
    tell("No Constructor");
    // Without a library, or for the two exceptions, a missing loader leaves no load error behind,
    // only the line of output.
    const bool isExpected = given && entry != "HyxLoadHyxTopManifolder" && library != "HyxCsvOperators";
    if (isExpected) SetLoadError("DynamicLoader not found  ", readable, library);
    return nullptr;
  }
  HyxQelOperator* op = nullptr;
  // The error is caught only to note the load error, and is then raised again.
  if (HyxError* const error = HyxErrorRaisedBy([&] { op = load(stream, version, subVersion); })) {
    if (!IsSilentAbout(entry)) SetLoadError("Error thrown from ", readable, library);
    error->Throw();
  }
  if (!op) tell("NULL Result from Constructor");
  return op;
}

// The results

HRESULT HyxExtQelReplay::CompositeReadAfter(HyxQelStream& stream, HyxQelStreamImpl& record, HyxQelOperator* op,
                                            unsigned char hasEnd, unsigned char hasReference) {
  HyxQelOperator& recorded = HyxRequired(op);
  // Without a set and an attribute the results follow in the record itself. Otherwise it has just
  // the link and the name under which they lie in the set.
  if (!record.GetCompositeSet() || !record.GetCompositeAttribute()) {
    HyxRunSections(*this, recorded, stream).ReadAfterRun(hasEnd, hasReference);
    return S_OK;
  }
  HyxUnicodeString link, name;
  HyxReadInHeader(stream, [&] {
    stream.ReadUnicode(link);
    stream.ReadUnicode(name);
  });
  const HyxechData* const data = record.GetCompositeSet()->GetDataLink(link, name);
  // Here the record names its results, so their absence is damage. In FindResultsBeside it only
  // means that there are none.
  if (!data) HyxRaiseDamaged("name of recorded results", stream);
  ReadResultsBeside(*this, recorded, record, *data, hasEnd, hasReference);
  return S_OK;
}
