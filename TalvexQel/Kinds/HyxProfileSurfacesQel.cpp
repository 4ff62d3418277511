/*
 * Builds surfaces by sweeping a profile curve, either along a direction or around an axis; u runs
 * along the profile and v along the sweep. The common part checks the profile, keeps the maximal
 * ranges and watches the curve for changes, while the two kinds add the geometry of their sweep.
 * The direction or axis must be set before CheckSize and Define run, because both may call back
 * into the kind that uses it. When a surface is moved, the common part goes first, since it still
 * measures against the old direction or axis.
 */
#include "HyxProfileSurfacesQel.h"
#include "HyxAdapter.h"
#include "HyxCrvLimits.h"
#include "HyxFormulaShape.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"
#include "HyxTransformedSurface.h"
#include <cfloat>

namespace {

// A curve as it is seen along a line, which becomes the origin.
auto SeenAlong(const HyxCurve& curve, const HyxMathPoint& origin, const HyxMathVector& direction) {
  // The formula holds copies of the shape, the origin and the direction, so it doesn't depend on
  // the arguments staying alive.
  const HyxCurveAsShape shape(curve);
  return HyxFormulaShape(shape.GetArcs(), [=](const HyxParamData& position, int order, HyxMathVector* jet) {
    shape.EvalJet(position, order, jet);
    jet[0] -= origin - HyxMathO;
    // Takes away the part along the direction, which must have unit length. Seen along z from the
    // origin (1, 0, 0), the point (4, 2, 7) becomes (3, 2, 0), and its length is the distance from
    // the line. The origin is a constant, so only the point is shifted by it, not the derivatives.
    for (int i = 0; i <= order; ++i) jet[i] -= jet[i] * direction * direction;
  });
}

}

void HyxProfileSurfaceQel::GetProfileLimits(HyxCrvLimits& limits) const {
  const HyxCurve& profile = *GetProfile();
  // The range is kept in global parameters, while the limits want an arc and a local parameter on
  // it. CheckedProfile goes the opposite way.
  const auto [low, high] = GetProfileShape().GetArcs().ToLocal(InFirstTurnOf(profile, GetRanges().u));
  limits.SetExtremities(low, high, profile.GetParamReference());
}

// Every evaluation asks for them. Nearly always the maximal range is that of the profile itself, so this is looked at
// first. Otherwise it may be a part of that, or another turn.
HyxUV<HyxArcs> HyxProfileSurfaceQel::GetPatches() const {
  HyxUV<HyxArcs> patches{GetProfileShape().GetArcs(), _maximalV};
  HyxArcs& u = patches.u;
  // The flag survives only if the maximal range is a whole turn. On a profile that closes over
  // 0..2 pi, a maximal range of 0..pi clears it.
  if (u.isFullTurn && u.range != _maximalU) u.isFullTurn = u.TurnOf(_maximalU, 0).range == _maximalU;
  u.range = _maximalU;
  return patches;
}

HyxCurve* HyxProfileSurfaceQel::ExtractIsoParametricCurve(HyxIsoParameter iso, const HyxSurParam& position,
                                                          HyxGeoFactory* factory) const {
  if (iso == HyxIsoV) {
    // A curve of constant v is the profile itself, moved by the sweep, so a moved copy is tried
    // first. If none can be made, or if u is the constant one, the general way below is taken.
    const HyxMathTransformation move = MoveAt(HyxCheckFinite("V", GlobalOf(position).v));
    if (HyxCurve* const copy = CreateMovedCopy(*GetProfile(), GetRanges().u, move, factory)) return copy;
  }
  return HyxSweptQel::ExtractIsoParametricCurve(iso, position, factory);
}

HyxRange HyxProfileSurfaceQel::CheckedProfile(const HyxCurve* profile, const HyxCrvLimits& limits) const {
  CheckSupport("Profile", profile);
  const HyxCurveAsShape shape(*profile);
  CheckLimits(limits);
  const HyxArcs arcs = shape.GetArcs();
  // Limits may be given from high to low: 5..2 is taken as 2..5. The length is checked after the
  // clamping, since only the part that remains is swept.
  const HyxRange given{arcs.ToGlobal(limits.GetStartParam().GetParamData()),
                       arcs.ToGlobal(limits.GetEndParam().GetParamData())};
  const HyxRange range = Clamped(given.Ordered(), arcs.range, "Limits of the profile");
  CheckExtent("Length of the profile", shape, range);
  return range;
}

