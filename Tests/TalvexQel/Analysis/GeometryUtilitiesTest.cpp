/*
 * Checks free functions that work on surfaces and transformations: boxes of parts of surfaces,
 * derivatives along a curve on a surface, the angle of a fillet section, and the classing and
 * scaling of maps. The expected values come from a second way to the same result, such as sampled
 * points, the evaluators of the curve itself, or formulas derived by hand. Failing input is tested
 * beside the good, through return codes, errors and outputs that must stay as they were.
 */
#include "HyxGeometryUtilities.h"
#include "TalvexQel/Nurbs.h"
#include "TalvexQel/SurfaceKinds.h"
#include <random>

namespace {

struct GeometryUtilities : WithFactory {
  Creator& creator = *Creator::GetFactoryProtectedInterface(factory);
};

HyxMathBox BoxAround(const HyxSurface& surface, const HyxSurLimits& limits) {
  HyxMathBox box;
  ComputeSurfaceBox(&surface, limits, box);
  return box;
}

// The base brings the surface under test with its kind and the helpers that place points on it,
// and the suite below runs the test once for each kind.
struct SurfaceBox : SurfaceKindTest {};

TEST_P(SurfaceBox, HoldsAnyPartOfTheSurface) {
  // Seeded by default, so each run draws the same numbers and a failure can be repeated.
  std::mt19937 random;
  std::uniform_real_distribution<double> ratio(-0.1, 1.1);   // some reach beyond the surface
  const Box maximal = Window(kind.maxLimits);
  for (int i = 0; i < 20; ++i) {
    const HyxMathPoint2D a = At(maximal, ratio(random), ratio(random)), b = At(maximal, ratio(random), ratio(random));
    // The initialiser runs low u, high u, low v, high v. Two random corners come in no fixed
    // order, so the smaller value of each pair is taken as the low one.
    const Box part{std::min(a.x, b.x), std::max(a.x, b.x), std::min(a.y, b.y), std::max(a.y, b.y)};
    const HyxMathBox box = BoxAround(
        *surface, {{part.lowU, part.lowV}, {part.highU, part.highV}, surface->GetParamReference(), HyxVerificationOff});
    for (const HyxMathPoint2D& at : Grid(part, 12)) {
      const bool isOnSurface = kind.maxLimits.lowU <= at.x && at.x <= kind.maxLimits.highU &&
                               kind.maxLimits.lowV <= at.y && at.y <= kind.maxLimits.highV;
      // Where the part reaches beyond the surface there is nothing to hold, so such points make no
      // demand on the box.
      if (!isOnSurface) continue;
      const HyxMathPoint point = PointAt(at);
      for (int k = 0; k < 3; ++k) {
        EXPECT_GE(point[k], box.Low[k] - 1e-9) << at.x << ", " << at.y;
        EXPECT_LE(point[k], box.High[k] + 1e-9) << at.x << ", " << at.y;
      }
    }
  }
  // Limits without extent must give an empty box, not one around some default point.
  EXPECT_TRUE(BoxAround(*surface, {}).IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(All, SurfaceBox, testing::ValuesIn(SurfaceKinds()),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(GeometryUtilities, BoxOfAPartAcrossTheSeamHoldsBothSides) {
  const HyxSurface* const pipe = creator.CreateCylinder({}, 1, 0, Hyx2PI, 0, 5);
  // The seam is at 2 pi, about 6.283, so u from 6 to 7 lies on both sides of it.
  const HyxMathBox box = BoxAround(*pipe, {{6, 0}, {7, 1}, pipe->GetParamReference(), HyxVerificationOff});
  EXPECT_LE(box.Low.y, std::sin(6));
  // sin(7) is about 0.66. A box cut off at the seam would end at y = 0 and fail here, while
  // sin(6), about -0.28, is on the near side.
  EXPECT_GE(box.High.y, std::sin(7));
}

TEST_F(GeometryUtilities, EvaluateASurfaceAlongACurve) {
  const HyxSurface* const dome = Dome.MakeSurface(creator);
  const HyxPCurve* const track = Track.MakeOn(creator, const_cast<HyxSurface*>(dome));
  const HyxMathFunctionX *u, *v;
  const HyxMathFunctionXY *x, *y, *z;
  // Both objects stay locked while their functions are in use, and are unlocked in reverse order
  // after the last call.
  track->Lock();
  dome->Lock();
  track->GetGlobalEquation(u, v);
  dome->GetGlobalEquation(x, y, z);
  HyxMathPoint point;
  // The sevens are a mark: with order 0 the function must leave the derivatives alone, which the
  // first check proves by finding a 7 again.
  HyxMathVector first(7, 7, 7), second;
  ASSERT_EQ(Eval3DOn2DCurve(1.7, u, v, 0, x, y, z, point, first, second), 0);
  EXPECT_EQ(first.x, 7);
  ASSERT_EQ(Eval3DOn2DCurve(1.7, u, v, 2, x, y, z, point, first, second), 0);
  const HyxCrvParam at = track->CreateParam(1.7);
  // The curve evaluates itself through the surface, so its point and derivatives must agree with
  // those chained from the five functions.
  EXPECT_LT(point.DistanceTo(track->EvalPoint(at)), 1e-12);
  EXPECT_LT((first - track->EvalFirstDeriv(at)).Norm(), 1e-12);
  EXPECT_LT((second - track->EvalSecondDeriv(at)).Norm(), 1e-11);
  // Order 3 is refused with 1, and so is a missing function in the next call.
  EXPECT_EQ(Eval3DOn2DCurve(1.7, u, v, 3, x, y, z, point, first, second), 1);
  EXPECT_EQ(Eval3DOn2DCurve(1.7, u, nullptr, 1, x, y, z, point, first, second), 1);
  dome->Unlock();
  track->Unlock();
}

// A section of radius 2 whose centre moves along a parabola, while its angle grows.
struct Section {
  // Fills three points at offsets 0, 3 and 6 of each array: the start of the arc, its end and its
  // centre. The function under test then writes the angle and its derivatives at offset 9, which
  // holds nothing before.
  explicit Section(double t, double angle, double growth = 0.3) {
    const double a = angle + growth * t + 0.1 * t * t, da = growth + 0.2 * t, dda = 0.2;
    // The rows are the centre (t, t * t, 1) and its first and second derivatives. The table end
    // below does the same for the unit vector at angle a, by the chain rule.
    const double centre[3][3] = {{t, t * t, 1}, {1, 2 * t, 0}, {0, 2, 0}};
    double* const arrays[] = {values, first, second};
    const double end[3][2] = {{std::cos(a), std::sin(a)},
                              {-std::sin(a) * da, std::cos(a) * da},
                              {-std::cos(a) * da * da - std::sin(a) * dda, -std::sin(a) * da * da + std::cos(a) * dda}};
    for (int order = 0; order < 3; ++order) {
      for (int i = 0; i < 3; ++i) arrays[order][i] = arrays[order][3 + i] = arrays[order][6 + i] = centre[order][i];
      // The start lies at a fixed offset of 2 in x from the centre, so its derivatives are those
      // of the centre.
      arrays[order][0] += order == 0 ? 2 : 0;
      arrays[order][3] += 2 * end[order][0];
      arrays[order][4] += 2 * end[order][1];
    }
    ComputeGenericFilletAngleDataAtPoint(2, 0, 2, HyxGetDefaultTolerance(), 0, 3, 6, 9, values, first, second);
  }

  double values[10], first[10], second[10];
};

TEST_F(GeometryUtilities, GiveTheAngleOfAFillet) {
  for (const double t : {0.0, 0.7}) {
    const Section section(t, 1);
    // For t = 0.7 the angle is 1 + 0.21 + 0.049 = 1.259, with a first derivative of 0.44.
    EXPECT_NEAR(section.values[9], 1 + 0.3 * t + 0.1 * t * t, 1e-12);
    EXPECT_NEAR(section.first[9], 0.3 + 0.2 * t, 1e-12);
    EXPECT_NEAR(section.second[9], 0.2, 1e-12);
  }
  // The two ends of the range, where the radii are parallel and the sine of the angle is zero.
  // Derivatives of exactly 0 are expected there, although the flat section opens at a rate of 0.3.
  const Section closed(0, 0, 0), flat(0, HyxPI);
  for (const auto& [section, angle] : {std::pair(&closed, 0.0), {&flat, HyxPI}}) {
    EXPECT_NEAR(section->values[9], angle, 1e-7);
    EXPECT_EQ(section->first[9], 0);
    EXPECT_EQ(section->second[9], 0);
  }
}

TEST_F(GeometryUtilities, TellTheIdentityFromOtherMaps) {
  const struct {
    const char* name;
    HyxMathTransformation2D map;
    int isIdentity;
    double ratio;
    int orientation;
  } cases[] = {{"identity", {}, 1, 1, 1},
               {"quarter turn", {{0, 1, -1, 0, 0, 0}}, 0, 1, 1},
               {"mirror", {{3, 0, 0, -3, 0, 0}}, 0, 3, -1},
               {"translation", {{1, 0, 0, 1, 4, 0}}, 0, 1, 1}};
  for (const auto& [name, map, isIdentity, expectedRatio, expectedOrientation] : cases) {
    SCOPED_TRACE(name);
    // Neither output can be 0 in the cases above, so starting from 0 shows that the call has set
    // them.
    double ratio = 0;
    int orientation = 0;
    EXPECT_EQ(IsIdentity2D(map, 1, &ratio, &orientation, 1), isIdentity);
    EXPECT_EQ(ratio, expectedRatio);
    EXPECT_EQ(orientation, expectedOrientation);
  }
  const HyxMathTransformation2D stretch{{1, 0, 0, 2, 0, 0}};
  EXPECT_EQ(IsIdentity2D(stretch, 0, nullptr, nullptr, 0), 0);
  // With 1 as the second argument a map that stretches unevenly, and so has no single ratio,
  // raises an error. With 0 it is just not the identity.
  EXPECT_EQ(Refusal([&] { IsIdentity2D(stretch, 1, nullptr, nullptr, 0); }).first, "HyxGeoObInError");
}

TEST_F(GeometryUtilities, MoveATransformationToAnotherScale) {
  HyxMathTransformation transformation({{{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}}, {1, 2, 3});
  EXPECT_EQ(HyxXScale(transformation, 100), 1);
  // The rotation takes (1, 0, 0) to (0, 1, 0), and the scaled translation adds (100, 200, 300).
  // Only the translation is multiplied, not the rotation.
  EXPECT_LT((transformation * HyxMathPoint(1, 0, 0)).DistanceTo({100, 201, 300}), 1e-12);
  // The reciprocal of 1e-310 overflows to infinity, so such a tiny ratio is refused like zero,
  // infinity and NaN.
  for (const double ratio : {0.0, 1e-310, HUGE_VAL, std::nan("")}) EXPECT_EQ(HyxXScale(transformation, ratio), 0);
  EXPECT_EQ(transformation.Vector.x, 100);
}

}
