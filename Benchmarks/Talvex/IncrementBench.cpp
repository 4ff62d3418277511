// Chains of saves, in memory, as a client asks for them.
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamQelImpl.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"
#include <deque>

namespace {

unsigned long long SaveNext(const Factory& factory) {
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  HyxQelDebug::QelIncrementalSaveContainer(factory.get(), stream, HyxQelDebug::DefaultVersion);
  return stream.GetQelImpl().GetLength();
}

// The first save, which is whole, of a new factory.
void SaveChainStart(benchmark::State& state) {
  const KeptMemory memory;
  Factory factory;
  for (auto _ : state) {
    state.PauseTiming();
    factory.reset(HyxCreateQelContainer());
    ManyCurves().CreateIn(*factory);
    state.ResumeTiming();
    SaveNext(factory);
  }
  ReportNsPerItem(state, ManyCurves::count);
}
BENCHMARK(SaveChainStart)->Unit(benchmark::kMillisecond);

// A later save, after a hundred curves were changed, made or removed. The argument tells how many curves there are.
void SaveIncrement(benchmark::State& state) {
  constexpr int changed = 48, made = 26, removed = 26;   // even: as many lines as cubics
  const KeptMemory memory;
  const Factory factory(HyxCreateQelContainer());
  std::deque<HyxCurve*> curves;
  const auto make = [&](int count) {
    const std::vector<HyxCurve*> added = ManyCurves().CreateIn(*factory, count);
    curves.insert(curves.end(), added.begin(), added.end());
  };
  make(static_cast<int>(state.range()));
  SaveNext(factory);

  const auto change = [&] {
    const size_t step = curves.size() / changed;
    for (int i = 0; i < changed; ++i) {
      HyxCurve* const curve = curves[i * step / 2 * 2 + i % 2];
      const HyxCrvLimits limits = curve->GetLimits();
      curve->SetLimits({HyxCrvParam(0.01, limits), HyxCrvParam(0.99, limits), HyxVerificationOff});
    }
    make(made);
    for (int i = 0; i < removed; ++i) {
      factory->Remove(curves.front());
      curves.pop_front();
    }
  };
  unsigned long long length = 0;
  for (auto _ : state) {
    state.PauseTiming();
    change();
    state.ResumeTiming();
    length = SaveNext(factory);
  }
  ReportNsPerItem(state, changed + made + removed);
  state.counters["bytes"] = static_cast<double>(length) / (changed + made + removed);
}
BENCHMARK(SaveIncrement)->Arg(10'000)->Arg(1'000'000);

}
