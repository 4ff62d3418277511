#pragma once

// All that an ordinary client needs, in one include. GUIDE.md teaches its use. Code of the library itself includes the
// headers that it uses, never this one.

// Containers, and the creation of geometry in them
#include "HyxGeoFactory.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxQelContainer.h"
#include "HyxQelContainerFunctions.h"

// The rules that algorithms follow, and what holds such a counted object
#include "HyxKept.h"
#include "HyxSoftwareConfiguration.h"

// Saves and loads: by file names and of changes only, and of chosen objects
#include "HyxIQelDeltaLoad.h"
#include "HyxIQelDeltaSave.h"
#include "HyxIQelObjectsLoad.h"
#include "HyxIQelObjectsSave.h"
#include "HyxListOfHyxQelStreams.h"
#include "HyxQelDebug.h"
#include "HyxQelStreamOperator.h"

// Points
#include "HyxCartesianPoint.h"
#include "HyxMacroPoint.h"
#include "HyxPoint.h"
#include "HyxPointOnCurve.h"
#include "HyxPointOnEdgeCurve.h"
#include "HyxPointOnSurface.h"

// Curves
#include "HyxBezierCurve.h"
#include "HyxCircle.h"
#include "HyxConic.h"
#include "HyxContactCurve.h"
#include "HyxCurve.h"
#include "HyxEdgeCurve.h"
#include "HyxEllipse.h"
#include "HyxHelix.h"
#include "HyxHyperbola.h"
#include "HyxIForeignCurve.h"
#include "HyxIForeignPCurve.h"
#include "HyxIntCurve.h"
#include "HyxLine.h"
#include "HyxMergedCurve.h"
#include "HyxNurbsCurve.h"
#include "HyxPCircle.h"
#include "HyxPCurve.h"
#include "HyxPCurveEquation.h"
#include "HyxPEllipse.h"
#include "HyxPHyperbola.h"
#include "HyxPLine.h"
#include "HyxPNurbs.h"
#include "HyxPParabola.h"
#include "HyxPSpline.h"
#include "HyxParabola.h"
#include "HyxProcCurve.h"
#include "HyxSimCurve.h"
#include "HyxSplineCurve.h"
#include "HyxTrimmedPCurve.h"

// Surfaces
#include "HyxChamferSurface.h"
#include "HyxCircularSweep.h"
#include "HyxCone.h"
#include "HyxCylinder.h"
#include "HyxDirectionalSurface.h"
#include "HyxDraftSurface.h"
#include "HyxElementarySurface.h"
#include "HyxFilletSurface.h"
#include "HyxGenericFillet.h"
#include "HyxGenericRuledSurface.h"
#include "HyxIForeignSurface.h"
#include "HyxLinearTransfoSurface.h"
#include "HyxNonLinearTransfoSurface.h"
#include "HyxNurbsSurface.h"
#include "HyxOffsetSurface.h"
#include "HyxPlane.h"
#include "HyxProcOffsetSurface.h"
#include "HyxProcSurface.h"
#include "HyxProfileSurface.h"
#include "HyxRevolutionSurface.h"
#include "HyxRuledSurface.h"
#include "HyxSpecSurface.h"
#include "HyxSphere.h"
#include "HyxSurface.h"
#include "HyxSurfaceOnSurface.h"
#include "HyxSweepSegmentSurface.h"
#include "HyxSweepSurface.h"
#include "HyxTabulatedCylinder.h"
#include "HyxTorus.h"

// Surfaces that serve as one, and finite-element meshes
#include "HyxMultiSurface.h"
#include "HyxQelOrmModel.h"

// Other geometry
#include "HyxCloudOfPoints.h"
#include "HyxLaw.h"
#include "HyxOrientable.h"
#include "HyxSTypeLaw.h"
#include "HyxUserGeometry.h"

// Geometry as if it were moved
#include "HyxGeometryTmp.h"

