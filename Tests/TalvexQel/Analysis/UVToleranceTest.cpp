/*
 * Checks the conversion of a tolerance in space into one in (u, v), and the test for parts of a
 * surface that meet, which depends on it. The tolerance due is the longest step in (u, v) that
 * moves the point by no more than the given distance in the least stretched direction. Since
 * results depend on the software configuration, the newest rules are compared with those of the
 * level just before the change. Flat patches with a known stretch in u give numbers that can be
 * checked by hand.
 */
#include "TalvexQel/SurfaceKinds.h"
#include <random>

namespace {

// Shared by all tests of this file, and the default for ToleranceAt, so a test names a
// configuration only where it wants the earlier one.
const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));

struct Result {
  double tolerance;
  bool isAPole, isDistorted;
};

// Gathers the three outputs, which the static function returns by reference, so that a case can be
// compared as a whole.
Result ToleranceAt(const HyxSurface* surface, const HyxSurParam& position, double tolerance,
                   const HyxSoftwareConfiguration* configuration = newest.get()) {
  Result result;
  HyxComputeUVTolerance::HyxGetUVTolerance(configuration, surface, position, tolerance, result.tolerance,
                                           result.isAPole, result.isDistorted);
  return result;
}

struct UVToleranceOfKind : SurfaceKindTest {};
INSTANTIATE_TEST_SUITE_P(Every, UVToleranceOfKind, testing::ValuesIn(SurfaceKinds()),
                         [](const auto& info) { return info.param.name; });

TEST_P(UVToleranceOfKind, BoundsEveryStepAndIsReachedByOne) {
  std::mt19937 random;
  // Stays away from the borders of the window, since a pole there would have no finite longest
  // step.
  std::uniform_real_distribution<double> ratio(0.1, 0.9);
  for (int i = 0; i < 10; ++i) {
    const HyxSurParam position = Param(At(window, ratio(random), ratio(random)));
    const Result found = ToleranceAt(surface, position, 0.001);
    ASSERT_FALSE(found.isAPole);
    HyxMathVector du, dv;
    surface->EvalFirstDeriv(position, du, dv);
    double longest = 0;   // of the steps in (u, v) that move the point by the tolerance
    // Half a turn is enough, because a step and its opposite move the point equally far.
    for (int k = 0; k < 1000; ++k) {
      const double angle = HyxPI * k / 1000;
      // A unit step in this direction moves the point by the norm, so 0.001 / norm moves it by
      // 0.001. With du of length 0.5 and dv of length 1 at right angles, the longest step is
      // 0.002, along u.
      longest = std::max(longest, 0.001 / (std::cos(angle) * du + std::sin(angle) * dv).Norm());
    }
    // The directions are 0.18 degrees apart and may miss the best one slightly, hence the relative
    // tolerance.
    EXPECT_NEAR(longest / found.tolerance, 1, 1e-3);
  }
}

struct UVTolerance : WithFactory {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  // One level below the change, so the former rules still apply.
  const HyxKept<HyxSoftwareConfiguration> earlier{
      GetQelSoftwareConfiguration(HyxQelVersionLevel_ComputeUVTolerance_NewRun - 1)};

  // A flat patch whose u is stretched by the factor.
  HyxSurface* Stretched(double factor) {
    // The corners are at x = 0 and x = factor, y = 0 and y = 1. With u and v from 0 to 1, a step
    // in u is stretched by the factor and a step in v keeps its length.
    HyxMathGridOfPoints corners(2, 2);
    for (const int i : {0, 1})
      for (const int j : {0, 1}) corners.SetPoint(i, j, HyxMathPoint(factor * i, j, 0));
    const HyxKnotVector linear(1);
    return creator.CreateNurbsSurface(linear, linear, false, corners, nullptr, HyxParameterizationNew);
  }
  static HyxSurLimits Part(const HyxSurface* surface, double lowU, double highU, double lowV, double highV) {
    return {surface->CreateParam(lowU, lowV), surface->CreateParam(highU, highV), HyxVerificationOn};
  }
};

TEST_F(UVTolerance, TellsPolesAndDistortion) {
  const HyxSurface* const sphere = creator.CreateSphere({}, 2);
  const HyxSurface* const cone = creator.CreateCone({}, 0.5, 0, 0, Hyx2PI, 0, 5);
  // The limit of 50 applies to the square of the stretch: 7.07 squared is 49.98 and 7.08 squared
  // is 50.13, so the two patches lie on either side of it.
  const HyxSurface *const even = Stretched(7.07), *const distorted = Stretched(7.08);
  const struct {
    const char* name;
    const HyxSurface* surface;
    HyxMathPoint2D at;
    const HyxSoftwareConfiguration* configuration;
    Result due;
  } cases[] = {
      {"pole of a sphere", sphere, {1, HyxPI}, newest.get(), {0.01, true, true}},
      {"pole of a sphere, earlier", sphere, {1, HyxPI}, earlier.get(), {0.01, true, false}},
      {"apex of a cone", cone, {1, 0}, newest.get(), {0.01, true, true}},
      {"50 times", even, {0.5, 0.5}, newest.get(), {0.01, false, false}},
      {"above 50 times", distorted, {0.5, 0.5}, newest.get(), {0.01, false, true}},
      {"above 50 times, earlier", distorted, {0.5, 0.5}, earlier.get(), {0.01, false, false}},
  };
  for (const auto& [name, surface, at, configuration, due] : cases) {
    SCOPED_TRACE(name);
    const Result found = ToleranceAt(surface, surface->CreateParam(at.x, at.y), 0.01, configuration);
    EXPECT_NEAR(found.tolerance, due.tolerance, 1e-12);
    EXPECT_EQ(std::pair(found.isAPole, found.isDistorted), std::pair(due.isAPole, due.isDistorted));
  }
}

