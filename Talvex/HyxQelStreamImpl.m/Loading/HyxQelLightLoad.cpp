// The light load reads the objects that the save has marked, with all that they depend on. The load of the rest
// completes the factory.
#include "HyxDebuggerHooks.h"
#include "HyxGeoClean.h"
#include "HyxGeometricType.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsReader.h"
#include "HyxQelErrorLog.h"
#include "HyxQelEvents.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelLoadAttempt.h"
#include "HyxQelLoads.h"
#include "HyxQelOutput.h"
#include "HyxQelRestToLoad.h"
#include "HyxRootSharedDataQel.h"
#include <algorithm>

namespace {

typedef unsigned long long u64;
using SharedData = HyxRootSharedDataQel;

class LoadInParts : protected HyxQelContentsReader {
public:
  LoadInParts(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber,
              HyxQelLoadAttempt& attempt)
      : HyxQelContentsReader(contents, shared, subscriber), _attempt(attempt) {}

protected:
  // Puts the objects into the order of their tags here, which is that of the record and so of the whole model.
  // Listeners may save the model as soon as they hear of it.
  void Arrange(const std::vector<unsigned>& tags);

private:
  HyxQelLoadAttempt& _attempt;
};

void LoadInParts::Arrange(const std::vector<unsigned>& tags) {
  std::vector<HyxQelObject*> objects;
  objects.reserve(tags.size());
  for (const unsigned tag : tags)
    if (HyxQelObject* const object = Find(tag).object) objects.push_back(object);
  _attempt.Arrange(objects);
}

class LightLoad : LoadInParts {
public:
  using LoadInParts::LoadInParts;
  void Run();

private:
  struct Record {
    unsigned tag;
    u64 position;   // 0 once its object is made
  };
  struct Created {
    HyxQelObject* object;
    unsigned tag;
    u64 position;
  };

  void FindRecords();
  bool HasRecord(unsigned tag) const { return std::ranges::binary_search(_records, tag, {}, &Record::tag); }
  void CreateLight();
  void Create(unsigned tag);
  void Remember();

