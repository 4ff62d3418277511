/*
 * Builds and edits sphere, cylinder, cone and torus as surfaces of revolution, each held in a
 * Definition: an axis, a meridian that is a circle or a line, limits, and a scale and shift for
 * each parameter. The Put methods check values and write them to a Definition, which a constructor
 * hands to Define and a setter edits inside Change. The cone also keeps its semi-angle and
 * dilation outside the Definition, so the order of its steps matters. StoreValues lets the base
 * stream its values first, then requires what makes the result a surface of its kind.
 */
#include "HyxElementaryKindsQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxStoredValues.h"

namespace {

// The meridian of a torus that crosses itself passes twice through the axis. This answers the minor angles of the part
// between two such passages that holds the angle.
HyxRange PartAround(double angle, double majorRadius, double minorRadius) {
  // The major radius must be less than the minor one, or there is no such angle. With radii 1 and
  // 2 it is acos(-0.5), 120 degrees, where 1 + 2 cos b is 0.
  const double crossing = std::acos(-majorRadius / minorRadius);
  // Turns are counted from -crossing, so what is left of the angle lies between -crossing and a
  // full turn above it, and one comparison finds the part.
  const double turns = Hyx2PI * std::floor((angle + crossing) / Hyx2PI);
  // With the crossing at 120 degrees, the angle 0 gives the outer part, -120 to 120, and 180 the
  // inner one, 120 to 240. The angle -180 lies a turn lower and gives -240 to -120.
  return angle - turns <= crossing ? HyxRange{turns - crossing, turns + crossing}
                                   : HyxRange{turns + crossing, turns + Hyx2PI - crossing};
}

}

// Sphere

HyxSphereQel::HyxSphereQel(HyxQelContainer* container) : HyxElementaryQel(container) {
  EmbedInterface<HyxSphereAdapter<HyxSphere, HyxSphereQel>>(this);
}

HyxSphereQel::HyxSphereQel(HyxQelContainer* container, const HyxMathAxis& axis, double radius,
                           const HyxRange& longitudes, const HyxRange& latitudes)
    : HyxSphereQel(container) {
  Define(Checked(axis, radius, longitudes, latitudes));
}

void HyxSphereQel::SetRadius(double radius) {
  Change("SetRadius", [&](Definition& sphere) { PutRadius(sphere, radius); });
}

void HyxSphereQel::Set(const HyxMathAxis& axis, double radius, double parallelStart, double parallelEnd,
                       double meridianStart, double meridianEnd) {
  Change("Set", [&](Definition& sphere) {
    // A whole new Definition replaces the old one, so nothing of the old one is kept. If a check
    // in Checked raises, the assignment does not happen.
    sphere = Checked(axis, radius, {parallelStart, parallelEnd}, {meridianStart, meridianEnd});
  });
}

HyxElementaryQel::Definition HyxSphereQel::Checked(const HyxMathAxis& axis, double radius, const HyxRange& longitudes,
                                                   const HyxRange& latitudes) const {
  Definition sphere;
  PutAxis(sphere, axis);
  PutRadius(sphere, radius);
  PutAngles(sphere, longitudes);
  // Latitudes end at the poles. Beyond them the meridian would cover the sphere a second time.
  PutMeridianAngles(sphere, latitudes, {-HyxPIBY2, HyxPIBY2}, "Start latitude (radians)", "End latitude (radians)");
  return sphere;
}

// The meridian is centred on the axis, hence the offset 0. Both scales must follow the radius,
// since u and v are arc lengths on the equator and on a meridian: longitude pi is u = 2 pi at
// radius 2 and 3 pi at radius 3.
void HyxSphereQel::PutRadius(Definition& sphere, double radius) const {
  sphere.meridian = HyxMeridian::Circle(0, CheckedRadius("Radius", radius));
  sphere.u.scale = radius;
  sphere.v.scale = radius;
}

void HyxSphereQel::StoreValues(HyxStoredValues& values) {
  HyxElementaryQel::StoreValues(values);
  // A circle with an offset would be a torus, so the offset must be exactly 0.
  values.Require(GetForm().meridian.GetOffset() == 0 && GetRadius() > 0);
}

void HyxSphereQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Radius", GetRadius());
  HyxElementaryQel::DumpValues(output);
}

// Cylinder

HyxCylinderQel::HyxCylinderQel(HyxQelContainer* container) : HyxElementaryQel(container) {
  EmbedInterface<HyxCylinderAdapter<HyxCylinder, HyxCylinderQel>>(this);
}

HyxCylinderQel::HyxCylinderQel(HyxQelContainer* container, const HyxMathAxis& axis, double radius,
                               const HyxRange& angles, const HyxRange& lengths)
    : HyxCylinderQel(container) {
  Definition cylinder;
  PutAxis(cylinder, axis);
  Put(cylinder, radius, angles, lengths);
  Define(cylinder);
}

void HyxCylinderQel::GetCylinderParam(double& radius, double& startAngle, double& endAngle, double& startLength,
                                      double& endLength) const {
  radius = GetRadius();
  startAngle = GetStartAngle();
  endAngle = GetEndAngle();
  startLength = GetStartLength();
  endLength = GetEndLength();
}

void HyxCylinderQel::SetCylinderParam(double radius, double startAngle, double endAngle, double startLength,
                                      double endLength) {
  // The axis is not among the arguments and stays as it is.
  Change("SetCylinderParam", [&](Definition& cylinder) {
    Put(cylinder, radius, {startAngle, endAngle}, {startLength, endLength});
  });
}

void HyxCylinderQel::SetRadius(double radius) {
  Change("SetRadius", [&](Definition& cylinder) { PutRadius(cylinder, radius); });
}

void HyxCylinderQel::SetAngle(double start, double end) {
  Change("SetAngle", [&](Definition& cylinder) { PutAngles(cylinder, {start, end}); });
}

void HyxCylinderQel::SetLength(double start, double end) {
  Change("SetLength", [&](Definition& cylinder) { PutLengths(cylinder, {start, end}); });
}

void HyxCylinderQel::Put(Definition& cylinder, double radius, const HyxRange& angles, const HyxRange& lengths) const {
  PutRadius(cylinder, radius);
  PutAngles(cylinder, angles);
  PutLengths(cylinder, lengths);
}

// A line at angle 0 runs parallel to the axis. The u scale must change with the radius to keep u
// an arc length; v is the length itself and needs no scale.
void HyxCylinderQel::PutRadius(Definition& cylinder, double radius) const {
  cylinder.meridian = HyxMeridian::Line(CheckedRadius("Radius", radius), 0);
  cylinder.u.scale = radius;
}

void HyxCylinderQel::StoreValues(HyxStoredValues& values) {
  HyxElementaryQel::StoreValues(values);
  // IsLine(0) keeps out a circle and the slanted line of a cone.
  values.Require(GetForm().meridian.IsLine(0) && GetRadius() > 0);
}

void HyxCylinderQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Radius", GetRadius());
  HyxElementaryQel::DumpValues(output);
}

// Cone

HyxConeQel::HyxConeQel(HyxQelContainer* container) : HyxElementaryQel(container) {
  EmbedInterface<HyxConeAdapter<HyxCone, HyxConeQel>>(this);
}

HyxConeQel::HyxConeQel(HyxQelContainer* container, const HyxMathAxis& axis, double semiAngle, double startRadius,
                       const HyxRange& angles, const HyxRange& lengths)
    : HyxConeQel(container) {
  Definition cone;
  PutAxis(cone, axis);
  PutAngles(cone, angles);
  PutRule(cone, semiAngle, startRadius, lengths);
  // A cone that starts at its apex has radius 0, which as a scale would map every angle to u = 0,
  // so it gets 1. This follows PutRule, which has checked the radius, and cannot raise.
  cone.u.scale = startRadius < GetResolution() ? 1 : startRadius;
  Define(cone);
}

void HyxConeQel::GetApex(HyxMathPoint& apex) const {
  const HyxMathAxis& frame = GetForm().turning.GetFrame();
  // The apex is where r + l sin s is 0, at height l cos s = -r / tan s. With r = 5 and s = 45
  // degrees it lies 5 below the origin; a negative angle puts it above.
  apex = frame.Origin - GetStartRadius() / std::tan(_semiAngle) * frame.Third;
}

