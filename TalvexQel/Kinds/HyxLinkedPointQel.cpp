/*
 * Implements points defined by other geometry: on a curve, on an edge curve and its curves, on a
 * surface, or by a list of points. None of them stores coordinates: a point on a support keeps a
 * lasting position, which is read against the present knot vector and evaluated there when asked.
 * Follow adapts the positions after a change of the support, and MoveValues maps them when support
 * and point move together. Two positions are compared by the length of the way between them on the
 * support, not by their parameters. The constructors check their input and set the positions
 * before they set the links.
 */
#include "HyxLinkedPointQel.h"
#include "HyxAdapter.h"
#include "HyxCompareContext.h"
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxCurveAsShape.h"
#include "HyxCurveReach.h"
#include "HyxGuards.h"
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

// The knot vector is passed as a function, which leaves it to the position whether to ask for it.
HyxParamData PositionOn(const HyxCurve& curve, const HyxLastingPosition& position) {
  return position.Get([&] { return curve.GetKnotVector(); });
}
HyxSurParam PositionOn(const HyxSurface& surface, const HyxLastingPosition& u, const HyxLastingPosition& v) {
  return {u.Get([&] { return surface.GetKnotVectorU(); }), v.Get([&] { return surface.GetKnotVectorV(); }),
          surface.GetParamReference()};
}

HyxUV<HyxRange> MaximalRangesOf(const HyxSurface& surface) {
  HyxUV<HyxRange> maximal;
  // Both low ends come first, then both high ends.
  surface.GetMaxLimits().GetExtremities(maximal.u.low, maximal.v.low, maximal.u.high, maximal.v.high);
  return maximal;
}

// Where a support was turned against itself, a position on it may have left the maximal limits. This finds the
// parameter within them that lies whole turns away; pointAt tells whether it gives the same point.
template <class PointAt> double InFirstTurn(double t, const HyxRange& maximal, double resolution, PointAt pointAt) {
  const auto [low, high] = maximal;
  // The second test also catches an empty range and NaN limits, which would spoil the division
  // below.
  if (maximal.Contains(t) || !(low < high)) return t;
  // On the limits 0 to 10, 23 gives 23 - 10 * 2 = 3, and -4 gives -4 + 10 = 6, as floor rounds
  // down to -1. The clamp catches a result that rounding puts just outside.
  const double inside = std::clamp(t - (high - low) * std::floor((t - low) / (high - low)), low, high);
  // On an open support a parameter one range away gives another point. Then t stays as it is, and
  // a test against the limits can still find that it lies outside.
  return pointAt(inside).DistanceTo(pointAt(t)) <= resolution ? inside : t;
}
double InFirstTurn(const HyxCurve& curve, double t) {
  return InFirstTurn(t, HyxRangeOf(curve.GetMaxLimits()), curve.GetToleranceObject().Resolution(),
                     [&](double at) { return curve.EvalPoint(curve.CreateParam(at)); });
}
HyxMathPoint2D InFirstTurn(const HyxSurface& surface, double u, double v) {
  const HyxUV<HyxRange> maximal = MaximalRangesOf(surface);
  const double resolution = surface.GetToleranceObject().Resolution();
  const auto pointAt = [&](double atU, double atV) { return surface.EvalPoint(surface.CreateParam(atU, atV)); };
  // First u is brought inside with v as given, then v with the u just found, so that the last
  // comparison is made on the u that is returned.
  const double insideU = InFirstTurn(u, maximal.u, resolution, [&](double at) { return pointAt(at, v); });
  return {insideU, InFirstTurn(v, maximal.v, resolution, [&](double at) { return pointAt(insideU, at); })};
}

