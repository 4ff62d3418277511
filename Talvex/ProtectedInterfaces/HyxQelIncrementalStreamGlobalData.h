#pragma once
#include "HyxError.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxQelHashTable.h"
#include "HyxQelObjectHashTable.h"
#include "HyxRawColl.h"
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class HyxGeoFactory;
class HyxListPtrHyxQelStream;
class HyxQelStream;

// What happened in a factory since its last save.
struct HyxQelIncrementalStreamStatisticsData {
  // These are counted as things happen. Only the first change of an object counts.
  unsigned _NbNewObjects = 0, _NbRemovedObjects = 0;
  unsigned _NbModifiedEvents = 0, _NbSharpnessEvents = 0, _NbLyingOnEvents = 0;

  // These hold what the last call of UpdateStatisticsData found.
  unsigned _NbDeletedObjects = 0, _NbUndoLogObjects = 0;
  unsigned _NbModifiedObjects = 0, _NbModifiedLinkedObjects = 0, _NbAttributeObjects = 0, _NbTopoNoFrozenObjects = 0;
  unsigned _NbPermanentObjects = 0, _NbLimitCompactSupports = 0;
  unsigned _NbEstimatedObjectsToSave = 0;

  // These tell of the last save, and the third one of the last ordinary save that a self-check has made.
  unsigned _NbObjectsInContainer = 0, _NbSavedObjectsInIncSave = 0;
  unsigned _NbStdStreamObjects = 0;
};

// What the next save has to write, or to take out of the model, by tag.
struct HyxQelChangesSinceSave {
  // New objects stand in GetPersistencyChanges (below). Here they are noted only in the test mode of several operators.
  HyxQelTagHashTable _NewObjects;
  HyxQelTagHashTable _ModifiedObjects;         // also in their sharpness or in what they lie on
  HyxQelTagHashTable _ModifiedLinkedObjects;   // something that they depend on has changed
  HyxQelTagHashTable _AttributeObjects;        // saved with attributes, which change without telling anybody
  HyxRawCollHyxULONG32 _DeletedTags, _UndoLogTags;
  bool _LacksSome = false;   // there was no memory to note one
};

// The changes of one factory, by tag, for saves that write only the difference. It holds no reference on any object,
// and has no lock. The shared data owns it, from HyxQelContainer::StartIncrementalStream on.
//
// The saves of a factory form a chain: the first one is whole, and each later one is an increment, which holds what has
// changed since the one before (HyxQelStreamQelImpl::Serialize_Incremental). Once a save has chosen its objects, the
// records begin anew, and an object that it has written counts as saved (HyxQelObject::WasIncrementallySaved): what
// changes after that belongs to the next save. A save that fails puts all this back (HyxQelChainSave), and one that
// only a self-check reads leaves it as it is.
class HyxQelIncrementalStreamGlobalData : public HyxQelChangesSinceSave {
public:
  explicit HyxQelIncrementalStreamGlobalData(HyxGeoFactory*);
  // Writes the number of saves on the trace, and under the setting ActiveIncrementalStreamTrace the types that they
  // have written.
  virtual ~HyxQelIncrementalStreamGlobalData();
  HyxQelIncrementalStreamGlobalData(const HyxQelIncrementalStreamGlobalData&) = delete;

  HyxGeoFactory* GetIncStrFactory() const { return _Factory; }

  // The test mode is the value of the setting TestOperatorMode.
  int GetTestMode() const { return _TestMode; }
  bool IsFeatureTestMode() const { return _TestMode == 0; }
  bool IsSingleOperatorTestMode() const { return _TestMode == 1; }
  bool IsMultiOperatorsTestMode() const { return _TestMode == 2; }

