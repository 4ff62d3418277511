#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelJournal.h"
#include "HyxSoftwareConfiguration.h"
#include <atomic>
#include <memory>

class HyxGeoFactory;
class HyxGeometry;
class HyxListPtrHyxQelJournal;
class HyxListPtrHyxQelJournalInfo;
class HyxQelJournalFilter;
class HyxQelJournalGraph;
class HyxQelJournalInfo;
class HyxQelStream;

// What HyxQelJournalList::FindFirsts and FindLasts look for. Searches always follow modifications, subdivisions and
// absorptions.
enum HyxQelJournalRequest : int {
  HyxQelJournalEnds = 0,               // the ends of the search that aren't deleted
  HyxQelJournalEndsOfCreations = 1,    // the same, following creations too
  HyxQelJournalLastsOfCreations = 2,   // for FindLasts as EndsOfCreations, for FindFirsts as Ends
  HyxQelJournalAllObjects = 3,         // every object on the way, deleted or not
  HyxQelJournalCreatedObjects = 4,     // for FindLasts: the created objects, following creations too
  HyxQelJournalDeletedFirsts = 5       // for FindFirsts as EndsOfCreations, with deleted ends
};

// A journal: reports and nested lists, the newest first. An operator reports here what it does to objects. Its caller
// asks where an object came from and what is left of another, and compacts the journal to the net effect.
//
//   HyxQelJournalList* journal = HyxQelCreateDefaultJournalList();
//   ...                                      // an operator reports into it
//   journal->Tass();
//   HyxListPtrHyxGeometry left;
//   journal->FindLasts(curve, left, HyxQelJournalEnds);
//   journal->Release();
//
// The journal follows the level of a software configuration, which it shares with the lists that are nested in it. A
// list may have a second one of its own, its internal journal, for reports apart from the others.
class HyxQelJournalList : public HyxQelJournal {
public:
  HyxDeclareClassPool(HyxQelJournalList, 5, hyxqelPoolTEMP)

  HyxQelJournalList();
  explicit HyxQelJournalList(HyxQelJournalList* father);
  // The configuration has no influence when there is a father. Null without one raises HyxTalvexInternalError.
  HyxQelJournalList(HyxSoftwareConfiguration*, HyxQelJournalList* father);
  ~HyxQelJournalList() override;

  // Reports. Each becomes the newest entry, and merges with no earlier one. HyxQelJournalItem says how its type is
  // found.
  void Report(Type, const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
              HyxQelJournalInfo* info = nullptr);
  // As Report, and answers the new report. When the filter leaves none of the first objects there is no report: the
  // answer is null, and `info` remains the caller's.
  HyxQelJournalItem* ReportPrivate(Type, const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
                                   HyxQelJournalInfo* info = nullptr);
  void ReportCreation(const HyxListPtrHyxGeometry& firsts, HyxGeometry* created, HyxQelJournalInfo* info = nullptr);
  void ReportDeletion(const HyxListPtrHyxGeometry& objects, HyxQelJournalInfo* info = nullptr);
  void ReportUnspecModify(const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
                          HyxQelJournalInfo* info = nullptr);
  void ReportKeeping(HyxGeometry*);                      // the filter doesn't apply; null is fatal
  void ReportCopy(Type, HyxGeometry*, HyxGeometry*) {}   // has no effect
  // Reports into the internal journal, which it makes when there is none. Answers 0, or a failure when the report is
  // inactive.
  HRESULT ReportInternal(Type, const HyxListPtrHyxGeometry& firsts, const HyxListPtrHyxGeometry& lasts,
                         HyxQelJournalInfo* info = nullptr);

  // Entries. The list takes over the caller's reference on what is inserted. An entry that a list holds already raises
  // HyxTalvexInputError, and so does a list that this one is nested in.
  void InsertItem(HyxQelJournalItem*, unsigned char order = 1);   // as the newest entry for 1, else as the oldest
  void InsertJournal(HyxQelJournalList*);
  // Takes an entry of this very list out, which the caller releases. With `unlink` 0, Next and Last still answer the
  // neighbours that it had, as long as these exist. With `trace`, the standard trace output gets the list before and
  // after. `fromLast` has no effect.
  void RemoveReport(HyxQelJournal*, int trace = 0, int fromLast = 0, int unlink = 1);
  void ClearFrom(HyxQelJournal*);                             // removes this entry and all older ones, or all for null
  HyxQelJournal* Next(const HyxQelJournal*) const;            // the next older entry; the newest for null
  HyxQelJournal* Last(const HyxQelJournal*) const;            // the next newer entry; the oldest for null
  bool IsEmbedded() const { return GetFather() || _older; }   // a list holds it, or it was taken out without `unlink`

