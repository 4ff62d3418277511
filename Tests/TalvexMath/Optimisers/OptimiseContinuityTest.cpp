#include "ErrorOf.h"
#include "HyxCrvEvalCommand.h"
#include "Optimised.h"
#include "Talvex/WithSetting.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include "TalvexMath/PipeForms.h"
#include <algorithm>

namespace {

std::vector<double> EvenKnots(int arcCount) {
  std::vector<double> knots;
  for (int i = 0; i <= arcCount; ++i) knots.push_back(2 * std::numbers::pi * i / arcCount);
  return knots;
}

// DistanceBetween takes too long for curves of a thousand arcs.
double DistanceBetweenLong(const Curves& a, const Curves& b) {
  const auto pointOf = [](const Curves& curve, double t) {
    double local;
    int arc;
    curve.GetKnotVector()->ConvertGlobalToLocalParameter(t, local, arc);
    HyxMathPoint point;
    curve.Eval(local, arc, HyxCrvEvalCommand::EvalPoint, &point, nullptr, nullptr);
    return point;
  };
  const auto knots = a.GetKnotVector()->Knots();
  double largest = 0;
  for (size_t arc = 1; arc < knots.size(); ++arc) {
    for (const double ratio : {0.0, 0.25, 0.5, 0.75}) {
      const double t = std::lerp(knots[arc - 1], knots[arc], ratio);
      largest = std::max(largest, pointOf(a, t).DistanceTo(pointOf(b, t)));
    }
  }
  return largest;
}

// One more knot in every second arc.
std::vector<double> MoreKnots(const HyxKnotVector& knots) {
  std::vector<double> more;
  for (int arc = 0; arc < knots.GetNumberOfArcs(); arc += 2)
    more.push_back(std::lerp(knots.Knots()[arc], knots.Knots()[arc + 1], 0.4));
  return more;
}

}

TEST(OptimiseContinuity, ThinsCurvesAsMuchAsTheToleranceAllows) {
  for (const auto& configuration : {Old(), Newest()}) {
    const struct {
      const char* name;
      Curves curve;
      double tolerance;
      int mostPoints;
    } cases[] = {{"measured", MeasuredCurve(1000, configuration.get()), 1e-3, 60},
                 {"measured, fine", MeasuredCurve(1000, configuration.get()), 1e-4, 100},
                 {"foreign", ForeignCurve(configuration.get()), 1e-3, 24},
                 {"foreign, fine", ForeignCurve(configuration.get()), 1e-4, 30}};
    for (const auto& [name, curve, tolerance, mostPoints] : cases) {
      SCOPED_TRACE(testing::Message() << name << ", level " << configuration->GetLevel());
      const Result<Curves> thinned = Optimised(curve, tolerance);
      ASSERT_EQ(thinned.status, 0);
      EXPECT_LE(thinned.form->GetNumberOfCPs(), mostPoints);
      EXPECT_LE(thinned.deformation, tolerance);
      EXPECT_DOUBLE_EQ(thinned.ratio, thinned.deformation / tolerance);
      EXPECT_LE(DistanceBetweenLong(curve, *thinned.form), thinned.deformation + 1e-11);
    }
  }
}

TEST(OptimiseContinuity, ThinsARationalSurface) {
  for (const auto& [tolerance, mostPoints] : {std::pair(1e-3, 24), {1e-4, 30}}) {
    for (const auto& configuration : {Old(), Newest()}) {
      const Surface surface = ForeignSurface(configuration.get());
      const Result<Surface> thinned = Optimised(surface, tolerance);
      ASSERT_EQ(thinned.status, 0);
      EXPECT_EQ(thinned.form->GetNumberOfCPsU(), 3);
      EXPECT_LE(thinned.form->GetNumberOfCPsV(), mostPoints);
      EXPECT_LE(DistanceBetween(surface, *thinned.form), 1.2 * tolerance);
    }
  }
}

