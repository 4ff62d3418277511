/*
 * Hands the changes it knows for a geometry, or for its definition and mappings, to a callback
 * that makes them. Queries for interfaces and dynamic casts settle which ones apply, so an object
 * that answers to several kinds gets the changes of each. The changes refer to locals of the
 * functions here, so `apply` has to run them before it returns. Their effects add up, as many
 * start from the present state of the object.
 */
#include "Changes.h"
#include "HyxLinearMapX.h"
#include "HyxProjectCrvSurMapX.h"

namespace {

// The middle part of limits.
HyxCrvLimits Inner(const HyxCrvLimits& limits, double cut) {
  // With 0 to 10, a cut of 0.01 gives 0.1 to 9.9. A negative one widens: -0.1 gives -1 to 11.
  double low, high;
  limits.GetExtremities(low, high);
  return {std::lerp(low, high, cut), std::lerp(high, low, cut), limits.GetReference()};
}

}

void ForEachChangeOf(HyxGeometry& geometry, const std::function<void(const std::function<void()>&)>& apply) {
  // Kind is deduced from the parameter of the function pointer. The plus sign before each lambda
  // below makes that pointer, since deduction doesn't convert a lambda.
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
  change(+[](HyxSphere& ball) { ball.SetRadius(1.1 * ball.GetRadius()); });
  change(+[](HyxCylinder& pipe) { pipe.SetRadius(1.1 * pipe.GetRadius()); });
  change(+[](HyxCylinder& pipe) { pipe.SetLength(pipe.GetStartLength(), pipe.GetEndLength() - 0.01); });
  change(+[](HyxCone& cone) { cone.SetDilation(1.1 * cone.GetDilation()); });
  change(+[](HyxCone& cone) { cone.SetVShift(3); });
  change(+[](HyxTorus& torus) { torus.SetUScale(1.7); });
  change(+[](HyxTorus& torus) { torus.SetVShift(0.1); });
  change(+[](HyxPCurve& curve) { curve.SetSurface(curve.GetSurface()); });
  change(+[](HyxCurve& curve) {
    // The new limits are ratios of the present ones: 0 to 10 becomes 0.5 to 9, and 0.925 to 8.15
    // if the change is made again.
    const HyxCrvLimits limits = curve.GetLimits();
    curve.SetLimits({HyxCrvParam(0.05, limits), HyxCrvParam(0.9, limits), HyxVerificationOn});
  });
  change(+[](HyxSurface& surface) {
    const HyxSurLimits limits = surface.GetLimits();
    surface.SetLimits({HyxSurParam(0.03, 0.1, limits), HyxSurParam(0.97, 0.9, limits), HyxVerificationOn});
  });
  change(+[](HyxSurface& surface) { surface.SetOrientation(-surface.GetOrientation()); });
}

void ForEachChangeOfParts(HyxGeometry& geometry, const std::function<void(const std::function<void()>&)>& apply) {
  if (const HyxKept<HyxEdgeCurve> edge{HyxQuery<HyxEdgeCurve>(&geometry)}) {
    for (HyxCurve* curve = edge->Next(nullptr); curve; curve = edge->Next(curve)) {
      HyxMapX& mapping = *edge->GetMapping(curve);
      HyxCrvLimits limits;
      // Read before any change, so that SetLimits below starts from the limits the mapping had at
      // first.
      mapping.GetLimits(curve, limits);
      apply([&] { mapping.ForceMaxGap(mapping.GetMaxGap() + 0.001); });
      apply([&] { mapping.ComputeMaxGap(); });
      apply([&] { mapping.SetLimits(curve, Inner(limits, 0.01)); });
      apply([&] { mapping.AdjustLimits(); });
      if (auto* const linear = dynamic_cast<HyxLinearMapX*>(&mapping))
        apply([&] { linear->Set(1.001 * linear->GetScale(0), linear->GetShift(0)); });
      if (auto* const projection = dynamic_cast<HyxProjectCrvSurMapX*>(&mapping))
        apply([&] { projection->SetConfig(nullptr); });
    }
  }
  if (const HyxKept<HyxProcCurve> curve{HyxQuery<HyxProcCurve>(&geometry)}) {
    HyxProcCurveDef& definition = *curve->GetDefinition();
    apply([&] { definition.ApplyTransformation(HyxMathTransformation({}, {0.1, 0, 0})); });
    apply([&] { definition.MapParameters({-1, 0}); });
  }
  // What follows is for bisectors only and returns early for the rest, so changes of other parts
  // belong above.
  const HyxKept<HyxSpecSurface> surface{HyxQuery<HyxSpecSurface>(&geometry)};
  auto* const bisector = surface ? dynamic_cast<HyxSpecBissectorSurfaceDef*>(surface->GetDefinition()) : nullptr;
  if (!bisector) return;
  HyxEdgeCurve* edge;
  HyxPCurve *first, *second;
  HyxCrvLimits limits;
  // Only the limits are used. They stay as they were at first, so the extrapolation by a tenth at
  // each end can be taken back right after it.
  bisector->GetBissectorData(edge, first, second, limits);
  apply([&] { bisector->Extrapolation(Inner(limits, -0.1), nullptr); });
  apply([&] { bisector->Unextrapolation(limits); });
  apply([&] { bisector->SetConstraintsAtExtremities({1, 2, 3}, {0, 0, 1}, 0); });
  apply([&] { bisector->SetFirstOrderConstraints(1, {1, 2, 3}, {0, 0, 1}, {}, {}); });
  apply([&] { bisector->OperateOnCrvLimitsAndLengthParameter(limits.GetReference(), 1.01); });
  apply([&] { bisector->ApplyTransformation(HyxMathTransformation({}, {1, 2, 3})); });
  apply([&] { bisector->SetLimitsOnPCrv1(limits); });
}
