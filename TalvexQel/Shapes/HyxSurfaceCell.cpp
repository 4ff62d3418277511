#include "HyxSurfaceCell.h"
#include "HyxQuadratic.h"

namespace {

// Between the samples, a second derivative is taken to be this many times the largest sampled one at most.
constexpr double marginBetweenSamples = 2;

// A sample may miss a tangent by rounding alone: by this part of the size of the points, and this length besides.
constexpr double relativeRounding = 1e-13;
constexpr double absoluteRounding = 1e-11;

// A patch starts with one cell for each three degrees, since three samples do for a cubic.
constexpr int degreesPerCell = 3;
// Of a shape without any knots nothing is known. It starts with this many cells in each direction.
constexpr int cellsWithoutKnots = 4;

void GrowBound(HyxMathVector& bound, const HyxMathVector& sample) {
  for (int i = 0; i < 3; ++i) bound[i] = std::max(bound[i], marginBetweenSamples * std::abs(sample[i]));
}

// A corner or a sharp turn between two samples shows in no derivative, but in how far one lies from the tangent of the
// other. Answers whether the bound had to grow for that.
bool GrowBoundByTangent(HyxMathVector& bound, const HyxMathVector& from, const HyxMathVector& tangent, double step,
                        const HyxMathVector& to) {
  const HyxMathVector miss = to - from - step * tangent;
  const double halfSquare = step * step / 2;
  const double rounding = relativeRounding * (from.Norm() + to.Norm()) + absoluteRounding;
  if (!(halfSquare > 0 && miss.Norm() > bound.Norm() * halfSquare + rounding)) return false;
  GrowBound(bound, miss / halfSquare);
  return true;
}

}

HyxSurfaceCell::HyxSurfaceCell(const HyxSurfaceShape& shape, const HyxUV<int>& patch, const HyxUV<HyxRange>& local)
    : patch(patch), local(local) {
  const double us[] = {local.u.low, local.u.At(0.5), local.u.high};
  const double vs[] = {local.v.low, local.v.At(0.5), local.v.high};
  HyxRange sizes[3] = {{HyxMathInfinite, 0}, {HyxMathInfinite, 0}, {HyxMathInfinite, 0}};   // of the second derivatives
  HyxSurfaceJet jets[3][3];
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) {
      HyxSurfaceJet& jet = jets[i][j];
      shape.EvalJet({us[i], patch.u}, {vs[j], patch.v}, 2, jet);
      samples.AddInside(HyxMathPoint(jet(0, 0)));
      GrowBound(duu, jet(2, 0));
      GrowBound(duv, jet(1, 1));
      GrowBound(dvv, jet(0, 2));
      for (int k = 0; k < 3; ++k) sizes[k] = sizes[k].Union({jet(2 - k, k).Norm(), jet(2 - k, k).Norm()});
    }
  }
  const HyxSurfaceJet& middle = jets[1][1];
  point = middle(0, 0);
  du = middle(1, 0);
  dv = middle(0, 1);
  bendsEvenly = std::ranges::all_of(sizes, [](const HyxRange& size) { return size.low >= size.high / 2; });

  for (int i = 0; i < 3; ++i) {
    for (const int end : {0, 2}) {
      if (GrowBoundByTangent(duu, jets[1][i](0, 0), jets[1][i](1, 0), us[end] - us[1], jets[end][i](0, 0)))
        bendsEvenly = false;
      if (GrowBoundByTangent(dvv, jets[i][1](0, 0), jets[i][1](0, 1), vs[end] - vs[1], jets[i][end](0, 0)))
        bendsEvenly = false;
    }
  }
}

HyxSurfaceCell::Nearest HyxSurfaceCell::NearestTo(const HyxMathVector& target) const {
  const auto [hu, hv] = HalfWidths();
  const HyxMathVector gap = point - target;
  const auto [a, b] = HyxQuadratic::OfDistance(gap, du, dv).MinimumIn({{-hu, hu}, {-hv, hv}});
  return {{local.u.At(0.5) + a, local.v.At(0.5) + b}, gap + du * a + dv * b};
}

// The surface lies beside the parallelogram by `error` at most. What of that points across the way to the target
// changes the distance by little: |x + error| is at most |x| + error * x / |x| + error^2 / (2 |x|).
HyxRange HyxSurfaceCell::DistancesFrom(const HyxMathVector& target) const {
  const auto [hu, hv] = HalfWidths();
  const HyxMathVector error = duu * (hu * hu / 2) + duv * (hu * hv) + dvv * (hv * hv / 2);
  const HyxMathVector nearest = NearestTo(target).gap;
  const double least = nearest.Norm();

  HyxMathVector farthest;   // of the parallelogram, in each coordinate
  double most = 0;
  for (const double a : {-hu, hu}) {
    for (const double b : {-hv, hv}) {
      const HyxMathVector corner = point - target + du * a + dv * b;
      for (int i = 0; i < 3; ++i) farthest[i] = std::max(farthest[i], std::abs(corner[i]));
      most = std::max(most, corner.Norm());
    }
  }
  if (!(least > error.Norm())) return {0, most + error.Norm()};
  const HyxMathVector sizes(std::abs(nearest.x), std::abs(nearest.y), std::abs(nearest.z));
  return {least - error * sizes / least, most + (error * farthest + error.SquareNorm() / 2) / least};
}

std::array<HyxUV<HyxRange>, 2> HyxSurfaceCell::Halves(bool inU) const {
  const auto half = [&](int i) {
    return inU ? HyxUV<HyxRange>{PartOf(local.u, i, 2), local.v} : HyxUV<HyxRange>{local.u, PartOf(local.v, i, 2)};
  };
  return {half(0), half(1)};
}

HyxSurfaceCell HyxSurfaceCell::PartWithSameBounds(const HyxSurfaceShape& shape, const HyxUV<HyxRange>& local) const {
  HyxSurfaceJet jet;
  shape.EvalJet({local.u.At(0.5), patch.u}, {local.v.At(0.5), patch.v}, 1, jet);
  HyxSurfaceCell part = *this;
  part.local = local;
  part.point = jet(0, 0);
  part.du = jet(1, 0);
  part.dv = jet(0, 1);
  return part;
}

HyxUV<int> HyxSurfaceCell::FirstCounts(const HyxUV<HyxArcs>& patches, const HyxUV<HyxRange>& local) {
  const auto count = [](const HyxArcs& arcs, const HyxArcs& across, const HyxRange& range) {
    if (range.low == range.high) return 1;
    if (arcs.knots) return (arcs.knots->GetDegree() + degreesPerCell - 1) / degreesPerCell;
    // Across the knots of a profile that is swept, one cell does too.
    return across.knots ? 1 : cellsWithoutKnots;
  };
  return {count(patches.u, patches.v, local.u), count(patches.v, patches.u, local.v)};
}
