/*
 * Checks the distance from points of one form to the nearest points of the other, where points may
 * slide along the form and the parameters need not agree. Some tests reach it through
 * HyxNurbsMaxDistance with its sliding mode, others use HyxNurbsMaxMinDistance directly, with
 * samples or in continuous mode. Line and Square give forms whose shape stays the same while their
 * parameters shift, so the expected distances can be worked out by hand. Settings hold from one
 * run to the next, and several tests rely on that.
 */
#include "HyxNurbsMaxDistance.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include <gtest/gtest.h>

namespace {

// Control points of a curve along x from 0 to 4, or of a square. Both can slide within themselves: the ends stay, and
// the inner points move by so much.
HyxFrFNurbsMultiForm Line(double slide = 0, const HyxMathVector& shift = {}) {
  // The slide has to stay below 0.5 in size. At 0.45 the inner points are at 0.95, 2.45 and 3.95,
  // still in order before the end at 4, so the curve covers the same segment.
  return HyxFrFNurbsMultiForm(FormOf(KnotsOf(3, {0, 1, 2}, {4, 1, 4}),
                                     {HyxMathPoint(0, 0, 0) + shift, HyxMathPoint(0.5 + slide, 0, 0) + shift,
                                      HyxMathPoint(2 + slide, 0, 0) + shift, HyxMathPoint(3.5 + slide, 0, 0) + shift,
                                      HyxMathPoint(4, 0, 0) + shift}));
}

HyxFrFNurbsBipar Square(double slide = 0, const HyxMathVector& shift = {}) {
  std::vector<HyxMathPoint> points;
  for (const double x : {0.0, 0.5 + slide, 2 + slide, 3.5 + slide, 4.0})
    for (const double y : {0.0, 2 - slide, 4.0}) points.push_back(HyxMathPoint(x, y, 0) + shift);
  return FreeBiparOf(BiparOf(KnotsOf(3, {0, 1, 2}, {4, 1, 4}), KnotsOf(2, {0, 1}, {3, 3}), points));
}

// The forms are taken by value, so that temporaries can be passed and a run can work on mutable
// copies.
template <class Form> double SlidingDistance(Form initial, Form deformed) {
  HyxNurbsMaxDistance measure(&initial, 1);
  measure.SetIsoparametricalMaxDistanceComputation(&deformed, 5, 0, 0);
  measure.SetSlidingConvergenceMode(1);
  EXPECT_EQ(measure.Run(), 0);
  return measure.GetMaxDistance();
}

}

TEST(MaxMinDistance, LetsPointsSlide) {
  const HyxMathVector aside(0, 0, 0.5);
  for (const double slide : {-0.45, 0.3, 0.45}) {
    SCOPED_TRACE(slide);
    EXPECT_LT(SlidingDistance(Line(), Line(slide)), 1e-4);
    EXPECT_LT(SlidingDistance(Square(), Square(slide)), 1e-4);
    // The shift is at right angles to the line and the square, so sliding cannot shorten it.
    EXPECT_NEAR(SlidingDistance(Line(), Line(slide, aside)), 0.5, 1e-6);
    EXPECT_NEAR(SlidingDistance(Square(), Square(slide, aside)), 0.5, 1e-6);
  }
}

TEST(MaxMinDistance, IsNeverAboveTheDistanceAtEqualParameters) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937& random) {
    if (form.IsRational()) return;
    HyxFrFNurbsMultiForm initial(form);
    HyxFrFNurbsMultiForm deformed(RandomForm(random, *form.GetKnotVector(), false, 2));
    HyxNurbsMaxDistance bound(&initial, 1);
    // The bound covers the distance at equal parameters. The nearest point is at most as far away
    // as the one at the same parameter, so the sliding distance cannot be larger.
    bound.SetIsoparametricalMaxDistanceComputation(&deformed, 30, 0, 0);
    ASSERT_EQ(bound.Run(), 0);
    const double distance = SlidingDistance(initial, deformed);
    EXPECT_GT(distance, 0);
    EXPECT_LE(distance, bound.GetMaxDistance());
  });
}

