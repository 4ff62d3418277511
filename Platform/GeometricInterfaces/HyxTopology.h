#pragma once
#include "HyxGeometry.h"

// Topological objects, of which geometry asks only what every HyxGeometry answers.
class HyxTopology : public HyxGeometry {
  HyxDeclareInterface(HyxTopology, HyxGeometry)
};
class HyxBody : public HyxTopology {
  HyxDeclareInterface(HyxBody, HyxTopology)
};

// A vertex, edge, face or volume; IsATypeOf tells which.
class HyxCell : public HyxTopology {
  HyxDeclareInterface(HyxCell, HyxTopology)
};
