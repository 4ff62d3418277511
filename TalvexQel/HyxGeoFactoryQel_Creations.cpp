// Which kind each basic creation makes.
#include "HyxGeoFactoryQel.h"

#include "HyxBezierCurve.h"
#include "HyxBezierCurveQel.h"
#include "HyxCartesianPoint.h"
#include "HyxCircle.h"
#include "HyxCone.h"
#include "HyxConicQel.h"
#include "HyxContactCurve.h"
#include "HyxCylinder.h"
#include "HyxEdgeCurvesQel.h"
#include "HyxElementaryKindsQel.h"
#include "HyxEllipse.h"
#include "HyxForeignCurvesQel.h"
#include "HyxForeignSurfaceQel.h"
#include "HyxGenericRuledSurface.h"
#include "HyxGenericRuledSurfaceQel.h"
#include "HyxHelix.h"
#include "HyxHelixQel.h"
#include "HyxHyperbola.h"
#include "HyxIForeignCurve.h"
#include "HyxIForeignPCurve.h"
#include "HyxIForeignSurface.h"
#include "HyxIntCurve.h"
#include "HyxLawQel.h"
#include "HyxLineQel.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxLinearTransfoSurfaceQel.h"
#include "HyxLinkedPointQel.h"
#include "HyxMacroPoint.h"
#include "HyxMergedCurve.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxNonLinearTransfoSurfaceQel.h"
#include "HyxNurbsCurve.h"
#include "HyxNurbsCurveQel.h"
#include "HyxNurbsSurfaceQel.h"
#include "HyxOffsetSurfaceQel.h"
#include "HyxOrientable.h"
#include "HyxOrientableQel.h"
#include "HyxPCircle.h"
#include "HyxPConicQel.h"
#include "HyxPCurveEquation.h"
#include "HyxPCurveEquationQel.h"
#include "HyxPEllipse.h"
#include "HyxPHyperbola.h"
#include "HyxPLine.h"
#include "HyxPLineQel.h"
#include "HyxPNurbs.h"
#include "HyxPNurbsQel.h"
#include "HyxPParabola.h"
#include "HyxPSpline.h"
#include "HyxParabola.h"
#include "HyxPlaneQel.h"
#include "HyxPointOnCurve.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"
#include "HyxProcCurve.h"
#include "HyxProcCurveQel.h"
#include "HyxProcOffsetSurface.h"
#include "HyxProcSurface.h"
#include "HyxProcSurfaceQel.h"
#include "HyxProfileSurfacesQel.h"
#include "HyxRevolutionSurface.h"
#include "HyxRuledSurface.h"
#include "HyxRuledSurfaceQel.h"
#include "HyxSimCurve.h"
#include "HyxSpecSurface.h"
#include "HyxSpecSurfaceQel.h"
#include "HyxSphere.h"
#include "HyxSplineCurve.h"
#include "HyxSplineQel.h"
#include "HyxSweepSurface.h"
#include "HyxSweepSurfaceQel.h"
#include "HyxTabulatedCylinder.h"
#include "HyxTorus.h"
#include "HyxTrimmedPCurve.h"
#include "HyxTrimmedPCurveQel.h"

// What every basic creation does: it makes an object of that kind from the definition, adds it to the container, and
// answers its interface. A constructor that raises leaves nothing behind.
template <class Interface, class Kind, class... Definition>
Interface* HyxGeoFactoryQel::Create(const char* method, const Definition&... definition) {
  // CheckOpen comes before the allocation, so a factory that doesn't pass it makes no object. The
  // method name is that of the creation without its ending Basic.
  CheckOpen(method);
  // The definition follows the container in the order in which the creation lists it, and those
  // types in that order pick the constructor of the kind. Everything arrives as a const reference:
  // a list or a transformation can't be changed through it, while an object behind a pointer still
  // can.
  Kind* const object = new Kind(_RootContainer, definition...);
  // static_cast checks nothing at run time. The constructor of the kind must already have embedded
  // an interface that really is an Interface, as HyxCartesianPointQel does with its adapter, or
  // the pointer would be wrong without any error.
  auto* const interface = static_cast<Interface*>(object->GetInterface());
  object->File(_Implicit ? HyxQelExplicit : HyxQelImplicit);
  return interface;
}

