#pragma once
#include "HyxGeometry.h"

// The geometry that a HyxSubdivMesh is made from. No factory of this library creates one.
class HyxSubdivMeshGeo : public HyxGeometry {
  HyxDeclareInterface(HyxSubdivMeshGeo, HyxGeometry)
};
