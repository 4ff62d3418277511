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
  constexpr int changeCount = 100;
  const KeptMemory memory;
  const Factory factory(HyxCreateQelContainer());
  std::deque<HyxCurve*> curves;
  while (static_cast<int>(curves.size()) < state.range()) {
    const std::vector<HyxCurve*> made =
        ManyCurves().CreateIn(*factory, std::min<int>(ManyCurves::count, state.range()));
    curves.insert(curves.end(), made.begin(), made.end());
  }
  SaveNext(factory);

  size_t next = 0;
  const auto change = [&] {
    const size_t step = curves.size() / changeCount + 1;   // odd: both kinds
    for (int i = 0; i < changeCount / 2; ++i) {
      next = (next + step) % curves.size();
      HyxCurve* const curve = curves[next];
      const HyxCrvLimits limits = curve->GetLimits();
      curve->SetLimits({HyxCrvParam(0.01, limits), HyxCrvParam(0.99, limits), HyxVerificationOff});
    }
    for (HyxCurve* curve : ManyCurves().CreateIn(*factory, changeCount / 4)) curves.push_back(curve);
    for (int i = 0; i < changeCount / 4; ++i) {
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
  ReportNsPerItem(state, changeCount);
  state.counters["bytes"] = static_cast<double>(length) / changeCount;
}
BENCHMARK(SaveIncrement)->Arg(10'000)->Arg(1'000'000);

}
