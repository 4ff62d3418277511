/*
 * Checks the polynomial equations, patch boxes, closure and finiteness checks of
 * HyxMathNurbsBipar. Equations fetches the polynomials once, owns them and picks the one for a
 * given (u, v), which lets a test pass it to DistanceBetween as a function of the parameters.
 * BoxOf and Product cut the box and check cases down to a few numbers whose results can be worked
 * out by hand.
 */
#include "ErrorOf.h"
#include "HyxFrFNurbsBiparCheck.h"
#include "HyxMathBox.h"
#include "HyxMathPolynomXY.h"
#include "TalvexMath/Bipars.h"
#include <array>
#include <gtest/gtest.h>

namespace {

// The polynomials of all patches.
class Equations {
public:
  // GetEquations gets only raw pointers, so the arrays need a slot for each patch before the call.
  // Without asksW the fourth array stays full of nulls, and component 3 must not be evaluated
  // then.
  Equations(const HyxMathNurbsBipar& bipar, bool asksW) : _u(KnotsAlong(bipar, AlongU)), _v(KnotsAlong(bipar, AlongV)) {
    std::array<std::vector<HyxMathPolynomXY*>, 4> made;
    made.fill(std::vector<HyxMathPolynomXY*>(_u.GetNumberOfArcs() * _v.GetNumberOfArcs()));
    bipar.GetEquations(made[0].data(), made[1].data(), made[2].data(), asksW ? made[3].data() : nullptr);
    for (int c = 0; c < 4; ++c)
      for (HyxMathPolynomXY* polynomial : made[c]) _polynomials[c].emplace_back(polynomial);
  }

  double At(int component, double u, double v) const {
    // The arc is the last one that starts at or before u. For knots 0, 0.003, 0.01 and u = 0.009,
    // upper_bound stops at index 2, so i is 1. The last knot itself must not be passed, as it
    // gives an arc past the end.
    const auto i = std::ranges::upper_bound(_u.Knots(), u) - _u.Knots().begin() - 1;
    const auto j = std::ranges::upper_bound(_v.Knots(), v) - _v.Knots().begin() - 1;
    // Patches are numbered with V running fastest. A polynomial counts its parameters from the
    // lower corner of its patch, so the 0.009 above becomes 0.006.
    return _polynomials[component][i * _v.GetNumberOfArcs() + j]->Eval(u - _u.Knots()[i], v - _v.Knots()[j]);
  }
  HyxMathPoint At(double u, double v) const { return {At(0, u, v), At(1, u, v), At(2, u, v)}; }

private:
  HyxKnotVector _u, _v;
  std::array<std::vector<std::unique_ptr<HyxMathPolynomXY>>, 4> _polynomials;
};

using Extremities = std::array<double, 6>;

Extremities BoxOf(const HyxMathNurbsBipar& bipar, int arcU, int arcV, int makeBezier, double margin = 0,
                  int status = 0) {
  HyxMathBox box;
  EXPECT_EQ(bipar.PatchBox(arcU, arcV, margin, box, makeBezier), status);
  Extremities e;
  box.GetExtremities(e[0], e[1], e[2], e[3], e[4], e[5]);
  return e;
}

// Point (iU, iV) is (x[iU], y[iV], 0).
HyxMathNurbsBipar Product(const std::vector<double>& x, const std::vector<double>& y) {
  std::vector<HyxMathPoint> points;
  for (const double a : x)
    for (const double b : y) points.emplace_back(a, b, 0);
  return BiparOf(BezierKnots(static_cast<int>(x.size())), BezierKnots(static_cast<int>(y.size())), points);
}

}

