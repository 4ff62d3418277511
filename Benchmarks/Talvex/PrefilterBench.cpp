// How long it takes to find that two curves can't meet.
#include "HyxGeoFilterUtils.h"
#include "HyxKept.h"
#include "HyxQelObject.h"
#include "HyxSoftwareConfiguration.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

// The cubic, drawn with that many control points, and a copy above it. Only clouds of boxes tell that the two don't
// meet.
void OnTwoCubics(benchmark::State& state, auto rulesOut, int count = CubicPointCount) {
  constexpr double height = 3;
  const Factory factory(HyxCreateQelContainer());
  const auto make = [&](double z) {
    std::vector<HyxMathPoint> points = CubicPoints(count, double(CubicPointCount) / count);
    for (HyxMathPoint& point : points) point.z += z;
    return factory->CreateNurbsCurve(CubicKnots(count), false, {count, points.data()}, nullptr, HyxParameterizationNew);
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
void OnKeptBoxes(benchmark::State& state, int count) {
  const auto rulesOut = [areKept = false](HyxSoftwareConfiguration* configuration, const HyxCurve* low,
                                          const HyxCurve* high) mutable {
    if (!areKept) HyxGeoFilterUtils::IsIntersectionPossible(configuration, low, high, 0, /*onlyCachedAdvancedBoxes=*/0);
    areKept = true;
    return !HyxGeoFilterUtils::IsIntersectionPossible(configuration, low, high);
  };
  OnTwoCubics(state, rulesOut, count);
}
void PrefilterKept(benchmark::State& state) { OnKeptBoxes(state, CubicPointCount); }
BENCHMARK(PrefilterKept);

// Two curves of 1,000 arcs.
void PrefilterLongCurves(benchmark::State& state) { OnKeptBoxes(state, 1003); }
BENCHMARK(PrefilterLongCurves);

}
