#pragma once

// What a comparison of two geometries has found. "Smaller" means that the first is a part of the second, and "larger"
// that the second is a part of the first.
enum HyxCompareGeometryOutcome : unsigned {
  HyxCompareNotDone = 0,
  HyxCompareSame = 1,
  HyxCompareDifferent = 2,
  HyxCompareSmaller = 3,
  HyxCompareLarger = 4,
  HyxCompareUnavailable = 5,   // geometry of that kind can't be compared
  HyxCompareInvalidInput = 6   // a geometry is null or removed
};

// What the outcome is when the two geometries change places.
inline HyxCompareGeometryOutcome HyxSwappedOutcome(HyxCompareGeometryOutcome outcome) {
  if (outcome == HyxCompareSmaller) return HyxCompareLarger;
  return outcome == HyxCompareLarger ? HyxCompareSmaller : outcome;
}

// The outcome of a comparison, together with what its caller accepts. Unless the caller allows a smaller or a larger
// geometry, such a one counts as different:
//
//   HyxCompareResult result(/*allowSmaller=*/true, /*allowLarger=*/false);
//   if (first->CompareGeometry(second, context, result)) ...   // the first is the second, or a part of it
//
// A comparison of several parts notes which parts it has met that were smaller or larger. Once it has met both, the
// whole is different. An operation that answers a bool tells whether the result is accepted: the outcome is then the
// same, or a smaller or a larger one that is allowed.
class HyxCompareResult {
public:
  HyxCompareResult() = default;
  HyxCompareResult(bool allowSmaller, bool allowLarger) : _allowsSmaller(allowSmaller), _allowsLarger(allowLarger) {}
  explicit HyxCompareResult(HyxCompareGeometryOutcome outcome) : _outcome(outcome) {}

  HyxCompareGeometryOutcome GetOutcome() const { return _outcome; }
  bool IsSame() const { return _outcome == HyxCompareSame; }
  bool GetEncounteredSmaller() const { return _hasMetSmaller; }
  bool GetEncounteredLarger() const { return _hasMetLarger; }
  bool IsSmallerStillAllowed() const { return _allowsSmaller && !_hasMetLarger; }
  bool IsLargerStillAllowed() const { return _allowsLarger && !_hasMetSmaller; }

  void SetAllowSmaller(bool allow) { _allowsSmaller = allow; }
  void SetAllowLarger(bool allow) { _allowsLarger = allow; }
  void SetAllowSmallerAndLarger(bool allow) {
    SetAllowSmaller(allow);
    SetAllowLarger(allow);
  }
  void SetEncounteredSmaller(bool met) { _hasMetSmaller = met; }
  void SetEncounteredLarger(bool met) { _hasMetLarger = met; }

  // Sets the outcome, whatever is allowed, and answers whether it is HyxCompareSame.
  bool SetOutcome(HyxCompareGeometryOutcome);
  // Ends a comparison that has found its parts the same or not. When it has met smaller or larger parts, they decide
  // instead: the outcome must have been the same so far, or like them.
  bool SetOutcome(bool same);

  // Takes over an outcome that was found earlier, as far as it is allowed here.
  bool UpdateForCachedResult(HyxCompareGeometryOutcome);
  // Checks the present outcome against what is allowed here.
  bool UpdateForCachedResult();
  // Takes in the result for something that this geometry is defined on.
  bool UpdateForDependentOutcomes(const HyxCompareResult&);
  // Turns the outcome "same" into what the parts that were met make of it, allowed or not.
  void UpdateForSmallerAndLarger();

private:
  bool Take(HyxCompareGeometryOutcome smallerOrLarger, bool isAllowed);

  HyxCompareGeometryOutcome _outcome = HyxCompareNotDone;
  bool _allowsSmaller = false, _allowsLarger = false;
  bool _hasMetSmaller = false, _hasMetLarger = false;
};