TEST(BiparEquations, OfPatchesAgreeWithTheSurface) {
  ForEachRandomBipar([](HyxMathNurbsBipar& bipar) {
    const Equations weighted(bipar, true), unweighted(bipar, false);
    if (bipar.IsRational()) {
      const auto quotient = [&](double u, double v) { return weighted.At(u, v) * (1 / weighted.At(3, u, v)); };
      EXPECT_LT(DistanceBetween(bipar, quotient), 1e-12);
    } else {
      // Without weights the W polynomials have the value 0, not 1, so they can't serve as a
      // divisor.
      EXPECT_EQ(weighted.At(3, bipar.GetKnotVectorU()->Knots()[1], bipar.GetKnotVectorV()->Knots()[1]), 0);
    }
    // Equations asked for without W ignore the weights, so they match the surface only once these
    // are dropped; 0 drops them unchecked.
    bipar.RemoveWeights(0);
    EXPECT_LT(DistanceBetween(bipar, [&](double u, double v) { return unweighted.At(u, v); }), 1e-12);
  });
}

TEST(BiparEquations, GlobalOnesAgreeWithTheSurfaceAndOutliveEachOther) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& bipar) {
    HyxMathFunctionXY *x, *y, *z;
    bipar.GetGlobalEquation(x, y, z);
    const auto pointAt = [&](double u, double v) { return HyxMathPoint(x->Eval(u, v), y->Eval(u, v), z->Eval(u, v)); };
    EXPECT_LT(DistanceBetween(bipar, pointAt), 1e-12);
    const double before = z->Eval(1, 1);
    delete x;
    delete y;
    // The caller owns the three functions one by one, so z must not lean on data that went with x
    // or y.
    EXPECT_EQ(z->Eval(1, 1), before);
    delete z;
  });
}

TEST(BiparEquations, KeepAFlatSurfaceFlatFarFromTheOrigin) {
  const HyxKnotVector knots = KnotsOf(3, {0, 0.003, 0.01}, {4, 1, 4});
  EXPECT_EQ(Equations(BiparOf(knots, knots, std::vector<HyxMathPoint>(25, {0, 0, 1e5 / 3})), false).At(2, 0.009, 0.002),
            1e5 / 3);
}

TEST(BiparBox, BoundsTheControlPointsOfThePatchAroundTheSeamToo) {
  std::vector<HyxMathPoint> points;
  for (int i = 1; i <= 5; ++i)
    for (int j = 1; j <= 3; ++j) points.emplace_back(i, j, i * j);
  const HyxMathNurbsBipar bipar =
      BiparOf(KnotsOf(2, {0, 1, 2, 3}, {3, 1, 1, 3}), KnotsOf(1, {0, 1, 2, 3}, {1, 1, 1, 1}, true), points);
  // Arc 2 uses points 2 to 4 along U and 2 to 3 along V, so z runs from 2 * 2 to 4 * 3, and the
  // margin widens that to 3.5 and 12.5. Below, the last arc of the periodic V uses points 3 and 1.
  EXPECT_EQ(BoxOf(bipar, 2, 2, 0, 0.5), (Extremities{1.5, 4.5, 1.5, 3.5, 3.5, 12.5}));
  EXPECT_EQ(BoxOf(bipar, 3, 3, 0), (Extremities{3, 5, 1, 3, 3, 15}));

  // Each direction has three arcs. A number outside 1 to 3 gives status 1 and a box of zeros
  // without the margin, and the period of V doesn't wrap it.
  for (const auto& [arcU, arcV, makeBezier] : {std::tuple(4, 1, 0), {0, 1, 0}, {1, 4, 0}, {1, 4, 1}, {1, -7, 1}})
    EXPECT_EQ(BoxOf(bipar, arcU, arcV, makeBezier, 0.5, 1), Extremities{});
  EXPECT_EQ(ErrorOf([&] { BoxOf(bipar, 4, 1, 1); }), "HyxTalvexInputError");
}

