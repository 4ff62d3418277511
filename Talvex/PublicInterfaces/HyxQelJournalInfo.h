#pragma once
#include "HyxQelClassPool.h"
#include <iosfwd>

class HyxQelOutput;
class HyxQelStream;
class HyxString;

// Information that an operator attaches to its reports, such as the rank of a result. It is made with new and no
// reference, and belongs to its maker until a report takes it. Each report counts it, and the last one deletes it.
class HyxQelJournalInfo {
  HyxDeclareClassPool(HyxQelJournalInfo, 10, hyxqelPoolTEMP)

  explicit HyxQelJournalInfo(int number = 0) : _number(number) {}
  virtual ~HyxQelJournalInfo() = default;
  // A copy takes the number alone.
  HyxQelJournalInfo(const HyxQelJournalInfo& other) : _number(other._number) {}
  HyxQelJournalInfo& operator=(const HyxQelJournalInfo& other) {
    _number = other._number;
    return *this;
  }

  virtual void Dump(HyxQelOutput&) const;   // the number
  virtual void Dump(std::ostream&) const;
  virtual void GetName(HyxString& name) const;   // the number as text
  virtual void Stream(HyxQelStream&) const;
  // Reads what Stream wrote into a new information, which belongs to the caller until a report takes it.
  static HyxQelJournalInfo* UnStream(HyxQelStream&);

  int GetNumber() const { return _number; }
  void SetNumber(int number) { _number = number; }

  // Both answer the new count. Whoever brings it to 0 deletes the information.
  unsigned IncCounter() { return ++_count; }
  unsigned DecCounter() { return --_count; }

protected:
  virtual void _UnStream(HyxQelStream&) {}   // for derived classes

private:
  int _number;
  unsigned _count = 0;
};
