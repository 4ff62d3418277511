#pragma once
#include "HyxGeometry.h"

// The mesh of a subdivision surface. No factory of this library creates one.
class HyxSubdivMesh : public HyxGeometry {
  HyxDeclareInterface(HyxSubdivMesh, HyxGeometry)
};