// Points, laws and orientables

HyxCartesianPoint* HyxGeoFactoryQel::CreateCartesianPointBasic(double x, double y, double z) {
  // The three numbers become one HyxMathPoint here, because the constructor of
  // HyxCartesianPointQel takes a position, and runs CheckPoint on it before it embeds the
  // interface.
  return Create<HyxCartesianPoint, HyxCartesianPointQel>("CreateCartesianPoint", HyxMathPoint(x, y, z));
}
HyxPointOnCurve* HyxGeoFactoryQel::CreatePointOnCurveBasic(const HyxCrvParam& param, HyxCurve* support) {
  return Create<HyxPointOnCurve, HyxPointOnCurveQel>("CreatePointOnCurve", param, support);
}
HyxPointOnEdgeCurve* HyxGeoFactoryQel::CreatePointOnEdgeCurveBasic(int count, const HyxCurve* const* curves,
                                                                   const HyxCrvParam* positions,
                                                                   const HyxEdgeCurve* edgeCurve) {
  // Both arrays travel as bare pointers, so count is all that the constructor is told of their
  // length.
  return Create<HyxPointOnEdgeCurve, HyxPointOnEdgeCurveQel>("CreatePointOnEdgeCurve", count, curves, positions,
                                                             edgeCurve);
}
HyxPointOnSurface* HyxGeoFactoryQel::CreatePointOnSurfaceBasic(const HyxSurParam& param, HyxSurface* support) {
  return Create<HyxPointOnSurface, HyxPointOnSurfaceQel>("CreatePointOnSurface", param, support);
}
HyxMacroPoint* HyxGeoFactoryQel::CreateMacroPointBasic() {
  // The definition is empty: the constructor gets the container and nothing else, so no point is
  // given to a macro point at its creation.
  return Create<HyxMacroPoint, HyxMacroPointQel>("CreateMacroPoint");
}
HyxLaw* HyxGeoFactoryQel::CreateConstantLawBasic(double value, double low, double high) {
  // All three are doubles, so the compiler can't catch a swap. A law of value 3 from 0 to 10 is
  // (3, 0, 10).
  return Create<HyxLaw, HyxConstantLawQel>("CreateConstantLaw", value, low, high);
}
HyxLaw* HyxGeoFactoryQel::CreateLinearLawBasic(double valueLow, double valueHigh, double low, double high) {
  // Both values come first, then both bounds. With (2, 6, 0, 10), the constructor gets 2 and 6 as
  // the values and 0 and 10 as the range, not pairs of a bound and its value.
  return Create<HyxLaw, HyxLinearLawQel>("CreateLinearLaw", valueLow, valueHigh, low, high);
}
HyxLaw* HyxGeoFactoryQel::CreateSplineLawBasic(int count, const double* params, const double* values) {
  return Create<HyxLaw, HyxSplineLawQel>("CreateSplineLaw", count, params, values);
}
HyxLaw* HyxGeoFactoryQel::CreateCompositeLawBasic(int count, const double* bounds, const HyxMathFunctionX** functions) {
  return Create<HyxLaw, HyxCompositeLawQel>("CreateCompositeLaw", count, bounds, functions);
}
HyxSTypeLaw* HyxGeoFactoryQel::CreateSTypeLawBasic(double valueLow, double valueHigh, int firstOption, double low,
                                                   double high, int secondOption) {
  // firstOption stands between the values and the bounds, secondOption after them. An int converts
  // to a double silently and the other way round, so a shifted argument list would still compile.
  return Create<HyxSTypeLaw, HyxSTypeLawQel>("CreateSTypeLaw", valueLow, valueHigh, firstOption, low, high,
                                             secondOption);
}
HyxLaw* HyxGeoFactoryQel::CreateC2ExtrapolationCompositeLawBasic(const HyxLaw* law, double low, double high, int) {
  // The leading HyxLaw pointer, in place of a count, picks another constructor of the composite
  // kind. The last int of the call has no name and doesn't reach that constructor, so its value
  // makes no difference.
  return Create<HyxLaw, HyxCompositeLawQel>("CreateC2ExtrapolationCompositeLaw", law, low, high);
}
HyxOrientable* HyxGeoFactoryQel::CreateOrientableBasic(HyxGeometry* geometry, int orientation) {
  return Create<HyxOrientable, HyxOrientableQel>("CreateOrientable", geometry, orientation);
}
void HyxGeoFactoryQel::SetScaleOptionBasic(HyxLaw* law, int first, int second, int third) {
  // This changes an existing law and makes no object, so it doesn't pass through Create. The three
  // ints are replaced together.
  HyxLawQel::Of(law).scaleOption = {first, second, third};
}
int HyxGeoFactoryQel::GetScaleOptionBasic(HyxLaw* law, int& first, int& second, int& third) {
  // std::tie assigns through the three references in the order in which SetScaleOptionBasic stored
  // them: after a set of 1, 0, 2 the caller reads 1, 0, 2.
  std::tie(first, second, third) = HyxLawQel::Of(law).scaleOption;
  return 1;
}

