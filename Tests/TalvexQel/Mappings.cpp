/*
 * Supplies tests with mappings between the parameters of two curves whose right answers are known
 * as formulas. The helpers build pairs of curves that share their points, or lie one above the
 * other, with parameters that differ in a way that can be calculated. MappingKinds lists them: an
 * entry's make function creates both curves in the given factory and the mapping between them, and
 * beside it stand the formula and the range on either curve. Equivalent then asks such a mapping
 * for one parameter, which a test can compare with the formula.
 */
#include "Mappings.h"
#include "HyxLinearMapX.h"
#include "HyxMathFunctionMapX.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "Nurbs.h"
#include <gtest/gtest.h>

namespace {

using Creator = HyxGeoFactoryProtected;

// A line, and a quadratic NURBS curve on it whose point at t is the line's at scale * t + shift.
const HyxMathDirection slope(0.6, 0, 0.8);
// The direction has length 1, since 0.36 + 0.64 = 1, so t is the distance from the line's origin.
HyxMathPoint OnLine(double t) { return HyxMathPoint(1, 2, 3) + t * slope; }

HyxCurve* Line(Creator& creator) { return creator.CreateLine(OnLine(0), slope); }

HyxCurve* NurbsOnLine(Creator& creator, double scale, double shift) {
  constexpr double knots[] = {0, 2, 5, 10};
  HyxMathSetOfPoints points(5);
  // A quadratic curve runs evenly along a line if each pole sits at the mean of two neighbouring
  // knots, here 0, 1, 3.5, 7.5 and 10. With scale 2 and shift 1 the poles lie at 1, 3, 8, 16 and
  // 21 on the line. Moving a pole would break the linear formulas below.
  for (const auto& [i, a, b] : {std::tuple(0, 0.0, 0.0), {1, 0, 2}, {2, 2, 5}, {3, 5, 10}, {4, 10, 10}})
    points.SetPoint(i, OnLine(scale * (a + b) / 2 + shift));
  return creator.CreateNurbsCurve(HyxKnotVector(0, 4, knots, 1), 0, points, nullptr, HyxParameterizationKept);
}

// A circle, and a curve on a cylinder that follows it from 5 down to 1.
HyxCurve* Circle(Creator& creator) { return creator.CreateCircle(2, {{0, 0, 1}, HyxMathI, HyxMathJ}); }

HyxCurve* BackOnCylinder(Creator& creator) {
  HyxSurface* const cylinder = creator.CreateCylinder(HyxMathOIJK, 2, 0, Hyx2PI, 0, 5);
  // The height 1 is that of the circle's centre. The curve's own parameter runs from 0 to 4 while
  // the position on the circle falls from 5 to 1, hence 5 - t in the table.
  return creator.CreatePLine(cylinder->CreateParam(5, 1), cylinder->CreateParam(1, 1), cylinder);
}

// A quarter of that circle as a rational curve, and the same run backwards. The quarter's point at t lies at the angle
// 2 atan(t).
const Nurbs Quarter{{2, {0, 1}, {3, 3}}, {}, {{2, 0, 1}, {2, 2, 1}, {0, 2, 1}}, {1, 1, 2}};
// Points and weights are both reversed, so the point at t is the one Quarter has at 1 - t.
const Nurbs QuarterBack{{2, {0, 1}, {3, 3}}, {}, {{0, 2, 1}, {2, 2, 1}, {2, 0, 1}}, {2, 1, 1}};
// The circle's parameter is a length and its radius is 2, so the angle is half of it and the
// tangent takes a quarter. At pi, the end of the quarter, this gives tan(pi / 4) = 1.
double ToQuarter(double onCircle) { return std::tan(onCircle / 4); }
double FromQuarter(double t) { return 4 * std::atan(t); }
double ToQuarterBack(double onCircle) { return 1 - ToQuarter(onCircle); }
double FromQuarterBack(double t) { return FromQuarter(1 - t); }

// The whole circle in four such quarters, from 0 to 4.
const Nurbs WholeTurn{
    {2, {0, 1, 2, 3, 4}, {3, 2, 2, 2, 3}},
    {},
    {{2, 0, 1}, {2, 2, 1}, {0, 2, 1}, {-2, 2, 1}, {-2, 0, 1}, {-2, -2, 1}, {0, -2, 1}, {2, -2, 1}, {2, 0, 1}},
    {1, 1, 2, 2, 4, 4, 8, 8, 16}};
constexpr double turn = 2 * Hyx2PI;   // the length of the circle
double ToWholeTurn(double onCircle) {
  // Each quarter is pi long. At the end, 4 pi, floor gives 4; the bound of 3 keeps it in the last
  // quarter, where 3 + 1 = 4 comes out. The weights of WholeTurn double from quarter to quarter
  // but keep the ratio 1 : 1 : 2, so ToQuarter fits each of them.
  const double quarter = std::min(std::floor(onCircle / HyxPI), 3.0);
  return quarter + ToQuarter(onCircle - quarter * HyxPI);
}

// A curve that runs back along the line, from 10 to 0, ever more slowly.
HyxCurve* UnevenBackOnLine(Creator& creator) {
  HyxMathSetOfPoints points(3);
  // These poles put the point at t at 10 - 12t + 2t² on the line. Solved for t, that is the
  // formula 3 - sqrt(4 + x / 2) in the table, so the two have to change together.
  for (const auto& [i, onLine] : {std::pair(0, 10.0), {1, 4}, {2, 0}}) points.SetPoint(i, OnLine(onLine));
  return creator.CreateNurbsCurve(HyxKnotVector(2), 0, points, nullptr, HyxParameterizationKept);
}

class Formula : public HyxMathFunctionX {
public:
  explicit Formula(double (*formula)(double)) : _formula(formula) {}
  const char* IsA() const override { return "Formula"; }
  using HyxMathFunctionX::Eval;
  // Only the value is supplied, from a plain function without state, so a duplicate needs no more
  // than the pointer.
  double Eval(const double& t) const override { return _formula(t); }
  HyxMathFunctionX* Duplicate() const override { return new Formula(*this); }

private:
  double (*_formula)(double);
};

HyxMapX* CircleToArc(Creator& creator, const Nurbs& arc, double (*toArc)(double), double (*fromArc)(double)) {
  // The functions must be inverse to each other on these ranges, 0 to pi and 0 to 1. As duplicate
  // is 0, each mapping gets functions made just for it.
  return new HyxMathFunctionMapX(Circle(creator), 0, HyxPI, arc.MakeCurve(creator), 0, 1, 1e-3, new Formula(toArc), 0,
                                 HyxPI, new Formula(fromArc), 0, 1, /*duplicate*/ 0);
}

// The same quarters in the plane z = 0, onto which the circle is projected. The table has both ends and one couple that
// is wrong.
HyxMapX* CircleToProjection(Creator& creator, const Nurbs& arc, double (*toArc)(double),
                            const HyxMathVector* direction) {
  const Nurbs below = arc.With([](Nurbs& nurbs) {
    // Only the height changes. The weights stay, so the formulas of the quarter also hold for its
    // projection.
    for (HyxMathPoint& point : nurbs.points) point.z = 0;
  });
  HyxCurve* const circle = Circle(creator);
  HyxCurve* const projection = below.MakeCurve(creator);
  const double onCircle[] = {0, 1, HyxPI};
  // The couple for 1 is wrong on purpose: it holds tan(0.3), about 0.309, instead of tan(0.25),
  // about 0.255. A mapping that only read its table would miss the formula there.
  const double onArc[] = {toArc(0), toArc(1.2), toArc(HyxPI)};
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  // Circle and projection lie 1 apart in height, which is why the tolerance is 1 + 1e-3 and not
  // 1e-3 as for the curves that coincide.
  if (!direction)
    return new HyxProjectCrvSurMapX(circle, 0, HyxPI, projection, 0, 1, 1 + 1e-3, 3, onCircle, onArc, /*copy*/ 1,
                                    newest.get());
  return new HyxProjectInDirectionCrvSurMapX(circle, 0, HyxPI, projection, 0, 1, direction, 1 + 1e-3, 3, onCircle,
                                             onArc, /*copy*/ 1, newest.get());
}

}

