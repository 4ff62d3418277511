// Saves into memory and loads from it, as a client asks for them.
#include "HyxCartesianPoint.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"
#include <chrono>

namespace {

// Answers the size of the stream.
unsigned long long LengthAfter(auto save) {
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  save(stream);
  return stream.GetQelImpl().GetLength();
}

// Runs the first save or load, and reports its time for one item. It takes its memory from the system, so it is slower
// than the others.
void MeasureFirst(benchmark::State& state, int count, auto run) {
  const auto start = std::chrono::steady_clock::now();
  run();
  const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
  state.counters["first_ns"] = time.count() / count;
}

void MeasureSave(benchmark::State& state, int count, auto save) {
  const KeptMemory memory;
  unsigned long long length;
  MeasureFirst(state, count, [&] { length = LengthAfter(save); });
  for (auto _ : state) LengthAfter(save);
  ReportNsPerItem(state, count);
  state.counters["bytes"] = static_cast<double>(length) / count;
}

// Each load makes a new factory, which is closed outside the time that counts.
void MeasureLoad(benchmark::State& state, int count, Factory saved) {
  const KeptMemory memory;
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  HyxQelDebug::HyxSaveQelContainer(saved.get(), stream);
  saved.reset();
  Factory loaded;
  const auto load = [&] {
    stream.GetQelImpl().Reset();
    loaded.reset(HyxQelDebug::QelLoadRootContainer(stream, nullptr, /*isLight*/ 0));
  };
  MeasureFirst(state, count, load);
  for (auto _ : state) {
    state.PauseTiming();
    loaded.reset();
    state.ResumeTiming();
    load();
  }
  if (!loaded) state.SkipWithError("The stream can't be loaded");
  ReportNsPerItem(state, count);
}

// A whole factory. The argument tells how many times it holds ManyCurves.
void SaveCurve(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  const int copies = static_cast<int>(state.range());
  for (int i = 0; i < copies; ++i) ManyCurves().CreateIn(*factory);
  MeasureSave(state, ManyCurves::count * copies,
              [&](HyxQelStream& stream) { HyxQelDebug::HyxSaveQelContainer(factory.get(), stream); });
}
BENCHMARK(SaveCurve)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

// A thousand curves of such a factory.
void SaveChosenCurve(benchmark::State& state) {
  constexpr int chosenCount = 1000;
  const Factory factory(HyxCreateQelContainer());
  HyxListPtrHyxIQelObject chosen;
  for (int i = 0; i < state.range(); ++i) {
    const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
    const int step = ManyCurves::count * static_cast<int>(state.range()) / chosenCount + 1;   // odd: both kinds
    for (size_t next = 0; next < curves.size(); next += step) chosen.Append(curves[next]);
  }
  MeasureSave(state, chosen.Size(), [&](HyxQelStream& stream) {
    stream.GetEngine().Serialize_Federators(stream, chosen, HyxQelStreamVersionOfNQelSaved());
  });
}
BENCHMARK(SaveChosenCurve)->Arg(1)->Arg(10);

void LoadCurve(benchmark::State& state) {
  Factory factory(HyxCreateQelContainer());
  const int copies = static_cast<int>(state.range());
  for (int i = 0; i < copies; ++i) ManyCurves().CreateIn(*factory);
  MeasureLoad(state, ManyCurves::count * copies, std::move(factory));
}
BENCHMARK(LoadCurve)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

class Weight : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Weight)
  void Stream(HyxQelStream& stream) const override { stream.WriteDouble(grams); }
  void UnStream(HyxQelStream& stream) override { stream.ReadDouble(grams); }
  double grams = 1;
};
HyxImplementAttribute(Weight, HyxQelStreamAttribute, "Benchmarks", 1)

// As many points as the argument says, each with an attribute.
Factory MakeWeighedPoints(const benchmark::State& state) {
  Factory factory(HyxCreateQelContainer());
  for (int i = 0; i < state.range(); ++i) factory->CreateCartesianPoint(1, 2, 3)->PutAttribute(new Weight);
  return factory;
}

void SaveWeighedPoint(benchmark::State& state) {
  const Factory factory = MakeWeighedPoints(state);
  MeasureSave(state, static_cast<int>(state.range()),
              [&](HyxQelStream& stream) { HyxQelDebug::HyxSaveQelContainer(factory.get(), stream); });
}
BENCHMARK(SaveWeighedPoint)->Arg(10'000)->Arg(1'000'000)->Unit(benchmark::kMillisecond);

void LoadWeighedPoint(benchmark::State& state) {
  MeasureLoad(state, static_cast<int>(state.range()), MakeWeighedPoints(state));
}
BENCHMARK(LoadWeighedPoint)->Arg(10'000)->Arg(1'000'000)->Unit(benchmark::kMillisecond);

}
