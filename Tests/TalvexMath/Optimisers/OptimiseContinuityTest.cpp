/*
 * Tests the optimisers that thin curves and surfaces by taking knot copies away, within a
 * tolerance or, with Forced in its place, whatever that costs. Optimised and Globally get the
 * original, the tolerance and a function that sets the options, and return the status, the new
 * form, the ratio and the deformation. The original remains for comparison, so the tests can
 * measure the distance themselves and hold it against the deformation reported. Options have to be
 * set before the run, and lists of knots to keep hold ranks in the original vector.
 */
#include "ErrorOf.h"
#include "HyxCrvEvalCommand.h"
#include "Optimised.h"
#include "Talvex/WithSetting.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include <algorithm>

namespace {

// Returns arcCount + 1 values from 0 to a full turn, so 8 arcs give steps of a quarter of pi.
// There must be at least one arc, as the count is the divisor.
std::vector<double> EvenKnots(int arcCount) {
  std::vector<double> knots;
  for (int i = 0; i <= arcCount; ++i) knots.push_back(2 * std::numbers::pi * i / arcCount);
  return knots;
}

// Another curve, with the same control points. Its weights lie between 1 / spread and spread.
Curves WithWeights(const Curves& curve, double spread) {
  std::vector<double> weights;
  // The sine keeps the exponent between -1 and 1, and the small step lets neighbouring weights
  // differ only a little.
  for (int i = 0; i < curve.GetNumberOfCPs(); ++i) weights.push_back(std::pow(spread, std::sin(0.05 * i)));
  // Takes as many points as there are weights, which is enough for a single curve only.
  const std::vector<HyxMathPoint> points(curve.GetControlPoints(), curve.GetControlPoints() + weights.size());
  return Curves(FormOf(*curve.GetKnotVector(), points, weights, curve.GetSoftwareConfiguration()->GetLevel()));
}

}

// Some knots can't simply lose their copies. From the newer levels on, each makes way for two others.
TEST(OptimiseContinuity, ReachesTheObjectiveBesideKnotsThatCantLoseTheirCopies) {
  const auto configuration = Newest();
  const Curves arcs = RoughArcs(configuration.get());
  const auto twiceContinuous = [](Optimiser& optimiser) { optimiser.SetObjectiveContinuity(2); };
  const Result<Curves> smooth = Optimised(arcs, 1e-4, twiceContinuous);
  ASSERT_EQ(smooth.status, 0);
  EXPECT_EQ(LargestInnerMultiplicity(*smooth.form), 1);
  EXPECT_GT(smooth.form->GetKnotVector()->GetNumberOfKnots(), 33);
  // The deformation reported has to be an upper bound of the distance measured here, apart from
  // rounding.
  EXPECT_LE(DistanceBetween(arcs, *smooth.form), smooth.deformation + 1e-11);
  EXPECT_LE(smooth.deformation, 1e-4);

  const Result<Curves> before = Optimised(RoughArcs(Old().get()), 1e-4, twiceContinuous);
  // The old rules have no such replacement, so some knot keeps a second copy in spite of the
  // objective.
  EXPECT_EQ(LargestInnerMultiplicity(*before.form), 2);

  // Knots to keep stay in their places, with all copies.
  const std::vector<int> toKeep{3, 7, 8, 25};
  const Result<Curves> kept = Optimised(arcs, 1e-4, [&](Optimiser& optimiser) {
    twiceContinuous(optimiser);
    optimiser.SetKnotsToKeep(static_cast<int>(toKeep.size()), toKeep.data(), U);
  });
  // The objective alone would leave one copy of each of these. Their ranks may have changed, so
  // they are found by value.
  for (const int rank : toKeep) EXPECT_EQ(MultiplicityAt(*kept.form, arcs.GetKnotVector()->Knots()[rank]), 3) << rank;
}

