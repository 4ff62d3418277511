#include "HyxLinkedPointQel.h"
#include "HyxAdapter.h"
#include "HyxCrvParam.h"
#include "HyxInputChecks.h"
#include "HyxSurParam.h"
#include <array>

HyxPointOnCurveQel::HyxPointOnCurveQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxPointOnCurveAdapter<HyxPointOnCurve, HyxPointOnCurveQel>>(this);
}

HyxPointOnCurveQel::HyxPointOnCurveQel(HyxQelContainer* container, const HyxCrvParam& position, HyxCurve* curve)
    : HyxPointOnCurveQel(container) {
  CheckSupport("Curve", curve);
  _position = position.GetParamData();
  HyxCheckFinite("Parameter", _position.local);
  CheckPoint(curve->EvalPoint({_position, curve->GetParamReference()}), HyxRaiseIfInvalid);
  SetLink(_curve, curve);
}

void HyxPointOnCurveQel::GetMathPoint(HyxMathPoint& point) const {
  HyxCrvParam position;
  GetParam(position);
  point = GetCurve()->EvalPoint(position);
}

HyxCurve* HyxPointOnCurveQel::GetCurve() const { return &SupportOf<HyxCurve>(_curve); }
void HyxPointOnCurveQel::GetParam(HyxCrvParam& position) const {
  position.SetParam(_position, GetCurve()->GetParamReference());
}
void HyxPointOnCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxCrvParam(_position, nullptr));
}

HyxPointOnSurfaceQel::HyxPointOnSurfaceQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxPointOnSurfaceAdapter<HyxPointOnSurface, HyxPointOnSurfaceQel>>(this);
}

HyxPointOnSurfaceQel::HyxPointOnSurfaceQel(HyxQelContainer* container, const HyxSurParam& position, HyxSurface* surface)
    : HyxPointOnSurfaceQel(container) {
  CheckSupport("Surface", surface);
  _u = position.GetParamDataU();
  _v = position.GetParamDataV();
  HyxCheckFinite("Parameter", std::array{_u.local, _v.local});
  CheckPoint(surface->EvalPoint({_u, _v, surface->GetParamReference()}), HyxRaiseIfInvalid);
  SetLink(_surface, surface);
}

void HyxPointOnSurfaceQel::GetMathPoint(HyxMathPoint& point) const {
  HyxSurParam position;
  GetParam(position);
  GetSurface()->EvalPoint(position, point);
}

HyxSurface* HyxPointOnSurfaceQel::GetSurface() const { return &SupportOf<HyxSurface>(_surface); }
void HyxPointOnSurfaceQel::GetParam(HyxSurParam& position) const {
  position.SetParam(_u, _v, GetSurface()->GetParamReference());
}
void HyxPointOnSurfaceQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxSurParam(_u, _v, nullptr));
}

HyxMacroPointQel::HyxMacroPointQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxMacroPointAdapter<HyxMacroPoint, HyxMacroPointQel>>(this);
}

void HyxMacroPointQel::GetMathPoint(HyxMathPoint& point) const {
  point = _points.empty() ? HyxMathO : GetPoint(1)->GetMathPoint();
}

HyxPoint* HyxMacroPointQel::GetPoint(int rank) const {
  if (rank < 1 || rank > GetNumberOfPoints())
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, "Point Number", 1, GetNumberOfPoints());
  return &SupportOf<HyxPoint>(_points[rank - 1]);
}

unsigned char HyxMacroPointQel::IsContaining(const HyxPoint* point) const {
  return point && std::ranges::find(_points, point, &Link::support) != _points.end();
}

void HyxMacroPointQel::Append(HyxPoint* point) {
  CheckModifiable("Append");
  CheckSupport("Point", point);
  Link link{HyxPointType, _points.empty() ? HyxSubscribe : HyxReferenceOnly};
  SetLink(link, point);
  _points.push_back(link);
  IsModified();
}
