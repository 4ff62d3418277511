/*
 * Builds a spline through nodes, each with a point and its derivatives: a cubic from first
 * derivatives, or a quintic from first and second ones. Nodes and knots are the definition, and
 * the Bezier shape is derived from them by ShapeThrough, so whatever changes either must make the
 * shape again. The constructors and JoinedWith collect nodes and end in MakeShape, which also
 * checks the result against the model. Store and Move call ShapeThrough themselves.
 */
#include "HyxSplineDefinition.h"
#include "HyxBezierEnd.h"
#include "HyxInputChecks.h"
#include "HyxKnotVectorInternal.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxNurbsDefinition.h"

namespace {

using Node = HyxSplineDefinition::Node;

constexpr int cubic = 3, quintic = 5, quinticContinuity = 2;

// Each node gives half the Bezier points of the arcs on both sides of it.
HyxBezierShape ShapeThrough(HyxKnotVector&& knots, std::span<const Node> nodes) {
  // There must be one node for each knot. Neighbouring arcs share the point at their node: three
  // nodes of a cubic give 2 * 3 + 1 = 7 points, where the middle node sets point 3 and its
  // neighbours 2 and 4.
  const int degree = knots.GetDegree(), arcCount = knots.GetNumberOfArcs();
  std::vector<HyxMathPoint> points(arcCount * degree + 1);
  for (int arc = 0; arc < arcCount; ++arc) {
    const double length = knots.Knots()[arc + 1] - knots.Knots()[arc];
    for (const auto& [knot, inwards] : {std::pair(arc, 1), {arc + 1, -1}}) {
      const auto& [point, first, second] = nodes[knot];
      // The length is negative for the end of an arc, since its inner points lie backwards from
      // the node. In a cubic with a first derivative of (6, 0, 0) and a length of 0.5, they lie 6
      // * 0.5 / 3 = 1 away from the nodes.
      const auto end = HyxBezierEnd(point - HyxMathO, first, second, degree, inwards * length);
      // Both degrees are odd, so the halves from the two ends fill an arc exactly: ranks 0 and 1
      // for a cubic, 0 to 2 for a quintic.
      for (int rank = 0; rank <= degree / 2; ++rank) points[knot * degree + inwards * rank] = end[rank];
    }
  }
  return {std::move(knots), std::vector<int>(arcCount, degree), std::move(points)};
}

std::vector<HyxMathVector> CheckedColumns(const char* what, const HyxMathSetOfPointsND* given, int count,
                                          std::span<const int> coordinates) {
  // Each set may have more columns than are used. With the coordinates {2, 4}, column 2 becomes x
  // and column 4 becomes y.
  const HyxMathSetOfPointsND& set = HyxCheckPointer(what, given);
  HyxCheckBetween("Number of points", set.GetNumberOfPoints(), count, count);
  for (const int coordinate : coordinates) HyxCheckBetween("Coordinate index", coordinate, 0, set.GetDimension() - 1);
  std::vector<HyxMathVector> vectors(count);
  std::vector<double> row(set.GetDimension());
  for (int i = 0; i < count; ++i) {
    set.GetPoint(i, row.data());
    for (int axis = 0; axis < std::ssize(coordinates); ++axis) vectors[i][axis] = row[coordinates[axis]];
  }
  return vectors;
}

// Derivatives need only be finite here. Whether they are too long depends on the arcs, so
// MakeShape finds that out.
void CheckNode(const HyxGeometryQel& geometry, const Node& node, const HyxSurface* surface) {
  HyxCheckDefiningPoint(geometry, node.point, surface);
  HyxCheckFinite("First derivative", node.first);
  HyxCheckFinite("Second derivative", node.second);
}

}

