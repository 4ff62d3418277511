// The coordinates of a multi-form as functions: a polynomial for each arc, and functions over the whole knot vector.
#include "HyxArcBasis.h"
#include "HyxMathCombinationX.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathPolynomX.h"
#include <array>

namespace {

constexpr int weightAxis = 3;

template <class Function> using Owned = std::vector<std::unique_ptr<Function>>;

// Coordinate x, y or z of an arc, times the weights if there are some; or the weight itself.
std::unique_ptr<HyxMathPolynomX> PolynomialOf(const HyxKnotVector& knots, int arc, const HyxControlPolygon& polygon, int axis) {
  const int degree = knots.GetDegree(), firstVertex = knots.GetFlatKnots().firstVertex[arc];
  const auto valueAt = [&](int i) {
    const size_t at = polygon.Position(firstVertex + i);
    return (axis == weightAxis ? 1 : polygon.points[at][axis]) * (polygon.weights ? polygon.weights[at] : 1);
  };

  // The B-splines add up to 1: counting from the first value keeps the curve's distance from the origin out of the higher coefficients.
  const auto basis = knots.GetPolynomialBasisForOneArc(arc + 1);
  std::vector<double> coefficients(degree + 1);
  coefficients[0] = valueAt(0);
  for (int i = 1; i <= degree; ++i) {
    const double difference = valueAt(i) - valueAt(0);
    for (int power = 0; power <= degree; ++power) coefficients[power] += difference * basis[i]->GetCoefficients()[power];
  }
  return std::make_unique<HyxMathPolynomX>(degree, coefficients.data(), 0.0);
}

// Writes the polynomials of `count` neighbouring forms, all or none.
void WriteEquations(const HyxKnotVector& knots, const HyxControlPolygon& polygon, int count, int dimension, std::array<HyxMathPolynomX**, 4> outputs) {
  const bool exists[] = {true, true, dimension == 3, polygon.weights != nullptr};
  Owned<HyxMathPolynomX> made[4];
  for (int axis = 0; axis <= weightAxis; ++axis) {
    if (!exists[axis]) continue;
    if (!outputs[axis]) HyxQelnull();
    for (int form = 0; form < count; ++form)
      for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) made[axis].push_back(PolynomialOf(knots, arc, polygon.Shifted(form), axis));
  }
  for (int axis = 0; axis <= weightAxis; ++axis)
    for (auto& polynomial : made[axis]) *outputs[axis]++ = polynomial.release();
}

}

void HyxMathNurbsMultiForm::GetGlobalEquation(int form, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const {
  x = y = z = nullptr;
  const HyxKnotVector& knots = RequiredKnotVector();
  const int arcCount = knots.GetNumberOfArcs(), axisCount = _Dimension == 3 ? 3 : 2;
  std::vector<HyxMathPolynomX*> polynomials(4 * arcCount);
  const auto row = [&](int axis) { return &polynomials[axis * arcCount]; };
  GetEquations(form, row(0), row(1), row(2), row(weightAxis));

  std::vector<HyxMathFunctionX*> pieces(row(0), row(axisCount));
  if (IsRational())
    for (int arc = 0; arc < arcCount; ++arc) {
      auto* const denominator = new HyxMathSingleMemoryXDel(row(weightAxis)[arc], 0.0);
      for (int axis = 0; axis < axisCount; ++axis) pieces[axis * arcCount + arc] = new HyxMathFractionXDel(row(axis)[arc], denominator, *_Tolerance);
      denominator->Release();
    }

  HyxMathFunctionX** const outputs[] = {&x, &y, &z};
  for (int axis = 0; axis < axisCount; ++axis) *outputs[axis] = new HyxMathPiecewiseXDel(arcCount, knots.GetKnots(), &pieces[axis * arcCount]);
}

void HyxMathNurbsMultiForm::GetEquations(int form, HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z, HyxMathPolynomX** w) const {
  const HyxKnotVector& knots = RequiredKnotVector();
  if (form < 0 || form >= _NumberOfForms) Refuse();
  WriteEquations(knots, GetPolygon(form), 1, _Dimension, {x, y, z, w});
}

void HyxMathNurbsMultiForm::GetMultiEquations(HyxMathPolynomX** x, HyxMathPolynomX** y, HyxMathPolynomX** z, HyxMathPolynomX** w) const {
  const HyxKnotVector& knots = RequiredKnotVector();
  WriteEquations(knots, GetPolygon(0), _NumberOfForms, _Dimension, {x, y, z, w});
}
