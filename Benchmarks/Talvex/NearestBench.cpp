// Positions of points beside curves and surfaces.
#include "ManyCurves.h"
#include "NearestPoint/NearestPosition.h"
#include "NsPerItem.h"

namespace {

constexpr int arcCount = 10;
// A cubic with simple inner knots has three more control points than arcs, here 13.
constexpr int controlPointCount = arcCount + 3;
// The ten arcs of length 10 span the parameters from 0 to 100.
const HyxKnotVector knots(3, /*isPeriodic=*/0, arcCount, /*start=*/0, /*step=*/10);

std::vector<double> RandomRatios() {
  // The list is cut to 1,000 values; a shorter one would be filled up with zeros.
  std::vector<double> ratios = RandomParameters(1);
  ratios.resize(1000);
  return ratios;
}

// With the function of the example, from anywhere within 30 mm of the curve.
void FindNearest(benchmark::State& state, const HyxCurve& curve) {
  std::vector<HyxMathPoint> points;
  for (const double ratio : RandomRatios()) {
    // Direction and distance both derive from the ratio, so no second random source is needed. The
    // large factors make neighbouring ratios give unrelated offsets.
    const HyxMathDirection aside(std::sin(1e3 * ratio), std::cos(1e3 * ratio), std::sin(1e5 * ratio));
    // For a ratio of 0.12345, the remainder of 1234.5 is 0.5, which scales the direction by 15.
    points.push_back(curve.EvalPoint(HyxCrvParam(ratio, curve.GetLimits())) + 30 * std::fmod(1e4 * ratio, 1) * aside);
  }
  for (auto _ : state)
    for (const HyxMathPoint& point : points) benchmark::DoNotOptimize(FindNearestPosition(curve, point));
  ReportNsPerItem(state, static_cast<double>(points.size()));
}

void NearestOnCurve(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  const std::vector<HyxMathPoint> controlPoints = CubicPoints(controlPointCount, 10);
  // The factory is a local of this function, so it stays alive during the whole measurement.
  FindNearest(state, *factory->CreateNurbsCurve(knots, false, {controlPointCount, controlPoints.data()}, nullptr,
                                                HyxParameterizationNew));
}
BENCHMARK(NearestOnCurve);

void NearestOnArc(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  FindNearest(state, *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get())->CreateCircle(50, {}, 1, 4));
}
BENCHMARK(NearestOnArc);

// As vertices lie that come from another system: 0.5 um above a bicubic surface.
void PositionBesideSurface(benchmark::State& state) {
  constexpr double height = 0.0005;
  HyxMathGridOfPoints grid(controlPointCount, controlPointCount);
  // The 13 x 13 control points lie 10 apart, with heights between -5 and 5.
  for (int i = 0; i < controlPointCount; ++i)
    for (int j = 0; j < controlPointCount; ++j)
      grid.SetPoint(i, j, {10.0 * i, 10.0 * j, 5 * std::sin(i / 2.0) * std::cos(0.4 * j)});
  const Factory factory(HyxCreateQelContainer());
  const HyxSurface& surface = *factory->CreateNurbsSurface(knots, knots, false, grid, nullptr, HyxParameterizationNew);
  std::vector<HyxMathPoint> points;
  for (const double ratio : RandomRatios()) {
    // The second ratio comes from later digits of the first: 0.1234 gives 123.4, and so 0.4.
    const HyxSurParam position(ratio, std::fmod(1e3 * ratio, 1), surface.GetLimits());
    // Moving along the normal leaves the starting position as the foot of the point on the
    // surface.
    points.push_back(surface.EvalPoint(position) + height * surface.EvalNormal(position));
  }
  HyxSurParam found;
  for (auto _ : state)
    for (const HyxMathPoint& point : points) benchmark::DoNotOptimize(surface.GetParam(point, found));
  ReportNsPerItem(state, static_cast<double>(points.size()));
}
BENCHMARK(PositionBesideSurface);

}
