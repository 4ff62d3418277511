/*
 * Checks how smoothly curves, surfaces and curves on surfaces pass over one of their knots.
 * VerdictsOf does the work: it sets the mode and the knot, runs the test and returns a verdict for
 * C1 and one for C2. The table of joints gives pairs of arcs with the verdicts for each mode, and
 * is used for curves, for both directions of a surface and for the support of a curve. Other tests
 * cover what multiplicities promise, tolerances and input that is refused.
 */
#include "HyxMathTransformation.h"
#include "HyxNurbsInternalContinuity.h"
#include "HyxSettings.h"
#include "TalvexMath/Bipars.h"
#include <gtest/gtest.h>

namespace {

using Continuity = HyxNurbsInternalContinuity;
using Verdicts = std::pair<int, int>;   // for C1 and C2

constexpr double absent = NAN;

// Two cubic Bezier arcs that meet at the origin, with these control points around it. The outer ones don't matter.
struct Joint {
  const char* name;
  // With knots 1 apart, the first derivatives at the origin are -3 before[1] and 3 after[0], the
  // second ones 6 (before[0] - 2 before[1]) and 6 (after[1] - 2 after[0]).
  HyxMathPoint before[2], after[2];
  // -1 is a break, and C2 is then 0 if C1 is already broken. 1 is found by the geometric test and
  // 3 by the parametric one; 2 and 4 appear where derivatives on both sides are null.
  Verdicts geometric, parametric, either;
};

// In "equal curvature only" the speeds are 3 and 6 and the second derivatives (0, 6) and (0, 24).
// The curvatures 6 / 3² and 24 / 6² agree, though the derivatives don't.
const Joint joints[] = {
    {"corner", {{-2, 1, 0}, {-1, 0, 0}}, {{0.5, 1, 0}, {2, 1, 0}}, {-1, 0}, {-1, 0}, {-1, 0}},
    {"cusp", {{-2, 1, 0}, {-1, 0, 0}}, {{-1, 0, 0}, {-2, -1, 0}}, {1, -1}, {-1, 0}, {1, -1}},
    {"tangent only", {{-2, 1, 0}, {-1, 0, 0}}, {{2, 0, 0}, {4, 1, 0}}, {1, -1}, {-1, 0}, {1, -1}},
    {"C1", {{-2, 1, 0}, {-1, 0, 0}}, {{1, 0, 0}, {2, -1, 0}}, {1, -1}, {3, -1}, {3, -1}},
    {"equal curvature only", {{-2, 1, 0}, {-1, 0, 0}}, {{2, 0, 0}, {4, 4, 0}}, {1, 1}, {-1, 0}, {1, 1}},
    {"C2", {{-2, 1, 0}, {-1, 0, 0}}, {{1, 0, 0}, {2, 1, 0}}, {1, 1}, {3, 3}, {3, 3}},
    {"straight on", {{-2, 0, 0}, {-1, 0, 0}}, {{1, 0, 0}, {2, 0, 0}}, {1, 2}, {3, 4}, {3, 4}},
    {"without speed", {{-2, 1, 0}, {0, 0, 0}}, {{0, 0, 0}, {2, 1, 0}}, {2, 2}, {4, 2}, {4, 2}},
    {"not a number", {{-2, 1, 0}, {-1, 0, 0}}, {{absent, 0, 0}, {2, 1, 0}}, {-1, 0}, {-1, 0}, {-1, 0}},
};

std::vector<HyxMathPoint> PointsOf(const Joint& joint) {
  return {{-3, 5, 1}, joint.before[0], joint.before[1], HyxMathO, joint.after[0], joint.after[1], {5, 5, 2}};
}

// The knot in the middle has the multiplicity 3 of the degree, so it promises no smooth joint and
// the verdicts have to be measured.
HyxKnotVector JointKnots(double first) { return KnotsOf(3, {first, first + 1, first + 2}, {4, 3, 4}); }

// Takes a copy, so the caller's object keeps its settings, while a mode set before, as by
// SetC1MixteMode, comes along. Knots are counted from 0 without their multiplicity.
Verdicts VerdictsOf(Continuity continuity, int mode, int direction = 0, int order = 2, int knot = 1) {
  continuity.SetContinuityParameters(mode, order, 2, nullptr, nullptr);
  continuity.SetIsopareToAnalyse(direction, knot);
  EXPECT_EQ(continuity.Run(), 0);
  return {continuity.GetC1Continuity(), continuity.GetC2Continuity()};
}

// In the mixed mode the parametric verdicts stand where C1 holds parametrically. Otherwise the
// geometric ones take their place.
void ExpectVerdicts(const Continuity& continuity, int direction, const Joint& joint) {
  EXPECT_EQ(VerdictsOf(continuity, Continuity::GeometricTests, direction), joint.geometric);
  EXPECT_EQ(VerdictsOf(continuity, Continuity::ParametricTests, direction), joint.parametric);
  EXPECT_EQ(VerdictsOf(continuity, Continuity::ParametricOrGeometricTests, direction), joint.either);
}

}

