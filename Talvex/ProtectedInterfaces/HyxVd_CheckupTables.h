#pragma once
#include <span>

// What the checkup knows beforehand: which anomalies it allows which operators, and the words of its reports. Anomaly
// ids read "category.kind".
namespace HyxVd_CheckupTables {

// The anomalies that are allowed while the operator runs with that parameter. An operator has one row for each such
// parameter.
struct ParameterAnomalies {
  const char* operatorId;
  const char* parameterId;
  std::span<const char* const> anomalyIds;
};
extern const std::span<const ParameterAnomalies> AuthorizedByParameter;

// The anomalies that are always allowed to the operator.
struct OperatorAnomalies {
  const char* operatorId;
  std::span<const char* const> anomalyIds;
};
extern const std::span<const OperatorAnomalies> AuthorizedByOperator;

// Ids of the operators whose anomalies are classified by rules of their own.
namespace SpecificOperator {
constexpr char CloneManager[] = "HyxCloneManager";
constexpr char TransfoManager[] = "HyxTransfoManager";
constexpr char SmartBodyDuplicator[] = "TopSmartBodyDuplicator";
constexpr char ShellUnfold[] = "HyxTopFrFShellUnfold";
constexpr char ShellUnfoldTransfer[] = "HyxTopShellUnfoldTransferImpl";
constexpr char SolidDraft[] = "DynSolidDraft";
constexpr char FillBoundary[] = "HyxTopologicalFillBoundary";
constexpr char VarOffsetInputBuild[] = "HyxTopoVarOffsetInputBuildImp";
constexpr char Polygon[] = "HyxPolygon";
constexpr char TemporaryModelisation[] = "TEMPORARY_MODELISATION";
constexpr char ManualCreation[] = "MANUAL_CREATION";
}

// Where an anomaly comes from, by the number of its type.
constexpr const char* OriginLabels[] = {
    "Unknown",
    "Unstreamed",
    "TopOpID_Open",
    "TopOpID_Closed",
    "FromInput",
    "InternOp",
    "FromUnstreamed",
    "FromCloned",
    "TopOpID_OpenAuth",
    "UnDef",
    "ManualCreation",
    "OLK",
    "TopOpID_NotPertinent",
};

}
