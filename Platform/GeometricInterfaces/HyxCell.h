#pragma once
#include "HyxTopology.h"

// A vertex, an edge, a face or a volume. IsATypeOf tells which, with HyxVertexType, HyxEdgeType, HyxFaceType or
// HyxVolumeType. Cells are made by the topology library, not by this one.
class HyxCell : public HyxTopology {
  HyxDeclareInterface(HyxCell, HyxTopology)
};
