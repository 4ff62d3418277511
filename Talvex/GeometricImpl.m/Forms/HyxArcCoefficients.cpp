/*
 * Holds the coefficients of one arc or patch of a NURBS form and converts them in place. The
 * constructor copies the control points, multiplied by their weights, into four blocks for x, y, z
 * and weight, each row after row. ToBezier and Restrict are built on Blend, which mixes two
 * neighbouring lines; Restrict needs Bezier points, so ToBezier comes first where they differ.
 * ToPowers starts from the B-spline coefficients instead, so it must not follow ToBezier on an arc
 * which that has changed.
 */
#include "HyxArcCoefficients.h"
#include "HyxMathBox.h"
#include "HyxMathPolynomX.h"
#include "HyxMathTransformation.h"
#include <cmath>

// Arcs count from 1 here. An arc of degree 3 depends on 4 neighbouring control points.
HyxGridRange HyxGridRange::OfArc(const HyxKnotVector& knots, int arc) {
  return {knots.GetFirstVertexOfArc(arc - 1), knots.GetDegree() + 1, knots.GetNumberOfControlPoints()};
}

HyxArcCoefficients::HyxArcCoefficients(const HyxMathPoint* points, const double* weights, HyxGridRange rows,
                                       HyxGridRange columns)
    : _rows(rows.size), _columns(columns.size), _axes(weights ? 4 : 3), _values(4 * Size()) {
  double* value = _values.data();
  // The rows and columns wrap around for closed forms: 4 rows from row 5 of a grid of 6 are 5, 0,
  // 1 and 2.
  int row = rows.first % rows.gridSize;
  for (int i = 0; i < rows.size; ++i, ++row) {
    if (row == rows.gridSize) row = 0;
    int column = columns.first % columns.gridSize;
    for (int j = 0; j < columns.size; ++j, ++column, ++value) {
      if (column == columns.gridSize) column = 0;
      const size_t at = size_t(row) * columns.gridSize + column;
      const double weight = weights ? weights[at] : 1;
      // Weighted coordinates keep every later step linear, for rational forms too.
      for (int axis = 0; axis < weightAxis; ++axis) value[axis * Size()] = points[at][axis] * weight;
      value[weightAxis * Size()] = weight;
    }
  }
}

// Calls change(first, stride) for every line of coefficients that runs that way.
void HyxArcCoefficients::ForEachLine(Direction direction, auto change) {
  for (int axis = 0; axis <= weightAxis; ++axis) {
    double* const first = _values.data() + axis * Size();
    if (direction == AlongU) {
      for (size_t column = 0; column < _columns; ++column) change(first + column, _columns);
    } else {
      for (size_t row = 0; row < _rows; ++row) change(first + row * _columns, size_t{1});
    }
  }
}

void HyxArcCoefficients::Blend(Direction direction, int first, double ratio, int target) {
  // Ratio 0 written to the first line, or 1 to the second, would change nothing.
  const bool isThereAlready = ratio == target - first;
  if (isThereAlready) return;
  const size_t step = direction == AlongU ? _columns : 1;
  const size_t stride = direction == AlongU ? 1 : _columns;
  const size_t count = direction == AlongU ? _columns : _rows;
  for (int axis = 0; axis < _axes; ++axis) {
    double* const a = _values.data() + axis * Size() + first * step;
    double* const b = a + step;
    double* const blended = target == first ? a : b;
    for (size_t k = 0; k < count * stride; k += stride) blended[k] = (1 - ratio) * a[k] + ratio * b[k];
  }
}

// A single arc has its Bezier points already.
void HyxArcCoefficients::ToBezier(Direction direction, const HyxKnotVector& knots, int arc) {
  if (knots.GetNumberOfArcs() == 1 && !knots.IsPeriodic()) return;
  const HyxFlatKnots& flat = knots.GetFlatKnots();
  // Each blend overwrites one of its two sources, so they must be carried out in the order in
  // which they are called for.
  HyxBlendToBezier(&flat.values[flat.firstVertex[arc - 1]], knots.GetDegree(),
                   [&](int first, double ratio, int target) { Blend(direction, first, ratio, target); });
}

