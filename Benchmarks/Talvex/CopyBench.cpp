// Copies of sets of curves, by managers. Each turn counts all that a manager does: taking the curves, copying them,
// answering the images, and its end. Making the curves and closing the factory are not counted.
#include "HyxCloneManager.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

void OnManyCurves(benchmark::State& state, auto work) {
  const KeptMemory kept;
  for (auto _ : state) {
    state.PauseTiming();
    Factory factory(HyxCreateQelContainer());
    const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
    state.ResumeTiming();
    work(*factory, curves);
    state.PauseTiming();
    factory.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, ManyCurves::count);
}

void Copy(HyxGeoFactory& factory, std::span<HyxCurve* const> curves) {
  HyxCloneManager manager(&factory, HyxCloneAll, nullptr);
  for (HyxCurve* const curve : curves) manager.Add(curve);
  manager.Run();
  for (HyxCurve* const curve : curves) benchmark::DoNotOptimize(manager.ReadImage(curve));
}

void CloneCurve(benchmark::State& state) { OnManyCurves(state, Copy); }
BENCHMARK(CloneCurve);

// Each by a manager of its own.
void CloneOneCurve(benchmark::State& state) {
  OnManyCurves(state, [](HyxGeoFactory& factory, std::span<HyxCurve* const> curves) {
    for (size_t i = 0; i < curves.size(); ++i) Copy(factory, curves.subspan(i, 1));
  });
}
BENCHMARK(CloneOneCurve);

// The memory that a manager keeps for each curve besides the copy.
void CloneManagerMemory(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
  double bytes = 0;
  for (auto _ : state) {
    HyxCloneManager manager(factory.get(), HyxCloneAll, nullptr);
    const double before = HeapBytes();
    for (HyxCurve* const curve : curves) manager.Add(curve);
    bytes = HeapBytes() - before;
  }
  state.counters["bytes_per_curve"] = bytes / ManyCurves::count;
}
BENCHMARK(CloneManagerMemory);

}
