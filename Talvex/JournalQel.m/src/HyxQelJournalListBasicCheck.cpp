/*
 * Accepts a journal when Next and Last, both given null, either both find an entry or both find
 * none.
 */
#include "HyxQelJournalListBasicCheck.h"
#include "HyxQelJournalList.h"
#include "HyxQelnull.h"

unsigned char HyxQelJournalListBasicCheck::BasicCheck(HyxQelJournalList* journal) {
  if (!journal) HyxQelnull();
  return !journal->Next(nullptr) == !journal->Last(nullptr);
}
