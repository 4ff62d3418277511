#include "HyxLinkedPointQel.h"
#include "HyxAdapter.h"
#include "HyxCompareContext.h"
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxCurveAsShape.h"
#include "HyxCurveReach.h"
#include "HyxInputChecks.h"
#include "HyxMakeRoom.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"
#include "HyxSurLimits.h"
#include "HyxSurParam.h"
#include "HyxSurfaceAsShape.h"
#include <array>
#include <cmath>

namespace {

// Whether the way along the curve from one position to the other is no longer than the tolerance.
bool AreNear(const HyxCurve& curve, const HyxCrvParam& a, const HyxCrvParam& b, const HyxCompareContext& context) {
  const HyxRange between{a.GetParam(), b.GetParam()};
  return HyxCurveAsShape(curve).LengthOf(between.Ordered()) <= context.GetTolerance();
}

// The same on a surface, where the ways along u and along v stand at about right angles.
bool AreNear(const HyxSurface& surface, const HyxSurParam& a, const HyxSurParam& b, const HyxCompareContext& context) {
  const HyxSurfaceAsShape shape(surface);
  const HyxMathPoint2D from = a.GetParams(), to = b.GetParams();
  const double alongU = shape.LengthOnIso(HyxIsoV, from.y, HyxRange{from.x, to.x}.Ordered());
  const double alongV = shape.LengthOnIso(HyxIsoU, to.x, HyxRange{from.y, to.y}.Ordered());
  return std::hypot(alongU, alongV) <= context.GetTolerance();
}

// Where a support was turned against itself, a position on it may have left the maximal limits. This finds the
// parameter within them that lies whole turns away; pointAt tells whether it gives the same point.
template <class PointAt> double InFirstTurn(double t, double low, double high, double resolution, PointAt pointAt) {
  if ((low <= t && t <= high) || !(low < high)) return t;
  const double inside = std::clamp(t - (high - low) * std::floor((t - low) / (high - low)), low, high);
  return pointAt(inside).DistanceTo(pointAt(t)) <= resolution ? inside : t;
}

// Periodic knots have arcs in further turns too. Without knots there is only arc 1.
bool HasArc(const HyxKnotVector* knots, const HyxParamData& position) {
  if (!knots) return position.index == 1;
  const long long rank = 0LL + position.index + knots->GetIndexOffset();
  return knots->IsPeriodic() || (1 <= rank && rank <= knots->GetNumberOfArcs());
}

// Which maximal limits of the support a position misses by more than the resolution. Mostly it misses none.
std::optional<HyxRange> MissedRange(const HyxCurve& curve, double t) {
  const HyxRange maximal = HyxRangeOf(curve.GetMaxLimits());
  return HyxReaches(maximal, curve, t, curve.GetToleranceObject().Resolution()) ? std::nullopt : std::optional(maximal);
}
std::optional<HyxRange> MissedRange(const HyxSurface& surface, double u, double v) {
  HyxRange maximalU, maximalV;
  surface.GetMaxLimits().GetExtremities(maximalU.low, maximalV.low, maximalU.high, maximalV.high);
  const double tolerance = surface.GetToleranceObject().Resolution();
  const auto pointAt = [&](double atU, double atV) { return surface.EvalPoint(surface.CreateParam(atU, atV)); };
  if (!HyxReaches(maximalU, u, tolerance, [&](double at) { return pointAt(at, v); })) return maximalU;
  if (!HyxReaches(maximalV, v, tolerance, [&](double at) { return pointAt(u, at); })) return maximalV;
  return {};
}

// A position keeps its global parameters when the support is defined anew (HyxConcreteQel::PrepareForNewSupport). The
// action that is answered finds them again there, and raises when only the former support reached them.
template <class Support, class... Parameter>
std::function<void()> FindAgainLater(const Support& support, std::function<void()> find, Parameter... parameters) {
  return
      [&support, find = std::move(find), parameters..., wasMissed = MissedRange(support, parameters...).has_value()] {
        const std::optional<HyxRange> missed = MissedRange(support, parameters...);
        if (missed && !wasMissed) {
          HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "Parameter of a point",
                                     missed->low, missed->high);
        }
        find();
      };
}

// Puts a position at that global parameter. One that stands for it already stays as it is, to the last bit.
void PutAt(const HyxKnotVector* knots, double t, HyxParamData& position) {
  if (!HasArc(knots, position) || HyxGlobalParam(knots, position) != t) position = HyxLocalPosition(knots, t);
}

std::function<void()> FindAgainLater(const HyxCurve& curve, HyxParamData& position) {
  const double t = HyxGlobalParam(curve.GetKnotVector(), position);
  return FindAgainLater(
      curve, [&curve, &position, t] { PutAt(curve.GetKnotVector(), t, position); }, t);
}

