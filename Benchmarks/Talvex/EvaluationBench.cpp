// The kinds of geometry that models are made of, each asked in four ways: for a point, for all up to the first or the
// second derivatives, and for many points at once. The first three are measured at random positions, which are made on
// the way, as a client does.
#include "Cubic.h"
#include "HyxCrvEvalResult.h"
#include "HyxSurEvalResult.h"
#include "HyxTalvex.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

using Creator = HyxGeoFactoryProtected;

// Both directions have length 1, since 0.36 + 0.64 = 1, and are perpendicular to each other.
const HyxMathPlane tilted({1, 2, 3}, HyxMathVector(0.6, 0.8, 0), HyxMathVector(0, 0, 1));
// The third direction is the cross product of the first two: (0.6, 0.8, 0) x (0, 0, 1) = (0.8,
// -0.6, 0). Whoever changes one of them must change the others too, or the axis is no longer
// orthonormal and right-handed.
const HyxMathAxis tiltedAxis({1, 2, 3}, HyxMathVector(0.6, 0.8, 0), HyxMathVector(0, 0, 1),
                             HyxMathVector(0.8, -0.6, 0));
// One weight for each of the 7 control points of RationalCurve. RationalOn has 4 control points
// and passes the same array, so it needs no more than the first 4.
constexpr double weights[] = {1, 0.7, 1.3, 0.9, 1.1, 0.8, 1.2};
constexpr auto parameterization = HyxParameterizationNew;

// Puts 12 control points at steps of 30 degrees on a circle of radius 5, with heights that go 0,
// 1, 2, 0 and so on. The first point isn't repeated at the end, because the periodic knots close
// the curve.
HyxNurbsCurve* PeriodicCurve(Creator& creator, int degree, int multiplicity) {
  constexpr int count = 12;
  // The multiplicity must divide 12: arcs times multiplicity has to give the number of points
  // again. The cubic has 12 arcs with simple knots, the quintic 3 arcs with knots of multiplicity
  // 4.
  const int arcCount = count / multiplicity;
  HyxKnotVector knots(degree, /*isPeriodic=*/1, arcCount, 0, 1);
  // Ranks count from 1. Degree less multiplicity is the continuity at a knot: 3 - 1 = 2 for the
  // cubic, 5 - 4 = 1 for the quintic.
  for (int rank = 1; rank <= arcCount; ++rank) knots.SetKnotMultiplicity(rank, multiplicity);
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < count; ++i) {
    const double angle = i * Hyx2PI / count;
    points.emplace_back(5 * std::cos(angle), 5 * std::sin(angle), i % 3);
  }
  return creator.CreateNurbsCurve(knots, false, {count, points.data()}, nullptr, parameterization);
}

// The eight numbers are four control points of two parameters each, as a single arc of degree 3
// needs. They lie from 0 to 6, and so within the cylinder's limits of 0 to 6 and 0 to 20 as well
// as on the plane.
HyxPNurbs* RationalOn(HyxSurface* surface, Creator& creator) {
  HyxKnotVector knots(3);
  const double uv[] = {0, 0, 1, 3, 4, 2, 6, 5};
  return creator.CreatePNurbs(knots, true, uv, weights, surface, parameterization);
}

// The plane itself makes both end positions, and the line is then created on that same plane.
HyxPLine* LineOnPlane(Creator& creator) {
  HyxPlane* const plane = creator.CreatePlane(tilted);
  return creator.CreatePLine(plane->CreateParam(1, 2), plane->CreateParam(7, 4), plane);
}

// Bicubic, of `count` x `count` control points.
HyxNurbsSurface* Bicubic(Creator& creator, int count) {
  // A cubic with n control points has n - 3 arcs, so 8 gives 5 x 5 patches, and 4 gives the single
  // patch that is registered as BezierPatch. The temporary vector of points lives until the call
  // has returned.
  return creator.CreateNurbsSurface(CubicKnots(count), CubicKnots(count), false,
                                    HyxMathGridOfPoints(count, count, BicubicPoints(count).data()), nullptr,
                                    parameterization);
}

