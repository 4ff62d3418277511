#pragma once
#include "HyxEdgeCurve.h"

// The edge curve along which an edge touches a surface. Its only curve is the edge curve of that edge, and it keeps the
// surface in the model.
class HyxContactCurve : public HyxEdgeCurve {
  HyxDeclareInterface(HyxContactCurve, HyxEdgeCurve)
};
