#pragma once

class HyxQelJournalList;

class HyxQelJournalListBasicCheck {
public:
  virtual ~HyxQelJournalListBasicCheck() = default;

  // Answers 1 when the list has both a newest and an oldest entry, or neither, and 0 otherwise. Null is fatal.
  static unsigned char BasicCheck(HyxQelJournalList*);
};
