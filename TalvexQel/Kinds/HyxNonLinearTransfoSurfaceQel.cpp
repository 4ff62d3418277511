/*
 * Evaluates a surface by taking points and derivatives from a base surface and passing them
 * through a map of space held in _bend. Both evaluators first look for a kept result, and only
 * then ask the base and bend its jet in place. Movements are absorbed by composing them with
 * _bend, so the map and the position of the base must change together.
 */
#include "HyxNonLinearTransfoSurfaceQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxStoredValues.h"

HyxNonLinearTransfoSurfaceQel::HyxNonLinearTransfoSurfaceQel(HyxQelContainer* container)
    : HyxSurfaceOnSurfaceQel(container) {
  EmbedInterface<HyxSurfaceOnSurfaceAdapter<HyxNonLinearTransfoSurface, HyxNonLinearTransfoSurfaceQel>>(this);
}

HyxNonLinearTransfoSurfaceQel::HyxNonLinearTransfoSurfaceQel(HyxQelContainer* container,
                                                             const HyxMathNonLinearTransformation& map,
                                                             HyxSurface* base, const HyxSurLimits* limits)
    : HyxNonLinearTransfoSurfaceQel(container) {
  // The checks run before any member is set, and this one before base is dereferenced.
  CheckSupport("Surface", base);
  const HyxSurfaceAsShape shape(*base);
  // With u from 0 to 4 and v from 0 to 10, the point tested is the image of the base at (2, 5).
  const HyxUV<HyxRange> ranges = CheckedRanges(limits ? *limits : base->GetLimits(), shape.GetMaxRanges());
  // Only the middle must stay inside the model, since the borders of the base may be those of the model already.
  CheckPoint(map.Apply(shape.PointAt({ranges.u.At(0.5), ranges.v.At(0.5)})), HyxRaiseIfInvalid);

  _bend = HyxBend(map);
  InitLimits(ranges);
  TakeBase(*base);
  KeepMiddle();
}

void HyxNonLinearTransfoSurfaceQel::EvalJet(const HyxParamData& u, const HyxParamData& v, int order,
                                            HyxSurfaceJet& jet) const {
  if (EvalKept(u, v, order, jet)) return;
  BaseShape().EvalJet(u, v, order, jet);
  // The chain rule needs the base's derivatives up to the same order: a second derivative of the
  // image mixes its first and second ones.
  _bend.Apply(order, jet);
}

void HyxNonLinearTransfoSurfaceQel::EvalWithNormals(const HyxParamData& u, const HyxParamData& v, int order,
                                                    const HyxTolerance& tolerance, HyxSurfaceJet& points,
                                                    HyxSurfaceJet& normals) const {
  if (EvalKept(u, v, order, points, &normals)) return;
  BaseShape().EvalWithNormals(u, v, order, tolerance, points, normals);
  _bend.Apply(order, points, &normals);
  if (order == 3) AddThirdDerivatives({u, v}, tolerance, normals);
}

unsigned char HyxNonLinearTransfoSurfaceQel::_IsStreamable(int, unsigned char& mustStream) const {
  mustStream = 0;
  return 0;
}

void HyxNonLinearTransfoSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceOnSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxNonLinearTransfoSurfaceQel::_bend);
}

// As with a HyxLinearTransfoSurfaceQel, the base moves only under a similitude.
bool HyxNonLinearTransfoSurfaceQel::KeepsSupports(const HyxMovement& movement) const {
  return !movement.IsSimilitude();
}

HyxMathTransformation2D HyxNonLinearTransfoSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  // This reads _bend as it was before the movement, so it must precede the changes below.
  CheckMovedMiddle(movement, [this](const HyxMathPoint& point) { return _bend * point; });
  movement.IsAffine() ? _bend.Append(movement.GetAffine()) : _bend.Append(movement.GetNonLinear());
  // A base that moves too would otherwise pass the movement on twice. After a shift by 5, a base
  // point at x = 2 lies at 7: the inverse brings it back to 2, the old map applies, then the
  // shift.
  if (movement.MovesSupports()) _bend.Prepend(movement.GetInverse());
  return HyxSurfaceOnSurfaceQel::MoveDefinition(movement);
}

void HyxNonLinearTransfoSurfaceQel::StoreValues(HyxStoredValues& values) { values.Require(false); }
