#include "HyxConicShapes.h"
#include "HyxAngles.h"

namespace {

HyxRange AroundZero(double high) { return {-high, high}; }

// The first value from `low` on that lies whole periods from x.
double FirstFrom(double low, double x, double period) { return x + period * std::ceil((low - x) / period); }

}

void HyxConicShape::AddPoints(int arc, const HyxRange& local, std::initializer_list<double> parameters,
                              HyxMathBox& box) const {
  box.AddInside(PointAt({local.low, arc}));
  box.AddInside(PointAt({local.high, arc}));
  for (const double t : parameters)
    if (local.Contains(t)) box.AddInside(PointAt({t, arc}));
}

HyxRange HyxEllipseShape::AnglesOf(const HyxRange& parameters) const {
  return HyxInFirstTurn({parameters.low / major, parameters.high / major});
}

// A coordinate has an extreme every half turn.
void HyxEllipseShape::AddToBox(int arc, const HyxRange& local, HyxMathBox& box) const {
  const double halfTurn = major * HyxPI;
  const auto extreme = [&](int i) {
    return FirstFrom(local.low, major * std::atan2(minor * frame.V[i], major * frame.U[i]), halfTurn);
  };
  const double x = extreme(0), y = extreme(1), z = extreme(2);
  AddPoints(arc, local, {x, y, z, x + halfTurn, y + halfTurn, z + halfTurn}, box);
}

double HyxEllipseShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double reach) const {
  if (major != minor) return HyxCurveShape::FindNearest(point, within, reach);
  const HyxMathPoint2D foot = frame.Projection(point);
  const double angle = HyxNearestAngle(foot.x, foot.y, {within.low / major, within.high / major});
  return std::clamp(major * angle, within.low, within.high);
}

// At the distance e from O, t^2 = 4 f x with x^2 + 4 f x = e^2.
HyxParabolaShape::HyxParabolaShape(const HyxMathPlane& frame, double focal, double extent)
    : HyxConicShape(frame, AroundZero(extent * std::sqrt(4 * focal / (std::hypot(2 * focal, extent) + 2 * focal)))),
      focal(focal) {}

void HyxParabolaShape::AddToBox(int arc, const HyxRange& local, HyxMathBox& box) const {
  const auto extreme = [&](int i) { return frame.U[i] == 0 ? local.low : -2 * focal * frame.V[i] / frame.U[i]; };
  AddPoints(arc, local, {extreme(0), extreme(1), extreme(2)}, box);
}

HyxHyperbolaShape::HyxHyperbolaShape(const HyxMathPlane& frame, double major, double minor, double extent)
    : HyxConicShape(frame, AroundZero(major * std::asinh(extent / std::hypot(major, minor)))), major(major),
      minor(minor) {}

void HyxHyperbolaShape::AddToBox(int arc, const HyxRange& local, HyxMathBox& box) const {
  const auto extreme = [&](int i) {
    const double ofCosh = major * frame.U[i], ofSinh = minor * frame.V[i];
    return std::abs(ofSinh) < std::abs(ofCosh) ? major * std::atanh(-ofSinh / ofCosh) : local.low;
  };
  AddPoints(arc, local, {extreme(0), extreme(1), extreme(2)}, box);
}
