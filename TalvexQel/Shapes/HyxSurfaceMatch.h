#pragma once
#include "HyxGap.h"
#include "HyxSurfaceShape.h"
#include <optional>

// The affine map of parameters by which the second shape is the first one moved, within the gap and over the
// maximal limits of both. None when there is no such map. Full turns may start elsewhere, and borders that lie outside
// the model may differ.
std::optional<HyxMathTransformation2D> HyxMatchSurfaces(const HyxSurfaceShape& first, const HyxMathTransformation& move,
                                                        const HyxSurfaceShape& second, const HyxGap&,
                                                        const HyxTolerance&);
