/*
 * Makes a p-curve that is a part of another one, with its own limits. The shape is borrowed: from
 * the library's object behind the other curve, or through a wrapper if there is none. It has to be
 * taken again whenever the supports change.
 */
#include "HyxTrimmedPCurveQel.h"
#include "HyxAdapter.h"
#include "HyxMovement.h"
#include "HyxSurParam.h"

HyxTrimmedPCurveQel::HyxTrimmedPCurveQel(HyxQelContainer* container) : HyxPCurveQel(container) {
  EmbedInterface<HyxTrimmedPCurveAdapter<HyxTrimmedPCurve, HyxTrimmedPCurveQel>>(this);
}

HyxTrimmedPCurveQel::HyxTrimmedPCurveQel(HyxQelContainer* container, HyxSurface* surface, HyxPCurve* curve,
                                         const HyxCrvLimits& limits)
    : HyxPCurveQel(container, surface) {
  CheckSupport("Curve", curve);
  TakeShapeOf(*curve);
  // The shape must have been taken by now, since its arcs are needed to read the limits. The check
  // in space then covers just the part between these limits.
  const HyxArcs arcs = GetShapeOfPCurve().GetArcs();
  InitLimits(limits, arcs);
  CheckInSpace(GetShapeOfPCurve(), arcs.LimitsFrom(RangeOf(limits, arcs)), *surface);
  EmbedInterface<HyxTrimmedPCurveAdapter<HyxTrimmedPCurve, HyxTrimmedPCurveQel>>(this);
  SetLinks(std::array<const HyxGeometry*, 2>{surface, curve});
}

void HyxTrimmedPCurveQel::TakeShapeOf(const HyxPCurve& curve) {
  _own = dynamic_cast<const HyxPCurveQel*>(Behind(curve));
  if (!_own) _foreign.emplace(curve);
  // A trimmed curve on another trimmed curve goes straight to the shape beneath. One step is
  // enough, as the other one did the same when it took its own shape.
  if (const auto* const trimmed = dynamic_cast<const HyxTrimmedPCurveQel*>(_own); trimmed && trimmed->_own)
    _own = trimmed->_own;
}

void HyxTrimmedPCurveQel::TakeSupports() {
  HyxPCurveQel::TakeSupports();
  TakeShapeOf(*GetPCurve());
}

// The other p-curve moves with its own surface, whose parameters may turn where those of this one don't. Then this
// curve can't follow it any more.
bool HyxTrimmedPCurveQel::NeedsOtherKind(const HyxMovement& movement) const {
  HyxSurface* const surfaceOfOther = GetPCurve()->GetSurface();
  if (surfaceOfOther == GetSurface()) return false;
  const HyxShapeMove move = GetShapeMove(movement), moveOfOther = movement.InUV(*surfaceOfOther);
  const auto moveAlike = [&](const HyxMathPoint& uv) {
    return (move.map * uv).DistanceTo(moveOfOther.map * uv) <= GetToleranceObject().ParametricEpsilon();
  };
  // An affine map of the plane is fixed by three points that aren't in line. If one move is the
  // identity and the other mirrors u, they agree at (0, 0) and (0, 1), but (1, 0) lands 2 apart.
  return !moveAlike(HyxMathO) || !moveAlike(HyxMathO + HyxMathI) || !moveAlike(HyxMathO + HyxMathJ);
}

HyxMathTransformation1D HyxTrimmedPCurveQel::MoveDefinition(const HyxMovement& movement) {
  return movement.GetSupport(PCurveLink).onCurve;
}

const HyxCurveShape& HyxTrimmedPCurveQel::GetShapeUV() const {
  GetPCurve();   // raises once it has let go
  return GetShapeOfPCurve();
}

void HyxTrimmedPCurveQel::ForeignShape::EvalJet(const HyxParamData& position, int order, HyxMathVector* jet) const {
  HyxSurParam point;
  // Slot 0 is for the point and the others for three derivatives, so the order can be 3 at most.
  HyxMathVector2D derivatives[4];
  _curve.Eval({position, _curve.GetParamReference()}, HyxCommandUpTo(order), &point, derivatives + 1, derivatives + 2,
              derivatives + 3);
  point.GetParams(derivatives[0].x, derivatives[0].y);
  for (int i = 0; i <= order; ++i) jet[i] = {derivatives[i].x, derivatives[i].y, 0};
}
