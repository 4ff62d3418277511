#pragma once
#include "HyxGeometry.h"

// The base of bodies, cells and all other topological objects. They are made by the topology library; this library asks
// of them only what every HyxGeometry answers.
class HyxTopology : public HyxGeometry {
  HyxDeclareInterface(HyxTopology, HyxGeometry)
};
