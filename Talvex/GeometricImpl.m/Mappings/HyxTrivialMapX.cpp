/*
 * Links two curves that share one parameter range, so a parameter of either curve stands for the
 * same number on the other. Both curves read and write the single _refRange, so new limits given
 * for one curve apply to the other too. Conversions clamp to that range, and _maxGap travels with
 * it as the distance bound between the curves. Replacing a curve under a parameter transformation
 * breaks the identity, so that path hands back a linear map instead of changing this one.
 */
#include "HyxTrivialMapX.h"
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxEdgeCurveGapUtil.h"
#include "HyxGeoFactory.h"
#include "HyxLinearMapX.h"
#include "HyxQelOutput.h"
#include "HyxQelStreamVersion.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"
#include <bit>
#include <memory>

HyxTrivialMapX::HyxTrivialMapX(const HyxCurve* refCurve, const HyxCrvLimits& limits, const HyxCurve* curve,
                               double maxGap)
    : HyxTrivialMapX(refCurve, limits.GetLowParam(), limits.GetHighParam(), curve, maxGap) {}

// The ends are ordered on the way in because GetEquivalentDouble clamps between low and high and
// needs them in that order.
HyxTrivialMapX::HyxTrivialMapX(const HyxCurve* refCurve, double low, double high, const HyxCurve* curve, double maxGap)
    : HyxMapX(refCurve), _curve(curve), _maxGap(maxGap), _refRange(Range{low, high}.Ordered()) {}

HyxTrivialMapX::HyxTrivialMapX(const HyxTrivialMapX* other) : HyxTrivialMapX(HyxRequired(other)) {}

HyxTrivialMapX::Range HyxTrivialMapX::RangeOf(const HyxCrvLimits& limits) {
  return {limits.GetLowParam(), limits.GetHighParam()};
}

// Rejects NaN, which would make every later comparison with the range false. Infinite ends pass,
// so unbounded curves can still be limited.
HyxTrivialMapX::Range HyxTrivialMapX::CheckedRangeOf(const HyxCrvLimits& limits) {
  const Range range = RangeOf(limits);
  if (std::isnan(range.low) || std::isnan(range.high)) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "Limits", -HyxMathInfinite,
                               HyxMathInfinite);
  }
  return range;
}

// The curve is checked for membership but does not select a range. The new limits are validated
// before the assignment, so a raised error leaves the old range in place.
void HyxTrivialMapX::SetLimits(const HyxCurve* curve, const HyxCrvLimits& limits) {
  if (!IsContaining(curve)) RaiseForeignCurve();
  _refRange = CheckedRangeOf(limits);
  NoteChange();
}

// Returns a reference to the member, so a caller that goes on to change the limits sees the new
// values through it.
const HyxTrivialMapX::Range& HyxTrivialMapX::RangeOn(const HyxCurve* curve) const {
  if (!IsContaining(curve)) RaiseForeignCurve();
  return _refRange;
}

void HyxTrivialMapX::GetLimits(const HyxCurve* curve, HyxCrvParam& low, HyxCrvParam& high) const {
  const Range& range = RangeOn(curve);
  GetExtremityParams(curve, range.low, range.high, low, high);
}

void HyxTrivialMapX::GetLimits(const HyxCurve* curve, HyxCrvLimits& limits) const {
  const Range& range = RangeOn(curve);
  GetExtremityLimit(curve, range.low, range.high, limits);
}

double HyxTrivialMapX::ComputeMaxGap() {
  const HyxGeoFactory& factory = HyxRequired(HyxRequired(_curve).GetContainer(/*throwIfNone*/ 1, HyxQelExplicit));
  const HyxSettings& settings = HyxSettings::Get();
  const bool isUnbounded =
      settings.Xuv_Xej_FIXES || (GetType() == Trivial ? settings.Xuv_Xej_TMAPX : settings.Xuv_Xej_IMAPX);

  // The computed gap is capped at LargestGap times the model size unless a setting lifts the cap.
  // Which setting counts depends on whether this is the plain map or a derived type.
  const double gap = HyxEdgeCurveGapUtil::ComputeMaxGap(this, nullptr, /*recursive*/ false);
  ForceMaxGap(isUnbounded ? gap : std::min(gap, LargestGap * factory.GetModelSize()));
  return _maxGap;
}

int HyxTrivialMapX::GetStreamSortingKey(HyxQelStream&) const {
  return GetType() == Trivial ? SortingKey(_refRange) : -1;
}

// Hashes the top and bottom byte of each end into 1 to 256, which stays clear of the -1 used for
// derived types. For [0, 1], 0.0 gives 0 and 1.0 gives 0x3F = 63, so the key is 64.
int HyxTrivialMapX::SortingKey(const Range& range) {
  const auto outerBytes = [](double value) {
    const auto bits = std::bit_cast<std::uint64_t>(value);
    return static_cast<int>((bits >> 56) + (bits & 0xFF));
  };
  return 1 + (outerBytes(range.low) + outerBytes(range.high)) % 256;
}

// Compares doubles exactly, without a tolerance, because a match lets CopyCommonStreamData take
// the other map's values in place of its own.
int HyxTrivialMapX::HasCommonStreamData(const HyxMapX* other, HyxQelStream&) const {
  if (!other || other->GetType() != GetType()) return 0;
  const auto& trivial = static_cast<const HyxTrivialMapX&>(*other);
  return _refRange == trivial._refRange && _maxGap == trivial._maxGap;
}

