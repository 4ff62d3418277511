// Saves into memory and loads from it, as a client asks for them.
#include "HyxCartesianPoint.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDebug.h"
#include "HyxQelEvents.h"
#include "HyxQelStreamAttribute.h"
#include "HyxQelStreamOperator.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxRootSharedDataQel.h"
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

// Runs load(factory) again and again. Only that is timed, and not prepare(factory) before it.
void MeasureLoad(benchmark::State& state, int count, HyxQelStream& stream, auto prepare, auto load) {
  const KeptMemory memory;
  Factory loaded;
  const auto prepareNext = [&] {
    stream.GetQelImpl().Reset();
    loaded.reset();
    prepare(loaded);
  };
  prepareNext();
  MeasureFirst(state, count, [&] { load(loaded); });
  for (auto _ : state) {
    state.PauseTiming();
    prepareNext();
    state.ResumeTiming();
    load(loaded);
  }
  if (!loaded) state.SkipWithError("The stream can't be loaded");
  ReportNsPerItem(state, count);
}

void MeasureLoad(benchmark::State& state, int count, Factory saved) {
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  HyxQelDebug::HyxSaveQelContainer(saved.get(), stream);
  saved.reset();
  MeasureLoad(
      state, count, stream, [](Factory&) {},
      [&](Factory& loaded) { loaded.reset(HyxQelDebug::QelLoadRootContainer(stream, nullptr, /*isLight*/ 0)); });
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

// ManyCurves, of which a thousand are light.
constexpr int lightCount = 1000;
void SaveWithLightCurves(HyxQelStream& stream) {
  const Factory factory(HyxCreateQelContainer());
  HyxListPtrHyxIQelObject curves, light;
  for (HyxCurve* curve : ManyCurves().CreateIn(*factory)) curves.Append(curve);
  for (int i = 0; i < lightCount; ++i) light.Append(curves[1 + i * (ManyCurves::count / lightCount) + i % 2]);
  stream.GetEngine().Serialize_Federators(stream, curves, HyxQelStreamVersionOfNQelSaved(), &light);
}
void LoadLightOnes(HyxQelStream& stream, Factory& loaded) {
  loaded.reset(HyxQelDebug::QelLoadRootContainer(stream, nullptr, /*isLight*/ 1));
}

// The time is that for each record of the stream.
void LoadLight(benchmark::State& state) {
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  SaveWithLightCurves(stream);
  MeasureLoad(
      state, ManyCurves::count, stream, [](Factory&) {}, [&](Factory& loaded) { LoadLightOnes(stream, loaded); });
}
BENCHMARK(LoadLight)->Unit(benchmark::kMillisecond);

// The curves that a light load has left out.
void LoadRest(benchmark::State& state) {
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  SaveWithLightCurves(stream);
  MeasureLoad(
      state, ManyCurves::count - lightCount, stream,
      [&](Factory& loaded) {
        LoadLightOnes(stream, loaded);
        stream.GetQelImpl().Reset();
      },
      [&](Factory& loaded) {
        const auto* const shared = HyxRootSharedDataQel::GetSharedData(loaded.get());
        stream.GetEngine().Unserialize_QelGeom(stream, Complementary, shared);
      });
}
BENCHMARK(LoadRest)->Unit(benchmark::kMillisecond);
// A thousand curves are sent into a factory that holds many more, and is searched by tag before and after.
void InjectCurve(benchmark::State& state) {
  constexpr int chosenCount = 1000;
  const Factory source(HyxCreateQelContainer()), target(HyxCreateQelContainer());
  HyxListPtrHyxIQelObject chosen, received;
  for (HyxCurve* curve : ManyCurves().CreateIn(*source))
    if (chosen.Size() < chosenCount) chosen.Append(curve);
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  const std::unique_ptr<HyxQelStreamOperator> operation(HyxCreateQelStreamOperator(target.get()));
  operation->Save(stream, nullptr, chosen, /*strict*/ 0);

  for (int i = 0; i < state.range(); ++i) ManyCurves().CreateIn(*target);
  const auto search = [&] { benchmark::DoNotOptimize(target->FindObjectFromTag(ManyCurves::count)); };
  search();
  for (auto _ : state) {
    stream.GetQelImpl().Reset();
    operation->Load(stream, nullptr, received, /*strict*/ 0);
    search();
    state.PauseTiming();
    for (HyxIQelObject* curve : received) target->Remove(curve);
    received.RemoveAll();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, chosenCount);
}
BENCHMARK(InjectCurve)->Arg(1)->Arg(10);

// Hears how much of a load is done. It may refuse the load once an object has been read.
struct Progress : HyxQelEventStreamSizeObject {
  Progress(HyxGeoFactory* factory, bool refuses) : HyxQelEventStreamSizeObject(factory), refuses(refuses) {}
  void StreamSize(short, HyxQelObject*, unsigned long long, short) override {}
  void UnStreamSize(int, HyxQelObject*, unsigned long long) override {
    if (refuses) HyxFatalError::Stop("a listener that objects");
  }
  void StreamAttributeSize(short, HyxQelAttributeDef*, unsigned long long, unsigned long long, short) override {}
  void UnStreamAttributeSize(short, HyxQelAttributeDef*, unsigned long long, unsigned long long) override {}
  const bool refuses;
};

// One point is sent into a factory that holds as many as the argument says. The time should not depend on that.
void ReceivePoint(benchmark::State& state, bool isRefused) {
  const Factory source(HyxCreateQelContainer()), target(HyxCreateQelContainer());
  HyxListPtrHyxIQelObject sent, received;
  sent.Append(source->CreateCartesianPoint(1, 2, 3));
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  const std::unique_ptr<HyxQelStreamOperator> operation(HyxCreateQelStreamOperator(target.get()));
  operation->Save(stream, nullptr, sent, /*strict*/ 0);
  for (int i = 0; i < state.range(); ++i) target->CreateCartesianPoint(i, 0, 0);
  const Progress progress(target.get(), isRefused);
  for (auto _ : state) {
    stream.GetQelImpl().Reset();
    HyxIgnoringErrors([&] { operation->Load(stream, nullptr, received, /*strict*/ 0); });
    for (HyxIQelObject* point : received) target->Remove(point);
    received.RemoveAll();
  }
  ReportNsPerItem(state);
}
BENCHMARK_CAPTURE(ReceivePoint, Taken, false)->Arg(100)->Arg(100'000);
BENCHMARK_CAPTURE(ReceivePoint, Refused, true)->Arg(100)->Arg(100'000);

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
