// How long it takes to find that two curves can't meet.
#include "HyxGeoFilterUtils.h"
#include "HyxKept.h"
#include "HyxQelObject.h"
#include "HyxSoftwareConfiguration.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

// The cubic, and a copy above it. Only clouds of boxes tell that the two don't meet.
void OnTwoCubics(benchmark::State& state, auto rulesOut) {
  constexpr double height = 3;
  const Factory factory(HyxCreateQelContainer());
  const auto make = [&](double z) {
    std::vector<HyxMathPoint> points = CubicPoints(CubicPointCount);
    for (HyxMathPoint& point : points) point.z += z;
    return factory->CreateNurbsCurve(CubicKnots(CubicPointCount), false, {CubicPointCount, points.data()}, nullptr,
                                     HyxParameterizationNew);
  };
  const HyxCurve* const low = make(0);
  const HyxCurve* const high = make(height);
  const HyxKept<HyxSoftwareConfiguration> configuration(HyxCreateSoftwareConfiguration(HyxNewestRules));
  for (auto _ : state)
    if (!rulesOut(configuration.get(), low, high)) state.SkipWithError("The two cubics weren't told apart");
  ReportNsPerItem(state);
}

// Has each curve make all of its boxes anew.
void PrefilterClouds(benchmark::State& state) {
  OnTwoCubics(state, [](HyxSoftwareConfiguration* configuration, const HyxCurve* low, const HyxCurve* high) {
    for (const HyxCurve* curve : {low, high}) curve->IsQelKb()->DestroyOptData();
    return !HyxGeoFilterUtils::IsIntersectionPossible(configuration, low, high, 0, /*onlyCachedAdvancedBoxes=*/0);
  });
}
BENCHMARK(PrefilterClouds);

// Uses the boxes that the curves have kept.
void PrefilterKept(benchmark::State& state) {
  OnTwoCubics(state, [areKept = false](HyxSoftwareConfiguration* configuration, const HyxCurve* low,
                                       const HyxCurve* high) mutable {
    if (!areKept) HyxGeoFilterUtils::IsIntersectionPossible(configuration, low, high, 0, /*onlyCachedAdvancedBoxes=*/0);
    areKept = true;
    return !HyxGeoFilterUtils::IsIntersectionPossible(configuration, low, high);
  });
}
BENCHMARK(PrefilterKept);

}
