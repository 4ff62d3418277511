// Chains of saves, in memory, as a client asks for them.
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxListOfHyxQelStreams.h"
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

// A factory with that many curves, of which a hundred are changed, made or removed again and again.
class ChangingCurves {
public:
  static constexpr int changed = 48, made = 26, removed = 26;   // even: as many lines as cubics
  static constexpr int all = changed + made + removed;

  explicit ChangingCurves(int count) { Make(count); }

  void Change() {
    const size_t step = _curves.size() / changed;
    for (int i = 0; i < changed; ++i) {
      HyxCurve* const curve = _curves[i * step / 2 * 2 + i % 2];
      const HyxCrvLimits limits = curve->GetLimits();
      curve->SetLimits({HyxCrvParam(0.01, limits), HyxCrvParam(0.99, limits), HyxVerificationOff});
    }
    Make(made);
    for (int i = 0; i < removed; ++i) {
      factory->Remove(_curves.front());
      _curves.pop_front();
    }
  }

  const Factory factory{HyxCreateQelContainer()};

private:
  void Make(int count) {
    const std::vector<HyxCurve*> added = ManyCurves().CreateIn(*factory, count);
    _curves.insert(_curves.end(), added.begin(), added.end());
  }

  std::deque<HyxCurve*> _curves;
};

// A later save, after such a change. The argument tells how many curves there are.
void SaveIncrement(benchmark::State& state) {
  const KeptMemory memory;
  ChangingCurves curves(static_cast<int>(state.range()));
  SaveNext(curves.factory);
  unsigned long long length = 0;
  for (auto _ : state) {
    state.PauseTiming();
    curves.Change();
    state.ResumeTiming();
    length = SaveNext(curves.factory);
  }
  ReportNsPerItem(state, ChangingCurves::all);
  state.counters["bytes"] = static_cast<double>(length) / ChangingCurves::all;
}
BENCHMARK(SaveIncrement)->Arg(10'000)->Arg(1'000'000);

// A chain of 100,000 curves and as many increments as the argument says. The time is that for each record in it.
void LoadChain(benchmark::State& state) {
  const KeptMemory memory;
  std::vector<std::unique_ptr<HyxQelStream>> streams;
  {
    ChangingCurves curves(ManyCurves::count);
    for (int i = 0; i <= state.range(); ++i) {
      if (i > 0) curves.Change();
      streams.push_back(std::make_unique<HyxQelStream>(0ull, HyxQelStreamMemory));
      HyxQelDebug::QelIncrementalSaveContainer(curves.factory.get(), *streams.back(), HyxQelDebug::DefaultVersion);
    }
  }
  HyxListPtrHyxQelStream chain;
  for (const auto& stream : streams) chain.Append(stream.get());

  Factory loaded;
  for (auto _ : state) {
    state.PauseTiming();
    loaded.reset();
    for (const auto& stream : streams) stream->GetQelImpl().Reset();
    state.ResumeTiming();
    loaded.reset(HyxQelDebug::QelIncrementalLoadRootContainer(chain, nullptr, 0));
  }
  if (!loaded) state.SkipWithError("The chain can't be loaded");
  ReportNsPerItem(state, ManyCurves::count +
                             (ChangingCurves::changed + ChangingCurves::made) * static_cast<int>(state.range()));
}
BENCHMARK(LoadChain)->Arg(0)->Arg(1000)->Arg(10'000)->Unit(benchmark::kMillisecond);

}