// Beyond its borders a plane would reach every corner of the larger square.
TEST(MaxMinDistance, SurfacesEndAtTheirBorders) {
  const auto square = [](double half) {
    return FreeBiparOf(BiparOf(BezierKnots(2), BezierKnots(2),
                               {{-half, -half, 0}, {-half, half, 0}, {half, -half, 0}, {half, half, 0}}));
  };
  const HyxFrFNurbsBipar initial = square(50), shrunk = square(40);
  HyxNurbsMaxMinDistance measure(&initial, &shrunk);
  measure.SetContinuousMode();
  // The exact flag makes the run go on beyond 1 to the true maximum. It lies at the corners: from
  // (50, 50) the nearest point is (40, 40), which is 10 times the root of 2 away.
  measure.SetMaximumDeviation(1, 1);
  EXPECT_EQ(measure.Run(), 0);
  EXPECT_NEAR(measure.GetMaxDistance(), 10 * std::sqrt(2), 1e-9);
}

// Without the continuous mode only samples are compared: all with all.
TEST(MaxMinDistance, OfSamplesIsThatOfAllPairs) {
  const HyxKnotVector knots = KnotsOf(2, {0, 1, 2, 3}, {3, 1, 1, 3});
  HyxFrFNurbsBipar initial = FreeBiparOf(RandomBipar(knots, knots, true));
  HyxFrFNurbsBipar deformed = FreeBiparOf(RandomBipar(knots, knots, false));
  deformed.InvertU();   // so that the nearest sample is another one
  std::vector<HyxMathPoint> one, other;
  // Four steps per arc, with both borders, give 13 by 13 samples. They must be the samples that
  // the measure takes, or the results would not agree to 1e-14.
  for (int i = 0; i <= 12; ++i) {
    for (int j = 0; j <= 12; ++j) {
      one.push_back(PointAt(initial, i / 4.0, j / 4.0));
      other.push_back(PointAt(deformed, i / 4.0, j / 4.0));
    }
  }
  double expected = 0;
  // Both directions count, since a point of one surface can be far from the other even when the
  // reverse does not hold.
  for (const auto& [from, to] : {std::pair(&one, &other), std::pair(&other, &one)}) {
    for (const HyxMathPoint& point : *from) {
      double nearest = HUGE_VAL;
      for (const HyxMathPoint& candidate : *to) nearest = std::min(nearest, point.DistanceTo(candidate));
      expected = std::max(expected, nearest);
    }
  }
  HyxNurbsMaxMinDistance measure(&initial, &deformed);
  EXPECT_EQ(measure.Run(), 0);
  EXPECT_NEAR(measure.GetMaxDistance(), expected, 1e-14);
}

// The support is a part of a parabolic cylinder, (2 u, 2 v, u^2).
TEST(MaxMinDistance, SlidesAlongASupport) {
  const auto curve = [](double slide, double v) {
    const HyxKnotVector knots(3);
    // Both curves run from u = 0 to u = 1 at a fixed v, so the slide changes the speed but not the
    // path. At v = 0.75 they are 2 * 0.25 = 0.5 apart in space.
    const HyxMathPoint points[] = {{0, v, 0}, {0.3 + slide, v, 0}, {0.7 + slide, v, 0}, {1, v, 0}};
    HyxFrFNurbsMultiForm form;
    form.Set(points, false, &knots, 2, 1, nullptr, nullptr);
    return form;
  };
  HyxFrFNurbsBipar support = FreeBiparOf(
      BiparOf(BezierKnots(3), BezierKnots(2), {{0, 0, 0}, {0, 2, 0}, {1, 0, 0}, {1, 2, 0}, {2, 0, 1}, {2, 2, 1}}));
  HyxFrFNurbsMultiForm initial = curve(0, 0.5);
  for (const double v : {0.5, 0.75}) {
    HyxFrFNurbsMultiForm deformed = curve(0.25, v);
    HyxNurbsMaxDistance measure(&initial, 1);
    measure.SetIsoparametricalMaxDistanceComputation(&deformed, 1, 0, 0);
    measure.SetSupport(&support);
    measure.SetSlidingConvergenceMode(1);
    EXPECT_EQ(measure.Run(), 0);
    EXPECT_NEAR(measure.GetMaxDistance(), 2 * (v - 0.5), 1e-4);
  }
}

