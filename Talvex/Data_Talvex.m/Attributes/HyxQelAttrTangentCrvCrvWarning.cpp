/*
 * Keeps a curve with its limits and gives both back, the limits being worked out on the curve as
 * it is now.
 */
#include "HyxQelAttrTangentCrvCrvWarning.h"
#include "HyxEdgeCurve.h"

HyxDefineAttribute(HyxQelAttrTangentCrvCrvWarning, HyxQelAttribute, "HyxQelDefAttrTangentCrvCrvWarning", 1)

HyxQelAttrTangentCrvCrvWarning::HyxQelAttrTangentCrvCrvWarning() = default;
HyxQelAttrTangentCrvCrvWarning::HyxQelAttrTangentCrvCrvWarning(HyxGeoFactory* factory, HyxEdgeCurve* curve) {
  Initialize(factory, curve);
}
HyxQelAttrTangentCrvCrvWarning::~HyxQelAttrTangentCrvCrvWarning() = default;

void HyxQelAttrTangentCrvCrvWarning::Initialize(HyxGeoFactory*, HyxEdgeCurve* curve) {
  if (curve) Set(curve->GetLimits());
  _curve = HyxKeep(curve);
}

HyxEdgeCurve* HyxQelAttrTangentCrvCrvWarning::GetSupport(HyxCrvLimits& limits) const {
  // Without a curve, or with a removed one, the stored limits are given.
  limits = _curve && !_curve->IsNull() ? _globalLimits.On(*_curve) : _limits;
  return _curve.get();
}
