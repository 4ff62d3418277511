#pragma once
#include "HyxGeometry.h"

class HyxSubdivMesh : public HyxGeometry {
  HyxDeclareInterface(HyxSubdivMesh, HyxGeometry)
};
