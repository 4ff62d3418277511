#pragma once
#include <list>
#include <unordered_map>

class HyxQelObject;

// The objects of a container whose knot vectors have been written. There is one list for each direction and sorting
// key, in order of arrival. No references are held on the objects.
class HyxStreamedKnotVectors {
public:
  using Objects = std::list<HyxQelObject*>;

  // Does nothing if the object is in that list already.
  void Add(bool directionV, int key, HyxQelObject*);

  // Takes the object out of all lists, without searching through them.
  void Remove(const HyxQelObject*);

  // Answers null if nothing was ever added under that direction and key.
  const Objects* Find(bool directionV, int key) const;

private:
  struct Place {
    Objects* list;
    Objects::iterator entry;
  };

  std::unordered_map<int, Objects> _lists[2];
  std::unordered_multimap<const HyxQelObject*, Place> _places;
};
