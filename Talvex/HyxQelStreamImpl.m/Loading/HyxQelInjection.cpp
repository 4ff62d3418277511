// An injection adds the objects of a record to a factory that is in use.
#include "HyxQelContainer.h"
#include "HyxQelContentsReader.h"
#include "HyxQelLoads.h"
#include "HyxQelRestToLoad.h"
#include "HyxRootSharedDataQel.h"
#include <algorithm>

namespace {

// The objects get tags of their own, and a map leads to them from those in the record. Only in a strict stream they
// keep their tags: it comes from a factory that has other objects in common with this one.
class InjectionLoad : HyxQelContentsReader {
public:
  InjectionLoad(HyxQelContents&, HyxRootSharedDataQel&, HyxIQelUnknown* subscriber);
  void Run();

private:
  void OpenMap();
  void CheckTags();
  bool IsOwnDatum(const Header&) const;
  void CreateOthers();
  void TakeMissingDatums();

  const bool _isStrict;
  std::vector<unsigned> _datums;   // their tags in the record, which may have none
};

InjectionLoad::InjectionLoad(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber)
    : HyxQelContentsReader(contents, shared, subscriber),
      _isStrict(_engine.GetPartialStream() && !_engine.GetPartialStream()->reached) {}

void InjectionLoad::Run() {
  OpenTable(_contents.objectCount);
  Open();
  CheckSizes();
  _datums = ReadLinksOfContainer();
  if (_datums.size() != _shared._Datums.size()) _datums.clear();
  OpenMap();
  if (_isStrict) CheckTags();
  CreateOthers();
  ReadForeignGeometry();
  TakeMissingDatums();
  ReadObjects();
  ReadAttributes();
  EndReading();
  Correct();
  _shared.DefineIsDoing(HyxQelFactoryGeometryInjected);
  TellOfEnd();
  FreezeMade();   // only now, so that a listener can change them
}

// All models have the same datums, so those of the factory stand for those of the record.
void InjectionLoad::OpenMap() {
  HyxQelInjectionTagMap* map = _shared._LoadTagMap;
  if (!map) map = new HyxQelInjectionTagMap(&_container, static_cast<int>(_contents.objectCount));
  _engine.SetDedicatedToUnstreamByInjection(map);
  for (size_t id = 0; id < _datums.size(); ++id)
    if (_shared._Datums[id]) map->Set(_datums[id], _shared._Datums[id]->IsQelKb());
}

// Refuses tags that the factory uses already, or that objects have which a light load has left out.
void InjectionLoad::CheckTags() {
  const HyxQelRestToLoad* const rest = _shared._RestToLoad.get();
  ForEachRecord([&](const Header& header, u64) {
    if (IsOwnDatum(header)) return;
    if ((rest && std::ranges::binary_search(rest->objects, header.tag)) ||
        _container.FindObjectFromTag(header.tag, HyxQelObject::AnyType))
      HyxQelStreamQelImpl::CorruptedContainerThrow();   // the tag is taken
  });
}

bool InjectionLoad::IsOwnDatum(const Header& header) const {
  const size_t id = std::ranges::find(_datums, header.tag) - _datums.begin();
  return id < _datums.size() && _shared._Datums[id] && _shared._Datums[id]->IsQelKb()->GetType() == header.type;
}

void InjectionLoad::CreateOthers() {
  ForEachRecord([&](const Header& header, u64 position) {
    if (!IsOwnDatum(header)) CreateObject(header, position, /*isNewTag*/ !_isStrict);
  });
}

void InjectionLoad::TakeMissingDatums() {
  if (_datums.empty() || std::ranges::count(_shared._Datums, nullptr) == 0) return;
  HyxListPtrHyxIQelObject datums;
  for (size_t id = 0; id < _datums.size(); ++id) {
    HyxIQelObject* datum = _shared._Datums[id];
    if (!datum) datum = _engine.ExtFindObjectFromTag(_datums[id]);
    datums.Append(datum);
  }
  _shared.TakeDatums(datums);
}

}

void HyxQelLoads::Inject(HyxQelContents& contents, HyxRootSharedDataQel& shared, HyxIQelUnknown* subscriber) {
  InjectionLoad(contents, shared, subscriber).Run();
}