  std::vector<Record> _records;   // of all objects, by tag
  std::vector<Created> _created;
};

void LightAbnormalMap(u64 tag) {
  HyxQelOutput::GetOut() << "\n      HyxQelStreamQelImpl::LightAbnormalMap(...) : * * * WARNING * * * : could not "
                            "locate the stream index of Light object "
                         << tag << ".\n"
                         << std::string(47, ' ') << "This object is probably missing in the geometric container.\n\n";
}

void LightAbnormalIndex(u64 tag) {
  HyxQelOutput::GetOut() << "\n      HyxQelStreamQelImpl::LightAbnormalIndex(...) : * * * WARNING * * * : Light object "
                         << tag << " will NOT be created.\n\n";
}

void TellNotRead(u64 tag) {
  HyxQelOutput::GetOut() << "\n      HyxQelContainer::UnStreamContents(...) : * * * WARNING * * * : Light object "
                         << tag << " will NOT be unstreamed.\n\n";
}

void LightLoad::Run() {
  _engine.SetPartialLoad();
  _shared._RestToLoad = std::make_unique<HyxQelRestToLoad>();
  if (_engine.GetStrControl().flags & HyxQelStreamControl::ClearedForSomeObjects)
    _shared._RestToLoad->limitData.emplace();
  _shared._Status |= SharedData::PartlyLoaded;   // objects and attributes may ask while they are read

  OpenTable(static_cast<unsigned>(_contents.lightTags.size()));
  Open();
  FindRecords();
  std::vector<unsigned> missing;
  std::ranges::copy_if(_contents.lightTags, std::back_inserter(missing), [&](unsigned tag) { return !HasRecord(tag); });
  std::ranges::for_each(missing, LightAbnormalMap);
  TakeContainer();
  CreateLight();
  std::ranges::for_each(missing, LightAbnormalIndex);
  ReadForeignGeometry();
  ReadContainer();
  std::ranges::for_each(missing, TellNotRead);
  ReadObjects();
  ReadAttributes();
  Remember();
  EndReading();
  RestoreStates();
  Correct();
  HyxQelRestToLoad& rest = *_shared._RestToLoad;
  Arrange(rest.loaded);
  std::ranges::sort(rest.loaded);

  _shared.DefineIsDoing(HyxQelFactoryLightDesignMode);
  _shared._Status |= SharedData::LightDesignModeInSession;
  Conclude();
  Freeze();
}

void LightLoad::FindRecords() {
  ForEachRecord([this](const Header& header, u64 position) {
    _records.push_back({header.tag, position});
    NoteUtilityBits(header);
  });
  _engine.AllocateGeomUtilBuffer();
  if (!std::ranges::is_sorted(_records, {}, &Record::tag)) std::ranges::sort(_records, {}, &Record::tag);
  if (std::ranges::adjacent_find(_records, {}, &Record::tag) != _records.end())
    HyxQelStreamQelImpl::CorruptedContainerThrow();   // two objects have one tag
  // What a listener makes meanwhile must not get the tag of an object that is to come later.
  if (!_records.empty()) _shared._MaxTag = std::max(_shared._MaxTag, _records.back().tag);
}

// Creates the light objects and the datums, with all that they are defined on. The data of foreign geometry belongs to
// its definition.
void LightLoad::CreateLight() {
  for (const unsigned tag : _contents.lightTags) Create(tag);
  for (const unsigned tag : ReadLinksOfContainer()) Create(tag);
  const HyxQelAttributeReader::ForeignLinks foreignLinks = ReadForeignLinks();
  std::vector<unsigned> tags;
  BeginObjects();
  for (size_t i = 0; i < _created.size(); ++i) {
    const Created made = _created[i];
    ReadTags(_engine, *made.object, made.position, tags);
    for (const unsigned tag : tags) Create(tag);
    const auto [first, last] = foreignLinks.equal_range(made.tag);
    for (auto link = first; link != last; ++link) Create(link->second);
  }
  EndObjects();
}

void LightLoad::Create(unsigned tag) {
  const auto record = std::ranges::lower_bound(_records, tag, {}, &Record::tag);
  if (record == _records.end() || record->tag != tag || record->position == 0) return;
  const u64 position = std::exchange(record->position, 0);
  u64 end;
  _created.push_back({CreateObject(ReadHeaderAt(position, end), position), tag, position});
}

void LightLoad::Remember() {
  HyxQelRestToLoad& rest = *_shared._RestToLoad;
  rest.record = _contents.GetIdentity();
  for (const Record& record : _records) rest.objects.push_back(record.tag);
  std::ranges::sort(_created, {}, &Created::position);
  for (const Created& made : _created) rest.loaded.push_back(made.tag);
  LeaveTables(rest);
}

// Loads the rest as if the user had removed nothing meanwhile, and then removes the same objects again. So they stay as
// far as others need them.
class RestLoad : LoadInParts {
public:
  using LoadInParts::LoadInParts;
  void Run();

private:
  void Complete();
  void CreateMissing();
  void RemoveAgain();
  void TakeAttributesBack();

