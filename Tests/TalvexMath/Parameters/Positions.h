/*
 * Provides the positions, limits and error checks that the parameter tests share. The short
 * builders attach their numbers to global references with arcs of ten, or patches of ten by a
 * hundred, while a reference with a single arc or patch serves where local and global values
 * should agree. The error checks run an action and compare the kind, key and message text of what
 * it raises.
 */
#pragma once
#include "ErrorOf.h"
#include "HyxCrvLimits.h"
#include "HyxMathTransformation.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include <gtest/gtest.h>

// References whose local parameters differ from the global ones: their arcs are of equal length, and the first starts
// at 0. They override no more than they must.
inline HyxParamData OnArcsOf(double length, double global) {
  // Rounding down, not towards zero, keeps the local parameter from 0 up to the length: -3 on arcs
  // of ten is arc 0, local 7. A multiple of the length starts the next arc, so 10 is arc 2, local
  // 0.
  const double arcsBefore = std::floor(global / length);
  return {global - length * arcsBefore, 1 + static_cast<int>(arcsBefore)};
}

inline const struct ArcsOfTen : HyxCrvParamReference {
  // The local parameter isn't checked against the arc, so local 10 of arc 1 gives 10 just as local
  // 0 of arc 2 does.
  double ComputeGlobalParam(const HyxParamData& p) const override { return 10 * (p.index - 1) + p.local; }
  void ComputeLocalPosition(double global, HyxParamData& p) const override { p = OnArcsOf(10, global); }
  void ComputeLocalPositions(double globalLow, HyxParamData& low, double globalHigh,
                             HyxParamData& high) const override {
    // Each end is converted by itself: a high end at 10 becomes the start of arc 2, not the end of
    // arc 1.
    low = OnArcsOf(10, globalLow);
    high = OnArcsOf(10, globalHigh);
  }
} arcs;

// Overriding one overload hides the inherited ones of the same name; the using lines keep those
// callable.
inline const struct PatchesOfTenByHundred : HyxSurParamReference {
  using HyxSurParamReference::ComputeLocalPositionU;
  using HyxSurParamReference::ComputeLocalPositionV;
  double ComputeGlobalParamU(const HyxParamData& u) const override { return 10 * (u.index - 1) + u.local; }
  double ComputeGlobalParamV(const HyxParamData& v) const override { return 100 * (v.index - 1) + v.local; }
  void ComputeLocalPositionU(double global, HyxParamData& u) const override { u = OnArcsOf(10, global); }
  void ComputeLocalPositionV(double global, HyxParamData& v) const override { v = OnArcsOf(100, global); }
  void ComputeLocalPositions(double globalU, HyxParamData& u, double globalV, HyxParamData& v) const override {
    u = OnArcsOf(10, globalU);
    v = OnArcsOf(100, globalV);
  }
} patches;

inline const HyxCrvParamRefMonoArc oneArc;
inline const HyxSurParamRefMonoPatch onePatch;

inline HyxCrvParam At(double global) { return {global, &arcs}; }
inline HyxSurParam At(double u, double v) { return {u, v, &patches}; }
inline HyxCrvLimits Interval(double low, double high) { return {low, high, &arcs}; }
// The corners are taken as given, so each low value has to come before its high one, whereas
// Interval sorts its ends.
inline HyxSurLimits Box(double lowU, double highU, double lowV, double highV) {
  return {{lowU, lowV}, {highU, highV}, &patches, HyxVerificationOff};
}

// The auto parameter makes this a template, so the header can be included in several files without
// inline.
std::string Printed(const auto& value) { return (std::ostringstream() << value).str(); }

// Whether the action raises that internal error, with that text in its message.
testing::AssertionResult Raises(HyxTalvexInternalError::Key key, const std::string& text, auto action) {
  const HyxKept<HyxError> error = Caught(action);
  if (!error) return testing::AssertionFailure() << "no error";
  const std::string message = error->GetNLSMessage().CastToCharPtr();
  // IsA gives a C string; the std::string on the other side makes this compare text instead of
  // addresses.
  const bool hasKey = error->IsA() == std::string("HyxTalvexInternalError") && error->GetId() == key;
  const bool hasText = message.find(text) != std::string::npos;
  // The message travels with the result, so a failed expectation shows what was raised instead.
  return testing::AssertionResult(hasKey && hasText) << message;
}
// The message names GetParam even if the action adds or sets, so callers need not pass an
// operation.
testing::AssertionResult RaisesUnset(auto action) {
  return Raises(HyxTalvexInternalError::NotValuableParameter, "GetParam", action);
}
testing::AssertionResult RaisesEmpty(const std::string& operation, const std::string& limits, auto action) {
  return Raises(HyxTalvexInternalError::GetLimitsOnEmptyBox, operation + " on an empty " + limits, action);
}
