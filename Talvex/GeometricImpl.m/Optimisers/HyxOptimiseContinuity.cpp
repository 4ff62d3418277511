// The creators of optimisers.
#include "HyxOptimiseContinuity.h"
#include "HyxForceOptimiseContinuityImpl.h"
#include "HyxOptimiseContinuityImpl.h"
#include "HyxTalvexError.h"

namespace {

constexpr double forcing = -1;   // the tolerance that asks for the forced optimiser

template <class Form> HyxOptimiseContinuity* Create(Form* form, double tolerance) {
  if (!form) HyxTalvexInternalError::Raise(HyxTalvexInternalError::ObjectCreationFailed, "HyxOptimiseContinuity");
  if (tolerance == forcing) return new HyxForceOptimiseContinuityImpl(*form);
  return new HyxOptimiseContinuityImpl(*form, tolerance);
}

}

HyxOptimiseContinuity* CreateBiparOptimiseContinuity(HyxFrFNurbsBipar* surface, double tolerance) {
  return Create(surface, tolerance);
}

HyxOptimiseContinuity* CreateMultiFormOptimiseContinuity(HyxFrFNurbsMultiForm* curves, double tolerance) {
  return Create(curves, tolerance);
}
