#pragma once
#include "HyxQelMutex.h"
#include <benchmark/benchmark.h>

// As in BENCHMARK(CreateCurve)->Apply(OnEightThreads): all run the benchmark at once. Its figures are the processor
// time of one thread for one item, so they are those of a single thread when the others don't disturb it.
inline void OnEightThreads(benchmark::internal::Benchmark* measured) {
  measured->Threads(8);
  measured->Setup([](const benchmark::State&) { HyxQelThreadManager::SetMode(1); });
  measured->Teardown([](const benchmark::State&) { HyxQelThreadManager::SetMode(0); });
}
