/*
 * Converts parameters between two curves with a pair of functions, one for each direction. A
 * Conversion owns its function together with the domain on which it may be evaluated, and clamps a
 * parameter to that domain first; From picks the conversion that leaves a given curve. Replacing a
 * curve with a transformation, inverting and composing with a function each update both
 * conversions, so that the two directions keep matching. The curves themselves and their limits
 * are left to HyxIdentityMapX, which these methods call as well.
 */
#include "HyxMathFunctionMapX.h"
#include "HyxCrvLimits.h"
#include "HyxMathPolynomX.h"
#include "HyxMathTransformation.h"
#include "HyxQelOutput.h"

namespace {

using Function = std::unique_ptr<HyxMathFunctionX>;

// A function may refuse this: HyxMapMathFunctionX throws when it is asked for a duplicate.
Function Duplicated(const Function& function) { return Function(HyxRequired(function.get()).Duplicate()); }

// outer(inner(t))
Function Composed(Function outer, Function inner) {
  // Both functions are given up to the composition. Chain therefore passes duplicates, while
  // SetCurve moves in its own function and stores the result in its place.
  return Function(HyxMathFunctionX::CreateCompositionXDel(outer.release(), inner.release()));
}

}

// With duplicate at 0 the conversion takes over the caller's function and deletes it later, so one
// pointer must not serve both directions.
HyxMathFunctionMapX::Conversion::Conversion(HyxMathFunctionX* function, double low, double high, short duplicate)
    : function(duplicate ? HyxRequired(function).Duplicate() : function), domain{low, high} {}

// Takes the function that leads away from the given curve, along with the domain that the mapping
// states for it.
HyxMathFunctionMapX::Conversion::Conversion(const HyxMapX& mapping, const HyxCurve* from)
    : function(mapping.CreateFunctionX(from == mapping.GetRefCurve(), /*useLimits*/ 0, /*values*/ nullptr)) {
  if (!function) RaiseNoWayBack();
  mapping.GetMappingLimits(from, domain.low, domain.high);
}

// A null function stays null, so a neutral mapping that hasn't been read yet can be copied too.
HyxMathFunctionMapX::Conversion::Conversion(const Conversion& other)
    : function(other.function ? Duplicated(other.function) : nullptr), domain(other.domain) {}

// The argument is already a copy, so duplicating can't fail halfway through the assignment. The
// former function leaves with that copy.
HyxMathFunctionMapX::Conversion& HyxMathFunctionMapX::Conversion::operator=(Conversion other) noexcept {
  function.swap(other.function);
  domain = other.domain;
  return *this;
}

HyxMathFunctionMapX::Conversion::~Conversion() = default;

double HyxMathFunctionMapX::Conversion::operator()(double param) const {
  // The domain may be falling, while clamping needs its lower end first: for a domain from 10 to
  // 0, the parameter 12 is evaluated at 10.
  const auto [low, high] = domain.Ordered();
  return HyxRequired(function.get()).Eval(Clamp(param, low, high));
}

void HyxMathFunctionMapX::Conversion::Dump(HyxQelOutput& output, const char* name) const {
  output << " MpXfunction :  - " << name << " : " << HyxRequired(function.get()).IsA() << " defined in (" << domain.low
         << ", " << domain.high << ")\n";
}

template <class... Rest>
HyxMathFunctionMapX::HyxMathFunctionMapX(Conversion toCurve, Conversion toRefCurve, const Rest&... rest)
    : HyxIdentityMapX(rest...), _toCurve(std::move(toCurve)), _toRefCurve(std::move(toRefCurve)) {}

HyxMathFunctionMapX::HyxMathFunctionMapX(const HyxCurve* refCurve, const HyxCrvLimits& refLimits, const HyxCurve* curve,
                                         const HyxCrvLimits& curveLimits, double maxGap, HyxMathFunctionX* toCurve,
                                         double toCurveLow, double toCurveHigh, HyxMathFunctionX* toRefCurve,
                                         double toRefCurveLow, double toRefCurveHigh, short duplicate)
    : HyxMathFunctionMapX(Conversion(toCurve, toCurveLow, toCurveHigh, duplicate),
                          Conversion(toRefCurve, toRefCurveLow, toRefCurveHigh, duplicate), refCurve, refLimits, curve,
                          curveLimits, maxGap) {}