HyxSplineDefinition::HyxSplineDefinition(const HyxGeometryQel& geometry, const HyxMathSetOfPointsNDWithVectors* given,
                                         const double* params, const HyxSurface* surface) {
  const HyxMathSetOfPointsNDWithVectors& set = HyxCheckPointer("Points", given);
  const int dimension = surface ? 2 : 3;
  HyxCheckBetween("Dimension of the points", set.GetDimension(), dimension, dimension);
  const int count = HyxCheckCount("Number of points", set.GetNumberOfPoints(), 2);
  for (int i = 0; i < count; ++i) {
    // On a surface only two coordinates are read, and the zeros make the node (u, v, 0).
    double point[3] = {}, tangent[3] = {};
    set.GetPoint(i, point);
    set.GetVector(i, tangent);
    _nodes.push_back({{point[0], point[1], point[2]}, {tangent[0], tangent[1], tangent[2]}});
    CheckNode(geometry, _nodes.back(), surface);
  }

  std::vector<double> knots(count);
  // The caller's array must hold a parameter for each point.
  if (params) knots.assign(params, params + count);
  else set.InitializeParameters(knots.data());
  MakeShape(geometry, HyxClampedKnots(geometry, knots, cubic, 1), surface);
}

HyxSplineDefinition::HyxSplineDefinition(const HyxGeometryQel& geometry, const HyxNodeSets& sets,
                                         std::span<const int> coordinates, const HyxSurface* surface) {
  const HyxMathSetOfPointsND& params = HyxCheckPointer("Parameters", sets.params);
  HyxCheckBetween("Dimension of the parameters", params.GetDimension(), 1, 1);
  const int count = HyxCheckCount("Number of points", params.GetNumberOfPoints(), 2);
  const auto values = CheckedColumns("Values", sets.values, count, coordinates);
  const auto first = CheckedColumns("First derivatives", sets.first, count, coordinates);
  const auto second = CheckedColumns("Second derivatives", sets.second, count, coordinates);

  std::vector<double> knots(count);
  for (int i = 0; i < count; ++i) {
    // The point is written straight into the knot, which fits because the dimension was checked to
    // be 1.
    params.GetPoint(i, &knots[i]);
    _nodes.push_back({HyxMathPoint(values[i]), first[i], second[i]});
    CheckNode(geometry, _nodes.back(), surface);
  }
  // In a quintic, a knot that is repeated 5 - 2 = 3 times leaves the second derivative continuous.
  MakeShape(geometry, HyxClampedKnots(geometry, knots, quintic, quintic - quinticContinuity), surface);
}

HyxSplineDefinition HyxSplineDefinition::JoinedWith(const HyxGeometryQel& geometry,
                                                    const HyxSplineDefinition& other) const {
  const HyxTolerance& tolerance = geometry.GetToleranceObject();
  const auto meet = [&](double a, double b) {
    return std::abs(a - b) <= std::max(tolerance.ParametricEpsilon(), tolerance.KnotEpsilon(a));
  };
  const std::span<const double> own = GetKnots().Knots(), added = other.GetKnots().Knots();
  const bool appends = meet(own.back(), added.front());
  if (!appends && !meet(own.front(), added.back()))
    HyxTalvexInputError::Raise(HyxTalvexInputError::BadOrder, "New parameters", "joined to", "first or the last knot");

  const int count = other.GetKnots().GetNumberOfArcs();
  // The node at the joint is taken from this definition, and that of the other is skipped. When 2,
  // 3, 4 is joined to 0, 1, 2, the knots 3 and 4 are added; when -2, -1, 0 is, -2 and -1 are.
  const int firstAdded = appends ? 1 : 0;
  HyxKnotVector knots = HyxLenientCopy(GetKnots());
  knots.Extrapol(count, &added[firstAdded], std::vector<int>(count, quinticContinuity).data());
  HyxSplineDefinition joined;
  joined._nodes = _nodes;
  const std::span<const Node> nodes = other.GetNodes().subspan(firstAdded, count);
  joined._nodes.insert(appends ? joined._nodes.end() : joined._nodes.begin(), nodes.begin(), nodes.end());
  joined.MakeShape(geometry, std::move(knots));
  return joined;
}