void HyxProfileSurfaceQel::Define(HyxCurve& profile, const HyxUV<HyxRange>& limits, const HyxArcs& maximalV) {
  _watch = CurveWatch(profile);
  // How far the profile may be extended depends on the kind of sweep: a surface of revolution
  // stops at its axis, so its axis must be known by now.
  _maximalU = ExtendedAsFarAsRegular(profile, PartOf(profile, limits.u));
  _maximalV = maximalV;
  InitLimits({limits.u, limits.v.Intersection(maximalV.range)});
  SetLink(_profile, &profile);
}

HyxRange HyxProfileSurfaceQel::FollowCurves(const HyxRange& limitsInU, bool isRedefined) {
  // The new state is noted first but stored last: Follow still needs the former one in _watch to
  // tell what has changed. The answer is the new range in u, which the caller has to put in place.
  const CurveWatch present(*GetProfile());
  const Part part = _watch.Follow(*GetProfile(), {limitsInU, _maximalU}, isRedefined);
  _maximalU = ExtendedAsFarAsRegular(*GetProfile(), part);
  _watch = present;
  return part.limits;
}

void HyxProfileSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSweptQel::TakeValuesOf(source);
  // A member that is added to this class must be added here too, or a copy would keep its initial
  // value.
  Take(source, &HyxProfileSurfaceQel::_watch, &HyxProfileSurfaceQel::_maximalU, &HyxProfileSurfaceQel::_maximalV);
}

// Only a smaller image may be too small. The size is measured on the source of the profile.
HyxMathTransformation2D HyxProfileSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  const double ratio = movement.GetRatio();
  const HyxMovement::Support& profile = movement.GetSupport();
  if (ratio < 1) {
    const auto& source = static_cast<const HyxCurve&>(*profile.source);
    // This must run before the ranges below are changed, because the source curve still has the
    // old parameters.
    const HyxRange u = PartOf(source, {GetRangesAsSet().u, _maximalU}).limits;
    CheckExtent("Length of the profile", HyxCurveAsShape(source), u, ratio);
    CheckSize(source, u, ratio);
  }
  _watch.Move(profile.onCurve);
  _maximalU = HyxImageOf(_maximalU, profile.onCurve);
  _maximalV.range = HyxImageOf(_maximalV.range, {ratio, 0});
  // Maps old parameters to new ones: u follows the profile, and v grows by the ratio. If the
  // profile maps u to 2 * u + 1 and the ratio is 2, then (3, 5) becomes (7, 10).
  return {{profile.onCurve.a, 0, 0, ratio, profile.onCurve.b, 0}};
}

void HyxProfileSurfaceQel::StoreValues(HyxStoredValues& values) {
  // The same calls serve for writing and for reading, so their order is the stored format. The
  // profile must already be linked when this runs.
  _watch.Store(values, *GetProfile());
  values.Range(_maximalU);
  values.NonEmptyRange(_maximalV.range);
  values.Flag(_maximalV.isFullTurn);
}

// Tabulated cylinder

HyxTabulatedCylinderQel::HyxTabulatedCylinderQel(HyxQelContainer* container) : HyxSeparableSurfaceQel(container) {
  EmbedInterface<HyxTabulatedCylinderAdapter<HyxTabulatedCylinder, HyxTabulatedCylinderQel>>(this);
}

HyxTabulatedCylinderQel::HyxTabulatedCylinderQel(HyxQelContainer* container, HyxCurve* profile,
                                                 const HyxCrvLimits& limits, const HyxMathDirection& direction,
                                                 const HyxRange& lengths)
    : HyxTabulatedCylinderQel(container) {
  const HyxRange u = CheckedProfile(profile, limits);
  _direction = direction;
  HyxCheckDirection("Direction", _direction);
  // Needs the direction set above, as the width of the profile is measured across it.
  CheckSize(*profile, u, 1);
  Define(*profile, {u, CheckedLengths(lengths, GetUnboundedRange())}, {GetUnboundedRange()});
}

