// What every run of an operator costs, apart from its own work.
#include "HyxQelOperator.h"
#include "NsPerItem.h"

namespace {

class Idle : public HyxQelOperator {
  int RunOperator() override { return 0; }
};

void RunOperator(benchmark::State& state) {
  Idle idle;
  for (auto _ : state) benchmark::DoNotOptimize(idle.Run());
  ReportNsPerItem(state);
}
BENCHMARK(RunOperator);

}
