#include "Changes.h"

void ForEachChangeOf(HyxGeometry& geometry, const std::function<void(const std::function<void()>&)>& apply) {
  const auto change = [&]<class Kind>(void (*change)(Kind&)) {
    if (const HyxKept<Kind> known{HyxQuery<Kind>(&geometry)}) apply([&] { change(*known); });
  };
  change(+[](HyxCartesianPoint& point) { point.SetX(0.3); });
  change(+[](HyxMacroPoint& points) {
    points.Append(points.GetContainer(/*throwIfNone=*/1, HyxQelExplicit)->CreateCartesianPoint(3, 4, 5));
  });
  change(+[](HyxLine& line) { line.SetOrigin({0.1, 0.2, 0.3}); });
  change(+[](HyxLine& line) { line.SetDirection(HyxMathDirection(3, 4, 0)); });
  change(+[](HyxConic& conic) { conic.SetOrigin({0.1, 0.2, 0.3}); });
  change(+[](HyxCircle& circle) { circle.SetRadius(1.1 * circle.GetRadius()); });
  change(+[](HyxNurbsCurve& curve) { curve.SetOneControlPoint(2, {1, 2, 3}); });
  change(+[](HyxPNurbs& curve) { curve.SetOneControlPoint(2, curve.GetSurface()->CreateParam(1.1, 1.2)); });
  change(+[](HyxPlane& plane) { plane.SetAxis({{1, 2, 3}, HyxMathJ, HyxMathK}); });
  change(+[](HyxElementarySurface& surface) { surface.SetOrigin({0.1, 0.2, 0.3}); });
  change(+[](HyxCylinder& pipe) { pipe.SetRadius(1.1 * pipe.GetRadius()); });
  change(+[](HyxCone& cone) { cone.SetVShift(3); });
  change(+[](HyxTorus& torus) { torus.SetUScale(1.7); });
  change(+[](HyxPCurve& curve) { curve.SetSurface(curve.GetSurface()); });
  change(+[](HyxCurve& curve) {
    const HyxCrvLimits limits = curve.GetLimits();
    curve.SetLimits({HyxCrvParam(0.05, limits), HyxCrvParam(0.9, limits), HyxVerificationOn});
  });
  change(+[](HyxSurface& surface) {
    const HyxSurLimits limits = surface.GetLimits();
    surface.SetLimits({HyxSurParam(0.03, 0.1, limits), HyxSurParam(0.97, 0.9, limits), HyxVerificationOn});
  });
  change(+[](HyxSurface& surface) { surface.SetOrientation(-surface.GetOrientation()); });
}
