/*
 * Implements a rectangle in the parameter plane of a surface, stored as one global range per
 * direction, an empty flag and a reference. Positions on patches are not stored: LocalCorners
 * computes them through the reference whenever they are asked for. Reading the bounds of empty
 * limits raises through RequireBounds, while the operations that combine limits treat the empty
 * state as a case of its own.
 */
#include "HyxSurLimits.h"
#include "../Positions/HyxOneDirection.h"
#include "HyxCrvLimits.h"
#include "HyxMathBox.h"
#include "HyxMathTransformation.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelVersionLevel.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTalvexError.h"
#include <tuple>

namespace {

// Below this level, GetStartParam and GetEndParam build their corner from its own global values,
// without regard to the opposite corner.
bool ConvertsCornersTogether() { return HyxMathDirtyQelLevel(1) >= HyxQelVersionLevel_SurLimits_StabiliseGetParam; }

}

void HyxSurLimits::GetExtremities(double& lowU, double& lowV, double& highU, double& highV) const {
  RequireBounds("GetExtremities");
  // Reversed bounds are only reported. The values are still handed out as they are.
  if (_u.low > _u.high || _v.low > _v.high)
    HyxQelOutput::GetErr() << "erreur dans HyxSurLimits::GetExtremities(double ..,,,) " << std::endl;
  lowU = _u.low;
  lowV = _v.low;
  highU = _u.high;
  highV = _v.high;
}

void HyxSurLimits::GetMiddle(double& u, double& v) const {
  RequireBounds("GetMiddle");
  u = (_u.low + _u.high) * 0.5;
  v = (_v.low + _v.high) * 0.5;
}

void HyxSurLimits::Get2DBox(HyxMathBox2D& box) const {
  // The box takes both U bounds first, then both V bounds. Empty limits give a default box instead
  // of raising.
  box = _empty ? HyxMathBox2D{} : HyxMathBox2D{_u.low, _u.high, _v.low, _v.high};
}

void HyxSurLimits::GetLocalExtremities(double& lowU, double& lowV, double& highU, double& highV, int& lowPatchU,
                                       int& lowPatchV, int& highPatchU, int& highPatchV) const {
  // Both corners come from one conversion, so a corner on a knot is placed with the opposite
  // corner in view.
  const auto [low, high] = LocalCorners("GetLocalExtremities");
  lowU = low.GetLocalParamU();
  lowPatchU = low.GetPatchNumberU();
  lowV = low.GetLocalParamV();
  lowPatchV = low.GetPatchNumberV();
  highU = high.GetLocalParamU();
  highPatchU = high.GetPatchNumberU();
  highV = high.GetLocalParamV();
  highPatchV = high.GetPatchNumberV();
}

void HyxSurLimits::GetExtremities(HyxSurParam& low, HyxSurParam& high) const {
  std::tie(low, high) = LocalCorners("GetExtremities");
}

void HyxSurLimits::GetExtremitiesForStream(HyxSurParam& low, HyxSurParam& high, HyxQelStreamImpl& stream) const {
  std::tie(low, high) = LocalCorners("GetExtremities", stream.CastToHyxQelStreamQelImpl());
}

void HyxSurLimits::GetLow(HyxSurParam& low) const { low = LocalCorners("GetLow").first; }
void HyxSurLimits::GetHigh(HyxSurParam& high) const { high = LocalCorners("GetHigh").second; }

HyxSurParam HyxSurLimits::GetStartParam() const {
  // The direct construction below would not notice empty limits, so they are refused here for both
  // ways.
  RequireBounds("GetStartParam");
  return ConvertsCornersTogether() ? LocalCorners("GetLow").first : HyxSurParam(_u.low, _v.low, _reference);
}

HyxSurParam HyxSurLimits::GetEndParam() const {
  RequireBounds("GetEndParam");
  return ConvertsCornersTogether() ? LocalCorners("GetHigh").second : HyxSurParam(_u.high, _v.high, _reference);
}

// Empty limits become the single point `position`. The reference is taken from the position in
// either case.
void HyxSurLimits::SetLow(const HyxSurParam& position) {
  const HyxMathPoint2D low = position.GetParams();
  *this = {low, _empty ? low : HyxMathPoint2D(_u.high, _v.high), position.GetReference(), HyxVerificationOff};
}

void HyxSurLimits::SetHigh(const HyxSurParam& position) {
  const HyxMathPoint2D high = position.GetParams();
  *this = {_empty ? high : HyxMathPoint2D(_u.low, _v.low), high, position.GetReference(), HyxVerificationOff};
}

// Tries the image as mapped, then shifted by periods in U, then also in V. On success `map`
// receives the shift that worked; on failure it keeps its value. If the limits span 0 to 10 in U
// with period 10, an image from 12 to 15 fits once moved by -10.
int HyxSurLimits::IsContaining(const HyxSurLimits& other, HyxMathTransformation2D& map, double periodU, double periodV,
                               double tolerance) const {
  HyxMathTransformation2D shifted = map;
  HyxSurLimits image;
  const auto containsImage = [&] {
    other.ApplyTransformation2D(shifted, image);
    return IsContaining(image, tolerance);
  };
  const auto containsImageShifted = [&](Range HyxBoxBounds::*direction, double period, double& translation) {
    // A period of zero marks a direction that does not repeat, so no shift is tried.
    if (period == 0) return false;
    const Range target = HyxBoxBounds(*this).*direction;
    // The shift is worked out from the image of the last attempt and added to the translation. A
    // shift in U therefore stays in force while V is tried.
    translation += HyxShiftByPeriods(HyxBoxBounds(image).*direction, target, period);
    return containsImage() != 0;
  };
  double& translationU = shifted.c[4];
  double& translationV = shifted.c[5];
  const bool isContained = containsImage() || containsImageShifted(&HyxBoxBounds::u, periodU, translationU) ||
                           containsImageShifted(&HyxBoxBounds::v, periodV, translationV);
  if (!isContained) return 0;
  map = shifted;
  return 1;
}