// The point at a position on the first support of what is moved.
HyxMathPoint PointOf(const HyxMovement& movement, const HyxParamData& position) {
  const auto& curve = static_cast<const HyxCurve&>(*movement.GetSupport().source);
  return curve.EvalPoint({position, curve.GetParamReference()});
}

}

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
bool HyxPointOnCurveQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  HyxCrvParam position, otherPosition;
  GetParam(position);
  static_cast<const HyxPointOnCurveQel&>(other).GetParam(otherPosition);
  return AreNear(*GetCurve(), position, otherPosition, context) && HyxPointQel::HasDefinitionOf(other, context);
}

bool HyxPointOnCurveQel::HasItsArcs() const { return HasArc(GetCurve()->GetKnotVector(), _position); }

void HyxPointOnCurveQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_position);
  values.Require(HasItsArcs());
}

void HyxPointOnCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxCrvParam(_position, nullptr));
}

void HyxPointOnCurveQel::TakeValuesOf(const HyxConcreteQel& source) { Take(source, &HyxPointOnCurveQel::_position); }

void HyxPointOnCurveQel::Follow(Change change) {
  if (change != Change::SupportReframed) return;
  const HyxCurve& curve = *GetCurve();
  const HyxCrvLimits maximal = curve.GetMaxLimits();
  const double t = HyxCrvParam(_position, curve.GetParamReference()).GetParam();
  const double inside = InFirstTurn(t, maximal.GetLowParam(), maximal.GetHighParam(), GetResolution(),
                                    [&](double at) { return curve.EvalPoint(curve.CreateParam(at)); });
  if (inside != t) _position = curve.CreateParam(inside).GetParamData();
}

std::function<void()> HyxPointOnCurveQel::PrepareForNewSupport() { return FindAgainLater(*GetCurve(), _position); }

void HyxPointOnCurveQel::MoveValues(HyxMovement& movement) {
  CheckImageOf(PointOf(movement, _position), movement);
  movement.MapPosition(0, _position);
}

HyxPointOnEdgeCurveQel::HyxPointOnEdgeCurveQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxPointOnEdgeCurveAdapter<HyxPointOnEdgeCurve, HyxPointOnEdgeCurveQel>>(this);
}

HyxPointOnEdgeCurveQel::HyxPointOnEdgeCurveQel(HyxQelContainer* container, int count, const HyxCurve* const* curves,
                                               const HyxCrvParam* positions, const HyxEdgeCurve* edgeCurve)
    : HyxPointOnEdgeCurveQel(container) {
  CheckSupport("Edge curve", edgeCurve);
  HyxCheckCount("Number of curves", count, 0);
  if (count > 0) HyxCheckPointer("Curves", curves);
  if (count > 0) HyxCheckPointer("Parameters", positions);

  std::vector<const HyxGeometry*> supports{edgeCurve};
  for (int i = 0; i < count; ++i) {
    CheckPosition(curves[i], positions[i], *edgeCurve);
    if (curves[i] == edgeCurve) continue;
    if (std::ranges::find(supports, curves[i]) != supports.end())
      HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputCurveSeveralTimesInEdgeCurve);
    supports.push_back(curves[i]);
    _onCurves.push_back(positions[i].GetParamData());
  }
  HyxCrvParam position = edgeCurve->GetStartLimit();
  if (count > 0) edgeCurve->GetEquivalentParam(positions[0], curves[0], edgeCurve, position);
  _position = position.GetParamData();
  _links.resize(supports.size(), {HyxCurveType, HyxReferenceOnly});
  SetLinks(supports);
}

void HyxPointOnEdgeCurveQel::CheckPosition(const HyxCurve* curve, const HyxCrvParam& position,
                                           const HyxEdgeCurve& edgeCurve) const {
  HyxCheckPointer("Curve", curve);
  if (curve != &edgeCurve && !edgeCurve.IsContaining(curve))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve);
  HyxCheckFinite("Parameter", position.GetLocalParam());
  CheckPoint(curve->EvalPoint({position.GetParamData(), curve->GetParamReference()}), HyxRaiseIfInvalid);
}

void HyxPointOnEdgeCurveQel::GetMathPoint(HyxMathPoint& point) const {
  HyxCrvParam position;
  GetParam(position);
  point = GetEdgeCurve()->EvalPoint(position);
}

HyxEdgeCurve* HyxPointOnEdgeCurveQel::GetEdgeCurve() const { return &SupportOf<HyxEdgeCurve>(_links[0]); }
HyxCurve* HyxPointOnEdgeCurveQel::GetCurve() const { return GetEdgeCurve(); }
void HyxPointOnEdgeCurveQel::GetParam(HyxCrvParam& position) const {
  position.SetParam(_position, GetEdgeCurve()->GetParamReference());
}