// Holds functions instead of curves, because each run makes its geometry in a factory of its own.
// The lambdas capture nothing, which is what lets them convert to plain function pointers.
const struct {
  const char* name;
  HyxCurve* (*make)(Creator&);
} curves[] = {
    {"Line", [](Creator& c) -> HyxCurve* { return c.CreateLineBasic(HyxMathPoint(1, 2, 3), HyxMathPoint(7, 4, 6)); }},
    {"PLine", [](Creator& c) -> HyxCurve* { return LineOnPlane(c); }},
    {"Circle", [](Creator& c) -> HyxCurve* { return c.CreateCircle(5, tilted); }},
    {"BezierCurve", [](Creator& c) -> HyxCurve* { return c.CreateBezierCurve(6, CubicPoints(6).data()); }},
    {"RationalCurve",
     [](Creator& c) -> HyxCurve* {
       return c.CreateNurbsCurve(HyxKnotVector(6), true, {7, CubicPoints(7).data()}, weights, parameterization);
     }},
    {"RationalOnPlane", [](Creator& c) -> HyxCurve* { return RationalOn(c.CreatePlane(tilted), c); }},
    {"RationalOnCylinder",
     [](Creator& c) -> HyxCurve* { return RationalOn(c.CreateCylinder(tiltedAxis, 5, 0, 6, 0, 20), c); }},
    {"PeriodicCurve", [](Creator& c) -> HyxCurve* { return PeriodicCurve(c, 3, 1); }},
    {"PeriodicQuintic", [](Creator& c) -> HyxCurve* { return PeriodicCurve(c, 5, 4); }},
    {"Cubic",
     [](Creator& c) -> HyxCurve* {
       return c.CreateNurbsCurve(CubicKnots(8), false, {8, CubicPoints(8).data()}, nullptr, parameterization);
     }},
};

const struct {
  const char* name;
  HyxSurface* (*make)(Creator&);
} surfaces[] = {
    {"Plane",
     [](Creator& c) -> HyxSurface* {
       HyxPlane* const plane = c.CreatePlane(tilted);
       // AtPositions takes its positions from the limits of the surface, so these decide that the
       // plane is evaluated between 0 and 7 in one direction and 0 and 5 in the other.
       plane->SetLimits({{0, 0}, {7, 5}, plane->GetParamReference(), HyxVerificationOn});
       return plane;
     }},
    {"Cylinder", [](Creator& c) -> HyxSurface* { return c.CreateCylinder(tiltedAxis, 5, 0, 6, 0, 20); }},
    {"Cone", [](Creator& c) -> HyxSurface* { return c.CreateCone(tiltedAxis, 0.5, 5, 0, 6, 0, 20); }},
    {"Sphere", [](Creator& c) -> HyxSurface* { return c.CreateSphere(tiltedAxis, 5, 0, 6, -1, 1); }},
    {"Torus", [](Creator& c) -> HyxSurface* { return c.CreateTorus(tiltedAxis, 5, 0, 6, 2, 0, 6); }},
    {"Extrusion",
     [](Creator& c) -> HyxSurface* {
       return c.CreateTabulatedCylinder(c.CreateBezierCurve(4, CubicPoints(4).data()), HyxMathK, 0, 20);
     }},
    {"Revolution",
     [](Creator& c) -> HyxSurface* {
       // The profile runs from x = 5 to x = 7 and so keeps clear of the z axis. The end at 6 is a
       // little less than a full turn of about 6.28.
       return c.CreateRevolutionSurface(c.CreateLineBasic(HyxMathPoint(5, 0, 0), HyxMathPoint(7, 0, 5)), HyxMathOIJK, 0,
                                        6);
     }},
    {"Bicubic", [](Creator& c) -> HyxSurface* { return Bicubic(c, 8); }},
    {"BezierPatch", [](Creator& c) -> HyxSurface* { return Bicubic(c, 4); }},
    {"OffsetOfBicubic", [](Creator& c) -> HyxSurface* { return c.CreateOffsetSurface(0.1, Bicubic(c, 8)); }},
};

// The number of evaluations in a turn, by which the time is divided. The overload for surfaces
// reads that many entries of u and v without resizing them, so RandomParameters must answer at
// least as many.
constexpr int positionCount = 4096;

// Calls evaluate(position) at random positions within the limits.
void AtPositions(benchmark::State& state, const HyxCurve& curve, const HyxCrvLimits& limits, auto evaluate) {
  // The random numbers start at 0 and are shifted by the low limit: for limits 2 and 5 the range
  // is 3, and 1.2 becomes the parameter 3.2.
  const double low = limits.GetLowParam();
  std::vector<double> parameters = RandomParameters(limits.GetHighParam() - low);
  parameters.resize(positionCount);
  for (auto _ : state)
    for (const double t : parameters) evaluate(curve.CreateParam(low + t));
  ReportNsPerItem(state, positionCount);
}

