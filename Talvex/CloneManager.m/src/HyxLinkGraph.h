#pragma once
#include "HyxAssociation.h"
#include "HyxGuards.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxRawColl.h"
#include "HyxRefusal.h"
#include <span>
#include <vector>

// The inputs of a run and all that they are defined on. Each object is met once, however many of the others are defined
// on it, and is known by the number under which it was met.
class HyxLinkGraph {
public:
  struct Link {
    int target;
    bool mustFollow;        // a copy of the object can't share this link
    bool isLoose = false;   // the object can be shared even when this link can't
  };

  // Enters the inputs, which are given by their positions in the map, and what lies below them. addLinked(object)
  // answers the association of an object that is new to the map, which it adds there. The links of an object are left
  // out if it has its image already, or if needsLinks(object) says that the image will do without theirs. An object
  // that has been removed before it got an image raises.
  template <class AddLinked, class NeedsLinks>
  HyxLinkGraph(HyxMapGeoToAssoc&, const std::vector<int>& inputs, AddLinked addLinked, NeedsLinks needsLinks);

  int Size() const { return static_cast<int>(_nodes.size()); }
  bool HasLinks() const { return !_links.empty(); }       // otherwise there are only inputs, each on its own
  bool HasImages() const { return _hasImages; }           // whether some objects had one when they were entered
  bool HasLostImages() const { return _hasLostImages; }   // whether some had one that has been removed
  // Whether the links of all objects without an image are here. Those of one that has lost its image since aren't.
  bool IsComplete() const;
  HyxAssociation& AssociationOf(int i) const { return *_nodes[i].association; }
  std::span<const Link> LinksOf(int i) const { return const_cast<HyxLinkGraph*>(this)->LinksOf(i); }
  std::span<Link> LinksOf(int i) {
    const Node& node = _nodes[i];
    return {_links.data() + node.firstLink, static_cast<size_t>(node.linkCount)};
  }
  // All objects, each after those that it is defined on. An image that is made in this order finds its supports, so
  // nothing recurses, however long a chain is.
  std::span<const int> SupportsFirst() const { return _order; }

  // Completes a selection of objects that need a new image: whoever is defined on one needs one too, and so does each
  // link that must follow it. `selected` has an entry for each object.
  void SpreadNeed(std::vector<char>& selected) const;

private:
  struct Node {
    HyxAssociation* association;
    int firstLink = 0, linkCount = NotEntered;
    bool hadImage = false;
  };
  static constexpr int NotEntered = -1;

  int NumberOf(HyxAssociation&);   // which it gets here if it has none yet
  template <class AddLinked, class NeedsLinks> void Add(int input, AddLinked&, NeedsLinks&);
  template <class AddLinked, class NeedsLinks> void Enter(int i, AddLinked&, NeedsLinks&);

  HyxMapGeoToAssoc& _map;
  std::vector<Node> _nodes;
  std::vector<Link> _links;
  std::vector<int> _order;
  bool _hasImages = false, _hasLostImages = false;
  HyxListPtrHyxIQelObject _linked;   // these two serve each object in turn
  HyxRawCollint _flags;
};

template <class AddLinked, class NeedsLinks>
HyxLinkGraph::HyxLinkGraph(HyxMapGeoToAssoc& map, const std::vector<int>& inputs, AddLinked addLinked,
                           NeedsLinks needsLinks)
    : _map(map) {
  const HyxAtScopeEnd forgetNumbers([this] {
    for (const Node& node : _nodes) node.association->_number = HyxAssociation::NoNumber;
  });
  for (const int i : inputs) Add(NumberOf(*map.GetAssoc(i)), addLinked, needsLinks);
}

template <class AddLinked, class NeedsLinks>
void HyxLinkGraph::Add(int input, AddLinked& addLinked, NeedsLinks& needsLinks) {
  if (_nodes[input].linkCount != NotEntered) return;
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
    if (_nodes[target].linkCount != NotEntered) continue;
    Enter(target, addLinked, needsLinks);
    path.push_back({target, 0});
  }
}

template <class AddLinked, class NeedsLinks>
void HyxLinkGraph::Enter(int i, AddLinked& addLinked, NeedsLinks& needsLinks) {
  HyxAssociation& association = *_nodes[i].association;
  if (association.GetOut() && association.GetOut()->IsNull()) {
    association.GiveImage(nullptr);
    _hasLostImages = true;
  }
  _nodes[i].hadImage = association.GetOut() != nullptr;
  _hasImages |= _nodes[i].hadImage;
  const int firstLink = static_cast<int>(_links.size());
  HyxIQelObject* const object = association.GetIn();
  if (!association.GetOut() && object->IsNull()) HyxRefuse("GeoObIntRemovedInput", "Run", object);
  if (!association.GetOut() && needsLinks(object)) {
    const bool isCell = object->IsATypeOf(HyxCellType);
    object->GetLinks(_linked, HyxQelDirectLinks, &_flags);
    for (int k = 1; k <= _linked.Size(); ++k) {
      HyxIQelObject* const linked = _linked[k];
      HyxAssociation* const known = _map.Locate(linked);
      const int target = NumberOf(known ? *known : addLinked(linked));
      _links.push_back({target, _flags[k] != 0 || (isCell && linked->IsATypeOf(HyxDomainType))});
    }
  }
  _nodes[i].firstLink = firstLink;
  _nodes[i].linkCount = static_cast<int>(_links.size()) - firstLink;
}