// The type test must come before the static_cast. Range and gap are taken over, the same two
// values that HasCommonStreamData compares; the curves stay as they are.
void HyxTrivialMapX::CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream&) {
  if (HyxRequired(other).GetType() != GetType() || count < 1) HyxQelnull();
  const auto& trivial = static_cast<const HyxTrivialMapX&>(*other);
  _refRange = trivial._refRange;
  ForceMaxGap(trivial._maxGap);
}

unsigned char HyxTrivialMapX::IsStreamable(int version, unsigned char& mustStream) const {
  mustStream = version >= HyxQelStreamVersion::WithMappings;
  return mustStream;
}

// The direction makes no difference beyond the membership test. With a range of [0, 10], 4 stays 4
// and 12 becomes 10.
double HyxTrivialMapX::GetEquivalentDouble(const HyxCurve* from, double param, short) const {
  if (from != _refCurve && from != _curve) RaiseForeignCurve();
  return Clamp(param, _refRange.low, _refRange.high);
}

// Callers must go on with the returned map: it is this one after a plain replacement, but another
// object when a transformation is given, and this map then keeps its curves.
HyxMapX* HyxTrivialMapX::SetCurve(const HyxCurve* old, const HyxCurve* replacement,
                                  const HyxMathTransformation1D* transformation) {
  RefuseIfOwned();
  if (transformation) return SetCurveAsLinear(_refRange, old, replacement, *transformation);
  if (!IsContaining(old)) RaiseForeignCurve();
  (old == _refCurve ? _refCurve : _curve) = replacement;
  return this;
}

// Starts from a linear map with scale 1 and shift 0, which equals this map, and lets its SetCurve
// work the transformation in. If that call returns a different object, the intermediate map is
// deleted on return; otherwise ownership passes to the caller.
HyxMapX* HyxTrivialMapX::SetCurveAsLinear(const Range& curveRange, const HyxCurve* old, const HyxCurve* replacement,
                                          const HyxMathTransformation1D& transformation) const {
  auto linear = std::make_unique<HyxLinearMapX>(_refCurve, _refRange.low, _refRange.high, _curve, curveRange.low,
                                                curveRange.high, _maxGap, /*scale*/ 1, /*shift*/ 0);
  linear->SetEdgeCurve(GetEdgeCurve());
  HyxMapX* const result = linear->SetCurve(old, replacement, &transformation);
  if (result == linear.get()) return linear.release();
  return result;
}

// A null curve keeps the present _curve.
void HyxTrivialMapX::SetCurves(const HyxCurve* refCurve, const HyxCurve* curve) {
  HyxMapX::SetCurves(refCurve, curve);
  if (curve) _curve = curve;
}

// Swapping the pointers is enough, since the range and the gap hold for both curves.
void HyxTrivialMapX::Invert() {
  RefuseIfOwned();
  std::swap(_refCurve, _curve);
}

// Returns 1 for the reference curve, 2 for the other and 0 for neither, so it also serves as a
// truth value. If both are the same curve, the answer is 1.
short HyxTrivialMapX::IsContaining(const HyxCurve* curve) const {
  if (curve == _refCurve) return 1;
  return curve == _curve ? 2 : 0;
}

int HyxTrivialMapX::Unextrapolate(const HyxCrvLimits& limits, double, int mode) {
  if (mode != OnlyCheck) SetLimits(_refCurve, limits);
  return 0;
}

void HyxTrivialMapX::Dump(HyxQelOutput& output) const {
  if (GetType() == Trivial) output << " === HyxTrivialMapX ===\n";
  HyxMapX::Dump(output);
  output << " MpXtrivial : RefCurves's Limits [ " << _refRange.low << " ||  " << _refRange.high << "]\n";
  output << " MpXtrivial : MaxGap " << _maxGap << "\n";
  if (_curve) output << " MpXtrivial : Curve  " << _curve->GetPersistentTag() << "\n";
}

// Chains A-B with B-C into A-C. _curve must be replaced first, since the limit calls below accept
// just the curves of this map. Ranges [0, 5] and [3, 8] leave [3, 5], and the gaps add up because
// the deviations can accumulate.
void HyxTrivialMapX::Compose(const HyxMapX* other, const HyxCurve* common) {
  _curve = HyxRequired(other).OtherCurve(common);
  HyxCrvLimits limits, ofOther;
  GetLimits(_curve, limits);
  other->GetLimits(_curve, ofOther);
  limits.SetToIntersection(limits, ofOther);
  SetLimits(_curve, limits);
  _maxGap += other->GetMaxGap();
}

// Carries the ends of the reference curve over and back, so that each range holds what the other one covers.
void HyxTrivialMapX::UpdateLimits() {
  // All four converted ends are computed before the first SetLimits, which changes the range the
  // conversions clamp to. A range shorter than the relative tolerance at its end is left alone.
  const HyxTolerance& tolerance = HyxRequired(_refCurve).GetToleranceObject();
  const double start = GetEquivalentDouble(_refCurve, _refRange.low, 1);
  const double end = GetEquivalentDouble(_refCurve, _refRange.high, 1);
  if ((std::abs(end) + tolerance.Scale()) * tolerance.RelativeEpsilon() > std::abs(start - end)) return;
  const HyxCrvLimits onRefCurve(GetEquivalentDouble(_curve, start, 1), GetEquivalentDouble(_curve, end, 1),
                                _refCurve->GetParamReference());
  SetLimits(_refCurve, onRefCurve);
  SetLimits(_curve, {start, end, HyxRequired(_curve).GetParamReference()});
}