const Node& HyxSplineDefinition::NodeAt(int arc) const {
  // There is one more node than arcs, so the number after the last arc is valid too and means the
  // end. With an index offset of 0, three arcs allow 1 to 4.
  const int first = 1 - GetKnots().GetIndexOffset();
  const int last = first + GetKnots().GetNumberOfArcs();
  if (arc < first || arc > last) HyxGeometryQel::ThrowErrorOnArcNumber(first, last);
  return _nodes[arc - first];
}

void HyxSplineDefinition::Store(HyxStoredValues& values, const HyxGeometryQel& geometry) {
  HyxKnotVector knots;
  knots = GetKnots();
  HyxStoreKnots(values, geometry, knots);
  const bool isQuintic = knots.GetDegree() == quintic;
  // ShapeThrough needs a node at both ends of each arc and one of these two degrees.
  values.Require(!knots.IsPeriodic() && (isQuintic || knots.GetDegree() == cubic));
  std::vector<Node> nodes = _nodes;
  values.Resize(nodes, knots.Knots().size(), 2 * sizeof(HyxMathPoint));
  for (Node& node : nodes) {
    values.Finite(node.point);
    values.Finite(node.first);
    if (isQuintic) values.Finite(node.second, HyxdoubleMax);   // it grows when the curve is scaled down
  }
  if (!values.AreRead()) return;
  HyxBezierShape shape = ShapeThrough(std::move(knots), nodes);
  // Finite values can still overflow together: a second derivative of 1e300 on an arc of length
  // 1e5 does. The members are replaced only after this check, so a failed read leaves them as they
  // were.
  for (const HyxMathPoint& point : shape.GetPoints()) HyxCheckFinite("Spline", point - HyxMathO);
  _shape = std::move(shape);
  _nodes = std::move(nodes);
}

void HyxSplineDefinition::Dump(HyxQelOutput& output) const {
  HyxDumpKnots(output, "Knots", GetKnots());
  for (const Node& node : _nodes) {
    HyxDumpValue(output, "Point", node.point);
    HyxDumpValue(output, "First derivative", node.first);
    // A cubic takes no second derivative into its shape, and Store doesn't write it either.
    if (GetKnots().GetDegree() == quintic) HyxDumpValue(output, "Second derivative", node.second);
  }
}

void HyxSplineDefinition::Adopt(const HyxGeometryQel& geometry) { _shape.SetTolerance(HyxKnotToleranceOf(geometry)); }

void HyxSplineDefinition::Move(const HyxShapeMove& move) {
  for (Node& node : _nodes) {
    // The parameter is stretched by the ratio, so the derivatives shrink by it and by its square.
    // With a ratio of 2, a first derivative of 6 becomes 3 and a second one of 4 becomes 1, while
    // the arcs double in length, so the Bezier points only follow the map.
    node.point = move.map * node.point;
    node.first = move.map * node.first / move.ratio;
    node.second = move.map * node.second / (move.ratio * move.ratio);
  }
  HyxKnotVector knots;
  knots = GetKnots();
  if (move.ratio != 1) HyxKnotVectorInternal::Scale(knots, move.ratio);
  _shape = ShapeThrough(std::move(knots), _nodes);
}

// Derivatives that are too long for their arcs would carry the curve out of the model.
void HyxSplineDefinition::MakeShape(const HyxGeometryQel& geometry, HyxKnotVector&& knots, const HyxSurface* surface) {
  _shape = ShapeThrough(std::move(knots), _nodes);
  // An arc lies within the convex hull of its Bezier points, so checking these bounds the whole
  // curve without evaluating it.
  for (const HyxMathPoint& point : _shape.GetPoints()) HyxCheckDefiningPoint(geometry, point, surface);
}
