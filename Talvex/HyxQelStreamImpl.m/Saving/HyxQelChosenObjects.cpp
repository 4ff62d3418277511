/*
 * Keeps a save's list of objects, the uses held on them and the lookup by tag in step while
 * objects are taken out, sorted or searched.
 */
#include "HyxQelChosenObjects.h"

HyxQelChosenObjects::~HyxQelChosenObjects() {
  if (!_areKept) return;
  for (size_t i = 0; i < Size(); ++i) (*this)[i].Release();
}

void HyxQelChosenObjects::RemoveUnselected(const std::vector<size_t>& positions) {
  if (positions.empty()) return;
  for (const size_t position : positions) {
    HyxQelObject*& object = _objects[position];
    if (object->IsOfCurrentTransaction(nullptr)) continue;
    if (_areKept) object->Release();
    // Only blanks the place, so that the remaining positions stay valid until all blanks are
    // erased in one pass.
    object = nullptr;
  }
  std::erase(_objects, nullptr);
}

void HyxQelChosenObjects::SortByTagFrom(size_t first) {
  if (first == _objects.size()) return;
  std::ranges::stable_sort(_objects.begin() + first, _objects.end(), {}, &HyxQelObject::GetPersistentTag);
  _places.reset();
}

size_t HyxQelChosenObjects::Find(const HyxQelObject& object) {
  if (!_places) {
    _places.emplace(static_cast<unsigned>(_objects.size()));
    for (size_t i = 0; i < _objects.size(); ++i) _places->Insert(_objects[i], i);
  }
  HyxQelObject* const found = _places->KeyLocate(object.GetPersistentTag());
  // An equal tag isn't enough: the object itself must be in the list.
  return found == &object ? _places->GetIndex(found) : none;
}
