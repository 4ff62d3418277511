/*
 * Loads the control implementation if debugging is available or the framework is authorized. An
 * instance installs itself and withdraws on destruction.
 */
#include "HyxGeoControl.h"
#include "HyxMathDebug.h"

constinit HyxBridge<HyxGeoControl> HyxGeoControl::_Bridge([] {
  const bool isWanted = HyxQelDebugAvailable() || HyxQelIsAuthorized::FrameworkWithHardTreatment("HyxGeoControl");
  return isWanted ? HyxQelDynamic::Load(HyxQelDynamic::HyxGeoControl) : nullptr;
});

HyxGeoControl::HyxGeoControl() { _Bridge.Install(this); }
HyxGeoControl::~HyxGeoControl() { _Bridge.Withdraw(this); }
