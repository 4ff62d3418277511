/*
 * Fills the matrices of linear spline problems: derivatives of B-splines at given parameters,
 * integrals of their products, and the reduction that expresses all control points by those left
 * free when joints become smoother. The first two kinds fill up to four matrices in one call,
 * where the place of the argument is the order of the derivative and null skips it. Surface
 * matrices are products of two curve matrices. Control point (u, v) of a surface has the number v
 * * countU + u in all of them, so they can be combined with each other.
 */
#include "HyxBasisMatrices.h"
#include "HyxBasisIntegrals.h"
#include <algorithm>
#include <array>
#include <memory>

namespace {

constexpr int orderCount = 4;   // the values and three derivatives

// Fills a row of the matrix for each parameter, with the derivatives of this order of the B-splines there.
void Collocate(const HyxKnotVector& vector, std::span<const double> parameters, int order, double epsilon,
               HyxMathMxNMatrix& matrix) {
  const auto knots = vector.Knots();
  HyxWideBasis basis(vector);
  matrix.Reset();
  for (int row = 0; row < std::ssize(parameters); ++row) {
    const double t = parameters[row];
    // Written so that NaN is skipped too. The row of a parameter outside the range stays as Reset
    // left it.
    if (!(t >= knots.front() - epsilon && t <= knots.back() + epsilon)) continue;
    const auto ends = knots.subspan(1);
    // Finds the first arc that does not end before t, so a joint belongs to the arc before it:
    // with knots 0, 1, 2, t = 1 gives arc 0. Up to epsilon past the joint, that arc's polynomials
    // are used beyond their end. The range check above ensures that there is such an arc.
    const auto endOfArc = std::ranges::partition_point(ends, [=](double end) { return end + epsilon < t; });
    const int arc = static_cast<int>(endOfArc - ends.begin());
    const auto values = basis.Eval(arc, order, t);
    for (int i = 0; i <= vector.GetDegree(); ++i) {
      const int column = basis.GetVertex(arc, i);   // a short period meets a column more than once
      matrix.SetCoef(row, column, static_cast<double>(matrix.GetCoef(row, column) + values[i]));
    }
  }
}

std::span<const double> RequiredParameters(const double* parameters, int count) {
  // Null is accepted only with a count of 0. A negative count is caught before the cast, which
  // would make it a huge size.
  if (count < 0 || (count > 0 && !parameters)) HyxQelnull();
  return {parameters, static_cast<size_t>(count)};
}

void FillGram(const HyxKnotVector& knots, int order, HyxMathNxNBandSymMatrix& gram) {
  gram.Reset();
  HyxIntegrateBasisProducts(knots, knots, order, [&](int i, int j, double share) {
    // The products come for (i, j) and for (j, i). Only the upper triangle is summed, and the
    // symmetry of the matrix stands for the rest.
    if (i <= j) gram.SetCoef(i, j, gram.GetCoef(i, j) + share);
  });
}

// Calls action(order, matrix) for each matrix that is not null.
template <class Matrix, class Do> void ForEachGiven(const std::array<Matrix*, orderCount>& matrices, Do action) {
  for (int order = 0; order < orderCount; ++order)
    if (matrices[order]) action(order, *matrices[order]);
}

bool AreSmoothableJoints(const HyxKnotVector& knots, std::span<const int> numbers, int order) {
  int previous = 0;
  for (const int number : numbers) {
    // The numbers must rise strictly and name inner joints; starting from 0 rules out the first
    // knot. A multiplicity equal to the degree puts a control point on the joint, which
    // ContinueOverJoint starts from.
    if (number <= previous || number >= knots.GetNumberOfArcs() || knots.Multiplicities()[number] != knots.GetDegree())
      return false;
    // In a periodic vector the rows after the joint could run past the last control point.
    if (knots.GetFlatKnots().firstVertex[number] + order >= knots.GetNumberOfControlPoints()) return false;
    previous = number;
  }
  return true;
}

// Fills the rows after that of the control point on a joint. They are the control points that the arc before the joint
// would have on the knots after it, so de Boor's scheme extrapolates them from the rows before, free or not.
void ContinueOverJoint(const HyxKnotVector& knots, int joint, int order, int usedColumns, HyxMathMxNMatrix& reduction) {
  const double* const before = &knots.GetFlatKnots().values[joint];   // the last knot before the joint
  const double* const after = before + knots.GetDegree() + 1;
  const double knot = before[1];
  std::vector<double> scheme(order + 1);
  for (int column = 0; column < usedColumns; ++column) {
    // These rows lie at or before the joint and must be complete, so joints are handled in rising
    // order.
    for (int i = 0; i <= order; ++i) scheme[i] = reduction.GetCoef(joint - i, column);
    for (int step = 1; step <= order; ++step) {
      // Each step swaps one argument at the joint for a knot after it. For order 1, with an arc of
      // length 1 before the joint and one of length 2 after it, the factor is 2 and the new row is
      // 3 times the joint's row minus 2 times the row before.
      for (int i = 0; i <= order - step; ++i)
        scheme[i] += (scheme[i] - scheme[i + 1]) * ((after[step - 1] - knot) / (knot - before[-i]));
      reduction.SetCoef(joint + step, column, scheme[0]);
    }
  }
}

}

