/*
 * Tests how OptimiseContinuities and OptimiseDegree thin curves in place. The tests take a curve
 * with known spare knots, or a measured, random or rough one, run one of the modes on a copy, and
 * compare knots and distances with the original. OptimiseContinuities returns the deformation as a
 * ratio to the tolerance, OptimiseDegree as a distance. Knots to keep are named by their rank
 * before the run, so they have to be found by value afterwards.
 */
#include "ErrorOf.h"
#include "Optimised.h"
#include "Talvex/WithSetting.h"

namespace {

constexpr double tolerance = 1e-7;
constexpr int ByItself = 0, BySlidingOptimiser = 1, ByOptimiser = 2;   // the modes

// A cubic that needs single knots at 1 and 2. It also has two more copies of the knot 1, and single knots at 0.5 and
// 1.5.
Curves CurveWithMoreKnots() {
  std::mt19937 random(7);
  Curves curve(RandomForm(random, KnotsOf(3, {0, 1, 2, 3}, {4, 1, 1, 4}), false, 2, Newest()->GetLevel()));
  const double more[] = {0.5, 1, 1.5};
  const int multiplicities[] = {1, 3, 1};
  // The multiplicities are totals, not additions: the knot 1 ends with three copies. The vector is
  // then {0, 0.5, 1, 1.5, 2, 3} with the multiplicities {4, 1, 3, 1, 1, 4}, and the ranks to keep
  // in the tests below count in it.
  curve.MultipleKnotInsertion(more, multiplicities, 3, 0);
  return curve;
}

double Optimise(Curves& curves, double reach, int continuity, const std::vector<int>& toKeep, int mode) {
  const Capture quiet(HyxQelOutput::GetOut());
  return curves.OptimiseContinuities(reach, continuity, static_cast<int>(toKeep.size()), toKeep.data(), mode);
}

}

TEST(MultiFormOptimisation, TakesTheCopiesThatTheContinuityNames) {
  // In a cubic, a continuity of 1 or 2 takes only copies beyond 3 - continuity: the knot 1 goes
  // from three copies to two or one, and single knots stay. With 3 no copy is spared for its own
  // sake, but the single knots at 1 and 2 are needed for the shape. 0 takes whatever the tolerance
  // allows, and -1 takes nothing.
  const struct {
    int mode, continuity;
    std::vector<int> toKeep, expected;
  } cases[] = {{ByItself, 0, {}, {4, 1, 1, 4}},
               {ByItself, 1, {}, {4, 1, 2, 1, 1, 4}},
               {ByItself, 2, {}, {4, 1, 1, 1, 1, 4}},
               {ByItself, 3, {}, {4, 1, 1, 4}},
               {ByItself, -1, {}, {4, 1, 3, 1, 1, 4}},
               {ByItself, 0, {3}, {4, 1, 1, 1, 4}},   // by then the knot 1.5 has another rank
               {ByItself, 0, {1, 2}, {4, 1, 3, 1, 4}},
               {ByOptimiser, 0, {}, {4, 1, 1, 4}},
               {ByOptimiser, 2, {}, {4, 1, 1, 1, 1, 4}},
               {ByOptimiser, 0, {2, 3}, {4, 3, 1, 1, 4}},
               {BySlidingOptimiser, 0, {3}, {6, 3, 3, 3, 6}}};   // of degree 5
  for (const auto& [mode, continuity, toKeep, expected] : cases) {
    SCOPED_TRACE(testing::Message() << "mode " << mode << ", continuity " << continuity << ", " << toKeep.size()
                                    << " kept");
    const Curves original = CurveWithMoreKnots();
    Curves curves(original);
    const double ratio = Optimise(curves, tolerance, continuity, toKeep, mode);
    EXPECT_EQ(MultiplicitiesOf(*curves.GetKnotVector()), expected);
    // The ratio times the tolerance has to bound the real distance. The last term leaves room for
    // rounding where the ratio is close to zero.
    EXPECT_LE(DistanceBetween(original, curves), ratio * tolerance + 1e-13);
    // Only knots that the shape doesn't need may go, so hardly any of the tolerance is used.
    EXPECT_LT(ratio, 1e-3);
  }
}

TEST(MultiFormOptimisation, KeepsKnotsOfARealCurve) {
  const Curves original = MeasuredCurve(250, Newest().get());
  const std::vector<int> toKeep{3, 50, 51, 200};
  for (const int mode : {ByItself, BySlidingOptimiser, ByOptimiser}) {
    Curves curve(original);
    Optimise(curve, 0.001, 0, toKeep, mode);
    EXPECT_LT(curve.GetNumberOfCPs(), 70) << mode;
    for (const int rank : toKeep)
      EXPECT_GE(MultiplicityAt(curve, original.GetKnotVector()->Knots()[rank]), 1) << mode << ": " << rank;
  }
}

TEST(MultiFormOptimisation, ReachesTheContinuityAtRoughJoints) {
  Curves arcs = RoughArcs(Newest().get());
  // A ratio of at most 1 means that the tolerance was enough, even though each inner knot has come
  // down to a single copy.
  EXPECT_LE(Optimise(arcs, 1e-4, 2, {}, ByOptimiser), 1);
  EXPECT_EQ(LargestInnerMultiplicity(arcs), 1);
}

// Where points lie close, each knot by itself seems to cost nothing, but they can't all go at once.
TEST(MultiFormOptimisation, ThinsCurvesThroughManyPoints) {
  Curves curve = MeasuredCurve(4000, Newest().get());
  Optimise(curve, 0.001, 0, {}, ByItself);
  EXPECT_LE(curve.GetNumberOfCPs(), 40);
}

