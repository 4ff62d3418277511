// How long it takes to thin curves and surfaces that have more knots than they need.
#include "Cubic.h"
#include "HyxKept.h"
#include "HyxOptimiseContinuity.h"
#include "HyxSoftwareConfiguration.h"
#include "Memory.h"
#include "NsPerItem.h"
#include "TalvexMath/PipeForms.h"
#include <memory>

namespace {

// One configuration serves all forms of these benchmarks. It lives at namespace scope, so it
// outlasts each form that was given its pointer.
const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));

// The result goes straight into an owning pointer, since the optimiser is destroyed on return.
// Thin passes the same form in each pass, so its figures hold only as long as a run leaves its
// input as it was.
std::unique_ptr<HyxFrFNurbsMultiForm> Thinned(HyxFrFNurbsMultiForm& curve, double tolerance) {
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateMultiFormOptimiseContinuity(&curve, tolerance));
  optimiser->Run();
  return std::unique_ptr<HyxFrFNurbsMultiForm>(optimiser->GetResultMultiForm());
}

// Same course for a surface. The shared name lets Thin work on either kind of form.
std::unique_ptr<HyxFrFNurbsBipar> Thinned(HyxFrFNurbsBipar& surface, double tolerance) {
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateBiparOptimiseContinuity(&surface, tolerance));
  optimiser->Run();
  return std::unique_ptr<HyxFrFNurbsBipar>(optimiser->GetResultBipar());
}

int PointCount(const HyxFrFNurbsMultiForm& curve) { return curve.GetNumberOfCPs(); }
// A surface counts its whole grid: 200 x 200 gives 40,000.
int PointCount(const HyxFrFNurbsBipar& surface) { return surface.GetNumberOfCPsU() * surface.GetNumberOfCPsV(); }

// The form is taken by value, so callers can pass a temporary, while Thinned still gets the
// modifiable object that it asks for.
void Thin(benchmark::State& state, auto form, double tolerance) {
  const KeptMemory memory;
  for (auto _ : state) benchmark::DoNotOptimize(Thinned(form, tolerance));
  state.counters["before"] = PointCount(form);
  // One more run, after the timed loop, finds how many control points are left, so counting them
  // costs no measured time.
  state.counters["left"] = PointCount(*Thinned(form, tolerance));
  ReportNsPerItem(state);
}

// Works on the curve itself and returns no new form, unlike Thinned.
void RemoveKnots(HyxFrFNurbsMultiForm& curve, double tolerance) {
  curve.OptimiseContinuities(tolerance, 0, 0, nullptr, 0);
}
void RemoveKnots(HyxFrFNurbsBipar& surface, double tolerance) {
  surface.OptimiseContinuities(tolerance, 0, 0, nullptr, 0, nullptr, 0);
}

// The form removes its knots by itself, without an optimiser.
template <class Form> void ThinByItself(benchmark::State& state, const Form& original, double tolerance) {
  const KeptMemory memory;
  int left = 0;
  for (auto _ : state) {
    // Knots are removed in place, so each pass needs a fresh copy; without it, the second pass
    // would start from a form that is already thinned. The time of copying is included in the
    // result.
    Form form(original);
    RemoveKnots(form, tolerance);
    // Overwritten in each pass; the value of the last one is reported.
    left = PointCount(form);
  }
  state.counters["before"] = PointCount(original);
  state.counters["left"] = left;
  ReportNsPerItem(state);
}

// `count` evenly spread knots inside each arc.
std::vector<double> KnotsBetween(const HyxKnotVector& knots, int count) {
  std::vector<double> between;
  // The fractions leave out both ends of an arc, so no existing knot is repeated. With a count of
  // 3 they are 1/4, 1/2 and 3/4; with a count of 1, just the middle.
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc)
    for (int i = 1; i <= count; ++i)
      between.push_back(std::lerp(knots.Knots()[arc], knots.Knots()[arc + 1], i / (count + 1.0)));
  return between;
}

