/*
 * Holds a chain of Bezier arcs, which may differ in degree, as one shape made of a knot vector,
 * the degrees and the control points. Construction checks the input step by step and sets the
 * shape only when all of it has passed. Copying, moving and streaming then work on that shape as a
 * whole. Neighbouring arcs share their end point, and the counts of points here rest on that.
 */
#include "HyxBezierCurveQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"
#include "HyxMovement.h"
#include "HyxNurbsDefinition.h"
#include <numeric>

HyxBezierCurveQel::HyxBezierCurveQel(HyxQelContainer* container) : HyxFormulaCurveQel(container) {
  InitLimits();
  EmbedInterface<HyxBezierCurveAdapter<HyxBezierCurve, HyxBezierCurveQel>>(this);
}

// Degrees 2 and 3 at scale 1 give the knots 0, 1, 2, a knot vector of degree 3 and 1 + 2 + 3 = 6
// used points. With 8 points given, the last two are left out.
HyxBezierCurveQel::HyxBezierCurveQel(HyxQelContainer* container, int pointCount, int arcCount, const int* givenDegrees,
                                     const HyxMathPoint* points)
    : HyxBezierCurveQel(container) {
  HyxCheckCount("Number of control points", pointCount, 2);
  HyxCheckCount("Number of arcs", arcCount, 1);
  // The number of arcs is checked before this, so the span is not empty and its minimum exists.
  const std::span degrees(&HyxCheckPointer("Degrees", givenDegrees), arcCount);
  HyxCheckCount("Degree", std::ranges::min(degrees), 1);

  std::vector<double> knots(degrees.size() + 1);
  for (size_t i = 0; i < knots.size(); ++i) knots[i] = i * GetToleranceObject().Scale();
  // A valid knot vector has a limited size, so from here on the sum of the degrees cannot overflow.
  const int highestDegree = std::ranges::max(degrees);
  HyxKnotVector knotVector = HyxClampedKnots(*this, knots, highestDegree, highestDegree);

  // The sum starts at 1 for the first point. Each arc adds as many points as its degree, because
  // it begins at the last point of the arc before.
  const int usedCount = std::reduce(degrees.begin(), degrees.end(), 1);
  HyxCheckCount("Number of control points", pointCount, usedCount);
  HyxCheckPointer("Control points", points);
  HyxControlNet net = HyxCheckedNet(*this, {points, points + usedCount}, /*isRational=*/false, nullptr);
  _shape = {std::move(knotVector), degrees, std::move(net.points)};
  // The delegated constructor has set the limits before there were any arcs, so they are set again
  // from the final shape.
  InitLimits();
}

// Ranks start at 1: with 6 points, rank 6 reads index 5.
void HyxBezierCurveQel::GetOneControlPoint(int rank, HyxMathPoint& point) const {
  point = _shape.GetPoints()[HyxCheckBetween("Control point rank", rank, 1, GetNumberOfControlPoints()) - 1];
}

void HyxBezierCurveQel::TakeValuesOf(const HyxConcreteQel& source) {
  HyxCurveQel::TakeValuesOf(source);
  Take(source, &HyxBezierCurveQel::_shape);
  // Must follow the taking of the shape. The tolerance comes from this object, not from the
  // source.
  _shape.SetTolerance(HyxKnotToleranceOf(*this));
}

HyxMathTransformation1D HyxBezierCurveQel::MoveDefinition(const HyxMovement& movement) {
  const HyxShapeMove move = movement.InSpace();
  _shape.Move(move);
  for (const HyxMathPoint& point : _shape.GetPoints()) CheckPoint(point, HyxRaiseIfInvalid);
  return {move.ratio, 0};
}

// One sequence serves both writing and reading, so its order is the stream format. It works on
// local copies, and the shape is replaced only at the end of a read.
void HyxBezierCurveQel::StoreValues(HyxStoredValues& values) {
  HyxKnotVector knots;
  knots = _shape.GetKnots();
  std::vector<int> degrees;
  for (int arc = 1; arc <= knots.GetNumberOfArcs(); ++arc) degrees.push_back(GetDegree(arc));
  std::vector<HyxMathPoint> points(_shape.GetPoints().begin(), _shape.GetPoints().end());

  HyxStoreKnots(values, *this, knots);
  values.Require(!knots.IsPeriodic() && knots.GetIndexOffset() == 0);
  values.Resize(degrees, knots.GetNumberOfArcs(), sizeof(int));
  for (int& degree : degrees) {
    values.Integer(degree);
    values.Require(degree >= 1 && degree <= knots.GetDegree());
  }
  // The number of points is not stored but follows from the degrees, which therefore have to be
  // read and bounded first.
  values.Resize(points, std::reduce(degrees.begin(), degrees.end(), 1), sizeof(HyxMathPoint));
  for (HyxMathPoint& point : points) values.Finite(point);
  if (values.AreRead()) _shape = {std::move(knots), degrees, std::move(points)};
}

void HyxBezierCurveQel::DumpValues(HyxQelOutput& output) const {
  HyxDumpKnots(output, "Knots", _shape.GetKnots());
  for (int arc = 1; arc <= _shape.GetKnots().GetNumberOfArcs(); ++arc) HyxDumpValue(output, "Degree", GetDegree(arc));
  HyxDumpNet(output, {{_shape.GetPoints().begin(), _shape.GetPoints().end()}});
}
