#pragma once
#include "HyxCurveShape.h"
#include "HyxMathSetOfPoints.h"
#include <optional>

// The definition of a cubic NURBS curve without weights. Inner knots are double, and triple where the curve has a
// corner.
struct HyxCubicFit {
  HyxKnotVector knots;
  HyxMathSetOfPoints points;
};

// The cubic that follows a shape over the range within the resolution, in the same parameter. Each smooth stretch is
// halved until its parts fit, at most 14 times. None when that isn't enough, when a knot vector can't hold so many
// arcs, when the shape jumps, or when the range has no length. A cubic that is to be enlarged afterwards fits as much
// more closely as the stretch says.
std::optional<HyxCubicFit> HyxFitCubic(const HyxCurveShape&, const HyxRange&, const HyxTolerance&, double stretch = 1);
