#pragma once
#include "HyxBasicCreations.h"
#include "HyxMathConstants.h"
#include "HyxQelSessionTolerances.h"
#include "HyxTolerance.h"

class HyxCldPolygon;
class HyxCldSubPolygon;
class HyxGeoImplicitFactory;
class HyxGeoMeshFactory;
class HyxGeoPolyFactory;
class HyxListPtrHyxPoint;
class HyxQelInternalTol;
class HyxQelJournalList;
class HyxQelQueryManager;
class HyxRootContainerQel;
struct HyxMathLine2D;
struct HyxMathPoint2D;

// The creation interface of a factory: all the ways to make geometry, of which HyxGeoFactory offers only the commonest.
//
//   HyxGeoFactoryProtected* creator = HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
//   HyxCircle* arc = creator->CreateCircle(5, HyxMathOIJ, 0, HyxPI);
//   HyxSurface* wall = creator->CreateTabulatedCylinder(arc, HyxMathK, 0, 20);
//
// What is created belongs to the factory, until it is removed or the factory is closed: don't release it. Angles are
// radians. A wrong value, such as a radius below the resolution or a point outside the model, raises a
// HyxTalvexInputError that names it. A creator that takes a `source` makes a copy, which stands on the same supports.
// Operations that HyxGeoFactory has too are explained there.
//
// Each creator completes a definition, then hands it to one basic creation, which the concrete factory implements.
// HyxBasicCreations.inc lists those and tells what the arguments mean; HyxBasicCreations.h spells out the runs that
// stand here as HYX_..._PARAMETERS. A factory answers null for a kind that it lacks. Such a null is handed on, but is
// fatal where the creator has more to do with it; so is a null argument that it reads.
class HyxGeoFactoryProtected : public HyxBaseUnknown {
  HyxDeclareClass(HyxGeoFactoryProtected, HyxBaseUnknown)

  // no reference added; fatal for null, or when it has none
  static HyxGeoFactoryProtected* GetFactoryProtectedInterface(HyxGeoFactory*);

