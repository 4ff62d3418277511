#include "HyxQelLoadAttempt.h"
#include "HyxGuards.h"
#include "HyxQelContainer.h"
#include "HyxQelRestToLoad.h"
#include <algorithm>

HyxQelLoadAttempt::HyxQelLoadAttempt(HyxQelContainer& container)
    : _container(container), _shared(*container.GetSharedData()), _lastObject(container._chain.Last()),
      _loadState(container.IsUnstreamed()), _origin(_shared), _sizes(_shared), _uuid(_shared._Uuid),
      _datums(_shared._Datums), _initURL(_shared._InitURL), _hasSelection(_shared._InitialSelection),
      _streamSize(_shared._LastStreamSize), _status(_shared._Status), _maxTag(_shared._MaxTag),
      _loadedMaxTag(_shared._LoadedMaxTag), _persistentCount(_shared._PersistentCount) {}

HyxQelLoadAttempt::~HyxQelLoadAttempt() {
  if (!_hasSucceeded) Undo();
}

void HyxQelLoadAttempt::Arrange(const std::vector<HyxQelObject*>& objects) {
  auto& chain = _container._chain;
  for (HyxQelObject* object : objects) chain.MoveToEnd(object);
  while (!objects.empty() && chain.First() != objects.front()) chain.MoveToEnd(chain.First());
}

std::vector<HyxKept<HyxQelObject>> HyxQelLoadAttempt::GetObjects() const {
  std::vector<HyxKept<HyxQelObject>> objects;
  const auto& chain = _container._chain;
  for (HyxQelObject* object = _lastObject ? chain.After(_lastObject) : chain.First(); object;
       object = chain.After(object))
    objects.push_back(HyxKeep(object));
  return objects;
}

void HyxQelLoadAttempt::MixOrigins() {
  const HyxQelStreamOrigin ofRecord = _shared;
  static_cast<HyxQelStreamOrigin&>(_shared) = _origin;
  _shared.TakeOriginOf(ofRecord);
}

void HyxQelLoadAttempt::Undo() {
  _container.SetLoadState(_loadState);
  _container.AbandonObjects(_lastObject);
  RestoreDatums();
  static_cast<HyxQelStreamOrigin&>(_shared) = _origin;
  static_cast<HyxQelModelSizes&>(_shared) = _sizes;
  _shared._Uuid = _uuid;
  if (!(_status & HyxRootSharedDataQel::PartlyLoaded)) _shared._RestToLoad.reset();
  if (_shared._RestToLoad) _shared._RestToLoad->inOrder.clear();
  if (!_hasSelection) _shared.SetInitialSelection(nullptr);
  _shared._InitURL = _initURL;
  _shared._LastStreamSize = _streamSize;
  _shared._Status = _status;
  _shared._MaxTag = _maxTag;
  _shared._LoadedMaxTag = _loadedMaxTag;
  _shared._PersistentCount = _persistentCount;
}

// The datums that a load has set were objects of its own.
void HyxQelLoadAttempt::RestoreDatums() {
  HyxIgnoringErrors([&] {
    const bool hadDatums = std::ranges::any_of(_datums, [](const HyxGeometry* datum) { return datum != nullptr; });
    if (!hadDatums) return _shared.RemoveDatum();
    for (size_t id = 0; id < _datums.size(); ++id)
      if (_shared._Datums[id] != _datums[id]) _shared.SetDatum(HyxGeoFactory::HyxDatumId(id), _datums[id]);
  });
}
