/*
 * Lets one working object carry a group of interfaces and makes missing ones on request. A
 * description enters a locked registry in its constructor and leaves it in its destructor.
 * QueryInterface walks the ring of existing interfaces first, then asks Find for a description
 * that fits the id and the object's class, and has it make a linked interface. Remove takes an
 * interface out of the ring and tells the last one whether to delete the object.
 */
#include "HyxQelVirtualItf.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include <mutex>
#include <utility>
#include <vector>

namespace {

struct Interfaces {
  std::mutex mutex;
  std::vector<const HyxQelItfMetaClass*> all;
};

Interfaces& AllInterfaces() {
  static Interfaces& interfaces = *new Interfaces;   // never destroyed: descriptions are static objects
  return interfaces;
}

}

HyxQelItfMetaClass::HyxQelItfMetaClass(const GUID& id, const HyxQelItfMetaClass& base,
                                       const HyxQelVirtualMetaClass& objectClass, RootMaker makeRoot,
                                       LinkedMaker makeLinked)
    : _id(id), _base(base), _objectClass(objectClass), _makeRoot(makeRoot), _makeLinked(makeLinked) {
  Interfaces& interfaces = AllInterfaces();
  const std::lock_guard lock(interfaces.mutex);
  interfaces.all.push_back(this);
}

HyxQelItfMetaClass::~HyxQelItfMetaClass() {
  Interfaces& interfaces = AllInterfaces();
  const std::lock_guard lock(interfaces.mutex);
  std::erase(interfaces.all, this);
}

int HyxQelItfMetaClass::IsAKindOf(const GUID& id) const {
  for (const HyxQelItfMetaClass* meta = this;; meta = &meta->_base) {
    if (meta->_id == id) return 1;
    // A root refers to itself as its base, which ends the walk. The id is compared first, so the
    // root's own id matches too.
    if (&meta->_base == meta) return 0;
  }
}

const HyxQelItfMetaClass* HyxQelItfMetaClass::Find(const GUID& id, const HyxQelVirtual& object) {
  const HyxQelVirtualMetaClass& objectClass = object.GetMetaClass();
  Interfaces& interfaces = AllInterfaces();
  const std::lock_guard lock(interfaces.mutex);
  // The id must match exactly here, but the object's class may derive from the described one. The
  // description registered first wins.
  for (const HyxQelItfMetaClass* meta : interfaces.all)
    if (meta->_id == id && objectClass.IsAKindOf(meta->_objectClass)) return meta;
  return nullptr;
}

HyxQelVirtualItf* HyxQelItfMetaClass::MakeRootItf(HyxQelVirtual& object, HyxQelItfDestrBehavior behavior) const {
  return _makeRoot ? _makeRoot(object, behavior) : nullptr;
}
HyxQelVirtualItf* HyxQelItfMetaClass::MakeLinkedItf(HyxQelVirtualItf& other) const {
  return _makeLinked ? _makeLinked(other) : nullptr;
}

HyxQelItfInternalData::HyxQelItfInternalData(HyxQelVirtual& object, HyxQelItfDestrBehavior behavior,
                                             HyxQelVirtualItf* self)
    : _object(&object), _behavior(behavior), _self(self), _next(this) {}

HyxQelItfInternalData::HyxQelItfInternalData(HyxQelVirtualItf& other, HyxQelVirtualItf* self) : _self(self) {
  HyxQelItfInternalData& member = other.GetInternalData();
  _object = member._object;
  _behavior = member._behavior;
  // The new member goes in right after `other`: when C joins at A, the ring A, B becomes A, C, B.
  _next = member._next;
  member._next = this;
}

HRESULT HyxQelItfInternalData::QueryInterface(const GUID& id, void** out) {
  if (!out) HyxQelnull();
  *out = nullptr;
  const HyxQelItfInternalData* member = this;
  do {
    // An interface derived from the requested one serves as well.
    if (member->_self->GetItfMetaClass().IsAKindOf(id)) {
      member->_self->AddRef();
      *out = member->_self;
      return S_OK;
    }
    member = member->_next;
  } while (member != this);

  // A new interface already has the caller's reference, so none is added. Find has unlocked the
  // registry by now, so a maker can register descriptions itself.
  if (const HyxQelItfMetaClass* const missing = HyxQelItfMetaClass::Find(id, *_object))
    *out = missing->MakeLinkedItf(*_self);
  return *out ? S_OK : E_FAIL;
}

HyxQelVirtual* HyxQelItfInternalData::Remove(HyxQelVirtualItf*) {
  // This has to be asked before the unlinking, which makes `_next` point to this member in every
  // case.
  const bool isLast = _next == this;
  HyxQelItfInternalData* previous = this;
  while (previous->_next != this) previous = previous->_next;
  previous->_next = _next;
  _next = this;
  return isLast && _behavior == HyxQelItfDeleteObject ? _object : nullptr;
}

const HyxQelItfMetaClass& HyxIQelVirtualImpl::HyxIQelVirtual_MetaClass() {
  // Being its own base makes this description a root for IsAKindOf. Without makers, it answers
  // null to both MakeRootItf and MakeLinkedItf.
  static const HyxQelItfMetaClass meta(HyxNameToGuid("HyxIQelVirtual"), meta, HyxQelVirtual::StaticMetaClass(), nullptr,
                                       nullptr);
  return meta;
}

const HyxQelItfMetaClass& HyxIPrtVirtualImpl::HyxIPrtVirtual_MetaClass() {
  static const HyxQelItfMetaClass meta(HyxNameToGuid("HyxIPrtVirtual"), meta, HyxQelVirtual::StaticMetaClass(), nullptr,
                                       nullptr);
  return meta;
}
