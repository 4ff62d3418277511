#pragma once
#include <list>
#include <unordered_map>

class HyxQelObject;

// The objects of a container whose knot vectors were written, by direction and sorting key, in order of arrival. They
// are not counted.
class HyxStreamedKnotVectors {
public:
  using Objects = std::list<HyxQelObject*>;

  void Add(bool directionV, int key, HyxQelObject*);     // once in each list
  void Remove(const HyxQelObject*);                      // from all lists, in constant time
  const Objects* Find(bool directionV, int key) const;   // null when none was added

private:
  struct Place {
    Objects* list;
    Objects::iterator entry;
  };

  std::unordered_map<int, Objects> _lists[2];
  std::unordered_multimap<const HyxQelObject*, Place> _places;
};
