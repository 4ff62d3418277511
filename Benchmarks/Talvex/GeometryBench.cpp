// Curves and surfaces as a client creates and evaluates them: through their interfaces, with positions from
// CreateParam.
#include "Cubic.h"
#include "EightThreads.h"
#include "HyxCartesianPoint.h"
#include "HyxCompareContext.h"
#include "HyxComputeUVTolerance.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvParam.h"
#include "HyxCylinder.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxGeometryTmp.h"
#include "HyxKept.h"
#include "HyxLine.h"
#include "HyxMacroPoint.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsCurve.h"
#include "HyxNurbsSurface.h"
#include "HyxOGMCoreSet.h"
#include "HyxPointOnCurve.h"
#include "HyxProcCurve.h"
#include "HyxProcOffsetProfileDef.h"
#include "HyxSimCurve.h"
#include "HyxSurEvalCommand.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurParam.h"
#include "ManyCurves.h"
#include "Memory.h"
#include "NsPerItem.h"

namespace {

// Evaluates a cubic curve, or what makeOver(factory, cubic) answers for it.
void OnCurve(benchmark::State& state, bool isSorted, auto evaluate, auto makeOver) {
  // Declared first, so that it is closed last, after everything that refers to the curves in it.
  const Factory factory(HyxCreateQelContainer());
  const HyxMathSetOfPoints points(CubicPointCount, CubicPoints(CubicPointCount).data());
  HyxCurve* const cubic =
      factory->CreateNurbsCurve(CubicKnots(CubicPointCount), false, points, nullptr, HyxParameterizationNew);
  // makeOver must answer a curve, not null, that is valid over the parameters 0 to 61 of the
  // cubic, since the same random parameters are used whatever it makes.
  const HyxCurve& curve = *makeOver(*factory, cubic);
  std::vector<double> parameters = RandomParameters(CubicPointCount - 3);
  if (isSorted) std::ranges::sort(parameters);
  for (auto _ : state)
    for (const double t : parameters) evaluate(curve, curve.CreateParam(t));
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}

// Evaluates the cubic itself, by a makeOver that hands back what it gets.
void OnCurve(benchmark::State& state, bool isSorted, auto evaluate) {
  OnCurve(state, isSorted, evaluate, [](HyxGeoFactory&, const HyxCurve* cubic) { return cubic; });
}

// Shared by the curve benchmarks and ViewPoint, so that their figures differ by the curve or the
// order of the parameters and not by the way of asking.
constexpr auto curvePoint = [](const HyxCurve& curve, const HyxCrvParam& position) {
  benchmark::DoNotOptimize(curve.EvalPoint(position));
};

void CurvePointRandom(benchmark::State& state) { OnCurve(state, false, curvePoint); }
BENCHMARK(CurvePointRandom);

// Does the same work as CurvePointRandom, but consecutive parameters now lie in the same arc or a
// later one. The difference between the two shows what the order of the positions costs.
void CurvePointSorted(benchmark::State& state) { OnCurve(state, true, curvePoint); }
BENCHMARK(CurvePointSorted);

// Compared with CurvePointRandom, this shows what the curve laid over the cubic adds to each
// evaluation.
void EdgeCurvePoint(benchmark::State& state) {
  OnCurve(state, false, curvePoint, [](HyxGeoFactory& factory, HyxCurve* cubic) {
    return HyxGeoFactoryProtected::GetFactoryProtectedInterface(&factory)->CreateSimCurve(cubic);
  });
}
BENCHMARK(EdgeCurvePoint);

void OffsetProfilePoint(benchmark::State& state) {
  OnCurve(state, false, curvePoint, [](HyxGeoFactory& factory, HyxCurve* cubic) {
    // The limits 0 and 61 are those of the cubic, and OnCurve draws its parameters from the same
    // range.
    auto* const definition = new HyxProcOffsetTabProfileDef(cubic, HyxMathK, 0.5, 0, CubicPointCount - 3);
    return HyxGeoFactoryProtected::GetFactoryProtectedInterface(&factory)->CreateProcCurve(definition);
  });
}
BENCHMARK(OffsetProfilePoint);

// With the point and the first derivative.
void CurveSecondDerivativeRandom(benchmark::State& state) {
  OnCurve(state, false, [](const HyxCurve& curve, const HyxCrvParam& position) {
    HyxMathPoint point;
    HyxMathVector first, second;
    curve.Eval(position, HyxCrvEvalCommand::EvalUpToSecondDerivative, &point, &first, &second);
    benchmark::DoNotOptimize(second);
  });
}
BENCHMARK(CurveSecondDerivativeRandom);

// Finds the position of a point that lies on the curve. The argument is the number of control points.
void CurveParamOfPoint(benchmark::State& state) {
  const int count = static_cast<int>(state.range(0));
  const Factory factory(HyxCreateQelContainer());
  const HyxCurve& curve = *factory->CreateNurbsCurve(CubicKnots(count), false, {count, CubicPoints(count).data()},
                                                     nullptr, HyxParameterizationNew);
  std::vector<HyxMathPoint> points;
  // Evaluating the curve at known parameters gives points that are sure to lie on it. This happens
  // before the clock starts.
  for (const double t : RandomParameters(count - 3)) points.push_back(curve.EvalPoint(curve.CreateParam(t)));
  HyxCrvParam position;
  size_t next = 0;
  for (auto _ : state) {
    // Each turn makes one search, so the number of items is 1. The remainder starts the list again
    // when the turns outnumber the points, and the points being in random order, one search says
    // little about where the next one ends.
    benchmark::DoNotOptimize(curve.GetParam(points[next % points.size()], position));
    ++next;
  }
  ReportNsPerItem(state, 1);
}
// The curves have 61 and 9997 arcs, so comparing the two figures shows how the search grows with
// the length of the curve.
BENCHMARK(CurveParamOfPoint)->Arg(CubicPointCount)->Arg(10000);

// Bicubic, with 32 x 32 control points.
void OnSurface(benchmark::State& state, auto evaluate) {
  constexpr int count = 32;
  const HyxMathGridOfPoints points(count, count, BicubicPoints(count).data());
  const Factory factory(HyxCreateQelContainer());
  const HyxSurface& surface = *factory->CreateNurbsSurface(CubicKnots(count), CubicKnots(count), false, points, nullptr,
                                                           HyxParameterizationNew);
  // One list serves both directions, because u and v have the same knots, from 0 to 29.
  const std::vector<double> uv = RandomParameters(count - 3);
  for (auto _ : state)
    for (size_t i = 0; i < uv.size(); i += 2) evaluate(surface, surface.CreateParam(uv[i], uv[i + 1]));
  ReportNsPerItem(state, static_cast<double>(uv.size() / 2));
}

void SurfacePointRandom(benchmark::State& state) {
  OnSurface(state, [](const HyxSurface& surface, const HyxSurParam& position) {
    benchmark::DoNotOptimize(surface.EvalPoint(position));
  });
}
BENCHMARK(SurfacePointRandom);

// With the point.
void SurfaceFirstDerivativeRandom(benchmark::State& state) {
  HyxSurEvalCommand command;
  command.OrderEvalFirstDeriv();
  // The lambda refers to the command and to this object, so both are set up once, and each
  // evaluation writes into the same values.
  HyxSurEvalLocal values;
  OnSurface(state, [&](const HyxSurface& surface, const HyxSurParam& position) {
    surface.EvalLocal(position, command, values);
    benchmark::DoNotOptimize(values);
  });
}
BENCHMARK(SurfaceFirstDerivativeRandom);

void CylinderNormal(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  const HyxSurface& cylinder =
      *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get())->CreateCylinder(HyxMathOIJK, 5, 0, 6, 0, 20);
  const std::vector<double> v = RandomParameters(20);
  for (auto _ : state)
    for (const double t : v) benchmark::DoNotOptimize(cylinder.EvalNormal(cylinder.CreateParam(t, t)));
  ReportNsPerItem(state, static_cast<double>(v.size()));
}
BENCHMARK(CylinderNormal);