TEST(InternalContinuity, TellsJointsApartHoweverTheyLie) {
  // Three unit vectors at right angles, so the move changes neither lengths nor angles.
  const HyxMathAxis turned({2, 3, 4}, {0.6, 0.8, 0}, {-0.48, 0.36, 0.8}, {0.64, -0.48, 0.6});
  const HyxMathTransformation moves[] = {{}, {HyxMathOIJK, turned}};
  const HyxKnotVector line = KnotsOf(1, {0, 1, 3}, {2, 1, 2});
  for (const Joint& joint : joints) {
    // Around 1e7 differences of parameters lose digits to rounding, which must not change a
    // verdict.
    for (const double firstKnot : {0.0, 1e7}) {
      for (const HyxMathTransformation& move : moves) {
        SCOPED_TRACE(testing::Message() << joint.name << " at " << firstKnot << (&move == moves ? "" : ", turned"));
        const HyxKnotVector knots = JointKnots(firstKnot);
        std::vector<HyxMathPoint> curve, surface;
        for (const HyxMathPoint& point : PointsOf(joint)) {
          curve.push_back(move * point);
          // Shifts the joint along z, across its own plane. The derivatives over the knot are
          // therefore the same at each height, and the surface has the verdicts of the curve.
          for (const double height : {0, 2, 3}) surface.push_back(move * (point + HyxMathVector(0, 0, height)));
        }
        const HyxMathNurbsMultiForm form = FormOf(knots, curve);
        ExpectVerdicts(Continuity(&form), 0, joint);
        HyxMathNurbsBipar bipar = BiparOf(knots, line, surface);
        ExpectVerdicts(Continuity(&bipar), Continuity::AcrossU, joint);
        // Swaps the parameters, so the same joint is now met in the other direction.
        bipar.ExchangeUV();
        ExpectVerdicts(Continuity(&bipar), Continuity::AcrossV, joint);
      }
    }
  }
}

TEST(InternalContinuity, IsPromisedByTheMultiplicityOrMeasured) {
  std::mt19937 random(1);
  // Degree 3 less the multiplicity 1 promises C2 at the knot 1. At the knot 2, of multiplicity 2,
  // it promises just C1, so C2 is measured and fails for random points.
  const HyxMathNurbsMultiForm form = RandomForm(random, KnotsOf(3, {0, 1, 2, 4}, {4, 1, 2, 4}), true);
  EXPECT_EQ(VerdictsOf(Continuity(&form), Continuity::ParametricTests), Verdicts(5, 5));
  EXPECT_EQ(VerdictsOf(Continuity(&form), Continuity::ParametricTests, 0, 2, 2), Verdicts(5, -1));
}

TEST(InternalContinuity, IsFoundAgainAfterKnotsWereInserted) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& bipar) {
    for (const int direction : {AlongU, AlongV}) {
      const HyxKnotVector& knots = KnotsAlong(bipar, direction);
      for (int knot = 1; knot < knots.GetNumberOfArcs(); ++knot) {
        // The order that the knot promises, up to 2: degree 3 and multiplicity 2 give 1.
        const int order = std::min(knots.GetDegree() - knots.Multiplicities()[knot], 2);
        if (order < 1) continue;
        HyxMathNurbsBipar refined(bipar);
        // Raises the multiplicity to the degree without changing the shape. The knot then promises
        // nothing, though the surface is as smooth as before. No new value is added, so its number
        // stays the same.
        refined.KnotInsertion(knots.Knots()[knot], knots.GetDegree(), direction);
        EXPECT_EQ(VerdictsOf(Continuity(&refined), Continuity::MultiplicityOnly, direction, order, knot).first, -1);
        const Verdicts found = VerdictsOf(Continuity(&refined), Continuity::ParametricTests, direction, order, knot);
        // For the order 1, C2 isn't looked at and stays 0.
        EXPECT_EQ(found, Verdicts(3, order == 2 ? 3 : 0)) << "direction " << direction << ", knot " << knot;
      }
    }
  });
}

