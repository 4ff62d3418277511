// Boxes of surfaces.
#include "Cubic.h"
#include "HyxKept.h"
#include "HyxMathBox.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsSurface.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

// Bicubic, with count x count control points.
HyxNurbsSurface* CreateWaves(HyxGeoFactory& factory, int count) {
  // In x and y the points form a regular grid with step 1. Only z waves, between -1 and 1.
  HyxMathGridOfPoints points(count, count);
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j) points.SetPoint(i, j, HyxMathPoint(i, j, std::sin(0.4 * i) * std::cos(0.3 * j)));
  return factory.CreateNurbsSurface(CubicKnots(count), CubicKnots(count), false, points, nullptr,
                                    HyxParameterizationNew);
}

// Over a single patch.
void OffsetBox(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  // Four control points in each direction leave just the knots 0 and 1, hence one patch. Nothing
  // changes the surface between turns.
  const HyxSurface& offset = *factory->CreateOffsetSurface(0.1, CreateWaves(*factory, 4));
  HyxMathBox box;
  for (auto _ : state) {
    offset.GetBoundingBox(box);
    benchmark::DoNotOptimize(box);
  }
  ReportNsPerItem(state);
}
BENCHMARK(OffsetBox);

// For the first time after a change, which is not counted.
void LargeSurfaceBox(benchmark::State& state) {
  // Gives 298 knots in each direction, so 297 x 297 = 88209 patches.
  constexpr int count = 300;
  const Factory factory(HyxCreateQelContainer());
  HyxNurbsSurface& surface = *CreateWaves(*factory, count);
  HyxMathBox box;
  for (auto _ : state) {
    state.PauseTiming();
    // Sets the limits to the largest ones, which counts as a change. Without it, later turns could
    // be answered from a box that is already known.
    surface.SetLimits(surface.GetMaxLimits());
    state.ResumeTiming();
    surface.GetBoundingBox(box);
    benchmark::DoNotOptimize(box);
  }
  ReportNsPerItem(state);
}
BENCHMARK(LargeSurfaceBox)->Unit(benchmark::kMillisecond);

}