// Lines, conics and helices

HyxLine* HyxGeoFactoryQel::CreateLineBasic(const HyxMathPoint& start, const HyxMathPoint& end) {
  // Two points select this constructor. The overload below uses the same name "CreateLine", so
  // that name doesn't tell which form was called.
  return Create<HyxLine, HyxLineQel>("CreateLine", start, end);
}
HyxLine* HyxGeoFactoryQel::CreateLineBasic(const HyxMathPoint& origin, const HyxMathDirection& direction) {
  // A HyxMathDirection as the second argument leads to the other constructor. Create keeps the
  // static type of its arguments, so the distinction survives the template.
  return Create<HyxLine, HyxLineQel>("CreateLine", origin, direction);
}
HyxCircle* HyxGeoFactoryQel::CreateCircleBasic(double radius, const HyxMathPlane& plane, double startAngle,
                                               double endAngle) {
  // The angles go on as two doubles and not as a HyxRange, unlike those of the sphere or the
  // cylinder.
  return Create<HyxCircle, HyxCircleQel>("CreateCircle", radius, plane, startAngle, endAngle);
}
HyxEllipse* HyxGeoFactoryQel::CreateEllipseBasic(double major, double minor, const HyxMathPlane& plane,
                                                 double startAngle, double endAngle) {
  return Create<HyxEllipse, HyxEllipseQel>("CreateEllipse", major, minor, plane, startAngle, endAngle);
}
HyxParabola* HyxGeoFactoryQel::CreateParabolaBasic(const double& focal, const HyxMathPlane& plane) {
  return Create<HyxParabola, HyxParabolaQel>("CreateParabola", focal, plane);
}
HyxHyperbola* HyxGeoFactoryQel::CreateHyperbolaBasic(const double& major, const double& minor,
                                                     const HyxMathPlane& plane) {
  return Create<HyxHyperbola, HyxHyperbolaQel>("CreateHyperbola", major, minor, plane);
}
HyxHelix* HyxGeoFactoryQel::CreateHelixBasic(HYX_HELIX_PARAMETERS) {
  // These names come from the macro HYX_HELIX_PARAMETERS, so a search of the signature doesn't
  // find them. A change of the macro must be matched here, in the order that the constructor of
  // HyxHelixQel expects.
  return Create<HyxHelix, HyxHelixQel>("CreateHelix", axis, start, startAngle, endAngle, pitch, orientation,
                                       radiusGrowth);
}

// Curves on a surface

