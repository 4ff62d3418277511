// What takes a search or a bound of a whole surface.
#include "Cubic.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxMathBox.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsSurface.h"
#include "HyxOffsetSurface.h"
#include "HyxSurLimits.h"
#include "HyxSurParam.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

// Bicubic, with count x count control points.
HyxNurbsSurface* CreateWaves(HyxGeoFactory& factory, int count) {
  HyxMathGridOfPoints points(count, count);
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j) points.SetPoint(i, j, HyxMathPoint(i, j, std::sin(0.4 * i) * std::cos(0.3 * j)));
  return factory.CreateNurbsSurface(CubicKnots(count), CubicKnots(count), false, points, nullptr,
                                    HyxParameterizationNew);
}

// Over a single patch.
void OffsetBox(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get());
  const HyxSurface& offset = *creator.CreateOffsetSurface(0.1, CreateWaves(*factory, 4));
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
  constexpr int count = 300;
  const Factory factory(HyxCreateQelContainer());
  HyxNurbsSurface& surface = *CreateWaves(*factory, count);
  HyxMathBox box;
  for (auto _ : state) {
    state.PauseTiming();
    surface.SetLimits(surface.GetMaxLimits());
    state.ResumeTiming();
    surface.GetBoundingBox(box);
    benchmark::DoNotOptimize(box);
  }
  ReportNsPerItem(state);
}
BENCHMARK(LargeSurfaceBox)->Unit(benchmark::kMillisecond);

// Finds the position of a point half a resolution above the pole of an offset. The argument is the noise of the pole,
// in units of 1e-9.
void OffsetPoleParamOfPoint(benchmark::State& state) {
  const double noise = 1e-9 * static_cast<double>(state.range(0));
  const HyxMathPoint rows[] = {{0, 0, 0}, {0, 0, noise}, {0, 0, 0},  {1, 0, 0}, {1, 1, 0},
                               {0, 1, 0}, {1, 0, -1},    {1, 1, -1}, {0, 1, -1}};
  HyxMathGridOfPoints points(3, 3);
  for (int i = 0; i < 9; ++i) points.SetPoint(i / 3, i % 3, rows[i]);
  const Factory factory(HyxCreateQelContainer());
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get());
  const HyxSurface& offset =
      *creator.CreateOffsetSurface(0.01, factory->CreateNurbsSurface(HyxKnotVector(2), HyxKnotVector(2), false, points,
                                                                     nullptr, HyxParameterizationNew));
  const HyxSurParam pole = offset.GetStartLimit();
  const HyxMathPoint above = offset.EvalPoint(pole) + 0.0005 * offset.EvalNormal(pole);
  HyxSurParam position;
  for (auto _ : state) benchmark::DoNotOptimize(offset.GetParam(above, position));
  ReportNsPerItem(state);
}
BENCHMARK(OffsetPoleParamOfPoint)->Arg(0)->Arg(100)->Unit(benchmark::kMillisecond);

}