TEST(OptimiseContinuity, FollowsTheRulesOfItsConfiguration) {
  constexpr int old = 5000, later = HyxQelVersionLevel_OptimizeContinuity_LocalEstimator, newest = GetNuvQelLevel();
  // The level goes into the configuration of the curve, and the optimiser takes its rules from
  // there. Curve and tolerance are the same for each level, so a different count comes from the
  // rules alone.
  const auto countLeft = [](int level) {
    const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
    return Optimised(MeasuredCurve(1000, configuration.get(), 3e-4), 1e-3).form->GetNumberOfCPs();
  };
  // Has to be counted before the setting below is made, as it is what the other counts are
  // compared with.
  const int byLaterRules = countLeft(later);
  EXPECT_NEAR(countLeft(old), 405, 4);
  EXPECT_NEAR(byLaterRules, 400, 4);
  EXPECT_LE(countLeft(newest), 100);
  const WithSetting asLater(&HyxSettings::HyxOptimise_Level, 1);
  // With the setting, the level of the configuration no longer matters: the old and the newest
  // level must give exactly the count of the later rules.
  for (const int level : {old, later, newest}) EXPECT_EQ(countLeft(level), byLaterRules) << level;
}

TEST(OptimiseContinuity, KeepsTheEndsThatAreImposed) {
  const auto configuration = Newest();
  const struct {
    Curves curve;
    double tolerance;
    int objective, mostPoints;
  } cases[] = {{MeasuredCurve(250, configuration.get()), 1e-4, -1, 110},
               {MeasuredCurve(1000, configuration.get(), 3e-4), 1e-3, -1, 100},
               {RoughArcs(configuration.get()), 1e-4, 2, 45},
               {WithWeights(MeasuredCurve(250, configuration.get()), 1.3), 1e-4, -1, 110},
               {WithWeights(MeasuredCurve(250, configuration.get()), 1000), 10, -1, 110}};
  for (const auto& [curve, tolerance, objective, mostPoints] : cases) {
    const Result<Curves> thinned = Optimised(curve, tolerance, [order = objective](Optimiser& optimiser) {
      // The first derivative is imposed at the start, and the first two at the end. The different
      // orders would show if the two ends were mixed up.
      optimiser.SetImposedBoundaryContinuity(1, 2, U);
      optimiser.SetObjectiveContinuity(order);
    });
    EXPECT_LE(thinned.form->GetNumberOfCPs(), mostPoints);
    const auto endsOf = [](const Curves& form) {
      const int last = form.GetKnotVector()->GetNumberOfArcs();
      // Eval counts its parameter from the start of the arc, and arcs from 1. The end of the curve
      // is therefore the length of the last arc, in that arc.
      const double length = form.GetKnotVector()->Knots()[last] - form.GetKnotVector()->Knots()[last - 1];
      std::array<HyxMathVector, 3> derivatives;   // the first at both ends, and the second at the end
      HyxMathPoint unused;
      HyxMathVector unusedToo;
      // The second derivative at the start is thrown away, because it isn't imposed there and may
      // change.
      form.Eval(0, 1, HyxCrvEvalCommand::EvalUpToSecondDerivative, &unused, &derivatives[0], &unusedToo);
      form.Eval(length, last, HyxCrvEvalCommand::EvalUpToSecondDerivative, &unused, &derivatives[1], &derivatives[2]);
      return derivatives;
    };
    const auto before = endsOf(curve), after = endsOf(*thinned.form);
    // The bound is relative for long derivatives and absolute for those near zero, where a purely
    // relative one would allow nothing.
    for (int i = 0; i < 3; ++i) EXPECT_LT((after[i] - before[i]).Norm(), 1e-9 * (1 + before[i].Norm())) << i;
  }
}

