#include "HyxSurfaceTools.h"
#include "HyxFilletSurface.h"

namespace {

// Answers null for any other surface.
const HyxFilletSurface* AsFillet(const HyxSurface* surface) {
  return surface && surface->IsATypeOf(HyxFilletSurfaceType) ? static_cast<const HyxFilletSurface*>(surface) : nullptr;
}

}

unsigned char HyxSurfaceTools::GetConstantRadiusInfo(unsigned char& isConstant) const {
  const HyxFilletSurface* const fillet = AsFillet(_surface.Get());
  if (!fillet) return 0;
  isConstant = fillet->IsRadiusConstant();
  return 1;
}

unsigned char HyxSurfaceTools::GetRadiusAtPoint(const HyxSurParam& position, double& radius) const {
  const HyxFilletSurface* const fillet = AsFillet(_surface.Get());
  if (!fillet) return 0;
  radius = fillet->GetRadius(position);
  return 1;
}

int HyxWriteUneSeuleFoisShouldWrite() { return 1; }
void HyxWriteUneSeuleFoisCatchAllCalls() {}
