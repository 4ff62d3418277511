// Multi-forms that are lengthened at an end, put into geometry, and cut back.
#include "../Forms/HyxRefuseInput.h"
#include "../SplineMethods/HyxRefinement.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxQelVersionLevel.h"
#include <cfloat>

namespace {

// By how much rounding may grow on the way from an end arc to the new end. In a model of full size it then reaches the
// resolution.
constexpr double mostMagnification = 1e8;
// Curves don't need a knot if their points come back to within this share of the largest one. The cut that has left the
// knot near the end has rounded them a few times.
constexpr double roundingShare = 8 * DBL_EPSILON;

// One of the two ends of curves.
struct End {
  int KnotAt(int i) const { return isFirst ? i : knotCount - 1 - i; }   // counts from this end on, which is 0

  bool isFirst;
  int knotCount;
};

// The coarse knots that an end arc depends on besides its outer end, from its inner end on; as many as the degree.
std::vector<double> InnerKnots(const HyxRefinement& spaces, const End& end) {
  std::vector<double> inner;
  for (int i = 1; std::ssize(inner) < spaces.degree; ++i)
    inner.insert(inner.end(), spaces.coarse[end.KnotAt(i)], spaces.knots[end.KnotAt(i)]);
  inner.resize(spaces.degree);
  return inner;
}

// The polynomial of an arc that is much shorter than what is added to it drowns in rounding. So the knots near the end
// leave the coarse space, as far as the curves don't need them.
void TakeOutNearKnots(const End& end, double value, int formCount, HyxRefinement& spaces, HyxPolygons& polygons) {
  const double old = spaces.knots[end.KnotAt(0)];
  const double added = end.isFirst ? old - value : value - old;
  const double reach = added / std::pow(mostMagnification, 1.0 / spaces.degree);
  int most = 0;
  while (most < end.knotCount - 2 && std::abs(spaces.knots[end.KnotAt(most + 1)] - old) < reach) ++most;

  // The more knots go, the worse the curves fit; so halving finds how many can.
  const HyxPolygons all = polygons;
  int count = 0;
  while (count < most) {
    const int tried = (count + most + 1) / 2;
    HyxRefinement fewer = spaces;
    for (int i = 1; i <= tried; ++i) fewer.coarse[end.KnotAt(i)] = 0;
    std::optional<HyxPolygons> fit = fewer.CoarsenWithin(roundingShare, {all.points, all.weights, formCount});
    if (!fit) {
      most = tried - 1;
      continue;
    }
    count = tried;
    spaces = std::move(fewer);
    polygons = std::move(*fit);
  }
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
  HyxKnotVector(knots).SetKnotValue(knotRank, value);   // raises for a value that is no knot

  // With weights, x w, y w, z w and w are polynomials, and stay the same. Old configurations take the coordinates for
  // polynomials instead.
  const bool isHomogeneous = IsRational() && HasLevel(HyxQelVersionLevel_Nurbs_ParametricExtend_WorksForRational);
  HyxPolygons polygons{_ControlPoints, isHomogeneous ? _Weights : std::vector<double>()};
  HyxRefinement spaces(knots);
  const End end{knotRank == 1, knotCount};
  TakeOutNearKnots(end, value, _NumberOfForms, spaces, polygons);

  auto& [points, weights] = polygons;
  const std::vector<double> inner = InnerKnots(spaces, end);
  const double old = spaces.knots[end.KnotAt(0)];
  const int degree = spaces.degree, count = static_cast<int>(points.size()) / _NumberOfForms;
  for (int form = 1; form <= _NumberOfForms; ++form) {
    const auto positionOf = [&](int i) { return Position(end.isFirst ? degree + 1 - i : count - degree + i, form); };
    std::vector<HyxMathPoint> ofArc;
    std::vector<double> weightsOfArc;
    for (int i = 0; i <= degree; ++i) {
      const size_t at = positionOf(i);
      weightsOfArc.push_back(isHomogeneous ? weights[at] : 1);
      ofArc.push_back(weightsOfArc[i] * points[at]);
    }
    MoveEnd(ofArc, inner, old, value);
    if (isHomogeneous) MoveEnd(weightsOfArc, inner, old, value);
    for (int i = 0; i <= degree; ++i) {
      const size_t at = positionOf(i);
      const double weight = weightsOfArc[i];
      points[at] = 1 / weight * ofArc[i];
      if (isHomogeneous) weights[at] = weight;
      const bool isValid =
          weight >= HyxTolerance::RelativeEpsilon() && weight < HyxMathInfinite && IsFinite(points[at]);
      if (!isValid) return HyxMathSingular;
    }
  }
  spaces.knots[end.KnotAt(0)] = value;
  polygons = spaces.Refine({points, weights, _NumberOfForms});   // puts back what was taken out

  _KnotVector->SetKnotValue(knotRank, value);
  _ControlPoints = std::move(points);
  if (isHomogeneous) _Weights = std::move(weights);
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