void UVTolerance(benchmark::State& state) {
  // Created once, outside the clock, and kept until all positions have been asked for, since the
  // lambda only refers to it.
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  OnSurface(state, [&](const HyxSurface& surface, const HyxSurParam& position) {
    double tolerance;
    bool isAPole, isDistorted;
    HyxComputeUVTolerance::HyxGetUVTolerance(newest.get(), &surface, position, 0.001, tolerance, isAPole, isDistorted);
    benchmark::DoNotOptimize(tolerance);
  });
}
BENCHMARK(UVTolerance);

// A point of a line that is looked at as if it were moved.
void ViewPoint(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  const HyxLine* const line = factory->CreateLine({1, 2, 3}, HyxMathPoint(7, 4, 6));
  // Declared after the factory, and so let go before the factory with the line is closed.
  const HyxKept<HyxGeometry> view(GetInstance(line, {HyxMathPoint(1, 0, 0), 2}));
  // The cast isn't checked at run time. It relies on the view of a line being a HyxLine itself.
  const HyxLine& moved = static_cast<const HyxLine&>(*view);
  // The ends of the line are sqrt(36 + 4 + 9) = 7 apart, which is the range of the parameters.
  const std::vector<double> parameters = RandomParameters(7);
  for (auto _ : state)
    for (const double t : parameters) curvePoint(moved, moved.CreateParam(t));
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}
BENCHMARK(ViewPoint);

