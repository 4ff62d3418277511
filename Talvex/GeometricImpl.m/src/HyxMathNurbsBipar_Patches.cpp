// What is read off the patches of a bipar: equations, boxes, closure.
#include "HyxFrFNurbsBiparCheck.h"
#include "HyxMathBox.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomXY.h"
#include <algorithm>
#include <array>

namespace {

// The (degreeU + 1) x (degreeV + 1) coefficients of one patch, U outer, for each of x w, y w, z w and w. They start as those of the B-splines that
// act on it, and are brought to other bases one direction at a time.
class PatchCoefficients {
public:
  // Arcs count from 1. Without `isWeighted` every weight counts as 1.
  PatchCoefficients(const HyxMathNurbsBipar& bipar, int arcU, int arcV, bool isWeighted)
      : _orderU(bipar.GetDegreeU() + 1), _orderV(bipar.GetDegreeV() + 1), _values(4 * Size()) {
    const int firstU = bipar.GetKnotVectorU()->GetFlatKnots().firstVertex[arcU - 1], nU = bipar.GetNumberOfCPsU();
    const int firstV = bipar.GetKnotVectorV()->GetFlatKnots().firstVertex[arcV - 1], nV = bipar.GetNumberOfCPsV();
    for (int k = 0; k < Size(); ++k) {
      const int iU = (firstU + k / _orderV) % nU + 1, iV = (firstV + k % _orderV) % nV + 1;
      const HyxMathPoint& point = *bipar.GetOneControlPoint(iU, iV);
      const double weight = isWeighted ? bipar.GetOneWeight(iU, iV) : 1;
      for (int c = 0; c < 4; ++c) _values[c * Size() + k] = c < 3 ? point[c] * weight : weight;
    }
  }

  int Size() const { return _orderU * _orderV; }
  const double* operator[](int component) const { return _values.data() + component * Size(); }

  // Calls change(first, stride) for every line of coefficients that runs that way.
  template <class Change> void ChangeAlongU(Change change) {
    for (int c = 0; c < 4; ++c)
      for (int j = 0; j < _orderV; ++j) change(&_values[c * Size() + j], _orderV);
  }
  template <class Change> void ChangeAlongV(Change change) {
    for (int line = 0; line < 4 * _orderU; ++line) change(&_values[line * _orderV], 1);
  }

private:
  int _orderU, _orderV;
  std::vector<double> _values;
};

// From the B-splines of an arc to the Bernstein polynomials: its start, then its end, is inserted as often as the degree.
auto ToBezier(const HyxKnotVector& knots, int arc) {
  const HyxFlatKnots& flat = knots.GetFlatKnots();
  return [u = &flat.values[flat.firstVertex[arc - 1]], p = int{knots.GetDegree()}](double* c, int stride) {
    const double start = u[p], end = u[p + 1];
    for (int step = 1; step < p; ++step)
      for (int i = 0; i < p - step; ++i)
        c[i * stride] = std::lerp(c[i * stride], c[(i + 1) * stride], (start - u[i + step]) / (u[i + p + 1] - u[i + step]));
    for (int step = 1; step < p; ++step)
      for (int i = p; i > step; --i) c[i * stride] = std::lerp(c[(i - 1) * stride], c[i * stride], (end - start) / (u[i + p + 1 - step] - start));
  };
}

// From the B-splines of an arc to the powers of its local parameter. They add up to 1: counting from the first coefficient keeps the
// surface's distance from the origin out of the higher powers.
auto ToPowers(const HyxKnotVector& knots, int arc) {
  return [basis = knots.GetPolynomialBasisForOneArc(arc), sums = std::vector<double>(knots.GetDegree() + 1)](double* c, int stride) mutable {
    std::ranges::fill(sums, 0);
    sums[0] = c[0];
    for (size_t i = 1; i < sums.size(); ++i)
      for (size_t power = 0; power < sums.size(); ++power) sums[power] += (c[i * stride] - c[0]) * basis[i]->GetCoefficients()[power];
    for (size_t power = 0; power < sums.size(); ++power) c[power * stride] = sums[power];
  };
}

// Whether a knot of the arc has a multiplicity below the degree. The knot vector refuses an arc that it doesn't have.
bool NeedsBezierPoints(const HyxKnotVector& knots, int arc) {
  return knots.GetNumberOfArcs() > 1 && std::min({knots.GetKnotMultiplicity(arc), knots.GetKnotMultiplicity(arc + 1)}) < knots.GetDegree();
}

}

