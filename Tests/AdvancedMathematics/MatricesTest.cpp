/*
 * Tests the solvers for full, symmetric and band matrices. Right sides are made from a known
 * solution, or the result is checked by a property it must have, such as an inverse giving the
 * identity or an error perpendicular to the columns. Matrices without a unique solution must be
 * reported as singular.
 */
#include "ExpectNear.h"
#include "HyxMathMxNBandMatrix.h"
#include "HyxMathMxNMatrix.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <random>

namespace {
typedef std::vector<double> Values;

class Random {
public:
  double operator()() { return _range(_engine); }
  Values operator()(int n) {
    Values values(n);
    std::generate(values.begin(), values.end(), *this);
    return values;
  }

private:
  // A fixed seed, so that a failure can be repeated.
  std::mt19937 _engine{7};
  std::uniform_real_distribution<double> _range{-1, 1};
};
}

TEST(Matrices, FullAndBandSolversAgree) {
  Random random;
  // From a single number over narrow bands to a band that fills the matrix. The width includes the
  // diagonal, so 1 would mean the diagonal alone.
  for (const auto& [n, bandWidth] : {std::pair(1, 1), {5, 2}, {12, 4}, {30, 30}}) {
    SCOPED_TRACE(n);
    HyxMathNxNBandSymMatrix band(n, bandWidth);
    HyxMathNxNMatrix full(n);
    for (int r = 0; r < n; ++r) {
      for (int c = r; c < std::min(n, r + bandWidth); ++c) {
        // Keeps the matrix positive definite, as Cholesky needs: with a width of 4 the diagonal is
        // 8, against at most six neighbours of size 1 or less.
        const double coef = r == c ? 2 * bandWidth : random();
        // The band matrix takes one triangle, the full one needs both.
        band.SetCoef(c, r, coef);
        full.SetCoef(r, c, coef);
        full.SetCoef(c, r, coef);
      }
    }
    const Values expected = random(n);
    Values b(n), x(n);
    full.Multiply(expected.data(), b.data());
    EXPECT_EQ(full.Solve(b.data(), x.data()), HyxMathSuccess);
    ExpectNear(x, expected, 1e-13);
    EXPECT_EQ(band.Cholesky(), HyxMathSuccess);
    // Overwrites the right side with the solution, so the full solver must have read it before.
    band.SolveCholesky(b.data(), b.data());
    ExpectNear(b, expected, 1e-13);
  }
}

TEST(Matrices, InverseTimesItselfIsTheIdentity) {
  Random random;
  const int n = 9;
  // Starts with the wrong size, which the inversion has to correct.
  HyxMathNxNFullMatrix matrix(n), inverse(1);
  for (int r = 0; r < n; ++r)   // rows of very different scale, and a zero on each diagonal place
    for (int c = 0; c < n; ++c) matrix.SetCoef(r, c, r == c ? 0 : std::pow(1e-4, r) * random());
  ASSERT_EQ(matrix.Inverse(inverse), HyxMathSuccess);
  HyxMathMxNMatrix product(0, 0);
  inverse.Multiply(matrix, product);
  for (int r = 0; r < n; ++r)
    for (int c = 0; c < n; ++c) EXPECT_NEAR(product.GetCoef(r, c), r == c, 1e-12);
}

TEST(Matrices, SingularOnesAreReportedAndLeaveTheOutputAlone) {
  HyxMathNxNMatrix full(3);   // the third row is the sum of the others
  HyxMathNxNFullSymMatrix symmetric(3);
  // In binary 0.1 + 0.2 isn't quite 0.3, so elimination may leave a tiny remainder instead of
  // zero, which must count as singular too.
  const double rows[3][3] = {{0.1, 0.2, 0.3}, {0.2, 0.7, 0.9}, {0.3, 0.9, 1.2}};
  for (int r = 0; r < 3; ++r) {
    for (int c = 0; c < 3; ++c) {
      full.SetCoef(r, c, rows[r][c]);
      symmetric.SetCoef(r, c, rows[r][c]);
    }
  }
  const Values b = {1, 2, 3};
  // Marks that show whether a failed solution wrote anything.
  Values x = {7, 7, 7};
  EXPECT_EQ(full.Solve(b.data(), x.data()), HyxMathSingular);
  EXPECT_EQ(x, Values({7, 7, 7}));
  EXPECT_EQ(symmetric.Cholesky(), HyxMathSingular);
}

TEST(BandMatrix, ProductsAndLeastSquares) {
  HyxMathMxNBandMatrix matrix(3, 2, 2);
  // Each call adds a row that begins at the given column. The 99 would belong to a third column
  // and must be ignored.
  for (const auto& [column, values] : {std::pair(0, Values{1, 0}), {0, {0.5, 0.5}}, {1, {1, 99}}})
    matrix.SetCoef(column, values.data());
  const Values in = {0, 2};
  Values out(3);
  matrix.Multiply(in.data(), 1, out.data());
  // The rows give 0, 0.5 * 2 = 1 and 1 * 2 = 2.
  EXPECT_EQ(out, Values({0, 1, 2}));
  matrix.TransMultiply(out.data(), 1);
  matrix.TransGramProduct();
  // Solves the normal equations: the right side has become 0.5 and 2.5, the matrix 1.25 on the
  // diagonal and 0.25 beside it, which gives 0 and 2 again.
  ASSERT_EQ(matrix.Solve(out.data(), 1, out.data()), HyxMathSuccess);
  ExpectNear(Values(out.begin(), out.begin() + 2), in, 1e-15);

  matrix.SetRowSize(3, 2);   // no row reaches the last column
  matrix.SetMaxColSize(3);
  matrix.SetColSize(0);
  // The two columns that are filled are multiples of each other as well.
  for (const int column : {0, 0, 0}) matrix.SetCoef(column, Values{1, 2}.data());
  matrix.TransGramProduct();
  EXPECT_EQ(matrix.Solve(out.data(), 1, out.data()), HyxMathSingular);
}

// The fit is the one whose error is perpendicular to every column, for all right sides at once.
TEST(BandMatrix, LeastSquaresErrorIsPerpendicularToTheColumns) {
  Random random;
  const int rows = 40, columns = 12, bandWidth = 4, width = 3;
  HyxMathMxNBandMatrix matrix(rows, columns, bandWidth);
  // The integer division spreads the starts evenly from column 0 to 11. The last rows stick out
  // beyond the final column.
  for (int r = 0; r < rows; ++r) matrix.SetCoef(r * columns / rows, random(bandWidth).data());
  const Values right = random(rows * width);
  // Room for 40 rows, although the solution only fills the first 12.
  Values x = right;
  Values error(rows * width);
  matrix.TransMultiply(x.data(), width);
  matrix.TransGramProduct();
  ASSERT_EQ(matrix.Solve(x.data(), width, x.data()), HyxMathSuccess);
  // Needs the rows themselves, which must have outlasted the Gram product.
  matrix.Multiply(x.data(), width, error.data());
  for (size_t i = 0; i < error.size(); ++i) error[i] -= right[i];
  matrix.TransMultiply(error.data(), width);
  for (int i = 0; i < columns * width; ++i) EXPECT_NEAR(error[i], 0, 1e-13);
}
