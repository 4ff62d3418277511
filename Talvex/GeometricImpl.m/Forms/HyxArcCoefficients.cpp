#include "HyxArcCoefficients.h"
#include "HyxMathBox.h"
#include "HyxMathPolynomX.h"
#include <cmath>

HyxGridRange HyxGridRange::OfArc(const HyxKnotVector& knots, int arc) {
  return {knots.GetFlatKnots().firstVertex[arc - 1], knots.GetDegree() + 1, knots.GetNumberOfControlPoints()};
}

HyxArcCoefficients::HyxArcCoefficients(const HyxMathPoint* points, const double* weights, HyxGridRange rows,
                                       HyxGridRange columns)
    : _rows(rows.size), _columns(columns.size), _values(4 * Size()) {
  for (size_t k = 0; k < Size(); ++k) {
    const size_t row = (rows.first + k / _columns) % rows.gridSize;
    const size_t column = (columns.first + k % _columns) % columns.gridSize;
    const size_t at = row * columns.gridSize + column;
    const double weight = weights ? weights[at] : 1;
    for (int axis = 0; axis < weightAxis; ++axis) _values[axis * Size() + k] = points[at][axis] * weight;
    _values[weightAxis * Size() + k] = weight;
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

// The start of the arc, then its end, is inserted until it has the multiplicity of the degree.
void HyxArcCoefficients::ToBezier(Direction direction, const HyxKnotVector& knots, int arc) {
  const HyxFlatKnots& flat = knots.GetFlatKnots();
  const double* const u = &flat.values[flat.firstVertex[arc - 1]];
  const int p = knots.GetDegree();
  const double start = u[p], end = u[p + 1];
  ForEachLine(direction, [&](double* c, size_t stride) {
    for (int step = 1; step < p; ++step) {
      for (int i = 0; i < p - step; ++i) {
        const double ratio = (start - u[i + step]) / (u[i + p + 1] - u[i + step]);
        c[i * stride] = std::lerp(c[i * stride], c[(i + 1) * stride], ratio);
      }
    }
    for (int step = 1; step < p; ++step) {
      for (int i = p; i > step; --i) {
        const double ratio = (end - start) / (u[i + p + 1 - step] - start);
        c[i * stride] = std::lerp(c[(i - 1) * stride], c[i * stride], ratio);
      }
    }
  });
}

// Cuts twice, by de Casteljau's scheme. The second cut is a ratio of what the first has left, so the cut that leaves
// more comes first.
void HyxArcCoefficients::Restrict(Direction direction, double low, double high) {
  if (low == 0 && high == 1) return;
  const size_t degree = (direction == AlongU ? _rows : _columns) - 1;
  ForEachLine(direction, [&](double* c, size_t stride) {
    const auto keepBefore = [&](double t) {
      for (size_t step = 1; step <= degree; ++step)
        for (size_t i = degree; i >= step; --i) c[i * stride] = std::lerp(c[(i - 1) * stride], c[i * stride], t);
    };
    const auto keepBehind = [&](double t) {
      for (size_t step = 1; step <= degree; ++step)
        for (size_t i = 0; i + step <= degree; ++i) c[i * stride] = std::lerp(c[i * stride], c[(i + 1) * stride], t);
    };
    if (high >= 1 - low) {
      keepBefore(high);
      keepBehind(low / high);
    } else {
      keepBehind(low);
      keepBefore((high - low) / (1 - low));
    }
  });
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
      for (size_t power = 0; power < sums.size(); ++power)
        sums[power] += (c[i * stride] - c[0]) * basis[i]->GetCoefficients()[power];
    }
    for (size_t power = 0; power < sums.size(); ++power) c[power * stride] = sums[power];
  });
}

void HyxArcCoefficients::GetBox(double margin, HyxMathBox& box) const {
  const double* const x = (*this)[0];
  const double* const y = (*this)[1];
  const double* const z = (*this)[2];
  const double* const w = (*this)[weightAxis];
  box.SetEmpty();
  for (size_t k = 0; k < Size(); ++k) box.AddInside(HyxMathPoint(x[k] / w[k], y[k] / w[k], z[k] / w[k]));
  box.Inflate(margin);
}

bool HyxNeedsBezierPoints(const HyxKnotVector& knots, int arc) {
  if (knots.GetNumberOfArcs() == 1) return false;
  const int atStart = knots.GetKnotMultiplicity(arc);
  const int atEnd = knots.GetKnotMultiplicity(knots.VirtualToReal(arc) + 1);
  return std::min(atStart, atEnd) < knots.GetDegree();
}
