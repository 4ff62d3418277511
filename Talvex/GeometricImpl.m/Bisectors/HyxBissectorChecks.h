/*
 * Checks the numbers given for a bisector against the range from -HyxMathInfinite to
 * HyxMathInfinite.
 */
#pragma once
#include "HyxMathConstants.h"
#include "HyxTalvexError.h"
#include <cmath>
#include <initializer_list>

// Raises HyxTalvexInputError::InvalidInputValueBeetweenR for a value that is no number or infinite.
inline void HyxCheckBissectorValues(const char* what, std::initializer_list<double> values) {
  for (const double value : values)
    if (!(std::abs(value) <= HyxMathInfinite))
      HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, what, -HyxMathInfinite,
                                 HyxMathInfinite);
}
// The braces cannot bind to the `auto` parameter, so this calls the overload for lists and not
// itself.
inline void HyxCheckBissectorValues(const char* what, const auto& triple) {
  HyxCheckBissectorValues(what, {triple.x, triple.y, triple.z});
}
