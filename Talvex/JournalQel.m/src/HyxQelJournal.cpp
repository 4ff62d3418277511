/*
 * Holds what reports and lists have in common as journal entries: the active state, the reference
 * count, and the tie to the list that holds them. Changes of state are passed on to that list, and
 * reports also tell the debugging follower.
 */
#include "HyxQelJournal.h"
#include "HyxJournalTrace.h"
#include "HyxQelJournalList.h"
#include "HyxQelOutput.h"
#include "HyxTalvexError.h"
#include <vector>

// An entry that is deleted while in a list takes itself out first, so that the list keeps no
// pointer to it.
HyxQelJournal::~HyxQelJournal() {
  if (!_father) return;
  HyxQelOutput::GetErr() << "<*** HyxQelJournal deleted while a journal list holds it" << std::endl;
  _father->Unlink(*this);
}

const HyxQelJournalList* HyxQelJournal::CastToReportList() const {
  return const_cast<HyxQelJournal*>(this)->CastToReportList();
}
const HyxQelJournalItem* HyxQelJournal::CastToReportItem() const {
  return const_cast<HyxQelJournal*>(this)->CastToReportItem();
}

void HyxQelJournal::SetActiveMode(short mode) {
  const bool wasActive = _isActive;
  // Only the lowest bit counts: 3 makes the entry active, 2 makes it inactive.
  _isActive = mode & 1;
  // The follower hears only of real changes, and the event names the state before. The father is
  // told in any case.
  if (HyxQelJournalItem* const item = _isActive != wasActive ? CastToReportItem() : nullptr)
    HyxTellJournalFollower(*item, wasActive ? HyxReportWasActive : HyxReportWasInactive);
  TellFather();
}

unsigned short HyxQelJournal::AddRef() { return ++_referenceCount; }

unsigned short HyxQelJournal::Release() {
  // The last reference deletes the entry, and so does a release at count 0. While a list holds the
  // entry, this raises an error instead.
  if (_referenceCount > 1) return --_referenceCount;
  if (_father) HyxTalvexInternalError::Raise(HyxTalvexInternalError::InvalidMethodCall, "HyxQelJournal::Release");
  delete this;
  return 0;
}

HyxQelJournal::Type HyxQelJournal::GetStreamType(int type) {
  switch (type) {
    case List:
    case Creation:
    case Modification:
    case Subdivision:
    case Absorption:
    case Deletion:
    case Keep:
    case UnspecModif:
    case Copy:
    case NoCopy: return Type(type);
    default: return None;
  }
}

HyxQelJournal::Type HyxQelJournal::GetMemoryType(int type) { return GetStreamType(type); }

void HyxQelJournal::Join(HyxQelJournalList* list) {
  if (list) list->Link(*this, /*order*/ 1);
}

void HyxQelJournal::TellFather() const {
  if (_father) _father->ReportChanged();
}

void HyxQelJournal::ForgetNeighbours() {
  _newer = nullptr;
  _older = nullptr;
}

// Copies the entries older than this one, but not this one itself. They are gathered from newer to
// older and then taken from the back, so the oldest is duplicated first.
void HyxQelJournal::DuplicateOlder(HyxQelJournalList& target) const {
  std::vector<const HyxQelJournal*> older;
  for (const HyxQelJournal* entry = _older; entry; entry = entry->_older) older.push_back(entry);
  for (; !older.empty(); older.pop_back()) older.back()->Duplicate(&target, 0);
}
