#include "HyxQelLoadAttempt.h"
#include "HyxGuards.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelRestToLoad.h"
#include "HyxQelStreamAttribute.h"
#include <algorithm>
#include <unordered_set>

HyxQelLoadAttempt::HyxQelLoadAttempt(HyxQelContainer& container)
    : _container(container), _shared(*container.GetSharedData()), _start(container, container._chain.Last()),
      _loadState(container.IsUnstreamed()), _origin(_shared), _sizes(_shared), _uuid(_shared._Uuid),
      _datums(_shared._Datums), _initURL(_shared._InitURL), _hasSelection(_shared._InitialSelection),
      _hasRestToLoad(_shared._RestToLoad), _streamSize(_shared._LastStreamSize), _status(_shared._Status),
      _maxTag(_shared._MaxTag), _loadedMaxTag(_shared._LoadedMaxTag) {}

HyxQelLoadAttempt::~HyxQelLoadAttempt() { GiveUp(); }

void HyxQelLoadAttempt::GiveUp() {
  if (!std::exchange(_isOver, true)) Undo();
}

void HyxQelLoadAttempt::Arrange(const std::vector<HyxQelObject*>& objects) {
  NoteOrder();
  PutInFront(objects);
}

void HyxQelLoadAttempt::NoteOrder() {
  const HyxQelObject* const firstNew = HyxQelContainer::Walk(_start).Next();
  for (HyxQelObject* object : _container.Objects()) {
    if (object == firstNew) break;
    _formerOrder.push_back(HyxKeep(object));
  }
}

std::vector<HyxKept<HyxQelObject>> HyxQelLoadAttempt::GetObjects() const {
  std::vector<HyxKept<HyxQelObject>> objects;
  for (HyxQelContainer::Walk walk(_start); HyxQelObject* const object = walk.Next();)
    objects.push_back(HyxKeep(object));
  return objects;
}

void HyxQelLoadAttempt::MixOrigins() {
  const HyxQelStreamOrigin ofRecord = _shared;
  static_cast<HyxQelStreamOrigin&>(_shared) = _origin;
  _shared.TakeOriginOf(ofRecord);
}

void HyxQelLoadAttempt::PutInFront(const std::vector<HyxQelObject*>& objects) {
  auto& chain = _container._chain;
  for (HyxQelObject* object : objects) chain.MoveToEnd(object);
  while (!objects.empty() && chain.First() != objects.front()) chain.MoveToEnd(chain.First());
}

// A listener may have changed older objects, and what they refer to now must not go.
std::vector<HyxQelObject*> HyxQelLoadAttempt::FindStaying() const {
  std::vector<HyxQelObject*> staying;
  for (const HyxKept<HyxQelObject>& object : _formerOrder)
    if (!object->IsRemoved()) staying.push_back(object.get());
  const size_t olderCount = staying.size();
  std::unordered_set<const HyxQelObject*> found(staying.begin(), staying.end());

  HyxListPtrHyxIQelObject links;
  const auto takeLinks = [&] {
    for (const HyxIQelObject* link : links) {
      HyxQelObject* const linked = HyxQelObject::GetImpl(link);
      if (linked && linked->GetContainerImpl() == &_container && !linked->IsRemoved() && found.insert(linked).second)
        staying.push_back(linked);
    }
  };
  for (size_t i = 0; i < staying.size(); ++i) {
    staying[i]->GetLinks(links, HyxQelDirectLinks);
    takeLinks();
    HyxListPtrHyxQelAttribute attributes;
    staying[i]->GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
    for (const HyxQelAttribute* attribute : attributes) {
      static_cast<const HyxQelStreamAttribute*>(attribute)->GetLinks(links);
      takeLinks();
    }
  }
  std::ranges::sort(staying.begin() + olderCount, staying.end(), {}, &HyxQelObject::GetPersistentTag);
  return staying;
}

void HyxQelLoadAttempt::Undo() {
  typedef HyxQelContainer::Walk Walk;
  if (_formerOrder.empty()) NoteOrder();
  const std::vector<HyxQelObject*> staying = FindStaying();
  PutInFront(staying);
  const Walk start(_container, staying.empty() ? nullptr : staying.back());

  // What a listener has saved in a chain keeps its tag there, though the object goes.
  bool areTagsInUse =
      std::ranges::any_of(staying, [&](const HyxQelObject* object) { return object->GetPersistentTag() > _maxTag; });
  for (Walk walk(start); const HyxQelObject* const object = walk.Next();)
    areTagsInUse |= object->WasIncrementallySaved() != 0;
  _container.SetLoadState(_loadState);
  _container.AbandonObjects(start);
  RestoreDatums();
  static_cast<HyxQelStreamOrigin&>(_shared) = _origin;
  static_cast<HyxQelModelSizes&>(_shared) = _sizes;
  _shared._Uuid = _uuid;
  if (!_hasRestToLoad) _shared._RestToLoad.reset();
  if (!_hasSelection) _shared.SetInitialSelection(nullptr);
  _shared._InitURL = _initURL;
  _shared._LastStreamSize = _streamSize;
  _shared._Status = _status;
  if (!areTagsInUse) _shared._MaxTag = _maxTag;
  _shared._LoadedMaxTag = _loadedMaxTag;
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
