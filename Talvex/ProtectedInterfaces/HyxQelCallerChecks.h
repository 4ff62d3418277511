#pragma once
#include "HyxQelName.h"
#include "HyxQelValidObject.h"
#include "HyxQelnull.h"
#include "HyxRootContainerQel.h"

// How a service gets from the interface that a caller hands in to the object behind it. Null is fatal. An interface
// that has ended, or has no kernel object, raises HyxGeoObInError. An object that is removed passes; HyxQelValidObject
// refuses it too.
namespace HyxQelCallerChecks {

inline HyxQelObject& ObjectOf(const HyxIQelUnknown* interface) {
  if (!interface) HyxQelnull();
  if (HyxQelNameBadAddressKb(interface)) HyxQelValidObject_InvalidAddress(const_cast<HyxIQelUnknown*>(interface));
  HyxQelObject* const object = interface->IsQelKb();
  if (!object) HyxQelValidObject_NotKbModelisation(const_cast<HyxIQelUnknown*>(interface));
  return *object;
}

inline HyxRootContainerQel& ContainerOf(const HyxIQelContainer* factory) {
  return static_cast<HyxRootContainerQel&>(ObjectOf(factory));
}

// The container that holds the factory's objects.
inline HyxRootContainerQel& ContentsOf(const HyxIQelContainer* factory) {
  return *ContainerOf(factory).GetImplicitContainer();
}

}
