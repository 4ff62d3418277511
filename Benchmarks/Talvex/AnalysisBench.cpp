// The cubic of the other benchmarks: how long it is, how smooth, whether it has faults, and how far from a deformed
// one. The distance of a surface too.
#include "Cubic.h"
#include "HyxCrvLimits.h"
#include "HyxExactUVBox.h"
#include "HyxFrFBezierCrvAnalysis.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMultiFormAnalysis.h"
#include "HyxNurbsInternalContinuity.h"
#include "HyxNurbsMaxDistance.h"
#include "HyxPNurbs.h"
#include "HyxPlane.h"
#include "HyxQelContainerFunctions.h"
#include "HyxSurLimits.h"
#include "NsPerItem.h"

namespace {

// With 64 control points the knots are 0 to 61, which makes 61 arcs.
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
  // The inner knots are simple, so two more make them triple. That is the degree of the cubic, and
  // splits it into Bezier arcs. The end knots get nothing more.
  std::vector<unsigned> increments(knotCount, 2);
  increments.front() = 0;
  increments.back() = 0;
  form.IncreaseMultiplicities(increments.data());
  HyxNurbsInternalContinuity continuity(&form);
  continuity.SetContinuityParameters(HyxNurbsInternalContinuity::ParametricTests, 2, 0, nullptr, nullptr);
  for (auto _ : state) {
    // The first and last knots are ends of the curve, with no arc on one side, so they are left
    // out. Of 62 knots 60 remain, the number of items reported below.
    for (int knot = 1; knot < knotCount - 1; ++knot) {
      continuity.SetIsopareToAnalyse(0, knot);
      continuity.Run();
      benchmark::DoNotOptimize(continuity.GetC2Continuity());
    }
  }
  ReportNsPerItem(state, knotCount - 2);
}
BENCHMARK(KnotContinuity);

// All checks for faults, with the Bezier form that they need.
void BezierAnalysis(benchmark::State& state) {
  const HyxMathNurbsMultiForm form = Cubic();
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  HyxCrvNurbsSpecDiagnostic checks;
  checks.SetDegenBorderForm(HyxSpecSeverity1, HyxCrvNurbsSpecDiagnostic::NoLimit);
  for (auto _ : state) {
    // A new analysis for each turn, so that none can profit from the results of the last. It ends
    // with the turn, and so before the container is closed.
    HyxFrFBezierCrvAnalysis analysis(&form, factory);
    analysis.SetSpecDiag(&checks);
    benchmark::DoNotOptimize(analysis.Run());
  }
  ReportNsPerItem(state);
  HyxCloseQelContainer(factory);
}
BENCHMARK(BezierAnalysis);

// The cubic's x and y, on a plane.
void ExactUVBox(benchmark::State& state) {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  std::vector<double> uv;
  // Packs the coordinates as x, y, x, y and so on: 64 points give 128 numbers. The z is dropped.
  for (const HyxMathPoint& point : CubicPoints(CubicPointCount)) uv.insert(uv.end(), {point.x, point.y});
  HyxKnotVector knots = CubicKnots(CubicPointCount);
  const HyxPCurve* const curve =
      creator.CreatePNurbs(knots, 0, uv.data(), nullptr, creator.CreatePlane(), HyxParameterizationNew);
  // The limits are read once, outside the clock, so the loop measures the box alone.
  const HyxCrvLimits limits = curve->GetLimits();
  HyxSurLimits box;
  for (auto _ : state) {
    HyxExactUVBox(curve, &limits, &box, nullptr, nullptr);
    benchmark::DoNotOptimize(box);
  }
  ReportNsPerItem(state);
  HyxCloseQelContainer(factory);
}
BENCHMARK(ExactUVBox);

// Every control point of the second form is moved a little.
void MeasureDistance(benchmark::State& state, auto& initial, auto& deformed, int factor, bool slides = false) {
  HyxNurbsMaxDistance measure(&initial, 1);
  measure.SetSlidingConvergenceMode(slides);
  measure.SetIsoparametricalMaxDistanceComputation(&deformed, factor, 0, 0);
  // One run before the clock starts, so that anything done only the first time stays out of the
  // figure.
  measure.Run();
  for (auto _ : state) {
    measure.Run();
    benchmark::DoNotOptimize(measure.GetMaxDistance());
  }
  ReportNsPerItem(state);
}

// Takes the points by value and changes that copy. No coordinate moves by more than 0.01, so no
// point moves by more than about 0.0173. The first point of the cubic, (0, 0, 5), moves by 0.01 *
// cos(25), about 0.0099, in y alone. The right side is computed in full before the assignment, so
// it reads the old coordinates.
std::vector<HyxMathPoint> Deformed(std::vector<HyxMathPoint> points) {
  for (HyxMathPoint& point : points)
    point = point + 0.01 * HyxMathVector(std::sin(7 * point.y), std::cos(5 * point.z), std::sin(3 * point.x));
  return points;
}

void OfCurve(benchmark::State& state, bool slides) {
  // The second form starts as a copy of the first, so the two share degree and knots and differ
  // only in the points set below.
  HyxFrFNurbsMultiForm initial(Cubic()), deformed(initial);
  const std::vector<HyxMathPoint> points = Deformed(CubicPoints(CubicPointCount));
  // The form counts its control points from 1, the vector from 0.
  for (int i = 0; i < CubicPointCount; ++i) deformed.SetOneControlPoint(i + 1, 1, points[i]);
  MeasureDistance(state, initial, deformed, 5, slides);
}

void MaxDistanceCurve(benchmark::State& state) { OfCurve(state, false); }
BENCHMARK(MaxDistanceCurve);

void SlidingDistanceCurve(benchmark::State& state) { OfCurve(state, true); }
BENCHMARK(SlidingDistanceCurve);

// Bicubic, with 32 x 32 control points.
void MaxDistanceSurface(benchmark::State& state) {
  constexpr int count = 32;
  // The knots are made once and kept in the lambda, so both surfaces get the same ones, in both
  // directions: 0 to 29 for 32 points.
  const auto bipar = [knots = CubicKnots(count)](const std::vector<HyxMathPoint>& points) {
    const HyxMathSetOfPoints set(count * count, points.data());
    return HyxFrFNurbsBipar(&set, &knots, &knots, count, count, HyxGetDefaultTolerance());
  };
  HyxFrFNurbsBipar initial = bipar(BicubicPoints(count)), deformed = bipar(Deformed(BicubicPoints(count)));
  MeasureDistance(state, initial, deformed, 2);
}
BENCHMARK(MaxDistanceSurface);

}
