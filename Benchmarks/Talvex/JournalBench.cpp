// Journals of points, each of which is modified ten times in turn. The work for a report should be the same however
// many there are.
#include "HyxCartesianPoint.h"
#include "HyxGeoFactory.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelJournalList.h"
#include "Memory.h"
#include "NsPerItem.h"
#include <vector>

namespace {

constexpr int Modifications = 10;   // of each point

void Sizes(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(10000)->Arg(1000000)->Unit(benchmark::kMillisecond);
}

// The points of a number of reports, and a journal for these.
struct History {
  explicit History(int64_t reports) : _points(reports / Modifications) {
    for (std::vector<HyxGeometry*>& stages : _points) {
      stages.resize(Modifications + 1);
      for (HyxGeometry*& stage : stages) stage = _factory->CreateCartesianPoint(1, 2, 3);
    }
  }
  ~History() {
    journal.reset();
    HyxCloseQelContainer(_factory);
  }

  void Renew() { journal.reset(HyxQelCreateDefaultJournalList()); }
  void Report() {
    for (int stage = 0; stage < Modifications; ++stage) {
      for (const std::vector<HyxGeometry*>& point : _points) {
        journal->Report(HyxQelJournal::Modification, HyxListPtrHyxGeometry(&point[stage], 1),
                        HyxListPtrHyxGeometry(&point[stage + 1], 1));
      }
    }
  }

  // Finds what is left of each point.
  void FindLasts() {
    HyxListPtrHyxGeometry lasts;
    for (const std::vector<HyxGeometry*>& point : _points) {
      journal->FindLasts(point.front(), lasts, HyxQelJournalEnds);
      benchmark::DoNotOptimize(lasts.Storage());
    }
  }

  HyxKeptJournal<HyxQelJournalList> journal;

private:
  HyxGeoFactory* _factory = HyxCreateQelContainer();
  std::vector<std::vector<HyxGeometry*>> _points;   // each in all its stages
};

// The heap has grown before the clock starts.
void JournalReport(benchmark::State& state) {
  const KeptMemory memory;
  History history(state.range());
  history.Renew();
  history.Report();
  double heapBefore = 0;
  for (auto _ : state) {
    state.PauseTiming();
    history.Renew();
    heapBefore = HeapBytes();
    state.ResumeTiming();
    history.Report();
  }
  state.counters["bytes"] = (HeapBytes() - heapBefore) / state.range();
  ReportNsPerItem(state, state.range());
}
BENCHMARK(JournalReport)->Apply(Sizes);

// For each report, as above.
void JournalTass(benchmark::State& state) {
  const KeptMemory memory;
  History history(state.range());
  history.Renew();
  history.Report();
  history.journal->Tass();
  for (auto _ : state) {
    state.PauseTiming();
    history.Renew();
    history.Report();
    state.ResumeTiming();
    history.journal->Tass();
  }
  ReportNsPerItem(state, state.range());
}
BENCHMARK(JournalTass)->Apply(Sizes);

// For each point. The first turn makes the graph.
void JournalFindLasts(benchmark::State& state) {
  History history(state.range());
  history.Renew();
  history.Report();
  history.FindLasts();
  for (auto _ : state) history.FindLasts();
  ReportNsPerItem(state, state.range() / Modifications);
}
BENCHMARK(JournalFindLasts)->Apply(Sizes);

void JournalDelete(benchmark::State& state) {
  const KeptMemory memory;
  History history(state.range());
  for (auto _ : state) {
    state.PauseTiming();
    history.Renew();
    history.Report();
    state.ResumeTiming();
    history.journal.reset();
  }
  ReportNsPerItem(state, state.range());
}
BENCHMARK(JournalDelete)->Apply(Sizes);

}
