// What is read off the patches of a bipar: equations, boxes, closure.
#include "HyxArcCoefficients.h"
#include "HyxFrFNurbsBiparCheck.h"
#include "HyxMathBox.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathPolynomXY.h"
#include <array>

namespace {

// Arcs are counted from 1. The weights are left out when the caller does not need them.
HyxArcCoefficients PatchOf(const HyxMathNurbsBipar& bipar, int arcU, int arcV, bool isWeighted) {
  return {bipar.GetControlPoints(), isWeighted ? bipar.GetWeights() : nullptr,
          HyxGridRange::OfArc(*bipar.GetKnotVectorU(), arcU), HyxGridRange::OfArc(*bipar.GetKnotVectorV(), arcV)};
}

}

// Gets the polynomials of all patches, turns them into fractions if the bipar is rational, and
// joins them into one new function for each coordinate.
void HyxMathNurbsBipar::GetGlobalEquation(HyxMathFunctionXY*& x, HyxMathFunctionXY*& y, HyxMathFunctionXY*& z) const {
  const HyxKnotVector& u = _U.RequiredKnotVector();
  const HyxKnotVector& v = _V.RequiredKnotVector();
  const size_t patchCount = static_cast<size_t>(u.GetNumberOfArcs()) * v.GetNumberOfArcs();
  std::array<std::vector<HyxMathPolynomXY*>, 4> polynomials;
  polynomials.fill(std::vector<HyxMathPolynomXY*>(patchCount));
  GetEquations(polynomials[0].data(), polynomials[1].data(), polynomials[2].data(),
               IsRational() ? polynomials[3].data() : nullptr);

  // A bipar without a tolerance is accepted here and gets the default one.
  const HyxTolerance& tolerance = _Tolerance ? *_Tolerance : HyxGetDefaultTolerance();
  const auto coordinate = [&](int c) {
    std::vector<HyxMathFunctionXY*> patches(polynomials[c].begin(), polynomials[c].end());
    if (IsRational()) {
      // Just the fractions of x own the denominators, so that each has a single owner; y and z
      // point to the same ones and depend on x staying alive.
      const bool ownsDenominator = c == 0;   // the three coordinates share it
      for (size_t k = 0; k < patchCount; ++k) {
        patches[k] = new HyxMathFractionXYDel(patches[k], polynomials[3][k], tolerance, GetSoftwareConfiguration(),
                                              ownsDenominator);
      }
    }
    return new HyxMathPiecewiseXYDel(u.GetNumberOfArcs(), u.GetKnots(), v.GetNumberOfArcs(), v.GetKnots(),
                                     patches.data(), nullptr, nullptr);
  };
  x = coordinate(0);
  y = coordinate(1);
  z = coordinate(2);
}

// Each array passed in needs room for one pointer per patch, and each entry is a new polynomial.
// Arcs in V run fastest: with three of them, the patch at arcU 2, arcV 1 is entry 3.
void HyxMathNurbsBipar::GetEquations(HyxMathPolynomXY** x, HyxMathPolynomXY** y, HyxMathPolynomXY** z,
                                     HyxMathPolynomXY** w) const {
  const HyxKnotVector& u = _U.RequiredKnotVector();
  const HyxKnotVector& v = _V.RequiredKnotVector();
  if (!x || !y || !z) HyxQelnull();
  // Weights take part only when the caller asks for w and the bipar has them.
  const bool isWeighted = w && IsRational();
  const auto polynomial = [&](const double* coefficients) {
    return new HyxMathPolynomXY(u.GetDegree(), v.GetDegree(), coefficients);
  };
  size_t written = 0;
  for (int arcU = 1; arcU <= u.GetNumberOfArcs(); ++arcU) {
    for (int arcV = 1; arcV <= v.GetNumberOfArcs(); ++arcV) {
      HyxArcCoefficients patch = PatchOf(*this, arcU, arcV, isWeighted);
      // The two conversions work on the same coefficients one after the other, and both are needed
      // before the patch is a polynomial in u and v.
      patch.ToPowers(HyxArcCoefficients::AlongV, v, arcV);
      patch.ToPowers(HyxArcCoefficients::AlongU, u, arcU);
      x[written] = polynomial(patch[0]);
      y[written] = polynomial(patch[1]);
      z[written] = polynomial(patch[2]);
      if (w) w[written] = polynomial(isWeighted ? patch[HyxArcCoefficients::weightAxis] : nullptr);
      ++written;
    }
  }
}

// The box of the control points encloses the patch when the weights are positive. The Bezier
// points of the same patch give a box that is no larger, at the cost of a conversion.
int HyxMathNurbsBipar::PatchBox(int arcU, int arcV, double margin, HyxMathBox& box, int makeBezier) const {
  // Set at once so that a refused arc still leaves a defined box.
  box.SetExtremities(0, 0, 0, 0, 0, 0);
  const HyxKnotVector& u = _U.RequiredKnotVector();
  const HyxKnotVector& v = _V.RequiredKnotVector();
  const bool refinesU = makeBezier && HyxNeedsBezierPoints(u, arcU);
  const bool refinesV = makeBezier && HyxNeedsBezierPoints(v, arcV);
  if (arcU < 1 || arcU > u.GetNumberOfArcs() || arcV < 1 || arcV > v.GetNumberOfArcs()) return 1;

  // Without a conversion the points are boxed as they stand, so the weights are loaded only if at
  // least one direction is converted.
  HyxArcCoefficients patch = PatchOf(*this, arcU, arcV, refinesU || refinesV);
  if (refinesU) patch.ToBezier(HyxArcCoefficients::AlongU, u, arcU);
  if (refinesV) patch.ToBezier(HyxArcCoefficients::AlongV, v, arcV);
  box = patch.GetBox(margin);
  return 0;
}

// The length check must be switched on before Run, and the diagnosis is read only after a run that
// returned 0. Otherwise the status is returned and closureU stays at NotChecked.
int HyxMathNurbsBipar::IsClosed(double tolerance, int& closureU, int& closureV) const {
  closureU = HyxFrFNurbsBiparCheck::NotChecked;
  HyxFrFNurbsBiparCheck check(this);
  check.ActivateGlobalLengthCheck(tolerance);
  if (const int status = check.Run()) return status;
  check.GetClosureDiagnostic(closureU, closureV);
  return 0;
}
