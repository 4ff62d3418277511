/*
 * Refuses the moves to another knot vector by raising UnavailableMethod, with the form unchanged.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxTalvexError.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void HyxMathNurbsMultiForm::ChangeKnotVectorAndReturnMatrix(const HyxKnotVector*, HyxMathNxNBandSymMatrix*& gram, HyxMathMxNMatrix*& cross) {
  // gram and cross are not assigned, so the caller must not use or delete what they hold after the
  // error.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ChangeKnotVectorAndReturnMatrix", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities(const HyxKnotVector*, int sameKnots, int leftContinuity, int rightContinuity) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ChangeKnotValuesAndMultiplicities", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::ChangeKnotValuesAndMultiplicities(const HyxKnotVector*, HyxMathNxNBandSymMatrix*& gram, HyxMathMxNMatrix*& cross) const {
  // Reports the same name as the overload that takes continuities.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ChangeKnotValuesAndMultiplicities", "HyxMathNurbsMultiForm");
}
