/*
 * Checks the continuity level that HyxContinuityQuery gives for a whole curve or surface, without
 * listing places. Surfaces with chosen inner multiplicities show how the level depends on the
 * direction asked for, on the path of a line across the surface, and on taking an offset.
 */
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/Splines.h"

namespace {

using Query = HyxContinuityQuery;

struct ContinuityQuery : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

// A surface of degree 3 in u and 2 in v, with these multiplicities of its only inner knots.
HyxSurface* MakeSurface(Creator& creator, int inU, int inV) {
  const Nurbs::Direction u{3, {0, 2, 5}, {4, inU, 4}}, v{2, {0, 1, 4}, {3, inV, 3}};
  Nurbs surface{u, v};
  for (int i = 0; i < 4 + inU; ++i)
    for (int j = 0; j < 3 + inV; ++j) surface.points.emplace_back(i, j, std::sin(i + 2 * j));
  return surface.MakeSurface(creator);
}

TEST_F(ContinuityQuery, KnowsEachKind) {
  for (const CurveKind& kind : CurveKinds())
    EXPECT_EQ(Query::GetMinContinuity(kind.make(creator)), kind.continuity) << kind.name;
  for (const SurfaceKind& kind : SurfaceKinds())
    EXPECT_EQ(Query::GetMinContinuity(kind.make(creator), HyxIsoNone), kind.continuity) << kind.name;
  EXPECT_EQ(Query::GetMinContinuity(static_cast<HyxCurve*>(nullptr)), Query::Undetermined);
  EXPECT_EQ(Query::GetMinContinuity(nullptr, HyxIsoNone), Query::Undetermined);
}

TEST_F(ContinuityQuery, LooksAcrossTheCurvesOfTheFamily) {
  HyxSurface* const surface = MakeSurface(creator, 2, 2);   // C1 in u, and C0 in v
  EXPECT_EQ(Query::GetMinContinuity(surface, HyxIsoNone), 0);
  EXPECT_EQ(Query::GetMinContinuity(surface, HyxIsoU), 0);
  EXPECT_EQ(Query::GetMinContinuity(surface, HyxIsoV), 1);

  const auto levelOfLine = [&](const HyxMathPoint2D& from, const HyxMathPoint2D& to) {
    return Query::GetMinContinuity(
        creator.CreatePLine(surface->CreateParam(from.x, from.y), surface->CreateParam(to.x, to.y), surface));
  };
  // The level follows the directions in which a line moves, not the knots that it meets. The last
  // line crosses u = 2 but stays between v = 2 and 3, away from the knot at v = 1, and still gets
  // the 0 of that direction.
  EXPECT_EQ(levelOfLine({1, 3}, {4, 3}), 1);
  EXPECT_EQ(levelOfLine({3, 1}, {3, 3}), 0);
  EXPECT_EQ(levelOfLine({1, 2}, {4, 3}), 0);

  const HyxSurface* const ruled = Stations.MakeRuled(creator);   // its knots lie in u
  EXPECT_EQ(Query::GetMinContinuity(ruled, HyxIsoU), Query::OneArc);
  EXPECT_EQ(Query::GetMinContinuity(ruled, HyxIsoV), 2);
}

TEST_F(ContinuityQuery, CountsOneOrderLessForAnOffset) {
  // Multiplicity 4 in degree 3 tears the surface apart at u = 2. The offset of such a surface has
  // a level of its own, distinct from Gap.
  HyxSurface* const torn = MakeSurface(creator, 4, 1);
  EXPECT_EQ(Query::GetMinContinuity(torn, HyxIsoNone), Query::Gap);
  EXPECT_EQ(Query::GetMinContinuity(creator.CreateOffsetSurface(0.1, torn), HyxIsoNone), Query::OffsetOfGap);
}

}
