/*
 * Builds splines in space and on a surface from points with derivatives, and works out how
 * smoothly a periodic one closes. The constructors have the shared base make the definition, and
 * EndConstruction then sets the limits, marks the periodicity and embeds the interface. For a
 * curve on a surface the seam is measured in space, so ends with different surface parameters can
 * still meet, as on a closed surface.
 */
#include "HyxSplineQel.h"
#include "HyxAdapter.h"
#include "HyxMathSetOfPointsND.h"

template <class Base> void HyxSplineQel<Base>::MarkPeriodic(const HyxCurveShape& inSpace) {
  constexpr int highest = 2;
  const HyxArcs arcs = inSpace.GetArcs();
  const auto [low, high] = arcs.ToLocal(arcs.range);
  HyxCurveJet start, end;
  inSpace.EvalJet(low, highest, start);
  inSpace.EvalJet(high, highest, end);

  // A second derivative may be 0 but for rounding: then it is measured against the tangent, spread over the whole
  // curve.
  const auto joins = [&](int order) {
    // The position is held against the resolution, a length. The derivatives are compared relative
    // to their size. With a start tangent of norm 5 on a curve of length 10, the spread tangent is
    // 5 for order 1 and 5 / 10 = 0.5 for order 2.
    const double gap = (end[order] - start[order]).Norm();
    if (order == 0) return gap <= this->GetResolution();
    const double spreadTangent = start[1].Norm() / std::pow(arcs.Length(), order - 1);
    return gap <= HyxTolerance::DimensionlessEpsilon() * (start[order].Norm() + spreadTangent);
  };
  // The orders are tried from the position upwards, and the first that fails ends the loop. Equal
  // second derivatives therefore don't count where the tangents differ.
  short continuity = HyxQelPeriodicityInfo::UndefinedContinuity;
  while (continuity < highest && joins(continuity + 1)) ++continuity;
  periodicityMarks[0] = {HyxQelPeriodicityInfo::Numerically, continuity};
}

// In space

HyxSplineCurveQel::HyxSplineCurveQel(HyxQelContainer* container) : HyxFormulaCurveQel(container) {
  EndConstruction(nullptr);
}

HyxSplineCurveQel::HyxSplineCurveQel(HyxQelContainer* container, const HyxMathSetOfPointsNDWithVectors* points,
                                     const double* params)
    : HyxFormulaCurveQel([&](const HyxGeometryQel& curve) { return HyxSplineDefinition(curve, points, params); },
                         container) {
  EndConstruction(points);
}

HyxSplineCurveQel::HyxSplineCurveQel(HyxQelContainer* container, const HyxNodeSets& sets,
                                     const std::array<int, 3>& coordinates)
    : HyxFormulaCurveQel([&](const HyxGeometryQel& curve) { return HyxSplineDefinition(curve, sets, coordinates); },
                         container) {
  EndConstruction(sets.values);
}

void HyxSplineCurveQel::GetPointAndTangent(int arc, HyxMathPoint& point, HyxMathVector& tangent) const {
  const HyxSplineDefinition::Node& node = _definition.NodeAt(arc);
  point = node.point;
  tangent = node.first;
}

void HyxSplineCurveQel::EndConstruction(const HyxMathSetOfPointsND* points) {
  // The default shape comes without points and gets no mark.
  if (points && points->IsPeriodic()) MarkPeriodic(GetShape());
  InitLimits();
  EmbedInterface<HyxSplineCurveAdapter<HyxSplineCurve, HyxSplineCurveQel>>(this);
}

// On a surface

HyxPSplineQel::HyxPSplineQel(HyxQelContainer* container) : HyxSplineQel(container) {
  EndConstruction(nullptr, nullptr);
}

HyxPSplineQel::HyxPSplineQel(HyxQelContainer* container, const HyxMathSetOfPointsNDWithVectors* points,
                             const double* params, HyxSurface* surface)
    : HyxSplineQel([&](const HyxGeometryQel& curve) { return HyxSplineDefinition(curve, points, params, surface); },
                   container, surface) {
  EndConstruction(points, surface);
}

HyxPSplineQel::HyxPSplineQel(HyxQelContainer* container, const HyxNodeSets& sets, const std::array<int, 2>& coordinates,
                             HyxSurface* surface)
    : HyxSplineQel([&](const HyxGeometryQel& curve) { return HyxSplineDefinition(curve, sets, coordinates, surface); },
                   container, surface) {
  EndConstruction(sets.values, surface);
}

void HyxPSplineQel::GetPointAndTangent(int arc, HyxSurParam& position, HyxMathVector2D& tangent) const {
  const HyxSplineDefinition::Node& node = _definition.NodeAt(arc);
  // The first two coordinates of a node are the surface parameters, and the third is 0.
  GetSurface()->CreateParam(node.point.x, node.point.y, position);
  tangent = {node.first.x, node.first.y};
}

void HyxPSplineQel::EndConstruction(const HyxMathSetOfPointsND* points, HyxSurface* surface) {
  // The limits have to be set before the marking, which reads the high end of the range.
  InitLimits();
  if (points && points->IsPeriodic())
    MarkPeriodic(HyxCurveOnSurface(GetShapeUV(), HyxSurfaceUnderCurve(*surface), GetRange().high));
  EmbedInterface<HyxPSplineAdapter<HyxPSpline, HyxPSplineQel>>(this);
  if (surface) HoldSurface(surface);
}
