#pragma once
#include "HyxGeometricType.h"
#include <vector>

class HyxGeoFactory;
class HyxListPtrHyxIQelObject;

// Counts the objects of factories by their types.
class HyxQelStats {
public:
  static constexpr int EntryCount = 141, AllObjects = 52;

  // The positions at which the objects of each type are counted. HyxGeometricType.h tells what the codes without a name
  // stand for. A subdivision grid surface, 0x6021005, counts only as the subdivision surface that it is.
  struct Entry {
    int position;
    unsigned type;
  };
  static constexpr Entry Entries[] = {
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

  HyxQelStats() : _counts(EntryCount) {}
  virtual ~HyxQelStats() = default;

  // Adds the objects of the factory to the counts, and appends its curves and surfaces to the list, in the order of
  // their creation. A factory that is null or closed adds nothing.
  void GetObjects(HyxGeoFactory*, HyxListPtrHyxIQelObject& curvesAndSurfaces);

  // Answers the EntryCount counts: that of all objects at AllObjects, and that of each type where Entries says. An
  // object counts for each type that it is of, so a circle does as a curve, as a conic and as a circle.
  int* GetStats() { return _counts.data(); }
  void ResetStats() { _counts.assign(EntryCount, 0); }

private:
  std::vector<int> _counts;
};