// The length of the way between two parameters. Where they lie more than half a turn apart, it may be shorter across
// the seam.
template <class IsClosed, class LengthOf>
double WayBetween(double a, double b, const HyxRange& maximal, IsClosed isClosed, LengthOf lengthOf) {
  const HyxRange between = HyxRange{a, b}.Ordered();
  const double direct = lengthOf(between);
  // Half a turn is measured in parameters, so no length is needed for it. Since isClosed is asked
  // only when this holds, most comparisons of near positions spare that question.
  const bool areFarApart = 2 * (between.high - between.low) > maximal.high - maximal.low;
  if (!areFarApart || !isClosed()) return direct;
  // The way across the seam is the rest of the range: on the limits 0 to 10, the positions 1 and 9
  // are joined by 0 to 1 and 9 to 10, against 1 to 9 directly. Ordered keeps a part valid when a
  // position lies beyond the limits.
  const HyxRange beforeBoth = HyxRange{maximal.low, between.low}.Ordered();
  const HyxRange afterBoth = HyxRange{between.high, maximal.high}.Ordered();
  return std::min(direct, lengthOf(beforeBoth) + lengthOf(afterBoth));
}

// Whether the way along the curve from one position to the other is no longer than the tolerance.
bool AreNear(const HyxCurve& curve, const HyxCrvParam& a, const HyxCrvParam& b, const HyxCompareContext& context) {
  const HyxCurveAsShape shape(curve);
  // Positions a whole turn apart count as the same place, so both are brought into the first turn
  // before the way is measured. The two ends of a closed curve are near as well, since the way
  // across the seam is then 0.
  const double from = InFirstTurn(curve, a.GetParam()), to = InFirstTurn(curve, b.GetParam());
  const double way = WayBetween(
      from, to, HyxRangeOf(curve.GetMaxLimits()), [&] { return curve.IsClosed(); },
      [&](const HyxRange& range) { return shape.LengthOf(range); });
  return way <= context.GetTolerance();
}

// The same on a surface, where the ways along u and along v stand at about right angles.
bool AreNear(const HyxSurface& surface, const HyxSurParam& a, const HyxSurParam& b, const HyxCompareContext& context) {
  const HyxSurfaceAsShape shape(surface);
  const HyxUV<HyxRange> maximal = MaximalRangesOf(surface);
  const HyxMathPoint2D from = InFirstTurn(surface, a.GetParamU(), a.GetParamV());
  const HyxMathPoint2D to = InFirstTurn(surface, b.GetParamU(), b.GetParamV());
  // The way goes along u at the v of the first position, then along v at the u of the second, so
  // the two legs meet at (to.x, from.y). Legs of 3 and 4 give hypot 5, which is compared with the
  // tolerance.
  const double alongU = WayBetween(
      from.x, to.x, maximal.u, [&] { return surface.IsClosedU(); },
      [&](const HyxRange& u) { return shape.LengthOnIso(HyxIsoV, from.y, u); });
  const double alongV = WayBetween(
      from.y, to.y, maximal.v, [&] { return surface.IsClosedV(); },
      [&](const HyxRange& v) { return shape.LengthOnIso(HyxIsoU, to.x, v); });
  return std::hypot(alongU, alongV) <= context.GetTolerance();
}

// Shared by the constructor and Add: a point on an edge curve carries at most one position for
// each curve given to it.
[[noreturn, gnu::cold]] void RefuseSecondPosition() {
  HyxTalvexInputError::Raise(
      {HyxTalvexInputError::InvalidInputCurveSeveralTimesInEdgeCurve, "GeoObInSecondPositionOnCurve"});
}

// Which maximal limits of the support a position misses by more than the tolerance. Mostly it misses none.
std::optional<HyxRange> MissedRange(const HyxCurve& curve, double t, double tolerance) {
  // An empty result means that the position is reached; otherwise the range that it misses is
  // returned, for the caller to use.
  const HyxRange maximal = HyxRangeOf(curve.GetMaxLimits());
  return HyxReaches(maximal, curve, t, tolerance) ? std::nullopt : std::optional(maximal);
}
std::optional<HyxRange> MissedRange(const HyxSurface& surface, const HyxMathPoint2D& at, double tolerance) {
  const HyxUV<HyxRange> maximal = MaximalRangesOf(surface);
  const auto pointAt = [&](double u, double v) { return surface.EvalPoint(surface.CreateParam(u, v)); };
  // Each direction is tested with the other parameter held fixed. If both are missed, only the
  // range of u is returned.
  if (!HyxReaches(maximal.u, at.x, tolerance, [&](double u) { return pointAt(u, at.y); })) return maximal.u;
  if (!HyxReaches(maximal.v, at.y, tolerance, [&](double v) { return pointAt(at.x, v); })) return maximal.v;
  return {};
}

