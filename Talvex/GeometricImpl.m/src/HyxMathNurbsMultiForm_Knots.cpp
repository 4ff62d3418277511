/*
 * Refuses every change of knots or multiplicities: each method raises UnavailableMethod with its
 * own name and the class name. The arrays passed in are not read, and knots, points and weights
 * stay as they were, so a caller that goes on after the error still has the old knot vector.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxTalvexError.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void HyxMathNurbsMultiForm::NaturalKnotRemoval(double knot, int removals) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "NaturalKnotRemoval", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::KnotInsertion(double knot, int multiplicity, double tolerance) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "KnotInsertion", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, double tolerance) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "MultipleKnotInsertion", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::IncreaseMultiplicities(const unsigned* increments) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "IncreaseMultiplicities", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::ReduceMultiplicities(const unsigned* reductions) {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "ReduceMultiplicities", "HyxMathNurbsMultiForm");
}