HyxMathFunctionMapX::HyxMathFunctionMapX(const HyxCurve* refCurve, double refLow, double refHigh, const HyxCurve* curve,
                                         double curveLow, double curveHigh, double maxGap, HyxMathFunctionX* toCurve,
                                         double toCurveLow, double toCurveHigh, HyxMathFunctionX* toRefCurve,
                                         double toRefCurveLow, double toRefCurveHigh, short duplicate)
    : HyxMathFunctionMapX(Conversion(toCurve, toCurveLow, toCurveHigh, duplicate),
                          Conversion(toRefCurve, toRefCurveLow, toRefCurveHigh, duplicate), refCurve, refLow, refHigh,
                          curve, curveLow, curveHigh, maxGap) {}

HyxMathFunctionMapX::HyxMathFunctionMapX(const HyxMathFunctionMapX* other) : HyxMathFunctionMapX(HyxRequired(other)) {}

HyxMathFunctionMapX::~HyxMathFunctionMapX() = default;

const HyxMathFunctionMapX::Conversion& HyxMathFunctionMapX::From(const HyxCurve* curve) const {
  if (!IsContaining(curve)) RaiseForeignCurve();
  // If both places hold the same curve, the conversion towards the second one is chosen.
  return curve == _refCurve ? _toCurve : _toRefCurve;
}

// The mapping keeps the function; CreateFunctionX gives away a duplicate instead.
HyxMathFunctionX* HyxMathFunctionMapX::GetFunction(const HyxCurve* curve) const { return From(curve).function.get(); }

size_t HyxMathFunctionMapX::GetDynamicMemoryBytes() const {
  size_t bytes = HyxIdentityMapX::GetDynamicMemoryBytes();
  for (const Conversion* conversion : {&_toCurve, &_toRefCurve})
    if (conversion->function) bytes += conversion->function->GetEstimatedMemoryBytes();
  return bytes;
}

void HyxMathFunctionMapX::GetMappingLimits(const HyxCurve* curve, double& low, double& high) const {
  const Range domain = From(curve).domain.Ordered();
  low = domain.low;
  high = domain.high;
}

// A direction other than 0 starts from the reference curve, as the constructor of Conversion
// expects. The other two arguments have no influence.
HyxMathFunctionX* HyxMathFunctionMapX::CreateFunctionX(short direction, unsigned char, const double*) const {
  return Duplicated((direction ? _toCurve : _toRefCurve).function).release();
}

short HyxMathFunctionMapX::GetOrientation() const {
  const Range domain = _toRefCurve.domain.Ordered();
  // Compares the values at both ends of the domain, and equal ones count as the same direction.
  // For 5 - t from 0 to 5, the upper end gives 0 and the lower end 5, so the answer is -1.
  return _toRefCurve(domain.high) >= _toRefCurve(domain.low) ? 1 : -1;
}

unsigned char HyxMathFunctionMapX::IsStreamable(int version, unsigned char& mustStream) const {
  unsigned char isStreamable = HyxIdentityMapX::IsStreamable(version, mustStream);
  for (const Conversion* conversion : {&_toCurve, &_toRefCurve}) {
    if (!conversion->function) continue;
    // Starts at 0, so a function that doesn't set it clears mustStream. Both answers need the
    // agreement of each function present.
    unsigned char isWholeStreamable = 0;
    isStreamable &= conversion->function->IsStreamable(version, isWholeStreamable);
    mustStream &= isWholeStreamable;
  }
  return isStreamable;
}

