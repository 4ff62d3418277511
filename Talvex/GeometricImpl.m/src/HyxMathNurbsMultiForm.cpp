/*
 * Keeps several forms over one knot vector, with the points of all of them in one flat array and
 * the weights in another that stays empty when there are none. Set, operator= and the overload
 * that takes rows all end in the same SetNewControlPoints, which replaces knots, points and
 * weights together. Limits are kept apart from these and, once set, take precedence over the ends
 * of the knot vector.
 */
#include "HyxMathNurbsMultiForm.h"
#include "HyxControlRows.h"
#include "HyxTalvexError.h"

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(const HyxMathNurbsMultiForm& other)
    : _Tolerance(other._Tolerance), _SoftwareConfiguration(HyxKeep(other.GetSoftwareConfiguration())), _Weights(other._Weights),
      _ControlPoints(other._ControlPoints), _KnotVector(other._KnotVector), _Dimension(other._Dimension), _IndexOffset(other._IndexOffset),
      _NumberOfForms(other._NumberOfForms), _IsLimited(other._IsLimited), _Limits{other._Limits[0], other._Limits[1]} {}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxTolerance& tolerance)
    : _Tolerance(&tolerance), _SoftwareConfiguration(HyxKeep(configuration)) {}

HyxMathNurbsMultiForm& HyxMathNurbsMultiForm::operator=(const HyxMathNurbsMultiForm& other) {
  if (&other == this) return *this;
  // Set copies no configuration, so this object keeps its own, and it leaves the limits alone,
  // which is why they follow separately.
  Set(other.GetControlPoints(), other.IsRational(), other.GetKnotVector(), other._Dimension, other._NumberOfForms, other.GetWeights(), other._Tolerance);
  _IsLimited = other._IsLimited;
  if (_IsLimited) other.GetLimits(_Limits[0], _Limits[1]);
  return *this;
}

void HyxMathNurbsMultiForm::GetLimits(double& low, double& high) const {
  // Without limits and without a knot vector both ends stay 0.
  low = high = 0;
  if (_IsLimited) low = _Limits[0], high = _Limits[1];
  else if (_KnotVector) low = _KnotVector->Knots().front(), high = _KnotVector->Knots().back();
}

void HyxMathNurbsMultiForm::Set(const HyxMathPoint* points, int isRational, const HyxKnotVector* knots, int dimension, int formCount,
                                const double* weights, const HyxTolerance* tolerance) {
  if (!points || !knots) HyxQelnull();
  // Every form has the same number of points: 5 control points and 3 forms make 15 entries to read
  // from `points`, and 15 from `weights` if they are used.
  const int count = knots->GetNumberOfControlPoints() * formCount;
  // Must be read before SetNewControlPoints, which fills _KnotVector and sets the offset in it to
  // 0. An object that already has knots keeps its own offset.
  const int offset = _KnotVector ? _IndexOffset : knots->GetIndexOffset();
  // The copies are complete before any member changes, so the arguments may point into this
  // object. A rational request with null weights gives a form without weights.
  SetNewControlPoints(HyxKnotVector(*knots), {points, points + count}, isRational && weights ? std::vector(weights, weights + count) : std::vector<double>());
  if (tolerance) _Tolerance = tolerance;
  _Dimension = dimension;
  _NumberOfForms = formCount;
  _IndexOffset = offset;
}

void HyxMathNurbsMultiForm::SetLimits(double low, double high) {
  _Limits[0] = low;
  _Limits[1] = high;
  _IsLimited = 1;
}

void HyxMathNurbsMultiForm::SetOneWeight(int i, int form, double weight) {
  if (_Weights.empty()) HyxQelnull();
  _Weights[Position(i, form)] = weight;
}

void HyxMathNurbsMultiForm::SetNewControlPoints(HyxKnotVector&& knots, std::vector<HyxMathPoint>&& points, std::vector<double>&& weights) noexcept {
  _KnotVector = std::move(knots);
  // The offset lives in _IndexOffset alone; the stored knots always count from 0.
  _KnotVector->SetIndexOffset(0);
  _ControlPoints = std::move(points);
  _Weights = std::move(weights);
}

void HyxMathNurbsMultiForm::SetNewControlPoints(HyxKnotVector&& knots, const HyxControlRows& rows) {
  // _NumberOfForms isn't updated here, so the rows must hold as many forms as the object does.
  SetNewControlPoints(std::move(knots), rows.GetControlPoints(), rows.GetWeights());
}

HyxControlRows HyxMathNurbsMultiForm::GetControlRows() const { return {_ControlPoints, _Weights, _NumberOfForms}; }

void HyxMathNurbsMultiForm::Refuse(const char* file, int line) {
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::ObjectCreationFailed, nullptr, file, line}, "HyxMathNurbsMultiForm");
}
