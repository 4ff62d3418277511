#include "HyxQelIncrementalLoad.h"
#include "../Loading/HyxQelLoads.h"
#include "HyxQelContainer.h"
#include "HyxQelErrorLog.h"
#include "HyxQelEvents.h"
#include "HyxQelFactories.h"
#include "HyxQelOutput.h"
#include "HyxRootSharedDataQel.h"
#include "HyxSettings.h"
#include "LimitCompactInfo.h"
#include <ranges>

namespace {

typedef unsigned long long u64;
typedef HyxQelIncrementalStreamLocalData LocalData;
using Life = HyxQelEventImplicitFactoryLife;

}

// Reads one stream of the chain.
class HyxQelIncrementalLoad::Reader : HyxQelContentsReader {
public:
  Reader(HyxQelIncrementalLoad& load, Increment& increment)
      : HyxQelContentsReader(*increment.contents, load._shared, load._subscriber), _load(load),
        _local(*increment.engine.GetIncrementalLocalData()) {}

  void CreateObjects();
  // Answers those objects of the factory that the stream has a record of, in the order of these.
  std::vector<HyxQelObject*> FindObjects();

  using HyxQelContentsReader::BeginObjects;
  using HyxQelContentsReader::Conclude;
  using HyxQelContentsReader::Correct;
  using HyxQelContentsReader::EndReading;
  using HyxQelContentsReader::Freeze;
  using HyxQelContentsReader::MoveToEnd;
  using HyxQelContentsReader::Open;
  using HyxQelContentsReader::OpenTable;
  using HyxQelContentsReader::ReadAttributes;
  using HyxQelContentsReader::ReadContainer;
  using HyxQelContentsReader::ReadForeignGeometry;
  using HyxQelContentsReader::ReadObjects;
  using HyxQelContentsReader::RestoreStates;
  using HyxQelContentsReader::TakeContainer;
  using HyxQelContentsReader::TakeRoots;
  using HyxQelContentsReader::TellOfEnd;
  using HyxQelContentsReader::Unserialize_BigScaleRattrap;
  void ShareLinks(const Reader& other) { HyxQelContentsReader::ShareLinks(other); }

private:
  Link Find(unsigned tag) override;
  void RemoveObjectFromUnstream(HyxQelObject&) override;

  HyxQelIncrementalLoad& _load;
  LocalData& _local;
};

void HyxQelIncrementalLoad::Reader::CreateObjects() {
  const bool isVerbose = HyxSettings::Get().HyxIncrementalStreamTrace;
  int count = 0;
  ForEachRecord([&](const Header& header, u64 position) {
    _local.AppendToLocalMapping(header.tag, position);
    if (isVerbose) HyxQelOutput::GetOut() << "ReadIncrementalTag " << header.tag << "\n";
    ++count;
  });
  if (isVerbose) HyxQelOutput::GetOut() << "\nReadIncrementalTagNumber " << count << "\n";
  _local.CreateToUnstreamList();
  ForEachRecord([&](const Header& header, u64 position) {
    if (_local.MustUnstreamObject(header.tag)) CreateObject(header, position);
  });
}

std::vector<HyxQelObject*> HyxQelIncrementalLoad::Reader::FindObjects() {
  std::vector<HyxQelObject*> objects;
  for (const HyxQelIncrementalTagAbsolutePosition& record : _local.GetChain()->records) {
    if (record._IncrementIndex != unsigned(_local.GetIndex())) continue;
    if (HyxQelObject* const object = HyxQelContentsReader::Find(record._Tag).object) objects.push_back(object);
  }
  return objects;
}

HyxQelIncrementalLoad::Reader::Link HyxQelIncrementalLoad::Reader::Find(unsigned tag) {
  Link link = HyxQelContentsReader::Find(tag);
  HyxQelIncrementalTagAbsolutePosition newest;
  if (!link.object) {
    if (_local.IsGone(tag)) link.reader = nullptr;
  } else if (_local.GetDependanceLocation(tag, newest)) {
    link.position = newest._StreamIndex;
    link.reader = _load._increments[newest._IncrementIndex - 1]->reader.get();
  }
  return link;
}

// The object must not be in use: others would go on with its empty data.
void HyxQelIncrementalLoad::Reader::RemoveObjectFromUnstream(HyxQelObject& object) {
  const unsigned tag = object.GetPersistentTag();
  if (HyxSettings::Get().HyxIncrementalStreamTrace) HyxQelOutput::GetOut() << "Remove of OLK object " << tag << "\n";
  auto* const interface = static_cast<HyxIQelObject*>(object.GetInterface());
  const bool hasLeft = _local.RemoveTagFromList(tag) && _container.RemovingObject(interface);
  if (!hasLeft) HyxQelStreamQelImpl::CorruptedContainerThrow();   // in use, or of another stream
}

HyxQelIncrementalLoad::Increment::Increment(HyxQelStream& stream, HyxQelContainer& container,
                                            std::shared_ptr<LocalData::Chain> chain, int index)
    : stream(stream), engine(stream.GetEngine()), container(container), noUtilities(engine._isGeomUtilActive, false),
      isIncremental(engine._isIncremental, true), noCleaning(engine._isCleanAuthorized, 0) {
  engine.CreateIncrementalLocalData();
  engine.GetIncrementalLocalData()->Link(std::move(chain), index);
  engine.ResetLoadMode();
}