void HyxConeQel::Set(const HyxMathAxis& axis, double semiAngle, double startRadius, double startAngle, double endAngle,
                     double startLength, double endLength) {
  // PutRule comes last, so that a bad axis or angle raises before the semi-angle is stored. The
  // scales and the shift of v are kept.
  Change("Set", [&](Definition& cone) {
    PutAxis(cone, axis);
    PutAngles(cone, {startAngle, endAngle});
    PutRule(cone, semiAngle, startRadius, {startLength, endLength});
  });
}

void HyxConeQel::SetLength(double start, double end) {
  // The start radius belongs to length 0, not to the start of the limits, so new lengths leave the
  // shape of the cone alone.
  Change("SetLength", [&](Definition& cone) { PutRule(cone, _semiAngle, GetStartRadius(), {start, end}); });
}

void HyxConeQel::SetSemiAngle(double semiAngle) {
  // The present lengths go through PutRule again because the apex moves. With radius 5, going from
  // 30 to 60 degrees moves it from length -10 to about -5.77, so a start at -8 is before the apex
  // afterwards.
  Change("SetSemiAngle", [&](Definition& cone) { PutRule(cone, semiAngle, GetStartRadius(), cone.limits.v); });
}

void HyxConeQel::SetRadius(double radius) {
  // Unlike the radius of a cylinder, this one does not carry the u scale with it.
  Change("SetRadius", [&](Definition& cone) { PutRule(cone, _semiAngle, radius, cone.limits.v); });
}

void HyxConeQel::SetUScale(double scale) {
  Change("SetUScale", [&](Definition& cone) { cone.u.scale = CheckedScale("UScale", scale); });
}

void HyxConeQel::SetVScale(double scale) {
  Change("SetVScale", [&](Definition& cone) { cone.v.scale = CheckedScale("VScale", scale); });
}

void HyxConeQel::SetVShift(double shift) {
  Change("SetVShift", [&](Definition& cone) { cone.v.shift = HyxCheckFinite("VShift", shift); });
}

void HyxConeQel::SetDilation(double dilation) {
  // The dilation is not part of the Definition, so this opens an Edit itself instead of using
  // Change. End is reached only when the value has passed the check.
  const Edit edit(*this, "SetDilation");
  _dilation = HyxCheckLarger("Dilation", dilation, 0);
  edit.End();
}

void HyxConeQel::PutRule(Definition& cone, double semiAngle, double startRadius, const HyxRange& lengths) {
  constexpr double least = HyxTolerance::UnitEpsilon();   // so far it stays from a cylinder and from a plane
  // The sign only tells whether the cone widens or narrows along the axis, so the size alone is
  // checked.
  HyxCheckWithin("Semi angle (radians)", std::abs(semiAngle), least, HyxPIBY2 - least);
  cone.meridian = HyxMeridian::Line(HyxCheckAtLeast("Radius", startRadius, 0), semiAngle);
  PutLengths(cone, lengths, GetRegularLengths(semiAngle, startRadius));
  // Stored only after the checks above have passed, so a refused angle, radius or range leaves the
  // old semi-angle, which still matches the old meridian.
  _semiAngle = semiAngle;
}

HyxRange HyxConeQel::GetRegularLengths(double semiAngle, double startRadius) {
  // With radius 5 and 30 degrees the apex is at -5 / 0.5 = -10 and the lengths run up from there;
  // with -30 degrees it is at 10 and they run up to it. For radius 0 the quotient can be -0, which
  // adding 0.0 turns into 0.
  const double apex = -startRadius / std::sin(semiAngle) + 0.0;   // never -0
  return semiAngle > 0 ? HyxRange{apex, HyxMathInfinite} : HyxRange{-HyxMathInfinite, apex};
}

void HyxConeQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxElementaryQel::TakeValuesOf(source);
  // These two live outside the Definition, so they are copied here; a further field of this sort
  // needs a place here and in StoreValues.
  Take(source, &HyxConeQel::_semiAngle, &HyxConeQel::_dilation);
}

