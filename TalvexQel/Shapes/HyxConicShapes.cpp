/*
 * Moves ellipses, parabolas and hyperbolas, finds their boxes and, for two of them, the nearest
 * parameter. Parameters of an ellipse or hyperbola are its major radius times an angle, so they
 * change with that radius. A move that is no similitude finds the new axes from the images of the
 * old ones and ends in Reframe, which sets frame and range and returns the map from old parameters
 * to new.
 */
#include "HyxConicShapes.h"
#include "HyxAngles.h"
#include "HyxNearestOnConic.h"
#include <utility>

namespace {

using Vector = HyxMathVector;

HyxRange AroundZero(double high) { return {-high, high}; }

// The first value from `low` on that lies whole periods from x.
double FirstFrom(double low, double x, double period) { return x + period * std::ceil((low - x) / period); }

}

// A coordinate is extreme at an end of the piece or where its derivative is zero, so the ends and
// the given parameters settle the box. Callers needn't sort out parameters beyond the piece, as
// those are skipped here.
void HyxConicShape::AddPoints(int arc, const HyxRange& local, std::initializer_list<double> parameters,
                              const HyxMathTransformation& transformation, HyxMathBox& box) const {
  box.AddInside(transformation * PointAt({local.low, arc}));
  box.AddInside(transformation * PointAt({local.high, arc}));
  for (const double t : parameters)
    if (local.Contains(t)) box.AddInside(transformation * PointAt({t, arc}));
}

HyxMathTransformation1D HyxConicShape::MoveAlike(const HyxShapeMove& move) {
  return Reframe(move.map * frame.Origin, move.map * Vector(frame.U), move.map * Vector(frame.V), move.ratio, 0);
}

// A parameter t becomes scale * (t - shift). With scale 2 and shift 3, the range 3 to 5 becomes 0
// to 4, and the returned map takes 5 to 2 * 5 - 6 = 4. The scale must be positive to keep the
// range in order.
HyxMathTransformation1D HyxConicShape::Reframe(const HyxMathPoint& origin, const HyxMathVector& u,
                                               const HyxMathVector& v, double scale, double shift) {
  frame.Set(origin, u, v);
  range = {scale * (range.low - shift), scale * (range.high - shift)};
  return {scale, -scale * shift};
}

// The images a and b of the two half axes give O + cos t a + sin t b. It is farthest from O at the angle of the new
// major axis.
HyxMathTransformation1D HyxEllipseShape::Move(const HyxShapeMove& move) {
  if (move.isSimilitude) {
    major *= move.ratio;
    minor *= move.ratio;
    return MoveAlike(move);
  }
  // With radii 2 and 1 and a stretch by 3 along V, a is 2 long and b is 3. The angle is pi / 2, b
  // becomes the major axis and -a the minor one. The scale is 3 / 2 and the shift 2 * pi / 2, so
  // the old parameter pi becomes 0.
  const HyxMathVector a = major * (move.map * Vector(frame.U)), b = minor * (move.map * Vector(frame.V));
  const double angle = HyxAngleOfLongest(a, b);
  const HyxMathVector toMajor = std::cos(angle) * a + std::sin(angle) * b;
  // This is the derivative at that angle. Where the distance from O is greatest it is
  // perpendicular to toMajor, so both can be axes.
  const HyxMathVector toMinor = std::cos(angle) * b - std::sin(angle) * a;
  const double former = std::exchange(major, toMajor.Norm());
  minor = toMinor.Norm();
  return Reframe(move.map * frame.Origin, toMajor, toMinor, major / former, former * angle);
}

HyxRange HyxEllipseShape::AnglesOf(const HyxRange& parameters) const {
  return HyxInFirstTurn({parameters.low / major, parameters.high / major});
}

// A coordinate has an extreme every half turn.
void HyxEllipseShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                          HyxMathBox& box) const {
  const double halfTurn = major * HyxPI;
  const HyxMathVector u = transformation * Vector(frame.U), v = transformation * Vector(frame.V);
  const auto extreme = [&](int i) {
    // The first extreme from the start of the piece on, and the one half a turn later, are a
    // maximum and a minimum. Further ones would only repeat their points.
    return FirstFrom(local.low, major * std::atan2(minor * v[i], major * u[i]), halfTurn);
  };
  const double x = extreme(0), y = extreme(1), z = extreme(2);
  AddPoints(arc, local, {x, y, z, x + halfTurn, y + halfTurn, z + halfTurn}, transformation, box);
}

double HyxEllipseShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double) const {
  const HyxMathPoint2D foot = frame.Projection(point);
  const HyxRange angles{within.low / major, within.high / major};
  // The distance from the plane is the same for the whole curve, so the point nearest to the foot
  // is also nearest to the given point.
  const double angle =
      major == minor ? HyxNearestAngle(foot.x, foot.y, angles) : HyxNearestOnEllipse(foot, major, minor, angles);
  // Dividing by the radius and multiplying again rounds, which could put an end just outside the
  // limits.
  return std::clamp(major * angle, within.low, within.high);
}