HyxPLine* HyxGeoFactoryQel::CreatePLineBasic(HyxSurface* support, const HyxSurParam& start, const HyxSurParam& end) {
  // The constructors of this section take the support first, whatever its place in the call.
  return Create<HyxPLine, HyxPLineQel>("CreatePLine", support, start, end);
}
HyxPCircle* HyxGeoFactoryQel::CreatePCircleBasic(double radius, const HyxSurParam& centre, double startAngle,
                                                 double endAngle, HyxSurface* support) {
  // The support moves from the last place in the call to the first one here, and the rest keeps
  // its order.
  return Create<HyxPCircle, HyxPCircleQel>("CreatePCircle", support, radius, centre, startAngle, endAngle);
}
HyxPEllipse* HyxGeoFactoryQel::CreatePEllipseBasic(const double& major, const double& minor, const double& axisAngle,
                                                   const HyxSurParam& centre, double startAngle, double endAngle,
                                                   HyxSurface* support) {
  // axisAngle comes before the centre, and the two end angles after it. All three are doubles, so
  // only their places tell them apart.
  return Create<HyxPEllipse, HyxPEllipseQel>("CreatePEllipse", support, major, minor, axisAngle, centre, startAngle,
                                             endAngle);
}
HyxPParabola* HyxGeoFactoryQel::CreatePParabolaBasic(const HyxMathAxis2D& axis, double focal, const double* range,
                                                     HyxSurface* support) {
  // range goes on as a bare pointer, null included. Nothing here reads it, so its meaning rests
  // with HyxPParabolaQel. The hyperbola below does the same.
  return Create<HyxPParabola, HyxPParabolaQel>("CreatePParabola", support, axis, focal, range);
}
HyxPHyperbola* HyxGeoFactoryQel::CreatePHyperbolaBasic(const HyxMathAxis2D& axis, double major, double minor,
                                                       const double* range, HyxSurface* support) {
  return Create<HyxPHyperbola, HyxPHyperbolaQel>("CreatePHyperbola", support, axis, major, minor, range);
}
HyxPCurveEquation* HyxGeoFactoryQel::CreatePCurveEquationBasic(const HyxMathFunctionX* u, const HyxMathFunctionX* v,
                                                               double low, double high, double maxLow, double maxHigh,
                                                               HyxSurface* support) {
  // Four doubles in a row become two HyxRange objects, so that the pair low and high stays apart
  // from the pair maxLow and maxHigh. With 0, 1, -5 and 5, the constructor gets {0, 1} and then
  // {-5, 5}.
  return Create<HyxPCurveEquation, HyxPCurveEquationQel>("CreatePCurveEquation", support, u, v, HyxRange{low, high},
                                                         HyxRange{maxLow, maxHigh});
}
HyxTrimmedPCurve* HyxGeoFactoryQel::CreateTrimmedPCurveBasic(HyxSurface* support, HyxPCurve* curve,
                                                             const HyxCrvLimits& limits) {
  return Create<HyxTrimmedPCurve, HyxTrimmedPCurveQel>("CreateTrimmedPCurve", support, curve, limits);
}

// Planes

HyxPlane* HyxGeoFactoryQel::CreatePlaneBasic(const HyxMathPlane& plane) {
  return Create<HyxPlane, HyxPlaneQel>("CreatePlane", plane);
}

// Round, swept and ruled surfaces

