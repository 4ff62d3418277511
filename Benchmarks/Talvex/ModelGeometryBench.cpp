// What models are made of: lines, circles, elementary surfaces and small free forms, as a client evaluates them.
#include "HyxBezierCurve.h"
#include "HyxCircle.h"
#include "HyxCrvLimits.h"
#include "HyxCylinder.h"
#include "HyxEllipse.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxHyperbola.h"
#include "HyxMathAxis.h"
#include "HyxMathBox.h"
#include "HyxNurbsSurface.h"
#include "HyxOffsetSurface.h"
#include "HyxPCircle.h"
#include "HyxPHyperbola.h"
#include "HyxPLine.h"
#include "HyxPNurbs.h"
#include "HyxPlane.h"
#include "HyxRevolutionSurface.h"
#include "HyxSphere.h"
#include "HyxSurLimits.h"
#include "HyxSurParam.h"
#include "HyxTabulatedCylinder.h"
#include "HyxTorus.h"
#include "ManyCurves.h"
#include "NsPerItem.h"

namespace {

using Creator = HyxGeoFactoryProtected;

// The three directions are perpendicular, of length 1 and right-handed. None of them is an axis of
// space, so evaluation cannot gain from coordinates that happen to be zero throughout. This must
// stand before tiltedPlane, which is built from it when the program starts.
const HyxMathAxis tilted({1, 2, 3}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6});
const HyxMathPlane tiltedPlane(tilted.Origin, tilted.First, tilted.Second);
// These have one arc, so they need degree + 1 points in a direction: 3 for the quadratic and 4 for
// the cubic.
const HyxKnotVector unitQuadratic(2), unitCubic(3);

HyxMathGridOfPoints Hills(int rows, int columns) {
  HyxMathGridOfPoints points(rows, columns);
  // The heights stay between -1 and 1, while the points lie one unit apart in both directions.
  for (int i = 0; i < rows; ++i)
    for (int j = 0; j < columns; ++j) points.SetPoint(i, j, HyxMathPoint(i, j, std::sin(0.4 * i) * std::cos(0.3 * j)));
  return points;
}

HyxSurface* Patch(Creator& creator) {
  return creator.CreateNurbsSurface(unitCubic, unitCubic, 0, Hills(4, 4), nullptr, HyxParameterizationNew);
}

HyxSurface* Pipe(Creator& creator) { return creator.CreateCylinder(tilted, 5, 0, Hyx2PI, 0, 20); }

// The line starts at (3, 1), so the end decides its direction: (11, 1) keeps v, (3, 9) keeps u,
// and (11, 9) changes both.
HyxCurve* PLine(Creator& creator, HyxSurface* surface, double u, double v) {
  return creator.CreatePLine(surface->CreateParam(3, 1), surface->CreateParam(u, v), surface);
}

HyxCurve* Arc(Creator& creator) { return creator.CreateCircle(5, tiltedPlane, 0, 2); }

// The name is the first half of the benchmark's name. A plain function pointer is enough because
// the lambdas below capture nothing. The curve is made in the given factory and lasts no longer
// than that.
struct CurveCase {
  const char* name;
  HyxCurve* (*make)(Creator&);
};

const CurveCase line{
    "Line", [](Creator& c) -> HyxCurve* { return c.CreateLineBasic(HyxMathPoint(1, 2, 3), HyxMathPoint(7, 4, 6)); }};
const CurveCase circle{"Circle", Arc};
const CurveCase ellipse{"Ellipse", [](Creator& c) -> HyxCurve* { return c.CreateEllipse(5, 3, tiltedPlane, 0, 4); }};
const CurveCase hyperbola{"Hyperbola", [](Creator& c) -> HyxCurve* {
                            HyxCurve* const curve = c.CreateHyperbola(5, 3, tiltedPlane);
                            // OnCurve draws its parameters between the limits of the curve, so
                            // this range decides which part of the hyperbola is measured.
                            curve->SetLimits({-20, 20, curve->GetParamReference()});
                            return curve;
                          }};
