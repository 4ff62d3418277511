#include "HyxPLineQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"

HyxPLineQel::HyxPLineQel(HyxQelContainer* container) : HyxPCurveQel(container) {
  EmbedInterface<HyxPLineAdapter<HyxPLine, HyxPLineQel>>(this);
}

HyxPLineQel::HyxPLineQel(HyxQelContainer* container, HyxSurface* surface, const HyxSurParam& start,
                         const HyxSurParam& end)
    : HyxPCurveQel(container, surface) {
  _line.origin = CheckPointUV(start.GetParams(), *surface);
  _end = CheckPointUV(end.GetParams(), *surface);
  const double length = HyxCheckLarger("Line length", _line.origin.DistanceTo(_end), 0);
  _line.direction = _end - _line.origin;
  _line.range = {0, length};
  InitLimits();
  FollowSurface(*surface);
  EmbedInterface<HyxPLineAdapter<HyxPLine, HyxPLineQel>>(this);
  HoldSurface(surface);
}

HyxIsoParameter HyxPLineQel::GetIsoParameter(double mostSlant) const {
  const auto isFixed = [&](int i) { return std::abs(_line.direction[i]) <= mostSlant; };
  return isFixed(0) ? HyxIsoU : isFixed(1) ? HyxIsoV : HyxIsoNone;
}

void HyxPLineQel::FollowSurface(const HyxSurface& surface) {
  const HyxRange needed = GetRange().Union({0, _line.origin.DistanceTo(_end)});
  HyxMathBox box;
  box.AddInside(_line.origin);
  box.AddInside(_end);
  const auto [u, v] = RoomAround(box, surface);

  const auto within = [&](const HyxRange& room, int i) {
    const auto paramAt = [&](double coordinate) { return (coordinate - _line.origin[i]) / _line.direction[i]; };
    return HyxRange{paramAt(room.low), paramAt(room.high)}.Ordered();
  };
  switch (GetIsoParameter()) {
    case HyxIsoU: _line.range = needed.Union(within(v, 1)); break;
    case HyxIsoV: _line.range = needed.Union(within(u, 0)); break;
    case HyxIsoNone: _line.range = needed.Union(within(u, 0).Intersection(within(v, 1))); break;
  }
}

// On a plane it is a line. On an elementary surface it is a line or a circle where it runs along u or v. Where the
// image is as small as a point, or a line that is run through at another speed, the general way does.
HyxPCurveQel::Image HyxPLineQel::FindImage(const HyxCurveOnSurface& onSurface) const {
  const HyxSurface& surface = onSurface.GetSurface();
  const bool isOnPlane = surface.IsATypeOf(HyxPlaneType);
  const HyxIsoParameter iso = GetIsoParameter(HyxTolerance::RelativeEpsilon());
  if (!isOnPlane && (iso == HyxIsoNone || !surface.IsATypeOf(HyxElementarySurfaceType))) return {};
  HyxCurveJet jet;
  onSurface.EvalJet({}, 2, jet);
  const HyxMathPoint start(jet[0]);
  const bool isAtUnitSpeed = std::abs(jet[1].SquareNorm() - 1) <= HyxTolerance::RelativeEpsilon();
  const bool isLine = isOnPlane || surface.IsLinear() == iso;
  if (isLine && (isOnPlane || isAtUnitSpeed)) return HyxLineShape(start, jet[1], _line.range);
  if (isLine) return {};
  HyxMathTransformation1D toAngle;
  iso == HyxIsoU ? surface.GetMappingV(toAngle) : surface.GetMappingU(toAngle);
  if (jet[1].Norm() < toAngle.a * GetResolution()) return {};
  return HyxTurnShape(start, jet[1], jet[2], toAngle.a, _line.range);
}

void HyxPLineQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxPCurveQel::TakeValuesOf(source);
  Take(source, &HyxPLineQel::_line, &HyxPLineQel::_end);
}

// Where the start or the end comes to lie outside the model, the line begins at its point that is nearest to (0, 0),
// and the end follows at a distance that keeps it in the model.
HyxMathTransformation1D HyxPLineQel::MoveDefinition(const HyxMovement& movement) {
  const HyxShapeMove move = GetShapeMove(movement);
  const HyxLineShape source = _line;
  const HyxRange limits = GetRange();
  const double factor = HyxCheckLarger("Line length", _line.Move(move), 0);
  CheckMovedEnds(movement, source, _line, limits, factor);
  _end = move.map * _end;
  const auto isOutside = [&](const HyxMathPoint& uv) {
    return HyxKept<HyxError>(CheckMovedPoint(uv, movement, HyxAnswerIfInvalid)) != nullptr;
  };
  double shift = 0;
  if (isOutside(_line.origin) || isOutside(_end)) {
    shift = -_line.MoveOriginNear(HyxMathO);
    _end = _line.origin + GetModelSize() * _line.direction;
    for (const HyxMathPoint& uv : {_line.origin, _end}) CheckMovedPoint(uv, movement, HyxRaiseIfInvalid);
  }
  return {factor, shift};
}

void HyxPLineQel::StoreValues(HyxStoredValues& values) {
  values.Finite(_line.origin);
  values.Direction(_line.direction);
  values.NonEmptyRange(_line.range);
  values.Finite(_end);
}

void HyxPLineQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "From", _line.origin);
  HyxDumpValue(output, "To", _end);
}
