/*
 * Computes boxes and nearest points of surfaces of revolution, and defines, moves and stores them.
 * Calculations use natural values, which are angles or lengths, while limits are kept as
 * parameters; the two scalings convert between them. A definition is put together by the Put
 * methods, which check their parts, and Define then takes it over and derives the limits. Queries
 * go from parameters to natural values, work in the frame or on the meridian, and convert back if
 * they answer parameters. A move must change frame, meridian and scalings together, or parameters
 * would no longer fit the points.
 */
#include "HyxElementaryQel.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxStoredValues.h"

void HyxElementaryQel::GetAxis(HyxMathPoint& origin, HyxMathVector& first, HyxMathVector& second,
                               HyxMathVector& third) const {
  const HyxMathAxis& frame = _form.turning.GetFrame();
  origin = frame.Origin;
  first = frame.First;
  second = frame.Second;
  third = frame.Third;
}

void HyxElementaryQel::SetOrigin(const HyxMathPoint& origin) {
  const Edit edit(*this, "SetOrigin");
  // Checked before the frame changes, so a refused point leaves the surface as it was. Scales and
  // limits don't depend on the origin, so no new definition is needed.
  CheckPoint(origin, 1);
  _form.turning.SetOrigin(origin);
  edit.End();
}

void HyxElementaryQel::AddTransformedToBox(const HyxUV<int>&, const HyxUV<HyxRange>& local,
                                           const HyxMathTransformation& transformation, HyxMathBox& box) const {
  AddMovedToBox(local, 0, transformation, box);
}

// The offset is such a surface too: its meridian lies aside by as much.
void HyxElementaryQel::AddOffsetToBox(const HyxUV<int>&, const HyxUV<HyxRange>& local, double offset,
                                      const HyxMathTransformation& transformation, HyxMathBox& box) const {
  // The two signs are those of NormalAt. They turn a distance along the normal into one towards a
  // fixed side of the meridian.
  AddMovedToBox(local, GetSide() * _form.turning.GetHand() * offset, transformation, box);
}

// Each coordinate is x(v) c(u) + z(v) Z, where (x, z) is the meridian and c is a wave. So it has its extremes on the
// meridians at which c has its own.
void HyxElementaryQel::AddMovedToBox(const HyxUV<HyxRange>& local, double aside,
                                     const HyxMathTransformation& transformation, HyxMathBox& box) const {
  const HyxMathAxis& frame = _form.turning.GetFrame();
  const HyxMathPoint origin = transformation * frame.Origin;
  const HyxMathVector first = transformation * frame.First;
  const HyxMathVector second = transformation * frame.Second;
  const HyxMathVector third = transformation * frame.Third;
  const HyxRange angles = _form.u.ToNatural(local.u);
  const HyxRange along = _form.v.ToNatural(local.v);
  HyxMathBox piece;
  for (int i = 0; i < 3; ++i) {
    // Take a cylinder of radius 2 about the z axis, turned from 0 to pi. For y, the wave is the
    // sine and c runs from 0 to 1, so the meridians give 0 and 2 and the range is 0 to 2. For z,
    // the wave is 0 and the lengths alone count.
    const HyxRange c = HyxRangeOfWave(first[i], second[i], angles);
    const HyxRange atLow = _form.meridian.RangeOf(c.low, third[i], along, aside);
    const HyxRange atHigh = _form.meridian.RangeOf(c.high, third[i], along, aside);
    // For a fixed v the coordinate is linear in c, so the union holds the extremes whatever the
    // sign of x(v).
    const HyxRange range = atLow.Union(atHigh);
    piece.Low[i] = origin[i] + range.low;
    piece.High[i] = origin[i] + range.high;
  }
  box.AddInside(piece);
}

// The best angle is the same for all points of the meridian; in that half plane the point is projected.
HyxUV<double> HyxElementaryQel::FindNearest(const HyxMathPoint& point, const HyxUV<HyxRange>& ranges, double) const {
  const HyxMathVector target = _form.turning.ToFrame(point);
  // The side stands for the meridian. If that lies at negative x, a target at (3, 0, z) has its
  // best angle at pi, where fromAxis becomes -3 and so has the sign of the meridian.
  const double angle = HyxTurning::NearestAngle({GetSide(), 0, 0}, target, _form.u.ToNatural(ranges.u));
  const double fromAxis = target.x * std::cos(angle) + target.y * std::sin(angle);
  const double along = _form.meridian.FindNearest(fromAxis, target.z, _form.v.ToNatural(ranges.v));
  // The conversion may end a digit outside the range, hence the clamping.
  return {std::clamp(_form.u.ToParameter(angle), ranges.u.low, ranges.u.high),
          std::clamp(_form.v.ToParameter(along), ranges.v.low, ranges.v.high)};
}

HyxRange HyxElementaryQel::GetAngles() const { return HyxInFirstTurn(_form.u.ToNatural(GetRanges().u)); }

// A maximal end is answered to the last bit, which the way through the parameter may lose.
HyxRange HyxElementaryQel::GetNaturalV() const {
  const HyxRange v = GetRanges().v;
  const HyxRange maximal = _form.v.GetArcs().range;
  // Exact comparison works because Define and GetArcs convert a maximal end by the same formula.
  // Change relies on this: repeated edits don't let such an end drift.
  return {v.low == maximal.low ? _form.v.maximal.low : _form.v.ToNatural(v.low),
          v.high == maximal.high ? _form.v.maximal.high : _form.v.ToNatural(v.high)};
}

