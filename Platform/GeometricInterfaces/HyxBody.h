#pragma once
#include "HyxTopology.h"

class HyxBody : public HyxTopology {
  HyxDeclareInterface(HyxBody, HyxTopology)
};