// At the distance e from O, t^2 = 4 f x with x^2 + 4 f x = e^2.
HyxParabolaShape::HyxParabolaShape(const HyxMathPlane& frame, double focal, double extent)
    : HyxCurveFormula(frame, AroundZero(extent * std::sqrt(4 * focal / (std::hypot(2 * focal, extent) + 2 * focal)))),
      focal(focal) {}

// The images a and b of the two directions give O + t^2 / (4 focal) a + t b. Its apex is where it runs across a.
HyxMathTransformation1D HyxParabolaShape::Move(const HyxShapeMove& move) {
  if (move.isSimilitude) {
    focal *= move.ratio;
    return MoveAlike(move);
  }
  const HyxMathVector a = move.map * Vector(frame.U), b = move.map * Vector(frame.V);
  // The tangent t / (2 focal) a + b is perpendicular to a at this t. With focal 1, a = (1, 0) and
  // b = (1, 1), the apex is at -2 and the tangent there is (0, 1).
  const double apex = -2 * focal * (a * b) / (a * a);
  const HyxMathVector along = apex / (2 * focal) * a + b;
  const HyxMathPoint origin = move.map * frame.Origin + apex * apex / (4 * focal) * a + apex * b;
  // The lines above need the old focal length, so it changes only now.
  focal *= along.SquareNorm() / a.Norm();
  return Reframe(origin, a, along, along.Norm(), apex);
}

void HyxParabolaShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                           HyxMathBox& box) const {
  const HyxMathVector u = transformation * Vector(frame.U), v = transformation * Vector(frame.V);
  // Without a share of u the coordinate is linear in t and has no extreme inside. The start of the
  // piece is then returned, which adds nothing new.
  const auto extreme = [&](int i) { return u[i] == 0 ? local.low : -2 * focal * v[i] / u[i]; };
  AddPoints(arc, local, {extreme(0), extreme(1), extreme(2)}, transformation, box);
}

// The ends lie at the distance hypot(major, extent) from O, so even a small extent gives a range.
// Radii 3 and 4 with extent 5 give 3 asinh(1), about 2.64, to each side.
HyxHyperbolaShape::HyxHyperbolaShape(const HyxMathPlane& frame, double major, double minor, double extent)
    : HyxCurveFormula(frame, AroundZero(major * std::asinh(extent / std::hypot(major, minor)))), major(major),
      minor(minor) {}

// The images a and b of the two half axes give O + cosh t a + sinh t b. Its apex is where that runs across the way from
// O.
HyxMathTransformation1D HyxHyperbolaShape::Move(const HyxShapeMove& move) {
  if (move.isSimilitude) {
    major *= move.ratio;
    minor *= move.ratio;
    return MoveAlike(move);
  }
  const HyxMathVector a = major * (move.map * Vector(frame.U)), b = minor * (move.map * Vector(frame.V));
  // The quotient stays between -1 and 1 unless a and b are equal or opposite. For a = (1, 0) and b
  // = (1, 1) it is 2 / 3, and the apex about -0.40.
  const double apex = -std::atanh(2 * (a * b) / (a * a + b * b)) / 2;
  const HyxMathVector toMajor = std::cosh(apex) * a + std::sinh(apex) * b;
  const HyxMathVector toMinor = std::sinh(apex) * a + std::cosh(apex) * b;
  const double former = std::exchange(major, toMajor.Norm());
  minor = toMinor.Norm();
  return Reframe(move.map * frame.Origin, toMajor, toMinor, major / former, former * apex);
}

void HyxHyperbolaShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                            HyxMathBox& box) const {
  const HyxMathVector u = transformation * Vector(frame.U), v = transformation * Vector(frame.V);
  const auto extreme = [&](int i) {
    const double ofCosh = major * u[i], ofSinh = minor * v[i];
    // The derivative is zero only where tanh t = -ofSinh / ofCosh, which needs a quotient below 1
    // in size. Otherwise the coordinate runs one way or is constant, and the start of the piece
    // suffices. The test also avoids 0 / 0.
    return std::abs(ofSinh) < std::abs(ofCosh) ? major * std::atanh(-ofSinh / ofCosh) : local.low;
  };
  AddPoints(arc, local, {extreme(0), extreme(1), extreme(2)}, transformation, box);
}

double HyxHyperbolaShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double) const {
  const double angle =
      HyxNearestOnHyperbola(frame.Projection(point), major, minor, {within.low / major, within.high / major});
  return std::clamp(major * angle, within.low, within.high);
}
