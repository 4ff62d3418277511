// The basic creations of the kinds that this library doesn't have. All of them answer null.
#include "HyxGeoFactoryQel.h"

// HYX_..._PARAMETERS name their parameters, and nothing here reads one.
#pragma GCC diagnostic ignored "-Wunused-parameter"

HyxOffsetSurface* HyxGeoFactoryQel::CreateOffsetSurfaceBasic(double, HyxSurface*, HyxSurface*) { return nullptr; }
// The overload from two curves does make a HyxRuledSurface. Only this form, from one curve and a
// direction, answers null, so a null here doesn't mean that ruled surfaces are out of reach.
HyxRuledSurface* HyxGeoFactoryQel::CreateRuledSurfaceBasic(const HyxCurve*, const HyxMathDirection&, const double&,
                                                           const double&, const double&, const HyxCrvLimits*,
                                                           const HyxListPtrHyxCrvParam*) {
  return nullptr;
}
HyxCircularSweep* HyxGeoFactoryQel::CreateCircularSweepBasic(const HyxMathSetOfPointsNDWithVectors*, const double*) {
  return nullptr;
}
HyxSweepSegmentSurface* HyxGeoFactoryQel::CreateSweepSegmentSurfaceBasic(const HyxSweepSegmentSurfaceCreationData*) {
  return nullptr;
}
// The int& result isn't written, so the caller's variable keeps the value it had. A caller has to
// test the pointer first, and read that variable only when the pointer isn't null.
HyxSurface* HyxGeoFactoryQel::CreateSweepCircleSurfaceBasic(HYX_FILLET_PARAMETERS, short, double, HyxCurve*,
                                                            HYX_SIDES_PARAMETERS, int&) {
  return nullptr;
}
HyxGenericFillet* HyxGeoFactoryQel::CreateGenericFilletBasic(HYX_FILLET_PARAMETERS, const HyxMathBox2D*, bool, bool) {
  return nullptr;
}
HyxFilletSurface* HyxGeoFactoryQel::CreateFilletSurfaceBasic(HYX_SPINE_FILLET_PARAMETERS) { return nullptr; }
// As with the sweep circle surface, the int& argument keeps what the caller put there.
HyxFilletSurface* HyxGeoFactoryQel::CreateFilletSurfaceBasic(HYX_FILLET_PARAMETERS, short, double, HYX_SIDES_PARAMETERS,
                                                             int&, bool, bool) {
  return nullptr;
}
HyxFilletSurface* HyxGeoFactoryQel::CreateTriTangentFilletSurfaceBasic(HYX_TRITANGENT_PARAMETERS) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateBiTangentCircleFilletSurfaceBasic(HYX_BITANGENT_PARAMETERS) {
  return nullptr;
}
HyxFilletSurface* HyxGeoFactoryQel::CreateChordalFilletSurfaceBasic(HYX_SPINE_FILLET_PARAMETERS) { return nullptr; }
HyxFilletSurface* HyxGeoFactoryQel::CreateChordalFilletSurfaceBasic(HYX_FILLET_PARAMETERS, short, double,
                                                                    HYX_SIDES_PARAMETERS, int&) {
  return nullptr;
}
HyxDraftSurface* HyxGeoFactoryQel::CreateDraftSurfaceBasic(const HyxSurface*) { return nullptr; }
HyxDraftSurface* HyxGeoFactoryQel::CreateDraftSurfaceBasic(HyxDraftSurfaceCreationData*) { return nullptr; }
// The caller's HyxMathSetOfPointsND comes back as it went in. The null pointer is the sole sign
// that no surface was made, as nothing is raised either.
HyxDraftSurface* HyxGeoFactoryQel::CreateDraftSurfaceBasic(const HyxCurve*, const HyxMathDirection&, const double&,
                                                           const double&, const double&, HyxMathSetOfPointsND&,
                                                           const HyxCrvLimits*, const HyxListPtrHyxCrvParam*) {
  return nullptr;
}
HyxChamferSurface* HyxGeoFactoryQel::CreateChamferSurfaceBasic(HYX_CHAMFER_PARAMETERS) { return nullptr; }
// This set of points stays untouched too, so a caller that reuses one from an earlier creation
// still finds that creation's points in it.
HyxDirectionalSurface* HyxGeoFactoryQel::CreateDirectionalSurfaceBasic(HyxPCurve*, HyxCrvLimits*, double, double,
                                                                       HyxMathSetOfPointsND&) {
  return nullptr;
}
// No CheckOpen comes before the answer, unlike in the creations that go through Create. Null
// therefore comes back whether or not the factory is still open.
HyxPCurve* HyxGeoFactoryQel::CreateNonLinearTransfoPCurveBasic(HyxPCurve*, double, double,
                                                               HyxMathNonLinearTransformation2D*, HyxSurface*) {
  return nullptr;
}
