#pragma once
#include "HyxMathAxis.h"
#include "HyxTalvexError.h"
#include <span>

class HyxGeometryQel;
class HyxMathFunctionX;
class HyxSurface;

// The argument `throwIt` of HyxGeometryQel::CheckPoint and CheckAngles: what they do with the error that they find.
enum HyxIfInvalid : short { HyxAnswerIfInvalid = 0, HyxRaiseIfInvalid = 1 };

// Checks of what a kind is given, beside those of HyxGeometryQel. A NaN or an infinite value fails each of them. They
// raise a HyxTalvexInputError whose first parameter is `what`, and answer the value, so that they can stand in a list
// of initialisers.

// Raises InvalidInputValueBeetweenR unless low <= value <= high.
inline double HyxCheckWithin(const char* what, double value, double low, double high) {
  if (!(low <= value && value <= high))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, what, low, high);
  return value;
}

// Finite is what lies within HyxMathInfinite, so that squares and sums are finite too.
inline double HyxCheckFinite(const char* what, double value) {
  return HyxCheckWithin(what, value, -HyxMathInfinite, HyxMathInfinite);
}

// Raises InvalidInputValueLargerThanR unless the value lies above the bound.
inline double HyxCheckLarger(const char* what, double value, double bound) {
  if (!(value > bound)) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, what, bound);
  return HyxCheckWithin(what, value, bound, HyxMathInfinite);
}

// Raises InvalidInputValueLargerThanR unless the value is the bound or lies above it.
inline double HyxCheckAtLeast(const char* what, double value, double bound) {
  return value == bound ? value : HyxCheckLarger(what, value, bound);
}

// Raises InvalidInputValueBeetweenR unless the minor radius of an ellipse lies between the resolution and the major
// radius. A round ellipse, of which rounding makes the minor radius the larger, gets the major one.
inline double HyxCheckMinorRadius(double minor, double major, const HyxTolerance& tolerance) {
  const bool isRound = minor > major && minor - major <= tolerance.NullVectorLength();
  return isRound ? major : HyxCheckWithin("Minor radius", minor, tolerance.Resolution(), major);
}

// Raises InvalidInputValueLargerThanI, with least - 1 as its bound, for a count below the least one.
inline int HyxCheckCount(const char* what, int count, int least) {
  if (count < least) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanI, what, least - 1);
  return count;
}

// Raises InvalidInputValueBeetweenI unless low <= value <= high.
inline int HyxCheckBetween(const char* what, int value, int low, int high) {
  if (value < low || value > high)
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, what, low, high);
  return value;
}

// Raises InvalidPointer for null.
template <class T> T& HyxCheckPointer(const char* what, T* pointer) {
  if (!pointer) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidPointer, what);
  return *pointer;
}

void HyxCheckFinite(const char* what, std::span<const double>);
const HyxMathVector& HyxCheckFinite(const char* what, const HyxMathVector&);

// Raises BadOrder unless low < high.
void HyxCheckOrdered(const char* lowName, double low, const char* highName, double high);
// Raises NonIncreasingValues unless each value lies above the one before it.
void HyxCheckIncreasing(const char* what, std::span<const double> values);

// Raises InvalidInputValueBeetweenR when a function, or one of its first three derivatives, grows beyond what can be
// computed with. It is asked at the bounds of its pieces, and in the middle between them.
void HyxCheckFunction(const char* what, const HyxMathFunctionX&, std::span<const double> bounds);

// HyxCheckDirection and HyxCheckFrame raise InvalidInputObjectTypeNotSupported unless the directions have length 1 and
// stand at right angles, within DimensionlessEpsilon. A frame may be right- or left-handed. Its origin is left to
// HyxGeometryQel::CheckPoint.
const HyxMathVector& HyxCheckDirection(const char* what, const HyxMathVector&);
const HyxMathPlane& HyxCheckFrame(const char* what, const HyxMathPlane&);
const HyxMathAxis& HyxCheckFrame(const char* what, const HyxMathAxis&);

// Does what HyxGeometryQel::CheckPoint does, for a point that defines a geometry. The points of a curve on a surface
// are (u, v, 0). Where these numbers are too large for coordinates, the point of the surface must lie in the model.
HyxError* HyxCheckDefiningPoint(const HyxGeometryQel&, const HyxMathPoint&, const HyxSurface* itsSurface,
                                short throwIt = HyxRaiseIfInvalid);
