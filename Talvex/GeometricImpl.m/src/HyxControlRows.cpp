/*
 * Packs the control points of several forms, and their weights if there are any, into one flat
 * list of numbers and unpacks them again. Whether the rows are rational decides the step of four
 * or three numbers, for writing and reading alike.
 */
#include "HyxControlRows.h"

HyxControlRows::HyxControlRows(std::span<const HyxMathPoint> points, std::span<const double> weights, int formCount)
    : HyxControlRows(static_cast<int>(points.size()) / formCount, formCount, !weights.empty()) {
  double* value = _values.data();
  for (size_t i = 0; i < points.size(); ++i) {
    // A rational point is stored multiplied by its weight: (1, 2, 3) with weight 2 becomes 2, 4,
    // 6, 2.
    const HyxMathPoint point = _isRational ? points[i] * weights[i] : points[i];
    *value++ = point.x, *value++ = point.y, *value++ = point.z;
    if (_isRational) *value++ = weights[i];
  }
}

std::vector<HyxMathPoint> HyxControlRows::GetControlPoints() const {
  const size_t step = _isRational ? 4 : 3;
  std::vector<HyxMathPoint> points(_values.size() / step);
  for (size_t i = 0; i < points.size(); ++i) {
    const double* const p = &_values[i * step];
    points[i] = _isRational ? HyxMathPoint(p[0] / p[3], p[1] / p[3], p[2] / p[3]) : HyxMathPoint(p[0], p[1], p[2]);
  }
  return points;
}

std::vector<double> HyxControlRows::GetWeights() const {
  std::vector<double> weights(_isRational ? _values.size() / 4 : 0);
  for (size_t i = 0; i < weights.size(); ++i) weights[i] = _values[4 * i + 3];
  return weights;
}
