#include "HyxOffsetJet.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathNormal.h"

namespace {

// The step of differences, as a part of the length in which the normal turns noticeably. Their error goes with its
// square, which gives the 1e-8 that HyxEvalOffsetJet promises.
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

// The jets of a surface and of its normal at one position.
struct Place {
  HyxUV<HyxParamData> position;
  HyxSurfaceJet surface{}, normal = HyxSurfaceJet::OfZeros();

  // Evaluates the normal up to that order, which is 2 at most. Answers false where the surface has no normal.
  bool Eval(const HyxSurfaceShape& shape, const HyxTolerance& tolerance, int order) {
    shape.EvalJet(position.u, position.v, order + 1, surface);
    return surface.IsRegular(tolerance) && HyxMathNormal::EvalJet(surface.values, order, normal.values);
  }
  double ShorterDerivative() const { return std::min(surface(1, 0).Norm(), surface(0, 1).Norm()); }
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
  shape.EvalJet(position.u, position.v, order, place.surface);
  return place;
}

// The derivatives of the normal's jet along one direction, from the parabola through the place and two neighbours
// inside the patch. Their distance goes by the length in which the normal turns noticeably, since a patch may be as
// long as the model.
HyxSurfaceJet DifferencesAlong(HyxParamData HyxUV<HyxParamData>::*direction, const HyxRange& range,
                               const HyxSurfaceShape& shape, const HyxTolerance& tolerance, const Place& here) {
  const bool isU = direction == &HyxUV<HyxParamData>::u;
  const HyxMathVector& firstOfNormal = isU ? here.normal(1, 0) : here.normal(0, 1);
  const HyxMathVector& secondOfNormal = isU ? here.normal(2, 0) : here.normal(0, 2);
  const double turning = firstOfNormal.Norm() + std::sqrt(secondOfNormal.Norm());
  const double step = relativeStep / (1 / (range.high - range.low) + turning);

  // The neighbours lie a and b away: on both sides of the place where the patch has room, else both on one side.
  const double local = (here.position.*direction).local;
  const double a = local + 2 * step < range.high ? step : -step;
  const double b = range.Contains(local - 2 * a) ? -a : 2 * a;

  HyxSurfaceJet slopes = HyxSurfaceJet::OfZeros();
  for (const auto& [distance, other] : {std::pair(a, b), std::pair(b, a)}) {
    Place there{here.position};
    (there.position.*direction).local += distance;
    if (!(step > 0) || !there.Eval(shape, tolerance, 2)) return HyxSurfaceJet::OfZeros();
    const double weight = other / (distance * (other - distance));
    for (int i = 0; i <= 2; ++i) slopes(i, 2 - i) += weight * (there.normal(i, 2 - i) - here.normal(i, 2 - i));
  }
  return slopes;
}

void AddThirdDerivativesOfNormal(const HyxSurfaceShape& shape, const HyxTolerance& tolerance, Place& place) {
  const HyxUV<HyxRange> patch = PatchOf(shape, place.position);
  const HyxSurfaceJet byU = DifferencesAlong(&HyxUV<HyxParamData>::u, patch.u, shape, tolerance, place);
  const HyxSurfaceJet byV = DifferencesAlong(&HyxUV<HyxParamData>::v, patch.v, shape, tolerance, place);
  place.normal(3, 0) = byU(2, 0);
  place.normal(2, 1) = byU(1, 1);
  place.normal(1, 2) = byV(1, 1);
  place.normal(0, 3) = byV(0, 2);
}

}

void HyxEvalOffsetJet(const HyxSurfaceShape& base, double offset, const HyxTolerance& tolerance, const HyxParamData& u,
                      const HyxParamData& v, int order, HyxSurfaceJet& jet) {
  Place place{{u, v}};
  const auto takeOrders = [&](int low, int high) {
    if (high == 3) AddThirdDerivativesOfNormal(base, tolerance, place);
    for (int i = HyxMathJetSize(low - 1); i < HyxMathJetSize(high); ++i)
      jet.values[i] = place.surface.values[i] + offset * place.normal.values[i];
  };
  if (place.Eval(base, tolerance, std::min(order, 2))) return takeOrders(0, order);

  jet(0, 0) = place.surface(0, 0) + offset * base.NormalAt(u, v, tolerance);
  const Place pole = place;
  for (int n = 1; n <= order; ++n) {
    place = PlaceInside(base, tolerance, n, pole);
    takeOrders(n, n);
  }
}
