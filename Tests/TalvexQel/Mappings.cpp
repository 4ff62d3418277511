#include "Mappings.h"
#include "HyxLinearMapX.h"

namespace {

using Creator = HyxGeoFactoryProtected;

// A line, and a quadratic NURBS curve on it whose point at t is the line's at scale * t + shift.
const HyxMathDirection slope(0.6, 0, 0.8);
HyxMathPoint OnLine(double t) { return HyxMathPoint(1, 2, 3) + t * slope; }

HyxCurve* Line(Creator& creator) { return creator.CreateLine(OnLine(0), slope); }

HyxCurve* NurbsOnLine(Creator& creator, double scale, double shift) {
  constexpr double knots[] = {0, 2, 5, 10};
  HyxMathSetOfPoints points(5);
  for (const auto& [i, a, b] : {std::tuple(0, 0.0, 0.0), {1, 0, 2}, {2, 2, 5}, {3, 5, 10}, {4, 10, 10}})
    points.SetPoint(i, OnLine(scale * (a + b) / 2 + shift));
  return creator.CreateNurbsCurve(HyxKnotVector(0, 4, knots, 1), 0, points, nullptr, HyxParameterizationKept);
}

// A circle, and a curve on a cylinder that follows it from 5 down to 1.
HyxCurve* Circle(Creator& creator) { return creator.CreateCircle(2, {{0, 0, 1}, HyxMathI, HyxMathJ}); }

HyxCurve* BackOnCylinder(Creator& creator) {
  HyxSurface* const cylinder = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  return creator.CreatePLine(cylinder->CreateParam(5, 1), cylinder->CreateParam(1, 1), cylinder);
}

}

const std::vector<MappingKind>& MappingKinds() {
  // clang-format off
  static const std::vector<MappingKind> kinds = {
      {.name = "Trivial", .type = HyxMapX::Trivial,
       .make = [](Creator& c) { return new HyxTrivialMapX(Line(c), 9, 1, NurbsOnLine(c, 1, 0), 1e-3); },
       .toCurve = [](double t) { return t; },
       .onRefCurve = {1, 9}, .onCurve = {1, 9}},
      {.name = "Identity", .type = HyxMapX::Identity,
       .make = [](Creator& c) { return new HyxIdentityMapX(Line(c), 0, 7, NurbsOnLine(c, 1, 0), 2, 10, 1e-3); },
       .toCurve = [](double t) { return t; },
       .onRefCurve = {0, 7}, .onCurve = {2, 10}},
      {.name = "Linear", .type = HyxMapX::Linear,
       .make = [](Creator& c) {
         HyxCurve* const line = Line(c);
         HyxCurve* const nurbs = NurbsOnLine(c, 2, 1);
         const HyxCrvLimits onLine(1, 21, line->GetParamReference());
         return new HyxLinearMapX(line, onLine, nurbs, nurbs->GetLimits(), 1e-3, 1);
       },
       .toCurve = [](double t) { return (t - 1) / 2; },
       .onRefCurve = {1, 21}, .onCurve = {0, 10}},
      {.name = "FallingLinear", .type = HyxMapX::Linear,
       .make = [](Creator& c) { return new HyxLinearMapX(Circle(c), 1, 5, BackOnCylinder(c), 0, 4, 1e-3, -1, 5); },
       .toCurve = [](double t) { return 5 - t; },
       .onRefCurve = {1, 5}, .onCurve = {0, 4}},
  };
  // clang-format on
  return kinds;
}