  std::vector<unsigned> _recordTags;   // of all objects, in the order of the record
  std::vector<unsigned> _removed;      // the tags of those that the user has removed
};

void RestLoad::Run() {
  try {
    Complete();
  } catch (...) {
    _engine.Clear_AttributesManagement();   // whose reader looks at the attributes once more
    TakeAttributesBack();
    throw;
  }
}

void RestLoad::Complete() {
  HyxQelRestToLoad& rest = HyxRequired(_shared._RestToLoad.get());
  if (rest.record != _contents.GetIdentity()) {
    HyxQelExplicitErrorLoad::SetLoadError("The light objects of the factory come from another record.");
    HyxQelStreamQelImpl::CorruptedContainerThrow();
  }
  _engine.SetComplementaryLoad();
  Restart();
  OpenTable(_contents.objectCount + _shared._ObjectCount);
  EnterObjects();
  TakeTables(rest);
  Open();
  CreateMissing();
  _engine.ResumeGeomUtilBuffer(&_container);
  _shared._Status &= ~SharedData::PartlyLoaded;   // objects and attributes may ask while they are read
  ReadForeignGeometry();
  ReadObjects();
  ReadAttributes();
  FindRoots();
  RemoveAgain();
  EndReading();
  RestoreStates();
  Correct();

  HyxGeoFactory* const factory = _container.GetExplicitFactory();
  Unserialize_UnExtrapolate();
  HyxGeoClean::RunAt(HyxQelEvent_Open, factory);
  _shared._Status |= SharedData::LightDesignModeInSession;
  Arrange(_recordTags);
  Conclude();
  FreezeMade();
  _shared.SetInitialSelection(_contents.roots.release());   // and not what the user has saved meanwhile
  HyxQelExtensionsForPart::FullLoadingJustOccured(factory);
  hyxvdnqel();
}

void RestLoad::CreateMissing() {
  const HyxQelRestToLoad& rest = *_shared._RestToLoad;
  _recordTags.reserve(rest.objects.size());
  ForEachRecord([&](Header header, u64 position) {
    _recordTags.push_back(header.tag);
    NoteUtilityBits(header);
    if (Find(header.tag).object) return;   // the light load has made it, or an attempt that failed
    if (std::ranges::binary_search(rest.loaded, header.tag)) {
      _removed.push_back(header.tag);
      header.flags &= ~Header::Explicit;
    }
    CreateObject(header, position);
  });
  _engine.AllocateGeomUtilBuffer();
  std::vector<unsigned> sorted = _recordTags;
  if (!std::ranges::is_sorted(sorted)) std::ranges::sort(sorted);
  if (sorted != rest.objects) HyxQelStreamQelImpl::CorruptedContainerThrow();   // other tags than at the light load
}

void RestLoad::RemoveAgain() {
  for (const unsigned tag : _removed)
    if (HyxQelObject* const object = Find(tag).object)
      _container.RemovingObject(static_cast<HyxIQelObject*>(object->GetInterface()));
}

void RestLoad::TakeAttributesBack() {
  if (!_shared._RestToLoad) return;
  for (const auto& [object, attribute] : std::exchange(_shared._RestToLoad->newAttributes, {}))
    HyxIgnoringErrors([&] { object->ReleaseAttribute(attribute); });
}

}

void HyxQelLoads::LoadLight(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber,
                            HyxQelLoadAttempt& attempt) {
  LightLoad(contents, shared, subscriber, attempt).Run();
}

void HyxQelLoads::LoadRest(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber,
                           HyxQelLoadAttempt& attempt) {
  RestLoad(contents, shared, subscriber, attempt).Run();
}

// What objects leave for the load of the rest

void HyxQelStreamQelImpl::SaveLimitData_Partial(HyxIQelObject* object, double* doubles, int* integers) {
  const SharedData& shared = HyxRequired(HyxRequired(HyxQelObject::GetImpl(object)).GetSharedData());
  auto& limitData = HyxRequired(shared._RestToLoad.get()).limitData;
  if (!limitData) HyxQelnull();
  const bool isCurve = object->IsATypeOf(HyxCurveType);
  if (!isCurve && !object->IsATypeOf(HyxSurfaceType)) return;
  HyxQelLimitDataRecord::Limits& limits = limitData->limits[object->GetPersistentTag()];
  std::copy_n(doubles, isCurve ? 2 : 4, limits.doubles);
  if (isCurve) std::copy_n(integers, 2, limits.integers);
}

void HyxQelStreamQelImpl::GetLimitData_Complementary(HyxIQelObject* object, double* doubles, int* integers,
                                                     unsigned char& found) {
  found = 0;
  const SharedData& shared = HyxRequired(HyxRequired(HyxQelObject::GetImpl(object)).GetSharedData());
  if (!shared._RestToLoad || !shared._RestToLoad->limitData) return;
  const auto& all = shared._RestToLoad->limitData->limits;
  const auto limits = all.find(object->GetPersistentTag());
  if (limits == all.end()) return;
  const bool isCurve = object->IsATypeOf(HyxCurveType);
  std::copy_n(limits->second.doubles, isCurve ? 2 : 4, doubles);
  if (isCurve) std::copy_n(limits->second.integers, 2, integers);
  found = 1;
}