HyxSphere* HyxGeoFactoryQel::CreateSphereBasic(const HyxMathAxis& axis, double radius, double longitudeStart,
                                               double longitudeEnd, double latitudeStart, double latitudeEnd) {
  // Longitudes make the first range and latitudes the second. Swapped, they would still compile,
  // as both are a HyxRange.
  return Create<HyxSphere, HyxSphereQel>("CreateSphere", axis, radius, HyxRange{longitudeStart, longitudeEnd},
                                         HyxRange{latitudeStart, latitudeEnd});
}
HyxCylinder* HyxGeoFactoryQel::CreateCylinderBasic(const HyxMathAxis& axis, const double& radius,
                                                   const double& startAngle, const double& endAngle,
                                                   const double& startLength, const double& endLength) {
  // The angles come before the lengths, as they do for the cone, so the two kinds can be read and
  // changed side by side.
  return Create<HyxCylinder, HyxCylinderQel>("CreateCylinder", axis, radius, HyxRange{startAngle, endAngle},
                                             HyxRange{startLength, endLength});
}
HyxCone* HyxGeoFactoryQel::CreateConeBasic(const HyxMathAxis& axis, double semiAngle, double startRadius,
                                           double startAngle, double endAngle, double startRuleLength,
                                           double endRuleLength) {
  // startRadius belongs to neither range. It goes ahead of them with semiAngle, and both are
  // doubles, so their order matters.
  return Create<HyxCone, HyxConeQel>("CreateCone", axis, semiAngle, startRadius, HyxRange{startAngle, endAngle},
                                     HyxRange{startRuleLength, endRuleLength});
}
HyxTorus* HyxGeoFactoryQel::CreateTorusBasic(const HyxMathAxis& axis, double majorRadius, double majorStart,
                                             double majorEnd, double minorRadius, double minorStart, double minorEnd) {
  // Each radius is followed by its own range, the major pair before the minor one. With 10, 0, 6,
  // 2, 0 and 3, the constructor gets 10 with {0, 6}, then 2 with {0, 3}.
  return Create<HyxTorus, HyxTorusQel>("CreateTorus", axis, majorRadius, HyxRange{majorStart, majorEnd}, minorRadius,
                                       HyxRange{minorStart, minorEnd});
}
HyxTabulatedCylinder* HyxGeoFactoryQel::CreateTabulatedCylinderBasic(HyxCurve* profile, const HyxCrvLimits& limits,
                                                                     const HyxMathDirection& direction,
                                                                     const double& start, const double& end) {
  // Two separate intervals are at work here: limits belongs to the profile, and the HyxRange to
  // the direction. They have different types, so they can't be swapped by mistake.
  return Create<HyxTabulatedCylinder, HyxTabulatedCylinderQel>("CreateTabulatedCylinder", profile, limits, direction,
                                                               HyxRange{start, end});
}
HyxRevolutionSurface* HyxGeoFactoryQel::CreateRevolutionSurfaceBasic(HyxCurve* profile, const HyxCrvLimits& limits,
                                                                     const HyxMathAxis& axis, const double& startAngle,
                                                                     const double& endAngle) {
  // The layout is that of the tabulated cylinder, with an axis in place of the direction and
  // angles in the range.
  return Create<HyxRevolutionSurface, HyxRevolutionSurfaceQel>("CreateRevolutionSurface", profile, limits, axis,
                                                               HyxRange{startAngle, endAngle});
}
HyxRuledSurface* HyxGeoFactoryQel::CreateRuledSurfaceBasic(const HyxCurve* first, const double& firstV,
                                                           const double& startV, const HyxCurve* second,
                                                           const double& secondV, const double& endV) {
  // The arguments are regrouped here. In the call, startV follows the first curve and endV the
  // second. The constructor gets each curve with its own V, then the range. With firstV 0, startV
  // 0.2, secondV 1 and endV 0.8, it gets the first curve with 0, the second with 1, and {0.2,
  // 0.8}.
  return Create<HyxRuledSurface, HyxRuledSurfaceQel>("CreateRuledSurface", first, firstV, second, secondV,
                                                     HyxRange{startV, endV});
}

// NURBS geometry

HyxNurbsCurve* HyxGeoFactoryQel::CreateNurbsCurveBasic(const HyxKnotVector& knots, const int& isRational,
                                                       const HyxMathSetOfPoints& points, const double* weights,
                                                       HyxParameterizationOption, int) {
  // The parameterization option and the last int have no names and are dropped, so a caller can't
  // steer the result with them. The weights go on whatever isRational says. Both points hold for
  // the two NURBS creations below as well.
  return Create<HyxNurbsCurve, HyxNurbsCurveQel>("CreateNurbsCurve", knots, isRational, points, weights);
}
HyxPNurbs* HyxGeoFactoryQel::CreatePNurbsBasic(HyxKnotVector& knots, const int& isRational, const double* uvPairs,
                                               const double* weights, HyxSurface* support, HyxParameterizationOption,
                                               int) {
  // The support stays last here, unlike in the constructors for the lines and conics on a surface.
  // The knots come in as a non-const reference, but Create passes them on as const.
  return Create<HyxPNurbs, HyxPNurbsQel>("CreatePNurbs", knots, isRational, uvPairs, weights, support);
}
HyxNurbsSurface* HyxGeoFactoryQel::CreateNurbsSurfaceBasic(const HyxKnotVector& u, const HyxKnotVector& v,
                                                           const int& isRational, const HyxMathGridOfPoints& points,
                                                           const double* weights, HyxParameterizationOption, int) {
  // u and v have the same type, so only their order tells the two directions apart.
  return Create<HyxNurbsSurface, HyxNurbsSurfaceQel>("CreateNurbsSurface", u, v, isRational, points, weights);
}

