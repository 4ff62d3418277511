/*
 * Checks when two parameters, or two boxes of limits, count as the same. CompareCrvParams and
 * CompareSurParams measure the distance between the places in space, so that parameters on
 * different geometry can agree, while the IsEqual functions compare the parameters or limits
 * themselves. The fixture lets the comparisons write into its own stream, which the test of
 * distances reads and empties after a call. Calls that lack a curve or a tolerance they need are
 * expected to end in HyxFatalError.
 */
#include "HyxParamComparison.h"
#include "TalvexQel/Client.h"
#include "TalvexQel/Nurbs.h"
#include <sstream>

namespace {

const Nurbs Bent{{1, {0, 1, 2}, {2, 1, 2}}, {}, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, {}};

class ParamComparison : public WithFactory {
protected:
  // Puts an empty stream in the place of the old one, so the next check sees just what was written
  // since. The member stays at its address, which `trace` holds.
  std::string TakeTrace() { return std::exchange(_text, {}).str(); }

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxQelOutput trace{&_text};

private:
  std::ostringstream _text;
};

TEST_F(ParamComparison, MeasuresPointsAndNotParameters) {
  const HyxLine* const line = factory->CreateLine({0, 0, 0}, HyxMathPoint(10, 0, 0));
  const HyxLine* const beside = factory->CreateLine({0, 0.25, 0}, HyxMathPoint(10, 0.25, 0));
  const HyxLine* const reversed = factory->CreateLine({10, 0, 0}, HyxMathPoint(0, 0, 0));
  const double quarter = 0.25, half = 0.5;
  // Parameter 8 on the reversed line lies at x = 10 - 8 = 2, the place of parameter 2 on the
  // first. A distance equal to the tolerance already counts as apart.
  const struct {
    const char* name;
    const HyxLine *first, *second;
    double onFirst, onSecond;
    const double* tolerance;
    int isOne;
    const char* distance;
  } cases[] = {
      {"equal parameters of two lines", line, beside, 5, 5, nullptr, 0, "0.25"},
      {"the same, within half a millimetre", line, beside, 5, 5, &half, 1, "0.25"},
      {"exactly the tolerance apart", line, beside, 5, 5, &quarter, 0, "0.25"},
      {"one place at two parameters", line, reversed, 2, 8, nullptr, 1, "0"},
      {"two places on one line", line, line, 2, 2.25, nullptr, 0, "0.25"},
  };
  for (const auto& [name, first, second, onFirst, onSecond, tolerance, isOne, distance] : cases) {
    EXPECT_EQ(CompareCrvParams(first, second, onFirst, onSecond, tolerance, &trace), isOne) << name;
    EXPECT_EQ(TakeTrace(), std::string("3D Distance between 2 Params : ") + distance + "\n") << name;
  }
  // The same curve with the same parameter is settled without measuring, hence no text.
  EXPECT_TRUE(CompareCrvParams(line, line, 3, 3, nullptr, &trace));
  EXPECT_EQ(TakeTrace(), "");

  const HyxPlane* const floor = creator.CreatePlane(HyxMathOIJ);
  const HyxPlane* const wall = creator.CreatePlane(HyxMathOJK);
  // (3, 4) is the point (3, 4, 0) on the floor but (0, 3, 4) on the wall, whereas (0, 4) and (4,
  // 0) both give (0, 4, 0).
  EXPECT_FALSE(CompareSurParams(floor, wall, 3, 4, 3, 4, nullptr, &trace));
  EXPECT_TRUE(CompareSurParams(floor, wall, 0, 4, 4, 0, nullptr, &trace));
  EXPECT_EQ(ErrorOf([&] { CompareCrvParams(line, nullptr, 3, 3, nullptr, &trace); }), "HyxFatalError");
}

TEST_F(ParamComparison, KeepsArcsApart) {
  const HyxCurve* const bent = Bent.MakeCurve(creator);
  // The end of arc 1 and the start of arc 2 are both parameter 1 of the whole curve, yet they are
  // told apart because their arcs differ.
  const HyxCrvParam end = bent->CreateParam(1, 1), start = bent->CreateParam(0, 2);
  const HyxCrvParam near = bent->CreateParam(1 - 5e-11, 1), apart = bent->CreateParam(1 - 5e-10, 1);
  EXPECT_EQ(end.GetParam(), start.GetParam());
  EXPECT_FALSE(IsEqualForCrvParam(&end, &start, bent, nullptr));
  EXPECT_TRUE(IsEqualForCrvParam(&end, &near, bent, nullptr));
  EXPECT_FALSE(IsEqualForCrvParam(&end, &apart, bent, nullptr));
  EXPECT_TRUE(IsEqualForCrvParam(&end, &apart, nullptr, GetIsolatedScaledHyxTolerance(HyxQelScaleLarge)));
  EXPECT_EQ(ErrorOf([&] { IsEqualForCrvParam(&end, &apart, nullptr, nullptr); }), "HyxFatalError");
}

TEST_F(ParamComparison, ComparesBoxesInOneDirection) {
  const HyxSurface* const plane = creator.CreatePlane(HyxMathOIJ);
  const auto box = [&](double highU, double highV) {
    return HyxSurLimits({0, 0}, {highU, highV}, plane->GetParamReference(), HyxVerificationOn);
  };
  EXPECT_TRUE(IsEqualUForSurLimits(box(4, 5), box(4 + 5e-10, 7), plane));
  EXPECT_FALSE(IsEqualVForSurLimits(box(4, 5), box(4, 7), plane));
  EXPECT_FALSE(IsEqualUForSurLimits(box(4, 5), {}, plane));
  EXPECT_TRUE(IsEqualVForSurLimits({}, {}, plane));

  // A shift of 12 puts u from 0 to 2 at 12 to 14, outside 0 to 4. Going back by the period of 10
  // gives 2 to 4, which fits, and the map is left with that shift of 2.
  HyxMathTransformation2D map{{1, 0, 0, 1, 12, 0}};
  EXPECT_TRUE(IsContainingForSurLimits(box(4, 5), box(2, 3), plane, map, 10, 0, 0));
  EXPECT_EQ(map.c[4], 2);
}

}
