#pragma once
#include "HyxQelVirtual.h"
#include <iosfwd>
#include <memory>

class HyxListPtrHyxGeometry;
class HyxQelAttrId;
class HyxQelJournalItem;
class HyxQelJournalList;
class HyxQelOutput;

// An entry of a journal, which tells what operators did to objects. It is either a report (HyxQelJournalItem) or a list
// of entries (HyxQelJournalList).
//
// An entry is made with new and one reference, which belongs to its creator and is given back with Release. The list
// that takes an entry in takes that reference over: from then on, a Release without an AddRef of one's own raises
// HyxTalvexInternalError.
class HyxQelJournal : public HyxQelVirtual {
public:
  // What a report says of its first objects and its last objects. The comments give how many of each it has.
  enum Type {
    None = 0,            // the entry is inactive
    List = 10,           // the entry is a list
    Creation = 21,       // one last object was built from the first objects, if there are any
    Modification = 23,   // one object became one other
    Subdivision = 24,    // one object became two or more
    Absorption = 25,     // two or more objects became one or more
    Deletion = 26,       // the first objects are gone
    Keep = 27,           // one object stays as it is
    UnspecModif = 30,    // first objects became last objects; the report finds out which of the types above that is
    Copy = 40,           // one object was copied into one other
    NoCopy = 41          // one object stands for the copy of one object
  };

  // Deleting an entry that a list holds takes it out, and writes a complaint on HyxQelOutput::GetErr.
  ~HyxQelJournal() override;
  HyxQelJournal(const HyxQelJournal&) = delete;
  HyxQelJournal& operator=(const HyxQelJournal&) = delete;

  virtual Type GetType() const = 0;   // None for an inactive entry
  virtual HyxQelJournalList* CastToReportList() { return nullptr; }
  virtual HyxQelJournalItem* CastToReportItem() { return nullptr; }
  const HyxQelJournalList* CastToReportList() const;
  const HyxQelJournalItem* CastToReportItem() const;

  // Queries and compaction pass over inactive reports.
  short GetActiveMode() const { return _isActive; }
  void SetActiveMode(short mode);   // takes the lowest bit of the mode

  // Both answer the new number of references.
  unsigned short AddRef();
  unsigned short Release();

  HyxQelJournalList* GetFather() const { return _father; }   // the list that holds the entry, or null

  // Dumps the entry, indented by that many times two blanks.
  virtual void Dump(HyxQelOutput&, int indent) = 0;
  virtual void Dump(std::ostream&, int indent) = 0;

  // Copies the entry, and answers the copy. With a target, the copy becomes the newest entry there; otherwise it is the
  // caller's. With `withOlder`, a report first copies all older entries beside it into the target; a list ignores it.
  virtual HyxQelJournal* Duplicate(HyxQelJournalList* target, int withOlder) const = 0;
  virtual void MakeAttributesFollow(const HyxQelAttrId*) = 0;   // has no effect
  // Takes the objects out of all reports. A report that has lost what it was about becomes inactive. Answers 1 when
  // that holds for every report, and 0 otherwise or when there is none.
  virtual int ForgetObjects(const HyxListPtrHyxGeometry&) = 0;

  // The number of a type in a stream, and back. Both answer None for a number that is no type.
  static Type GetStreamType(int type);
  static Type GetMemoryType(int type);

protected:
  HyxQelJournal() = default;

  // Makes the entry the newest one of the list, unless that is null.
  void Join(HyxQelJournalList*);
  // Tells the list that holds the entry, if any, that the entry has changed.
  void TellFather() const;
  // Copies all entries that are older than this one, the oldest first.
  void DuplicateOlder(HyxQelJournalList& target) const;

private:
  friend HyxQelJournalList;

  void ForgetNeighbours();

  HyxQelJournalList* _father = nullptr;
  HyxQelJournal* _newer = nullptr;   // neighbours in the father
  HyxQelJournal* _older = nullptr;
  unsigned short _referenceCount = 1;
  bool _isActive = true;
};

// Holds one reference on an entry, and releases it at the end of the scope.
struct HyxQelJournalReleaser {
  void operator()(HyxQelJournal* entry) const { entry->Release(); }
};
template <class Entry> using HyxKeptJournal = std::unique_ptr<Entry, HyxQelJournalReleaser>;
