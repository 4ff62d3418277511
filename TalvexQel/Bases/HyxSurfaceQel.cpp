// Positions, limits and boxes of a surface.
#include "HyxSurfaceQel.h"
#include "HyxMathSetOfPoints.h"
#include "HyxOrientedBoxes.h"
#include "HyxStoredValues.h"
#include "HyxTalvexError.h"

namespace {

// What the byte in front of the limits in a stream says.
enum StoredLimits : unsigned char { HasOwnLimits = 1, IsTurnedOver = 2 };

// The part of a range that lies on one arc.
std::optional<HyxRange> PartOn(const HyxArcs& arcs, const HyxRange& range, int arc) {
  // Arcs between the first and the last one count whole, and those two are cut at the range. If
  // arcs start at 0, 1 and 2, the range from 0.5 to 2.5 gives 0.5 to 1, 1 to 2 and 2 to 2.5. An
  // arc beyond the range gives nothing, which LimitsOnPatch turns into empty limits.
  const auto [low, high] = arcs.ToLocal(range);
  if (arc < low.index || arc > high.index) return {};
  return HyxRange{arc == low.index ? range.low : arcs.StartOf(arc),
                  arc == high.index ? range.high : arcs.StartOf(arc + 1)};
}

// Whether both ends of one direction meet, all along the other one.
template <class PointAt>
bool AreEndsMeeting(const HyxArcs& along, const HyxArcs& across, double resolution, PointAt pointAt) {
  // A full turn is closed by definition and needs no points. Otherwise the two borders are
  // compared at samples, over the whole range of the arcs and not just within the present limits.
  return along.isFullTurn || across.HoldsOnSamples(across.range, [&](double t) {
    return pointAt(along.range.low, t).DistanceTo(pointAt(along.range.high, t)) <= resolution;
  });
}

}

const HyxSurParamReference* HyxSurfaceQel::MakePatchesReference() const {
  // The reference lives in this object, so the caller must neither delete the pointer nor use it
  // after the surface is gone.
  return &_patchesReference.emplace(static_cast<const HyxSurface*>(GetInterface()));
}

HyxMathSetOfLongs* HyxSurfaceQel::GetNumberOfComponent() const {
  int counts[2];
  GetNumberOfComponent(counts[0], counts[1]);
  // Each call makes a new set, and nothing here keeps it: releasing it is up to the caller.
  return new HyxMathSetOfLongs(2, counts);
}

void HyxSurfaceQel::GetNumberOfComponent(int& countU, int& countV) const {
  const auto [u, v] = GetPatches();
  countU = u.Count();
  countV = v.Count();
}

HyxSurParam HyxSurfaceQel::CreateParam(double u, double v) const {
  const HyxUV<HyxParamData> position = PositionAt({u, v});
  return {position.u, position.v, GetParamReference()};
}

HyxSurParam HyxSurfaceQel::CreateParam(double u, int patchU, double v, int patchV) const {
  // Here u and v are local to the given patches, while the overload above takes global values and
  // has PositionAt find the patches. Only the patch numbers are checked, not u and v.
  const HyxUV<HyxArcs> patches = GetPatches();
  patches.u.CheckInAnyTurn(patchU);
  patches.v.CheckInAnyTurn(patchV);
  return {patchU, u, patchV, v, GetParamReference()};
}

void HyxSurfaceQel::GetMappingU(HyxMathTransformation1D& mapping) const { mapping = {}; }
void HyxSurfaceQel::GetMappingV(HyxMathTransformation1D& mapping) const { mapping = {}; }

unsigned char HyxSurfaceQel::Compare(const HyxSurParam& a, const HyxSurParam& b) const {
  // Compares points, not parameters: on a closed surface, positions on both sides of the seam
  // count as the same.
  return (JetOf(a, 0)(0, 0) - JetOf(b, 0)(0, 0)).Norm() <= GetResolution();
}

void HyxSurfaceQel::GetLimits(HyxSurLimits& limits) const { limits = LimitsOf(GetRanges()); }
void HyxSurfaceQel::GetMaxLimits(HyxSurLimits& limits) const { limits = LimitsOf(GetMaxRanges()); }
void HyxSurfaceQel::GetInternalLimits(int i, int j, HyxSurLimits& limits) const {
  // A patch that doesn't exist raises, but an existing one outside the present limits gives empty
  // limits.
  CheckPatch(i, j);
  limits = LimitsOnPatch(GetRanges(), i, j);
}

void HyxSurfaceQel::GetInternalMaxLimits(int i, int j, HyxSurLimits& limits) const {
  limits = LimitsOnPatch(GetMaxRanges(), i, j);
}
void HyxSurfaceQel::GetStartLimit(HyxSurParam& position) const { LimitsOf(GetRanges()).GetLow(position); }
void HyxSurfaceQel::GetEndLimit(HyxSurParam& position) const { LimitsOf(GetRanges()).GetHigh(position); }

