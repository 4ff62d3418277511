/*
 * Converts control points to numbers that can be combined linearly and back, three for each point
 * or four with a weight.
 */
#include "HyxPolygons.h"

HyxPolygons HyxPolygons::FromHomogeneous(std::span<const HyxWideReal> numbers, bool isRational) {
  HyxPolygons polygons;
  for (size_t i = 0; i < numbers.size(); i += isRational ? 4 : 3) {
    const HyxWideReal weight = isRational ? numbers[i + 3] : 1;
    // Undoes the product with the weight, which must not be 0: x = 3 with weight 2 is stored as 6.
    const auto coordinate = [&](int c) { return static_cast<double>(numbers[i + c] / weight); };
    polygons.points.emplace_back(coordinate(0), coordinate(1), coordinate(2));
    if (isRational) polygons.weights.push_back(static_cast<double>(weight));
  }
  return polygons;
}

std::vector<HyxWideReal> HyxPolygonsView::Homogeneous() const {
  std::vector<HyxWideReal> numbers;
  numbers.reserve(3 * points.size() + weights.size());
  for (size_t i = 0; i < points.size(); ++i) {
    // The weight is widened first, so the products below are not rounded to double.
    const HyxWideReal weight = weights.empty() ? 1 : weights[i];
    for (const double coordinate : {points[i].x, points[i].y, points[i].z}) numbers.push_back(coordinate * weight);
    if (!weights.empty()) numbers.push_back(weight);
  }
  return numbers;
}
