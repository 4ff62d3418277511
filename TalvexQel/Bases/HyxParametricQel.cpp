/*
 * Keeps the boxes and equations of a curve or surface in one optional block, and checks or
 * compares parameter ranges. A box counts only while the change count of the object is the one it
 * was made at, so a change needn't clear anything. Equations last longer: RenewEquations moves the
 * old block into a chain, as others may hold pointers into it, and DestroyOptData drops them only
 * when nothing subscribes to the object.
 */
#include "HyxParametricQel.h"
#include "HyxCompareResult.h"
#include "HyxInputChecks.h"

// The type that the caller's box tells picks the member and must fit its real class, since
// CopyKept casts to that. Any other type answers -1 and leaves the box untouched.
int HyxParametricQel::GetAdvancedBoundingBox(HyxMathAdvancedBox& box) const {
  switch (box.GetType()) {
    case HyxMathAdvancedBoxAABB: CopyKept(&Boxes::plain, box); return 0;
    case HyxMathAdvancedBoxOBB: CopyKept(&Boxes::oriented, box); return 0;
    case HyxMathAdvancedBoxOBBCloud: CopyKept(&Boxes::cloud, box); return 0;
    default: return -1;
  }
}

unsigned char HyxParametricQel::IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxTypeEnum type) const {
  return type == HyxMathAdvancedBoxAABB || type == HyxMathAdvancedBoxOBB || type == HyxMathAdvancedBoxOBBCloud;
}

unsigned char HyxParametricQel::IsAdvancedBoundingBoxCache(HyxMathAdvancedBoxTypeEnum type,
                                                           HyxMathAdvancedBox_IsCacheRequest) const {
  const Boxes* const boxes = GetBoxes();
  return boxes &&
         ((type == HyxMathAdvancedBoxOBB && boxes->oriented) || (type == HyxMathAdvancedBoxOBBCloud && boxes->cloud));
}

// Boxes of an earlier state stay allocated, but are answered as null. CopyKept then replaces all
// three at once, so boxes of different states never mix.
HyxParametricQel::Boxes* HyxParametricQel::GetBoxes() const {
  Boxes* const boxes = _optData ? _optData->boxes.get() : nullptr;
  return boxes && boxes->changeCount == GetChangeCount() ? boxes : nullptr;
}

template <class Box>
void HyxParametricQel::CopyKept(std::optional<Box> Boxes::*member, HyxMathAdvancedBox& copy) const {
  Boxes* boxes = GetBoxes();
  if (!boxes || !(boxes->*member)) {
    Box made;
    if constexpr (std::same_as<Box, HyxMathAABB>) GetBoundingBox(made.Box);
    else MakeAdvancedBox(made);
    if (!_optData) _optData = std::make_unique<OptData>();
    if (!boxes) {
      _optData->boxes = std::make_unique<Boxes>(GetChangeCount());
      boxes = _optData->boxes.get();
    }
    boxes->*member = std::move(made);
  }
  static_cast<Box&>(copy) = *(boxes->*member);
}

void HyxParametricQel::DestroyOptData() {
  HyxConcreteQel::DestroyOptData();
  if (!_optData) return;
  _optData->boxes.reset();
  // After RenewEquations the present map is empty, while functions that were handed out live on in
  // the former blocks, so those count too.
  const bool hasEquations = !_optData->equations.empty() || _optData->former;
  if (!hasEquations || !GetFirstSubscriber()) _optData.reset();
}

void HyxParametricQel::RenewEquations() {
  // With no equations made since the last renewal there is nothing to preserve, so two calls in a
  // row lengthen the chain only once.
  if (!_optData || _optData->equations.empty()) return;
  auto renewed = std::make_unique<OptData>();
  renewed->boxes = std::move(_optData->boxes);
  renewed->former = std::move(_optData);
  _optData = std::move(renewed);
}

size_t HyxParametricQel::GetDynamicMemoryBytes() const {
  size_t bytes = HyxConcreteQel::GetDynamicMemoryBytes();
  if (const Boxes* const boxes = _optData ? _optData->boxes.get() : nullptr)
    bytes += sizeof(Boxes) + (boxes->cloud ? std::span(boxes->cloud->GetChildren()).size_bytes() : 0);
  for (const OptData* data = _optData.get(); data; data = data->former.get()) {
    for (const auto& [key, equations] : data->equations) {
      for (const auto& equation : equations)
        bytes += equation ? equation->GetStaticMemoryBytes() + equation->GetDynamicMemoryBytes() : 0;
    }
  }
  return bytes;
}

