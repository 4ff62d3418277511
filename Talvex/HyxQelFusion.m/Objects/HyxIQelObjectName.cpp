/*
 * Stores the name of an object as an attribute, with the last one in the list taking precedence.
 */
#include "HyxIQelObjectName.h"
#include "HyxDebugBodyNameAttr.h"
#include "HyxIQelObject.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxQelnull.h"

namespace {

HyxListPtrHyxQelAttribute NamesOf(HyxIQelObject* object) {
  if (!object) HyxQelnull();
  HyxListPtrHyxQelAttribute names;
  object->GetListAttribute(names, HyxDebugBodyNameAttr::GetId());
  return names;
}

}

bool HyxIQelObjectGetName(HyxIQelObject* object, HyxUnicodeString& name) {
  const HyxListPtrHyxQelAttribute names = NamesOf(object);
  name = "";
  if (names.Size() == 0) return false;
  // The list counts from 1. Of three names, the first two are released and the third is read, so
  // asking also changes the object.
  for (int i = 1; i < names.Size(); ++i) object->ReleaseAttribute(names[i]);
  static_cast<HyxDebugBodyNameAttr*>(names[names.Size()])->GetName(name);
  return true;
}

void HyxIQelObjectPutName(HyxIQelObject* object, const HyxUnicodeString& name) {
  // Former names go first, which leaves the new one alone.
  HyxIQelObjectRemoveName(object);
  object->PutAttribute(new HyxDebugBodyNameAttr(name));
}

void HyxIQelObjectRemoveName(HyxIQelObject* object) {
  for (HyxQelAttribute* name : NamesOf(object)) object->ReleaseAttribute(name);
}
