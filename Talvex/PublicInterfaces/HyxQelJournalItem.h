#pragma once
#include "HyxListPtr.h"
#include "HyxQelClassPool.h"
#include "HyxQelJournal.h"
#include <atomic>

class HyxGeoFactory;
class HyxGeometry;
class HyxPointerTally;
class HyxQelJournalInfo;
class HyxQelStream;

// A report: what became of its first objects, or what its last objects come from. HyxQelJournal::Type has the meaning
// of both for each type.
//
// The report holds a use on each of its objects (HyxIQelObject::AddRef), so it can still name them when they are gone.
class HyxQelJournalItem : public HyxQelJournal {
public:
  HyxDeclareClassPool(HyxQelJournalItem, 50, hyxqelPoolTEMP)

  // Positions count from 1.
  using Objects = HyxListPtr<HyxGeometry, 1>;

  // Both lists are copied, without nulls. A modification, subdivision, absorption or UnspecModif takes the type that
  // the number of its objects gives it; from one object to itself it is a Keep. A report that lacks objects is made
  // inactive. `info` may be null.
  HyxQelJournalItem(HyxQelJournalList* father, Type, const HyxListPtrHyxGeometry& firsts,
                    const HyxListPtrHyxGeometry& lasts, HyxQelJournalInfo* info = nullptr);
  // A report about one first object. It is inactive unless the type is Deletion or Keep. A null object is fatal.
  HyxQelJournalItem(HyxQelJournalList* father, Type, HyxGeometry*, HyxQelJournalInfo* info = nullptr);
  ~HyxQelJournalItem() override;

  Type GetType() const override { return GetActiveMode() ? _type : None; }
  HyxQelJournalItem* CastToReportItem() override { return this; }
  void Dump(HyxQelOutput&, int indent) override;
  void Dump(std::ostream&, int indent) override;
  HyxQelJournal* Duplicate(HyxQelJournalList* target, int withOlder) const override;
  HyxQelJournal* DuplicateItem(HyxQelJournalList* target) const { return Duplicate(target, 0); }
  void MakeAttributesFollow(const HyxQelAttrId*) override {}
  int ForgetObjects(const HyxListPtrHyxGeometry&) override;

  // These read the report whether it is active or not. They answer null for a report of another type.
  const Objects* GetConstructionObjects() const;   // of a Creation: what it was built from
  HyxGeometry* GetConstructedObject() const;       // of a Creation
  const Objects* GetOldObjects() const;            // of a Modification, Subdivision or Absorption
  const Objects* GetNewObjects() const;
  const Objects* GetDeletedObjects() const;   // of a Deletion
  // The first object of an active report of any type that has just that one; null otherwise.
  HyxGeometry* GetKeptObject() const;
  // The object of a Copy or NoCopy, and its image. A report without one raises HyxFatalError.
  HyxGeometry* GetCopiedObject() const;
  HyxGeometry* GetCopiedIntoObject() const;

  // Whatever the type.
  const Objects& GetFirstObjs() const { return _firsts; }
  const Objects& GetLastObjs() const { return _lasts; }
  void GetFirstObjs(HyxListPtrHyxGeometry&) const;
  void GetLastObjs(HyxListPtrHyxGeometry&) const;

  HyxQelJournalInfo* GetAssociatedInfo() const { return _info; }   // null when there is none
  void SetAssociatedInfo(const HyxQelJournalInfo*);
  // The last objects of a report that is made a Creation go into Creations of their own, but for one.
  void ChangeType(Type);
  void ForgetConstructionObjects();   // of a Creation

  bool IsKeptForGN() const { return _isKeptForGN; }
  void SetKeptForGN() { _isKeptForGN = true; }
  unsigned GetDebugIdentifier() const { return _debugIdentifier; }   // counts the reports of the process from 1
  static unsigned _SessionBorn;

  // Prints the names of objects, as "[CartesianPoint_3, Line_4]".
  void DumpTags(HyxQelOutput&, const HyxListPtrHyxGeometry&) const;
  void DumpTags(std::ostream&, const HyxListPtrHyxGeometry&) const;

  virtual void Stream(HyxQelStream&) const;
  // Reads a report, and puts it into the list unless that is null. The first objects are looked up in the first factory
  // and the last objects in the second. When one of them isn't there, the report is dropped and the answer is null.
  static HyxQelJournalItem* UnStream(HyxQelJournalList*, HyxGeoFactory* first, HyxGeoFactory* last, HyxQelStream&);
  static HyxQelJournalItem* UnStream(HyxQelJournalList*, HyxGeoFactory*, HyxQelStream&);

protected:
  virtual void _UnStream(HyxQelStream&) {}   // for derived classes

  // Appends to `bad` the objects that are no face, edge or vertex. Answers 1 when there is none. With `verbose`, it
  // says so on the standard trace output.
  int CheckCellTypes(HyxListPtrHyxGeometry& bad, int verbose);

private:
  friend HyxQelJournalList;

  // Takes over both lists.
  HyxQelJournalItem(Type, Objects&& firsts, Objects&& lasts, HyxQelJournalInfo*);

  void Classify();
  Type TypeOfChange() const;
  bool LacksObjects() const;   // too few for its type
  bool LacksSubject() const;   // has forgotten what it was about
  void ReportFurtherCreations();
  int Forget(HyxPointerTally& unwanted);   // as ForgetObjects

  Type _type;
  bool _isKeptForGN = false;
  unsigned _debugIdentifier = ++std::atomic_ref(_SessionBorn);
  HyxQelJournalInfo* _info;
  Objects _firsts, _lasts;   // with a use on each, and without nulls
};
