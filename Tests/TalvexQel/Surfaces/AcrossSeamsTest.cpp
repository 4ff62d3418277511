// Extrusions and surfaces of revolution that lie across the seam of their closed profile. No creation makes one. But a
// copy lies so when it gets a profile that starts elsewhere.
#include "HyxQelLimOfParm.h"
#include "NearestPoint/NearestPosition.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"

namespace {

using Creator = HyxGeoFactoryProtected;

// Makes extrusions and surfaces of revolution on a closed profile, copies them onto an equal
// profile that starts at another corner, and checks that the copies still behave like their
// sources. The common loop makes the source and copy and hands them to a check together with the
// shift of u between them. A check therefore states positions in terms of the source and adds the
// shift for the copy. The copies are also displaced by a translation, which points from the source
// need before they are compared.
constexpr double resolution = 1e-3;

// A polygon with a narrow spike between two notches. It may start at any corner, and its knots are the corners.
constexpr int cornerCount = 7;
// Entry i is the knot distance from corner i to the next, not the length in space. From corner 0
// the knots are 0, 2, 2.01, 2.02, 2.03, 2.04, 4.04 and 7.04, so the spike takes up four very short
// patches.
constexpr double sides[] = {2, 0.01, 0.01, 0.01, 0.01, 2, 3};   // measured in u
const HyxMathPoint corners[] = {{5, 0, 0}, {2, 5, 1}, {2, 2, 1}, {1, 9, 1}, {0, 2, 1}, {0, 5, 1}, {-2, -5, 0}};

HyxCurve* MakePolygon(Creator& creator, int start) {
  // The polygon has degree 1 and is periodic: the last knot closes it on the first point, which is
  // why there are eight knots but seven points.
  Nurbs polygon{.u = {1, {0}, {1}, true}};
  // Corners and sides wrap around together, so the shape doesn't depend on the start. From corner
  // 5 the knots begin 0, 2, 5, 7, 7.01.
  for (int i = start; i < start + cornerCount; ++i) {
    polygon.u.knots.push_back(polygon.u.knots.back() + sides[i % cornerCount]);
    polygon.u.multiplicities.push_back(1);
    polygon.points.push_back(corners[i % cornerCount]);
  }
  return polygon.MakeCurve(creator);
}

// Holds the loop that the tests share. The translation contains no turn, so it changes where a
// copy lies but not its parameters; a shift of u comes from the profile alone.
class AcrossSeams : public WithFactory {
protected:
  struct Copied {
    HyxSurface* source;
    HyxSurface* copy;
    double shift;   // of u, from the source to the copy
  };

  using MakeProfile = HyxCurve* (*)(Creator&, int start);
  using Check = std::function<void(const Copied&)>;

