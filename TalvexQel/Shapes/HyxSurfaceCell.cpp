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

HyxMathVector SizesOf(const HyxMathVector& v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

void GrowBound(HyxMathVector& bound, const HyxMathVector& sample) {
  for (int i = 0; i < 3; ++i) bound[i] = std::max(bound[i], marginBetweenSamples * std::abs(sample[i]));
}

// A corner or a sharp turn between two samples shows in no derivative, but in how far one lies from the tangent of the
// other. Nor do whole turns, which bring a coordinate back to where it was. Answers whether there is such a corner.
bool GrowBoundByTangent(HyxMathVector& bound, const HyxMathVector& from, const HyxMathVector& tangent, double step,
                        const HyxMathVector& to) {
  const HyxMathVector miss = to - from - step * tangent;
  const double halfSquare = step * step / 2;
  const double rounding = relativeRounding * (from.Norm() + to.Norm()) + absoluteRounding;
  if (!(halfSquare > 0)) return false;
  const bool isCorner = miss.Norm() > bound.Norm() * halfSquare + rounding;
  HyxMathVector bend;
  for (int i = 0; i < 3; ++i)
    if (std::abs(miss[i]) > rounding) bend[i] = miss[i] / halfSquare;
  GrowBound(bound, bend);
  return isCorner;
}

}

HyxSurfaceCell::HyxSurfaceCell(const HyxSurfaceShape& shape, const HyxUV<int>& patch, const HyxUV<HyxRange>& local)
    : patch(patch), local(local) {
  const HyxParamData us[] = {{local.u.low, patch.u}, {local.u.At(0.5), patch.u}, {local.u.high, patch.u}};
  const HyxParamData vs[] = {{local.v.low, patch.v}, {local.v.At(0.5), patch.v}, {local.v.high, patch.v}};
  HyxSurfaceJet jets[3][3];
  shape.EvalJets(us, vs, 2, jets[0]);
  HyxRange sizes[3] = {{HyxMathInfinite, 0}, {HyxMathInfinite, 0}, {HyxMathInfinite, 0}};   // of the second derivatives
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) {
      const HyxSurfaceJet& jet = jets[i][j];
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
      if (GrowBoundByTangent(duu, jets[1][i](0, 0), jets[1][i](1, 0), us[end].local - us[1].local, jets[end][i](0, 0)))
        bendsEvenly = false;
      if (GrowBoundByTangent(dvv, jets[i][1](0, 0), jets[i][1](0, 1), vs[end].local - vs[1].local, jets[i][end](0, 0)))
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

HyxMathVector HyxSurfaceCell::Error() const {
  const auto [hu, hv] = HalfWidths();
  return duu * (hu * hu / 2) + duv * (hu * hv) + dvv * (hv * hv / 2);
}

// The whole parallelogram lies beyond the plane through its nearest point, across the way to the target. So only what
// of the error points along that way brings the surface nearer. A cell that bends much has a closer bound in its box.
double HyxSurfaceCell::LeastDistance(const HyxMathVector& target, const Nearest& nearest) const {
  const double toBox =
      std::sqrt(GetBox().SquareDistanceTo({target.x, target.x, target.y, target.y, target.z, target.z}));
  const double distance = nearest.gap.Norm();
  return distance > 0 ? std::max(distance - Error() * SizesOf(nearest.gap) / distance, toBox) : toBox;
}

// What of the error points across the way to the target changes the distance by little: |x + error| is at most
// |x| + error * x / |x| + error^2 / (2 |x|).
HyxRange HyxSurfaceCell::DistancesFrom(const HyxMathVector& target) const {
  const auto [hu, hv] = HalfWidths();
  const HyxMathVector error = Error();
  const Nearest nearest = NearestTo(target);
  const double least = nearest.gap.Norm();

  HyxMathVector farthest;   // of the parallelogram, in each coordinate
  double most = 0;
  for (const double a : {-hu, hu}) {
    for (const double b : {-hv, hv}) {
      const HyxMathVector corner = point - target + du * a + dv * b;
      for (int i = 0; i < 3; ++i) farthest[i] = std::max(farthest[i], std::abs(corner[i]));
      most = std::max(most, corner.Norm());
    }
  }
  const bool isAway = least > error.Norm();
  return {LeastDistance(target, nearest),
          most + (isAway ? (error * farthest + error.SquareNorm() / 2) / least : error.Norm())};
}

// Between samples h apart, it leaves their chord by h^2 / 8 times its second derivative at most.
HyxUV<HyxMathVector> HyxSurfaceCell::Bulges() const {
  const auto [hu, hv] = HalfWidths();
  return {duu * (hu * hu / 8), dvv * (hv * hv / 8)};
}

HyxMathBox HyxSurfaceCell::GetBox() const {
  const auto [alongU, alongV] = Bulges();
  HyxMathBox box = samples;
  box.Low = box.Low - (alongU + alongV);
  box.High = box.High + (alongU + alongV);
  return box;
}

// The second derivatives are du * du + gap * duu and so on, where gap leads from the target to the surface.
HyxUV<double> HyxSurfaceCell::LeastBendOfDistance(const HyxMathVector& target) const {
  const auto [hu, hv] = HalfWidths();
  const double lengthU = du.Norm(), lengthV = dv.Norm();
  const double changeU = (duu * hu + duv * hv).Norm();
  const double changeV = (duv * hu + dvv * hv).Norm();
  const double leastU = lengthU - changeU, leastV = lengthV - changeV;
  if (!(leastU > 0 && leastV > 0)) return {0, 0};

  const HyxMathVector gap = SizesOf(point - target) + SizesOf(du) * hu + SizesOf(dv) * hv + Error();
  const double uu = leastU * leastU - gap * duu;
  const double vv = leastV * leastV - gap * dvv;
  const double uv = std::abs(du * dv) + lengthU * changeV + lengthV * changeU + changeU * changeV + gap * duv;
  if (!(uu > 0 && vv > 0 && uv * uv < uu * vv)) return {0, 0};
  const double left = 1 - uv / std::sqrt(uu * vv);   // of both, when the mixed derivative takes its share
  return {left * uu, left * vv};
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
  part.samples = GetBox();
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
