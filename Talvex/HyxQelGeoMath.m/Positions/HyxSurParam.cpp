/*
 * Moves and combines positions on a surface, each made of a u part, a v part and the reference
 * that converts them. The two directions follow the same steps, so a small table of member
 * pointers holds what differs and one piece of code serves both. Results are worked out in full
 * before the position is overwritten.
 */
#include "HyxSurParam.h"
#include "HyxMathTransformation.h"
#include "HyxOneDirection.h"
#include <ostream>

namespace {

// The operations of a position and of its reference in u, or in v.
struct Direction {
  HyxParamData (HyxSurParam::*position)() const;
  double (HyxSurParamReference::*toGlobal)(const HyxParamData&) const;
  // This pointer type selects the overload that converts a single parameter, not the one for two
  // ends.
  void (HyxSurParamReference::*toLocal)(double, HyxParamData&) const;

  HyxParamData Local(const HyxSurParamReference* reference, double global) const {
    HyxParamData local;
    (HyxRequired(reference).*toLocal)(global, local);
    return local;
  }

  // Only the reference of a is used, also for b, so both positions should share it.
  HyxParamData AtRatio(double ratio, const HyxSurParam& a, const HyxSurParam& b) const {
    const HyxParamData from = (a.*position)();
    const HyxParamData to = (b.*position)();
    // The lambda runs only if the ratio is neither 0 nor 1 and the positions lie on different
    // patches or the ratio is outside 0 to 1. On one patch, locals 1 and 3 at ratio 0.5 give 2
    // without a reference.
    return HyxPositionAtRatio(ratio, from, to, [&] {
      const HyxSurParamReference& reference = HyxRequired(a.GetReference());
      // The order of the conversions matters, because the patch found for a knot depends on the patch found last.
      const double globalFrom = (reference.*toGlobal)(from);
      const double globalTo = (reference.*toGlobal)(to);
      // Globals 2 and 6 at ratio 0.25 give 3, which may be on a patch between the two.
      return Local(&reference, (1 - ratio) * globalFrom + ratio * globalTo);
    });
  }
};

constexpr Direction inU{&HyxSurParam::GetParamDataU, &HyxSurParamReference::ComputeGlobalParamU,
                        &HyxSurParamReference::ComputeLocalPositionU};
constexpr Direction inV{&HyxSurParam::GetParamDataV, &HyxSurParamReference::ComputeGlobalParamV,
                        &HyxSurParamReference::ComputeLocalPositionV};

}

// The other direction keeps its patch and local parameter untouched, with no round trip through a
// global value.
void HyxSurParam::SetParamU(double global) { SetParam(inU.Local(_reference, global), GetParamDataV(), _reference); }
void HyxSurParam::SetParamV(double global) { SetParam(GetParamDataU(), inV.Local(_reference, global), _reference); }

// The new position is built before the assignment, so a or b may be this very position.
void HyxSurParam::SetParam(double ratioU, double ratioV, const HyxSurParam& a, const HyxSurParam& b) {
  *this = {inU.AtRatio(ratioU, a, b), inV.AtRatio(ratioV, a, b), a._reference};
}

// Ratio 0 gives the low corner and 1 the high one exactly, without conversion.
void HyxSurParam::SetParam(double ratioU, double ratioV, const HyxSurLimits& limits) {
  HyxSurParam low, high;
  limits.GetExtremities(low, high);
  SetParam(ratioU, ratioV, low, high);
}

// The reference of this position converts both operands; that of the other is not consulted.
HyxMathVector2D HyxSurParam::operator-(const HyxSurParam& other) const {
  const HyxSurParamReference& reference = HyxRequired(_reference);
  return {reference.SubstractLocalParamU(GetParamDataU(), other.GetParamDataU()),
          reference.SubstractLocalParamV(GetParamDataV(), other.GetParamDataV())};
}

HyxSurParam& HyxSurParam::operator+=(const HyxMathVector2D& step) {
  const HyxSurParamReference& reference = HyxRequired(_reference);
  HyxParamData u, v;
  reference.AddGlobalToLocalU(GetParamDataU(), step.x, u);
  reference.AddGlobalToLocalV(GetParamDataV(), step.y, v);
  SetParam(u, v, _reference);
  return *this;
}

HyxSurParam HyxSurParam::operator*(const HyxMathTransformation2D& map) const { return {map * GetParams(), _reference}; }

// Prints patch number before local parameter, as in (1,0.5 & 2,0.25).
std::ostream& operator<<(std::ostream& stream, const HyxSurParam& position) {
  return stream << '(' << position.GetPatchNumberU() << ',' << position.GetLocalParamU() << " & "
                << position.GetPatchNumberV() << ',' << position.GetLocalParamV() << ')';
}
