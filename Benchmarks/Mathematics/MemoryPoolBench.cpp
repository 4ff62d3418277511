/*
 * Measures how fast a million small objects are created and released, in separate benchmarks. Each
 * one does the opposite step with the clock stopped, and some also run on eight threads, where
 * every thread has its own vector of objects.
 */
#include "EightThreads.h"
#include "HyxGMAdapter.h"
#include "NsPerItem.h"
#include <algorithm>
#include <random>
#include <vector>

namespace {

struct Persistent : HyxGMAdapter {
  char data[208] = {};   // 240 bytes in all, as a point with its interface
};

constexpr int count = 1000000;

void CreateObjects(std::vector<Persistent*>& objects) {
  for (Persistent*& object : objects) object = new Persistent;
}
void DeleteObjects(const std::vector<Persistent*>& objects) {
  for (Persistent* object : objects) object->Release();
}

void CreatePersistentObjects(benchmark::State& state) {
  std::vector<Persistent*> objects(count);
  for (auto _ : state) {
    CreateObjects(objects);
    // Releasing here keeps the objects of one turn from piling up on those of the next.
    state.PauseTiming();
    DeleteObjects(objects);
    state.ResumeTiming();
  }
  ReportNsPerItem(state, count);
}
BENCHMARK(CreatePersistentObjects);
BENCHMARK(CreatePersistentObjects)->Apply(OnEightThreads);

void DeletePersistentObjects(benchmark::State& state, bool atRandom) {
  std::vector<Persistent*> objects(count);
  for (auto _ : state) {
    state.PauseTiming();
    CreateObjects(objects);
    // A generator with its default seed gives the same shuffle on each turn, so runs stay
    // comparable.
    if (atRandom) std::shuffle(objects.begin(), objects.end(), std::mt19937());
    state.ResumeTiming();
    DeleteObjects(objects);
  }
  ReportNsPerItem(state, count);
}
BENCHMARK_CAPTURE(DeletePersistentObjects, InOrder, false);
BENCHMARK_CAPTURE(DeletePersistentObjects, InOrder, false)->Apply(OnEightThreads);
BENCHMARK_CAPTURE(DeletePersistentObjects, AtRandom, true);

}
