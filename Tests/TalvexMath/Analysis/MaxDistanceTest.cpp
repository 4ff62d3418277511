/*
 * Checks the largest distance between an initial and a deformed curve or surface, found by
 * sampling or by knot insertion. The helpers build simple forms, move control points or take a
 * knot away, and the tests compare runs with values worked out by hand, by dense evaluation or by
 * a second measure. A measure gets the initial form first, then the deformed one, and its result
 * is read after the run. A run may change its forms, so they are passed as mutable objects.
 * Further tests cover early stops, supports, turns at the border, points to keep and refused
 * input.
 */
#include "HyxMathSetOfPointsND.h"
#include "HyxNurbsMaxDistance.h"
#include "HyxQelVersionLevel.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include <gtest/gtest.h>

namespace {

constexpr int Sampling = 0, KnotInsertion = 1;

struct Settings {
  int factor = 1;
  bool deformedArcsOnly = false;
  int expected = 0;   // the status of the run
};

// The status is checked here, so a caller that expects a refusal sets expected to 1 and can ignore
// the returned distance.
template <class Form>
double DistanceOf(Form& initial, Form& deformed, int mode = KnotInsertion, const Settings& settings = {}) {
  HyxNurbsMaxDistance measure(&initial, mode);
  measure.SetIsoparametricalMaxDistanceComputation(&deformed, settings.factor, settings.deformedArcsOnly, 0);
  EXPECT_EQ(measure.Run(), settings.expected);
  return measure.GetMaxDistance();
}

// Points and forms are counted from 1. The point moves in each form alike.
void Move(HyxFrFNurbsMultiForm& forms, int i, const HyxMathVector& by) {
  for (int form = 1; form <= forms.GetNumberOfForms(); ++form)
    forms.SetOneControlPoint(i, form, forms.GetOneControlPoint(i, form) + by);
}

// Moves a whole row, so the displacement is the same all along V and the surface bends along U
// alone.
void Move(HyxFrFNurbsBipar& bipar, int i, const HyxMathVector& by) {
  for (int j = 1; j <= bipar.GetNumberOfCPsV(); ++j) {
    const HyxMathPoint moved = *bipar.GetOneControlPoint(i, j) + by;
    bipar.SetOneControlPoint(i, j, &moved);
  }
}

int RowCount(const HyxFrFNurbsMultiForm& forms) { return forms.GetNumberOfCPsByForm(); }
int RowCount(const HyxFrFNurbsBipar& bipar) { return bipar.GetNumberOfCPsU(); }

// Adding one vector to each control point shifts the form as a whole. The overloads of RowCount
// and Move let the same loop serve curves and surfaces.
void MoveAll(auto& form, const HyxMathVector& by) {
  for (int i = 1; i <= RowCount(form); ++i) Move(form, i, by);
}

// Takes one copy from an inner knot in the middle.
void RemoveKnot(HyxFrFNurbsMultiForm& forms) {
  // The entries start at zero, so the other knots keep their multiplicities. Of five knots the one
  // at index 2 is reduced. With just two knots the choice would fall on the last one, so callers
  // need at least three.
  std::vector<unsigned> reductions(forms.GetKnotVector()->GetNumberOfKnots());
  reductions[reductions.size() / 2] = 1;
  forms.ReduceMultiplicities(reductions.data());
}

void RemoveKnot(HyxFrFNurbsBipar& bipar) {
  // The surface is handled as a multi form along U, so that the overload for curves does the work,
  // and the result is written back in the same direction.
  HyxMathNurbsMultiForm forms(&bipar, AlongU, HyxGetDefaultTolerance());
  HyxFrFNurbsMultiForm free(forms);
  RemoveKnot(free);
  bipar.SetGlobal(&free, AlongU);
}

// A form, and three others that were made of it.
template <class Form> void ForEachDeformation(const Form& initial, auto action) {
  Form moved(initial), shorter(initial);
  Move(moved, 3, {0.1, -0.2, 0.3});
  RemoveKnot(shorter);
  // Copied after the knot is gone and before the action runs, so this form has both fewer knots
  // and a moved point.
  Form both(shorter);
  Move(both, 2, {0.3, 0, 0});
  for (Form* deformed : {&moved, &shorter, &both}) action(*deformed);
}

// The initial form is taken by value: callers hold it as const, but the measure needs a mutable
// one.
void ExpectBound(auto initial, auto& deformed) {
  const double least = DistanceBetween(initial, deformed);
  double previous = HUGE_VAL;
  // Each factor is twice the one before, and a finer subdivision must not loosen the bound.
  // HUGE_VAL lets the first factor pass the upper check.
  for (const int factor : {1, 2, 4, 8}) {
    const double bound = DistanceOf(initial, deformed, KnotInsertion, {.factor = factor});
    EXPECT_GE(bound, least - 1e-12);
    EXPECT_LE(bound, previous + 1e-12);
    // Leaving out the arcs that did not change must not lose the largest distance, so this result
    // has to stay a bound as well.
    EXPECT_GE(DistanceOf(initial, deformed, KnotInsertion, {.factor = factor, .deformedArcsOnly = true}),
              least - 1e-12);
    previous = bound;
  }
}

HyxFrFNurbsMultiForm CurveInPlane(const std::vector<HyxMathPoint>& points) {
  HyxFrFNurbsMultiForm curve;
  const HyxKnotVector knots(static_cast<int>(points.size()) - 1);
  curve.Set(points.data(), false, &knots, 2, 1, nullptr, nullptr);
  return curve;
}

HyxFrFNurbsBipar Square(int degree = 1, int level = 0) {
  std::vector<HyxMathPoint> points;
  // The counter is a double so that the division keeps its fraction: degree 3 gives rows at 0,
  // 1/3, 2/3 and 1. With rows evenly spaced, the point at (u, v) is (u, v, 0) whatever the degree.
  for (double i = 0; i <= degree; ++i)
    for (const double j : {0, 1}) points.emplace_back(i / degree, j, 0);
  return FreeBiparOf(BiparOf(BezierKnots(degree + 1), BezierKnots(2), points, {}, level));
}

}