TEST(OptimiseContinuity, KeepsTheDirectionAtTheBorderIfAsked) {
  const auto configuration = Newest();
  const Curves curve = MeasuredCurve(250, configuration.get());
  // The first leg of the control polygon gives the direction in which a clamped curve starts, so
  // the angle between the two legs is how far the border has turned.
  const auto turnOf = [&](const Curves& form) {
    const auto legOf = [](const Curves& any) { return any.GetOneControlPoint(2, 1) - any.GetOneControlPoint(1, 1); };
    return legOf(curve).AngleTo(legOf(form));
  };
  constexpr double angle = 1e-4;
  // Without the check the same tolerance turns the border further than the angle. Otherwise the
  // loop below would prove nothing.
  EXPECT_GT(turnOf(*Optimised(curve, 0.01).form), angle);
  for (const int slides : {0, 1}) {
    const Result<Curves> checked = Optimised(curve, 0.01, [=](Optimiser& optimiser) {
      optimiser.ActivateG1BoundaryCheck(angle);
      optimiser.SetSlidingMode(slides);
    });
    EXPECT_LE(turnOf(*checked.form), angle);
    // Keeping the direction must not mean that nothing is removed at all.
    EXPECT_LT(checked.form->GetNumberOfCPs(), 252);
  }
}

// Even samples over the whole range would miss the two short arcs in the middle.
TEST(OptimiseContinuity, SeesABumpOfARationalCurveInAShortArc) {
  const auto configuration = Newest();
  constexpr double tolerance = 0.001;
  // The two raised points lift the short arc by 3/4 of their height in its middle, which is 1.5 *
  // tolerance. All weights are 1, so the form has weights but the shape of a polynomial curve.
  Curves line(FormOf(KnotsOf(3, {0, 8, 8.001, 16}, {4, 3, 3, 4}),
                     {{0, 0, 0},
                      {3, 0, 0},
                      {5, 0, 0},
                      {8, 0, 0},
                      {8.0003, 2 * tolerance, 0},
                      {8.0007, 2 * tolerance, 0},
                      {8.001, 0, 0},
                      {11, 0, 0},
                      {13, 0, 0},
                      {16, 0, 0}},
                     {1, 1, 1, 1, 1, 1, 1, 1, 1, 1}, configuration->GetLevel()));
  const Result<Curves> thinned = Optimised(line, tolerance);
  // A flattened bump would be 1.5 * tolerance away and fail here.
  EXPECT_LE(DistanceBetween(line, *thinned.form), 1.2 * tolerance);
}

TEST(OptimiseContinuity, EndsWithAnyToleranceAndAnyCoordinates) {
  const auto configuration = Newest();
  Curves spoiled = PipeArcs(EvenKnots(8), 3, configuration.get());
  spoiled.SetOneControlPoint(7, 1, {NAN, 0, 0});
  Curves huge = PipeArcs(EvenKnots(8), 3, configuration.get());
  huge.SetOneControlPoint(7, 1, {1e300, 0, 0});
  for (const Curves& curve : {PipeArcs(EvenKnots(8), 3, configuration.get()), spoiled, huge}) {
    // No tolerance, negative ones, one that allows everything, and two that aren't finite: each
    // has to come to an end, with usable numbers.
    for (const double tolerance : std::initializer_list<double>{0, -1e-4, -2, 1e12, NAN, HUGE_VAL}) {
      for (const bool isGlobal : {false, true}) {
        SCOPED_TRACE(testing::Message() << tolerance << (isGlobal ? ", global" : ""));
        // The optimiser gets the address of this rank, so it is declared outside the function that
        // sets the options. Rank 4 of the nine knots is the one in the middle.
        const int inner = 4;
        const auto setOptions = [&](Optimiser& optimiser) {
          optimiser.SetObjectiveContinuity(2);
          optimiser.SetKnotsToKeep(1, &inner, U);
        };
        const Result<Curves> result =
            isGlobal ? Globally(curve, tolerance, 3, setOptions) : Optimised(curve, tolerance, setOptions);
        EXPECT_FALSE(std::isnan(result.ratio));
        EXPECT_FALSE(std::isnan(result.deformation));
        // A run may fail and return no form. If there is one, the kept knot must still have its
        // three copies, although the objective of 2 asks for one.
        if (result.form) { EXPECT_EQ(MultiplicityAt(*result.form, curve.GetKnotVector()->Knots()[inner]), 3); }
      }
    }
  }
}