// In a new factory. Closing that is not counted.
void CreateCurve(benchmark::State& state) {
  // Declared before the loop, so it lasts through all turns and outlives each factory made in
  // them.
  const KeptMemory keptMemory;
  // Made once before the clock starts, so that only creating the curves from it is measured.
  const ManyCurves curves;
  for (auto _ : state) {
    Factory factory(HyxCreateQelContainer());
    benchmark::DoNotOptimize(curves.CreateIn(*factory));
    state.PauseTiming();
    // Closes the factory here, while the clock stands still. Left to the end of the scope, closing
    // would be counted.
    factory.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, ManyCurves::count);
}
BENCHMARK(CreateCurve);
BENCHMARK(CreateCurve)->Apply(OnEightThreads);

// Into their own factory. Making the curves and closing the factory are not counted.
void CopyCurve(benchmark::State& state) {
  const KeptMemory keptMemory;
  for (auto _ : state) {
    state.PauseTiming();
    Factory factory(HyxCreateQelContainer());
    // An interface of the same factory, which is why the clones end up beside their originals. It
    // must not be used after the reset below.
    HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get());
    const std::vector<HyxCurve*> curves = ManyCurves().CreateIn(*factory);
    state.ResumeTiming();
    for (const HyxCurve* curve : curves) benchmark::DoNotOptimize(creator.Clone(curve));
    state.PauseTiming();
    factory.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, ManyCurves::count);
}
BENCHMARK(CopyCurve);
BENCHMARK(CopyCurve)->Apply(OnEightThreads);

// Makes points on a line and removes them again. The line knows which points stand on it. Each thread has a model of
// its own. The figure is the time of one thread for one point, and includes all waiting for the others.
void PointOnLine(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get());
  HyxLine* const line = factory->CreateLine(HyxMathO, HyxMathPoint(100, 0, 0));
  std::vector<HyxPoint*> points(1000);
  for (auto _ : state) {
    // All points stand at the same position of the line, so the list that the line keeps of them
    // grows to 1000 in each turn.
    for (HyxPoint*& point : points) point = creator.CreatePointOnCurve(line->CreateParam(7), line);
    // Leaves the line without points again, so each turn starts from the same state. Without it
    // the line would gather 1000 more points per turn.
    for (HyxPoint* point : points) factory->Remove(point);
  }
  // Dividing by the threads undoes the sharing of the time among them: with 8 threads, 1000 points
  // are reported as 125.
  ReportNsPerItem(state, static_cast<double>(points.size()) / state.threads());
}
// Real time is needed because the processor time of a thread leaves out the time it spends
// blocked.
BENCHMARK(PointOnLine)->UseRealTime();
BENCHMARK(PointOnLine)->Apply(OnEightThreads)->UseRealTime();

