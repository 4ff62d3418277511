/*
 * Builds, moves and stores circles, ellipses, parabolas and hyperbolas drawn in the (u, v) plane
 * of a surface. The constructors check their input, set the shape, derive the limits from it, and
 * only then embed the interface and hold the surface. A move changes the shape first and gets back
 * a map from old parameters to new ones; the sizes and the origin are then checked as moved. The
 * open conics also keep their whole range, from which the part on the surface is found anew
 * whenever the surface changes.
 */
#include "HyxPConicQel.h"
#include "HyxAdapter.h"
#include "HyxAngles.h"
#include "HyxCrossings.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxPHyperbola.h"
#include "HyxPParabola.h"
#include "HyxQelContainer.h"
#include "HyxStoredConics.h"
#include "HyxSurLimits.h"
#include "HyxTransfoManager.h"

namespace {

// The second direction of the frame lies a quarter turn on, from u towards v.
HyxMathPlane FrameAt(const HyxMathPoint& origin, const HyxMathVector2D& first) {
  // A zero vector has no direction to build on, so it is refused. For first = (0, 2) the second
  // direction is (-2, 0); z is 0 in both.
  HyxCheckLarger("Length of the first direction", first.Norm(), 0);
  return {origin, HyxMathVector(first.x, first.y, 0), HyxMathVector(-first.y, first.x, 0)};
}

double AngleOf(const HyxMathVector& direction) { return HyxAngleOf(direction.x, direction.y); }

// On a plane, a conic in (u, v) is the same conic in space.
template <class Conic> HyxImageInSpace::Image ImageOnPlane(Conic conic, const HyxSurface& surface) {
  // An empty image means that this way gives no conic in space, because the surface is not a
  // plane.
  if (!surface.IsATypeOf(HyxPlaneType)) return {};
  const HyxMathPlane plane = static_cast<const HyxPlane&>(surface).GetAxis();
  const auto inSpace = [&](const HyxMathVector& uv) { return uv.x * plane.U + uv.y * plane.V; };
  // The origin is taken as a vector from HyxMathO and set off from the origin of the plane: (2, 3)
  // lands at Origin + 2 U + 3 V. The directions are mapped without that shift. The parameters and
  // sizes of the conic stay as they are.
  conic.frame = {plane.Origin + inSpace(conic.frame.Origin - HyxMathO), inSpace(conic.frame.U), inSpace(conic.frame.V)};
  return conic;
}

void DumpFrame(HyxQelOutput& output, const HyxMathPlane& frame) {
  HyxDumpValue(output, "Origin", frame.Origin);
  HyxDumpValue<HyxMathVector>(output, "First direction", frame.U);
}

}

void HyxPRoundQel::Define(const HyxSurface& surface, const HyxSurParam& centre, double axisAngle, double major,
                          double minor, double startAngle, double endAngle) {
  const HyxMathPoint origin = CheckPointUV(centre.GetParams(), surface);
  HyxCheckFinite("Axis angle", axisAngle);
  CheckAngles(startAngle, endAngle, HyxRaiseIfInvalid);
  _ellipse = {FrameAt(origin, {std::cos(axisAngle), std::sin(axisAngle)}), major, minor, startAngle};
  // The shape turns the angles into its own parameters, so it must be complete before the limits
  // are set.
  InitLimits(_ellipse.RangeOfAngles(startAngle, endAngle));
}

HyxMathTransformation1D HyxPRoundQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = _ellipse.Move(GetShapeMove(movement));
  // A move may shrink the shape, so the radius is tested again. The minor one stands for both,
  // being the smaller.
  HyxCheckAtLeast("Radius", _ellipse.minor, GetResolution());
  CheckMovedPoint(_ellipse.frame.Origin, movement, HyxRaiseIfInvalid);
  return map;
}

void HyxPRoundQel::StoreValues(HyxStoredValues& values) { HyxStoreConic(values, _ellipse); }

