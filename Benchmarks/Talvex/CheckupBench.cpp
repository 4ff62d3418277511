/*
 * Times a checkup of a whole container, on sound curves and on points made faulty on purpose. Each
 * benchmark fills a factory and hands it to Check, which runs the scan and divides the time by the
 * number of objects. Check also works out how much heap memory a report takes.
 */
#include "HyxCartesianPoint.h"
#include "HyxMacroPoint.h"
#include "HyxQelContainer.h"
#include "HyxVd_CHECKUP.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

// Many macro points, each of two points that lie apart.
void MakeFaultyPoints(HyxGeoFactory& factory) {
  // The two points of each macro point are (i, 0, 0) and (i, 1, 0), a distance of 1 apart.
  for (int i = 0; i < ManyCurves::count; ++i) {
    HyxMacroPoint* const faulty = factory.CreateMacroPoint();
    faulty->Append(factory.CreateCartesianPoint(i, 0, 0));
    faulty->Append(factory.CreateCartesianPoint(i, 1, 0));
  }
}

void Check(benchmark::State& state, HyxGeoFactory& factory, HyxVd_CHECKUP::KindOfScan scan) {
  HyxQelContainer* const container = HyxQelContainer::GetContainer(&factory, HyxQelImplicit);
  double bytes = 0;
  int reports = 0;
  for (auto _ : state) {
    const double before = HeapBytes();
    HyxVd_CHECKUP checkup("", 0);
    reports = checkup.Generate(container, HyxVd_CHECKUP::Errors, scan);
    state.PauseTiming();
    // Measured while the checkup still exists, so what it holds is included. Its end comes after
    // the clock resumes and is counted. The figure of the last turn is the one reported.
    bytes = HeapBytes() - before;
    state.ResumeTiming();
  }
  ReportNsPerItem(state, ManyCurves::count);
  // A model without faults gives no reports; the test avoids a division by zero, and the counter
  // is then left out.
  if (reports) state.counters["bytes_per_report"] = bytes / reports;
}

void CheckCurve(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  ManyCurves().CreateIn(*factory);
  Check(state, *factory, HyxVd_CHECKUP::AllRoots);
}
BENCHMARK(CheckCurve);

// Also compares the counts of references with the links.
void CheckContainer(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  ManyCurves().CreateIn(*factory);
  Check(state, *factory, HyxVd_CHECKUP::ShownBodies);
}
BENCHMARK(CheckContainer);

// With the report on each, and its end.
void CheckFaultyPoint(benchmark::State& state) {
  // Declared first and so destroyed last: the setting still holds while the factory is closed.
  const KeptMemory memory;
  const Factory factory(HyxCreateQelContainer());
  MakeFaultyPoints(*factory);
  Check(state, *factory, HyxVd_CHECKUP::AllRoots);
}
BENCHMARK(CheckFaultyPoint);

}
