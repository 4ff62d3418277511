// A cubic form of 64 control points on the knots 0 to 61: evaluated, refined and raised in degree.
#include "Cubic.h"
#include "HyxArcBasis.h"
#include "HyxCrvEvalCommand.h"
#include "HyxMathNurbsMultiForm.h"
#include "NsPerItem.h"
#include <algorithm>
#include <numeric>

namespace {

// A cubic with n control points has n - 3 arcs: 64 - 3 = 61. With knots at distance 1, this is
// also the upper end of the parameters.
constexpr int pointCount = CubicPointCount, arcCount = pointCount - 3;

HyxMathNurbsMultiForm Cubic() {
  const HyxKnotVector knots = CubicKnots(pointCount);
  HyxMathNurbsMultiForm form;
  form.Set(CubicPoints(pointCount).data(), false, &knots, 3, 1, nullptr, nullptr);
  return form;
}

// Finds the arc of each parameter, and evaluates there.
void Evaluate(benchmark::State& state, const HyxCrvEvalCommand& command) {
  const HyxMathNurbsMultiForm form = Cubic();
  const std::vector<double> parameters = RandomParameters(arcCount);
  for (auto _ : state) {
    for (const double t : parameters) {
      double local;
      int arc;
      HyxMathPoint point;
      HyxMathVector first, second;
      // Eval wants an arc and a parameter local to it, so the search for the arc is part of the
      // time. ArcJet does that step by itself.
      form.GetKnotVector()->ConvertGlobalToLocalParameter(t, local, arc);
      // The vectors are passed for either command, but only the point is kept from the optimiser.
      form.Eval(local, arc, command, &point, &first, &second);
      benchmark::DoNotOptimize(point);
    }
  }
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}

void FormPoint(benchmark::State& state) { Evaluate(state, HyxCrvEvalCommand::EvalPoint); }
BENCHMARK(FormPoint);

void FormSecondDerivative(benchmark::State& state) { Evaluate(state, HyxCrvEvalCommand::EvalUpToSecondDerivative); }
BENCHMARK(FormSecondDerivative);

// The inline core alone, at increasing parameters.
template <int Order> void ArcJet(benchmark::State& state) {
  const HyxMathNurbsMultiForm form = Cubic();
  // Refers to the knots inside the form, which must therefore outlive the loop.
  const HyxKnotVector& knots = *form.GetKnotVector();
  const HyxControlPolygon polygon{form.GetControlPoints(), form.GetWeights(), pointCount};
  std::vector<double> parameters = RandomParameters(arcCount);
  // In rising order the arc never goes back from one parameter to the next.
  std::ranges::sort(parameters);
  for (auto _ : state) {
    for (const double t : parameters) {
      // The search counts arcs from 1, the array of knots from 0. For t = 12.25 it answers 13, so
      // arc is 12, and the basis gets 12.25 - 12 = 0.25.
      const int arc = knots.SearchArcFromParameter(t) - 1;
      // Room for the point and each derivative up to Order: one vector for ArcJet<0>, four for
      // ArcJet<3>.
      HyxMathVector jet[Order + 1];
      HyxWithDegree(knots.GetDegree(), [&](auto degree) {
        const HyxArcBasis basis(knots, degree, arc, t - knots.Knots()[arc], HyxFixed<Order>());
        HyxEvalArc(basis, polygon, jet);
      });
      benchmark::DoNotOptimize(jet);
    }
  }
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}
BENCHMARK(ArcJet<0>);
BENCHMARK(ArcJet<3>);

void FormInsertKnots(benchmark::State& state) {
  const HyxMathNurbsMultiForm form = Cubic();
  std::vector<double> middles(arcCount);
  // Gives 0.5, 1.5 and so on to 60.5, the middle of each arc. Inserting each once adds 61 control
  // points, which makes 125.
  std::iota(middles.begin(), middles.end(), 0.5);
  const std::vector<int> once(arcCount, 1);
  for (auto _ : state) {
    // Each turn must start from the unrefined form, or the knots would already be there. The copy
    // is part of the time.
    HyxMathNurbsMultiForm copy(form);
    copy.MultipleKnotInsertion(middles.data(), once.data(), arcCount, 0);
    benchmark::DoNotOptimize(copy);
  }
  ReportNsPerItem(state);
}
BENCHMARK(FormInsertKnots);

void FormRaiseDegree(benchmark::State& state) {
  const HyxMathNurbsMultiForm form = Cubic();
  for (auto _ : state) {
    // Copied for each turn, as raising the degree changes the form in place.
    HyxMathNurbsMultiForm copy(form);
    copy.IncreaseDegree(2);
    benchmark::DoNotOptimize(copy);
  }
  ReportNsPerItem(state);
}
BENCHMARK(FormRaiseDegree);

}
