#pragma once
#include <benchmark/benchmark.h>

// Every benchmark ends with this call, so that figures read alike: the counter ns_per_item is the time for one item
// (a point, a curve, an operation), of which each iteration did `items`.
inline void ReportNsPerItem(benchmark::State& state, double items = 1) {
  using benchmark::Counter;
  state.counters["ns_per_item"] =
      Counter(1e-9 * items * static_cast<double>(state.iterations()), Counter::kIsRate | Counter::kInvert);
}
