// The creators of Bezier curves and splines.
#include "HyxGeoFactoryProtected.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxTalvexError.h"
#include <array>
#include <memory>
#include <numeric>

namespace {

constexpr char splineName[] = "HyxSplineCurve";
constexpr char pSplineName[] = "HyxPSpline";

void Require(bool holds, const char* kind) {
  if (!holds) HyxTalvexInternalError::Raise(HyxTalvexInternalError::ObjectCreationFailed, kind);
}

std::unique_ptr<HyxMathPoint[]> PointsOf(const HyxMathSetOfPoints* set) {
  return std::unique_ptr<HyxMathPoint[]>(HyxRequired(set).GetPoints());
}

// Some coordinates of the points of a set, with the tangents and the parameters of the spline through them.
template <size_t Dimension> class Interpolation {
public:
  // `preferred` is null, or the same set seen with its vectors. Each of those vectors that has a length replaces the
  // computed tangent.
  Interpolation(const HyxMathSetOfPointsND& set, const std::array<int, Dimension>& coordinates,
                const double* givenParams, const char* kind, const HyxMathSetOfPointsNDWithVectors* preferred = nullptr)
      : nodes(Dimension, set.GetNumberOfPoints()), params(set.GetNumberOfPoints()) {
    const size_t count = params.size();
    const size_t dimension = set.GetDimension();
    Require(dimension >= Dimension && count >= 2, kind);
    for (const int coordinate : coordinates) Require(0 <= coordinate && coordinate < set.GetDimension(), kind);

    if (givenParams) params.assign(givenParams, givenParams + count);
    else set.InitializeParameters(params.data());
    std::vector<double> tangents(dimension * count);
    std::vector<double> row(dimension);
    set.ComputeTangents(params.data(), tangents.data());

    for (int i = 0; i < set.GetNumberOfPoints(); ++i) {
      set.GetPoint(i, row.data());
      const Values point = Pick(row.data(), coordinates);
      Values tangent = Pick(tangents.data() + i, coordinates, count);
      if (preferred) {
        preferred->GetVector(i, row.data());
        if (const Values own = Pick(row.data(), coordinates); !IsNullAt(point, own)) tangent = own;
      }
      nodes.AddPointWithVector(point.data(), tangent.data());
    }
    nodes.SetPeriodic(set.IsPeriodic());
  }

  HyxMathSetOfPointsNDWithVectors nodes;
  std::vector<double> params;

private:
  using Values = std::array<double, Dimension>;

  // The chosen coordinates, from an array in which one coordinate follows the other at a distance of `stride`.
  static Values Pick(const double* all, const std::array<int, Dimension>& coordinates, size_t stride = 1) {
    Values values;
    std::ranges::transform(coordinates, values.begin(), [&](int coordinate) { return all[coordinate * stride]; });
    return values;
  }

  // Whether a vector is too short to give a direction. The bound grows with the distance of its point from the origin.
  static bool IsNullAt(const Values& point, const Values& vector) {
    const auto square = [](const Values& values) {
      return std::inner_product(values.begin(), values.end(), values.begin(), 0.0);
    };
    const double least = HyxGetDefaultTolerance().NullVectorLength();
    return square(vector) < least * least * (1 + square(point));
  }
};

}

// Bezier curves

HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(int pointCount, int arcCount, const int* degrees,
                                                          const HyxMathPoint* points) {
  if (arcCount > 0 && !degrees) HyxQelnull();
  return CreateBezierCurveBasic(pointCount, arcCount, degrees, points);
}

HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(int pointCount, int degree, const HyxMathPoint* points) {
  if (degree < 1) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidInputValueLargerThanI, "Degree", 0);
  const int arcCount = (std::max(pointCount, 1) - 1) / degree;
  return CreateBezierCurveBasic(pointCount, arcCount, std::vector<int>(arcCount, degree).data(), points);
}

HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(int pointCount, const HyxMathPoint* points) {
  const int degree = std::max(pointCount, 1) - 1;
  return CreateBezierCurveBasic(pointCount, 1, &degree, points);
}

HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(const HyxMathSetOfPoints* set, int arcCount,
                                                          const int* degrees) {
  const auto points = PointsOf(set);
  return CreateBezierCurve(set->GetNumberOfPoints(), arcCount, degrees, points.get());
}

HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(const HyxMathSetOfPoints* set, int degree) {
  const auto points = PointsOf(set);
  return CreateBezierCurve(set->GetNumberOfPoints(), degree, points.get());
}

HyxBezierCurve* HyxGeoFactoryProtected::CreateBezierCurve(const HyxMathSetOfPoints* set) {
  const auto points = PointsOf(set);
  return CreateBezierCurve(set->GetNumberOfPoints(), points.get());
}

// Splines

HyxSplineCurve* HyxGeoFactoryProtected::CreateSplineCurve(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents,
                                                          const double* params) {
  Require(HyxRequired(pointsAndTangents).GetDimension() == 3 && pointsAndTangents->GetNumberOfPoints() >= 2,
          splineName);
  return CreateSplineCurveBasic(pointsAndTangents, params);
}

HyxSplineCurve* HyxGeoFactoryProtected::CreateSplineCurve(const HyxMathSetOfPointsND* points, int ix, int iy, int iz,
                                                          const double* params) {
  const Interpolation<3> spline(HyxRequired(points), {ix, iy, iz}, params, splineName);
  return CreateSplineCurveBasic(&spline.nodes, spline.params.data());
}

HyxPSpline* HyxGeoFactoryProtected::CreatePSpline(HYX_NODES_PARAMETERS, int iu, int iv, HyxSurface* support) {
  Require(HyxRequired(params).GetDimension() == 1 && params->GetNumberOfPoints() >= 2, pSplineName);
  return CreatePSplineBasic(HYX_NODES_ARGUMENTS, iu, iv, support);
}

HyxPSpline* HyxGeoFactoryProtected::CreatePSpline(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents,
                                                  const double* params, HyxSurface* support) {
  Require(HyxRequired(pointsAndTangents).GetDimension() == 2 && pointsAndTangents->GetNumberOfPoints() >= 2,
          pSplineName);
  return CreatePSplineBasic(pointsAndTangents, params, support);
}

HyxPSpline* HyxGeoFactoryProtected::CreatePSpline(const HyxMathSetOfPointsND* points, int iu, int iv,
                                                  const double* params, HyxSurface* support) {
  const bool hasVectors = HyxRequired(points).IsAKindOf("HyxMathSetOfPointsNDWithVectors");
  const auto* const withVectors = hasVectors ? static_cast<const HyxMathSetOfPointsNDWithVectors*>(points) : nullptr;
  const Interpolation<2> spline(*points, {iu, iv}, params, pSplineName, withVectors);
  return CreatePSplineBasic(&spline.nodes, spline.params.data(), support);
}
