#pragma once
#include "HyxQelClassPool.h"

class HyxQelJournal;
class HyxQelJournalList;
class HyxQelOutput;

// What a journal says of each object, as a graph: one node for each object that an active report names. Queries search
// it, and compaction simplifies it and writes it back as reports.
class HyxQelJournalGraph {
  HyxDeclareClassPool(HyxQelJournalGraph, 5, hyxqelPoolTEMP)

  // Reads all active entries of the journal. Compaction takes the internal journals too, at levels that have them.
  HyxQelJournalGraph(const HyxQelJournalList&, bool withInternalJournals);
  virtual ~HyxQelJournalGraph();

  void Add(const HyxQelJournal&);   // a further entry
  virtual void Dump(HyxQelOutput&) const;
};