// After an error the stream may be used again.
HyxQelIncrementalLoad::Increment::~Increment() {
  StopReading();
  record.reset();
  engine.ForgetFormerChecksum();
  engine.DeleteIncrementalLocalData();
}

void HyxQelIncrementalLoad::Increment::StopReading() {
  reader.reset();
  engine.Clear_AttributesManagement();
  engine.ResetExceptionalRattrap();
  engine.CleanTemporary(&container, 1, /*keepTables*/ 0);
}

void HyxQelIncrementalLoad::Increment::OpenRecord(u64 formerChecksum) {
  LocalData& local = *engine.GetIncrementalLocalData();
  const bool isOldest = local.GetIndex() == 1;
  if (!isOldest) engine.ReadIncrementalHeader(stream, formerChecksum);
  local.GetChain()->streams[local.GetIndex() - 1].start = engine.GetReadPosition();
  record.emplace(stream, container, Incremental);
  record->Open();
}

HyxQelIncrementalLoad::HyxQelIncrementalLoad(HyxListPtrHyxQelStream& oldestFirst, HyxQelContainer& container,
                                             HyxIQelUnknown* subscriber)
    : _container(container), _shared(*container.GetSharedData()), _subscriber(subscriber) {
  LinkAll(oldestFirst);
}

HyxQelIncrementalLoad::~HyxQelIncrementalLoad() {
  if (_hasSucceeded) return;
  for (const auto& increment : _increments)
    if (increment->contents) HyxIgnoringErrors([&] { Tell(*increment, Life::During); });
}

void HyxQelIncrementalLoad::Tell(const Increment& increment, short phase) const {
  if (_subscriber) Life::UnStreaming(_subscriber, _container.GetExplicitFactory(), &increment.stream, phase);
}

void HyxQelIncrementalLoad::LinkAll(HyxListPtrHyxQelStream& oldestFirst) {
  const auto chain = std::make_shared<LocalData::Chain>();
  for (HyxQelStream* const stream : oldestFirst) {
    const LocalData* const local = HyxRequired(stream).GetEngine().GetIncrementalLocalData();
    if (local && local->GetChain()) {
      HyxQelExplicitErrorLoad::SetLoadError("The same stream stands twice in the chain.");
      HyxQelStreamQelImpl::CorruptedContainerThrow();
    }
    chain->streams.push_back({stream, 0});
    const int index = static_cast<int>(chain->streams.size());
    _increments.push_back(std::make_unique<Increment>(*stream, _container, chain, index));
  }
  if (_increments.empty()) HyxQelnull();
}

// The readers must end while the objects are there that hold what they have read.
void HyxQelIncrementalLoad::Run() {
  try {
    Load();
  } catch (...) {
    for (const auto& increment : _increments) increment->StopReading();
    throw;
  }
}

void HyxQelIncrementalLoad::Load() {
  OpenAll();
  CreateObjects();
  ReadObjects();
  ReadAttributes();
  RestoreOrder();
  Conclude();
  CloseAll();
}

// Whoever puts a chain together needs to know which save doesn't fit, and why.
void HyxQelIncrementalLoad::OpenRecord(Increment& increment, u64 formerChecksum) {
  const bool isWhole = increment.engine.IsAtRecord();
  HyxError* const error = HyxQelExplicitErrorLoad::ErrorOf([&] { increment.OpenRecord(formerChecksum); });
  if (!error) return;
  const int index = increment.engine.GetIncrementalLocalData()->GetIndex();
  std::string reason = "is damaged, or doesn't follow the one before it. ";
  if (index == 1) reason = std::string("can't be read. ") + HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
  else if (isWhole) reason = "is whole, so a chain begins with it: load it without those before it.";
  else reason += error->GetNLSMessage().CastToCharPtr();
  HyxQelExplicitErrorLoad::SetLoadError(
      HyxUnicodeString::Format("Save %d of %zu %s", index, _increments.size(), reason.c_str()));
  error->Throw();
}

// The oldest comes first, because each checksum goes on from the one before. What the headers say of the factory is
// that of the newest in the end.
void HyxQelIncrementalLoad::OpenAll() {
  u64 checksum = 0;
  for (const auto& increment : _increments) {
    OpenRecord(*increment, checksum);
    checksum = increment->record->GetChecksum();
    Tell(*increment, Life::Before);
    HyxQelLoads::CheckFits(Incremental, _shared);   // whoever has heard of it may have used the factory
    increment->contents.emplace(increment->stream, *increment->record);
    increment->reader = std::make_unique<Reader>(*this, *increment);
    increment->reader->ShareLinks(*_increments.front()->reader);
    increment->reader->Open();
  }
}

void HyxQelIncrementalLoad::CreateObjects() {
  Reader& newest = *_increments.back()->reader;
  unsigned count = 0;
  for (const auto& increment : _increments) count += increment->contents->objectCount;
  newest.OpenTable(count);
  newest.TakeContainer();
  for (const auto& increment : std::views::reverse(_increments)) increment->reader->CreateObjects();
  for (const auto& increment : _increments) increment->reader->TakeRoots();
}