void AtPositions(benchmark::State& state, const HyxSurface& surface, const HyxSurLimits& limits, auto evaluate) {
  double lowU, lowV, highU, highV;
  limits.GetExtremities(lowU, lowV, highU, highV);
  std::vector<double> u = RandomParameters(highU - lowU), v = RandomParameters(highV - lowV);
  // Pairs each u with a v from the other end of the list. If both calls answered the same
  // sequence, only scaled, all positions would otherwise lie on the diagonal of the surface.
  std::ranges::reverse(v);
  for (auto _ : state)
    for (int i = 0; i < positionCount; ++i) evaluate(surface.CreateParam(lowU + u[i], lowV + v[i]));
  ReportNsPerItem(state, positionCount);
}

// The static type of the geometry, curve or surface, selects the overload of AtPositions.
void Point(benchmark::State& state, const auto& geometry, const auto& limits) {
  AtPositions(state, geometry, limits,
              [&](const auto& position) { benchmark::DoNotOptimize(geometry.EvalPoint(position)); });
}

// With the point, and for the second derivatives with the first ones.
template <int order> void Derivatives(benchmark::State& state, const HyxCurve& curve, const HyxCrvLimits& limits) {
  constexpr auto command =
      order == 1 ? HyxCrvEvalCommand::EvalUpToFirstDerivative : HyxCrvEvalCommand::EvalUpToSecondDerivative;
  AtPositions(state, curve, limits, [&](const HyxCrvParam& position) {
    HyxMathPoint point;
    HyxMathVector first, second;
    // For order 1 the null pointer goes with a command that doesn't ask for second derivatives,
    // and `second` keeps its initial state.
    curve.Eval(position, command, &point, &first, order == 2 ? &second : nullptr);
    benchmark::DoNotOptimize(first);
    benchmark::DoNotOptimize(second);
  });
}

template <int order> void Derivatives(benchmark::State& state, const HyxSurface& surface, const HyxSurLimits& limits) {
  HyxSurEvalCommand command;
  command.OrderEvalFirstDeriv();
  if (order == 2) command.OrderEvalSecondDeriv();
  // One object takes the values of all positions, so that constructing it isn't part of the time.
  HyxSurEvalLocal values;
  AtPositions(state, surface, limits, [&](const HyxSurParam& position) {
    surface.EvalLocal(position, command, values);
    benchmark::DoNotOptimize(values);
  });
}

void Many(benchmark::State& state, const HyxCurve& curve, const HyxCrvLimits& limits) {
  constexpr int count = 1000;
  HyxCrvEvalResult result;
  for (auto _ : state) curve.Eval(limits, count, HyxCrvEvalCommand(), result);
  ReportNsPerItem(state, count);
}

void Many(benchmark::State& state, const HyxSurface& surface, const HyxSurLimits& limits) {
  // Makes 1024 points in all, close to the 1000 of a curve, so the two figures rest on calls of
  // similar size.
  constexpr int count = 32;   // in each direction
  HyxSurEvalResult result;
  for (auto _ : state) surface.EvalMultiple(limits, count, count, HyxSurEvalCommand(), result);
  ReportNsPerItem(state, count * count);
}

// Registers four benchmarks for each entry of the table, with names such as Eval/Circle/First.
// Limits is a parameter because curves and surfaces describe their limits by different types.
template <class Limits> void Register(const auto& kinds) {
  for (const auto& kind : kinds) {
    const auto add = [&](const char* way, auto run) {
      // Captures by value: the benchmark runs long after this function has returned, when a
      // reference to a local would dangle.
      const auto measure = [make = kind.make, run](benchmark::State& state) {
        const Factory factory(HyxCreateQelContainer());
        const auto& geometry = *make(*Creator::GetFactoryProtectedInterface(factory.get()));
        Limits limits;
        geometry.GetLimits(limits);
        run(state, geometry, limits);
      };
      benchmark::RegisterBenchmark((std::string("Eval/") + kind.name + "/" + way).c_str(), measure);
    };
    // Point, Derivatives and Many are templates or overloaded, so they can't be passed as values.
    // The generic lambdas put off the choice until the type of the geometry is known.
    add("Point", [](auto&... arguments) { Point(arguments...); });
    add("First", [](auto&... arguments) { Derivatives<1>(arguments...); });
    add("Second", [](auto&... arguments) { Derivatives<2>(arguments...); });
    add("Many", [](auto&... arguments) { Many(arguments...); });
  }
}

// Initialising this constant does the registration, before main runs. Nothing reads its value. It
// has to stand below both tables.
[[maybe_unused]] const bool isRegistered = [] {
  Register<HyxCrvLimits>(curves);
  Register<HyxSurLimits>(surfaces);
  return true;
}();

}
