/*
 * Presents a mapping between two curves as a function of one variable: the object holds its own
 * duplicate of the mapping, and each evaluation asks that duplicate for the equivalent parameter,
 * in the direction fixed at construction.
 */
#include "HyxMapMathFunctionX.h"
#include "HyxMapX.h"
#include "HyxQelnull.h"
#include "HyxTalvexError.h"

HyxMapMathFunctionX::HyxMapMathFunctionX(const HyxMapX* mapping, const HyxTolerance& tolerance, short fromRefCurve)
    : HyxMathBasisFunctionX(tolerance, 1), _fromRefCurve(fromRefCurve), _mapping(HyxRequired(mapping).Duplicate()) {}

HyxMapMathFunctionX::~HyxMapMathFunctionX() = default;

size_t HyxMapMathFunctionX::GetDynamicMemoryBytes() const { return _mapping->GetEstimatedMemoryBytes(); }

double HyxMapMathFunctionX::Eval(const double& t) const {
  const HyxCurve* const from = _fromRefCurve ? _mapping->GetRefCurve() : _mapping->GetCurve();
  return _mapping->GetEquivalentDouble(from, t, /*refine*/ 1);
}

HyxMathFunctionX* HyxMapMathFunctionX::Duplicate() const {
  // Throws rather than returning, so code that works on duplicated functions can't take this one.
  HyxErrorOrigin(CannotBeDuplicated, "GeoObInMappingFunction").Make<HyxMathInputError>()->Throw();
}