// An object may need the attributes of foreign geometry when it is read, and what it is defined on may stand in any
// stream.
void HyxQelIncrementalLoad::ReadObjects() {
  for (const auto& increment : _increments) increment->reader->ReadForeignGeometry();
  for (const auto& increment : _increments) increment->reader->BeginObjects();
  _increments.back()->reader->ReadContainer();
  for (const auto& increment : _increments) increment->reader->ReadObjects();
}

void HyxQelIncrementalLoad::ReadAttributes() {
  u64 size = 0;
  for (const auto& increment : _increments) {
    increment->reader->ReadAttributes();
    size += _shared._LastStreamSize;
  }
  _shared._LastStreamSize = size;
  for (const auto& increment : _increments) increment->reader->EndReading();
}

// So far, the objects of the newest stream come first. But the factory that was saved began with those of the oldest
// stream, in its order, which may be another than that of their tags: perhaps it was loaded itself. All others were
// created later, in the order of their tags. So were those at the end of the oldest stream, if an object that it lacks
// has a lower tag: that one was not in use yet.
void HyxQelIncrementalLoad::RestoreOrder() {
  if (_increments.size() == 1) return;
  Reader& oldest = *_increments.front()->reader;
  std::vector<HyxQelObject*> first = oldest.FindObjects();
  oldest.MoveToEnd(first);
  std::vector<HyxQelObject*> later;
  for (HyxQelObject* const object : _container.Objects()) {
    if (!first.empty() && object == first.front()) break;
    later.push_back(object);
  }
  if (later.empty()) return;

  const auto tagOf = &HyxQelObject::GetPersistentTag;
  const unsigned lowest = std::ranges::min(later, {}, tagOf)->GetPersistentTag();
  for (unsigned next = ~0u; !first.empty(); first.pop_back()) {
    const unsigned tag = first.back()->GetPersistentTag();
    if (tag < lowest || tag > next) break;
    later.push_back(first.back());
    next = tag;
  }
  std::ranges::sort(later, {}, tagOf);
  oldest.MoveToEnd(later);
}

void HyxQelIncrementalLoad::Conclude() {
  for (const auto& increment : _increments) {
    increment->reader->RestoreStates();
    increment->reader->Correct();
  }
  Reader& newest = *_increments.back()->reader;
  newest.Unserialize_BigScaleRattrap();
  for (const auto& increment : _increments)
    if (increment != _increments.back()) increment->reader->TellOfEnd();
  newest.Conclude();
  newest.Freeze();
}

// No single record holds the factory, so none is kept as the one that it comes from.
void HyxQelIncrementalLoad::CloseAll() {
  for (const auto& increment : _increments) {
    increment->reader.reset();
    increment->record->Close(HeaderIsGivenUp);
  }
  _hasSucceeded = true;
  HyxQelFactories::Refresh(&_container);
}

void HyxQelIncrementalLoad::TellOfSuccess() {
  for (const auto& increment : _increments) increment->record->Measure(StepHasEnded);
}

// Reads the older stream in place, by an engine of its own: the stream's may be in the midst of another object.
bool HyxQelStreamQelImpl::SpecificUnStreamForIncementalStream(HyxQelObject* object, LimitCompactInfo& info) {
  info = {};
  const LocalData* const local = GetIncrementalLocalData();
  HyxQelIncrementalTagAbsolutePosition older;
  if (!object || !local || !local->GetChain()) return false;
  if (!local->GetPreviousStreamIndexInfo(object->GetPersistentTag(), older)) return false;

  const LocalData::Chain::Stream& source = local->GetChain()->streams[older._IncrementIndex - 1];
  const HyxQelStreamQelImpl& sourceEngine = source.stream->GetEngine();
  u64 length;
  void* const bytes = const_cast<void*>(sourceEngine.GetBuffer(length));
  HyxQelStream stream(bytes, length);
  HyxQelStreamQelImpl& engine = stream.GetEngine();
  u64 end;
  unsigned short level;
  engine.SetReadPosition(source.start);
  engine.OpenFactoryForRead(GetAssociatedContainer(), end, level);
  engine.SetStrControl(sourceEngine.GetStrControl());
  engine._isIncremental = true;
  engine._isIncrementalCheck = _isIncrementalCheck;
  engine._isCleanAuthorized = 0;
  engine._incrementalLocalData = sourceEngine._incrementalLocalData;

  engine.PrepareToObjectUnstreaming();
  std::vector<unsigned> tags;
  const auto place = HyxQelContentsReader::ReadTags(engine, *object, older._StreamIndex, tags);
  HyxListPtrHyxIQelObject linked;
  for (const unsigned tag : tags)
    if (HyxIQelObject* const found = engine.ExtFindObjectFromTag(tag)) linked.Append(found);
  engine.ResetToObjectStart(place.start, place.length);
  engine.SetReadPosition(place.values);
  object->SpecificUnstreamLimitsForIncrementalStream(&engine, linked, info);
  return true;
}
