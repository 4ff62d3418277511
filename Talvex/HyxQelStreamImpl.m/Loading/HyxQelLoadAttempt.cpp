#include "HyxQelLoadAttempt.h"
#include "HyxForEachStreamAttribute.h"
#include "HyxGuards.h"
#include "HyxMemoryReserve.h"
#include "HyxQelRestToLoad.h"

HyxQelLoadAttempt::HyxQelLoadAttempt(HyxQelContainer& container)
    : _container(container), _shared(*container.GetSharedData()), _start(container, container._chain.Last()),
      _loadState(container.IsUnstreamed()), _origin(_shared), _sizes(_shared), _uuid(_shared._Uuid),
      _datums(_shared._Datums), _initURL(_shared._InitURL), _hasSelection(_shared._InitialSelection),
      _hasRestToLoad(_shared._RestToLoad), _streamSize(_shared._LastStreamSize), _status(_shared._Status),
      _maxTag(_shared._MaxTag), _loadedMaxTag(_shared._LoadedMaxTag) {
  container.GetListAttribute(_formerAttributes, nullptr);
  HyxMemoryReserve::Fill();
}

void HyxQelLoadAttempt::Arrange(const std::vector<HyxQelObject*>& objects) {
  std::vector<HyxKept<HyxQelObject>> order;
  const HyxQelObject* const firstNew = HyxQelContainer::Walk(_start).Next();
  for (HyxQelObject* object : _container.Objects()) {
    if (object == firstNew) break;
    order.push_back(HyxKeep(object));
  }
  _formerOrder = std::move(order);   // it is whole before anything moves
  PutInFront(objects);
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

// Passes over those that have left the container. Answers the last one, or null if there is none.
template <class Objects> HyxQelObject* HyxQelLoadAttempt::PutInFront(const Objects& objects) {
  auto& chain = _container._chain;
  HyxQelObject *first = nullptr, *last = nullptr;
  for (const auto& each : objects) {
    HyxQelObject* const object = &*each;
    if (!object->Next()) continue;
    chain.MoveToEnd(object);
    if (!first) first = object;
    last = object;
  }
  while (first && chain.First() != first) chain.MoveToEnd(chain.First());
  return last;
}

// Nothing here may raise: this also runs in the destructor, while another error is on its way.
void HyxQelLoadAttempt::GiveUp() {
  if (std::exchange(_isOver, true)) return;
  HyxQelObject* const lastFormer = RestoreOrder();
  _container.SetLoadState(_loadState);
  {
    // What the factory lets go of here goes with the other new objects, or stays.
    const HyxScopedValue othersStay(_container._isAbandoning, true);
    ReleaseAttributes();
    RestoreDatums();
  }
  RemoveObjects(lastFormer);

  static_cast<HyxQelStreamOrigin&>(_shared) = _origin;
  static_cast<HyxQelModelSizes&>(_shared) = _sizes;
  _shared._Uuid = _uuid;
  if (!_hasRestToLoad) _shared._RestToLoad.reset();
  if (!_hasSelection) _shared.SetInitialSelection(nullptr);
  _shared._InitURL = std::move(_initURL);
  _shared._LastStreamSize = _streamSize;
  _shared._Status = _status;
  _shared._LoadedMaxTag = _loadedMaxTag;
}

// Answers the last object that was there before, or null if there is none.
HyxQelObject* HyxQelLoadAttempt::RestoreOrder() {
  if (!_formerOrder.empty()) return PutInFront(_formerOrder);
  HyxQelObject* const firstNew = HyxQelContainer::Walk(_start).Next();
  return firstNew ? _container._chain.Before(firstNew) : _container._chain.Last();
}

// Takes those off the factory that have come since.
void HyxQelLoadAttempt::ReleaseAttributes() {
  const auto findNew = [&]() -> HyxQelAttribute* {
    const HyxListPtrHyxQelAttribute* const attributes = _container.RetrieveFirstAttribute(/*create*/ 0);
    for (int pos = attributes ? attributes->Size() : 0; pos > 0; --pos)
      if (!_formerAttributes.Locate((*attributes)[pos])) return (*attributes)[pos];
    return nullptr;
  };
  while (HyxQelAttribute* const attribute = findNew())
    HyxIgnoringErrors([&] { _container.ReleaseAttribute(attribute); });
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

// Removes the objects behind that one, but for those that somebody needs.
void HyxQelLoadAttempt::RemoveObjects(HyxQelObject* lastFormer) {
  // What is marked when an error ends this goes too: a half-read object does more harm than one that is missing.
  HyxIgnoringErrors([&] { HyxMemoryReserve::Finish([&] { MarkUnneeded(lastFormer); }); });

  auto& chain = _container._chain;
  bool areTagsInUse = false;
  HyxQelObject *lastStaying = lastFormer, *const last = chain.Last();
  HyxQelObject* next = lastFormer ? chain.After(lastFormer) : chain.First();
  while (HyxQelObject* const object = next) {
    next = object == last ? nullptr : chain.After(object);
    const bool stays = !object->IsExclusiveTemporary();
    object->ResetExclusiveTemporary();
    if (stays) lastStaying = object;
    else chain.MoveToEnd(object);
    // What a listener has saved in a chain keeps its tag there, though the object goes.
    areTagsInUse |= stays ? object->GetPersistentTag() > _maxTag : object->WasIncrementallySaved() != 0;
  }
  _container.AbandonObjects(HyxQelContainer::Walk(_container, lastStaying));
  if (!areTagsInUse) _shared._MaxTag = _maxTag;
}

// Calls action(object) for the objects behind that one, again until it answers false for all of them. This goes both
// ways, or a row of objects that each refer to the next one would take a round for each.
template <class Action> void HyxQelLoadAttempt::Spread(HyxQelObject* lastFormer, Action action) const {
  const auto& chain = _container._chain;
  HyxQelObject* const firstNew = lastFormer ? chain.After(lastFormer) : chain.First();
  bool hasFound;
  do {
    hasFound = false;
    for (HyxQelObject* object = chain.Last(); object != lastFormer; object = chain.Before(object))
      hasFound |= action(*object);
    for (HyxQelObject* object = firstNew; object; object = chain.After(object)) hasFound |= action(*object);
  } while (hasFound);
}

// Marks the objects behind that one which nobody needs, as exclusive temporary ones. A listener may have let others
// refer to a new object, and then it must not go, nor may what it refers to itself.
void HyxQelLoadAttempt::MarkUnneeded(HyxQelObject* lastFormer) {
  const auto& chain = _container._chain;
  const auto forEachNew = [&](auto action) {
    for (HyxQelObject* object = chain.Last(); object != lastFormer; object = chain.Before(object)) action(*object);
  };
  forEachNew([](HyxQelObject& object) { object.SetExclusiveTemporary(); });
  unsigned long long references = 0, links = 0;
  forEachNew([&](HyxQelObject& object) {
    references += object.GetTrueUseCount();
    ForEachMarkedLink(object, [&](HyxQelObject&, bool isOfOneObject) { links += isOfOneObject; });
  });
  if (references == links) return;   // they refer only to each other

  MarkUnread(lastFormer);
  const auto keepLinksOf = [&](HyxQelObject& object) {
    bool hasFound = false;
    ForEachMarkedLink(object, [&](HyxQelObject& linked, bool) {
      if (linked.IsRemoved()) return;
      linked.ResetExclusiveTemporary();
      hasFound = true;
    });
    return hasFound;
  };
  keepLinksOf(_container);
  for (HyxQelObject* former = lastFormer; former; former = chain.Before(former))
    if (!former->IsRemoved()) keepLinksOf(*former);
  Spread(lastFormer, [&](HyxQelObject& object) { return !object.IsExclusiveTemporary() && keepLinksOf(object); });
}

// Marks the objects behind that one as removed that have no data yet, and those that are defined on them: a listener
// may have received some.
void HyxQelLoadAttempt::MarkUnread(HyxQelObject* lastFormer) {
  const auto isRemoved = [](const HyxIQelObject* link) { return link && link->IsNull(); };
  Spread(lastFormer, [&](HyxQelObject& object) {
    if (object.IsRemoved()) return false;
    object.GetLinks(_links, HyxQelDirectLinks);
    const bool isUnread = object.IsStartedUnstreamed() || std::ranges::any_of(_links, isRemoved);
    if (isUnread) object.SetRemoved(1);
    return isUnread;
  });
}

// Calls action(linked, isOfOneObject) for each marked object that this one or its attributes refer to. Several objects
// may carry one attribute, which refers to another object only once.
template <class Action> void HyxQelLoadAttempt::ForEachMarkedLink(HyxQelObject& object, Action action) {
  const auto takeLinks = [&](bool areOfOneObject) {
    for (const HyxIQelObject* link : _links) {
      HyxQelObject* const linked = HyxQelObject::GetImpl(link);
      if (linked && linked->IsExclusiveTemporary()) action(*linked, areOfOneObject);
    }
  };
  object.GetLinks(_links, HyxQelDirectLinks);
  takeLinks(true);
  HyxForEachStreamAttribute(object, [&](const HyxQelStreamAttribute& attribute) {
    attribute.GetLinks(_links);
    takeLinks(attribute.GetNbAttrRef() == 1);
  });
}
