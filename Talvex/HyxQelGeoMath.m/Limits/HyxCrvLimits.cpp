/*
 * Keeps an interval of a curve as two positions, each an arc index with a local parameter,
 * together with the reference of the curve. Comparisons and mappings turn these ends into global
 * parameters and work on a plain Range; union and intersection work on the positions themselves.
 * The ends mean nothing while the limits are empty, so the methods test that state before they use
 * them, or leave it to the caller. A result may often be one of the operands, which fixes the
 * order of several steps.
 */
#include "HyxCrvLimits.h"
#include "../Positions/HyxOneDirection.h"
#include "HyxMathTransformation.h"
#include "HyxTalvexError.h"
#include <ostream>

namespace {

using Range = HyxParamRange<double>;

// A decreasing map swaps the ends, so they are sorted again: x to -x turns [1, 3] into -1 and -3,
// then into [-3, -1].
Range Image(const HyxMathTransformation1D& map, const Range& range) {
  return Range{map.Apply(range.low), map.Apply(range.high)}.Ordered();
}

// Zero inside the range. For [2, 5], 1 gives 1 and 7 gives 2.
double Distance(const Range& range, double x) { return x < range.low ? range.low - x : std::max(0.0, x - range.high); }

// Tells where a global parameter goes when `from` is stretched onto `to`.
double Equivalent(const Range& from, const Range& to, double global) {
  // A source of no length would divide by zero below, so everything goes to the low end.
  if (from.low == from.high) return to.low;
  if (global == from.high) return to.high;   // rounding would miss the high end, to either side
  // From [0, 10] onto [100, 200], 2.5 becomes 100 + 2.5 * 10 = 125. Parameters outside the source
  // aren't clamped.
  return to.low + (global - from.low) * ((to.high - to.low) / (from.high - from.low));
}

}

HyxCrvLimits::HyxCrvLimits(double globalA, double globalB, const HyxCrvParamReference* reference)
    : _empty(false), _reference(reference) {
  // The two parameters may come in either order; sorting them makes _ends.low the lower position.
  const Range global = Range{globalA, globalB}.Ordered();
  HyxRequired(reference).ComputeLocalPositions(global.low, _ends.low, global.high, _ends.high);
}

void HyxCrvLimits::GetExtremities(HyxCrvParam& low, HyxCrvParam& high) const {
  const Ends& ends = RequiredEnds("GetExtremities");
  low = At(ends.low);
  high = At(ends.high);
}

void HyxCrvLimits::GetExtremities(double& globalLow, double& globalHigh) const {
  const Range global = GlobalEnds();
  globalLow = global.low;
  globalHigh = global.high;
}

void HyxCrvLimits::GetLocalExtremities(double& low, double& high, int& lowArc, int& highArc) const {
  const Ends& ends = RequiredEnds("GetLocalExtremities");
  low = ends.low.local;
  high = ends.high.local;
  lowArc = ends.low.index;
  highArc = ends.high.index;
}

int HyxCrvLimits::IsContaining(const HyxCrvLimits& other, double tolerance) const {
  // The tests of emptiness come first, so an empty operand answers 0 before its ends are read.
  return !_empty && !other._empty && GlobalEnds().Widened(tolerance).Contains(other.GlobalEnds());
}

int HyxCrvLimits::IsContaining(const HyxCrvParam& position, double tolerance) const {
  return !_empty && GlobalEnds().Widened(tolerance).Contains(position.GetParam());
}

// The image stays in global parameters: as local positions of the other's curve it would mean nothing on this one.
int HyxCrvLimits::IsContaining(const HyxCrvLimits& other, HyxMathTransformation1D& map, double period,
                               double tolerance) const {
  // Read before this object is looked at, so the other limits must not be empty, whatever the
  // state of these.
  const Range source = other.GlobalEnds("ApplyTransformation1D");
  const Range image = Image(map, source);
  if (_empty && period == 0) return 0;
  const Range target = GlobalEnds();
  if (target.Widened(tolerance).Contains(image)) return 1;
  if (period == 0) return 0;

  // For a target of [0, 10] and a period of 10, an image [12, 14] fits after a shift of -10, as
  // [2, 4].
  const HyxMathTransformation1D shifted{map.a, map.b + HyxShiftByPeriods(image, target, period)};
  // The test uses the very map that is handed back. On failure the caller's map stays unchanged.
  if (!target.Widened(tolerance).Contains(Image(shifted, source))) return 0;
  map = shifted;
  return 1;
}

double HyxCrvLimits::DistanceTo(const HyxCrvParam& position) const {
  // The limits must not be empty: the ends are read here without a test.
  const auto& [low, high] = _ends;
  const int arc = position.GetArcNumber();
  // An earlier arc lies wholly before the limits, so the plain difference is the distance and is
  // not negative.
  if (arc < low.index) return At(low).GetParam() - position.GetParam();
  if (arc > high.index) return position.GetParam() - At(high).GetParam();
  // With everything on one arc, the local parameters are enough and nothing is converted.
  if (low.index == high.index) return Distance({low.local, high.local}, position.GetLocalParam());
  return Distance({At(low).GetParam(), At(high).GetParam()}, position.GetParam());
}

void HyxCrvLimits::AddInside(const HyxCrvLimits& other) {
  // Set first, because SetToUnion keeps the reference of its first operand, which is this object.
  // It changes even when the other limits are empty.
  _reference = other._reference;
  if (!other._empty) SetToUnion(*this, other);
}

void HyxCrvLimits::AddInside(const HyxCrvParam& position) {
  const HyxParamData& added = position.GetParamData();
  // The ends of empty limits are leftovers, so they are replaced and not extended.
  _ends = _empty ? Ends{added, added} : _ends.Including(added);
  _empty = false;
  _reference = position.GetReference();
}

