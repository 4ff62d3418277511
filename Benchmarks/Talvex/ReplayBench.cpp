// What it costs to record runs of operators.
#include "HyxQelIndex.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

void IndexInsert(benchmark::State& state) {
  const KeptMemory memory;
  const Factory factory(HyxCreateQelContainer());
  const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
  for (auto _ : state) {
    // Each pass starts with an empty index, or later passes would insert curves that it already
    // holds. Making and releasing the index are part of the time.
    const HyxKept<HyxQelIndex> index(new HyxQelIndex);
    unsigned number;
    for (HyxCurve* curve : curves) index->InsertGeometryAndGetIndex(curve, number);
  }
  ReportNsPerItem(state, ManyCurves::count);
}
BENCHMARK(IndexInsert);

}
