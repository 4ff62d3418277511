#pragma once
#include "HyxGeoFactory.h"

// The basic creations: what a concrete factory implements, one for each way to define a kind of geometry. They are a table, so that a factory
// declares or refuses all of them in one line. Clients call the creators of HyxGeoFactoryProtected instead.
//
// Each answers a new object of the factory's container, or null for a kind that the factory doesn't have. An error leaves nothing behind.
// Arrays, sets, limits and functions stay the caller's; only a `definition` is taken over, once the answer is not null. Angles are radians.
// The weights of NURBS geometry are null unless it is rational, and its `caller`, 0 or 1, may be ignored.

class HyxDraftSurfaceCreationData;
class HyxForeignCurveData;
class HyxForeignPCurveData;
class HyxForeignSurfaceData;
class HyxListPtrHyxCrvLimits;
class HyxListPtrHyxCrvParam;
class HyxListPtrHyxCurve;
class HyxMapX;
class HyxMathNonLinearTransformation;
class HyxMathNonLinearTransformation2D;
class HyxMathSetOfPointsND;
class HyxMathSetOfPointsNDWithVectors;
class HyxProcCurveDef;
class HyxProcSurfaceDef;
class HyxSpecSurfaceDef;
class HyxSurLimits;
class HyxSweepSegmentSurfaceCreationData;
struct HyxMathAxis;
struct HyxMathAxis2D;
struct HyxMathBox2D;
struct HyxMathLine;
struct HyxMathTransformation;

// clang-format off
// Runs of parameters that several creations share, and the arguments that hand them on.

// Nodes of an interpolation: their parameters (dimension 1), their values and two derivatives. Integers behind them tell where in a value a
// coordinate or a point begins.
#define HYX_NODES_PARAMETERS \
  const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values, const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second
#define HYX_NODES_ARGUMENTS params, values, first, second

#define HYX_FILLET_PARAMETERS HYX_NODES_PARAMETERS, int offset1, int offset2, int offset3, int offset4
#define HYX_FILLET_ARGUMENTS HYX_NODES_ARGUMENTS, offset1, offset2, offset3, offset4

#define HYX_SIDES_PARAMETERS HyxGeometry* support1, HyxGeometry* support2, int side1, int side2, HyxGeometry* guide1, HyxGeometry* guide2
#define HYX_SIDES_ARGUMENTS support1, support2, side1, side2, guide1, guide2

#define HYX_SPINE_FILLET_PARAMETERS \
  HYX_FILLET_PARAMETERS, short form, HyxCurve* spine, HyxLaw* law1, HyxLaw* law2, HYX_SIDES_PARAMETERS, int& status, int option
#define HYX_SPINE_FILLET_ARGUMENTS HYX_FILLET_ARGUMENTS, form, spine, law1, law2, HYX_SIDES_ARGUMENTS, status, option

#define HYX_TRITANGENT_PARAMETERS                                                                                                         \
  HYX_FILLET_PARAMETERS, short form, HyxGeometry* support1, HyxGeometry* support2, HyxGeometry* support3, int side1, int side2, int side3, \
  HyxGeometry* guide1, HyxGeometry* guide2, HyxGeometry* guide3, int& status
#define HYX_BITANGENT_PARAMETERS \
  HYX_FILLET_PARAMETERS, short form, HyxCurve* curve1, HyxCurve* curve2, HyxLaw* law1, HyxLaw* law2, HYX_SIDES_PARAMETERS, int& status
#define HYX_CHAMFER_PARAMETERS                                                                                                             \
  HYX_NODES_PARAMETERS, int offset1, int offset2, short form, int mode, double size1, double size2, HyxSurface* support1, HyxSurface* support2, \
  int side1, int side2, HyxGeometry* guide1, HyxGeometry* guide2

// `start` is the point at angle 0. Pitch and radius growth are lengths for each turn; orientation 1 turns counterclockwise about the axis.
#define HYX_HELIX_PARAMETERS \
  const HyxMathLine& axis, const HyxMathPoint& start, double startAngle, double endAngle, double pitch, int orientation, double radiusGrowth

