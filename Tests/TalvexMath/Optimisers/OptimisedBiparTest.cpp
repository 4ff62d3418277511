/*
 * Thins the knots of surfaces or lowers their degrees, then checks what is left and how far the
 * surface has moved. The surfaces change in place, so the tests keep the original beside a copy
 * and compare the two. Runs on knots mostly go through Optimise, which turns a list of ranks and a
 * direction into the arguments of the surface's method and returns the deformation as a ratio of
 * the tolerance. The later tests feed in odd tolerances, coordinates and counts, or deal with
 * degrees instead of knots.
 */
#include "ErrorOf.h"
#include "Optimised.h"
#include "Talvex/WithSetting.h"
#include "TalvexMath/FreeForms/FreeBipars.h"

namespace {

constexpr double tolerance = 1e-7;
constexpr int ByItself = 0, ByOptimisers = 1;   // the modes

// A bicubic surface that needs single knots at 1 and 2, in U and in V. It has more along one direction: two more copies
// of the knot 1, and single knots at 0.5 and 1.5.
Surface SurfaceWithMoreKnots(int direction) {
  // In each direction 4 + 1 + 1 + 4 = 10 knots, less degree plus one, give 6 control points.
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2, 3}, {4, 1, 1, 4});
  Surface surface = FreeBiparOf(RandomBipar(knots, knots, false, Newest()->GetLevel()));
  const double more[] = {0.5, 1, 1.5};
  const int multiplicities[] = {1, 3, 1};
  // These multiplicities are totals, not additions: the knot 1 goes from one copy to three. The
  // direction then has the knots 0, 0.5, 1, 1.5, 2 and 3 with the multiplicities 4, 1, 3, 1, 1, 4.
  surface.MultipleKnotInsertion(more, multiplicities, 3, direction, nullptr);
  return surface;
}

double Optimise(Surface& surface, double reach, int continuity, const std::vector<int>& toKeep, int direction,
                int mode) {
  const Capture quiet(HyxQelOutput::GetOut());
  const int count = static_cast<int>(toKeep.size());
  // Both directions get the same pointer, and the counts decide which of them uses it: one rank
  // along U gives the counts 1 and 0. With an empty list both counts are 0, and the direction
  // makes no difference.
  const int countU = direction == AlongU ? count : 0;
  return surface.OptimiseContinuities(reach, continuity, countU, toKeep.data(), count - countU, toKeep.data(), mode);
}

}

TEST(BiparOptimisation, TakesTheCopiesThatTheContinuityNames) {
  // Ranks count from 0 over the distinct knots. So {2} keeps the knot 1 with its three copies,
  // which gives 4, 3, 1, 4, and {3} keeps the knot 1.5, which gives 4, 1, 1, 1, 4. Without ranks,
  // continuity 1 takes just the two extra copies of the knot 1, while 0 takes the knots 0.5 and
  // 1.5 as well. The modes part at 3: the surface by itself then takes nothing, but the optimisers
  // still take the extra copies.
  const struct {
    int mode, continuity;
    std::vector<int> toKeep, expected;
  } cases[] = {{ByItself, 0, {}, {4, 1, 1, 4}},           {ByItself, 1, {}, {4, 1, 1, 1, 1, 4}},
               {ByItself, 2, {}, {4, 1, 1, 4}},           {ByItself, 3, {}, {4, 1, 3, 1, 1, 4}},
               {ByItself, 0, {3}, {4, 1, 1, 1, 4}},   // by then the knot 1.5 has another rank
               {ByItself, 2, {2}, {4, 3, 1, 4}},          {ByOptimisers, 0, {}, {4, 1, 1, 4}},
               {ByOptimisers, 1, {}, {4, 1, 1, 1, 1, 4}}, {ByOptimisers, 3, {}, {4, 1, 1, 1, 1, 4}},
               {ByOptimisers, 0, {3}, {4, 1, 1, 1, 4}},   {ByOptimisers, 0, {2}, {4, 3, 1, 4}}};
  for (const auto& [mode, continuity, toKeep, expected] : cases) {
    for (const int direction : {AlongU, AlongV}) {
      SCOPED_TRACE(testing::Message() << "mode " << mode << ", continuity " << continuity << ", " << toKeep.size()
                                      << " kept, direction " << direction);
      const Surface original = SurfaceWithMoreKnots(direction);
      Surface surface(original);
      const double ratio = Optimise(surface, tolerance, continuity, toKeep, direction, mode);
      EXPECT_EQ(MultiplicitiesOf(KnotsAlong(surface, direction)), expected);
      // The sum less one direction is the other one, which had no knots to spare and must come out
      // as it went in.
      EXPECT_EQ(MultiplicitiesOf(KnotsAlong(surface, AlongU + AlongV - direction)), (std::vector{4, 1, 1, 4}));
      // The ratio times the tolerance is the deformation that the run admits to, and the surface
      // may not have moved further, apart from rounding.
      EXPECT_LE(DistanceBetween(original, surface), ratio * tolerance + 1e-13);
      // The knots that go were inserted without changing the shape, so taking them out must cost
      // next to nothing: less than 1e-10 here.
      EXPECT_LT(ratio, 1e-3);
    }
  }
}

