// Multi-forms made from something else: geometry, point sets, a bipar, or one form of several.
#include "../Knots/HyxKnotDraft.h"
#include "HyxBezierEnd.h"
#include "HyxCrvLimits.h"
#include "HyxFrFUtiPolynomialBasis.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxNurbsSurface.h"
#include "HyxPNurbs.h"
#include "HyxQelVersionLevel.h"
#include "HyxRefuseInput.h"
#include "HyxSurParam.h"

namespace {

HyxSoftwareConfiguration* InheritedConfiguration(const HyxMathNurbsBipar* bipar) {
  HyxSoftwareConfiguration* const configuration = HyxRequired(bipar).GetSoftwareConfiguration();
  return GetQelLevel(configuration, "") >= HyxQelVersionLevel_NurbsMultiForm_UseBiparConfig ? configuration : nullptr;
}

// Points of up to three coordinates give one form, and longer ones a form for each three coordinates.
int DimensionOf(const HyxMathSetOfPointsND& set) { return std::min(set.GetDimension(), 3); }
int FormCountOf(const HyxMathSetOfPointsND& set) { return std::max(set.GetDimension() / 3, 1); }

// The first points of a set, each cut into a vector for each form, stored as control points are. Coordinates from
// `dimension` on are 0.
std::vector<HyxMathVector> CutIntoForms(const HyxMathSetOfPointsND& set, int pointCount, int dimension, int formCount) {
  std::vector<HyxMathVector> vectors;
  std::vector<double> values(std::max(set.GetDimension(), 3));
  for (int i = 0; i < pointCount; ++i) {
    set.GetPoint(i, values.data());
    std::fill(values.begin() + dimension, values.end(), 0);
    for (int j = 0; j < formCount; ++j) vectors.emplace_back(values[3 * j], values[3 * j + 1], values[3 * j + 2]);
  }
  return vectors;
}

// Raises the multiplicities so that each arc is a Bezier arc, which shares only its end points with its neighbours.
HyxKnotVector BezierKnots(HyxKnotVector knots) {
  const int degree = knots.GetDegree();
  for (int rank = 2; rank < knots.GetNumberOfKnots(); ++rank) knots.SetKnotMultiplicity(rank, degree);
  if (knots.IsPeriodic()) knots.SetKnotMultiplicity(1, degree + 1);
  return knots;
}

// The control points of Bezier arcs. Each end of an arc sets its value, then one neighbour for each derivative. Where
// the degree is too low for the neighbours of both ends the later one wins, but never over a value. It must not be so
// high that points between them are left over.
std::vector<HyxMathPoint> BezierPoints(const HyxKnotVector& knots, int formCount,
                                       const std::vector<HyxMathVector>& values,
                                       const std::vector<HyxMathVector>& first,
                                       const std::vector<HyxMathVector>& second) {
  const int p = knots.GetDegree();
  std::vector<HyxMathPoint> points(static_cast<size_t>(knots.GetNumberOfControlPoints()) * formCount);
  const auto setEnd = [&](int knot, int inwards, double length) {
    for (int j = 0; j < formCount; ++j) {
      const size_t given = static_cast<size_t>(knot) * formCount + j;
      const auto point = [&](int rank) -> HyxMathPoint& {
        return points[static_cast<size_t>(knot * p + rank * inwards) * formCount + j];
      };
      if (knot == 0 || inwards < 0) point(0) = HyxMathO + values[given];
      if (p == 1) continue;
      const HyxMathVector secondOrZero = second.empty() ? HyxMathVector() : second[given];
      const auto end = HyxBezierEnd(values[given], first[given], secondOrZero, p, inwards * length);
      point(1) = end[1];
      if (!second.empty() && p > 2) point(2) = end[2];   // that of a quadratic arc is its other end
    }
  };
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
    const double length = knots.Knots()[arc + 1] - knots.Knots()[arc];
    setEnd(arc, 1, length);
    setEnd(arc + 1, -1, length);
  }
  return points;
}

// The same knots, clamped, with two continuous derivatives at the inner ones.
HyxKnotVector TwiceContinuousKnots(const HyxKnotVector& knots, const HyxTolerance& tolerance) {
  const int degree = knots.GetDegree();
  std::vector<int> multiplicities(knots.GetNumberOfKnots(), degree - 2);
  multiplicities.front() = degree + 1;
  multiplicities.back() = degree + 1;
  HyxKnotVector smooth = HyxMakeKnotVector(degree, false, knots.Knots(), multiplicities, tolerance);
  smooth.SetRightIndexOffset(knots.GetRightIndexOffset());
  smooth.SetOriginalDegree(knots.GetOriginalDegree());
  return smooth;
}

// The coordinates of the n points of a set: coordinate c of point i has the index c * n + i.
std::vector<double> ByCoordinate(const HyxMathSetOfPointsND& set) {
  const size_t n = set.GetNumberOfPoints();
  std::vector<double> point(set.GetDimension());
  std::vector<double> values(n * point.size());
  for (size_t i = 0; i < n; ++i) {
    set.GetPoint(static_cast<int>(i), point.data());
    for (size_t c = 0; c < point.size(); ++c) values[c * n + i] = point[c];
  }
  return values;
}