  // Queries. An object that no report names is its own origin and its own end. An object that is reported as one of its
  // own pieces is no longer found among them.
  void FindFirsts(HyxGeometry*, HyxListPtrHyxGeometry& firsts, HyxQelJournalRequest);
  // Appends the information of the object itself, or null, to `infos`, unless that is null.
  void FindFirsts(HyxGeometry*, HyxListPtrHyxGeometry& firsts, HyxQelJournalRequest,
                  HyxListPtrHyxQelJournalInfo* infos);
  void FindLasts(HyxGeometry*, HyxListPtrHyxGeometry& lasts, HyxQelJournalRequest);
  // Appends the information of each object found, or null, to `infos`, unless that is null.
  void FindLasts(HyxGeometry*, HyxListPtrHyxGeometry& lasts, HyxQelJournalRequest, HyxListPtrHyxQelJournalInfo* infos);
  // Whether the object itself is reported as deleted. One of which all pieces were deleted counts so only after Tass.
  unsigned char IsDeleted(HyxGeometry*);
  // Whether an object was created from this one or what it became, or this one was created itself.
  unsigned char TrackObjectCreation(HyxGeometry*) const;
  const HyxQelJournalInfo* TrackObjectInfo(HyxGeometry*);   // the first one along what became of the object, or null
  // Fill the list with the active reports that name the object, or an object of that HyxGeometricType, the newest
  // first.
  void SearchReportsAbout(HyxGeometry*, HyxListPtrHyxQelJournal&);
  void SearchReportsAbout(unsigned type, HyxListPtrHyxQelJournal&);

  // Compaction: replaces the reports by the fewest that have the same net effect. A journal that is compacted in steps
  // may forget an origin that it keeps when it is compacted once, at the end. Where an object became another one that
  // was also created from it, only the creation is left: FindLasts finds the other one before, and not afterwards.
  void Tass();
  // Leaves this list as it is, and adds the reports to the target. The net effect of internal journals, if there are
  // any, replaces what the internal journal of the target had.
  void TassIn(HyxQelJournalList* target);
  void TassInternalJournal();
  bool IsTassed() const;   // compacted, and unchanged since

  // The internal journal.
  HyxQelJournalList* CreateInternalJournal();   // answers the one that is there, if any
  HyxQelJournalList* GetInternalJournal() const { return _internalJournal; }
  // Takes over the caller's reference. The former internal journal, if any, is the caller's from then on. The errors
  // are those of InsertJournal.
  void SetInternalJournal(HyxQelJournalList*);
  // Copies the internal journal, if there is one, into `copy`, which must be null before.
  HRESULT CopyInternalJournals(HyxQelJournalList*& copy, unsigned char) const;

  HyxSoftwareConfiguration* GetConfiguration() const { return _configuration.get(); }
  void SetConfiguration(HyxSoftwareConfiguration*);
  unsigned GetDebugIdentifier() const { return _debugIdentifier; }   // counts the lists of the process from 1
  static unsigned _SessionBorn;

  // With a filter, reports keep only those first objects that it holds. The list doesn't own it.
  void SetFilter(HyxQelJournalFilter* filter) { _filter = filter; }
  HyxQelJournalFilter* GetFilter() const { return _filter; }
  void RemoveFilter() { _filter = nullptr; }
  void InstallFilter() {}   // has no effect

  // The current journal of the process. OpenJournal makes it when there is none, and CloseJournal deletes it.
  static HyxQelJournalList* OpenJournal();
  static void CloseJournal();
  static HyxQelJournalList* GetJournal() { return _pTheUniqueJournal; }
  static void SetJournal(HyxQelJournalList* journal) { _pTheUniqueJournal = journal; }
  static HyxQelJournalList* _pTheUniqueJournal;

  // Streams. The journal names its objects by their tags, so it is saved with their model: in a file beside it, or in
  // an attribute of the factory (HyxQelStreamAttribute.h). The Stream of the attribute saves the net effect, since the
  // objects of the steps in between may be gone, and the last line is for UnStream:
  //
  //   const HyxKeptJournal<HyxQelJournalList> net(journal->Duplicate(nullptr, 0)->CastToReportList());
  //   net->Tass();
  //   net->StreamContent(stream.GetAssociatedContainer()->GetGeoFactory(), stream);
  //
  //   journal = HyxQelJournalList::UnStreamContent(nullptr, stream.GetAssociatedContainer()->GetGeoFactory(), stream);
  //
  // Objects that were removed before the save are left out. A report is lost when all of its first objects were, or all
  // of its last ones, or when one of the others isn't in the factory that the journal is read into. A program that
  // lacks the class of the attribute saves its data as it was loaded. So if it calls HyxQelContainer::TassTags, which
  // gives the objects new tags, the journal names other objects from then on. Damaged data raises an error, and leaves
  // nothing behind.

