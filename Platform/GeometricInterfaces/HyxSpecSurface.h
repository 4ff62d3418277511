#pragma once
#include "HyxSurface.h"

class HyxSpecSurfaceDef;

// A surface that remembers what it was derived from. Its HyxSpecSurfaceDef computes an ordinary surface once, and names
// the objects that went into it. The HyxSpecSurface keeps those objects in the model, but doesn't follow their changes.
//
// It hands every geometric question on to the computed surface, which GetGeometricRep answers. So the two share their
// parameters, their limits, their orientation and their equations.
//
// Once the creation has succeeded the definition belongs to the surface, and is deleted when that is removed.
class HyxSpecSurface : public HyxSurface {
  HyxDeclareInterface(HyxSpecSurface, HyxSurface)

  // The definition stays the surface's, and is null once the surface is removed.
  virtual HyxSpecSurfaceDef* GetDefinition() const = 0;
};
