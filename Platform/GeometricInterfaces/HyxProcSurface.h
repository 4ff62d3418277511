#pragma once
#include "HyxSurface.h"

// A procedural surface: one that a HyxProcSurfaceDef computes from a base surface. The definition gives its parameters,
// its patches, its limits and its equations, and the surface evaluates those. HyxProcSurfaceLinear2D is a definition
// that gives a surface other parameters; derive your own for anything else.
//
// Once the creation has succeeded the definition belongs to the surface, and is deleted when that is removed.
class HyxProcSurface : public HyxSurface {
  HyxDeclareInterface(HyxProcSurface, HyxSurface)
};