void HyxElementaryQel::PutAxis(Definition& definition, const HyxMathAxis& axis) const {
  CheckPoint(axis.Origin, 1);
  definition.turning = HyxTurning(HyxCheckFrame("Axis", axis));
}

void HyxElementaryQel::PutAngles(Definition& definition, const HyxRange& angles) {
  CheckAngles(angles.low, angles.high, 1);
  // The start of the angles fixes the whole turn: angles from 1 to 2 allow parameters for 1 to
  // about 7.28.
  definition.u.maximal = {angles.low, angles.low + Hyx2PI};
  definition.u.isFullTurn = true;
  definition.limits.u = angles;
}

void HyxElementaryQel::PutLengths(Definition& definition, const HyxRange& lengths, const HyxRange& regular) const {
  definition.v.maximal = GetMaximalLengths(regular);
  definition.limits.v = CheckedLengths(lengths, definition.v.maximal);
}

void HyxElementaryQel::PutMeridianAngles(Definition& definition, const HyxRange& angles, const HyxRange& maximal,
                                         const char* startName, const char* endName) {
  // An angle that rounding has put slightly beyond the maximal range is accepted. It stays as
  // given in the definition, and Define clamps it.
  const HyxRange allowed = maximal.Widened(HyxTolerance::UnitEpsilon());
  if (!allowed.Contains(angles.low)) HyxCheckWithin(startName, angles.low, maximal.low, maximal.high);
  if (!allowed.Contains(angles.high)) HyxCheckWithin(endName, angles.high, maximal.low, maximal.high);
  HyxCheckOrdered(startName, angles.low, endName, angles.high);
  definition.v.maximal = maximal;
  definition.limits.v = angles;
}

double HyxElementaryQel::CheckedRadius(const char* what, double radius) const {
  return HyxCheckAtLeast(what, radius, GetResolution());
}
double HyxElementaryQel::CheckedScale(const char* what, double scale) const {
  return HyxCheckAtLeast(what, scale, GetToleranceObject().AbsoluteEpsilon());
}

void HyxElementaryQel::Define(const Definition& definition) {
  const auto limitsOf = [](const Scaling& scaling, const HyxRange& natural) {
    const auto [low, high] = scaling.maximal;
    // With scale 2 and shift 1, natural limits from 0 to 3 become 1 to 7.
    return scaling.ToParameter({std::clamp(natural.low, low, high), std::clamp(natural.high, low, high)});
  };
  // Copies the form only; the limits of the definition live on as parameters. This comes first,
  // since limitsOf reads the new scalings.
  _form = definition;
  InitLimits({limitsOf(_form.u, definition.limits.u), limitsOf(_form.v, definition.limits.v)});
}

void HyxElementaryQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxSurfaceQel::TakeValuesOf(source);
  Take(source, &HyxElementaryQel::_form);
}

// Where a natural parameter is a length, it grows itself. Where it is an angle, its scale does.
HyxMathTransformation2D HyxElementaryQel::MoveDefinition(const HyxMovement& movement) {
  const double ratio = movement.GetRatio();
  // Must precede the changes below, as it needs the lengths before the move. Angles on a circle
  // don't grow, so they need no check.
  if (!_form.meridian.IsCircle()) CheckMovedLengths(GetNaturalV(), _form.v.maximal, movement);
  const HyxMathAxis frame = movement.GetAffine() * _form.turning.GetFrame();
  CheckPoint(frame.Origin, HyxRaiseIfInvalid);
  _form.turning = HyxTurning(frame);
  _form.meridian.Scale(ratio);
  _form.u.ScaleAngles(ratio);
  // With ratio 2, scale 1 and shift 0, the angle 1 keeps its value and its parameter goes from 1
  // to 2. A length of 3 becomes 6, and so does its parameter, while the scale stays 1.
  _form.meridian.IsCircle() ? _form.v.ScaleAngles(ratio) : _form.v.ScaleLengths(ratio);
  CheckRadii();
  // Conversions divide by the scale, and a strongly shrinking move could bring it down to 0.
  for (const Scaling* scaling : {&_form.u, &_form.v})
    HyxCheckAtLeast("Scale of the parameters", scaling->scale, HyxStoredValues::LeastPositive);
  return ScalingOf(movement);
}

void HyxElementaryQel::StoreValues(HyxStoredValues& values) {
  // The turning gives out its frame for reading only, so a copy goes through the values and is
  // then put back.
  HyxMathAxis frame = _form.turning.GetFrame();
  values.Frame(frame);
  _form.turning.RestoreFrame(frame);
  _form.meridian.ForEachNumber([&](double& number) { values.Finite(number); });
  for (Scaling* scaling : {&_form.u, &_form.v}) {
    values.NonEmptyRange(scaling->maximal);
    // The scale also answers its inverse, so its number is changed through Change and not
    // directly.
    scaling->scale.Change([&](double& scale) { values.Positive(scale); });
    values.Finite(scaling->shift);
    values.Flag(scaling->isFullTurn);
  }
}

void HyxElementaryQel::DumpValues(HyxQelOutput& output) const {
  DumpAxis(output, _form.turning.GetFrame());
  HyxDumpValue(output, "Start of the turn", _form.u.maximal.low);
  HyxDumpValue(output, "UScale", _form.u.scale);
  HyxDumpValue(output, "VScale", _form.v.scale);
  HyxDumpValue(output, "V at natural 0", _form.v.shift);
}