TEST(OptimiseContinuity, TakesOutTheKnotsThatWereInsertedAndNoOthers) {
  ForEachRandomForm([](const HyxMathNurbsMultiForm& form, std::mt19937&) {
    const Curves original(form);
    const HyxKnotVector& knots = *original.GetKnotVector();
    if (knots.GetDegree() > 6) return;
    Curves refined(original);
    const std::vector<double> more = MoreKnots(knots);
    const std::vector<int> once(more.size(), 1);
    refined.MultipleKnotInsertion(more.data(), once.data(), static_cast<int>(more.size()), 1e-9);
    const Result<Curves> thinned = Optimised(refined, 1e-7);
    ASSERT_EQ(thinned.status, 0);
    EXPECT_EQ(MultiplicitiesOf(*thinned.form->GetKnotVector()), MultiplicitiesOf(knots));
  });
  ForEachRandomBipar([](const HyxMathNurbsBipar& bipar) {
    const Surface original = FreeBiparOf(bipar);
    Surface refined(original);
    for (const int direction : {AlongU, AlongV}) {
      const std::vector<double> more = MoreKnots(KnotsAlong(original, direction));
      const std::vector<int> once(more.size(), 1);
      refined.MultipleKnotInsertion(more.data(), once.data(), static_cast<int>(more.size()), direction, nullptr);
    }
    const Result<Surface> thinned = Optimised(refined, 1e-7);
    ASSERT_EQ(thinned.status, 0);
    for (const int direction : {AlongU, AlongV}) {
      EXPECT_EQ(MultiplicitiesOf(KnotsAlong(*thinned.form, direction)),
                MultiplicitiesOf(KnotsAlong(original, direction)));
    }
  });
}

// Some knots can't simply lose their copies. From the newer levels on, each makes way for two others.
TEST(OptimiseContinuity, ReachesTheObjectiveBesideKnotsThatCantLoseTheirCopies) {
  const auto configuration = Newest();
  const Curves arcs = PipeArcs(EvenKnots(32), 3, configuration.get());
  const auto twiceContinuous = [](Optimiser& optimiser) { optimiser.SetObjectiveContinuity(2); };
  const Result<Curves> smooth = Optimised(arcs, 1e-4, twiceContinuous);
  ASSERT_EQ(smooth.status, 0);
  EXPECT_EQ(LargestInnerMultiplicity(*smooth.form), 1);
  EXPECT_GT(smooth.form->GetKnotVector()->GetNumberOfKnots(), 33);
  EXPECT_LE(DistanceBetween(arcs, *smooth.form), smooth.deformation + 1e-11);
  EXPECT_LE(smooth.deformation, 1e-4);

  const Result<Curves> before = Optimised(PipeArcs(EvenKnots(32), 3, Old().get()), 1e-4, twiceContinuous);
  EXPECT_EQ(LargestInnerMultiplicity(*before.form), 2);

  // Knots to keep stay in their places, with all copies.
  const std::vector<int> toKeep{3, 7, 8, 25};
  const Result<Curves> kept = Optimised(arcs, 1e-4, [&](Optimiser& optimiser) {
    twiceContinuous(optimiser);
    optimiser.SetKnotsToKeep(static_cast<int>(toKeep.size()), toKeep.data(), U);
  });
  for (const int rank : toKeep) EXPECT_EQ(MultiplicityAt(*kept.form, arcs.GetKnotVector()->Knots()[rank]), 3) << rank;
}

TEST(OptimiseContinuity, KeepsTheEndsThatAreImposed) {
  const auto configuration = Newest();
  const struct {
    Curves curve;
    int objective, mostPoints;
  } cases[] = {{MeasuredCurve(250, configuration.get()), -1, 110},
               {PipeArcs(EvenKnots(32), 3, configuration.get()), 2, 45}};
  for (const auto& [curve, objective, mostPoints] : cases) {
    const Result<Curves> thinned = Optimised(curve, 1e-4, [order = objective](Optimiser& optimiser) {
      optimiser.SetImposedBoundaryContinuity(1, 2, U);
      optimiser.SetObjectiveContinuity(order);
    });
    EXPECT_LE(thinned.form->GetNumberOfCPs(), mostPoints);
    const auto endsOf = [](const Curves& form) {
      const int last = form.GetKnotVector()->GetNumberOfArcs();
      const double length = form.GetKnotVector()->Knots()[last] - form.GetKnotVector()->Knots()[last - 1];
      std::array<HyxMathVector, 3> derivatives;   // the first at both ends, and the second at the end
      HyxMathPoint unused;
      HyxMathVector unusedToo;
      form.Eval(0, 1, HyxCrvEvalCommand::EvalUpToSecondDerivative, &unused, &derivatives[0], &unusedToo);
      form.Eval(length, last, HyxCrvEvalCommand::EvalUpToSecondDerivative, &unused, &derivatives[1], &derivatives[2]);
      return derivatives;
    };
    const auto before = endsOf(curve), after = endsOf(*thinned.form);
    for (int i = 0; i < 3; ++i) EXPECT_LT((after[i] - before[i]).Norm(), 1e-9 * (1 + before[i].Norm())) << i;
  }
}

