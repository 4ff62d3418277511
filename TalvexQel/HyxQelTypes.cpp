/*
 * Fills the oldest stream version with a table from stream type to the function that makes an
 * empty object of that type. The root container comes first, with streaming functions of its own;
 * the other kinds follow in groups and give only a constructor. A reader can then look up the
 * stream type, make the empty object in the given container and let it read its own values.
 */
#include "HyxQelTypes.h"
#include "HyxBezierCurveQel.h"
#include "HyxConicQel.h"
#include "HyxEdgeCurvesQel.h"
#include "HyxElementaryKindsQel.h"
#include "HyxForeignCurvesQel.h"
#include "HyxForeignSurfaceQel.h"
#include "HyxGenericRuledSurfaceQel.h"
#include "HyxHelixQel.h"
#include "HyxLawQel.h"
#include "HyxLineQel.h"
#include "HyxLinearTransfoSurfaceQel.h"
#include "HyxLinkedPointQel.h"
#include "HyxNonLinearTransfoSurfaceQel.h"
#include "HyxNurbsCurveQel.h"
#include "HyxNurbsSurfaceQel.h"
#include "HyxOffsetSurfaceQel.h"
#include "HyxOrientableQel.h"
#include "HyxPConicQel.h"
#include "HyxPCurveEquationQel.h"
#include "HyxPLineQel.h"
#include "HyxPNurbsQel.h"
#include "HyxPlaneQel.h"
#include "HyxPointQel.h"
#include "HyxProcCurveQel.h"
#include "HyxProcSurfaceQel.h"
#include "HyxProfileSurfacesQel.h"
#include "HyxQelVersionDefinition.h"
#include "HyxRootContainerQel.h"
#include "HyxRuledSurfaceQel.h"
#include "HyxSpecSurfaceQel.h"
#include "HyxSplineQel.h"
#include "HyxSweepSurfaceQel.h"
#include "HyxTrimmedPCurveQel.h"
#include "HyxUserGeometryQel.h"

namespace {

// The root container is the only type here that registers free functions to stream and unstream
// it, both of the first era. The other kinds carry that code in themselves.
void RegisterRootContainer(HyxQelVersionDefinition& oldest) {
  oldest.RegisterStreaming(HyxRootContainerQel::StreamType, HyxRootContainerQel::StreamEra01);
  oldest.RegisterUnstreaming(HyxRootContainerQel::StreamType, HyxRootContainerQel::UnStreamEra01);
  // The lambda gives CreationQel the return type that a registered constructor has. It captures
  // nothing, as what it needs comes in with the container.
  oldest.RegisterConstructor(HyxRootContainerQel::StreamType, [](HyxQelContainer* container) -> HyxBaseUnknown* {
    return HyxRootContainerQel::CreationQel(container);
  });
}

// Each kind gets its own instance of this function, so its address can stand for the kind in the
// registration. Kind must have a constructor that takes the container alone. What goes back is the
// interface of the new object, not the object's own address.
template <class Kind> HyxBaseUnknown* CreateEmpty(HyxQelContainer* container) {
  return (new Kind(container))->GetInterface();
}

// Takes the version that has brought the kinds. A save in an older one refuses them. A kind registers only its
// constructor, because it writes and reads itself in every version.
template <class... Kinds> void RegisterKinds(HyxQelVersionDefinition& first) {
  (first.RegisterConstructor(Kinds::StreamType, CreateEmpty<Kinds>), ...);
}

}

void HyxQelRegisterTypes() {
  HyxQelVersionDefinition& oldest = *HyxQelVersionDefinition::CreateIfNecessary(HyxQelVersionDefinition::Oldest);
  RegisterRootContainer(oldest);   // first, as its first step alone needs memory: nothing can be registered twice
  // The oldest version has no older one that could refuse a kind, so these can be saved in every
  // version. A kind that comes with a later version needs a separate call with that version.
  RegisterKinds<HyxCartesianPointQel, HyxPointOnCurveQel, HyxPointOnSurfaceQel, HyxMacroPointQel,
                HyxPointOnEdgeCurveQel>(oldest);
  RegisterKinds<HyxConstantLawQel, HyxLinearLawQel, HyxSTypeLawQel, HyxSplineLawQel, HyxCompositeLawQel>(oldest);
  RegisterKinds<HyxOrientableQel, HyxUserGeometryQel>(oldest);
  // The empty circle, ellipse, parabola and hyperbola are complete conics with a default frame and
  // a small set of start values, which go through the same checks as given ones. Reading then
  // replaces them.
  RegisterKinds<HyxLineQel, HyxCircleQel, HyxEllipseQel, HyxParabolaQel, HyxHyperbolaQel, HyxHelixQel>(oldest);
  RegisterKinds<HyxPLineQel, HyxPCircleQel, HyxPEllipseQel, HyxPParabolaQel, HyxPHyperbolaQel, HyxPCurveEquationQel,
                HyxTrimmedPCurveQel>(oldest);
  RegisterKinds<HyxIntCurveQel, HyxSimCurveQel, HyxMergedCurveQel, HyxContactCurveQel>(oldest);
  RegisterKinds<HyxPlaneQel>(oldest);
  RegisterKinds<HyxNurbsCurveQel, HyxPNurbsQel, HyxNurbsSurfaceQel>(oldest);
  RegisterKinds<HyxBezierCurveQel, HyxSplineCurveQel, HyxPSplineQel, HyxGenericRuledSurfaceQel>(oldest);
  RegisterKinds<HyxCylinderQel, HyxConeQel, HyxSphereQel, HyxTorusQel, HyxTabulatedCylinderQel, HyxRevolutionSurfaceQel,
                HyxRuledSurfaceQel>(oldest);
  RegisterKinds<HyxOffsetSurfaceQel, HyxProcOffsetSurfaceQel, HyxLinearTransfoSurfaceQel, HyxNonLinearTransfoSurfaceQel,
                HyxSweepSurfaceQel, HyxProcCurveQel, HyxProcSurfaceQel, HyxSpecSurfaceQel>(oldest);
  RegisterKinds<HyxForeignCurveQel, HyxForeignPCurveQel, HyxForeignSurfaceQel>(oldest);
}
