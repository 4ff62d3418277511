/*
 * Keeps a list of objects and holds one reference for each entry, taken and given back through two
 * hooks shared by the whole process. Every change to the list goes with its hook call, so the list
 * and the references held stay in step even when a hook raises an error. Until a hook is set, its
 * side of the counting does nothing, so both should be set before the first object is added.
 */
#include "HyxQelStreamAttrData.h"
#include "HyxGuards.h"
#include <utility>

namespace {

HyxQelStreamAttrData::Hook addHook = nullptr, releaseHook = nullptr;

// Whoever hears that an object goes may raise an error.
void ReleaseAll(const HyxListPtrHyxIQelObject& objects) {
  HyxForEachDespiteErrors(objects, HyxQelStreamAttrData::ReleaseReference);
}

}

HyxQelStreamAttrData& HyxQelStreamAttrData::operator=(const HyxQelStreamAttrData& other) {
  Set(other._objects);
  return *this;
}

HyxQelStreamAttrData::~HyxQelStreamAttrData() {
  HyxIgnoringErrors([&] { ReleaseAll(_objects); });
}

void HyxQelStreamAttrData::Add(HyxIQelObject* object) {
  if (!object) return;
  // The entry goes in before its reference is taken, so a failed append leaves no reference
  // behind; a failed hook takes the last entry out again.
  _objects.Append(object);
  try {
    AddReference(object);
  } catch (...) {   // such as the error of a removed object
    _objects.RemovePosition(_objects.Size());
    throw;
  }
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
  // New references are already held here and the former ones go last, so an object in both lists
  // never loses its last reference in between.
  const HyxListPtrHyxIQelObject former = std::exchange(_objects, taken._objects);
  // The references now belong to this list; emptied, the helper's destructor has none to release.
  taken._objects.RemoveAll();
  ReleaseAll(former);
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
