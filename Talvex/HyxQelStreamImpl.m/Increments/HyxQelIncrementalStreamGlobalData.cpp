/*
 * Keeps the record of what has changed in a factory since the last save of its chain, and copies
 * of the saves when they are to be checked. The sets of changed objects hold persistent tags, and
 * _TagToObject leads from a tag back to the object. Record and the methods for deleted and undone
 * tags go through Note, which turns a lack of memory into the flag _LacksSome. RestoreChanges puts
 * a former record back and adds what was noted since. When a save ends, the counter goes up first,
 * KeepIncrement may then copy the stream, and ResetAfterSave comes last.
 */
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxMemoryReserve.h"
#include "HyxQelObject.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelnull.h"
#include "HyxSettings.h"

namespace {

// The tag itself becomes the pointer value, so tag 42 is the item 0x2A. Such an item must never be
// dereferenced.
void* TagItem(unsigned tag) { return reinterpret_cast<void*>(std::uintptr_t(tag)); }

// The object's tag as an item of a tag set.
void* TagItem(const HyxQelObject* object) { return TagItem(HyxRequired(object).GetPersistentTag()); }

}

HyxQelIncrementalStreamGlobalData::HyxQelIncrementalStreamGlobalData(HyxGeoFactory* factory)
    : _Factory(factory), _TestMode(HyxSettings::Get().TestOperatorMode) {}

HyxQelIncrementalStreamGlobalData::~HyxQelIncrementalStreamGlobalData() {
  HyxQelOutput& out = HyxQelOutput::GetOut();
  out << "NumberOfIncrementalSave : " << _NumberOfIncrementalSave << "\n";
  if (!HyxSettings::Get().ActiveIncrementalStreamTrace || _StreamedObjectTypes.empty()) return;
  out << "DumpStreamedObjectType";
  for (const short type : _StreamedObjectTypes) out << "=" << type;
  out << "\n";
}

// Notes something by work that does no harm when it is done twice.
template <class Work> void HyxQelIncrementalStreamGlobalData::Note(Work work) {
  // A lack of memory does not reach the caller, whose own change goes on. _LacksSome stays set as
  // the sign that the record is incomplete. Other exceptions pass through.
  try {
    HyxMemoryReserve::Finish(work);
  } catch (const std::bad_alloc&) { _LacksSome = true; }
}

// The counter rises with every call, but the set is filled only in the test of several operators.
// UpdateStatisticsData therefore relies on this counter and not on the size of _NewObjects.
void HyxQelIncrementalStreamGlobalData::AppendNewObject(HyxQelObject* object) {
  AppendPersistencyChange(object);
  ++_Statistics._NbNewObjects;
  if (IsMultiOperatorsTestMode()) Record(object, _NewObjects);
}

// Only this set forgets the tag. The entry in _TagToObject stays, as other sets may hold the same
// tag.
void HyxQelIncrementalStreamGlobalData::RemoveAttribute(HyxQelObject* object) {
  _AttributeObjects.Remove(TagItem(object));
}
void HyxQelIncrementalStreamGlobalData::RemoveTopoNoFrozen(HyxQelObject* object) {
  _TopoNoFrozenObjects.Remove(TagItem(object));
}
void HyxQelIncrementalStreamGlobalData::RemovePermanentStreamObjects(HyxQelObject* object) {
  _PermanentStreamObjects.Remove(TagItem(object));
}

// This set holds the objects themselves and not their tags, and ResetAfterSave calls their
// methods. An object must therefore leave it through RemoveFromAll before it is destroyed.
void HyxQelIncrementalStreamGlobalData::AppendPersistencyChange(HyxQelObject* object) {
  if (!HyxRequired(object).IsRemoved()) Note([&] { _PersistencyChanges.Insert(object); });
}

void HyxQelIncrementalStreamGlobalData::AppendDeletedTag(int tag) {
  Note([&] { _DeletedTags.Append(tag); });
}
void HyxQelIncrementalStreamGlobalData::AppendUndoLogTag(int tag) {
  Note([&] { _UndoLogTags.Append(tag); });
}