// Cuts twice, by de Casteljau's scheme. The second cut is a ratio of what the first has left, so the cut that leaves
// more comes first.
void HyxArcCoefficients::Restrict(Direction direction, double low, double high) {
  if (low == 0 && high == 1) return;
  const int degree = static_cast<int>(direction == AlongU ? _rows : _columns) - 1;
  // Runs downwards, so that line i - 1 still has its value from the step before; keepBehind runs
  // upwards for the same reason. The values 0, 0, 4 cut at 0.5 become 0, 0, 2 and then 0, 0, 1.
  const auto keepBefore = [&](double t) {
    for (int step = 1; step <= degree; ++step)
      for (int i = degree; i >= step; --i) Blend(direction, i - 1, t, i);
  };
  const auto keepBehind = [&](double t) {
    for (int step = 1; step <= degree; ++step)
      for (int i = 0; i + step <= degree; ++i) Blend(direction, i, t, i);
  };
  // From 0.2 to 0.9, the first cut is at 0.9 and the second at 0.2 / 0.9. From 0.1 to 0.3, they
  // are at 0.1 and 0.2 / 0.9. For an ordered range within 0 to 1, neither divisor falls below a
  // half.
  if (high >= 1 - low) {
    keepBefore(high);
    keepBehind(low / high);
  } else {
    keepBehind(low);
    keepBefore((high - low) / (1 - low));
  }
}

// The B-splines add up to 1: counting from the first coefficient keeps the distance from the origin out of the higher
// powers.
void HyxArcCoefficients::ToPowers(Direction direction, const HyxKnotVector& knots, int arc) {
  const auto basis = knots.GetPolynomialBasisForOneArc(arc);
  std::vector<double> sums(knots.GetDegree() + 1);
  ForEachLine(direction, [&](double* c, size_t stride) {
    std::ranges::fill(sums, 0);
    sums[0] = c[0];
    for (size_t i = 1; i < sums.size(); ++i) {
      // Every power needs the old coefficients, so the sums are written back only after the loop.
      // On a line from 10 to 12, they are 10 and 2.
      for (size_t power = 0; power < sums.size(); ++power)
        sums[power] += (c[i * stride] - c[0]) * basis[i]->GetCoefficients()[power];
    }
    for (size_t power = 0; power < sums.size(); ++power) c[power * stride] = sums[power];
  });
}

void HyxArcCoefficients::Move(const HyxMathTransformation& map) {
  double* const x = _values.data();
  double* const y = x + Size();
  double* const z = y + Size();
  const double* const weights = z + Size();
  for (size_t k = 0; k < Size(); ++k) {
    // The coordinates carry the weight as a factor, so the translation must carry it too. After
    // ToPowers, this moves only the constant term of a form without weights.
    const HyxMathVector moved = map.Matrix * HyxMathVector(x[k], y[k], z[k]) + weights[k] * map.Vector;
    x[k] = moved.x;
    y[k] = moved.y;
    z[k] = moved.z;
  }
}

// The box encloses the arc only while the values are B-spline or Bezier points with positive
// weights, not after ToPowers.
HyxMathBox HyxArcCoefficients::GetBox(double margin) const {
  HyxMathBox box;
  const bool isRational = _axes > weightAxis;
  const double* const weights = (*this)[weightAxis];
  for (int axis = 0; axis < weightAxis; ++axis) {
    const double* const values = (*this)[axis];
    double low = HyxMathInfinite;
    double high = -HyxMathInfinite;
    for (size_t k = 0; k < Size(); ++k) {
      const double value = isRational ? values[k] / weights[k] : values[k];
      low = std::min(low, value);
      high = std::max(high, value);
    }
    box.Low[axis] = low;
    box.High[axis] = high;
  }
  box.Inflate(margin);
  return box;
}

bool HyxNeedsBezierPoints(const HyxKnotVector& knots, int arc) {
  if (knots.GetNumberOfArcs() == 1) return false;
  const int atStart = knots.GetKnotMultiplicity(arc);
  const int atEnd = knots.GetKnotMultiplicity(knots.VirtualToReal(arc) + 1);
  // An arc has its Bezier points only if both end knots have at least the multiplicity of the
  // degree: with degree 3, multiplicities 3 and 1 still need the conversion.
  return std::min(atStart, atEnd) < knots.GetDegree();
}
