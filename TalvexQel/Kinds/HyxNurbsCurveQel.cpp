/*
 * Builds, redefines and projects a NURBS curve in space. The constructor from a definition and
 * SetDefinition both send their input through CheckedShape, which returns a whole shape or raises,
 * so the curve never holds knots and points that disagree. Limits depend on the shape and are set
 * anew after it.
 */
#include "HyxNurbsCurveQel.h"
#include "HyxAdapter.h"
#include "HyxMathSetOfPoints.h"
#include "HyxSurLimits.h"

namespace {

HyxNurbsShape CheckedShape(const HyxGeometryQel& curve, const HyxKnotVector& given, bool isRational,
                           const HyxMathSetOfPoints& set, const double* weights) {
  HyxKnotVector knots = HyxCheckedKnots(curve, given);
  // The count has to fit the knots before the net is made, because one weight is read for each
  // point.
  HyxCheckControlPointCount("Number of control points", set.GetNumberOfPoints(), knots);
  std::vector<HyxMathPoint> points(set.GetNumberOfPoints());
  for (int i = 0; i < set.GetNumberOfPoints(); ++i) points[i] = set.GetPoint(i);
  return {std::move(knots), HyxCheckedNet(curve, std::move(points), isRational, weights)};
}

}

HyxNurbsCurveQel::HyxNurbsCurveQel(HyxQelContainer* container) : HyxFormulaCurveQel(container) { EndConstruction(); }

// The lambda may hold its arguments by reference, since the shape is made from it while the base
// is still being constructed.
HyxNurbsCurveQel::HyxNurbsCurveQel(HyxQelContainer* container, const HyxKnotVector& knots, int isRational,
                                   const HyxMathSetOfPoints& points, const double* weights)
    : HyxFormulaCurveQel(
          [&](const HyxGeometryQel& curve) { return CheckedShape(curve, knots, isRational, points, weights); },
          container) {
  EndConstruction();
}

void HyxNurbsCurveQel::SetOneControlPoint(int rank, const HyxMathPoint& point) {
  const Edit edit(*this, "SetOneControlPoint");
  // Both the point and its rank are checked before the shape is written, so a raise leaves the old
  // point in place. Rank 1 is the first point.
  CheckPoint(point, HyxRaiseIfInvalid);
  _shape.SetPoint(IndexOf(rank), point);
  edit.End();
}

void HyxNurbsCurveQel::SetDefinition(const HyxKnotVector& knots, int isRational, const HyxMathSetOfPoints& points,
                                     const double* weights, HyxParameterizationOption) {
  const Edit edit(*this, "SetDefinition");
  HyxNurbsShape shape = CheckedShape(*this, knots, isRational, points, weights);
  // Checking is over by now. The swap leaves the former shape in the local variable, which frees
  // it on return.
  DefineAnew([&] {
    std::swap(_shape, shape);
    InitLimits();
  });
  edit.End();
}

void HyxNurbsCurveQel::EndConstruction() {
  InitLimits();
  EmbedInterface<HyxNurbsCurveAdapter<HyxNurbsCurve, HyxNurbsCurveQel>>(this);
}

// The control points already lie in space, hence the identity. The map stays as passed, because
// the projection takes over the knots and limits of this curve and so its parameter.
HyxPCurve* HyxNurbsCurveQel::ProjectExactly(HyxPlane& plane, HyxMathTransformation1D&) const {
  return Project(plane, std::identity());
}
