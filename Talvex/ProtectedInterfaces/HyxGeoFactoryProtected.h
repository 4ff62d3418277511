#pragma once
#include "HyxBasicCreations.h"
#include "HyxGeoMeshFactory.h"
#include "HyxMathConstants.h"
#include "HyxQelSessionTolerances.h"
#include "HyxTolerance.h"

class HyxGeoImplicitFactory;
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
// What holds for every creator:
//
// - The new object belongs to the factory until it is removed or the factory is closed: don't release it. It is
//   explicit or implicit, like the factory whose creation interface this is.
// - Arrays, sets, knot vectors, limits and functions are copied, and stay the caller's. Geometry is not copied: the new
//   object refers to it as its *support*, and keeps it in the model. A support from another factory raises
//   HyxTalvexInputError::ObjectCannotBeReferredTo.
// - A creator that takes a `source` makes a copy of that object: see "Copies" below.
// - Lengths are in the unit of the model, millimetres by default, and angles are in radians. An arc around a centre or
//   an axis has a start angle from 0 to 2 pi, and an end angle that is larger by one turn at most.
// - A radius or a focal distance is at least the resolution. The directions of a plane or an axis system are
//   perpendicular unit vectors. A point lies inside the model (see HyxGeoFactory::GetInfinite).
// - A wrong value raises a HyxTalvexInputError that names it, and nothing is created. A null pointer raises
//   HyxTalvexInputError::InvalidPointer, or a HyxFatalError where the creator has to read it to complete the
//   definition, as it reads a `source`. A closed factory raises the HyxGeoObInError "GeoObInClosedFactory".
//
// Each creator completes a definition and hands it to a *basic creation*, which a concrete factory implements.
// HyxBasicCreations.inc lists those, and HyxBasicCreations.h spells out the parameters that stand here as
// HYX_..._PARAMETERS. A factory answers null for a kind that it lacks; a creator that has more to do with the new
// object then raises a HyxFatalError. Where a comment says "always", it speaks of the factory of this library, the one
// that HyxCreateQelContainer makes. What is "fatal" raises a HyxFatalError, which can be caught like any other.
class HyxGeoFactoryProtected : public HyxBaseUnknown {
  HyxDeclareClass(HyxGeoFactoryProtected, HyxBaseUnknown)

  // The creation interface of a factory. It lives as long as the factory, and no reference is added: don't release it.
  // A factory that is null or has no such interface raises a HyxFatalError.
  static HyxGeoFactoryProtected* GetFactoryProtectedInterface(HyxGeoFactory*);

  // Points

  HyxCartesianPoint* CreateCartesianPoint(const HyxMathPoint& point) {
    return CreateCartesianPointBasic(point.x, point.y, point.z);
  }
  HyxCartesianPoint* CreateCartesianPoint(double x, double y, double z) { return CreateCartesianPointBasic(x, y, z); }
  // Obsolete: creates a point at the origin, and writes a warning on the standard trace.
  HyxCartesianPoint* CreateCartesianPoint();

  // A point on a curve or on a surface keeps its parameters, and so moves when its support changes.
  HyxPointOnCurve* CreatePointOnCurve(const HyxCrvParam& param, HyxCurve* support) {
    return CreatePointOnCurveBasic(param, support);
  }
  HyxPointOnSurface* CreatePointOnSurface(const HyxSurParam& param, HyxSurface* support) {
    return CreatePointOnSurfaceBasic(param, support);
  }
  // The point (x, y, 0) on the datum plane OIJ. A point beyond the limits of that plane raises
  // HyxTalvexInternalError::PointSurfaceProjectionFailed.
  HyxPointOnSurface* CreatePointOnSurface(const HyxMathPoint2D&);

