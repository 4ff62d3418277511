#include "HyxRefinement.h"
#include "HyxArcBasis.h"
#include "HyxControlRows.h"
#include "HyxKnotDraft.h"
#include "HyxMathMxNBandMatrix.h"
#include <algorithm>
#include <cfloat>
#include <numeric>

namespace {

int CountControlPoints(std::span<const int> multiplicities) { return std::accumulate(multiplicities.begin() + 1, multiplicities.end(), 0); }

// The repeated knots of one period, from the second knot on, with `margin` more on either side. A knot gets the same value whatever the
// multiplicities are, so flat knots of the two spaces may be compared exactly.
std::vector<double> Unroll(std::span<const double> knots, std::span<const int> multiplicities, int margin) {
  const int last = static_cast<int>(knots.size()) - 1;
  const double period = knots.back() - knots.front();
  std::vector<double> flat(CountControlPoints(multiplicities) + 2 * margin);
  auto position = flat.begin() + margin;
  for (int turns = 0; position != flat.begin(); --turns)
    for (int i = turns ? last - 1 : 0; i >= 0 && position != flat.begin(); --i)
      for (int copy = 0; copy < multiplicities[i] && position != flat.begin(); ++copy) *--position = knots[i] + turns * period;
  position = flat.begin() + margin;
  for (int turns = 0; position != flat.end(); ++turns)
    for (int i = 1; i <= last && position != flat.end(); ++i)
      for (int copy = 0; copy < multiplicities[i] && position != flat.end(); ++copy) *position++ = knots[i] + turns * period;
  return flat;
}

// A fine control point as a convex combination of consecutive coarse ones; after the last of them comes the first again.
struct Combination {
  int first;
  std::span<const double> shares;   // the first and the last are not 0
  bool hasSameSpline;
};

constexpr size_t Triangle(size_t rows) { return rows * (rows + 1) / 2; }

// A control point is the polar form of the curve at the inner knots of its support, here x[0] to x[degree + increase - 1]. That of a raised
// degree is the mean of the curve's own over all ways of leaving out `increase` arguments (Ramshaw). The recurrence of discrete B-splines
// (Cohen, Lyche, Riesenfeld) takes the arguments one by one; it runs here once for each number s of arguments left out so far. When the support
// starts in the coarse arc from u[0] to u[1], no term is negative, so nothing cancels.
//
// Answers the shares of the degree + 1 control points of that arc. The table is a triangle: its row l has l + 1 numbers, and sums all ways of
// taking l of the arguments seen so far.
template <class Degree, class Increase>
const double* ComputeShares(Degree degree, Increase increase, const double* u, const double* x, double* __restrict table) {
  table[0] = 1;
  std::fill(table + 1, table + Triangle(degree + 1), 0.0);
  for (int s = 0; s <= increase; ++s)
    for (int level = 1; level <= degree; ++level) {
      const double mean = increase ? static_cast<double>(level) / (level + increase) : 1;   // their product is 1 / number of ways
      const double argument = x[level - 1 + s], *const before = table + Triangle(level - 1);
      double* const row = table + Triangle(level);
      double carry = 0;
      for (int k = 0; k < level; ++k) {
        const double left = u[k + 1 - level], right = u[k + 1], part = before[k] * (mean / (right - left));
        row[k] += carry + part * (right - argument);
        carry = part * (argument - left);
      }
      row[level] += carry;
    }
  return table + Triangle(degree);
}

// Where the coarse knots repeat those of a fine B-spline whose support starts in the arc; null when they don't.
template <class Degree> const double* FindSameSpline(Degree degree, const double* arc, const double* support) {
  const double* twin = arc;
  while (support[arc - twin + 1] == support[0]) --twin;
  return std::equal(support, support + degree + 2, twin) ? twin : nullptr;
}

// Calls action(row, combination) for each fine control point in turn.
template <class Degree, class Increase, class Action> void ForEachCombination(const HyxRefinement& spaces, Degree degree, Increase increase, Action action) {
  static constexpr double whole[] = {1};
  const int order = degree + increase + 1, margin = degree + order + 1;
  const int coarseCount = CountControlPoints(spaces.coarse), fineCount = CountControlPoints(spaces.fine);
  const std::vector<double> coarse = Unroll(spaces.knots, spaces.coarse, margin), fine = Unroll(spaces.knots, spaces.fine, order);
  const double* const origin = coarse.data() + margin - degree - 1;   // where the support of the first coarse point starts
  const auto rowAt = [&](const double* start) {
    const int row = static_cast<int>(start - origin);
    return row >= 0 && row < coarseCount ? row : (row % coarseCount + coarseCount) % coarseCount;
  };
  std::vector<double> table(Triangle(degree + 1));

  const double* arc = coarse.data();
  for (int row = 0; row < fineCount; ++row) {
    const double* const support = &fine[row];
    while (arc[1] <= support[0]) ++arc;
    if (const double* const twin = increase ? nullptr : FindSameSpline(degree, arc, support)) {
      action(row, Combination{rowAt(twin), whole, true});
      continue;
    }
    const double* const shares = ComputeShares(degree, increase, arc, support + 1, table.data());
    int low = 0, high = degree;
    while (low < high && shares[low] == 0) ++low;
    while (low < high && shares[high] == 0) --high;
    action(row, Combination{rowAt(arc - degree + low), {shares + low, shares + high + 1}, false});
  }
}

HyxPolygons PolygonsLike(const HyxPolygonsView& model, int rowCount) {
  const size_t count = static_cast<size_t>(rowCount) * model.formCount;
  return {std::vector<HyxMathPoint>(count), std::vector<double>(model.weights.empty() ? 0 : count)};
}

void CopyRow(const HyxPolygonsView& from, size_t fromRow, HyxPolygons& to, size_t toRow) {
  const size_t count = from.formCount;
  std::copy_n(from.points.data() + fromRow * count, count, to.points.data() + toRow * count);
  if (!from.weights.empty()) std::copy_n(from.weights.data() + fromRow * count, count, to.weights.data() + toRow * count);
}

// Sums offsets from the first point, so a coordinate that all points share stays exact.
template <bool isRational> void Combine(const HyxPolygonsView& from, const Combination& combination, HyxPolygons& to, size_t row) {
  const size_t formCount = from.formCount;
  for (size_t form = 0; form < formCount; ++form) {
    size_t position = combination.first * formCount + form;
    const HyxMathPoint base = from.points[position];
    double weight = isRational ? combination.shares[0] * from.weights[position] : 1;
    HyxMathVector offset;
    for (double share : combination.shares.subspan(1)) {
      position += formCount;
      if (position >= from.points.size()) position = form;
      if constexpr (isRational) weight += share *= from.weights[position];
      offset += (from.points[position] - base) * share;
    }
    to.points[row * formCount + form] = base + offset / weight;
    if constexpr (isRational) to.weights[row * formCount + form] = weight;
  }
}

// The refinement of the coarse control points whose B-splines are not in the fine space. They lie in blocks around the knots that differ.
struct ChangedBlocks {
  std::vector<int> fineRows, coarseRows;   // for each row and each column of the matrix
  HyxMathMxNBandMatrix matrix{0, 1, 1};
};

// A block may run across the seam of a periodic spline. Taking columns from both ends in turn keeps it in a band, of twice the width.
std::vector<int> FromBothEnds(const std::vector<int>& rows) {
  std::vector<int> folded(rows.size());
  for (size_t i = 0; i < rows.size(); ++i) folded[i] = i % 2 ? rows[rows.size() - 1 - i / 2] : rows[i / 2];
  return folded;
}

ChangedBlocks FindChangedBlocks(const HyxRefinement& spaces, const std::vector<bool>& isKept) {
  const int coarseCount = static_cast<int>(isKept.size());
  const bool hasSeam = spaces.coarse.front() <= spaces.degree;
  ChangedBlocks blocks;
  for (int row = 0; row < coarseCount; ++row)
    if (!isKept[row]) blocks.coarseRows.push_back(row);
  if (hasSeam) blocks.coarseRows = FromBothEnds(blocks.coarseRows);
  const int columnCount = static_cast<int>(blocks.coarseRows.size());
  std::vector<int> columnOf(coarseCount);
  for (int column = 0; column < columnCount; ++column) columnOf[blocks.coarseRows[column]] = column;

  std::vector<double> band(std::min(columnCount, hasSeam ? 2 * spaces.degree + 1 : spaces.degree + 1));
  blocks.matrix.SetRowSize(columnCount, static_cast<int>(band.size()));
  ForEachCombination(spaces, spaces.degree, HyxFixed<0>(), [&](int row, const Combination& combination) {
    if (combination.hasSameSpline) return;
    const auto column = [&](size_t i) { return columnOf[(combination.first + i) % coarseCount]; };
    int first = columnCount - static_cast<int>(band.size());
    for (size_t i = 0; i < combination.shares.size(); ++i) first = std::min(first, column(i));
    std::ranges::fill(band, 0);
    for (size_t i = 0; i < combination.shares.size(); ++i) band[column(i) - first] += combination.shares[i];
    blocks.matrix.SetCoef(first, band.data());
    blocks.fineRows.push_back(row);
  });
  return blocks;
}

// The normal equations square the condition of the matrix; solving them once more for what is left wins back the digits lost.
// The residual starts as the right side.
bool SolveLeastSquares(HyxMathMxNBandMatrix& matrix, HyxControlRows& residual, HyxControlRows& solution) {
  const int width = residual.GetWidth();
  matrix.TransGramProduct();
  HyxControlRows step = solution;
  for (int pass = 0; pass < 2; ++pass) {
    HyxControlRows work = residual;
    matrix.TransMultiply(work[0], width);
    if (matrix.Solve(work[0], width, step[0])) return false;
    matrix.Multiply(step[0], width, work[0]);
    std::transform(step[0], step[step.GetNumberOfRows()], solution[0], solution[0], std::plus());
    std::transform(residual[0], residual[residual.GetNumberOfRows()], work[0], residual[0], std::minus());
  }
  return true;
}

// Weights are judged apart from coordinates, whose size has nothing to do with theirs.
bool IsRounding(const HyxControlRows& errors, const HyxControlRows& values) {
  double error[2] = {}, size[2] = {};
  for (ptrdiff_t i = 0, count = values[values.GetNumberOfRows()] - values[0]; i < count; ++i) {
    const bool isWeight = values.IsRational() && i % 4 == 3;
    error[isWeight] = std::max(error[isWeight], std::abs(errors[0][i]));
    size[isWeight] = std::max(size[isWeight], std::abs(values[0][i]));
  }
  constexpr double rounding = 256 * DBL_EPSILON;
  return error[0] <= rounding * size[0] && error[1] <= rounding * size[1];
}

}

