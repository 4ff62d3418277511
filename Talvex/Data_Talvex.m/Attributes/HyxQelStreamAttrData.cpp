#include "HyxQelStreamAttrData.h"
#include <utility>

namespace {

HyxQelStreamAttrData::Hook addHook = nullptr, releaseHook = nullptr;

// Releases every object, also if one of them raises an error. Answers the first error, or null.
HyxError* ReleaseAll(const HyxListPtrHyxIQelObject& objects) {
  HyxError* first = nullptr;
  for (HyxIQelObject* object : objects) {
    try {
      HyxQelStreamAttrData::ReleaseReference(object);
    } catch (HyxError* error) {
      if (first) HyxError::Flush(error);
      else first = error;
    }
  }
  return first;
}

}

HyxQelStreamAttrData& HyxQelStreamAttrData::operator=(const HyxQelStreamAttrData& other) {
  Set(other._objects);
  return *this;
}

HyxQelStreamAttrData::~HyxQelStreamAttrData() {
  HyxError* error = ReleaseAll(_objects);
  HyxError::Flush(error);
}

void HyxQelStreamAttrData::Add(HyxIQelObject* object) {
  if (!object) return;
  AddReference(object);   // first, as it may refuse the object
  _objects.Append(object);
}

void HyxQelStreamAttrData::Remove(HyxIQelObject* object) {
  if (object && _objects.RemoveValue(object)) ReleaseReference(object);
}

void HyxQelStreamAttrData::Set(const HyxListPtrHyxIQelObject& objects) {
  HyxQelStreamAttrData taken(objects.Size());   // gives its references back when an object is refused
  for (HyxIQelObject* object : objects) {
    AddReference(object);
    taken._objects.Append(object);
  }
  const HyxListPtrHyxIQelObject former = std::exchange(_objects, taken._objects);
  taken._objects.RemoveAll();
  if (HyxError* const error = ReleaseAll(former)) error->Throw();
}

int HyxQelStreamAttrData::SetAddReference(Hook hook) {
  addHook = hook;
  return 1;
}

int HyxQelStreamAttrData::SetReleaseReference(Hook hook) {
  releaseHook = hook;
  return 1;
}

void HyxQelStreamAttrData::AddReference(HyxIQelObject* object) {
  if (addHook) addHook(object);
}

void HyxQelStreamAttrData::ReleaseReference(HyxIQelObject* object) {
  if (releaseHook) releaseHook(object);
}
