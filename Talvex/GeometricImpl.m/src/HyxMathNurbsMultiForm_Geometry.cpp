// A multi-form becomes geometry of a model.
#include "HyxCrvLimits.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathSetOfPoints.h"
#include "HyxQelValidObject.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

namespace {

// The nearer end of the interval when x lies outside it but within reach; else x.
double PulledInside(double x, double low, double high, double reach) {
  // With low 0, high 1 and reach 0.01, an x of -0.005 becomes 0, while -0.5 is returned unchanged:
  // this is not a clamp.
  if (x < low && low - x <= reach) return low;
  if (x > high && x - high <= reach) return high;
  return x;
}

}

// One form as geometry takes it.
struct HyxMathNurbsMultiForm::Definition {
  // The knots are built in the initializer list, before the form's number is checked, and need a
  // tolerance that is not null.
  Definition(const HyxMathNurbsMultiForm& forms, int form)   // from 0
      : knots(forms.KnotsWithOffset(*forms._Tolerance)), isRational(forms.IsRational()) {
    // Has to come before the loop, which reads points and weights by this number.
    forms.CheckForm(form);
    // The accessors count points and forms from 1, but `form` counts from 0: form 0 reads (1, 1),
    // (2, 1) and so on.
    for (int i = 1; i <= knots.GetNumberOfControlPoints(); ++i) {
      points.AddPoint(forms.GetOneControlPoint(i, form + 1));
      if (isRational) weights.push_back(forms.GetOneWeight(i, form + 1));
    }
  }

  // Null tells the receiver that there are no weights. Otherwise the pointer is valid only as long
  // as this Definition lives.
  const double* Weights() const { return isRational ? weights.data() : nullptr; }
  std::vector<double> UvPairs() const {
    std::vector<double> pairs;
    // Takes x as u and y as v, and drops z: the points (1, 2, 0) and (3, 4, 0) give 1, 2, 3, 4.
    for (int i = 0; i < points.GetNumberOfPoints(); ++i) pairs.insert(pairs.end(), {points.GetPoint(i).x, points.GetPoint(i).y});
    return pairs;
  }

  HyxKnotVector knots;
  int isRational;
  HyxMathSetOfPoints points;
  std::vector<double> weights;
};

HyxNurbsCurve* HyxMathNurbsMultiForm::ConvertToNurbsCurve(HyxGeoFactory* factory) const { return ConvertToNthNurbsCurve(factory, 0); }

HyxNurbsCurve* HyxMathNurbsMultiForm::ConvertToNthNurbsCurve(HyxGeoFactory* factory, int index) const {
  HyxGeoFactoryProtected* const creator = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const Definition form(*this, index);
  HyxNurbsCurve* const curve = creator->CreateNurbsCurve(form.knots, form.isRational, form.points, form.Weights(), HyxParameterizationNew);
  // The creation call takes no limits, so they are applied to the finished curve.
  if (HasLimits()) Relimit(curve);
  return curve;
}

void HyxMathNurbsMultiForm::SetGlobalNurbsCurve(HyxNurbsCurve* curve, HyxParameterizationOption option) const {
  // The new definition is complete before the curve is touched, so a refused form number leaves
  // the curve as it was.
  const Definition form(*this, 0);
  HyxQelValidObject(curve);
  curve->SetDefinition(form.knots, form.isRational, form.points, form.Weights(), option);
  if (HasLimits()) Relimit(curve);
}

HyxPNurbs* HyxMathNurbsMultiForm::ConvertToPNurbs(HyxGeoFactory* factory, HyxSurface* surface) const {
  HyxGeoFactoryProtected* const creator = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  Definition form(*this, 0);
  double low[2], high[2];
  HyxRequired(surface).GetLimits().GetExtremities(low[0], low[1], high[0], high[1]);
  const double reach = 10 * _Tolerance->ParametricEpsilon();
  std::vector<double> pairs = form.UvPairs();
  // Even positions are u and odd ones v: pairs[3] is the v of the second point and is held against
  // low[1] and high[1]. Points further out than `reach` go on unchanged.
  for (size_t i = 0; i < pairs.size(); ++i) pairs[i] = PulledInside(pairs[i], low[i % 2], high[i % 2], reach);

  HyxPNurbs* const curve = creator->CreatePNurbs(form.knots, form.isRational, pairs.data(), form.Weights(), surface, HyxParameterizationNew);
  if (HasLimits()) Relimit(curve);
  return curve;
}

void HyxMathNurbsMultiForm::SetGlobalPNurbs(HyxPNurbs* curve, HyxParameterizationOption option) const {
  const Definition form(*this, 0);
  HyxQelValidObject(curve);
  // The curve stays on its own surface, and the points are not pulled inside its limits as in
  // ConvertToPNurbs. The temporary from UvPairs lives until the call ends, so its data may be
  // passed directly.
  curve->SetDefinition(form.knots, form.isRational, form.UvPairs().data(), form.Weights(), curve->GetSurface(), option);
  if (HasLimits()) Relimit(curve);
}

void HyxMathNurbsMultiForm::Relimit(HyxCurve* curve) const {
  // Taken from the curve after its definition is set, so the limits refer to the parameterization
  // that it has now.
  const HyxCrvParamReference* const reference = HyxRequired(curve).GetParamReference();
  double low, high;
  GetLimits(low, high);
  curve->SetLimits(HyxCrvLimits(low, high, reference));
}
