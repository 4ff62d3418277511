/*
 * Maps tags to objects and holds a reference on each object in it. The constructor enters the map
 * in the shared data of its container, and the destructor withdraws it and releases the objects.
 * Find answers an object while it isn't null, and HasLeft tells that a known one has become so.
 */
#include "HyxQelInjectionTagMap.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include "HyxRootSharedDataQel.h"

namespace {

HyxIQelObject* AsObject(unsigned long long address) { return reinterpret_cast<HyxIQelObject*>(address); }

}

HyxQelInjectionTagMap::HyxQelInjectionTagMap(HyxQelContainer* container, int size)
    : HyxQelMapHyxULONGPTR(size), _Container(HyxKeep(&HyxRequired(container))) {
  HyxRootSharedDataQel& shared = HyxRequired(container->GetSharedData());
  // A factory has one such map at a time.
  if (shared._LoadTagMap) HyxQelnull();
  shared._LoadTagMap = this;
}

HyxQelInjectionTagMap::~HyxQelInjectionTagMap() {
  HyxRootSharedDataQel* const shared = _Container->GetSharedData();   // null once the factory is closed
  if (shared && shared->_LoadTagMap == this) shared->_LoadTagMap = nullptr;
  for (int i = 0; i < Size(); ++i) {
    unsigned long long tag, address;
    Get(i, tag, address);
    AsObject(address)->Release();
  }
}

int HyxQelInjectionTagMap::Release() {
  if (_RefCount < 1) HyxQelnull();
  // The count is copied because _RefCount is gone after the delete.
  const int left = --_RefCount;
  if (left == 0) delete this;
  return left;
}

void HyxQelInjectionTagMap::Set(unsigned tag, HyxQelObject* object) {
  unsigned long long former = 0;
  Locate(tag, former);
  // The new reference comes before the former is released, so setting the same object again under
  // its tag can't destroy it in between.
  object->AddRef();
  HyxQelMapHyxULONGPTR::Set(tag, reinterpret_cast<std::uintptr_t>(object->GetInterface()));
  if (former) AsObject(former)->Release();
}

HyxIQelObject* HyxQelInjectionTagMap::Find(unsigned tag) const {
  HyxIQelObject* const object = FindEver(tag);
  return object && !object->IsNull() ? object : nullptr;
}

bool HyxQelInjectionTagMap::HasLeft(unsigned tag) const {
  const HyxIQelObject* const object = FindEver(tag);
  return object && object->IsNull();
}

HyxIQelObject* HyxQelInjectionTagMap::FindEver(unsigned tag) const {
  unsigned long long address = 0;
  Locate(tag, address);
  return AsObject(address);
}
