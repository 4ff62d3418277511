// The coordinates of a multi-form as functions: a polynomial for each arc, and functions over the whole knot vector.
#include "HyxArcCoefficients.h"
#include "HyxMathCombinationX.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathPolynomX.h"
#include <array>

namespace {

constexpr int weightAxis = HyxArcCoefficients::weightAxis;

// Writes the polynomials of `count` neighbouring forms. After an error none of them is written.
void WriteEquations(const HyxMathNurbsMultiForm& forms, int first, int count,
                    std::array<HyxMathPolynomX**, 4> outputs) {
  const HyxKnotVector& knots = HyxRequired(forms.GetKnotVector());
  // Two-dimensional forms have no z and non-rational ones no w, so a caller may pass null for
  // these outputs.
  const bool exists[] = {true, true, forms.GetDimension() == 3, forms.IsRational() != 0};
  for (int axis = 0; axis <= weightAxis; ++axis)
    if (exists[axis] && !outputs[axis]) HyxQelnull();

  // These own the polynomials until the last one is made. The final loop just hands over pointers,
  // which can't fail. An arc's polynomial lands at (form - first) * arcs + arc - 1, so with 3 arcs
  // the second form begins at 3.
  std::vector<std::unique_ptr<HyxMathPolynomX>> made[4];
  for (int form = first; form < first + count; ++form) {
    for (int arc = 1; arc <= knots.GetNumberOfArcs(); ++arc) {
      HyxArcCoefficients powers(forms.GetControlPoints(), forms.GetWeights(), HyxGridRange::OfArc(knots, arc),
                                {form, 1, forms.GetNumberOfForms()});
      powers.ToPowers(HyxArcCoefficients::AlongU, knots, arc);
      for (int axis = 0; axis <= weightAxis; ++axis)
        if (exists[axis]) made[axis].push_back(std::make_unique<HyxMathPolynomX>(knots.GetDegree(), powers[axis], 0.0));
    }
  }
  for (int axis = 0; axis <= weightAxis; ++axis)
    for (size_t i = 0; i < made[axis].size(); ++i) outputs[axis][i] = made[axis][i].release();
}

}

void HyxMathNurbsMultiForm::GetGlobalEquation(int form, HyxMathFunctionX*& x, HyxMathFunctionX*& y,
                                              HyxMathFunctionX*& z) const {
  // z stays null if the forms are two-dimensional.
  x = nullptr;
  y = nullptr;
  z = nullptr;
  const HyxKnotVector& knots = RequiredKnotVector();
  const int arcCount = knots.GetNumberOfArcs();
  const int axisCount = _Dimension == 3 ? 3 : 2;
  // Four rows: x, y, z and the weights. With 5 arcs they begin at 0, 5, 10 and 15. The z row stays
  // null for two-dimensional forms.
  std::vector<HyxMathPolynomX*> polynomials(4 * arcCount);
  const auto row = [&](int axis) { return &polynomials[axis * arcCount]; };
  GetEquations(form, row(0), row(1), row(2), row(weightAxis));

  // Without weights the polynomials themselves are the pieces. With weights each is replaced below
  // by its quotient with the weight polynomial of its arc.
  std::vector<HyxMathFunctionX*> pieces(row(0), row(axisCount));
  if (IsRational()) {
    for (int arc = 0; arc < arcCount; ++arc) {
      auto* const denominator = new HyxMathSingleMemoryXDel(row(weightAxis)[arc], 0.0);
      for (int axis = 0; axis < axisCount; ++axis)
        pieces[axis * arcCount + arc] = new HyxMathFractionXDel(row(axis)[arc], denominator, *_Tolerance);
      // The fractions of an arc share one denominator, so it is released once, after the last of
      // them is made.
      denominator->Release();
    }
  }

  HyxMathFunctionX** const outputs[] = {&x, &y, &z};
  for (int axis = 0; axis < axisCount; ++axis)
    *outputs[axis] = new HyxMathPiecewiseXDel(arcCount, knots.GetKnots(), &pieces[axis * arcCount]);
}

// Counts forms from 0. An output needs room for one polynomial per arc.
void HyxMathNurbsMultiForm::GetEquations(int form, HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z,
                                         HyxMathPolynomX** w) const {
  if (!_KnotVector) HyxQelnull();
  CheckForm(form);
  WriteEquations(*this, form, 1, {x, y, z, w});
}

// An output needs room for _NumberOfForms times the number of arcs, one form after the other.
void HyxMathNurbsMultiForm::GetMultiEquations(HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z,
                                              HyxMathPolynomX** w) const {
  WriteEquations(*this, 0, _NumberOfForms, {x, y, z, w});
}