TEST(OptimiseContinuity, RefusesWhatItCantUse) {
  Curves arcs = PipeArcs(EvenKnots(8), 3, Newest().get());
  const std::unique_ptr<Optimiser> optimiser = std::unique_ptr<Optimiser>(CreateGeneral(arcs, 0.1));
  // Gives the identifier of the exception that the action throws. An action that throws nothing
  // has none to give.
  const auto keyOf = [](auto action) { return HyxRequired(Caught(action).get()).GetId(); };
  constexpr unsigned refused = 0x20002;
  EXPECT_EQ(keyOf([] { CreateBiparOptimiseContinuity(nullptr, 1); }), refused);
  EXPECT_EQ(keyOf([] { CreateMultiFormOptimiseContinuity(nullptr, Forced); }), refused);
  // A negative count is refused even without a list to read.
  EXPECT_EQ(keyOf([&] { optimiser->SetKnotsToKeep(-1, nullptr, U); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetKnotsToKeep(1, nullptr, V); }), refused);
  // An order of 2 is accepted in the test of imposed ends, so 3 is the first one too high.
  EXPECT_EQ(keyOf([&] { optimiser->SetImposedBoundaryContinuity(3, 0, U); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetImposedBoundaryContinuity(0, -1, U); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetImposedBoundaryContinuity(0, 0, 2); }), refused);
}

TEST(OptimiseContinuity, FailsForAnEmptyForm) {
  const Capture quiet(HyxQelOutput::GetOut());
  Curves noCurves;
  Surface noSurface;
  // An empty form is no reason to refuse the creation, only the run fails, with status 1. All
  // three optimisers exist before the first one runs, and each is deleted at the end of its turn.
  for (Optimiser* const optimiser :
       {CreateGeneral(noCurves, 0.1), CreateGeneral(noSurface, Forced), CreateGlobal(noCurves, 0.1, 5)})
    EXPECT_EQ(std::unique_ptr<Optimiser>(optimiser)->Run(), 1);
}

TEST(OptimiseContinuity, MeasuresCurvesOnASurfaceInSpace) {
  const auto configuration = Newest();
  // A unit in the plane is ten in space, so the same bump costs ten times as much.
  constexpr double scale = 10, tolerance = 0.02;
  // The four corners stretch the unit square of u and v to ten by ten in space.
  const Surface wide = FreeBiparOf(
      BiparOf(BezierKnots(2), BezierKnots(2), {{0, 0, 0}, {0, scale, 0}, {scale, 0, 0}, {scale, scale, 0}}));
  // The knot 1 has three copies, so the curve passes through the fourth point, the one that is
  // 0.01 off the straight line.
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2}, {4, 3, 4});
  const std::vector<HyxMathPoint> points = {{0, 0, 0},   {0.2, 0, 0}, {0.4, 0, 0}, {0.5, 0.01, 0},
                                            {0.6, 0, 0}, {0.8, 0, 0}, {1, 0, 0}};
  const std::vector<double> weights(points.size(), 1);
  for (const bool isRational : {false, true}) {
    Curves curve;
    curve.SetSoftwareConfiguration(configuration.get());
    curve.Set(points.data(), isRational, &knots, 2, 1, isRational ? weights.data() : nullptr, nullptr);
    // This has the same shape with another degree and other control points. As a reference it must
    // lead to the same limits as none at all.
    Curves raised(curve);
    raised.IncreaseDegree(1);
    // In the plane the bump of 0.01 is within the tolerance of 0.02, so the inner knot goes and
    // one cubic arc with 4 points remains.
    EXPECT_EQ(Optimised(curve, tolerance).form->GetNumberOfCPs(), 4);
    for (Curves* reference : {static_cast<Curves*>(nullptr), &raised}) {
      SCOPED_TRACE(testing::Message() << (isRational ? "rational" : "") << (reference ? " with a reference" : ""));
      Surface support(wide);
      const Result<Curves> onSupport = Optimised(curve, tolerance, [&](Optimiser& optimiser) {
        optimiser.SetSupport(&support);
        optimiser.SetReferenceMultiForm(reference);
      });
      // In space the bump is 0.1 high, five times the tolerance, so a single arc is no longer
      // enough.
      EXPECT_GT(onSupport.form->GetNumberOfCPs(), 4);
      EXPECT_LE(onSupport.deformation, tolerance);
      // The support is flat and stretches both directions alike, so the distance in space is ten
      // times that in the plane. One percent is left for the measurement.
      EXPECT_LE(scale * DistanceBetween(curve, *onSupport.form), 1.01 * tolerance);
    }
  }
}

