#pragma once
#include "HyxGeometry.h"

// Topological objects, of which geometry asks only what every HyxGeometry answers.
class HyxTopology : public HyxGeometry {
  HyxDeclareInterface(HyxTopology, HyxGeometry)
};
