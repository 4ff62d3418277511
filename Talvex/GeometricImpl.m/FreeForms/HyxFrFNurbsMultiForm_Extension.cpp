// Multi-forms that are lengthened at an end, put into geometry, and cut back.
#include "../Forms/HyxRefuseInput.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxQelVersionLevel.h"

namespace {

// The knots that an end arc depends on besides its outer end, from its inner end on; as many as the degree.
std::vector<double> InnerKnots(const HyxKnotVector& knots, bool isFirstArc) {
  std::vector<double> inner;
  int knot = isFirstArc ? 1 : knots.GetNumberOfArcs() - 1;
  while (std::ssize(inner) < knots.GetDegree()) {
    inner.insert(inner.end(), knots.Multiplicities()[knot], knots.Knots()[knot]);
    knot += isFirstArc ? 1 : -1;
  }
  inner.resize(knots.GetDegree());
  return inner;
}

// Moves the outer end of an arc from one parameter to another, and keeps its polynomial. The values belong to the
// control points of the arc, from its inner end on. Each is the blossom (polar form) of the polynomial, which is linear
// in every knot; so one copy of the old end after the other is exchanged for the new one.
template <class T> void MoveEnd(std::vector<T>& values, const std::vector<double>& inner, double from, double to) {
  const int degree = static_cast<int>(inner.size());
  for (int copy = 1; copy <= degree; ++copy) {
    for (int i = degree; i >= copy; --i) {
      const double share = (to - inner[degree - i]) / (from - inner[degree - i]);
      values[i] = (1 - share) * values[i - 1] + share * values[i];
    }
  }
}

bool IsFinite(const HyxMathPoint& point) {
  return std::abs(point.x) < HyxMathInfinite && std::abs(point.y) < HyxMathInfinite &&
         std::abs(point.z) < HyxMathInfinite;
}

}

HyxMathDiagnostic HyxFrFNurbsMultiForm::ParametricExtend(int knotRank, double value) {
  const HyxKnotVector& knots = RequiredKnotVector();
  const int knotCount = knots.GetNumberOfKnots();
  if (knots.IsPeriodic() || (knotRank > 1 && knotRank < knotCount))
    HyxRefuseInput("HyxFrFNurbsMultiForm", "GeoObIntFixedKnot", knotRank, knotCount);
  const bool isFirst = knotRank == 1;
  const std::vector<double> inner = InnerKnots(knots, isFirst);
  const double old = isFirst ? knots.Knots().front() : knots.Knots().back();
  const int degree = knots.GetDegree(), count = knots.GetNumberOfControlPoints();
  const auto positionOf = [&](int i, int form) {
    return Position(isFirst ? degree + 1 - i : count - degree + i, form);
  };

  HyxKnotVector(knots).SetKnotValue(knotRank, value);   // raises for a value that is no knot

  // With weights, x w, y w, z w and w are polynomials, and stay the same. Old configurations take the coordinates for
  // polynomials instead.
  const bool isHomogeneous = IsRational() && HasLevel(HyxQelVersionLevel_Nurbs_ParametricExtend_WorksForRational);
  std::vector<HyxMathPoint> points = _ControlPoints;
  std::vector<double> weights = _Weights;
  for (int form = 1; form <= _NumberOfForms; ++form) {
    std::vector<HyxMathPoint> ofArc;
    std::vector<double> weightsOfArc;
    for (int i = 0; i <= degree; ++i) {
      const size_t at = positionOf(i, form);
      weightsOfArc.push_back(isHomogeneous ? _Weights[at] : 1);
      ofArc.push_back(weightsOfArc[i] * _ControlPoints[at]);
    }
    MoveEnd(ofArc, inner, old, value);
    if (isHomogeneous) MoveEnd(weightsOfArc, inner, old, value);
    for (int i = 0; i <= degree; ++i) {
      const size_t at = positionOf(i, form);
      const double weight = weightsOfArc[i];
      points[at] = 1 / weight * ofArc[i];
      if (isHomogeneous) weights[at] = weight;
      const bool isValid =
          weight >= HyxTolerance::RelativeEpsilon() && weight < HyxMathInfinite && IsFinite(points[at]);
      if (!isValid) return HyxMathSingular;
    }
  }
  _KnotVector->SetKnotValue(knotRank, value);
  _ControlPoints = std::move(points);
  _Weights = std::move(weights);
  return HyxMathSuccess;
}

void HyxFrFNurbsMultiForm::ExtrapolANurbsCurve(HyxNurbsCurve* curve) const {
  SetGlobalNurbsCurve(curve, HyxParameterizationKept);
}

void HyxFrFNurbsMultiForm::ExtrapolAPNurbs(HyxPNurbs* curve) const { SetGlobalPNurbs(curve, HyxParameterizationKept); }

void HyxFrFNurbsMultiForm::Desextrapol() {
  if (!HasLimits() || _IndexOffset == 0) return;
  const double ends[] = {_Limits[0], _Limits[1]};
  ActiveSplit(ends, 0);
  _IndexOffset = 0;
}
