#pragma once

class HyxQelJournalItem;
class HyxQelJournalList;

// When HyxScanItems compacts the journal.
enum HyxScanMode : int {
  HyxScanAlone = 0,
  HyxScanTassBefore = 1,
  HyxScanTassAfter = 2,   // which drops the reports that were found
  HyxScanTassAround = 3   // both before and after
};

// Makes each report inactive for which the predicate answers 1. It visits the active reports, the oldest first, also
// those in nested lists that are active. Null raises HyxFatalError.
void HyxScanItems(HyxQelJournalList*, int mode, int (*predicate)(HyxQelJournalItem*));

// Predicates for HyxScanItems. They answer 0 for null.
int HyxTestDeletion(HyxQelJournalItem*);
int HyxTestKeep(HyxQelJournalItem*);
int HyxTestVertex(HyxQelJournalItem*);        // the creation of a vertex
int HyxTestTildaResult(HyxQelJournalItem*);   // the one result of a creation or modification is removed

// Answers 1 when no report in the list, or in active lists inside it, is active. Null raises HyxFatalError.
int IsJournalEmpty(HyxQelJournalList*);
