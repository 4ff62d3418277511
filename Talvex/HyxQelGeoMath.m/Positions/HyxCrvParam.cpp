/*
 * Builds, moves and prints positions on a curve, each held as an arc number with a local
 * parameter. Work that may cross arcs goes through the reference, which must then be set.
 */
#include "HyxCrvParam.h"
#include "HyxCrvLimits.h"
#include "HyxMathTransformation.h"
#include "HyxOneDirection.h"
#include <ostream>

namespace {

HyxParamData Barycenter(const HyxCrvParamReference* reference, const HyxParamData& a, const HyxParamData& b,
                        double ratio) {
  HyxParamData barycenter;
  HyxRequired(reference).ComputeBarycenter(a, b, ratio, barycenter);
  return barycenter;
}

}

// Ratios 0 and 1 copy an end exactly, with no rounding. Between local parameters 2 and 6 of one
// arc, ratio 0.25 gives 3.
HyxCrvParam::HyxCrvParam(double ratio, const HyxCrvParam& a, const HyxCrvParam& b) : HyxCrvParam(ratio == 1 ? b : a) {
  if (ratio == 0 || ratio == 1) return;
  // Between two positions of one arc the result stays on that arc, even where it lies beyond the arc's ends.
  if (a.GetArcNumber() == b.GetArcNumber()) SetLocalParam((1 - ratio) * a.GetLocalParam() + ratio * b.GetLocalParam());
  else _position = Barycenter(_reference, a._position, b._position, ratio);
}

HyxCrvParam::HyxCrvParam(double ratio, const HyxCrvLimits& limits) : _reference(limits.GetReference()) {
  if (ratio == 0) {
    limits.GetLow(*this);
  } else if (ratio == 1) {
    limits.GetHigh(*this);
  } else {
    HyxParamData low, high;
    limits.GetLocalExtremities(low.local, high.local, low.index, high.index);
    // The barycenter is passed as a function, so it is computed only if HyxPositionAtRatio calls
    // for it.
    _position = HyxPositionAtRatio(ratio, low, high, [&] { return Barycenter(_reference, low, high, ratio); });
  }
}

HyxCrvParam& HyxCrvParam::operator+=(double increment) {
  HyxParamData sum;
  // The sum goes to a separate variable, so the position stays intact if the conversion raises.
  HyxRequired(_reference).AddGlobalToLocal(_position, increment, sum);
  _position = sum;
  return *this;
}

HyxCrvParam HyxCrvParam::operator*(const HyxMathTransformation1D& map) const {
  // The way through the global parameter lets the result land on another arc.
  return {map.Apply(GetParam()), _reference};
}

std::ostream& operator<<(std::ostream& stream, const HyxCrvParam& position) {
  return stream << position.GetParamData();
}
