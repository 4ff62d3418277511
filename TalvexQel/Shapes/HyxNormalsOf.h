#pragma once
#include "HyxArcCoefficients.h"
#include "HyxMathBox.h"
#include "HyxSurfaceShape.h"

// A box that holds the unit normals of a Bezier patch, all of them for certain. Where a derivative may vanish, or both
// may be parallel, they may point anywhere. The hull is that of its points, and the lengths are those of its
// parameters.
HyxMathBox HyxNormalsOf(const HyxArcCoefficients&, const HyxMathBox& hull, const HyxUV<double>& lengths,
                        const HyxTolerance&);
