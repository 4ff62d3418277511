/*
 * Tests the operations that change a bipar along one direction or both: knots, degree, range,
 * exchange and the transfer from forms. Most tests change a copy and compare it with the untouched
 * original at equal parameters, because these operations must not move the surface. Refusals are
 * tested with input whose first part is valid, or by comparing with a newly built bipar, to show
 * that nothing was changed halfway. The directions run through the same checks, so a mix-up of U
 * and V shows as a failure.
 */
#include "ErrorOf.h"
#include "HyxQelVersionLevel.h"
#include "Talvex/WithSetting.h"
#include "TalvexMath/Bipars.h"
#include <gtest/gtest.h>

namespace {

using Pieces = std::vector<std::unique_ptr<HyxMathNurbsBipar>>;

// There is always one entry more than cuts, though it may be null. The array comes from the C
// allocator and is freed as such, while each piece is an object of its own that must be deleted.
Pieces Exploded(const HyxMathNurbsBipar& bipar, const std::vector<double>& cuts, int direction) {
  HyxMathNurbsBipar** const array = bipar.Explode(cuts.data(), static_cast<int>(cuts.size()), direction);
  Pieces pieces(array, array + cuts.size() + 1);
  std::free(array);
  return pieces;
}

// Calls the action with a copy of each random bipar, once for each direction.
void ForEachDirection(
    const std::function<void(HyxMathNurbsBipar&, const HyxMathNurbsBipar& original, int direction)>& action) {
  ForEachRandomBipar([&](const HyxMathNurbsBipar& original) {
    for (const int direction : {AlongU, AlongV}) {
      SCOPED_TRACE(direction == AlongU ? "along U" : "along V");
      HyxMathNurbsBipar bipar(original);
      action(bipar, original, direction);
    }
  });
}

// Arcs count from 1 and lie between distinct knots. In an arc from 1 to 3 this gives 1.8, which is
// neither a knot nor the middle.
double WithinArc(const HyxMathNurbsBipar& bipar, int direction, int arc) {
  const auto knots = KnotsAlong(bipar, direction).Knots();
  return std::lerp(knots[arc - 1], knots[arc], 0.4);
}

// Each call with the same level builds the same surface, so a new one can stand for the state
// before a change. It runs from 0 to 2 along U and from 1 to 5 along V.
HyxMathNurbsBipar Bicubic(int level = 0) {
  return RandomBipar(KnotsOf(3, {0, 1, 2}, {4, 1, 4}), KnotsOf(3, {1, 2, 3, 5}, {4, 1, 1, 4}), false, level);
}

}

TEST(BiparKnots, InsertionAndRemovalLeaveEveryPointWhereItWas) {
  ForEachDirection([](HyxMathNurbsBipar& bipar, const HyxMathNurbsBipar& original, int direction) {
    const int count = KnotsAlong(original, direction).GetNumberOfControlPoints();
    const int degree = KnotsAlong(original, direction).GetDegree();
    const double knots[] = {WithinArc(bipar, direction, 1), WithinArc(bipar, direction, 3)};
    // One knot becomes simple and the other gets as many copies as the degree, so 1 + degree
    // control points are added.
    const int multiplicities[] = {1, degree};
    bipar.MultipleKnotInsertion(knots, multiplicities, 2, direction, nullptr);
    // The knot has this multiplicity already.
    if (direction == AlongU) bipar.KnotInsertionU(knots[0], 1);
    else bipar.KnotInsertionV(knots[0], 1);
    EXPECT_EQ(KnotsAlong(bipar, direction).GetNumberOfControlPoints(), count + 1 + degree);
    EXPECT_LT(DistanceBetween(bipar, original), 1e-12);

    if (direction == AlongU) bipar.KnotRemovalU(knots[0], 1);
    else bipar.KnotRemovalV(knots[0], 1);
    // Both insertions added a distinct knot and the removal took one back. The remaining one
    // counts once here, whatever its multiplicity.
    EXPECT_EQ(KnotsAlong(bipar, direction).GetNumberOfKnots(), KnotsAlong(original, direction).GetNumberOfKnots() + 1);
    EXPECT_LT(DistanceBetween(bipar, original), 1e-12);
  });
}

