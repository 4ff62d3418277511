// The cubic of the other benchmarks: how long it is, and how smooth.
#include "Cubic.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMultiFormAnalysis.h"
#include "HyxNurbsInternalContinuity.h"
#include "NsPerItem.h"

namespace {

HyxMathNurbsMultiForm Cubic() {
  const HyxKnotVector knots = CubicKnots(CubicPointCount);
  HyxMathNurbsMultiForm form;
  form.Set(CubicPoints(CubicPointCount).data(), false, &knots, 3, 1, nullptr, nullptr);
  return form;
}

void FormLength(benchmark::State& state) {
  const HyxMathNurbsMultiForm form = Cubic();
  for (auto _ : state) {
    HyxMultiFormAnalysis analysis(&form);
    analysis.SetLengthComputationMode(1);
    analysis.Run(0);
    benchmark::DoNotOptimize(analysis.GetLength());
  }
  ReportNsPerItem(state);
}
BENCHMARK(FormLength);

// All knots in turn, in Bezier form.
void KnotContinuity(benchmark::State& state) {
  HyxMathNurbsMultiForm form = Cubic();
  const int knotCount = form.GetKnotVector()->GetNumberOfKnots();
  std::vector<unsigned> increments(knotCount, 2);
  increments.front() = 0;
  increments.back() = 0;
  form.IncreaseMultiplicities(increments.data());
  HyxNurbsInternalContinuity continuity(&form);
  continuity.SetContinuityParameters(HyxNurbsInternalContinuity::ParametricTests, 2, 0, nullptr, nullptr);
  for (auto _ : state) {
    for (int knot = 1; knot < knotCount - 1; ++knot) {
      continuity.SetIsopareToAnalyse(0, knot);
      continuity.Run();
      benchmark::DoNotOptimize(continuity.GetC2Continuity());
    }
  }
  ReportNsPerItem(state, knotCount - 2);
}
BENCHMARK(KnotContinuity);

}
