/*
 * Checks matrices of basis values, L2 norms and smoothing reductions against results worked out by
 * hand, closed formulas or finite differences. A matrix of values has a row for each parameter and
 * a column for each control point, so its product with a reduction matrix gives the basis of the
 * reduced control points. For surfaces the index in U runs fastest: with n control points in U,
 * (i, j) is at i + n * j, both from 0.
 */
#include "ErrorOf.h"
#include "HyxBasisMatrices.h"
#include "TalvexMath/Forms.h"
#include <gtest/gtest.h>
#include <memory>

namespace {

using Matrix = HyxMathMxNFullMatrix;
using Rows = std::vector<std::vector<double>>;

const HyxTolerance& tolerance = HyxGetDefaultTolerance();

// Compares only the rows and columns listed, so a test may give the first rows of a symmetric
// matrix and leave out the rest.
template <class AnyMatrix> void ExpectRows(const AnyMatrix& matrix, const Rows& rows) {
  for (size_t i = 0; i < rows.size(); ++i) {
    for (size_t j = 0; j < rows[i].size(); ++j)
      EXPECT_NEAR(matrix.GetCoef(i, j), rows[i][j], 1e-14) << "row " << i << ", column " << j;
  }
}

std::pair<int, int> SizeOf(const Matrix& matrix) {
  std::pair<int, int> size;
  matrix.GetSizeOfMatrix(size.first, size.second);
  return size;
}

// The values and three derivatives, over matrices that held something else.
std::vector<Matrix> BasisValues(const HyxKnotVector& knots, const std::vector<double>& parameters) {
  std::vector<Matrix> m(4, Matrix(parameters.size(), knots.GetNumberOfControlPoints(), 7));
  BasisValuesForAllArcs(&knots, parameters.data(), &m[0], &m[1], &m[2], &m[3], tolerance);
  return m;
}

// Goes by C(n, k) = C(n - 1, k - 1) * n / k: C(4, 2) is 3 * 4 / 2 = 6. It is in double, as C(48,
// 24) below is beyond an int.
double Binomial(int n, int k) { return k == 0 ? 1 : Binomial(n - 1, k - 1) * n / k; }

}

TEST(BasisValues, AreTheBSplinesAndTheirDerivatives) {
  std::mt19937 random(1);
  // The last vector has 2 control points while 6 B-splines act on an arc, so a column sums several
  // of them.
  for (const HyxKnotVector& knots : {RandomKnots(random, 2, false), RandomKnots(random, 6, false),
                                     RandomKnots(random, 4, true), KnotsOf(5, {0, 1, 3}, {1, 1, 1}, true)}) {
    for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
      SCOPED_TRACE(testing::Message() << "degree " << knots.GetDegree() << ", arc " << arc);
      const double t = std::lerp(knots.Knots()[arc], knots.Knots()[arc + 1], 0.3), step = 1e-6;
      const std::vector<Matrix> m = BasisValues(knots, {t - step, t, t + step});
      const std::vector<long double> expected = BasisAt(knots, t);
      for (int i = 0; i < knots.GetNumberOfControlPoints(); ++i) {
        EXPECT_NEAR(m[0].GetCoef(1, i), expected[i], 1e-15);
        for (int k = 1; k <= 3; ++k)
          EXPECT_NEAR(m[k].GetCoef(1, i), (m[k - 1].GetCoef(2, i) - m[k - 1].GetCoef(0, i)) / (2 * step), 1e-5);
      }
    }
  }
}

TEST(BasisValues, TakeTheArcThatEndsAtAKnotAndParametersInAnyOrder) {
  const std::vector<Matrix> m =
      BasisValues(KnotsOf(1, {0, 0.5, 1}, {2, 1, 2}), {0.8, 0.5 + 5e-11, -5e-11, 1 + 5e-11, 1.001, -0.001, NAN});
  // The slopes tell the arcs apart: {-2, 2, 0} belongs to the first, {0, -2, 2} to the second. A
  // parameter 5e-11 past the knot 0.5 still counts as on it and takes the arc before; 5e-11
  // outside the ends counts as inside, while 0.001 outside and NAN give rows of zeros.
  ExpectRows(m[1], {{0, -2, 2}, {-2, 2, 0}, {-2, 2, 0}, {0, -2, 2}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}});
}