TEST(BiparOptimisation, ReachesTheContinuityAtRoughJoints) {
  Surface ruled = RuledSurface(RoughArcs(Newest().get()), HyxMathVector(0, 30, 10));
  // The ratio is at most 1 when the surface stays within the tolerance of 1e-4.
  EXPECT_LE(Optimise(ruled, 1e-4, 1, {}, AlongV, ByOptimisers), 1);
  const std::vector<int> multiplicities = MultiplicitiesOf(*ruled.GetKnotVectorV());
  // A cubic with single inner knots has two continuous derivatives there, which covers the one
  // that was asked for.
  EXPECT_EQ(*std::max_element(multiplicities.begin() + 1, multiplicities.end() - 1), 1);
}

TEST(BiparOptimisation, FollowsItsSettings) {
  const WithSetting byOptimisers(&HyxSettings::HyxNewOptimise, 1);
  Surface smooth = SurfaceWithMoreKnots(AlongU);
  Optimise(smooth, tolerance, 3, {}, AlongU, ByItself);
  // The call asks for the mode ByItself, which would leave 4, 1, 3, 1, 1, 4 at this continuity.
  // These are the multiplicities of ByOptimisers, so the setting has overruled the mode.
  EXPECT_EQ(MultiplicitiesOf(*smooth.GetKnotVectorU()), (std::vector{4, 1, 1, 1, 1, 4}));

  const Surface original = ForeignSurface(Newest().get());
  const auto turnAtBorder = [&] {
    Surface surface(original);
    Optimise(surface, 0.01, 0, {}, AlongV, ByItself);
    // A surface that nothing was taken from would show an angle of 0 and pass the second check
    // below, so the number of points is checked too.
    EXPECT_LT(surface.GetNumberOfCPsV(), 30);
    // The step from the first to the second control point along V gives the direction in which the
    // surface leaves its border.
    const auto legOf = [](const Surface& any) { return *any.GetOneControlPoint(1, 2) - *any.GetOneControlPoint(1, 1); };
    return legOf(original).AngleTo(legOf(surface));
  };
  EXPECT_GT(turnAtBorder(), 1e-6);
  // This setting holds from here to the end of the test, so the run without it has to come first.
  const WithSetting keepsTangents(&HyxSettings::optimiseC1, 1);
  EXPECT_LT(turnAtBorder(), 1e-6);
}

