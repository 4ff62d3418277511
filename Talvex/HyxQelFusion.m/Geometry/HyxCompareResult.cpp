/*
 * Gathers one outcome from the parts of a comparison, where some parts may be smaller or larger
 * instead of the same. Smaller and larger go through Take, which remembers the sort it met and
 * rules out the opposite one. The update methods bring in cached or dependent outcomes, and their
 * return value tells whether the outcome was accepted. UpdateForSmallerAndLarger turns what was
 * met on the way into the outcome.
 */
#include "HyxCompareResult.h"

bool HyxCompareResult::SetOutcome(HyxCompareGeometryOutcome outcome) {
  _outcome = outcome;
  return IsSame();
}

bool HyxCompareResult::SetOutcome(bool same) {
  if (!_hasMetSmaller && !_hasMetLarger) return SetOutcome(same ? HyxCompareSame : HyxCompareDifferent);
  const HyxCompareGeometryOutcome met = _hasMetSmaller ? HyxCompareSmaller : HyxCompareLarger;
  const bool isAllowed = _hasMetSmaller ? IsSmallerStillAllowed() : IsLargerStillAllowed();
  // An outcome that is neither the same nor the sort already met, such as Unavailable, ends as
  // Different.
  return Take(met, isAllowed && (IsSame() || _outcome == met));
}

bool HyxCompareResult::UpdateForCachedResult(HyxCompareGeometryOutcome outcome) {
  switch (outcome) {
    case HyxCompareSmaller: return Take(outcome, IsSmallerStillAllowed());
    case HyxCompareLarger: return Take(outcome, IsLargerStillAllowed());
    // Same replaces the outcome here but leaves the marks of what was met.
    default: return SetOutcome(outcome);
  }
}

bool HyxCompareResult::UpdateForCachedResult() {
  const HyxCompareResult before = *this;
  const bool isAccepted = UpdateForCachedResult(_outcome);
  // Take may have set these marks; what it no longer allows stays ruled out.
  _hasMetSmaller = before._hasMetSmaller;   // it has met no further part
  _hasMetLarger = before._hasMetLarger;
  return isAccepted;
}

bool HyxCompareResult::UpdateForDependentOutcomes(const HyxCompareResult& other) {
  const HyxCompareGeometryOutcome outcome = other._outcome;
  if (outcome != HyxCompareSame && outcome != HyxCompareSmaller && outcome != HyxCompareLarger)
    return SetOutcome(outcome);

  const bool hasMetSmaller = outcome == HyxCompareSmaller || _hasMetSmaller || other._hasMetSmaller;
  const bool hasMetLarger = outcome == HyxCompareLarger || _hasMetLarger || other._hasMetLarger;
  // Taken for an outcome of Same as well, if either side has met a smaller part. Both sides must
  // still allow it, or the result is Different.
  if (outcome != HyxCompareLarger && hasMetSmaller)
    return Take(HyxCompareSmaller, IsSmallerStillAllowed() && other.IsSmallerStillAllowed());
  if (hasMetLarger) return Take(HyxCompareLarger, IsLargerStillAllowed() && other.IsLargerStillAllowed());
  return SetOutcome(HyxCompareSame);
}

void HyxCompareResult::UpdateForSmallerAndLarger() {
  // After Smaller and then a cached Same, the outcome reads Same although a smaller part was met;
  // this makes it Smaller again.
  if (!IsSame() || (!_hasMetSmaller && !_hasMetLarger)) return;
  if (_hasMetSmaller && _hasMetLarger) _outcome = HyxCompareDifferent;
  else _outcome = _hasMetSmaller ? HyxCompareSmaller : HyxCompareLarger;
}

// From then on, only more of that sort is allowed.
bool HyxCompareResult::Take(HyxCompareGeometryOutcome smallerOrLarger, bool isAllowed) {
  if (!isAllowed) return SetOutcome(HyxCompareDifferent);
  _outcome = smallerOrLarger;
  if (smallerOrLarger == HyxCompareSmaller) {
    _allowsLarger = false;
    _hasMetSmaller = true;
  } else {
    _allowsSmaller = false;
    _hasMetLarger = true;
  }
  return true;
}
