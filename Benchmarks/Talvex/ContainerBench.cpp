// Cartesian points in one container, through the public interface. The work for each should be the same however many
// there are.
#include "HyxCartesianPoint.h"
#include "HyxGeoFactory.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDebug.h"
#include "HyxQelObject.h"
#include "Memory.h"
#include "NsPerItem.h"
#include <algorithm>
#include <random>
#include <vector>

namespace {

enum Order { InOrder, AtRandom };

void Sizes(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(10000)->Arg(1000000)->Unit(benchmark::kMillisecond);
}

struct Model {
  explicit Model(size_t count) : points(count) {}
  ~Model() { HyxCloseQelContainer(factory); }

  void Renew() {
    HyxCloseQelContainer(factory);
    factory = HyxCreateQelContainer();
  }
  void CreatePoints() { CreatePointsIn(*factory); }
  void CreateImplicitPoints() { CreatePointsIn(*factory->GetImplicitGeoFactory()); }
  void Arrange(Order order) {
    if (order == AtRandom) std::shuffle(points.begin(), points.end(), std::mt19937());
  }
  // The first lookup makes the table.
  void MakeTagTable() { factory->FindObjectFromTag(points.size() / 2); }
  // Removes the unused objects, as each save does.
  void Purge() { points[0]->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanImplicit); }

  HyxGeoFactory* factory = HyxCreateQelContainer();
  std::vector<HyxCartesianPoint*> points;

private:
  void CreatePointsIn(HyxGeoFactory& itsFactory) {
    double x = 0;
    for (HyxCartesianPoint*& point : points) {
      x += 0.01;
      point = itsFactory.CreateCartesianPoint(x, 2, 3);
    }
  }
};

// The pool of objects has grown before the clock starts. So `bytes` is the size of a point plus its share of all else
// that is allocated.
void CreatePoint(benchmark::State& state) {
  Model model(state.range());
  model.CreatePoints();
  double heapBefore = 0;
  for (auto _ : state) {
    state.PauseTiming();
    model.Renew();
    heapBefore = HeapBytes();
    state.ResumeTiming();
    model.CreatePoints();
  }
  state.counters["bytes"] = HyxQelDebug::GetSize(model.points[0]) + (HeapBytes() - heapBefore) / state.range();
  ReportNsPerItem(state, state.range());
}
BENCHMARK(CreatePoint)->Apply(Sizes);

void FindByTag(benchmark::State& state, Order order) {
  Model model(state.range());
  model.CreatePoints();
  model.MakeTagTable();
  model.Arrange(order);
  std::vector<unsigned> tags;
  for (const HyxCartesianPoint* point : model.points) tags.push_back(point->GetPersistentTag());

  for (auto _ : state)
    for (const unsigned tag : tags) benchmark::DoNotOptimize(model.factory->FindObjectFromTag(tag));
  ReportNsPerItem(state, state.range());
}
BENCHMARK_CAPTURE(FindByTag, InOrder, InOrder)->Apply(Sizes);
BENCHMARK_CAPTURE(FindByTag, AtRandom, AtRandom)->Apply(Sizes);

void RemovePoint(benchmark::State& state, Order order, bool withTagTable) {
  Model model(state.range());
  for (auto _ : state) {
    state.PauseTiming();
    model.Renew();
    model.CreatePoints();
    if (withTagTable) model.MakeTagTable();
    model.Arrange(order);
    state.ResumeTiming();
    for (HyxCartesianPoint* point : model.points) model.factory->Remove(point);
  }
  ReportNsPerItem(state, state.range());
}
BENCHMARK_CAPTURE(RemovePoint, InOrder, InOrder, false)->Apply(Sizes);
BENCHMARK_CAPTURE(RemovePoint, AtRandom, AtRandom, false)->Apply(Sizes);
BENCHMARK_CAPTURE(RemovePoint, InOrderWithTagTable, InOrder, true)->Apply(Sizes);
BENCHMARK_CAPTURE(RemovePoint, AtRandomWithTagTable, AtRandom, true)->Apply(Sizes);

// None of the points is unused.
void PurgeNothing(benchmark::State& state) {
  Model model(state.range());
  model.CreatePoints();
  for (auto _ : state) model.Purge();
  ReportNsPerItem(state, state.range());
}
BENCHMARK(PurgeNothing)->Apply(Sizes);

// All but the first point are unused.
void PurgeUnused(benchmark::State& state) {
  Model model(state.range());
  for (auto _ : state) {
    state.PauseTiming();
    model.Renew();
    model.CreateImplicitPoints();
    state.ResumeTiming();
    model.Purge();
  }
  ReportNsPerItem(state, state.range());
}
BENCHMARK(PurgeUnused)->Apply(Sizes);

}