const CurveCase pLine{"PLine", [](Creator& c) { return PLine(c, Pipe(c), 11, 1); }};   // around the pipe
const CurveCase pLineAlong{"PLineAlong", [](Creator& c) { return PLine(c, Pipe(c), 3, 9); }};
const CurveCase pLineAslant{"PLineAslant", [](Creator& c) { return PLine(c, Pipe(c), 11, 9); }};
const CurveCase pLineOnPlane{"PLineOnPlane", [](Creator& c) { return PLine(c, c.CreatePlane(tiltedPlane), 11, 9); }};
// Along a pole, where the curve is one point.
const CurveCase pLineOnPole{"PLineOnPole", [](Creator& c) -> HyxCurve* {
                              // Here v stays at pi while u runs from 0 to 9. On a sphere of radius
                              // 2, pi is the length of the quarter circle from the equator to the
                              // pole.
                              HyxSurface* const offset = c.CreateOffsetSurface(0.5, c.CreateSphere({}, 2));
                              return c.CreatePLine(offset->CreateParam(0, HyxPI), offset->CreateParam(9, HyxPI),
                                                   offset);
                            }};
const CurveCase pCircle{"PCircle", [](Creator& c) -> HyxCurve* {
                          HyxSurface* const plane = c.CreatePlane(tiltedPlane);
                          return c.CreatePCircle(5, plane->CreateParam(3, 4), 0, 2, plane);
                        }};
const CurveCase bezier{"Bezier", [](Creator& c) -> HyxCurve* { return c.CreateBezierCurve(4, CubicPoints(4).data()); }};
const CurveCase rationalCurve{
    "RationalCurve", [](Creator& c) -> HyxCurve* {
      // With these weights the curve is an exact quarter of a circle of radius 5. In the middle, x
      // and y are both (1.25 + 1.768) / 0.854 = 3.536, and the root of 2 * 3.536^2 is 5.
      const double weights[] = {1, HyxSQRT2 / 2, 1};
      const HyxMathPoint quarter[] = {{5, 0, 0}, {5, 5, 0}, {0, 5, 0}};
      return c.CreateNurbsCurve(unitQuadratic, 1, {3, quarter}, weights, HyxParameterizationNew);
    }};

// A wave of one arc.
std::vector<HyxMathPoint> Wave(int count) {
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < count; ++i) points.emplace_back(3 * i, 5 * std::sin(i), 2 * std::cos(2 * i));
  return points;
}
// The first argument is the number of points, one more than the degree. The points are a
// temporary, which lives until the call has returned.
const CurveCase bezierOfDegree6{"BezierOfDegree6",
                                [](Creator& c) -> HyxCurve* { return c.CreateBezierCurve(7, Wave(7).data()); }};
const CurveCase rationalOfDegree8{
    "RationalOfDegree8", [](Creator& c) -> HyxCurve* {
      const double weights[] = {1, 0.8, 1.2, 0.9, 1.1, 0.7, 1.3, 0.9, 1};
      return c.CreateNurbsCurve(HyxKnotVector(8), 1, {9, Wave(9).data()}, weights, HyxParameterizationNew);
    }};
// Its arcs share a tangent.
const CurveCase longCurveOfDegree8{
    "LongCurveOfDegree8", [](Creator& c) -> HyxCurve* {
      std::vector<double> knots;
      std::vector<int> multiplicities;
      // The knots are 0, 11, 22, 30, 41 and so on, with uneven steps of 11, 11 and 8. The
      // remainder by 16 picks the first and the last knot, which get the full multiplicity of 9.
      // An inner knot has 7, one less than the degree, which leaves just the first derivative
      // continuous.
      for (int i = 0; i <= 16; ++i) {
        knots.push_back(10 * i + i % 3);
        multiplicities.push_back(i % 16 == 0 ? 9 : 7);
      }
      const HyxKnotVector vector(8, 0, 17, knots.data(), multiplicities.data());
      // The multiplicities add up to 2 * 9 + 15 * 7 = 123, which leaves 123 - 9 = 114 points.
      // Asking the vector keeps the wave in step when the knots are changed.
      const int count = vector.GetNumberOfControlPoints();
      return c.CreateNurbsCurve(vector, 0, {count, Wave(count).data()}, nullptr, HyxParameterizationNew);
    }};