TEST(BasisValues, OfASurfaceRunFastestInU) {
  const HyxKnotVector u = KnotsOf(1, {0, 1, 2}, {2, 1, 2}), v = KnotsOf(1, {0, 4}, {2, 2});
  const double atU[] = {1.5, 0}, atV[] = {1, 4};
  Matrix values(2, 6, 7), mixed(2, 6, 7);
  BasisValuesForAllArcs(&u, &v, 2, atU, atV, &values, &mixed, nullptr, nullptr, tolerance);
  // At (1.5, 1) the hats are (0, 0.5, 0.5) in U and (0.75, 0.25) in V, so the second coefficient
  // is 0.5 * 0.75 = 0.375.
  ExpectRows(values, {{0, 0.375, 0.375, 0, 0.125, 0.125}, {0, 0, 0, 1, 0, 0}});
  ExpectRows(mixed, {{0, 0.25, -0.25, 0, -0.25, 0.25}, {0.25, -0.25, 0, -0.25, 0.25, 0}});
  EXPECT_NE(ErrorOf([&] { BasisValuesForAllArcs(&u, &v, 2, atU, atV, nullptr, &mixed, nullptr, nullptr, tolerance); }),
            "none");
}

TEST(L2Norm, OfHatFunctions) {
  const HyxKnotVector open = KnotsOf(1, {0, 2, 3}, {2, 1, 2}), closed = KnotsOf(1, {0, 2, 3, 4}, {1, 1, 1, 1}, true);
  HyxMathNxNBandSymMatrix values(3, 2), first(3, 2), second(3, 2);
  for (auto* matrix : {&values, &first, &second}) matrix->SetCoef(0, 1, 7);
  L2NormForCrv(&open, &values, &first, &second, nullptr);
  // An arc of length h adds h / 3 to the squares of its two hats and h / 6 to their product: the
  // middle hat gets 2 / 3 + 1 / 3 = 1.
  ExpectRows(values, {{2. / 3, 1. / 3, 0}, {1. / 3, 1, 1. / 6}, {0, 1. / 6, 1. / 3}});
  ExpectRows(first, {{0.5, -0.5, 0}, {-0.5, 1.5, -1}, {0, -1, 1}});
  ExpectRows(second, Rows(3, {0, 0, 0}));

  HyxMathNxNFullSymMatrix full(3);
  L2NormForCrv(&closed, nullptr, &full, nullptr, nullptr);
  // The arcs have lengths 2, 1 and 1. The last hat meets the first across the period, which fills
  // coefficient (0, 2) with -1 / 1.
  ExpectRows(full, {{1.5, -0.5, -1}, {-0.5, 1.5, -1}, {-1, -1, 2}});
}

TEST(L2Norm, IsExactAtAHighDegreeAndFarFromZero) {
  for (const int d : {3, 9, 24}) {
    SCOPED_TRACE(d);
    const double length = 2;
    const HyxKnotVector knots = KnotsOf(d, {1e6, 1e6 + length}, {d + 1, d + 1});
    std::vector<HyxMathNxNFullSymMatrix> gram(4, HyxMathNxNFullSymMatrix(d + 1));
    L2NormForCrv(&knots, &gram[0], &gram[1], &gram[2], &gram[3]);
    for (int i = 0; i <= d; ++i) {
      for (int j = 0; j <= d; ++j) {
        EXPECT_NEAR(gram[0].GetCoef(i, j),
                    length * Binomial(d, i) * Binomial(d, j) / Binomial(2 * d, i + j) / (2 * d + 1), 1e-16);
      }
    }
    double factor = 1;   // of derivative k of the last B-spline, (t / length)^d
    for (int k = 1; k <= 3; ++k) {
      factor *= (d - k + 1) / length;
      // At degree 3 and k = 1 the factor is 3 / 2 and the integral 1.5 * 1.5 * 2 / 5 = 0.9.
      // Dividing by it makes the tolerance relative.
      EXPECT_NEAR(gram[k].GetCoef(d, d) / (factor * factor * length / (2 * (d - k) + 1)), 1, 1e-15);
    }
  }
}

TEST(L2Norm, OfASurfaceRunsFastestInU) {
  const HyxKnotVector u = KnotsOf(1, {0, 1, 3}, {2, 1, 2}), v = KnotsOf(1, {0, 6}, {2, 2});
  HyxMathNxNFullSymMatrix values(6), mixed(6);
  L2NormForSur(&u, &v, &values, &mixed, nullptr, nullptr);
  ExpectRows(values, {{2. / 3, 1. / 3, 0, 1. / 3, 1. / 6, 0}, {1. / 3, 2, 2. / 3, 1. / 6, 1, 1. / 3}});
  ExpectRows(mixed, {{1. / 6, -1. / 6, 0, -1. / 6, 1. / 6, 0}});
}