TEST(BiparKnots, ARefusedInsertionIsRaisedOrHandedOutAndChangesNothing) {
  HyxMathNurbsBipar bipar = Bicubic();
  // The first knot is valid and the second lies beyond the end at 5. A bipar that took the first
  // before it refused the second would not be identical afterwards.
  const double knots[] = {1.5, 7};
  const int multiplicities[] = {1, 1};
  // A null last argument makes the refusal an exception. With an address the same error is stored
  // there instead.
  const HyxKept<HyxError> raised =
      Caught([&] { bipar.MultipleKnotInsertion(knots, multiplicities, 2, AlongV, nullptr); });
  HyxError* error = nullptr;
  bipar.MultipleKnotInsertion(knots, multiplicities, 2, AlongV, &error);
  const HyxKept<HyxError> handed(error);
  ASSERT_TRUE(raised && handed);
  EXPECT_STREQ(handed->IsA(), raised->IsA());
  EXPECT_TRUE(IsIdentical(bipar, Bicubic()));

  // With a count of 1 only the valid knot is read. The pointer still holds the earlier error, so
  // null proves that success clears it.
  bipar.MultipleKnotInsertion(knots, multiplicities, 1, AlongV, &error);
  EXPECT_EQ(error, nullptr);
}

TEST(BiparKnots, KnotsTooCloseForItsToleranceAreHandedOutAsAnErrorToo) {
  const HyxTolerance& coarse = *GetIsolatedScaledHyxTolerance(HyxQelScaleLarge);
  // The new knot at 0.5 is harmless in itself. It is the gap of 1e-9 between the first two knots
  // that is too small for the coarse tolerance the bipar was made with.
  HyxMathNurbsBipar bipar =
      BiparOf(KnotsOf(1, {0, 1e-9, 1}, {2, 1, 2}), BezierKnots(2), std::vector<HyxMathPoint>(6), {}, 0, coarse);
  const double knot = 0.5;
  const int multiplicity = 1;
  HyxError* error = nullptr;
  bipar.MultipleKnotInsertion(&knot, &multiplicity, 1, AlongU, &error);
  EXPECT_TRUE(HyxKept<HyxError>(error));
}

TEST(BiparKnots, ADebugSettingAsksForTheOldestRuleOfCoincidence) {
  const auto knotsAfterInsertion = [] {
    HyxMathNurbsBipar bipar = Bicubic(GetNuvQelLevel());
    // The new knot is 1e-12 away from the knot at 1. Under the newest level the second knot then
    // reads 1 + 1e-12, so 1 no longer stands before it, while under the setting below it still
    // reads 1.
    bipar.KnotInsertionU(1 + 1e-12, 2);
    return bipar.GetKnotVectorU()->Knots()[1];
  };
  EXPECT_EQ(knotsAfterInsertion(), 1 + 1e-12);
  const WithSetting oldest(&HyxSettings::Qel_NurbsMultiForm_PerfoMemmove, 2);
  EXPECT_EQ(knotsAfterInsertion(), 1);
}

TEST(BiparDegree, RisesExactlyByEveryWayAndKeepsLimitsAndOffsets) {
  ForEachDirection([](HyxMathNurbsBipar& bipar, const HyxMathNurbsBipar& original, int direction) {
    const int degree = KnotsAlong(original, direction).GetDegree();
    // Limits and offsets are set before the degree changes, as the last check wants them back
    // unchanged.
    bipar.SetLimitsU(0.5, 1);
    bipar.SetLimitsV(1.5, 2);
    bipar.SetIndexOffsetU(3);
    bipar.SetIndexOffsetV(4);
    // Raising by 0 or by a negative number does nothing, so only 3 and 1 count and the degree
    // grows by 4.
    bipar.IncreaseDegree(0, direction);
    bipar.IncreaseDegree(-1, direction);
    bipar.IncreaseDegree(3, direction);
    if (direction == AlongU) bipar.IncreaseDegreeU(1);
    else bipar.IncreaseDegreeV(1);
    EXPECT_EQ(KnotsAlong(bipar, direction).GetDegree(), degree + 4);
    const int across = direction == AlongU ? AlongV : AlongU;
    EXPECT_EQ(KnotsAlong(bipar, across).GetDegree(), KnotsAlong(original, across).GetDegree());
    EXPECT_LT(DistanceBetween(bipar, original), 1e-12);
    EXPECT_EQ(std::tuple(LimitsAlong(bipar, AlongU), LimitsAlong(bipar, AlongV), bipar.GetIndexOffsetU(),
                         bipar.GetIndexOffsetV()),
              std::tuple(std::pair(0.5, 1.0), std::pair(1.5, 2.0), 3, 4));
  });
}