void OptimiseRefinedCurve(benchmark::State& state) {
  const HyxMathSetOfPoints points(CubicPointCount, CubicPoints(CubicPointCount).data());
  const HyxKnotVector knots = CubicKnots(CubicPointCount);
  HyxFrFNurbsMultiForm curve(newest.get(), &points, 0, &knots, 3, 1, nullptr, HyxGetDefaultTolerance());
  const std::vector<double> more = KnotsBetween(knots, 3);
  const std::vector<int> once(more.size(), 1);
  // Inserting knots adds control points but doesn't change the shape. All the added knots can
  // therefore go again, even within the tight tolerance of 1e-6.
  curve.MultipleKnotInsertion(more.data(), once.data(), static_cast<int>(more.size()), 0);
  Thin(state, curve, 1e-6);
}
BENCHMARK(OptimiseRefinedCurve);

void OptimiseMeasuredCurve(benchmark::State& state) {
  Thin(state, MeasuredCurve(static_cast<int>(state.range(0)), newest.get()), 0.001);
}
BENCHMARK(OptimiseMeasuredCurve)->Arg(250)->Arg(1000);

void OptimiseMeasuredCurveByItself(benchmark::State& state) {
  ThinByItself(state, MeasuredCurve(static_cast<int>(state.range(0)), newest.get()), 0.001);
}
BENCHMARK(OptimiseMeasuredCurveByItself)->Arg(250)->Arg(1000)->Arg(4000);

// Most of what its arcs tell is noise.
void OptimiseNoisyCurve(benchmark::State& state) {
  Thin(state, MeasuredCurve(static_cast<int>(state.range(0)), newest.get(), 0.0003), 0.001);
}
BENCHMARK(OptimiseNoisyCurve)->Arg(8000)->Unit(benchmark::kMillisecond);

// At high degrees the estimates are far above what a knot moves.
void OptimiseCurveOfHighDegree(benchmark::State& state) {
  constexpr int degree = 9;
  const HyxKnotVector knots(degree, /*isPeriodic=*/0, static_cast<int>(state.range(0)), 0.0, 1.0);
  // With simple inner knots this is the number of arcs plus the degree: 200 arcs need 209 control
  // points.
  const int count = knots.GetNumberOfControlPoints();
  std::vector<HyxMathPoint> points = CubicPoints(count, 0.1);
  // The fixed seed matters because the library may call this function several times while it looks
  // for a number of iterations. Each call must then thin the same curve.
  std::mt19937 random(1);
  std::normal_distribution<double> error(0, 0.0003);
  for (HyxMathPoint& point : points) point = point + HyxMathVector{error(random), error(random), error(random)};
  const HyxMathSetOfPoints set(count, points.data());
  Thin(state, HyxFrFNurbsMultiForm(newest.get(), &set, 0, &knots, 3, 1, nullptr, HyxGetDefaultTolerance()), 0.001);
}
BENCHMARK(OptimiseCurveOfHighDegree)->Arg(200)->Arg(800)->Unit(benchmark::kMillisecond);

