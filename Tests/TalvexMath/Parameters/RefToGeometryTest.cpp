/*
 * Checks references that belong to real curves and surfaces, where arcs run from knot to knot and
 * have unequal lengths. A single position is placed on an arc without knowing its surroundings,
 * while the two ends of an interval are placed together, so that an end on a knot, or within
 * epsilon of one, goes to the arc inside the interval. Boxes follow the same rule when they are
 * read, unless the stream or the version level asks for the corners as found.
 */
#include "AtLevel.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelVersionLevel.h"
#include "Positions.h"
#include "TalvexMath/NurbsModel.h"

namespace {

HyxKnotVector Knots(const std::vector<double>& values, bool periodic = false, int indexOffset = 0) {
  std::vector<int> multiplicities(values.size(), 1);
  // Both end knots are doubled unless the curve is periodic, which leaves each knot single.
  if (!periodic) {
    multiplicities.front() = 2;
    multiplicities.back() = 2;
  }
  return {1, periodic, static_cast<int>(values.size()), values.data(), multiplicities.data(), indexOffset};
}

// Its high bound in u is a knot; its low bound in v is just before one.
struct SurfaceWithBox {
  // Members are initialised in this order: the box needs the model, and the corners as found need
  // the reference of the box.
  NurbsModel model;
  HyxSurLimits box{{0.5, 10 - 0x1p-40},
                   {1, 25},
                   model.Surface(Knots({0, 1, 3}), Knots({0, 10, 30}))->GetParamReference(),
                   HyxVerificationOff};
  // The low v lies 2^-40 before knot 10 and is moved to the start of patch 2. The high u on knot 1
  // becomes the end of patch 1 instead of the start of patch 2, and v = 25 is 15 into patch 2.
  const HyxSurParam lowInside{1, 0.5, 2, 0, nullptr};
  const HyxSurParam highInside{1, 1, 2, 15, nullptr};
  const HyxSurParam lowAsFound{0.5, 10 - 0x1p-40, box.GetReference()};
  const HyxSurParam highAsFound{1, 25, box.GetReference()};
};

}

TEST(ParamRefToGeometry, MeasuresFromTheStartOfTheArcOrGloballyWithoutKnots) {
  NurbsModel model;
  const HyxCrvParamRefToCurve toLine(model.Line());
  const HyxCrvParam onKnots(2, model.Curve(Knots({0, 1, 3}))->GetParamReference());
  const HyxCrvParam plain(2, &toLine);
  // 2 lies 1 past the knot at 1, hence arc 2, local 1. The line has no knots, so it is one arc and
  // local equals global.
  EXPECT_EQ(Printed(onKnots), "(2,1)");
  EXPECT_EQ(Printed(plain), "(1,2)");
  EXPECT_EQ(onKnots.GetParam(), 2);
  EXPECT_EQ(plain.GetParam(), 2);

  HyxCurve* const profile = model.Curve(Knots({0, 10, 30}), {{0, 0, 0}, {1, 0, 0}, {2, 1, 0}});
  const HyxSurface* const swept = model.Creator().CreateTabulatedCylinder(profile, HyxMathK, 0, 5);
  const HyxSurParam knotsInU(25, 2, swept->GetParamReference());
  // Only u follows the knots of the profile: 25 is 15 past the knot at 10. The position from the
  // patches of ten holds 25 differently, but the distance is global and comes to 0.
  EXPECT_EQ(Printed(knotsInU), "(2,15 & 1,2)");
  EXPECT_EQ(knotsInU.DistanceTo(At(25, 2)), 0);
}