// Definitions of procedural geometry
#include "HyxProcCurveDef.h"
#include "HyxProcOffsetProfileDef.h"
#include "HyxProcSurfaceDef.h"
#include "HyxSpecBissectorSurfaceDef.h"
#include "HyxSpecSurfaceDef.h"
#include "HyxSurfaceCreationData.h"

// Data of foreign geometry, which an application defines
#include "HyxForeignCurveData.h"
#include "HyxForeignPCurveData.h"
#include "HyxForeignSurfaceData.h"

// Mappings between the parameters of two curves, and the walk over the curves of an edge
#include "HyxEdgeCurveGapUtil.h"
#include "HyxEdgeCurveIterator.h"
#include "HyxLinearMapX.h"
#include "HyxMathFunctionMapX.h"
#include "HyxProjectCrvSurMapX.h"
#include "HyxProjectInDirectionCrvSurMapX.h"
#include "HyxSetOfPointsMapX.h"

// The lists that creators and objects take
#include "HyxListOfHyxCrvLimits.h"
#include "HyxListOfHyxCrvParams.h"
#include "HyxListOfHyxCurves.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxListOfHyxPCurves.h"
#include "HyxListOfHyxPoints.h"
#include "HyxListOfHyxQelAttribute.h"
#include "HyxListOfHyxSurLimits.h"
#include "HyxListOfHyxSurfaces.h"

// Positions, limits and evaluation
#include "HyxCrvEvalCommand.h"
#include "HyxCrvEvalLocal.h"
#include "HyxCrvEvalResult.h"
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxSetOfCrvParams.h"
#include "HyxSetOfSurParams.h"
#include "HyxSurEvalCommand.h"
#include "HyxSurEvalLocal.h"
#include "HyxSurEvalResult.h"
#include "HyxSurLimits.h"
#include "HyxSurParam.h"

// NURBS
#include "HyxConcatenateNurbsMultiForm.h"
#include "HyxConvertToContinuousNurbsBipar.h"
#include "HyxFrFHomogenization.h"
#include "HyxFrFNurbsBipar.h"
#include "HyxFrFNurbsMultiForm.h"
#include "HyxKnotVector.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxOptimiseContinuity.h"

// How smooth, how long and how sound geometry is, how far two forms or geometries lie apart, and whether they are the
// same
#include "HyxCompareContext.h"
#include "HyxComputeUVTolerance.h"
#include "HyxContinuityQuery.h"
#include "HyxCrvContAnalysis.h"
#include "HyxExactUVBox.h"
#include "HyxFrFBezierCrvAnalysis.h"
#include "HyxGeoFilterUtils.h"
#include "HyxMultiFormAnalysis.h"
#include "HyxNurbsInternalContinuity.h"
#include "HyxNurbsMaxDistance.h"
#include "HyxSurContAnalysis.h"

// What is wrong in a model, and how many objects of each type it has
#include "HyxQelCheckBehavior.h"
#include "HyxQelStats.h"
#include "HyxVd_CHECKUP.h"

// Operators, the journals that tell what they did, and records of their runs
#include "HyxCloneManager.h"
#include "HyxExtGeoOperator.h"
#include "HyxJournalText.h"
#include "HyxQelJournalInfo.h"
#include "HyxQelJournalItem.h"
#include "HyxQelJournalList.h"
#include "HyxQelOperator.h"
#include "HyxQelReplayRecord.h"
#include "HyxTransfoManager.h"

// Errors, attributes, events, names and dumps
#include "HyxError.h"
#include "HyxQelAttribute.h"
#include "HyxQelErrorLog.h"
#include "HyxQelEvents.h"
#include "HyxQelMutex.h"
#include "HyxQelName.h"
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "HyxQelStreamAttribute.h"
#include "HyxTalvexError.h"
#include "HyxUnicodeString.h"

// Mathematics
#include "HyxEquationDistancePtSur.h"
#include "HyxMathAxis.h"
#include "HyxMathBox.h"
#include "HyxMathConstants.h"
#include "HyxMathFunctionX.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathPoint.h"
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomXY.h"
#include "HyxMathSearch.h"
#include "HyxMathSetOfPoints.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathTransformation.h"
#include "HyxTolerance.h"
