// The references of positions that belong to no geometry, and the conversions that refuse them.
#include "HyxCrvParamReference.h"
#include "HyxSurParamReference.h"
#include "HyxTalvexError.h"

namespace {

// Constant initialisation makes both objects ready before any dynamic initialiser runs, so static
// positions elsewhere can refer to them.
constinit const HyxCrvParamReference defaultCrvReference;
constinit const HyxSurParamReference defaultSurReference;

[[noreturn]] void RaiseUnset() {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::NotValuableParameter, "GetParam");
}

// Clears the outputs before raising, so a caller that catches the error finds default positions
// and not stale ones.
[[noreturn]] void ResetAndRaiseUnset(auto&... positions) {
  ((positions = HyxParamData{}), ...);
  RaiseUnset();
}

}

// These names are bound at compile time too, and positions can be compared with them by address.
constinit const HyxCrvParamReference& HyxDefaultCrvParamReference = defaultCrvReference;
constinit const HyxSurParamReference& HyxDefaultSurParamReference = defaultSurReference;

// A local position has no global value without a geometry, so asking for one raises instead of
// returning a number.
double HyxCrvParamReference::ComputeGlobalParam(const HyxParamData&) const { RaiseUnset(); }
void HyxCrvParamReference::ComputeLocalPosition(double, HyxParamData& position) const { ResetAndRaiseUnset(position); }
// Both ends are cleared, although the first alone would be enough to raise.
void HyxCrvParamReference::ComputeLocalPositions(double, HyxParamData& low, double, HyxParamData& high) const {
  ResetAndRaiseUnset(low, high);
}

double HyxSurParamReference::ComputeGlobalParamU(const HyxParamData&) const { RaiseUnset(); }
double HyxSurParamReference::ComputeGlobalParamV(const HyxParamData&) const { RaiseUnset(); }
void HyxSurParamReference::ComputeLocalPositionU(double, HyxParamData& u) const { ResetAndRaiseUnset(u); }
void HyxSurParamReference::ComputeLocalPositionV(double, HyxParamData& v) const { ResetAndRaiseUnset(v); }
void HyxSurParamReference::ComputeLocalPositions(double, HyxParamData&, double, HyxParamData&) const { RaiseUnset(); }