void HyxPointOnEdgeCurveQel::GetCurveAndParam(int index, HyxCurve*& curve, HyxCrvParam& position) const {
  HyxCheckBetween("Curve Number", index, 0, GetNumberOfCurves() - 1);
  curve = &CurveAt(index);
  position.SetParam(_onCurves[index], curve->GetParamReference());
}

void HyxPointOnEdgeCurveQel::GetParam(const HyxCurve* curve, HyxCrvParam& position) const {
  const auto carried = std::ranges::find(_links.begin() + 1, _links.end(), curve, &Link::support);
  if (carried != _links.end()) {
    HyxCurve* same = nullptr;
    return GetCurveAndParam(int(carried - _links.begin()) - 1, same, position);
  }
  HyxCrvParam own;
  GetParam(own);
  GetEdgeCurve()->GetEquivalentParam(own, GetEdgeCurve(), curve, position);
}

void HyxPointOnEdgeCurveQel::Add(HyxCurve* curve, const HyxCrvParam& position) {
  const Edit edit(*this, "Add");
  CheckPosition(curve, position, *GetEdgeCurve());
  if (curve == GetEdgeCurve()) return;
  if (std::ranges::find(_links, curve, &Link::support) != _links.end())
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputCurveSeveralTimesInEdgeCurve);
  Link link{HyxCurveType, HyxReferenceOnly};
  HyxMakeRoom(_links);
  HyxMakeRoom(_onCurves);
  SetLink(link, curve);
  _links.push_back(link);
  _onCurves.push_back(position.GetParamData());
  edit.End();
}

bool HyxPointOnEdgeCurveQel::HasDefinitionOf(const HyxConcreteQel& point, const HyxCompareContext& context) const {
  const auto& other = static_cast<const HyxPointOnEdgeCurveQel&>(point);
  HyxCrvParam position, otherPosition;
  GetParam(position);
  other.GetParam(otherPosition);
  bool areNear = AreNear(*GetEdgeCurve(), position, otherPosition, context);
  for (int i = 0; i < GetNumberOfCurves() && areNear; ++i) {
    HyxCurve* curve;
    GetCurveAndParam(i, curve, position);
    other.GetCurveAndParam(i, curve, otherPosition);
    areNear = AreNear(*curve, position, otherPosition, context);
  }
  return areNear && HyxPointQel::HasDefinitionOf(other, context);
}

bool HyxPointOnEdgeCurveQel::PrepareLinks(size_t count) {
  if (count == 0) return false;
  _links.resize(count, {HyxCurveType, HyxReferenceOnly});
  _onCurves.resize(count - 1);
  return true;
}

bool HyxPointOnEdgeCurveQel::HasItsArcs() const {
  for (int i = 0; i < GetNumberOfCurves(); ++i)
    if (!HasArc(CurveAt(i).GetKnotVector(), _onCurves[i])) return false;
  return HasArc(GetEdgeCurve()->GetKnotVector(), _position);
}

void HyxPointOnEdgeCurveQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_position);
  for (HyxParamData& position : _onCurves) values.Finite(position);
  values.Require(HasItsArcs());
}

void HyxPointOnEdgeCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxCrvParam(_position, nullptr));
  for (const HyxParamData& position : _onCurves) HyxDumpValue(output, "On a curve", HyxCrvParam(position, nullptr));
}

void HyxPointOnEdgeCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  Take(source, &HyxPointOnEdgeCurveQel::_position, &HyxPointOnEdgeCurveQel::_onCurves);
}

std::function<void()> HyxPointOnEdgeCurveQel::PrepareForNewSupport() {
  std::vector<std::function<void()>> actions{FindAgainLater(*GetEdgeCurve(), _position)};
  for (int i = 0; i < GetNumberOfCurves(); ++i) actions.push_back(FindAgainLater(CurveAt(i), _onCurves[i]));
  return [actions = std::move(actions)] {
    for (const std::function<void()>& findAgain : actions) findAgain();
  };
}

void HyxPointOnEdgeCurveQel::MoveValues(HyxMovement& movement) {
  CheckImageOf(PointOf(movement, _position), movement);
  movement.MapPosition(0, _position);
  for (size_t i = 0; i < _onCurves.size(); ++i) movement.MapPosition(i + 1, _onCurves[i]);
}

void HyxPointOnEdgeCurveQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  HyxPointQel::ReportAnomalies(checkup);
  if (!HasItsArcs()) return;
  bool holdsCurves = true, reachesPositions = true;
  const auto check = [&](const HyxCurve& curve, const HyxParamData& position) {
    const double parameter = HyxCrvParam(position, curve.GetParamReference()).GetParam();
    reachesPositions &= HyxReaches(HyxRangeOf(curve.GetMaxLimits()), curve, parameter, GetResolution());
  };
  check(*GetEdgeCurve(), _position);
  for (int i = 0; i < GetNumberOfCurves(); ++i) {
    holdsCurves &= GetEdgeCurve()->IsContaining(&CurveAt(i)) != 0;
    check(CurveAt(i), _onCurves[i]);
  }
  if (!holdsCurves) ReportDefect(checkup, "SpecCurve", "NotInEdgeCurve");
  if (!reachesPositions) ReportDefect(checkup, "SPEC", "OutsideMaxLimits");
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
bool HyxPointOnSurfaceQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  HyxSurParam position, otherPosition;
  GetParam(position);
  static_cast<const HyxPointOnSurfaceQel&>(other).GetParam(otherPosition);
  return AreNear(*GetSurface(), position, otherPosition, context) && HyxPointQel::HasDefinitionOf(other, context);
}

bool HyxPointOnSurfaceQel::HasItsArcs() const {
  return HasArc(GetSurface()->GetKnotVectorU(), _u) && HasArc(GetSurface()->GetKnotVectorV(), _v);
}

void HyxPointOnSurfaceQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_u);
  values.Finite(_v);
  values.Require(HasItsArcs());
}

void HyxPointOnSurfaceQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxSurParam(_u, _v, nullptr));
}

void HyxPointOnSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  Take(source, &HyxPointOnSurfaceQel::_u, &HyxPointOnSurfaceQel::_v);
}

void HyxPointOnSurfaceQel::Follow(Change change) {
  if (change != Change::SupportReframed) return;
  const HyxSurface& surface = *GetSurface();
  double lowU, lowV, highU, highV, u, v;
  surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
  HyxSurParam(_u, _v, surface.GetParamReference()).GetParams(u, v);
  const auto pointAt = [&](double atU, double atV) { return surface.EvalPoint(surface.CreateParam(atU, atV)); };
  const double insideU = InFirstTurn(u, lowU, highU, GetResolution(), [&](double at) { return pointAt(at, v); });
  const double insideV = InFirstTurn(v, lowV, highV, GetResolution(), [&](double at) { return pointAt(insideU, at); });
  if (insideU == u && insideV == v) return;
  const HyxSurParam position = surface.CreateParam(insideU, insideV);
  _u = position.GetParamDataU();
  _v = position.GetParamDataV();
}

std::function<void()> HyxPointOnSurfaceQel::PrepareForNewSupport() {
  const HyxSurface& surface = *GetSurface();
  const double u = HyxGlobalParam(surface.GetKnotVectorU(), _u), v = HyxGlobalParam(surface.GetKnotVectorV(), _v);
  const auto find = [this, &surface, u, v] {
    PutAt(surface.GetKnotVectorU(), u, _u);
    PutAt(surface.GetKnotVectorV(), v, _v);
  };
  return FindAgainLater(surface, find, u, v);
}

void HyxPointOnSurfaceQel::MoveValues(HyxMovement& movement) {
  const auto& surface = static_cast<const HyxSurface&>(*movement.GetSupport().source);
  CheckImageOf(surface.EvalPoint({_u, _v, surface.GetParamReference()}), movement);
  movement.MapPosition(0, _u, _v);
}

HyxMacroPointQel::HyxMacroPointQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxMacroPointAdapter<HyxMacroPoint, HyxMacroPointQel>>(this);
}

// Macro points may stand on each other to any depth, so this must not call itself.
void HyxMacroPointQel::GetMathPoint(HyxMathPoint& point) const {
  const HyxMacroPointQel* lowest = this;
  while (!lowest->_points.empty()) {
    const HyxPoint& first = *lowest->GetPoint(1);
    const HyxQelObject* const object = first.IsQelKb();
    if (!object || object->GetVolatileType() != HyxMacroPointType) return first.GetMathPoint(point);
    lowest = static_cast<const HyxMacroPointQel*>(object);
  }
  point = HyxMathO;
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
  const Edit edit(*this, "Append");
  CheckSupport("Point", point);
  Link link{HyxPointType, _points.empty() ? HyxSubscribe : HyxReferenceOnly};
  HyxMakeRoom(_points);
  SetLink(link, point);
  _points.push_back(link);
  edit.End();
}

// The points must all lie where the first one does.
void HyxMacroPointQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  const HyxMathPoint place = GetMathPoint();
  double gap = 0;
  for (const Link& link : _points) {
    const double distance = place.DistanceTo(SupportOf<HyxPoint>(link).GetMathPoint());
    if (!(distance <= gap)) gap = distance;
    if (std::isnan(gap)) break;
  }
  ReportGap(checkup, "Geometry", "Gap", gap);
}

bool HyxMacroPointQel::PrepareLinks(size_t count) {
  _points.assign(count, {HyxPointType, HyxReferenceOnly});
  if (count > 0) _points.front().subscription = HyxSubscribe;
  return true;
}