void HyxSurfaceQel::SetLimits(const HyxSurLimits& limits) {
  const Edit edit(*this, "SetLimits");
  // When the check raises, the assignment and the notice in End are both skipped, and the former
  // limits stay.
  _ranges = CheckedRanges(limits, GetMaxRanges());
  edit.End(Change::Trimmed);
}

HyxUV<HyxRange> HyxSurfaceQel::GetRanges() const {
  const auto [u, v] = GetPatches();
  // What _ranges holds is passed through the present arcs on each call. Limits, boxes and dumps go
  // by this result, whereas StoreLimits and MoveToMaximalEnds work on _ranges itself.
  return {u.LimitsFrom(_ranges.u), v.LimitsFrom(_ranges.v)};
}

unsigned char HyxSurfaceQel::IsClosedU() const {
  const HyxUV<HyxArcs> patches = GetPatches();
  return AreEndsMeeting(patches.u, patches.v, GetResolution(), [this](double u, double v) { return PointAt({u, v}); });
}

unsigned char HyxSurfaceQel::IsClosedV() const {
  const HyxUV<HyxArcs> patches = GetPatches();
  // AreEndsMeeting gives the parameter of the tested direction first, which is v here, so the
  // lambda puts the two back in order for PointAt.
  return AreEndsMeeting(patches.v, patches.u, GetResolution(), [this](double v, double u) { return PointAt({u, v}); });
}

void HyxSurfaceQel::GetBoundingBox(HyxMathBox& box) const { box = BoxOf(GetRanges()); }
void HyxSurfaceQel::GetBox(const HyxSurLimits& limits, HyxMathBox& box) const {
  // Emptiness must be asked first, because RangesOf raises for empty limits. The boxes of single
  // patches rely on this when a patch lies outside the limits.
  box = limits.IsEmpty() ? HyxMathBox() : BoxOf(RangesOf(limits));
}
void HyxSurfaceQel::GetInternalBoundingBox(int i, int j, HyxMathBox& box) const {
  CheckPatch(i, j);
  GetBox(LimitsOnPatch(GetRanges(), i, j), box);
}

void HyxSurfaceQel::GetInternalMaxBoundingBox(int i, int j, HyxMathBox& box) const {
  CheckPatch(i, j);
  GetBox(LimitsOnPatch(GetMaxRanges(), i, j), box);
}

int HyxSurfaceQel::GetAdvancedBox(const HyxSurLimits& limits, HyxMathAdvancedBox& advanced) const {
  // Empty limits are handed on as no ranges at all, since RangesOf would raise for them.
  const std::optional<HyxUV<HyxRange>> ranges = limits.IsEmpty() ? std::nullopt : std::optional(RangesOf(limits));
  return HyxFillAdvancedBox<HyxSurfaceShape>(*this, ranges, advanced);
}

void HyxSurfaceQel::MakeAdvancedBox(HyxMathAdvancedBox& advanced) const {
  HyxFillAdvancedBox<HyxSurfaceShape>(*this, std::optional(GetRanges()), advanced);
}

int HyxSurfaceQel::GetInternalMaxAdvancedBoundingBox(int i, int j, HyxMathAdvancedBox& advanced) const {
  CheckPatch(i, j);
  return GetAdvancedBox(LimitsOnPatch(GetMaxRanges(), i, j), advanced);
}

void HyxSurfaceQel::GetDirBox(HyxMathDirBox&) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetDirBox", IsA());
}

void HyxSurfaceQel::GetInternalDirBox(int, int, HyxMathDirBox&) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetInternalDirBox", IsA());
}

void HyxSurfaceQel::SetOrientation(short orientation) {
  const Edit edit(*this, "SetOrientation");
  // Anything but 1 and -1, such as 0, raises before _orientation is touched.
  if (orientation != 1 && orientation != -1) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputOrientation);
  _orientation = orientation;
  edit.End(Change::TurnedOver);
}

void HyxSurfaceQel::StoreLimits(HyxStoredValues& values) {
  // When reading, this already needs the maximal ranges, so a kind must have read whatever they
  // depend on before it calls StoreLimits.
  const HyxUV<HyxRange> maximal = GetMaxRanges();
  // Untrimmed limits cost just this byte; a trimmed surface that is turned over writes 3 and then
  // four numbers. The comparison is by bits because a limit of -0 where the maximum is 0 would
  // otherwise come back as 0. When reading, the value computed here is overwritten by the next
  // line.
  unsigned char form = (HyxIsSameToTheBit(_ranges, maximal) ? 0 : HasOwnLimits) | (_orientation < 0 ? IsTurnedOver : 0);
  values.Byte(form);
  values.Require(form <= (HasOwnLimits | IsTurnedOver));
  _orientation = form & IsTurnedOver ? -1 : 1;
  if (form & HasOwnLimits) {
    values.Range(_ranges.u);
    values.Range(_ranges.v);
  } else if (values.AreRead()) {
    _ranges = maximal;
  }
}

