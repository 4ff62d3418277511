// What a copied or moved curve takes over from its source.
#include "HyxCurveQel.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxLineShape.h"
#include "HyxMovement.h"
#include "HyxProcCurve.h"
#include "HyxProcCurveDef.h"
#include "HyxTalvexError.h"
#include "HyxTransfoManager.h"

// Takes the limits as they were set, not as GetRange would narrow them. The ends given by a caller
// must change together with them: without the reset, old ends of this curve would be answered for
// new limits. The cast relies on a source that is a curve.
void HyxCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  const auto& curve = static_cast<const HyxCurveQel&>(source);
  _limits = curve._limits;
  if (const HyxEnds* const ends = curve.GetGivenEnds()) RequireOfKnots().givenEnds = *ends;
  else ForgetGivenEnds();
}

bool HyxCurveQel::StaysInPlace(HyxTransfoManager& manager) const {
  const HyxMathTransformation* move;
  manager.GetMathTransformation(move);
  // Without a transformation in matrix form the answer is false, and nothing is reported to the
  // manager.
  return move && StaysInPlace(ShapeInSpace, *move, manager);
}

bool HyxCurveQel::StaysInPlace(ShapeOf shapeOf, const HyxMathTransformation& move, HyxTransfoManager& manager) const {
  HyxMathTransformation1D map;
  // The curve is compared with itself, moved. Only a gap of rounding is allowed, not the model's
  // tolerance, and the map found on the way tells how parameters shift within the unchanged curve.
  if (!Matches(shapeOf, move, this, HyxGap::OfRounding(GetToleranceObject()), &map)) return false;
  manager.SetTransfoW(static_cast<HyxCurve*>(GetEmbeddedInterface()), map);
  return true;
}

HyxGeometry* HyxCurveQel::CreateImageOver(HyxTransfoManager& manager) {
  const HyxMathTransformation* transformation;
  manager.GetMathTransformation(transformation);
  CheckImageOf(GetShape(), HyxRequired(transformation));
  auto* const source = static_cast<HyxCurve*>(manager.GetUnmoved(static_cast<HyxCurve*>(GetEmbeddedInterface())));
  // Held here until the image exists, so that the definition is freed if the creation raises or
  // answers null.
  auto definition = std::make_unique<HyxProcLinearTransfoDef>(source, *transformation);
  HyxGeoFactoryProtected& creator =
      HyxRequired(HyxGeoFactoryProtected::GetFactoryProtectedInterface(manager.GetFactory()));
  HyxCurve* const image = creator.CreateProcCurve(definition.get());
  if (image) definition.release();   // which belongs to the image now
  return image;
}

// A transformation that flattens space may leave nothing of the curve but a point. A curve that is hardly more than a
// point itself may become as short as it likes, as long as it isn't flattened.
void HyxCurveQel::CheckImageOf(const HyxCurveShape& shape, const HyxMathTransformation& transformation) const {
  // The samples lie at 1/7, 2/7 and so on up to the end of the limits. On a closed curve the last
  // one falls on the start and shows no reach, so the inner ones are needed.
  constexpr int steps = 7;
  constexpr double leastShare = 1e-3;   // of the reach that an image keeps
  const HyxRange range = shape.GetArcs().LimitsFrom(_limits);
  const HyxMathPoint start = shape.PointAt(range.low);
  double reach = 0, imageReach = 0;
  for (int i = 1; i <= steps; ++i) {
    const HyxMathVector way = shape.PointAt(range.At(double(i) / steps)) - start;
    reach = std::max(reach, way.Norm());
    imageReach = std::max(imageReach, (transformation * way).Norm());
  }
  // With a resolution of 0.001, a curve that reaches 10 must keep 0.001, the smaller of 0.001 and
  // 0.01. One that reaches 0.1 need only keep 0.0001.
  HyxCheckAtLeast("Curve length", imageReach, std::min(GetResolution(), leastShare * reach));
}

void HyxCurveQel::CheckMovedEnds(const HyxMovement& movement, const HyxLineShape& source, const HyxLineShape& image,
                                 const HyxRange& limits, double factor) const {
  // The source judges the old points, since whether they were valid is a matter of its checks, not
  // of those of the image.
  const auto& former = static_cast<const HyxCurveQel&>(movement.GetSource());
  const auto wasInModel = [&](const HyxMathPoint& point) {
    return !HyxKept<HyxError>(former.CheckShapePoint(point, HyxAnswerIfInvalid));
  };
  const HyxRange maximal = source.GetArcs().range;
  for (const double end : {limits.low, limits.high}) {
    const HyxMathPoint moved = image.PointAt(factor * end);
    const bool isUnlimited = end == maximal.low || end == maximal.high;
    // Written as a negated comparison, so that a distance that is not a number counts as lost too.
    const bool isLost = !isUnlimited && !(moved.DistanceTo(HyxMathO) <= GetUnboundedRange().high);
    // An end that was already invalid before the movement is let through, unless it is lost
    // altogether.
    if (isLost || wasInModel(source.PointAt(end))) CheckMovedPoint(moved, movement, HyxRaiseIfInvalid);
  }
}

HyxShapeMove HyxCurveQel::GetShapeMove(const HyxMovement& movement) const { return movement.InSpace(); }

// An end that was given stays on its arc.
void HyxCurveQel::MoveValues(HyxMovement& movement) {
  const HyxMathTransformation1D map = MoveDefinition(movement);
  _limits = HyxImageOf(_limits, map);
  // Given ends are local to their arcs, so a pure scale only multiplies them: with a = 2, a local
  // 0.5 becomes 1. A shift or a reversal can't be carried over like that, and the ends are
  // dropped.
  if (map.b != 0 || map.a < 0) ForgetGivenEnds();
  if (HyxEnds* const ends = GetGivenEnds()) {
    ends->low.local *= map.a;
    ends->high.local *= map.a;
  }
  // GetLostEnds and BringLimitsIntoTurn read this map, so they rely on it being set first.
  movement.SetOwnMap(map);
}

unsigned HyxCurveQel::GetLostEnds(const HyxConcreteQel& source, const HyxMovement* movement) const {
  HyxRange whole = static_cast<const HyxCurveQel&>(source).GetRange();
  if (movement) whole = HyxImageOf(whole, std::get<HyxMathTransformation1D>(movement->GetOwnMap()));
  return LostEndsOf(GetRange(), GetShape().GetArcs(), whole, LowU, HighU);
}

void HyxCurveQel::BringLimitsIntoTurn(HyxMovement& movement) {
  auto map = std::get<HyxMathTransformation1D>(movement.GetOwnMap());
  // The shift of the limits goes into the map as well, or positions carried over by it would no
  // longer fit the limits.
  map.b += GetShape().GetArcs().BringIntoTurn(_limits, LimitToleranceOf(_limits));
  movement.SetOwnMap(map);
}

// MoveValues calls this for each curve that it moves, so a kind that can be moved has to override
// it.
HyxMathTransformation1D HyxCurveQel::MoveDefinition(const HyxMovement&) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "CloneAndMove3D", IsA());
}
