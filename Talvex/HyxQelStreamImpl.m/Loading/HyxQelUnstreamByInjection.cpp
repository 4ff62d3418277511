/*
 * Holds the factory and the tag map of a load by injection, and settles who owns the map:
 * GetMapping(0) hands it to the caller, after which Clean and SetMapping let go of it without
 * deleting it.
 */
#include "HyxQelUnstreamByInjection.h"
#include "HyxQelStreamQelImpl.h"
#include "HyxQelnull.h"

HyxQelUnstreamByInjection::HyxQelUnstreamByInjection(HyxGeoFactory* factory)
    : HyxQelTransaction(InjectionLoad), _factory(HyxKeep(&HyxRequired(factory))) {}

HyxQelUnstreamByInjection::~HyxQelUnstreamByInjection() {
  HyxIgnoringErrors([&] { Clean(); });
}

void HyxQelUnstreamByInjection::Clean() {
  if (_State) return;
  if (_isMapOfCaller) static_cast<void>(_map.release());
  _map.reset();
  _factory.reset();
  HyxQelTransaction::Clean();
}

HyxQelInjectionTagMap* HyxQelUnstreamByInjection::GetMapping(int keeps) {
  if (!keeps) _isMapOfCaller = true;
  return _map.get();
}

void HyxQelUnstreamByInjection::SetMapping(HyxQelStream& stream) {
  HyxQelInjectionTagMap* const map = stream.GetEngine().IsDedicatedToUnstreamByInjection();
  // The same map again changes nothing, so a caller that owns it stays its owner.
  if (map == _map.get()) return;
  if (std::exchange(_isMapOfCaller, false)) static_cast<void>(_map.release());
  _map = HyxKeep(map);
}