void BasisValuesForAllArcs(const HyxKnotVector* knots, const double* parameters, HyxMathMxNFullMatrix* values,
                           HyxMathMxNFullMatrix* first, HyxMathMxNFullMatrix* second, HyxMathMxNFullMatrix* third,
                           const HyxTolerance& tolerance) {
  if (!knots) HyxQelnull();
  const double epsilon = tolerance.AbsoluteEpsilon();
  int rows = -1, columns;
  ForEachGiven(std::array{values, first, second, third}, [&](int order, HyxMathMxNMatrix& matrix) {
    // The first matrix given sets the number of rows, and thus of parameters, for the others as
    // well.
    if (rows < 0) matrix.GetSizeOfMatrix(rows, columns);
    Collocate(*knots, RequiredParameters(parameters, rows), order, epsilon, matrix);
  });
}

void BasisValuesForAllArcs(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, int pointCount,
                           const double* parametersU, const double* parametersV, HyxMathMxNFullMatrix* values,
                           HyxMathMxNFullMatrix* first, HyxMathMxNFullMatrix* second, HyxMathMxNFullMatrix* third,
                           const HyxTolerance& tolerance) {
  if (!knotsU || !knotsV || !values) HyxQelnull();
  const int countU = knotsU->GetNumberOfControlPoints(), countV = knotsV->GetNumberOfControlPoints();
  HyxMathMxNMatrix alongU(pointCount, countU), alongV(pointCount, countV);
  ForEachGiven(std::array{values, first, second, third}, [&](int order, HyxMathMxNMatrix& matrix) {
    // Both directions are differentiated to the same order, so `first` receives the mixed
    // derivative by u and v, not the one by u or v alone.
    Collocate(*knotsU, RequiredParameters(parametersU, pointCount), order, tolerance.AbsoluteEpsilon(), alongU);
    Collocate(*knotsV, RequiredParameters(parametersV, pointCount), order, tolerance.AbsoluteEpsilon(), alongV);
    for (int row = 0; row < pointCount; ++row) {
      for (int v = 0; v < countV; ++v) {
        for (int u = 0; u < countU; ++u)
          matrix.SetCoef(row, v * countU + u, alongU.GetCoef(row, u) * alongV.GetCoef(row, v));
      }
    }
  });
}

void L2NormForCrv(const HyxKnotVector* knots, HyxMathNxNBandSymMatrix* values, HyxMathNxNBandSymMatrix* first,
                  HyxMathNxNBandSymMatrix* second, HyxMathNxNBandSymMatrix* third) {
  if (!knots) HyxQelnull();
  ForEachGiven(std::array{values, first, second, third},
               [&](int order, HyxMathNxNBandSymMatrix& gram) { FillGram(*knots, order, gram); });
}

void L2NormForCrv(const HyxKnotVector* knots, HyxMathNxNFullSymMatrix* values, HyxMathNxNFullSymMatrix* first,
                  HyxMathNxNFullSymMatrix* second, HyxMathNxNFullSymMatrix* third) {
  // The cast selects the overload for band matrices. Without it the call would choose this
  // function again and never end.
  L2NormForCrv(knots, static_cast<HyxMathNxNBandSymMatrix*>(values), first, second, third);
}

