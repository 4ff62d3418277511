// What the base of surfaces works out for all kinds, on the surfaces where that is hard: nearest points, poles, and confusion.
#include "Client.h"
#include "HyxKnotVector.h"
#include "HyxLine.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathTransformation.h"
#include "HyxNurbsSurface.h"
#include "HyxOffsetSurface.h"
#include "HyxPlane.h"
#include "HyxSurLimits.h"
#include "Kinds.h"

namespace {

// Builds bicubic surfaces from a function of the row and column of each control point and asks
// them, and some analytic surfaces, for nearest positions, normals, seams and confusion. The
// helpers chain: a lambda fills the net, the knots follow from its size, and the creator of the
// fixture's factory makes the surface. The tests then mostly go from parameter to point and back,
// and compare points in space rather than parameters, because a point may have several positions.
struct SurfaceGeometry : WithFactory {
  // Knots lie one apart from 0, so a direction with n points has n - 3 patches and its parameter
  // runs from 0 to n - 3: 7 points give 0 to 4, and 35 by 35 points give 32 by 32 = 1024 patches.
  // At least 4 points are needed.
  static HyxKnotVector CubicKnots(int pointCount) { return {3, 0, pointCount - 3, 0.0, 1.0}; }
  static HyxMathGridOfPoints Net(int rows, int columns, const std::function<HyxMathPoint(double, double)>& pointAt) {
    HyxMathGridOfPoints net(rows, columns);
    for (int i = 0; i < rows; ++i)
      for (int j = 0; j < columns; ++j) net.SetPoint(i, j, pointAt(i, j));
    return net;
  }
  HyxNurbsSurface* Bicubic(int rows, int columns, const std::function<HyxMathPoint(double, double)>& pointAt) {
    return creator.CreateNurbsSurface(CubicKnots(rows), CubicKnots(columns), 0, Net(rows, columns, pointAt), nullptr, HyxParameterizationKept);
  }
  static HyxMathPoint Wave(double i, double j) { return {i, j, std::sin(0.4 * i) * std::cos(0.3 * j)}; }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

TEST_F(SurfaceGeometry, APointGetsTheNearestPositionOfAll) {
  // Rows go in pairs between x = 0 and x = 10 while z climbs by 4e-4 a row. Rows 0 and 4 therefore
  // lie over each other, 1.6e-3 apart.
  const auto folded = [](double i, double j) { return HyxMathPoint(int(i) % 4 < 2 ? 0 : 10, 3 * j, 4e-4 * i + std::sin(j)); };
  // Six rows make one turn and the radius grows by 2e-4 a row, so neighbouring turns are 1.2e-3
  // apart.
  const auto rolled = [](double i, double j) { return HyxMathPoint((5 + 2e-4 * i) * std::cos(HyxPI / 3 * i), (5 + 2e-4 * i) * std::sin(HyxPI / 3 * i), j); };
  HyxSurface* const cone = creator.CreateCone(HyxMathOIJK, 0.5, 2, 0, Hyx2PI, 0, 9);
  for (const auto& [name, surface] : std::vector<std::pair<const char*, const HyxSurface*>>{
           {"sheets that are folded less than two resolutions apart", Bicubic(14, 4, folded)},
           {"a roll whose turns are as near", Bicubic(21, 4, rolled)},
           {"a thousand patches", Bicubic(35, 35, Wave)},
           {"their offset", creator.CreateOffsetSurface(0.3, Bicubic(35, 35, Wave))},
           {"the offset of a plane without limits", creator.CreateOffsetSurface(0.3, creator.CreatePlane(HyxMathDirection(1, 2, 3), 4))},
           {"a cone that goes on to the end of the model", creator.CreateOffsetSurface(0.3, cone)}}) {
    SCOPED_TRACE(name);
    for (int i = 1; i <= 12; ++i) {
      // The fractions scatter the twelve positions over the limits without a regular pattern: i =
      // 1 gives ratios 0.618 and 0.271, i = 2 gives 0.236 and 0.542.
      const HyxSurParam due(std::fmod(0.618 * i, 1), std::fmod(0.271 * i, 1), surface->GetLimits());
      // Odd points lie on the surface, even ones 1e-4 above it. That is far less than the gap
      // between sheets or turns, so the sheet the point came from stays the nearest.
      const double gap = i % 2 ? 0 : 1e-4;
      const HyxMathPoint point = surface->EvalPoint(due) + gap * surface->EvalNormal(due);
      HyxSurParam found;
      ASSERT_EQ(surface->GetParam(point, found), HyxSurface::HyxOneSolution) << due;
      // A position on the neighbouring sheet would be about 1e-3 away and fail here, even though
      // that is within the usual idea of the same place.
      EXPECT_LE(surface->EvalPoint(found).DistanceTo(point), gap + 1e-8) << due;
    }
  }
}

TEST_F(SurfaceGeometry, APoleHasANormalAndAPositionButNoCurve) {
  // With two rows in the pole the first derivative along u vanishes there as well, so the normal
  // can't come from first derivatives at all.
  for (const int rowsInPole : {1, 2}) {
    SCOPED_TRACE(rowsInPole);
    const HyxSurface* const fan = Bicubic(5, 4, [&](double i, double j) {
      // With one row in the pole the radii are 0, 1, 2, 3, 4; with two they are 0, 0, 1, 2, 3. The
      // row of radius 1 keeps z = 0, which makes the fan leave its pole flat, with K as normal.
      const double radius = std::max(0.0, i + 1 - rowsInPole);
      return HyxMathPoint(7 + radius * std::cos(j / 2), 8 + radius * std::sin(j / 2), radius > 1 ? radius : 0);
    });
    const HyxSurParam pole = fan->CreateParam(0, 0.3), near = fan->CreateParam(0.01, 0.8);
    EXPECT_LT(fan->EvalNormal(pole).AngleTo(HyxMathK), 1e-3);
    HyxSurParam found;
    // At the pole any v gives the same point, so the test asks for the distance and not for v =
    // 0.3.
    for (const HyxSurParam& due : {pole, near}) {
      ASSERT_EQ(fan->GetParam(fan->EvalPoint(due), found), HyxSurface::HyxOneSolution);
      EXPECT_LT(fan->EvalPoint(found).DistanceTo(fan->EvalPoint(due)), 1e-9);
    }
  }
  const HyxSurface* const sphere = creator.CreateSphere(HyxMathOIJK, 3);
  // At the end limit of v the sphere has shrunk to a point, so there is no curve to return.
  EXPECT_EQ(sphere->ExtractIsoParametricCurve(HyxIsoV, sphere->GetEndLimit(), factory), nullptr);
}

TEST_F(SurfaceGeometry, APointOfASeamLiesAtItsStart) {
  // Row 6 falls on row 0 after a full turn, which closes the tube in u; u = 0 and u = 4 are the
  // same line.
  const HyxSurface* const tube = Bicubic(7, 4, [](double i, double j) { return HyxMathPoint(std::cos(HyxPI / 3 * i), std::sin(HyxPI / 3 * i), j); });
  ASSERT_TRUE(tube->IsClosedU());
  for (const double v : {0.0, 0.3, 0.7, 1.0}) {
    const HyxMathPoint point = tube->EvalPoint(tube->CreateParam(4, v));
    HyxSurParam found;
    ASSERT_EQ(tube->GetParam(point, found), HyxSurface::HyxOneSolution);
    EXPECT_NEAR(found.GetParamU(), 0, 1e-9);
    // These limits leave out u = 0, so the other end of the seam is the right answer now.
    ASSERT_EQ(tube->GetParam(point, found, {tube->CreateParam(1, 0), tube->GetEndLimit(), HyxVerificationOn}), HyxSurface::HyxOneSolution);
    EXPECT_NEAR(found.GetParamU(), 4, 1e-9);
  }
}

TEST_F(SurfaceGeometry, ConfusionGivesTheMapOfParameters) {
  // The turn is about K by the angle whose cosine is 3/5. The slide of 40 takes the cylinder well
  // beyond its own limits of 0 to 5, yet confusion is expected: it is asked of the whole surfaces,
  // not of their limited parts.
  const HyxMathTransformation turn(HyxMathOIJK, HyxMathAxis(HyxMathO, {3, 4, 0}, {-4, 3, 0}, HyxMathK)), slide({}, {0, 0, 40}), twice(HyxMathO, 2.0);
  const HyxMathTransformation mirror(HyxMathOIJK, HyxMathAxis(HyxMathO, HyxMathI, -HyxMathJ, HyxMathK));
  const HyxSurface *const cylinder = creator.CreateCylinder(HyxMathOIJK, 2, 0, 1, 0, 5), *const wave = Bicubic(6, 5, Wave);
  const HyxSurface* const torus = creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 1, false);
  // One control point rises by 0.01. The first span of u depends on rows 0 to 3 and is the same on
  // both surfaces, so a comparison that stopped there would miss the dent.
  const auto dented = [](double i, double j) { return Wave(i, j) + HyxMathVector(0, 0, i == 4 && j == 1 ? 0.01 : 0); };
  for (const auto& [name, surface, move, other, isConfused] : std::vector<std::tuple<const char*, const HyxSurface*, HyxMathTransformation, const HyxSurface*, bool>>{
           {"cylinder screwed along its axis", cylinder, slide * turn, cylinder, true},
           {"cylinder mirrored", cylinder, turn * mirror, cylinder, true},
           {"cylinder scaled", cylinder, twice * turn, creator.CreateCylinder(HyxMathOIJK, 4, 2, 3, 0, 5), true},
           {"cylinder scaled, and itself", cylinder, twice, cylinder, false},
           {"torus turned", torus, turn, torus, true},
           {"torus slid", torus, slide, torus, false},
           {"directions exchanged and reversed", wave, turn, Bicubic(5, 6, [&](double j, double i) { return turn * Wave(5 - i, j); }), true},
           {"a dent in one patch", wave, {}, Bicubic(6, 5, dented), false},
           {"another kind in the same place", cylinder, {}, creator.CreateOffsetSurface(1, creator.CreateCylinder(HyxMathOIJK, 1, 0, 1, 0, 5)), false}}) {
    SCOPED_TRACE(name);
    HyxMathTransformation2D map;
    ASSERT_EQ(surface->IsConfused(move, other, &map), isConfused);
    if (!isConfused) continue;
    // In the case of exchanged directions the limits are 0 to 3 and 0 to 2, so this is (0.9, 1.6).
    // The map must take it to (1.6, 2.1), that is (v, 3 - u).
    const HyxSurParam position(0.3, 0.8, surface->GetLimits());
    const HyxMathPoint2D image = map * position.GetParams();
    EXPECT_LT(other->EvalPoint(other->CreateParam(image.x, image.y)).DistanceTo(move * surface->EvalPoint(position)), 1e-9);
  }
}

TEST_F(SurfaceGeometry, LimitsFollowASupportThatLosesPatches) {
  HyxNurbsSurface* const base = Bicubic(9, 9, Wave);
  // The base has 6 by 6 patches at first, and the offset takes u from 1 to 5 and v from 4 to 6.
  const HyxSurface* const offset = creator.CreateOffsetSurface(0.1, base, {base->CreateParam(1, 4), base->CreateParam(5, 6), HyxVerificationOn});
  base->SetDefinition(CubicKnots(6), CubicKnots(5), 0, Net(6, 5, Wave), nullptr, HyxParameterizationKept);
  // The base is down to 3 by 2 patches. In u the old range is cut to 1 to 3; in v nothing of 4 to
  // 6 is left, so the offset takes the full range.
  EXPECT_EQ(offset->GetLimits(), HyxSurLimits(base->CreateParam(1, 0), base->CreateParam(3, 2), HyxVerificationOn));
  // The new net ends at x = 5, so the offset can't pass 5.1. A box kept from the old net would
  // reach to about 6.
  EXPECT_LT(offset->GetBoundingBox().High.x, 5.5);
}

}
