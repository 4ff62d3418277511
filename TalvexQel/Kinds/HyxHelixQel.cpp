/*
 * Builds, moves and stores a helix whose formula is in a HyxHelixShape. The constructor turns an
 * axis, a start point and angles into a frame, a radius and limits. Its parameter is the angle
 * times the radius at the start, so angles are multiplied by that radius on the way in, and moves
 * scale the parameter by their ratio. Construction and moves keep the radius, and either the pitch
 * or the growth, at or above the resolution.
 */
#include "HyxHelixQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"

HyxHelixQel::HyxHelixQel(HyxQelContainer* container, const HyxMathLine& axis, const HyxMathPoint& start,
                         double startAngle, double endAngle, double pitch, int orientation, double growth)
    : HyxFormulaCurveQel(container) {
  const double resolution = GetResolution();
  CheckPoint(axis.Origin, HyxRaiseIfInvalid);
  CheckPoint(start, HyxRaiseIfInvalid);
  const HyxMathVector& up = HyxCheckDirection("Axis", axis.Direction);
  // The foot of the start point on the axis. For the z axis through the origin and a start at (3,
  // 4, 5) it is (0, 0, 5), and the radius is 5.
  const HyxMathPoint centre = axis.Origin + (start - axis.Origin) * up * up;
  const double radius = HyxCheckAtLeast("Radius", start.DistanceTo(centre), resolution);
  HyxCheckFinite("Pitch", pitch);
  // With neither pitch nor growth the curve would run over the same circle in each turn. So a
  // negligible growth needs a pitch, of either sign.
  if (std::abs(HyxCheckFinite("Radius evolution", growth)) < resolution)
    HyxCheckAtLeast("Pitch", std::abs(pitch), resolution);
  if (orientation != 1 && orientation != -1) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputOrientation);

  // The first direction goes to the start point, so angle 0 is there. Orientation -1 reverses the
  // second, and with it the sense of turning.
  const HyxMathAxis frame{centre, start - centre, orientation * (up ^ (start - centre)), up};
  _shape = {frame, radius, pitch, growth, resolution, GetInfinite()};
  // The range of the shape is in parameters, so it is divided by the radius to compare it with
  // angles.
  const HyxRange angles{_shape.range.low / radius, _shape.range.high / radius};
  HyxCheckWithin("Start angle (radians)", startAngle, angles.low, angles.high);
  HyxCheckWithin("End angle (radians)", endAngle, angles.low, angles.high);
  HyxCheckOrdered("Start angle", startAngle, "End angle", endAngle);
  InitLimits({radius * startAngle, radius * endAngle});
  EmbedInterface<HyxHelixAdapter<HyxHelix, HyxHelixQel>>(this);
}

void HyxHelixQel::FitToModel() {
  // The shape is made anew from its own numbers, with the present resolution and infinite value of
  // the model, on which its range depends.
  _shape = {_shape.frame, _shape.radius, _shape.pitch, _shape.growth, GetResolution(), GetInfinite()};
}

// A similitude keeps the circular section. Unequal scaling would make it an ellipse, which a
// single radius can't describe.
bool HyxHelixQel::CanFollow(const HyxMovement& movement) const { return movement.IsSimilitude(); }

HyxMathTransformation1D HyxHelixQel::MoveDefinition(const HyxMovement& movement) {
  const HyxShapeMove move = movement.InSpace();
  // The radius is checked before the shape changes, the pitch after it.
  HyxCheckAtLeast("Radius", move.ratio * _shape.radius, GetResolution());
  _shape.MoveAlike(move);
  if (std::abs(_shape.growth) < GetResolution()) HyxCheckAtLeast("Pitch", std::abs(_shape.pitch), GetResolution());
  CheckPoint(_shape.frame.Origin, HyxRaiseIfInvalid);
  return {move.ratio, 0};
}

void HyxHelixQel::StoreValues(HyxStoredValues& values) {
  values.Frame(_shape.frame);
  values.Positive(_shape.radius);
  values.Finite(_shape.pitch);
  values.Finite(_shape.growth);
  values.Require(_shape.pitch != 0 || _shape.growth != 0);
  values.NonEmptyRange(_shape.range);
}

void HyxHelixQel::DumpValues(HyxQelOutput& output) const {
  DumpAxis(output, _shape.frame);
  HyxDumpValue(output, "Radius", _shape.radius);
  HyxDumpValue(output, "Pitch", _shape.pitch);
  HyxDumpValue(output, "Radius evolution", _shape.growth);
}
