/*
 * Cuts free-form bipars at the knots where they are not smooth enough, and checks the pieces,
 * either as surfaces made by the factory of a model or as a grid of bipars. The pieces are held
 * against the given bipar at sample points, and the sum of their parameter areas shows that
 * nothing is missing or doubled. Some conversions change the bipar itself, so the originals are
 * kept or built anew for the comparison. Arrays and grids that a conversion hands out are freed by
 * the caller, and so are bipars in a grid, unless an operator made it.
 */
#include "HyxConvertToContinuousNurbsBipar.h"
#include "HyxNurbsSurface.h"
#include "TalvexMath/FreeForms/FreeBipars.h"
#include "TalvexMath/NurbsModel.h"
#include <gtest/gtest.h>

namespace {

// Low comes before high, as the areas are summed from signed lengths.
struct Range {
  double low, high;
  double Length() const { return high - low; }
};

class BiparPieces : public testing::Test {
protected:
  // The surfaces of an array, which it frees.
  static std::vector<HyxNurbsSurface*> Taken(HyxNurbsSurface** array, int count) {
    // The pointers are copied out before the array goes. The surfaces themselves stay alive.
    std::vector<HyxNurbsSurface*> surfaces(array, array + count);
    std::free(array);
    return surfaces;
  }

  std::vector<HyxNurbsSurface*> Surfaces(const HyxFrFNurbsBipar& bipar) {
    int count;
    HyxNurbsSurface** const array = bipar.ConvertToC2NurbsSurfaces(model.factory, count);
    return Taken(array, count);
  }

  static std::pair<Range, Range> RangesOf(const HyxNurbsSurface& surface) {
    double u[2], v[2];
    // The corners come as (low U, low V, high U, high V), so the two directions have to be sorted
    // apart.
    surface.GetLimits().GetExtremities(u[0], v[0], u[1], v[1]);
    return {{u[0], u[1]}, {v[0], v[1]}};
  }

  // Looks at the inner knots only: n arcs have n + 1 knots, of which n - 1 are inside. A cubic may
  // have simple inner knots (3 - 1 = 2) but no double ones (3 - 2 = 1). A single arc has no inner
  // knots and passes.
  static bool IsC2(const HyxKnotVector& knots) {
    return std::ranges::all_of(knots.Multiplicities().subspan(1, knots.GetNumberOfArcs() - 1),
                               [&](int multiplicity) { return knots.GetDegree() - multiplicity >= 2; });
  }

  NurbsModel model;
};

// Cubic in both directions; continuous derivatives at the inner knots: 1, 2 in U, and 2, 0 in V.
HyxFrFNurbsBipar Bicubic() {
  // There are 7 control points in U (4 + 2 + 1 + 4 - 4) and 8 in V, over a range of 4 by 4. Pieces
  // are compared with a second Bicubic(), so each call must give the same bipar.
  return FreeBiparOf(RandomBipar(KnotsOf(3, {0, 1, 2, 4}, {4, 2, 1, 4}), KnotsOf(3, {1, 2, 3, 5}, {4, 1, 3, 4}), true));
}

}

