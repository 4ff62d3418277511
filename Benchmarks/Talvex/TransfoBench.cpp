// Many curves that are turned by one manager. Adding them, the run, reading the images and the end of the manager
// count.
#include "HyxTransfoManager.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

const HyxMathTransformation turn(HyxMathOIJK, HyxMathAxis(HyxMathO, HyxMathJ, HyxMathK, HyxMathI));

// `bytes` is what the manager keeps for each curve, beside the images.
void Measure(benchmark::State& state, HyxTransfoManager::HyxTransfoManagerType type) {
  const KeptMemory keptMemory;
  double bytes = 0;
  for (auto _ : state) {
    state.PauseTiming();
    Factory factory(HyxCreateQelContainer());
    const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
    state.ResumeTiming();
    auto manager = std::make_unique<HyxTransfoManager>(turn, factory.get(), type, nullptr);
    for (HyxCurve* const curve : curves) manager->Add(curve);
    manager->Run();
    for (HyxCurve* const curve : curves) benchmark::DoNotOptimize(manager->ReadImage(curve));
    state.PauseTiming();
    bytes = HeapBytes();
    state.ResumeTiming();
    manager.reset();
    state.PauseTiming();
    bytes -= HeapBytes();
    factory.reset();
    state.ResumeTiming();
  }
  state.counters["bytes"] = bytes / ManyCurves::count;
  ReportNsPerItem(state, ManyCurves::count);
}

void TransformCurve(benchmark::State& state) { Measure(state, HyxTransfoManager::SingleDuplicate); }
BENCHMARK(TransformCurve)->Unit(benchmark::kMillisecond);

void MoveCurve(benchmark::State& state) { Measure(state, HyxTransfoManager::Replace); }
BENCHMARK(MoveCurve)->Unit(benchmark::kMillisecond);

}