  // The operations that append an object note a change to it, and those that append a tag that its object has gone.
  // They don't fail for want of memory: some is kept for them, and once that is used up, the next save is whole.
  //
  // For those that append an object, or remove it from one list, a null object is fatal.
  void AppendNewObject(HyxQelObject*);
  void AppendModifiedObject(HyxQelObject* object) { _Statistics._NbModifiedEvents += Record(object, _ModifiedObjects); }
  void AppendSharpnessChange(HyxQelObject* object) {
    _Statistics._NbSharpnessEvents += Record(object, _ModifiedObjects);
  }
  void AppendLyingOnChange(HyxQelObject* object) { _Statistics._NbLyingOnEvents += Record(object, _ModifiedObjects); }
  void AppendModifiedLinkedObjects(HyxQelObject* object) { Record(object, _ModifiedLinkedObjects); }
  void AppendAttribute(HyxQelObject* object) { Record(object, _AttributeObjects); }
  void AppendTopoNoFrozen(HyxQelObject* object) { Record(object, _TopoNoFrozenObjects); }
  void AppendPermanentStreamObjects(HyxQelObject* object) { Record(object, _PermanentStreamObjects); }
  void AppendObjectOfOldVersion(HyxQelObject* object) { Record(object, _ObjectsOfOldVersion); }
  void RemoveAttribute(HyxQelObject*);
  void RemoveTopoNoFrozen(HyxQelObject*);
  void RemovePermanentStreamObjects(HyxQelObject*);

  // Notes an object that the next save may have to make persistent, or to write because it is persistent: a new one, or
  // one that has become explicit, persistent or transient.
  void AppendPersistencyChange(HyxQelObject*);
  const HyxQelObjectHashTable& GetPersistencyChanges() const { return _PersistencyChanges; }

  // Forgets an object that is removed, for good. Its tag stays in the sets, but GetObject no longer finds it. Null does
  // nothing.
  void RemoveFromAll(HyxQelObject*);

  // The deleted tags and those of the undo log are two lists in order of arrival, which keep duplicates. Positions
  // count from 1, and a wrong one is fatal.
  void AppendDeletedTag(int tag);
  int GetNumberOfDeletedObjects() const { return _DeletedTags.Size(); }
  unsigned GetDeletedTag(int position) const { return _DeletedTags[position]; }
  void CleanDeletedList() { _DeletedTags.RemoveAll(); }
  void AppendUndoLogTag(int tag);
  int GetNumberOfUndoLogObjects() const { return _UndoLogTags.Size(); }
  unsigned GetUndoLogTag(int position) const { return _UndoLogTags[position]; }
  const HyxRawCollHyxULONG32& GetUndoLogTags() const { return _UndoLogTags; }
  void CleanUndoLogList() { _UndoLogTags.RemoveAll(); }

  // Answers the object of a tag that stands in one of the sets of tags, and null once that object is removed.
  HyxQelObject* GetObject(unsigned tag) const;

  // Notes that the record of `user` holds its limits in a form that only the present state of `support` explains. A
  // change of the support then brings the user along. Nothing is noted for a user that counts as saved. A null object
  // is fatal.
  void AppendObjectsWithLimitCompact(HyxQelObject* user, HyxQelObject* support);
  // Appends the users of a support in the order in which they were noted, with null for each that is removed.
  void GetLimitCompactObjectInAssocList(unsigned supportTag, HyxListPtrHyxQelObject& users) const;

  // The federators that a test of a single operator works on.
  void AppendFederatorTag(int tag) { _FederatorTags.Append(tag); }
  void AppendFederatorObject(HyxQelObject* object) { _FederatorObjects.Append(object); }
  const HyxRawCollHyxULONG32& GetFederatorTags() const { return _FederatorTags; }
  const HyxListPtrHyxQelObject& GetFederatorObjects() const { return _FederatorObjects; }
  void CleanFederatorsList();

  // The saves of the chain so far.
  void IncrementalSaveCounterUp() { ++_NumberOfIncrementalSave; }
  void ResetSaveNumber() { _NumberOfIncrementalSave = 0; }
  unsigned GetNumberOfIncrementalSave() const { return _NumberOfIncrementalSave; }
  // Tells whether the next save can be an increment.
  bool HasBeenSavedIncrementally() const { return _NumberOfIncrementalSave > 0 && !_LacksSome; }
  // The checksum of the newest stream, which that of the next increment goes on from. It is 0 for a stream without one.
  void SetLastChecksum(unsigned long long sum) { _LastChecksum = sum; }
  unsigned long long GetLastChecksum() const { return _LastChecksum; }