TEST(BiparBox, OfBezierPointsIsThatOfTheBiparRefinedAtEveryKnot) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& bipar) {
    HyxMathNurbsBipar refined(bipar);
    for (const int direction : {AlongU, AlongV}) {
      // Once a knot has at least the multiplicity of the degree, the control points of a patch are
      // its Bezier points. No new knot values come in, so an arc keeps its number in refined.
      for (const double knot : KnotsAlong(bipar, direction).Knots())
        refined.KnotInsertion(knot, KnotsAlong(bipar, direction).GetDegree(), direction);
    }
    for (int arcU = 1; arcU <= KnotsAlong(bipar, AlongU).GetNumberOfArcs(); ++arcU) {
      for (int arcV = 1; arcV <= KnotsAlong(bipar, AlongV).GetNumberOfArcs(); ++arcV) {
        const Extremities box = BoxOf(bipar, arcU, arcV, 1), expected = BoxOf(refined, arcU, arcV, 0);
        for (int k = 0; k < 6; ++k) EXPECT_NEAR(box[k], expected[k], 1e-12) << arcU << " " << arcV;
      }
    }
  });
}

TEST(BiparCheck, TellsOpenClosedAndDegenerateDirections) {
  struct Case {
    const char* name;
    std::vector<double> x, y;
    // A closure is 0 for open, 1 for closed and -1 for degenerate. The diagnostic counts
    // degenerate directions alone, 1 for U plus 2 for V, so a point gives 3.
    int closureU, closureV, diagnostic;
  };
  const std::vector<Case> cases = {
      {"open", {0, 1, 2}, {0, 1}, 0, 0, 0},
      {"a tube whose gap is the tolerance", {0, 2, 0.5}, {0, 1}, 1, 0, 0},
      {"a wider gap", {0, 2, 0.6}, {0, 1, 1, 0}, 0, 1, 0},
      {"two rows on each other", {0, 0}, {0, 1}, -1, 0, 1},
      {"the middle column back at the first", {0, 1}, {0, 3, 0, 0}, 0, -1, 2},
      {"a point", {0, 0, 0}, {0, 0}, -1, -1, 3},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const HyxMathNurbsBipar bipar = Product(c.x, c.y);
    HyxFrFNurbsBiparCheck check(&bipar);
    check.ActivateGlobalLengthCheck(0.5);
    EXPECT_EQ(check.Run(), 0);
    EXPECT_EQ(check.GetGlobalLengthDiagnostic(), c.diagnostic);
    int u = 9, v = 9;
    EXPECT_EQ(bipar.IsClosed(0.5, u, v), 0);
    EXPECT_EQ(std::pair(u, v), std::pair(c.closureU, c.closureV));
  }
}

TEST(BiparCheck, FindsACoordinateBeyondTheBoundAtEachRun) {
  HyxMathNurbsBipar bipar = Product({0, 1}, {0, 1});
  HyxFrFNurbsBiparCheck check(&bipar);
  check.ActivateFiniteDataCheckMode(10);
  // The bound applies to the absolute value and includes 10 itself. The good point between two bad
  // ones shows that a run forgets the finding of the last.
  for (const auto& [point, diagnostic] :
       {std::pair<HyxMathPoint, int>({0, 0, -10.5}, 1), {{10, -10, 10}, 0}, {{0, NAN, 0}, 1}}) {
    bipar.SetOneControlPoint(2, 2, &point);
    EXPECT_EQ(check.Run(), 0);
    EXPECT_EQ(check.GetFiniteDataDiagnostic(), diagnostic);
  }
  int u = 9, v = 9;
  // The closure check was not activated, so both directions read -2.
  check.GetClosureDiagnostic(u, v);
  EXPECT_EQ(std::pair(u, v), std::pair(-2, -2));
}

TEST(BiparCheck, FailsOnAnEmptyBiparOnceACheckIsActive) {
  const HyxMathNurbsBipar empty;
  HyxFrFNurbsBiparCheck check(&empty), without(nullptr);
  EXPECT_EQ(check.Run(), 0);
  check.ActivateFiniteDataCheckMode(1);
  EXPECT_EQ(check.Run(), 1);
  without.ActivateGlobalLengthCheck(1);
  EXPECT_EQ(ErrorOf([&] { without.Run(); }), "HyxFatalError");
  int u = 9, v = 9;
  EXPECT_EQ(empty.IsClosed(1, u, v), 1);
  EXPECT_EQ(std::pair(u, v), std::pair(-2, 9));
}