void HyxCrvLimits::SetToUnion(const HyxCrvLimits& a, const HyxCrvLimits& b) {
  if (a._empty) _ends = b._ends;
  else _ends = b._empty ? a._ends : a._ends.Union(b._ends);
  // Written after the ends, because this object may be a or b and the choice above still needs
  // their old state.
  _empty = a._empty && b._empty;
  _reference = a._reference;
}

void HyxCrvLimits::SetToIntersection(const HyxCrvLimits& a, const HyxCrvLimits& b) {
  _empty = !a.IsIntersecting(b);
  // Without an intersection the old ends stay in place, unused, since the limits are then marked
  // empty.
  if (!_empty) _ends = a._ends.Intersection(b._ends);
  _reference = a._reference;
}

void HyxCrvLimits::ApplyTransformation1D(const HyxMathTransformation1D& map, HyxCrvLimits& image) const {
  const Range global = GlobalEnds("ApplyTransformation1D");
  image.SetExtremities(map.Apply(global.low), map.Apply(global.high), _reference);
}

void HyxCrvLimits::GetEquivalentLimits(const HyxCrvLimits& source, const HyxCrvLimits& part,
                                       HyxCrvLimits& result) const {
  const bool isRefused = source._empty;   // noted first, because the result may be the source
  if (isRefused || _empty || part._empty) {
    // The result is emptied before an error is raised, so a caller that catches it doesn't find
    // old limits there.
    result._reference = _reference;
    result.SetToEmpty();
    if (isRefused) RaiseEmpty("GetEquivalentLimits");
    return;
  }
  // The whole source maps to the whole of these limits, so copying them avoids rounding.
  if (part == source) {
    result = *this;
    return;
  }
  // The three ranges are read before the result is written, because it may be the same variable as
  // an operand. With [0, 10] as source, [2, 5] as part and [0, 1] here, the result is [0.2, 0.5].
  const Range from = source.GlobalEnds();
  const Range ends = part.GlobalEnds();
  const Range to = GlobalEnds();
  result = {Equivalent(from, to, ends.low), Equivalent(from, to, ends.high), _reference};
}

void HyxCrvLimits::GetEquivalentParam(const HyxCrvLimits& source, const HyxCrvParam& position,
                                      HyxCrvParam& result) const {
  if (source._empty) RaiseEmpty("GetEquivalentParam");
  // The result is left as it was, while an empty source has already raised an error.
  if (_empty) return;
  const Range from = source.GlobalEnds();
  const double global = position.GetParam();
  result = {Equivalent(from, GlobalEnds(), global), _reference};
}

void HyxCrvLimits::GetEquivalentLimits(const HyxSurLimits& source, const HyxSurLimits& part, HyxIsoParameter curve,
                                       HyxCrvLimits& result) const {
  const Range from = HyxBoxBounds(source).Along(curve);
  const Range ends = HyxBoxBounds(part).Along(curve);
  // The ratio carries the position over from the box to these limits. A part [1, 2] of a box range
  // [0, 4] gives the ratios 0.25 and 0.5.
  result = {HyxCrvParam(from.RatioOf(ends.low), *this), HyxCrvParam(from.RatioOf(ends.high), *this),
            HyxVerificationOff};
}

void HyxCrvLimits::GetEquivalentParam(const HyxSurLimits& source, const HyxSurParam& position, HyxIsoParameter curve,
                                      HyxCrvParam& result) const {
  const Range from = HyxBoxBounds(source).Along(curve);
  // U is constant along an iso-U curve, so V is the parameter that runs along it, and the reverse
  // for iso-V.
  result.SetParam(from.RatioOf(curve == HyxIsoU ? position.GetParamV() : position.GetParamU()), *this);
}

void HyxCrvLimits::RaiseEmpty(const char* operation) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::GetLimitsOnEmptyBox, operation, "HyxCrvLimits");
}

Range HyxCrvLimits::GlobalEnds(const char* operation) const {
  const Ends& ends = RequiredEnds(operation);
  return {At(ends.low).GetParam(), At(ends.high).GetParam()};
}

void BooleanSubstraction(const HyxCrvLimits& a, const HyxCrvLimits& b, HyxCrvLimits& before, HyxCrvLimits& after) {
  // These are copies, because a result may be the same variable as a or b.
  const HyxCrvLimits whole = a;
  const HyxCrvLimits removed = b;
  before.SetToEmpty();
  after.SetToEmpty();
  // Intervals on different curves can't be compared, so both results stay empty.
  if (whole.GetReference() != removed.GetReference()) return;

  HyxCrvParam low, high, removedLow, removedHigh;
  whole.GetExtremities(low, high);
  removed.GetExtremities(removedLow, removedHigh);
  // Taking [3, 5] from [0, 10] leaves [0, 3] and [5, 10]. If [12, 15] is taken instead, min cuts
  // the first piece at 10 and the second stays empty. The strict comparison leaves no piece of
  // zero length where ends coincide.
  if (low < removedLow) before = {low, std::min(high, removedLow), HyxVerificationOff};
  if (high > removedHigh) after = {std::max(low, removedHigh), high, HyxVerificationOff};
}

std::ostream& operator<<(std::ostream& stream, const HyxCrvLimits& limits) {
  if (limits.IsEmpty()) return stream << "( empty HyxCrvLimits ) " << std::endl;
  return stream << "(HyxCrvLimits: " << limits.GetStartParam() << " <= Parameter <= " << limits.GetEndParam() << ')';
}
