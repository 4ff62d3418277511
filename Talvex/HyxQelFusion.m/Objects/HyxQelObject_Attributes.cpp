/*
 * Keeps the attributes of an object in a list that hangs on its optional _DynObject and exists
 * only while it is needed. Attributes are reached by pointer, by class id or, for the old kind, by
 * an integer key. Both ways of adding end in Attach, which takes a reference on the attribute;
 * removal takes the attribute off the list before giving that reference back. Changes are passed
 * on to the container, and in some cases to the data for incremental saves.
 */
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelAttributeOld.h"
#include "HyxQelContainer.h"
#include "HyxQelDynObject.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelObject.h"
#include "HyxQelSortableAttribute.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

namespace {

// The list of an object. It remembers where the last search has ended: whoever walks through many attributes, or takes
// them off one after the other, asks for a neighbour each time.
struct SearchedList final : HyxListPtrHyxQelAttribute {
  // Only a hint: 0 before the first search and after a failed one, and perhaps beyond the end
  // after removals. Find checks it before use.
  int lastFound = 0;
};

// Answers the position of the attribute, or 0 when it isn't there.
int Find(const HyxQelAttribute* attribute, HyxListPtrHyxQelAttribute& attributes) {
  // The cast holds for lists made by RetrieveFirstAttribute, which creates a SearchedList. A plain
  // list must not be passed here.
  int& last = static_cast<SearchedList&>(attributes).lastFound;
  // After a hit at 3, a walk finds its next attribute at 4. If the one at 3 was taken off instead,
  // its follower has moved to 3 and the second try finds it. The last try serves those who remove
  // from the back.
  for (const int pos : {last + 1, last, attributes.Size()}) {
    if (pos >= 1 && pos <= attributes.Size() && attributes[pos] == attribute) {
      last = pos;
      return pos;
    }
  }
  last = attributes.Locate(attribute);
  return last;
}

// The list may be null.
template <class F> HyxQelAttribute* FindAttribute(const HyxListPtrHyxQelAttribute* attributes, F isWanted) {
  if (!attributes) return nullptr;
  const auto found = std::find_if(attributes->begin(), attributes->end(), isWanted);
  return found == attributes->end() ? nullptr : *found;
}

// Attributes of other classes leave `keyed` null and are passed over.
HyxQelAttributeOld* FindKeyed(const HyxListPtrHyxQelAttribute* attributes, int key) {
  return static_cast<HyxQelAttributeOld*>(FindAttribute(attributes, [key](HyxQelAttribute* attribute) {
    HyxQelAttributeOld* keyed;
    HyxQelAttributeOld::Cast(attribute, keyed);
    return keyed && keyed->GetKey() == key;
  }));
}

}

int HyxQelObject::PutAttribute(HyxQelAttribute* attribute) {
  if (!attribute || !GetInterface()) HyxQelnull();
  // An attribute without holders is on no object yet. Among many others, the search for it would take long.
  if (attribute->GetNbAttrRef() > 0 && RetrieveFirstAttribute(/*create*/ 1)->Locate(attribute)) return 0;
  if (HyxRootSharedDataQel* const shared = GetSharedData(); shared && attribute->IsClonableAttribute())
    shared->_Status |= HyxRootSharedDataQel::HasClonableAttributes;
  Attach(attribute);
  auto* const incremental = GetIncrementalData();
  if (incremental && WasIncrementallySaved() && attribute->IsATypeOf(HyxQelStreamAttribute::GetId()))
    incremental->AppendAttribute(this);
  return 1;
}

HyxQelAttribute* HyxQelObject::GetAttribute(const HyxQelAttrId* id) {
  if (!id) HyxQelnull();
  return FindAttribute(RetrieveFirstAttribute(0),
                       [id](const HyxQelAttribute* attribute) { return attribute->IsATypeOf(id); });
}

