#pragma once
#include "HyxPCurveQel.h"

// Straight in (u, v); its parameter is the distance there from its start. It may be extended as far as its surface goes
// (RoomAround). Its start and its end are those that define it, whatever its limits.
class HyxPLineQel final : public HyxPCurveQel {
  HyxDeclareKind(HyxPLineQel, HyxPCurveQel, HyxPLineType, HyxStreamedType::PLine)

  explicit HyxPLineQel(HyxQelContainer*);
  HyxPLineQel(HyxQelContainer*, HyxSurface*, const HyxSurParam& start, const HyxSurParam& end);

  const HyxCurveShape& GetShapeUV() const override { return _line; }
  void GetStart(HyxSurParam& start) const { start = GetSurface()->CreateParam(_line.origin.x, _line.origin.y); }
  void GetEnd(HyxSurParam& end) const { end = GetSurface()->CreateParam(_end.x, _end.y); }
  HyxIsoParameter GetIsoParameter() const { return GetIsoParameter(HyxTolerance::UnitEpsilon()); }

private:
  HyxIsoParameter GetIsoParameter(double mostSlant) const;   // the sine of the angle that passes for none
  void FollowSurface(const HyxSurface&) override;
  Image FindImage(const HyxCurveOnSurface&) const override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;

  HyxLineShape _line;
  HyxMathPoint _end;
};