void HyxTabulatedCylinderQel::Join(const HyxCurveJet& profile, double v, int order, HyxSurfaceJet& jet) const {
  // The point is linear in v. So the first derivative in v is the direction, and all mixed and
  // higher ones in v vanish. Entries above the order asked for are left untouched.
  jet(0, 0) = profile[0] + v * _direction;
  if (order < 1) return;
  jet(1, 0) = profile[1];
  jet(0, 1) = _direction;
  if (order < 2) return;
  jet(2, 0) = profile[2];
  jet(1, 1) = jet(0, 2) = HyxMathVector();
  if (order < 3) return;
  jet(3, 0) = profile[3];
  jet(2, 1) = jet(1, 2) = jet(0, 3) = HyxMathVector();
}

void HyxTabulatedCylinderQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                                  const HyxMathTransformation& transformation, HyxMathBox& box) const {
  // The box of the transformed profile is shifted to both ends in v. What lies between them is
  // covered as well, because a box that holds both ends of a straight path holds the whole path.
  HyxMathBox ofProfile;
  GetProfileShape().AddTransformedToBox(patch.u, local.u, transformation, ofProfile);
  const HyxMathVector direction = transformation * HyxMathVector(_direction);
  for (const double v : {local.v.low, local.v.high}) {
    box.AddInside(ofProfile.Low + v * direction);
    box.AddInside(ofProfile.High + v * direction);
  }
}

double HyxTabulatedCylinderQel::NearestV(const HyxParamData& u, const HyxMathPoint& point, const HyxRange& v) const {
  // The points at one u lie on a straight line, so the projection on it, clamped to the range, is
  // the nearest one. With direction z, a profile point at height 2 and a point at height 9, v is
  // 7, or 4 if the range ends there.
  return std::clamp((point - GetProfileShape().PointAt(u)) * _direction, v.low, v.high);
}

void HyxTabulatedCylinderQel::CheckSize(const HyxCurve& profile, const HyxRange& u, double factor) const {
  // A straight profile parallel to the direction is seen as a single point and would sweep no
  // area. The origin may be any point, since it has no influence on the width.
  CheckExtent("Width of the profile across the direction", SeenAlong(profile, HyxMathO, _direction), u, factor);
}

void HyxTabulatedCylinderQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxProfileSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxTabulatedCylinderQel::_direction);
}

HyxMathTransformation2D HyxTabulatedCylinderQel::MoveDefinition(const HyxMovement& movement) {
  // The lengths are checked first, while the maximal range is still the old one.
  CheckMovedLengths(GetRangesAsSet().v, GetMaximalV(), movement);
  const HyxMathTransformation2D map = HyxProfileSurfaceQel::MoveDefinition(movement);
  // The direction keeps unit length, so the growth by the ratio is carried by v alone.
  _direction = movement.GetAffine() * _direction;
  return map;
}

void HyxTabulatedCylinderQel::StoreValues(HyxStoredValues& values) {
  HyxProfileSurfaceQel::StoreValues(values);
  values.Direction(_direction);
}

void HyxTabulatedCylinderQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpValue<HyxMathVector>(output, "Direction", _direction);
}

// Surface of revolution

HyxRevolutionSurfaceQel::HyxRevolutionSurfaceQel(HyxQelContainer* container) : HyxSeparableSurfaceQel(container) {
  EmbedInterface<HyxRevolutionSurfaceAdapter<HyxRevolutionSurface, HyxRevolutionSurfaceQel>>(this);
}

HyxRevolutionSurfaceQel::HyxRevolutionSurfaceQel(HyxQelContainer* container, HyxCurve* profile,
                                                 const HyxCrvLimits& limits, const HyxMathAxis& axis,
                                                 const HyxRange& angles)
    : HyxRevolutionSurfaceQel(container) {
  const HyxRange u = CheckedProfile(profile, limits);
  CheckPoint(axis.Origin, 1);
  _turning = HyxTurning(HyxCheckFrame("Axis", axis));
  CheckAngles(angles.low, angles.high, 1);
  CheckSize(*profile, u, 1);
  // The full turn begins at the lowest angle given, so angles 1..2 may later be extended up to 1 +
  // 2 pi, but not below 1.
  Define(*profile, {u, angles}, {{angles.low, angles.low + Hyx2PI}, nullptr, true});
}