// The first deformed form leaves the initial one by half a right angle. The second lies far away.
TEST(MaxMinDistance, OfMultiFormsStopsBeyondTheMaximum) {
  const HyxKnotVector knots = KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2});
  std::vector<HyxMathPoint> line, rising;
  for (double x = 0; x <= 3; ++x) {
    // Each control point is given for the first form and then for the second, which lies 9 away in
    // the deformed one.
    line.insert(line.end(), 2, {x, 0, 0});
    rising.insert(rising.end(), {{x, x, 0}, {x, 9, 0}});
  }
  const HyxFrFNurbsMultiForm initial(FormOf(knots, line)), deformed(FormOf(knots, rising));
  HyxNurbsMaxMinDistance measure(&initial, &deformed);
  {
    const WithSetting onlyFirst(&HyxSettings::HyxNurbsDistance_OnlyFirstForm, 1);
    // A point (x, x) of the rising form is x away from the line. The samples are 0.2 apart, so the
    // first beyond 0 is at 0.2 and the first beyond 1.1 is at 1.2. Without a limit the end at 3
    // counts.
    for (const auto& [maximum, expected] : {std::pair(0.0, 0.2), std::pair(1.1, 1.2), std::pair(HUGE_VAL, 3.0)}) {
      measure.SetMaximumDeviation(maximum, 0);
      EXPECT_EQ(measure.Run(), 0);
      EXPECT_NEAR(measure.GetMaxDistance(), expected, 1e-9);
    }
  }
  // The setting ended with its block, while the infinite maximum of the last round still holds, so
  // the second form now decides.
  EXPECT_EQ(measure.Run(), 0);
  EXPECT_NEAR(measure.GetMaxDistance(), 9, 1e-9);
}

// The last border of the square is lifted, so only the second arc along U is beyond the maximum.
TEST(MaxMinDistance, OfBiparsTellsWhereItIsBeyondTheMaximum) {
  HyxFrFNurbsBipar initial = Square(), deformed(initial);
  for (int j = 1; j <= 3; ++j) {
    // At degree 3 the fifth row has no influence before the knot at 1, so the first arc along U
    // stays in place.
    const HyxMathPoint lifted = *deformed.GetOneControlPoint(5, j) + HyxMathVector(0, 0, 1);
    deformed.SetOneControlPoint(5, j, &lifted);
  }
  HyxNurbsMaxMinDistance measure(&initial, &deformed);
  measure.SetContinuousMode();
  measure.SetMaximumDeviation(0.5, 1);
  ASSERT_EQ(measure.Run(), 0);
  const double whole = measure.GetMaxDistance();
  EXPECT_GT(whole, 0.5);
  unsigned char *u, *v;
  measure.GetBrokenTol(u, v);
  EXPECT_EQ(std::vector(u, u + 2), std::vector<unsigned char>({0, 1}));
  EXPECT_EQ(v[0], 1);

  Capture trace(HyxQelOutput::GetOut());
  // Without the exact flag the run ends at the first distance beyond 0.5, which is smaller than
  // the whole one, and writes a message. The capture has to exist before this run.
  measure.SetMaximumDeviation(0.5, 0);
  ASSERT_EQ(measure.Run(), 0);
  EXPECT_LT(measure.GetMaxDistance(), whole);
  EXPECT_TRUE(trace.Take().starts_with("MaxDist KO0."));

  // There are two arcs along U and one along V, so two flags are enough for either direction. With
  // no arc marked as deformed nothing is measured.
  const unsigned char flags[] = {0, 0};
  for (const int direction : {AlongU, AlongV}) measure.SetDeformedArcs(flags, direction);
  ASSERT_EQ(measure.Run(), 0);
  EXPECT_EQ(measure.GetMaxDistance(), 0);
}

TEST(MaxMinDistance, RefusesWhatIsNoNumber) {
  const HyxMathVector broken(0, NAN, 0);
  const HyxFrFNurbsMultiForm line = Line(), brokenLine = Line(0, broken);
  const HyxFrFNurbsBipar square = Square(), brokenSquare = Square(0, broken);
  // The shift puts NAN into each control point. Curves and surfaces must report it by their
  // status, in both modes, instead of returning a distance.
  EXPECT_EQ(HyxNurbsMaxMinDistance(&line, &brokenLine).Run(), 1);
  HyxNurbsMaxMinDistance ofBipars(&square, &brokenSquare);
  EXPECT_EQ(ofBipars.Run(), 1);
  ofBipars.SetContinuousMode();
  EXPECT_EQ(ofBipars.Run(), 1);
}