TEST(OptimiseContinuity, KeepsTheDirectionAtTheBorderIfAsked) {
  const auto configuration = Newest();
  const Curves curve = MeasuredCurve(250, configuration.get());
  const auto turnOf = [&](const Curves& form) {
    const auto legOf = [](const Curves& any) { return any.GetOneControlPoint(2, 1) - any.GetOneControlPoint(1, 1); };
    return legOf(curve).AngleTo(legOf(form));
  };
  constexpr double angle = 1e-4;
  EXPECT_GT(turnOf(*Optimised(curve, 0.01).form), angle);
  const Result<Curves> checked =
      Optimised(curve, 0.01, [](Optimiser& optimiser) { optimiser.ActivateG1BoundaryCheck(angle); });
  EXPECT_LE(turnOf(*checked.form), angle);
  EXPECT_LT(checked.form->GetNumberOfCPs(), 252);
}

// Even samples over the whole range would miss the two short arcs in the middle.
TEST(OptimiseContinuity, SeesABumpOfARationalCurveInAShortArc) {
  const auto configuration = Newest();
  constexpr double tolerance = 0.001;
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
  EXPECT_LE(DistanceBetween(line, *thinned.form), 1.2 * tolerance);
}

TEST(OptimiseContinuity, EndsWithAnyToleranceAndAnyCoordinates) {
  const auto configuration = Newest();
  Curves spoiled = PipeArcs(EvenKnots(8), 3, configuration.get());
  spoiled.SetOneControlPoint(7, 1, {NAN, 0, 0});
  Curves huge = PipeArcs(EvenKnots(8), 3, configuration.get());
  huge.SetOneControlPoint(7, 1, {1e300, 0, 0});
  for (const Curves& curve : {PipeArcs(EvenKnots(8), 3, configuration.get()), spoiled, huge}) {
    for (const double tolerance : std::initializer_list<double>{0, -1e-4, -2, 1e12, NAN, HUGE_VAL}) {
      const int inner = 4;
      const Result<Curves> result = Optimised(curve, tolerance, [&](Optimiser& optimiser) {
        optimiser.SetObjectiveContinuity(2);
        optimiser.SetKnotsToKeep(1, &inner, U);
      });
      EXPECT_FALSE(std::isnan(result.ratio)) << tolerance;
      EXPECT_FALSE(std::isnan(result.deformation)) << tolerance;
      if (!result.form) continue;
      EXPECT_EQ(MultiplicityAt(*result.form, curve.GetKnotVector()->Knots()[inner]), 3) << tolerance;
    }
  }
}

TEST(OptimiseContinuity, RefusesWhatItCantUse) {
  Curves arcs = PipeArcs(EvenKnots(8), 3, Newest().get());
  const std::unique_ptr<Optimiser> optimiser = std::unique_ptr<Optimiser>(CreateGeneral(arcs, 0.1));
  const auto keyOf = [](auto action) { return HyxRequired(Caught(action).get()).GetId(); };
  constexpr unsigned refused = 0x20002;
  EXPECT_EQ(keyOf([] { CreateBiparOptimiseContinuity(nullptr, 1); }), refused);
  EXPECT_EQ(keyOf([] { CreateMultiFormOptimiseContinuity(nullptr, Forced); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetKnotsToKeep(-1, nullptr, U); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetKnotsToKeep(1, nullptr, V); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetImposedBoundaryContinuity(3, 0, U); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetImposedBoundaryContinuity(0, -1, U); }), refused);
  EXPECT_EQ(keyOf([&] { optimiser->SetImposedBoundaryContinuity(0, 0, 2); }), refused);
}

