#pragma once
#include "HyxMathAxis.h"
#include "HyxTalvexError.h"
#include <span>

// Checks of what a kind is given, beside those of HyxGeometryQel. A NaN or an infinite value fails each of them. They
// raise a HyxTalvexInputError whose first parameter is `what`, and answer the value, so that they can stand in a list
// of initialisers.

// ends included: InvalidInputValueBeetweenR
inline double HyxCheckWithin(const char* what, double value, double low, double high) {
  if (!(low <= value && value <= high))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, what, low, high);
  return value;
}

// Finite is what lies within HyxMathInfinite, so that squares and sums are finite too.
inline double HyxCheckFinite(const char* what, double value) {
  return HyxCheckWithin(what, value, -HyxMathInfinite, HyxMathInfinite);
}

inline double HyxCheckLarger(const char* what, double value, double bound) {   // InvalidInputValueLargerThanR
  if (!(value > bound)) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, what, bound);
  return HyxCheckWithin(what, value, bound, HyxMathInfinite);
}

inline double HyxCheckAtLeast(const char* what, double value, double bound) {   // likewise, but the bound itself passes
  return value == bound ? value : HyxCheckLarger(what, value, bound);
}

inline int HyxCheckCount(const char* what, int count, int least) {   // InvalidInputValueLargerThanI, with least - 1
  if (count < least) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanI, what, least - 1);
  return count;
}

// ends included: InvalidInputValueBeetweenI
inline int HyxCheckBetween(const char* what, int value, int low, int high) {
  if (value < low || value > high)
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, what, low, high);
  return value;
}

template <class T> T& HyxCheckPointer(const char* what, T* pointer) {   // InvalidPointer
  if (!pointer) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidPointer, what);
  return *pointer;
}

void HyxCheckFinite(const char* what, std::span<const double>);
const HyxMathVector& HyxCheckFinite(const char* what, const HyxMathVector&);

void HyxCheckOrdered(const char* lowName, double low, const char* highName, double high);   // low < high: BadOrder
void HyxCheckIncreasing(const char* what, std::span<const double>);   // strictly: NonIncreasingValues

// Directions of length 1 and at right angles, within DimensionlessEpsilon; either hand will do.
// InvalidInputObjectTypeNotSupported. Origins are left to CheckPoint.
const HyxMathVector& HyxCheckDirection(const char* what, const HyxMathVector&);
const HyxMathPlane& HyxCheckFrame(const char* what, const HyxMathPlane&);
const HyxMathAxis& HyxCheckFrame(const char* what, const HyxMathAxis&);