  // In check mode each save also leaves a copy of its stream here, so that the self-check can load the whole chain. The
  // mode must be set before the chain begins.
  void SetCheckMode(bool on) { _CheckMode = on; }
  bool IsInCheckMode() const { return _CheckMode; }
  void KeepIncrement(HyxQelStream*);
  // Appends the copies, the oldest first. They belong to this object, and are read streams. Answers E_FAIL when there
  // are none.
  HRESULT GetPreviousIncrementsList(HyxListPtrHyxQelStream&) const;
  void CleanIncrementList();

  void UpdateStatisticsData();
  HyxQelIncrementalStreamStatisticsData* GetIncrementalStreamStatisticsData() { return &_Statistics; }
  const HyxQelIncrementalStreamStatisticsData* GetIncrementalStreamStatisticsData() const { return &_Statistics; }
  unsigned GetNbEstimatedObjectsToSave();   // updates the statistics
  void SetNbObjectsInContainer(int count) { _Statistics._NbObjectsInContainer = count; }
  void SetNbSavedObjectsInIncSave(int count) { _Statistics._NbSavedObjectsInIncSave = count; }
  // The types of all objects that the saves have written. Null is ignored.
  void AppendStreamedObjectType(HyxQelObject*);
  const std::unordered_set<short>& GetStreamedObjectType() const { return _StreamedObjectTypes; }

  // Forgets what has changed, and answers it. RestoreChanges takes it back, beside what has changed since. It never
  // raises: if memory lacks for all that, the next save is whole.
  HyxQelChangesSinceSave ForgetChanges() {
    return std::exchange(static_cast<HyxQelChangesSinceSave&>(*this), HyxQelChangesSinceSave());
  }
  void RestoreChanges(HyxQelChangesSinceSave&& former);
  // To be called when a save is stored, and needs no memory. In a test of a single operator it ends the chain.
  void ResetAfterSave();
  // Forgets the chain, but not what has changed: the next save begins a new one.
  void ResetAll();

  // These two hold objects that every increment writes.
  HyxQelTagHashTable _TopoNoFrozenObjects;
  HyxQelTagHashTable _PermanentStreamObjects;

  // Objects whose record is of an older version, which may hold less of them. When a save of the chain has a newer
  // version than the one before, it writes them again.
  HyxQelTagHashTable _ObjectsOfOldVersion;
  int _LastVersion = 0;         // of the last save
  bool _IsBeingSaved = false;   // a save of the chain is running, and another one would ruin it

private:
  // A copy of a stream, with the bytes that it reads.
  struct Increment {
    std::vector<unsigned char> bytes;
    std::unique_ptr<HyxQelStream> stream;
  };

  template <class Work> void Note(Work);
  // Adds the tag of the object to the set, and answers whether it is new there.
  bool Record(HyxQelObject*, HyxQelTagHashTable&);

  HyxGeoFactory* _Factory;   // no reference is held on it
  int _TestMode;
  bool _CheckMode = false;
  unsigned _NumberOfIncrementalSave = 0;
  unsigned long long _LastChecksum = 0;
  std::vector<Increment> _Increments;
  HyxQelObjectHashTable _PersistencyChanges;
  HyxQelMapHyxULONGPTR _TagToObject;
  std::unordered_map<unsigned, std::vector<unsigned>> _LimitCompactAssoc;   // from support to users
  HyxRawCollHyxULONG32 _FederatorTags;
  HyxListPtrHyxQelObject _FederatorObjects;
  HyxQelIncrementalStreamStatisticsData _Statistics;
  std::unordered_set<short> _StreamedObjectTypes;
};