HyxRefinement::HyxRefinement(const HyxKnotVector& vector)
    : degree(vector.GetDegree()), knots(vector.Knots().begin(), vector.Knots().end()),
      coarse(vector.Multiplicities().begin(), vector.Multiplicities().end()), fine(coarse) {}

HyxKnotVector HyxRefinement::CoarseKnots(bool isPeriodic, const HyxTolerance& tolerance) const {
  std::vector<double> present;
  std::vector<int> multiplicities;
  for (size_t i = 0; i < knots.size(); ++i)
    if (coarse[i]) present.push_back(knots[i]), multiplicities.push_back(coarse[i]);
  return HyxMakeKnotVector(degree, isPeriodic, present, multiplicities, tolerance);
}

HyxKnotVector HyxRefinement::FineKnots(bool isPeriodic, const HyxTolerance& tolerance) const {
  return HyxMakeKnotVector(degree + increase, isPeriodic, knots, fine, tolerance);
}

HyxPolygons HyxRefinement::Refine(const HyxPolygonsView& from) const {
  HyxPolygons result = PolygonsLike(from, CountControlPoints(fine));
  const auto fillRow = [&](int row, const Combination& combination) {
    if (combination.shares.size() == 1) CopyRow(from, combination.first, result, row);
    else if (from.weights.empty()) Combine<false>(from, combination, result, row);
    else Combine<true>(from, combination, result, row);
  };
  HyxWithDegree(degree, [&](auto knownDegree) {
    if (increase) ForEachCombination(*this, knownDegree, increase, fillRow);
    else ForEachCombination(*this, knownDegree, HyxFixed<0>(), fillRow);
  });
  return result;
}

