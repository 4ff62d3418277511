/*
 * Checks transformations in space and in the plane: how they are built from frames or
 * coefficients, composed, inverted and classified. A product applies its right factor first. Most
 * checks compare a result with the expected one through the length of their difference, and
 * failures must be reported by a return value without touching the output.
 */
#include "HyxMathTransformation.h"
#include <gtest/gtest.h>

namespace {

// This frame is neither orthogonal nor of unit length, so mapping it needs a true inverse. The
// next one is orthonormal and right-handed, which makes the map onto it from the standard frame a
// rotation.
const HyxMathAxis oblique({1, 2, 3}, {1, 0.2, 0}, {0, 1, 0.3}, {-0.5, 0, -1});
const HyxMathAxis turned({-4, 0, 7}, {0, 0.6, 0.8}, {0, -0.8, 0.6}, {1, 0, 0});

void ExpectNear(const HyxMathVector& difference, double tolerance = 1e-14) { EXPECT_LT(difference.Norm(), tolerance); }
void ExpectEqual(const HyxMathAxis& a, const HyxMathAxis& b) {
  ExpectNear(a.Origin - b.Origin);
  ExpectNear(a.First - b.First);
  ExpectNear(a.Second - b.Second);
  ExpectNear(a.Third - b.Third);
}

}

TEST(Transformation, MovesOneFrameOntoAnotherAndBack) {
  const HyxMathAxis target({5, 5, 5}, {1, 1, 0}, {0, 1, 1}, {1, 0, 1});
  const HyxMathTransformation there(turned, target);
  ExpectEqual(there * turned, target);
  HyxMathTransformation back;
  ASSERT_EQ(there.Inverse(back), HyxMathSuccess);
  ExpectEqual(back * target, turned);

  // Argument and result are the same object, so the inverse must not overwrite coefficients that
  // it still has to read.
  HyxMathTransformation both = there;
  ASSERT_EQ(both.Inverse(both), HyxMathSuccess);   // in place
  const HyxMathPoint p(3, -1, 4);
  ExpectNear(there * both * p - p);
  // Applying two maps in turn must agree with applying their product.
  ExpectNear((there * (back * p)) - (there * back) * p);
  ExpectEqual(HyxMathTransformation(oblique, turned) * oblique, turned);
}

TEST(Transformation, KnowsSimilitudesAndScalings) {
  const HyxMathTransformation identity;
  const HyxMathTransformation rotation(HyxMathOIJK, turned);
  const HyxMathTransformation aboutPoint(HyxMathPoint(1, 0, 0), -2);
  HyxMathTransformation stretched, collapsed;
  // A deviation of 1e-9 in one direction is already no similitude, whereas the ratio 1 + 1e-13
  // below counts as 1 and is answered as 1.
  stretched.Matrix.a[2][2] = 1 + 1e-9;
  collapsed.Matrix.a[2][2] = 0;
  const HyxMathTransformation translation(HyxMath3x3Matrix(), {0, 0, 1});

  struct Case {
    const char* name;
    HyxMathTransformation map;
    double similitude, scaling;   // ratios; 0 when it is none
  };
  // A scaling needs a centre and unturned axes. A translation has no fixed point, and the map
  // after a rotation turns the axes, so both are similitudes only.
  const Case cases[] = {
      {"identity", identity, 1, 1},
      {"almost identity", {HyxMathO, 1 + 1e-13}, 1, 1},
      {"translation", translation, 1, 0},
      {"rotation", rotation, 1, 0},
      {"about a point", aboutPoint, -2, -2},
      {"after a rotation", aboutPoint * rotation, -2, 0},
      {"central symmetry", {HyxMathPoint(1, 2, 3), -1}, -1, -1},
      {"small", {HyxMathO, 1e-5}, 1e-5, 1e-5},
      {"stretched", stretched, 0, 0},
      {"collapsed", collapsed, 0, 0},
      {"null", {HyxMathO, 0}, 0, 0},
      {"NaN", {HyxMathO, std::nan("")}, 0, 0},
  };
  for (const auto& [name, map, similitude, scaling] : cases) {
    SCOPED_TRACE(name);
    double ratio = 0;
    EXPECT_EQ(map.IsSimilitude(&ratio), similitude != 0);
    EXPECT_DOUBLE_EQ(ratio, similitude);
    EXPECT_EQ(map.IsIsometry(), std::abs(similitude) == 1);

    HyxMathPoint centre;
    ratio = 0;
    EXPECT_EQ(map.IsScaling(centre, ratio), scaling != 0);
    EXPECT_DOUBLE_EQ(ratio, scaling);
    // The centre must be a fixed point of the map; for the identity any point will do.
    if (scaling != 0) ExpectNear(map * centre - centre);
  }
}