// The point at a position on the first support of what is moved.
HyxMathPoint PointOf(const HyxMovement& movement, const HyxLastingPosition& position) {
  // The cast relies on the caller: only points whose first support is a curve may use this. The
  // position is evaluated on the source of the movement, so it must not have been moved yet.
  const auto& curve = static_cast<const HyxCurve&>(*movement.GetSupport().source);
  return curve.EvalPoint({PositionOn(curve, position), curve.GetParamReference()});
}

// Moves a position on the curve behind that link.
void Move(HyxLastingPosition& position, const HyxMovement& movement, size_t link = 0) {
  // The map gives the new parameter, and its factor map.a goes along with it, so that the position
  // learns how the parameters were stretched.
  const HyxMathTransformation1D& map = movement.GetSupport(link).onCurve;
  position.MoveToImage(map.Apply(position.GetGlobal()), map.a);
}

}

// The constructor with a curve delegates here. Until a link is set there is no curve, and the
// methods that read it can't be used.
HyxPointOnCurveQel::HyxPointOnCurveQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxPointOnCurveAdapter<HyxPointOnCurve, HyxPointOnCurveQel>>(this);
}

HyxPointOnCurveQel::HyxPointOnCurveQel(HyxQelContainer* container, const HyxCrvParam& position, HyxCurve* curve)
    : HyxPointOnCurveQel(container) {
  CheckSupport("Curve", curve);
  // A parameter that isn't finite is refused before the curve is evaluated with it.
  HyxCheckFinite("Parameter", position.GetLocalParam());
  // The parameter data is combined with the reference of this curve, whatever reference the
  // caller's position came with.
  CheckPoint(curve->EvalPoint({position.GetParamData(), curve->GetParamReference()}), HyxRaiseIfInvalid);
  // The position is tied to the knot vector as it is now. The link follows last, after the checks
  // have passed.
  _position = {curve->GetKnotVector(), position.GetParamData()};
  SetLink(_curve, curve);
}

// The point is evaluated anew on each call, so it shows the curve as it is at that moment.
void HyxPointOnCurveQel::GetMathPoint(HyxMathPoint& point) const {
  HyxCrvParam position;
  GetParam(position);
  point = GetCurve()->EvalPoint(position);
}

HyxCurve* HyxPointOnCurveQel::GetCurve() const { return &SupportOf<HyxCurve>(_curve); }
void HyxPointOnCurveQel::GetParam(HyxCrvParam& position) const {
  position.SetParam(PositionOn(*GetCurve(), _position), GetCurve()->GetParamReference());
}
// Both positions are measured on the curve of this point, and the base class is asked only if they
// are near. The cast needs `other` to be of the same kind.
bool HyxPointOnCurveQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  HyxCrvParam position, otherPosition;
  GetParam(position);
  static_cast<const HyxPointOnCurveQel&>(other).GetParam(otherPosition);
  return AreNear(*GetCurve(), position, otherPosition, context) && HyxPointQel::HasDefinitionOf(other, context);
}

bool HyxPointOnCurveQel::HasItsArcs() const { return _position.HasItsArc(GetCurve()->GetKnotVector()); }

// The knot vector comes from the curve, so the link must be in place before the position is
// written or read.
void HyxPointOnCurveQel::StoreValues(HyxStoredValues& values) { _position.Store(values, GetCurve()->GetKnotVector()); }

void HyxPointOnCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxCrvParam(PositionOn(*GetCurve(), _position), nullptr));
}

void HyxPointOnCurveQel::TakeValuesOf(const HyxConcreteQel& source) { Take(source, &HyxPointOnCurveQel::_position); }

void HyxPointOnCurveQel::Follow(Change change) {
  _position.FindAgain();
  // Only a reframed support can call for another turn: on a closed curve with the limits 0 to 10,
  // a position at 12 then moves to 2. Elsewhere the parameter is left as found.
  if (change == Change::SupportReframed) _position.MoveTo(InFirstTurn(*GetCurve(), _position.GetGlobal()));
}