void HyxPRoundQel::DumpValues(HyxQelOutput& output) const {
  DumpFrame(output, _ellipse.frame);
  HyxDumpValue(output, "Major radius", _ellipse.major);
  HyxDumpValue(output, "Minor radius", _ellipse.minor);
  HyxDumpValue(output, "Start of the turn", _ellipse.range.low);
}

HyxPCurveQel::Image HyxPRoundQel::FindImage(const HyxCurveOnSurface& onSurface) const {
  return ImageOnPlane(_ellipse, onSurface.GetSurface());
}

HyxPCircleQel::HyxPCircleQel(HyxQelContainer* container) : HyxPRoundQel(container) {
  EmbedInterface<HyxPCircleAdapter<HyxPCircle, HyxPCircleQel>>(this);
}

HyxPCircleQel::HyxPCircleQel(HyxQelContainer* container, HyxSurface* surface, double radius, const HyxSurParam& centre,
                             double startAngle, double endAngle)
    : HyxPRoundQel(container, surface) {
  HyxCheckAtLeast("Radius", radius, GetResolution());
  Define(*surface, centre, 0, radius, radius, startAngle, endAngle);
  EmbedInterface<HyxPCircleAdapter<HyxPCircle, HyxPCircleQel>>(this);
  HoldSurface(surface);
}

HyxGeometry* HyxPCircleQel::CreateOtherKind(HyxMovement& movement) const {
  // The move is done on a copy, so this circle stays as it was. A move that doubles u alone, for
  // instance, makes an ellipse with radii 2 and 1 out of a circle of radius 1.
  HyxEllipseShape ellipse = _ellipse;
  const HyxMathTransformation1D map = ellipse.Move(GetShapeMove(movement));
  movement.SetOwnMap(map);

  HyxQelContainer* const container = HyxQelContainer::GetContainer(movement.GetManager().GetFactory(), HyxQelImplicit);
  // The limits must go through the same map that the movement is given, or the image would cover
  // another part of the curve. It lies on the image of the surface, not on the surface of this
  // circle.
  const HyxRange limits{map.Apply(GetRange().low), map.Apply(GetRange().high)};
  auto* const surface = static_cast<HyxSurface*>(movement.GetSupport(SurfaceLink).image);
  auto* const image = new HyxPEllipseQel(container, surface, ellipse, limits);
  auto* const interface = static_cast<HyxPEllipse*>(image->GetInterface());
  image->File(HyxQelImplicit);
  return interface;
}

// Its angles go on counting from the direction of u.
HyxMathTransformation1D HyxPCircleQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = HyxPRoundQel::MoveDefinition(movement);
  const HyxMathVector u = _ellipse.frame.U, v = _ellipse.frame.V;
  // The sign of the cross product of u and v: 1 when the frame turns from u towards v as the plane
  // does, -1 when the move has mirrored it.
  const double sense = u.x * v.y > u.y * v.x ? 1 : -1;
  // Parameters are lengths along the circle, hence the radius. With radius 2, u = (0, 1) and v =
  // (-1, 0), sense is 1, the angle is a quarter turn and the shift is pi. What was at parameter 0
  // is then found at pi, which is again the point in direction (0, 1).
  const double shift = _ellipse.major * HyxAngleOf(u.x, sense * u.y);
  if (shift == 0) return map;
  _ellipse.frame = {_ellipse.frame.Origin, HyxMathI, sense * HyxMathJ};
  _ellipse.range = {_ellipse.range.low + shift, _ellipse.range.high + shift};
  // The map needs the same shift as the range. Without it the limits would stay behind by that
  // part of the turn.
  return {map.a, map.b + shift};
}

HyxPEllipseQel::HyxPEllipseQel(HyxQelContainer* container) : HyxPRoundQel(container) {
  EmbedInterface<HyxPEllipseAdapter<HyxPEllipse, HyxPEllipseQel>>(this);
}

