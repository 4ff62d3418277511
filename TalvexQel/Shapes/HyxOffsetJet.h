#pragma once
#include "HyxSurfaceShape.h"

// The jet of base + offset * unit normal. Up to the second order it is exact, and takes one order more of the base; the
// third derivatives of the normal are differences of its second ones, good to about 1e-8. Where the base has no normal
// of its own, as at a pole, the point is exact and the derivatives are those of a place just inside the patch.
void HyxEvalOffsetJet(const HyxSurfaceShape& base, double offset, const HyxTolerance&, const HyxParamData& u,
                      const HyxParamData& v, int order, HyxSurfaceJet&);