TEST(Transformation, IsInvertedAtAnySize) {
  // At size 1e-9 the determinant is near 1e-27, yet the map is regular, so singularity can't be
  // judged by a fixed bound. Its images lie near (1, 2, 3), where rounding is about 1e-16; the
  // inverse enlarges that by 1e9 to some 1e-7, hence the wide tolerance.
  for (const double size : {1e-9, 1.0, 1e9}) {
    const HyxMathTransformation map = HyxMathTransformation({1, 2, 3}, size) * HyxMathTransformation(oblique, turned);
    HyxMathTransformation inverse;
    ASSERT_EQ(map.Inverse(inverse), HyxMathSuccess) << size;
    ExpectNear(inverse * (map * HyxMathPoint(1, 1, 1)) - HyxMathPoint(1, 1, 1), 1e-5);
  }
  HyxMathTransformation flat, untouched(HyxMathO, 5);
  // The third column is the sum of the first two, so the map flattens space.
  flat.Matrix = HyxMath3x3Matrix::FromColumns(HyxMathI, HyxMathJ, {1, 1, 0});
  EXPECT_EQ(flat.Inverse(untouched), HyxMathSingular);
  // The ratio 5 gives the determinant 125, which shows that the failed inversion wrote nothing.
  EXPECT_EQ(untouched.Determinant(), 125);
}

TEST(Transformation, GivesAndTakesTwelveCoefficients) {
  const double given[12] = {1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 12, 13};
  HyxMathTransformation map;
  map.SetCoef(given);
  // The first nine coefficients are the matrix row by row, the last three the translation: (1, 4,
  // 7) + (11, 12, 13) is (12, 16, 20).
  ExpectNear(map * HyxMathPoint(1, 0, 0) - HyxMathPoint(12, 16, 20));
  double read[12];
  map.GetCoef(read);
  EXPECT_TRUE(std::equal(given, given + 12, read));
}

TEST(Transformation2D, ComposesAndKnowsItsKind) {
  HyxMathTransformation2D quarterTurn, mirror{{-2, 0, 0, 2, 0, 0}};
  // Unlike in space, the matrix goes column by column here: (1, 0) becomes the first column (0, 1)
  // plus (5, 0).
  quarterTurn.SetCoef((const double[]){0, 1, -1, 0, 5, 0});
  const HyxMathPoint2D p = quarterTurn * HyxMathPoint2D(1, 0);
  const HyxMathPoint2D q = quarterTurn * mirror * HyxMathPoint2D(1, 3);
  EXPECT_EQ(p.x, 5);
  EXPECT_EQ(p.y, 1);
  EXPECT_EQ(q.x, -1);   // (1, 3), (-2, 6), (-1, -2)
  EXPECT_EQ(q.y, -2);

  double ratio = 0;
  HyxMathPoint2D centre;
  EXPECT_EQ((quarterTurn * mirror).IsSimilitude(&ratio), 1);
  // The sign is negative because the mirror reverses the orientation.
  EXPECT_EQ(ratio, -2);
  EXPECT_EQ(quarterTurn.IsScaling(centre, ratio), 0);
  EXPECT_EQ((HyxMathTransformation2D{{3, 0, 0, 3, -4, 2}}).IsScaling(centre, ratio), 1);
  EXPECT_EQ(ratio, 3);
  // The centre solves x = 3x - 4 and y = 3y + 2.
  EXPECT_EQ(centre.x, 2);
  EXPECT_EQ(centre.y, -1);
}

TEST(Matrix2x2, IsInvertedUnlessSingular) {
  HyxMath2x2Matrix inverse;
  // The determinant is only 1e-16 but not small against the coefficients. Below, 0.1 * 0.6 equals
  // 0.3 * 0.2 apart from rounding, which is singular at any size.
  EXPECT_EQ((HyxMath2x2Matrix{2e-8, 1e-8, 1e-8, 1e-8}).Inverse(inverse), HyxMathSuccess);
  const HyxMathPoint2D p = inverse * HyxMathPoint2D(3e-8, 2e-8);
  EXPECT_NEAR(p.x, 1, 1e-14);
  EXPECT_NEAR(p.y, 1, 1e-14);
  EXPECT_EQ((HyxMath2x2Matrix{0.1, 0.3, 0.2, 0.6}).Inverse(inverse), HyxMathSingular);
}