TEST(MaxDistance, KnotInsertionNeverFallsBelowTheDistance) {
  ForEachRandomForm([](HyxMathNurbsMultiForm& form, std::mt19937&) {
    if (form.IsRational()) return;
    const HyxFrFNurbsMultiForm initial(form);
    ForEachDeformation(initial, [&](HyxFrFNurbsMultiForm& deformed) { ExpectBound(initial, deformed); });
  });
  ForEachRandomBipar([](HyxMathNurbsBipar& bipar) {
    if (bipar.IsRational()) return;
    const HyxFrFNurbsBipar initial = FreeBiparOf(bipar);
    ForEachDeformation(initial, [&](HyxFrFNurbsBipar& deformed) { ExpectBound(initial, deformed); });
  });
}

TEST(MaxDistance, KnotInsertionComesNearTheDistanceOfCubics) {
  std::mt19937 random(5);
  for (int turn = 0; turn < 20; ++turn) {
    SCOPED_TRACE(turn);
    HyxFrFNurbsMultiForm initial(RandomForm(random, RandomKnots(random, 3, turn % 2 != 0), false));
    // Built on the knots of the initial form, so that one parameter is valid for both and knot
    // insertion accepts the pair.
    HyxFrFNurbsMultiForm deformed(RandomForm(random, *initial.GetKnotVector(), false));
    double distance = 0;
    const auto knots = initial.GetKnotVector()->Knots();
    // About a thousand samples can miss the peak but cannot exceed it. The bound may therefore be
    // larger than this distance, though by no more than half.
    for (double ratio = 0; ratio <= 1; ratio += 0.001) {
      const double t = std::lerp(knots.front(), knots.back(), ratio);
      distance = std::max(distance, PointAt(initial, t).DistanceTo(PointAt(deformed, t)));
    }
    EXPECT_LE(DistanceOf(initial, deformed, KnotInsertion, {.factor = 5}), 1.5 * distance);
  }
}