// A flat face may have any range of u and v. That changes neither where its curves are smooth, nor how far their ends
// turn.
TEST(OptimiseContinuity, SmoothsAndTurnsCurvesOnASurfaceAsTheyLieInSpace) {
  const auto configuration = Newest();
  // Scales the curve into the range of the face and drops z. The result has two coordinates and no
  // weights, so it stands only for flat curves that aren't rational.
  const auto shadowOf = [&](const Curves& curve, double u, double v) {
    std::vector<HyxMathPoint> points;
    for (int i = 1; i <= curve.GetNumberOfCPs(); ++i) {
      const HyxMathPoint point = curve.GetOneControlPoint(i, 1);
      points.emplace_back(u * point.x, v * point.y, 0);
    }
    Curves shadow;
    shadow.SetSoftwareConfiguration(configuration.get());
    shadow.Set(points.data(), 0, curve.GetKnotVector(), 2, 1, nullptr, nullptr);
    return shadow;
  };
  const Curves arcs = RoughArcs(configuration.get()), measured = MeasuredCurve(250, configuration.get());
  constexpr double angle = 1e-4, size = 25;
  for (const auto& [u, v] : {std::pair(1.0, 1.0), {0.01, 0.01}, {0.01, 100.0}}) {
    SCOPED_TRACE(testing::Message() << u << ", " << v);
    // The face undoes the scaling: with u = 0.01 an x of 10 becomes 0.1, and in a range from -0.25
    // to 0.25 that lies at 10 in space again. The curve in space is thus the same for each pair.
    Surface face = FreeBiparOf(BiparOf(BezierKnots(2, -u * size, u * size), BezierKnots(2, -v * size, v * size),
                                       {{-size, -size, 0}, {-size, size, 0}, {size, -size, 0}, {size, size, 0}}));
    const Result<Curves> smooth = Optimised(shadowOf(arcs, u, v), 1e-4, [&](Optimiser& optimiser) {
      optimiser.SetSupport(&face);
      optimiser.SetObjectiveContinuity(2);
    });
    // The limits are the same for each range of the face, also for the last one, where u is
    // stretched and v is squeezed.
    EXPECT_EQ(LargestInnerMultiplicity(*smooth.form), 1);
    EXPECT_LE(smooth.form->GetNumberOfCPs(), 45);

    const Result<Curves> checked = Optimised(shadowOf(measured, u, v), 0.01, [&](Optimiser& optimiser) {
      optimiser.SetSupport(&face);
      optimiser.ActivateG1BoundaryCheck(angle);
    });
    // The angle has to be measured in space. With u and v scaled differently, an angle between the
    // scaled curves would be another one.
    const Curves inSpace = shadowOf(*checked.form, 1 / u, 1 / v), before = shadowOf(measured, 1, 1);
    const auto legOf = [](const Curves& any) { return any.GetOneControlPoint(2, 1) - any.GetOneControlPoint(1, 1); };
    EXPECT_LE(legOf(before).AngleTo(legOf(inSpace)), 1.001 * angle);
    EXPECT_LT(inSpace.GetNumberOfCPs(), 100);
  }
}