  // Points. Here and below, 2D input lies on the datum plane OIJ.
  HyxCartesianPoint* CreateCartesianPoint(const HyxMathPoint& point) {
    return CreateCartesianPointBasic(point.x, point.y, point.z);
  }
  HyxCartesianPoint* CreateCartesianPoint(double x, double y, double z) { return CreateCartesianPointBasic(x, y, z); }
  HyxCartesianPoint* CreateCartesianPoint();   // obsolete, and says so on the standard trace: the origin
  HyxCartesianPoint* CreateCartesianPoint(HyxCartesianPoint* source);
  HyxPointOnCurve* CreatePointOnCurve(const HyxCrvParam& param, HyxCurve* support) {
    return CreatePointOnCurveBasic(param, support);
  }
  HyxPointOnCurve* CreatePointOnCurve(HyxPointOnCurve* source);
  HyxPointOnSurface* CreatePointOnSurface(const HyxSurParam& param, HyxSurface* support) {
    return CreatePointOnSurfaceBasic(param, support);
  }
  HyxPointOnSurface* CreatePointOnSurface(const HyxMathPoint2D&);
  HyxPointOnSurface* CreatePointOnSurface(HyxPointOnSurface* source);
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(int count, const HyxCurve* const* curves, const HyxCrvParam* params,
                                              const HyxEdgeCurve* edgeCurve) {
    return CreatePointOnEdgeCurveBasic(count, curves, params, edgeCurve);
  }
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve* curve, const HyxCrvParam& param,
                                              const HyxEdgeCurve* edgeCurve) {
    return CreatePointOnEdgeCurveBasic(1, &curve, &param, edgeCurve);
  }
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve*, const HyxCrvParam&, const HyxCurve*, const HyxCrvParam&,
                                              const HyxEdgeCurve*);
  // With those of the point's curves that the edge curve contains. Of a point that carries no curves, its own parameter
  // is taken on the edge curve.
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxPointOnCurve*, const HyxEdgeCurve*);
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(HyxPointOnEdgeCurve* source);
  HyxMacroPoint* CreateMacroPoint() { return CreateMacroPointBasic(); }
  HyxMacroPoint* CreateMacroPoint(HyxListPtrHyxPoint&);
  HyxMacroPoint* CreateMacroPoint(HyxMacroPoint* source);

  // Lines. Those with `limits` are unlimited, and write there where the two points lie. Points whose squared distance
  // is 0 raise an input error.
  HyxLine* CreateLine(const HyxMathPoint& start, const HyxMathPoint& end, HyxCrvLimits& limits);
  HyxLine* CreateLine(const HyxPoint* start, const HyxPoint* end, HyxCrvLimits& limits);
  HyxLine* CreateLine(const HyxPoint* start, const HyxPoint* end);   // limited to them
  // an origin beyond the model slides to the point nearest to O
  HyxLine* CreateLine(const HyxMathPoint& origin, const HyxMathDirection&);
  HyxLine* CreateLine(HyxLine* source);

  // Planes. Points that span none give null; with HyxGeoFactoryProtected_CreatePlaneWithoutThrow set, the mathematics
  // library raises instead.
  HyxPlane* CreatePlane(const HyxMathPlane& plane) { return CreatePlaneBasic(plane); }
  HyxPlane* CreatePlane();   // z = 0
  HyxPlane* CreatePlane(const HyxMathPoint& origin, const HyxMathPoint& onFirstAxis, const HyxMathPoint& third);
  HyxPlane* CreatePlane(const HyxMathDirection& normal, double d);   // normal . X + d = 0
  HyxPlane* CreatePlane(HyxPlane* source);

  // Conics; without angles a full turn, without a plane in z = 0. CreateHelix and the copy of a hyperbola are virtual:
  // see HyxBasicCreations.inc.
  HyxCircle* CreateCircle(double radius);
  HyxCircle* CreateCircle(double radius, const HyxMathPlane& plane) {
    return CreateCircleBasic(radius, plane, 0, Hyx2PI);
  }
  HyxCircle* CreateCircle(double radius, const HyxMathPlane& plane, double start, double end) {
    return CreateCircleBasic(radius, plane, start, end);
  }
  // the arc through the first three; fewer, or collinear ones, raise
  HyxCircle* CreateCircle(const HyxMathSetOfPoints*, HyxCrvLimits& unused);
  HyxEllipse* CreateEllipse(double major, double minor);
  HyxEllipse* CreateEllipse(double major, double minor, const HyxMathPlane& plane) {
    return CreateEllipseBasic(major, minor, plane, 0, Hyx2PI);
  }
  HyxEllipse* CreateEllipse(double major, double minor, const HyxMathPlane& plane, double start, double end) {
    return CreateEllipseBasic(major, minor, plane, start, end);
  }
  HyxParabola* CreateParabola(double focal, const HyxMathPlane& plane) { return CreateParabolaBasic(focal, plane); }
  HyxHyperbola* CreateHyperbola(double major, double minor, const HyxMathPlane& plane) {
    return CreateHyperbolaBasic(major, minor, plane);
  }

  // Curves in the (u, v) of a surface, whatever its metric. Three positions give the arc through them, which runs
  // counterclockwise and so may start at the last; collinear ones raise. CreateTrimmedPCurve is virtual: see
  // HyxBasicCreations.inc.
  HyxPLine* CreatePLine(const HyxSurParam& start, const HyxSurParam& end, HyxSurface* support) {
    return CreatePLineBasic(support, start, end);
  }
  // obsolete, and says so on the standard trace
  HyxPLine* CreatePLine(HyxSurface*, const HyxSurParam& start, const HyxSurParam& end);
  HyxPLine* CreatePLine(const HyxMathPoint2D& start, const HyxMathPoint2D& end);
  HyxPLine* CreatePLine(const HyxMathLine2D&);   // from its parameter 0 to 1
  HyxPCircle* CreatePCircle(double radius, const HyxSurParam& centre, double start, double end, HyxSurface* support) {
    return CreatePCircleBasic(radius, centre, start, end, support);
  }
  HyxPCircle* CreatePCircle(double radius, const HyxSurParam& centre, HyxSurface* support) {
    return CreatePCircleBasic(radius, centre, 0, Hyx2PI, support);
  }
  HyxPCircle* CreatePCircle(double radius, const HyxMathPoint2D& centre, double start, double end);
  HyxPCircle* CreatePCircle(const HyxSurParam&, const HyxSurParam&, const HyxSurParam&, HyxSurface*);
  HyxPCircle* CreatePCircle(const HyxMathPoint2D&, const HyxMathPoint2D&, const HyxMathPoint2D&);
  HyxPEllipse* CreatePEllipse(double major, double minor, double axisAngle, const HyxSurParam& centre, double start,
                              double end, HyxSurface* support) {
    return CreatePEllipseBasic(major, minor, axisAngle, centre, start, end, support);
  }
  HyxPEllipse* CreatePEllipse(double major, double minor, double axisAngle, const HyxSurParam& centre,
                              HyxSurface* support) {
    return CreatePEllipseBasic(major, minor, axisAngle, centre, 0, Hyx2PI, support);
  }
  // The angle of the axis is taken in [0, 2 pi), and as 0 when it moves the end of the major axis by no more than the
  // resolution.
  HyxPEllipse* CreatePEllipse(const HyxMathAxis2D&, double major, double minor, double start, double end, HyxSurface*);
  HyxPEllipse* CreatePEllipse(const HyxMathAxis2D& axis, double major, double minor, HyxSurface* support) {
    return CreatePEllipse(axis, major, minor, 0, Hyx2PI, support);
  }
  HyxPParabola* CreatePParabola(const HyxMathAxis2D& axis, double focal, double start, double end,
                                HyxSurface* support) {
    const double range[] = {start, end};
    return CreatePParabolaBasic(axis, focal, range, support);
  }
  HyxPParabola* CreatePParabola(const HyxMathAxis2D& axis, double focal, HyxSurface* support) {
    return CreatePParabolaBasic(axis, focal, nullptr, support);
  }
  HyxPHyperbola* CreatePHyperbola(const HyxMathAxis2D& axis, double major, double minor, double start, double end,
                                  HyxSurface* support) {
    const double range[] = {start, end};
    return CreatePHyperbolaBasic(axis, major, minor, range, support);
  }
  HyxPHyperbola* CreatePHyperbola(const HyxMathAxis2D& axis, double major, double minor, HyxSurface* support) {
    return CreatePHyperbolaBasic(axis, major, minor, nullptr, support);
  }
  HyxPCurveEquation* CreatePCurveEquation(const HyxMathFunctionX* u, const HyxMathFunctionX* v, double low, double high,
                                          double maxLow, double maxHigh, HyxSurface* support) {
    return CreatePCurveEquationBasic(u, v, low, high, maxLow, maxHigh, support);
  }
  HyxPCurveEquation* CreatePCurveEquation(const HyxMathFunctionX* u, const HyxMathFunctionX* v,
                                          const HyxCrvLimits& limits, const HyxCrvLimits& maxLimits, HyxSurface*);

  // NURBS geometry. All is copied, index offsets included. The HyxCreate forms differ only in the `caller` that the
  // basic creation gets.
  HyxNurbsCurve* CreateNurbsCurve(const HyxKnotVector& knots, int isRational, const HyxMathSetOfPoints& points,
                                  const double* weights, HyxParameterizationOption option) {
    return CreateNurbsCurveBasic(knots, isRational, points, weights, option, 0);
  }
  HyxNurbsCurve* HyxCreateNurbsCurve(const HyxKnotVector& knots, int isRational, const HyxMathSetOfPoints& points,
                                     const double* weights, HyxParameterizationOption option) {
    return CreateNurbsCurveBasic(knots, isRational, points, weights, option, 1);
  }
  HyxPNurbs* CreatePNurbs(HyxKnotVector& knots, int isRational, const double* uvPairs, const double* weights,
                          HyxSurface* support, HyxParameterizationOption option) {
    return CreatePNurbsBasic(knots, isRational, uvPairs, weights, support, option, 0);
  }
  HyxPNurbs* HyxCreatePNurbs(HyxKnotVector& knots, int isRational, const double* uvPairs, const double* weights,
                             HyxSurface* support, HyxParameterizationOption option) {
    return CreatePNurbsBasic(knots, isRational, uvPairs, weights, support, option, 1);
  }
  HyxNurbsSurface* CreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                                      const HyxMathGridOfPoints& points, const double* weights,
                                      HyxParameterizationOption option) {
    return CreateNurbsSurfaceBasic(u, v, isRational, points, weights, option, 0);
  }
  HyxNurbsSurface* HyxCreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                                         const HyxMathGridOfPoints& points, const double* weights,
                                         HyxParameterizationOption option) {
    return CreateNurbsSurfaceBasic(u, v, isRational, points, weights, option, 1);
  }

  // Bezier arcs; the last point of one is the first of the next. With one degree there are as many arcs as the points
  // fill, and points that are left over are dropped. Without any there is one arc.
  HyxBezierCurve* CreateBezierCurve(int pointCount, int arcCount, const int* degrees, const HyxMathPoint*);
  HyxBezierCurve* CreateBezierCurve(int pointCount, int degree, const HyxMathPoint*);
  HyxBezierCurve* CreateBezierCurve(int pointCount, const HyxMathPoint*);
  HyxBezierCurve* CreateBezierCurve(const HyxMathSetOfPoints*, int arcCount, const int* degrees);
  HyxBezierCurve* CreateBezierCurve(const HyxMathSetOfPoints*, int degree);
  HyxBezierCurve* CreateBezierCurve(const HyxMathSetOfPoints*);

  // Splines: quintic through values with two derivatives, cubic through points with tangents, or through points alone
  // with the tangents of the C2 spline. The ints say, from 0, which coordinates of the sets are taken. Null `params` go
  // by chord length, over all coordinates. A cubic one needs 2 points at least and a set that has its coordinates, else
  // HyxTalvexInternalError::ObjectCreationFailed.
  HyxSplineCurve* CreateSplineCurve(HYX_NODES_PARAMETERS, int ix, int iy, int iz) {
    return CreateSplineCurveBasic(HYX_NODES_ARGUMENTS, ix, iy, iz);
  }
  HyxSplineCurve* CreateSplineCurve(const HyxMathSetOfPointsNDWithVectors*, const double* params);
  HyxSplineCurve* CreateSplineCurve(const HyxMathSetOfPointsND*, int ix, int iy, int iz, const double* params);
  HyxPSpline* CreatePSpline(HYX_NODES_PARAMETERS, int iu, int iv, HyxSurface*);
  HyxPSpline* CreatePSpline(const HyxMathSetOfPointsNDWithVectors*, const double* params, HyxSurface*);
  // a set's own vectors hold unless they are null
  HyxPSpline* CreatePSpline(const HyxMathSetOfPointsND*, int iu, int iv, const double* params, HyxSurface*);

  // Surfaces around an axis.
  HyxSphere* CreateSphere(const HyxMathAxis& axis, double radius) {
    return CreateSphereBasic(axis, radius, 0, Hyx2PI, -HyxPIBY2, HyxPIBY2);
  }
  HyxSphere* CreateSphere(const HyxMathAxis& axis, double radius, double longitudeStart, double longitudeEnd,
                          double latitudeStart, double latitudeEnd) {
    return CreateSphereBasic(axis, radius, longitudeStart, longitudeEnd, latitudeStart, latitudeEnd);
  }
  HyxCylinder* CreateCylinder(const HyxMathAxis& axis, double radius, double startAngle, double endAngle,
                              double startLength, double endLength) {
    return CreateCylinderBasic(axis, radius, startAngle, endAngle, startLength, endLength);
  }
  HyxCone* CreateCone(const HyxMathAxis& axis, double semiAngle, double startRadius, double startAngle, double endAngle,
                      double startRuleLength, double endRuleLength) {
    return CreateConeBasic(axis, semiAngle, startRadius, startAngle, endAngle, startRuleLength, endRuleLength);
  }
  HyxTorus* CreateTorus(const HyxMathAxis& axis, double majorRadius, double majorStart, double majorEnd,
                        double minorRadius, double minorStart, double minorEnd) {
    return CreateTorusBasic(axis, majorRadius, majorStart, majorEnd, minorRadius, minorStart, minorEnd);
  }
  // The whole minor turn, from -pi to pi; of a torus that crosses its axis, the outer or the inner part.
  HyxTorus* CreateTorus(const HyxMathAxis&, double majorRadius, double majorStart, double majorEnd, double minorRadius,
                        bool innerPart);

  // Surfaces swept by a profile, within its own limits unless others are given. The forms with `reversed` replace a
  // curve on a surface by its image in space, where it has one, and tell whether that runs the other way.
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxCurve* profile, const HyxMathDirection&, double start, double end);
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxCurve* profile, const HyxMathDirection&, double start, double end,
                                                bool& reversed);
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxCurve* profile, const HyxCrvLimits&, const HyxMathDirection&,
                                                double start, double end, bool& reversed);
  HyxRevolutionSurface* CreateRevolutionSurface(HyxCurve* profile, const HyxMathAxis&, double startAngle,
                                                double endAngle);
  HyxRevolutionSurface* CreateRevolutionSurface(HyxCurve* profile, const HyxMathAxis&, double startAngle,
                                                double endAngle, bool& reversed);
  HyxRevolutionSurface* CreateRevolutionSurface(HyxCurve* profile, const HyxCrvLimits&, const HyxMathAxis&,
                                                double startAngle, double endAngle, bool& reversed);

  // Ruled surfaces.
  HyxRuledSurface* CreateRuledSurface(const HyxCurve* curve, const HyxMathDirection& direction, double angle,
                                      double start, double end, const HyxCrvLimits* limits,
                                      const HyxListPtrHyxCrvParam* params) {
    return CreateRuledSurfaceBasic(curve, direction, angle, start, end, limits, params);
  }
  HyxGenericRuledSurface* CreateGenericRuledSurface(HYX_NODES_PARAMETERS, int startOffset, int endOffset) {
    return CreateGenericRuledSurfaceBasic(HYX_NODES_ARGUMENTS, startOffset, endOffset);
  }

  // Geometry on other geometry; without limits, within those of the base.
  HyxOffsetSurface* CreateOffsetSurface(double offset, HyxSurface* base);
  HyxOffsetSurface* CreateOffsetSurface(double offset, HyxSurface* base, const HyxSurLimits& limits) {
    return CreateOffsetSurfaceBasic(offset, base, limits);
  }
  HyxOffsetSurface* CreateOffsetSurface(double offset, HyxSurface* base, HyxSurface* second) {
    return CreateOffsetSurfaceBasic(offset, base, second);
  }
  HyxGeometry* CreateOffset(double offset, HyxSurface* base);   // the base chooses the kind: that of a plane is a plane
  HyxProcOffsetSurface* CreateProcOffsetSurface(double offset, HyxSurface* base, const HyxSurLimits& limits) {
    return CreateProcOffsetSurfaceBasic(offset, base, limits);
  }
  HyxLinearTransfoSurface* CreateLinearTransfoSurface(HyxMathTransformation& transformation, HyxSurface* base) {
    return CreateLinearTransfoSurfaceBasic(transformation, base);
  }
  HyxNonLinearTransfoSurface* CreateNonLinearTransfoSurface(HyxMathNonLinearTransformation& transformation,
                                                            HyxSurface* base) {
    return CreateNonLinearTransfoSurfaceBasic(transformation, base);
  }
  HyxNonLinearTransfoSurface* CreateNonLinearTransfoSurface(HyxMathNonLinearTransformation& transformation,
                                                            HyxSurface* base, HyxSurLimits& limits) {
    return CreateNonLinearTransfoSurfaceBasic(transformation, base, limits);
  }
  HyxPCurve* CreateNonLinearTransfoPCurve(HyxPCurve* curve, double low, double high,
                                          HyxMathNonLinearTransformation2D* transformation, HyxSurface* support) {
    return CreateNonLinearTransfoPCurveBasic(curve, low, high, transformation, support);
  }
  HyxOrientable* CreateOrientable(HyxGeometry* geometry, int orientation) {
    return CreateOrientableBasic(geometry, orientation);
  }

  // Geometry on a definition, which is taken over once the answer is not null, or on the caller's data.
  HyxProcCurve* CreateProcCurve(HyxProcCurveDef* definition) { return CreateProcCurveBasic(definition); }
  HyxProcSurface* CreateProcSurface(HyxProcSurfaceDef* definition) { return CreateProcSurfaceBasic(definition); }
  HyxSpecSurface* CreateSpecSurface(HyxSpecSurfaceDef* definition) { return CreateSpecSurfaceBasic(definition); }
  HyxIForeignCurve* CreateForeignCurve(HyxForeignCurveData* data) { return CreateForeignCurveBasic(data); }
  HyxIForeignPCurve* CreateForeignPCurve(HyxForeignPCurveData* data, HyxSurface* support) {
    return CreateForeignPCurveBasic(data, support);
  }
  HyxIForeignSurface* CreateForeignSurface(HyxForeignSurfaceData* data) { return CreateForeignSurfaceBasic(data); }

  // Laws.
  HyxLaw* CreateConstantLaw(double value, double low, double high) { return CreateConstantLawBasic(value, low, high); }
  HyxLaw* CreateLinearLaw(double valueLow, double valueHigh, double low, double high) {
    return CreateLinearLawBasic(valueLow, valueHigh, low, high);
  }
  HyxLaw* CreateSplineLaw(int count, const double* params, const double* values) {
    return CreateSplineLawBasic(count, params, values);
  }
  HyxLaw* CreateCompositeLaw(int count, const double* bounds, const HyxMathFunctionX** functions) {
    return CreateCompositeLawBasic(count, bounds, functions);
  }
  HyxSTypeLaw* CreateSTypeLaw(double valueLow, double valueHigh, int firstOption, double low, double high,
                              int secondOption) {
    return CreateSTypeLawBasic(valueLow, valueHigh, firstOption, low, high, secondOption);
  }
  HyxLaw* CreateC2ExtrapolationCompositeLaw(const HyxLaw* law, double low, double high, int option) {
    return CreateC2ExtrapolationCompositeLawBasic(law, low, high, option);
  }
  void SetScaleOption(HyxLaw* law, int first, int second, int third) { SetScaleOptionBasic(law, first, second, third); }
  int GetScaleOption(HyxLaw* law, int& first, int& second, int& third) {
    return GetScaleOptionBasic(law, first, second, third);
  }

  // Fillets, chamfers, sweeps and drafts: nothing is read here. The tri-tangent and bi-tangent fillets are virtual.
  HyxFilletSurface* CreateFilletSurface(HYX_FILLET_PARAMETERS, short form, double radius, HYX_SIDES_PARAMETERS,
                                        int& status, bool firstFlag = false, bool secondFlag = false) {
    return CreateFilletSurfaceBasic(HYX_FILLET_ARGUMENTS, form, radius, HYX_SIDES_ARGUMENTS, status, firstFlag,
                                    secondFlag);
  }
  HyxFilletSurface* CreateFilletSurface(HYX_SPINE_FILLET_PARAMETERS) {
    return CreateFilletSurfaceBasic(HYX_SPINE_FILLET_ARGUMENTS);
  }
  HyxFilletSurface* CreateChordalFilletSurface(HYX_FILLET_PARAMETERS, short form, double chord, HYX_SIDES_PARAMETERS,
                                               int& status) {
    return CreateChordalFilletSurfaceBasic(HYX_FILLET_ARGUMENTS, form, chord, HYX_SIDES_ARGUMENTS, status);
  }
  HyxFilletSurface* CreateChordalFilletSurface(HYX_SPINE_FILLET_PARAMETERS) {
    return CreateChordalFilletSurfaceBasic(HYX_SPINE_FILLET_ARGUMENTS);
  }
  HyxSurface* CreateSweepCircleSurface(HYX_FILLET_PARAMETERS, short form, double radius, HyxCurve* spine,
                                       HYX_SIDES_PARAMETERS, int& status) {
    return CreateSweepCircleSurfaceBasic(HYX_FILLET_ARGUMENTS, form, radius, spine, HYX_SIDES_ARGUMENTS, status);
  }
  HyxGenericFillet* CreateGenericFillet(HYX_FILLET_PARAMETERS, const HyxMathBox2D* box, bool firstFlag = false,
                                        bool secondFlag = false) {
    return CreateGenericFilletBasic(HYX_FILLET_ARGUMENTS, box, firstFlag, secondFlag);
  }
  HyxChamferSurface* CreateChamferSurface(HYX_CHAMFER_PARAMETERS) {
    return CreateChamferSurfaceBasic(HYX_NODES_ARGUMENTS, offset1, offset2, form, mode, size1, size2,
                                     HYX_SIDES_ARGUMENTS);
  }
  HyxCircularSweep* CreateCircularSweep(const HyxMathSetOfPointsNDWithVectors* points, const double* params) {
    return CreateCircularSweepBasic(points, params);
  }
  HyxSweepSurface* CreateSweepSurface(HyxNurbsSurface* surface) { return CreateSweepSurfaceBasic(surface); }
  HyxSweepSegmentSurface* CreateSweepSegmentSurface(const HyxSweepSegmentSurfaceCreationData* data) {
    return CreateSweepSegmentSurfaceBasic(data);
  }
  HyxDraftSurface* CreateDraftSurface(HyxDraftSurfaceCreationData* data) { return CreateDraftSurfaceBasic(data); }
  HyxDraftSurface* CreateDraftSurface(const HyxCurve* curve, const HyxMathDirection& direction, double angle,
                                      double start, double end, HyxMathSetOfPointsND& samples,
                                      const HyxCrvLimits* limits, const HyxListPtrHyxCrvParam* params) {
    return CreateDraftSurfaceBasic(curve, direction, angle, start, end, samples, limits, params);
  }
  HyxDirectionalSurface* CreateDirectionalSurface(HyxPCurve* curve, HyxCrvLimits* limits, double start, double end,
                                                  HyxMathSetOfPointsND& samples) {
    return CreateDirectionalSurfaceBasic(curve, limits, start, end, samples);
  }

  HyxBody* CreateBody(int, const char*, const char*, int) { RaiseUnavailableMethod("CreateBody"); }

  // Gives the target the limits that are to its maximal ones as the source's are to theirs.
  static void MapCrvLimits(const HyxCurve* source, HyxCurve* target);

  // true when they differ: farther apart than the resolution
  bool Compare(const HyxMathPoint&, const HyxMathPoint&) const;
  int GetOldestElem(HyxGeometry* first, HyxGeometry* second) { return GetOldestElemBasic(first, second); }

  // For a factory that doesn't implement an operation.
  [[noreturn]] void* NoDefaultImplemention(const char* method) const { RaiseUnavailableMethod(method); }
  [[noreturn]] void* NoDefaultImplemention() const;   // GeoObIntBadGeometry

  // From here on what a concrete factory implements or may override. Factories are built in other libraries: keep the
  // order.

  // which was made first, 1 or 2; 0 when it can't be told
  virtual int GetOldestElemBasic(HyxGeometry*, HyxGeometry*) { return 0; }
  virtual HyxQelScaleCategory GetScaleCategory() const = 0;

  // The factories of other libraries, which stay this one's; null without that library, and until one is asked for with
  // `create`.
  virtual HyxGeoMeshFactory* GetGeoMeshFactory() = 0;
  virtual HyxGeoPolyFactory* GetGeoPolyFactory(bool create) = 0;

  // The basic creations, and among them the five virtual creators.
