/*
 * Tells whether a factory works with imprint attributes and switches it to them. The answer comes
 * from a setting, from a mark in the factory's implicit container, or from imprint cell attributes
 * found through the bridge, in that order. SetActive leaves the mark that later queries find.
 */
#include "HyxTopImprintAttributeServices.h"
#include "HyxQelContainer.h"
#include "HyxQelMorvaneBridge.h"
#include "HyxSettings.h"
#include <cstring>

namespace {

constexpr const char* currentClass = "HyxTopImprintCellAttribute";
constexpr HyxQelFactoryStatus usesImprints = HyxQelFactoryOtherStatus;

}

unsigned char HyxTopImprintAttributeServices::ForceImprintActivation() {
  return HyxSettings::Get().HyxTopForceImprintActivation;
}

unsigned char HyxTopImprintAttributeServices::HasOldImprintAttribute(HyxGeoFactory* factory) {
  if (!factory) return 0;
  // The setting counts for every factory but a null one, and no container is looked up.
  if (ForceImprintActivation()) return 1;
  const HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  return container && container->HasBeenDone(usesImprints);
}

unsigned char HyxTopImprintAttributeServices::IsActive(HyxGeoFactory* factory) {
  return factory && (HasOldImprintAttribute(factory) || HyxQelMorvaneBridge::HasImprintCellAttribute(factory));
}

void HyxTopImprintAttributeServices::SetActive(HyxGeoFactory* factory) {
  // A forced inactivation stops just the new mark; a factory already active stays so. Asking
  // IsActive first keeps the mark from being set twice.
  if (!factory || HyxSettings::Get().HyxTopForceOldImprintInactivation || IsActive(factory)) return;
  HyxQelContainer* const container = HyxQelContainer::GetContainer(factory, HyxQelImplicit);
  if (container) container->DefineIsDoing(usesImprints);
}

// Every name but the current class counts as old, even an unknown one. The name must not be null,
// as strcmp reads it.
unsigned char HyxTopImprintAttributeServices::IsOldImprintAttribute(const char* className) {
  return std::strcmp(className, currentClass) != 0;
}
