// Saves into memory and loads from it, as a client asks for them.
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelStreamVersion.h"
#include "HyxRootSharedDataQel.h"
#include "ManyCurves.h"
#include "NsPerItem.h"
#include <chrono>
#include <malloc.h>

namespace {

// While it lives, freed memory stays with the process. Otherwise each large stream would get fresh pages from the
// system, and these can cost more than all the rest.
struct KeptMemory {
  KeptMemory() { Set(0, std::numeric_limits<int>::max()); }
  KeptMemory(const KeptMemory&) = delete;
  ~KeptMemory() { Set(65536, 128 * 1024); }   // the defaults

  static void Set(int largeBlocks, int keptBytes) {
    mallopt(M_MMAP_MAX, largeBlocks);
    mallopt(M_TRIM_THRESHOLD, keptBytes);
  }
};

// Answers the size of the stream.
unsigned long long LengthAfter(auto save) {
  HyxQelStream stream(0ull, HyxQelStreamMemory);
  save(stream);
  return stream.GetQelImpl().GetLength();
}

// The first run takes its memory from the system, and is reported beside the others.
void MeasureSave(benchmark::State& state, int count, auto save) {
  const KeptMemory memory;
  const auto start = std::chrono::steady_clock::now();
  const unsigned long long length = LengthAfter(save);
  const std::chrono::duration<double, std::nano> first = std::chrono::steady_clock::now() - start;
  for (auto _ : state) LengthAfter(save);
  ReportNsPerItem(state, count);
  state.counters["first_ns"] = first.count() / count;
  state.counters["bytes"] = static_cast<double>(length) / count;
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
    const int step = ManyCurves::count * static_cast<int>(state.range()) / chosenCount;
    for (size_t next = 0; next < curves.size(); next += step) chosen.Append(curves[next]);
  }
  const HyxRootSharedDataQel* const shared = HyxRootSharedDataQel::GetSharedData(factory.get());
  MeasureSave(state, chosen.Size(), [&](HyxQelStream& stream) {
    stream.GetEngine().Serialize_Federators(stream, chosen, HyxQelStreamVersionOfNQelSaved());
  });
}
BENCHMARK(SaveChosenCurve)->Arg(1)->Arg(10);

}
