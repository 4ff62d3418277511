/*
 * Tests the optimisers that smooth a whole curve or surface at once, and the sliding one, which
 * lets points move along a surface. The inputs are cubics cut into arcs or ruled surfaces made
 * from them, and most tests run them through Globally or Slid with a function that sets options
 * before the run. The checks then look at degree, multiplicities, control points and distance.
 * Others cover kept knots and border directions, inputs with nothing to do, repeated runs, and the
 * refusal of a null form.
 */
#include "ErrorOf.h"
#include "Optimised.h"
#include "Talvex/WithSetting.h"

namespace {

constexpr double tolerance = 0.001;
constexpr int maxDegree = 5;

// The result has length 1, so callers set the exact size of a displacement by multiplying it.
HyxMathVector RandomDirection(std::mt19937& random) {
  std::uniform_real_distribution<double> coordinate(-1, 1);
  HyxMathVector direction(coordinate(random), coordinate(random), coordinate(random));
  direction.Normalize();
  return direction;
}

// A cubic with two continuous derivatives, as another system hands it over: as Bezier arcs, and not quite exact.
Curves DisturbedCubic(int arcCount, HyxSoftwareConfiguration* configuration) {
  std::mt19937 random(1);
  std::vector<double> knots{0};
  // Every third arc is much shorter, which gives the knots 0, 2, 4, 4.3, 6.3 and so on, so that
  // the optimiser meets uneven arcs.
  for (int i = 1; i <= arcCount; ++i) knots.push_back(knots.back() + (i % 3 == 0 ? 0.3 : 2));
  std::vector<int> multiplicities(knots.size(), 1);
  // The ends have multiplicity 4, one more than the degree, and the arcCount - 1 inner knots have
  // 1. That adds up to arcCount + 7, and taking off degree + 1 leaves the arcCount + 3 control
  // points made below.
  multiplicities.front() = multiplicities.back() = 4;
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < arcCount + 3; ++i) points.push_back(HyxMathPoint(10 * i, 0, 0) + 20 * RandomDirection(random));
  Curves curve(FormOf(KnotsOf(3, knots, multiplicities), points));
  curve.SetSoftwareConfiguration(configuration);

  // Only the inner knots are cut, so the list starts at the second knot and has arcCount - 1
  // entries. This has to come before the disturbance, because moving the points of the uncut cubic
  // would leave it smooth.
  const std::vector<int> asArcs(arcCount - 1, 3);
  curve.MultipleKnotInsertion(knots.data() + 1, asArcs.data(), arcCount - 1, 0);
  for (int i = 1; i <= curve.GetNumberOfCPs(); ++i)
    curve.SetOneControlPoint(i, 1, curve.GetOneControlPoint(i, 1) + 0.01 * tolerance * RandomDirection(random));
  return curve;
}

constexpr double fine = 1e-4;   // where RoughArcs are hard to smooth

// The surface between a curve and the same curve moved, which runs along this direction.
Surface RuledAlong(int direction, const Curves& curve) {
  // The ruled surface has the curve along V at first, so only the U direction needs an exchange.
  Surface surface = RuledSurface(curve, HyxMathVector(0, 30, 10));
  if (direction == U) surface.ExchangeUV();
  return surface;
}

Result<Surface> Slid(const Surface& surface, double reach, auto setOptions) {
  return OptimisedBy([=](Surface& form) { return CreateSlidingBiparOptimiseContinuity(&form, 1, reach, maxDegree); },
                     surface, setOptions);
}

}

TEST(GlobalContinuity, RestoresWhatWasCutIntoArcsAndDisturbed) {
  constexpr int arcCount = 40;
  for (const auto& configuration : {Old(), Newest()}) {
    const Curves arcs = DisturbedCubic(arcCount, configuration.get());
    const Result<Curves> smooth = Globally(arcs, tolerance, maxDegree);
    ASSERT_EQ(smooth.status, 0);
    EXPECT_EQ(LargestInnerMultiplicity(*smooth.form), 1);
    // With 40 arcs and each inner knot single again, 43 control points are left, as many as the
    // cubic had before it was cut.
    EXPECT_EQ(smooth.form->GetNumberOfCPs(), arcCount + 3);
    EXPECT_LE(smooth.deformation, tolerance);
    EXPECT_DOUBLE_EQ(smooth.ratio, smooth.deformation / tolerance);
    EXPECT_LE(DistanceBetween(arcs, *smooth.form), smooth.deformation + 1e-10);
  }
}

