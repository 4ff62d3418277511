#include "HyxParametricQel.h"
#include "HyxCompareResult.h"
#include "HyxInputChecks.h"

void HyxParametricQel::DestroyOptData() {
  HyxConcreteQel::DestroyOptData();
  if (!GetFirstSubscriber()) _equations.reset();
}

void HyxParametricQel::RenewEquations() {
  if (!_equations) return;
  auto renewed = std::make_unique<Store>();
  renewed->former = std::move(_equations);
  _equations = std::move(renewed);
}

size_t HyxParametricQel::GetDynamicMemoryBytes() const {
  size_t bytes = HyxConcreteQel::GetDynamicMemoryBytes();
  for (const Store* store = _equations.get(); store; store = store->former.get()) {
    for (const auto& [key, equations] : *store) {
      for (const auto& equation : equations)
        bytes += equation ? equation->GetStaticMemoryBytes() + equation->GetDynamicMemoryBytes() : 0;
    }
  }
  return bytes;
}

HyxRange HyxParametricQel::Clamped(const HyxRange& range, const HyxRange& maximal, const char* what) const {
  const HyxRange allowed = maximal.Widened(GetResolution());
  if (!allowed.Contains(range.low) || !allowed.Contains(range.high))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, what, maximal.low, maximal.high);
  return {std::clamp(range.low, maximal.low, maximal.high), std::clamp(range.high, maximal.low, maximal.high)};
}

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
  const auto reachesBeyond = [&](const HyxRange& longer, const HyxRange& shorter) {
    return (longer.low < shorter.low && lengthOf({longer.low, shorter.low}) > tolerance) ||
           (shorter.high < longer.high && lengthOf({shorter.high, longer.high}) > tolerance);
  };
  if (reachesBeyond(other, range)) result.SetEncounteredSmaller(true);
  if (reachesBeyond(range, other)) result.SetEncounteredLarger(true);
}

HyxRange HyxParametricQel::GetUnboundedRange() const { return HyxRange{}.Widened(2 * HyxSQRT3 * GetInfinite()); }

HyxRange HyxParametricQel::CheckedLengths(const HyxRange& lengths, const HyxRange& maximal) const {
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

int HyxParametricQel::FillAdvancedBox(const HyxMathBox& box, HyxMathAdvancedBox& advanced) {
  switch (advanced.GetType()) {
    case HyxMathAdvancedBoxAABB: static_cast<HyxMathAABB&>(advanced) = box; return 0;
    case HyxMathAdvancedBoxOBB: static_cast<HyxMathOBB&>(advanced) = box; return 0;
    default: return -1;
  }
}
