/*
 * Holds the bridge to the HyxTalvexQel implementation and forwards calls to it. Without an
 * implementation, loading leaves a null factory and an incremental save answers E_FAIL.
 */
#include "HyxQelDebug.h"
#include "HyxListOfHyxIQelObjects.h"

constinit HyxBridge<HyxQelDebug> HyxQelDebug::_NQel([] {
  return HyxGetFunctionAddress("HyxTalvexQel", "HyxQelDebugImpl_INIT");
});
int HyxQelDebug::EventsOnImplicit = 0;
int HyxQelDebug::TraceOn = 0;

// Takes the object as a list of one, so both overloads count alike.
size_t HyxQelDebug::GetCumulatedStreamSize(const HyxIQelObject* object) {
  HyxListPtrHyxIQelObject objects;
  objects.Append(const_cast<HyxIQelObject*>(object));
  return GetCumulatedStreamSize(objects);
}

void HyxQelDebug::Load(const char* path, HyxGeoFactory*& loaded, unsigned char light, int* status) {
  loaded = nullptr;
  if (HyxQelDebug* const services = GetQelImplement()) services->DoLoad(path, loaded, light, status);
}

HRESULT HyxQelDebug::QelIncrementalSaveContainer(const HyxGeoFactory* factory, HyxQelStream& stream, int version) {
  HyxQelDebug* const services = GetQelImplement();
  return services ? services->DoQelIncrementalSaveContainer(factory, stream, version, 0) : E_FAIL;
}

// The first instance stays installed; a later one doesn't take its place.
HyxQelDebug::HyxQelDebug() {
  if (!_NQel.GetInstalled()) _NQel.Install(this);
}

HyxQelDebug::~HyxQelDebug() { _NQel.Withdraw(this); }
