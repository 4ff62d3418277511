/*
 * Defines a curve that runs beside a profile, for extrusions and for revolutions. Eval and the
 * equations from CreateLocalEquation both take their rule from GetShift, where the derived classes
 * choose the direction and, for some revolutions, an axis to run around. Saving, loading and
 * listing share ForEachStoredValue, so its order of values is the format of the stream, and a
 * change there changes all three. Transformations go through MoveWith, which adapts the offset,
 * the interval and the direction together.
 */
#include "HyxProcOffsetProfileDef.h"
#include "HyxCrvEvalCommand.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxGuards.h"
#include "HyxOffsetProfileEquationX.h"
#include "HyxQelStreamImpl.h"

namespace {

bool IsNull(const HyxMathVector& direction) { return direction.Norm() <= HyxFunctionEpsg(); }

}

void HyxProcOffsetProfileDef::Stream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, GetRecordName());
  ForEachStoredValue(stream.GetVersionNumber(), [&](const char*, std::span<const double> values) {
    stream.WriteDouble(values.data(), static_cast<int>(values.size()));
  });
}

// Reads into the members that it would write.
void HyxProcOffsetProfileDef::UnStream(HyxQelStream& stream) {
  const HyxDumpComment comment(stream, GetRecordName());
  ForEachStoredValue(stream.GetVersionNumber(), [&](const char*, std::span<const double> values) {
    // The shared list hands out const values, but they are members of this object, which may
    // change here. A value listed from a local copy would be lost on reading.
    stream.ReadDouble(const_cast<double*>(values.data()), static_cast<int>(values.size()));
  });
}

void HyxProcOffsetProfileDef::ForEachValue(const ValueAction& action) const {
  ForEachStoredValue(HyxQelStreamVersionOfHyxPartSaved(), action);
}

void HyxProcOffsetProfileDef::CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y,
                                                  HyxMathFunctionX*& z) const {
  // The results are null from the start, so they are so too if something below throws.
  x = nullptr;
  y = nullptr;
  z = nullptr;
  const HyxCurve& profile = HyxRequired(GetCurve());
  const HyxSidewaysShift shift = GetShift();
  const double startOfArc = profile.CreateParam(0.0, arc).GetParam();
  // The equations count from the start of their arc: a middle at 7 on an arc that starts at 5
  // becomes 2.
  const double middle = GetMiddle() - startOfArc;
  // These own the equations until all three exist, so a failure halfway leaks none. The caller
  // owns them after the release.
  std::unique_ptr<HyxMathFunctionX> shifted[3];
  HyxWhileLocked(profile, [&] {
    const HyxMathFunctionX* coordinates[3] = {};
    // The new equations refer to these functions without owning them, so they depend on the
    // profile's equations staying alive.
    profile.GetEquation(arc, coordinates[0], coordinates[1], coordinates[2]);
    for (int i = 0; i < 3; ++i) {
      if (GetType() == OffsetTabProfile)
        shifted[i] = std::make_unique<HyxOffsetTabProfileEquationX>(coordinates, shift, i, middle);
      else shifted[i] = std::make_unique<HyxOffsetRevolProfileEquationX>(coordinates, shift, i, middle);
    }
  });
  x = shifted[0].release();
  y = shifted[1].release();
  z = shifted[2].release();
}

void HyxProcOffsetProfileDef::Eval(const HyxCrvParam& position, const HyxCrvEvalCommand& command, HyxMathPoint* point,
                                   HyxMathVector* first, HyxMathVector* second, HyxMathVector* third) const {
  const HyxCurve& profile = HyxRequired(GetCurve());
  const auto evalProfile = [&](int upTo, HyxMathVector* c, double step) {
    const HyxCrvParam there(position.GetArcNumber(), position.GetLocalParam() + step, position);
    HyxMathPoint onProfile;
    // The mask has a bit for each order from 0 to upTo: 2 gives 7. Pointers up to c + 3 are passed
    // in any case, so c needs room for four vectors.
    profile.Eval(there, HyxCrvEvalCommand((2 << upTo) - 1), &onProfile, c + 1, c + 2, c + 3);
    c[0] = onProfile - HyxMathO;
  };
  const auto getWayToMiddle = [&] { return GetMiddle() - position.GetParam(); };
  HyxMathVector jet[3];
  GetShift().EvalJet(std::min(command.GetOrder(), 2), evalProfile, getWayToMiddle, jet);
  if (point && command.IsSetToEvalPoint()) *point = HyxMathPoint(jet[0]);
  if (first && command.IsSetToEvalFirstDeriv()) *first = jet[1];
  if (second && command.IsSetToEvalSecondDeriv()) *second = jet[2];
  // A command of order 3 has had jet[2] evaluated above, even if the second derivative itself
  // isn't wanted.
  if (third && command.IsSetToEvalThirdDeriv()) EvalHighOrderDeriv(3, position, &jet[2], third);
}