// Bezier curves and splines

HyxBezierCurve* HyxGeoFactoryQel::CreateBezierCurveBasic(const int& pointCount, const int& arcCount, const int* degrees,
                                                         const HyxMathPoint* points) {
  // The two counts and the two arrays run in opposite orders: points before arcs in the counts,
  // degrees before points in the arrays.
  return Create<HyxBezierCurve, HyxBezierCurveQel>("CreateBezierCurve", pointCount, arcCount, degrees, points);
}
HyxSplineCurve* HyxGeoFactoryQel::CreateSplineCurveBasic(HYX_NODES_PARAMETERS, int ix, int iy, int iz) {
  // HYX_NODES_ARGUMENTS has to name the parameters that HYX_NODES_PARAMETERS declares, in the
  // order that HyxNodeSets takes them. The size of the array is deduced from its contents: these
  // three ints give a std::array<int, 3>.
  return Create<HyxSplineCurve, HyxSplineCurveQel>("CreateSplineCurve", HyxNodeSets{HYX_NODES_ARGUMENTS},
                                                   std::array{ix, iy, iz});
}
HyxSplineCurve* HyxGeoFactoryQel::CreateSplineCurveBasic(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents,
                                                         const double* params) {
  // Points and tangents come in one set here, so no HyxNodeSets is built, and the pointer type
  // picks the other constructor.
  return Create<HyxSplineCurve, HyxSplineCurveQel>("CreateSplineCurve", pointsAndTangents, params);
}
HyxPSpline* HyxGeoFactoryQel::CreatePSplineBasic(HYX_NODES_PARAMETERS, int iu, int iv, HyxSurface* support) {
  // Two ints give a std::array<int, 2>, a different type from the array of the space curve. One
  // more or one less in the braces changes which constructor can match.
  return Create<HyxPSpline, HyxPSplineQel>("CreatePSpline", HyxNodeSets{HYX_NODES_ARGUMENTS}, std::array{iu, iv},
                                           support);
}
HyxPSpline* HyxGeoFactoryQel::CreatePSplineBasic(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents,
                                                 const double* params, HyxSurface* support) {
  return Create<HyxPSpline, HyxPSplineQel>("CreatePSpline", pointsAndTangents, params, support);
}
HyxGenericRuledSurface* HyxGeoFactoryQel::CreateGenericRuledSurfaceBasic(HYX_NODES_PARAMETERS, int startOffset,
                                                                         int endOffset) {
  // The node sets are packed as for the splines, but the two offsets go on as separate ints and
  // not as an array.
  return Create<HyxGenericRuledSurface, HyxGenericRuledSurfaceQel>(
      "CreateGenericRuledSurface", HyxNodeSets{HYX_NODES_ARGUMENTS}, startOffset, endOffset);
}

// Edge curves

HyxIntCurve* HyxGeoFactoryQel::CreateIntCurveBasic(int count, const HyxMapX** mappings, double tolerance) {
  // HyxIntCurve, HyxSimCurve and HyxMergedCurve all have a form with these same three arguments,
  // so a copied line compiles with the wrong kind unless both template arguments are changed.
  return Create<HyxIntCurve, HyxIntCurveQel>("CreateIntCurve", count, mappings, tolerance);
}
HyxIntCurve* HyxGeoFactoryQel::CreateIntCurveBasic(HyxPCurve* first, HyxPCurve* second) {
  // Two curves replace the mappings, and no tolerance goes along.
  return Create<HyxIntCurve, HyxIntCurveQel>("CreateIntCurve", first, second);
}
HyxSimCurve* HyxGeoFactoryQel::CreateSimCurveBasic(int count, const HyxMapX** mappings, double tolerance) {
  return Create<HyxSimCurve, HyxSimCurveQel>("CreateSimCurve", count, mappings, tolerance);
}
HyxSimCurve* HyxGeoFactoryQel::CreateSimCurveBasic(HyxListPtrHyxCurve& curves, HyxListPtrHyxCrvLimits& limits,
                                                   HyxRawCollint& orientations, double tolerance) {
  // The three collections come in as non-const references, yet the constructor sees them as const
  // through Create. It can read the caller's lists but not fill them.
  return Create<HyxSimCurve, HyxSimCurveQel>("CreateSimCurve", curves, limits, orientations, tolerance);
}