// Rows are (kind that is answered, name, parameters), in the order of the virtual table. A `creator` row is no basic creation, but a creator
// that a factory may override.
#define HYX_CREATIONS(basic, creator)                                                                                                                      \
  /* Points. On an edge curve, count 0 is its start, and the edge curve itself as the one curve gives a parameter on it. */                                \
  basic(HyxCartesianPoint, CreateCartesianPointBasic, (double x, double y, double z))                                                                      \
  basic(HyxPointOnCurve, CreatePointOnCurveBasic, (const HyxCrvParam& param, HyxCurve* support))                                                           \
  basic(HyxPointOnEdgeCurve, CreatePointOnEdgeCurveBasic,                                                                                                  \
        (int count, const HyxCurve* const* curves, const HyxCrvParam* params, const HyxEdgeCurve* edgeCurve))                                              \
  basic(HyxPointOnSurface, CreatePointOnSurfaceBasic, (const HyxSurParam& param, HyxSurface* support))                                                     \
  basic(HyxMacroPoint, CreateMacroPointBasic, ())                                                                                                          \
                                                                                                                                                           \
  /* Curves in space. The first line is limited to its points, the second has its maximal limits. */                                                       \
  basic(HyxLine, CreateLineBasic, (const HyxMathPoint& start, const HyxMathPoint& end))                                                                    \
  basic(HyxLine, CreateLineBasic, (const HyxMathPoint& origin, const HyxMathDirection& direction))                                                         \
  basic(HyxCircle, CreateCircleBasic, (double radius, const HyxMathPlane& plane, double startAngle, double endAngle))                                      \
  basic(HyxEllipse, CreateEllipseBasic, (double major, double minor, const HyxMathPlane& plane, double startAngle, double endAngle))                       \
  basic(HyxBezierCurve, CreateBezierCurveBasic, (const int& pointCount, const int& arcCount, const int* degrees, const HyxMathPoint* points))              \
  basic(HyxNurbsCurve, CreateNurbsCurveBasic,                                                                                                              \
        (const HyxKnotVector& knots, const int& isRational, const HyxMathSetOfPoints& points, const double* weights,                                       \
         HyxParameterizationOption option, int caller))                                                                                                    \
  basic(HyxSplineCurve, CreateSplineCurveBasic, (HYX_NODES_PARAMETERS, int ix, int iy, int iz))                                                            \
  basic(HyxSplineCurve, CreateSplineCurveBasic, (const HyxMathSetOfPointsNDWithVectors* pointsAndTangents, const double* params))                          \
  basic(HyxParabola, CreateParabolaBasic, (const double& focal, const HyxMathPlane& plane))                                                                \
  creator(HyxHyperbola, CreateHyperbola, (HyxHyperbola* source))                                                                                           \
  basic(HyxHyperbola, CreateHyperbolaBasic, (const double& major, const double& minor, const HyxMathPlane& plane))                                         \
  creator(HyxHelix, CreateHelix, (HYX_HELIX_PARAMETERS))                                                                                                   \
  basic(HyxHelix, CreateHelixBasic, (HYX_HELIX_PARAMETERS))                                                                                                \
                                                                                                                                                           \
  /* Curves in the (u, v) of a surface. `range` is start and end, or null for what lies inside the surface's limits. */                                    \
  basic(HyxPLine, CreatePLineBasic, (HyxSurface* support, const HyxSurParam& start, const HyxSurParam& end))                                               \
  basic(HyxPCircle, CreatePCircleBasic, (double radius, const HyxSurParam& centre, double startAngle, double endAngle, HyxSurface* support))               \
  basic(HyxPEllipse, CreatePEllipseBasic,                                                                                                                  \
        (const double& major, const double& minor, const double& axisAngle, const HyxSurParam& centre, double startAngle, double endAngle,                 \
         HyxSurface* support))                                                                                                                             \
  basic(HyxPParabola, CreatePParabolaBasic, (const HyxMathAxis2D& axis, double focal, const double* range, HyxSurface* support))                           \
  basic(HyxPHyperbola, CreatePHyperbolaBasic, (const HyxMathAxis2D& axis, double major, double minor, const double* range, HyxSurface* support))           \
  basic(HyxPNurbs, CreatePNurbsBasic,                                                                                                                      \
        (HyxKnotVector& knots, const int& isRational, const double* uvPairs, const double* weights, HyxSurface* support,                                   \
         HyxParameterizationOption option, int caller))                                                                                                    \
  basic(HyxPSpline, CreatePSplineBasic, (HYX_NODES_PARAMETERS, int iu, int iv, HyxSurface* support))                                                       \
  basic(HyxPSpline, CreatePSplineBasic, (const HyxMathSetOfPointsNDWithVectors* pointsAndTangents, const double* params, HyxSurface* support))             \
  creator(HyxTrimmedPCurve, CreateTrimmedPCurve, (HyxSurface* support, HyxPCurve* curve, const HyxCrvLimits& limits))                                      \
  basic(HyxTrimmedPCurve, CreateTrimmedPCurveBasic, (HyxSurface* support, HyxPCurve* curve, const HyxCrvLimits& limits))                                   \
                                                                                                                                                           \
  /* Surfaces. The control points of a NURBS surface have a row for each u. */                                                                             \
  basic(HyxPlane, CreatePlaneBasic, (const HyxMathPlane& plane))                                                                                           \
  basic(HyxNurbsSurface, CreateNurbsSurfaceBasic,                                                                                                          \
        (const HyxKnotVector& u, const HyxKnotVector& v, const int& isRational, const HyxMathGridOfPoints& points, const double* weights,                  \
         HyxParameterizationOption option, int caller))                                                                                                    \
  basic(HyxSphere, CreateSphereBasic,                                                                                                                      \
        (const HyxMathAxis& axis, double radius, double longitudeStart, double longitudeEnd, double latitudeStart, double latitudeEnd))                    \
  basic(HyxCylinder, CreateCylinderBasic,                                                                                                                  \
        (const HyxMathAxis& axis, const double& radius, const double& startAngle, const double& endAngle, const double& startLength,                       \
         const double& endLength))                                                                                                                         \
  basic(HyxCone, CreateConeBasic,                                                                                                                          \
        (const HyxMathAxis& axis, double semiAngle, double startRadius, double startAngle, double endAngle, double startRuleLength,                        \
         double endRuleLength))                                                                                                                            \
  basic(HyxTorus, CreateTorusBasic,                                                                                                                        \
        (const HyxMathAxis& axis, double majorRadius, double majorStart, double majorEnd, double minorRadius, double minorStart,                           \
         double minorEnd))                                                                                                                                 \
  basic(HyxTabulatedCylinder, CreateTabulatedCylinderBasic,                                                                                                \
        (HyxCurve* profile, const HyxCrvLimits& limits, const HyxMathDirection& direction, const double& start, const double& end))                        \
  basic(HyxRevolutionSurface, CreateRevolutionSurfaceBasic,                                                                                                \
        (HyxCurve* profile, const HyxCrvLimits& limits, const HyxMathAxis& axis, const double& startAngle, const double& endAngle))                        \
  basic(HyxOffsetSurface, CreateOffsetSurfaceBasic, (double offset, HyxSurface* base, const HyxSurLimits& limits))                                         \
  basic(HyxOffsetSurface, CreateOffsetSurfaceBasic, (double offset, HyxSurface* base, HyxSurface* second))                                                 \
                                                                                                                                                           \
  /* Laws on [low, high]. A composite one has count + 1 bounds. */                                                                                         \
  basic(HyxLaw, CreateConstantLawBasic, (double value, double low, double high))                                                                           \
  basic(HyxLaw, CreateLinearLawBasic, (double valueLow, double valueHigh, double low, double high))                                                        \
  basic(HyxLaw, CreateSplineLawBasic, (int count, const double* params, const double* values))                                                             \
  basic(HyxLaw, CreateCompositeLawBasic, (int count, const double* bounds, const HyxMathFunctionX** functions))                                            \
  basic(HyxSTypeLaw, CreateSTypeLawBasic, (double valueLow, double valueHigh, int firstOption, double low, double high, int secondOption))                 \
  basic(HyxLaw, CreateC2ExtrapolationCompositeLawBasic, (const HyxLaw* law, double low, double high, int option))                                          \
                                                                                                                                                           \
  /* Geometry that the caller's data or functions define. */                                                                                               \
  basic(HyxIForeignCurve, CreateForeignCurveBasic, (HyxForeignCurveData* data))                                                                            \
  basic(HyxIForeignPCurve, CreateForeignPCurveBasic, (HyxForeignPCurveData* data, HyxSurface* support))                                                    \
  basic(HyxIForeignSurface, CreateForeignSurfaceBasic, (HyxForeignSurfaceData* data))                                                                      \
  basic(HyxPCurveEquation, CreatePCurveEquationBasic,                                                                                                      \
        (const HyxMathFunctionX* u, const HyxMathFunctionX* v, double low, double high, double maxLow, double maxHigh, HyxSurface* support))               \
                                                                                                                                                           \
  /* Edge curves, and the procedural curve. The second curve of a merged one may be null, with empty limits. */                                            \
  basic(HyxIntCurve, CreateIntCurveBasic, (int count, const HyxMapX** mappings, double tolerance))                                                         \
  basic(HyxIntCurve, CreateIntCurveBasic, (HyxPCurve* first, HyxPCurve* second))                                                                           \
  basic(HyxSimCurve, CreateSimCurveBasic, (int count, const HyxMapX** mappings, double tolerance))                                                         \
  basic(HyxSimCurve, CreateSimCurveBasic,                                                                                                                  \
        (HyxListPtrHyxCurve& curves, HyxListPtrHyxCrvLimits& limits, HyxRawCollint& orientations, double tolerance))                                       \
  basic(HyxMergedCurve, CreateMergedCurveBasic, (int count, const HyxMapX** mappings, double tolerance))                                                   \
  basic(HyxMergedCurve, CreateMergedCurveBasic,                                                                                                            \
        (const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second, const HyxCrvLimits& secondLimits))                                \
  basic(HyxMergedCurve, CreateMergedCurveBasic,                                                                                                            \
        (const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second, const HyxCrvLimits& secondLimits,                                 \
         const HyxMathSetOfPointsND& couples, double tolerance))                                                                                           \
  basic(HyxContactCurve, CreateContactCurveBasic, (HyxEdgeCurve* edgeCurve, HyxSurface* surface))                                                          \
  basic(HyxProcCurve, CreateProcCurveBasic, (HyxProcCurveDef* definition))                                                                                 \
                                                                                                                                                           \
  /* Ruled surfaces, and the procedural offset. The curves lie at firstV and secondV; the limits in v are startV and endV. */                              \
  basic(HyxRuledSurface, CreateRuledSurfaceBasic,                                                                                                          \
        (const HyxCurve* first, const double& firstV, const double& startV, const HyxCurve* second, const double& secondV, const double& endV))            \
  basic(HyxRuledSurface, CreateRuledSurfaceBasic,                                                                                                          \
        (const HyxCurve* curve, const HyxMathDirection& direction, const double& angle, const double& start, const double& end,                            \
         const HyxCrvLimits* limits, const HyxListPtrHyxCrvParam* params))                                                                                 \
  basic(HyxGenericRuledSurface, CreateGenericRuledSurfaceBasic, (HYX_NODES_PARAMETERS, int startOffset, int endOffset))                                    \
  basic(HyxProcOffsetSurface, CreateProcOffsetSurfaceBasic, (double offset, HyxSurface* base, const HyxSurLimits& limits))                                 \
                                                                                                                                                           \
  /* What sweeping, blending and drafting operators have computed. The meaning of the data is between them and the concrete factory. */                    \
  basic(HyxCircularSweep, CreateCircularSweepBasic, (const HyxMathSetOfPointsNDWithVectors* pointsAndTangents, const double* params))                      \
  basic(HyxSweepSurface, CreateSweepSurfaceBasic, (HyxNurbsSurface* surface))                                                                              \
  basic(HyxSweepSegmentSurface, CreateSweepSegmentSurfaceBasic, (const HyxSweepSegmentSurfaceCreationData* data))                                          \
  basic(HyxSurface, CreateSweepCircleSurfaceBasic, (HYX_FILLET_PARAMETERS, short form, double radius, HyxCurve* spine, HYX_SIDES_PARAMETERS, int& status)) \
  basic(HyxGenericFillet, CreateGenericFilletBasic, (HYX_FILLET_PARAMETERS, const HyxMathBox2D* box, bool firstFlag, bool secondFlag))                     \
  basic(HyxFilletSurface, CreateFilletSurfaceBasic, (HYX_SPINE_FILLET_PARAMETERS))                                                                         \
  basic(HyxFilletSurface, CreateFilletSurfaceBasic,                                                                                                        \
        (HYX_FILLET_PARAMETERS, short form, double radius, HYX_SIDES_PARAMETERS, int& status, bool firstFlag, bool secondFlag))                            \
  creator(HyxFilletSurface, CreateTriTangentFilletSurface, (HYX_TRITANGENT_PARAMETERS))                                                                    \
  basic(HyxFilletSurface, CreateTriTangentFilletSurfaceBasic, (HYX_TRITANGENT_PARAMETERS))                                                                 \
  basic(HyxFilletSurface, CreateBiTangentCircleFilletSurfaceBasic, (HYX_BITANGENT_PARAMETERS))                                                             \
  creator(HyxFilletSurface, CreateBiTangentCircleFilletSurface, (HYX_BITANGENT_PARAMETERS))                                                                \
  basic(HyxFilletSurface, CreateChordalFilletSurfaceBasic, (HYX_SPINE_FILLET_PARAMETERS))                                                                  \
  basic(HyxFilletSurface, CreateChordalFilletSurfaceBasic, (HYX_FILLET_PARAMETERS, short form, double chord, HYX_SIDES_PARAMETERS, int& status))           \
  basic(HyxDraftSurface, CreateDraftSurfaceBasic, (const HyxSurface* definition))                                                                          \
  basic(HyxDraftSurface, CreateDraftSurfaceBasic, (HyxDraftSurfaceCreationData* data))                                                                     \
  basic(HyxDraftSurface, CreateDraftSurfaceBasic,                                                                                                          \
        (const HyxCurve* curve, const HyxMathDirection& direction, const double& angle, const double& start, const double& end,                            \
         HyxMathSetOfPointsND& samples, const HyxCrvLimits* limits, const HyxListPtrHyxCrvParam* params))                                                  \
  basic(HyxChamferSurface, CreateChamferSurfaceBasic, (HYX_CHAMFER_PARAMETERS))                                                                            \
  basic(HyxDirectionalSurface, CreateDirectionalSurfaceBasic,                                                                                              \
        (HyxPCurve* curve, HyxCrvLimits* limits, double start, double end, HyxMathSetOfPointsND& samples))                                                 \
                                                                                                                                                           \
  /* Geometry on a definition, or on other geometry. */                                                                                                    \
  basic(HyxSpecSurface, CreateSpecSurfaceBasic, (HyxSpecSurfaceDef* definition))                                                                           \
  basic(HyxProcSurface, CreateProcSurfaceBasic, (HyxProcSurfaceDef* definition))                                                                           \
  basic(HyxLinearTransfoSurface, CreateLinearTransfoSurfaceBasic, (HyxMathTransformation& transformation, HyxSurface* base))                               \
  basic(HyxNonLinearTransfoSurface, CreateNonLinearTransfoSurfaceBasic,                                                                                    \
        (HyxMathNonLinearTransformation& transformation, HyxSurface* base, HyxSurLimits& limits))                                                          \
  basic(HyxNonLinearTransfoSurface, CreateNonLinearTransfoSurfaceBasic, (HyxMathNonLinearTransformation& transformation, HyxSurface* base))                \
  basic(HyxPCurve, CreateNonLinearTransfoPCurveBasic,                                                                                                      \
        (HyxPCurve* curve, double low, double high, HyxMathNonLinearTransformation2D* transformation, HyxSurface* support))                                \
  basic(HyxOrientable, CreateOrientableBasic, (HyxGeometry* geometry, int orientation))
// clang-format on

#define HYX_SKIP_CREATION(Kind, name, parameters)
#define HYX_BASIC_CREATIONS(basic) HYX_CREATIONS(basic, HYX_SKIP_CREATION)
