/*
 * Measures a round trip of doubles through a stream in memory. One item is one double, both
 * written and read, so the calls with single values and those with arrays compare directly.
 */
#include "HyxMathStream.h"
#include "NsPerItem.h"
#include <vector>

// Writes and reads back 1 MiB of doubles, `state.range(0)` with each call.
static void StreamDoubles(benchmark::State& state) {
  const int total = 1 << 17;
  const int each = static_cast<int>(state.range(0));
  std::vector<double> values(total, 0.1);
  for (auto _ : state) {
    HyxMathStream stream(new HyxMathStreamImpl(8ull * total, HyxQelStreamMemory));
    if (each == 1) {
      for (const double value : values) stream.WriteDouble(value, "Value");
      for (double& value : values) stream.ReadDouble(value, "Value");
    } else {
      // The chunk size must divide 131072, or the last call would run past the vector; 1, 64 and
      // 131072 do.
      for (int i = 0; i < total; i += each) stream.WriteDouble(&values[i], each, "Values");
      for (int i = 0; i < total; i += each) stream.ReadDouble(&values[i], each, "Values");
    }
    benchmark::DoNotOptimize(values.data());
  }
  ReportNsPerItem(state, total);
}
BENCHMARK(StreamDoubles)->Arg(1)->Arg(64)->Arg(1 << 17);