const CurveCase pLineOnSphere{"PLineOnSphere", [](Creator& c) -> HyxCurve* {
                                HyxSurface* const sphere = c.CreateSphere(tilted, 5);
                                return c.CreatePLine(sphere->CreateParam(3, -4), sphere->CreateParam(3, 5), sphere);
                              }};
const CurveCase pHyperbola{"PHyperbola", [](Creator& c) -> HyxCurve* {
                             return c.CreatePHyperbola({{1, 2}, {0.8, 0.6}}, 5, 3, -4, 4, c.CreatePlane(tiltedPlane));
                           }};
// Along the border of a patch, and a little outside it.
const CurveCase overshootingPCurve{"OvershootingPCurve", [](Creator& c) -> HyxCurve* {
                                     // The array holds pairs of u and v, so this is the v of all
                                     // four points: the curve runs from u = 0.1 to 0.9 just below
                                     // the border at v = 0.
                                     const double outside = -1e-10;
                                     const double uv[] = {0.1, outside, 0.3, outside, 0.6, outside, 0.9, outside};
                                     HyxKnotVector knots(3);
                                     return c.CreatePNurbs(knots, 0, uv, nullptr, Patch(c), HyxParameterizationNew);
                                   }};
// Across many patches of a wavy surface.
HyxSurface* ManyPatches(Creator& creator) {
  // A cubic with 64 points has 61 arcs, so the surface has 61 * 61 = 3721 patches.
  constexpr int count = 64;
  return creator.CreateNurbsSurface(CubicKnots(count), CubicKnots(count), 0, Hills(count, count), nullptr,
                                    HyxParameterizationNew);
}
const CurveCase crossingPLine{"CrossingPLine", [](Creator& c) -> HyxCurve* {
                                HyxSurface* const patches = ManyPatches(c);
                                return c.CreatePLine(patches->CreateParam(1, 2), patches->CreateParam(60, 50), patches);
                              }};
// The number of arcs is pointCount - 3: 4 points give one arc and 19 give 16. Both curves follow
// the same wave over an equal surface, so their boxes can be compared by the number of arcs.
HyxCurve* CrossingPNurbs(Creator& creator, int pointCount) {
  std::vector<double> uv;
  for (int i = 0; i < pointCount; ++i) {
    const double ratio = double(i) / (pointCount - 1);
    // The points run from (1, 30) to about (60, 6), and v stays between 5 and 55. The cast above
    // keeps the ratio from being a division of integers, which would be 0 up to the last point.
    uv.insert(uv.end(), {1 + 59 * ratio, 30 + 25 * std::sin(5 * ratio)});
  }
  HyxKnotVector knots = CubicKnots(pointCount);
  return creator.CreatePNurbs(knots, 0, uv.data(), nullptr, ManyPatches(creator), HyxParameterizationNew);
}
const CurveCase crossingPNurbs{"CrossingPNurbs", [](Creator& c) { return CrossingPNurbs(c, 4); }};
const CurveCase crossingPNurbsOf16Arcs{"CrossingPNurbsOf16Arcs", [](Creator& c) { return CrossingPNurbs(c, 19); }};

struct SurfaceCase {
  const char* name;
  HyxSurface* (*make)(Creator&);
};

const SurfaceCase plane{"Plane", [](Creator& c) -> HyxSurface* {
                          HyxPlane* const plane = c.CreatePlane(tiltedPlane);
                          // OnSurface takes its positions from the limits, so the plane gets a
                          // finite piece of 5 by 4.
                          plane->SetLimits({plane->CreateParam(0, 0), plane->CreateParam(5, 4), HyxVerificationOn});
                          return plane;
                        }};
const SurfaceCase cylinder{"Cylinder", Pipe};
const SurfaceCase torus{
    "Torus", [](Creator& c) -> HyxSurface* { return c.CreateTorus(tilted, 5, 0, Hyx2PI, 2, -HyxPI, HyxPI); }};