HyxMapX* HyxMathFunctionMapX::SetCurve(const HyxCurve* old, const HyxCurve* replacement,
                                       const HyxMathTransformation1D* transformation) {
  CheckReplacement(old, replacement, transformation);
  if (transformation) {
    const auto [a, b] = *transformation;
    // Which conversion starts from the replaced curve must be settled while _refCurve still holds
    // the old one, so the base class makes its change last.
    Conversion& from = old == _refCurve ? _toCurve : _toRefCurve;
    Conversion& to = old == _refCurve ? _toRefCurve : _toCurve;
    // The new parameter is a * old + b, so the function must first undo that. With a = 2 and b =
    // 3, the old 5 becomes 13, and (13 - 3) / 2 gives 5 again. This needs an a other than 0.
    from.function = Composed(std::move(from.function), std::make_unique<HyxMathLinearX>(-b / a, 1 / a));
    // A negative a turns the domain round: with a = -1 and b = 0, 0 to 5 becomes 0 to -5. Users of
    // a domain order it for this reason.
    from.domain = {transformation->Apply(from.domain.low), transformation->Apply(from.domain.high)};
    // Here the results change, not the arguments, so the domain stays as it is.
    to.function = Composed(std::make_unique<HyxMathLinearX>(b, a), std::move(to.function));
  }
  return HyxIdentityMapX::SetCurve(old, replacement, transformation);
}

void HyxMathFunctionMapX::Invert() {
  HyxIdentityMapX::Invert();
  // The functions must change places along with the curves, or each would be applied to parameters
  // of the wrong curve.
  std::swap(_toCurve, _toRefCurve);
}

void HyxMathFunctionMapX::Dump(HyxQelOutput& output) const {
  if (GetType() == MathFunction) output << " === HyxMathFunctionMapX  ===\n";
  HyxIdentityMapX::Dump(output);
  _toCurve.Dump(output, "RefCurve->Curve");
  _toRefCurve.Dump(output, "Curve->RefCurve");
}

void HyxMathFunctionMapX::Compose(const HyxMapX* other, const HyxCurve* common) {
  const Type type = HyxRequired(other).GetType();
  // For the other types both functions stay as they are and the base class does the rest. Called
  // from CreateComposition, the other mapping is never of a higher type than this one.
  if (type == Linear || type == MathFunction) {
    const Conversion onwards(*other, common);
    const Conversion back(*other, other->OtherCurve(common));
    // Needs the present _toRefCurve as its way back, so it comes before that one is replaced. The
    // result waits in a local, so a failure in the next line leaves both directions unchanged.
    Conversion toNewCurve = Chain(_toCurve, onwards, _toRefCurve);
    _toRefCurve = Chain(back, _toRefCurve, onwards);
    _toCurve = std::move(toNewCurve);
  }
  HyxIdentityMapX::Compose(other, common);
}

// Applies first and then second, on the part of the first domain whose results the second one
// accepts. The argument back undoes first. If first doubles a parameter from 0 to 10 and second
// accepts 0 to 12, the end at 10 reaches 20, is cut to 12 and goes back to 6, so the new domain is
// 0 to 6.
HyxMathFunctionMapX::Conversion HyxMathFunctionMapX::Chain(const Conversion& first, const Conversion& second,
                                                           const Conversion& back) {
  const Range domain = first.domain.Ordered();
  const Range allowed = second.domain.Ordered();
  // Beyond its domain the second function may be anything, so the first one must not lead there.
  const auto end = [&](double param) {
    const double reached = first(param);
    const double taken = Clamp(reached, allowed.low, allowed.high);
    // An end that needs no cut is kept exactly, without a rounding error from going there and
    // back.
    return taken == reached ? param : Clamp(back(taken), domain.low, domain.high);
  };
  Function function = Composed(Duplicated(second.function), Duplicated(first.function));
  // The ends are taken in their stored order, so a falling domain stays falling. The composed
  // function is new and can be taken over without a duplicate.
  return {function.release(), end(first.domain.low), end(first.domain.high), /*duplicate*/ 0};
}

// Whether to refine makes no difference, since the function gives the result directly. A parameter
// outside the domain gets the value at the nearest end.
double HyxMathFunctionMapX::GetEquivalentParamOnRefCurve(double onCurve, short) const { return _toRefCurve(onCurve); }
double HyxMathFunctionMapX::GetEquivalentParamOnCurve(double onRefCurve, short) const { return _toCurve(onRefCurve); }
