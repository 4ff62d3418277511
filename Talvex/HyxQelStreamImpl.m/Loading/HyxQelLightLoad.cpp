// The light load reads the objects that the save has marked, with all that they depend on. The load of the rest
// completes the factory.
#include "HyxDebuggerHooks.h"
#include "HyxGeoClean.h"
#include "HyxGeometricType.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsReader.h"
#include "HyxQelEvents.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelLoads.h"
#include "HyxQelOutput.h"
#include "HyxQelRestToLoad.h"
#include "HyxRootSharedDataQel.h"
#include <algorithm>

namespace {

typedef unsigned long long u64;
using SharedData = HyxRootSharedDataQel;

// Makes an object only when another one is defined on it.
class LoadOnDemand : protected HyxQelContentsReader {
protected:
  using HyxQelContentsReader::HyxQelContentsReader;

  // To be called with the records of such objects, and then SortRecords.
  void MakeOnDemand(unsigned tag, u64 position) { _records.push_back({tag, position}); }
  void SortRecords();
  bool HasRecord(unsigned tag) const { return std::ranges::binary_search(_records, tag, {}, &Record::tag); }
  Link Find(unsigned tag) override;

  // What the head of an object on demand says of it may be changed here.
  virtual void Adapt(Header&) {}

private:
  struct Record {
    unsigned tag;
    u64 position;   // 0 once the object is made
  };
  std::vector<Record> _records;
};

void LoadOnDemand::SortRecords() {
  if (!std::ranges::is_sorted(_records, {}, &Record::tag)) std::ranges::sort(_records, {}, &Record::tag);
  if (std::ranges::adjacent_find(_records, {}, &Record::tag) != _records.end())
    HyxQelStreamQelImpl::CorruptedContainerThrow();
}

LoadOnDemand::Link LoadOnDemand::Find(unsigned tag) {
  const Link known = HyxQelContentsReader::Find(tag);
  if (known.object || tag == 0) return known;
  const auto record = std::ranges::lower_bound(_records, tag, {}, &Record::tag);
  if (record == _records.end() || record->tag != tag || record->position == 0) return known;
  const u64 position = std::exchange(record->position, 0);
  u64 end;
  Header header = ReadHeaderAt(position, end);
  Adapt(header);
  return {CreateObject(header, position), position, this};
}

class LightLoad : LoadOnDemand {
public:
  using LoadOnDemand::LoadOnDemand;
  void Run();

private:
  void Remember();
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
  ForEachRecord([&](const Header& header, u64 position) {
    MakeOnDemand(header.tag, position);
    NoteUtilityBits(header);
  });
  SortRecords();
  _engine.AllocateGeomUtilBuffer();

  std::vector<unsigned> missing;
  std::ranges::copy_if(_contents.lightTags, std::back_inserter(missing), [&](unsigned tag) { return !HasRecord(tag); });
  std::ranges::for_each(missing, LightAbnormalMap);
  TakeContainer();
  for (const unsigned tag : _contents.lightTags) Find(tag);
  std::ranges::for_each(missing, LightAbnormalIndex);
  ReadContainer();   // makes the datums too
  std::ranges::for_each(missing, TellNotRead);
  ReadObjects();
  ReadForeignGeometry();
  ReadAttributes();
  Remember();
  CleanTemporary();
  RestoreStates();
  Correct();

  _shared.DefineIsDoing(HyxQelFactoryLightDesignMode);
  _shared._Status |= SharedData::LightDesignModeInSession;
  Conclude();
  Freeze();
}

void LightLoad::Remember() {
  HyxQelRestToLoad& rest = *_shared._RestToLoad;
  rest.record = _contents.GetIdentity();
  ForEachMade([&](HyxQelObject*, const Header& header, u64) { rest.objects.push_back(header.tag); });
  std::ranges::sort(rest.objects);
  LeaveTables(rest);
}

class RestLoad : LoadOnDemand {
public:
  using LoadOnDemand::LoadOnDemand;
  void Run();

private:
  void Complete();
  void CreateRest();
  void TakeAttributesBack();
  // The user has removed the object, and gets it back only as a support of others.
  void Adapt(Header& header) override { header.flags &= ~Header::Explicit; }
};

void RestLoad::Run() {
  try {
    Complete();
  } catch (...) {
    TakeAttributesBack();
    throw;
  }
}

void RestLoad::Complete() {
  HyxQelRestToLoad& rest = HyxRequired(_shared._RestToLoad.get());
  if (rest.record != _contents.GetIdentity()) HyxQelStreamQelImpl::CorruptedContainerThrow();
  _engine.SetComplementaryLoad();
  Restart();
  OpenTable(_contents.objectCount + _shared._ObjectCount);
  EnterObjects();
  TakeTables(rest);
  Open();
  CreateRest();
  _engine.ResumeGeomUtilBuffer(&_container);
  ReadObjects();
  _shared._Status &= ~SharedData::PartlyLoaded;   // attributes may ask while they are read
  ReadForeignGeometry();
  ReadAttributes();
  CleanTemporary();
  RestoreStates();
  Correct();

  HyxGeoFactory* const factory = _container.GetExplicitFactory();
  Unserialize_UnExtrapolate();
  HyxGeoClean::RunAt(HyxQelEvent_Open, factory);
  _shared._Status |= SharedData::LightDesignModeInSession;
  Conclude();
  FreezeMade();
  TakeRoots();   // there may be as many as objects
  HyxQelExtensionsForPart::FullLoadingJustOccured(factory);
  hyxvdnqel();
}

void RestLoad::TakeAttributesBack() {
  if (!_shared._RestToLoad) return;
  for (const auto& [object, attribute] : std::exchange(_shared._RestToLoad->newAttributes, {}))
    HyxIgnoringErrors([&] { object->ReleaseAttribute(attribute); });
}

void RestLoad::CreateRest() {
  const std::vector<unsigned>& loaded = _shared._RestToLoad->objects;
  size_t loadedCount = 0;
  ForEachRecord([&](const Header& header, u64 position) {
    NoteUtilityBits(header);
    if (!std::ranges::binary_search(loaded, header.tag)) {
      CreateObject(header, position);
      return;
    }
    ++loadedCount;
    if (!HyxQelContentsReader::Find(header.tag).object) MakeOnDemand(header.tag, position);
  });
  if (loadedCount != loaded.size()) HyxQelStreamQelImpl::CorruptedContainerThrow();
  SortRecords();
  _engine.AllocateGeomUtilBuffer();
}

}

void HyxQelLoads::LoadLight(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber) {
  LightLoad(contents, shared, subscriber).Run();
}

void HyxQelLoads::LoadRest(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber) {
  RestLoad(contents, shared, subscriber).Run();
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
