/*
 * Tells where the breaks in smoothness of a curve or surface have to be looked for: in its own
 * knots, in the laws or geometry it is built from, or nowhere because it is one smooth arc. Two
 * constant tables pair a geometric type with such a source, and one template reads either of them.
 * HyxDiscontinuitySearch branches on the answer, and an Unknown makes its search fail.
 */
#include "HyxContinuitySource.h"
#include "HyxPLine.h"
#include "HyxSurface.h"

namespace {

template <class Source> struct Row {
  HyxGeometricType type;
  Source source;
};

constexpr Row<HyxCurveContinuity> curves[] = {
    {HyxLineType, HyxCurveContinuity::OneArc},
    {HyxConicType, HyxCurveContinuity::OneArc},
    {HyxNurbsCurveType, HyxCurveContinuity::Knots},
    {HyxSplineCurveType, HyxCurveContinuity::Knots},
    {HyxHelixType, HyxCurveContinuity::Laws},
    {HyxProcCurveType, HyxCurveContinuity::BaseCurve},
    {HyxEdgeCurveType, HyxCurveContinuity::OtherCurves},
    {HyxPLineType, HyxCurveContinuity::OneArc},
    {HyxPCircleType, HyxCurveContinuity::OneArc},
    {HyxPEllipseType, HyxCurveContinuity::OneArc},
    {HyxPParabolaType, HyxCurveContinuity::OneArc},
    {HyxPHyperbolaType, HyxCurveContinuity::OneArc},
    {HyxPNurbsType, HyxCurveContinuity::Knots},
    {HyxPSplineType, HyxCurveContinuity::Knots},
    {HyxTrimmedPCurveType, HyxCurveContinuity::BasePCurve},
};

constexpr Row<HyxSurfaceContinuity> surfaces[] = {
    {HyxPlaneType, HyxSurfaceContinuity::OneArc},
    {HyxElementarySurfaceType, HyxSurfaceContinuity::OneArc},
    {HyxNurbsSurfaceType, HyxSurfaceContinuity::Knots},
    {HyxSweepSurfaceType, HyxSurfaceContinuity::Knots},
    {HyxGenericRuledSurfaceType, HyxSurfaceContinuity::KnotsU},
    {HyxGenericFilletType, HyxSurfaceContinuity::KnotsU},
    {HyxChamferSurfaceType, HyxSurfaceContinuity::KnotsU},
    {HyxSweepSegmentSurfaceType, HyxSurfaceContinuity::KnotsU},
    {HyxCircularSweepType, HyxSurfaceContinuity::CircularSweep},
    {HyxRevolutionSurfaceType, HyxSurfaceContinuity::Profile},
    {HyxTabulatedCylinderType, HyxSurfaceContinuity::Profile},
    {HyxLinearTransfoSurfaceType, HyxSurfaceContinuity::BaseSurface},
    {HyxNonLinearTransfoSurfaceType, HyxSurfaceContinuity::BaseSurface},
    {HyxOffsetSurfaceType, HyxSurfaceContinuity::OffsetBaseSurface},
};

// The first row that matches wins, so where a geometry answers to two of the listed types, the
// order of the rows decides.
template <class Source, int count> Source SourceOf(const HyxGeometry& geometry, const Row<Source> (&rows)[count]) {
  for (const auto& [type, source] : rows)
    if (geometry.IsATypeOf(type)) return source;
  return Source::Unknown;
}

}

HyxCurveContinuity HyxContinuitySourceOf(const HyxCurve& curve) { return SourceOf(curve, curves); }
HyxSurfaceContinuity HyxContinuitySourceOf(const HyxSurface& surface) { return SourceOf(surface, surfaces); }

HyxIsoParameter HyxFamilyOf(const HyxPCurve& curve) {
  // The family is asked of a HyxPLine alone. Another kind of curve gets HyxIsoNone even if its u
  // or v happens to stay fixed, which costs a wider search but loses no line.
  return curve.IsATypeOf(HyxPLineType) ? static_cast<const HyxPLine&>(curve).GetIsoParameter() : HyxIsoNone;
}
