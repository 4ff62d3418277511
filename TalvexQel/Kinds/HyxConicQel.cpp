/*
 * Implements the conics on top of shape objects that hold the frame, the radii and the range of
 * the curve. Constructors and setters check their input, then set the shape and after it the
 * limits, since the limits are computed from the shape. A move goes the other way: it changes the
 * shape first and then checks the result, because a scaled radius may have become too small.
 * Circles and ellipses share one shape and most of their code.
 */
#include "HyxConicQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredConics.h"

void HyxConicQel::SetOrigin(const HyxMathPoint& origin) {
  const Edit edit(*this, "SetOrigin");
  CheckPoint(origin, HyxRaiseIfInvalid);
  // The base class reaches the shape of a derived class only through the const GetShape. The cast
  // is valid because the shapes are non-const members. Radii and directions stay, so only the
  // origin needs a check.
  const_cast<HyxConicShape&>(GetShape()).frame.Origin = origin;
  edit.End();
}

void HyxConicQel::CheckFrame(const HyxMathPlane& frame) const {
  CheckPoint(frame.Origin, HyxRaiseIfInvalid);
  HyxCheckFrame("Plane", frame);
}

// Returns the radius, so that a check can stand directly in an argument list.
double HyxConicQel::CheckRadius(const char* what, double radius) const {
  return HyxCheckAtLeast(what, radius, GetResolution());
}

// It would stay a conic, but with another parameter.
bool HyxConicQel::CanFollow(const HyxMovement& movement) const { return movement.IsSimilitude(); }

void HyxConicQel::DumpValues(HyxQelOutput& output) const {
  const HyxMathPlane& frame = GetShape().frame;
  HyxDumpValue(output, "Origin", frame.Origin);
  HyxDumpValue<HyxMathVector>(output, "First direction", frame.U);
  HyxDumpValue<HyxMathVector>(output, "Second direction", frame.V);
}

// With radii 5 and 3 this is sqrt(2 * 8) / 5 = 0.8, and 0 for a circle. The root needs a minor
// radius that is not above the major one. The product loses less precision than a difference of
// squares when the radii are nearly equal.
double HyxClosedConicQel::GetEccentricity() const {
  return std::sqrt((_shape.major - _shape.minor) * (_shape.major + _shape.minor)) / _shape.major;
}

void HyxClosedConicQel::Define(double major, double minor, const HyxMathPlane& frame, double startAngle,
                               double endAngle) {
  CheckFrame(frame);
  CheckAngles(startAngle, endAngle, HyxRaiseIfInvalid);
  _shape = {frame, major, minor, startAngle};
  // The shape turns the angles into parameters, so it must be set before this. On a circle the
  // parameter is angle times radius: radius 2 and angles 0 to 1 give the limits 0 to 2.
  InitLimits(_shape.RangeOfAngles(startAngle, endAngle));
}

void HyxClosedConicQel::StoreValues(HyxStoredValues& values) { HyxStoreConic(values, _shape); }

void HyxClosedConicQel::DumpValues(HyxQelOutput& output) const {
  HyxConicQel::DumpValues(output);
  HyxDumpValue(output, "Major radius", _shape.major);
  HyxDumpValue(output, "Minor radius", _shape.minor);
  HyxDumpValue(output, "Start of the turn", _shape.range.low);
}

// Looks at the part within the current limits, not at the full turn. The two corners suffice,
// because the rest of the box lies between them. The resolution is added, so a curve that touches
// the border is not reported.
void HyxClosedConicQel::ReportAnomalies(HyxVd_CHECKUP& checkup) const {
  const HyxMathBox box = _shape.BoxOf(GetRange());
  const double reach = GetInfinite() + GetResolution();
  const auto isInside = [&](const HyxMathPoint& point) {
    return std::abs(point.x) <= reach && std::abs(point.y) <= reach && std::abs(point.z) <= reach;
  };
  if (isInside(box.Low) && isInside(box.High)) return;
  ReportDefect(checkup, IsATypeOf(HyxCircleType) ? "Circle" : "Ellipse", "OutsideModelInfinite");
}

HyxPCurve* HyxClosedConicQel::ProjectExactly(HyxPlane& plane, HyxMathTransformation1D& map) const {
  return ProjectEllipse(_shape, plane, map);
}

HyxMathTransformation1D HyxClosedConicQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = _shape.Move(movement.InSpace());
  // The minor radius is the smaller one, so checking it covers the major one too. Equal radii are
  // reported simply as a radius.
  CheckRadius(_shape.major == _shape.minor ? "Radius" : "Minor radius", _shape.minor);
  CheckFrame(_shape.frame);
  return map;
}

