#include "ErrorOf.h"
#include "Optimised.h"

namespace {

constexpr double tolerance = 0.001;
constexpr int maxDegree = 5;

HyxMathVector RandomDirection(std::mt19937& random) {
  std::uniform_real_distribution<double> coordinate(-1, 1);
  HyxMathVector direction(coordinate(random), coordinate(random), coordinate(random));
  direction.Normalize();
  return direction;
}

// A cubic with two continuous derivatives, as another system hands it over: as Bezier arcs, and not quite exact.
Curves DisturbedCubic(int arcCount, HyxSoftwareConfiguration* configuration) {
  std::mt19937 random(1);
  std::vector<double> knots{0};
  for (int i = 1; i <= arcCount; ++i) knots.push_back(knots.back() + (i % 3 == 0 ? 0.3 : 2));
  std::vector<int> multiplicities(knots.size(), 1);
  multiplicities.front() = multiplicities.back() = 4;
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < arcCount + 3; ++i) points.push_back(HyxMathPoint(10 * i, 0, 0) + 20 * RandomDirection(random));
  Curves curve(FormOf(KnotsOf(3, knots, multiplicities), points));
  curve.SetSoftwareConfiguration(configuration);

  const std::vector<int> asArcs(arcCount - 1, 3);
  curve.MultipleKnotInsertion(knots.data() + 1, asArcs.data(), arcCount - 1, 0);
  for (int i = 1; i <= curve.GetNumberOfCPs(); ++i)
    curve.SetOneControlPoint(i, 1, curve.GetOneControlPoint(i, 1) + 0.01 * tolerance * RandomDirection(random));
  return curve;
}

}

TEST(GlobalContinuity, RestoresWhatWasCutIntoArcsAndDisturbed) {
  constexpr int arcCount = 40;
  for (const auto& configuration : {Old(), Newest()}) {
    const Curves arcs = DisturbedCubic(arcCount, configuration.get());
    const Result<Curves> smooth = Globally(arcs, tolerance, maxDegree, withoutOptions);
    ASSERT_EQ(smooth.status, 0);
    EXPECT_EQ(LargestInnerMultiplicity(*smooth.form), 1);
    EXPECT_EQ(smooth.form->GetNumberOfCPs(), arcCount + 3);
    EXPECT_LE(smooth.deformation, tolerance);
    EXPECT_DOUBLE_EQ(smooth.ratio, smooth.deformation / tolerance);
    EXPECT_LE(DistanceBetween(arcs, *smooth.form), smooth.deformation + 1e-10);
  }
}

TEST(GlobalContinuity, NeedsAForm) {
  const auto keyOf = [](auto action) { return HyxRequired(Caught(action).get()).GetId(); };
  constexpr unsigned refused = 0x20002;
  EXPECT_EQ(keyOf([] { CreateGlobalBiparOptimiseContinuity(nullptr, 1, maxDegree); }), refused);
  EXPECT_EQ(keyOf([] { CreateGlobalMultiFormOptimiseContinuity(nullptr, 1, maxDegree); }), refused);
  EXPECT_EQ(keyOf([] { CreateSlidingBiparOptimiseContinuity(nullptr, 1, 1, maxDegree); }), refused);
}
