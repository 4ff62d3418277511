/*
 * Gives callers plain functions to create, load, save and close factories, and hands the work to
 * HyxQelDebug. The two creating functions and HyxLoadQelContainer pass their result through
 * TellIfAlone, which reports a missing implementation on the error output. The root container
 * functions go on to BindOrClose, so their caller gets null, the interface it named, or an error.
 */
#include "HyxQelContainerFunctions.h"
#include "HyxGeoFactory.h"
#include "HyxQelDebug.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include <iostream>

namespace {

constexpr double millimetre = 0.001;

// Whoever takes the null for a factory would crash without a word.
HyxGeoFactory* TellIfAlone(HyxGeoFactory* factory) {
  if (!HyxQelDebug::GetQelImplement())
    HyxQelOutput::GetErr() << "libHyxTalvexQel.so is missing. It belongs beside libHyxTalvex.so.\n";
  return factory;
}

// A null factory goes back as null. One that has no such interface is closed before the error is
// raised, as the caller never gets a pointer to close it with.
HyxBaseUnknown* BindOrClose(HyxGeoFactory* factory, const char* interfaceName) {
  if (!factory || factory->IsAKindOf(interfaceName)) return factory;
  if (HyxBaseUnknown* const interface = factory->QueryInterface(interfaceName)) return interface;
  const char* const className = factory->IsA();   // outlives the factory
  HyxCloseQelContainer(factory);
  HyxTalvexInternalError::Raise(HyxTalvexInternalError::InterfaceBindingFailed, className, interfaceName);
}

}

HyxGeoFactory* HyxCreateQelContainer(double unit) { return TellIfAlone(HyxQelDebug::HyxCreateQelContainer(unit)); }
HyxGeoFactory* HyxCreateQelContainer(HyxQelScaleCategory category) {
  return TellIfAlone(HyxQelDebug::HyxCreateQelContainer(category, millimetre));
}

HyxGeoFactory* HyxLoadQelContainer(std::istream& input) {
  return TellIfAlone(HyxQelDebug::HyxLoadQelContainer(input, nullptr));
}
void HyxSaveQelContainer(const HyxGeoFactory* factory, std::ostream& output) {
  HyxQelDebug::HyxSaveQelContainer(factory, output, HyxQelDebug::DefaultVersion);
}

void HyxCloseQelContainer(HyxGeoFactory* factory) {
  if (HyxSettings::Get().ActivateQelStreamTraces)
    std::cout << "QelTRACES HyxCloseQelContainer HyxGeoFactory = " << factory << std::endl;
  HyxQelDebug::HyxCloseQelContainer(factory);
}

HyxBaseUnknown* QelCreateRootContainer(void*, const char* interfaceName, double unit) {
  return BindOrClose(HyxCreateQelContainer(unit), interfaceName);
}

HyxBaseUnknown* QelCreateRootContainer(void*, const char* interfaceName, HyxQelScaleCategory category) {
  return BindOrClose(HyxCreateQelContainer(category), interfaceName);
}

HyxBaseUnknown* QelLoadRootContainer(std::istream& input, const char* interfaceName,
                                     const HyxQelVersionDefinition** versionRead) {
  // HyxLoadQelContainer has no way to hand back the version, so the call goes straight to
  // HyxQelDebug.
  return BindOrClose(HyxQelDebug::HyxLoadQelContainer(input, versionRead), interfaceName);
}
