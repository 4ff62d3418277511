#pragma once
#include "HyxQelObject.h"
#include "HyxQelObjectHashTable.h"
#include <optional>
#include <vector>

// What one save writes, in the order of the records. It stays as it is while other saves of the factory run.
class HyxQelChosenObjects {
public:
  HyxQelChosenObjects() = default;
  HyxQelChosenObjects(const HyxQelChosenObjects&) = delete;
  ~HyxQelChosenObjects();

  // From now on, the list holds a use of each object that it gets. So others may remove objects.
  void Keep() { _areKept = true; }
  void Reserve(size_t count) { _objects.reserve(count); }
  // Removes those at these positions, unless they have the transaction bit.
  void RemoveUnselected(const std::vector<size_t>& positions);
  void Add(HyxQelObject& object) {
    if (_places) _places->Insert(&object, _objects.size());
    _objects.push_back(&object);
    if (_areKept) object.AddRef();
  }

  size_t Size() const { return _objects.size(); }
  // A large model doesn't fit into the cache, so the memory is asked for objects that come soon.
  HyxQelObject& operator[](size_t position) const {
    constexpr size_t fetchedAhead = 8;   // more make no difference
    if (position + fetchedAhead < _objects.size()) Fetch(*_objects[position + fetchedAhead]);
    return *_objects[position];
  }
  static void Fetch(const HyxQelObject& object) {
    constexpr size_t cacheLine = 64;
    const char* const start = reinterpret_cast<const char*>(&object);
    for (size_t place = 0; place < sizeof(HyxQelObject); place += cacheLine) __builtin_prefetch(start + place);
  }

  // Puts the objects from that position on into the order of their tags.
  void SortByTagFrom(size_t first);

  // Answers the object's position, or `none`. An object without a tag is never found.
  static constexpr size_t none = -1;
  size_t Find(const HyxQelObject&);

private:
  std::vector<HyxQelObject*> _objects;
  bool _areKept = false;
  std::optional<HyxQelObjectWithIndexHashTable> _places;   // made when it is first asked
};