const SurfaceCase patch{"Patch", Patch};
const SurfaceCase rationalPatch{"RationalPatch", [](Creator& c) -> HyxSurface* {
                                  // Twelve weights for 3 by 4 points. The four in the middle
                                  // differ from the rest, since with equal weights the surface
                                  // would be no different from a polynomial one.
                                  const double weights[] = {1, 1, 1, 1, 0.8, 0.8, 0.8, 0.8, 1, 1, 1, 1};
                                  return c.CreateNurbsSurface(unitQuadratic, unitCubic, 1, Hills(3, 4), weights,
                                                              HyxParameterizationNew);
                                }};
const SurfaceCase extrusion{
    "Extrusion", [](Creator& c) -> HyxSurface* { return c.CreateTabulatedCylinder(line.make(c), HyxMathK, 0, 20); }};
const SurfaceCase revolution{"Revolution", [](Creator& c) -> HyxSurface* {
                               HyxCurve* const profile = c.CreateCircle(2, {{5, 0, 0}, HyxMathI, HyxMathK}, 0, 2);
                               return c.CreateRevolutionSurface(profile, HyxMathOIJK, 0, Hyx2PI);
                             }};
const SurfaceCase offset{"Offset", [](Creator& c) -> HyxSurface* { return c.CreateOffsetSurface(0.1, Patch(c)); }};

// The reference does not keep the factory open, so the Factory must outlive its use.
Creator& CreatorOf(const Factory& factory) { return *Creator::GetFactoryProtectedInterface(factory.get()); }

// Calls evaluate(curve, position) at random parameters between the limits.
void OnCurve(benchmark::State& state, const CurveCase& kind, auto evaluate, bool isSorted = false) {
  // Declared first, so that the container closes after the last use of the curve. The library may
  // call a benchmark several times to settle the number of turns, and each call makes its own
  // factory and curve, outside the timed loop.
  const Factory factory(HyxCreateQelContainer());
  const HyxCurve& curve = *kind.make(CreatorOf(factory));
  double low, high;
  curve.GetLimits().GetExtremities(low, high);
  std::vector<double> parameters = RandomParameters(high - low);
  // The draw starts at 0, so it is shifted to the lower limit: for the hyperbola, 0 to 40 becomes
  // -20 to 20.
  for (double& t : parameters) t += low;
  if (isSorted) std::ranges::sort(parameters);
  for (auto _ : state)
    for (const double t : parameters) evaluate(curve, curve.CreateParam(t));
  ReportNsPerItem(state, static_cast<double>(parameters.size()));
}

// Calls evaluate(surface, position) at random parameters between the limits.
void OnSurface(benchmark::State& state, const SurfaceCase& kind, auto evaluate) {
  const Factory factory(HyxCreateQelContainer());
  const HyxSurface& surface = *kind.make(CreatorOf(factory));
  double lowU, lowV, highU, highV;
  surface.GetLimits().GetExtremities(lowU, lowV, highU, highV);
  // Holds u at the even places and v at the odd ones, so its size must be even, or the last pair
  // would reach past the end.
  std::vector<double> uv = RandomParameters(1);
  for (size_t i = 0; i < uv.size(); i += 2) {
    // On the plane with its limits of 5 by 4, the pair 0.5 and 0.25 becomes u = 2.5 and v = 1.
    uv[i] = std::lerp(lowU, highU, uv[i]);
    uv[i + 1] = std::lerp(lowV, highV, uv[i + 1]);
  }
  for (auto _ : state)
    for (size_t i = 0; i < uv.size(); i += 2) evaluate(surface, surface.CreateParam(uv[i], uv[i + 1]));
  // Two numbers make one position, hence half the size.
  ReportNsPerItem(state, static_cast<double>(uv.size() / 2));
}

void CurvePoint(benchmark::State& state, const CurveCase& kind) {
  OnCurve(state, kind, [](const HyxCurve& curve, const HyxCrvParam& position) {
    benchmark::DoNotOptimize(curve.EvalPoint(position));
  });
}

// The points in order, as for a drawing.
void SortedCurvePoint(benchmark::State& state, const CurveCase& kind) {
  constexpr bool isSorted = true;
  OnCurve(
      state, kind,
      [](const HyxCurve& curve, const HyxCrvParam& position) { benchmark::DoNotOptimize(curve.EvalPoint(position)); },
      isSorted);
}

