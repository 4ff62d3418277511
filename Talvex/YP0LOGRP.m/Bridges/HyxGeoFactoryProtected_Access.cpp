/*
 * Obtains the protected interface of a factory, treating a null factory and a missing interface
 * alike.
 */
#include "HyxGeoFactoryProtected.h"
#include "HyxQelDebug.h"
#include "HyxQelnull.h"

HyxGeoFactoryProtected* HyxGeoFactoryProtected::GetFactoryProtectedInterface(HyxGeoFactory* factory) {
  HyxGeoFactoryProtected* const creator = factory ? HyxQelDebug::GetProtectedInterface(factory) : nullptr;
  if (!creator) HyxQelnull();
  return creator;
}
