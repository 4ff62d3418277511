/*
 * Times the evaluation of points on a composite of 256 separate patches. Random global parameters
 * are drawn before the timed loop; inside it, CreateParam turns each pair into a position on the
 * composite and EvalPoint turns that into a point, so both steps count.
 */
#include "Cubic.h"
#include "HyxGeoFactory.h"
#include "HyxMultiSurface.h"
#include "HyxNurbsSurface.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

// A position and its point, at random on 16 x 16 patches. Each is a bicubic surface of its own.
static void MultiSurfacePoint(benchmark::State& state) {
  constexpr int count = 16, pointCount = 4;
  const Factory factory(HyxCreateQelContainer());
  const HyxKnotVector knots = CubicKnots(pointCount);
  const HyxMathGridOfPoints points(pointCount, pointCount, BicubicPoints(pointCount).data());
  HyxMultiSurface grid(count, count);
  for (int i = 0; i < count * count; ++i) {
    // Index i fills the cells row by row: i = 17 goes to cell (1, 1).
    HyxSurface* const patch = factory->CreateNurbsSurface(knots, knots, 0, points, nullptr, HyxParameterizationNew);
    grid.SetSurface(i / count, i % count, patch, patch->GetLimits());
  }
  double lowU, lowV, highU, highV;
  grid.GetGlobalLimits(lowU, lowV, highU, highV);
  const std::vector<double> parameters = RandomParameters(highU);
  HyxMultiSurParam position;
  HyxMathPoint point;
  for (auto _ : state) {
    for (size_t i = 0; i < parameters.size(); i += 2) {
      grid.CreateParam(parameters[i], parameters[i + 1], position);
      grid.EvalPoint(position, point);
      benchmark::DoNotOptimize(point);
    }
  }
  // Two values make one position, so an item is a pair.
  ReportNsPerItem(state, static_cast<double>(parameters.size() / 2));
}
BENCHMARK(MultiSurfacePoint)->Unit(benchmark::kMillisecond);