TEST(BiparDegree, IsSetUpAndDownAgainWithoutLoss) {
  ForEachDirection([](HyxMathNurbsBipar& bipar, const HyxMathNurbsBipar& original, int direction) {
    // The second 5 asks for the degree that is already there. No random bipar has a degree above
    // 4, so going down from 5 to 4 can lose nothing of the surface.
    for (const int degree : {5, 5, 4}) {
      if (direction == AlongU) bipar.SetDegreeU(degree, 0, 0);
      else bipar.SetDegreeV(degree, 0, 0);
      EXPECT_EQ(KnotsAlong(bipar, direction).GetDegree(), degree);
    }
    EXPECT_LT(DistanceBetween(bipar, original), 1e-11);
  });
}

TEST(BiparRange, InversionRunsOneDirectionBackwards) {
  ForEachDirection([](HyxMathNurbsBipar& bipar, const HyxMathNurbsBipar& original, int direction) {
    const auto [first, last] = LimitsAlong(original, direction);
    // The point at u must now be the one that was at first + last - u. In a range from 1 to 5, the
    // parameters 2 and 4 change places.
    const double sum = first + last;
    if (direction == AlongU) bipar.InvertU();
    else bipar.InvertV();
    const auto mirrored = [&](double u, double v) {
      return direction == AlongU ? PointAt(original, sum - u, v) : PointAt(original, u, sum - v);
    };
    EXPECT_LT(DistanceBetween(bipar, mirrored), 1e-12);
  });
}

TEST(BiparRange, SplitKeepsTheSurfaceBetweenTheEnds) {
  ForEachRandomBipar([](const HyxMathNurbsBipar& original) {
    // Each pair holds the lower and the upper end. The arcs differ between U and V, so that
    // exchanged ends would be noticed.
    const double u[] = {WithinArc(original, AlongU, 1), WithinArc(original, AlongU, 3)};
    const double v[] = {WithinArc(original, AlongV, 2), WithinArc(original, AlongV, 4)};
    HyxMathNurbsBipar bipar(original);
    bipar.ActiveSplit(u, v);
    EXPECT_EQ(std::tuple(LimitsAlong(bipar, AlongU), LimitsAlong(bipar, AlongV)),
              std::tuple(std::pair(u[0], u[1]), std::pair(v[0], v[1])));
    // The parameters are not rescaled by the split, so the part is compared with the original at
    // the same u and v.
    EXPECT_LT(DistanceBetween(bipar, original), 1e-12);
  });
}

TEST(BiparRange, ASplitRefusedInVLeavesUWholeToo) {
  HyxMathNurbsBipar bipar = Bicubic();
  // The ends along U are valid, but 6 lies beyond the end of V at 5. The refusal must come before
  // anything is cut along U, or else the bipar would be left half split.
  const double u[] = {0.5, 1.5}, v[] = {2, 6};
  EXPECT_EQ(ErrorOf([&] { bipar.ActiveSplit(u, v); }), "HyxTalvexInternalError");
  EXPECT_TRUE(IsIdentical(bipar, Bicubic()));
}

TEST(BiparRange, PiecesCoverTheSurfaceWhichStaysAsItWas) {
  ForEachDirection([](const HyxMathNurbsBipar& bipar, const HyxMathNurbsBipar& original, int direction) {
    const auto [first, last] = LimitsAlong(bipar, direction);
    // The first cut falls inside an arc and the second on a knot that exists already, so both ways
    // of cutting are covered.
    const double ends[] = {first, WithinArc(bipar, direction, 1), KnotsAlong(bipar, direction).Knots()[2], last};
    const Pieces pieces = Exploded(bipar, {ends[1], ends[2]}, direction);
    for (int i = 0; i < 3; ++i) {
      EXPECT_EQ(LimitsAlong(*pieces[i], direction), std::pair(ends[i], ends[i + 1]));
      EXPECT_LT(DistanceBetween(*pieces[i], original), 1e-12);
    }
    EXPECT_TRUE(IsIdentical(bipar, original));
  });
}

