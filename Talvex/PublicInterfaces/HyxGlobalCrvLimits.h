#pragma once
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxTalvexError.h"
#include <optional>

// Limits on a curve for an object that keeps them. A HyxCrvLimits names arcs, and a curve that is defined anew may have
// others. These are global parameters, so they hold as long as the curve has its parameter.
class HyxGlobalCrvLimits {
public:
  HyxGlobalCrvLimits() = default;   // empty
  HyxGlobalCrvLimits(double a, double b) : _range(HyxParamRange<double>{a, b}.Ordered()) {}
  // An end on an arc that its curve doesn't have raises an error.
  HyxGlobalCrvLimits(const HyxCrvLimits& limits) {
    if (limits.IsEmpty()) return;
    _range.emplace();
    limits.GetExtremities(_range->low, _range->high);
  }

  bool IsEmpty() const { return !_range; }
  // Raises HyxTalvexInternalError::GetLimitsOnEmptyBox when the limits are empty.
  const HyxParamRange<double>& GetRange() const {
    if (!_range) HyxTalvexInternalError::Raise(HyxTalvexInternalError::GetLimitsOnEmptyBox, "GetRange", "HyxCrvLimits");
    return *_range;
  }
  // The same limits on the arcs that the curve has now.
  HyxCrvLimits On(const HyxCurve& curve) const {
    HyxCrvLimits limits;
    limits.SetReference(curve.GetParamReference());
    if (_range) limits.SetExtremities(_range->low, _range->high, limits.GetReference());
    return limits;
  }

private:
  std::optional<HyxParamRange<double>> _range;   // none when the limits are empty
};
