/*
 * Decides whether equations are deleted or kept, reading the setting when no mode is known yet and
 * caching the answer.
 */
#include "HyxQelEquationsDelete.h"
#include "HyxGeometryQel.h"
#include "HyxSettings.h"

namespace {

HyxQelEquationsDeleteMode mode = HyxQelEquationsUndecided;

HyxQelEquationsDeleteMode FromSetting(int setting) {
  switch (setting) {
    case 0: return HyxQelKeepEquations;
    case 2: return HyxQelKeepEquationsInRing;
    default: return HyxQelDeleteEquations;
  }
}

}

HyxQelEquationsDeleteMode HyxQelEquationsDelete() {
  if (mode == HyxQelEquationsUndecided) mode = FromSetting(HyxSettings::Get().HyxQelEquationsDeleteMode);
  return mode;
}

HyxQelEquationsDeleteMode HyxQelEquationsDelete(HyxGeometryQel* geometry) {
  // The call also settles mode, so mode can be returned here. Ring mode is turned into delete or
  // keep for the geometry at hand.
  if (HyxQelEquationsDelete() != HyxQelKeepEquationsInRing) return mode;
  if (!geometry || !geometry->NextRetainingEquationObject()) return HyxQelDeleteEquations;
  geometry->AddRetainingEquationObject();
  return HyxQelKeepEquations;
}

HyxQelEquationsDeleteMode HyxQelEquationsDeleteSetMode(HyxQelEquationsDeleteMode newMode) {
  const HyxQelEquationsDeleteMode former = std::exchange(mode, newMode);
  // An undecided mode is reported as delete, without reading the setting.
  return former == HyxQelEquationsUndecided ? HyxQelDeleteEquations : former;
}