TEST_F(UVTolerance, IsKeptByAnObjectOnceItHasRun) {
  const HyxSurface *const wide = Stretched(4), *const narrow = Stretched(0.5);
  const std::unique_ptr<HyxComputeUVTolerance> tolerance(
      HyxCreateComputeUVTolerance(factory, newest.get(), narrow, narrow->CreateParam(0.5, 0.5), 0.01));
  // Before Run both flags are set, although this patch has neither a pole nor a large distortion.
  // They mean something only after Run.
  EXPECT_TRUE(tolerance->IsAPole() && tolerance->IsDistorsionTooLarge());
  tolerance->Run();
  EXPECT_FALSE(tolerance->IsAPole() || tolerance->IsDistorsionTooLarge());
  // The least stretch is 0.5, in u, so the step may be 0.01 / 0.5 = 0.02.
  EXPECT_NEAR(tolerance->GetUVTolerance(), 0.02, 1e-12);
  HyxComputeUVTolerance copy = *tolerance;
  // The copy keeps the configuration and the tolerance of 0.01 and gets a new surface and
  // position, which take effect with the next Run. On the wide patch v is the least stretched, so
  // the result is 0.01 / 1.
  copy.SetParameters(wide, wide->CreateParam(0.5, 0.5));
  copy.Run();
  EXPECT_NEAR(copy.GetUVTolerance(), 0.01, 1e-12);
  EXPECT_EQ(ErrorOf([&] { HyxCreateComputeUVTolerance(factory, newest.get(), nullptr, {}, 0.01); }), "HyxFatalError");
}

TEST_F(UVTolerance, DecidesWhetherPartsOfASurfaceMeet) {
  const HyxSurface* const patch = Stretched(0.5);   // 0.1 in u is 0.05 in space
  const HyxSurface *const plane = creator.CreatePlane(), *const cylinder = creator.CreateCylinder({}, 2, 0, 4, 0, 4);
  const HyxSurface *const sphere = creator.CreateSphere({}, 2), *const distorted = Stretched(8);
  const struct {
    const char* name;
    const HyxSurface* surface;
    HyxSurLimits a, b;
    double tolerance;
    bool meetsNow, metEarlier;
  } cases[] = {
      {"touching", patch, Part(patch, 0, 0.4, 0, 1), Part(patch, 0.4, 1, 0, 1), 0, true, true},
      {"apart in u", patch, Part(patch, 0, 0.4, 0, 0.5), Part(patch, 0.5, 1, 0.2, 1), 0.024, false, false},
      {"near in u", patch, Part(patch, 0.5, 1, 0.2, 1), Part(patch, 0, 0.4, 0, 0.5), 0.026, true, false},
      {"apart in v", patch, Part(patch, 0, 1, 0, 0.4), Part(patch, 0, 1, 0.5, 1), 0.024, false, false},
      {"apart in both", patch, Part(patch, 0, 0.4, 0, 0.4), Part(patch, 0.5, 1, 0.5, 1), 0.024, false, false},
      {"near on a plane", plane, Part(plane, 0, 1, 0, 1), Part(plane, 1.1, 2, 0, 1), 0.051, true, false},
      {"apart on a cylinder", cylinder, Part(cylinder, 0, 1, 0, 1), Part(cylinder, 1.1, 2, 0, 1), 0.049, false, false},
      {"across a pole", sphere, Part(sphere, 0, 1, 3, 3.1), Part(sphere, 0, 1, 2 * HyxPI - 3.1, 3.2), 0, true, false},
      {"where it is distorted", distorted, Part(distorted, 0, 0.4, 0, 1), Part(distorted, 0.5, 1, 0, 1), 0, true,
       false},
      {"nothing", patch, {}, Part(patch, 0, 1, 0, 1), 10, false, false},
  };
  for (const auto& [name, surface, a, b, tolerance, meetsNow, metEarlier] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(IsUVIntersectingAt3DTol(newest.get(), surface, a, b, tolerance), meetsNow);
    EXPECT_EQ(IsUVIntersectingAt3DTol(earlier.get(), surface, a, b, tolerance), metEarlier);
  }
}

}
