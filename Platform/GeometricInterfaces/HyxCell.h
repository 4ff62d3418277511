#pragma once
#include "HyxTopology.h"

// A vertex, edge, face or volume; IsATypeOf tells which.
class HyxCell : public HyxTopology {
  HyxDeclareInterface(HyxCell, HyxTopology)
};