#define HYX_BASIC(Kind, name, parameters) virtual Kind* name parameters = 0;
#define HYX_CREATOR(Kind, name, parameters) virtual Kind* name parameters;
#include "HyxBasicCreations.inc"

  // Sizes and tolerances (HyxRootSharedDataQel.h).
  virtual double GetInfinite() const = 0;
  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const = 0;
  virtual void SetModelSize(const double&) = 0;
  virtual void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) = 0;
  virtual void SetScaleCategory(HyxQelScaleCategory) = 0;
  virtual const HyxTolerance& GetToleranceObject() const = 0;
  virtual double GetModelSize() const = 0;
  virtual double GetUnit() const = 0;
  virtual void SetUnit(double metres) = 0;
  // the one record of the process, filled for this factory (HyxQelInternalTol.h)
  virtual HyxQelInternalTol* GetQelInternalTol();
  virtual HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, bool raise) const = 0;
  virtual double GetIdenticalPointTolerance() const;   // obsolete, and says so: the resolution

  virtual HyxGeoFactory* GetImplicitGeoFactory() const = 0;
  virtual HyxGeoFactory* GetGeoFactory() const = 0;

  // Its objects.
  // here: null, and a line on the standard trace
  virtual HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type = HyxGeometryType);
  virtual void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject&);
  virtual void Remove(HyxBody*, HyxTopData&) = 0;
  virtual void Remove(HyxIQelObject*, HyxQelJournalList*) = 0;
  virtual void Remove(HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies) = 0;
  virtual const HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId);   // here: raises UnavailableMethod

  virtual void AddKernelAttributeKey(int key, int value) = 0;
  virtual void RemoveKernelAttributeKey(int key) = 0;
  virtual int GetKernelAttributeKey(int index, int& value) const = 0;
  virtual int GetNbKernelAttributeKeys() const = 0;

  virtual void Tass();                                       // here: only a line on the standard trace
  virtual unsigned long HyxAddRefFrom(void* holder, bool);   // AddRef and Release; a null holder is fatal
  virtual unsigned long HyxReleaseFrom(void* holder, bool);
  virtual int IsATypeOf(unsigned type) const { return type == 0 || type == HyxGeoFactoryType; }
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}

  // Three integers that a law keeps for its users.
  virtual void SetScaleOptionBasic(HyxLaw*, int first, int second, int third) = 0;
  virtual int GetScaleOptionBasic(HyxLaw*, int& first, int& second, int& third) = 0;

  virtual HyxCldSubPolygon* CreateCldSubPolygon(const HyxCldPolygon* polygon) {
    return CreateCldSubPolygonBasic(polygon);
  }
  // by the mesh factory; without one, UnavailableMethod
  virtual HyxCldSubPolygon* CreateCldSubPolygonBasic(const HyxCldPolygon*);
  virtual HyxUserGeometry* CreateUserGeometry(HyxGeometry*);               // an object that stands for that geometry
  virtual HyxGeoImplicitFactory* GetGeoImplicitFactory(bool create) = 0;   // like GetGeoPolyFactory

protected:
  explicit HyxGeoFactoryProtected(HyxQelMode) {}

  void InitRootContainer();   // fills the two fields from the container that it is tied to, once; nothing without one
  [[noreturn]] void RaiseUnavailableMethod(const char* method) const;

  HyxRootContainerQel* _RootContainer = nullptr;   // the one that holds the objects; not counted
  short _Implicit = 0;   // 1: that is the implicit companion of its own container, so it creates explicit objects
};