// Runs twice for each bipar, first over its whole range and then within limits. The parameters of
// the surfaces must be those of the bipar, because both are evaluated at the same values.
TEST_F(BiparPieces, SmoothSurfacesCoverTheBipar) {
  ForEachRandomBipar([&](const HyxMathNurbsBipar& given) {
    HyxFrFNurbsBipar bipar = FreeBiparOf(given);
    for (const bool isLimited : {false, true}) {
      SCOPED_TRACE(isLimited);
      const auto u = given.GetKnotVectorU()->Knots(), v = given.GetKnotVectorV()->Knots();
      Range inU = {u.front(), u.back()}, inV = {v.front(), v.back()};
      if (isLimited) {
        // The limits begin in the middle of the first arc. They end at the third knot or, for a
        // periodic direction, 0.2 past the last one, so that the range runs over the seam.
        inU = {std::midpoint(u[0], u[1]), bipar.GetKnotVectorU()->IsPeriodic() ? u.back() + 0.2 : u[2]};
        inV = {std::midpoint(v[0], v[1]), bipar.GetKnotVectorV()->IsPeriodic() ? v.back() + 0.2 : v[2]};
        bipar.SetLimitsU(inU.low, inU.high);
        bipar.SetLimitsV(inV.low, inV.high);
      }
      const auto surfaces = Surfaces(bipar);
      if (!isLimited) { EXPECT_EQ(surfaces.size(), bipar.GetNumberOfC2NurbsSurfaces()); }
      double area = 0;
      for (const HyxNurbsSurface* const surface : surfaces) {
        EXPECT_TRUE(IsC2(*surface->GetKnotVectorU()) && IsC2(*surface->GetKnotVectorV()));
        const auto [ofU, ofV] = RangesOf(*surface);
        // Gaps would make this sum too small, and overlaps too large.
        area += ofU.Length() * ofV.Length();
        for (const double ratio : {0.01, 0.4, 0.99}) {
          // V runs against U, so the three points lie on the falling diagonal, where swapped
          // directions would show. The borders are left out.
          const double atU = std::lerp(ofU.low, ofU.high, ratio), atV = std::lerp(ofV.high, ofV.low, ratio);
          EXPECT_LT(surface->EvalPoint(surface->CreateParam(atU, atV)).DistanceTo(PointAt(given, atU, atV)), 1e-11);
        }
      }
      EXPECT_NEAR(area, inU.Length() * inV.Length(), 1e-9);
    }
  });
}

// Here the pieces get new V parameters, each as long as the mean length of its control polygons in
// V. The only cut is at 3, where the multiplicity equals the degree. The simple knot at 2 is C2
// already.
TEST_F(BiparPieces, SurfacesMayBeAsLongAsTheirControlPolygons) {
  const HyxMathNurbsBipar original = RandomBipar(BezierKnots(4), KnotsOf(3, {1, 2, 3, 5}, {4, 1, 3, 4}), true);
  HyxFrFNurbsBipar bipar = FreeBiparOf(original);
  bipar.SetLimitsV(1.5, 4);
  int countU, countV, breaks[2] = {};
  HyxNurbsSurface** const array =
      bipar.ConvertToC2NurbsSurfaces(model.factory, countU, countV, HyxParameterizationKept, nullptr, breaks);
  ASSERT_EQ(std::pair(countU, countV), std::pair(1, 2));
  // The knot at 3 has index 2 in V, counted from 0.
  EXPECT_EQ(breaks[0], 2);
  // The first piece begins at the first knot and not at the limit 1.5. Each further piece must
  // begin where the one before it ended.
  double start = 1;
  for (const HyxNurbsSurface* const surface : Taken(array, 2)) {
    const HyxMathNurbsBipar piece(surface, nullptr, HyxGetDefaultTolerance());
    const auto v = piece.GetKnotVectorV()->Knots();
    EXPECT_NEAR(v.front(), start, 1e-12);
    EXPECT_NEAR(v.back() - v.front(), piece.GetMeanPolygonLengthV(), 1e-9);
    start = v.back();
  }

  // The bipar has the new knots too. Its limits are where they were.
  const auto [low, high] = LimitsAlong(bipar, AlongV);
  const double u = bipar.GetKnotVectorU()->Knots().back();
  // The stretch in U is even, so a third of the new range is the old 1/3. The new limits in V must
  // still lead to the points at 1.5 and 4.
  EXPECT_LT(PointAt(bipar, u / 3, low).DistanceTo(PointAt(original, 1.0 / 3, 1.5)), 1e-12);
  EXPECT_LT(PointAt(bipar, u / 3, high).DistanceTo(PointAt(original, 1.0 / 3, 4)), 1e-12);
}