TEST(InternalContinuity, HoldsAcrossTheSeamOfAPeriodicCurve) {
  std::mt19937 random(1);
  const HyxMathNurbsMultiForm form = RandomForm(random, KnotsOf(3, {0, 1, 2, 4}, {2, 1, 1, 2}, true), false);
  // Both numbers mean the seam. Its multiplicity 2 promises C1 for degree 3, and C2 fails when
  // measured. At an end of a curve that isn't periodic the same question is refused.
  for (const int knot : {0, 3})
    EXPECT_EQ(VerdictsOf(Continuity(&form), Continuity::ParametricTests, 0, 2, knot), Verdicts(5, -1)) << knot;
}

// The corner runs up to the middle of the surface, and dies out there.
TEST(InternalContinuity, OfASurfaceIsThatOfItsWeakestPoint) {
  const HyxKnotVector u = KnotsOf(1, {0, 1, 2}, {2, 1, 2}), v = KnotsOf(1, {0, 1, 2}, {2, 1, 2});
  const HyxMathNurbsBipar roof = BiparOf(
      u, v, {{0, 0, 0}, {0, 1, 0}, {0, 2, 0}, {1, 0, 0}, {1, 1, 0}, {1, 2, 1}, {2, 0, 0}, {2, 1, 0}, {2, 2, 0}});
  Continuity continuity(&roof);
  // Asks for a single sample. Half of the surface is flat across the knot, yet the corner in the
  // other half has to be found.
  continuity.SetContinuityParameters(Continuity::GeometricTests, 1, 1, nullptr, nullptr);
  continuity.SetIsopareToAnalyse(Continuity::AcrossU, 1);
  ASSERT_EQ(continuity.Run(), 0);
  EXPECT_EQ(continuity.GetC1Continuity(), Continuity::NotContinuous);

  // A crease that crosses the line of the knot is none of its own.
  EXPECT_EQ(VerdictsOf(Continuity(&roof), Continuity::GeometricTests, Continuity::AcrossV, 1).first, -1);
  const HyxMathNurbsBipar fold = BiparOf(
      u, v, {{0, 0, 0}, {0, 1, 1}, {0, 2, 0}, {1, 0, 0}, {1, 1, 1}, {1, 2, 0}, {2, 0, 0}, {2, 1, 1}, {2, 2, 0}});
  // The crease runs along u at v = 1, so each step over the knot of u goes straight on.
  EXPECT_EQ(VerdictsOf(Continuity(&fold), Continuity::GeometricTests, Continuity::AcrossU, 1).first, 1);
}

TEST(InternalContinuity, OfACurveOnASurfaceIsThatInSpace) {
  // The knot of the curve is simple and promises C2 in the parameters of the surface. The verdicts
  // still have to be those of the support, whose joint lies at the same place.
  const HyxKnotVector line = KnotsOf(1, {0, 9}, {2, 2}), simple = KnotsOf(3, {0, 1, 2}, {4, 1, 4});
  for (const auto& [name, verdicts] : {std::pair("corner", Verdicts(-1, 0)), {"C1", {3, -1}}, {"C2", {3, 3}}}) {
    const Joint* const joint = std::ranges::find(joints, std::string_view(name), &Joint::name);
    std::vector<HyxMathPoint> grid;
    for (const HyxMathPoint& point : PointsOf(*joint))
      for (const double height : {0, 9}) grid.push_back(point + HyxMathVector(0, 0, height));
    const HyxMathNurbsBipar support = BiparOf(JointKnots(0), line, grid);
    // The curve u = t, v = 2, and the same one backwards.
    std::vector<HyxMathPoint> points = {{0, 2, 0}, {1 / 3., 2, 0}, {1, 2, 0}, {5 / 3., 2, 0}, {2, 2, 0}};
    for (const bool isBackwards : {false, true}) {
      // Changes the points for good, so the forward curve has to be tested first. Backwards, the
      // two sides of the joint change places, which alters no verdict.
      if (isBackwards) std::ranges::reverse(points);
      const HyxMathNurbsMultiForm curve = FormOf(simple, points);
      EXPECT_EQ(VerdictsOf(Continuity(&curve, &support), Continuity::ParametricTests), verdicts)
          << name << (isBackwards ? " backwards" : "");
    }
  }
}