void SurfacePoint(benchmark::State& state, const SurfaceCase& kind) {
  OnSurface(state, kind, [](const HyxSurface& surface, const HyxSurParam& position) {
    benchmark::DoNotOptimize(surface.EvalPoint(position));
  });
}

// The second derivatives alone.
void SecondDerivatives(benchmark::State& state, const SurfaceCase& kind) {
  OnSurface(state, kind, [](const HyxSurface& surface, const HyxSurParam& position) {
    // The three results are kept separately below, so that the compiler cannot drop the work for
    // one of them.
    HyxMathVector duu, duv, dvv;
    surface.EvalSecondDeriv(position, duu, duv, dvv);
    benchmark::DoNotOptimize(duu);
    benchmark::DoNotOptimize(duv);
    benchmark::DoNotOptimize(dvv);
  });
}

// Finds the positions of points that lie on the curve.
void ParamOfPoint(benchmark::State& state, const CurveCase& kind) {
  const Factory factory(HyxCreateQelContainer());
  const HyxCurve& curve = *kind.make(CreatorOf(factory));
  const HyxCrvLimits limits = curve.GetLimits();
  std::vector<HyxMathPoint> points;
  // The points come from the curve itself and are evaluated before the clock starts, so just the
  // search is timed.
  for (const double ratio : RandomParameters(1)) points.push_back(curve.EvalPoint(HyxCrvParam(ratio, limits)));
  HyxCrvParam position;
  size_t next = 0;
  for (auto _ : state) {
    // A turn searches one point, unlike OnCurve, where a turn goes through all parameters. The
    // remainder starts again at the first point after the last.
    benchmark::DoNotOptimize(curve.GetParam(points[next % points.size()], position));
    ++next;
  }
  ReportNsPerItem(state);
}

// Asks the same geometry in every turn, so anything it keeps after the first answer makes the
// later ones cheaper. LargeSurfaceBox measures the first answer instead.
void Box(benchmark::State& state, const HyxGeometry& geometry) {
  HyxMathBox box;
  for (auto _ : state) {
    geometry.GetBoundingBox(box);
    benchmark::DoNotOptimize(box);
  }
  ReportNsPerItem(state);
}

void CurveBox(benchmark::State& state, const CurveCase& kind) {
  const Factory factory(HyxCreateQelContainer());
  Box(state, *kind.make(CreatorOf(factory)));
}

void SurfaceBox(benchmark::State& state, const SurfaceCase& kind) {
  const Factory factory(HyxCreateQelContainer());
  Box(state, *kind.make(CreatorOf(factory)));
}

// Asks each surface only once.
void LargeSurfaceBox(benchmark::State& state) {
  constexpr int count = 300;
  const HyxMathGridOfPoints points = Hills(count, count);
  const Factory factory(HyxCreateQelContainer());
  HyxMathBox box;
  for (auto _ : state) {
    // Creation and removal stay off the clock. A new surface in each turn means that no box can be
    // left over from the turn before.
    state.PauseTiming();
    HyxSurface* const surface =
        factory->CreateNurbsSurface(CubicKnots(count), CubicKnots(count), 0, points, nullptr, HyxParameterizationNew);
    state.ResumeTiming();
    surface->GetBoundingBox(box);
    benchmark::DoNotOptimize(box);
    state.PauseTiming();
    // Without this the container would gain a surface of 90000 points with every turn.
    factory->Remove(surface);
    state.ResumeTiming();
  }
  ReportNsPerItem(state);
}
BENCHMARK(LargeSurfaceBox)->Unit(benchmark::kMillisecond);