void HyxConeQel::StoreValues(HyxStoredValues& values) {
  HyxElementaryQel::StoreValues(values);
  values.Finite(_semiAngle);
  // The angle is held twice, here and in the meridian, and the two must agree. A start radius of 0
  // is allowed, as length 0 may be the apex.
  values.Require(_semiAngle != 0 && GetForm().meridian.IsLine(_semiAngle) && GetStartRadius() >= 0);
  values.Finite(_dilation);
}

void HyxConeQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Semi angle", _semiAngle);
  HyxDumpValue(output, "Start radius", GetStartRadius());
  HyxDumpValue(output, "Dilation", _dilation);
  HyxElementaryQel::DumpValues(output);
}

// Torus

HyxTorusQel::HyxTorusQel(HyxQelContainer* container) : HyxElementaryQel(container) {
  EmbedInterface<HyxTorusAdapter<HyxTorus, HyxTorusQel>>(this);
}

HyxTorusQel::HyxTorusQel(HyxQelContainer* container, const HyxMathAxis& axis, double majorRadius,
                         const HyxRange& majorAngles, double minorRadius, const HyxRange& minorAngles)
    : HyxTorusQel(container) {
  constexpr const char* startName = "Minor start angle (radians)";
  constexpr const char* endName = "Minor end angle (radians)";
  Definition torus;
  PutAxis(torus, axis);
  torus.u.scale = CheckedRadius("Major radius", majorRadius);
  PutAngles(torus, majorAngles);
  torus.v.scale = CheckedRadius("Minor radius", minorRadius);
  torus.meridian = HyxMeridian::Circle(majorRadius, minorRadius);

  // The start is checked first, since the maximal limits below are derived from it.
  const double start = HyxCheckWithin(startName, minorAngles.low, -Hyx2PI, Hyx2PI);
  // With equal radii the circle only touches the axis and does not cross it, so a full turn is
  // still allowed.
  torus.v.isFullTurn = majorRadius >= minorRadius;
  // The small step forward settles a start that lies on a crossing. With radii 1 and 2, a start at
  // 120 degrees would otherwise count as the end of the outer part, not as the beginning of the
  // inner one.
  const HyxRange maximal = torus.v.isFullTurn
                               ? HyxRange{start, start + Hyx2PI}
                               : PartAround(start + HyxTolerance::UnitEpsilon(), majorRadius, minorRadius);
  PutMeridianAngles(torus, minorAngles, maximal, startName, endName);
  Define(torus);
}

void HyxTorusQel::SetUScale(double scale) {
  Change("SetUScale", [&](Definition& torus) { torus.u.scale = CheckedScale("UScale", scale); });
}

void HyxTorusQel::SetVScale(double scale) {
  Change("SetVScale", [&](Definition& torus) {
    // The stored shift already includes the scale, so it is rescaled to keep VShift. With b0 = 1,
    // VShift 0 and scale 2 it is -2; for scale 3 it becomes -3. The old scale must be read before
    // the next line overwrites it.
    torus.v.shift *= CheckedScale("VScale", scale) / torus.v.scale;
    torus.v.scale = scale;
  });
}

void HyxTorusQel::SetVShift(double shift) {
  Change("SetVShift", [&](Definition& torus) {
    // The shift is given relative to b0 but stored for v = scale * b + shift. With scale 2, b0 = 1
    // and a given shift of 4 it is 2 * (4 - 1) = 6, so b0 itself gets v = 8.
    torus.v.shift = torus.v.scale * (HyxCheckFinite("VShift", shift) - torus.v.maximal.low);
  });
}

void HyxTorusQel::StoreValues(HyxStoredValues& values) {
  HyxElementaryQel::StoreValues(values);
  // The radii are not compared, since a torus with the smaller major radius is valid too.
  values.Require(GetMajorRadius() > 0 && GetMinorRadius() > 0);
}

void HyxTorusQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue(output, "Major radius", GetMajorRadius());
  HyxDumpValue(output, "Minor radius", GetMinorRadius());
  // SetVShift measures from this angle, and the getters of the minor angles do not show it, as
  // they bring those into the first turn.
  HyxDumpValue(output, "Lowest minor angle", GetForm().v.maximal.low);
  HyxElementaryQel::DumpValues(output);
}