TEST(InternalContinuity, FollowsTheSizeInMixedMode) {
  const auto verdictsFor = [](double kink, double size) {
    std::vector<HyxMathPoint> points =
        PointsOf({"", {{-2, 1, 0}, {-1, 0, 0}}, {{1, kink, 0}, {2, 0.5, 0}}, {}, {}, {}});
    for (HyxMathPoint& point : points) point = size * point;
    const HyxMathNurbsMultiForm form = FormOf(JointKnots(0), points);
    Continuity continuity(&form);
    continuity.SetC1MixteMode();
    return VerdictsOf(continuity, Continuity::ParametricTests);
  };
  EXPECT_EQ(verdictsFor(0.01, 1), Verdicts(3, 3));
  // The angle is still 0.01, but the gap between the first derivatives has grown from 0.03 to 300.
  EXPECT_EQ(verdictsFor(0.01, 1e4).first, -1);
}

TEST(InternalContinuity, TakesTheToleranceOfSecondDerivativesFromTheSettings) {
  // The second derivatives are 6 and 6.006, a thousandth apart: too much for the tolerance at
  // first, but well within 1e-2.
  const HyxMathNurbsMultiForm form =
      FormOf(JointKnots(0), PointsOf({"", {{-2, 1, 0}, {-1, 0, 0}}, {{1, 0, 0}, {2, 1.001, 0}}, {}, {}, {}}));
  EXPECT_EQ(VerdictsOf(Continuity(&form), Continuity::ParametricTests), Verdicts(3, -1));
  const HyxSettings before = HyxSettings::Get();
  HyxSettings settings = before;
  settings.secondC2Epsilon = "1e-2";
  HyxSettings::Install(settings);
  EXPECT_EQ(VerdictsOf(Continuity(&form), Continuity::ParametricTests), Verdicts(3, 3));
  // The settings hold for the whole process, so later tests would otherwise run with the wide
  // tolerance.
  HyxSettings::Install(before);
}

TEST(InternalContinuity, RefusesWhatCannotBeTested) {
  std::mt19937 random(1);
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2}, {4, 3, 4});
  const HyxMathNurbsMultiForm one = RandomForm(random, knots, false), two = RandomForm(random, knots, false, 2);
  const HyxMathNurbsMultiForm none;
  const HyxMathNurbsBipar bipar = RandomBipar(knots, knots, false), empty;
  const struct {
    const char* name;
    Continuity continuity;
    // Each row breaks one rule. With three knots, 1 is the only inner one; 2 is an end, while 3
    // and -1 don't exist.
    int mode, order, samples, direction, knot;
  } cases[] = {
      {"two forms", Continuity(&two), 2, 2, 1, 0, 1},        {"no form", Continuity(&none), 2, 2, 1, 0, 1},
      {"an end", Continuity(&one), 2, 2, 1, 0, 2},           {"no such knot", Continuity(&one), 2, 2, 1, 0, 3},
      {"a negative knot", Continuity(&one), 2, 2, 1, 0, -1}, {"mode", Continuity(&bipar), 4, 2, 1, 1, 1},
      {"order", Continuity(&bipar), 2, 3, 1, 1, 1},          {"samples", Continuity(&bipar), 2, 2, 0, 1, 1},
      {"direction", Continuity(&bipar), 2, 2, 1, 3, 1},      {"no surface", Continuity(&empty), 2, 2, 1, 1, 1},
  };
  // A copy of the row, since the setters change the object. They take the bad values without
  // complaint, and Run refuses them with 1.
  for (auto [name, continuity, mode, order, samples, direction, knot] : cases) {
    continuity.SetContinuityParameters(mode, order, samples, nullptr, nullptr);
    continuity.SetIsopareToAnalyse(direction, knot);
    EXPECT_EQ(continuity.Run(), 1) << name;
  }
}
