// Streams of journals, until they are there.
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxTalvexError.h"

namespace {

// Raising, instead of returning quietly, keeps a caller from taking a journal for written or read
// when nothing has touched the stream. Raise must not return, or [[noreturn]] makes the behaviour
// undefined.
[[noreturn]] void Refuse() { HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod); }

}

void HyxQelJournalInfo::Stream(HyxQelStream&) const { Refuse(); }
void HyxQelJournalItem::Stream(HyxQelStream&) const { Refuse(); }
void HyxQelJournalList::Stream(HyxGeoFactory*, HyxQelStream&) { Refuse(); }
void HyxQelJournalList::_Stream(HyxGeoFactory*, HyxQelStream&) { Refuse(); }
void HyxQelJournalList::_UnStream(HyxGeoFactory*, HyxQelStream&) { Refuse(); }