// Points along 100 mm, with a noise of a third of the tolerance. The curvatures at both ends are kept.
void OptimiseHeldEnds(benchmark::State& state) {
  const int count = static_cast<int>(state.range(0));
  constexpr double noise = 0.00033;
  std::mt19937 random(1);
  // Has a deviation of 1; the noise is multiplied in below.
  std::normal_distribution<double> error;
  HyxMathSetOfPointsND points(3, count);
  // The counter is a double, so the division below isn't cut to an integer. The points run from 0
  // to 100, about 0.025 apart for 4,000 of them. The count must be at least 2, or the divisor is
  // zero.
  for (double i = 0; i < count; ++i) {
    double point[] = {100 * i / (count - 1), 0, 0};
    for (double& coordinate : point) coordinate += noise * error(random);
    points.AddPoint(point);
  }
  HyxFrFNurbsMultiForm curve(HyxMathNurbsMultiForm(newest.get(), &points, nullptr, HyxGetDefaultTolerance()));

  const KeptMemory memory;
  // Declared outside the loop so that the last result can still be counted once the timing is
  // over.
  std::unique_ptr<HyxFrFNurbsMultiForm> thinned;
  for (auto _ : state) {
    const std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateMultiFormOptimiseContinuity(&curve, 0.001));
    // The imposed ends have to be known before Run. This extra step is why the benchmark has a
    // loop of its own and doesn't call Thin.
    optimiser->SetImposedBoundaryContinuity(2, 2, 0);
    optimiser->Run();
    thinned.reset(optimiser->GetResultMultiForm());
  }
  state.counters["before"] = PointCount(curve);
  state.counters["left"] = PointCount(*thinned);
  ReportNsPerItem(state);
}
BENCHMARK(OptimiseHeldEnds)->Arg(4000)->Unit(benchmark::kMillisecond);

void OptimiseForeignSurface(benchmark::State& state) { Thin(state, ForeignSurface(newest.get()), 0.001); }
BENCHMARK(OptimiseForeignSurface);

void OptimiseForeignSurfaceByItself(benchmark::State& state) {
  ThinByItself(state, ForeignSurface(newest.get()), 0.001);
}
BENCHMARK(OptimiseForeignSurfaceByItself);

// A square of 200 mm with a few gentle hills.
void OptimiseLargeSurface(benchmark::State& state) {
  const int count = static_cast<int>(state.range(0));
  // For an argument of 200 the control points lie 1 mm apart. The step also scales the arguments
  // of the waves, so a finer grid describes the same hills.
  const double step = 200.0 / count;
  std::vector<HyxMathPoint> points;
  for (double x = 0; x < count; ++x)
    for (double y = 0; y < count; ++y)
      points.emplace_back(step * x, step * y, 10 * std::sin(0.05 * step * x) * std::cos(0.04 * step * y));
  // The points were added with y running fastest, so the point (x, y) has index x * count + y.
  const HyxMathSetOfPoints set(count * count, points.data());
  const HyxKnotVector knots = CubicKnots(count);
  Thin(state, HyxFrFNurbsBipar(newest.get(), &set, &knots, &knots, count, count, HyxGetDefaultTolerance()), 0.001);
}
BENCHMARK(OptimiseLargeSurface)->Arg(200)->Unit(benchmark::kMillisecond);

HyxFrFNurbsBipar RefinedSurface() {
  constexpr int count = 32;
  const HyxMathSetOfPoints points(count * count, BicubicPoints(count).data());
  const HyxKnotVector knots = CubicKnots(count);
  HyxFrFNurbsBipar surface(newest.get(), &points, &knots, &knots, count, count, HyxGetDefaultTolerance());
  // A cubic with 32 control points has 29 arcs, so 29 knots are added in each direction. That
  // takes the grid from 32 x 32 to 61 x 61, or from 1,024 to 3,721 control points.
  const std::vector<double> more = KnotsBetween(knots, 1);
  const std::vector<int> once(more.size(), 1);
  // Both directions start with the same knots, and inserting along one leaves those of the other
  // alone, so one list serves for both.
  for (const int direction : {HyxMathNurbsBipar::AlongU, HyxMathNurbsBipar::AlongV})
    surface.MultipleKnotInsertion(more.data(), once.data(), static_cast<int>(more.size()), direction, nullptr);
  return surface;
}
void OptimiseRefinedSurface(benchmark::State& state) { Thin(state, RefinedSurface(), 1e-6); }
BENCHMARK(OptimiseRefinedSurface);
void OptimiseRefinedSurfaceByItself(benchmark::State& state) { ThinByItself(state, RefinedSurface(), 1e-6); }
BENCHMARK(OptimiseRefinedSurfaceByItself);

}
