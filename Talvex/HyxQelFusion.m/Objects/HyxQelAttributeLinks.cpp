/*
 * Makes a link count twice, as a reference on the object and as a global one in its container, and
 * undoes both on release. A null link answers -1.
 */
#include "HyxQelAttributeLinks.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"

namespace {

HyxQelObject& ObjectBehind(HyxIQelObject& interface) {
  void* const object = interface.GetImplementQel(HyxQelObject::AnyType);
  if (!object) HyxQelnull();
  return *static_cast<HyxQelObject*>(object);
}

}

int HyxQelAddAttributeLink(HyxIQelObject* linked) {
  if (!linked) return -1;
  HyxQelObject& object = ObjectBehind(*linked);
  object.AddReference(nullptr);
  try {
    if (HyxQelContainer* const container = object.GetContainerImpl()) container->QelGlobalAddRef(linked);
  } catch (...) {
    // Gives the reference back without removing the object, which must outlive a failed link.
    object.ReleaseReference(nullptr, /*removeIfUnused*/ 0, nullptr);
    throw;
  }
  return 0;
}

int HyxQelReleaseAttributeLink(HyxIQelObject* linked) {
  if (!linked) return -1;
  HyxQelObject& object = ObjectBehind(*linked);
  // The container goes first, since the next call may remove the object.
  if (HyxQelContainer* const container = object.GetContainerImpl()) container->QelGlobalRelease(linked);
  object.ReleaseReference(nullptr, /*removeIfUnused*/ 1, nullptr);
  return 0;
}
