// What it costs to replay a recorded run, from memory.
#include "HyxExtQelReplay.h"
#include "HyxGeoFactory.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxTransfoManager.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

// Loads, runs and compares the transformation of many curves, and closes it.
void ReplayCurve(benchmark::State& state) {
  const KeptMemory kept;
  // Declared outside the block below, so the record outlives the factory and the operator that it
  // was made from. The timed replays have only the stream to work from.
  HyxQelStream record;
  {
    const Factory factory(HyxCreateQelContainer());
    HyxTransfoManager manager({HyxMathO, 2}, factory.get(), HyxTransfoManager::SingleDuplicate, nullptr);
    for (HyxCurve* const curve : ManyCurves().CreateIn(*factory)) manager.Add(curve);
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::GetHyxExtQelReplay(&manager));
    replay->HyxSaveQelReplay(&manager, record, HyxQelStreamVersion::NotSet, HyxExtQelReplay::WithoutResults, 0,
                             nullptr);
    replay->Close();
  }
  HyxQelOutput output(nullptr);
  for (auto _ : state) {
    // The pass before has read the stream, so it must be reset before it can be loaded again.
    record.Reset();
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxLoadQelReplay(record));
    int result;
    replay->RunReplay(output, /*singleRun*/ 0, nullptr, result, nullptr);
    HyxQelStream unused;
    // Compares what the replayed operator produced with the output that RunReplay filled. This has
    // to come before Close, as it still uses the operator of the replay.
    const bool isSame = HyxExtQelReplay::ValidateOutputOperator(replay->GetQelOperator(), unused, output, 1);
    if (!isSame) state.SkipWithError("The images differ.");
    replay->Close();
  }
  ReportNsPerItem(state, ManyCurves::count);
}
BENCHMARK(ReplayCurve);

// Copies the transformation of one line, and closes the copy.
void DuplicateOperator(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  HyxTransfoManager manager({HyxMathO, 2}, factory.get(), HyxTransfoManager::SingleDuplicate, nullptr);
  // A single line keeps the geometry small, so the cost of copying the operator itself dominates.
  manager.Add(factory->CreateLine(HyxMathO, HyxMathPoint(0, 1, 2)));
  // The temporary holder lasts until the end of the statement, so each copy is closed first and
  // then released within its own pass.
  for (auto _ : state) HyxKept<HyxExtQelReplay>(HyxExtQelReplay::DuplicateQelOperator(&manager))->Close();
  ReportNsPerItem(state);
}
BENCHMARK(DuplicateOperator);

}
