/*
 * Maps a parameter to the same value on the other curve, while each curve keeps a range of its
 * own. The range on the reference curve comes from the base class, and _curveRange is added here.
 * Evaluation clamps the result to the range of the target curve. The conversion itself sits in
 * GetEquivalentParamOnCurve and GetEquivalentParamOnRefCurve, without clamping; HyxLinearMapX
 * supplies its own, so the code here for ranges must go through them instead of copying values.
 * Setters of a range end in NoteChange.
 */
#include "HyxIdentityMapX.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxGeoFactory.h"
#include "HyxMathPolynomX.h"
#include "HyxMathTransformation.h"
#include "HyxQelOutput.h"
#include "HyxTalvexError.h"
#include "HyxTolerance.h"

HyxIdentityMapX::HyxIdentityMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                                 const HyxCrvLimits& curveLimits, double maxGap)
    : HyxIdentityMapX(refCurve, refLimits.GetLowParam(), refLimits.GetHighParam(), curve, curveLimits.GetLowParam(),
                      curveLimits.GetHighParam(), maxGap) {}

HyxIdentityMapX::HyxIdentityMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve,
                                 double curveLow, double curveHigh, double maxGap)
    : HyxTrivialMapX(refCurve, refLow, refHigh, curve, maxGap), _curveRange(Range{curveLow, curveHigh}.Ordered()) {}

// HyxRequired deals with a null pointer before the copy constructor reads it.
HyxIdentityMapX::HyxIdentityMapX(const HyxIdentityMapX* other) : HyxIdentityMapX(HyxRequired(other)) {}

void HyxIdentityMapX::SetLimits(const HyxCurve* curve, const HyxCrvLimits& limits) {
  if (curve != _curve) return HyxTrivialMapX::SetLimits(curve, limits);
  _curveRange = CheckedRangeOf(limits);
  NoteChange();
}

const HyxTrivialMapX::Range& HyxIdentityMapX::RangeOn(const HyxCurve* curve) const {
  return curve == _curve ? _curveRange : HyxTrivialMapX::RangeOn(curve);
}

HyxMathFunctionX* HyxIdentityMapX::CreateFunctionX(short direction, unsigned char useLimits,
                                                   const double* values) const {
  // Without limits the base class decides. With them the function is the line that takes one range
  // onto the other, so it need not be the identity.
  if (!useLimits) return HyxMapX::CreateFunctionX(direction, useLimits, values);
  Range from = direction ? _refRange : _curveRange;
  Range to = direction ? _curveRange : _refRange;
  if (values) {
    // Both pairs are read end first. As they are turned alike, the line through them is the same.
    from = {values[1], values[0]};
    to = {values[3], values[2]};
  }
  // An empty source range has no slope, so callers must expect null.
  if (from.low == from.high) return nullptr;
  const double slope = (to.high - to.low) / (from.high - from.low);
  // Ranges 0..2 and 1..5 give the slope 2 and the constant 1.
  return new HyxMathLinearX(to.low - slope * from.low, slope);
}

int HyxIdentityMapX::GetStreamSortingKey(HyxQelStream&) const {
  // Derived types have more data than the range, so they get no key from here.
  return GetType() == Identity ? SortingKey(_curveRange) : -1;
}

int HyxIdentityMapX::HasCommonStreamData(const HyxMapX* other, HyxQelStream& stream) const {
  // The base class has to agree first, since the cast relies on its answer.
  return HyxTrivialMapX::HasCommonStreamData(other, stream) &&
         _curveRange == static_cast<const HyxIdentityMapX*>(other)->_curveRange;
}

void HyxIdentityMapX::CopyCommonStreamData(const HyxMapX* other, int count, HyxQelStream& stream) {
  HyxTrivialMapX::CopyCommonStreamData(other, count, stream);
  _curveRange = static_cast<const HyxIdentityMapX*>(other)->_curveRange;
}

// Refuses a replacement before anything is changed. HyxLinearMapX::SetCurve calls it too, ahead of
// its own changes.
void HyxIdentityMapX::CheckReplacement(const HyxCurve* old, const HyxCurve* replacement,
                                       const HyxMathTransformation1D* transformation) const {
  RefuseIfOwned();
  if (!IsContaining(old)) RaiseForeignCurve();
  if (!replacement) HyxQelnull();
  // Written so that a scale that is not a number is refused as well as 0.
  if (transformation && !(std::abs(transformation->a) > 0))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanR, "absolute scale of parameters", 0.0);
}

HyxMapX* HyxIdentityMapX::SetCurve(const HyxCurve* old, const HyxCurve* replacement,
                                   const HyxMathTransformation1D* transformation) {
  CheckReplacement(old, replacement, transformation);
  if (!transformation) return HyxTrivialMapX::SetCurve(old, replacement, nullptr);
  // An identity cannot hold the scale and shift of the new parameters, so the change is passed on
  // to become a linear mapping.
  if (GetType() == Identity) return SetCurveAsLinear(_curveRange, old, replacement, *transformation);

  // The choice must be made before the base class replaces the old curve.
  Range& range = old == _refCurve ? _refRange : _curveRange;
  // A negative scale turns the ends round: with a = -1 and b = 10, the range 2..4 gives 8 and 6
  // and is kept as 6..8.
  range = Range{transformation->Apply(range.low), transformation->Apply(range.high)}.Ordered();
  HyxTrivialMapX::SetCurve(old, replacement, nullptr);
  return Simplify();
}