HyxCircleQel::HyxCircleQel(HyxQelContainer* container, double radius, const HyxMathPlane& frame, double startAngle,
                           double endAngle)
    : HyxClosedConicQel(container) {
  // A circle is stored as an ellipse with two equal radii.
  Define(CheckRadius("Radius", radius), radius, frame, startAngle, endAngle);
  EmbedInterface<HyxCircleAdapter<HyxCircle, HyxCircleQel>>(this);
}

void HyxCircleQel::SetRadius(double radius) {
  const Edit edit(*this, "SetRadius");
  CheckRadius("Radius", radius);
  const HyxRange range = GetRange();
  // Read before the shape is replaced, as the old radius is needed to turn the old parameters back
  // into angles.
  const double former = GetRadius();
  // The start of the full turn is kept apart from the limits, which may cover less. From radius 2
  // to 4, limits 0 to 2 mean angles 0 to 1 and become 0 to 4.
  _shape = {_shape.frame, radius, radius, _shape.range.low / former};
  InitLimits(_shape.RangeOfAngles(range.low / former, range.high / former));
  edit.End();
}

void HyxCircleQel::Set(double radius, const HyxMathPlane& frame, double startAngle, double endAngle) {
  const Edit edit(*this, "Set");
  Define(CheckRadius("Radius", radius), radius, frame, startAngle, endAngle);
  edit.End();
}

HyxEllipseQel::HyxEllipseQel(HyxQelContainer* container, double major, double minor, const HyxMathPlane& frame,
                             double startAngle, double endAngle)
    : HyxClosedConicQel(container) {
  CheckRadius("Major radius", major);
  // The major radius is checked first because the minor one is measured against it. The value that
  // the check returns is the one stored.
  Define(major, HyxCheckMinorRadius(minor, major, GetToleranceObject()), frame, startAngle, endAngle);
  EmbedInterface<HyxEllipseAdapter<HyxEllipse, HyxEllipseQel>>(this);
}

HyxParabolaQel::HyxParabolaQel(HyxQelContainer* container, double focal, const HyxMathPlane& frame)
    : HyxFormulaCurveQel(container) {
  CheckRadius("Focal distance", focal);
  CheckFrame(frame);
  _shape = {frame, focal, GetInfinite()};
  InitLimits();
  EmbedInterface<HyxParabolaAdapter<HyxParabola, HyxParabolaQel>>(this);
}

// The shape keeps the infinite value that it was built with, so it is built anew from the model's
// present one. The frame and the focal distance stay.
void HyxParabolaQel::FitToModel() { _shape = {_shape.frame, _shape.focal, GetInfinite()}; }

HyxMathTransformation1D HyxParabolaQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = _shape.Move(movement.InSpace());
  // The move scales the focal distance: with a resolution of 0.001, a focal distance of 0.01
  // scaled by 0.05 gives 0.0005 and is refused.
  CheckRadius("Focal distance", _shape.focal);
  CheckFrame(_shape.frame);
  return map;
}

void HyxParabolaQel::StoreValues(HyxStoredValues& values) { HyxStoreConic(values, _shape); }

void HyxParabolaQel::DumpValues(HyxQelOutput& output) const {
  HyxConicQel::DumpValues(output);
  HyxDumpValue(output, "Focal distance", _shape.focal);
}

HyxHyperbolaQel::HyxHyperbolaQel(HyxQelContainer* container, double major, double minor, const HyxMathPlane& frame)
    : HyxFormulaCurveQel(container) {
  CheckRadius("Major radius", major);
  CheckRadius("Minor radius", minor);
  CheckFrame(frame);
  _shape = {frame, major, minor, GetInfinite()};
  InitLimits();
  EmbedInterface<HyxHyperbolaAdapter<HyxHyperbola, HyxHyperbolaQel>>(this);
}

void HyxHyperbolaQel::FitToModel() { _shape = {_shape.frame, _shape.major, _shape.minor, GetInfinite()}; }

HyxMathTransformation1D HyxHyperbolaQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = _shape.Move(movement.InSpace());
  // Unlike in an ellipse, either radius may be the smaller one, so both are checked.
  CheckRadius("Major radius", _shape.major);
  CheckRadius("Minor radius", _shape.minor);
  CheckFrame(_shape.frame);
  return map;
}

void HyxHyperbolaQel::StoreValues(HyxStoredValues& values) { HyxStoreConic(values, _shape); }

void HyxHyperbolaQel::DumpValues(HyxQelOutput& output) const {
  HyxConicQel::DumpValues(output);
  HyxDumpValue(output, "Major radius", _shape.major);
  HyxDumpValue(output, "Minor radius", _shape.minor);
}