HyxRange HyxParametricQel::Clamped(const HyxRange& range, const HyxRange& maximal, const char* what) const {
  // With a maximal range of 0 to 10 and a resolution of 0.001, an end of 10.0005 becomes 10, and
  // one of 10.002 raises. Reversed ends are not put in order here.
  const HyxRange allowed = maximal.Widened(GetResolution());
  if (!allowed.Contains(range.low) || !allowed.Contains(range.high))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, what, maximal.low, maximal.high);
  return {std::clamp(range.low, maximal.low, maximal.high), std::clamp(range.high, maximal.low, maximal.high)};
}

// One test serves both ends, as the difference is infinite or no number when either end is. It
// also overflows, and raises, for finite ends such as -1e308 and 1e308.
HyxRange HyxParametricQel::OrderedLimits(const HyxRange& ends) {
  // The parameters of a long helix are finite, but lie beyond HyxMathInfinite.
  if (!std::isfinite(ends.high - ends.low)) {
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, "Limits", -HyxMathInfinite,
                               HyxMathInfinite);
  }
  return ends.Ordered();
}

void HyxParametricQel::CompareRanges(const HyxRange& range, const HyxRange& other, const LengthOfPiece& lengthOf,
                                     double tolerance, HyxCompareResult& result) {
  // For a range of 0 to 10 and another of 2 to 12, the pieces from 10 to 12 and from 0 to 2 stick
  // out, so both marks are set if these are long enough.
  const auto reachesBeyond = [&](const HyxRange& longer, const HyxRange& shorter) {
    return (longer.low < shorter.low && lengthOf({longer.low, shorter.low}) > tolerance) ||
           (shorter.high < longer.high && lengthOf({shorter.high, longer.high}) > tolerance);
  };
  if (reachesBeyond(other, range)) result.SetEncounteredSmaller(true);
  if (reachesBeyond(range, other)) result.SetEncounteredLarger(true);
}

HyxRange HyxParametricQel::GetUnboundedRange() const { return HyxRange{}.Widened(2 * HyxSQRT3 * GetInfinite()); }

HyxRange HyxParametricQel::WithMaximalEnds(const HyxRange& limits, const HyxRange& maximal, bool isLowMaximal,
                                           bool isHighMaximal) const {
  const auto moved = [&](double end, double furthest, bool isMaximal) {
    const double rounding = (std::abs(furthest) + GetToleranceObject().Scale()) * HyxTolerance::RelativeEpsilon();
    return isMaximal || std::abs(end - furthest) < rounding ? furthest : end;
  };
  // Limits of 12 to 15 in a maximal range of 0 to 10, with the high end to be moved, give 12 to
  // 10. That is reversed, so the whole maximal range is answered.
  const HyxRange range{moved(limits.low, maximal.low, isLowMaximal), moved(limits.high, maximal.high, isHighMaximal)};
  return range.low <= range.high ? range : maximal;   // nothing is left of limits that lay beyond a moved end
}

double HyxParametricQel::LimitToleranceOf(const HyxRange& limits) const {
  constexpr double precisionOfTyped = 1e-6;
  return std::max(GetResolution(), precisionOfTyped * (limits.high - limits.low));
}

unsigned HyxParametricQel::LostEndsOf(const HyxRange& limits, const HyxArcs& arcs, const HyxRange& whole, End low,
                                      End high) const {
  const double tolerance = LimitToleranceOf(whole);
  const bool wasTurn = whole.high - whole.low >= arcs.Length() - tolerance;
  // If the image runs from 1 to 1 + 2 pi and the whole turn from 0 to 2 pi, the comparison below
  // would call the low end lost, although nothing is missing.
  if (wasTurn && arcs.isFullTurn && limits == arcs.range) return 0;
  const HyxRange seen = limits.Widened(tolerance);
  return (whole.low < seen.low ? unsigned(low) : 0) | (whole.high > seen.high ? unsigned(high) : 0);
}

HyxRange HyxParametricQel::CheckedLengths(const HyxRange& lengths, const HyxRange& maximal) const {
  // Order is checked on the given lengths, but distance on the clamped ones, which may be closer:
  // with a maximum of 10 and a resolution of 0.001, 9.9995 to 10.0008 shrinks to 0.0005 and
  // raises.
  const HyxRange within = Clamped(lengths, maximal, "Length");
  HyxCheckOrdered("Start length", lengths.low, "End length", lengths.high);
  HyxCheckAtLeast("Length", within.high - within.low, GetResolution());
  return within;
}

void HyxParametricQel::DumpAxis(HyxQelOutput& output, const HyxMathAxis& frame) {
  HyxDumpValue(output, "Origin", frame.Origin);
  HyxDumpValue(output, "First direction", frame.First);
  HyxDumpValue(output, "Second direction", frame.Second);
  HyxDumpValue(output, "Axis", frame.Third);
}
