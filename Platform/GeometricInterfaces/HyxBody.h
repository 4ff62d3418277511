#pragma once
#include "HyxTopology.h"

// A whole topological object, such as a solid or a sheet. Bodies are made by the topology library, not by this one.
class HyxBody : public HyxTopology {
  HyxDeclareInterface(HyxBody, HyxTopology)
};