// The inner knots are nearer to each other than the tolerance for knots of their size.
TEST(MaxDistance, OfFormsWithTinyArcsStaysWithinTheirPoints) {
  constexpr double middle = 1e6;
  const std::vector<int> multiplicities = {2, 1, 1, 2};
  const HyxKnotVector knots = KnotsOf(1, {0, middle + 6e-7, middle + 1.3e-6, 2e6}, multiplicities);
  const HyxKnotVector otherKnots = KnotsOf(1, {0, middle + 1.5e-7, middle + 2e-7, 2e6}, multiplicities);
  // At degree 1 the curve reaches its second control point, the only one away from the origin, at
  // the first inner knot. No point between control points is farther than 1, so a larger result
  // would mean that insertion on the tiny arcs left their hull.
  HyxFrFNurbsMultiForm initial(FormOf(knots, {{0, 0, 0}, {1, 0, 0}, {0, 0, 0}, {0, 0, 0}}, {}, GetNuvQelLevel()));
  HyxFrFNurbsMultiForm deformed(FormOf(otherKnots, std::vector<HyxMathPoint>(4)));
  for (const int factor : {1, 5000}) EXPECT_EQ(DistanceOf(initial, deformed, KnotInsertion, {.factor = factor}), 1);
}

TEST(MaxDistance, OfAShiftIsItsLength) {
  // The length is the root of 0.09 + 0.16 + 1.44 = 1.69, which is 1.3.
  const HyxMathVector shift(0.3, -0.4, 1.2);
  for (const int mode : {Sampling, KnotInsertion}) {
    ForEachRandomForm([&](HyxMathNurbsMultiForm& form, std::mt19937&) {
      HyxFrFNurbsMultiForm initial(form), deformed(form);
      // Must come before the shift: two equal forms have to give exactly 0, without a tolerance.
      EXPECT_EQ(DistanceOf(initial, deformed, mode), 0);
      MoveAll(deformed, shift);
      EXPECT_NEAR(DistanceOf(initial, deformed, mode, {.factor = 3}), 1.3, 1e-12);
    });
    ForEachRandomBipar([&](HyxMathNurbsBipar& bipar) {
      HyxFrFNurbsBipar initial = FreeBiparOf(bipar), deformed(initial);
      MoveAll(deformed, shift);
      EXPECT_NEAR(DistanceOf(initial, deformed, mode, {.factor = 3}), 1.3, 1e-12);
    });
  }
}

// The first form that can be measured chooses the common knots, and later ones are measured on them.
TEST(MaxDistance, ServesManyDeformedForms) {
  std::mt19937 random(1);
  // The multiplicities add up to 12, which makes 8 control points at degree 3. RemoveKnot reduces
  // the double knot at 2, so that it stays as a simple one.
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2, 3, 4}, {4, 1, 2, 1, 4});
  HyxFrFNurbsMultiForm initial(RandomForm(random, knots, false, 1, GetNuvQelLevel()));
  HyxFrFNurbsMultiForm longer(initial);
  // Inserting a knot does not change the curve, so its distance is 0, but 0.3 is not among the
  // knots of the initial form.
  longer.KnotInsertion(0.3, 1, 0);
  HyxFrFNurbsMultiForm elsewhere(initial);
  // The range becomes 0 to 9 instead of 0 to 4. This form is refused, and the refusal must not
  // spoil the runs that follow.
  elsewhere.ChangeParametricSpace(0, 9);
  HyxNurbsMaxDistance measure(&initial, KnotInsertion);
  measure.SetIsoparametricalMaxDistanceComputation(&elsewhere, 2, 0, 0);
  EXPECT_EQ(measure.Run(), 1);
  ForEachDeformation(initial, [&](HyxFrFNurbsMultiForm& deformed) {
    measure.SetIsoparametricalMaxDistanceComputation(&deformed, 2, 0, 0);
    ASSERT_EQ(measure.Run(), 0);
    // A new measure has to agree to the last bit, so nothing of the earlier deformed forms may
    // linger in the reused one.
    EXPECT_EQ(measure.GetMaxDistance(), DistanceOf(initial, deformed, KnotInsertion, {.factor = 2}));
  });
  // Taken while the last deformation is still the result. The copy must keep that distance
  // although the original goes on to other forms.
  const HyxNurbsMaxDistance copy(measure);
  measure.SetIsoparametricalMaxDistanceComputation(&longer, 2, 0, 0);
  EXPECT_EQ(measure.Run(), 1);
  // The same form is refused with 0 as the last argument and accepted with 1, as its extra knot
  // does not fit the common knots already in use.
  measure.SetIsoparametricalMaxDistanceComputation(&longer, 2, 0, 1);
  EXPECT_EQ(measure.Run(), 0);
  EXPECT_NEAR(measure.GetMaxDistance(), 0, 1e-14);
  EXPECT_GT(copy.GetMaxDistance(), 0.1);
}