HyxCurveJet HyxRevolutionSurfaceQel::AtU(const HyxParamData& u, int order) const {
  HyxCurveJet profile = HyxProfileSurfaceQel::AtU(u, order);
  // Brings the profile into the frame of the axis. The point is converted as a point, relative to
  // the origin of the frame, and the derivatives as vectors, which are only turned.
  profile[0] = _turning.ToFrame(HyxMathPoint(profile[0]));
  for (int i = 1; i <= order; ++i) profile[i] = _turning.ToFrame(profile[i]);
  return profile;
}

// The highest value of each coordinate on the parallel at u makes a curve, and so does the lowest. Their boxes reach as
// far as that of the surface.
void HyxRevolutionSurfaceQel::AddTransformedToBox(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                                  const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const HyxRange angles = AnglesOf(local.v);
  const auto boxOfExtremes = [&](double sign) {
    const HyxFormulaShape extremes(GetPatches().u, [&](const HyxParamData& u, int order, HyxMathVector* extreme) {
      const HyxCurveJet profile = AtU(u, 2);
      for (int i = 0; i < 3; ++i) {
        const double* const row = transformation.Matrix.a[i];
        // A row of the matrix points to where the coordinate grows fastest. The angle nearest to
        // it, within the range, gives the highest value, and the opposite sign gives the lowest.
        const HyxMathVector outwards = sign * HyxMathVector(row[0], row[1], row[2]);
        const double angle = HyxTurning::NearestAngle(profile[0], _turning.ToFrame(outwards), angles);
        HyxSurfaceJet jet;
        _turning.EvalJet<false>(profile, HyxTurning::CosSinAt(angle), 1, 2, jet);
        HyxTransformedSurface::ApplyTo(jet, 2, transformation);
        // At an end of the range the angle stays fixed, so nothing is taken off. The second
        // condition also keeps the division below away from zero. With second derivatives of 0 in
        // u, 2 mixed and -4 in v, bySliding is -1, and the curve of extremes gets 1.
        const bool slides = angles.low < angle && angle < angles.high &&
                            std::abs(jet(0, 2)[i]) > GetToleranceObject().AbsoluteEpsilon();
        // Where the angle of the extreme changes with u, that takes this much off the second derivative.
        const double bySliding = slides ? jet(1, 1)[i] * jet(1, 1)[i] / jet(0, 2)[i] : 0;
        // The third derivative is not computed and is given as 0.
        const double values[] = {jet(0, 0)[i], jet(1, 0)[i], jet(2, 0)[i] - bySliding, 0};
        for (int k = 0; k <= order; ++k) extreme[k][i] = values[k];
      }
    });
    HyxMathBox ofExtremes;
    extremes.AddToBox(patch.u, local.u, ofExtremes);
    return ofExtremes;
  };
  // The curve of lowest values sets only the low corner, and that of highest values only the high
  // one.
  box.AddInside(boxOfExtremes(-1).Low);
  box.AddInside(boxOfExtremes(1).High);
}

// Answers the first parameter between `from` and `to` at which the profile meets the axis, and `to` when there is none.
double HyxRevolutionSurfaceQel::FindAxis(const HyxCurve& profile, double from, double to) const {
  // After each meeting the search is repeated on this part of the way to it, in case there is an earlier one.
  constexpr double justBefore = 0.999;
  constexpr int halvings = 10;   // of the rest of the way: they leave a millionth of the whole
  const HyxMathAxis& frame = _turning.GetFrame();
  const auto seen = SeenAlong(profile, frame.Origin, frame.Third);
  const auto distanceAt = [&](double u) { return seen.PointAt(u).DistanceTo(HyxMathO); };
  // The way may also lead downwards, from a higher parameter to a lower one, which is why the
  // range searched below is ordered. A profile that starts on the axis can't be extended at all.
  if (from == to || distanceAt(from) <= GetResolution()) return from;

  const double reach = GetToleranceObject().ParametricEpsilon();
  double before = to;   // from there back, no meeting is found
  // With from 0, to 10 and meetings at 4 and 7, the search may find 7 first, then 4 in 0..6.993,
  // and nothing in 0..3.996. So `to` ends at 4 and `before` at 3.996.
  for (;; before = HyxRange{from, to}.At(justBefore)) {
    const double nearest = seen.FindNearest(HyxMathO, HyxRange{from, before}.Ordered(), reach);
    if (!(distanceAt(nearest) <= reach) || (nearest == to && before != to)) break;
    to = nearest;
  }
  // Equal only if the first search found nothing, so the whole way is free.
  if (before == to) return to;

  // Where the profile runs on along the axis, any place there may have been found. The first one is as near to the
  // axis, but for the rounding of the coordinates.
  const double coordinates =
      HyxCurveAsShape(profile).PointAt(to).DistanceTo(HyxMathO) + frame.Origin.DistanceTo(HyxMathO);
  const double near = distanceAt(to) + 4 * DBL_EPSILON * coordinates;
  // Here `to` is always a place near the axis, while `before` lies ahead of it. Each step halves
  // the gap and keeps that order, so the answer is a place that counts as near.
  for (int i = 0; i < halvings; ++i) {
    const double middle = HyxRange{before, to}.At(0.5);
    if (distanceAt(middle) <= near) to = middle;
    else before = middle;
  }
  return to;
}