void HyxProcOffsetProfileDef::MapParameters(const HyxMathTransformation1D& map) {
  NoteChange();
  // A reversed parameter turns the tangent and with it the normal, so the offset changes its sign
  // to keep the curve on its side.
  if (map.a < 0) _offset = -_offset;
  // An empty interval must stay empty, as GetMiddle then takes the profile's limits. Mapped and
  // sorted, {1, 0} would become a real interval from 0 to 1.
  if (_interval[0] >= _interval[1]) return;
  for (double& end : _interval) end = map.Apply(end);
  // A negative factor swaps the ends: 2 and 5 times -1 give -2 and -5, which are sorted to -5 and
  // -2.
  std::sort(std::begin(_interval), std::end(_interval));
}

void HyxProcOffsetProfileDef::MoveWith(HyxMathVector& direction, const HyxMathTransformation& move) {
  NoteChange();
  double ratio = 1;
  const bool isSimilitude = move.IsSimilitude(&ratio);
  ratio = std::abs(ratio);
  // The ratio is positive by now, so this scales the interval but leaves the sign of the offset
  // alone.
  if (isSimilitude) MapParameters({ratio, 0});

  const HyxMathVector moved = move * direction;
  // Other moves have no single scale, so the offset follows the stretch of the direction: from
  // length 1 to 3, it triples.
  if (!IsNull(direction) && !isSimilitude) ratio = moved.Norm() / direction.Norm();
  _offset *= ratio;
  // A null direction can't be normalised. In a revolution it also has a meaning: the axis is used
  // instead.
  if (IsNull(direction)) return;
  direction = moved;
  direction.Normalize();
}

// The middle of the interval or, if that is empty, of the profile's limits. An extrusion takes half their length for
// it, wherever they start.
double HyxProcOffsetProfileDef::GetMiddle() const {
  double low = _interval[0], high = _interval[1];
  if (low >= high) GetCurve()->GetLimits().GetExtremities(low, high);
  // Limits from 10 to 30 give 10 for an extrusion and 20 for a revolution.
  return (GetType() == OffsetTabProfile ? high - low : high + low) / 2;
}

// Extrusions

void HyxProcOffsetTabProfileDef::ForEachStoredValue(int version, const ValueAction& action) const {
  action("Offset", {&_offset, 1});
  action("Direction", {&_direction.x, 3});
  // Reading an older stream leaves the interval as it was.
  if (version >= HyxQelStreamVersion::WithTabulatedLimits) action("Interval", _interval);
}

void HyxProcOffsetTabProfileDef::ApplyTransformation(const HyxMathTransformation& move) {
  MoveWith(_direction, move);
  if (move.Determinant() < 0) _offset = -_offset;   // a mirror turns the cross product round
}

HyxSidewaysShift HyxProcOffsetTabProfileDef::GetShift() const {
  HyxSidewaysShift shift(_offset, _direction, HyxRequired(GetCurve()).GetToleranceObject());
  // Where the profile runs along the direction its normal is null. The second derivative then
  // gives the normal, with opposite sides before and after the middle.
  shift.hasTwoSides = true;
  return shift;
}

// Revolutions

void HyxProcOffsetRevolProfileDef::UnStream(HyxQelStream& stream) {
  HyxProcOffsetProfileDef::UnStream(stream);
  // The temporary axis is dropped; it just lets SetDirections examine what the line above has
  // read.
  HyxMathAxis().SetDirections(_axis.First, _axis.Second, _axis.Third);   // the check
}

void HyxProcOffsetRevolProfileDef::ForEachStoredValue(int version, const ValueAction& action) const {
  action("Offset", {&_offset, 1});
  action("Vector", {&_vector.x, 3});
  action("Origin", {&_axis.Origin.x, 3});
  for (const HyxMathVector* direction : {&_axis.First, &_axis.Second, &_axis.Third}) action("Axis", {&direction->x, 3});
  if (version >= HyxQelStreamVersion::WithRevolutionLimits) action("Interval", _interval);
}

void HyxProcOffsetRevolProfileDef::ApplyTransformation(const HyxMathTransformation& move) {
  MoveWith(_vector, move);
  _axis = move * _axis;
}

// Around the axis, n is a product of two products, and a mirror leaves it on its side. The vector is different: there
// it is the axis system that tells by its turning whether it has been mirrored.
HyxSidewaysShift HyxProcOffsetRevolProfileDef::GetShift() const {
  const HyxTolerance& tolerance = HyxRequired(GetCurve()).GetToleranceObject();
  // A vector that isn't null takes precedence over the axis and is the same at all places.
  if (!IsNull(_vector)) {
    // The product is 1 for the axes X, Y, Z and -1 for X, Y, -Z.
    const bool isLeftHanded = (_axis.First ^ _axis.Second) * _axis.Third < 0;
    return {_offset, isLeftHanded ? -_vector : _vector, tolerance};
  }
  HyxSidewaysShift shift(_offset, _axis.Third, tolerance);
  // The centre makes the direction depend on the place: it is the cross product of the axis with
  // the way from this point.
  shift.centre = _axis.Origin;
  return shift;
}
