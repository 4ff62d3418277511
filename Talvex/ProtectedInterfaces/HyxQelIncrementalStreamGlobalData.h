#pragma once
#include "HyxQelHashTable.h"
#include "HyxRawColl.h"

class HyxGeoFactory;
class HyxQelObject;

// What happened in a factory since its last save.
struct HyxQelIncrementalStreamStatisticsData {
  // Counted as it happens. A change counts when it is the object's first.
  unsigned _NbNewObjects = 0, _NbRemovedObjects = 0;
  unsigned _NbModifiedEvents = 0, _NbSharpnessEvents = 0, _NbLyingOnEvents = 0;

  // As UpdateStatisticsData found them.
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

  // From the setting TestOperatorMode.
  int GetTestMode() const { return _TestMode; }
  bool IsFeatureTestMode() const { return _TestMode == 0; }
  bool IsSingleOperatorTestMode() const { return _TestMode == 1; }
  bool IsMultiOperatorsTestMode() const { return _TestMode == 2; }

  // A null object is fatal.
  void AppendNewObject(HyxQelObject*);   // only counted, unless several operators are tested
  void AppendModifiedObject(HyxQelObject* object) { _Statistics._NbModifiedEvents += Record(object, _ModifiedObjects); }
  void AppendSharpnessChange(HyxQelObject* object) {
    _Statistics._NbSharpnessEvents += Record(object, _ModifiedObjects);
  }
  void AppendLyingOnChange(HyxQelObject* object) { _Statistics._NbLyingOnEvents += Record(object, _ModifiedObjects); }
  void AppendModifiedLinkedObjects(HyxQelObject* object) { Record(object, _ModifiedLinkedObjects); }
  void AppendAttribute(HyxQelObject* object) { Record(object, _AttributeObjects); }
  void AppendTopoNoFrozen(HyxQelObject* object) { Record(object, _TopoNoFrozenObjects); }
  void RemoveAttribute(HyxQelObject*);
  void RemoveFromAll(HyxQelObject*);   // its tag stays in the sets, and leads to no object any more. Null allowed

  // In order, duplicates kept. Positions count from 1, and a wrong one is fatal.
  void AppendDeletedTag(int tag) { _DeletedTags.Append(tag); }
  int GetNumberOfDeletedObjects() const { return _DeletedTags.Size(); }
  unsigned GetDeletedTag(int position) const { return _DeletedTags[position]; }
  void AppendUndoLogTag(int tag) { _UndoLogTags.Append(tag); }
  int GetNumberOfUndoLogObjects() const { return _UndoLogTags.Size(); }
  unsigned GetUndoLogTag(int position) const { return _UndoLogTags[position]; }

  HyxQelObject* GetObject(unsigned tag) const;   // of a tag in the sets below; null once it is removed

  void UpdateStatisticsData();
  const HyxQelIncrementalStreamStatisticsData* GetIncrementalStreamStatisticsData() const { return &_Statistics; }
  unsigned GetNbEstimatedObjectsToSave();   // updates the statistics

  HyxQelTagHashTable _NewObjects;
  HyxQelTagHashTable _ModifiedObjects;         // also in their sharpness or in what they lie on
  HyxQelTagHashTable _ModifiedLinkedObjects;   // something that they depend on has changed
  HyxQelTagHashTable _AttributeObjects;        // saved already, and given an attribute since
  HyxQelTagHashTable _TopoNoFrozenObjects;

private:
  bool Record(HyxQelObject*, HyxQelTagHashTable&);   // whether its tag is new there

  HyxGeoFactory* _Factory;   // not counted
  int _TestMode;
  HyxQelMapHyxULONGPTR _TagToObject;
  HyxRawCollHyxULONG32 _DeletedTags, _UndoLogTags;
  HyxQelIncrementalStreamStatisticsData _Statistics;
};
