/*
 * Builds the sample NURBS curves and surfaces and evaluates them straight from the definition of
 * B-splines, so that the library's results can be compared with an independent answer. Sampled
 * fills in the control points and weights that the knots of each direction ask for. A position is
 * evaluated by taking the basis values of u and v from BasisAt, which rests on the recursive
 * BSpline, and averaging the points with them. The Make functions pass the same data to the
 * library's factory.
 */
#include "Nurbs.h"
#include <cmath>
#include <numeric>

namespace {

// A clamped direction has degree + 1 fewer points than knots, and its first multiplicity is degree
// + 1. A periodic one counts its seam once. Both amount to leaving out the first multiplicity: 1 +
// 2 + 1 + 4 = 8 for the cubic. No knots means one point, as for the v of a curve.
int PointCount(const Nurbs::Direction& d) {
  return d.knots.empty() ? 1 : std::accumulate(d.multiplicities.begin() + 1, d.multiplicities.end(), 0);
}

// The B-spline on the knots from t[0] on. The last arc holds its end, and both outer arcs go on.
double BSpline(const double* t, int degree, double x, double inArc) {
  // The arc is chosen by inArc while the polynomials are evaluated at x, so x may lie on the last
  // knot or beyond it.
  if (degree == 0) return t[0] <= inArc && inArc < t[1];
  // Repeated knots give a zero denominator, and such a term counts as 0 by convention.
  const auto ratio = [](double a, double b) { return b == 0 ? 0 : a / b; };
  return ratio(x - t[0], t[degree] - t[0]) * BSpline(t, degree - 1, x, inArc) +
         ratio(t[degree + 1] - x, t[degree + 1] - t[1]) * BSpline(t + 1, degree - 1, x, inArc);
}

Nurbs Sampled(const Nurbs::Direction& u, const Nurbs::Direction& v, bool isRational,
              HyxMathPoint (*point)(double i, double j)) {
  Nurbs nurbs{u, v, {}, {}};
  for (int i = 0; i < PointCount(u); ++i)
    for (int j = 0; j < PointCount(v); ++j) {
      nurbs.points.push_back(point(i, j));
      // The weights stay between 0.7 and 1.3, so the denominator of a point cannot vanish.
      if (isRational) nurbs.weights.push_back(1 + 0.3 * std::sin(1.3 * i + 0.8 * j));
    }
  return nurbs;
}

// The directions stand before the samples because objects in one file are initialized from top to
// bottom.
const Nurbs::Direction cubic{3, {2, 3.1, 5.3, 7.7, 9}, {4, 1, 2, 1, 4}, false, 2};
const Nurbs::Direction quintic{5, {-1, 1.3, 4}, {6, 1, 6}};
const Nurbs::Direction periodic{3, {1, 2.1, 3.9, 5.2, 6.9, 8}, {1, 1, 1, 1, 1, 1}, true, -3};
// A fifth of a full turn, as the periodic direction has five control points.
constexpr double fifthOfTurn = 0.4 * HyxPI;

HyxMathPoint OnWave(double i, double) { return {2 * i, 3 * std::sin(i), std::cos(0.7 * i)}; }
HyxMathPoint OnHills(double i, double j) { return {2 * i, 3 * j, 2 * std::sin(0.9 * i) * std::cos(0.7 * j)}; }

}

