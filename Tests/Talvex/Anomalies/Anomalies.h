#pragma once
#include "../Model.h"
#include "HyxVd_Anomaly.h"

// Makes an anomaly whose id is "family.name".
inline HyxKeptAnomaly Anomaly(const char* family, const char* name, HyxQelObject* master,
                              std::vector<HyxQelObject*> objects = {}, std::vector<const char*> texts = {}) {
  HyxListValHyxUnicodeString values;
  for (const char* const text : texts) values.Append(text);
  return HyxKeptAnomaly(HyxVd_Anomaly::CreateAnomaly(family, name, master, objects.data(), int(objects.size()), values,
                                                     HyxAnomalyUnclassified));
}