HyxMergedCurve* HyxGeoFactoryQel::CreateMergedCurveBasic(int count, const HyxMapX** mappings, double tolerance) {
  return Create<HyxMergedCurve, HyxMergedCurveQel>("CreateMergedCurve", count, mappings, tolerance);
}
HyxMergedCurve* HyxGeoFactoryQel::CreateMergedCurveBasic(const HyxCurve* first, const HyxCrvLimits& firstLimits,
                                                         const HyxCurve* second, const HyxCrvLimits& secondLimits) {
  // Each curve is followed by its own limits. Both pairs have the same types, so the compiler
  // wouldn't notice crossed limits.
  return Create<HyxMergedCurve, HyxMergedCurveQel>("CreateMergedCurve", first, firstLimits, second, secondLimits);
}
HyxMergedCurve* HyxGeoFactoryQel::CreateMergedCurveBasic(const HyxCurve* first, const HyxCrvLimits& firstLimits,
                                                         const HyxCurve* second, const HyxCrvLimits& secondLimits,
                                                         const HyxMathSetOfPointsND& couples, double tolerance) {
  // It starts as the form with four arguments does. The couples and the tolerance that follow are
  // what picks this constructor.
  return Create<HyxMergedCurve, HyxMergedCurveQel>("CreateMergedCurve", first, firstLimits, second, secondLimits,
                                                   couples, tolerance);
}
HyxContactCurve* HyxGeoFactoryQel::CreateContactCurveBasic(HyxEdgeCurve* edgeCurve, HyxSurface* surface) {
  return Create<HyxContactCurve, HyxContactCurveQel>("CreateContactCurve", edgeCurve, surface);
}

// Geometry on a definition or on a base surface

