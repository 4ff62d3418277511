// By intervals: from the values of each coordinate of the derivatives to those of their product, and of that divided by
// its length.
#include "HyxNormalsOf.h"

namespace {

// Derivatives whose product may be shorter than this part of their lengths count as parallel.
constexpr double leastSine = 1e-6;

HyxRange operator-(const HyxRange& a, const HyxRange& b) { return {a.low - b.high, a.high - b.low}; }
HyxRange operator*(const HyxRange& a, const HyxRange& b) {
  const auto [low, high] = std::minmax({a.low * b.low, a.low * b.high, a.high * b.low, a.high * b.high});
  return {low, high};
}
double LeastSquare(const HyxRange& x) {
  const double least = std::max({x.low, -x.high, 0.0});
  return least * least;
}
double MostSquare(const HyxRange& x) { return std::max(x.low * x.low, x.high * x.high); }

struct Vectors {
  HyxRange values[3];   // of each coordinate

  double LeastNorm() const {
    return std::sqrt(LeastSquare(values[0]) + LeastSquare(values[1]) + LeastSquare(values[2]));
  }
  double MostNorm() const { return std::sqrt(MostSquare(values[0]) + MostSquare(values[1]) + MostSquare(values[2])); }
};

Vectors operator^(const Vectors& a, const Vectors& b) {
  Vectors product;
  for (int i = 0; i < 3; ++i) {
    const int j = (i + 1) % 3;
    const int k = (i + 2) % 3;
    product.values[i] = a.values[j] * b.values[k] - a.values[k] * b.values[j];
  }
  return product;
}

// The values of a derivative times the weight: with the point P = X / w it is X' - P w'. Both are taken from the middle
// of the hull, so that little is left to subtract.
Vectors DerivativesAlong(HyxArcCoefficients::Direction direction, const HyxArcCoefficients& patch,
                         const HyxMathBox& hull, double length) {
  const bool isU = direction == HyxArcCoefficients::AlongU;
  const int rows = patch.GetRowCount();
  const int columns = patch.GetColumnCount();
  const int step = isU ? columns : 1;
  const double rate = ((isU ? rows : columns) - 1) / length;
  const double* const weights = patch[HyxArcCoefficients::weightAxis];
  Vectors derivatives;
  for (int axis = 0; axis < 3; ++axis) {
    const double* const values = patch[axis];
    const double middle = (hull.Low[axis] + hull.High[axis]) / 2;
    const double halfSize = (hull.High[axis] - hull.Low[axis]) / 2;
    HyxRange range{HyxMathInfinite, -HyxMathInfinite};
    double mostOfWeight = 0;
    for (int row = 0; row < rows - isU; ++row) {
      for (int at = row * columns; at < (row + 1) * columns - !isU; ++at) {
        const double ofWeight = weights[at + step] - weights[at];
        const double difference = values[at + step] - values[at] - middle * ofWeight;
        range = range.Union({difference, difference});
        mostOfWeight = std::max(mostOfWeight, std::abs(ofWeight));
      }
    }
    const HyxRange widened = range.Widened(halfSize * mostOfWeight);
    derivatives.values[axis] = {rate * widened.low, rate * widened.high};
  }
  return derivatives;
}

}

HyxMathBox HyxNormalsOf(const HyxArcCoefficients& patch, const HyxMathBox& hull, const HyxUV<double>& lengths,
                        const HyxTolerance& tolerance) {
  const HyxMathBox anywhere(-1, 1, -1, 1, -1, 1);
  if (!(lengths.u > 0 && lengths.v > 0)) return anywhere;
  const Vectors du = DerivativesAlong(HyxArcCoefficients::AlongU, patch, hull, lengths.u);
  const Vectors dv = DerivativesAlong(HyxArcCoefficients::AlongV, patch, hull, lengths.v);
  const Vectors product = du ^ dv;
  const double* const weights = patch[HyxArcCoefficients::weightAxis];
  const double largestWeight = *std::max_element(weights, weights + patch.GetRowCount() * patch.GetColumnCount());
  const double shortest = tolerance.NullVectorLength() * largestWeight;
  const bool hasNormals = std::min(du.LeastNorm(), dv.LeastNorm()) > shortest &&
                          product.LeastNorm() > leastSine * du.MostNorm() * dv.MostNorm();
  if (!hasNormals) return anywhere;

  HyxMathBox normals = anywhere;
  for (int i = 0; i < 3; ++i) {
    const HyxRange& value = product.values[i];
    const HyxRange& second = product.values[(i + 1) % 3];
    const HyxRange& third = product.values[(i + 2) % 3];
    // A coordinate is the farther from 0, the shorter the others are.
    const double least = LeastSquare(second) + LeastSquare(third);
    const double most = MostSquare(second) + MostSquare(third);
    const auto unit = [](double x, double others) { return x == 0 ? 0 : x / std::sqrt(x * x + others); };
    normals.Low[i] = unit(value.low, value.low < 0 ? least : most);
    normals.High[i] = unit(value.high, value.high > 0 ? least : most);
  }
  return normals;
}