void HyxMathNurbsBipar::GetGlobalEquation(HyxMathFunctionXY*& x, HyxMathFunctionXY*& y, HyxMathFunctionXY*& z) const {
  const HyxKnotVector &u = _U.Knots(), &v = _V.Knots();
  const size_t patchCount = static_cast<size_t>(u.GetNumberOfArcs()) * v.GetNumberOfArcs();
  std::array<std::vector<HyxMathPolynomXY*>, 4> polynomials;
  polynomials.fill(std::vector<HyxMathPolynomXY*>(patchCount));
  GetEquations(polynomials[0].data(), polynomials[1].data(), polynomials[2].data(), IsRational() ? polynomials[3].data() : nullptr);

  const HyxTolerance& tolerance = _Tolerance ? *_Tolerance : HyxGetDefaultTolerance();
  const auto coordinate = [&](int c) {
    std::vector<HyxMathFunctionXY*> patches(polynomials[c].begin(), polynomials[c].end());
    if (IsRational())
      for (size_t k = 0; k < patchCount; ++k) patches[k] = new HyxMathFractionXYDel(patches[k], polynomials[3][k], tolerance, GetSoftwareConfiguration(), c == 0);
    return new HyxMathPiecewiseXYDel(u.GetNumberOfArcs(), u.GetKnots(), v.GetNumberOfArcs(), v.GetKnots(), patches.data(), nullptr, nullptr);
  };
  x = coordinate(0);
  y = coordinate(1);
  z = coordinate(2);
}

void HyxMathNurbsBipar::GetEquations(HyxMathPolynomXY** x, HyxMathPolynomXY** y, HyxMathPolynomXY** z, HyxMathPolynomXY** w) const {
  const HyxKnotVector &u = _U.Knots(), &v = _V.Knots();
  if (!x || !y || !z) HyxQelnull();
  const bool isWeighted = w && IsRational();
  const auto polynomial = [&](const double* coefficients) { return new HyxMathPolynomXY(u.GetDegree(), v.GetDegree(), coefficients); };
  for (int arcU = 1; arcU <= u.GetNumberOfArcs(); ++arcU)
    for (int arcV = 1; arcV <= v.GetNumberOfArcs(); ++arcV) {
      PatchCoefficients patch(*this, arcU, arcV, isWeighted);
      patch.ChangeAlongV(ToPowers(v, arcV));
      patch.ChangeAlongU(ToPowers(u, arcU));
      *x++ = polynomial(patch[0]);
      *y++ = polynomial(patch[1]);
      *z++ = polynomial(patch[2]);
      if (w) *w++ = polynomial(isWeighted ? patch[3] : nullptr);
    }
}

int HyxMathNurbsBipar::PatchBox(int arcU, int arcV, double margin, HyxMathBox& box, int makeBezier) const {
  box.SetExtremities(0, 0, 0, 0, 0, 0);
  const HyxKnotVector &u = _U.Knots(), &v = _V.Knots();
  const bool refinesU = makeBezier && NeedsBezierPoints(u, arcU), refinesV = makeBezier && NeedsBezierPoints(v, arcV);
  if (arcU < 1 || arcU > u.GetNumberOfArcs() || arcV < 1 || arcV > v.GetNumberOfArcs()) return 1;

  const bool isWeighted = IsRational() && (refinesU || refinesV);
  PatchCoefficients patch(*this, arcU, arcV, isWeighted);
  if (refinesU) patch.ChangeAlongU(ToBezier(u, arcU));
  if (refinesV) patch.ChangeAlongV(ToBezier(v, arcV));

  box.SetEmpty();
  for (int k = 0; k < patch.Size(); ++k) {
    const double weight = isWeighted ? patch[3][k] : 1;
    box.AddInside(HyxMathPoint(patch[0][k] / weight, patch[1][k] / weight, patch[2][k] / weight));
  }
  box.Inflate(margin);
  return 0;
}

int HyxMathNurbsBipar::IsClosed(double tolerance, int& closureU, int& closureV) const {
  closureU = -2;
  HyxFrFNurbsBiparCheck check(this);
  check.ActivateGlobalLengthCheck(tolerance);
  if (const int status = check.Run()) return status;
  check.GetClosureDiagnostic(closureU, closureV);
  return 0;
}