TEST(OptimiseContinuity, KeepsTheMeasurePointsOfASurface) {
  const auto configuration = Newest();
  constexpr int count = 20;
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < count; ++i)
    for (int j = 0; j < count; ++j) points.emplace_back(i, j, 3 * std::sin(0.4 * i) * std::cos(0.3 * j));
  std::vector<double> knots;
  // The knots run from 0 to 17. These are 17 arcs, and with degree 3 they need 17 + 3 = 20 points
  // in each direction.
  for (int i = 0; i <= count - 3; ++i) knots.push_back(i);
  std::vector<int> multiplicities(knots.size(), 1);
  multiplicities.front() = multiplicities.back() = 4;
  const Surface wavy = FreeBiparOf(BiparOf(KnotsOf(3, knots, multiplicities), KnotsOf(3, knots, multiplicities), points,
                                           {}, configuration->GetLevel()));

  const double places[][2] = {{5.5, 5.5}, {10.2, 3.3}, {12.5, 16.5}};
  HyxMathSetOfPointsND parameters(2, 3);
  std::vector<HyxMathPoint> targets;
  std::vector<const HyxMathPoint*> targetPointers;
  // All targets have to be in the vector before the next loop takes their addresses, because a
  // growing vector may move its elements.
  for (const auto& [u, v] : places) targets.push_back(PointAt(wavy, u, v));
  for (int i = 0; i < 3; ++i) {
    parameters.AddPoint(places[i]);
    targetPointers.push_back(&targets[i]);
  }
  // Measures at the parameters themselves, not at the nearest point of the surface, so sliding
  // along the surface counts as a distance too.
  const auto farthest = [&](const Surface& surface) {
    double distance = 0;
    for (int i = 0; i < 3; ++i)
      distance = std::max(distance, targets[i].DistanceTo(PointAt(surface, places[i][0], places[i][1])));
    return distance;
  };

  // The measure points may move a fiftieth of what the rest of the surface may.
  constexpr double tolerance = 0.1, near = 0.002;
  const double tolerances[] = {near, near, near};
  const auto thinned = [&](double reach, int slides, const double* ofPoints) {
    return Optimised(wavy, reach, [&](Optimiser& optimiser) {
      optimiser.SetSlidingMode(slides);
      EXPECT_EQ(optimiser.AddMeasurePoints(&parameters, targetPointers.data(), nullptr, ofPoints, nullptr), 0);
    });
  };
  for (const int slides : {0, 1}) {
    // Without tolerances of their own the points may move as far as all others.
    const Result<Surface> free = thinned(tolerance, slides, nullptr), kept = thinned(tolerance, slides, tolerances);
    // Shows that the points do move further if they have no tolerances of their own, so that the
    // next check means something.
    EXPECT_GT(farthest(*free.form), near);
    EXPECT_LE(farthest(*kept.form), near);
    EXPECT_LT(kept.form->GetNumberOfCPsU(), count);
    // The rest of the surface still uses more than the narrow tolerance, which therefore holds for
    // the points only.
    EXPECT_GT(kept.deformation, near);
  }
  // Here they can't be kept, and don't disturb the measure.
  const Result<Surface> forced = thinned(Forced, 0, tolerances);
  // The deformation must remain a bound for the whole surface, even where the measure points have
  // moved too far.
  EXPECT_GE(forced.deformation, DistanceBetween(wavy, *forced.form));
}

TEST(OptimiseContinuity, LetsPointsSlideAlongTheOriginalIfAsked) {
  // The place on this straight line grows with a speed that jumps at each knot.
  Curves line(FormOf(KnotsOf(3, {0, 1, 2, 3}, {4, 3, 3, 4}), {{0, 0, 0},
                                                              {1, 0, 0},
                                                              {2, 0, 0},
                                                              {3, 0, 0},
                                                              {8, 0, 0},
                                                              {13, 0, 0},
                                                              {18, 0, 0},
                                                              {20, 0, 0},
                                                              {22, 0, 0},
                                                              {24, 0, 0}}));
  line.SetSoftwareConfiguration(Newest().get());
  const auto countLeft = [&](int slides) {
    return Optimised(line, 1e-3, [=](Optimiser& optimiser) { optimiser.SetSlidingMode(slides); })
        .form->GetNumberOfCPs();
  };
  // The steps between the points are 1, 5 and 2 in the three arcs, so the speeds are 3, 15 and 6.
  // Compared at equal parameters, no knot can go without moving points along the line by more than
  // the tolerance.
  EXPECT_EQ(countLeft(0), 10);
  // Once points may slide, only the shape counts, and a straight line needs hardly any points.
  EXPECT_LE(countLeft(1), 5);
}