// The support to test is the one passed in, which need not be the linked curve. A position that is
// merely whole turns outside is not counted as missed, since it is brought into the first turn
// before the test.
std::optional<HyxRange> HyxPointOnCurveQel::GetMissedRange(size_t, const HyxGeometry& support, double tolerance) const {
  const auto& curve = static_cast<const HyxCurve&>(support);
  return MissedRange(curve, InFirstTurn(curve, _position.GetGlobal()), tolerance);
}

void HyxPointOnCurveQel::MoveValues(HyxMovement& movement) {
  // The point is taken from the source at the old position, so this must come before the position
  // moves.
  CheckImageOf(PointOf(movement, _position), movement);
  Move(_position, movement);
}

HyxPointOnEdgeCurveQel::HyxPointOnEdgeCurveQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxPointOnEdgeCurveAdapter<HyxPointOnEdgeCurve, HyxPointOnEdgeCurveQel>>(this);
}

HyxPointOnEdgeCurveQel::HyxPointOnEdgeCurveQel(HyxQelContainer* container, int count, const HyxCurve* const* curves,
                                               const HyxCrvParam* positions, const HyxEdgeCurve* edgeCurve)
    : HyxPointOnEdgeCurveQel(container) {
  CheckSupport("Edge curve", edgeCurve);
  // A count of 0 is allowed, and the two arrays may then be null.
  HyxCheckCount("Number of curves", count, 0);
  if (count > 0) HyxCheckPointer("Curves", curves);
  if (count > 0) HyxCheckPointer("Parameters", positions);

  // The edge curve takes place 0, and the other curves follow in the order given. So link i + 1
  // belongs to _onCurves[i], and there is one link more than there are positions in _onCurves. The
  // other methods rely on this.
  std::vector<const HyxGeometry*> supports{edgeCurve};
  for (int i = 0; i < count; ++i) {
    CheckPosition(curves[i], positions[i], *edgeCurve);
    // The edge curve may be among the curves given, but gets no second link: its position is kept
    // in _position.
    if (curves[i] == edgeCurve) continue;
    if (std::ranges::find(supports, curves[i]) != supports.end()) RefuseSecondPosition();
    supports.push_back(curves[i]);
    _onCurves.push_back({curves[i]->GetKnotVector(), positions[i].GetParamData()});
  }
  HyxCrvParam position = edgeCurve->GetStartLimit();
  // Only the first position decides where the point lies on the edge curve; the others are kept as
  // given. Without any, the point stays at the start limit.
  if (count > 0) edgeCurve->GetEquivalentParam(positions[0], curves[0], edgeCurve, position);
  _position = {edgeCurve->GetKnotVector(), position.GetParamData()};
  // No link subscribes, not even the one to the edge curve.
  _links.resize(supports.size(), {HyxCurveType, HyxReferenceOnly});
  SetLinks(supports);
}

// Serves the constructor and Add. The curve must be the edge curve itself or one that it contains,
// and the position must be finite and give a valid point. Whether the curve already has a position
// is left to the callers.
void HyxPointOnEdgeCurveQel::CheckPosition(const HyxCurve* curve, const HyxCrvParam& position,
                                           const HyxEdgeCurve& edgeCurve) const {
  HyxCheckPointer("Curve", curve);
  if (curve != &edgeCurve && !edgeCurve.IsContaining(curve))
    HyxTalvexInputError::Raise(
        {HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve, "GeoObInCurveNotInEdge"});
  HyxCheckFinite("Parameter", position.GetLocalParam());
  CheckPoint(curve->EvalPoint({position.GetParamData(), curve->GetParamReference()}), HyxRaiseIfInvalid);
}

void HyxPointOnEdgeCurveQel::GetMathPoint(HyxMathPoint& point) const {
  HyxCrvParam position;
  GetParam(position);
  // The edge curve alone gives the place; the positions on its curves don't enter.
  point = GetEdgeCurve()->EvalPoint(position);
}

