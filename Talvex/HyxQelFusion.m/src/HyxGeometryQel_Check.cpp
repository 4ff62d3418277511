// What a geometry checks of the input that it is given.
#include "HyxGeometryQel.h"
#include "HyxTalvexError.h"
#include <cmath>

// The bound is the sum of both sizes and is itself allowed: with 1000 and 10, a coordinate of
// -1010 passes and 1011 doesn't. A NaN coordinate fails the comparison and is refused too. Without
// throwIt, the error is returned to the caller.
HyxError* HyxGeometryQel::CheckPoint(const HyxMathPoint& point, short throwIt) const {
  const double bound = GetModelSize() + GetInfinite();
  if (std::abs(point.x) <= bound && std::abs(point.y) <= bound && std::abs(point.z) <= bound) return nullptr;

  HyxError* const error = HyxTalvexInputError::Make(HyxTalvexInputError::InvalidInputObjectNotInInfiniteBox, "Point");
  if (throwIt) error->Throw(error->GetSourceFileName(), error->GetSourceLineNumber());
  return error;
}

void HyxGeometryQel::ThrowErrorOnArcNumber(int first, int last) {
  HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, "Arc Number", first, last);
}
