/*
 * Counts references for a holder, which is checked for null but not recorded, and raises the error
 * for methods that a class leaves unimplemented.
 */
#include "HyxQelExtGeometry.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"

unsigned long HyxQelExtGeometry::HyxAddRefFrom(void* holder, unsigned char) {
  if (!holder) HyxQelnull();
  return AddRef();
}

unsigned long HyxQelExtGeometry::HyxReleaseFrom(void* holder, unsigned char) {
  if (!holder) HyxQelnull();
  return Release();
}

void HyxQelExtGeometry::NoDefaultImplemention(const char* method) const {
  HyxGeoObIntError::Raise({HyxGeoObIntError::NotImplemented, "GeoObIntUnavailableMethod"}, method ? method : "", IsA());
}
