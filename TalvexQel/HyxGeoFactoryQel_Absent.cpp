// The basic creations of the kinds that this library doesn't have.
#include "HyxGeoFactoryQel.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

// Edge curves, and the points on them, raise.

HyxPointOnEdgeCurve* HyxGeoFactoryQel::CreatePointOnEdgeCurveBasic(int count, const HyxCurve* const* curves, const HyxCrvParam* params, const HyxEdgeCurve* edgeCurve) { RaiseUnavailableMethod("CreatePointOnEdgeCurve"); }
HyxIntCurve* HyxGeoFactoryQel::CreateIntCurveBasic(int count, const HyxMapX** mappings, double tolerance) { RaiseUnavailableMethod("CreateIntCurve"); }
HyxIntCurve* HyxGeoFactoryQel::CreateIntCurveBasic(HyxPCurve* first, HyxPCurve* second) { RaiseUnavailableMethod("CreateIntCurve"); }
HyxSimCurve* HyxGeoFactoryQel::CreateSimCurveBasic(int count, const HyxMapX** mappings, double tolerance) { RaiseUnavailableMethod("CreateSimCurve"); }
HyxSimCurve* HyxGeoFactoryQel::CreateSimCurveBasic(HyxListPtrHyxCurve& curves, HyxListPtrHyxCrvLimits& limits, HyxRawCollint& orientations, double tolerance) { RaiseUnavailableMethod("CreateSimCurve"); }
HyxMergedCurve* HyxGeoFactoryQel::CreateMergedCurveBasic(int count, const HyxMapX** mappings, double tolerance) { RaiseUnavailableMethod("CreateMergedCurve"); }
HyxMergedCurve* HyxGeoFactoryQel::CreateMergedCurveBasic(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second, const HyxCrvLimits& secondLimits) { RaiseUnavailableMethod("CreateMergedCurve"); }
HyxMergedCurve* HyxGeoFactoryQel::CreateMergedCurveBasic(const HyxCurve* first, const HyxCrvLimits& firstLimits, const HyxCurve* second, const HyxCrvLimits& secondLimits, const HyxMathSetOfPointsND& couples, double tolerance) { RaiseUnavailableMethod("CreateMergedCurve"); }
HyxContactCurve* HyxGeoFactoryQel::CreateContactCurveBasic(HyxEdgeCurve* edgeCurve, HyxSurface* surface) { RaiseUnavailableMethod("CreateContactCurve"); }

// The others answer null.

HyxOffsetSurface* HyxGeoFactoryQel::CreateOffsetSurfaceBasic(double offset, HyxSurface* base, HyxSurface* second) { return nullptr; }
HyxIForeignCurve* HyxGeoFactoryQel::CreateForeignCurveBasic(HyxForeignCurveData* data) { return nullptr; }
HyxIForeignPCurve* HyxGeoFactoryQel::CreateForeignPCurveBasic(HyxForeignPCurveData* data, HyxSurface* support) { return nullptr; }
HyxIForeignSurface* HyxGeoFactoryQel::CreateForeignSurfaceBasic(HyxForeignSurfaceData* data) { return nullptr; }
HyxRuledSurface* HyxGeoFactoryQel::CreateRuledSurfaceBasic(const HyxCurve* curve, const HyxMathDirection& direction, const double& angle, const double& start, const double& end, const HyxCrvLimits* limits, const HyxListPtrHyxCrvParam* params) { return nullptr; }
HyxCircularSweep* HyxGeoFactoryQel::CreateCircularSweepBasic(const HyxMathSetOfPointsNDWithVectors* pointsAndTangents, const double* params) { return nullptr; }
HyxSweepSurface* HyxGeoFactoryQel::CreateSweepSurfaceBasic(HyxNurbsSurface* surface) { return nullptr; }
HyxSweepSegmentSurface* HyxGeoFactoryQel::CreateSweepSegmentSurfaceBasic(const HyxSweepSegmentSurfaceCreationData* data) { return nullptr; }
HyxSurface* HyxGeoFactoryQel::CreateSweepCircleSurfaceBasic(HYX_FILLET_PARAMETERS, short form, double radius, HyxCurve* spine, HYX_SIDES_PARAMETERS, int& status) { return nullptr; }
HyxGenericFillet* HyxGeoFactoryQel::CreateGenericFilletBasic(HYX_FILLET_PARAMETERS, const HyxMathBox2D* box, bool firstFlag, bool secondFlag) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateFilletSurfaceBasic(HYX_SPINE_FILLET_PARAMETERS) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateFilletSurfaceBasic(HYX_FILLET_PARAMETERS, short form, double radius, HYX_SIDES_PARAMETERS, int& status, bool firstFlag, bool secondFlag) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateTriTangentFilletSurfaceBasic(HYX_TRITANGENT_PARAMETERS) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateBiTangentCircleFilletSurfaceBasic(HYX_BITANGENT_PARAMETERS) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateChordalFilletSurfaceBasic(HYX_SPINE_FILLET_PARAMETERS) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateChordalFilletSurfaceBasic(HYX_FILLET_PARAMETERS, short form, double chord, HYX_SIDES_PARAMETERS, int& status) { return nullptr; }
HyxDraftSurface* HyxGeoFactoryQel::CreateDraftSurfaceBasic(const HyxSurface* definition) { return nullptr; }
HyxDraftSurface* HyxGeoFactoryQel::CreateDraftSurfaceBasic(HyxDraftSurfaceCreationData* data) { return nullptr; }
HyxDraftSurface* HyxGeoFactoryQel::CreateDraftSurfaceBasic(const HyxCurve* curve, const HyxMathDirection& direction, const double& angle, const double& start, const double& end, HyxMathSetOfPointsND& samples, const HyxCrvLimits* limits, const HyxListPtrHyxCrvParam* params) { return nullptr; }
HyxChamferSurface* HyxGeoFactoryQel::CreateChamferSurfaceBasic(HYX_CHAMFER_PARAMETERS) { return nullptr; }
HyxDirectionalSurface* HyxGeoFactoryQel::CreateDirectionalSurfaceBasic(HyxPCurve* curve, HyxCrvLimits* limits, double start, double end, HyxMathSetOfPointsND& samples) { return nullptr; }
HyxNonLinearTransfoSurface* HyxGeoFactoryQel::CreateNonLinearTransfoSurfaceBasic(HyxMathNonLinearTransformation& transformation, HyxSurface* base, HyxSurLimits& limits) { return nullptr; }
HyxNonLinearTransfoSurface* HyxGeoFactoryQel::CreateNonLinearTransfoSurfaceBasic(HyxMathNonLinearTransformation& transformation, HyxSurface* base) { return nullptr; }
HyxPCurve* HyxGeoFactoryQel::CreateNonLinearTransfoPCurveBasic(HyxPCurve* curve, double low, double high, HyxMathNonLinearTransformation2D* transformation, HyxSurface* support) { return nullptr; }
