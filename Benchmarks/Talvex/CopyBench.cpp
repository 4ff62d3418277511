// Many curves that are copied or turned by managers. Adding them, the run, reading the images and the end of a manager
// count.
#include "HyxGeoFactoryProtected.h"
#include "HyxNurbsSurface.h"
#include "HyxPLine.h"
#include "HyxSurParam.h"
#include "HyxTransfoManager.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

// The axes change places in a cycle, which is a third of a turn about the diagonal (1, 1, 1).
const HyxMathTransformation turn(HyxMathOIJK, HyxMathAxis(HyxMathO, HyxMathJ, HyxMathK, HyxMathI));

// The order matters: all curves are added before the one run, and images can be read only after
// it. The manager's end is left to the caller, which decides when it happens.
void Run(HyxCloneManager& manager, std::span<HyxCurve* const> curves) {
  for (HyxCurve* const curve : curves) manager.Add(curve);
  manager.Run();
  for (HyxCurve* const curve : curves) benchmark::DoNotOptimize(manager.ReadImage(curve));
}

// All by one manager, which makeManager(factory) answers. `bytes` is what that keeps for each curve, beside the images.
void ByOne(benchmark::State& state, auto makeManager) {
  const KeptMemory keptMemory;
  double bytes = 0;
  for (auto _ : state) {
    state.PauseTiming();
    Factory factory(HyxCreateQelContainer());
    // Fresh curves for every turn: a manager that replaces its originals would otherwise start
    // from curves that were already turned.
    const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
    state.ResumeTiming();
    std::unique_ptr<HyxCloneManager> manager = makeManager(factory.get());
    Run(*manager, curves);
    state.PauseTiming();
    // The heap is read before and after the manager's end, and the difference is what it held. The
    // images belong to the factory, which still exists at both readings, so they cancel out. Both
    // readings are made with the clock stopped, and the last turn gives the counter.
    bytes = HeapBytes();
    state.ResumeTiming();
    manager.reset();
    state.PauseTiming();
    bytes -= HeapBytes();
    // The factory goes after the manager that was made for it, and with the clock stopped, so
    // closing the model isn't counted.
    factory.reset();
    state.ResumeTiming();
  }
  state.counters["bytes"] = bytes / ManyCurves::count;
  ReportNsPerItem(state, ManyCurves::count);
}

void CloneCurve(benchmark::State& state) {
  ByOne(state, [](HyxGeoFactory* factory) { return std::make_unique<HyxCloneManager>(factory, HyxCloneAll, nullptr); });
}
BENCHMARK(CloneCurve)->Unit(benchmark::kMillisecond);

void TransformCurve(benchmark::State& state) {
  ByOne(state, [](HyxGeoFactory* factory) {
    return std::make_unique<HyxTransfoManager>(turn, factory, HyxTransfoManager::SingleDuplicate, nullptr);
  });
}
BENCHMARK(TransformCurve)->Unit(benchmark::kMillisecond);

// Differs from TransformCurve only in the mode: Replace in place of SingleDuplicate.
void MoveCurve(benchmark::State& state) {
  ByOne(state, [](HyxGeoFactory* factory) {
    return std::make_unique<HyxTransfoManager>(turn, factory, HyxTransfoManager::Replace, nullptr);
  });
}
BENCHMARK(MoveCurve)->Unit(benchmark::kMillisecond);

// Each by a manager of its own.
void CloneOneCurve(benchmark::State& state) {
  const KeptMemory keptMemory;
  for (auto _ : state) {
    state.PauseTiming();
    Factory factory(HyxCreateQelContainer());
    const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
    state.ResumeTiming();
    // The manager is made and destroyed inside this loop, so its fixed cost falls on every single
    // curve. Comparing with CloneCurve shows how large that is.
    for (size_t i = 0; i < curves.size(); ++i) {
      HyxCloneManager manager(factory.get(), HyxCloneAll, nullptr);
      // A view of just the curve at i, without copying the vector.
      Run(manager, std::span(curves).subspan(i, 1));
    }
    state.PauseTiming();
    factory.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, ManyCurves::count);
}
BENCHMARK(CloneOneCurve)->Unit(benchmark::kMillisecond);

// The identity of a line on a surface of 300 x 300 patches, which the copy shares.
void MoveNothing(benchmark::State& state) {
  // 303 control points give the knots 0 to 300, hence 300 patches in each direction.
  constexpr int count = 303;
  const HyxMathGridOfPoints points(count, count, BicubicPoints(count).data());
  const Factory factory(HyxCreateQelContainer());
  HyxSurface* const surface =
      factory->CreateNurbsSurface(CubicKnots(count), CubicKnots(count), 0, points, nullptr, HyxParameterizationNew);
  HyxCurve* const line = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get())
                             ->CreatePLine(surface->CreateParam(10, 10), surface->CreateParam(200, 100), surface);
  for (auto _ : state) {
    // The empty braces give a default transformation. A new manager each time has no record of the
    // line from the turn before.
    HyxTransfoManager manager({}, factory.get(), HyxTransfoManager::SingleDuplicate, nullptr);
    // Passes the single pointer as a span of length 1, so that Run serves here too.
    Run(manager, {&line, 1});
  }
  ReportNsPerItem(state);
}
BENCHMARK(MoveNothing)->Unit(benchmark::kMillisecond);

}