HyxPEllipseQel::HyxPEllipseQel(HyxQelContainer* container, HyxSurface* surface, double major, double minor,
                               double axisAngle, const HyxSurParam& centre, double startAngle, double endAngle)
    : HyxPRoundQel(container, surface), _axisAngle(axisAngle) {
  HyxCheckAtLeast("Major radius", major, GetResolution());
  // The check answers the minor radius to go on with, so its result replaces the argument.
  minor = HyxCheckMinorRadius(minor, major, GetToleranceObject());
  Define(*surface, centre, axisAngle, major, minor, startAngle, endAngle);
  EmbedInterface<HyxPEllipseAdapter<HyxPEllipse, HyxPEllipseQel>>(this);
  HoldSurface(surface);
}

HyxPEllipseQel::HyxPEllipseQel(HyxQelContainer* container, HyxSurface* surface, const HyxEllipseShape& ellipse,
                               const HyxRange& limits)
    : HyxPRoundQel(container, surface), _axisAngle(AngleOf(ellipse.frame.U)) {
  HyxCheckAtLeast("Minor radius", ellipse.minor, GetResolution());
  HyxCheckDefiningPoint(*this, ellipse.frame.Origin, surface);
  _ellipse = ellipse;
  InitLimits(limits);
  EmbedInterface<HyxPEllipseAdapter<HyxPEllipse, HyxPEllipseQel>>(this);
  HoldSurface(surface);
}

void HyxPEllipseQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxPRoundQel::TakeValuesOf(source);
  Take(source, &HyxPEllipseQel::_axisAngle);
}

HyxMathTransformation1D HyxPEllipseQel::MoveDefinition(const HyxMovement& movement) {
  // Must be read before the base class moves the frame, for the comparison below needs the
  // direction from before the move.
  const double former = AngleOf(_ellipse.frame.U);
  const HyxMathTransformation1D map = HyxPRoundQel::MoveDefinition(movement);
  const double angle = AngleOf(_ellipse.frame.U);
  // As long as the axis stays, so does the angle that it was given, which may lie in another turn.
  if (std::abs(angle - former) > HyxTolerance::UnitEpsilon()) _axisAngle = angle;
  return map;
}

void HyxPEllipseQel::StoreValues(HyxStoredValues& values) {
  HyxPRoundQel::StoreValues(values);
  values.Finite(_axisAngle);
}

void HyxPEllipseQel::DumpValues(HyxQelOutput& output) const {
  HyxPRoundQel::DumpValues(output);
  HyxDumpValue(output, "Axis angle", _axisAngle);
}

void HyxPOpenConicQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxPCurveQel::TakeValuesOf(source);
  Take(source, &HyxPOpenConicQel::_whole);
}

void HyxPOpenConicQel::Limit(const double* naturalLimits, const HyxSurface& surface) {
  // Saved before FollowSurface narrows the range of the conic. Every later search for stretches
  // starts from this one.
  _whole = GetConic().range;
  if (naturalLimits) {
    const double start = naturalLimits[0], end = naturalLimits[1];
    // Natural parameters times the scale are the parameters of the shape. With a scale of 2 and a
    // whole range of -1000 to 1000, natural limits must lie within -500 and 500, and -3 to 5
    // becomes -6 to 10.
    const double scale = GetConic().GetParamScale();
    HyxCheckWithin("Start", start, _whole.low / scale, _whole.high / scale);
    HyxCheckWithin("End", end, _whole.low / scale, _whole.high / scale);
    HyxCheckOrdered("Start", start, "End", end);
    InitLimits({scale * start, scale * end});
  } else {
    InitLimits(StretchOn(surface));
  }
  FollowSurface(surface);
}

void HyxPOpenConicQel::FollowSurface(const HyxSurface& surface) {
  const HyxRange limits = GetRange();
  // Starting from the limits keeps them inside the maximal range even where the surface no longer
  // reaches them. With limits 0 to 4 and stretches -3 to 5 and 9 to 12, the result is -3 to 5: the
  // second stretch does not meet the limits, so the curve is not extended across the gap.
  HyxRange maximal = limits;
  for (const HyxRange& stretch : StretchesInside(RoomAround(GetConic().BoxOf(limits), surface)))
    if (stretch.Meets(limits)) maximal = maximal.Union(stretch);
  GetConic().range = maximal;
}