HyxProcCurve* HyxGeoFactoryQel::CreateProcCurveBasic(HyxProcCurveDef* definition) {
  // Nothing is prepared before this creation, nor undone after it, unlike in
  // CreateSpecSurfaceBasic. An error of the constructor goes straight to the caller.
  return Create<HyxProcCurve, HyxProcCurveQel>("CreateProcCurve", definition);
}
HyxProcSurface* HyxGeoFactoryQel::CreateProcSurfaceBasic(HyxProcSurfaceDef* definition) {
  return Create<HyxProcSurface, HyxProcSurfaceQel>("CreateProcSurface", definition);
}
HyxSpecSurface* HyxGeoFactoryQel::CreateSpecSurfaceBasic(HyxSpecSurfaceDef* definition) {
  // Create makes the same check, but Prepare runs ahead of it and gets the container to work on.
  // The check here keeps Prepare away from a factory that doesn't pass.
  CheckOpen("CreateSpecSurface");
  // This is true for a null definition as well. The clean-up reads the definition only when
  // hadSurface is false, so it doesn't dereference a null one, nor take a surface that the caller
  // had set for a computed one.
  const bool hadSurface = !definition || definition->GetSurface();
  // Taken before Prepare, this number separates old objects from new ones. With 40 here, a surface
  // with the tag 41 appeared during this call, and one with the tag 40 or below was there before.
  const unsigned newestBefore = _RootContainer->GetMaxTag();
  try {
    // Prepare can leave a computed surface in the definition, and that is what the clean-up looks
    // for. When it answers false, the caller gets null without an exception, so the catch block
    // doesn't run.
    if (!HyxSpecSurfaceQel::Prepare(*_RootContainer, definition)) return nullptr;
    // Create has to stay inside the try. Its constructor can raise after Prepare has succeeded,
    // and the computed surface would then remain in the container and in the definition.
    return Create<HyxSpecSurface, HyxSpecSurfaceQel>("CreateSpecSurface", definition);
  } catch (...) {
    // The clean-up can fail too. It runs inside HyxIgnoringErrors so that an error of its own
    // doesn't displace the one being handled, and the throw below is still reached.
    HyxIgnoringErrors([&] {
      HyxSurface* const computed = hadSurface ? nullptr : definition->GetSurface();
      // This return leaves the lambda only. A surface from before the call stays, even if it was
      // attached to the definition during the call.
      if (!computed || computed->GetPersistentTag() <= newestBefore) return;
      // The definition lets go of the surface first. In the other order, it would point to a
      // removed surface for good if Remove raised.
      definition->SetSurface(nullptr);
      // The removal is meant for the computed surface alone. What that surface is built on can be
      // older than this call, so it is kept.
      Remove(computed, HyxIQelContainer::HyxKeepDependancies);
    });
    // A bare throw passes on the exception in hand with its type intact, so the caller sees the
    // first failure.
    throw;
  }
}
HyxIForeignCurve* HyxGeoFactoryQel::CreateForeignCurveBasic(HyxForeignCurveData* data) {
  return Create<HyxIForeignCurve, HyxForeignCurveQel>("CreateForeignCurve", data);
}
HyxIForeignPCurve* HyxGeoFactoryQel::CreateForeignPCurveBasic(HyxForeignPCurveData* data, HyxSurface* support) {
  return Create<HyxIForeignPCurve, HyxForeignPCurveQel>("CreateForeignPCurve", data, support);
}
HyxIForeignSurface* HyxGeoFactoryQel::CreateForeignSurfaceBasic(HyxForeignSurfaceData* data) {
  return Create<HyxIForeignSurface, HyxForeignSurfaceQel>("CreateForeignSurface", data);
}
HyxOffsetSurface* HyxGeoFactoryQel::CreateOffsetSurfaceBasic(double offset, HyxSurface* base,
                                                             const HyxSurLimits& limits) {
  // The limits as the last argument lead to a real surface. The overload with a second surface in
  // that place answers null.
  return Create<HyxOffsetSurface, HyxOffsetSurfaceQel>("CreateOffsetSurface", offset, base, limits);
}
HyxProcOffsetSurface* HyxGeoFactoryQel::CreateProcOffsetSurfaceBasic(double offset, HyxSurface* base,
                                                                     const HyxSurLimits& limits) {
  // The arguments are those of CreateOffsetSurfaceBasic, but the kind and the interface differ, so
  // the two answers can't stand in for each other.
  return Create<HyxProcOffsetSurface, HyxProcOffsetSurfaceQel>("CreateProcOffsetSurface", offset, base, limits);
}
HyxSweepSurface* HyxGeoFactoryQel::CreateSweepSurfaceBasic(HyxNurbsSurface* surface) {
  // The parameter type admits only a HyxNurbsSurface, such as CreateNurbsSurfaceBasic answers.
  return Create<HyxSweepSurface, HyxSweepSurfaceQel>("CreateSweepSurface", surface);
}
HyxLinearTransfoSurface* HyxGeoFactoryQel::CreateLinearTransfoSurfaceBasic(HyxMathTransformation& transformation,
                                                                           HyxSurface* base) {
  // The constructor gets the transformation as const, although the call takes a non-const
  // reference. The base is a pointer and stays open to change.
  return Create<HyxLinearTransfoSurface, HyxLinearTransfoSurfaceQel>("CreateLinearTransfoSurface", transformation,
                                                                     base);
}
HyxNonLinearTransfoSurface* HyxGeoFactoryQel::CreateNonLinearTransfoSurfaceBasic(
    HyxMathNonLinearTransformation& transformation, HyxSurface* base) {
  return Create<HyxNonLinearTransfoSurface, HyxNonLinearTransfoSurfaceQel>("CreateNonLinearTransfoSurface",
                                                                           transformation, base);
}
HyxNonLinearTransfoSurface* HyxGeoFactoryQel::CreateNonLinearTransfoSurfaceBasic(
    HyxMathNonLinearTransformation& transformation, HyxSurface* base, HyxSurLimits& limits) {
  // The limits go by address, so the constructor takes a pointer where the form above passes
  // nothing. It points to the caller's own object, and is good only as long as that object lives.
  return Create<HyxNonLinearTransfoSurface, HyxNonLinearTransfoSurfaceQel>("CreateNonLinearTransfoSurface",
                                                                           transformation, base, &limits);
}