  // Writes the list with its configuration and its internal journal.
  virtual void Stream(HyxGeoFactory*, HyxQelStream&);
  // Reads what Stream wrote, and puts it into `father`, or answers it to the caller when that is null. The entries come
  // in the opposite order. The first objects of the reports are looked up in the first factory and the last objects in
  // the second; null raises HyxFatalError.
  static HyxQelJournalList* UnStream(HyxQelJournalList* father, HyxGeoFactory* first, HyxGeoFactory* second,
                                     HyxQelStream&);
  static HyxQelJournalList* UnStream(HyxQelJournalList* father, HyxGeoFactory*, HyxQelStream&);
  // Writes the entries alone.
  void StreamContent(HyxGeoFactory*, HyxQelStream&);
  // Reads what StreamContent wrote into a new list, which belongs to the caller. The entries come in the same order,
  // and those of nested lists in the opposite one. The list given has no effect.
  static HyxQelJournalList* UnStreamContent(HyxQelJournalList*, HyxGeoFactory*, HyxQelStream&);

  Type GetType() const override { return GetActiveMode() ? List : None; }
  HyxQelJournalList* CastToReportList() override { return this; }
  void Dump(HyxQelOutput&, int indent) override;
  void Dump(std::ostream&, int indent) override;
  void DumpInternal(HyxQelOutput&, int indent);   // with the internal journals
  HyxQelJournal* Duplicate(HyxQelJournalList* target, int withOlder) const override;
  void MakeAttributesFollow(const HyxQelAttrId*) override;
  int ForgetObjects(const HyxListPtrHyxGeometry&) override;

protected:
  virtual void _Stream(HyxGeoFactory*, HyxQelStream&);
  virtual void _UnStream(HyxGeoFactory*, HyxQelStream&);
  void ReportChanged();   // tells this list and those around it that their entries have changed

private:
  friend HyxQelJournal;
  friend HyxQelJournalItem;
  friend class HyxQelJournalReader;

  // The order of inserted entries that are read from a stream: 1 makes each the newest, another value the oldest.
  unsigned char GetInsertOrder() const { return _insertOrder; }
  void SetInsertOrder(unsigned char order) { _insertOrder = order; }
  void InsertJournalAtLast(HyxQelJournalList*);

  void Insert(HyxQelJournalList*, unsigned char order);
  void Adopt(HyxQelJournalList&, unsigned char order);
  void Link(HyxQelJournal&, unsigned char order);
  void Unlink(HyxQelJournal&);
  void EntriesRemoved();
  [[noreturn]] static void RefuseInsertion();
  bool IsInside(const HyxQelJournalList&) const;
  HyxQelJournal* HandOverEntries(HyxQelJournal* chain);
  static void ReleaseEntries(HyxQelJournal* chain);

  HyxQelJournalItem* Take(HyxQelJournalItem*);
  void NoteReport(HyxQelJournalItem&);

  struct Copying;
  HyxKeptJournal<HyxQelJournalList> CopyAlone() const;
  void CopyState(const HyxQelJournalList&);

  bool HasInternalLevel() const;          // the level has internal journals
  HyxQelJournalGraph& GetGraph() const;   // up to date
  int GetGraphLevel() const;
  void TellAround();
  void CompactInto(HyxQelJournalList& target);   // which may be this list
  void ReplaceEntries(const HyxQelJournalGraph&);
  void MarkTassed();   // with the internal journal

  bool _isTassed = true;            // compacted, and unchanged since
  bool _isInternalTassed = false;   // the same for the internal journal
  bool _isTassing = false;          // changes are those of a compaction
  mutable bool _isGraphOld = false;
  unsigned char _insertOrder = 1;
  // How often a journal of the process was compacted, or got a graph that is current.
  static std::atomic<unsigned long> _renewals;
  unsigned long _toldAt = 0;   // the number of renewals when this list last told those around it of a change
  unsigned _debugIdentifier = ++std::atomic_ref(_SessionBorn);
  HyxQelJournalFilter* _filter = nullptr;
  HyxQelJournal* _newest = nullptr;
  HyxQelJournal* _oldest = nullptr;
  mutable std::unique_ptr<HyxQelJournalGraph> _graph;      // made by the first query
  mutable const HyxQelJournal* _newestInGraph = nullptr;   // the graph may lack newer entries, or all for null
  HyxKept<HyxSoftwareConfiguration> _configuration;
  HyxQelJournalList* _internalJournal = nullptr;
  HyxQelJournalList* _owner = nullptr;   // the list that this one is the internal journal of
};

// A new journal at the newest level, which the caller releases.
HyxQelJournalList* HyxQelCreateDefaultJournalList();

// A compacted copy that keeps only the reports whose last objects are all among the results. It belongs to the caller.
HyxQelJournalList* HyxQelExtractJournal(HyxQelJournalList*, const HyxListPtrHyxGeometry& results);