unsigned HyxSurfaceQel::GetEndsOfModel(double infinite) const {
  const HyxUV<HyxRange> ranges = GetRanges(), maximal = GetMaxRanges();
  const auto isOfModel = [&](double u, double v) { return IsEndOfModel(PointAt({u, v}), infinite); };
  // Each end is looked at in the middle of the other direction, but where possible no farther out than the model size.
  // Beyond that, any end would seem to be one of the model.
  constexpr double sizesToInfinity = 10;
  const double size = infinite / sizesToInfinity;
  const auto middleOf = [&](const HyxRange& range) {
    // The inner clamp draws the middle towards the model, the outer one keeps it within the range.
    // With a size of 100, a range from 0 to 1000 is looked at in 100 instead of 500, and one from
    // 300 to 1000 in 300, its nearest end.
    return std::clamp(std::clamp(range.At(0.5), -size, size), range.low, range.high);
  };
  const double middleU = middleOf(ranges.u), middleV = middleOf(ranges.v);
  // An end counts only if it stands exactly on the maximal one and its point there is an end of
  // the model. A trimmed end therefore never gets its bit, however far out it lies.
  return (ranges.u.low == maximal.u.low && isOfModel(maximal.u.low, middleV) ? unsigned(LowU) : 0) |
         (ranges.u.high == maximal.u.high && isOfModel(maximal.u.high, middleV) ? unsigned(HighU) : 0) |
         (ranges.v.low == maximal.v.low && isOfModel(middleU, maximal.v.low) ? unsigned(LowV) : 0) |
         (ranges.v.high == maximal.v.high && isOfModel(middleU, maximal.v.high) ? unsigned(HighV) : 0);
}

void HyxSurfaceQel::MoveToMaximalEnds(unsigned ends) {
  // Takes bits such as GetEndsOfModel returns. They must be found before the maximal ranges
  // change: afterwards an end that stood on the old maximum no longer equals the new one, and its
  // bit would be lost.
  const HyxUV<HyxRange> maximal = GetMaxRanges();
  InitLimits({WithMaximalEnds(_ranges.u, maximal.u, ends & LowU, ends & HighU),
              WithMaximalEnds(_ranges.v, maximal.v, ends & LowV, ends & HighV)});
}

void HyxSurfaceQel::DumpLimits(HyxQelOutput& output) const {
  const auto [u, v] = GetRanges();
  output << " Limits = " << u.low << " " << u.high << " & " << v.low << " " << v.high << "\n";
  HyxDumpValue(output, "Orientation", _orientation);
}

HyxUV<HyxRange> HyxSurfaceQel::RangesOf(const HyxSurLimits& limits) {
  if (limits.IsEmpty())
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputObjectIsEmpty, "HyxSurLimits", "HyxSurParam");
  HyxRange u, v;
  // The extremities come corner by corner, so both low values precede both high ones.
  limits.GetExtremities(u.low, v.low, u.high, v.high);
  return {OrderedLimits(u), OrderedLimits(v)};
}

HyxUV<HyxRange> HyxSurfaceQel::CheckedRanges(const HyxSurLimits& limits, const HyxUV<HyxRange>& maximal) const {
  const HyxUV<HyxRange> ranges = RangesOf(limits);
  // Each direction is held against its own maximal range, and the text tells which of the two a
  // message is about.
  return {Clamped(ranges.u, maximal.u, "Limits in u"), Clamped(ranges.v, maximal.v, "Limits in v")};
}

HyxSurLimits HyxSurfaceQel::LimitsOf(const HyxUV<HyxRange>& ranges) const {
  // Verification is off, so nothing here catches a range whose ends are out of order; the caller
  // must pass ordered ones.
  return {HyxMathPoint2D(ranges.u.low, ranges.v.low), HyxMathPoint2D(ranges.u.high, ranges.v.high), GetParamReference(),
          HyxVerificationOff};
}

void HyxSurfaceQel::CheckFamily(HyxIsoParameter iso) {
  if (iso != HyxIsoU && iso != HyxIsoV) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenI, "Iso-parameter", int(HyxIsoU),
                               int(HyxIsoV));
  }
}

void HyxSurfaceQel::CheckPatch(int i, int j) const {
  const auto [u, v] = GetPatches();
  u.Check(i);
  v.Check(j);
}

HyxUV<double> HyxSurfaceQel::GlobalOf(const HyxSurParam& position) const {
  const auto [u, v] = GetPatches();
  return {u.ToGlobal(position.GetParamDataU()), v.ToGlobal(position.GetParamDataV())};
}

HyxSurLimits HyxSurfaceQel::LimitsOnPatch(const HyxUV<HyxRange>& ranges, int i, int j) const {
  const HyxUV<HyxArcs> patches = GetPatches();
  const std::optional<HyxRange> u = PartOn(patches.u, ranges.u, i);
  const std::optional<HyxRange> v = PartOn(patches.v, ranges.v, j);
  // A patch needs a part in both directions. If the range in u reaches it but the one in v
  // doesn't, the limits are empty.
  return u && v ? LimitsOf({*u, *v}) : HyxSurLimits();
}
