#include "HyxQelChainSave.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelChosenObjects.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

namespace {

// Tells whether saves write an attribute of the object, at least those of the newest version.
bool HasSavedAttribute(HyxQelObject& object) {
  HyxListPtrHyxQelAttribute attributes;
  object.GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
  return std::ranges::any_of(attributes, [](const HyxQelAttribute* attribute) { return attribute->IsPersistent(); });
}

}

HyxQelChainSave::HyxQelChainSave(HyxRootSharedDataQel& shared, int version, bool isWhole, HyxQelChosenObjects& chosen)
    : _shared(shared), _changes(HyxRequired(shared._IncrementalData.get())), _version(version), _isWhole(isWhole),
      _former(_changes.ForgetChanges()) {
  _written.reserve(chosen.Size());
  const bool areAllInIt =
      chosen.Size() == shared._ObjectCount && std::cmp_equal(chosen.Size(), shared._PersistentCount);
  if (!isWhole || areAllInIt) return;
  for (HyxQelObject* object : shared._Container->Objects()) {
    if (object->IsExplicit() && !object->IsPersistent()) _changes.AppendPersistencyChange(object);
    const bool isMarked = object->WasIncrementallySaved() || object->GetDiff_ToModify();
    if (isMarked && chosen.Find(*object) == HyxQelChosenObjects::none) _leftOut.push_back(HyxKeep(object));
  }
}

// An object that somebody has changed since it was written stays marked as changed.
HyxQelChainSave::~HyxQelChainSave() {
  if (_hasSucceeded) return;
  for (const auto& [object, wasSaved, wasModified] : _written) {
    if (object->IsRemoved()) continue;
    if (!wasSaved) object->ResetIncrementallySaved();
    if (wasModified) object->SetDiff_Modified(/*appendToIncremental*/ 0);
  }
  _changes.RestoreChanges(_former);
}

void HyxQelChainSave::NoteWritten(HyxQelObject& object) {
  _written.push_back({HyxKeep(&object), object.WasIncrementallySaved() != 0, object.GetDiff_ToModify() != 0});
  object.SetDifferentialSaved();
  object.ResetDiff();
  if (HasSavedAttribute(object)) _changes.AppendAttribute(&object);
  _changes.AppendStreamedObjectType(&object);
}

void HyxQelChainSave::NoteAttributeOf(HyxQelObject& object) {
  if (!object.IsContainer()) _changes.AppendAttribute(&object);
}

void HyxQelChainSave::Succeed(unsigned long long checksum) {
  _hasSucceeded = true;
  if (_isWhole) _changes.ResetAll();
  for (const HyxKept<HyxQelObject>& object : _leftOut) {   // or they would stay out of this chain
    object->ResetIncrementallySaved();
    object->ResetDiff();
  }
  if (_isWhole || _version > _changes._LastVersion) _changes._ObjectsOfOldVersion.RemoveAll();
  if (_version < HyxQelStreamVersionOfNQelSaved())
    for (const Written& written : _written) _changes.AppendObjectOfOldVersion(written.object.get());
  _changes._LastVersion = _version;
  _changes.SetLastChecksum(checksum);
  _changes.SetNbSavedObjectsInIncSave(static_cast<int>(_written.size()));
  _changes.SetNbObjectsInContainer(static_cast<int>(_shared._ObjectCount));
}
