#include "HyxSurfaceCell.h"

namespace {

constexpr double marginBetweenSamples = 2;

void GrowBound(HyxMathVector& bound, const HyxMathVector& sample) {
  for (int i = 0; i < 3; ++i) bound[i] = std::max(bound[i], marginBetweenSamples * std::abs(sample[i]));
}

}

HyxSurfaceCell::HyxSurfaceCell(const HyxSurfaceShape& shape, const HyxUV<int>& patch, const HyxUV<HyxRange>& local) : patch(patch), local(local) {
  const double us[] = {local.u.low, local.u.At(0.5), local.u.high}, vs[] = {local.v.low, local.v.At(0.5), local.v.high};
  HyxSurfaceJet jet;
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      shape.EvalJet({us[i], patch.u}, {vs[j], patch.v}, 2, jet);
      samples.AddInside(HyxMathPoint(jet(0, 0)));
      GrowBound(duu, jet(2, 0)), GrowBound(duv, jet(1, 1)), GrowBound(dvv, jet(0, 2));
      if (i == 1 && j == 1) point = jet(0, 0), du = jet(1, 0), dv = jet(0, 1);
    }
}

// Three samples do for a cubic, and across the knots of a profile that is swept. Of a shape without any knots nothing is known.
HyxUV<int> HyxSurfaceCell::FirstCounts(const HyxUV<HyxArcs>& patches, const HyxUV<HyxRange>& local) {
  const auto count = [](const HyxArcs& arcs, const HyxArcs& across, const HyxRange& range) {
    if (range.low == range.high) return 1;
    return arcs.knots ? (arcs.knots->GetDegree() + 2) / 3 : (across.knots ? 1 : 4);
  };
  return {count(patches.u, patches.v, local.u), count(patches.v, patches.u, local.v)};
}
