/*
 * Holds several polygons over one common knot vector, with points and weights in flat arrays and
 * no weights when that array is empty. Set and assignment bring in a whole value, while
 * SetNewControlPoints takes over the result of a computation. Both ways of storing knots clear the
 * offset inside the knot vector, because the object keeps its own beside it. Tests of the weights
 * are left to the bipar, with the forms in the place of V.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathNurbsBipar.h"
#include "HyxNurbsArrays.h"
#include "HyxRefuseInput.h"

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(const HyxMathNurbsMultiForm& other)
    : HyxNurbsDirection(other), _Tolerance(other._Tolerance),
      _SoftwareConfiguration(HyxKeep(other.GetSoftwareConfiguration())), _Weights(other._Weights),
      _ControlPoints(other._ControlPoints), _Dimension(other._Dimension), _NumberOfForms(other._NumberOfForms) {
  // A knot vector refers to a tolerance of its own, so one that differs from that of the forms is
  // rebuilt to match.
  if (_KnotVector && &_KnotVector->GetTolerance() != _Tolerance) _KnotVector = CopyOnTolerance(*_KnotVector);
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxTolerance& tolerance)
    : _Tolerance(&tolerance), _SoftwareConfiguration(HyxKeep(configuration)) {}

HyxMathNurbsMultiForm& HyxMathNurbsMultiForm::operator=(const HyxMathNurbsMultiForm& other) {
  if (&other == this) return *this;
  // Set takes over the offset of the incoming knots when there were none before. Assignment keeps
  // the target's offset in either case, so it is saved here and put back.
  const int ownOffset = _IndexOffset;
  if (other._KnotVector) {
    Set(other.GetControlPoints(), other.IsRational(), other.GetKnotVector(), other._Dimension, other._NumberOfForms,
        other.GetWeights(), other._Tolerance);
  } else {
    _KnotVector.reset();
    _ControlPoints.clear();
    _Weights.clear();
    _Tolerance = other._Tolerance;
    _Dimension = other._Dimension;
    _NumberOfForms = other._NumberOfForms;
  }
  _IndexOffset = ownOffset;
  _IsLimited = other._IsLimited;
  if (_IsLimited) other.GetLimits(_Limits[0], _Limits[1]);
  return *this;
}

// Replaces the value but keeps the limits. The offset is taken from the knots only on the first
// fill, and a null tolerance means the present one.
void HyxMathNurbsMultiForm::Set(const HyxMathPoint* points, int isRational, const HyxKnotVector* knots, int dimension,
                                int formCount, const double* weights, const HyxTolerance* tolerance) {
  if (!points || !knots) HyxQelnull();
  CheckShape(dimension, formCount);
  if (!tolerance) tolerance = _Tolerance;
  const size_t count = static_cast<size_t>(knots->GetNumberOfControlPoints()) * formCount;
  // A count of 0 empties the weights below, so a rational flag without an array gives forms
  // without weights.
  const size_t weightCount = isRational && weights ? count : 0;
  HyxKnotVector copy = _KnotVector ? HyxLenientCopy(*knots) : HyxKnotVector(*knots, 1, 0, *tolerance);
  // Memory is reserved while the old value is still whole, so running out of it here leaves knots,
  // points and weights as they were.
  _ControlPoints.reserve(count);
  _Weights.reserve(weightCount);

  if (!_KnotVector) _IndexOffset = copy.GetIndexOffset();
  copy.SetIndexOffset(0);
  _KnotVector = std::move(copy);
  HyxOverwrite(_ControlPoints, points, count);
  HyxOverwrite(_Weights, weights, weightCount);
  _Tolerance = tolerance;
  _Dimension = dimension;
  _NumberOfForms = formCount;
}

// Refuses forms without weights, unlike the bipar's SetOneWeight, which ignores the call.
void HyxMathNurbsMultiForm::SetOneWeight(int i, int form, double weight) {
  if (_Weights.empty()) HyxQelnull();
  _Weights[Position(i, form)] = weight;
}

// A null array adds weights of 1 where there are none and keeps those already there.
void HyxMathNurbsMultiForm::SetWeights(const double* weights) {
  if (weights) HyxOverwrite(_Weights, weights, _ControlPoints.size());
  else _Weights.resize(_ControlPoints.size(), 1);
}

// Returns 1 with the weights kept if the check finds them unequal or cannot be made, otherwise 0.
int HyxMathNurbsMultiForm::RemoveWeights(int check) {
  if (check && IsRational()) {
    int verdict;
    const int status = CheckRationality(verdict);
    if (status != 0 || verdict != HyxMathNurbsBipar::AllWeightsEqual) return 1;
  }
  _Weights.clear();
  return 0;
}

int HyxMathNurbsMultiForm::CheckRationality(int& verdict) const {
  verdict = HyxMathNurbsBipar::NoWeights;
  const int count = RequiredKnotVector().GetNumberOfControlPoints();
  if (!IsRational()) return 0;
  // The forms stand where V does in a bipar, so WeightsVaryWithV means that each form has one
  // weight of its own.
  return HyxMathNurbsBipar::CheckRationality(_Weights.data(), count, _NumberOfForms, verdict,
                                             HyxTolerance::RelativeEpsilon());
}

// The arrays must match the new knots and the present number of forms, as nothing is compared
// here. Dimension, offset and limits stay.
void HyxMathNurbsMultiForm::SetNewControlPoints(HyxKnotVector&& knots, std::vector<HyxMathPoint>&& points,
                                                std::vector<double>&& weights) noexcept {
  _KnotVector = std::move(knots);
  _KnotVector->SetIndexOffset(0);
  _ControlPoints = std::move(points);
  _Weights = std::move(weights);
}

void HyxMathNurbsMultiForm::Refuse(const char* file, int line) {
  HyxRefuseUnsuited("HyxMathNurbsMultiForm", file, line);
}

void HyxMathNurbsMultiForm::CheckShape(int dimension, int formCount) {
  if (dimension < 1 || dimension > 3 || formCount < 1) Refuse();
}

// Forms are counted from 0, unlike the indices of a bipar: three forms are 0 to 2.
void HyxMathNurbsMultiForm::CheckForm(int form) const {
  if (form < 0 || form >= _NumberOfForms)
    HyxRefuseInput("HyxMathNurbsMultiForm", "GeoObIntNoSuchForm", form, 0, _NumberOfForms - 1);
}