TEST(BiparRange, PiecesShareTheLimitsAndACutAtAnEndMakesNone) {
  HyxMathNurbsBipar bipar = Bicubic(GetNuvQelLevel());
  bipar.SetLimitsU(0.25, 0.5);
  bipar.SetLimitsV(3, 5);
  bipar.SetIndexOffsetU(2);
  // V starts at 1, so the first cut makes no piece. The pieces run from 1 to 2, from 2 to 4 and
  // from 4 to 5, and the fourth entry stays null.
  const Pieces pieces = Exploded(bipar, {1, 2, 4}, AlongV);
  // With limits from 3 to 5, the first piece lies outside them and is marked 2. The second
  // contains the limit at 3 and is marked 1, with the limits 3 and 4. The third lies wholly within
  // them and needs none, which is 0.
  EXPECT_EQ(std::tuple(pieces[0]->IsLimitedV(), pieces[1]->IsLimitedV(), pieces[2]->IsLimitedV(), pieces[3].get()),
            std::tuple(2, 1, 0, nullptr));
  EXPECT_EQ(LimitsAlong(*pieces[1], AlongV), std::pair(3.0, 4.0));
  // What belongs to the other direction is handed on whole, and so is the configuration.
  EXPECT_EQ(
      std::tuple(LimitsAlong(*pieces[1], AlongU), pieces[1]->GetIndexOffsetU(), pieces[1]->GetSoftwareConfiguration()),
      std::tuple(std::pair(0.25, 0.5), 2, bipar.GetSoftwareConfiguration()));
}

TEST(BiparRange, IsMappedOntoAnotherWithItsLimits) {
  constexpr int level = HyxQelVersionLevel_Sweep_DeploySoftwareConfigurationV12;
  // The limits from 1.5 to 2 are stretched to the range from 3 to 4, a factor of 2. From this
  // level on the knots 1 and 2 become 2 and 4; one level lower they become 3 and 5, with the same
  // limits.
  for (const auto& [atLevel, firstKnot] : {std::pair(level, 2.0), std::pair(level - 1, 3.0)}) {
    HyxMathNurbsBipar bipar = RandomBipar(BezierKnots(2, 1, 2), BezierKnots(3), false, atLevel);
    bipar.SetLimitsU(1.5, 2);
    EXPECT_EQ(bipar.ChangeParametricSpaceLimitsU(2, 4), 0);
    EXPECT_EQ(std::pair(bipar.GetKnotVectorU()->Knots()[0], bipar.GetKnotVectorU()->Knots()[1]),
              std::pair(firstKnot, firstKnot + 2));
    EXPECT_EQ(LimitsAlong(bipar, AlongU), std::pair(3.0, 4.0));

    bipar.SetLimitsV(0.25, 0.5);
    // The first argument is a factor and the second is added after it. The knots 0 and 1 become 1
    // and 3, and the limits 0.25 and 0.5 become 1.5 and 2.
    EXPECT_EQ(bipar.ChangeParametricSpaceV(2, 1), 0);
    EXPECT_EQ(std::pair(bipar.GetKnotVectorV()->Knots()[0], bipar.GetKnotVectorV()->Knots()[1]), std::pair(1.0, 3.0));
    EXPECT_EQ(LimitsAlong(bipar, AlongV), std::pair(1.5, 2.0));
  }
}

TEST(BiparRange, ARefusedMapChangesNothing) {
  HyxMathNurbsBipar bipar = Bicubic();
  // A range that is too short, one that runs backwards and one without a valid end are refused by
  // the return value, not by an exception.
  for (const double end : {2 + 1e-11, 1.0, double{NAN}}) EXPECT_EQ(bipar.ChangeParametricSpaceLimitsV(2, end), 1);
  // This range is long enough by itself, but it is spread over the 4 units of V, so knots 1 apart
  // end up 0.5e-10 apart. That is found only with the knots and is raised.
  EXPECT_EQ(ErrorOf([&] { bipar.ChangeParametricSpaceLimitsV(0, 2e-10); }), "HyxTalvexInputError")
      << "the inner knots come too close";
  // A negative factor would put the knots in falling order.
  EXPECT_EQ(ErrorOf([&] { bipar.ChangeParametricSpaceU(-1, 0); }), "HyxTalvexInputError");
  EXPECT_TRUE(IsIdentical(bipar, Bicubic()));
}

