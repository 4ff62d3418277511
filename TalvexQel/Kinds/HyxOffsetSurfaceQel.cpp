#include "HyxOffsetSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxOffsetJet.h"

void HyxOffsetQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  const HyxSurfaceShape& base = BaseShape();
  HyxEvalOffsetJet(base, _offset, GetToleranceObject(), u, v, order, jet);
}

HyxMathDirection HyxOffsetQel::NormalAt(const HyxParamData& u, const HyxParamData& v) const {
  const HyxMathDirection normal = BaseShape().NormalAt(u, v);
  HyxSurfaceJet jet;
  EvalJet(u, v, 1, jet);
  return (jet(1, 0) ^ jet(0, 1)) * normal < 0 ? HyxMathDirection(-normal) : normal;
}

HyxMathBox HyxOffsetQel::HullOf(const HyxUV<HyxParamRange<int>>& patches) const {
  HyxMathBox hull = BaseShape().HullOf(patches);
  hull.Inflate(std::abs(_offset));
  return hull;
}

// A line of the base stays one where the normal doesn't turn along it, a circle where the normal turns with it.
HyxIsoParameter HyxOffsetQel::IsLinear() const { return IsBaseSimpleOr(HyxTabulatedCylinderType) ? GetSurface()->IsLinear() : HyxIsoNone; }
HyxIsoParameter HyxOffsetQel::IsCircular() const { return IsBaseSimpleOr(HyxRevolutionSurfaceType) ? GetSurface()->IsCircular() : HyxIsoNone; }

bool HyxOffsetQel::IsBaseSimpleOr(HyxGeometricType other) const {
  return std::ranges::any_of(std::array{other, HyxPlaneType, HyxElementarySurfaceType, HyxOffsetSurfaceType, HyxProcOffsetSurfaceType},
                             [this](HyxGeometricType type) { return GetSurface()->IsATypeOf(type); });
}

void HyxOffsetQel::Define(double offset, HyxSurface* base, const HyxSurLimits& limits) {
  CheckSupport("Surface", base);
  _offset = HyxCheckWithin("Offset", offset, -GetInfinite(), GetInfinite());
  InitLimits(CheckedRanges(limits, HyxSurfaceAsShape(*base).GetMaxRanges()));
  TakeBase(*base);
}

HyxOffsetSurfaceQel::HyxOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxOffsetSurfaceAdapter<HyxOffsetSurface, HyxOffsetSurfaceQel>>(this);
}

HyxProcOffsetSurfaceQel::HyxProcOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxProcOffsetSurfaceAdapter<HyxProcOffsetSurface, HyxProcOffsetSurfaceQel>>(this);
}
