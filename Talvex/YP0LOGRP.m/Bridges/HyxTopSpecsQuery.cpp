/*
 * Reaches a HyxTopSpecsQuery through its bridge to force the load of a document's factory. Without
 * the service, the factory comes back null and the result is E_FAIL.
 */
#include "HyxTopSpecsQuery.h"

constinit HyxBridge<HyxTopSpecsQuery> HyxTopSpecsQuery::_Bridge([] {
  return HyxQelDynamic::Load(HyxQelDynamic::SpecsQuery);
});

HyxTopSpecsQuery::HyxTopSpecsQuery() { _Bridge.Install(this); }
HyxTopSpecsQuery::~HyxTopSpecsQuery() { _Bridge.Withdraw(this); }

HRESULT HyxTopSpecsQuery::ForceGeoFactoryLoad(HyxDocument* document, HyxGeoFactory*& factory) {
  factory = nullptr;
  HyxTopSpecsQuery* const service = GetBridgeOnce();
  return service ? service->DoForceGeoFactoryLoad(document, factory) : E_FAIL;
}
