// What the base of surfaces works out for all kinds, on the surfaces where that is hard: nearest points, poles, and
// confusion.
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"
#include "TalvexQel/Kinds.h"

namespace {

struct SurfaceGeometry : WithFactory {
  // A cubic direction with n points has n - 3 arcs and the knots 0, 1, 2 and so on: 6 points reach
  // to 3, 35 points to 32.
  static HyxKnotVector CubicKnots(int pointCount) { return {3, 0, pointCount - 3, 0.0, 1.0}; }
  static HyxMathGridOfPoints Net(int rows, int columns, const std::function<HyxMathPoint(double, double)>& pointAt) {
    HyxMathGridOfPoints net(rows, columns);
    for (int i = 0; i < rows; ++i)
      for (int j = 0; j < columns; ++j) net.SetPoint(i, j, pointAt(i, j));
    return net;
  }
  HyxNurbsSurface* Bicubic(int rows, int columns, const std::function<HyxMathPoint(double, double)>& pointAt) {
    return creator.CreateNurbsSurface(CubicKnots(rows), CubicKnots(columns), 0, Net(rows, columns, pointAt), nullptr,
                                      HyxParameterizationKept);
  }
  static HyxMathPoint Wave(double i, double j) { return {i, j, std::sin(0.4 * i) * std::cos(0.3 * j)}; }
  HyxNurbsSurface* Roof() {   // three planes, folded at u = 1 and 2
    // z goes 0, 8, 0, 8 along u, which makes a ridge at u = 1 and a valley at u = 2.
    const auto zigzag = [](double i, double j) { return HyxMathPoint(10 * i, 10 * j, int(i) % 2 * 8); };
    return creator.CreateNurbsSurface({1, 0, 3, 0.0, 1.0}, {1, 0, 1, 0.0, 1.0}, 0, Net(4, 2, zigzag), nullptr,
                                      HyxParameterizationKept);
  }
  HyxCurve* Helix(double turns) {
    return creator.CreateHelix({HyxMathO, HyxMathK}, {5, 0, 0}, 0, turns * Hyx2PI, 2, 1, 0);
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

TEST_F(SurfaceGeometry, APointGetsTheNearestPositionOfAll) {
  // x repeats every four rows while z rises by 4e-4 a row, so points four rows apart lie 1.6e-3
  // from each other.
  const auto folded = [](double i, double j) {
    return HyxMathPoint(int(i) % 4 < 2 ? 0 : 10, 3 * j, 4e-4 * i + std::sin(j));
  };
  // Six rows make a turn, on which the radius grows by 6 * 2e-4 = 1.2e-3.
  const auto rolled = [](double i, double j) {
    return HyxMathPoint((5 + 2e-4 * i) * std::cos(HyxPI / 3 * i), (5 + 2e-4 * i) * std::sin(HyxPI / 3 * i), j);
  };
  HyxSurface* const cone = creator.CreateCone(HyxMathOIJK, 0.5, 2, 0, Hyx2PI, 0, 9);
  HyxSurface* const plane = creator.CreatePlane(HyxMathDirection(1, 2, 3), 4);
  const std::pair<const char*, const HyxSurface*> cases[] = {
      {"sheets that are folded less than two resolutions apart", Bicubic(14, 4, folded)},
      {"a roll whose turns are as near", Bicubic(21, 4, rolled)},
      {"a thousand patches", Bicubic(35, 35, Wave)},
      {"their offset", creator.CreateOffsetSurface(0.3, Bicubic(35, 35, Wave))},
      {"the offset of a plane without limits", creator.CreateOffsetSurface(0.3, plane)},
      {"a cone that goes on to the end of the model", creator.CreateOffsetSurface(0.3, cone)},
  };
  for (const auto& [name, surface] : cases) {
    SCOPED_TRACE(name);
    for (int i = 1; i <= 12; ++i) {
      // The fractions of 0.618 i and 0.271 i scatter the positions over the limits: (0.618,
      // 0.271), (0.236, 0.542) and so on. Odd ones lie on the surface, even ones 1e-4 off it along
      // the normal.
      const HyxSurParam due(std::fmod(0.618 * i, 1), std::fmod(0.271 * i, 1), surface->GetLimits());
      const double gap = i % 2 ? 0 : 1e-4;
      const HyxMathPoint point = surface->EvalPoint(due) + gap * surface->EvalNormal(due);
      HyxSurParam found;
      ASSERT_EQ(surface->GetParam(point, found), HyxSurface::HyxOneSolution) << due;
      // With sheets this near, another one may be closer than the one the point came from. So the
      // parameters aren't compared, but the distance may not exceed the known gap.
      EXPECT_LE(surface->EvalPoint(found).DistanceTo(point), gap + 1e-8) << due;
    }
  }
}

TEST_F(SurfaceGeometry, APointIsFoundOnRulingsThatSwingRoundALine) {
  HyxCurve* const line = factory->CreateLine(HyxMathPoint(0, 0, -3), HyxMathPoint(0, 0, 20));
  // The line lies on the axis of the helix, so the rulings turn round it eight times like the
  // steps of a winding stair.
  const HyxSurface* const ruled = creator.CreateRuledSurfaceBasic(line, 0, 0, Helix(8), 1, 1);
  for (int i = 1; i <= 12; ++i) {
    const HyxSurParam due(std::fmod(0.618 * i, 1), std::fmod(0.271 * i, 1), ruled->GetLimits());
    HyxSurParam found;
    EXPECT_EQ(ruled->GetParam(ruled->EvalPoint(due), found, ruled->GetLimits()), HyxSurface::HyxOneSolution) << due;
  }
}

// Each needs the normals of the one before it. Derivatives of one order are compared with differences of the order
// below.
TEST_F(SurfaceGeometry, OffsetsOfBentOffsetsHaveTheirTrueDerivatives) {
  HyxSurface* surface = Bicubic(6, 6, Wave);
  // Each round wraps the last surface in a transformation and then in an offset. An offset needs
  // the derivatives of its base one order higher than its own, so the demand grows with the
  // layers.
  for (int i = 0; i < 3; ++i) {
    Roll roll;
    surface = creator.CreateOffsetSurface(0.25, creator.CreateNonLinearTransfoSurface(roll, surface));
  }
  const auto jetAt = [&](double u, double v) {
    const HyxSurParam at = surface->CreateParam(u, v);
    // The order is the point, then u, v, then uu, uv, vv, then uuu, uuv, uvv, vvv. The table of
    // derivatives below relies on it.
    std::array<HyxMathVector, 10> jet{surface->EvalPoint(at) - HyxMathO};
    surface->EvalFirstDeriv(at, jet[1], jet[2]);
    surface->EvalSecondDeriv(at, jet[3], jet[4], jet[5]);
    surface->EvalThirdDeriv(at, jet[6], jet[7], jet[8], jet[9]);
    return jet;
  };
  // The base has its knots at whole numbers. u and v keep more than a step away from them, because
  // the third derivatives of a cubic may jump at a knot and spoil the differences.
  constexpr double u = 1.3, v = 1.6, step = 1e-3;
  const auto jet = jetAt(u, v), left = jetAt(u - step, v), right = jetAt(u + step, v), low = jetAt(u, v - step),
             high = jetAt(u, v + step);
  // {1, 3, 4} says that entry 1, the derivative by u, derived once more by u is entry 3 and by v
  // entry 4. The mixed entries 4, 7 and 8 are reached in two ways and so are checked twice.
  const std::tuple<int, int, int> derivatives[] = {{0, 1, 2}, {1, 3, 4}, {2, 4, 5}, {3, 6, 7}, {4, 7, 8}, {5, 8, 9}};
  for (const auto& [of, byU, byV] : derivatives) {
    const double tolerance = of < 3 ? 1e-5 : 1e-3;
    EXPECT_LT((jet[byU] - (right[of] - left[of]) / (2 * step)).Norm(), tolerance) << byU;
    EXPECT_LT((jet[byV] - (high[of] - low[of]) / (2 * step)).Norm(), tolerance) << byV;
  }
  const HyxMathVector normal = surface->EvalNormal(surface->CreateParam(u, v));
  EXPECT_LT((normal - (jet[1] ^ jet[2]) / (jet[1] ^ jet[2]).Norm()).Norm(), 1e-9);
}

TEST_F(SurfaceGeometry, AnOffsetIsFoundOnBothSidesOfAJump) {
  const HyxSurface* const offset = creator.CreateOffsetSurface(0.5, Roof());
  // The folds are named from both sides, by the end of one patch and the start of the next: (1, 1)
  // and (0, 2) for u = 1, (1, 2) and (0, 3) for u = 2. The roof has one point there, but the
  // offset follows the normal of each patch and so has two.
  for (const HyxSurParam& due : {offset->CreateParam(1, 1, 0.4, 1), offset->CreateParam(0, 2, 0.4, 1),
                                 offset->CreateParam(1, 2, 0.7, 1), offset->CreateParam(0, 3, 0.7, 1)})
    for (const double gap : {0.0, 1e-4}) {
      HyxSurParam found;
      ASSERT_EQ(offset->GetParam(offset->EvalPoint(due) + gap * offset->EvalNormal(due), found),
                HyxSurface::HyxOneSolution)
          << due;
      EXPECT_LT(offset->EvalPoint(found).DistanceTo(offset->EvalPoint(due)), 1e-6) << due;
    }
}

TEST_F(SurfaceGeometry, ASurfaceSweptAcrossAFoldHasCurvesWithItsCorners) {
  HyxSurface* const roof = Roof();
  // The profile runs from u = 0.3 to 2.6 and crosses both folds, so the wall gets two corners. The
  // comparison along the top shows whether the extracted curve rounds them off.
  HyxCurve* const profile = creator.CreatePLineBasic(roof, roof->CreateParam(0.3, 0.1), roof->CreateParam(2.6, 0.8));
  const HyxSurface* const wall = creator.CreateTabulatedCylinder(profile, HyxMathJ, 0, 5);
  const HyxCurve* const top = wall->ExtractIsoParametricCurve(HyxIsoV, wall->GetEndLimit(), factory);
  ASSERT_NE(top, nullptr);
  for (double ratio = 0; ratio < 1; ratio += 0.07) {
    const HyxSurParam position(ratio, 1, wall->GetLimits());
    EXPECT_LT(top->EvalPoint(top->CreateParam(position.GetParamU())).DistanceTo(wall->EvalPoint(position)), 1e-3)
        << ratio;
  }
}

// An offset jumps there. The folds lie within the only arc of the profile, at a quarter and at three quarters of it.
TEST_F(SurfaceGeometry, AnOffsetIsFoundUpToTheFoldsOfItsBase) {
  // The profile goes from u = 0.5 to 2.5, which puts the folds at (1 - 0.5) / 2 = 0.25 and (2 -
  // 0.5) / 2 = 0.75. The ratios step away from them to both sides, beginning with the folds
  // themselves.
  std::vector<double> ratios;
  for (const double way : {0.0, 1e-11, 1e-9, 1e-6, 1e-3, 0.02, 0.1})
    for (const double fold : {0.25, 0.75}) ratios.insert(ratios.end(), {fold - way, fold + way});

  HyxSurface* const roof = Roof();
  HyxCurve* const profile = creator.CreatePLineBasic(roof, roof->CreateParam(0.5, 0.1), roof->CreateParam(2.5, 0.8));
  HyxSurface* const drum = creator.CreateRevolutionSurface(profile, {HyxMathO, HyxMathJ, HyxMathK, HyxMathI}, 0, 1);
  // At a fold an offset opens a gap on one side of the surface and overlaps itself on the other.
  // With both signs the ridge and the valley are each met in both ways.
  for (const double by : {-0.8, 0.8}) {
    HyxSurface* const wall = creator.CreateOffsetSurface(by, creator.CreateTabulatedCylinder(profile, HyxMathJ, 0, 5));
    const HyxSurParam low = wall->GetStartLimit(), high = wall->GetEndLimit();
    const std::pair<const char*, const HyxCurve*> curves[] = {
        {"offset profile", creator.CreateProcCurve(new HyxProcOffsetTabProfileDef(profile, HyxMathJ, by, 1, -1))},
        {"line on an offset", creator.CreatePLineBasic(wall, low, high)},
    };
    const std::pair<const char*, const HyxSurface*> surfaces[] = {
        {"offset of an offset", creator.CreateOffsetSurface(by, wall)},
        {"offset of a revolution", creator.CreateOffsetSurface(by, drum)},
    };
    for (const double ratio : ratios) {
      SCOPED_TRACE(testing::Message() << by << " mm aside, at " << ratio);
      for (const auto& [name, curve] : curves) {
        HyxCrvParam found;
        EXPECT_TRUE(curve->GetParam(curve->EvalPoint({ratio, curve->GetLimits()}), found)) << name;
      }
      for (const auto& [name, surface] : surfaces) {
        HyxSurParam found;
        EXPECT_TRUE(surface->GetParam(surface->EvalPoint({ratio, 0.2, surface->GetLimits()}), found)) << name;
      }
    }
  }
}

TEST_F(SurfaceGeometry, ASurfaceSweptFromAHelixGoesOnForFiftyTurns) {
  const HyxSurface* const spring = creator.CreateTabulatedCylinder(Helix(3), HyxMathDirection(1, 0, 1), 0, 1);
  // The helix has 3 turns, but the surface may go on to 50, with 5 units of u to the radian. A
  // helix that has 70 turns from the start must not be cut back to 50.
  EXPECT_NEAR(spring->GetMaxLimits().GetEndParam().GetParamU(), 50 * Hyx2PI * 5, 1e-6);
  EXPECT_GT(creator.CreateTabulatedCylinder(Helix(70), HyxMathI, 0, 1)->GetMaxLimits().GetEndParam().GetParamU(),
            70 * Hyx2PI * 5);

  // This lies 40.3 turns before the start, and at v = 7 where the surface's own limits end at 1.
  // So the search must go beyond those limits and still hit the right turn, although the point is
  // 1e-4 off the surface.
  const HyxSurParam due = spring->CreateParam(-40.3 * Hyx2PI * 5, 7);
  HyxSurParam found;
  ASSERT_EQ(spring->GetParam(spring->EvalPoint(due) + 1e-4 * spring->EvalNormal(due), found),
            HyxSurface::HyxOneSolution);
  EXPECT_LT(found.GetParams().DistanceTo(due.GetParams()), 1e-6);
}

TEST_F(SurfaceGeometry, LimitsMayLieAcrossASeamAndInAnotherTurn) {
  const double knots[] = {0, 1, 2, 3, 4, 5, 6};
  const int simple[] = {1, 1, 1, 1, 1, 1, 1};
  const HyxMathGridOfPoints ring =
      Net(6, 4, [](double i, double j) { return HyxMathPoint(std::cos(HyxPI / 3 * i), std::sin(HyxPI / 3 * i), j); });
  const HyxSurface* const torus = creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 1, false);
  const HyxSurface* const tube = creator.CreateNurbsSurface(HyxKnotVector(3, 1, 7, knots, simple), CubicKnots(4), 0,
                                                            ring, nullptr, HyxParameterizationKept);
  for (const HyxSurface* const surface : {torus, tube}) {
    HyxMathPoint2D low, high;
    surface->GetMaxLimits().GetExtremities(low.x, low.y, high.x, high.y);
    // Ratios beyond 0..1 lead into other turns, since std::lerp extrapolates: 1.1 is a tenth of a
    // turn past the seam.
    const auto at = [&](double turns, double ratio) {
      return surface->CreateParam(std::lerp(low.x, high.x, turns), std::lerp(low.y, high.y, ratio));
    };
    // The limits reach across the seam at 1, across the one at 0, and lie two turns on. The answer
    // must come in the turn of the limits, so 1.1 and not 0.1. The point 0.1 past their end must
    // be refused, as no turn brings it back: 1.4 and 0.4 both lie outside 0.8..1.3.
    for (const auto& [from, due, to] : {std::array{0.8, 1.1, 1.3}, {-0.2, -0.1, 0.3}, {2.2, 2.3, 2.6}}) {
      SCOPED_TRACE(due);
      const HyxSurLimits limits(at(from, 0), at(to, 1), HyxVerificationOn);
      HyxSurParam found;
      ASSERT_EQ(surface->GetParam(surface->EvalPoint(at(due, 0.4)), found, limits), HyxSurface::HyxOneSolution);
      EXPECT_LT(found.GetParams().DistanceTo(at(due, 0.4).GetParams()), 1e-8);
      EXPECT_EQ(surface->GetParam(surface->EvalPoint(at(to + 0.1, 0.4)), found, limits), HyxSurface::HyxNoSolution);
    }
  }
}

TEST_F(SurfaceGeometry, LimitsOfMoreThanATurnStandForTheOwnOne) {
  const HyxSurface* const torus = creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 1, false);
  const HyxSurface* const wall = creator.CreateTabulatedCylinder(creator.CreateEllipse(5, 3), HyxMathK, 0, 5);
  for (const HyxSurface* const surface : {torus, wall}) {
    HyxMathPoint2D low, high;
    surface->GetLimits().GetExtremities(low.x, low.y, high.x, high.y);
    const auto at = [&](double u, double v) {
      return surface->CreateParam(std::lerp(low.x, high.x, u), std::lerp(low.y, high.y, v));
    };
    // The limits -0.1..2.5 hold this point three times, at -0.05, 0.95 and 1.95, and the one
    // within the surface's own limits is due. The limits up to 0.97 still span more than a turn
    // and hold it twice.
    const HyxSurParam due = at(0.95, 0.9), from = at(-0.1, -0.2);
    const HyxMathPoint point = surface->EvalPoint(due), roundedStart = surface->EvalPoint(at(-1e-7, 0.5));
    HyxSurParam found;
    for (const HyxSurParam& to : {at(2.5, 1.1), at(0.97, 1.1)}) {
      ASSERT_TRUE(surface->GetParam(point, found, {from, to, HyxVerificationOn}));
      EXPECT_LT(found.GetParams().DistanceTo(due.GetParams()), 1e-8);
      // A point just before the start also lies just before the end. It must come back as the
      // exact start, hence EXPECT_EQ.
      ASSERT_TRUE(surface->GetParam(roundedStart, found, {from, to, HyxVerificationOn}));
      EXPECT_EQ(found.GetParamU(), low.x);
    }
    double running = 0;
    ASSERT_TRUE(surface->GetParamOnIsopar(point, HyxIsoV, at(-0.1, 0.9), at(2.5, 0.9), running));
    EXPECT_NEAR(running, due.GetParamU(), 1e-8);
  }
}

TEST_F(SurfaceGeometry, TheSeamOfAFunnelLiesAtOneSideOfItsRoundedLimits) {
  HyxSurface* const funnel = creator.CreateCone(HyxMathOIJK, 0.8, 10, 0, Hyx2PI, 0, 60);
  const HyxSurLimits whole = funnel->GetLimits();
  const double end = whole.GetEndParam().GetParamU();
  // u has 10 units to the radian, as the radius was 10 at creation. At the rim, where the radius
  // is 10 + 60 sin(0.8), about 53, leaving out 1e-4 opens a gap of 5.3e-4, and 4e-4 one of 2.1e-3.
  // The first is bridged, so the seam answers as the start. The second is not, so it answers as
  // the end, also at the narrow edge where the gap is just 4e-4.
  for (const auto& [leftOut, due] : {std::pair(1e-4, 1e-4), {4e-4, end}}) {   // more than the resolution at the rim
    funnel->SetLimits({funnel->CreateParam(leftOut, 0), funnel->CreateParam(end, 60), HyxVerificationOn});
    for (const double height : {0, 60}) {
      HyxSurParam found;
      ASSERT_TRUE(funnel->GetParam(funnel->EvalPoint(funnel->CreateParam(0, height)), found));
      EXPECT_NEAR(found.GetParamU(), due, 1e-9) << height;
    }
  }
}

TEST_F(SurfaceGeometry, LimitsMayReachPastASeamByVeryLittle) {
  const HyxMathPoint corners[] = {{3000, 3000, 0}, {-3000, 3000, 0}, {-3000, -3000, 0}, {3000, -3000, 0}};
  HyxCurve* const ring = creator.CreateNurbsCurve(HyxKnotVector(2, 1, 4, 0.0, 1.0), 0, HyxMathSetOfPoints(4, corners),
                                                  nullptr, HyxParameterizationKept);
  const HyxSurface* const wall = creator.CreateTabulatedCylinder(ring, HyxMathK, 0, 10);
  const double beyond = 4 + 5e-4;   // 3 mm along the ring
  const HyxMathPoint point = ring->EvalPoint(ring->CreateParam(beyond));
  HyxCrvParam onRing;
  // The same point lies at 5e-4, just past the start of the ring. That is outside 3..4.0005, so
  // the value past the seam is due, on the ring as on the wall.
  ASSERT_TRUE(ring->GetParam(point, onRing, {ring->CreateParam(3), ring->CreateParam(beyond), HyxVerificationOn}));
  EXPECT_NEAR(onRing.GetParam(), beyond, 1e-9);
  HyxSurParam onWall;
  ASSERT_TRUE(
      wall->GetParam(point, onWall, {wall->CreateParam(3, 0), wall->CreateParam(beyond, 9), HyxVerificationOn}));
  EXPECT_NEAR(onWall.GetParamU(), beyond, 1e-9);
}

TEST_F(SurfaceGeometry, APointIsFoundOnAThinSlantingStrip) {
  // Both strips are about 301 long and 1 wide: one is swept by 1 along J, the other turned by 0.01
  // at the radius 100.
  HyxCurve* const line = factory->CreateLine(HyxMathPoint(100, 0, 0), HyxMathPoint(100, 26, 300));
  const std::pair<const char*, const HyxSurface*> strips[] = {
      {"extrusion", creator.CreateTabulatedCylinder(line, HyxMathJ, 0, 1)},
      {"surface of revolution", creator.CreateRevolutionSurface(line, HyxMathOIJK, 0, 0.01)},
  };
  for (const auto& [name, strip] : strips) {
    const HyxSurLimits limits = strip->GetLimits();
    int lost = 0;
    for (int i = 0; i <= 200; ++i) {
      for (const double v : {0.0, 0.3, 0.5, 0.8, 1.0}) {
        HyxSurParam found;
        // Points on the border count too, where rounding may put them just outside. Counting the
        // losses gives one message for a strip instead of up to 1005.
        lost += !strip->GetParam(strip->EvalPoint({i / 200.0, v, limits}), found, limits);
      }
    }
    EXPECT_EQ(lost, 0) << name;
  }
}

TEST_F(SurfaceGeometry, APoleIsFoundWithinTheLimits) {
  HyxSurface* const sphere = creator.CreateSphere(HyxMathOIJK, 3);
  // v ends at 3 * pi / 2, a quarter turn and so the pole, where u makes no difference to the
  // point. The answer must still take its u from 6..7. On the offset the pole lies at the height 3
  // + 1.
  sphere->SetLimits({sphere->CreateParam(6, 0), sphere->CreateParam(7, 3 * HyxPIBY2), HyxVerificationOn});
  for (const HyxSurface* const surface :
       std::vector<HyxSurface*>{sphere, creator.CreateOffsetSurface(1, sphere, sphere->GetLimits())}) {
    HyxSurParam found;
    ASSERT_EQ(surface->GetParam({0, 0, surface == sphere ? 3.0 : 4.0}, found), HyxSurface::HyxOneSolution);
    EXPECT_TRUE(surface->GetLimits().IsContaining(found)) << found;
  }
}

TEST_F(SurfaceGeometry, ACurveGoesRoundASurfaceThatIsRuledBetweenPeriodicCurves) {
  const auto ring = [&](double z) {
    const HyxMathPoint corners[] = {{1, 1, z}, {-1, 1, z}, {-1, -1, z}, {1, -1, z}};
    return creator.CreateNurbsCurve(HyxKnotVector(2, 1, 4, 0.0, 1.0), 0, HyxMathSetOfPoints(4, corners), nullptr,
                                    HyxParameterizationKept);
  };
  HyxSurface* const tube = creator.CreateRuledSurfaceBasic(ring(0), 0, 0, ring(3), 1, 1);
  // The line crosses the seam at u = 4, and its end 5.5 is the same place as 1.5. The points are
  // compared below, so either value of u will do.
  const HyxPCurve* const curve = creator.CreatePLineBasic(tube, tube->CreateParam(3, 0.5), tube->CreateParam(5.5, 0.5));
  HyxSurParam end;
  curve->Eval(curve->GetEndLimit(), HyxCrvEvalCommand(1), &end);
  EXPECT_LT(tube->EvalPoint(end).DistanceTo(tube->EvalPoint(tube->CreateParam(1.5, 0.5))), 1e-9);
}

TEST_F(SurfaceGeometry, APoleHasANormalAndAPositionButNoCurve) {
  for (const int rowsInPole : {1, 2}) {
    SCOPED_TRACE(rowsInPole);
    // The radii of the rows are 0, 1, 2, 3, 4 with one row in the pole and 0, 0, 1, 2, 3 with two.
    // In the pole the derivative by v is 0, and with two rows the one by u as well, so their
    // product gives no normal. z stays 0 up to the radius 1, which makes K the normal there.
    const HyxSurface* const fan = Bicubic(5, 4, [&](double i, double j) {
      const double radius = std::max(0.0, i + 1 - rowsInPole);
      return HyxMathPoint(7 + radius * std::cos(j / 2), 8 + radius * std::sin(j / 2), radius > 1 ? radius : 0);
    });
    const HyxSurParam pole = fan->CreateParam(0, 0.3), near = fan->CreateParam(0.01, 0.8);
    EXPECT_LT(fan->EvalNormal(pole).AngleTo(HyxMathK), 1e-3);
    HyxSurParam found;
    for (const HyxSurParam& due : {pole, near}) {
      ASSERT_EQ(fan->GetParam(fan->EvalPoint(due), found), HyxSurface::HyxOneSolution);
      EXPECT_LT(fan->EvalPoint(found).DistanceTo(fan->EvalPoint(due)), 1e-9);
    }
  }
  const HyxSurface* const sphere = creator.CreateSphere(HyxMathOIJK, 3);
  // The end limit in v is a pole, where the curve would shrink to a point. The answer is null and
  // not a curve without length.
  EXPECT_EQ(sphere->ExtractIsoParametricCurve(HyxIsoV, sphere->GetEndLimit(), factory), nullptr);
}

TEST_F(SurfaceGeometry, AnOffsetStaysOnItsSideAtAPoleFarFromTheOrigin) {
  // Coordinates beyond 1e5 leave fewer digits for the small radius, and the eight values of x
  // round differently. At a pole one derivative should vanish, and what rounding leaves of it may
  // point anywhere.
  for (double x = 1e5; x < 1e5 + 1; x += 0.13) {
    const HyxMathAxis axis({x, 2 * x, -x}, {3, 4, 0}, {-4, 3, 5}, {4, -3, 5});
    HyxSurface* const ball = creator.CreateRevolutionSurface(
        creator.CreateCircle(3, {axis.Origin, axis.Third, axis.First}, 0, HyxPI), axis, 0, Hyx2PI);
    const HyxSurface* const offset = creator.CreateOffsetSurface(0.5, ball);
    const auto radiusAt = [&](double ratio) {
      return offset->EvalPoint({ratio, 0.3, offset->GetLimits()}).DistanceTo(axis.Origin);
    };
    // Both ends of the half circle lie on the axis. An offset to the wrong side at one of them
    // would show as a radius of 2.5 against 3.5, or the reverse.
    for (const double pole : {0, 1}) EXPECT_NEAR(radiusAt(pole), radiusAt(0.5), 1e-6) << x;
  }
}

TEST_F(SurfaceGeometry, APointOfASeamLiesAtItsStart) {
  const HyxSurface* const tube = Bicubic(
      7, 4, [](double i, double j) { return HyxMathPoint(std::cos(HyxPI / 3 * i), std::sin(HyxPI / 3 * i), j); });
  ASSERT_TRUE(tube->IsClosedU());
  for (const double v : {0.0, 0.3, 0.7, 1.0}) {
    // The first and the last row coincide, so the end u = 4 is the same place as u = 0. The start
    // is due, unless the limits begin at 1 and leave it out. Then the end is due.
    const HyxMathPoint point = tube->EvalPoint(tube->CreateParam(4, v));
    HyxSurParam found;
    ASSERT_EQ(tube->GetParam(point, found), HyxSurface::HyxOneSolution);
    EXPECT_NEAR(found.GetParamU(), 0, 1e-9);
    ASSERT_EQ(tube->GetParam(point, found, {tube->CreateParam(1, 0), tube->GetEndLimit(), HyxVerificationOn}),
              HyxSurface::HyxOneSolution);
    EXPECT_NEAR(found.GetParamU(), 4, 1e-9);
  }
}

TEST_F(SurfaceGeometry, APointIsFoundWithinTheLimitsAlsoWhereTheSurfaceComesRoundAgain) {
  HyxSurface* const pipe = creator.CreateCylinder(HyxMathOIJK, 3, 0, Hyx2PI, 0, 5);
  // A turn of the pipe is 2 pi * 3 = 6 pi long in u, so 18 pi goes round three times. The wall on
  // this curve covers itself, and a point of it has several values of u.
  HyxCurve* const threeTurns = creator.CreatePLine(pipe->CreateParam(0, 1), pipe->CreateParam(18 * HyxPI, 1), pipe);
  const std::pair<const char*, HyxSurface*> surfaces[] = {
      {"pipe", pipe},
      {"torus", creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 1, false)},
      {"wall", creator.CreateTabulatedCylinder(creator.CreateEllipse(5, 3, HyxMathOIJ), HyxMathK, 0, 5)},
      {"wall of three turns", creator.CreateTabulatedCylinder(threeTurns, HyxMathK, 0, 5)},
  };
  for (const auto& [name, surface] : surfaces) {
    SCOPED_TRACE(name);
    double low, high, lowV, highV;
    surface->GetMaxLimits().GetExtremities(low, lowV, high, highV);
    for (const auto& [from, to] : {std::pair{0.0, 0.2}, {0.4, 0.6}, {0.8, 1.0}}) {
      surface->SetLimits({surface->CreateParam(std::lerp(low, high, from), 0),
                          surface->CreateParam(std::lerp(low, high, to), 1), HyxVerificationOn});
      for (const double ratio : {0.0, 0.3, 1.0}) {
        const HyxSurParam due(ratio, 0.5, surface->GetLimits());
        HyxMathVector along, across;
        surface->EvalFirstDeriv(due, along, across);
        // The shift goes along u. At the ratios 0 and 1 one of the shifts takes the point 5e-4 out
        // of the limits. A position must still be found, and near that limit, not a turn away.
        for (const double aside : {-5e-4, 0.0, 5e-4}) {
          HyxSurParam found;
          ASSERT_TRUE(surface->GetParam(surface->EvalPoint(due) + aside * HyxMathDirection(along), found));
          EXPECT_NEAR(found.GetParamU(), due.GetParamU(), 1e-3) << aside;
        }
      }
    }
  }
}

