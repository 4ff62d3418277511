// Profiles that are pushed sideways, beyond what all kinds of curves share.
#include "AdvancedMathematics/ExpectNear.h"
#include "HyxMathFunctionX.h"
#include "HyxQelStream.h"
#include "HyxQelStreamImpl.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Definitions.h"

namespace {

using Tab = HyxProcOffsetTabProfileDef;
using Revol = HyxProcOffsetRevolProfileDef;

// The curves are built in the factory that is inherited from WithFactory. That base is constructed
// first, so creator can be initialised from factory where it is declared.
struct OffsetProfiles : WithFactory {
  // (t, t^2, t^3) over [0, 2]
  HyxCurve* CreateTwistedCubic() {
    const double knots[] = {0, 2};
    // The poles follow from the polar form of the powers. The third pole takes the arguments 0, 2,
    // 2, so its y is (0*2 + 0*2 + 2*2) / 3 = 4/3 and its z is 0*2*2 = 0.
    const HyxMathPoint points[] = {{0, 0, 0}, {2.0 / 3, 0, 0}, {4.0 / 3, 4.0 / 3, 0}, {2, 4, 8}};
    return creator.CreateNurbsCurve(HyxKnotVector(0, 2, knots, 2), 0, HyxMathSetOfPoints(4, points), nullptr,
                                    HyxParameterizationKept);
  }
  HyxCurve* Create(HyxProcCurveDef* definition) { return creator.CreateProcCurve(definition); }

  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

HyxMathPoint PointAt(const HyxCurve& curve, double t) { return curve.EvalPoint(curve.CreateParam(t)); }

TEST_F(OffsetProfiles, LieSquareToTheirProfileAndToTheDirection) {
  HyxCurve* const profile = CreateTwistedCubic();
  const HyxMathVector oblique(1, -2, 2);
  const HyxMathAxis axis({5, 1, 0}, {2, 1, 0}, {0, 2, 1}, oblique);
  const auto everywhere = [&](const HyxMathPoint&) { return oblique; };
  // The velocity of a turn about the axis, which depends on the place. It vanishes on the axis, so
  // the formula checked below needs a profile that keeps off it.
  const auto aroundTheAxis = [&](const HyxMathPoint& c) { return axis.Third ^ (c - axis.Origin); };
  const struct {
    const char* name;
    HyxCurve* curve;
    std::function<HyxMathVector(const HyxMathPoint&)> direction;
  } cases[] = {
      {"extrusion", Create(new Tab(profile, oblique, 0.3, 0, 2)), everywhere},
      {"revolution", Create(new Revol(profile, axis, {}, 0.3, 0, 2)), aroundTheAxis},
      {"revolution with a vector", Create(new Revol(profile, axis, oblique, 0.3, 0, 2)), everywhere},
  };
  for (const auto& [name, curve, direction] : cases) {
    const HyxMathFunctionX* coordinates[3];
    curve->GetEquation(1, coordinates[0], coordinates[1], coordinates[2]);
    for (const double t : {0.0, 0.7, 1.3, 2.0}) {
      SCOPED_TRACE(testing::Message() << name << " at " << t);
      const HyxMathPoint onProfile = PointAt(*profile, t);
      const HyxMathVector tangent = profile->EvalFirstDeriv(profile->CreateParam(t));
      const HyxMathVector aside = PointAt(*curve, t) - onProfile;
      EXPECT_NEAR(aside.Norm(), 0.3, 1e-12);
      // The side is given by the normalised cross product of tangent and direction, in this order.
      // Swapping the two would put the expected point on the opposite side of the profile.
      EXPECT_LT((aside - 0.3 * HyxMathDirection(tangent ^ direction(onProfile))).Norm(), 1e-12);

      // Central differences tie the derivatives from Eval to the separate functions from
      // GetEquation. At t = 0 and t = 2 they ask these functions at -1e-5 and 2.00001, so the
      // equation has to go on smoothly a little beyond the ends of the profile.
      constexpr double step = 1e-5;
      HyxMathVector first, second;
      curve->Eval(curve->CreateParam(t), HyxCrvEvalCommand::EvalUpToSecondDerivative, nullptr, &first, &second,
                  nullptr);
      for (int i = 0; i < 3; ++i) {
        const HyxMathFunctionX& f = *coordinates[i];
        EXPECT_NEAR(first[i], (f.Eval(t + step) - f.Eval(t - step)) / (2 * step), 1e-7);
        EXPECT_NEAR(second[i], (f.EvalFirstDeriv(t + step) - f.EvalFirstDeriv(t - step)) / (2 * step), 1e-7);
      }
    }
  }
}

// Where tangent and direction are parallel, their cross product vanishes, and the offset takes the
// side that is found towards the middle of the interval. On the unit circle the product with x is
// (0, 0, -cos t). For the whole turn the middle is pi, where this points to +z, so pi/2 and 3 pi/2
// both give +1. Over [0, 3] the middle is 1.5, still before pi/2, and the side is -z. Along the
// extruded line the product is zero everywhere, and no offset remains.
TEST_F(OffsetProfiles, KeepAPlaceWhereTheTangentRunsAlongTheDirection) {
  HyxCurve* const circle = creator.CreateCircle(1);
  HyxCurve* const line = factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(3, 0, 4));
  const struct {
    const char* name;
    HyxCurve* curve;
    double t;
    HyxMathVector aside;
  } cases[] = {
      {"extruded circle, first half", Create(new Tab(circle, HyxMathI, 1, 1, -1)), HyxPIBY2, {0, 0, 1}},
      {"extruded circle, second half", Create(new Tab(circle, HyxMathI, 1, 1, -1)), 3 * HyxPIBY2, {0, 0, 1}},
      {"second half of an interval", Create(new Tab(circle, HyxMathI, 1, 0, 3)), HyxPIBY2, {0, 0, -1}},
      {"extruded line", Create(new Tab(line, {3, 0, 4}, 1, 0, 1)), 1, {}},
      {"circle with a vector", Create(new Revol(circle, {}, HyxMathI, 1, 0, 1)), HyxPIBY2, {}},
      {"turned line on the axis", Create(new Revol(line, {}, {}, 5, 0, 1)), 0, {-4, 0, 3}},
  };
  // In the last case the line starts on the axis, where a turn has no velocity. Just behind the
  // start the tangent is (0.6, 0, 0.8) and the turn runs along +y, so the side is (-0.8, 0, 0.6),
  // which times 5 gives (-4, 0, 3).
  for (const auto& [name, curve, t, aside] : cases) {
    SCOPED_TRACE(name);
    const HyxMathPoint expected = PointAt(*static_cast<HyxProcCurve*>(curve)->GetCurve(), t) + aside;
    const HyxMathFunctionX* coordinates[3];
    curve->GetEquation(1, coordinates[0], coordinates[1], coordinates[2]);
    EXPECT_LT(PointAt(*curve, t).DistanceTo(expected), 1e-12);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(coordinates[i]->Eval(t), expected[i], 1e-12);
  }
}

// The offset of an arc lies on one arc around the same centre, also where the profile meets the axis.
TEST_F(OffsetProfiles, StayOnTheirSideWhereTheProfileEndsOnTheAxisOrTouchesIt) {
  const HyxMathAxis axis({}, HyxMathVector(0, 3, 4), {0, -4, 3}, HyxMathI);
  // The parameter of a circle is its arc length, here counted from the direction axis.Third. With
  // the radius 10, half a turn is 10 pi, so a centre on the axis has its poles at 0 and 10 pi.
  // With the centre 10 away, the ring touches the axis after three quarters of a turn, at 15 pi.
  const struct {
    const char* name;
    double distance, end;   // from the axis to the centre, and from the first pole
    double meeting;
  } cases[] = {
      {"start at a pole", 0, 10 * HyxPI, 0},
      {"end at a pole", 0, 10 * HyxPI, 10 * HyxPI},
      {"end a little beyond a pole", 0, 10 * HyxPI + 8e-4, 10 * HyxPI + 8e-4},
      {"before that", 0, 10 * HyxPI + 8e-4, 10 * HyxPI - 5e-4},
      {"ring without a hole", 10, 20 * HyxPI, 15 * HyxPI},
  };
  for (const auto& [name, distance, end, meeting] : cases) {
    SCOPED_TRACE(name);
    const HyxMathPoint centre = HyxMathO + distance * axis.First;
    HyxCurve* const profile = creator.CreateCircle(10, {centre, axis.Third, axis.First});
    HyxCurve* const curve = Create(new Revol(profile, axis, {}, 2, 1, -1));
    const HyxMathFunctionX* x[3];
    curve->GetEquation(1, x[0], x[1], x[2]);   // made for a whole turn, and again once the profile is trimmed
    profile->SetLimits({profile->CreateParam(0), profile->CreateParam(end), HyxVerificationOn});
    curve->GetEquation(1, x[0], x[1], x[2]);
    const HyxMathPoint onEquation(x[0]->Eval(meeting), x[1]->Eval(meeting), x[2]->Eval(meeting));
    // The offset of 2 is radial here, so both distances must be 12 or both 8. Beyond a pole the
    // velocity of the turn changes its sign, and a side worked out afresh at that place would be
    // off by 4.
    EXPECT_NEAR(PointAt(*curve, meeting).DistanceTo(centre), PointAt(*curve, 5).DistanceTo(centre), 1e-9);
    EXPECT_LT(onEquation.DistanceTo(PointAt(*curve, meeting)), 1e-9);
  }
}

// On the inner side, beyond the centres of curvature, an offset turns back in two cusps.
TEST_F(OffsetProfiles, AreFoundAndLieInTheirBoxWhereTheyTurnBack) {
  // At the end of the long axis the radius of curvature is 1 * 1 / 4 = 0.25, far less than the
  // offset of 2, which is negative below and thus leads inwards.
  HyxCurve* const profile = creator.CreateEllipse(4, 1, HyxMathOIJ, 1.7, 4.6);
  HyxCurve* const curve = Create(new Tab(profile, HyxMathK, -2, 1, -1));
  const HyxMathBox box = curve->GetBoundingBox();
  const HyxCrvLimits limits = curve->GetLimits();
  for (int i = 0; i <= 1000; ++i) {
    const HyxMathPoint point = curve->EvalPoint(HyxCrvParam(i / 1000.0, limits));
    EXPECT_TRUE(box.IsContaining({point.x, point.x, point.y, point.y, point.z, point.z})) << i;
    HyxCrvParam found;
    ASSERT_TRUE(curve->GetParam(point, found)) << i;
    // The points are compared and not the parameters: near a cusp the curve almost stands still,
    // so clearly different parameters give nearly the same point.
    EXPECT_LT(curve->EvalPoint(found).DistanceTo(point), 1e-3) << i;
  }
}

// At each corner the curve jumps from the end of one straight piece to the start of the next.
TEST_F(OffsetProfiles, AreCutBesideTheirCorners) {
  constexpr int count = 24;
  std::vector<double> knots;
  std::vector<HyxMathPoint> corners;
  for (int i = 0; i < count; ++i) {
    knots.push_back(i);
    corners.emplace_back(10 * std::sin(2 * i), 3 * i, 0);
  }
  HyxCurve* const zigzag =
      creator.CreateNurbsCurve(HyxKnotVector(0, count, knots.data(), 0), 0, HyxMathSetOfPoints(count, corners.data()),
                               nullptr, HyxParameterizationKept);
  HyxCurve* const curve = Create(new Tab(zigzag, HyxMathK, 1, 1, -1));
  const HyxMathFunctionX *x, *y, *z;
  curve->Lock();
  curve->GetGlobalEquation(x, y, z);
  for (double level = -10; level <= 10; level += 0.25) {
    std::vector<double> crossings;
    // The expected roots come from each straight piece by itself, evaluated 1e-9 inside its ends
    // to stay clear of the jumps. With low = -1 and high = 3 the crossing lies -1 / (-1 - 3) =
    // 0.25 into the piece. A sign change across a jump is no root and must not be reported.
    for (int i = 1; i < count; ++i) {
      const double low = x->Eval(i - 1 + 1e-9) - level, high = x->Eval(i - 1e-9) - level;
      if (low * high < 0) crossings.push_back(i - 1 + low / (low - high));
    }
    // This is 1.0 * x(t) - level, which is zero where the curve crosses the level.
    const HyxMathCombinationX distance(1, &x, std::data({1.0}), -level);
    HyxMathSetOfPointsND roots(1, 0);
    EXPECT_EQ(SolveFunctionX(&distance, HyxMathInterval(0, count - 1), HyxMathAttrList(), nullptr, roots),
              HyxMathSuccess);
    std::vector<double> found(roots.GetNumberOfPoints());
    for (size_t i = 0; i < found.size(); ++i) roots.GetPoint(i, &found[i]);
    SCOPED_TRACE(level);
    ExpectNear(found, crossings, 1e-7);
  }
  curve->Unlock();
}

// The mirror takes the half circle onto itself, turned round. It stays where it is only if the user wants that.
TEST_F(OffsetProfiles, StayOnTheirSideOfAHalfCircleThatIsMirrored) {
  const HyxMathTransformation mirror({{{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {});
  for (const bool isOwnImage : {false, true}) {
    SCOPED_TRACE(isOwnImage);
    HyxCurve* const half = creator.CreateCircle(10, {}, 0, HyxPI);
    HyxCurve* const curve = Create(new Tab(half, HyxMathK, 2, 1, -1));
    HyxTransfoManager manager(mirror, factory, HyxTransfoManager::SingleDuplicate, nullptr);
    if (isOwnImage) manager.Add(half, half);
    manager.Add(curve);
    manager.Run();
    const auto* const image = static_cast<HyxProcCurve*>(manager.ReadImage(curve));
    EXPECT_EQ(image->GetCurve() == half, isOwnImage);
    // The radius 10 plus the offset 2. A reflection turns a cross product round, so an image that
    // kept the distance but not the side would lie at 8.
    EXPECT_NEAR(PointAt(*image, 3).DistanceTo({}), 12, 1e-12);
  }
}

TEST_F(OffsetProfiles, AreStoredWithTheirIntervalWhereTheVersionHoldsIt) {
  const HyxMathAxis axis({5, 1, 0}, {2, 1, 0}, {0, 2, 1}, {1, -2, 2});
  const auto expectStored = [](HyxProcOffsetProfileDef& written, auto&& read, int version, int numbers) {
    SCOPED_TRACE(version);
    HyxQelStream output(10, HyxQelStreamMemory);
    output.GetQelImpl().SetVersionNumber(version);
    written.Stream(output);
    std::vector<char> bytes(output.GetLength());
    HyxMathStream::u64 copied;
    output.GetMemoryCopy(bytes.size(), bytes.data(), copied);
    EXPECT_EQ(bytes.size(), numbers * sizeof(double));

    HyxQelStream input(bytes.data(), bytes.size());
    input.GetQelImpl().SetVersionNumber(version);
    read.UnStream(input);
    EXPECT_EQ(read.GetOffsetRadius(), 7);
    // The axis takes 12 numbers, the vector 3 and the distance 1. The interval adds 2, which makes
    // 6 instead of 4 and 18 instead of 16. So a count divisible by 6 means that the interval was
    // stored, and otherwise the upper end reads as -1.
    EXPECT_EQ(read.GetUMax(), numbers % 6 ? -1 : 4);
  };
  Tab ofExtrusion(nullptr, {1, 2, 3}, 7, 3, 4);
  Revol ofRevolution(nullptr, axis, {1, 2, 3}, 7, 3, 4);
  expectStored(ofExtrusion, Tab(nullptr), 1010, 4);
  expectStored(ofExtrusion, Tab(nullptr), 1011, 6);
  expectStored(ofRevolution, Revol(nullptr), 1103, 16);
  expectStored(ofRevolution, Revol(nullptr), 1104, 18);
}

}