// The sliding optimiser starts by raising the degree.
TEST(MultiFormOptimisation, KeepsCurvesThatWouldOnlyBecomeHeavier) {
  const Curves original = MeasuredCurve(20, Newest().get());
  Curves curve(original);
  // The ratio is exactly 0 because the heavier result is dropped and the curve isn't touched.
  EXPECT_EQ(Optimise(curve, 0.001, 0, {}, BySlidingOptimiser), 0);
  EXPECT_TRUE(IsIdentical(curve, original));
}

TEST(MultiFormOptimisation, FollowsTheSetting) {
  const WithSetting byOptimiser(&HyxSettings::HyxNewOptimise, ByOptimiser);
  Curves curve = CurveWithMoreKnots();
  // By itself, a continuity of -1 would leave all the spare knots. That they go shows that the
  // setting wins over the mode in the call.
  Optimise(curve, tolerance, -1, {}, ByItself);
  EXPECT_EQ(MultiplicitiesOf(*curve.GetKnotVector()), (std::vector{4, 1, 1, 4}));
}

TEST(MultiFormOptimisation, IsWhatAnOptimiserDoesThatEmulatesIt) {
  const Capture quiet(HyxQelOutput::GetOut());
  Curves expected = CurveWithMoreKnots(), curve = expected;
  const double ratio = Optimise(expected, 0.5, 0, {3}, ByItself);
  const std::unique_ptr<Optimiser> optimiser(CreateMultiFormOptimiseContinuity_EmulateMultiFormFunction(&curve, 0.5));
  optimiser->SetObjectiveContinuity(0);
  Keep({3}, U)(*optimiser);
  // This optimiser works on the curve it was given. The result is therefore in that curve, and
  // there is no separate result form.
  EXPECT_EQ(optimiser->Run(), 0);
  EXPECT_TRUE(IsIdentical(curve, expected));
  EXPECT_DOUBLE_EQ(optimiser->GetDeformationRatio(), ratio);
  EXPECT_EQ(optimiser->GetResultMultiForm(), nullptr);
}

TEST(MultiFormOptimisation, EndsWithAnyToleranceAndAnyCoordinates) {
  Curves spoiled = CurveWithMoreKnots(), huge = spoiled;
  spoiled.SetOneControlPoint(4, 1, {NAN, 0, 0});
  // The square of 1e300 is beyond the range of a double, so lengths can become infinite although
  // the coordinate is finite.
  huge.SetOneControlPoint(4, 1, {1e300, 0, 0});
  for (const Curves& original : {CurveWithMoreKnots(), spoiled, huge}) {
    for (const double reach : std::initializer_list<double>{0, -1, 1e12, NAN, HUGE_VAL}) {
      for (const int mode : {ByItself, BySlidingOptimiser, ByOptimiser}) {
        SCOPED_TRACE(testing::Message() << "mode " << mode << ", tolerance " << reach);
        Curves curves(original);
        double ratio = 0;
        // An exception is allowed here, but it must leave the knots as they were. The ratio then
        // keeps its initial 0.
        const bool hasFailed = Caught([&] { ratio = Optimise(curves, reach, 0, {2}, mode); }).get() != nullptr;
        const std::vector<int> before = MultiplicitiesOf(*original.GetKnotVector());
        EXPECT_TRUE(!hasFailed || MultiplicitiesOf(*curves.GetKnotVector()) == before);
        // This fails for NAN too, since no comparison with NAN holds.
        EXPECT_GE(ratio, 0);
        EXPECT_GE(MultiplicityAt(curves, 1), 3);
      }
      Curves curves(original);
      EXPECT_GE(curves.OptimiseDegree(reach, 0), 0) << reach;
    }
  }
}

TEST(MultiFormOptimisation, RefusesListsThatArentThere) {
  Curves curve = CurveWithMoreKnots();
  // A negative count is refused, and so is a count of 1 without a list.
  for (const int count : {-1, 1}) {
    const auto refused = Caught([&] { curve.OptimiseContinuities(1, 0, count, nullptr, ByItself); });
    EXPECT_EQ(HyxRequired(refused.get()).GetId(), 0x20002) << count;
  }
}

TEST(DegreeOptimisation, BringsARaisedDegreeDownAgain) {
  ForEachRandomForm([](const HyxMathNurbsMultiForm& form, std::mt19937&) {
    const int degree = form.GetKnotVector()->GetDegree();
    // After the raise by two, the degrees to bring down run from 5 to 8.
    if (degree < 3 || degree > 6) return;
    Curves curves(form);
    curves.IncreaseDegree(2);
    const double deformation = curves.OptimiseDegree(tolerance, 1);
    EXPECT_EQ(MultiplicitiesOf(*curves.GetKnotVector()), MultiplicitiesOf(*form.GetKnotVector()));
    EXPECT_LT(deformation, 1e-9);
    EXPECT_LT(DistanceBetween(form, curves), 1e-9);
  });
}

TEST(DegreeOptimisation, GoesNoLowerThanItMay) {
  const Curves original = ForeignCurve(Newest().get());
  const struct {
    double reach;
    int lowest, expected;
  } cases[] = {{0.01, 1, 3}, {0.01, 4, 4}, {0.01, 5, 5}, {0.001, 1, 4}, {1e-6, 1, 5}};
  // A reach of 0.01 would allow degree 3, but a lowest degree of 4 or 5 stops it earlier. With the
  // lowest at 1, the reach alone decides.
  for (const auto& [reach, lowest, expected] : cases) {
    Curves curve(original);
    const double deformation = curve.OptimiseDegree(reach, lowest);
    EXPECT_EQ(curve.GetKnotVector()->GetDegree(), expected) << reach << ", " << lowest;
    EXPECT_LE(deformation, reach);
    EXPECT_LE(DistanceBetween(original, curve), deformation + 1e-12);
  }
}
