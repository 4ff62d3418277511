// The class itself, and the bipars that are made from polynomials, points and multi-forms.
#include "HyxFrFNurbsBipar.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxFrFHomogenization.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxFrFUtiPolynomialBasis.h"
#include "HyxMathSetOfPoints.h"
#include "HyxPolynomialKnots.h"
#include <memory>

// Builds bipars from a checked grid of points, from polynomial coefficients, from one multi-form
// with knots for the other direction, or from several multi-forms. CheckedGrid guards the
// constructors that take points: the counts must equal what the knot vectors need, while the set
// may hold more than nU * nV points. Both ways through multi-forms fill the direction across the
// forms first and then let SetGlobal bring in the forms. SetMultiForms makes its inputs alike
// beforehand and joins them into one multi-form.
const HyxMathSetOfPoints* HyxFrFNurbsBipar::CheckedGrid(const HyxMathSetOfPoints* points, const HyxKnotVector* u,
                                                        const HyxKnotVector* v, int nU, int nV) {
  const int neededU = HyxRequired(u).GetNumberOfControlPoints(), neededV = HyxRequired(v).GetNumberOfControlPoints();
  const auto grid = [](int rows, int columns) { return HyxUnicodeString::Format("%d x %d", rows, columns); };
  if (nU != neededU || nV != neededV)
    HyxRefuseInput("HyxFrFNurbsBipar", "GeoObIntPointCount", grid(nU, nV), grid(neededU, neededV));
  if (HyxRequired(points).GetNumberOfPoints() < 1LL * nU * nV)
    HyxRefuseInput("HyxFrFNurbsBipar", "GeoObIntPointCount", points->GetNumberOfPoints(), grid(nU, nV));
  return points;
}

HyxFrFNurbsBipar::HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points,
                                   int isRational, const HyxKnotVector* u, const HyxKnotVector* v, int nU, int nV,
                                   const double* weights, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, CheckedGrid(points, u, v, nU, nV), isRational, u, v, nU, nV, weights,
                        tolerance) {}

HyxFrFNurbsBipar::HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, int patchCountU, int patchCountV,
                                   int degreeU, int degreeV, const double* coefficients, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, tolerance) {
  if (!coefficients) HyxQelnull();
  if (patchCountU < 1 || patchCountV < 1) Refuse();
  // Both knot vectors must stand before the conversion, which reads them, and before PointCount,
  // which sizes the copy below.
  _U._KnotVector = HyxPolynomialKnots(patchCountU, degreeU, tolerance);
  _V._KnotVector = HyxPolynomialKnots(patchCountV, degreeV, tolerance);
  const std::unique_ptr<HyxMathPoint[]> points(
      FromPolynomialBasisToNurbsBasis(&*_U._KnotVector, &*_V._KnotVector, coefficients, 0, 0));
  _ControlPoints.assign(points.get(), points.get() + static_cast<size_t>(_U.PointCount()) * _V.PointCount());
}

HyxFrFNurbsBipar::HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxMathNurbsMultiForm* forms,
                                   const HyxKnotVector* across, int direction, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, tolerance) {
  // Each form supplies one line of control points, so a vector across with 4 control points needs
  // exactly 4 forms.
  const int formCount = HyxRequired(forms).GetNumberOfForms(), needed = HyxRequired(across).GetNumberOfControlPoints();
  if (formCount != needed) HyxRefuseInput("HyxFrFNurbsBipar", "GeoObIntFormCount", formCount, needed);
  const bool runAlongU = direction == AlongU;
  (runAlongU ? _V : _U).TakeKnotsAndOffset(HyxKnotVector(*across));
  HyxMathNurbsBipar::SetGlobal(forms, runAlongU ? AlongU : AlongV);
  (runAlongU ? _U : _V)._IndexOffset = 0;
}

HyxFrFNurbsBipar::HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, HyxFrFNurbsMultiForm* forms, int count,
                                   int direction, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, tolerance) {
  SetMultiForms(forms, count, direction);
}

HyxFrFNurbsBipar::HyxFrFNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points, int nU,
                                   int nV, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, tolerance) {
  if (!points) HyxQelnull();
  if (nU < 2 || nV < 2) Refuse();
  _U._KnotVector = HyxKnotVector(nU - 1);
  _V._KnotVector = HyxKnotVector(nV - 1);
  // Called for its check of the set's size; the result isn't needed. Points beyond nU * nV are
  // ignored by the loop below.
  CheckedGrid(points, &*_U._KnotVector, &*_V._KnotVector, nU, nV);
  _U._KnotVector->SetTolerance(tolerance);
  _V._KnotVector->SetTolerance(tolerance);
  for (int k = 0; k < nU * nV; ++k) _ControlPoints.push_back(points->GetPoint(k));
}

void HyxFrFNurbsBipar::SetMultiForms(HyxFrFNurbsMultiForm* given, int count, int direction) {
  const HyxTolerance& tolerance = HyxRequired(_Tolerance);
  if (!given) HyxQelnull();
  if (count < 1) Refuse();
  // Works on the caller's own array, so the given multi-forms may be changed. The loops below rely
  // on its result: the knots of the first multi-form stand for all of them.
  HyxFrFHomogenization(given, count, nullptr, 0, nullptr, HyxSkillRun);

  const std::span<const HyxFrFNurbsMultiForm> multiForms(given, count);
  const HyxKnotVector& along = *multiForms.front().GetKnotVector();
  const bool isRational = std::ranges::any_of(multiForms, &HyxMathNurbsMultiForm::IsRational);
  int formCount = 0;
  for (const HyxFrFNurbsMultiForm& forms : multiForms) formCount += forms.GetNumberOfForms();
  std::vector<HyxMathPoint> points;
  std::vector<double> weights;
  // The form index runs fastest. With 2 and 3 forms, each i adds 5 points, so the first form of
  // the second multi-form has its point for i = 2 at index 5 + 2 = 7.
  for (int i = 1; i <= along.GetNumberOfControlPoints(); ++i) {
    for (const HyxFrFNurbsMultiForm& forms : multiForms) {
      for (int j = 1; j <= forms.GetNumberOfForms(); ++j) {
        points.push_back(forms.GetOneControlPoint(i, j));
        // One rational multi-form makes the whole rational. The others then get weight 1, which
        // leaves their shape as it is and keeps the weights in step with the points.
        if (isRational) weights.push_back(forms.IsRational() ? forms.GetOneWeight(i, j) : 1);
      }
    }
  }
  HyxMathNurbsMultiForm all(nullptr, tolerance);
  all.Set(points.data(), isRational, &along, 3, formCount, weights.data(), nullptr);
  all.SetIndexOffset(multiForms.front().GetIndexOffset());

  // Direction 1 lets the forms run along V, any other value along U.
  const bool runAlongU = direction != 1;
  HyxNurbsDirection across;
  // The joined forms become the control lines of one arc: 5 forms give the number 4 here. The
  // whole direction is replaced, so an offset or limit it had before goes too.
  across._KnotVector.emplace(tolerance, formCount - 1);
  (runAlongU ? _V : _U) = std::move(across);
  SetGlobal(&all, runAlongU ? AlongU : AlongV);
}

// Callers have no return after a refusal, so they count on this not coming back.
void HyxFrFNurbsBipar::Refuse(const char* file, int line) { HyxRefuseUnsuited("HyxFrFNurbsBipar", file, line); }