// Empty limits add no area, but their reference replaces the present one.
void HyxSurLimits::AddInside(const HyxSurLimits& other) {
  if (other._empty) _reference = other._reference;
  else SetToUnion(*this, other);
}

void HyxSurLimits::AddInside(const HyxMathPoint2D& global) {
  if (_empty) {
    *this = {global, global, _reference, HyxVerificationOff};
    return;
  }
  _u = _u.Including(global.x);
  _v = _v.Including(global.y);
}

// Empty limits take over the position's reference as well. Otherwise only its global values are
// used, so they must refer to the same parameters.
void HyxSurLimits::AddInside(const HyxSurParam& position) {
  if (_empty) SetLow(position);
  else AddInside(position.GetParams());
}

void HyxSurLimits::SetToUnion(const HyxSurLimits& a, const HyxSurLimits& b) {
  // An empty operand leaves the other unchanged, including its reference. If both are empty, the
  // result is b.
  if (a._empty || b._empty) {
    *this = a._empty ? b : a;
    return;
  }
  // AddInside passes this object as `a`, so each range is read in full before it is overwritten.
  _u = a._u.Union(b._u);
  _v = a._v.Union(b._v);
  _empty = false;
}

void HyxSurLimits::SetToIntersection(const HyxSurLimits& a, const HyxSurLimits& b) {
  // Limits that do not meet make the result empty, and the old ranges stay behind the flag unread.
  _empty = !a.IsIntersecting(b);
  if (!_empty) {
    _u = a._u.Intersection(b._u);
    _v = a._v.Intersection(b._v);
  }
  _reference = a._reference;
}

// The image is the smallest upright rectangle around the four mapped corners, so a turn can
// enlarge the area. A quarter turn takes 0 to 2 by 0 to 1 into -1 to 0 by 0 to 2.
void HyxSurLimits::ApplyTransformation2D(const HyxMathTransformation2D& map, HyxSurLimits& image) const {
  RequireBounds("ApplyTransformation2D");
  HyxSurLimits corners;
  for (const double u : {_u.low, _u.high})
    for (const double v : {_v.low, _v.high}) corners.AddInside(HyxSurParam(u, v, _reference) * map);
  // Assigned last, so `image` may be this very object.
  image = corners;
}

// Carries a position over by its ratio in each direction: 5 within 0 to 10 is 0.5, which is 30
// within 20 to 40. If either limits are empty, `result` is left as it was.
void HyxSurLimits::GetEquivalentParam(const HyxSurLimits& source, const HyxSurParam& position,
                                      HyxSurParam& result) const {
  if (_empty || source._empty) return;
  const HyxBoxBounds from(source);
  const HyxMathPoint2D global = position.GetParams();
  result.SetParam(from.u.RatioOf(global.x), from.v.RatioOf(global.y), *this);
}

void HyxSurLimits::GetEquivalentParam(const HyxCrvLimits& source, const HyxCrvParam& position, HyxIsoParameter curve,
                                      const HyxSurParam& base, HyxSurParam& result) const {
  Range from;
  source.GetExtremities(from.low, from.high);
  const double global = position.GetParam();
  // The base supplies the coordinate that stays fixed along the curve. Only the other one is
  // replaced below.
  result = base;
  const Range to = HyxBoxBounds(*this).Along(curve);
  // Equal ranges pass the parameter on unchanged, which spares it the rounding of a ratio.
  const double equivalent = to == from ? global : to.At(from.RatioOf(global));
  if (curve == HyxIsoU) result.SetParamV(equivalent);
  if (curve == HyxIsoV) result.SetParamU(equivalent);
}

void HyxSurLimits::RequireBounds(const char* operation) const {
  if (_empty) HyxTalvexInternalError::Raise(HyxTalvexInternalError::GetLimitsOnEmptyBox, operation, "HyxSurLimits");
}

// The one place where global bounds become patch positions. It needs bounds and a reference, and
// hands the stream, if any, on to the conversion.
std::pair<HyxSurParam, HyxSurParam> HyxSurLimits::LocalCorners(const char* operation,
                                                               HyxQelStreamQelImpl* stream) const {
  RequireBounds(operation);
  const HyxSurParamReference& reference = HyxRequired(_reference);
  HyxParamRange<HyxParamData> u, v;
  reference.ComputeLocalPositionU(_u.low, u.low, _u.high, u.high, stream);
  reference.ComputeLocalPositionV(_v.low, v.low, _v.high, v.high, stream);
  return {{u.low, v.low, _reference}, {u.high, v.high, _reference}};
}

bool HyxSurLimits::IsEqualIn(Range HyxSurLimits::*direction, const HyxSurLimits& other, double tolerance) const {
  // Two empty limits are equal, while an empty one never equals one with bounds.
  if (_empty || other._empty) return _empty == other._empty;
  const Range& a = this->*direction;
  const Range& b = other.*direction;
  return std::abs(a.low - b.low) <= tolerance && std::abs(a.high - b.high) <= tolerance;
}

std::ostream& operator<<(std::ostream& stream, const HyxSurLimits& limits) {
  // Tested first, because GetExtremities raises on empty limits.
  if (limits.IsEmpty()) return stream << "empty HyxSurLimits" << std::endl;
  HyxSurParam low, high;
  limits.GetExtremities(low, high);
  return stream << "HyxSurLimits:{" << low.GetParamDataU() << "<u<" << high.GetParamDataU() << " & "
                << low.GetParamDataV() << "<v<" << high.GetParamDataV() << '}';
}
