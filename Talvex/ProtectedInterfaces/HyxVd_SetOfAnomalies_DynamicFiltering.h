#pragma once
#include "HyxQelClassPool.h"
#include <memory>

class HyxQelOperator;
class HyxUnicodeString;
class HyxVd_Anomaly;
class HyxVd_AuthorizedAnomaliesForQelOperator;

// Tells which anomalies are the expected result of how an operator was asked to run: a preview leaves confusions, and a
// tolerance leaves gaps up to its size. HyxVd_CheckupTables::AuthorizedByParameter lists what each parameter may cause.
class HyxVd_SetOfAnomalies_DynamicFiltering {
public:
  HyxDeclareClassPool(HyxVd_SetOfAnomalies_DynamicFiltering, 10, hyxqelPoolTEMP)

  // The caller owns the filtering, and keeps the operator alive as long. For a null operator the answer is null.
  static HyxVd_SetOfAnomalies_DynamicFiltering* HyxCreate_SetOfAnomalies_DynamicFiltering(HyxQelOperator*);
  virtual ~HyxVd_SetOfAnomalies_DynamicFiltering();
  HyxVd_SetOfAnomalies_DynamicFiltering(const HyxVd_SetOfAnomalies_DynamicFiltering&) = delete;
  HyxVd_SetOfAnomalies_DynamicFiltering& operator=(const HyxVd_SetOfAnomalies_DynamicFiltering&) = delete;

  // Answers 1 when the operator's parameters explain the anomaly. They are read at the first question, and kept.
  unsigned char IsDynamicFilteringAuthorized(const HyxVd_Anomaly*);

  // Adds the parameters that an operator of that name has whatever its extension says. Null is ignored.
  static void AddGenericParametersForDynFilteringOfAnomalies(const HyxUnicodeString& operatorId,
                                                             HyxVd_AuthorizedAnomaliesForQelOperator*);

private:
  explicit HyxVd_SetOfAnomalies_DynamicFiltering(HyxQelOperator&);

  HyxQelOperator& _operator;
  std::unique_ptr<HyxVd_AuthorizedAnomaliesForQelOperator> _parameters;
};
