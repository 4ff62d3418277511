// The normals of a surface, with their derivatives.
#include "HyxGuards.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathNormal.h"
#include "HyxSurfaceShape.h"

namespace {

// The step of differences, as a part of the length in which the normal turns noticeably. Their error goes with its
// square, which gives the 1e-8 that EvalWithNormals promises.
constexpr double relativeStep = 1e-4;

// Where the base has no normal, a derivative is taken at least this part of the way towards the middle of the patch,
// and insideGrowth times as far until there is a normal. The higher the derivative, the more digits it loses near a
// pole, and the farther from there it is taken.
constexpr double insideForFirstOrder = 1e-6;
constexpr double insideForSecondOrder = 1e-5;
constexpr double insideForThirdOrder = 1e-4;
constexpr double insideGrowth = 10;
// What is left of a derivative at a noisy pole is noise, which turns the normal beside it. How fast it turns falls with
// the derivative and with the way from the pole: it is clear of noise when their product is this many times as large.
constexpr double clearOfNoise = 1e3;

// A patch may be as long as the model, so the way to its middle counts as this long at most, times the model's scale.
constexpr double longestWayInside = 1000;

// The second derivatives at a neighbour may need differences of a surface further down. Each time these lose digits,
// and take five times as long. Inside so many of them only noise would be left, and a third derivative counts as null.
constexpr int mostDifferences = 2;
constinit thread_local int differences = 0;   // how many lie inside each other now

// Evaluates the normals up to that order, which is 2 at most, and the points up to one order more. Answers false where
// the surface has no normal of its own.
bool EvalRegular(const HyxSurfaceShape& shape, const HyxTolerance& tolerance, const HyxUV<HyxParamData>& position,
                 int order, HyxSurfaceJet& points, HyxSurfaceJet& normals) {
  shape.EvalJet(position.u, position.v, order + 1, points);
  return points.IsRegular(tolerance) && HyxMathNormal::EvalJet(points.values, order, normals.values);
}

// The jets of a surface and of its normal at one position.
struct Place {
  HyxUV<HyxParamData> position;
  HyxSurfaceJet points{}, normals = HyxSurfaceJet::OfZeros();

  bool Eval(const HyxSurfaceShape& shape, const HyxTolerance& tolerance, int order) {
    return EvalRegular(shape, tolerance, position, order, points, normals);
  }
  double ShorterDerivative() const { return std::min(points(1, 0).Norm(), points(0, 1).Norm()); }
};

HyxUV<HyxRange> PatchOf(const HyxSurfaceShape& shape, const HyxUV<HyxParamData>& position) {
  const HyxUV<HyxArcs> patches = shape.GetPatches();
  return {patches.u.LocalRangeOf(position.u.index), patches.v.LocalRangeOf(position.v.index)};
}

// The place towards the middle of the patch that stands in for a position without a normal, in the derivatives of that
// order. If there is no normal on the way either, it is the position itself, and the normal counts as constant.
Place PlaceInside(const HyxSurfaceShape& shape, const HyxTolerance& tolerance, int order, const Place& pole) {
  const HyxUV<HyxParamData>& position = pole.position;
  const double shorter = pole.ShorterDerivative();
  const double noise = shorter < tolerance.NullVectorLength() ? shorter : 0;
  const double longestWay = longestWayInside * tolerance.Scale();
  const HyxUV<HyxRange> patch = PatchOf(shape, position);
  const double wayU = std::clamp(patch.u.At(0.5) - position.u.local, -longestWay, longestWay);
  const double wayV = std::clamp(patch.v.At(0.5) - position.v.local, -longestWay, longestWay);
  const int orderOfNormal = std::min(order, 2);
  double ratio = order < 2 ? insideForFirstOrder : (order == 2 ? insideForSecondOrder : insideForThirdOrder);
  for (; ratio < 1; ratio *= insideGrowth) {
    Place place{position};
    place.position.u.local += ratio * wayU;
    place.position.v.local += ratio * wayV;
    const double way = ratio * std::max(std::abs(wayU), std::abs(wayV));
    const bool isClear =
        place.Eval(shape, tolerance, orderOfNormal) && way * place.ShorterDerivative() >= clearOfNoise * noise;
    if (isClear) return place;
  }
  Place place{position};
  shape.EvalJet(position.u, position.v, order, place.points);
  return place;
}

// The derivatives of the normals' jet along one direction, from the parabola through the position and two neighbours
// inside the patch. Their distance goes by the length in which the normal turns noticeably, since a patch may be as
// long as the model.
HyxSurfaceJet DifferencesAlong(HyxParamData HyxUV<HyxParamData>::*direction, const HyxRange& range,
                               const HyxSurfaceShape& shape, const HyxTolerance& tolerance,
                               const HyxUV<HyxParamData>& position, const HyxSurfaceJet& normals) {
  const bool isU = direction == &HyxUV<HyxParamData>::u;
  const HyxMathVector& firstOfNormal = isU ? normals(1, 0) : normals(0, 1);
  const HyxMathVector& secondOfNormal = isU ? normals(2, 0) : normals(0, 2);
  const double turning = firstOfNormal.Norm() + std::sqrt(secondOfNormal.Norm());
  const double step = relativeStep / (1 / (range.high - range.low) + turning);
  HyxSurfaceJet slopes = HyxSurfaceJet::OfZeros();
  if (!(step > 0)) return slopes;

  // The neighbours lie a and b away: on both sides of the place where the patch has room, else both on one side.
  const double local = (position.*direction).local;
  const double a = local + 2 * step < range.high ? step : -step;
  const double b = range.Contains(local - 2 * a) ? -a : 2 * a;
  for (const auto& [distance, other] : {std::pair(a, b), std::pair(b, a)}) {
    HyxUV<HyxParamData> neighbour = position;
    (neighbour.*direction).local += distance;
    HyxSurfaceJet points, there;
    shape.EvalWithNormals(neighbour.u, neighbour.v, 2, tolerance, points, there);
    const double weight = other / (distance * (other - distance));
    for (int i = 0; i <= 2; ++i) slopes(i, 2 - i) += weight * (there(i, 2 - i) - normals(i, 2 - i));
  }
  return slopes;
}

}