  // A point on an edge curve is given by its position on one or more of the curves that the edge curve contains, or on
  // the edge curve itself. The first position tells where it lies; without any it lies at the start of the edge curve.
  // A curve that the edge curve doesn't contain raises HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve.
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(int count, const HyxCurve* const* curves, const HyxCrvParam* params,
                                              const HyxEdgeCurve* edgeCurve) {
    return CreatePointOnEdgeCurveBasic(count, curves, params, edgeCurve);
  }
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve* curve, const HyxCrvParam& param,
                                              const HyxEdgeCurve* edgeCurve) {
    return CreatePointOnEdgeCurveBasic(1, &curve, &param, edgeCurve);
  }
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxCurve* first, const HyxCrvParam& onFirst, const HyxCurve* second,
                                              const HyxCrvParam& onSecond, const HyxEdgeCurve*);
  // Takes the positions of the point on those of its curves that the edge curve contains. If the point carries no
  // curves, it stays where it is when the edge curve contains the curve on which it lies. Otherwise its own parameter
  // is taken as a parameter on the edge curve.
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(const HyxPointOnCurve*, const HyxEdgeCurve*);

  // A macro point groups other points, which are its supports. The form without arguments creates an empty one.
  HyxMacroPoint* CreateMacroPoint() { return CreateMacroPointBasic(); }
  HyxMacroPoint* CreateMacroPoint(HyxListPtrHyxPoint&);

  // Lines

  // The two forms with `limits` create the unlimited line through two points, and write into `limits` where the points
  // lie on it. Points whose squared distance is 0 raise HyxTalvexInputError::InvalidInputValueLargerThanR.
  HyxLine* CreateLine(const HyxMathPoint& start, const HyxMathPoint& end, HyxCrvLimits& limits);
  HyxLine* CreateLine(const HyxPoint* start, const HyxPoint* end, HyxCrvLimits& limits);
  // The line that is limited to two points. It takes their coordinates only: they don't become its supports. For a
  // limited line between two HyxMathPoints, call HyxGeoFactory::CreateLine.
  HyxLine* CreateLine(const HyxPoint* start, const HyxPoint* end);
  // An unlimited line. An origin that is farther from O than sqrt(3) * GetInfinite() is replaced by the point of the
  // line that is nearest to O.
  HyxLine* CreateLine(const HyxMathPoint& origin, const HyxMathDirection&);

  // Planes

  HyxPlane* CreatePlane(const HyxMathPlane& plane) { return CreatePlaneBasic(plane); }
  HyxPlane* CreatePlane();   // the plane z = 0
  // The plane through three points. It answers null if they lie on one line. While the setting
  // HyxGeoFactoryProtected_CreatePlaneWithoutThrow is not 0, such points raise a HyxMathInputError instead, although
  // the name of the setting suggests the opposite.
  HyxPlane* CreatePlane(const HyxMathPoint& origin, const HyxMathPoint& onFirstAxis, const HyxMathPoint& third);
  // The plane of the points X with normal . X + d = 0. Its origin is its nearest point to O.
  HyxPlane* CreatePlane(const HyxMathDirection& normal, double d);

  // Conics. CreateHelix is virtual, and is declared in HyxBasicCreations.inc.

  // A circle around the origin of `plane`, or around O in the plane z = 0. Angles run from the first direction of the
  // plane towards its second; without angles the circle is a full turn.
  HyxCircle* CreateCircle(double radius);
  HyxCircle* CreateCircle(double radius, const HyxMathPlane& plane) {
    return CreateCircleBasic(radius, plane, 0, Hyx2PI);
  }
  HyxCircle* CreateCircle(double radius, const HyxMathPlane& plane, double startAngle, double endAngle) {
    return CreateCircleBasic(radius, plane, startAngle, endAngle);
  }
  // The arc from the first point of a set through the second to the third. Further points are ignored, and `unused` is
  // neither read nor written. Fewer than three points raise HyxTalvexInputError::InvalidInputValueLargerThanI, and
  // three on one line a HyxMathInputError.
  HyxCircle* CreateCircle(const HyxMathSetOfPoints*, HyxCrvLimits& unused);

  // The ellipse origin + major cos(a) U + minor sin(a) V, where U and V are the directions of `plane`, or of the plane
  // z = 0. `minor` is not larger than `major`, but for rounding. Without angles the ellipse is a full turn.
  HyxEllipse* CreateEllipse(double major, double minor);
  HyxEllipse* CreateEllipse(double major, double minor, const HyxMathPlane& plane) {
    return CreateEllipseBasic(major, minor, plane, 0, Hyx2PI);
  }
  HyxEllipse* CreateEllipse(double major, double minor, const HyxMathPlane& plane, double startAngle, double endAngle) {
    return CreateEllipseBasic(major, minor, plane, startAngle, endAngle);
  }

  // An unlimited parabola with its apex at the origin of the plane. Its focus lies at the distance `focal` from there,
  // in the first direction of the plane.
  HyxParabola* CreateParabola(double focal, const HyxMathPlane& plane) { return CreateParabolaBasic(focal, plane); }
  // The unlimited branch origin + major cosh(a) U + minor sinh(a) V, where U and V are the directions of the plane.
  HyxHyperbola* CreateHyperbola(double major, double minor, const HyxMathPlane& plane) {
    return CreateHyperbolaBasic(major, minor, plane);
  }

  // Curves on a surface. They are lines and conics in the parameters (u, v) of their support, and their radii are
  // measured there, not in space. The forms without a support lie on the datum plane OIJ, where (u, v) is (x, y).
  // CreateTrimmedPCurve is virtual, and is declared in HyxBasicCreations.inc.

  HyxPLine* CreatePLine(const HyxSurParam& start, const HyxSurParam& end, HyxSurface* support) {
    return CreatePLineBasic(support, start, end);
  }
  // Obsolete: the form with the support first works, but writes a warning on the standard trace.
  HyxPLine* CreatePLine(HyxSurface* support, const HyxSurParam& start, const HyxSurParam& end);
  // A point beyond the limits of the datum plane raises HyxTalvexInternalError::PointSurfaceProjectionFailed.
  HyxPLine* CreatePLine(const HyxMathPoint2D& start, const HyxMathPoint2D& end);
  // The part of a line between its parameters 0 and 1.
  HyxPLine* CreatePLine(const HyxMathLine2D&);

  // The angles of a circle on a surface run from u towards v. Without angles the circle is a full turn.
  HyxPCircle* CreatePCircle(double radius, const HyxSurParam& centre, double startAngle, double endAngle,
                            HyxSurface* support) {
    return CreatePCircleBasic(radius, centre, startAngle, endAngle, support);
  }
  HyxPCircle* CreatePCircle(double radius, const HyxSurParam& centre, HyxSurface* support) {
    return CreatePCircleBasic(radius, centre, 0, Hyx2PI, support);
  }
  HyxPCircle* CreatePCircle(double radius, const HyxMathPoint2D& centre, double startAngle, double endAngle);
  // The two forms with three positions create the arc between `a` and `c` that passes through `b`. It runs
  // counterclockwise in any case, and so may start at `c`. Positions on one line raise a HyxMathInputError.
  HyxPCircle* CreatePCircle(const HyxSurParam& a, const HyxSurParam& b, const HyxSurParam& c, HyxSurface* support);
  HyxPCircle* CreatePCircle(const HyxMathPoint2D& a, const HyxMathPoint2D& b, const HyxMathPoint2D& c);

  // `axisAngle` leads from the direction of u to the major axis, and the start and end angles count from that axis.
  // Without them the ellipse is a full turn.
  HyxPEllipse* CreatePEllipse(double major, double minor, double axisAngle, const HyxSurParam& centre,
                              double startAngle, double endAngle, HyxSurface* support) {
    return CreatePEllipseBasic(major, minor, axisAngle, centre, startAngle, endAngle, support);
  }
  HyxPEllipse* CreatePEllipse(double major, double minor, double axisAngle, const HyxSurParam& centre,
                              HyxSurface* support) {
    return CreatePEllipseBasic(major, minor, axisAngle, centre, 0, Hyx2PI, support);
  }
  // The two forms with `axis` take its origin as the centre, and its first direction as the major axis. The angle of
  // that direction is taken in [0, 2 pi), and as 0 if this moves the ends of both axes by the resolution at most, in
  // (u, v) and in space.
  HyxPEllipse* CreatePEllipse(const HyxMathAxis2D& axis, double major, double minor, double startAngle, double endAngle,
                              HyxSurface* support);
  HyxPEllipse* CreatePEllipse(const HyxMathAxis2D& axis, double major, double minor, HyxSurface* support) {
    return CreatePEllipse(axis, major, minor, 0, Hyx2PI, support);
  }

  // The parabola origin + t^2 / (4 focal) U + t V, for t from `start` to `end`. U is the first direction of `axis`, and
  // V lies a quarter turn further. Without `start` and `end` it is limited to a stretch inside the limits of the
  // support: the one with the apex, or else the longest. If there is none,
  // HyxTalvexInputError::InvalidInputObjectIsEmpty is raised.
  HyxPParabola* CreatePParabola(const HyxMathAxis2D& axis, double focal, double start, double end,
                                HyxSurface* support) {
    const double range[] = {start, end};
    return CreatePParabolaBasic(axis, focal, range, support);
  }
  HyxPParabola* CreatePParabola(const HyxMathAxis2D& axis, double focal, HyxSurface* support) {
    return CreatePParabolaBasic(axis, focal, nullptr, support);
  }

  // The branch origin + major cosh(a) U + minor sinh(a) V, for a from `start` to `end`. U is the first direction of
  // `axis`, and V lies a quarter turn further. Without `start` and `end` it is limited to a stretch inside the limits
  // of the support: the one with the apex, or else the longest. If there is none,
  // HyxTalvexInputError::InvalidInputObjectIsEmpty is raised.
  HyxPHyperbola* CreatePHyperbola(const HyxMathAxis2D& axis, double major, double minor, double start, double end,
                                  HyxSurface* support) {
    const double range[] = {start, end};
    return CreatePHyperbolaBasic(axis, major, minor, range, support);
  }
  HyxPHyperbola* CreatePHyperbola(const HyxMathAxis2D& axis, double major, double minor, HyxSurface* support) {
    return CreatePHyperbolaBasic(axis, major, minor, nullptr, support);
  }

  // The curve (u(t), v(t)) of two functions. Its limits in t lie within its maximal limits, up to which it can be
  // extended later. With a function of a class of your own, the model can't be saved.
  HyxPCurveEquation* CreatePCurveEquation(const HyxMathFunctionX* u, const HyxMathFunctionX* v, double low, double high,
                                          double maxLow, double maxHigh, HyxSurface* support) {
    return CreatePCurveEquationBasic(u, v, low, high, maxLow, maxHigh, support);
  }
  HyxPCurveEquation* CreatePCurveEquation(const HyxMathFunctionX* u, const HyxMathFunctionX* v,
                                          const HyxCrvLimits& limits, const HyxCrvLimits& maxLimits,
                                          HyxSurface* support);

  // NURBS geometry. There are exactly as many control points as the knot vectors ask for, or
  // HyxTalvexInputError::InvalidInputValueBeetweenI is raised. So it is for periodic knots with a degree above 316 that
  // also exceeds the number of their control points. Rational geometry has a weight above 0 for each control point, and
  // one below 1e-30 of the largest counts as 0; otherwise `weights` is not read, and may be null. A knot vector keeps
  // its index offset. `option` doesn't change the geometry. A creator whose name begins with HyxCreate makes the same
  // as its twin without the Hyx.

  HyxNurbsCurve* CreateNurbsCurve(const HyxKnotVector& knots, int isRational, const HyxMathSetOfPoints& points,
                                  const double* weights, HyxParameterizationOption option) {
    return CreateNurbsCurveBasic(knots, isRational, points, weights, option, HyxCalledByCreate);
  }
  HyxNurbsCurve* HyxCreateNurbsCurve(const HyxKnotVector& knots, int isRational, const HyxMathSetOfPoints& points,
                                     const double* weights, HyxParameterizationOption option) {
    return CreateNurbsCurveBasic(knots, isRational, points, weights, option, HyxCalledByHyxCreate);
  }

  // A NURBS curve on a surface. `uvPairs` holds its control points as u, v, u, v and so on.
  HyxPNurbs* CreatePNurbs(HyxKnotVector& knots, int isRational, const double* uvPairs, const double* weights,
                          HyxSurface* support, HyxParameterizationOption option) {
    return CreatePNurbsBasic(knots, isRational, uvPairs, weights, support, option, HyxCalledByCreate);
  }
  HyxPNurbs* HyxCreatePNurbs(HyxKnotVector& knots, int isRational, const double* uvPairs, const double* weights,
                             HyxSurface* support, HyxParameterizationOption option) {
    return CreatePNurbsBasic(knots, isRational, uvPairs, weights, support, option, HyxCalledByHyxCreate);
  }

  // The grid has a row for each control point in u, and a column for each one in v. The weights follow it row by row:
  // that of the point (i, j), counted from 0, is weights[i * columns + j].
  HyxNurbsSurface* CreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                                      const HyxMathGridOfPoints& points, const double* weights,
                                      HyxParameterizationOption option) {
    return CreateNurbsSurfaceBasic(u, v, isRational, points, weights, option, HyxCalledByCreate);
  }
  HyxNurbsSurface* HyxCreateNurbsSurface(const HyxKnotVector& u, const HyxKnotVector& v, int isRational,
                                         const HyxMathGridOfPoints& points, const double* weights,
                                         HyxParameterizationOption option) {
    return CreateNurbsSurfaceBasic(u, v, isRational, points, weights, option, HyxCalledByHyxCreate);
  }

  // Bezier curves. The last control point of an arc is the first of the next one, and is given once. Points that are
  // left over after the last arc are dropped.

  // The forms with `degrees` take one degree for each arc. The forms with `degree` make as many arcs of that degree as
  // the points fill. The forms with neither make a single arc of all the points.
  HyxBezierCurve* CreateBezierCurve(int pointCount, int arcCount, const int* degrees, const HyxMathPoint* points);
  HyxBezierCurve* CreateBezierCurve(int pointCount, int degree, const HyxMathPoint* points);
  HyxBezierCurve* CreateBezierCurve(int pointCount, const HyxMathPoint* points);
  HyxBezierCurve* CreateBezierCurve(const HyxMathSetOfPoints*, int arcCount, const int* degrees);
  HyxBezierCurve* CreateBezierCurve(const HyxMathSetOfPoints*, int degree);
  HyxBezierCurve* CreateBezierCurve(const HyxMathSetOfPoints*);

  // Splines, which pass through two given points or more. `params` holds the parameter of each point, and they
  // increase strictly. Where it is an array it may be null: the parameters then follow the lengths of the chords, which
  // are measured over all coordinates of the set. `ix`, `iy`, `iz`, `iu` and `iv` choose coordinates of a set, counted
  // from 0. A cubic spline of too few points or of missing coordinates raises
  // HyxTalvexInternalError::ObjectCreationFailed.

  // The quintic spline through points with given first and second derivatives.
  HyxSplineCurve* CreateSplineCurve(HYX_NODES_PARAMETERS, int ix, int iy, int iz) {
    return CreateSplineCurveBasic(HYX_NODES_ARGUMENTS, ix, iy, iz);
  }
  // The cubic spline through points with given first derivatives. The set has the dimension 3.
  HyxSplineCurve* CreateSplineCurve(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents, const double* params);
  // The cubic spline through points alone. Its tangents are chosen so that its second derivative is continuous.
  HyxSplineCurve* CreateSplineCurve(const HyxMathSetOfPointsND* points, int ix, int iy, int iz, const double* params);

  // The quintic spline on a surface through positions with given first and second derivatives.
  HyxPSpline* CreatePSpline(HYX_NODES_PARAMETERS, int iu, int iv, HyxSurface* support);
  // The cubic spline on a surface through positions with given first derivatives. The set has the dimension 2.
  HyxPSpline* CreatePSpline(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents, const double* params,
                            HyxSurface* support);
  // The cubic spline on a surface through positions alone, with tangents that make its second derivative continuous. If
  // the set is a HyxMathSetOfPointsNDWithVectors, each of its vectors that has a length replaces the computed tangent.
  HyxPSpline* CreatePSpline(const HyxMathSetOfPointsND* points, int iu, int iv, const double* params,
                            HyxSurface* support);

  // Surfaces around the third direction of an axis system. Angles around it run from the first direction towards the
  // second.

  // Latitudes lie between -pi/2 and pi/2. Without angles the sphere is whole.
  HyxSphere* CreateSphere(const HyxMathAxis& axis, double radius) {
    return CreateSphereBasic(axis, radius, 0, Hyx2PI, -HyxPIBY2, HyxPIBY2);
  }
  HyxSphere* CreateSphere(const HyxMathAxis& axis, double radius, double longitudeStart, double longitudeEnd,
                          double latitudeStart, double latitudeEnd) {
    return CreateSphereBasic(axis, radius, longitudeStart, longitudeEnd, latitudeStart, latitudeEnd);
  }
  // The two lengths are measured along the axis, from its origin.
  HyxCylinder* CreateCylinder(const HyxMathAxis& axis, double radius, double startAngle, double endAngle,
                              double startLength, double endLength) {
    return CreateCylinderBasic(axis, radius, startAngle, endAngle, startLength, endLength);
  }
  // `startRadius` is the radius at the origin of the axis, and may be 0. `semiAngle` lies between the axis and the
  // rules, the straight lines of the cone. It is not 0 and less than pi/2 in size; a negative one makes the cone narrow
  // along the axis. The two lengths are measured along the rules from the circle of `startRadius`, and don't pass the
  // apex.
  HyxCone* CreateCone(const HyxMathAxis& axis, double semiAngle, double startRadius, double startAngle, double endAngle,
                      double startRuleLength, double endRuleLength) {
    return CreateConeBasic(axis, semiAngle, startRadius, startAngle, endAngle, startRuleLength, endRuleLength);
  }
  // The major angles run around the axis. The minor angles run around the tube: 0 is farthest from the axis, and the
  // start lies between -2 pi and 2 pi. If the minor radius is the larger one, the tube crosses the axis, and the minor
  // angles must lie between two such crossings.
  HyxTorus* CreateTorus(const HyxMathAxis& axis, double majorRadius, double majorStart, double majorEnd,
                        double minorRadius, double minorStart, double minorEnd) {
    return CreateTorusBasic(axis, majorRadius, majorStart, majorEnd, minorRadius, minorStart, minorEnd);
  }
  // The torus with the whole tube, from the minor angle -pi to pi. Of a tube that crosses the axis it is the outer
  // part, shaped like an apple, or with `innerPart` the inner one, shaped like a lemon.
  HyxTorus* CreateTorus(const HyxMathAxis&, double majorRadius, double majorStart, double majorEnd, double minorRadius,
                        bool innerPart);

  // Surfaces that a profile sweeps, within its current limits or within `limits`.
  //
  // If the profile is a curve on a surface, the forms with `reversed` sweep its image in space instead, where
  // HyxPCurve::Create3DCurve gives one. They set `reversed` to whether that image runs against the profile, and to
  // false when they sweep the profile itself. The image is a further object of the factory: an explicit one for a
  // tabulated cylinder, an implicit one for a surface of revolution.

  // The profile, moved along the direction by all lengths from `start` to `end`.
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxCurve* profile, const HyxMathDirection&, double start, double end);
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxCurve* profile, const HyxMathDirection&, double start, double end,
                                                bool& reversed);
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxCurve* profile, const HyxCrvLimits& limits, const HyxMathDirection&,
                                                double start, double end, bool& reversed);
  // The profile, turned about the third direction of the axis system. At the angle 0 it lies where it is.
  HyxRevolutionSurface* CreateRevolutionSurface(HyxCurve* profile, const HyxMathAxis&, double startAngle,
                                                double endAngle);
  HyxRevolutionSurface* CreateRevolutionSurface(HyxCurve* profile, const HyxMathAxis&, double startAngle,
                                                double endAngle, bool& reversed);
  HyxRevolutionSurface* CreateRevolutionSurface(HyxCurve* profile, const HyxCrvLimits& limits, const HyxMathAxis&,
                                                double startAngle, double endAngle, bool& reversed);

  // Ruled surfaces

  // Always answers null. The ruled surface between two curves has no creator: call its basic creation,
  // CreateRuledSurfaceBasic(first, firstV, startV, second, secondV, endV).
  HyxRuledSurface* CreateRuledSurface(const HyxCurve* curve, const HyxMathDirection& direction, double angle,
                                      double start, double end, const HyxCrvLimits* limits,
                                      const HyxListPtrHyxCrvParam* params) {
    return CreateRuledSurfaceBasic(curve, direction, angle, start, end, limits, params);
  }
  // The ruled surface between two quintic splines with the same parameters: one at v = 0, the other at v = 1. Each
  // takes three consecutive coordinates of the sets, which begin at `startOffset` and at `endOffset`, counted from 0.
  HyxGenericRuledSurface* CreateGenericRuledSurface(HYX_NODES_PARAMETERS, int startOffset, int endOffset) {
    return CreateGenericRuledSurfaceBasic(HYX_NODES_ARGUMENTS, startOffset, endOffset);
  }

  // Geometry on other geometry

  // The surface at the distance `offset` from the base, along its normal, and with the parameters of the base. `limits`
  // lie within the maximal limits of the base; without them its current limits are taken. An offset beyond a centre of
  // curvature is not refused: the surface turns over there.
  HyxOffsetSurface* CreateOffsetSurface(double offset, HyxSurface* base);
  HyxOffsetSurface* CreateOffsetSurface(double offset, HyxSurface* base, const HyxSurLimits& limits) {
    return CreateOffsetSurfaceBasic(offset, base, limits);
  }
  // The form with two surfaces always answers null.
  HyxOffsetSurface* CreateOffsetSurface(double offset, HyxSurface* base, HyxSurface* second) {
    return CreateOffsetSurfaceBasic(offset, base, second);
  }
  // An offset of the kind that the base chooses, within its current limits: that of a plane is a plane. The answer is a
  // HyxSurface, and is explicit even when the implicit factory is asked.
  HyxGeometry* CreateOffset(double offset, HyxSurface* base);
  // The geometry that CreateOffsetSurface gives, under another type.
  HyxProcOffsetSurface* CreateProcOffsetSurface(double offset, HyxSurface* base, const HyxSurLimits& limits) {
    return CreateProcOffsetSurfaceBasic(offset, base, limits);
  }
  // The image of the base, with its parameters and its current limits. A transformation that has no inverse raises
  // HyxTalvexInputError::InvalidInputObjectTypeNotSupported.
  HyxLinearTransfoSurface* CreateLinearTransfoSurface(HyxMathTransformation& transformation, HyxSurface* base) {
    return CreateLinearTransfoSurfaceBasic(transformation, base);
  }
  // The image of the base under a user's own map, which is copied. It has the parameters of the base, and its current
  // limits unless others are given. It can't be saved.
  HyxNonLinearTransfoSurface* CreateNonLinearTransfoSurface(HyxMathNonLinearTransformation& transformation,
                                                            HyxSurface* base) {
    return CreateNonLinearTransfoSurfaceBasic(transformation, base);
  }
  HyxNonLinearTransfoSurface* CreateNonLinearTransfoSurface(HyxMathNonLinearTransformation& transformation,
                                                            HyxSurface* base, HyxSurLimits& limits) {
    return CreateNonLinearTransfoSurfaceBasic(transformation, base, limits);
  }
  // Always answers null.
  HyxPCurve* CreateNonLinearTransfoPCurve(HyxPCurve* curve, double low, double high,
                                          HyxMathNonLinearTransformation2D* transformation, HyxSurface* support) {
    return CreateNonLinearTransfoPCurveBasic(curve, low, high, transformation, support);
  }
  // An object that pairs a geometry with an orientation, 1 or -1. Any other value raises
  // HyxTalvexInputError::InvalidInputOrientation.
  HyxOrientable* CreateOrientable(HyxGeometry* geometry, int orientation) {
    return CreateOrientableBasic(geometry, orientation);
  }

  // Edge curves: one edge, described by several curves, which become its supports. HyxEdgeCurve.h explains what they
  // do. Their kinds say what the curves are: an intersection curve has a p-curve on each of two surfaces, the curves of
  // a similar curve each describe the whole edge, a merged curve takes two curves as one, and a contact curve has one
  // edge curve and a surface.
  //
  // The forms with `mappings` copy them. All mappings lead from one reference curve, each to another curve; one without
  // a second curve stands for the reference curve, and may be left out. The edge curve has the maximal limits that all
  // of them cover. Where a form has a `tolerance`, the edge curve records that as its gap, and measures it otherwise.
  // No distance between the curves is refused.
  //
  // A curve that is given twice raises HyxTalvexInputError::InvalidInputCurveSeveralTimesInEdgeCurve. A mapping with
  // another reference curve than the first one, or a HyxAdjustedMapX, raises InvalidInputCurveDoesNotBelongToEdgeCurve.

  HyxIntCurve* CreateIntCurve(int count, const HyxMapX** mappings, double tolerance) {
    return CreateIntCurveBasic(count, mappings, tolerance);
  }
  // Both p-curves are taken within their limits, as the curves of a merged curve are. So they must start and end at the
  // same places in space; closed ones too.
  HyxIntCurve* CreateIntCurve(HyxPCurve* first, HyxPCurve* second) { return CreateIntCurveBasic(first, second); }

  HyxSimCurve* CreateSimCurve(int count, const HyxMapX** mappings, double tolerance) {
    return CreateSimCurveBasic(count, mappings, tolerance);
  }
  // The parameters of the curves correspond in proportion, between the limits that are given for each, or between their
  // own. An orientation is 1, or -1 for a curve that runs the other way; without orientations all run the same way.
  HyxSimCurve* CreateSimCurve(HyxListPtrHyxCurve& curves, HyxListPtrHyxCrvLimits& limits, HyxRawCollint& orientations,
                              double tolerance) {
    return CreateSimCurveBasic(curves, limits, orientations, tolerance);
  }
  HyxSimCurve* CreateSimCurve(HyxListPtrHyxCurve& curves, HyxRawCollint& orientations, double tolerance);
  HyxSimCurve* CreateSimCurve(HyxListPtrHyxCurve& curves, double tolerance);
  HyxSimCurve* CreateSimCurve(HyxCurve* curve);

  HyxMergedCurve* CreateMergedCurve(int count, const HyxMapX** mappings, double tolerance) {
    return CreateMergedCurveBasic(count, mappings, tolerance);
  }
  // Two curves within their limits, whose ends correspond. The second one may be null, with empty limits.
  //
  // Where the parameters that correspond are not given as `couples` (a parameter of the first curve, and then one of
  // the second), they are found: each point belongs to the nearest one on the other curve. The curves may run against
  // each other. When the nearest points of one curve go to and fro on the other,
  // HyxTalvexInputError::InvalidInputMergeIsNotPossible is raised.
  HyxMergedCurve* CreateMergedCurve(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second,
                                    const HyxCrvLimits& secondLimits) {
    return CreateMergedCurveBasic(first, firstLimits, second, secondLimits);
  }
  HyxMergedCurve* CreateMergedCurve(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second,
                                    const HyxCrvLimits& secondLimits, const HyxMathSetOfPointsND& couples,
                                    double tolerance) {
    return CreateMergedCurveBasic(first, firstLimits, second, secondLimits, couples, tolerance);
  }
  HyxMergedCurve* CreateMergedCurve(const HyxCurve* first, const HyxCurve* second);
  // Here a pair of points stands for the edge curve on which the first of them lies, between the two.
  HyxMergedCurve* CreateMergedCurve(const HyxPointOnEdgeCurve* firstStart, const HyxPointOnEdgeCurve* firstEnd,
                                    const HyxPointOnEdgeCurve* secondStart, const HyxPointOnEdgeCurve* secondEnd);
  HyxMergedCurve* CreateMergedCurve(const HyxPointOnEdgeCurve* firstStart, const HyxPointOnEdgeCurve* firstEnd,
                                    const HyxPointOnEdgeCurve* secondStart, const HyxPointOnEdgeCurve* secondEnd,
                                    const HyxMathSetOfPointsND& couples, double tolerance);
  HyxMergedCurve* CreateMergedCurve(const HyxPointOnEdgeCurve* firstStart, const HyxPointOnEdgeCurve* firstEnd,
                                    const HyxCurve* second, const HyxCrvLimits& secondLimits);

  HyxContactCurve* CreateContactCurve(HyxEdgeCurve* edgeCurve, HyxSurface* surface) {
    return CreateContactCurveBasic(edgeCurve, surface);
  }

  // Geometry that a definition computes. Make the definition with `new`: the geometry takes it over, and deletes it
  // when it is removed. If the creator raises or answers null, the definition stays the caller's. One that belongs to a
  // geometry already raises HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects.

  HyxProcCurve* CreateProcCurve(HyxProcCurveDef* definition) { return CreateProcCurveBasic(definition); }
  HyxProcSurface* CreateProcSurface(HyxProcSurfaceDef* definition) { return CreateProcSurfaceBasic(definition); }
  // Has the definition compute its surface, unless it has one already. Answers null if it computes none.
  HyxSpecSurface* CreateSpecSurface(HyxSpecSurfaceDef* definition) { return CreateSpecSurfaceBasic(definition); }

  // Geometry that the caller's data computes (HyxForeignGeometryData.h). Make the data with `new`: the geometry keeps
  // it as an attribute. If the creator raises, the data stays the caller's. Data that has a geometry already raises
  // HyxTalvexInputError::InvalidInputObjectCannotBelongToSeveralObjects.

  HyxIForeignCurve* CreateForeignCurve(HyxForeignCurveData* data) { return CreateForeignCurveBasic(data); }
  HyxIForeignPCurve* CreateForeignPCurve(HyxForeignPCurveData* data, HyxSurface* support) {
    return CreateForeignPCurveBasic(data, support);
  }
  HyxIForeignSurface* CreateForeignSurface(HyxForeignSurfaceData* data) { return CreateForeignSurfaceBasic(data); }

  // Laws. A law is a function of one parameter on a range, which leads from `low` to a larger `high`. `valueLow` and
  // `valueHigh` are its values at those two ends.

  HyxLaw* CreateConstantLaw(double value, double low, double high) { return CreateConstantLawBasic(value, low, high); }
  HyxLaw* CreateLinearLaw(double valueLow, double valueHigh, double low, double high) {
    return CreateLinearLawBasic(valueLow, valueHigh, low, high);
  }
  // The natural cubic spline through `count` values, two or more, at parameters that increase strictly.
  HyxLaw* CreateSplineLaw(int count, const double* params, const double* values) {
    return CreateSplineLawBasic(count, params, values);
  }
  // The law that is functions[i] between bounds[i] and bounds[i + 1], so there are count + 1 bounds. Each function
  // takes the parameter of the law as it is. The functions need not meet; the continuity of the law says if they do.
  // With a function of a class of your own, the model can't be saved.
  HyxLaw* CreateCompositeLaw(int count, const double* bounds, const HyxMathFunctionX** functions) {
    return CreateCompositeLawBasic(count, bounds, functions);
  }
  // The cubic that has the slope 0 at both ends. The law keeps the two options, but they don't shape it.
  HyxSTypeLaw* CreateSTypeLaw(double valueLow, double valueHigh, int firstOption, double low, double high,
                              int secondOption) {
    return CreateSTypeLawBasic(valueLow, valueHigh, firstOption, low, high, secondOption);
  }
  // A copy of a law on another range. Beyond each end of the original range it goes on as the parabola that has the
  // value and the first two derivatives of that end. `option` is ignored.
  HyxLaw* CreateC2ExtrapolationCompositeLaw(const HyxLaw* law, double low, double high, int option) {
    return CreateC2ExtrapolationCompositeLawBasic(law, low, high, option);
  }
  // The scale option is three integers that a law keeps for its users. They start as 0, and change none of its values.
  // GetScaleOption always answers 1.
  void SetScaleOption(HyxLaw* law, int first, int second, int third) { SetScaleOptionBasic(law, first, second, third); }
  int GetScaleOption(HyxLaw* law, int& first, int& second, int& third) {
    return GetScaleOptionBasic(law, first, second, third);
  }

  // Fillets, chamfers, sweeps and drafts. All creators of this section but CreateSweepSurface always answer null, and
  // leave `status` as it is. They only carry what an operator has computed to a factory that knows its meaning.
  // CreateTriTangentFilletSurface and CreateBiTangentCircleFilletSurface are virtual, and are declared in
  // HyxBasicCreations.inc.

  // The four creators of fillets with a radius or a chord always answer null.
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
  // Always answers null.
  HyxSurface* CreateSweepCircleSurface(HYX_FILLET_PARAMETERS, short form, double radius, HyxCurve* spine,
                                       HYX_SIDES_PARAMETERS, int& status) {
    return CreateSweepCircleSurfaceBasic(HYX_FILLET_ARGUMENTS, form, radius, spine, HYX_SIDES_ARGUMENTS, status);
  }
  // Always answers null.
  HyxGenericFillet* CreateGenericFillet(HYX_FILLET_PARAMETERS, const HyxMathBox2D* box, bool firstFlag = false,
                                        bool secondFlag = false) {
    return CreateGenericFilletBasic(HYX_FILLET_ARGUMENTS, box, firstFlag, secondFlag);
  }
  // Always answers null.
  HyxChamferSurface* CreateChamferSurface(HYX_CHAMFER_PARAMETERS) {
    return CreateChamferSurfaceBasic(HYX_NODES_ARGUMENTS, offset1, offset2, form, mode, size1, size2,
                                     HYX_SIDES_ARGUMENTS);
  }
  // CreateCircularSweep and CreateSweepSegmentSurface always answer null.
  HyxCircularSweep* CreateCircularSweep(const HyxMathSetOfPointsNDWithVectors* points, const double* params) {
    return CreateCircularSweepBasic(points, params);
  }
  // The result of a sweep, which the NURBS surface carries. It begins with the limits of that.
  HyxSweepSurface* CreateSweepSurface(HyxNurbsSurface* surface) { return CreateSweepSurfaceBasic(surface); }
  HyxSweepSegmentSurface* CreateSweepSegmentSurface(const HyxSweepSegmentSurfaceCreationData* data) {
    return CreateSweepSegmentSurfaceBasic(data);
  }
  // Both forms of CreateDraftSurface always answer null.
  HyxDraftSurface* CreateDraftSurface(HyxDraftSurfaceCreationData* data) { return CreateDraftSurfaceBasic(data); }
  HyxDraftSurface* CreateDraftSurface(const HyxCurve* curve, const HyxMathDirection& direction, double angle,
                                      double start, double end, HyxMathSetOfPointsND& samples,
                                      const HyxCrvLimits* limits, const HyxListPtrHyxCrvParam* params) {
    return CreateDraftSurfaceBasic(curve, direction, angle, start, end, samples, limits, params);
  }
  // Always answers null.
  HyxDirectionalSurface* CreateDirectionalSurface(HyxPCurve* curve, HyxCrvLimits* limits, double start, double end,
                                                  HyxMathSetOfPointsND& samples) {
    return CreateDirectionalSurfaceBasic(curve, limits, start, end, samples);
  }

  // Point clouds, scans, tessellations and subdivision meshes. All creators of this section hand their arguments on to
  // the factory of these kinds (see GetGeoMeshFactory), which knows what they mean. As there is none, they always raise
  // HyxTalvexInternalError::UnavailableMethod. CreateCldSubPolygon is virtual, and stands further below.

  // HyxMeshCreations.inc has most of these creators, and what the others below call.