std::optional<HyxRefinement::Fit> HyxRefinement::Coarsen(const HyxPolygonsView& from) const {
  std::vector<bool> isKept(CountControlPoints(coarse));
  Fit fit{PolygonsLike(from, static_cast<int>(isKept.size()))};
  ForEachCombination(*this, degree, HyxFixed<0>(), [&](int row, const Combination& combination) {
    if (!combination.hasSameSpline) return;
    CopyRow(from, row, fit.polygons, combination.first);
    isKept[combination.first] = true;
  });
  if (coarse == fine || from.points.empty()) return fit;

  ChangedBlocks blocks = FindChangedBlocks(*this, isKept);
  HyxPolygons changed = PolygonsLike(from, static_cast<int>(blocks.fineRows.size()));
  for (size_t i = 0; i < blocks.fineRows.size(); ++i) CopyRow(from, blocks.fineRows[i], changed, i);
  const HyxControlRows wanted(changed.points, changed.weights, from.formCount);
  HyxControlRows residual = wanted, solution(static_cast<int>(blocks.coarseRows.size()), from.formCount, wanted.IsRational());
  if (!SolveLeastSquares(blocks.matrix, residual, solution)) return std::nullopt;

  changed = {solution.GetControlPoints(), solution.GetWeights()};
  for (size_t i = 0; i < blocks.coarseRows.size(); ++i) CopyRow({changed.points, changed.weights, from.formCount}, i, fit.polygons, blocks.coarseRows[i]);
  fit.isExact = IsRounding(residual, wanted);
  return fit;
}
