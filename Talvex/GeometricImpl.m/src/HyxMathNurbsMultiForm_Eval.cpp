/*
 * Refuses evaluation, equations, polygon lengths and the closure test alike: each method raises
 * UnavailableMethod with its own name and the class name. None reads its arguments or writes an
 * output first. Those with a result have no return statement, so they rely on Raise not coming
 * back.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxTalvexError.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void HyxMathNurbsMultiForm::Eval(double local, int arc, int form, const HyxCrvEvalCommand&, double* point, double* first, double* second) const {
  // The four overloads of Eval report the same name, so the error doesn't tell which of them was
  // called.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Eval", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::Eval(double local, int arc, const HyxCrvEvalCommand&, double* point, double* first, double* second) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Eval", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::Eval(double local, int arc, int form, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first, HyxMathVector* second) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Eval", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::Eval(double local, int arc, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first, HyxMathVector* second) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Eval", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::EvalND(double local, int arc, const HyxCrvEvalCommand&, double* points, double* first, double* second) const {
  // Reports a name of its own, which sets it apart from the overloads of Eval.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "EvalND", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::GetGlobalEquation(int form, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const {
  // x, y and z aren't set to null first, so after the error they hold whatever the caller had in
  // them.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetGlobalEquation", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::GetEquations(int form, HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z, HyxMathPolynomX** w) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetEquations", "HyxMathNurbsMultiForm");
}

void HyxMathNurbsMultiForm::GetMultiEquations(HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z, HyxMathPolynomX** w) const {
  // No polynomial has been created at this point, so the caller has nothing to delete from the
  // output arrays.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetMultiEquations", "HyxMathNurbsMultiForm");
}

double HyxMathNurbsMultiForm::GetPolygonLength() const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "GetPolygonLength", "HyxMathNurbsMultiForm");
}

double HyxMathNurbsMultiForm::Get3DPolygonLength(double low, double high, HyxSurface*) const {
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "Get3DPolygonLength", "HyxMathNurbsMultiForm");
}

int HyxMathNurbsMultiForm::IsClosed(double tolerance) const {
  // No closure status comes back, neither yes nor no; a caller must not take the error for an open
  // curve.
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::UnavailableMethod, "IsClosed", "HyxMathNurbsMultiForm");
}