TEST(MaxDistance, StopsAtTheFirstDistanceAboveTheMaximum) {
  const HyxKnotVector knots = KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2});
  HyxFrFNurbsMultiForm initial(FormOf(knots, std::vector<HyxMathPoint>(4)));
  // At the knots 0, 1, 2 and 3 the distances are 1, 3, 9 and 0. With a maximum of 2 the run ends
  // at 3, the first one above it, while the exact run goes on to 9.
  HyxFrFNurbsMultiForm deformed(FormOf(knots, {{1, 0, 0}, {3, 0, 0}, {9, 0, 0}, {0, 0, 0}}));
  HyxNurbsMaxDistance measure(&initial, KnotInsertion);
  measure.SetIsoparametricalMaxDistanceComputation(&deformed, 1, 0, 0);
  for (const bool comparesKnotsFirst : {false, true}) {
    // The setting stays in the measure, so both runs of the second round use it.
    if (comparesKnotsFirst) measure.SetChangedKnotNumbers(0, nullptr);
    for (const bool isExact : {false, true}) {
      measure.SetMaximumDeviation(2, isExact);
      EXPECT_EQ(measure.Run(), 0);
      EXPECT_EQ(measure.GetMaxDistance(), isExact ? 9 : 3);
    }
  }
}

TEST(MaxDistance, IsFoundWhateverTheMaximum) {
  HyxFrFNurbsMultiForm initial(FormOf(KnotsOf(1, {0, 1}, {2, 2}), {{0, 0, 0}, {1, 0, 0}})), deformed(initial);
  MoveAll(deformed, {0, 0, 9});
  for (const bool slides : {false, true}) {
    HyxNurbsMaxDistance measure(&initial, KnotInsertion);
    measure.SetSlidingConvergenceMode(slides);
    // Comparisons with NAN are false, so no distance counts as above the maximum, and the result
    // must still be found. The shift is at right angles to the line, which makes it 9 with sliding
    // too.
    measure.SetMaximumDeviation(NAN, 0);
    measure.SetIsoparametricalMaxDistanceComputation(&deformed, 1, 0, 0);
    EXPECT_EQ(measure.Run(), 0);
    EXPECT_EQ(measure.GetMaxDistance(), 9);
  }
}