// Finds the position of a point half a resolution above the pole of an offset. The argument is the noise of the pole,
// in units of 1e-9.
void OffsetPoleParamOfPoint(benchmark::State& state) {
  // The argument 0 gives an exact pole, and 100 lifts one of its points by 1e-7.
  const double noise = 1e-9 * static_cast<double>(state.range(0));
  // The first three points form the pole: a whole row in one place, but for the noise of the
  // middle one. The next three form the second row, and the last three lie straight below those.
  const HyxMathPoint rows[] = {{0, 0, 0}, {0, 0, noise}, {0, 0, 0},  {1, 0, 0}, {1, 1, 0},
                               {0, 1, 0}, {1, 0, -1},    {1, 1, -1}, {0, 1, -1}};
  HyxMathGridOfPoints points(3, 3);
  // Point 5, for example, goes to row 1, column 2.
  for (int i = 0; i < 9; ++i) points.SetPoint(i / 3, i % 3, rows[i]);
  const Factory factory(HyxCreateQelContainer());
  Creator& creator = CreatorOf(factory);
  const HyxSurface& offset = *creator.CreateOffsetSurface(
      0.01, creator.CreateNurbsSurface(unitQuadratic, unitQuadratic, 0, points, nullptr, HyxParameterizationNew));
  // The start limit lies on the first row, and so at the pole.
  const HyxSurParam pole = offset.GetStartLimit();
  const HyxMathPoint above = offset.EvalPoint(pole) + 0.0005 * offset.EvalNormal(pole);
  HyxSurParam position;
  for (auto _ : state) benchmark::DoNotOptimize(offset.GetParam(above, position));
  ReportNsPerItem(state);
}
BENCHMARK(OffsetPoleParamOfPoint)->Arg(0)->Arg(100)->Unit(benchmark::kMillisecond);

// The box of 100 offsets over each other, on a patch that bends to both sides.
void NestedOffsetBox(benchmark::State& state) {
  HyxMathGridOfPoints points(4, 4);
  for (int i = 0; i < 4; ++i)
    for (int j = 0; j < 4; ++j) points.SetPoint(i, j, HyxMathPoint(20 * i, 20 * j, (i + j) % 2 ? 3 : -3));
  const Factory factory(HyxCreateQelContainer());
  Creator& creator = CreatorOf(factory);
  HyxSurface* surface = creator.CreateNurbsSurface(unitCubic, unitCubic, 0, points, nullptr, HyxParameterizationNew);
  // Each offset is based on the one before, so the last is a chain of 100 and lies 100 * 0.01 = 1
  // from the patch.
  for (int i = 0; i < 100; ++i) surface = creator.CreateOffsetSurface(0.01, surface);
  HyxMathBox box;
  for (auto _ : state) {
    surface->GetBoundingBox(box);
    benchmark::DoNotOptimize(box);
  }
  ReportNsPerItem(state);
}
BENCHMARK(NestedOffsetBox)->Unit(benchmark::kMicrosecond);

// The benchmark of a kind is named after both, as in CirclePoint.
void Register(auto measure, const char* what, const auto&... kinds) {
  (benchmark::RegisterBenchmark((std::string(kinds.name) + what).c_str(), measure, kinds), ...);
}

// The initializer runs before main, so the benchmarks are known when the library starts them. It
// has to stay below the kinds it lists, because the constants of a file are initialized from top
// to bottom.
const int registration = [] {
  Register(CurvePoint, "Point", line, circle, ellipse, hyperbola, pLine, pLineAlong, pLineAslant, pLineOnPlane, pCircle,
           bezier, rationalCurve, bezierOfDegree6, rationalOfDegree8, pLineOnSphere, pHyperbola, overshootingPCurve);
  // This also ends in Point, so a kind listed both here and above would give two benchmarks the
  // same name.
  Register(SortedCurvePoint, "Point", longCurveOfDegree8);
  Register(SurfacePoint, "Point", plane, cylinder, torus, patch, rationalPatch, extrusion, revolution, offset);
  Register(SecondDerivatives, "SecondDerivatives", plane, cylinder);
  Register(ParamOfPoint, "ParamOfPoint", ellipse, hyperbola, pLine, pLineAlong, pLineAslant, pLineOnPlane, pHyperbola);
  Register(CurveBox, "Box", pHyperbola, pLine, pLineAlong, pLineAslant, pLineOnPlane, pLineOnPole, pCircle,
           crossingPLine, crossingPNurbs, crossingPNurbsOf16Arcs);
  Register(SurfaceBox, "Box", offset);
  return 0;
}();

}
