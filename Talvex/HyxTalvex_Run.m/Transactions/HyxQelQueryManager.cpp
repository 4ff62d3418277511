#include "HyxQelQueryManager.h"
#include "HyxGeoFactory.h"
#include "HyxQelnull.h"
#include "HyxSoftwareConfiguration.h"

HyxQelQueryManager::HyxQelQueryManager(HyxGeoFactory* factory, HyxSoftwareConfiguration* configuration,
                                       const HyxListPtrHyxIQelUnknown& objects)
    : HyxQelOperator(&HyxRequired(factory)), _configuration(HyxKeep(&HyxRequired(configuration))) {
  for (HyxIQelUnknown* const object : objects) _objects.push_back(HyxKeep(&HyxRequired(object)));
}

HyxQelQueryManager::~HyxQelQueryManager() {
  while (!_objects.empty()) _objects.pop_back();   // later objects may depend on earlier ones
}

void HyxQelQueryManager::SetLimitedScope(const HyxListPtrHyxQelObject& scope) {
  if (_limitedScope) HyxQelnull();
  _limitedScope = &scope;
}

void HyxQelQueryManager::SetMultiCopyPasteMode(int) { HyxQelnull(); }
