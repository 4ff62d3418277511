/*
 * Refuses every change of degree: each method raises UnavailableMethod with its own name and the
 * class name, and does so before it reads an argument or touches knots, points or weights. A
 * caller has to handle the error, and finds the form as it was.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxTalvexError.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void HyxMathNurbsMultiForm::IncreaseDegree(int increase) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "IncreaseDegree", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::IncreaseDegreeFromOne(int increase) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "IncreaseDegreeFromOne", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::DecreaseDegree(int decrease, int leftContinuity, int rightContinuity) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "DecreaseDegree", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::SetDegree(int degree, int leftContinuity, int rightContinuity) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "SetDegree", "HyxMathNurbsMultiForm");
}