// Clears the tables that hold the object's address, so that GetObject no longer leads to it. The
// tag sets and the lists of _LimitCompactAssoc keep its tag.
void HyxQelIncrementalStreamGlobalData::RemoveFromAll(HyxQelObject* object) {
  if (!object) return;
  ++_Statistics._NbRemovedObjects;
  _TagToObject.Remove(object->GetPersistentTag());
  _PersistencyChanges.Remove(object);
  _FederatorObjects.RemoveValue(object);
}

HyxQelObject* HyxQelIncrementalStreamGlobalData::GetObject(unsigned tag) const {
  unsigned long long address = 0;
  _TagToObject.Locate(tag, address);
  return reinterpret_cast<HyxQelObject*>(address);
}

// Files the user under the tag of its support: users 12 and 15 of support 7 give the entry 7 with
// the list 12, 15. The address goes into _TagToObject, from which the getter below takes it.
void HyxQelIncrementalStreamGlobalData::AppendObjectsWithLimitCompact(HyxQelObject* user, HyxQelObject* support) {
  if (!user || !support) HyxQelnull();
  if (user->WasIncrementallySaved()) return;
  _LimitCompactAssoc[support->GetPersistentTag()].push_back(user->GetPersistentTag());
  _TagToObject.Set(user->GetPersistentTag(), reinterpret_cast<std::uintptr_t>(user));
}

// Appends to the list of the caller and leaves it as it is for an unknown support. A user that has
// since gone through RemoveFromAll is still in the list of tags, and GetObject then finds no
// object for it.
void HyxQelIncrementalStreamGlobalData::GetLimitCompactObjectInAssocList(unsigned supportTag,
                                                                         HyxListPtrHyxQelObject& users) const {
  const auto found = _LimitCompactAssoc.find(supportTag);
  if (found == _LimitCompactAssoc.end()) return;
  for (const unsigned tag : found->second) users.Append(GetObject(tag));
}

void HyxQelIncrementalStreamGlobalData::CleanFederatorsList() {
  _FederatorTags.RemoveAll();
  _FederatorObjects.RemoveAll();
}

void HyxQelIncrementalStreamGlobalData::KeepIncrement(HyxQelStream* written) {
  const HyxQelStreamQelImpl& engine = HyxRequired(written).GetEngine();
  Increment increment;
  increment.bytes.resize(engine.GetLength());
  unsigned long long copied;
  engine.GetMemoryCopy(increment.bytes.size(), increment.bytes.data(), copied);
  if (copied < increment.bytes.size()) HyxQelnull();
  // The stream is given the address of the bytes, so both live in one Increment. Moving a vector
  // hands over its buffer, hence the address still holds after push_back.
  increment.stream = std::make_unique<HyxQelStream>(increment.bytes.data(), copied);
  _Increments.push_back(std::move(increment));
}

// The streams come oldest first and still belong to this object, so the pointers end with
// CleanIncrementList. E_FAIL means that no increment is kept.
HRESULT HyxQelIncrementalStreamGlobalData::GetPreviousIncrementsList(HyxListPtrHyxQelStream& streams) const {
  for (const Increment& increment : _Increments) streams.Append(increment.stream.get());
  return _Increments.empty() ? E_FAIL : S_OK;
}

void HyxQelIncrementalStreamGlobalData::CleanIncrementList() { _Increments.clear(); }

// The sizes are read afresh, so repeated calls agree. New and removed objects are running counts
// instead. An object in two sets counts twice in the sum, and undone tags and supports are not
// part of it.
void HyxQelIncrementalStreamGlobalData::UpdateStatisticsData() {
  HyxQelIncrementalStreamStatisticsData& s = _Statistics;
  s._NbDeletedObjects = _DeletedTags.Size();
  s._NbUndoLogObjects = _UndoLogTags.Size();
  s._NbModifiedObjects = _ModifiedObjects.Size();
  s._NbModifiedLinkedObjects = _ModifiedLinkedObjects.Size();
  s._NbAttributeObjects = _AttributeObjects.Size();
  s._NbPermanentObjects = _PermanentStreamObjects.Size();
  s._NbTopoNoFrozenObjects = _TopoNoFrozenObjects.Size();
  s._NbLimitCompactSupports = static_cast<unsigned>(_LimitCompactAssoc.size());
  const unsigned changes = s._NbNewObjects + s._NbDeletedObjects + s._NbModifiedObjects + s._NbModifiedLinkedObjects +
                           s._NbAttributeObjects + s._NbPermanentObjects + s._NbTopoNoFrozenObjects;
  // There may be more removals than changes, because objects older than the recording may have been removed.
  s._NbEstimatedObjectsToSave = changes - std::min(changes, s._NbRemovedObjects);
}

