#include "HyxRefinement.h"
#include "../Knots/HyxKnotDraft.h"
#include "HyxArcBasis.h"
#include "HyxSplineLeastSquares.h"
#include <algorithm>
#include <numeric>

namespace {

int CountControlPoints(std::span<const int> multiplicities) {
  return std::accumulate(multiplicities.begin() + 1, multiplicities.end(), 0);
}

// The repeated knots of one period, from the second knot on, with `margin` more on either side. A knot gets the same
// value whatever the multiplicities are, so flat knots of the two spaces may be compared exactly.
std::vector<double> Unroll(std::span<const double> knots, std::span<const int> multiplicities, int margin) {
  const int last = static_cast<int>(knots.size()) - 1;
  const double period = knots.back() - knots.front();
  std::vector<double> flat(CountControlPoints(multiplicities) + 2 * margin);
  auto position = flat.begin() + margin;
  for (int turns = 0; position != flat.begin(); --turns) {
    for (int i = turns ? last - 1 : 0; i >= 0 && position != flat.begin(); --i) {
      for (int copy = 0; copy < multiplicities[i] && position != flat.begin(); ++copy) {
        --position;
        *position = knots[i] + turns * period;
      }
    }
  }
  position = flat.begin() + margin;
  for (int turns = 0; position != flat.end(); ++turns) {
    for (int i = 1; i <= last && position != flat.end(); ++i) {
      for (int copy = 0; copy < multiplicities[i] && position != flat.end(); ++copy) {
        *position = knots[i] + turns * period;
        ++position;
      }
    }
  }
  return flat;
}

// A fine control point as a convex combination of consecutive coarse ones; after the last of them comes the first
// again.
struct Combination {
  int first;
  std::span<const double> shares;   // the first and the last are not 0
  bool hasSameSpline;
};

constexpr size_t Triangle(size_t rows) { return rows * (rows + 1) / 2; }

// A control point is the polar form of the curve at the inner knots of its support, here x[0] to
// x[degree + increase - 1]. That of a raised degree is the mean of the curve's own over all ways of leaving out
// `increase` arguments (Ramshaw). The recurrence of discrete B-splines (Cohen, Lyche, Riesenfeld) takes the arguments
// one by one; it runs here once for each number s of arguments left out so far. When the support starts in the coarse
// arc from u[0] to u[1], no term is negative, so nothing cancels.
//
// Answers the shares of the degree + 1 control points of that arc. The table is a triangle: its row l has l + 1
// numbers, and sums all ways of taking l of the arguments seen so far.
template <class Degree, class Increase>
const double* ComputeShares(Degree degree, Increase increase, const double* u, const double* x,
                            double* __restrict table) {
  table[0] = 1;
  std::fill(table + 1, table + Triangle(degree + 1), 0.0);
  for (int s = 0; s <= increase; ++s) {
    for (int level = 1; level <= degree; ++level) {
      // Over all levels, these factors multiply to 1 / the number of ways.
      const double mean = increase ? static_cast<double>(level) / (level + increase) : 1;
      const double argument = x[level - 1 + s];
      const double* const before = table + Triangle(level - 1);
      double* const row = table + Triangle(level);
      double carry = 0;
      for (int k = 0; k < level; ++k) {
        const double left = u[k + 1 - level];
        const double right = u[k + 1];
        const double part = before[k] * (mean / (right - left));
        row[k] += carry + part * (right - argument);
        carry = part * (argument - left);
      }
      row[level] += carry;
    }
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
template <class Degree, class Increase, class Action>
void ForEachCombination(const HyxRefinement& spaces, Degree degree, Increase increase, Action action) {
  static constexpr double whole[] = {1};
  const int order = degree + increase + 1;
  const int margin = degree + order + 1;
  const int coarseCount = CountControlPoints(spaces.coarse);
  const int fineCount = CountControlPoints(spaces.fine);
  const std::vector<double> coarse = Unroll(spaces.knots, spaces.coarse, margin);
  const std::vector<double> fine = Unroll(spaces.knots, spaces.fine, order);
  // The support of the first coarse point starts here.
  const double* const origin = coarse.data() + margin - degree - 1;
  const auto rowAt = [&](const double* start) { return HyxFoldedIndex(start - origin, coarseCount).index; };
  std::vector<double> table(Triangle(degree + 1));

  const double* arc = coarse.data();
  for (int row = 0; row < fineCount; ++row) {
    const double* const support = &fine[row];
    while (arc[1] <= support[0]) ++arc;
    const double* const twin = increase ? nullptr : FindSameSpline(degree, arc, support);
    if (twin) {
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

constexpr int manyForms = 8;   // from so many on, CombineRows is faster

HyxPolygons PolygonsLike(const HyxPolygonsView& model, int rowCount) {
  const size_t count = static_cast<size_t>(rowCount) * model.formCount;
  return {std::vector<HyxMathPoint>(count), std::vector<double>(model.weights.empty() ? 0 : count)};
}

void CopyRow(const HyxPolygonsView& from, size_t fromRow, HyxPolygons& to, size_t toRow) {
  const size_t count = from.formCount;
  std::copy_n(from.points.data() + fromRow * count, count, to.points.data() + toRow * count);
  if (!from.weights.empty())
    std::copy_n(from.weights.data() + fromRow * count, count, to.weights.data() + toRow * count);
}

// Sums offsets from the first point, so a coordinate that all points share stays exact.
template <bool isRational>
void Combine(const HyxPolygonsView& from, const Combination& combination, HyxPolygons& to, size_t row) {
  const size_t formCount = from.formCount;
  for (size_t form = 0; form < formCount; ++form) {
    size_t position = combination.first * formCount + form;
    const HyxMathPoint base = from.points[position];
    double weight = isRational ? combination.shares[0] * from.weights[position] : 1;
    HyxMathVector offset;
    for (double share : combination.shares.subspan(1)) {
      position += formCount;
      if (position >= from.points.size()) position = form;
      if constexpr (isRational) {
        share *= from.weights[position];
        weight += share;
      }
      offset += (from.points[position] - base) * share;
    }
    to.points[row * formCount + form] = base + offset / weight;
    if constexpr (isRational) to.weights[row * formCount + form] = weight;
  }
}

// The same for rows of many forms without weights, where it pays to go along the rows.
void CombineRows(const HyxPolygonsView& from, const Combination& combination, HyxMathPoint* __restrict to) {
  const size_t formCount = from.formCount, rowCount = from.points.size() / formCount;
  const HyxMathPoint* const base = &from.points[combination.first * formCount];
  std::fill_n(to, formCount, HyxMathPoint());
  for (size_t i = 1; i < combination.shares.size(); ++i) {
    const double share = combination.shares[i];
    const HyxMathPoint* const row = &from.points[(combination.first + i) % rowCount * formCount];
    for (size_t form = 0; form < formCount; ++form) to[form] = to[form] + (row[form] - base[form]) * share;
  }
  for (size_t form = 0; form < formCount; ++form) to[form] = base[form] + (to[form] - HyxMathO);
}

// A fine control point whose B-spline is not in the coarse space. The coarse points that it combines are then not in
// the fine space either.
struct Equation {
  int row, first;
  std::vector<HyxWideReal> shares;
};

// The coarse control points of these rows, in their order, that meet the equations best.
std::optional<HyxPolygons> SolveForRows(const std::vector<int>& rows, std::vector<Equation> equations, int degree,
                                        const HyxPolygonsView& fine) {
  const int count = static_cast<int>(rows.size());
  int overhang = 0;
  for (Equation& equation : equations) {
    equation.first = static_cast<int>(std::ranges::lower_bound(rows, equation.first) - rows.begin());
    overhang = std::max(overhang, equation.first + static_cast<int>(equation.shares.size()) - count);
  }
  std::ranges::stable_sort(equations, {}, &Equation::first);   // those across the seam of a period come last

  HyxSplineLeastSquares system(count, degree + 1, overhang, fine.HomogeneousWidth());
  for (const Equation& equation : equations)
    system.Add(equation.first, equation.shares, fine.Row(equation.row).Homogeneous(), 1);
  const std::vector<HyxWideReal> solution = std::move(system).Solve();
  if (solution.empty()) return std::nullopt;
  return HyxPolygons::FromHomogeneous(solution, !fine.weights.empty());
}

bool AreClose(const HyxPolygonsView& a, const HyxPolygons& b, double share) {
  const auto areClose = [&](const auto& values, const auto& others, auto zero, auto distance) {
    double size = 0;
    for (const auto& value : values) size = std::max(size, distance(value, zero));
    return std::ranges::equal(
        values, others, [&](const auto& value, const auto& other) { return distance(value, other) <= share * size; });
  };
  return areClose(a.points, b.points, HyxMathO,
                  [](const HyxMathPoint& p, const HyxMathPoint& q) { return p.DistanceTo(q); }) &&
         areClose(a.weights, b.weights, 0.0, [](double v, double w) { return std::abs(v - w); });
}

}

HyxRefinement::HyxRefinement(const HyxKnotVector& vector)
    : degree(vector.GetDegree()), knots(vector.Knots().begin(), vector.Knots().end()),
      coarse(vector.Multiplicities().begin(), vector.Multiplicities().end()), fine(coarse) {}

HyxKnotVector HyxRefinement::CoarseKnots(bool isPeriodic, const HyxTolerance& tolerance) const {
  std::vector<double> present;
  std::vector<int> multiplicities;
  for (size_t i = 0; i < knots.size(); ++i) {
    if (coarse[i] == 0) continue;
    present.push_back(knots[i]);
    multiplicities.push_back(coarse[i]);
  }
  return HyxMakeKnotVector(degree, isPeriodic, present, multiplicities, tolerance);
}

HyxKnotVector HyxRefinement::FineKnots(bool isPeriodic, const HyxTolerance& tolerance) const {
  return HyxMakeKnotVector(degree + increase, isPeriodic, knots, fine, tolerance);
}

HyxPolygons HyxRefinement::Refine(const HyxPolygonsView& from) const {
  HyxPolygons result;
  RefineByBlocks(from, CountControlPoints(fine), [&](HyxPolygons& all) {
    result = std::move(all);
    return true;
  });
  return result;
}

void HyxRefinement::RefineByBlocks(const HyxPolygonsView& from, int rowCount,
                                   const std::function<bool(HyxPolygons&)>& take) const {
  int rowsLeft = CountControlPoints(fine), place = 0;
  HyxPolygons block = PolygonsLike(from, std::min(rowCount, rowsLeft));
  const auto fillRow = [&](int, const Combination& combination) {
    if (rowsLeft == 0) return;
    if (combination.shares.size() == 1) CopyRow(from, combination.first, block, place);
    else if (from.weights.empty() && from.formCount >= manyForms)
      CombineRows(from, combination, &block.points[static_cast<size_t>(place) * from.formCount]);
    else if (from.weights.empty()) Combine<false>(from, combination, block, place);
    else Combine<true>(from, combination, block, place);
    ++place;
    --rowsLeft;
    if (place < rowCount && rowsLeft > 0) return;
    block.points.resize(static_cast<size_t>(place) * from.formCount);   // the last block may be shorter
    if (!from.weights.empty()) block.weights.resize(block.points.size());
    if (!take(block)) rowsLeft = 0;
    place = 0;
  };
  HyxWithDegree(degree, [&](auto knownDegree) {
    if (increase) ForEachCombination(*this, knownDegree, increase, fillRow);
    else ForEachCombination(*this, knownDegree, HyxFixed<0>(), fillRow);
  });
}

std::optional<HyxPolygons> HyxRefinement::Coarsen(const HyxPolygonsView& from) const {
  const int count = CountControlPoints(coarse);
  HyxPolygons result = PolygonsLike(from, count);
  std::vector<bool> isKept(count);
  std::vector<Equation> equations;
  ForEachCombination(*this, degree, HyxFixed<0>(), [&](int row, const Combination& combination) {
    if (combination.hasSameSpline) {
      CopyRow(from, row, result, combination.first);
      isKept[combination.first] = true;
    } else {
      equations.push_back({row, combination.first, {combination.shares.begin(), combination.shares.end()}});
    }
  });

  std::vector<int> changedRows;
  for (int row = 0; row < count; ++row)
    if (!isKept[row]) changedRows.push_back(row);
  if (changedRows.empty()) return result;
  const std::optional<HyxPolygons> changed = SolveForRows(changedRows, std::move(equations), degree, from);
  if (!changed) return std::nullopt;
  for (size_t i = 0; i < changedRows.size(); ++i)
    CopyRow({changed->points, changed->weights, from.formCount}, i, result, changedRows[i]);
  return result;
}

std::optional<HyxPolygons> HyxRefinement::CoarsenWithin(double share, const HyxPolygonsView& from) const {
  std::optional<HyxPolygons> result = Coarsen(from);
  if (result && !AreClose(from, Refine({result->points, result->weights, from.formCount}), share)) result.reset();
  return result;
}