int HyxQelObject::ReleaseAttribute(HyxQelAttribute* attribute) {
  if (!attribute) HyxQelnull();
  HyxListPtrHyxQelAttribute* attributes = RetrieveFirstAttribute(0);
  const int pos = attributes ? Find(attribute, *attributes) : 0;
  if (!pos) return 0;
  attributes->RemovePosition(pos);
  // Both are asked before ReleaseAttrRef, which may end the attribute.
  const bool isDirty = CountsAsDirty(attribute), isPersistent = attribute->IsPersistent();

  const auto kept = HyxKeep(this);   // the attribute may hold the last reference to it
  attribute->ReleaseAttrRef();
  // Fetched again, as the release can run code that changes or frees the list.
  attributes = RetrieveFirstAttribute(0);
  const bool wasLast = !attributes || attributes->Size() == 0;
  if (wasLast) {
    FreeAllAttributes();
    if (auto* const incremental = GetIncrementalData()) incremental->RemoveAttribute(this);
  }
  // Losing the last attribute counts as a change to a saved object even if that attribute was not
  // persistent.
  if (wasLast || isPersistent) NoteChangeIfSaved();
  NoteAttributeChange(isDirty);
  return 1;
}

// Appends to `found` without emptying it first; a null id takes every attribute.
void HyxQelObject::GetListAttribute(HyxListPtrHyxQelAttribute& found, const HyxQelAttrId* id) {
  const HyxListPtrHyxQelAttribute* const attributes = RetrieveFirstAttribute(0);
  if (!attributes) return;
  for (HyxQelAttribute* attribute : *attributes)
    if (!id || attribute->IsATypeOf(id)) found.Append(attribute);
}

// A null `current` asks for the first attribute, and after the last one `next` becomes null. A
// `current` that is not on the object ends in HyxQelnull.
void HyxQelObject::GetNextAttribute(HyxQelAttribute* current, HyxQelAttribute*& next) {
  HyxListPtrHyxQelAttribute* const attributes = RetrieveFirstAttribute(0);
  const int pos = attributes && current ? Find(current, *attributes) : 0;
  if (current && !pos) HyxQelnull();
  next = attributes && pos < attributes->Size() ? (*attributes)[pos + 1] : nullptr;
}

int HyxQelObject::PutAttribute(int key, void* data, int size, int keepExisting) {
  HyxQelAttributeOld* const former = FindKeyed(RetrieveFirstAttribute(0), key);
  int formerSize = 0;
  // The same pointer means that nothing is to be stored, and the answer tells whether the size
  // agrees too. Null data for an unknown key also ends here, with 1 only for size 0.
  if (data == (former ? former->GetValue(formerSize) : nullptr)) return size == formerSize;
  if (former && keepExisting) return 1;

  // Owned here until Attach takes it over, so it is freed if setting the value raises. The former
  // attribute is still in place then.
  auto attribute = std::make_unique<HyxQelAttributeOld>();
  attribute->SetKey(key);
  attribute->SetValue(data, size);   // first, as the data may lie in the former one
  if (former) {
    RetrieveFirstAttribute(0)->RemoveValue(former);
    former->ReleaseAttrRef();
  }
  Attach(attribute.release());
  return 1;
}

const void* HyxQelObject::GetAttribute(int key, int& size) {
  size = 0;
  const HyxQelAttributeOld* const attribute = FindKeyed(RetrieveFirstAttribute(0), key);
  return attribute ? attribute->GetValue(size) : nullptr;
}

int HyxQelObject::DeleteAttribute(int key) {
  HyxListPtrHyxQelAttribute* const attributes = RetrieveFirstAttribute(0);
  HyxQelAttributeOld* const attribute = FindKeyed(attributes, key);
  if (!attribute) return 0;
  // Asked while the attribute is still alive and on the list, as is CountsAsDirty below;
  // ReleaseAttrRef may end it.
  if (attribute->IsPersistent()) NoteChangeIfSaved();
  attributes->RemoveValue(attribute);
  const bool isDirty = CountsAsDirty(attribute);
  const bool wasLast = attributes->Size() == 0;
  attribute->ReleaseAttrRef();
  if (wasLast) FreeAllAttributes();
  NoteAttributeChange(isDirty);
  return 0;
}

