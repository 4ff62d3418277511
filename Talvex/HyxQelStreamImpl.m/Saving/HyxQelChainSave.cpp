#include "HyxQelChainSave.h"
#include "HyxForEachStreamAttribute.h"
#include "HyxMemoryReserve.h"
#include "HyxQelChosenObjects.h"
#include "HyxQelContainer.h"
#include "HyxQelStreamVersion.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

namespace {

// Tells whether saves write an attribute of the object, at least those of the newest version.
bool HasSavedAttribute(HyxQelObject& object) {
  bool isFound = false;
  HyxForEachStreamAttribute(object, [&](const auto& attribute) { isFound |= attribute.IsPersistent() != 0; });
  return isFound;
}

}

HyxQelChainSave::HyxQelChainSave(HyxRootSharedDataQel& shared, int version, bool isWhole, HyxQelChosenObjects& chosen)
    : _shared(shared), _changes(HyxRequired(shared._IncrementalData.get())), _version(version), _isWhole(isWhole) {
  HyxMemoryReserve::Fill();   // a save that fails must take the changes back
  _written.reserve(chosen.Size());
  if (isWhole) FindLeftOut(chosen);
  _former = _changes.ForgetChanges();   // the last step that may raise, as no destructor follows an error here
}

void HyxQelChainSave::FindLeftOut(HyxQelChosenObjects& chosen) {
  const bool areAllInIt =
      chosen.Size() == _shared._ObjectCount && std::cmp_equal(chosen.Size(), _shared._PersistentCount);
  if (areAllInIt) return;
  for (HyxQelObject* object : _shared._Container->Objects()) {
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
  _changes.RestoreChanges(std::move(_former));
}

void HyxQelChainSave::NoteWritten(HyxQelObject& object) {
  _written.push_back({HyxKeep(&object), object.WasIncrementallySaved() != 0, object.GetDiff_ToModify() != 0});
  object.SetDifferentialSaved();
  object.ResetDiff();
  if (HasSavedAttribute(object)) _changes.AppendAttribute(&object);
  if (_version < HyxQelStreamVersionOfNQelSaved()) _changes.AppendObjectOfOldVersion(&object);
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
  const bool isNewest = _version >= HyxQelStreamVersionOfNQelSaved();
  if (isNewest && (_isWhole || _version > _changes._LastVersion)) _changes._ObjectsOfOldVersion.RemoveAll();
  _changes._LastVersion = _version;
  _changes.SetLastChecksum(checksum);
  _changes.SetNbSavedObjectsInIncSave(static_cast<int>(_written.size()));
  _changes.SetNbObjectsInContainer(static_cast<int>(_shared._ObjectCount));
}