TEST(GlobalContinuity, RaisesTheDegreeOnlyIfThatHelps) {
  // Degree minus multiplicity gives the continuity at a knot. The first two cases both reach two
  // continuous derivatives, as 3 - 1 and as 5 - 3, and the third has to settle for one, as 3 - 2,
  // because its degree may not rise.
  const struct {
    const char* name;
    HyxKept<HyxSoftwareConfiguration> configuration;
    int maxDegree, degree, largestMultiplicity;
  } cases[] = {{"may replace knots", Newest(), 5, 3, 1},
               {"keeps their places", Old(), 5, 5, 3},
               {"keeps its degree too", Old(), 3, 3, 2}};
  for (const auto& [name, configuration, highest, degree, largestMultiplicity] : cases) {
    SCOPED_TRACE(name);
    const Curves arcs = RoughArcs(configuration.get());
    const Result<Curves> smooth =
        Globally(arcs, fine, highest, [](Optimiser& optimiser) { optimiser.SetKeepSegmentation(1); });
    ASSERT_EQ(smooth.status, 0);
    EXPECT_EQ(smooth.form->GetKnotVector()->GetDegree(), degree);
    EXPECT_EQ(LargestInnerMultiplicity(*smooth.form), largestMultiplicity);
    EXPECT_LE(DistanceBetween(arcs, *smooth.form), smooth.deformation + 1e-11);
    EXPECT_LE(smooth.deformation, fine);
  }
}

// In the second run within, the knots to keep have other ranks.
TEST(GlobalContinuity, KeepsKnotsInAllRuns) {
  const auto configuration = Newest();
  const Curves arcs = RoughArcs(configuration.get());
  // These are ranks from 0 in the list of distinct knots. They include two neighbours, 7 and 8,
  // with a single arc between them.
  const std::vector<int> toKeep{3, 7, 8, 25};
  const auto expectKept = [&](const HyxKnotVector& before, const HyxKnotVector& after) {
    for (const int rank : toKeep) {
      // Ranks shift when other knots go, so the knot is looked up by its value, which must be
      // exactly the same. Multiplicity 3 in a cubic then shows that it was not smoothed either.
      const auto knot = std::ranges::find(after.Knots(), before.Knots()[rank]);
      ASSERT_NE(knot, after.Knots().end()) << rank;
      EXPECT_EQ(after.Multiplicities()[knot - after.Knots().begin()], 3) << rank;
    }
  };
  const Result<Curves> curves = Globally(arcs, fine, 3, Keep(toKeep, U));
  ASSERT_EQ(curves.status, 0);
  // Without this limit, a run that kept all knots would pass as well.
  EXPECT_LT(curves.form->GetNumberOfCPs(), 60);
  expectKept(*arcs.GetKnotVector(), *curves.form->GetKnotVector());
  // Curves that run along V also take what was given for U, if nothing was given for V.
  for (const auto& [direction, given] : {std::pair(U, U), {V, V}, {V, U}}) {
    const Surface ruled = RuledAlong(direction, arcs);
    const Result<Surface> slid = Slid(ruled, fine, Keep(toKeep, given));
    ASSERT_EQ(slid.status, 0);
    // KnotsAlong takes AlongU and AlongV, which are one higher than U and V.
    expectKept(KnotsAlong(ruled, direction + 1), KnotsAlong(*slid.form, direction + 1));
  }
}

TEST(GlobalContinuity, KeepsTheEndsOfARunThatSlides) {
  const Surface ruled = RuledAlong(V, RoughArcs(Newest().get()));
  const auto turnAtStart = [&](auto setOptions) {
    const Result<Surface> slid = Slid(ruled, tolerance, setOptions);
    // The step from the first to the second control point along V gives the direction in which the
    // surface starts, so its angle to the same step before the run tells how far the start has
    // turned.
    const auto legOf = [](const Surface& any) { return *any.GetOneControlPoint(1, 2) - *any.GetOneControlPoint(1, 1); };
    return legOf(ruled).AngleTo(legOf(*slid.form));
  };
  // First shows that the start does turn when nothing is imposed. Otherwise the checks with the
  // option would prove nothing.
  EXPECT_GT(turnAtStart(withoutOptions), 1e-6);
  for (const int given : {U, V}) {
    EXPECT_LT(turnAtStart([=](Optimiser& optimiser) { optimiser.SetImposedBoundaryContinuity(1, 1, given); }), 1e-9)
        << given;
  }
}

