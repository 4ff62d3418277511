#pragma once
#include "HyxQelJournalNode.h"
#include <list>
#include <memory_resource>
#include <vector>

// Trees of modifications, where each result comes from one object alone. Compaction bypasses the nodes between the root
// and the ends one after the other, and each hands its information to all that was found so far. When an object was cut
// a thousand times, or another was created from it each time, those steps would take ever longer. So this class does
// them for a whole tree at once, with the same result.
//
// Where modifications meet, or mix with creations, the result depends on the order of the steps. A tree ends there.
class HyxQelJournalTrees {
public:
  typedef HyxHashedArray<HyxQelJournalNode*> Nodes;

  explicit HyxQelJournalTrees(const Nodes&);

  // Links the root of each tree to its ends. The nodes between lose all links, and are marked as bypassed.
  void Bypass();

private:
  typedef std::pmr::list<HyxQelJournalNode*> Results;
  // What is known of the node that stands at the same place in the order.
  struct Place {
    bool isRoot = false;   // of a tree, which may be part of a larger one
    bool isStep = false;   // it can be bypassed when the node that it comes from is a root
  };

  bool HaveBranches() const;
  bool IsStep(const HyxQelJournalNode& node) const { return _places[node.place].isStep; }
  bool IsPartOfLarger(const HyxQelJournalNode&) const;
  bool OwnsResults(const HyxQelJournalNode&) const;
  bool OwnsCreations(const HyxQelJournalNode&) const;
  void CollectEnds(const HyxQelJournalNode& root);
  void BypassSteps(HyxQelJournalNode& root);

  const Nodes& _nodes;
  std::vector<Place> _places;
  std::pmr::monotonic_buffer_resource _memory;
  std::pmr::vector<Results> _ends{&_memory};   // of the tree under the node at the same place
};