// The derivatives of the spline through the points, in the order of ByCoordinate. A periodic set of three points only
// goes there and back again, which is too short for the set to close its spline. The closed spline has the middle slope
// at all three points.
std::vector<double> SplineTangents(const HyxMathSetOfPointsND& set, const double* parameters) {
  std::vector<double> tangents(static_cast<size_t>(set.GetNumberOfPoints()) * set.GetDimension());
  set.ComputeTangents(parameters, tangents.data());
  if (set.IsPeriodic() && set.GetNumberOfPoints() == 3) {
    for (size_t middle = 1; middle < tangents.size(); middle += 3) {
      tangents[middle - 1] = tangents[middle];
      tangents[middle + 1] = tangents[middle];
    }
  }
  return tangents;
}

}

// The source is asked for pointOf(i, j) and weightOf(i, j): control point i of form j, both from 1.
void HyxMathNurbsMultiForm::Gather(const HyxKnotVector* knots, int dimension, int formCount, bool isRational,
                                   auto pointOf, auto weightOf) {
  const int count = HyxRequired(knots).GetNumberOfControlPoints();
  CheckShape(dimension, formCount);
  TakeKnotsAndOffset(CopyOnTolerance(*knots));
  _Dimension = dimension;
  _NumberOfForms = formCount;
  _ControlPoints.resize(static_cast<size_t>(count) * formCount);
  _Weights.resize(isRational ? _ControlPoints.size() : 0);
  for (int i = 1; i <= count; ++i) {
    for (int j = 1; j <= formCount; ++j) {
      _ControlPoints[Position(i, j)] = pointOf(i, j);
      if (isRational) _Weights[Position(i, j)] = weightOf(i, j);
    }
  }
}