HyxEdgeCurve* HyxPointOnEdgeCurveQel::GetEdgeCurve() const { return &SupportOf<HyxEdgeCurve>(_links[0]); }
HyxCurve* HyxPointOnEdgeCurveQel::GetCurve() const { return GetEdgeCurve(); }
void HyxPointOnEdgeCurveQel::GetParam(HyxCrvParam& position) const {
  position.SetParam(PositionOn(*GetEdgeCurve(), _position), GetEdgeCurve()->GetParamReference());
}

void HyxPointOnEdgeCurveQel::GetCurveAndParam(int index, HyxCurve*& curve, HyxCrvParam& position) const {
  // The index starts at 0 and leaves out the edge curve. Without other curves the range is 0 to
  // -1, so no index fits.
  HyxCheckBetween("Curve Number", index, 0, GetNumberOfCurves() - 1);
  curve = &CurveAt(index);
  position.SetParam(PositionOn(*curve, _onCurves[index]), curve->GetParamReference());
}

void HyxPointOnEdgeCurveQel::GetParam(const HyxCurve* curve, HyxCrvParam& position) const {
  // The search begins behind the edge curve, whose position isn't in _onCurves. For links to E, A
  // and B, a request for B finds place 2 and so index 1.
  const auto carried = std::ranges::find(_links.begin() + 1, _links.end(), curve, &Link::support);
  if (carried != _links.end()) {
    HyxCurve* same = nullptr;
    return GetCurveAndParam(int(carried - _links.begin()) - 1, same, position);
  }
  // A curve without a position of its own gets one converted from the position on the edge curve.
  // It isn't kept, so the next request converts again.
  HyxCrvParam own;
  GetParam(own);
  GetEdgeCurve()->GetEquivalentParam(own, GetEdgeCurve(), curve, position);
}

void HyxPointOnEdgeCurveQel::Add(HyxCurve* curve, const HyxCrvParam& position) {
  const Edit edit(*this, "Add");
  CheckPosition(curve, position, *GetEdgeCurve());
  // The point has a position on the edge curve already, so the given one is checked but not taken,
  // and the edit isn't ended.
  if (curve == GetEdgeCurve()) return;
  // The search covers the edge curve's link as well, though that case has returned above.
  if (std::ranges::find(_links, curve, &Link::support) != _links.end()) RefuseSecondPosition();
  const HyxLastingPosition onCurve(curve->GetKnotVector(), position.GetParamData());
  Link link{HyxCurveType, HyxReferenceOnly};
  // Room is made in both vectors before the link is set. The two push_back calls then need no
  // memory, so they can't fail and leave a link without its position.
  HyxMakeRoom(_links);
  HyxMakeRoom(_onCurves);
  SetLink(link, curve);
  _links.push_back(link);
  _onCurves.push_back(onCurve);
  edit.End();
}

bool HyxPointOnEdgeCurveQel::HasDefinitionOf(const HyxConcreteQel& point, const HyxCompareContext& context) const {
  const auto& other = static_cast<const HyxPointOnEdgeCurveQel&>(point);
  HyxCrvParam position, otherPosition;
  GetParam(position);
  other.GetParam(otherPosition);
  bool areNear = AreNear(*GetEdgeCurve(), position, otherPosition, context);
  // The curves are compared by index, so the order in which they were added counts. The loop stops
  // at the first pair that isn't near.
  for (int i = 0; i < GetNumberOfCurves() && areNear; ++i) {
    HyxCurve* curve;
    GetCurveAndParam(i, curve, position);
    other.GetCurveAndParam(i, curve, otherPosition);
    areNear = AreNear(*curve, position, otherPosition, context);
  }
  return areNear && HyxPointQel::HasDefinitionOf(other, context);
}

bool HyxPointOnEdgeCurveQel::PrepareLinks(size_t count) {
  // The edge curve needs a link, so a count of 0 is refused; count - 1 would also wrap around to a
  // huge size. Three links give two positions in _onCurves.
  if (count == 0) return false;
  _links.resize(count, {HyxCurveType, HyxReferenceOnly});
  _onCurves.resize(count - 1);
  return true;
}

