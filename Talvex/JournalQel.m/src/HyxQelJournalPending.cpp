// Graphs and streams of journals, until they are there.
#include "HyxQelJournalGraph.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxTalvexError.h"

namespace {

[[noreturn]] void Refuse() { HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod); }

}

HyxQelJournalGraph::HyxQelJournalGraph(const HyxQelJournalList&, bool) { Refuse(); }
HyxQelJournalGraph::~HyxQelJournalGraph() {}
void HyxQelJournalGraph::Add(const HyxQelJournal&) { Refuse(); }
void HyxQelJournalGraph::Dump(HyxQelOutput&) const { Refuse(); }

void HyxQelJournalInfo::Stream(HyxQelStream&) const { Refuse(); }
void HyxQelJournalItem::Stream(HyxQelStream&) const { Refuse(); }
void HyxQelJournalList::Stream(HyxGeoFactory*, HyxQelStream&) { Refuse(); }
void HyxQelJournalList::_Stream(HyxGeoFactory*, HyxQelStream&) { Refuse(); }
void HyxQelJournalList::_UnStream(HyxGeoFactory*, HyxQelStream&) { Refuse(); }