TEST(OptimiseContinuity, MeasuresCurvesOnASurfaceInSpace) {
  const auto configuration = Newest();
  // A unit in the plane is ten in space, so the same bump costs ten times as much.
  const Surface wide =
      FreeBiparOf(BiparOf(BezierKnots(2), BezierKnots(2), {{0, 0, 0}, {0, 10, 0}, {10, 0, 0}, {10, 10, 0}}));
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2}, {4, 3, 4});
  const std::vector<HyxMathPoint> points = {{0, 0, 0},   {0.2, 0, 0}, {0.4, 0, 0}, {0.5, 0.01, 0},
                                            {0.6, 0, 0}, {0.8, 0, 0}, {1, 0, 0}};
  Curves curve;
  curve.SetSoftwareConfiguration(configuration.get());
  curve.Set(points.data(), 0, &knots, 2, 1, nullptr, nullptr);
  EXPECT_EQ(Optimised(curve, 0.02).form->GetNumberOfCPs(), 4);
  Surface support(wide);
  const Result<Curves> onSupport =
      Optimised(curve, 0.02, [&](Optimiser& optimiser) { optimiser.SetSupport(&support); });
  EXPECT_GT(onSupport.form->GetNumberOfCPs(), 4);
  EXPECT_LE(onSupport.deformation, 0.02);
}

TEST(OptimiseContinuity, CanTakeAllSpareCopiesOfASurfaceAtOnce) {
  const WithSetting atOnce(&HyxSettings::OptimiseContinuity_BiparSlidingMode, 1);
  const Surface surface = ForeignSurface(Newest().get());
  const Result<Surface> thinned = Optimised(surface, 1e-3, [](Optimiser& optimiser) {
    optimiser.SetKeepSegmentation(1);
    optimiser.SetObjectiveContinuity(3);   // one more than the arcs have
  });
  ASSERT_EQ(thinned.status, 0);
  EXPECT_EQ(thinned.form->GetKnotVectorV()->GetNumberOfKnots(), 33);
  EXPECT_LT(thinned.form->GetNumberOfCPsV(), 6 + 3 * 31);
  EXPECT_LE(DistanceBetween(surface, *thinned.form), 1.2e-3);
}

TEST(OptimiseContinuity, WarnsOfAMissingConfiguration) {
  Curves arcs = PipeArcs(EvenKnots(8), 3, nullptr);
  Capture trace(HyxQelOutput::GetOut());
  std::unique_ptr<Optimiser>(CreateGeneral(arcs, 0.1));
  EXPECT_TRUE(
      trace.Take().starts_with(" WARNING NO CONFIG Defined for HyxOptimiseContinuityImpl::ApplyConfig --> CAUTION"));
}

TEST(ForcedContinuity, GivesInnerKnotsTheObjectiveWhateverThatCosts) {
  const Curves arcs = PipeArcs(EvenKnots(4), 3, nullptr);   // all inner knots have three copies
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
    EXPECT_EQ(result.ratio, -1);
    EXPECT_GT(result.deformation, 0);
    EXPECT_LE(DistanceBetween(arcs, *result.form), result.deformation + 1e-11);
  }
  for (const std::vector<int>& wrong : {std::vector{0}, {4}, {-3}, {99}, {2, 1}}) {
    const auto keep = [&](Optimiser& optimiser) {
      optimiser.SetKnotsToKeep(static_cast<int>(wrong.size()), wrong.data(), U);
    };
    EXPECT_EQ(Optimised(arcs, Forced, keep).status, 1) << wrong.front();
  }
}

TEST(ForcedContinuity, WorksAlongBothDirections) {
  const Surface surface = ForeignSurface(Newest().get());
  const Result<Surface> result =
      Optimised(surface, Forced, [](Optimiser& optimiser) { optimiser.SetKeepSegmentation(1); });
  ASSERT_EQ(result.status, 0);
  EXPECT_EQ(result.form->GetNumberOfCPsU(), 3);
  EXPECT_EQ(result.form->GetNumberOfCPsV(), 6 + 3 * 31);
}
