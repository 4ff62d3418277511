// Edge curves, as a client creates them.
#include "CirclePair.h"
#include "HyxLine.h"
#include "HyxMergedCurve.h"
#include "NsPerItem.h"
#include <optional>

namespace {

// Merges the two curves that getCurves(pair) answers, again and again in one factory. Making and closing that is not
// counted.
void CreateMerged(benchmark::State& state, auto getCurves) {
  constexpr int edgeCount = 100;
  for (auto _ : state) {
    state.PauseTiming();
    std::optional<CirclePair> pair(std::in_place);
    const auto [first, second] = getCurves(*pair);
    state.ResumeTiming();
    for (int i = 0; i < edgeCount; ++i) benchmark::DoNotOptimize(pair->creator.CreateMergedCurve(first, second));
    state.PauseTiming();
    pair.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, edgeCount);
}

using Curves = std::pair<const HyxCurve*, const HyxCurve*>;

void CreateMergedCurve(benchmark::State& state) {
  CreateMerged(state, [](const CirclePair& pair) { return Curves(pair.circle, pair.nurbs); });
}
BENCHMARK(CreateMergedCurve);

void CreateMergedCurveFromLines(benchmark::State& state) {
  CreateMerged(state, [](const CirclePair& pair) {
    const HyxMathPoint end(10, 20, 30);
    return Curves(pair.factory->CreateLine(HyxMathO, end), pair.factory->CreateLine(end, HyxMathO));
  });
}
BENCHMARK(CreateMergedCurveFromLines);

}
