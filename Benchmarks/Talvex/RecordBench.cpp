// What it costs to record the run of an operator, into memory.
#include "HyxExtQelReplay.h"
#include "HyxGeoFactory.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

// Adds no behaviour: both overrides pass their arguments on to the base class. Measure hands out
// an instance when it is asked whether it can be recorded.
class Replay : public HyxExtQelReplay {
  int GetSharedlibOfOperator(const char* name, char*& library) override {
    return HyxExtQelReplay::GetSharedlibOfOperator(name, library);
  }
  int GetAvailableOperators(HyxListValHyxString& names) override {
    return HyxExtQelReplay::GetAvailableOperators(names);
  }
};

// An operator that is only recorded here and never run. Its input is the list of curves.
class Measure : public HyxQelOperator {
public:
  Measure(HyxGeoFactory* factory, const std::vector<HyxCurve*>& curves)
      : HyxQelOperator(factory), _curves(curves.begin(), curves.end()) {
    SetOperatorId("Measure");
  }

  // Answers the length of the record.
  unsigned long long Record() {
    // The order counts: the replay writes into the stream and is closed, and only then is the
    // length read.
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::GetHyxExtQelReplay(this));
    HyxQelStream record;
    replay->HyxSaveQelReplay(this, record, HyxQelStreamVersion::NotSet, HyxExtQelReplay::WithoutResults, 0, nullptr);
    replay->Close();
    return record.GetLength();
  }

private:
  HyxExtQelReplay* IsRecordable(short&, short&) override { return new Replay; }
  void WriteInput(HyxQelStream& stream) override {
    stream.WriteGeometryKb(_curves.data(), static_cast<int>(_curves.size()));
  }

  // Holds base pointers because WriteInput passes them on as one array, and an array of HyxCurve
  // pointers can't be converted to that.
  const std::vector<HyxIQelObject*> _curves;
};

void RecordCurve(benchmark::State& state) {
  const KeptMemory kept;
  const Factory factory(HyxCreateQelContainer());
  Measure measure(factory.get(), ManyCurves().CreateIn(*factory));
  unsigned long long length = 0;
  // Each pass records the same input into a new stream, so the last length stands for all.
  for (auto _ : state) length = measure.Record();
  ReportNsPerItem(state, ManyCurves::count);
  state.counters["bytes"] = double(length) / ManyCurves::count;
}
BENCHMARK(RecordCurve);

// The record of one curve, in a factory of so many objects.
void RecordSmallRun(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  HyxCurve* line = nullptr;
  // Only the last line is recorded; the others just fill the factory. The argument must be at
  // least 1, or the line stays null.
  for (int i = 0; i < state.range(); ++i) line = factory->CreateLine(HyxMathO, HyxMathPoint(i, 1, 2));
  Measure measure(factory.get(), {line});
  for (auto _ : state) measure.Record();
  ReportNsPerItem(state);
}
BENCHMARK(RecordSmallRun)->Arg(100)->Arg(1000000);

}