// To a point on the axis all angles are equally near, and rounding must not choose among them.
double HyxRevolutionSurfaceQel::NearestV(const HyxParamData& u, const HyxMathPoint& point, const HyxRange& v) const {
  const HyxMathVector target = _turning.ToFrame(point);
  const double rounding =
      HyxTolerance::RelativeEpsilon() * (point - HyxMathO).Norm() + GetToleranceObject().AbsoluteEpsilon();
  if (std::max(std::abs(target.x), std::abs(target.y)) <= rounding) return v.low;
  const HyxRange angles = AnglesOf(v);
  const double angle = HyxTurning::NearestAngle(_turning.ToFrame(GetProfileShape().PointAt(u)), target, angles);
  // The ends are given back as they came in, since dividing by the scale and multiplying again
  // could miss them by a rounding error.
  if (angle == angles.low) return v.low;
  return angle == angles.high ? v.high : _scale * angle;
}

HyxRange HyxRevolutionSurfaceQel::ExtendedAsFarAsRegular(const HyxCurve& profile, const Part& part) const {
  // Each end is extended outwards from the present limits. With limits 2..5, maximal limits 0..10
  // and meetings with the axis at 1 and 8, the answer is 1..8.
  return {FindAxis(profile, part.limits.low, part.maximal.low), FindAxis(profile, part.limits.high, part.maximal.high)};
}

void HyxRevolutionSurfaceQel::CheckSize(const HyxCurve& profile, const HyxRange& u, double factor) const {
  const HyxMathAxis& frame = _turning.GetFrame();
  // What counts is the distance from the axis, not the width: a line parallel to the axis is seen
  // as a single point but still sweeps a regular cylinder.
  CheckExtent("Distance of the profile from the axis", SeenAlong(profile, frame.Origin, frame.Third), u, factor,
              atOrigin);
}

void HyxRevolutionSurfaceQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxProfileSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxRevolutionSurfaceQel::_turning, &HyxRevolutionSurfaceQel::_scale);
}

HyxMathTransformation2D HyxRevolutionSurfaceQel::MoveDefinition(const HyxMovement& movement) {
  // Must come before _turning changes, since CheckSize measures the source profile from the old
  // axis.
  const HyxMathTransformation2D map = HyxProfileSurfaceQel::MoveDefinition(movement);
  const HyxMathAxis axis = movement.GetAffine() * _turning.GetFrame();
  CheckPoint(axis.Origin, HyxRaiseIfInvalid);
  _turning = HyxTurning(axis);
  // Angles don't grow with the size, but v does. With a ratio of 2, the angle 1.5 that had v = 1.5
  // now has v = 3, and the doubled scale leads back to 1.5.
  _scale = movement.GetRatio() * _scale;
  return map;
}

void HyxRevolutionSurfaceQel::StoreValues(HyxStoredValues& values) {
  HyxProfileSurfaceQel::StoreValues(values);
  HyxMathAxis frame = _turning.GetFrame();
  values.Frame(frame);
  // When writing, this puts back the same frame; when reading, it takes the one just read.
  _turning.RestoreFrame(frame);
  _scale.Change([&](double& scale) { values.Positive(scale); });
}

void HyxRevolutionSurfaceQel::DumpValues(HyxQelOutput& output) const {
  DumpAxis(output, _turning.GetFrame());
  HyxDumpValue(output, "Start of the turn", GetMaxRanges().v.low);
  HyxDumpValue(output, "VScale", _scale);
}
