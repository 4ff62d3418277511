// A multi-form becomes geometry of a model.
#include "../Knots/HyxKnotDraft.h"
#include "HyxCrvLimits.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathSetOfPoints.h"
#include "HyxPNurbs.h"
#include "HyxQelValidObject.h"
#include "HyxRemoveOnError.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

namespace {

// How far outside the limits of its surface, in ParametricEpsilon, a control point of a new curve is still moved onto
// them.
constexpr double pullingReach = 10;

// The nearer end of the interval when x lies outside it but within reach; else x.
double PulledInside(double x, double low, double high, double reach) {
  // With a low end of 0 and a reach of 0.01, -0.004 becomes 0 but -0.5 stays, since a point that
  // far out isn't a matter of rounding.
  if (x < low && low - x <= reach) return low;
  if (x > high && x - high <= reach) return high;
  return x;
}

// The last knot, from 0, that lies before t or within the epsilon behind it.
int KnotReachedBy(const HyxKnotVector& vector, double t) {
  // With knots 0, 1, 2 and an epsilon of 0.001, 0.9995 gives 1 and 0.5 gives 0. At the last knot
  // the answer is the number of arcs, which callers must fold before using it as an arc. A value
  // further before the first knot than the epsilon would give -1.
  const auto knots = vector.Knots();
  const auto firstBehind = std::ranges::upper_bound(knots, t + vector.GetTolerance().ParametricEpsilon());
  return static_cast<int>(firstBehind - knots.begin()) - 1;
}

// The period of the knots that begins with the knot `start`, which counts from 0 and on through all periods.
HyxKnotVector PeriodFrom(const HyxKnotVector& vector, int start) {
  const double period = vector.Knots().back() - vector.Knots().front();
  std::vector<double> knots;
  std::vector<int> multiplicities;
  // One knot more than there are arcs, as the last closes the period. From the knots 0, 1, 3, 4
  // and a start of 2 come 3, 4, 5, 7.
  for (int i = 0; i <= vector.GetNumberOfArcs(); ++i) {
    const HyxFoldedIndex knot(start + i, vector.GetNumberOfArcs());
    knots.push_back(vector.Knots()[knot.index] + static_cast<double>(knot.turns) * period);
    multiplicities.push_back(vector.Multiplicities()[knot.index]);
  }
  return HyxMakeKnotVector(vector.GetDegree(), true, knots, multiplicities, vector.GetTolerance());
}

}

// One form as geometry takes it.
struct HyxMathNurbsMultiForm::Definition {
  Definition(const HyxMathNurbsMultiForm& forms, int form)   // from 0
      : knots(forms.KnotsWithOffset(*forms._Tolerance)), isRational(forms.IsRational()) {
    forms.CheckForm(form);
    // GetOneControlPoint and GetOneWeight count forms from 1, hence form + 1.
    for (int i = 1; i <= knots.GetNumberOfControlPoints(); ++i) {
      points.AddPoint(forms.GetOneControlPoint(i, form + 1));
      if (isRational) weights.push_back(forms.GetOneWeight(i, form + 1));
    }
  }

  // The pointer is good only as long as this object lives.
  const double* Weights() const { return isRational ? weights.data() : nullptr; }
  // For a curve on a surface: x and y are the surface parameters, and z is dropped.
  std::vector<double> UvPairs() const {
    std::vector<double> pairs;
    for (int i = 0; i < points.GetNumberOfPoints(); ++i)
      pairs.insert(pairs.end(), {points.GetPoint(i).x, points.GetPoint(i).y});
    return pairs;
  }

  HyxKnotVector knots;
  int isRational;
  HyxMathSetOfPoints points;
  std::vector<double> weights;
};

// The seam moves in a copy, so converting leaves this multi-form unchanged.
HyxMathNurbsMultiForm::Definition HyxMathNurbsMultiForm::DefinitionOf(int form) const {
  if (!HasLimitsBeyondSeam()) return {*this, form};
  HyxMathNurbsMultiForm moved(*this);
  moved.MoveSeamToLimits();
  return {moved, form};
}

