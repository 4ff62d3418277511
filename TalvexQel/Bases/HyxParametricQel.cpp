#include "HyxParametricQel.h"
#include "HyxTalvexError.h"

void HyxParametricQel::DestroyOptData() {
  HyxConcreteQel::DestroyOptData();
  if (!GetFirstSubscriber()) _equations.reset();
}

size_t HyxParametricQel::GetDynamicMemoryBytes() const {
  size_t bytes = HyxConcreteQel::GetDynamicMemoryBytes();
  if (!_equations) return bytes;
  for (const auto& [key, equations] : *_equations)
    for (const auto& equation : equations) bytes += equation ? equation->GetStaticMemoryBytes() + equation->GetDynamicMemoryBytes() : 0;
  return bytes;
}

HyxRange HyxParametricQel::Clamped(const HyxRange& range, const HyxRange& maximal, const char* what) const {
  const HyxRange allowed = maximal.Widened(GetResolution());
  if (!allowed.Contains(range.low) || !allowed.Contains(range.high))
    HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueBeetweenR, what, maximal.low, maximal.high);
  return {std::clamp(range.low, maximal.low, maximal.high), std::clamp(range.high, maximal.low, maximal.high)};
}

int HyxParametricQel::FillAdvancedBox(const HyxMathBox& box, HyxMathAdvancedBox& advanced) {
  switch (advanced.GetType()) {
    case HyxMathAdvancedBoxAABB: static_cast<HyxMathAABB&>(advanced) = box; return 0;
    case HyxMathAdvancedBoxOBB: static_cast<HyxMathOBB&>(advanced) = box; return 0;
    default: return -1;
  }
}