// Degree 1 is only C0 at the inner knots 1 and 2, so there are three pieces in U. The middle one
// goes from x = 1000 to 1000 but is still counted, and adds next to nothing to the length: 1000 +
// 0 + 1000.
TEST_F(BiparPieces, APieceWithoutLengthIsCutOffToo) {
  std::vector<HyxMathPoint> points;
  for (const double x : {0, 1000, 1000, 2000}) points.insert(points.end(), {{x, 0, 0}, {x, 1, 0}});
  HyxFrFNurbsBipar bipar = FreeBiparOf(BiparOf(KnotsOf(1, {0, 1, 2, 3}, {2, 1, 1, 2}), BezierKnots(2), points));
  int countU, countV;
  std::free(bipar.ConvertToC2NurbsSurfaces(model.factory, countU, countV, HyxParameterizationKept, nullptr, nullptr));
  EXPECT_EQ(std::pair(countU, countV), std::pair(3, 1));
  EXPECT_NEAR(bipar.GetKnotVectorU()->Knots().back(), 2000, 1e-6);
}

// The inner knots of Bicubic decide the counts. C1 cuts only at the C0 knot in V, and C2 also at
// the C1 knot in U. Mode 2 cuts at the C0 knot even if only C0 is asked for. Forcing adds a cut in
// a direction that has none, but no second one.
TEST_F(BiparPieces, AreAsContinuousAsAskedFor) {
  const struct {
    const char* name;
    int continuity, mode, forceU, forceV;
    int countU, countV;
  } cases[] = {
      {"as it is", 0, 0, 0, 0, 1, 1},
      {"C1", 1, 0, 0, 0, 1, 2},
      {"C2", 2, 0, 0, 0, 2, 2},
      {"C0 knots are corners", 0, 2, 0, 0, 1, 2},
      {"C2, third derivatives don't matter", 2, 1, 0, 0, 2, 2},
      {"G2, third derivatives don't matter", 2, 2, 0, 0, 2, 2},
      {"forced in both directions", 0, 0, 1, 1, 2, 2},
      {"forced where it is cut anyway", 2, 0, 1, 1, 2, 2},
  };
  for (const auto& [name, continuity, mode, forceU, forceV, expectedU, expectedV] : cases) {
    SCOPED_TRACE(name);
    HyxFrFNurbsBipar bipar = Bicubic();
    // One entry for each of the four knots. They start at -1, so an entry only counts as 0 if the
    // call has written it.
    int cutsU[] = {-1, -1, -1, -1}, cutsV[] = {-1, -1, -1, -1};
    int countU, countV, *indicesU = cutsU, *indicesV = cutsV;
    HyxFrFNurbsBipar*** grid;
    ASSERT_EQ(bipar.ConvertToContinuousNurbsBipares(continuity, continuity, countU, countV, grid, indicesU, indicesV,
                                                    mode, forceU, forceV, nullptr, nullptr, 1),
              0);
    EXPECT_EQ(std::pair(countU, countV), std::pair(expectedU, expectedV));
    // Without a cut all four entries are 0, and each cut takes one of them: 5 - 1 = 4, 5 - 2 = 3.
    EXPECT_EQ(std::ranges::count(cutsU, 0), 5 - countU);
    EXPECT_EQ(std::ranges::count(cutsV, 0), 5 - countV);
    double area = 0;
    for (int i = 0; i < countU; ++i) {
      for (int j = 0; j < countV; ++j) {
        const HyxFrFNurbsBipar* const piece = grid[i][j];
        EXPECT_LT(DistanceBetween(*piece, Bicubic()), 1e-12);
        const auto u = piece->GetKnotVectorU()->Knots(), v = piece->GetKnotVectorV()->Knots();
        area += (u.back() - u.front()) * (v.back() - v.front());
        // Where nothing is cut, the grid may hold the bipar itself, which lives on the stack and
        // must not be deleted.
        if (piece != &bipar) delete piece;
      }
      std::free(grid[i]);
    }
    std::free(grid);
    // The parameters are kept, so the pieces fill 4 * 4.
    EXPECT_NEAR(area, 16, 1e-12);
  }
}

