// The search of an arc, with which every evaluation starts, and the copy of a knot vector: cubic, 61 arcs.
#include "HyxKnotVector.h"
#include "NsPerItem.h"
#include <random>

namespace {

constexpr int arcCount = 61;

void KnotSearch(benchmark::State& state, bool isPeriodic, bool isSorted) {
  const HyxKnotVector knots(3, isPeriodic, arcCount, 0.0, 1.0);
  std::mt19937 random(1);
  std::vector<double> parameters(1 << 16);   // more than a processor learns by heart
  for (double& t : parameters) t = std::uniform_real_distribution<double>(0, arcCount)(random);
  if (isSorted) std::ranges::sort(parameters);
  for (auto _ : state)
    for (const double t : parameters) benchmark::DoNotOptimize(knots.SearchArcFromParameter(t));
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}

void KnotCopy(benchmark::State& state) {
  const HyxKnotVector knots(3, false, arcCount, 0.0, 1.0);
  for (auto _ : state) {
    const HyxKnotVector copy(knots);
    benchmark::DoNotOptimize(copy.GetKnots());
  }
  ReportNsPerItem(state);
}

}

BENCHMARK_CAPTURE(KnotSearch, Random, false, false);
BENCHMARK_CAPTURE(KnotSearch, Sorted, false, true);
BENCHMARK_CAPTURE(KnotSearch, PeriodicRandom, true, false);
BENCHMARK_CAPTURE(KnotSearch, PeriodicSorted, true, true);
BENCHMARK(KnotCopy);
