/*
 * Holds two constant tables that pair operators with the anomalies authorized for them. One is
 * keyed by operator and parameter, the other by operator alone. Rows point to shared lists of
 * anomaly names, so a change to one list reaches every row that uses it. The arrays are private to
 * this source and are read through the two public spans at the end.
 */
#include "HyxVd_CheckupTables.h"

namespace {

constexpr const char* edgeAndVertexConfusion[] = {"Edge.ConfusionOnGeometry", "Vertex.ConfusionOnGeometry"};
constexpr const char* vertexAndEdgeConfusion[] = {"Vertex.ConfusionOnGeometry", "Edge.ConfusionOnGeometry"};
constexpr const char* vertexConfusion[] = {"Vertex.ConfusionOnGeometry"};
constexpr const char* ambiguousSharpness[] = {"LogicalSharpness.AmbigousSharpness"};
constexpr const char* geometryGap[] = {"Geometry.Gap"};
constexpr const char* geometryAndLoopGaps[] = {"Geometry.Gap", "LoopContinuity.GapXYZPoec"};
// The longest list. Five ToleranceG0 rows below differ in how much they authorize: four take these
// five names, while Regularize takes just the two of geometryAndLoopGaps.
constexpr const char* allGaps[] = {
    "Geometry.Gap", "GeometryComp.Gap", "GeometrySpec.Gap", "LoopContinuity.GapXYZPoec", "Mapping.GapXYZ",
};

// An operator may have several rows, one for each parameter: Healing gets five gap names for
// ToleranceG0 but one sharpness name for SmoothSharpnessTol. A search has to compare both names.
constexpr HyxVd_CheckupTables::ParameterAnomalies byParameter[] = {
    {"DynSolidFillet", "Preview", edgeAndVertexConfusion},
    {"DynSolidFillet", "SmoothSharpnessTol", ambiguousSharpness},
    {"DynSolidDraft", "Preview", edgeAndVertexConfusion},
    {"TopExtractFace", "DoAssembly", vertexAndEdgeConfusion},
    {"TopExtractEdge", "DoAssembly", vertexConfusion},
    {"TopNewJoinShell", "ToleranceG0", allGaps},
    {"TopSewSkin", "ToleranceG0", allGaps},
    {"TopAssembleShell", "ToleranceG0", allGaps},
    {"Regularize", "ToleranceG0", geometryAndLoopGaps},
    {"Healing", "ToleranceG0", allGaps},
    {"Healing", "SmoothSharpnessTol", ambiguousSharpness},
    {"ManifoldEditor", "Preview", edgeAndVertexConfusion},
    {"GMVarnelSplit", "Preview", edgeAndVertexConfusion},
    {"GMVarnelTransformFace", "Preview", edgeAndVertexConfusion},
    {"GMVarnelThicknessFace", "Preview", edgeAndVertexConfusion},
    {"GMVarnelSolveClash", "Preview", edgeAndVertexConfusion},
    {"GMVarnelVariationalTransformCell", "Preview", edgeAndVertexConfusion},
    {"GMTransformFace", "Preview", edgeAndVertexConfusion},
    {"GMVarnelEraseFace", "Preview", edgeAndVertexConfusion},
};

// Here an operator has a single row, and none of these operators also appears in byParameter.
constexpr HyxVd_CheckupTables::OperatorAnomalies byOperator[] = {
    {"TopAssemble", geometryGap},
    {"FaceOperator", edgeAndVertexConfusion},
    {"EdgeOperator", vertexConfusion},
    {"TopologicalCornerBiTgtRad", vertexAndEdgeConfusion},
    {"TopCornerBiTgtRad", vertexConfusion},
    {"TopologicalCornerCrvPocCx2", edgeAndVertexConfusion},
    {"TopologicalCornerTriTgtCx2", edgeAndVertexConfusion},
    {"Top3DCorner", vertexConfusion},
    {"TopMakeManifold", edgeAndVertexConfusion},
    {"HyxTopologicalFillBoundary", edgeAndVertexConfusion},
    {"AutoMidSurfaceOpe", edgeAndVertexConfusion},
    {"HyxTrimByThick", edgeAndVertexConfusion},
    {"OrmBuildSkeleton", vertexConfusion},
    {"GMVarnelClashStatus", edgeAndVertexConfusion},
    {"GMVarnelDispatchBody", edgeAndVertexConfusion},
};

}

// The spans take their sizes from the arrays, so a new row needs no count to be updated. Being
// constinit, they are ready before any dynamic initialization runs.
constinit const std::span<const HyxVd_CheckupTables::ParameterAnomalies> HyxVd_CheckupTables::AuthorizedByParameter =
    byParameter;
constinit const std::span<const HyxVd_CheckupTables::OperatorAnomalies> HyxVd_CheckupTables::AuthorizedByOperator =
    byOperator;