// A flat surface whose speed jumps at each knot. Between few samples it may move much farther than at them.
TEST(BiparOptimisation, KeepsToTheToleranceOnRationalSurfaces) {
  constexpr int degree = 4, arcCount = 12;
  constexpr double reach = 0.01;
  std::vector<double> knots;
  for (int i = 0; i <= arcCount; ++i) knots.push_back(i);
  std::vector<int> multiplicities(knots.size(), degree - 1);
  multiplicities.front() = multiplicities.back() = degree + 1;
  const HyxKnotVector vector = KnotsOf(degree, knots, multiplicities);
  // The 11 inner knots have 3 copies and the ends 5, so there are 33 + 10 - 5 = 38 points each
  // way. The count and both indices are doubles, which keeps the divisions below from being cut to
  // whole numbers.
  const double count = vector.GetNumberOfControlPoints();
  std::vector<HyxMathPoint> points;
  std::vector<double> weights;
  for (double i = 0; i < count; ++i) {
    for (double j = 0; j < count; ++j) {
      points.emplace_back(10 * i / count, 10 * j / count, 0);
      weights.push_back(1 + 0.3 * (i + j) / count);
    }
  }
  const Surface original = FreeBiparOf(BiparOf(vector, vector, points, weights, Newest()->GetLevel()));
  Surface surface(original);
  Optimise(surface, reach, 0, {}, AlongU, ByItself);
  EXPECT_LE(DistanceBetween(original, surface), 1.05 * reach);
}

// A flat strip with waves in the weights of one side. Few samples miss how far it moves between its sides.
TEST(BiparOptimisation, SeesWavesInTheWeights) {
  constexpr int degree = 5, arcCount = 16;
  constexpr double reach = 0.01;
  std::vector<double> knots;
  for (int i = 0; i <= arcCount; ++i) knots.push_back(i);
  std::vector<int> multiplicities(knots.size(), 3);
  multiplicities.front() = multiplicities.back() = degree + 1;
  const HyxKnotVector along = KnotsOf(degree, knots, multiplicities);
  const double count = along.GetNumberOfControlPoints();
  std::vector<HyxMathPoint> points;
  std::vector<double> weights;
  // The points go in side by side, first the whole row of side 0, then that of side 1, as U is the
  // straight direction and V runs along the strip.
  for (const double side : {0, 1}) {
    for (double i = 0; i < count; ++i) {
      points.emplace_back(5 * side, 10 * i / count, 0);
      // Side 0 has the weight 1 throughout. On side 1 the weights swing between 0.1 and 1.9, so
      // they stay positive.
      weights.push_back(1 + 0.9 * side * std::cos(0.15 * i));
    }
  }
  const Surface strip = FreeBiparOf(BiparOf(HyxKnotVector(1), along, points, weights, Newest()->GetLevel()));
  // Compares points at the same parameters, with 20 steps to an arc along V, so that a wave
  // between coarser samples shows up.
  const auto moveOf = [&](const Surface& thinned) {
    double largest = 0;
    for (double u = 0; u < 1; u += 0.05)
      for (double v = 0; v < arcCount; v += 0.05)
        largest = std::max(largest, PointAt(strip, u, v).DistanceTo(PointAt(thinned, u, v)));
    return largest;
  };
  Surface thinned(strip);
  Optimise(thinned, reach, 0, {}, AlongU, ByItself);
  EXPECT_LE(moveOf(thinned), 1.05 * reach);
  EXPECT_LE(moveOf(*Optimised(strip, reach).form), 1.05 * reach);
}

TEST(BiparOptimisation, EndsWithAnyToleranceAndAnyCoordinates) {
  const Surface good = SurfaceWithMoreKnots(AlongU);
  Surface spoiled(good), huge(good);
  const HyxMathPoint nowhere(NAN, 0, 0), farAway(1e300, 0, 0);
  spoiled.SetOneControlPoint(3, 3, &nowhere);
  huge.SetOneControlPoint(3, 3, &farAway);
  for (const Surface& original : {good, spoiled, huge}) {
    // Zero, negative, huge, undefined and infinite tolerances must all lead to an end, either with
    // a ratio that is a number or with an error.
    for (const double reach : std::initializer_list<double>{0, -1e-4, -1, 1e12, NAN, HUGE_VAL}) {
      for (const int mode : {ByItself, ByOptimisers}) {
        Surface surface(original);
        double ratio = 0;
        HyxError* error = HyxErrorRaisedBy([&] { ratio = Optimise(surface, reach, 2, {2}, AlongU, mode); });
        EXPECT_FALSE(std::isnan(ratio)) << reach;
        // A run that raises an error must leave the surface as it was. The original is compared
        // with itself since the spoiled one holds a NaN.
        if (error) { EXPECT_EQ(IsIdentical(surface, original), IsIdentical(original, original)); }
        HyxError::Flush(error);
        const auto knots = surface.GetKnotVectorU()->Knots();
        // The rank 2 that was kept is the knot 1, and its three copies must be there whether the
        // run succeeded or not.
        const auto kept = std::ranges::find(knots, 1);
        ASSERT_NE(kept, knots.end());
        EXPECT_EQ(surface.GetKnotVectorU()->Multiplicities()[kept - knots.begin()], 3);
      }
    }
  }
}