const Nurbs Wave = Sampled(cubic, {}, false, OnWave);
const Nurbs RationalWave = Sampled(quintic, {}, true, OnWave);
const Nurbs Loop = Sampled(periodic, {}, true, [](double i, double) {
  return HyxMathPoint(5 * std::cos(fifthOfTurn * i), 4 * std::sin(fifthOfTurn * i), i / 4);
});
// Four quadratic arcs of 90 degrees with middle weights of cos 45 degrees form an exact circle. A
// quarter of radius 2 is pi long, which is also the knot step.
const Nurbs Ring{
    {2, {0, HyxPI, 2 * HyxPI, 3 * HyxPI, 4 * HyxPI}, {3, 2, 2, 2, 3}},
    {},
    {{2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {-2, 2, 0}, {-2, 0, 0}, {-2, -2, 0}, {0, -2, 0}, {2, -2, 0}, {2, 0, 0}},
    {1, HyxSQRT2 / 2, 1, HyxSQRT2 / 2, 1, HyxSQRT2 / 2, 1, HyxSQRT2 / 2, 1}};
const Nurbs Track = Sampled({3, {0, 1.3, 3}, {4, 1, 4}}, {}, true,
                            [](double i, double) { return HyxMathPoint(0.5 + 0.75 * i, 2.5 + 2 * std::sin(i), 0); });
const Nurbs Hills = Sampled(cubic, {3, {0, 2.2, 5}, {4, 1, 4}}, false, OnHills);
const Nurbs Dome = Sampled({2, {0, 4}, {3, 3}}, {4, {0, 5}, {5, 5}}, true, OnHills);
const Nurbs Tube = Sampled(quintic, periodic, true, [](double i, double j) {
  return HyxMathPoint(2 * i, 5 * std::cos(fifthOfTurn * j), (4 + i / 3) * std::sin(fifthOfTurn * j));
});

HyxKnotVector Nurbs::Direction::Knots() const {
  return {degree, isPeriodic, static_cast<int>(knots.size()), knots.data(), multiplicities.data(), indexOffset};
}

std::vector<double> Nurbs::Direction::BasisAt(double t) const {
  // A single factor of 1 lets a curve be evaluated like a surface.
  if (knots.empty()) return {1};
  const double period = knots.back() - knots.front();
  // Brings t into the first period: the loop runs from 1 to 8, so 9 becomes 2.
  if (isPeriodic) t -= period * std::floor((t - knots.front()) / period);

  // Periodic: three periods of knots, of which the middle one holds t.
  std::vector<double> flat(isPeriodic ? 0 : degree + 1, knots.front());
  // A clamped direction makes only turn 0. The first knot is skipped because it is already there,
  // either from the line above or as the last knot of the previous turn.
  for (int turn = -isPeriodic; turn <= isPeriodic; ++turn)
    for (size_t i = 1; i < knots.size(); ++i) flat.insert(flat.end(), multiplicities[i], knots[i] + turn * period);

  const int count = PointCount(*this);
  // Starts with the B-spline whose last arc is the first arc of the middle period. The loop has 5
  // - 3 - 1 = 1. A periodic direction therefore needs more points than its degree.
  const int first = isPeriodic ? count - degree - 1 : 0;
  std::vector<double> basis(count);
  // The B-splines that reach over the seam are added to the point they share, by i % count. The
  // clamp picks an outer arc at the ends, where the half-open arcs would otherwise hold nothing.
  for (int i = 0; i < (isPeriodic ? count + degree : count); ++i)
    basis[i % count] += BSpline(&flat[first + i], degree, t, std::clamp(t, knots.front() + 1e-9, knots.back() - 1e-9));
  return basis;
}

HyxMathPoint Nurbs::operator()(double atU, double atV) const {
  const std::vector<double> inU = u.BasisAt(atU), inV = v.BasisAt(atV);
  HyxMathPoint sum;
  double total = 0;
  for (size_t k = 0; k < points.size(); ++k) {
    // Points run along v first, so the quotient of k is the index in u and the remainder that in
    // v.
    const double share = inU[k / inV.size()] * inV[k % inV.size()] * (IsRational() ? weights[k] : 1);
    sum = sum + share * points[k];
    total += share;
  }
  return sum * (1 / total);
}

std::vector<double> Nurbs::Pairs() const {
  std::vector<double> pairs;
  for (const HyxMathPoint& point : points) pairs.insert(pairs.end(), {point.x, point.y});
  return pairs;
}

HyxMathGridOfPoints Nurbs::Grid() const { return HyxMathGridOfPoints(PointCount(u), PointCount(v), points.data()); }

HyxNurbsCurve* Nurbs::MakeCurve(HyxGeoFactoryProtected& creator) const {
  return creator.CreateNurbsCurve(u.Knots(), IsRational(), Set(), weights.data(), HyxParameterizationNew);
}

HyxPNurbs* Nurbs::MakeOn(HyxGeoFactoryProtected& creator, HyxSurface* surface) const {
  HyxKnotVector knots = u.Knots();
  return creator.CreatePNurbs(knots, IsRational(), Pairs().data(), weights.data(), surface, HyxParameterizationNew);
}

HyxNurbsSurface* Nurbs::MakeSurface(HyxGeoFactoryProtected& creator) const {
  return creator.CreateNurbsSurface(u.Knots(), v.Knots(), IsRational(), Grid(), weights.data(), HyxParameterizationNew);
}