TEST(MaxDistance, RefusesWhatItCannotMeasure) {
  std::mt19937 random(1);
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2}, {4, 1, 4});
  const auto formOn = [&](const HyxKnotVector& vector, int formCount = 1) {
    return HyxFrFNurbsMultiForm(RandomForm(random, vector, false, formCount));
  };
  HyxFrFNurbsMultiForm initial = formOn(knots), broken(initial), empty;
  Move(broken, 2, {0, NAN, 0});
  HyxFrFNurbsMultiForm otherRange = formOn(KnotsOf(3, {0, 1, 3}, {4, 1, 4}));
  HyxFrFNurbsMultiForm moreKnots = formOn(KnotsOf(3, {0, 1.5, 2}, {4, 1, 4}));
  HyxFrFNurbsMultiForm otherDegree = formOn(KnotsOf(2, {0, 1, 2}, {3, 1, 3}));
  HyxFrFNurbsMultiForm twoForms = formOn(knots, 2);
  // Knot insertion needs the same range, degree and inner knots, so it refuses all six. Sampling
  // evaluates both forms and copes with the three that differ in those alone, but not with NAN, an
  // empty form or another number of forms.
  const struct {
    const char* name;
    HyxFrFNurbsMultiForm* deformed;
    bool canBeSampled;
  } cases[] = {{"broken", &broken, false},           {"empty", &empty, false},
               {"other range", &otherRange, true},   {"more knots", &moreKnots, true},
               {"other degree", &otherDegree, true}, {"two forms", &twoForms, false}};
  for (const auto& [name, deformed, canBeSampled] : cases) {
    SCOPED_TRACE(name);
    DistanceOf(initial, *deformed, KnotInsertion, {.expected = 1});
    DistanceOf(initial, *deformed, Sampling, {.expected = !canBeSampled});
  }
  // Two forms are refused here even when they are compared with themselves.
  HyxNurbsMaxDistance severalForms(&twoForms, KnotInsertion);
  severalForms.SetIsoparametricalMaxDistanceComputation(&twoForms, 1, 0, 0);
  severalForms.SetChangedKnotNumbers(0, nullptr);
  EXPECT_EQ(severalForms.Run(), 1);

  // Two points per form make two forms, which are the opposite sides of the surface. All points
  // coincide, so the plain distance can be measured, and the run fails once the check of the
  // border is switched on.
  const HyxMathNurbsMultiForm sides = FormOf(BezierKnots(2), std::vector<HyxMathPoint>(4));
  HyxFrFNurbsBipar withoutTolerance;
  for (const int direction : {AlongU, AlongV}) withoutTolerance.SetGlobal(&sides, direction);
  HyxNurbsMaxDistance ofBorder(&withoutTolerance, KnotInsertion);
  ofBorder.SetIsoparametricalMaxDistanceComputation(&withoutTolerance, 1, 0, 0);
  EXPECT_EQ(ofBorder.Run(), 0);
  ofBorder.ActivateG1BoundaryCheck();
  EXPECT_EQ(ofBorder.Run(), 1);
}

TEST(MaxDistance, RaisesTheBiparOfLowerDegree) {
  for (const bool raisesInitial : {false, true}) {
    HyxFrFNurbsBipar flat = Square(1, GetNuvQelLevel()), bent = Square(3, GetNuvQelLevel());
    // The bound is the distance between control points, here 1, once both have degree 3. The
    // surface itself rises by no more than 4/9, at u = 1/3.
    Move(bent, 2, {0, 0, 1});
    HyxFrFNurbsBipar &initial = raisesInitial ? flat : bent, &deformed = raisesInitial ? bent : flat;
    EXPECT_NEAR(DistanceOf(initial, deformed), 1, 1e-14);
    // The run raises the caller's own surface, whether it is the initial or the deformed one.
    EXPECT_EQ(flat.GetDegreeU(), 3);
  }
  HyxFrFNurbsBipar flat = Square(1), bent = Square(3);
  DistanceOf(flat, bent, KnotInsertion, {.expected = 1});   // at the oldest level
}

// The surface is the same all along V, so it makes no difference that the arcs along V have fewer samples.
TEST(MaxDistance, SlidesOnlyNearARemovedKnot) {
  // With 15 rows on 13 simple knots the degree along U is 3. RemoveKnot takes away the knot at
  // index 6, whose value is 6.
  const HyxKnotVector knots(false, 13, std::vector<double>({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}).data(), 2);
  std::vector<HyxMathPoint> points;
  for (double i = 0; i < 15; ++i)
    for (const double y : {0, 1}) points.emplace_back(i, y, std::sin(i));
  HyxFrFNurbsBipar initial = FreeBiparOf(BiparOf(knots, BezierKnots(2), points)), deformed(initial);
  RemoveKnot(deformed);
  double distances[2];
  for (const bool deformedArcsOnly : {false, true}) {
    HyxNurbsMaxDistance measure(&initial, KnotInsertion);
    measure.SetSlidingConvergenceMode(1);
    measure.SetIsoparametricalMaxDistanceComputation(&deformed, 5, deformedArcsOnly, 0);
    EXPECT_EQ(measure.Run(), 0);
    distances[deformedArcsOnly] = measure.GetMaxDistance();
    unsigned char *u, *v;
    measure.GetBrokenTol(u, v);
    EXPECT_EQ(u[0], 0);
    // Arcs are counted from 0, so this one runs from 5 to 6 and ends at the removed knot, while
    // the first arc is too far away to change.
    EXPECT_EQ(u[5], 1);
  }
  EXPECT_GT(distances[0], 0.01);
  // The distance arises near the removed knot, so skipping the unchanged arcs must give the same
  // result.
  EXPECT_NEAR(distances[0], distances[1], 1e-9);
}

