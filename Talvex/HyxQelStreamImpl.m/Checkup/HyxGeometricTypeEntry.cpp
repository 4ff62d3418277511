/*
 * Groups a start object and what belongs to it by volatile type. GetVision lets Collect make the
 * list: the contents of a container, the given list or the links of a geometry, and nothing but
 * the start for other objects. It then fills a hash table, which finds the entry of a type, and a
 * list, which keeps the entries in the order in which their types first turn up. Both hold the
 * same entry pointers.
 */
#include "HyxGeometricTypeEntry.h"
#include "HyxDebuggerHooks.h"
#include "HyxQelContainer.h"
#include "HyxQelStream.h"
#include "HyxQelnull.h"

namespace {

using Objects = HyxListPtrHyxIQelObject;

// Appends what the next incremental save would write.
void AppendTracked(HyxQelContainer& container, Objects& objects) {
  HyxQelStream stream;
  // The transaction bit is reset before the dependencies are gathered and again after the objects
  // are read, so that neither an earlier pass nor this one shows in the next.
  container.InitTransactionBit(0);
  container.ComputePersistentObjectsForStream(stream, HyxQelObject::SelectDependencies);
  for (HyxQelObject* object : container.Objects())
    if (object->IsPersistent()) object->ComputePersistentObjectsForStream(stream, HyxQelObject::SelectDependencies);
  for (HyxQelObject* object : container.Objects())
    if (object->IsOfCurrentTransaction(nullptr)) objects.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
  container.InitTransactionBit(0);
}

void AppendContents(HyxQelContainer& container, Objects& objects) {
  hyxvdlistmembers(&container, container.GetObjectsCount());
  if (container.IsIncrementalStreamInitialized()) return AppendTracked(container, objects);
  for (const HyxQelObject* object : container.Objects()) {
    if (object->IsRemoved()) HyxQelnull();
    objects.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
  }
}

Objects Collect(HyxIQelObject* start, const Objects* given) {
  HyxQelObject& kernel = HyxRequired(HyxQelObject::GetImpl(start));
  Objects objects;
  if (kernel.IsContainer()) {
    AppendContents(HyxRequired(kernel.GetContainerImpl()), objects);
  } else if (kernel.IsATypeOf(HyxGeometryType)) {
    if (given) objects = *given;
    else kernel.GetLinks(objects, HyxQelAllLinks);
  }
  // The start goes in last, since assigning the given list would overwrite it.
  objects.InsertAt(1, start);
  return objects;
}

}

void HyxGeometricTypeEntry::GetVision(HyxIQelObject* start, std::unique_ptr<HyxHashTabHyxGeometricTypeEntry>& table,
                                      std::unique_ptr<HyxListPtrHyxGeometricTypeEntry>& entries,
                                      const HyxListPtrHyxIQelObject* given) {
  const Objects objects = Collect(start, given);
  // Every object is checked before the table and the list are replaced, so an error raised here
  // leaves the caller's former ones in place.
  for (const HyxIQelObject* object : objects) HyxRequired(HyxQelObject::GetImpl(object));

  table = std::make_unique<HyxHashTabHyxGeometricTypeEntry>(HashKeyHyxGeometricTypeEntry, CompareHyxGeometricTypeEntry);
  entries = std::make_unique<HyxListPtrHyxGeometricTypeEntry>();
  for (HyxIQelObject* object : objects) {
    const unsigned type = object->IsQelKb()->GetVolatileType();
    // Types 7, 9, 7 give two entries, the first of them with two objects.
    HyxGeometricTypeEntry* entry = table->KeyLocate(static_cast<int>(type));
    if (!entry) {
      entry = new HyxGeometricTypeEntry(type);
      table->Insert(entry);
      entries->Append(entry);
    }
    entry->_Objects.Append(object);
  }
}

unsigned HashKeyHyxGeometricTypeEntry(HyxGeometricTypeEntry* entry) { return HyxRequired(entry)._Type; }
int CompareHyxGeometricTypeEntry(HyxGeometricTypeEntry* a, HyxGeometricTypeEntry* b) {
  // Answers only equal (0) or different (1), which is no order to sort by.
  return HyxRequired(a)._Type != HyxRequired(b)._Type;
}