TEST(OptimiseContinuity, MeasuresFromAReference) {
  const auto configuration = Newest();
  constexpr double tolerance = 1e-3;
  Curves measured = MeasuredCurve(250, configuration.get());
  // This start has used up to a quarter of the tolerance already. What is removed next has to be
  // counted from the measured curve, not from here.
  const Curves thinned(*Optimised(measured, tolerance / 4).form);
  Curves raised(measured);
  // The degree changes the control points but not the shape, so both references must lead to the
  // same limits.
  raised.IncreaseDegree(2);
  for (Curves* reference : {&measured, &raised}) {
    const auto refer = [=](Optimiser& optimiser) { optimiser.SetReferenceMultiForm(reference); };
    for (const bool isGlobal : {false, true}) {
      const Result<Curves> more =
          isGlobal ? Globally(thinned, tolerance, 5, refer) : Optimised(thinned, tolerance, refer);
      ASSERT_EQ(more.status, 0);
      // The start must still have knots to lose, because three quarters of the tolerance or more
      // are left.
      EXPECT_LT(more.form->GetNumberOfCPs(), thinned.GetNumberOfCPs());
      EXPECT_LE(DistanceBetweenLong(measured, *more.form), 1.1 * more.deformation);
      EXPECT_LE(more.deformation, tolerance);
    }
    // What is too far away from the start stays as it is, and says so.
    const Result<Curves> far = Optimised(thinned, tolerance / 100, refer);
    EXPECT_TRUE(IsIdentical(*far.form, thinned));
    EXPECT_GT(far.deformation, tolerance / 100);
  }
}

TEST(OptimiseContinuity, CanTakeAllSpareCopiesOfASurfaceAtOnce) {
  const WithSetting atOnce(&HyxSettings::OptimiseContinuity_BiparSlidingMode, 1);
  const Surface surface = ForeignSurface(Newest().get());
  const Result<Surface> thinned = Optimised(surface, 1e-3, [](Optimiser& optimiser) {
    // The knots of the arcs must all stay, and only their spare copies may go.
    optimiser.SetKeepSegmentation(1);
    optimiser.SetObjectiveContinuity(3);   // one more than the arcs have
  });
  ASSERT_EQ(thinned.status, 0);
  EXPECT_EQ(thinned.form->GetKnotVectorV()->GetNumberOfKnots(), 33);
  // 33 knots are two ends and 31 inner ones. With three copies of each inner knot a clamped vector
  // of degree 5 has 6 + 3 * 31 = 99 points, so fewer mean that copies have gone.
  EXPECT_LT(thinned.form->GetNumberOfCPsV(), 6 + 3 * 31);
  EXPECT_LE(DistanceBetween(surface, *thinned.form), 1.2e-3);
}

TEST(OptimiseContinuity, WarnsOfAMissingConfiguration) {
  Curves arcs = PipeArcs(EvenKnots(8), 3, nullptr);
  Capture trace(HyxQelOutput::GetOut());
  // Creating the optimiser is enough for the warning. It is deleted at once and never runs.
  std::unique_ptr<Optimiser>(CreateGeneral(arcs, 0.1));
  EXPECT_TRUE(
      trace.Take().starts_with(" WARNING NO CONFIG Defined for HyxOptimiseContinuityImpl::ApplyConfig --> CAUTION"));
}