void HyxIdentityMapX::Invert() {
  HyxTrivialMapX::Invert();
  std::swap(_refRange, _curveRange);
}

HyxMapX* HyxIdentityMapX::Simplify() const {
  const HyxGeoFactory& refFactory = HyxRequired(HyxRequired(_refCurve).GetContainer(/*throwIfNone*/ 1, HyxQelExplicit));
  const HyxGeoFactory& factory = HyxRequired(HyxRequired(_curve).GetContainer(/*throwIfNone*/ 1, HyxQelExplicit));
  const HyxTolerance& tolerance = refFactory.GetToleranceObject();
  // The ranges are compared with one tolerance, which needs both curves to use the same scale.
  if (tolerance.Scale() != factory.GetToleranceObject().Scale()) return HyxMapX::Simplify();
  return HasEqualRanges(tolerance) ? new HyxTrivialMapX(*this) : HyxMapX::Simplify();
}

bool HyxIdentityMapX::HasEqualRanges(const HyxTolerance& tolerance) const {
  return std::abs(_curveRange.low - _refRange.low) < tolerance.ParametricEpsilon() &&
         std::abs(_curveRange.high - _refRange.high) < tolerance.ParametricEpsilon();
}

// Cuts the reference range to the limits and derives the other range from it. The order matters,
// because the second step reads the new _refRange. The conversion without clamping is used, as the
// old _curveRange would otherwise hold the new ends back.
int HyxIdentityMapX::Unextrapolate(const HyxCrvLimits& limits, double, int mode) {
  if (mode == OnlyCheck) return 0;
  SetLimits(_refCurve, limits);
  _curveRange =
      Range{GetEquivalentParamOnCurve(_refRange.low, 1), GetEquivalentParamOnCurve(_refRange.high, 1)}.Ordered();
  return 0;
}

void HyxIdentityMapX::Dump(HyxQelOutput& output) const {
  if (GetType() == Identity) output << "=== Identity mapping === (Identity, with different limits)\n";
  HyxTrivialMapX::Dump(output);
  output << " MpXiden : Curve's Limits  : [" << _curveRange.low << " || " << _curveRange.high << "]\n";
}

// Reduces both ranges to what they share. With 0..10 on the reference curve and 2..12 on the
// other, both become 2..10.
void HyxIdentityMapX::AdjustLimits() {
  const bool isReversed = GetOrientation() < 0;
  // With a reversed orientation, the low end on the reference curve belongs to the high end on the
  // other.
  double& atRefLow = isReversed ? _curveRange.high : _curveRange.low;
  double& atRefHigh = isReversed ? _curveRange.low : _curveRange.high;
  // Both ends are converted before either range changes.
  const double low = GetEquivalentParamOnRefCurve(atRefLow, 1);
  const double high = GetEquivalentParamOnRefCurve(atRefHigh, 1);

  if (_refRange.low > low) atRefLow = GetEquivalentParamOnCurve(_refRange.low, 1);
  else _refRange.low = low;
  if (_refRange.high < high) atRefHigh = GetEquivalentParamOnCurve(_refRange.high, 1);
  else _refRange.high = high;
  NoteChange();
}

void HyxIdentityMapX::Compose(const HyxMapX* other, const HyxCurve* common) {
  _curve = HyxRequired(other).OtherCurve(common);
  HyxCrvLimits limits;
  other->GetLimits(_curve, limits);
  _curveRange = RangeOf(limits);
  // The way now leads over both mappings, so their gaps add up.
  _maxGap += other->GetMaxGap();
  UpdateLimits();
}

double HyxIdentityMapX::GetEquivalentDouble(const HyxCurve* from, double param, short refine) const {
  if (from == _refCurve) return Clamp(GetEquivalentParamOnCurve(param, refine), _curveRange.low, _curveRange.high);
  if (from != _curve) RaiseForeignCurve();
  return Clamp(GetEquivalentParamOnRefCurve(param, refine), _refRange.low, _refRange.high);
}

double HyxIdentityMapX::GetApproximateEquivalentDouble(const HyxCurve* from, double param,
                                                       const double& tolerance) const {
  if (from == _refCurve)
    return Clamp(GetApproximateEquivalentParamOnCurve(param, tolerance), _curveRange.low, _curveRange.high);
  if (from != _curve) RaiseForeignCurve();
  return Clamp(GetApproximateEquivalentParamOnRefCurve(param, tolerance), _refRange.low, _refRange.high);
}

double HyxIdentityMapX::GetEquivalentParamOnRefCurve(double onCurve, short) const { return onCurve; }
double HyxIdentityMapX::GetEquivalentParamOnCurve(double onRefCurve, short) const { return onRefCurve; }
// The approximate conversions fall back on the exact ones, so a derived class that replaces those
// gets these as well.
double HyxIdentityMapX::GetApproximateEquivalentParamOnRefCurve(double onCurve, const double&) const {
  return GetEquivalentParamOnRefCurve(onCurve, 1);
}
double HyxIdentityMapX::GetApproximateEquivalentParamOnCurve(double onRefCurve, const double&) const {
  return GetEquivalentParamOnCurve(onRefCurve, 1);
}
