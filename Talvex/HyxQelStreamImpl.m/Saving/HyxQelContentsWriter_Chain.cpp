// What a save in a chain leaves with the factory and its objects, once its stream is stored.
#include "HyxQelContainer.h"
#include "HyxQelContentsWriter.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxRootSharedDataQel.h"

void HyxQelContentsWriter::NoteAttributeCarriers() {
  for (const auto& queued : _engine._attributes) {
    const bool isNew = _carriers.empty() || _carriers.back() != queued.object;
    if (isNew && !queued.object->IsContainer()) _carriers.push_back(queued.object);
  }
}

void HyxQelContentsWriter::NoteSavedObjects() {
  HyxQelIncrementalStreamGlobalData& changes = HyxRequired(_shared._IncrementalData.get());
  int count = 0;
  const auto noteSaved = [&](HyxQelObject& object) {
    object.SetDifferentialSaved();
    object.ResetDiff();
    changes.AppendStreamedObjectType(&object);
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

  changes._AttributeObjects.RemoveAll();
  for (HyxQelObject* const carrier : _carriers) changes.AppendAttribute(carrier);
  changes.SetLastChecksum(_checksum);
  changes.SetNbSavedObjectsInIncSave(count);
  changes.SetNbObjectsInContainer(static_cast<int>(_shared._ObjectCount));
}