bool HyxPointOnEdgeCurveQel::HasItsArcs() const {
  for (int i = 0; i < GetNumberOfCurves(); ++i)
    if (!_onCurves[i].HasItsArc(CurveAt(i).GetKnotVector())) return false;
  return _position.HasItsArc(GetEdgeCurve()->GetKnotVector());
}

// The edge curve's position comes first, then the others in the order of their links. The number
// isn't stored here, so _onCurves must have its size before reading, as PrepareLinks gives it.
void HyxPointOnEdgeCurveQel::StoreValues(HyxStoredValues& values) {
  _position.Store(values, GetEdgeCurve()->GetKnotVector());
  for (int i = 0; i < GetNumberOfCurves(); ++i) _onCurves[i].Store(values, CurveAt(i).GetKnotVector());
}

void HyxPointOnEdgeCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Position", HyxCrvParam(PositionOn(*GetEdgeCurve(), _position), nullptr));
  for (int i = 0; i < GetNumberOfCurves(); ++i)
    HyxDumpValue(output, "On a curve", HyxCrvParam(PositionOn(CurveAt(i), _onCurves[i]), nullptr));
}

// Both members are taken together, since _onCurves matches the links only as a whole.
void HyxPointOnEdgeCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  Take(source, &HyxPointOnEdgeCurveQel::_position, &HyxPointOnEdgeCurveQel::_onCurves);
}

void HyxPointOnEdgeCurveQel::Follow(Change change) {
  // Each position follows on its own curve, since the curves have limits and knots of their own.
  const auto follow = [&](const HyxCurve& curve, HyxLastingPosition& position) {
    position.FindAgain();
    if (change == Change::SupportReframed) position.MoveTo(InFirstTurn(curve, position.GetGlobal()));
  };
  follow(*GetEdgeCurve(), _position);
  for (int i = 0; i < GetNumberOfCurves(); ++i) follow(CurveAt(i), _onCurves[i]);
}

std::optional<HyxRange> HyxPointOnEdgeCurveQel::GetMissedRange(size_t link, const HyxGeometry& support,
                                                               double tolerance) const {
  const auto& curve = static_cast<const HyxCurve&>(support);
  // Link 0 is the edge curve, and link 2, for instance, has its position in _onCurves[1].
  const HyxLastingPosition& position = link == 0 ? _position : _onCurves[link - 1];
  return MissedRange(curve, InFirstTurn(curve, position.GetGlobal()), tolerance);
}

void HyxPointOnEdgeCurveQel::MoveValues(HyxMovement& movement) {
  // One check is enough for the place, which depends on the edge curve alone. The positions on the
  // other curves move by the maps of their own links.
  CheckImageOf(PointOf(movement, _position), movement);
  Move(_position, movement);
  for (size_t i = 0; i < _onCurves.size(); ++i) Move(_onCurves[i], movement, i + 1);
}

// A copy on another edge keeps its position on that, and one on each of its own curves that this edge holds, too.
void HyxPointOnEdgeCurveQel::LeaveStraySupports() {
  // The check runs from the last curve to the first, so that erasing one doesn't shift those still
  // to be checked.
  size_t toCheck = _onCurves.size();
  const auto checkLast = [&] {
    // The count goes down before anything can raise, so a repeat after an error goes on with the
    // next curve instead of meeting the same one again.
    --toCheck;
    const auto link = _links.begin() + 1 + toCheck;
    // A curve stays only where it first occurs among the links, the edge curve included. If E
    // holds A but not B, the links E, A, B, A lose the last A as a repetition, then B as a stray,
    // and E, A remain.
    const bool isFirstOnCurve = std::ranges::find(_links.begin(), link, link->support, &Link::support) == link;
    if (isFirstOnCurve && GetEdgeCurve()->IsContaining(&CurveAt(toCheck))) return;
    // The position goes first: whoever hears that the curve goes may ask this point, or remove it.
    Link stray = *link;
    // The link was copied because erase invalidates the iterator. Both vectors shrink before
    // SetLink is called, so that they match for whoever looks at this point meanwhile.
    _links.erase(link);
    _onCurves.erase(_onCurves.begin() + toCheck);
    SetLink(stray, nullptr);
  };
  // Others of the same run may need the curve later, so it doesn't go just because nobody uses it now.
  const HyxQelWhenRemoved former = HyxQelObject::SetReleaseReference(HyxQelRemoveRemovable);
  // The former setting applies to the whole library's release of references, so it is put back on
  // leaving, also after an error.
  const HyxAtScopeEnd restore([&] { HyxQelObject::SetReleaseReference(former); });
  // HasSupports is asked before each round, since letting a curve go may cause this point to lose
  // its supports.
  HyxRepeatDespiteErrors([&] { return toCheck > 0 && HasSupports(); }, checkLast);
}

void HyxPointOnEdgeCurveQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  HyxPointQel::ReportAnomalies(checkup);
  // Without its arcs a position can't be judged against the limits, so nothing more is reported
  // here.
  if (!HasItsArcs()) return;
  bool holdsCurves = true, reachesPositions = true;
  const auto check = [&](const HyxCurve& curve, const HyxLastingPosition& position) {
    // The position is tested as it stands, without looking for it in the first turn.
    reachesPositions &= !MissedRange(curve, position.GetGlobal(), GetResolution());
  };
  check(*GetEdgeCurve(), _position);
  for (int i = 0; i < GetNumberOfCurves(); ++i) {
    // The comparison with 0 matters: &= works on bits, so a result of 2 would clear the flag, as 1
    // & 2 is 0. The flags gather over the curves, so each defect is reported once at most.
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
  const HyxParamData u = position.GetParamDataU(), v = position.GetParamDataV();
  // Both parameters are checked before the surface is evaluated with them.
  HyxCheckFinite("Parameter", std::array{u.local, v.local});
  CheckPoint(surface->EvalPoint({u, v, surface->GetParamReference()}), HyxRaiseIfInvalid);
  // Each direction has its own knot vector and so its own lasting position.
  _u = {surface->GetKnotVectorU(), u};
  _v = {surface->GetKnotVectorV(), v};
  SetLink(_surface, surface);
}

void HyxPointOnSurfaceQel::GetMathPoint(HyxMathPoint& point) const {
  HyxSurParam position;
  GetParam(position);
  GetSurface()->EvalPoint(position, point);
}

HyxSurface* HyxPointOnSurfaceQel::GetSurface() const { return &SupportOf<HyxSurface>(_surface); }
void HyxPointOnSurfaceQel::GetParam(HyxSurParam& position) const { position = PositionOn(*GetSurface(), _u, _v); }
bool HyxPointOnSurfaceQel::HasDefinitionOf(const HyxConcreteQel& other, const HyxCompareContext& context) const {
  HyxSurParam position, otherPosition;
  GetParam(position);
  static_cast<const HyxPointOnSurfaceQel&>(other).GetParam(otherPosition);
  return AreNear(*GetSurface(), position, otherPosition, context) && HyxPointQel::HasDefinitionOf(other, context);
}

bool HyxPointOnSurfaceQel::HasItsArcs() const {
  return _u.HasItsArc(GetSurface()->GetKnotVectorU()) && _v.HasItsArc(GetSurface()->GetKnotVectorV());
}

// The surface must be linked before this, and u comes before v in writing and reading alike.
void HyxPointOnSurfaceQel::StoreValues(HyxStoredValues& values) {
  _u.Store(values, GetSurface()->GetKnotVectorU());
  _v.Store(values, GetSurface()->GetKnotVectorV());
}

void HyxPointOnSurfaceQel::DumpValues(HyxQelOutput& output) const {
  const HyxSurParam position = PositionOn(*GetSurface(), _u, _v);
  HyxDumpValue(output, "Position", HyxSurParam(position.GetParamDataU(), position.GetParamDataV(), nullptr));
}

void HyxPointOnSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  Take(source, &HyxPointOnSurfaceQel::_u, &HyxPointOnSurfaceQel::_v);
}

void HyxPointOnSurfaceQel::Follow(Change change) {
  _u.FindAgain();
  _v.FindAgain();
  if (change != Change::SupportReframed) return;
  // The pair is worked out before either is moved, since the test of one direction evaluates the
  // surface at the other.
  const HyxMathPoint2D inside = InFirstTurn(*GetSurface(), _u.GetGlobal(), _v.GetGlobal());
  _u.MoveTo(inside.x);
  _v.MoveTo(inside.y);
}