// A point may move along the surface, but not away from it.
TEST(GlobalContinuity, SlidesAlongRuledSurfaces) {
  const auto configuration = Newest();
  const Curves arcs = RoughArcs(configuration.get());
  // The same arcs at a speed that jumps a little at each joint.
  std::vector<double> knots{0};
  // The arcs get lengths 1 and 1.01 in turn, so the knots are 0, 1, 2.01, 3.01. The control points
  // stay, and with them the shape of each arc, while the speed changes by about one percent at the
  // joints.
  for (int arc = 0; arc < arcs.GetKnotVector()->GetNumberOfArcs(); ++arc)
    knots.push_back(knots.back() + 1 + 0.01 * (arc % 2));
  const HyxKnotVector vector = KnotsOf(3, knots, MultiplicitiesOf(*arcs.GetKnotVector()));
  Curves uneven(arcs);
  uneven.Set(arcs.GetControlPoints(), 0, &vector, 3, 1, nullptr, nullptr);

  // The curve lies on a pipe of radius 20 around the z axis and on one of radius 25 around the x
  // axis. The point (20, 0, 25) gives 0 and (20.001, 0, 25) gives 0.001. Measuring from the pipes,
  // and not from the old point at the same parameter, leaves movement along the curve free.
  const auto distanceFromPipes = [](const HyxMathPoint& point) {
    return std::max(std::abs(std::hypot(point.x, point.y) - 20), std::abs(std::hypot(point.y, point.z) - 25));
  };
  for (const int direction : {U, V}) {
    const Surface ruled = RuledAlong(direction, uneven);
    const auto countOf = [](const Surface& surface) { return surface.GetNumberOfCPsU() * surface.GetNumberOfCPsV(); };
    const Result<Surface> slid = Slid(ruled, tolerance, withoutOptions);
    ASSERT_EQ(slid.status, 0);
    EXPECT_LE(slid.deformation, tolerance);
    // The freedom to slide has to pay off: fewer than half the control points that the global
    // optimiser needs for the same surface and tolerance.
    EXPECT_LT(countOf(*slid.form), 0.5 * countOf(*Globally(ruled, tolerance, maxDegree).form));
    double farthest = 0;
    for (int i = 0; i <= 2000; ++i) {
      const double t = knots.back() * i / 2000;
      // The other parameter stays 0 to follow the edge that is the curve itself, since the
      // opposite edge was moved off the pipes.
      const HyxMathPoint onCurve = direction == U ? PointAt(*slid.form, t, 0) : PointAt(*slid.form, 0, t);
      farthest = std::max(farthest, distanceFromPipes(onCurve));
    }
    EXPECT_LE(farthest, 1.2 * tolerance);
  }
}

TEST(GlobalContinuity, AnswersACopyWhenThereIsNothingToDo) {
  const auto configuration = Newest();
  const auto keepArcs = [](Optimiser& optimiser) { optimiser.SetKeepSegmentation(1); };
  const Curves smooth = MeasuredCurve(20, configuration.get());
  const Result<Curves> copy = Globally(smooth, tolerance, maxDegree, keepArcs);
  EXPECT_TRUE(IsIdentical(*copy.form, smooth));
  EXPECT_EQ(copy.ratio, 0);

  // A sliding run then has only the curves to answer.
  Surface ruled = RuledAlong(V, smooth);
  const std::unique_ptr<Optimiser> sliding(CreateSlidingBiparOptimiseContinuity(&ruled, 1, tolerance, maxDegree));
  keepArcs(*sliding);
  // Here 0 means success although no surface was made, so callers must be ready for a null surface
  // and ask for the curves instead. The caller owns what it gets.
  EXPECT_EQ(sliding->Run(), 0);
  EXPECT_EQ(sliding->GetResultBipar(), nullptr);
  const std::unique_ptr<Curves> curves(sliding->GetResultMultiForm());
  EXPECT_EQ(curves->GetNumberOfForms(), 2);
}

