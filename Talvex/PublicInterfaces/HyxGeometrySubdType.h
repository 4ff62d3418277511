#pragma once
#include "HyxQelnull.h"

// Type codes (HyxGeometricType.h) form a tree: the low hexadecimal digit of a code is its depth, that many top digits
// are its path.

// Whether the path of `ofType` begins that of `type`, whatever the depth of `type`: the rule of factories and of the
// session.
constexpr unsigned char HyxGeometrySamePath(unsigned type, unsigned ofType) {
  const unsigned depth = ofType & 0xF;
  return depth < 8 && ((type ^ ofType) & ~(0xFFFFFFFFu >> 4 * depth)) == 0;
}

// Whether `type` is `ofType` or lies below it: the rule of geometry. A depth of 8 or more is fatal.
constexpr unsigned char HyxGeometrySubdType(unsigned type, unsigned ofType) {
  if (type == ofType) return 1;
  if ((type & 0xF) < (ofType & 0xF)) return 0;
  if ((ofType & 0xF) >= 8) HyxQelnull();
  return HyxGeometrySamePath(type, ofType);
}
