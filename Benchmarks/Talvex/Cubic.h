// The cubic curve that forms and geometry are measured on.
#pragma once
#include "HyxKnotVector.h"
#include "HyxMathPoint.h"
#include <random>

constexpr int CubicPointCount = 64;

// The knots are 0, 1, 2 and so on; the inner ones are simple.
inline HyxKnotVector CubicKnots(int pointCount) {
  std::vector<double> knots;
  for (int i = 0; i <= pointCount - 3; ++i) knots.push_back(i);
  return {false, static_cast<int>(knots.size()), knots.data(), 2};
}

inline std::vector<HyxMathPoint> CubicPoints(int count, double step = 1) {
  std::vector<HyxMathPoint> points;
  for (int i = 0; i < count; ++i) {
    const double x = i * step;
    points.emplace_back(x, 10 * std::sin(0.3 * x), 5 * std::cos(0.2 * x));
  }
  return points;
}

// A wavy square of count x count control points, for the same knots in both directions.
inline std::vector<HyxMathPoint> BicubicPoints(int count) {
  std::vector<HyxMathPoint> points;
  for (double i = 0; i < count; ++i)
    for (double j = 0; j < count; ++j) points.emplace_back(i, j, std::sin(0.4 * i) * std::cos(0.3 * j));
  return points;
}

// Parameters between 0 and `high`: too many for the processor to learn the branches of the search by heart.
inline std::vector<double> RandomParameters(double high) {
  std::vector<double> parameters(1 << 16);
  std::ranges::generate(parameters, [=, random = std::mt19937()]() mutable {
    return std::uniform_real_distribution<double>(0, high)(random);
  });
  return parameters;
}
