#pragma once
#include "HyxSurfaceOnSurface.h"

// The image of a surface under a HyxMathNonLinearTransformation. It is as smooth as its base.
//
// This library doesn't create this kind: CreateNonLinearTransfoSurface always answers null.
class HyxNonLinearTransfoSurface : public HyxSurfaceOnSurface {
  HyxDeclareInterface(HyxNonLinearTransfoSurface, HyxSurfaceOnSurface)
};