TEST_F(SurfaceGeometry, ConfusionGivesTheMapOfParameters) {
  const HyxMathTransformation turn(HyxMathOIJK, HyxMathAxis(HyxMathO, {3, 4, 0}, {-4, 3, 0}, HyxMathK));
  const HyxMathTransformation slide({}, {0, 0, 40});
  const HyxMathTransformation twice(HyxMathO, 2.0);
  const HyxMathTransformation mirror(HyxMathOIJK, HyxMathAxis(HyxMathO, HyxMathI, -HyxMathJ, HyxMathK));
  const HyxSurface* const cylinder = creator.CreateCylinder(HyxMathOIJK, 2, 0, 1, 0, 5);
  const HyxSurface* const wave = Bicubic(6, 5, Wave);
  const HyxSurface* const torus = creator.CreateTorus(HyxMathOIJK, 5, 0, Hyx2PI, 1, false);
  const auto twisted = [&](const HyxMathTransformation& move) {
    // The move is applied to the ends of the lines, so twisted(turn) is built where twisted({})
    // comes to lie after the turn.
    const auto line = [&](const HyxMathPoint& from, const HyxMathPoint& to) {
      return factory->CreateLine(move * from, move * to);
    };
    return creator.CreateRuledSurfaceBasic(line({1, 1, 1}, {1.1, 1.03, 1}), 0, 0,
                                           line({1, 1.2, 1.07}, {1.05, 1.2, 1.15}), 1, 1);
  };
  const auto dented = [](double i, double j) { return Wave(i, j) + HyxMathVector(0, 0, i == 4 && j == 1 ? 0.01 : 0); };
  // Rows and columns change places and i runs backwards, so (u, v) maps to (v, 3 - u). The
  // position checked below, (0.9, 1.6), goes to (1.6, 2.1).
  const auto exchanged = [&](double j, double i) { return turn * Wave(5 - i, j); };
  const auto offsetOfRoof = [&] { return creator.CreateOffsetSurface(0.5, Roof()); };
  // Its offset by 1 fills the same place as the cylinder of radius 2. The two are still not
  // confused, because their kinds differ.
  HyxSurface* const thin = creator.CreateCylinder(HyxMathOIJK, 1, 0, 1, 0, 5);
  const struct {
    const char* name;
    const HyxSurface* surface;
    HyxMathTransformation move;
    const HyxSurface* other;
    bool isConfused;
  } cases[] = {
      {"cylinder screwed along its axis", cylinder, slide * turn, cylinder, true},
      {"cylinder mirrored", cylinder, turn * mirror, cylinder, true},
      {"cylinder scaled", cylinder, twice * turn, creator.CreateCylinder(HyxMathOIJK, 4, 2, 3, 0, 5), true},
      {"cylinder scaled, and itself", cylinder, twice, cylinder, false},
      {"torus turned", torus, turn, torus, true},
      {"torus slid", torus, slide, torus, false},
      {"short rulings, moved", twisted({}), turn, twisted(turn), true},
      {"short rulings, scaled", twisted({}), twice, twisted(twice), true},
      {"directions exchanged and reversed", wave, turn, Bicubic(5, 6, exchanged), true},
      {"an offset with jumps", offsetOfRoof(), {}, offsetOfRoof(), true},
      {"a dent in one patch", wave, {}, Bicubic(6, 5, dented), false},
      {"another kind in the same place", cylinder, {}, creator.CreateOffsetSurface(1, thin), false},
  };
  for (const auto& [name, surface, move, other, isConfused] : cases) {
    SCOPED_TRACE(name);
    HyxMathTransformation2D map;
    ASSERT_EQ(surface->IsConfused(move, other, &map), isConfused);
    if (!isConfused) continue;
    const HyxSurParam position(0.3, 0.8, surface->GetLimits());
    const HyxMathPoint2D image = map * position.GetParams();
    EXPECT_LT(other->EvalPoint(other->CreateParam(image.x, image.y)).DistanceTo(move * surface->EvalPoint(position)),
              1e-9);
  }
}

TEST_F(SurfaceGeometry, LimitsFollowASupportThatLosesPatches) {
  HyxNurbsSurface* const base = Bicubic(9, 9, Wave);
  const HyxSurface* const offset =
      creator.CreateOffsetSurface(0.1, base, {base->CreateParam(1, 4), base->CreateParam(5, 6), HyxVerificationOn});
  // The base shrinks from 6 by 6 patches to 3 by 2. In u the limits 1..5 are cut to 1..3. In v
  // 4..6 lies wholly beyond the new end 2, so the whole range 0..2 takes its place.
  base->SetDefinition(CubicKnots(6), CubicKnots(5), 0, Net(6, 5, Wave), nullptr, HyxParameterizationKept);
  EXPECT_EQ(offset->GetLimits(), HyxSurLimits(base->CreateParam(1, 0), base->CreateParam(3, 2), HyxVerificationOn));
  EXPECT_LT(offset->GetBoundingBox().High.x, 5.5);
}

}
