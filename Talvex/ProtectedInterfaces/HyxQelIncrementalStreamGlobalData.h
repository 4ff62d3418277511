#pragma once
#include "HyxQelHashTable.h"
#include "HyxRawColl.h"

class HyxGeoFactory;
class HyxQelObject;

// What happened in a factory since its last save.
struct HyxQelIncrementalStreamStatisticsData {
  // These are counted as things happen. Only the first change of an object counts.
  unsigned _NbNewObjects = 0, _NbRemovedObjects = 0;
  unsigned _NbModifiedEvents = 0, _NbSharpnessEvents = 0, _NbLyingOnEvents = 0;

  // These hold what the last call of UpdateStatisticsData found.
  unsigned _NbDeletedObjects = 0, _NbUndoLogObjects = 0;
  unsigned _NbModifiedObjects = 0, _NbModifiedLinkedObjects = 0, _NbAttributeObjects = 0, _NbTopoNoFrozenObjects = 0;
  unsigned _NbEstimatedObjectsToSave = 0;
};

// The changes of one factory, by tag, for saves that write only the difference. It holds no reference on any object,
// and has no lock. The shared data owns it, from HyxQelContainer::StartIncrementalStream on.
class HyxQelIncrementalStreamGlobalData {
public:
  explicit HyxQelIncrementalStreamGlobalData(HyxGeoFactory*);
  virtual ~HyxQelIncrementalStreamGlobalData() = default;

  HyxGeoFactory* GetIncStrFactory() const { return _Factory; }

  // The test mode is the value of the setting TestOperatorMode.
  int GetTestMode() const { return _TestMode; }
  bool IsFeatureTestMode() const { return _TestMode == 0; }
  bool IsSingleOperatorTestMode() const { return _TestMode == 1; }
  bool IsMultiOperatorsTestMode() const { return _TestMode == 2; }

  // The operations that append an object note a change to it. For them and for RemoveAttribute a null object is fatal.
  // A new object is only counted, and noted in _NewObjects only if IsMultiOperatorsTestMode.
  void AppendNewObject(HyxQelObject*);
  void AppendModifiedObject(HyxQelObject* object) { _Statistics._NbModifiedEvents += Record(object, _ModifiedObjects); }
  void AppendSharpnessChange(HyxQelObject* object) {
    _Statistics._NbSharpnessEvents += Record(object, _ModifiedObjects);
  }
  void AppendLyingOnChange(HyxQelObject* object) { _Statistics._NbLyingOnEvents += Record(object, _ModifiedObjects); }
  void AppendModifiedLinkedObjects(HyxQelObject* object) { Record(object, _ModifiedLinkedObjects); }
  void AppendAttribute(HyxQelObject* object) { Record(object, _AttributeObjects); }
  void AppendTopoNoFrozen(HyxQelObject* object) { Record(object, _TopoNoFrozenObjects); }
  void RemoveAttribute(HyxQelObject*);

  // Forgets an object that is removed. Its tag stays in the sets, but GetObject no longer finds it. Null does nothing.
  void RemoveFromAll(HyxQelObject*);

  // The deleted tags and those of the undo log are two lists in order of arrival, which keep duplicates. Positions
  // count from 1, and a wrong one is fatal.
  void AppendDeletedTag(int tag) { _DeletedTags.Append(tag); }
  int GetNumberOfDeletedObjects() const { return _DeletedTags.Size(); }
  unsigned GetDeletedTag(int position) const { return _DeletedTags[position]; }
  void AppendUndoLogTag(int tag) { _UndoLogTags.Append(tag); }
  int GetNumberOfUndoLogObjects() const { return _UndoLogTags.Size(); }
  unsigned GetUndoLogTag(int position) const { return _UndoLogTags[position]; }

  // Answers the object of a tag that stands in one of the sets of tags, and null once that object is removed.
  HyxQelObject* GetObject(unsigned tag) const;

  void UpdateStatisticsData();
  const HyxQelIncrementalStreamStatisticsData* GetIncrementalStreamStatisticsData() const { return &_Statistics; }
  unsigned GetNbEstimatedObjectsToSave();   // updates the statistics

  HyxQelTagHashTable _NewObjects;
  HyxQelTagHashTable _ModifiedObjects;         // also in their sharpness or in what they lie on
  HyxQelTagHashTable _ModifiedLinkedObjects;   // something that they depend on has changed
  HyxQelTagHashTable _AttributeObjects;        // saved already, and given an attribute since
  HyxQelTagHashTable _TopoNoFrozenObjects;

private:
  // Adds the tag of the object to the set, and answers whether it is new there.
  bool Record(HyxQelObject*, HyxQelTagHashTable&);

  HyxGeoFactory* _Factory;   // no reference is held on it
  int _TestMode;
  HyxQelMapHyxULONGPTR _TagToObject;
  HyxRawCollHyxULONG32 _DeletedTags, _UndoLogTags;
  HyxQelIncrementalStreamStatisticsData _Statistics;
};