  // Checks a copy of each kind of surface on each profile that starts elsewhere than that of the source.
  void ForEachCopy(const Check& check, int startCount = cornerCount, MakeProfile makeProfile = MakePolygon) {
    // Sources use the profile from corner 0, and the copies start at 1, because start 0 would give
    // the same profile again. Seven starts and two kinds of surface make twelve copies.
    HyxCurve* const profile = makeProfile(creator, 0);
    HyxSurface* const sources[] = {
        creator.CreateTabulatedCylinder(profile, HyxMathK, 0, 4),
        creator.CreateRevolutionSurface(profile, {{12, 0, 0}, HyxMathK, HyxMathI, HyxMathJ}, 0, 2)};
    for (HyxSurface* const source : sources) {
      for (int start = 1; start < startCount; ++start) {
        SCOPED_TRACE(source->IsQelKb()->IsA() + std::string(" on a profile from corner ") + std::to_string(start));
        HyxTransfoManager manager(move, factory, HyxTransfoManager::SingleDuplicate, nullptr);
        HyxCurve* const image = makeProfile(creator, start);
        // The manager is told that this curve is the image of the profile, so it has to be in its
        // final place already.
        image->ApplyTransformation(move);
        // The pair goes in before the source, so that the copy rests on the given image and not on
        // a duplicate of the profile.
        manager.Add(profile, image);
        manager.Add(source);
        manager.Run();
        auto* const copy = static_cast<HyxSurface*>(manager.ReadImage(source));
        // On the profile from corner 1, corner 0 lies at 7.04 - 2 = 5.04. The shift is that value,
        // give or take a whole period of 7.04.
        const double shift = copy->GetStartLimit().GetParamU() - source->GetStartLimit().GetParamU();
        // Without a shift the copy wouldn't cross the seam and the checks would show nothing.
        EXPECT_NE(shift, 0);
        check({source, copy, shift});
      }
    }
  }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
  const HyxMathTransformation move{{}, {1, 2, 3}};
};

TEST_F(AcrossSeams, NoSurfaceIsCreated) {
  HyxCurve* const profile = MakePolygon(creator, 0);
  // The period ends at 7.04, so limits from 6 to 8 run across the seam.
  const HyxCrvLimits limits(profile->CreateParam(6.0), profile->CreateParam(8.0), HyxVerificationOn);
  EXPECT_EQ(Refusal([&] { creator.CreateTabulatedCylinderBasic(profile, limits, HyxMathK, 0, 4); }),
            InputError(HyxTalvexInputError::InvalidInputValueBeetweenR));
}

TEST_F(AcrossSeams, ACopyIsClonedAsItIs) {
  ForEachCopy([&](const Copied& copied) {
    const auto& [source, copy, shift] = copied;
    // The limits are smaller than the copy in both directions, so a clone that fell back to the
    // maximum limits would be noticed.
    copy->SetLimits({copy->CreateParam(1 + shift, 1), copy->CreateParam(6 + shift, 2), HyxVerificationOn});
    const auto* const clone = static_cast<const HyxSurface*>(creator.Clone(copy));
    EXPECT_EQ(clone->GetMaxLimits(), copy->GetMaxLimits());
    EXPECT_EQ(clone->GetLimits(), copy->GetLimits());
    // The position is given on the source and moved; the clone must reach the same place with the
    // shifted u.
    const HyxMathPoint point = move * source->EvalPoint(source->CreateParam(5, 1.5));
    EXPECT_LT(clone->EvalPoint(clone->CreateParam(5 + shift, 1.5)).DistanceTo(point), 1e-9);
  });
}

TEST_F(AcrossSeams, ACurveTurnsAtEveryEdge) {
  ForEachCopy([&](const Copied& copied) {
    const auto& [source, copy, shift] = copied;
    // The line runs over u from 0.5 to 7 and so crosses the edges at 2, 2.01, 2.02, 2.03, 2.04 and
    // 4.04, but stops short of the closing corner at 7.04.
    const HyxPLine* const line =
        creator.CreatePLine(copy->CreateParam(0.5 + shift, 0.5), copy->CreateParam(7 + shift, 1.5), copy);
    const HyxCurve* const inSpace = line->Create3DCurve(factory, nullptr, nullptr);
    ASSERT_TRUE(inSpace);
    for (int i = 0; i <= 100; ++i) {
      const HyxCrvParam position(i / 100.0, line->GetLimits());
      const HyxMathPoint point = line->EvalPoint(position);
      // The curve in space is evaluated at the parameter of the line, so the two must agree in
      // parameterization too, not just in shape.
      EXPECT_LT(inSpace->EvalPoint(inSpace->CreateParam(position.GetParam())).DistanceTo(point), resolution) << i;
      HyxCrvParam found;
      EXPECT_TRUE(line->GetParam(point, found)) << i;
    }
    const std::unique_ptr<HyxCrvContAnalysis> analysis(HyxCreateCrvContAnalysis(nullptr, line, line->GetLimits()));
    EXPECT_EQ(analysis->Run(), 0);
    // The samples above are 0.065 apart in u, wider than a patch of the spike. The count of
    // discontinuities shows that none of the six edges is passed over.
    EXPECT_EQ(analysis->GetNumberOfDiscontinuities(), cornerCount - 1);
  });
}

TEST_F(AcrossSeams, LimitsAreExtendedToWholePatches) {
  ForEachCopy([&](const Copied& copied) {
    const auto& [source, copy, shift] = copied;
    // Corner 0 lies at the shift on the copy, so the loop walks along the sides from there.
    double low = shift;
    for (const double side : sides) {
      const double high = low + side;
      // The limits lie strictly inside one patch. On the second side they are 2.003 and 2.006 plus
      // the shift, and must grow to 2 and 2.01 without taking in a neighbour.
      HyxSurLimits limits(copy->CreateParam(std::lerp(low, high, 0.3), 1),
                          copy->CreateParam(std::lerp(low, high, 0.6), 2), HyxVerificationOn);
      EXPECT_EQ(HyxQelLimOfParmSurface::ExtendToArcLimits(copy, limits), 1010);
      HyxMathBox2D extended;
      limits.Get2DBox(extended);
      EXPECT_NEAR(extended.LowU, low, 1e-9);
      EXPECT_NEAR(extended.HighU, high, 1e-9);
      low = high;
    }
  });
}

TEST_F(AcrossSeams, TheNearestPositionIsFoundOnEveryPatch) {
  const auto distanceTo = [](const HyxSurface& surface, const HyxMathPoint& point) {
    return point.DistanceTo(surface.EvalPoint(FindNearestPosition(surface, point)));
  };
  // The source doesn't cross its seam and serves as the reference. Distances are compared, since
  // the parameters differ by the shift.
  ForEachCopy([&](const Copied& copied) {
    const auto& [source, copy, shift] = copied;
    for (const HyxMathPoint& point : {HyxMathPoint{2, 8, 2}, {0, 8, 2}, {1, 4, 2}})   // around the spike
      EXPECT_NEAR(distanceTo(*copy, move * point), distanceTo(*source, point), 1e-9);
  });
}

TEST_F(AcrossSeams, AProfileTakesTheLimitsOfACopyThatLiesOnOneSideOfItsSeam) {
  const auto makeCircle = [](Creator& creator, int start) -> HyxCurve* {
    const double angle = start * HyxPIBY2, c = std::cos(angle), s = std::sin(angle);
    return creator.CreateCircle(5, {HyxMathO, HyxMathVector(c, s, 0), HyxMathVector(-s, c, 0)});
  };
  const auto check = [&](const Copied& copied) {
    const auto& [source, copy, shift] = copied;
    // The parameter of the circle is a length, radius times angle, so a quarter is 5 * pi / 2,
    // about 7.85.
    const double quarter = 5 * HyxPIBY2;
    for (int i = 0; i < 4; ++i) {
      // The circles start at multiples of a quarter turn, so a seam can fall on an end of these
      // limits but not between them.
      copy->SetLimits({copy->CreateParam(i * quarter + shift, 0), copy->CreateParam((i + 1) * quarter + shift, 1),
                       HyxVerificationOn});
      const auto& wall = dynamic_cast<const HyxProfileSurface&>(*copy);
      HyxCrvLimits limits;
      wall.GetProfileLimits(limits);
      HyxCurve* const profile = wall.GetProfile();
      profile->SetLimits(limits);
      // Both sources begin at v = 0, where the surface runs through its profile, so the two start
      // points must be one.
      EXPECT_LT(profile->EvalPoint(profile->GetStartLimit()).DistanceTo(copy->EvalPoint(copy->GetStartLimit())), 1e-9);
      // Where the quarter ends at the seam, the end has to be given as a full turn and not as 0,
      // or the limits would be reversed.
      EXPECT_LT(profile->GetStartLimit().GetParam(), profile->GetEndLimit().GetParam());
    }
  };
  ForEachCopy(check, 4, makeCircle);
}

// Half a turn takes an ellipse onto itself. So the angles of a copy may begin below 0.
TEST_F(AcrossSeams, ASectionThroughAnEllipticCopyIsAnEllipse) {
  const auto makeEllipse = [](Creator& creator, int start) -> HyxCurve* {
    const double sense = start == 0 ? 1 : -1;
    // Reversing both axes turns the ellipse by half a turn, so the shape is the same but u = 0
    // sits on the opposite side.
    HyxCurve* const ellipse = creator.CreateEllipse(5, 4, {HyxMathO, sense * HyxMathI, sense * HyxMathJ});
    if (start == 0) ellipse->SetLimits({ellipse->CreateParam(20), ellipse->CreateParam(30), HyxVerificationOn});
    return ellipse;
  };
  const auto check = [&](const Copied& copied) {
    const auto& [source, copy, shift] = copied;
    // A half turn is 5 * pi, about 15.71. The source starts at 20 and the copy at about 4.29.
    EXPECT_NEAR(shift, -5 * HyxPI, 1e-9);
    // These limits are about -14.71 to -6.71, below the start of the ellipse's own range.
    copy->SetLimits({copy->CreateParam(1 + shift, 0), copy->CreateParam(9 + shift, 2), HyxVerificationOn});
    const HyxCurve* const section = copy->ExtractIsoParametricCurve(HyxIsoV, copy->CreateParam(shift, 1), factory);
    ASSERT_TRUE(section->IsATypeOf(HyxEllipseType));
    for (const double ratio : {0.0, 0.3, 1.0}) {
      // The section must keep pace with u as well: ratio 0.3 stands for 1 + 0.3 * 8 = 3.4 plus the
      // shift.
      const HyxMathPoint point = copy->EvalPoint(copy->CreateParam(std::lerp(1, 9, ratio) + shift, 1));
      EXPECT_LT(section->EvalPoint(HyxCrvParam(ratio, section->GetLimits())).DistanceTo(point), 1e-9);
    }
  };
  ForEachCopy(check, 2, makeEllipse);
}

}
