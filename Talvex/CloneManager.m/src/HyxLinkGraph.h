#pragma once
#include "HyxAssociation.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxRawColl.h"
#include <span>
#include <vector>

// The inputs of a run and all that they are defined on. Each object is known by its position in the manager's map, and
// is met once, however many of the others are defined on it.
class HyxLinkGraph {
public:
  struct Link {
    int target;
    bool mustFollow;        // a copy of the object can't share this link
    bool isLoose = false;   // the object can be shared even when this link can't
  };

  explicit HyxLinkGraph(HyxMapGeoToAssoc& map) : _map(map) {}

  // Adds an input and what lies below it. addLinked(object) enters a new object in the map. The links of an object are
  // left out if it has its image already, or if needsLinks(object) says that the image will do without theirs.
  template <class AddLinked, class NeedsLinks> void Add(int input, AddLinked addLinked, NeedsLinks needsLinks);
  template <class AddLinked> void Add(int input, AddLinked addLinked) {
    Add(input, addLinked, [](HyxIQelObject*) { return true; });
  }

  std::span<const Link> LinksOf(int i) const { return const_cast<HyxLinkGraph*>(this)->LinksOf(i); }
  std::span<Link> LinksOf(int i) {
    const Range& range = _ranges[i];
    return {_links.data() + range.first, static_cast<size_t>(range.count)};
  }
  // All objects, each after those that it is defined on. An image that is made in this order finds its supports, so
  // nothing recurses, however long a chain is.
  std::span<const int> SupportsFirst() const { return _order; }
  int GetMapSize() const { return _map.Size(); }
  HyxAssociation& AssociationOf(int i) const { return *_map.GetAssoc(i); }

  // Completes a selection of objects that need a new image: whoever is defined on one needs one too, and so does each
  // link that must follow it. `selected` has an entry for each position in the map.
  void SpreadNeed(std::vector<char>& selected) const;

private:
  struct Range {
    int first = 0;
    int count = NotMet;
  };
  static constexpr int NotMet = -1;

  bool IsMet(int i) const { return i < static_cast<int>(_ranges.size()) && _ranges[i].count != NotMet; }
  template <class AddLinked, class NeedsLinks> void Enter(int i, AddLinked& addLinked, NeedsLinks& needsLinks);

  HyxMapGeoToAssoc& _map;
  std::vector<Range> _ranges;   // of _links, by position in the map
  std::vector<Link> _links;
  std::vector<int> _order;
  HyxListPtrHyxIQelObject _linked;   // these two serve each object in turn
  HyxRawCollint _flags;
};

template <class AddLinked, class NeedsLinks>
void HyxLinkGraph::Add(int input, AddLinked addLinked, NeedsLinks needsLinks) {
  if (IsMet(input)) return;
  struct Step {
    int object, next;   // the next of its links
  };
  std::vector<Step> path{{input, 0}};
  Enter(input, addLinked, needsLinks);
  while (!path.empty()) {
    Step& step = path.back();
    const std::span<const Link> links = LinksOf(step.object);
    if (step.next == static_cast<int>(links.size())) {
      _order.push_back(step.object);
      path.pop_back();
      continue;
    }
    const int target = links[step.next].target;
    ++step.next;
    if (IsMet(target)) continue;
    Enter(target, addLinked, needsLinks);
    path.push_back({target, 0});
  }
}

template <class AddLinked, class NeedsLinks>
void HyxLinkGraph::Enter(int i, AddLinked& addLinked, NeedsLinks& needsLinks) {
  HyxIQelObject* const object = _map.GetGeo(i);
  if (static_cast<int>(_ranges.size()) <= i) _ranges.resize(i + 1);
  _ranges[i] = {static_cast<int>(_links.size()), 0};
  if (_map.GetAssoc(i)->GetOut() || !needsLinks(object)) return;

  const bool isCell = object->IsATypeOf(HyxCellType);
  object->GetLinks(_linked, HyxQelDirectLinks, &_flags);
  for (int k = 1; k <= _linked.Size(); ++k) {
    HyxIQelObject* const linked = _linked[k];
    void* association;
    int target = _map.LocateItem(linked, association);
    if (target < 0) {
      addLinked(linked);
      target = _map.Size() - 1;
    }
    _links.push_back({target, _flags[k] != 0 || (isCell && linked->IsATypeOf(HyxDomainType))});
  }
  _ranges[i].count = static_cast<int>(_links.size()) - _ranges[i].first;
}
