#pragma once
#include "HyxListOfHyxQelJournalList.h"
#include "HyxQelJournalNode.h"
#include <deque>
#include <vector>

class HyxQelJournal;
class HyxQelJournalItem;
class HyxQelOutput;

// What a journal says of each object, as a graph: one node for each object that an active report names. Queries search
// it, and compaction simplifies it and writes it back as reports.
//
// Its nodes stand in the order in which the reports name them, the newest report first. What is found and written
// depends on that order.
class HyxQelJournalGraph {
  HyxDeclareClassPool(HyxQelJournalGraph, 5, hyxqelPoolTEMP)

  // Reads all active entries of the journal. Compaction takes the internal journals too, at levels that have them.
  explicit HyxQelJournalGraph(const HyxQelJournalList&, bool withInternalJournals = false);
  HyxQelJournalGraph(const HyxQelJournalGraph&) = delete;
  virtual ~HyxQelJournalGraph();

  void Add(const HyxQelJournal&);   // a further entry, as one that is older than all others
  // A further entry that is newer than all others. Searches find the same as in a graph of all entries, but only that
  // one has its nodes in the order for compaction.
  void AddNewest(const HyxQelJournal&);
  virtual void Dump(HyxQelOutput&) const;

  // Answers null for an object that no report names.
  HyxQelJournalNode* Find(const HyxGeometry*) const;

  // Goes depth first from the start through all nodes that it leads to, each once. next(node, i) answers the i-th node
  // to go to, from 0, and null at the end. leave(node) is called after all those.
  template <class Next, class Leave> void Walk(HyxQelJournalNode& start, Next next, Leave leave);

  // Compaction: Simplify reduces the graph to the net effect of the reports. WriteInto adds what the graph says to a
  // journal, as new reports. The net effect of the internal journals replaces all that its internal journal had.
  void Simplify();
  void WriteInto(HyxQelJournalList&) const;

private:
  struct Step {
    HyxQelJournalNode* node;
    int next;
  };

  explicit HyxQelJournalGraph(int level) : _level(level) {}

  // Links of a report that is older than all others come last, and those of the newest one come first.
  void AddReport(const HyxQelJournalItem&, HyxQelJournalEnd);
  void AddCreation(const HyxQelJournalItem&, HyxQelJournalEnd);
  HyxQelJournalNode& NodeOf(HyxGeometry*);
  void ResolveOrigins(bool recreatedAreOrigins);
  void SimplifyInternalJournals();

  int _level;
  bool _withInternalJournals = false;
  HyxListPtrHyxQelJournalList _internalJournals;        // those of the lists that were read
  std::unique_ptr<HyxQelJournalGraph> _internalGraph;   // of these, once the graph is simplified
  std::deque<HyxQelJournalNode> _nodes;                 // also those that simplification has removed
  HyxHashedArray<HyxQelJournalNode*> _order;
  unsigned _walk = 0;        // the number of the last walk
  std::vector<Step> _path;   // of the current walk
};

template <class Next, class Leave> void HyxQelJournalGraph::Walk(HyxQelJournalNode& start, Next next, Leave leave) {
  const auto enter = [this](HyxQelJournalNode& node) {
    node.lastWalk = _walk;
    _path.push_back({&node, 0});
  };
  ++_walk;
  _path.clear();
  enter(start);
  while (!_path.empty()) {
    HyxQelJournalNode& node = *_path.back().node;
    HyxQelJournalNode* const following = next(node, _path.back().next++);
    if (!following) {
      _path.pop_back();
      leave(node);
    } else if (following->lastWalk != _walk) {
      enter(*following);
    }
  }
}