unsigned HyxQelIncrementalStreamGlobalData::GetNbEstimatedObjectsToSave() {
  UpdateStatisticsData();
  return _Statistics._NbEstimatedObjectsToSave;
}

void HyxQelIncrementalStreamGlobalData::AppendStreamedObjectType(HyxQelObject* object) {
  if (object) _StreamedObjectTypes.insert(object->GetType());
}

void HyxQelIncrementalStreamGlobalData::RestoreChanges(HyxQelChangesSinceSave&& former) {
  using Changes = HyxQelChangesSinceSave;
  // The exchange comes before the merge, so the former record is in place even if memory runs out
  // later. Former deleted tags 3, 8 and a later 11 end up as 3, 8, 11.
  Changes later = std::exchange(static_cast<Changes&>(*this), std::move(former));
  const auto noteLater = [&] {
    for (const auto table : {&Changes::_NewObjects, &Changes::_ModifiedObjects, &Changes::_ModifiedLinkedObjects,
                             &Changes::_AttributeObjects})
      for (int i = 0; i < (later.*table).Size(); ++i) (this->*table).Insert((later.*table).Get(i));
    for (const auto tags : {&Changes::_DeletedTags, &Changes::_UndoLogTags}) {
      (this->*tags).Append(later.*tags);
      (later.*tags).RemoveAll();   // or a second try would append them again
    }
  };
  Note(noteLater);
  // The flag of the former record came in with the exchange, and Note may have set it too. This
  // adds the lack of the later record, so none of the three is lost.
  _LacksSome |= later._LacksSome;
}

void HyxQelIncrementalStreamGlobalData::ResetAfterSave() {
  // In this test each save ends its chain, so the number and the copies start afresh. In check
  // mode the copies stay, as the whole chain is needed for the comparison.
  if (IsSingleOperatorTestMode() && !IsInCheckMode()) {
    ResetSaveNumber();
    CleanIncrementList();
  }
  CleanFederatorsList();

  // What stays is to become persistent with a later save, or has become so too late for this one.
  for (int i = _PersistencyChanges.Size() - 1; i >= 0; --i) {
    HyxQelObject* const object = _PersistencyChanges.Get(i);
    // A persistent object leaves once an incremental save holds it. One that is not persistent
    // stays only while it is explicit.
    const bool stays = object->IsPersistent() ? !object->WasIncrementallySaved() : object->IsExplicit();
    if (!stays) _PersistencyChanges.Remove(object);
  }

  // The counts of changes start again at zero, and only these three figures outlast the save.
  const HyxQelIncrementalStreamStatisticsData former = std::exchange(_Statistics, {});
  _Statistics._NbObjectsInContainer = former._NbObjectsInContainer;
  _Statistics._NbSavedObjectsInIncSave = former._NbSavedObjectsInIncSave;
  _Statistics._NbStdStreamObjects = former._NbStdStreamObjects;
}

// Breaks off the chain: the next header continues from checksum 0 and no longer from a former
// save. The recorded changes are not touched.
void HyxQelIncrementalStreamGlobalData::ResetAll() {
  ResetSaveNumber();
  CleanIncrementList();
  _LastChecksum = 0;
  _Statistics = {};
}

bool HyxQelIncrementalStreamGlobalData::Record(HyxQelObject* object, HyxQelTagHashTable& tags) {
  if (HyxRequired(object).IsRemoved()) return false;   // letting go of what it holds may look like a change
  bool isNew = false;
  Note([&] {
    // The work may run twice. If the first try inserted the tag and then ran out of memory, the
    // second Insert finds it there already, and |= keeps the answer true.
    isNew |= tags.Insert(TagItem(object)) > 0;
    _TagToObject.Set(object->GetPersistentTag(), reinterpret_cast<std::uintptr_t>(object));
  });
  return isNew;
}