// The support is twice as wide as its parameters.
TEST(MaxDistance, OfCurvesOnASupportIsMeasuredInSpace) {
  HyxFrFNurbsMultiForm initial = CurveInPlane({{0, 0.5, 0}, {1, 0.5, 0}});
  HyxFrFNurbsMultiForm deformed = CurveInPlane({{0, 0.5, 0}, {0.75, 0.5, 0}});
  HyxFrFNurbsBipar support = Square();
  // The product is not assigned: the operator scales the support in place. The ends of the curves,
  // 0.25 apart in parameters, are then 0.5 apart in space.
  support * 2;
  for (const int mode : {Sampling, KnotInsertion}) {
    HyxNurbsMaxDistance measure(&initial, mode);
    measure.SetIsoparametricalMaxDistanceComputation(&deformed, 1, 0, 0);
    EXPECT_EQ(measure.Run(), 0);
    EXPECT_EQ(measure.GetMaxDistance(), 0.25);
    measure.SetSupport(&support);
    EXPECT_EQ(measure.Run(), 0);
    EXPECT_DOUBLE_EQ(measure.GetMaxDistance(), 0.5);

    // This run ends at the knots.
    HyxNurbsMaxDistance atKnots(&initial, mode);
    atKnots.SetIsoparametricalMaxDistanceComputation(&deformed, 1, 0, 0);
    atKnots.SetSupport(&support);
    atKnots.SetChangedKnotNumbers(0, nullptr);
    // The distance is 0 at the first knot and 0.5 at the last, which is beyond this maximum.
    atKnots.SetMaximumDeviation(0.1, 0);
    EXPECT_EQ(atKnots.Run(), 0);
    EXPECT_DOUBLE_EQ(atKnots.GetMaxDistance(), 0.5);
  }
}

TEST(MaxDistance, FindsTheLargestTurnAtTheBorder) {
  // The second form alone turns, by half a right angle at its end.
  const HyxKnotVector knots = KnotsOf(1, {0, 1}, {2, 2});
  // The points alternate between the forms. The second form runs from (9, 0, 0) to (9, 5, 0), and
  // after the deformation to (14, 5, 0), which turns it by 45 degrees.
  HyxFrFNurbsMultiForm initial(FormOf(knots, {{0, 0, 0}, {9, 0, 0}, {1, 0, 0}, {9, 5, 0}}));
  HyxFrFNurbsMultiForm deformed(FormOf(knots, {{0, 0, 0}, {9, 0, 0}, {1, 0, 0}, {14, 5, 0}}));
  HyxNurbsMaxDistance ofCurves(&initial, Sampling);
  ofCurves.ActivateG1BoundaryCheck();
  ofCurves.SetIsoparametricalMaxDistanceComputation(&deformed, 1, 0, 0);
  // Before a run the deviation is -1, which stands for no turn measured.
  EXPECT_EQ(ofCurves.GetG1Deviation(), -1);
  EXPECT_EQ(ofCurves.Run(), 0);
  EXPECT_DOUBLE_EQ(ofCurves.GetG1Deviation(), HyxPI / 4);

  // One border is lifted, as high as the next row of control points is away.
  HyxFrFNurbsBipar flat = Square(2), lifted(flat);
  Move(lifted, 3, {0, 0, 0.5});
  HyxNurbsMaxDistance ofBipars(&flat, KnotInsertion);
  ofBipars.ActivateG1BoundaryCheck();
  ofBipars.SetIsoparametricalMaxDistanceComputation(&lifted, 1, 0, 0);
  EXPECT_EQ(ofBipars.Run(), 0);
  EXPECT_DOUBLE_EQ(ofBipars.GetG1Deviation(), HyxPI / 4);
}

