/*
 * Shortens the set-up of journal tests with a default journal in a handle, a list made from braces
 * and the text of a journal as a string.
 */
#pragma once
#include "HyxJournalText.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelOutput.h"
#include <sstream>

typedef HyxKeptJournal<HyxQelJournalList> Journal;

inline Journal NewJournal() { return Journal(HyxQelCreateDefaultJournalList()); }

inline HyxListPtrHyxGeometry ListOf(std::initializer_list<HyxGeometry*> objects) {
  return HyxListPtrHyxGeometry(objects.begin(), static_cast<int>(objects.size()));
}

// The journal as a reference text.
inline std::string TextOf(HyxQelJournal* journal) {
  std::ostringstream text;
  // Without a channel the messages are not seen here.
  HyxJournalWrite(journal, &text, /*messages*/ nullptr);
  return text.str();
}
