/*
 * Checks numbers, points, directions and frames before a geometry is built from them, and raises
 * an input error that names the argument. The checks of lists, vectors and order rest on the one
 * for a single finite number, and those of frames on the unit and right-angle tests below. Nothing
 * is corrected: what passes is answered as it came.
 */
#include "HyxInputChecks.h"
#include "HyxCurveOnSurface.h"
#include "HyxGeometryQel.h"
#include "HyxGuards.h"
#include "HyxMathFunctionX.h"
#include <algorithm>
#include <functional>
#include <numeric>

namespace {

using Error = HyxTalvexInputError;

// Compares the squared length, which spares a root: a length of 1 + e is off by about 2e here. A
// NaN fails the comparison, so it is no unit vector.
bool IsUnit(const HyxMathVector& v) { return std::abs(v.SquareNorm() - 1) <= HyxTolerance::DimensionlessEpsilon(); }
bool AreOrthonormal(const HyxMathVector& a, const HyxMathVector& b) {
  return IsUnit(a) && IsUnit(b) && std::abs(a * b) <= HyxTolerance::DimensionlessEpsilon();
}

[[noreturn]] void RaiseNoFrame(const char* what) {
  Error::Raise(Error::InvalidInputObjectTypeNotSupported, what, "frame of perpendicular unit vectors");
}

}

void HyxCheckFinite(const char* what, std::span<const double> values) {
  for (const double value : values) HyxCheckFinite(what, value);
}

const HyxMathVector& HyxCheckFinite(const char* what, const HyxMathVector& vector) {
  for (const double coordinate : {vector.x, vector.y, vector.z}) HyxCheckFinite(what, coordinate);
  return vector;
}

void HyxCheckOrdered(const char* lowName, double low, const char* highName, double high) {
  HyxCheckFinite(lowName, low);
  HyxCheckFinite(highName, high);
  // NaN would pass this comparison, so both values must have been checked as finite before.
  if (low >= high) Error::Raise(Error::BadOrder, lowName, "smaller than", highName);
}

void HyxCheckIncreasing(const char* what, std::span<const double> values) {
  HyxCheckFinite(what, values);
  // Equal neighbours count as an error, so 0, 1, 1 is refused. An empty list or a single value
  // passes.
  if (std::ranges::adjacent_find(values, std::greater_equal()) != values.end())
    Error::Raise(Error::NonIncreasingValues, what);
}

void HyxCheckFunction(const char* what, const HyxMathFunctionX& function, std::span<const double> bounds) {
  constexpr double greatestValue = HyxMathInfinite * HyxMathInfinite;
  constexpr double greatestDerivative = greatestValue * greatestValue * greatestValue;
  const auto check = [&](double t) {
    double jet[4];
    function.EvalJet(t, 3, jet);
    HyxCheckWithin(what, jet[0], -greatestValue, greatestValue);
    for (int i = 1; i <= 3; ++i) HyxCheckWithin(what, jet[i], -greatestDerivative, greatestDerivative);
  };
  // Bounds 0, 1, 3 are asked in the order 0, 1, 0.5, 3, 2.
  for (size_t i = 0; i < bounds.size(); ++i) {
    check(bounds[i]);
    if (i > 0) check(std::midpoint(bounds[i - 1], bounds[i]));
  }
}

const HyxMathVector& HyxCheckDirection(const char* what, const HyxMathVector& direction) {
  if (!IsUnit(direction)) Error::Raise(Error::InvalidInputObjectTypeNotSupported, what, "unit vector");
  return direction;
}

const HyxMathPlane& HyxCheckFrame(const char* what, const HyxMathPlane& plane) {
  if (!AreOrthonormal(plane.U, plane.V)) RaiseNoFrame(what);
  return plane;
}

const HyxMathAxis& HyxCheckFrame(const char* what, const HyxMathAxis& axis) {
  if (!AreOrthonormal(axis.First, axis.Second) || !AreOrthonormal(axis.Second, axis.Third) ||
      !AreOrthonormal(axis.Third, axis.First))
    RaiseNoFrame(what);
  return axis;
}

HyxError* HyxCheckDefiningPoint(const HyxGeometryQel& geometry, const HyxMathPoint& point, const HyxSurface* surface,
                                short throwIt) {
  if (!surface) return geometry.CheckPoint(point, throwIt);
  // This first try must not raise, even if throwIt asks for it: its error only tells that the
  // numbers don't serve as coordinates. The point on the surface then decides.
  const HyxKept<HyxError> error(geometry.CheckPoint(point, HyxAnswerIfInvalid));
  return error ? geometry.CheckPoint(HyxSurfaceUnderCurve(*surface).PointAt(point), throwIt) : nullptr;
}
