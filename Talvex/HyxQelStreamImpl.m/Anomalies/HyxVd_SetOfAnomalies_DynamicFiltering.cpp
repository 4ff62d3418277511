#include "HyxVd_SetOfAnomalies_DynamicFiltering.h"
#include "HyxExtGeoOperator.h"
#include "HyxIdentifierOf.h"
#include "HyxSettings.h"
#include "HyxVd_Anomaly.h"
#include "HyxVd_AuthorizedAnomaliesForQelOperator.h"
#include "HyxVd_CHECKUP.h"
#include "HyxVd_CheckupTables.h"
#include <algorithm>
#include <string_view>

namespace {

constexpr char filletOperator[] = "DynSolidFillet";

bool ConsidersSharpness() { return HyxSettings::Get().HyxVd_SetOfAnomalies_DynamicFiltering_Sharpness != 0; }

HyxUnicodeString IdOf(HyxQelOperator& op) { return HyxIdentifierOf(&op, "NULL"); }

// Whether the value that was measured is there and within the tolerance.
bool IsWithin(const HyxVd_Anomaly& anomaly, double tolerance) {
  const HyxListValHyxUnicodeString& values = anomaly.GetListOfValues();
  double measured;
  return values.Size() > 0 && values[1].ConvertToNum(&measured) && measured <= tolerance;
}

// Whether the value of that parameter explains the anomalies that it may cause.
bool Explains(std::string_view parameter, const HyxVd_AuthorizedAnomaliesForQelOperator& values,
              const HyxVd_Anomaly& anomaly) {
  if (parameter == "DoAssembly") return values.IsDoAssemblyParameterActivated() && values.GetDoAssemblyParameter() == 0;
  if (parameter == "Preview") return values.IsPreviewParameterActivated() && values.GetPreviewParameterActivated();
  if (parameter == "ToleranceG0")
    return values.IsToleranceG0ParameterActivated() && IsWithin(anomaly, values.GetToleranceG0Parameter());
  return parameter == "SmoothSharpnessTol" && ConsidersSharpness() &&
         values.IsToleranceSmoothSharpnessParameterActivated() &&
         IsWithin(anomaly, values.GetToleranceSmoothSharpness());
}

}

HyxVd_SetOfAnomalies_DynamicFiltering* HyxVd_SetOfAnomalies_DynamicFiltering::HyxCreate_SetOfAnomalies_DynamicFiltering(
    HyxQelOperator* op) {
  return op ? new HyxVd_SetOfAnomalies_DynamicFiltering(*op) : nullptr;
}

HyxVd_SetOfAnomalies_DynamicFiltering::HyxVd_SetOfAnomalies_DynamicFiltering(HyxQelOperator& op) : _operator(op) {}
HyxVd_SetOfAnomalies_DynamicFiltering::~HyxVd_SetOfAnomalies_DynamicFiltering() = default;

unsigned char HyxVd_SetOfAnomalies_DynamicFiltering::IsDynamicFilteringAuthorized(const HyxVd_Anomaly* anomaly) {
  if (!anomaly) return 0;
  const HyxUnicodeString operatorId = IdOf(_operator);
  const auto rows = HyxVd_CheckupTables::AuthorizedByParameter;
  const auto isOfOperator = [&](const auto& row) { return operatorId == row.operatorId; };
  if (std::none_of(rows.begin(), rows.end(), isOfOperator)) return 0;
  if (!_parameters) {
    auto parameters = std::make_unique<HyxVd_AuthorizedAnomaliesForQelOperator>();
    _operator.GetExtensible(true)->GetParametersForDynFilteringOfAnomalies(parameters.get());
    if (ConsidersSharpness()) AddGenericParametersForDynFilteringOfAnomalies(operatorId, parameters.get());
    _parameters = std::move(parameters);
  }
  return std::any_of(rows.begin(), rows.end(), [&](const auto& row) {
    return isOfOperator(row) && std::ranges::count(row.anomalyIds, anomaly->GetAnomalyID()) > 0 &&
           Explains(row.parameterId, *_parameters, *anomaly);
  });
}

void HyxVd_SetOfAnomalies_DynamicFiltering::AddGenericParametersForDynFilteringOfAnomalies(
    const HyxUnicodeString& operatorId, HyxVd_AuthorizedAnomaliesForQelOperator* parameters) {
  if (!parameters || operatorId != filletOperator) return;
  parameters->Activate_ToleranceSmoothSharpness(1);
  parameters->Set_ToleranceSmoothSharpness(HyxVd_CHECKUP::GetHyxTopTolerantSharpAngle());
}