// One of that many points is appended. Making the points isn't counted.
void MacroPointAppend(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    Factory factory(HyxCreateQelContainer());
    HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory.get());
    std::vector<HyxPoint*> points;
    // The points have equal coordinates but are separate objects.
    for (int i = 0; i < state.range(0); ++i) points.push_back(creator.CreateCartesianPoint(1, 2, 3));
    HyxMacroPoint* const macroPoint = creator.CreateMacroPoint();
    state.ResumeTiming();
    // The points all go into one macro point. If appending looked through the earlier ones, the
    // time for each would grow with the argument.
    for (HyxPoint* point : points) macroPoint->Append(point);
    state.PauseTiming();
    factory.reset();
    state.ResumeTiming();
  }
  ReportNsPerItem(state, static_cast<double>(state.range(0)));
}
BENCHMARK(MacroPointAppend)->Arg(10000);

// What a save of a document asks for: the objects that must be kept, with all that they depend on. The heap has grown
// before the clock starts.
void ExpandFederators(benchmark::State& state) {
  const Factory factory(HyxCreateQelContainer());
  const int copies = static_cast<int>(state.range());
  // The curves stay in the factory when the temporary ManyCurves is gone, so the model grows by
  // ManyCurves::count curves in each pass.
  for (int i = 0; i < copies; ++i) ManyCurves().CreateIn(*factory);
  const HyxKept<HyxOGMCoreIContent> content(HyxQuery<HyxOGMCoreIContent>(factory.get()));
  const auto expand = [&] {
    HyxOGMCoreObjective objective(HyxOGMCoreObjective::AddDependencies, 999);
    HyxOGMCoreSet* federators = nullptr;
    content->GetFederators(federators, &objective, nullptr);
    // The caller has to release the set that GetFederators hands out, or each turn would leave one
    // behind.
    federators->Release();
  };
  expand();
  for (auto _ : state) expand();
  ReportNsPerItem(state, ManyCurves::count * copies);
}
BENCHMARK(ExpandFederators)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

// With its twin in another factory, in a context that knows neither.
void CompareCurve(benchmark::State& state) {
  const Factory factories[] = {Factory(HyxCreateQelContainer()), Factory(HyxCreateQelContainer())};
  std::vector<HyxCurve*> curves[2];
  for (int i = 0; i < state.range(); ++i)
    for (const int side : {0, 1})
      std::ranges::copy(ManyCurves().CreateIn(*factories[side]), std::back_inserter(curves[side]));
  for (auto _ : state) {
    // Made anew in each turn, within the clock. A context used again would have met the curves in
    // the turn before.
    HyxCompareContext context(nullptr, 0.001);
    for (size_t i = 0; i < curves[0].size(); ++i) {
      HyxCompareResult result;
      // CompareGeometry belongs to the object behind the interface. The static cast requires that
      // object to be a HyxGeometryQel.
      const auto* const object = static_cast<const HyxGeometryQel*>(curves[0][i]->IsQelKb());
      // Twins must compare as equal. A comparison that stops at a difference could be quicker, so
      // the figure of such a run is reported as an error instead.
      if (!object->CompareGeometry(curves[1][i], context, result)) state.SkipWithError("Twins differ.");
    }
  }
  ReportNsPerItem(state, static_cast<double>(curves[0].size()));
}
BENCHMARK(CompareCurve)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

}
