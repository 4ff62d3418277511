#include "HyxQelStats.h"
#include "HyxListOfHyxIQelObjects.h"
#include "HyxQelContainer.h"

namespace {

constexpr int allObjects = 52;

// The entry that counts the objects of a type. HyxGeometricType.h tells what the codes without a name stand for. A
// subdivision grid surface, 0x6021005, counts only as the subdivision surface that it is.
struct Entry {
  int position;
  unsigned type;
};

constexpr Entry entries[] = {
    {54, HyxCurveType},
    {59, HyxBezierCurveType},
    {60, 0x3210004},
    {61, HyxConicType},
    {62, HyxCircleType},
    {63, HyxEllipseType},
    {64, HyxParabolaType},
    {65, HyxHyperbolaType},
    {66, HyxEdgeCurveType},
    {67, HyxIntCurveType},
    {68, HyxSimCurveType},
    {69, HyxMergedCurveType},
    {70, HyxContactCurveType},
    {71, HyxLineType},
    {72, HyxNurbsCurveType},
    {73, HyxPCurveType},
    {74, HyxPCircleType},
    {75, HyxPCurveEquationType},
    {76, HyxPEllipseType},
    {77, HyxPParabolaType},
    {78, HyxPHyperbolaType},
    {79, HyxPLineType},
    {80, HyxPNurbsType},
    {81, HyxIForeignPCurveType},
    {82, HyxPSplineType},
    {83, HyxTrimmedPCurveType},
    {84, 0x37B0004},
    {85, HyxSplineCurveType},
    {86, HyxIForeignCurveType},
    {87, HyxProcCurveType},
    {88, HyxHelixType},

    {56, HyxSurfaceType},
    {94, HyxRuledSurfaceType},
    {95, 0x6020004},
    {97, HyxProcOffsetSurfaceType},
    {98, HyxSweepSurfaceType},
    {99, HyxElementarySurfaceType},
    {100, HyxCylinderType},
    {101, HyxSphereType},
    {102, HyxConeType},
    {103, HyxTorusType},
    {104, HyxFilletSurfaceType},
    {105, HyxNurbsSurfaceType},
    {106, HyxDraftSurfaceType},
    {107, HyxPlaneType},
    {108, HyxTabulatedCylinderType},
    {109, HyxCircularSweepType},
    {110, HyxDirectionalSurfaceType},
    {111, HyxRevolutionSurfaceType},
    {112, HyxOffsetSurfaceType},
    {113, HyxGenericFilletType},
    {114, HyxGenericRuledSurfaceType},
    {115, HyxNonLinearTransfoSurfaceType},
    {116, HyxLinearTransfoSurfaceType},
    {117, HyxChamferSurfaceType},
    {118, HyxIForeignSurfaceType},
    {119, HyxSpecSurfaceType},
    {120, HyxSweepSegmentSurfaceType},
    {121, HyxProcSurfaceType},
    {122, 0x6180004},
    {123, 0x6190004},

    {58, HyxTopologyType},
    {125, HyxDomainType},
    {134, HyxLoopType},
    {135, HyxWireType},
    {136, 0x8133005},
    {137, 0x8123005},
    {138, 0x8102005},
    {139, 0x8103005},
    {126, HyxBodyType},
    {127, HyxCellType},
    {128, HyxVertexType},
    {129, HyxEdgeType},
    {130, HyxFaceType},
    {131, HyxVolumeType},
};

}

void HyxQelStats::GetObjects(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& curvesAndSurfaces) {
  const HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  if (!container) return;
  for (const HyxQelObject* object : container->Objects()) {
    ++_counts[allObjects];
    for (const auto& [position, type] : entries) _counts[position] += object->IsATypeOf(type) != 0;
    if (object->IsATypeOf(HyxCurveType) || object->IsATypeOf(HyxSurfaceType))
      curvesAndSurfaces.Append(static_cast<HyxIQelObject*>(object->GetInterface()));
  }
}
