#pragma once
#include "HyxSurfaceOnSurface.h"

// The image F(base(u, v)) of a surface under a user's own map F, a HyxMathNonLinearTransformation. It is as smooth as
// its base, given that F is smooth. A map can be neither compared nor stored: CompareGeometry answers
// HyxCompareUnavailable, and a save that meets the surface raises an error that names it.
class HyxNonLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxNonLinearTransfoSurface, HyxSurfaceOnSurface)
};
