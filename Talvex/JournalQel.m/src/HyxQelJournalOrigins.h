#pragma once
#include "HyxQelJournalGraph.h"

// The search of compaction for the objects that others were constructed from in the end. It follows constructions and
// modifications back to objects that come from no other.
//
// What is found for a node is kept, so that many creations can share long histories.
class HyxQelJournalOrigins {
public:
  // An object that was created again, from itself among others, may count as an origin.
  HyxQelJournalOrigins(HyxQelJournalGraph& graph, bool recreatedAreOrigins)
      : _graph(graph), _recreatedAreOrigins(recreatedAreOrigins) {}

  // Lets a created node be constructed from its origins instead of what lies between. When it has no information, it
  // takes that of the last node on the way which has some.
  void Resolve(HyxQelJournalNode&);

private:
  // Shared by nodes that have the same origins; null when there are none.
  typedef std::shared_ptr<HyxQelJournalLinks> Origins;
  struct Found {
    Origins origins;
    HyxQelJournalInfo* info = nullptr;   // the last one on the way
  };

  Found Search(HyxQelJournalNode& start);
  Found SearchCycles(HyxQelJournalNode& start);
  void Keep(HyxQelJournalNode&);
  void Forget(HyxQelJournalNode&);

  bool IsOrigin(const HyxQelJournalNode&) const;
  bool IsRecreatedOrigin(const HyxQelJournalNode&) const;
  int CountWaysBack(const HyxQelJournalNode&) const;
  HyxQelJournalNode* WayBack(const HyxQelJournalNode&, int i) const;
  static void Append(Origins& all, const Origins& more);
  static void Append(Origins& all, HyxQelJournalNode&);

  HyxQelJournalGraph& _graph;
  bool _recreatedAreOrigins;
  std::vector<Found> _found;   // HyxQelJournalNode::origins counts in it
};
