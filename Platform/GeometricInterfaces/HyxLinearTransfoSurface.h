#pragma once
#include "HyxSurfaceOnSurface.h"

// The image T(base(u, v)) of a surface under an affine transformation T that has an inverse. T may stretch, shear and
// mirror. The surface is as smooth as its base, and begins with the limits that the base has at the creation.
class HyxLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxLinearTransfoSurface, HyxSurfaceOnSurface)
};