TEST(ParamRefToGeometry, PutsAnEndOnAKnotOnTheArcInsideTheInterval) {
  // The first is within the tolerance for meeting a knot, the second is beyond it.
  constexpr double near = 0x1p-40, far = 0x1p-30;
  const HyxKnotVector plain = Knots({0, 1, 3, 7});
  struct Case {
    const char* name;
    HyxKnotVector knots;
    double globalLow, globalHigh;
    HyxParamData low, high;
  };
  NurbsModel model;
  // The knots 0, 1, 3, 7 make arc 2 run from 1 to 3 with length 2. Around the single knot 1,
  // moving both ends would put the high end on arc 1, before the low one, so it stays at arc 2.
  // The offset 2 lowers the arc number to 0. With period 3 and two arcs each, 7 is two periods
  // past 1, which gives arc 2 + 2 * 2 = 6.
  for (const Case& c :
       std::vector<Case>{{"on knots", plain, 1, 3, {0, 2}, {2, 2}},
                         {"near knots", plain, 1 - near, 3 + near, {0, 2}, {2, 2}},
                         {"farther than epsilon", plain, 1 - far, 3 + far, {1 - far, 1}, {far, 3}},
                         {"about one knot: the ends don't cross", plain, 1 - near, 1 + near, {0, 2}, {near, 2}},
                         {"with an index offset", Knots({0, 1, 3, 7}, false, 2), 1 - near, 3 + near, {0, 0}, {2, 0}},
                         {"in a further period", Knots({0, 1, 3}, true), 7 - near, 9 + near, {0, 6}, {2, 6}}}) {
    SCOPED_TRACE(c.name);
    HyxParamData low, high;
    model.Curve(c.knots)->GetParamReference()->ComputeLocalPositions(c.globalLow, low, c.globalHigh, high);
    EXPECT_EQ(low, c.low);
    EXPECT_EQ(high, c.high);
  }
}

TEST(ParamRefToGeometry, PutsTheEndsOfLimitsOnTheArcsInsideWhicheverWasFoundLast) {
  NurbsModel model;
  for (const bool isPeriodic : {false, true}) {
    const HyxCrvParamReference* const reference = model.Curve(Knots({0, 1, 3, 7}, isPeriodic))->GetParamReference();
    // These values lie on arcs 1, 2 and 3 in turn; the outcome must not depend on which arc the
    // reference was last asked for.
    for (const double last : {0.5, 2.0, 5.0}) {
      SCOPED_TRACE(testing::Message() << "periodic " << isPeriodic << ", last " << last);
      const auto findLast = [&] { HyxCrvParam(last, reference); };
      findLast();
      HyxCrvLimits limits(3, 1, reference);
      EXPECT_EQ(Printed(limits), "(HyxCrvLimits: (2,0) <= Parameter <= (2,2))");
      const HyxCrvLimits whole(0, 7, reference);
      // Building the limits has used the reference since, so the earlier position is looked up
      // again. The mapping halves 2 to 6 into 1 to 3, the same ends as above.
      findLast();
      whole.GetEquivalentLimits({0, 14, &oneArc}, {2, 6, &oneArc}, limits);
      EXPECT_EQ(Printed(limits), "(HyxCrvLimits: (2,0) <= Parameter <= (2,2))");
    }
  }
}

TEST(ParamRefToGeometry, LeavesCornersAsFoundForAStreamThatMayNotBeCleaned) {
  const SurfaceWithBox surface;
  HyxQelStream stream;
  HyxSurParam low, high;
  surface.box.GetExtremitiesForStream(low, high, stream.GetEngine());
  EXPECT_EQ(low, surface.lowInside);
  EXPECT_EQ(high, surface.highInside);

  // A new stream permits the cleaning; once it is withdrawn, the corners come out just as single
  // positions would.
  stream.GetEngine().SetCleanAuthorization(0);
  surface.box.GetExtremitiesForStream(low, high, stream.GetEngine());
  EXPECT_EQ(low, surface.lowAsFound);
  EXPECT_EQ(high, surface.highAsFound);
}

TEST(ParamRefToGeometry, StartAndEndOfABoxLieInsideItFromTheirLevelOn) {
  const SurfaceWithBox surface;
  for (const bool before : {false, true}) {
    // The flag is subtracted as 0 or 1, so the second pass runs one level below the change. The
    // box is the same in both passes, so the level counts when the corners are read, not when the
    // box is built.
    const AtLevel atLevel(HyxQelVersionLevel_SurLimits_StabiliseGetParam - before);
    EXPECT_EQ(surface.box.GetStartParam(), before ? surface.lowAsFound : surface.lowInside);
    EXPECT_EQ(surface.box.GetEndParam(), before ? surface.highAsFound : surface.highInside);
  }
}