void HyxPOpenConicQel::StoreWhole(HyxStoredValues& values) {
  values.Range(_whole);
  // The range of the conic must already be there, so the conic has to be stored or read before
  // this call.
  values.Require(_whole.Contains(GetConic().range));
}

HyxRange HyxPOpenConicQel::StretchOn(const HyxSurface& surface) const {
  HyxUV<HyxRange> limits;
  surface.GetLimits().GetExtremities(limits.u.low, limits.v.low, limits.u.high, limits.v.high);
  std::vector<HyxRange> stretches = StretchesInside(limits);
  // A conic that merely touches a side may leave a stretch of almost no length, which cannot serve
  // as a curve.
  std::erase_if(stretches, [&](const HyxRange& stretch) { return stretch.high - stretch.low < GetResolution(); });
  if (stretches.empty())
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectIsEmpty, "Conic",
                               "points within the limits of the surface");
  return std::ranges::max(stretches, {}, [](const HyxRange& stretch) {
    // Pairs compare by their first part, then by the second, and true is above false. So -1 to 1
    // wins over -9 to -2 although it is shorter, because it holds 0; the length decides only
    // between stretches that are alike in this.
    return std::pair(stretch.Contains(0.0), stretch.high - stretch.low);
  });
}

std::vector<HyxRange> HyxPOpenConicQel::StretchesInside(const HyxUV<HyxRange>& box) const {
  const HyxCurveShape& conic = GetShapeUV();
  // The whole range is cut wherever u or v meets a side of the box. Between two neighbouring cuts
  // the conic crosses no side, so its middle point decides for the whole piece. The ends of the
  // whole range are cuts too, so that the outer pieces are tested as well.
  std::vector<double> cuts{_whole.low, _whole.high};
  const auto cutAtSides = [&](int coordinate, const HyxRange& sides) {
    const auto levels = [&](const HyxRange&) { return std::vector{sides.low, sides.high}; };
    HyxFindCrossings(conic, /*arc=*/1, _whole, coordinate, levels, cuts);
  };
  cutAtSides(0, box.u);
  cutAtSides(1, box.v);
  std::ranges::sort(cuts);

  // Where it only touches a side, rounding may put a short piece outside.
  const double rounding = GetToleranceObject().ParametricEpsilon();
  std::vector<HyxRange> stretches;
  for (size_t i = 1; i < cuts.size(); ++i) {
    const HyxMathPoint middle = conic.PointAt((cuts[i - 1] + cuts[i]) / 2);
    if (!box.u.Widened(rounding).Contains(middle.x) || !box.v.Widened(rounding).Contains(middle.y)) continue;
    // Equality is exact on purpose, as both sides are the same element of cuts. If -3 to 1 and 1
    // to 2 are both inside, they become one stretch from -3 to 2; a piece left out between two
    // others keeps them apart.
    if (!stretches.empty() && stretches.back().high == cuts[i - 1]) stretches.back().high = cuts[i];
    else stretches.push_back({cuts[i - 1], cuts[i]});
  }
  return stretches;
}

HyxPParabolaQel::HyxPParabolaQel(HyxQelContainer* container) : HyxPOpenConicQel(container) {
  EmbedInterface<HyxPCurveAdapter<HyxPParabola, HyxPParabolaQel>>(this);
}

HyxPParabolaQel::HyxPParabolaQel(HyxQelContainer* container, HyxSurface* surface, const HyxMathAxis2D& axis,
                                 double focal, const double* limits)
    : HyxPOpenConicQel(container, surface) {
  HyxCheckAtLeast("Focal distance", focal, GetResolution());
  _parabola = {FrameAt(CheckPointUV(axis.Origin, *surface), axis.First), focal, GetInfinite()};
  // Limit calls GetConic(), which is pure in the base class. It works from this constructor, but
  // would not from that of the base.
  Limit(limits, *surface);
  EmbedInterface<HyxPCurveAdapter<HyxPParabola, HyxPParabolaQel>>(this);
  HoldSurface(surface);
}

