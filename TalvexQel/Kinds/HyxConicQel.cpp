#include "HyxConicQel.h"
#include "HyxAdapter.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathTransformation.h"
#include "HyxSurParam.h"

namespace {

double InFirstTurn(double angle) { return angle - Hyx2PI * std::floor(angle / Hyx2PI); }

}

void HyxConicQel::SetOrigin(const HyxMathPoint& origin) {
  CheckModifiable("SetOrigin");
  CheckPoint(origin, 1);
  const_cast<HyxConicShape&>(GetShape()).frame.Origin = origin;
  IsModified();
}

void HyxConicQel::CheckFrame(const HyxMathPlane& frame) const {
  CheckPoint(frame.Origin, 1);
  HyxCheckFrame("Plane", frame);
}

double HyxConicQel::CheckRadius(const char* what, double radius) const { return HyxCheckAtLeast(what, radius, GetResolution()); }

void HyxConicQel::DumpValues(HyxQelOutput& output) const {
  const HyxMathPlane& frame = GetShape().frame;
  HyxDumpValue(output, "Origin", frame.Origin);
  HyxDumpValue<HyxMathVector>(output, "First direction", frame.U);
  HyxDumpValue<HyxMathVector>(output, "Second direction", frame.V);
}

double HyxClosedConicQel::GetEccentricity() const { return std::sqrt((_shape.major - _shape.minor) * (_shape.major + _shape.minor)) / _shape.major; }

void HyxClosedConicQel::Define(double major, double minor, const HyxMathPlane& frame, double startAngle, double endAngle) {
  CheckFrame(frame);
  CheckAngles(startAngle, endAngle, 1);
  _shape = {frame, major, minor, startAngle};
  InitLimits(_shape.RangeOfAngles(startAngle, endAngle));
}

void HyxClosedConicQel::DumpValues(HyxQelOutput& output) const {
  HyxConicQel::DumpValues(output);
  HyxDumpValue(output, "Major radius", _shape.major);
  HyxDumpValue(output, "Minor radius", _shape.minor);
  HyxDumpValue(output, "Start of the turn", _shape.range.low);
}

// The feet are centre + first cos a + second sin a. Counted from the angle at which that is longest, the two are the half axes of an ellipse.
HyxPCurve* HyxClosedConicQel::ProjectExactly(HyxPlane& plane, HyxMathTransformation1D& map) const {
  const HyxMathPlane onto = plane.GetAxis();
  const auto project = [&](const HyxMathVector& v) { return HyxMathVector2D(v * onto.U, v * onto.V); };
  const HyxMathVector2D first = project(_shape.major * _shape.frame.U), second = project(_shape.minor * _shape.frame.V);
  const double longestAt = std::atan2(2 * (first * second), first.SquareNorm() - second.SquareNorm()) / 2;
  const HyxMathVector2D majorAxis = std::cos(longestAt) * first + std::sin(longestAt) * second;
  const double major = majorAxis.Norm(), area = first.x * second.y - first.y * second.x, minor = std::abs(area) / major;
  if (!(minor >= GetResolution())) return nullptr;   // seen edge-on

  // A curve on a surface turns from u to v, so it may run against this one. The angles of a circle count from u.
  const bool isCircle = major - minor <= GetToleranceObject().NullVectorLength();
  const double sense = area > 0 ? 1 : -1, axisAngle = std::atan2(majorAxis.y, majorAxis.x);
  const HyxMathTransformation1D toAngle{sense / _shape.major, (isCircle ? axisAngle : 0) - sense * longestAt};
  const HyxRange angles = HyxRange{toAngle.Apply(GetRange().low), toAngle.Apply(GetRange().high)}.Ordered();
  const double start = InFirstTurn(angles.low), end = start + (angles.high - angles.low);
  map = {major * toAngle.a, major * (toAngle.b + start - angles.low)};

  const HyxMathPoint2D foot = onto.Projection(_shape.frame.Origin);
  const HyxSurParam centre = plane.CreateParam(foot.x, foot.y);
  if (isCircle) return CreatorOn(plane).CreatePCircleBasic(major, centre, start, end, &plane);
  return CreatorOn(plane).CreatePEllipseBasic(major, minor, InFirstTurn(axisAngle), centre, start, end, &plane);
}

HyxCircleQel::HyxCircleQel(HyxQelContainer* container, double radius, const HyxMathPlane& frame, double startAngle, double endAngle)
    : HyxClosedConicQel(container) {
  Define(CheckRadius("Radius", radius), radius, frame, startAngle, endAngle);
  EmbedInterface<HyxCircleAdapter<HyxCircle, HyxCircleQel>>(this);
}

void HyxCircleQel::SetRadius(double radius) {
  CheckModifiable("SetRadius");
  CheckRadius("Radius", radius);
  const HyxRange range = GetRange();
  const double former = GetRadius();
  _shape = {_shape.frame, radius, radius, _shape.range.low / former};
  InitLimits(_shape.RangeOfAngles(range.low / former, range.high / former));
  IsModified();
}

void HyxCircleQel::Set(double radius, const HyxMathPlane& frame, double startAngle, double endAngle) {
  CheckModifiable("Set");
  Define(CheckRadius("Radius", radius), radius, frame, startAngle, endAngle);
  IsModified();
}

HyxEllipseQel::HyxEllipseQel(HyxQelContainer* container, double major, double minor, const HyxMathPlane& frame, double startAngle, double endAngle)
    : HyxClosedConicQel(container) {
  CheckRadius("Major radius", major);
  Define(major, HyxCheckWithin("Minor radius", minor, GetResolution(), major), frame, startAngle, endAngle);
  EmbedInterface<HyxEllipseAdapter<HyxEllipse, HyxEllipseQel>>(this);
}

HyxParabolaQel::HyxParabolaQel(HyxQelContainer* container, double focal, const HyxMathPlane& frame) : HyxConicQel(container) {
  CheckRadius("Focal distance", focal);
  CheckFrame(frame);
  _shape = {frame, focal, GetInfinite()};
  InitLimits();
  EmbedInterface<HyxParabolaAdapter<HyxParabola, HyxParabolaQel>>(this);
}

void HyxParabolaQel::DumpValues(HyxQelOutput& output) const {
  HyxConicQel::DumpValues(output);
  HyxDumpValue(output, "Focal distance", _shape.focal);
}

HyxHyperbolaQel::HyxHyperbolaQel(HyxQelContainer* container, double major, double minor, const HyxMathPlane& frame) : HyxConicQel(container) {
  CheckRadius("Major radius", major);
  CheckRadius("Minor radius", minor);
  CheckFrame(frame);
  _shape = {frame, major, minor, GetInfinite()};
  InitLimits();
  EmbedInterface<HyxHyperbolaAdapter<HyxHyperbola, HyxHyperbolaQel>>(this);
}

void HyxHyperbolaQel::DumpValues(HyxQelOutput& output) const {
  HyxConicQel::DumpValues(output);
  HyxDumpValue(output, "Major radius", _shape.major);
  HyxDumpValue(output, "Minor radius", _shape.minor);
}
