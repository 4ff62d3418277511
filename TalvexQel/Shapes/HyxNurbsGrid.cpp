/*
 * Bounds parts of a NURBS surface by boxes, and takes from it the control points of a curve along
 * one parameter. For a piece of one patch, the control points that act on it are turned into
 * Bezier points, first along u and then along v, and their box is taken after the transformation.
 * A block of patches is bounded by its control points as they are, without that conversion.
 */
#include "HyxNurbsGrid.h"
#include "HyxNormalsOf.h"
#include "HyxShapeMove.h"

namespace {

// Answers the coefficients of a piece as those of a Bezier patch. None where its points don't bound the piece.
std::optional<HyxArcCoefficients> BezierOf(const HyxNurbsGrid& grid, const HyxUV<int>& patch,
                                           const HyxUV<HyxRange>& local) {
  const HyxArcPiece inU(grid.u, patch.u, local.u), inV(grid.v, patch.v, local.v);
  if (!inU.IsBoundedByBezierPoints(grid.net) || !inV.IsBoundedByBezierPoints(grid.net)) return {};
  HyxArcCoefficients coefficients(grid.net.points.data(), grid.net.Weights(), inU.GetVertices(), inV.GetVertices());
  inU.ToBezier(coefficients, HyxArcCoefficients::AlongU);
  inV.ToBezier(coefficients, HyxArcCoefficients::AlongV);
  return coefficients;
}

}

HyxMathBox HyxNurbsGrid::HullOf(const HyxUV<int>& patch, const HyxUV<HyxRange>& local,
                                const HyxMathTransformation& transformation) const {
  std::optional<HyxArcCoefficients> bezier = BezierOf(*this, patch, local);
  if (!bezier) return {};
  bezier->Move(transformation);
  return bezier->GetBox();
}

HyxMathBox HyxNurbsGrid::HullOfOffset(const HyxUV<int>& patch, const HyxUV<HyxRange>& local, double offset,
                                      const HyxMathTransformation& transformation,
                                      const HyxTolerance& tolerance) const {
  std::optional<HyxArcCoefficients> bezier = BezierOf(*this, patch, local);
  if (!bezier) return {};
  // The Bezier form runs from 0 to 1, so the derivatives need the piece's own lengths. If one of
  // these is 0, the normals count as pointing anywhere.
  const HyxUV<double> lengths{local.u.high - local.u.low, local.v.high - local.v.low};
  // The offset comes before the transformation, so the normals must be found before the Bezier
  // points move. As directions they take the matrix without the translation.
  const HyxMathBox normals =
      HyxBoxAroundImage({transformation.Matrix, {}}, HyxNormalsOf(*bezier, bezier->GetBox(), lengths, tolerance));
  bezier->Move(transformation);
  HyxMathBox hull = bezier->GetBox();
  // A negative offset swaps the ends: with -2 and normals from 0.5 to 1 on an axis, low moves by
  // -2 and high by -1.
  hull.Low = hull.Low + offset * ((offset > 0 ? normals.Low : normals.High) - HyxMathO);
  hull.High = hull.High + offset * ((offset > 0 ? normals.High : normals.Low) - HyxMathO);
  return hull;
}

HyxMathBox HyxNurbsGrid::HullOf(const HyxPatchBlock& patches) const {
  const auto verticesOf = [](const HyxKnotVector& knots, const HyxParamRange<int>& arcs) {
    // Degree + 1 control points act on an arc. With degree 3 and first vertices 1 and 2, this
    // gives 0 to 4.
    HyxParamRange<int> first;
    knots.FirstVertexForOneArc(arcs.low, first.low);
    knots.FirstVertexForOneArc(arcs.high, first.high);
    return HyxParamRange<int>{first.low - 1, first.high - 1 + knots.GetDegree()};
  };
  const HyxParamRange<int> rows = verticesOf(u, patches.u);
  const HyxParamRange<int> columns = verticesOf(v, patches.v);
  const int rowCount = u.GetNumberOfControlPoints();
  const int columnCount = v.GetNumberOfControlPoints();
  // Past the seam of a periodic surface its control points begin again.
  const auto inFirstPeriod = [](int i, int count) { return i < count ? i : i % count; };
  HyxBoxOfPoints hull;
  for (int row = rows.low; row <= rows.high; ++row) {
    const HyxMathPoint* const line = &net.points[IndexOf(inFirstPeriod(row, rowCount), 0)];
    for (int column = columns.low; column <= columns.high; ++column) hull.Add(line[inFirstPeriod(column, columnCount)]);
  }
  return hull.Get();
}

// Each line of the grid is taken as a curve. Its point at the fixed parameter is a control point of the result.
HyxControlNet HyxNurbsGrid::IsoCurveNet(bool isUFixed, const HyxParamData& fixed) const {
  const HyxKnotVector& across = isUFixed ? u : v;
  const HyxKnotVector& along = isUFixed ? v : u;
  const int stepAcross = isUFixed ? IndexOf(1, 0) : 1;
  const int stepAlong = isUFixed ? 1 : IndexOf(1, 0);
  // All lines share the knots across them, so one basis serves them all.
  const HyxArcBasis basis(across, int(across.GetDegree()), HyxIndexOfArc(across, fixed.index), fixed.local,
                          HyxFixed<0>());
  const HyxControlPolygon firstLine{net.points.data(), net.Weights(), across.GetNumberOfControlPoints(), stepAcross};

  HyxControlNet curve;
  for (int i = 0; i < along.GetNumberOfControlPoints(); ++i) {
    const HyxControlPolygon line = firstLine.Shifted(i * stepAlong);
    HyxMathVector point;
    HyxEvalArc(basis, line, &point);
    curve.points.emplace_back(point);
    if (!net.IsRational()) continue;
    // The weight starts at 0 and is summed apart from the point. The index wraps before the stride
    // applies: of 6 points, degree 3 from vertex 4 takes 4, 5, 0, 1.
    double& weight = curve.weights.emplace_back();
    for (int j = 0; j <= basis.GetDegree(); ++j)
      weight += basis[0][j] * line.weights[(basis.GetFirstVertex() + j) % line.count * line.stride];
  }
  return curve;
}