void HyxQelObject::DeleteAllAttribute() {
  const auto kept = HyxKeep(this);
  HyxListPtrHyxQelAttribute attributes;
  // Works on a copy, because ReleaseAttribute changes the object's own list. Going from the back
  // lets Find hit at its third try: with 5 attributes it tests 1, skips 0 and finds 5.
  GetListAttribute(attributes, nullptr);
  for (int pos = attributes.Size(); pos > 0; --pos) ReleaseAttribute(attributes[pos]);
  FreeAllAttributes();   // an explicit container has keyed ones of its own
}

// Answers the whole list, not one attribute. Without `create` the answer is null when there is no
// list; with it, the dynamic object and the list are made as needed.
HyxListPtrHyxQelAttribute* HyxQelObject::RetrieveFirstAttribute(unsigned char create) {
  if (create && !RequireDynObject()._Attributes) _DynObject->_Attributes = std::make_unique<SearchedList>();
  return _DynObject ? _DynObject->_Attributes.get() : nullptr;
}

void HyxQelObject::FreeAllAttributes() {
  if (!_DynObject) return;
  // An attribute may hold the last reference to this object, which is still needed for the line
  // after the clearing.
  const auto kept = HyxKeep(this);
  _DynObject->ClearAllAttributes();
  FreeIfUselessDynObject();
}

unsigned char HyxQelObject::HasClonableAttribute(HyxListPtrHyxQelAttribute& clonable) {
  clonable.RemoveAll();
  return 0;
}

// Puts the stream attributes, in sorted order, behind all the others, which keep their order: S2 A
// S1 B becomes A B S1 S2.
void HyxQelObject::SortAttributes() {
  HyxListPtrHyxQelAttribute* const attributes = RetrieveFirstAttribute(0);
  if (!attributes) return;
  HyxListPtrHyxQelAttribute sorted;
  std::vector<HyxQelSortableAttribute> streamed;
  for (HyxQelAttribute* attribute : *attributes) {
    HyxQelStreamAttribute* streamAttribute;
    CastTo(attribute, streamAttribute);
    if (streamAttribute) streamed.emplace_back(streamAttribute);
    else sorted.Append(attribute);
  }
  // With fewer than two there is nothing to order, and the list stays as it is, even if the single
  // stream attribute is not at its end.
  if (streamed.size() < 2) return;

  HyxListPtr<HyxQelSortableAttribute> order;
  // The pointers are taken only once the vector is complete, since its growth would move the
  // elements.
  for (HyxQelSortableAttribute& sortable : streamed) order.Append(&sortable);
  order.QuickSort(HyxQelSortableAttributeCompareFunction);
  for (const HyxQelSortableAttribute* sortable : order) sorted.Append(sortable->GetAttribute());
  *attributes = sorted;
}

void HyxQelObject::Attach(HyxQelAttribute* attribute) {
  RetrieveFirstAttribute(/*create*/ 1)->Append(attribute);
  attribute->AddAttrRef();   // before its own code runs, which may raise
  // The session's interface is no HyxIQelObject, so its attributes are told null.
  attribute->PutObject(dynamic_cast<HyxIQelObject*>(GetInterface()));
  NoteAttributeChange(CountsAsDirty(attribute));
}

// A dirty attribute moves the container's modification time; any other change only marks it for
// measures. Objects without a container report nothing.
void HyxQelObject::NoteAttributeChange(bool isDirty) {
  HyxQelContainer* const container = GetContainerImpl();
  if (!container) return;
  if (isDirty) container->SetOptimalLastModificationTime();
  else container->SetTransientDirtyForMeasure();
}

// Without shared data or a document no attribute counts as dirty.
bool HyxQelObject::CountsAsDirty(HyxQelAttribute* attribute) const {
  const HyxRootSharedDataQel* const shared = GetSharedData();
  return shared && shared->_QelDocument && attribute->IsDirty();
}