std::optional<HyxRange> HyxPointOnSurfaceQel::GetMissedRange(size_t, const HyxGeometry& support,
                                                             double tolerance) const {
  const auto& surface = static_cast<const HyxSurface&>(support);
  return MissedRange(surface, InFirstTurn(surface, _u.GetGlobal(), _v.GetGlobal()), tolerance);
}

void HyxPointOnSurfaceQel::MoveValues(HyxMovement& movement) {
  const HyxMovement::Support& support = movement.GetSupport();
  const auto& surface = static_cast<const HyxSurface&>(*support.source);
  // The point comes from the source surface at the old position, so it is checked before u and v
  // move.
  CheckImageOf(surface.EvalPoint(PositionOn(surface, _u, _v)), movement);
  // Each new parameter may depend on both old ones, so both are computed before either is
  // replaced. The factors c[0] and c[3] do for u and v what map.a does on a curve.
  const HyxMathPoint2D moved = support.onSurface * HyxMathPoint2D(_u.GetGlobal(), _v.GetGlobal());
  _u.MoveToImage(moved.x, support.onSurface.c[0]);
  _v.MoveToImage(moved.y, support.onSurface.c[3]);
}

HyxMacroPointQel::HyxMacroPointQel(HyxQelContainer* container) : HyxPointQel(container) {
  EmbedInterface<HyxMacroPointAdapter<HyxMacroPoint, HyxMacroPointQel>>(this);
}

// Macro points may stand on each other to any depth, so this must not call itself.
void HyxMacroPointQel::GetMathPoint(HyxMathPoint& point) const {
  // The loop goes down by the first points: a macro point on a macro point on P asks P. It ends at
  // a point of another kind or of another library, which is asked itself, or at an empty macro
  // point, which gives the origin.
  const HyxMacroPointQel* lowest = this;
  while (!lowest->_points.empty()) {
    const HyxPoint& first = *lowest->GetPoint(1);
    const HyxQelObject* const object = first.IsQelKb();
    // The type is compared before the cast below, which is valid only for a macro point.
    if (!object || object->GetVolatileType() != HyxMacroPointType) return first.GetMathPoint(point);
    lowest = static_cast<const HyxMacroPointQel*>(object);
  }
  point = HyxMathO;
}

HyxPoint* HyxMacroPointQel::GetPoint(int rank) const {
  // Ranks start at 1, so rank 1 is _points[0]. An empty macro point has no valid rank.
  if (rank < 1 || rank > GetNumberOfPoints())
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, "Point Number", 1, GetNumberOfPoints());
  return &SupportOf<HyxPoint>(_points[rank - 1]);
}

// Null gives false. Only the points held directly count, not those of a macro point among them.
unsigned char HyxMacroPointQel::IsContaining(const HyxPoint* point) const {
  return point && std::ranges::find(_points, point, &Link::support) != _points.end();
}

void HyxMacroPointQel::Append(HyxPoint* point) {
  const Edit edit(*this, "Append");
  CheckSupport("Point", point);
  // Only the first point is subscribed to, because it alone gives the place; the others are just
  // referred to.
  Link link{HyxPointType, _points.empty() ? HyxSubscribe : HyxReferenceOnly};
  // Room comes before the link is set, so that push_back can't fail afterwards.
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
    // Written this way, a NaN distance becomes the gap, where distance > gap would pass over it.
    // The loop must then stop, since the next distance would replace the NaN.
    if (!(distance <= gap)) gap = distance;
    if (std::isnan(gap)) break;
  }
  ReportGap(checkup, "Geometry", "Gap", gap);
}

bool HyxMacroPointQel::PrepareLinks(size_t count) {
  // The links are made anew under the same rule as in Append: the first subscribes, the others
  // don't. Unlike a point on an edge curve, a macro point may have no links at all.
  _points.assign(count, {HyxPointType, HyxReferenceOnly});
  if (count > 0) _points.front().subscription = HyxSubscribe;
  return true;
}