void L2NormForSur(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, HyxMathNxNFullSymMatrix* values,
                  HyxMathNxNFullSymMatrix* first, HyxMathNxNFullSymMatrix* second, HyxMathNxNFullSymMatrix* third) {
  const int countU = HyxRequired(knotsU).GetNumberOfControlPoints();
  const int countV = HyxRequired(knotsV).GetNumberOfControlPoints();
  const int count = countU * countV;
  HyxMathNxNFullSymMatrix alongU(countU), alongV(countV);
  ForEachGiven(std::array{values, first, second, third}, [&](int order, HyxMathNxNFullSymMatrix& gram) {
    gram.Reset();
    FillGram(*knotsU, order, alongU);
    FillGram(*knotsV, order, alongV);
    // Only pairs with i <= j are visited, yet i % countU can exceed j % countU: with countU = 3,
    // the pair (2, 3) needs (2, 0) along U. So the curve matrices must answer below their diagonal
    // too.
    for (int i = 0; i < count; ++i) {
      for (int j = i; j < count; ++j)
        gram.SetCoef(i, j, alongV.GetCoef(i / countU, j / countU) * alongU.GetCoef(i % countU, j % countU));
    }
  });
}

HyxMathMxNFullMatrix* ReductionMatrixForCrv(const HyxKnotVector* knots, int order, int count, const int* knotNumbers) {
  if (order >= HyxRequired(knots).GetDegree() || order < 0 || count < 0 || (count > 0 && !knotNumbers)) return nullptr;
  const std::span numbers(knotNumbers, count);
  if (!AreSmoothableJoints(*knots, numbers, order)) return nullptr;

  const int rows = knots->GetNumberOfControlPoints();
  // Each joint takes away `order` free control points. At degree 3 with one inner joint of
  // multiplicity 3, 7 rows and order 1 leave 6 columns.
  auto reduction = std::make_unique<HyxMathMxNFullMatrix>(rows, rows - order * count);
  auto next = numbers.begin();
  int usedColumns = 0;
  for (int row = 0; row < rows; ++row) {
    // A free control point is a column of its own.
    reduction->SetCoef(row, usedColumns, 1);
    ++usedColumns;
    if (next == numbers.end() || row != knots->GetFlatKnots().firstVertex[*next]) continue;
    ContinueOverJoint(*knots, row, order, usedColumns, *reduction);
    // The dependent rows are done and get no column. As order is less than the degree, they end
    // before the next joint's row, which the loop thus still meets.
    row += order;
    ++next;
  }
  return reduction.release();
}

HyxMathMxNFullMatrix* ReductionMatrixForSur(const HyxMathMxNFullMatrix* reductionU,
                                            const HyxMathMxNFullMatrix* reductionV, const HyxTolerance& tolerance) {
  int rowsU, columnsU, rowsV, columnsV;
  HyxRequired(reductionU).GetSizeOfMatrix(rowsU, columnsU);
  HyxRequired(reductionV).GetSizeOfMatrix(rowsV, columnsV);
  const double epsilon = tolerance.AbsoluteEpsilon();
  auto product = std::make_unique<HyxMathMxNFullMatrix>(rowsV * rowsU, columnsV * columnsU);
  for (int i = 0; i < rowsV; ++i) {
    for (int j = 0; j < columnsV; ++j) {
      const double coefficient = reductionV->GetCoef(i, j);
      // A coefficient that is 1 up to rounding becomes exactly 1, so U's coefficients are copied
      // unchanged. Those near 0 are skipped, which leaves their block as it was created.
      const double factor = std::abs(coefficient - 1) < epsilon ? 1 : coefficient;
      if (std::abs(factor) <= epsilon) continue;
      for (int a = 0; a < rowsU; ++a) {
        for (int b = 0; b < columnsU; ++b)
          product->SetCoef(i * rowsU + a, j * columnsU + b, factor * reductionU->GetCoef(a, b));
      }
    }
  }
  return product.release();
}

HyxMathMxNFullMatrix* ReductionMatrixForSur(const HyxKnotVector* knotsU, const HyxKnotVector* knotsV, int order,
                                            int countU, const int* knotNumbersU, int countV, const int* knotNumbersV,
                                            const HyxTolerance& tolerance) {
  // Without knot numbers the count is taken as 0, which makes that direction's matrix the identity
  // and leaves all its control points free.
  const std::unique_ptr<HyxMathMxNFullMatrix> alongU(
      ReductionMatrixForCrv(knotsU, order, knotNumbersU ? countU : 0, knotNumbersU));
  const std::unique_ptr<HyxMathMxNFullMatrix> alongV(
      ReductionMatrixForCrv(knotsV, order, knotNumbersV ? countV : 0, knotNumbersV));
  return ReductionMatrixForSur(alongU.get(), alongV.get(), tolerance);
}
