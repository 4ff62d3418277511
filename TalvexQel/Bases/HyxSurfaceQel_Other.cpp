// A surface and other geometry: what it is confused with, and its offset.
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxOffsetSurface.h"
#include "HyxSurfaceAsShape.h"
#include "HyxSurfaceMatch.h"
#include "HyxSurfaceQel.h"

unsigned char HyxSurfaceQel::IsInvariant(const HyxMathTransformation& move, HyxMathTransformation2D* map) const {
  return IsConfused(move, static_cast<const HyxSurface*>(GetInterface()), map);
}

unsigned char HyxSurfaceQel::IsConfused(const HyxMathTransformation& move, const HyxSurface* other,
                                        HyxMathTransformation2D* map) const {
  if (!HyxCheckPointer("Surface", other).IsATypeOf(GetVolatileType())) return 0;
  const std::optional<HyxMathTransformation2D> found =
      HyxMatchSurfaces(*this, move, HyxSurfaceAsShape(*other), GetToleranceObject());
  if (found && map) *map = *found;
  return found.has_value();
}

HyxSurface* HyxSurfaceQel::CreateOffset(HyxGeoFactory* factory, double offset, const HyxSurLimits& limits,
                                        HyxMathTransformation2D*& map) const {
  map = nullptr;
  return CreatorOf(factory).CreateOffsetSurface(offset, static_cast<HyxSurface*>(GetInterface()), limits);
}

const HyxSurface* HyxSurfaceQel::GetGeometricRep() const { return static_cast<const HyxSurface*>(GetInterface()); }

HyxGeoFactoryProtected& HyxSurfaceQel::CreatorOf(HyxGeoFactory* factory) {
  return *HyxGeoFactoryProtected::GetFactoryProtectedInterface(&HyxCheckPointer("Factory", factory));
}