TEST(BiparOptimisation, RefusesKnotsThatArentThere) {
  Surface surface = SurfaceWithMoreKnots(AlongU);
  for (const int mode : {ByItself, ByOptimisers}) {
    // A negative count is refused, and so is a count of 1 that comes without ranks, in either
    // direction.
    for (const auto& [countU, countV] : {std::pair(-1, 0), {0, -1}, {1, 0}, {0, 1}}) {
      const auto optimise = [&, u = countU, v = countV] {
        surface.OptimiseContinuities(tolerance, 0, u, nullptr, v, nullptr, mode);
      };
      EXPECT_EQ(HyxRequired(Caught(optimise).get()).GetId(), 0x20002);
    }
  }
}

TEST(BiparOptimisation, BringsRaisedDegreesDownAgain) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& bipar) {
    const Surface original = FreeBiparOf(bipar);
    Surface surface(original);
    surface.IncreaseDegreeU(2);
    surface.IncreaseDegreeV(1);
    const Surface raised(surface);
    const double deformation = surface.OptimiseDegree(tolerance, 1, 1);
    for (const int direction : {AlongU, AlongV}) {
      const HyxKnotVector& knots = KnotsAlong(original, direction);
      // With several arcs the degree isn't expected below 3: a degree of 2 along U is raised to 4
      // and comes back to 3, but with a single arc it comes back to 2.
      const int lowest = knots.GetNumberOfArcs() > 1 ? 3 : 1;
      EXPECT_EQ(KnotsAlong(surface, direction).GetDegree(), std::max<int>(knots.GetDegree(), lowest)) << direction;
    }
    // Raising a degree doesn't change the shape, so undoing it may cost no more than rounding.
    EXPECT_LT(deformation, 1e-9);
    EXPECT_LT(DistanceBetween(raised, surface), 1e-9);
  });
}

TEST(BiparOptimisation, LowersEachDegreeAsFarAsItMay) {
  Surface original = ForeignSurface(Newest().get());
  original.RemoveWeights(0);
  original.IncreaseDegreeU(5);   // to 7 by 5
  // U had the degree 2 before it was raised by 5. The small tolerance of the last row is enough to
  // undo that, but not to lower V, while a tolerance of 0 leaves both degrees alone.
  const struct {
    double reach;
    int lowestU, lowestV, u, v;
  } cases[] = {{0.05, 1, 1, 2, 3}, {0.05, 4, 1, 4, 3}, {0.05, 1, 4, 2, 4}, {0, 1, 1, 7, 5}, {-1e-6, 1, 1, 2, 5}};
  for (const auto& [reach, lowestU, lowestV, u, v] : cases) {
    SCOPED_TRACE(testing::Message() << reach << ", " << lowestU << ", " << lowestV);
    Surface surface(original);
    // The lowest degree of V is passed before that of U. The second row would show a mix-up: its 4
    // is for U, and the result is 4 by 3.
    const double deformation = surface.OptimiseDegree(reach, lowestV, lowestU);
    EXPECT_EQ(surface.GetDegreeU(), u);
    EXPECT_EQ(surface.GetDegreeV(), v);
    // A negative tolerance limits the deformation by its absolute value.
    EXPECT_LE(deformation, std::abs(reach));
    EXPECT_LE(DistanceBetween(original, surface), deformation + 1e-12);
  }
}
