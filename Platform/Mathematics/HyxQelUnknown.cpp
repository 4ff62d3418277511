/*
 * Counts references and ties exclusive items to their owner. SetOwner records the link on both
 * sides; an item that ends first erases itself from the owner's list, while an owner that ends
 * first releases its items through LetGo.
 */
#include "HyxQelUnknown.h"
#include "HyxQelnull.h"

void HyxQelUnknown::AddRef(const void*) { ++_refCount; }

void HyxQelUnknown::Release(const void*) {
  if (--_refCount == 0) delete this;
}

void* HyxQelUnknown::GetMeta() { return nullptr; }

void HyxQelExclusive::SetOwner(HyxQelExclusive* item, HyxQelOwner* owner) {
  if (!item || !owner || item->_owner) HyxQelnull();
  owner->_items.push_back(item);
  item->_owner = owner;
}

HyxQelExclusive::~HyxQelExclusive() {
  if (_owner) std::erase(_owner->_items, this);
}

HyxQelExclusive* HyxQelOwner::SearchByMeta(void* meta) const {
  for (HyxQelExclusive* item : _items)
    if (item->GetMeta() == meta) return item;
  return nullptr;
}

HyxQelOwner::~HyxQelOwner() {
  while (!_items.empty()) LetGo(_items.back());   // the end of an item may take others with it
}

void HyxQelOwner::LetGo(HyxQelExclusive* item) {
  // The link is cut before Release, so an item deleted by it finds no owner to leave.
  std::erase(_items, item);
  item->_owner = nullptr;
  item->Release(this);
}