// The infinite range is asked for again, while frame and focal distance stay. Refit then narrows
// the maximal range to the surface.
void HyxPParabolaQel::FitToModel() { Refit(_parabola, {_parabola.frame, _parabola.focal, GetInfinite()}); }

HyxPCurveQel::Image HyxPParabolaQel::FindImage(const HyxCurveOnSurface& onSurface) const {
  return ImageOnPlane(_parabola, onSurface.GetSurface());
}

void HyxPParabolaQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxPOpenConicQel::TakeValuesOf(source);
  Take(source, &HyxPParabolaQel::_parabola);
}

HyxMathTransformation1D HyxPParabolaQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = _parabola.Move(GetShapeMove(movement));
  HyxCheckAtLeast("Focal distance", _parabola.focal, GetResolution());
  CheckMovedPoint(_parabola.frame.Origin, movement, HyxRaiseIfInvalid);
  return map;
}

void HyxPParabolaQel::StoreValues(HyxStoredValues& values) {
  HyxStoreConic(values, _parabola);
  StoreWhole(values);
}

void HyxPParabolaQel::DumpValues(HyxQelOutput& output) const {
  DumpFrame(output, _parabola.frame);
  HyxDumpValue(output, "Focal distance", _parabola.focal);
}

HyxPHyperbolaQel::HyxPHyperbolaQel(HyxQelContainer* container) : HyxPOpenConicQel(container) {
  EmbedInterface<HyxPCurveAdapter<HyxPHyperbola, HyxPHyperbolaQel>>(this);
}

HyxPHyperbolaQel::HyxPHyperbolaQel(HyxQelContainer* container, HyxSurface* surface, const HyxMathAxis2D& axis,
                                   double major, double minor, const double* limits)
    : HyxPOpenConicQel(container, surface) {
  HyxCheckAtLeast("Major radius", major, GetResolution());
  HyxCheckAtLeast("Minor radius", minor, GetResolution());
  _hyperbola = {FrameAt(CheckPointUV(axis.Origin, *surface), axis.First), major, minor, GetInfinite()};
  Limit(limits, *surface);
  EmbedInterface<HyxPCurveAdapter<HyxPHyperbola, HyxPHyperbolaQel>>(this);
  HoldSurface(surface);
}

void HyxPHyperbolaQel::FitToModel() {
  Refit(_hyperbola, {_hyperbola.frame, _hyperbola.major, _hyperbola.minor, GetInfinite()});
}

HyxPCurveQel::Image HyxPHyperbolaQel::FindImage(const HyxCurveOnSurface& onSurface) const {
  return ImageOnPlane(_hyperbola, onSurface.GetSurface());
}

void HyxPHyperbolaQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxPOpenConicQel::TakeValuesOf(source);
  Take(source, &HyxPHyperbolaQel::_hyperbola);
}

HyxMathTransformation1D HyxPHyperbolaQel::MoveDefinition(const HyxMovement& movement) {
  const HyxMathTransformation1D map = _hyperbola.Move(GetShapeMove(movement));
  // Neither radius of a hyperbola bounds the other, so both are tested, unlike those of an
  // ellipse.
  HyxCheckAtLeast("Major radius", _hyperbola.major, GetResolution());
  HyxCheckAtLeast("Minor radius", _hyperbola.minor, GetResolution());
  CheckMovedPoint(_hyperbola.frame.Origin, movement, HyxRaiseIfInvalid);
  return map;
}

void HyxPHyperbolaQel::StoreValues(HyxStoredValues& values) {
  // Conic first, then the whole range, which is checked against it.
  HyxStoreConic(values, _hyperbola);
  StoreWhole(values);
}

void HyxPHyperbolaQel::DumpValues(HyxQelOutput& output) const {
  DumpFrame(output, _hyperbola.frame);
  HyxDumpValue(output, "Major radius", _hyperbola.major);
  HyxDumpValue(output, "Minor radius", _hyperbola.minor);
}