TEST(ReductionMatrix, MakesEveryCurveSmoothAtTheListedKnots) {
  const std::vector<std::tuple<const char*, HyxKnotVector, int, std::vector<int>>> cases = {
      {"tangent at one of two joints", KnotsOf(3, {0, 1, 3, 4}, {4, 3, 3, 4}), 1, {2}},
      {"curvature", KnotsOf(5, {0, 1, 3, 4}, {6, 5, 5, 6}), 2, {1, 2}},
      {"quadratic joints share points", KnotsOf(2, {0, 1, 3, 4}, {3, 2, 2, 3}), 1, {1, 2}},
      {"cubic joints share points", KnotsOf(3, {0, 1, 3, 4}, {4, 3, 3, 4}), 2, {1, 2}},
      {"between simple knots", KnotsOf(3, {0, 1, 3, 4, 7}, {4, 1, 3, 1, 4}), 2, {2}},
      {"third derivative", KnotsOf(5, {0, 1, 3}, {6, 5, 6}), 3, {1}},
      {"periodic", KnotsOf(3, {0, 1, 3, 4}, {3, 3, 3, 3}, true), 2, {2}},
  };
  for (const auto& [name, knots, order, listed] : cases) {
    SCOPED_TRACE(name);
    const int count = listed.size(), rows = knots.GetNumberOfControlPoints();
    const std::unique_ptr<Matrix> reduction(ReductionMatrixForCrv(&knots, order, count, listed.data()));
    ASSERT_TRUE(reduction);
    // Each listed knot costs as many control points as the order: the first case has 10, and order
    // 1 at one knot leaves 9 columns.
    ASSERT_EQ(SizeOf(*reduction), std::pair(rows, rows - order * count));
    for (const int knot : listed) {
      // The parameter at the knot takes the arc that ends there and the other lies 1e-9 past it,
      // so the two rows compare both sides of the joint.
      std::vector<Matrix> sides = BasisValues(knots, {knots.Knots()[knot], knots.Knots()[knot] + 1e-9});
      for (int k = 0; k <= order; ++k) {
        sides[k].Multiply(*reduction, sides[k]);
        for (int column = 0; column < rows - order * count; ++column)
          EXPECT_NEAR(sides[k].GetCoef(0, column), sides[k].GetCoef(1, column), 1e-5);
      }
    }
  }
}

TEST(ReductionMatrix, IsNullForWhatCannotBeSmoothed) {
  const HyxKnotVector knots = KnotsOf(3, {0, 1, 2, 3, 4}, {4, 3, 2, 3, 4});
  const HyxKnotVector closed = KnotsOf(3, {0, 1, 2}, {1, 3, 1}, true);
  const std::vector<std::tuple<const char*, const HyxKnotVector*, int, std::vector<int>>> cases = {
      {"order of the degree", &knots, 3, {1}},
      {"negative order", &knots, -1, {1}},
      {"first knot", &knots, 1, {0}},
      {"beyond the knots", &knots, 1, {9}},
      {"twice", &knots, 1, {1, 1}},
      {"decreasing", &knots, 1, {3, 1}},
      {"no joint", &knots, 1, {2}},
      {"beyond the period", &closed, 1, {1}},
  };
  for (const auto& [name, vector, order, listed] : cases)
    EXPECT_EQ(ReductionMatrixForCrv(vector, order, listed.size(), listed.data()), nullptr) << name;
  // An order that isn't below the degree gives null for a curve but an error for a surface.
  EXPECT_NE(ErrorOf([&] { ReductionMatrixForSur(&knots, &knots, 3, 0, nullptr, 0, nullptr, tolerance); }), "none");
}

TEST(ReductionMatrix, OfASurfaceRunsFastestInU) {
  const HyxKnotVector u = KnotsOf(2, {0, 1}, {3, 3}), v = KnotsOf(2, {0, 1, 3}, {3, 2, 3});
  const int joint = 1;
  // A null list leaves U as it is in spite of its count of 4: only V goes from 5 control points to
  // 4, so there are 3 * 5 rows and 3 * 4 columns.
  const std::unique_ptr<Matrix> reduction(ReductionMatrixForSur(&u, &v, 1, 4, nullptr, 1, &joint, tolerance));
  ASSERT_EQ(SizeOf(*reduction), std::pair(15, 12));
  // The arc after the joint is twice as long as the one before, so the point after the joint is P3
  // = P2 + 2 * (P2 - P1) = 3 * P2 - 2 * P1.
  const Rows alongV = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, -2, 3, 0}, {0, 0, 0, 1}};
  for (int i = 0; i < 15; ++i) {
    for (int j = 0; j < 12; ++j)
      EXPECT_EQ(reduction->GetCoef(i, j), i % 3 == j % 3 ? alongV[i / 3][j / 3] : 0) << i << ", " << j;
  }

  Matrix factors(1, 3, 0.5), block(1, 1, 3);
  // Factors this close to 1 and 0 count as exactly these: 3 * (1 + 1e-11) would miss 3 by 3e-11,
  // more than ExpectRows allows.
  factors.SetCoef(0, 0, 1 + 1e-11);
  factors.SetCoef(0, 1, 1e-11);
  ExpectRows(*std::unique_ptr<Matrix>(ReductionMatrixForSur(&block, &factors, tolerance)), {{3, 0, 1.5}});
}
