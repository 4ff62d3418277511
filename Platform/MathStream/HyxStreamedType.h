#pragma once

// The types of the objects in a stream. The record of an object names its type by code. A row type(name, code) has the
// name that ShowType of HyxQelStreamVersionTools answers for the code, and a row shownAs(name, code, shown) has another
// one there.
// clang-format off
#define HYX_STREAMED_TYPES(type, shownAs)                                                                          \
  /* Containers and references */                                                                                  \
  type(RootContainer, 1)               type(UserAttrRef, 9)                                                        \
  /* Points */                                                                                                     \
  type(CartesianPoint, 10)             type(PointOnCurve, 11)               type(PointOnSurface, 12)               \
  type(MacroPoint, 13)                 type(PointOnEdgeCurve, 14)                                                  \
  /* Sets of points */                                                                                             \
  type(CloudOfPoints, 20)              type(SetOfPoints, 21)                type(SetOfSetOfPoints, 30)             \
  type(Cloud, 35)                      type(Scan, 36)                       type(TessCloud, 40)                    \
  type(TessScan, 41)                                                                                               \
  /* Curves in space */                                                                                            \
  type(Line, 100)                      type(Circle, 101)                    type(Ellipse, 102)                     \
  type(Parabola, 103)                  type(Hyperbola, 104)                 type(Helix, 105)                       \
  type(ProcCurve, 110)                 type(SplineCurve, 120)               type(NurbsCurve, 130)                  \
  shownAs(BezierCurve, 131, "?????")   type(ForeignCurve, 140)                                                     \
  /* Curves on surfaces */                                                                                         \
  type(PLine, 150)                     type(PCircle, 151)                   type(PEllipse, 152)                    \
  type(PParabola, 153)                 type(PHyperbola, 154)                type(PCurveEquation, 155)              \
  type(NonLinearTransfoPCurve, 156)    shownAs(TrimmedPCurve, 157, "?????") type(PSpline, 160)                     \
  type(PNurbs, 170)                    type(ForeignPCurve, 180)                                                    \
  /* Edge curves */                                                                                                \
  type(IntCurve, 191)                  type(SimCurve, 192)                  type(MergedCurve, 193)                 \
  type(ContactCurve, 194)                                                                                          \
  /* Surfaces */                                                                                                   \
  type(Plane, 200)                     type(Cylinder, 201)                  type(Cone, 202)                        \
  type(Sphere, 203)                    type(Torus, 204)                     type(TabulatedCylinder, 210)           \
  type(RevolutionSurface, 211)         type(SweepSurface, 212)              type(CircularSweep, 213)               \
  type(OffsetSurface, 214)             type(ProcOffsetSurface, 215)         type(GenericFillet, 216)               \
  type(SplineSurface, 220)             type(NurbsSurface, 231)              type(DirectionalSurface, 239)          \
  type(RuledSurface, 240)              type(FilletSurface, 241)             type(DraftSurface, 242)                \
  type(GenericRuledSurface, 243)       type(ChamferSurface, 244)            type(NonLinearTransfoSurface, 245)     \
  type(LinearTransfoSurface, 246)      type(SweepSegmentSurface, 247)       type(ForeignSurface, 250)              \
  type(SpecSurface, 251)               type(ProcSurface, 252)                                                      \
  /* Laws, and geometry with an orientation */                                                                     \
  type(ConstantLaw, 300)               type(LinearLaw, 301)                 type(STypeLaw, 302)                    \
  type(SplineLaw, 303)                 type(CompositeLaw, 304)              shownAs(Orientable, 311, "?????")      \
  /* Clouds */                                                                                                     \
  type(CldBody, 400)                   type(CldCloud, 401)                  type(CldScan, 402)                     \
  type(CldGrid, 403)                   type(CldPolygon, 404)                type(CldSetOfScans, 405)               \
  type(CldSetOfGrids, 406)             type(CldScanOnPolygon, 407)          type(CldSetOfPoints, 420)              \
  shownAs(OtherCldSetOfPoints, 421, "CldSetOfPoints")                                                              \
  /* Objects of other libraries. No stream up to the version 1131 holds the first type. */                         \
  shownAs(Type451, 451, "?????")       shownAs(ImplicitSurface, 452, "?????")                                      \
  /* Topology */                                                                                                   \
  type(Body, 500)                      type(Wire, 502)                      type(Vertex, 510)                      \
  type(Edge, 511)                      type(Face, 512)                      type(Volume, 513)                      \
  type(Shell, 520)                     type(Loop, 521)                      type(VertexInFace, 523)                \
  type(VertexInVolume, 524)            type(Lump, 525)                      type(ConfusedLoop, 526)                \
  /* Geometry of clients, and attributes */                                                                        \
  type(UserGeometry, 600)              type(HeadAttributeDef, 700)          type(AttributeDef, 701)                \
  type(HeadAttribute, 702)             type(Attribute, 703)                                                        \
  /* Data of topology, in the events of a stream. The session, which is never saved, uses one of their codes. */   \
  type(Sharpness, 800)                 shownAs(Session, 800, "Sharpness")                                          \
  type(LyingOn, 900)
// clang-format on

// The code of each row: HyxStreamedType::Line and so on.
namespace HyxStreamedType {

#define HYX_TYPE(name, code) constexpr short name = code;
#define HYX_TYPE_SHOWN_AS(name, code, shown) constexpr short name = code;
HYX_STREAMED_TYPES(HYX_TYPE, HYX_TYPE_SHOWN_AS)
#undef HYX_TYPE
#undef HYX_TYPE_SHOWN_AS

constexpr short Last = 901;   // the highest code that a type can have; the lowest is 1

}
