/*
 * Keeps objects in lists by direction and key, with an index from an object back to its places, so
 * that removing it needs no search through the lists.
 */
#include "HyxStreamedKnotVectors.h"
#include <algorithm>

void HyxStreamedKnotVectors::Add(bool directionV, int key, HyxQelObject* object) {
  Objects& list = _lists[directionV][key];
  const auto [first, last] = _places.equal_range(object);
  // An object stands at most once in a list, but may stand in several.
  if (std::any_of(first, last, [&](const auto& place) { return place.second.list == &list; })) return;
  const auto entry = list.insert(list.end(), object);
  _places.emplace(object, Place{&list, entry});
}

void HyxStreamedKnotVectors::Remove(const HyxQelObject* object) {
  const auto [first, last] = _places.equal_range(object);
  for (auto place = first; place != last; ++place) place->second.list->erase(place->second.entry);
  _places.erase(first, last);
}

const HyxStreamedKnotVectors::Objects* HyxStreamedKnotVectors::Find(bool directionV, int key) const {
  const auto found = _lists[directionV].find(key);
  return found == _lists[directionV].end() ? nullptr : &found->second;
}