// The grid is a surface or a bipar; pointAt(u, v) reads it.
void HyxMathNurbsMultiForm::GatherGrid(const auto& grid, int direction, auto pointAt) {
  const bool isAlongU = direction == HyxMathNurbsBipar::AlongU;
  const HyxKnotVector* const u = grid.GetKnotVectorU();
  const HyxKnotVector* const v = grid.GetKnotVectorV();
  const int formCount = HyxRequired(isAlongU ? v : u).GetNumberOfControlPoints();
  const auto pointOf = [&](int i, int j) { return isAlongU ? pointAt(i, j) : pointAt(j, i); };
  const auto weightOf = [&](int i, int j) { return isAlongU ? grid.GetOneWeight(i, j) : grid.GetOneWeight(j, i); };
  Gather(isAlongU ? u : v, 3, formCount, grid.IsRational(), pointOf, weightOf);
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, int direction,
                                             const HyxNurbsSurface* surface, const HyxSurLimits*,
                                             const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  GatherGrid(HyxRequired(surface), direction, [&](int u, int v) {
    HyxMathPoint point;
    surface->GetOneControlPoint(u, v, point);
    return point;
  });
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints** sets,
                                             int isRational, const HyxKnotVector* knots, int dimension, int formCount,
                                             const double* weights, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  if (!sets || !knots || (isRational && !weights)) HyxQelnull();
  CheckShape(dimension, formCount);
  const int count = HyxRequired(sets[0]).GetNumberOfPoints();
  if (count < knots->GetNumberOfControlPoints())
    HyxRefuseInput("HyxMathNurbsMultiForm", "GeoObIntPointCount", count, knots->GetNumberOfControlPoints());
  for (int j = 1; j < formCount; ++j)
    if (HyxRequired(sets[j]).GetNumberOfPoints() != count) Refuse();
  const auto pointOf = [&](int i, int j) { return sets[j - 1]->GetPoint(i - 1); };
  const auto weightOf = [&](int i, int j) { return weights[static_cast<size_t>(j - 1) * count + i - 1]; };
  Gather(knots, dimension, formCount, isRational, pointOf, weightOf);
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxCurve* curve,
                                             const HyxCrvLimits* limits, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  const auto gather = [&]<class Point>(const auto* nurbs, int dimension, Point point, auto convert) {
    const auto pointOf = [&](int i, int) {
      nurbs->GetOneControlPoint(i, point);
      return convert(point);
    };
    const auto weightOf = [&](int i, int) { return nurbs->GetOneWeight(i); };
    Gather(nurbs->GetKnotVector(), dimension, 1, nurbs->IsRational(), pointOf, weightOf);
  };
  if (HyxRequired(curve).IsATypeOf(HyxNurbsCurveType)) {
    gather(static_cast<const HyxNurbsCurve*>(curve), 3, HyxMathPoint(), std::identity());
  } else if (curve->IsATypeOf(HyxPNurbsType)) {
    const auto asPoint = [](const HyxSurParam& uv) { return HyxMathPoint(uv.GetParamU(), uv.GetParamV(), 0); };
    gather(static_cast<const HyxPNurbs*>(curve), 2, HyxSurParam(), asPoint);
  } else {
    HyxRefuseInput("HyxMathNurbsMultiForm", "GeoObIntNoNurbs", curve->IsA());
  }

  if (!limits) return;
  double ends[2];
  limits->GetExtremities(ends[0], ends[1]);
  ActiveSplit(ends, 0);
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxKnotVector* knots,
                                             const HyxMathSetOfPointsND* points, const HyxMathSetOfPointsND* first,
                                             const HyxMathSetOfPointsND* second, int smooth,
                                             const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  if (!knots || !points || !first) HyxQelnull();
  _Dimension = DimensionOf(*points);
  _NumberOfForms = FormCountOf(*points);
  _IndexOffset = knots->GetIndexOffset();
  const auto atKnots = [&](const HyxMathSetOfPointsND* set) {
    if (!set) return std::vector<HyxMathVector>();
    if (set->GetNumberOfPoints() < knots->GetNumberOfKnots() || set->GetDimension() < _Dimension * _NumberOfForms)
      Refuse();
    return CutIntoForms(*set, knots->GetNumberOfKnots(), _Dimension * _NumberOfForms, _NumberOfForms);
  };

  HyxKnotVector bezier = BezierKnots(CopyOnTolerance(*knots));
  // The knot vector counts its control points in 16 bits, which must be enough.
  if (bezier.GetNumberOfControlPoints() != bezier.GetDegree() * bezier.GetNumberOfArcs() + 1) Refuse();
  // The derivatives decide a cubic, or a quintic. A higher degree holds the same curves.
  const int mostDecided = second ? 5 : 3;
  HyxKnotVector decided = bezier;
  if (decided.GetDegree() > mostDecided) decided.SetDegree(mostDecided);
  std::vector<HyxMathPoint> controlPoints =
      BezierPoints(decided, _NumberOfForms, atKnots(points), atKnots(first), atKnots(second));
  SetNewControlPoints(std::move(decided), std::move(controlPoints), {});
  if (bezier.GetDegree() > mostDecided) Elevate(std::move(bezier));

  if (!smooth || knots->GetNumberOfArcs() == 1) return;
  const HyxKnotVector smoothKnots = TwiceContinuousKnots(*_KnotVector, tolerance);
  ChangeKnotValuesAndMultiplicities(&smoothKnots, 1, 0, 0);
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathNurbsBipar* bipar,
                                             int direction, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  GatherGrid(HyxRequired(bipar), direction, [&](int u, int v) { return *bipar->GetOneControlPoint(u, v); });
  const bool isAlongU = direction == HyxMathNurbsBipar::AlongU;
  _IndexOffset = isAlongU ? bipar->GetIndexOffsetU() : bipar->GetIndexOffsetV();
  _IsLimited = isAlongU ? bipar->IsLimitedU() : bipar->IsLimitedV();
  if (!_IsLimited) return;
  if (isAlongU) bipar->GetLimitsU(_Limits[0], _Limits[1]);
  else bipar->GetLimitsV(_Limits[0], _Limits[1]);
}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(const HyxMathNurbsBipar* bipar, int direction,
                                             const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(InheritedConfiguration(bipar), bipar, direction, tolerance) {}

HyxMathNurbsMultiForm::HyxMathNurbsMultiForm(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPointsND* set,
                                             const double* parameters, const HyxTolerance& tolerance)
    : HyxMathNurbsMultiForm(configuration, tolerance) {
  const int count = HyxRequired(set).GetNumberOfPoints();
  std::vector<double> chosen(parameters ? 0 : count);
  if (!parameters) {
    set->InitializeParameters(chosen.data());
    parameters = chosen.data();
  }
  const std::vector<double> values = ByCoordinate(*set);
  const std::vector<double> derivatives = SplineTangents(*set, parameters);

  constexpr int continuity = 2;   // cubic
  HyxKnotVector knots(set->IsPeriodic(), count, parameters, continuity, 0, HyxGetDefaultTolerance());
  const std::unique_ptr<HyxMathPoint[]> points(
      GetHermitInterpolationResult(values.data(), derivatives.data(), count, &knots, set->GetDimension()));
  _Dimension = DimensionOf(*set);
  _NumberOfForms = FormCountOf(*set);
  std::vector<HyxMathPoint> controlPoints(
      points.get(), points.get() + static_cast<size_t>(knots.GetNumberOfControlPoints()) * _NumberOfForms);
  SetNewControlPoints(std::move(knots), std::move(controlPoints), {});
}

HyxMathNurbsMultiForm* HyxMathNurbsMultiForm::GetOneForm(int form) const {
  const HyxKnotVector& knots = RequiredKnotVector();
  CheckForm(form);
  auto one = std::make_unique<HyxMathNurbsMultiForm>(GetSoftwareConfiguration(), *_Tolerance);
  const auto pointOf = [&](int i, int) { return GetOneControlPoint(i, form + 1); };
  const auto weightOf = [&](int i, int) { return GetOneWeight(i, form + 1); };
  one->Gather(&knots, _Dimension, 1, IsRational(), pointOf, weightOf);
  return one.release();
}
