/*
 * Maps parameters by a line: the one on the reference curve is _scale times the one on the curve,
 * plus _shift. Ranges and clamping stay with HyxIdentityMapX, which calls the two conversions at
 * the end. Changes to the line go through Set, which also notes the change. A scale of 0 is
 * allowed but has no way back, so code that needs the inverse tests for it first.
 */
#include "HyxLinearMapX.h"
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxMathPolynomX.h"
#include "HyxMathTransformation.h"
#include "HyxQelOutput.h"
#include "HyxTolerance.h"

namespace {

const HyxTolerance& ToleranceOf(const HyxCurve* curve) {
  return curve ? curve->GetToleranceObject() : HyxGetDefaultTolerance();
}

// Dumps are compared, so they leave out what may be rounding.
double WithoutRounding(double value) {
  constexpr double unit = HyxTolerance::RelativeEpsilon();
  // Rounds to whole multiples of the unit, and to a plain 0 when the value is no larger than one
  // unit.
  return std::abs(value) <= unit ? 0 : std::floor(value / unit + 0.5) * unit;
}

}

HyxLinearMapX::HyxLinearMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                             const HyxCrvLimits& curveLimits, double maxGap, short orientation)
    : HyxIdentityMapX(refCurve, refLimits, curve, curveLimits, maxGap) {
  const bool isReversed = orientation < 0;
  // Uses the ranges that the base class has already ordered. A reversed mapping of 0..10 and 0..5
  // joins 0 to 5 and 10 to 0, which gives the scale -2 and the shift 10.
  Set(_refRange.low, isReversed ? _curveRange.high : _curveRange.low, _refRange.high,
      isReversed ? _curveRange.low : _curveRange.high);
}

HyxLinearMapX::HyxLinearMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                             const HyxCrvLimits& curveLimits, double maxGap, double scale, double shift)
    : HyxIdentityMapX(refCurve, refLimits, curve, curveLimits, maxGap), _scale(scale), _shift(shift) {}

HyxLinearMapX::HyxLinearMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve,
                             double curveLow, double curveHigh, double maxGap, double scale, double shift)
    : HyxIdentityMapX(refCurve, refLow, refHigh, curve, curveLow, curveHigh, maxGap), _scale(scale), _shift(shift) {}

HyxLinearMapX::HyxLinearMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                             const HyxCrvLimits& curveLimits, double maxGap, double r1, double c1, double r2, double c2)
    : HyxIdentityMapX(refCurve, refLimits, curve, curveLimits, maxGap) {
  Set(r1, c1, r2, c2);
}

HyxLinearMapX::HyxLinearMapX(const HyxLinearMapX* other) : HyxLinearMapX(HyxRequired(other)) {}

void HyxLinearMapX::Set(double scale, double shift) {
  _scale = scale;
  _shift = shift;
  NoteChange();
}

// The line through two couples, each with the reference curve first. Equal positions on the curve
// are refused, as they leave no length to divide by, while equal ones on the reference curve give
// the scale 0.
void HyxLinearMapX::Set(double r1, double c1, double r2, double c2) {
  const double length = c2 - c1;
  if (!(std::abs(length) > 0)) RaiseNoWayBack();
  const double scale = (r2 - r1) / length;
  Set(scale, r1 - scale * c1);
}

HyxMathFunctionX* HyxLinearMapX::CreateFunctionX(short direction, unsigned char, const double*) const {
  // A nonzero direction leads from the reference curve to the other and so needs the inverse.
  if (direction && _scale == 0) return nullptr;
  return new HyxMathLinearX(GetShift(direction), GetScale(direction));
}

HyxMapX* HyxLinearMapX::SetCurve(const HyxCurve* old, const HyxCurve* replacement,
                                 const HyxMathTransformation1D* transformation) {
  CheckReplacement(old, replacement, transformation);
  if (transformation && old == _refCurve) {
    // The new reference parameter is a times the old one plus b, so both parts of the line go
    // through the transformation.
    Set(transformation->a * _scale, transformation->Apply(_shift));
  } else if (transformation) {
    // Here the old parameter has to be expressed by the new one. With scale 2, shift 1, a = 2 and
    // b = 4, the line becomes scale 1 and shift -3: the old 3 is now 10, and both give 7.
    // CheckReplacement has ruled out a = 0.
    const double scale = _scale / transformation->a;
    Set(scale, _shift - scale * transformation->b);
  }
  // Comes last, because it replaces the curve that the test above compares with, and may return a
  // simpler mapping.
  return HyxIdentityMapX::SetCurve(old, replacement, transformation);
}

void HyxLinearMapX::Invert() {
  if (_scale == 0) RaiseNoWayBack();
  HyxIdentityMapX::Invert();
  // Both values are worked out before Set stores them, so the shift is still derived from the old
  // scale. Scale 2 and shift 1 become 0.5 and -0.5.
  Set(GetScale(1), GetShift(1));
}

HyxMapX* HyxLinearMapX::Simplify() const {
  const HyxTolerance& tolerance = ToleranceOf(_refCurve);
  // A shift is a parameter and is judged by the tolerance of the curve; the scale is a plain
  // ratio. The tolerances are comparable only if the curves have the same scale.
  const bool isIdentity = std::abs(_scale - 1) < HyxTolerance::RelativeEpsilon() &&
                          std::abs(_shift) < tolerance.ParametricEpsilon() &&
                          tolerance.Scale() == ToleranceOf(_curve).Scale();
  if (!isIdentity) return HyxMapX::Simplify();
  if (HasEqualRanges(tolerance)) return new HyxTrivialMapX(*this);
  return new HyxIdentityMapX(*this);
}

void HyxLinearMapX::Dump(HyxQelOutput& output) const {
  if (GetType() == Linear) output << " === HyxLinearMapX  ===\n";
  HyxIdentityMapX::Dump(output);
  output << " MpXlinear  :  scale : " << WithoutRounding(_scale) << ",  shift : " << WithoutRounding(_shift) << "\n";
}

void HyxLinearMapX::Compose(const HyxMapX* other, const HyxCurve* common) {
  if (HyxRequired(other).GetType() == Linear) {
    const auto& next = static_cast<const HyxLinearMapX&>(*other);
    const short startsFromCurve = common != next._refCurve;
    if (startsFromCurve && next._scale == 0) RaiseNoWayBack();
    // Puts the next line into this one: scales 2 and 3 with shifts 1 and 4 give the scale 6 and
    // the shift 1 + 2 * 4 = 9. If the common curve is not the reference curve of the next mapping,
    // its inverse is used.
    Set(_scale * next.GetScale(startsFromCurve), _shift + _scale * next.GetShift(startsFromCurve));
  }
  // The base class calls UpdateLimits, and by then the line is that of the composition.
  HyxIdentityMapX::Compose(other, common);
}

double HyxLinearMapX::GetEquivalentParamOnRefCurve(double onCurve, short) const { return _scale * onCurve + _shift; }

double HyxLinearMapX::GetEquivalentParamOnCurve(double onRefCurve, short) const {
  // With the scale 0 the whole curve falls on one parameter, so the low end stands for it.
  return _scale == 0 ? _curveRange.low : (onRefCurve - _shift) / _scale;
}
