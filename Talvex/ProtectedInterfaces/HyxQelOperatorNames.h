#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelHashTable.h"
#include "HyxUnicodeString.h"
#include <memory>

class HyxQelOperatorNames;
class HyxQelReportByType;

// The name of an operator or of one of its callers, with the number of its calls. The service that records which
// operator creates which objects (HyxQelObjectToOperator.h) keeps them.
//
// A record counts the tables that hold it, and ends when the last of them lets go. To delete one that is still held
// ends the program.
class HyxQelOperatorName {
  HyxDeclareClassPool(HyxQelOperatorName, 1, hyxqelPoolTEMP)

  // Null gives an empty name.
  explicit HyxQelOperatorName(const char* name);
  HyxQelOperatorName(const HyxQelOperatorName&) = delete;
  HyxQelOperatorName& operator=(const HyxQelOperatorName&) = delete;
  ~HyxQelOperatorName();

  // Appends the name to the text.
  void GetName(HyxUnicodeString& text) const { text += _name; }
  // Answers 0 for equal names and 1 for different ones. Null is fatal.
  int Compare(const HyxQelOperatorName*) const;
  // Tells whether it names one of the managers that copy, move or convert the objects of others.
  bool IsManager() const;

  // Both answer the new count of tables. With the last one, DecreaseCounter deletes the record; it is fatal when there
  // is none.
  unsigned short IncreaseCounter();
  unsigned short DecreaseCounter();

  unsigned IncreaseNumberOfCalls() { return ++_calls; }
  unsigned GetNumberOfCalls() const { return _calls; }
  // Counts a call by that caller. Null is ignored.
  void AddCaller(const char* name);
  // Answers null until there is a caller.
  HyxQelOperatorNames* GetCallers() const { return _callers.get(); }

  // The report is only kept for others, and not owned.
  void SetReportByType(HyxQelReportByType* report) { _report = report; }
  HyxQelReportByType* GetReportByType() const { return _report; }

private:
  friend unsigned HashKeyHyxQelOperatorName(const HyxQelOperatorName*);

  const HyxUnicodeString _name;
  const unsigned _hash = _name.ComputeHashKey();
  unsigned short _holders = 0;
  unsigned _calls = 0;
  std::unique_ptr<HyxQelOperatorNames> _callers;
  HyxQelReportByType* _report = nullptr;
};

// These two serve the table. Null is fatal.
unsigned HashKeyHyxQelOperatorName(const HyxQelOperatorName*);
int CompareHyxQelOperatorName(const HyxQelOperatorName*, const HyxQelOperatorName*);

// A set of records, one for each name.
class HyxQelOperatorNames : public HyxQelHashTable {
  HyxDeclareClassPool(HyxQelOperatorNames, 1, hyxqelPoolTEMP)

  explicit HyxQelOperatorNames(int size = 0);
  HyxQelOperatorNames(const HyxQelOperatorNames&) = delete;
  HyxQelOperatorNames& operator=(const HyxQelOperatorNames&) = delete;
  ~HyxQelOperatorNames() override { RemoveAll(); }

  // Insert answers 1, and 0 when there is a record of that name already. Remove lets go of the record of that name, and
  // answers 1; it answers -1 when there is none. Null is fatal to both.
  int Insert(HyxQelOperatorName*);
  int Remove(HyxQelOperatorName*);
  void RemoveAll();

  // Answers the record of that name, or null when there is none.
  HyxQelOperatorName* Locate(const char* name) const;
  HyxQelOperatorName* Get(int i) const { return static_cast<HyxQelOperatorName*>(HyxQelHashTable::Get(i)); }   // from 0
};