#define HYX_MESH(Kind, name, parameters, arguments)                                                                    \
  Kind* name parameters { return GetMeshes(#name "Basic").name arguments; }
#define HYX_MESH_BASIC(Kind, name, parameters, arguments)                                                              \
  Kind* name##Basic parameters { return GetMeshes(#name "Basic").name arguments; }
#include "HyxMeshCreations.inc"

  HyxCldBody* CreateCldBody(const HyxCldGenEntity* entity) { return GetMeshes("CreateCldBody").CreateCldBody(entity); }
  HyxCldBody* CreateCldBody(const HyxCldSetOfPoints* set) { return GetMeshes("CreateCldBody").CreateCldBody(set); }
  HyxCloud* CreateCloud(int count, const float* first, const float* second, const unsigned* third, double value) {
    return CreateCloudBasic(count, first, second, third, value);
  }
  HyxScan* CreateScan(int count, const float* first, const float* second, const unsigned* third, int fourth, int* fifth,
                      double value) {
    return CreateScanBasic(count, first, second, third, fourth, fifth, value);
  }
  HyxTessCloud* CreateTessCloud(HyxCloud* cloud, int count, const int* first, const int* second,
                                const unsigned* third) {
    return CreateTessCloudBasic(cloud, count, first, second, third);
  }
  HyxTessScan* CreateTessScan(HyxScan* scan, int count, const int* first, const int* second, const unsigned* third) {
    return CreateTessScanBasic(scan, count, first, second, third);
  }
  // The new cloud takes over the sets, which are made with `new`. Without a factory for it they stay the caller's.
  HyxCloudOfPoints* CreateCloudOfPoints(HyxListPtrHyxMathSetOfPointsND& sets, double value) {
    return CreateCloudOfPointsBasic(sets, value);
  }

  // A null mesh, face or geometry is fatal. The forms without arguments create an empty surface or mesh.
  HyxSurface* CreateSubdivCellSurface(HyxSubdivMesh* mesh, HyxSobFace* face, int option);
  HyxSurface* CreateSubdivCellSurface() { return CreateSubdivCellSurfaceBasic(nullptr, nullptr, 0); }
  HyxSurface* CreateSubdivGridSurface(HyxSubdivMesh* mesh, int first, int second, HyxSobFace* const* faces);
  HyxSurface* CreateSubdivGridSurface(HyxSubdivMesh* mesh, int first, int second, HyxSobFace* const* faces,
                                      double third, double fourth);
  HyxSubdivMesh* CreateSubdivMesh() { return CreateSubdivMesh(static_cast<HyxSobMesh*>(nullptr)); }
  HyxSubdivMesh* CreateSubdivMesh(HyxSubdivMeshGeo* geometry);

  // Copies
  //
  // A copy has the values and the limits of its source, can be extended as far, and outlives it. It stands on the same
  // supports, so it can be made in another factory only if the source has none. Two kinds get supports of their own: a
  // contact curve gets a new edge curve with new curves, and a ruled surface the curves that
  // HyxRuledSurface::ExtractProfiles makes, which raises when the surface has no length in u. Marks of periodicity are
  // copied, attributes and the orientation of a surface are not. If a copy is refused, nothing is left in the factory.
  // A null source is fatal.

  // Copies a geometry of any of the kinds below, except parabolas, hyperbolas, Bezier curves, HyxProcOffsetSurface,
  // transformed surfaces, orientables and laws. Those, and all kinds that are not listed, raise
  // HyxTalvexInputError::InvalidInputType.
  HyxGeometry* Clone(const HyxGeometry* source);

  HyxCartesianPoint* CreateCartesianPoint(HyxCartesianPoint* source);
  HyxPointOnCurve* CreatePointOnCurve(HyxPointOnCurve* source);
  HyxPointOnSurface* CreatePointOnSurface(HyxPointOnSurface* source);
  HyxPointOnEdgeCurve* CreatePointOnEdgeCurve(HyxPointOnEdgeCurve* source);
  HyxMacroPoint* CreateMacroPoint(HyxMacroPoint* source);

  // The copy of a hyperbola is virtual, and is declared in HyxBasicCreations.inc.
  HyxLine* CreateLine(HyxLine* source);
  HyxCircle* CreateCircle(HyxCircle* source);
  HyxEllipse* CreateEllipse(HyxEllipse* source);
  HyxParabola* CreateParabola(HyxParabola* source);
  HyxNurbsCurve* CreateNurbsCurve(HyxNurbsCurve* source);
  HyxBezierCurve* CreateBezierCurve(HyxBezierCurve* source);
  HyxSplineCurve* CreateSplineCurve(HyxSplineCurve* source);

  HyxPLine* CreatePLine(HyxPLine* source);
  HyxPCircle* CreatePCircle(HyxPCircle* source);
  HyxPEllipse* CreatePEllipse(HyxPEllipse* source);
  HyxPCurveEquation* CreatePCurveEquation(HyxPCurveEquation* source);
  HyxPNurbs* CreatePNurbs(HyxPNurbs* source);
  HyxPSpline* CreatePSpline(HyxPSpline* source);

  // A copy of an edge curve has the recorded gap of its source. To have a new similar curve contain another one instead
  // of copying it, pass that as a HyxCurve.
  HyxSimCurve* CreateSimCurve(HyxSimCurve* source);
  HyxMergedCurve* CreateMergedCurve(HyxMergedCurve* source);

  HyxPlane* CreatePlane(HyxPlane* source);
  HyxSphere* CreateSphere(HyxSphere* source);
  HyxCylinder* CreateCylinder(HyxCylinder* source);
  HyxCone* CreateCone(HyxCone* source);
  HyxTorus* CreateTorus(HyxTorus* source);
  HyxNurbsSurface* CreateNurbsSurface(HyxNurbsSurface* source);
  HyxTabulatedCylinder* CreateTabulatedCylinder(HyxTabulatedCylinder* source);
  HyxRevolutionSurface* CreateRevolutionSurface(HyxRevolutionSurface* source);
  HyxRuledSurface* CreateRuledSurface(HyxRuledSurface* source);
  HyxOffsetSurface* CreateOffsetSurface(HyxOffsetSurface* source);
  HyxProcOffsetSurface* CreateProcOffsetSurface(HyxProcOffsetSurface* source);
  HyxSweepSurface* CreateSweepSurface(HyxSweepSurface* source);

  HyxOrientable* CreateOrientable(HyxOrientable* source);
  // The copy of a law is always explicit.
  HyxSTypeLaw* CreateSTypeLaw(HyxSTypeLaw* source);

  // These three copy sources from other libraries, into a factory that has their kinds. The factory of this library
  // lacks them: it answers null for a generic fillet, and the other two are fatal.
  HyxCircularSweep* CreateCircularSweep(HyxCircularSweep* source);
  HyxDraftSurface* CreateDraftSurface(HyxDraftSurface* source);
  HyxGenericFillet* CreateGenericFillet(HyxGenericFillet* source);
  // The copy of a cloud has sets of its own. Without a factory for it, HyxTalvexInternalError::UnavailableMethod is
  // raised.
  HyxCloudOfPoints* CreateCloudOfPoints(HyxCloudOfPoints* source);

  // These six are copied by a transformation manager, so the copy also works into another factory: what the source is
  // defined on is copied with it there. The copy is implicit if the source is, unless nothing uses the copy.
  HyxFilletSurface* CreateFilletSurface(HyxFilletSurface* source);
  HyxChamferSurface* CreateChamferSurface(HyxChamferSurface* source);
  HyxGenericRuledSurface* CreateGenericRuledSurface(HyxGenericRuledSurface* source);
  HyxContactCurve* CreateContactCurve(HyxContactCurve* source);
  HyxLinearTransfoSurface* CreateLinearTransfoSurface(HyxLinearTransfoSurface* source);
  HyxNonLinearTransfoSurface* CreateNonLinearTransfoSurface(HyxNonLinearTransfoSurface* source);

  // Other operations

  // Always raises HyxTalvexInternalError::UnavailableMethod, and reads no argument: bodies are topology.
  HyxBody* CreateBody(int, const char*, const char*, int) { RaiseUnavailableMethod("CreateBody"); }

  // These two limit the target to the same share of its maximal limits as the source has of its own. Where those of the
  // source have no length, the target is limited to the low end of its own. Null geometry is fatal.
  static void MapCrvLimits(const HyxCurve* source, HyxCurve* target);
  static void MapSurLimits(const HyxSurface* source, HyxSurface* target);

  // Answers true if the points *differ*, that is, if they are farther apart than the resolution.
  bool Compare(const HyxMathPoint&, const HyxMathPoint&) const;
  // Tells by their tags which geometry was made first: 1 for `first`, 2 for `second`, and 0 if the tags are equal. A
  // null geometry is fatal.
  int GetOldestElem(HyxGeometry* first, HyxGeometry* second) { return GetOldestElemBasic(first, second); }

  // A factory calls NoDefaultImplemention in an operation that it doesn't implement. With the name of the method it
  // raises HyxTalvexInternalError::UnavailableMethod, and without it the HyxGeoObIntError "GeoObIntBadGeometry".
  [[noreturn]] void* NoDefaultImplemention(const char* method) const { RaiseUnavailableMethod(method); }
  [[noreturn]] void* NoDefaultImplemention() const;

  // The rest is what a concrete factory implements or may override. Factories are built in other libraries, so the
  // order of the virtual functions must stay as it is.

  // Answers for GetOldestElem. The default can't tell, and answers 0.
  virtual int GetOldestElemBasic(HyxGeometry* /*first*/, HyxGeometry* /*second*/) { return 0; }
  virtual HyxQelScaleCategory GetScaleCategory() const = 0;

  // The factory of point clouds and meshes. It is always null.
  virtual HyxGeoMeshFactory* GetGeoMeshFactory() = 0;
  // The factory of tessellated geometry, which another library implements. It is null until it is asked for with
  // `create`, and without that library. It belongs to this factory: don't release it.
  virtual HyxGeoPolyFactory* GetGeoPolyFactory(bool create) = 0;

  // The basic creations, and among them the five virtual creators.
#define HYX_BASIC(Kind, name, parameters) virtual Kind* name parameters = 0;
#define HYX_CREATOR(Kind, name, parameters) virtual Kind* name parameters;
#include "HyxBasicCreations.inc"

  // Sizes and tolerances. HyxGeoFactory.h explains the resolution, the model size and the infinite length. A closed
  // factory answers 0 for these and for its unit, and ignores new values.

  virtual double GetInfinite() const = 0;
  virtual double GetResolution(HyxResolutionType = HyxResolutionC0) const = 0;
  // Sets the model size, and also sets the resolution to 1e-9 times that size. A new factory has a ratio of 1e-8, so
  // this changes the resolution even when the size stays. It raises what SetModelSizeAndResolution raises.
  //
  // With that resolution the model may belong to another category of scales than the session
  // (HyxQelSessionTolerances.h). It can then be saved, but such a session doesn't load it: a standard one loads sizes
  // from 1e5 up to, but not including, 1e7. SetModelSizeAndResolution(size, true, 0) keeps the resolution.
  virtual void SetModelSize(const double& size) = 0;
  // Sets the model size. The resolution stays with `useCurrentResolution`, and becomes size * factor without. A size
  // that is not finite and above 0 raises HyxTalvexInputError::InvalidInputValueLargerThanR. A resolution outside 1e-9
  // to 1000, and a size below the resolution or above 1e13, raise HyxTalvexInputError::InvalidInputValueBeetweenR.
  // Nothing changes then.
  virtual void SetModelSizeAndResolution(double size, bool useCurrentResolution, double factor) = 0;
  // Takes the sizes and tolerances of a category. It is fatal once the factory holds objects, and for a category that
  // the session doesn't allow.
  virtual void SetScaleCategory(HyxQelScaleCategory) = 0;
  virtual const HyxTolerance& GetToleranceObject() const = 0;
  virtual double GetModelSize() const = 0;
  // The unit is the length of 1 in metres, 0.001 by default. Setting it converts no geometry and no tolerance. A unit
  // that is not finite and above 0 raises HyxTalvexInputError::InvalidInputValueLargerThanR.
  virtual double GetUnit() const = 0;
  virtual void SetUnit(double metres) = 0;
  // Fills the one record of the process for this factory, and answers it. The next request refills it: read it at once.
  virtual HyxQelInternalTol* GetQelInternalTol();
  // Tells whether the objects of the two factories may be combined. With `raise`, units, resolutions or sizes that
  // differ raise a HyxGeoObInError. If one of the factories is closed, the answer is HyxQelTolerancesNotComparable.
  virtual HyxQelTolerancesCompatibility CompareTolerances(HyxGeoFactory* other, bool raise) const = 0;
  // Obsolete: answers the resolution, and writes a warning on the standard trace.
  virtual double GetIdenticalPointTolerance() const;

  // The implicit and the explicit interface of the factory (see HyxIQelContainer.h). No reference is added.
  virtual HyxGeoFactory* GetImplicitGeoFactory() const = 0;
  virtual HyxGeoFactory* GetGeoFactory() const = 0;

  // The objects of the factory. HyxGeoFactory.h explains how they are found and removed.

  // For a factory that doesn't override it, FindObjectFromTag answers null and says so on the standard trace.
  virtual HyxIQelObject* FindObjectFromTag(unsigned tag, unsigned type = HyxGeometryType);
  virtual void FindObjectsFromTag(int count, const unsigned* tags, HyxListPtrHyxIQelObject& objects);
  // Hands the body to the topology library, which removes it. Without that library nothing happens.
  virtual void Remove(HyxBody*, HyxTopData&) = 0;
  // Removes the object as with HyxKeepDependancies. The journal is never written, and may be null.
  virtual void Remove(HyxIQelObject*, HyxQelJournalList*) = 0;
  virtual void Remove(HyxIQelObject*, HyxIQelContainer::HyxRemovingDependancies) = 0;
  // The point, a line or a plane at the origin. The first request creates all seven as implicit objects, which the
  // factory keeps. An unknown id gives null. For a factory that doesn't override it, GetDatum raises
  // HyxTalvexInternalError::UnavailableMethod.
  virtual const HyxGeometry* GetDatum(HyxGeoFactory::HyxDatumId);

  // The keys of kernel attributes: a table of pairs of integers that the factory keeps for other libraries.

  // A key that is in the table already keeps its value.
  virtual void AddKernelAttributeKey(int key, int value) = 0;
  // A key that is not in the table raises a HyxTalvexInternalError.
  virtual void RemoveKernelAttributeKey(int key) = 0;
  // Answers the key at an index that counts from 0, and writes its value. An index outside the table raises a
  // HyxTalvexInternalError.
  virtual int GetKernelAttributeKey(int index, int& value) const = 0;
  virtual int GetNbKernelAttributeKeys() const = 0;

  // The remaining virtual functions

  // Does nothing but write on the standard trace that it is not implemented.
  virtual void Tass();
  // HyxAddRefFrom and HyxReleaseFrom are AddRef and Release in the name of a holder, and answer the new count. A null
  // holder is fatal, and the flag is ignored.
  virtual unsigned long HyxAddRefFrom(void* holder, bool /*lock*/);
  virtual unsigned long HyxReleaseFrom(void* holder, bool /*unlock*/);
  virtual int IsATypeOf(unsigned type) const { return type == 0 || type == HyxGeoFactoryType; }
  virtual void PropagateQuery(HyxIQelUnknown*, HyxQelQueryManager&) {}

  // These two do the work of SetScaleOption and GetScaleOption.
  virtual void SetScaleOptionBasic(HyxLaw*, int first, int second, int third) = 0;
  virtual int GetScaleOptionBasic(HyxLaw*, int& first, int& second, int& third) = 0;

  // CreateCldSubPolygon and its basic creation need the factory of meshes. As there is none, they always raise
  // HyxTalvexInternalError::UnavailableMethod.
  virtual HyxCldSubPolygon* CreateCldSubPolygon(const HyxCldPolygon* polygon) {
    return CreateCldSubPolygonBasic(polygon);
  }
  virtual HyxCldSubPolygon* CreateCldSubPolygonBasic(const HyxCldPolygon*);
  // Creates an object of the factory that stands for the given geometry.
  virtual HyxUserGeometry* CreateUserGeometry(HyxGeometry*);
  // The factory of the surfaces of scalar fields, which another library implements; it has nothing to do with
  // GetImplicitGeoFactory. It is null until it is asked for with `create`, and without that library. It belongs to this
  // factory: don't release it.
  virtual HyxGeoImplicitFactory* GetGeoImplicitFactory(bool create) = 0;

protected:
  explicit HyxGeoFactoryProtected(HyxQelMode) {}

  // Fills _RootContainer and _Implicit from the container that this object is tied to. It does nothing if they are
  // filled already, or if there is no such container.
  void InitRootContainer();
  // Answers the container that holds the objects, and whether objects created here are explicit (see _Implicit). Null
  // when there is no container.
  HyxRootContainerQel* GetRootContainer(int& isExplicit) const;
  [[noreturn]] void RaiseUnavailableMethod(const char* method) const;
  // Answers the factory of point clouds and meshes. Without it the method is reported as unavailable.
  HyxGeoMeshFactory& GetMeshes(const char* method);

  HyxRootContainerQel* _RootContainer = nullptr;   // the container that holds the objects; not counted
  // 1 if _RootContainer is the implicit companion of the container that this object is tied to. That container is then
  // the explicit one, so 1 means that the objects created are *explicit*.
  short _Implicit = 0;
};
