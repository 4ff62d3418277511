#pragma once
#include "HyxGeometry.h"

class HyxSubdivMeshGeo : public HyxGeometry {
  HyxDeclareInterface(HyxSubdivMeshGeo, HyxGeometry)
};