// Makes the period begin at or before the lower limit and reach the upper one, so that the limits
// no longer cross the seam. Parameters keep their values, and so the limits stay valid.
void HyxMathNurbsMultiForm::MoveSeamToLimits() {
  if (!HasLimitsBeyondSeam()) return;
  const double front = _KnotVector->Knots().front();
  const double back = _KnotVector->Knots().back();
  const double period = back - front;
  const auto [low, high] = std::minmax(_Limits[0], _Limits[1]);
  const HyxFoldedIndex arcOfLow(_KnotVector->SearchArcFromParameter(low) - 1, _KnotVector->GetNumberOfArcs());
  const int turns = static_cast<int>(arcOfLow.turns);
  // Rounding in the subtraction could leave the value just outside the period.
  const double lowInPeriod = std::clamp(low - turns * period, front, back);
  const double beforeLow = lowInPeriod - _KnotVector->Knots()[KnotReachedBy(*_KnotVector, lowInPeriod)];
  // A period that begins at the knot before the lower limit may end too early. With knots 0, 1, 3,
  // 4 and limits 3.5 and 7.25 it would run from 3 to 7. As 3.75 + 0.5 exceeds 4, a knot is
  // inserted at 3.5, and the period runs to 7.5.
  if (high - low + beforeLow > period + _Tolerance->ParametricEpsilon()) KnotInsertion(lowInPeriod, 1, 0);

  // Computed after the insertion, which may have added an arc and shifted the numbers of the
  // knots.
  const int start = turns * _KnotVector->GetNumberOfArcs() + KnotReachedBy(*_KnotVector, lowInPeriod);
  const int firstArc = HyxFoldedIndex(start, _KnotVector->GetNumberOfArcs()).index;
  // Must be read before the knot vector is replaced, as it belongs to the old numbering.
  const int firstVertex = _KnotVector->GetFlatKnots().firstVertex[firstArc];
  _KnotVector = PeriodFrom(*_KnotVector, start);
  _IndexOffset -= start;   // arcs keep their numbers
  // The place of the first form's point in its row. Rotating by it moves whole rows, so the forms
  // stay side by side and the weights stay with their points.
  const size_t newFirst = Position(firstVertex + 1, 1);
  std::rotate(_ControlPoints.begin(), _ControlPoints.begin() + newFirst, _ControlPoints.end());
  if (IsRational()) std::rotate(_Weights.begin(), _Weights.begin() + newFirst, _Weights.end());
}

HyxNurbsCurve* HyxMathNurbsMultiForm::ConvertToNurbsCurve(HyxGeoFactory* factory) const {
  return ConvertToNthNurbsCurve(factory, 0);
}

// Counts forms from 0.
HyxNurbsCurve* HyxMathNurbsMultiForm::ConvertToNthNurbsCurve(HyxGeoFactory* factory, int form) const {
  HyxGeoFactoryProtected* const creator = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const Definition made = DefinitionOf(form);
  HyxNurbsCurve* const curve =
      creator->CreateNurbsCurve(made.knots, made.isRational, made.points, made.Weights(), HyxParameterizationNew);
  if (HasLimits()) HyxRemoveOnError(*creator, curve, [&] { Relimit(curve); });
  return curve;
}

void HyxMathNurbsMultiForm::SetGlobalNurbsCurve(HyxNurbsCurve* curve, HyxParameterizationOption option) const {
  // Made before the curve is touched, so that an error here leaves the curve as it was.
  const Definition form = DefinitionOf(0);
  HyxQelValidObject(curve);
  curve->SetDefinition(form.knots, form.isRational, form.points, form.Weights(), option);
  if (HasLimits()) Relimit(curve);
}

HyxPNurbs* HyxMathNurbsMultiForm::ConvertToPNurbs(HyxGeoFactory* factory, HyxSurface* surface) const {
  HyxGeoFactoryProtected* const creator = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  Definition form = DefinitionOf(0);
  double low[2], high[2];
  HyxRequired(surface).GetLimits().GetExtremities(low[0], low[1], high[0], high[1]);
  const double reach = pullingReach * _Tolerance->ParametricEpsilon();
  std::vector<double> pairs = form.UvPairs();
  // The pairs alternate, so an even i is the first surface parameter and an odd one the second.
  for (size_t i = 0; i < pairs.size(); ++i) pairs[i] = PulledInside(pairs[i], low[i % 2], high[i % 2], reach);

  HyxPNurbs* const curve =
      creator->CreatePNurbs(form.knots, form.isRational, pairs.data(), form.Weights(), surface, HyxParameterizationNew);
  if (HasLimits()) HyxRemoveOnError(*creator, curve, [&] { Relimit(curve); });
  return curve;
}

// The curve stays on its surface. Unlike in ConvertToPNurbs, control points aren't pulled onto the
// limits of the surface.
void HyxMathNurbsMultiForm::SetGlobalPNurbs(HyxPNurbs* curve, HyxParameterizationOption option) const {
  const Definition form = DefinitionOf(0);
  HyxQelValidObject(curve);
  curve->SetDefinition(form.knots, form.isRational, form.UvPairs().data(), form.Weights(), curve->GetSurface(), option);
  if (HasLimits()) Relimit(curve);
}

// The limits are values in the parameterization of this multi-form, so they are tied to the
// curve's own reference.
void HyxMathNurbsMultiForm::Relimit(HyxCurve* curve) const {
  const HyxCrvParamReference* const reference = HyxRequired(curve).GetParamReference();
  double low, high;
  GetLimits(low, high);
  curve->SetLimits(HyxCrvLimits(low, high, reference));
}