TEST(Bipar, ExchangeTransposesTheSurfaceButNotItsLimitsAndOffsets) {
  ForEachRandomBipar([](HyxMathNurbsBipar& original) {
    // Only U gets limits and only V an offset, so it shows below that they stay with their
    // direction while the points change places.
    original.SetLimitsU(0.5, 1);
    original.SetIndexOffsetV(2);
    HyxMathNurbsBipar bipar(original);
    bipar.ExchangeUV();
    EXPECT_LT(DistanceBetween(bipar, [&](double u, double v) { return PointAt(original, v, u); }), 1e-15);
    EXPECT_EQ(std::tuple(bipar.IsLimitedU(), bipar.IsLimitedV(), bipar.GetIndexOffsetU(), bipar.GetIndexOffsetV()),
              std::tuple(1, 0, 0, 2));
    bipar.ExchangeUV();
    EXPECT_TRUE(IsIdentical(bipar, original));
  });
}

TEST(Bipar, TakesFormsWithOrWithoutWeightsWhateverItHad) {
  HyxMathNurbsBipar plain = RandomBipar(BezierKnots(2), BezierKnots(3), false);
  HyxMathNurbsBipar rational = RandomBipar(BezierKnots(2), BezierKnots(3, 1, 4), true);
  rational.SetLimitsV(2, 3);
  rational.SetIndexOffsetV(5);
  // The first source gives weights to a bipar that had none, and the second takes them away again.
  HyxMathNurbsBipar bipar(plain), empty;
  for (const HyxMathNurbsBipar* source : {&rational, &plain}) {
    const HyxMathNurbsMultiForm forms(source, AlongV, HyxGetDefaultTolerance());
    bipar.SetGlobal(&forms, AlongV);
    EXPECT_TRUE(IsIdentical(bipar, *source));
  }
  // Each form brings the knots, limits and offset of one direction only, so an empty bipar is
  // complete after both.
  for (const int direction : {AlongU, AlongV}) {
    const HyxMathNurbsMultiForm forms(&rational, direction, HyxGetDefaultTolerance());
    empty.SetGlobal(&forms, direction);
  }
  EXPECT_TRUE(IsIdentical(empty, rational));
}

TEST(Bipar, PointsAndWeightsStayWhereTheyAreWhileTheirNumberDoes) {
  HyxMathNurbsBipar bipar = RandomBipar(BezierKnots(2), BezierKnots(3), true);
  const auto arrays = std::pair(bipar.GetControlPoints(), bipar.GetWeights());
  const double ends[] = {0.25, 0.5}, weights[] = {1, 2, 3, 4, 5, 6};
  bipar.InvertV();
  bipar.ExchangeUV();
  bipar.SetWeights(weights);
  // Both directions are single arcs, and a part of an arc has as many control points as the whole.
  // The number stays at 6 through all four steps, and callers may keep their pointers.
  bipar.ActiveSplit(ends, ends);
  EXPECT_EQ(std::pair(bipar.GetControlPoints(), bipar.GetWeights()), arrays);
}

TEST(Bipar, MeasuresTheMeanLengthOfItsPolygons) {
  // Along U the two polygons are 4 and 5 long, the second from (0,1) to (4,4), so their mean is
  // 4.5. Along V they are 1 and 4 long, which gives 2.5.
  const HyxMathNurbsBipar trapezium =
      BiparOf(BezierKnots(2), BezierKnots(2), {{0, 0, 0}, {0, 1, 0}, {4, 0, 0}, {4, 4, 0}});
  EXPECT_DOUBLE_EQ(trapezium.GetMeanPolygonLengthU(), 4.5);
  EXPECT_DOUBLE_EQ(trapezium.GetMeanPolygonLengthV(), 2.5);
}
