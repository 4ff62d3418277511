// Surfaces that a definition computes.
#include "Cubic.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxNurbsSurface.h"
#include "HyxPLine.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxSpecSurface.h"
#include "HyxSurParam.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

// On the diagonal of a bicubic surface with 32 x 32 control points. Removing the bisector is not counted.
void CreateBisector(benchmark::State& state) {
  constexpr int count = 32;
  const HyxMathGridOfPoints points(count, count, BicubicPoints(count).data());
  // All the geometry below lives in this container, which is made once for all turns.
  const Factory factory(HyxCreateQelContainer());
  HyxSurface* const surface =
      factory->CreateNurbsSurface(CubicKnots(count), CubicKnots(count), false, points, nullptr, HyxParameterizationNew);
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get());
  // The knots run from 0 to count - 3 = 29, so the line joins opposite corners of the surface.
  HyxPLine* const diagonal =
      creator.CreatePLine(surface->CreateParam(0, 0), surface->CreateParam(count - 3, count - 3), surface);
  // One configuration serves all turns, so making it is not counted.
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  for (auto _ : state) {
    HyxSpecSurface* const bisector = creator.CreateSpecSurface(new HyxSpecBissectorSurfaceDef(
        newest.get(), nullptr, diagonal, nullptr, diagonal->GetLimits(), /*angle=*/1, /*length=*/1));
    state.PauseTiming();
    // Without this the container would grow by a bisector with each turn, and later turns would
    // work in a larger model than the first.
    factory->Remove(bisector, HyxGeoFactory::HyxRemoveDependancies);
    state.ResumeTiming();
  }
  ReportNsPerItem(state);
}
BENCHMARK(CreateBisector);

}