TEST(ForcedContinuity, GivesInnerKnotsTheObjectiveWhateverThatCosts) {
  const Curves arcs = PipeArcs(EvenKnots(4), 3, nullptr);   // all inner knots have three copies
  // Without the segmentation, inner knots go altogether, except those to keep, which come down to
  // 3 - objective copies: 1 for an objective of 2, 2 for C1 and none for C3. With it, all inner
  // knots come down to that number, and those to keep are left with all three copies.
  const struct {
    const char* name;
    bool keepsSegmentation;
    int objective;
    std::vector<int> toKeep, expected;
  } cases[] = {{"no knots", false, 2, {}, {4, 4}},         {"one kept", false, 2, {2}, {4, 1, 4}},
               {"one kept, C1", false, 1, {3}, {4, 2, 4}}, {"one kept, C3", false, 3, {3}, {4, 4}},
               {"all arcs", true, 2, {}, {4, 1, 1, 1, 4}}, {"all arcs, one kept whole", true, 2, {1}, {4, 3, 1, 1, 4}}};
  for (const auto& [name, keepsSegmentation, objective, toKeep, expected] : cases) {
    SCOPED_TRACE(name);
    const Result<Curves> result = Optimised(arcs, Forced, [&](Optimiser& optimiser) {
      optimiser.SetKeepSegmentation(keepsSegmentation);
      optimiser.SetObjectiveContinuity(objective);
      optimiser.SetKnotsToKeep(static_cast<int>(toKeep.size()), toKeep.data(), U);
    });
    ASSERT_EQ(result.status, 0);
    EXPECT_EQ(MultiplicitiesOf(*result.form->GetKnotVector()), expected);
    // Without a tolerance there is nothing to divide by, so the ratio is -1. The deformation is
    // still measured and has to bound the distance.
    EXPECT_EQ(result.ratio, -1);
    EXPECT_GT(result.deformation, 0);
    EXPECT_LE(DistanceBetween(arcs, *result.form), result.deformation + 1e-11);
  }
  // Refused are both ends, ranks outside the vector, and a list that doesn't ascend. Unlike a
  // negative count, they are found only in the run, which returns 1 and throws nothing.
  for (const std::vector<int>& wrong : {std::vector{0}, {4}, {-3}, {99}, {2, 1}}) {
    const auto keep = [&](Optimiser& optimiser) {
      optimiser.SetKnotsToKeep(static_cast<int>(wrong.size()), wrong.data(), U);
    };
    EXPECT_EQ(Optimised(arcs, Forced, keep).status, 1) << wrong.front();
  }
}

TEST(ForcedContinuity, TellsHowFarRandomFormsHaveMoved) {
  const auto check = [](const auto& original, bool isPeriodic) {
    const auto result = Optimised(original, Forced);
    // A closed form of a low degree can't do without all its inner knots.
    if (isPeriodic && result.status == 1) return;
    ASSERT_EQ(result.status, 0);
    // The deformation isn't required to bound the distance of rational forms. The comparison with
    // infinity still fails if the distance is NAN.
    const double bound = original.IsRational() ? HUGE_VAL : result.deformation + 1e-12;
    EXPECT_LE(DistanceBetween(original, *result.form), bound);
  };
  ForEachRandomForm([&](const HyxMathNurbsMultiForm& form, std::mt19937&) {
    check(Curves(form), form.GetKnotVector()->IsPeriodic() != 0);
  });
  ForEachRandomBipar([&](const HyxMathNurbsBipar& bipar) {
    // One periodic direction is enough for a surface to be allowed to fail.
    check(FreeBiparOf(bipar), bipar.GetKnotVectorU()->IsPeriodic() || bipar.GetKnotVectorV()->IsPeriodic());
  });
}

TEST(ForcedContinuity, WorksAlongBothDirections) {
  const Surface surface = ForeignSurface(Newest().get());
  const Result<Surface> result =
      Optimised(surface, Forced, [](Optimiser& optimiser) { optimiser.SetKeepSegmentation(1); });
  ASSERT_EQ(result.status, 0);
  // Along u the forced run leaves 3 points, while along v there are still as many as 31 inner
  // knots with three copies give at degree 5: 99. Mixed up directions would swap the two counts.
  EXPECT_EQ(result.form->GetNumberOfCPsU(), 3);
  EXPECT_EQ(result.form->GetNumberOfCPsV(), 6 + 3 * 31);
}
