#pragma once
#include "HyxGeoFactory.h"

// What the signatures of the basic creations are made of. The creations themselves are the table HyxBasicCreations.inc.

class HyxCrvLimits;
class HyxDraftSurfaceCreationData;
class HyxForeignCurveData;
class HyxForeignPCurveData;
class HyxForeignSurfaceData;
class HyxListPtrHyxCrvLimits;
class HyxListPtrHyxCrvParam;
class HyxListPtrHyxCurve;
class HyxMapX;
class HyxMathFunctionX;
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

// Runs of parameters that several signatures share. HYX_X_PARAMETERS declares one; HYX_X_ARGUMENTS hands the same on,
// in order.
// clang-format off

// The nodes of an interpolation: their parameters (dimension 1), their values, and the first and second derivatives of those. The integers that
// follow them in a signature tell where in a value a coordinate or a point begins.
#define HYX_NODES_PARAMETERS \
  const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values, const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second
#define HYX_NODES_ARGUMENTS params, values, first, second

// `start` is the point at angle 0. Pitch and radius growth are lengths for each turn; orientation 1 turns counterclockwise about the axis.
#define HYX_HELIX_PARAMETERS \
  const HyxMathLine& axis, const HyxMathPoint& start, double startAngle, double endAngle, double pitch, int orientation, double radiusGrowth

// The rest is what blending operators have computed. The creators read none of it: its meaning is between the operator and the concrete factory.

// Every fillet begins with its samples.
#define HYX_FILLET_PARAMETERS HYX_NODES_PARAMETERS, int offset1, int offset2, int offset3, int offset4
#define HYX_FILLET_ARGUMENTS HYX_NODES_ARGUMENTS, offset1, offset2, offset3, offset4

// The two sides that a blend joins.
#define HYX_SIDES_PARAMETERS HyxGeometry* support1, HyxGeometry* support2, int side1, int side2, HyxGeometry* guide1, HyxGeometry* guide2
#define HYX_SIDES_ARGUMENTS support1, support2, side1, side2, guide1, guide2

// A fillet whose radius or chord follows two laws along a spine.
#define HYX_SPINE_FILLET_PARAMETERS \
  HYX_FILLET_PARAMETERS, short form, HyxCurve* spine, HyxLaw* law1, HyxLaw* law2, HYX_SIDES_PARAMETERS, int& status, int option
#define HYX_SPINE_FILLET_ARGUMENTS HYX_FILLET_ARGUMENTS, form, spine, law1, law2, HYX_SIDES_ARGUMENTS, status, option

// A fillet that touches three sides.
#define HYX_TRITANGENT_PARAMETERS                                                                                                          \
  HYX_FILLET_PARAMETERS, short form, HyxGeometry* support1, HyxGeometry* support2, HyxGeometry* support3, int side1, int side2, int side3, \
  HyxGeometry* guide1, HyxGeometry* guide2, HyxGeometry* guide3, int& status

// A fillet of circles that touch two sides.
#define HYX_BITANGENT_PARAMETERS \
  HYX_FILLET_PARAMETERS, short form, HyxCurve* curve1, HyxCurve* curve2, HyxLaw* law1, HyxLaw* law2, HYX_SIDES_PARAMETERS, int& status

// A chamfer. Its sides have the names of HYX_SIDES_ARGUMENTS, but lie on surfaces.
#define HYX_CHAMFER_PARAMETERS                                                                      \
  HYX_NODES_PARAMETERS, int offset1, int offset2, short form, int mode, double size1, double size2, \
  HyxSurface* support1, HyxSurface* support2, int side1, int side2, HyxGeometry* guide1, HyxGeometry* guide2

// clang-format on
