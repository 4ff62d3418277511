/*
 * Makes, edits and projects a curve whose NURBS shape lies in the (u, v) of a surface. Raw arrays
 * pass through CheckedShape, both at construction and in SetDefinition. The two edits build and
 * check a separate shape before it takes the place of _shape, so that a check that raises leaves
 * the curve with its former shape.
 */
#include "HyxPNurbsQel.h"
#include "HyxAdapter.h"
#include "HyxInputChecks.h"

namespace {

HyxNurbsShape CheckedShape(const HyxGeometryQel& curve, const HyxKnotVector& given, bool isRational,
                           const double* uvPairs, const double* weights, const HyxSurface* surface) {
  // The knots are checked first because they tell how many points to read. With 4 control points,
  // indices 0 to 7 of uvPairs are read, so the caller's array must hold at least two numbers per
  // point.
  HyxKnotVector knots = HyxCheckedKnots(curve, given);
  HyxCheckPointer("Control points", uvPairs);
  std::vector<HyxMathPoint> points(knots.GetNumberOfControlPoints());
  for (size_t i = 0; i < points.size(); ++i) points[i] = {uvPairs[2 * i], uvPairs[2 * i + 1], 0};
  return {std::move(knots), HyxCheckedNet(curve, std::move(points), isRational, weights, surface)};
}

}

HyxPNurbsQel::HyxPNurbsQel(HyxQelContainer* container) : HyxNurbsQel(container) { EndConstruction(); }

HyxPNurbsQel::HyxPNurbsQel(HyxQelContainer* container, const HyxKnotVector& knots, int isRational,
                           const double* uvPairs, const double* weights, HyxSurface* surface)
    : HyxNurbsQel(
          [&](const HyxGeometryQel& curve) {
            return CheckedShape(curve, knots, isRational, uvPairs, weights, surface);
          },
          container, surface) {
  EndConstruction();
  HoldSurface(surface);
}

void HyxPNurbsQel::GetOneControlPoint(int rank, HyxSurParam& position) const {
  const HyxMathPoint& uv = ControlPoint(rank);
  GetSurface()->CreateParam(uv.x, uv.y, position);
}

void HyxPNurbsQel::SetOneControlPoint(int rank, const HyxSurParam& position) {
  const Edit edit(*this, "SetOneControlPoint");
  const HyxMathPoint uv = CheckPointUV(position.GetParams(), *GetSurface());
  HyxNurbsShape moved = _shape;
  moved.SetPoint(IndexOf(rank), uv);
  CheckInSpace(moved, GetRange(), *GetSurface());
  _shape = std::move(moved);
  edit.End();
}

void HyxPNurbsQel::SetDefinition(const HyxKnotVector& knots, int isRational, const double* uvPairs,
                                 const double* weights, HyxSurface* surface, HyxParameterizationOption) {
  const Edit edit(*this, "SetDefinition");
  CheckSurface(surface);
  HyxNurbsShape shape = CheckedShape(*this, knots, isRational, uvPairs, weights, surface);
  // The new shape is checked over its whole range, not over the present limits as in
  // SetOneControlPoint, because InitLimits gives the curve new limits below.
  CheckInSpace(shape, shape.GetArcs().range, *surface);
  DefineAnew([&] {
    std::swap(_shape, shape);
    InitLimits();
  });
  EndOn(surface, edit);
}

void HyxPNurbsQel::EndConstruction() {
  InitLimits();
  EmbedInterface<HyxPNurbsAdapter<HyxPNurbs, HyxPNurbsQel>>(this);
}

HyxPCurve* HyxPNurbsQel::ProjectExactly(HyxPlane& plane, HyxMathTransformation1D&) const {
  // An affine map of the control points gives the same map of the whole curve, so on a plane it is
  // enough to send each (u, v) to its point in space. Without a plane behind the surface the
  // answer is null.
  const std::optional<HyxMathPlane> support = GetPlane();
  return support ? Project(plane, [&](const HyxMathPoint& uv) { return support->EvalPoint(uv.x, uv.y); }) : nullptr;
}
