/*
 * Refuses to take forms apart, invert, split or reparametrize them, or to compute their boxes:
 * each method raises UnavailableMethod with its own name and the class name, and leaves the object
 * unchanged. The methods with a result have no return statement and rely on Raise not coming back.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxTalvexError.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

HyxMathNurbsMultiForm* HyxMathNurbsMultiForm::GetOneForm(int form) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetOneForm", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::Invert() {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Invert", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::ActiveSplit(const double* ends, double tolerance) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ActiveSplit", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::ChangeParametricSpace(double first, double last) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ChangeParametricSpace", "HyxMathNurbsMultiForm");
}

int HyxMathNurbsMultiForm::ArcBox(int arc, double margin, HyxMathBox&, int exact) const {
  // The box is neither emptied nor filled, so it keeps the caller's values.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ArcBox", "HyxMathNurbsMultiForm");
}

int HyxMathNurbsMultiForm::ComputeMFMaxBox(double margin, HyxMathBox&) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ComputeMFMaxBox", "HyxMathNurbsMultiForm");
}

HyxMathNurbsMultiForm** HyxMathNurbsMultiForm::Explode(const double* parameters, int count) {
  // No array and no form is allocated before the error, so the caller has nothing to release.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Explode", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::RemovePeriodicity() {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "RemovePeriodicity", "HyxMathNurbsMultiForm");
}
