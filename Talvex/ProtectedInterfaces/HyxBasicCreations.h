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

// The values of `caller` in the basic creations of NURBS geometry: which of the two creators of a kind was called, for
// example CreateNurbsCurve or HyxCreateNurbsCurve. A factory may ignore it.
enum HyxNurbsCaller { HyxCalledByCreate = 0, HyxCalledByHyxCreate = 1 };

// Runs of parameters that several signatures share. HYX_X_PARAMETERS declares a run, and HYX_X_ARGUMENTS hands the same
// names on, in their order.
// clang-format off

// The nodes of an interpolation, as four sets with one point for each node. `params` has the dimension 1, and holds the
// parameters. `values` holds what is interpolated, and `first` and `second` hold its derivatives. The integers that
// follow in a signature tell at which coordinate of the values, counted from 0, a coordinate or a point begins.
#define HYX_NODES_PARAMETERS                                              \
  const HyxMathSetOfPointsND* params, const HyxMathSetOfPointsND* values, \
  const HyxMathSetOfPointsND* first, const HyxMathSetOfPointsND* second
#define HYX_NODES_ARGUMENTS params, values, first, second

// A helix. `start` is its point at the angle 0, and gives it its radius there. The angles may be negative and span many
// turns. With each turn the helix advances along the axis by `pitch`, and its radius grows by `radiusGrowth`; one of
// the two is at least the resolution in size. `orientation` is 1 to turn counterclockwise about the axis, or -1.
#define HYX_HELIX_PARAMETERS                                                              \
  const HyxMathLine& axis, const HyxMathPoint& start, double startAngle, double endAngle, \
  double pitch, int orientation, double radiusGrowth

// The remaining runs carry what a blending operator has computed. The creators read none of it: its meaning is agreed
// between the operator and the concrete factory.

// The samples with which every fillet begins.
#define HYX_FILLET_PARAMETERS HYX_NODES_PARAMETERS, int offset1, int offset2, int offset3, int offset4
#define HYX_FILLET_ARGUMENTS HYX_NODES_ARGUMENTS, offset1, offset2, offset3, offset4

// The two sides that a blend joins.
#define HYX_SIDES_PARAMETERS \
  HyxGeometry* support1, HyxGeometry* support2, int side1, int side2, HyxGeometry* guide1, HyxGeometry* guide2
#define HYX_SIDES_ARGUMENTS support1, support2, side1, side2, guide1, guide2

// A fillet whose radius or chord follows two laws along a spine.
#define HYX_SPINE_FILLET_PARAMETERS                                               \
  HYX_FILLET_PARAMETERS, short form, HyxCurve* spine, HyxLaw* law1, HyxLaw* law2, \
  HYX_SIDES_PARAMETERS, int& status, int option
#define HYX_SPINE_FILLET_ARGUMENTS HYX_FILLET_ARGUMENTS, form, spine, law1, law2, HYX_SIDES_ARGUMENTS, status, option

// A fillet that touches three sides.
#define HYX_TRITANGENT_PARAMETERS                                                                         \
  HYX_FILLET_PARAMETERS, short form, HyxGeometry* support1, HyxGeometry* support2, HyxGeometry* support3, \
  int side1, int side2, int side3, HyxGeometry* guide1, HyxGeometry* guide2, HyxGeometry* guide3, int& status

// A fillet of circles that touch two sides.
#define HYX_BITANGENT_PARAMETERS                                                                     \
  HYX_FILLET_PARAMETERS, short form, HyxCurve* curve1, HyxCurve* curve2, HyxLaw* law1, HyxLaw* law2, \
  HYX_SIDES_PARAMETERS, int& status

// A chamfer. Its sides have the names of HYX_SIDES_ARGUMENTS, but their supports are surfaces.
#define HYX_CHAMFER_PARAMETERS                                                                      \
  HYX_NODES_PARAMETERS, int offset1, int offset2, short form, int mode, double size1, double size2, \
  HyxSurface* support1, HyxSurface* support2, int side1, int side2, HyxGeometry* guide1, HyxGeometry* guide2

// clang-format on
