#pragma once
#include "HyxGuid.h"

// The kinds of objects, as a tree of type codes. Each row gives an enumerator of HyxGeometricType, such as
// HyxCircleType, which IsATypeOf, HyxGeoFactory::Next and HyxGeoFactory::FindObjectFromTag take. An object is of its
// own type and of all types above it in the tree, and may be cast to the interface of each:
//
//   if (geometry->IsATypeOf(HyxConicType)) Use(static_cast<HyxConic*>(geometry));
//
// A code has 8 hexadecimal digits. The lowest digit is its depth d in the tree, and the d highest digits are the path
// that leads there. So a circle, 0x03310004, is also a conic, 0x03300003, a curve, 0x03000002, and a geometry, 0x1.
//
// A row interface(name, code) has a class of that name, and a row kind(name, code) has none. The codes that stand in
// comments have no name, but are taken all the same.
// clang-format off
#define HYX_GEOMETRIC_TYPES(interface, kind)                                   \
  interface(HyxGeometry, 0x1)                                                  \
    /* 0x1000002: groupings */                                                 \
      kind(HyxCellManifold, 0x1100003)                                         \
    /* 0x2000002: point sets */                                                \
      interface(HyxSetOfPoints, 0x2100003)                                     \
      interface(HyxCloudOfPoints, 0x2200003)                                   \
    interface(HyxCurve, 0x3000002)                                             \
      interface(HyxBezierCurve, 0x3200003)                                     \
        /* 0x3210004: unused */                                                \
      interface(HyxConic, 0x3300003)                                           \
        interface(HyxCircle, 0x3310004)                                        \
        interface(HyxEllipse, 0x3320004)                                       \
        interface(HyxParabola, 0x3330004)                                      \
        interface(HyxHyperbola, 0x3340004)                                     \
      interface(HyxEdgeCurve, 0x3400003)                                       \
        interface(HyxIntCurve, 0x3410004)                                      \
        interface(HyxSimCurve, 0x3420004)                                      \
        interface(HyxMergedCurve, 0x3430004)                                   \
        interface(HyxContactCurve, 0x3440004)                                  \
      interface(HyxLine, 0x3500003)                                            \
      interface(HyxNurbsCurve, 0x3600003)                                      \
      interface(HyxPCurve, 0x3700003)                                          \
        interface(HyxPCircle, 0x3710004)                                       \
        interface(HyxPCurveEquation, 0x3720004)                                \
        interface(HyxPEllipse, 0x3730004)                                      \
        interface(HyxPLine, 0x3740004)                                         \
        interface(HyxPNurbs, 0x3750004)                                        \
        interface(HyxIForeignPCurve, 0x3760004)                                \
        interface(HyxPSpline, 0x3770004)                                       \
        interface(HyxPParabola, 0x3780004)                                     \
        interface(HyxPHyperbola, 0x3790004)                                    \
        interface(HyxTrimmedPCurve, 0x37A0004)                                 \
        /* 0x37B0004: p-curve under a non-linear mapping, a plain HyxPCurve */ \
      interface(HyxSplineCurve, 0x3800003)                                     \
      interface(HyxIForeignCurve, 0x3900003)                                   \
      interface(HyxProcCurve, 0x3A00003)                                       \
      interface(HyxHelix, 0x3B00003)                                           \
    interface(HyxPoint, 0x4000002)                                             \
      interface(HyxCartesianPoint, 0x4100003)                                  \
      interface(HyxMacroPoint, 0x4200003)                                      \
      interface(HyxPointOnCurve, 0x4300003)                                    \
        interface(HyxPointOnEdgeCurve, 0x4310004)                              \
      interface(HyxPointOnSurface, 0x4400003)                                  \
    interface(HyxLaw, 0x5000002)                                               \
      interface(HyxSTypeLaw, 0x5100003)                                        \
    interface(HyxSurface, 0x6000002)                                           \
      interface(HyxRuledSurface, 0x6010004)                                    \
      /* 0x6020004: subdivision surface */                                     \
        /* 0x6021005: subdivision grid surface */                              \
      interface(HyxProcOffsetSurface, 0x6030004)                               \
      interface(HyxSweepSurface, 0x6040004)                                    \
      interface(HyxElementarySurface, 0x6050004)                               \
        interface(HyxCylinder, 0x6051005)                                      \
        interface(HyxSphere, 0x6052005)                                        \
        interface(HyxCone, 0x6053005)                                          \
        interface(HyxTorus, 0x6054005)                                         \
      interface(HyxFilletSurface, 0x6060004)                                   \
      interface(HyxNurbsSurface, 0x6070004)                                    \
      interface(HyxDraftSurface, 0x6080004)                                    \
      interface(HyxPlane, 0x6090004)                                           \
      interface(HyxTabulatedCylinder, 0x60A0004)                               \
      interface(HyxCircularSweep, 0x60B0004)                                   \
      interface(HyxDirectionalSurface, 0x60C0004)                              \
      interface(HyxRevolutionSurface, 0x60D0004)                               \
      interface(HyxOffsetSurface, 0x60E0004)                                   \
      interface(HyxGenericFillet, 0x60F0004)                                   \
      interface(HyxGenericRuledSurface, 0x6100004)                             \
      interface(HyxNonLinearTransfoSurface, 0x6110004)                         \
      interface(HyxLinearTransfoSurface, 0x6120004)                            \
      interface(HyxChamferSurface, 0x6130004)                                  \
      interface(HyxIForeignSurface, 0x6140004)                                 \
      interface(HyxSpecSurface, 0x6150004)                                     \
      interface(HyxSweepSegmentSurface, 0x6160004)                             \
      interface(HyxProcSurface, 0x6170004)                                     \
      /* 0x6180004: sweep-circle surface, a plain HyxSurface */                \
      /* 0x6190004: unused */                                                  \
    interface(HyxUserGeometry, 0x7000002)                                      \
    interface(HyxTopology, 0x8000002)                                          \
      interface(HyxBody, 0x8000004)                                            \
      interface(HyxCell, 0x8010004)                                            \
        kind(HyxVertex, 0x8010005)                                             \
        kind(HyxEdge, 0x8011005)                                               \
        kind(HyxFace, 0x8012005)                                               \
        kind(HyxVolume, 0x8013005)                                             \
      kind(HyxDomain, 0x8100003)                                               \
        /* 0x8102005: domain of vertices in a face */                          \
        /* 0x8103005: domain of vertices in a volume */                        \
        /* 0x8110004: domains of edges */                                      \
          kind(HyxLoop, 0x8112005) /* edges in a face */                       \
          kind(HyxWire, 0x8113005) /* edges in a volume */                     \
        /* 0x8123005: domain of faces in a volume */                           \
        /* 0x8133005: domain of volumes */                                     \
    /* 0x9000002: polyhedral geometry */                                       \
    interface(HyxOrientable, 0xA000002)                                        \
    interface(HyxSubdivMesh, 0xF100003)                                        \
    interface(HyxSubdivMeshGeo, 0xF200003)                                     \
  kind(HyxNonGeometry, 0x10000001) /* an object of a factory all the same */   \
  interface(HyxGeoFactory, 0x20000001)                                         \
  interface(HyxIQelSession, 0x30000001)
// clang-format on

// An enumerator for each row of the tree: HyxGeometryType, HyxCurveType, HyxCircleType and so on.
enum HyxGeometricType : unsigned {
#define HYX_TYPE(name, code) name##Type = code,
  HYX_GEOMETRIC_TYPES(HYX_TYPE, HYX_TYPE)
#undef HYX_TYPE
};

// Declares the class of each interface, and its identifier for QueryInterface: IID_HyxCurve and so on.
#define HYX_NO_INTERFACE(name, code)
#define HYX_INTERFACE(name, code)                                                                                      \
  class name;                                                                                                          \
  inline constexpr GUID IID_##name = HyxNameToGuid(#name);
HYX_GEOMETRIC_TYPES(HYX_INTERFACE, HYX_NO_INTERFACE)
#undef HYX_INTERFACE
#undef HYX_NO_INTERFACE
