#pragma once
#include "HyxQelnull.h"

// Type codes (HyxGeometricType.h) form a tree. The lowest of the eight hexadecimal digits of a code is its depth in
// that tree, and that many of its highest digits are its path from the root.

// Whether the path of `type` begins with that of `ofType`, whatever the depth of `type`. Factories and the session
// answer IsATypeOf by this rule. If `ofType` has a depth of 8 or more, the answer is 0.
constexpr unsigned char HyxGeometrySamePath(unsigned type, unsigned ofType) {
  const unsigned depth = ofType & 0xF;
  return depth < 8 && ((type ^ ofType) & ~(0xFFFFFFFFu >> 4 * depth)) == 0;
}

// Whether `type` is `ofType` or lies below it in the tree. Geometry answers IsATypeOf by this rule. Two different codes
// that need their paths compared to a depth of 8 or more raise HyxFatalError.
constexpr unsigned char HyxGeometrySubdType(unsigned type, unsigned ofType) {
  if (type == ofType) return 1;
  if ((type & 0xF) < (ofType & 0xF)) return 0;
  if ((ofType & 0xF) >= 8) HyxQelnull();
  return HyxGeometrySamePath(type, ofType);
}
