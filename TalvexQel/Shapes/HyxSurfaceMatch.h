#pragma once
#include "HyxGap.h"
#include "HyxSurfaceShape.h"
#include <optional>

struct HyxLimitedSurface {
  const HyxSurfaceShape& shape;
  HyxUV<HyxRange> limits;
};

// The affine map of parameters by which the second shape is the first one moved, within the gap and over the
// maximal limits of both. None when there is no such map. Full turns may start elsewhere, and borders that lie outside
// the model may differ.
//
// A wall along a helix passes its own places again and again, so that many maps would do. The answer is then the
// one that keeps the height on the wall, if there is one. Any other takes the middle of the first limits into the
// second ones, or near to them.
std::optional<HyxMathTransformation2D> HyxMatchSurfaces(const HyxLimitedSurface& first,
                                                        const HyxMathTransformation& move,
                                                        const HyxLimitedSurface& second, const HyxGap&,
                                                        const HyxTolerance&);
