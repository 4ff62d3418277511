#include "HyxOffsetSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxCompareContext.h"
#include "HyxInputChecks.h"
#include "HyxOffsetJet.h"
#include "HyxStoredValues.h"

// Tells which offsets of a surface are turned over at one position. Their first derivatives are linear in the offset,
// so those of the offsets 0 and 1 give them all.
class HyxOffsetQel::Sides {
public:
  Sides(const HyxSurfaceShape& surface, const HyxTolerance& tolerance, const HyxParamData& u, const HyxParamData& v)
      : _normal(surface.NormalAt(u, v, tolerance)) {
    for (const int offset : {0, 1}) HyxEvalOffsetJet(surface, offset, tolerance, u, v, 1, _jets[offset]);
  }

  bool IsTurnedAt(double offset) const {
    const auto derivative = [&](int i, int j) { return _jets[0](i, j) + offset * (_jets[1](i, j) - _jets[0](i, j)); };
    return (derivative(1, 0) ^ derivative(0, 1)) * _normal < 0;
  }

private:
  HyxMathDirection _normal;
  HyxSurfaceJet _jets[2];
};

void HyxOffsetQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const {
  const HyxSurfaceShape& ground = Ground();
  const HyxTolerance& tolerance = GetToleranceObject();
  const double offset = _below ? OffsetFromGround({ground, tolerance, u, v}) : _offset;
  HyxEvalOffsetJet(ground, offset, tolerance, u, v, order, jet);
}

HyxMathDirection HyxOffsetQel::NormalAt(const HyxParamData& u, const HyxParamData& v,
                                        const HyxTolerance& tolerance) const {
  const HyxMathDirection normal = Ground().NormalAt(u, v, tolerance);
  HyxSurfaceJet jet;
  EvalJet(u, v, 1, jet);
  return (jet(1, 0) ^ jet(0, 1)) * normal < 0 ? HyxMathDirection(-normal) : normal;
}

HyxMathBox HyxOffsetQel::HullOf(const HyxUV<HyxParamRange<int>>& patches) const {
  HyxMathBox hull = Ground().HullOf(patches);
  hull.Inflate(_farthest);
  return hull;
}

// A line of the base stays one where the normal doesn't turn along it, a circle where the normal turns with it.
HyxIsoParameter HyxOffsetQel::IsLinear() const {
  return IsBaseSimpleOr(HyxTabulatedCylinderType) ? GetSurface()->IsLinear() : HyxIsoNone;
}
HyxIsoParameter HyxOffsetQel::IsCircular() const {
  return IsBaseSimpleOr(HyxRevolutionSurfaceType) ? GetSurface()->IsCircular() : HyxIsoNone;
}

bool HyxOffsetQel::IsBaseSimpleOr(HyxGeometricType other) const {
  return std::ranges::any_of(
      std::array{other, HyxPlaneType, HyxElementarySurfaceType, HyxOffsetSurfaceType, HyxProcOffsetSurfaceType},
      [this](HyxGeometricType type) { return GetSurface()->IsATypeOf(type); });
}

void HyxOffsetQel::Define(double offset, HyxSurface* base, const HyxSurLimits& limits) {
  CheckSupport("Surface", base);
  _offset = HyxCheckWithin("Offset", offset, -GetInfinite(), GetInfinite());
  InitLimits(CheckedRanges(limits, HyxSurfaceAsShape(*base).GetMaxRanges()));
  FindGround(*base);
  _farthest = FindFarthest();
  TakeBase(*base);
}

void HyxOffsetQel::FindGround(const HyxSurface& base) {
  _below = dynamic_cast<const HyxOffsetQel*>(base.GetImpl());
  if (_below) _lowest = _below->_lowest;
}

void HyxOffsetQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_offset);
  _farthest = FindFarthest();
}

bool HyxOffsetQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  return std::abs(_offset - static_cast<const HyxOffsetQel&>(other)._offset) <= context.GetTolerance();
}

const HyxSurfaceShape& HyxOffsetQel::Ground() const {
  GetSurface();   // raises once this surface is removed, and has let go of its base
  return _lowest->BaseShape();
}

double HyxOffsetQel::OffsetFromGround(const Sides& sides) const {
  if (!_below) return _offset;
  const double ofBase = _below->OffsetFromGround(sides);
  return sides.IsTurnedAt(ofBase) ? ofBase - _offset : ofBase + _offset;
}

HyxOffsetSurfaceQel::HyxOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxOffsetSurfaceAdapter<HyxOffsetSurface, HyxOffsetSurfaceQel>>(this);
}

HyxProcOffsetSurfaceQel::HyxProcOffsetSurfaceQel(HyxQelContainer* container) : HyxOffsetQel(container) {
  EmbedInterface<HyxProcOffsetSurfaceAdapter<HyxProcOffsetSurface, HyxProcOffsetSurfaceQel>>(this);
}
