/*
 * Checks planes through the calls of a factory: a change of frame, confusion with another plane,
 * isoparametric lines and refused offsets. The tests share a fixture whose factory starts with one
 * plane at x = 1 without limits. GoogleTest builds the fixture anew for each test, so a plane that
 * one test moves or trims is back in place for the next.
 */
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Listener.h"

namespace {

struct Plane : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  HyxPlane* const plane = creator.CreatePlane(HyxMathPlane({1, 2, 3}, HyxMathJ, HyxMathK));
  const HyxSurLimits limits{plane->CreateParam(-1, 2), plane->CreateParam(3, 4), HyxVerificationOn};
};

TEST_F(Plane, TakesANewFrameAndKeepsItsLimits) {
  plane->SetLimits(limits);
  int changes = 0;
  // The listener comes after SetLimits, so the limits don't count. The accepted frame counts once,
  // and the refused one must not count at all.
  const Listener listener(factory,
                          [&](HyxIQelUnknown*, Listener::Notification what) { changes += what == Listener::Modified; });
  plane->SetAxis(HyxMathPlane({0, 0, 7}, HyxMathJ, HyxMathI));
  const HyxMathPlane nowhere({NAN, 0, 0}, HyxMathI, HyxMathJ);
  EXPECT_EQ(Refusal([&] { plane->SetAxis(nowhere); }),
            InputError(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox));
  EXPECT_EQ(changes, 1);

  HyxMathPoint origin;
  HyxMathVector normal;
  plane->GetNormal(origin, normal);
  EXPECT_EQ(origin.z, 7);
  EXPECT_EQ(normal.z, -1);
  // u and v now run along J and I, so the end limit (3, 4) lies at x = 4 and y = 3.
  EXPECT_EQ(plane->EvalPoint(plane->GetEndLimit()).DistanceTo({4, 3, 7}), 0);
}

TEST_F(Plane, IsConfusedWithEveryPlaneThatLiesInIt) {
  const HyxPlane* const other =
      creator.CreatePlane(HyxMathPlane({5, -300, 40}, HyxMathVector(0, 3, 4), HyxMathVector(0, 4, -3)));
  const HyxMathTransformation move({3, 0, 1}, -1.0);   // takes x = 1 to x = 5
  HyxMathTransformation2D map;
  ASSERT_TRUE(plane->IsConfused(move, other, &map));
  for (const HyxMathPoint2D& at : {HyxMathPoint2D(0, 0), {7, 1}, {-2, 900}}) {
    const HyxMathPoint due = move * plane->EvalPoint(plane->CreateParam(at.x, at.y));
    EXPECT_LT(other->EvalPoint({map * at, other->GetParamReference()}).DistanceTo(due), 1e-9);
  }

  EXPECT_FALSE(plane->IsConfused({}, other, nullptr));
  const HyxPlane* const tilted = creator.CreatePlane(HyxMathPlane({1, 2, 3}, HyxMathJ, HyxMathVector(1e-6, 0, 1)));
  EXPECT_FALSE(plane->IsConfused({}, tilted, nullptr));
  // A scale of 0 about the plane's own origin keeps the images in the plane, but shrinks the plane
  // to a point.
  EXPECT_FALSE(plane->IsInvariant({HyxMathPoint(1, 2, 3), 0.0}, nullptr));
}

TEST_F(Plane, WithoutLimitsHasLinesWithoutLimits) {
  const HyxCurve* const line = plane->ExtractIsoParametricCurve(HyxIsoV, plane->CreateParam(5, 6), factory);
  ASSERT_TRUE(line && line->IsATypeOf(HyxLineType));
  EXPECT_EQ(line->GetLimits(), line->GetMaxLimits());
  EXPECT_EQ(line->EvalPoint(line->CreateParam(5)).DistanceTo({1, 7, 9}), 0);
}

TEST_F(Plane, LeavesNothingOfARefusedOffset) {
  HyxMathTransformation2D* map;
  EXPECT_TRUE(Caught([&] { plane->CreateOffset(factory, NAN, limits, map); }));
  EXPECT_TRUE(Caught([&] { plane->CreateOffset(factory, 1, {}, map); }));
  // The fixture's plane is the first object and must still be the last.
  EXPECT_EQ(factory->Next(factory->Next(nullptr)), nullptr);
}

}