TEST(MaxDistance, ClosedFormsOfASinglePointDoNotTurn) {
  // A single point has no tangent, so there is no angle to compare and the deviation must remain
  // -1 rather than become 0 or NAN.
  const HyxKnotVector ring = KnotsOf(1, {0, 1}, {1, 1}, true);
  HyxFrFNurbsMultiForm curve(FormOf(ring, {{1, 2, 3}}));
  HyxFrFNurbsBipar bipar = FreeBiparOf(BiparOf(ring, ring, {{1, 2, 3}}));
  const auto turnOf = [](auto& form) {
    HyxNurbsMaxDistance measure(&form, KnotInsertion);
    measure.ActivateG1BoundaryCheck();
    measure.SetIsoparametricalMaxDistanceComputation(&form, 1, 0, 0);
    EXPECT_EQ(measure.Run(), 0);
    return measure.GetG1Deviation();
  };
  EXPECT_EQ(turnOf(curve), -1);
  EXPECT_EQ(turnOf(bipar), -1);
}

TEST(MaxDistance, ChecksThePointsThatASurfaceMustKeep) {
  HyxFrFNurbsBipar flat = Square(), tilted(flat);
  Move(tilted, 2, {0, 0, 0.1});   // by 0.1 at u = 1, and so by nearly 6 degrees
  HyxMathSetOfPointsND middle(2, 1), triple(3, 1);
  const double parameters[] = {0.5, 0.5, 0.5};
  middle.AddPoint(parameters);
  triple.AddPoint(parameters);
  const HyxMathPoint place(0.5, 0.5, 0);
  const HyxMathVector down(0, 0, -1);
  const HyxMathPoint* places[] = {&place};
  const HyxMathVector* normals[] = {&down};
  // In the middle the surface is lifted by 0.05, between the two tolerances. Its normal turns by
  // atan(0.1), about 5.7 degrees, just below the limit of 6.
  const double tight = 0.04, wide = 0.06, degrees6 = HyxPI / 30;
  // The given normal points down while that of the square points up, so the passing case shows
  // that the sign does not matter. Without an angle the tilt is too much, even though the place is
  // within its tolerance.
  const struct {
    const char* name;
    const HyxMathSetOfPointsND* parameters;
    const HyxMathPoint** places;
    const HyxMathVector** normals;
    const double *tolerance, *angle;
    int status, passes;
  } cases[] = {{"near", &middle, places, nullptr, &wide, nullptr, 0, 1},
               {"far", &middle, places, nullptr, &tight, nullptr, 0, 0},
               {"normal", &middle, nullptr, normals, nullptr, &degrees6, 0, 1},
               {"other normal", &middle, places, normals, &wide, nullptr, 0, 0},
               {"nothing to keep", &middle, nullptr, nullptr, nullptr, nullptr, 1, 1},
               {"no pairs", &triple, places, nullptr, nullptr, nullptr, 1, 1}};
  for (const int mode : {Sampling, KnotInsertion}) {
    for (const auto& points : cases) {
      SCOPED_TRACE(points.name);
      HyxNurbsMaxDistance measure(&flat, mode);
      measure.SetIsoparametricalMaxDistanceComputation(&tilted, 1, 0, 0);
      const auto add = [&] {
        return measure.AddMeasurePoints(points.parameters, points.places, points.normals, points.tolerance,
                                        points.angle);
      };
      // Adding succeeds even for input that cannot be checked. The run is what reports it.
      EXPECT_EQ(add(), 0);
      EXPECT_EQ(measure.Run(), points.status);
      EXPECT_EQ(measure.GetStatusOnSpecificsMeasurePoints(), points.passes);
      const bool isMeasured = points.status == 0 && points.passes;
      // When a point is not kept, the run still returns 0 but leaves the distance at 0, so callers
      // have to ask for the status of the points as well.
      EXPECT_DOUBLE_EQ(measure.GetMaxDistance(), isMeasured ? 0.1 : 0);
      if (points.passes) continue;
      // After a failed check new points are refused once, and the next run measures the distance
      // without any.
      EXPECT_EQ(add(), 1);
      EXPECT_EQ(measure.Run(), 0);   // the points are forgotten
      EXPECT_DOUBLE_EQ(measure.GetMaxDistance(), 0.1);
    }
  }
}