void HyxSurfaceShape::AddThirdDerivatives(const HyxUV<HyxParamData>& position, const HyxTolerance& tolerance,
                                          HyxSurfaceJet& normals) const {
  if (differences == mostDifferences) {
    for (int i = HyxMathJetSize(2); i < HyxMathJetSize(3); ++i) normals.values[i] = HyxMathVector();
    return;
  }
  const HyxScopedValue inside(differences, differences + 1);
  // Evaluated anew, since what counts as null must do so here and at the neighbours alike.
  HyxSurfaceJet points, here;
  EvalWithNormals(position.u, position.v, 2, tolerance, points, here);
  const HyxUV<HyxRange> patch = PatchOf(*this, position);
  const HyxSurfaceJet byU = DifferencesAlong(&HyxUV<HyxParamData>::u, patch.u, *this, tolerance, position, here);
  const HyxSurfaceJet byV = DifferencesAlong(&HyxUV<HyxParamData>::v, patch.v, *this, tolerance, position, here);
  normals(3, 0) = byU(2, 0);
  normals(2, 1) = byU(1, 1);
  normals(1, 2) = byV(1, 1);
  normals(0, 3) = byV(0, 2);
}

void HyxSurfaceJet::Reverse(int order) {
  for (int i = 0; i < HyxMathJetSize(order); ++i) values[i] = -values[i];
}

// With r = |m| and n = m / r, the derivatives of m = r n are solved for those of n. The first ones of r are those of m
// along n, and its higher ones follow from that.
void HyxSurfaceJet::Normalize(int order) {
  const HyxSurfaceJet m = *this;
  HyxSurfaceJet& n = *this;
  double r[4][4] = {{m(0, 0).Norm()}};
  if (r[0][0] == 0) {
    *this = OfZeros();
    return;
  }
  n(0, 0) = m(0, 0) / r[0][0];
  for (int total = 1; total <= order; ++total) {
    for (int j = 0; j <= total; ++j) {
      const int i = total - j;
      const int firstU = i > 0;
      const int firstV = 1 - firstU;
      HyxForEachSplit(i - firstU, j - firstV,
                      [&](int p, int q, double weight) { r[i][j] += weight * (n(p, q) * m(i - p, j - q)); });
      HyxMathVector rest = m(i, j);
      HyxForEachSplit(i, j, [&](int p, int q, double weight) {
        if (p + q < total) rest -= weight * r[i - p][j - q] * n(p, q);
      });
      n(i, j) = rest / r[0][0];
    }
  }
}

void HyxSurfaceShape::EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order,
                                      const HyxTolerance& tolerance, HyxSurfaceJet& points,
                                      HyxSurfaceJet& normals) const {
  if (EvalRegular(*this, tolerance, {u, v}, std::min(order, 2), points, normals)) {
    if (order == 3) AddThirdDerivatives({u, v}, tolerance, normals);
    return;
  }
  normals(0, 0) = NormalAt(u, v, tolerance);
  const Place pole{{u, v}, points};
  for (int n = 1; n <= order; ++n) {
    Place place = PlaceInside(*this, tolerance, n, pole);
    if (n == 3) AddThirdDerivatives(place.position, tolerance, place.normals);
    for (int i = HyxMathJetSize(n - 1); i < HyxMathJetSize(n); ++i) {
      points.values[i] = place.points.values[i];
      normals.values[i] = place.normals.values[i];
    }
  }
}
