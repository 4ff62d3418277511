// What a save in a chain leaves with the factory and its objects, once its stream is stored.
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelContainer.h"
#include "HyxQelContentsWriter.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamVersion.h"
#include "HyxRootSharedDataQel.h"

namespace {

// Tells whether saves write an attribute of the object, at least those of the newest version.
bool HasSavedAttribute(HyxQelObject& object) {
  HyxListPtrHyxQelAttribute attributes;
  object.GetListAttribute(attributes, HyxQelStreamAttribute::GetId());
  return std::ranges::any_of(attributes, [](const HyxQelAttribute* attribute) { return attribute->IsPersistent(); });
}

}

void HyxQelContentsWriter::NoteSavedObjects() {
  HyxQelIncrementalStreamGlobalData& changes = HyxRequired(_shared._IncrementalData.get());
  changes._AttributeObjects.RemoveAll();
  if (_version > changes._LastVersion) changes._ObjectsOfOldVersion.RemoveAll();
  const bool isOldVersion = _version < HyxQelStreamVersionOfNQelSaved();
  int count = 0;
  const auto noteSaved = [&](HyxQelObject& object) {
    object.SetDifferentialSaved();
    object.ResetDiff();
    changes.AppendStreamedObjectType(&object);
    if (HasSavedAttribute(object)) changes.AppendAttribute(&object);
    if (isOldVersion) changes.AppendObjectOfOldVersion(&object);
    ++count;
  };

  const HyxQelPartialStream* const partial = _engine.GetPartialStream();
  if (_request.mode != SerializeModified) {
    // A new chain begins. Marks that an earlier one has left would keep their objects out of it.
    changes.ResetAll();
    for (HyxQelObject* object : _container.Objects()) {
      if (object->IsExplicit() && !object->IsPersistent()) changes.AppendPersistencyChange(object);
      if (!partial && object->IsOfCurrentTransaction(nullptr)) {
        noteSaved(*object);
      } else {
        object->ResetIncrementallySaved();
        object->ResetDiff();
      }
    }
  }
  if (partial)
    for (const HyxIQelObject* object : *partial) noteSaved(*object->IsQelKb());

  changes._LastVersion = _version;
  changes.SetLastChecksum(_checksum);
  changes.SetNbSavedObjectsInIncSave(count);
  changes.SetNbObjectsInContainer(static_cast<int>(_shared._ObjectCount));
}