// The table is built on the first call and then shared, but it holds no geometry: each call of
// make creates new curves and a new mapping, which the caller has to release.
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
         // The NURBS curve at s is the line at 2s + 1, so 0 to 10 on it matches 1 to 21 on the
         // line, and the formula is the inverse.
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
      {.name = "MathFunction", .type = HyxMapX::MathFunction,
       .make = [](Creator& c) { return CircleToArc(c, Quarter, ToQuarter, FromQuarter); },
       .toCurve = ToQuarter,
       .onRefCurve = {0, HyxPI}, .onCurve = {0, 1}},
      {.name = "FallingMathFunction", .type = HyxMapX::MathFunction,
       .make = [](Creator& c) { return CircleToArc(c, QuarterBack, ToQuarterBack, FromQuarterBack); },
       .toCurve = ToQuarterBack,
       .onRefCurve = {0, HyxPI}, .onCurve = {0, 1}},
      {.name = "SetOfPoints", .type = HyxMapX::SetOfPoints,
       .make = [](Creator& c) {
         // The couple for 3 quarters is left out, so the second half of the turn has none between
         // its ends.
         constexpr double onCircle[] = {0, turn / 4, turn / 2, turn}, onCurve[] = {0, 1, 2, 4};
         return new HyxSetOfPointsMapX(Circle(c), 0, turn, WholeTurn.MakeCurve(c), 0, 4, 1e-3, 4, onCircle, onCurve, 1);
       },
       .toCurve = ToWholeTurn,
       .onRefCurve = {0, turn}, .onCurve = {0, 4}},
      {.name = "FallingSetOfPoints", .type = HyxMapX::SetOfPoints,
       .make = [](Creator& c) {
         // The formula gives about 0.354 at 6 and 0.764 at 2, where the table has 0.3 and 0.8.
         // Only the ends are exact.
         constexpr double onLine[] = {10, 6, 2, 0}, onCurve[] = {0, 0.3, 0.8, 1};   // the middle ones are rough
         return new HyxSetOfPointsMapX(Line(c), 0, 10, UnevenBackOnLine(c), 0, 1, 1e-3, 4, onLine, onCurve, 1);
       },
       .toCurve = [](double t) { return 3 - std::sqrt(4 + t / 2); },
       .onRefCurve = {0, 10}, .onCurve = {0, 1}},
      {.name = "Projection", .type = HyxMapX::ProjectCrvSur,
       .make = [](Creator& c) { return CircleToProjection(c, Quarter, ToQuarter, nullptr); },
       .toCurve = ToQuarter,
       .onRefCurve = {0, HyxPI}, .onCurve = {0, 1}},
      {.name = "FallingProjectionInDirection", .type = HyxMapX::ProjectInDirectionCrvSur,
       .make = [](Creator& c) { return CircleToProjection(c, QuarterBack, ToQuarterBack, &HyxMathK); },
       .toCurve = ToQuarterBack,
       .onRefCurve = {0, HyxPI}, .onCurve = {0, 1}},
  };
  // clang-format on
  return kinds;
}

// The parameter may be given on either of the two curves; the answer is on the other one.
double Equivalent(const HyxMapX& mapping, const HyxCurve* from, double param) {
  HyxCrvParam equivalent;
  mapping.GetEquivalentParam(from, from->CreateParam(param), equivalent);
  // A bare number would not show on which curve it counts, so the reference is checked before it
  // is dropped.
  EXPECT_EQ(equivalent.GetReference(), mapping.OtherCurve(from)->GetParamReference());
  return equivalent.GetParam();
}