// A forced cut in V fails on a direction that is too short, with a status that depends on how
// short: 1 at 1.5 epsilon and 2 at 3 epsilon. At 5 epsilon there is room. A refusal gives zero
// counts and marks no cut.
TEST_F(BiparPieces, AForcedCutNeedsRoom) {
  const double epsilon = HyxGetDefaultTolerance().AbsoluteEpsilon();
  const struct {
    double length;
    int status;
  } cases[] = {{1.5 * epsilon, 1}, {3 * epsilon, 2}, {5 * epsilon, 0}};
  for (const auto& [length, status] : cases) {
    HyxFrFNurbsBipar bipar = FreeBiparOf(RandomBipar(BezierKnots(3), BezierKnots(3, 0, length), false));
    int countU, countV, *none = nullptr, *indices = static_cast<int*>(std::calloc(2, sizeof(int)));
    HyxFrFNurbsBipar*** grid;
    EXPECT_EQ(
        bipar.ConvertToContinuousNurbsBipares(0, 0, countU, countV, grid, none, indices, 0, 0, 1, nullptr, nullptr, 1),
        status);
    EXPECT_EQ(std::pair(countU, countV), status ? std::pair(0, 0) : std::pair(1, 2));
    EXPECT_EQ(indices[0], status ? 0 : 1);
    // After a refusal countV is 0, so nothing is deleted.
    for (int j = 0; j < countV; ++j) delete grid[0][j];
    if (grid) std::free(grid[0]);
    std::free(grid);
    std::free(indices);
  }
}

// The grid belongs to the operator, so nothing is freed here. C1 in U needs no cut, and C2 in V
// needs one at 3, where the second piece begins.
TEST_F(BiparPieces, AnOperatorKeepsThem) {
  HyxFrFNurbsBipar bipar = Bicubic();
  int countU, countV;
  HyxFrFNurbsBipar*** grid;
  HyxConvertToContinuousNurbsBipar cut(1, 2, &bipar, HyxSkillRun);
  // HyxSkillRun has the operator run on construction already, as the temporary below shows.
  // Running it again must give the same grid.
  cut.Run();
  cut.GetResultingBipares(grid, countU, countV);
  EXPECT_EQ(std::pair(countU, countV), std::pair(1, 2));
  EXPECT_EQ(cut.GetResultingContinuousNurbsBipar(0, 1)->GetKnotVectorV()->Knots().front(), 3);

  {
    // Nothing is cut, so the result is the given bipar. The temporary must not delete it when it
    // ends, which the next check relies on.
    EXPECT_EQ(HyxConvertToContinuousNurbsBipar(0, 0, &bipar, HyxSkillRun).GetResultingContinuousNurbsBipar(0, 0),
              &bipar);
  }
  EXPECT_EQ(bipar.GetNumberOfCPsU(), 7);
  // A null bipar is accepted as long as the operator waits, and is refused by Run.
  HyxConvertToContinuousNurbsBipar none(0, 0, nullptr, HyxSkillWait);
  EXPECT_EQ(ErrorOf([&] { none.Run(); }), "HyxFatalError");
}

// The surface made from the shortened bipar takes over the definition of the whole one but keeps
// its own limits: U still begins at 1, although the knots now begin at 0.
TEST_F(BiparPieces, ALongerBiparReplacesTheDefinitionOfItsSurface) {
  HyxFrFNurbsBipar bipar = Bicubic();
  HyxNurbsSurface* const surface = bipar.ConvertToNurbsSurface(model.factory, HyxParameterizationNew);
  const double endsU[] = {1, 4}, endsV[] = {1, 5};
  bipar.ActiveSplit(endsU, endsV);
  HyxNurbsSurface* const part = bipar.ConvertToNurbsSurface(model.factory, HyxParameterizationNew);
  HyxFrFNurbsBipar whole = Bicubic();
  // One knot, at 0, comes before the former first knot at 1. The surface has to take this offset
  // along with the definition.
  whole.SetIndexOffsetU(1);
  whole.ExtrapolANurbsSurface(part);
  EXPECT_EQ(RangesOf(*part).first.low, 1);
  EXPECT_EQ(part->GetKnotVectorU()->GetIndexOffset(), 1);
  EXPECT_EQ(part->GetKnotVectorU()->Knots().front(), surface->GetKnotVectorU()->Knots().front());
}
