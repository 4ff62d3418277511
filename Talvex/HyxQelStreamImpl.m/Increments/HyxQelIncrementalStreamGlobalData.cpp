#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelObject.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"

namespace {

// The object's tag as an item of a tag set.
void* TagItem(const HyxQelObject* object) {
  if (!object) HyxQelnull();
  return reinterpret_cast<void*>(std::uintptr_t(object->GetPersistentTag()));
}

}

HyxQelIncrementalStreamGlobalData::HyxQelIncrementalStreamGlobalData(HyxGeoFactory* factory)
    : _Factory(factory), _TestMode(HyxSettings::Get().TestOperatorMode) {}

void HyxQelIncrementalStreamGlobalData::AppendNewObject(HyxQelObject* object) {
  if (!object) HyxQelnull();
  ++_Statistics._NbNewObjects;
  if (IsMultiOperatorsTestMode()) Record(object, _NewObjects);
}

void HyxQelIncrementalStreamGlobalData::RemoveAttribute(HyxQelObject* object) {
  _AttributeObjects.Remove(TagItem(object));
}

void HyxQelIncrementalStreamGlobalData::RemoveFromAll(HyxQelObject* object) {
  if (!object) return;
  ++_Statistics._NbRemovedObjects;
  _TagToObject.Remove(object->GetPersistentTag());
}

HyxQelObject* HyxQelIncrementalStreamGlobalData::GetObject(unsigned tag) const {
  unsigned long long address = 0;
  _TagToObject.Locate(tag, address);
  return reinterpret_cast<HyxQelObject*>(address);
}

void HyxQelIncrementalStreamGlobalData::UpdateStatisticsData() {
  HyxQelIncrementalStreamStatisticsData& s = _Statistics;
  s._NbDeletedObjects = _DeletedTags.Size();
  s._NbUndoLogObjects = _UndoLogTags.Size();
  s._NbModifiedObjects = _ModifiedObjects.Size();
  s._NbModifiedLinkedObjects = _ModifiedLinkedObjects.Size();
  s._NbAttributeObjects = _AttributeObjects.Size();
  s._NbTopoNoFrozenObjects = _TopoNoFrozenObjects.Size();
  const unsigned changes = s._NbNewObjects + s._NbDeletedObjects + s._NbModifiedObjects + s._NbModifiedLinkedObjects +
                           s._NbAttributeObjects + s._NbTopoNoFrozenObjects;
  // There may be more removals than changes, because objects older than the recording may have been removed.
  s._NbEstimatedObjectsToSave = changes - std::min(changes, s._NbRemovedObjects);
}

unsigned HyxQelIncrementalStreamGlobalData::GetNbEstimatedObjectsToSave() {
  UpdateStatisticsData();
  return _Statistics._NbEstimatedObjectsToSave;
}

bool HyxQelIncrementalStreamGlobalData::Record(HyxQelObject* object, HyxQelTagHashTable& tags) {
  const bool isNew = tags.Insert(TagItem(object)) > 0;
  _TagToObject.Set(object->GetPersistentTag(), reinterpret_cast<std::uintptr_t>(object));
  return isNew;
}