TEST(GlobalContinuity, LeavesCurvesOnASurfaceAloneThatOnlyHaveCorners) {
  const std::vector<HyxMathPoint> points = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0},
                                            {4, 0, 0}, {5, 0, 0}, {6, 0, 0}};
  // The multiplicities add up to 11, which for a cubic means the seven points above. If the inner
  // knot goes, a single cubic arc with four points is left, so the counts 4 and 7 tell whether it
  // was removed.
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2}, {4, 3, 4});
  const auto countLeft = [&](const HyxKept<HyxSoftwareConfiguration>& configuration) {
    Curves corner;
    corner.SetSoftwareConfiguration(configuration.get());
    corner.Set(points.data(), 0, &knots, 2, 1, nullptr, nullptr);
    return Globally(corner, tolerance, maxDegree).form->GetNumberOfCPs();
  };
  EXPECT_EQ(countLeft(Old()), 4);
  EXPECT_EQ(countLeft(Newest()), 7);
  // Without a configuration the setting decides, so the same call answers 4 here and 7 once the
  // setting is 1.
  EXPECT_EQ(countLeft({}), 4);
  const WithSetting asNewest(&HyxSettings::HyxOptimise_CheckAllC0, 1);
  EXPECT_EQ(countLeft({}), 7);
}

TEST(GlobalContinuity, ComplainsOfOptionsThatItDoesNotPassOn) {
  Curves arcs = RoughArcs(Newest().get());
  // The optimiser is made before the capture starts, so nothing written during its creation can
  // satisfy the checks.
  const std::unique_ptr<Optimiser> optimiser(CreateGlobal(arcs, tolerance, maxDegree));
  Capture trace(HyxQelOutput::GetOut());
  EXPECT_EQ(optimiser->AddMeasurePoints(nullptr, nullptr, nullptr, nullptr, nullptr), 1);
  EXPECT_NE(trace.Take().find("check operator specifications"), std::string::npos);
  optimiser->SetDiscreetMeasureMode(1);
  EXPECT_NE(trace.Take().find("check operator specifications"), std::string::npos);
}

// The runs within share the angle, as they share the tolerance.
TEST(GlobalContinuity, KeepsTheDirectionAtTheBorderIfAsked) {
  const auto configuration = Newest();
  const Curves arcs = RoughArcs(configuration.get());
  const auto turnOf = [&](const Curves& form) {
    const auto legOf = [](const Curves& any) { return any.GetOneControlPoint(2, 1) - any.GetOneControlPoint(1, 1); };
    return legOf(arcs).AngleTo(legOf(form));
  };
  constexpr double reach = 0.01;
  const double turn = turnOf(*Globally(arcs, reach, maxDegree).form);
  // The limits are shares of the turn that occurs without the check, so each of them is stricter
  // than the free result and forces the optimiser to act.
  for (const double angle : {0.9 * turn, 0.5 * turn, 0.1 * turn}) {
    const Result<Curves> checked =
        Globally(arcs, reach, maxDegree, [=](Optimiser& optimiser) { optimiser.ActivateG1BoundaryCheck(angle); });
    ASSERT_EQ(checked.status, 0);
    EXPECT_LE(turnOf(*checked.form), angle);
  }
}

// A replay may run an optimiser more than once.
TEST(GlobalContinuity, GivesTheSameWhenItRunsAgain) {
  const auto configuration = Newest();
  Surface ruled = RuledAlong(V, RoughArcs(configuration.get()));
  const std::unique_ptr<Optimiser> optimisers[] = {
      std::unique_ptr<Optimiser>(CreateGeneral(ruled, fine)),
      std::unique_ptr<Optimiser>(CreateSlidingBiparOptimiseContinuity(&ruled, 1, fine, maxDegree))};
  for (const auto& optimiser : optimisers) {
    Keep({3, 7}, V)(*optimiser);
    EXPECT_EQ(optimiser->Run(), 0);
    // Both results are owned and deleted here, so each run must hand over a form of its own and
    // not the earlier one again.
    const std::unique_ptr<Surface> first(optimiser->GetResultBipar());
    EXPECT_EQ(optimiser->Run(), 0);
    const std::unique_ptr<Surface> second(optimiser->GetResultBipar());
    EXPECT_TRUE(IsIdentical(*first, *second));
  }
}

TEST(GlobalContinuity, NeedsAForm) {
  // The refusal has to come as an error from the creating function itself, before any run, and
  // with the same key for all three.
  const auto keyOf = [](auto action) { return HyxRequired(Caught(action).get()).GetId(); };
  constexpr unsigned refused = 0x20002;
  EXPECT_EQ(keyOf([] { CreateGlobalBiparOptimiseContinuity(nullptr, 1, maxDegree); }), refused);
  EXPECT_EQ(keyOf([] { CreateGlobalMultiFormOptimiseContinuity(nullptr, 1, maxDegree); }), refused);
  EXPECT_EQ(keyOf([] { CreateSlidingBiparOptimiseContinuity(nullptr, 1, 1, maxDegree); }), refused);
}
