/*
 * Derives a model's lengths from its scale and sorts scales into categories. The setters only
 * record a bad value in _isInError, and the getters raise it later through HyxToleranceError. The
 * session's scale comes from the environment through ReadHyxQelScaleCategoryEnvValue, and
 * IsHyxQelScaleCategoryAllowed compares its category with the one asked for.
 */
#include "HyxTolerance.h"
#include "HyxGetEnv.h"
#include "HyxQelError.h"
#include <cstring>

namespace {

// Initialised at compile time, so static initialisers of other files can already use it.
constinit const HyxTolerance defaultTolerance;

bool IsSize(double size) { return size > 0 && std::isfinite(size); }

HyxTolerance MakeTolerance(HyxQelScaleCategory category) {
  HyxTolerance tolerance;
  tolerance.SetScaleInternal(category, HyxTolerance::ConvertScaleCategoryToScale(category));
  return tolerance;
}

}

void HyxToleranceError(const HyxTolerance&) {
  (new HyxQelInternalError("HyxToleranceError", "HyxMathematics"))->Throw();
}

void HyxTolerance::SetScaleInternal(HyxQelScaleCategory category, double scale) {
  // On failure category, scale and sizes keep their old values. A later success clears the error.
  _isInError = category == HyxQelScaleNone || ConvertScaleToScaleCategory(scale) == HyxQelScaleNone;
  if (_isInError) return;
  _category = category;
  _scale = scale;
  _modelSize = 1e5 * scale;
  _modelInfinite = 1e6 * scale;
}

void HyxTolerance::SetModelSize(double size) {
  // A good size doesn't clear an earlier error.
  if (IsSize(size)) _modelSize = size;
  else _isInError = true;
}

void HyxTolerance::SetModelInfinite(double size) {
  if (IsSize(size)) _modelInfinite = size;
  else _isInError = true;
}

HyxQelScaleCategory HyxTolerance::GetScaleCategoryFromResolution(double c0) {
  for (const auto category : {HyxQelScaleSmall, HyxQelScaleStandard, HyxQelScaleLarge}) {
    const double resolution = GetIsolatedScaledHyxTolerance(category)->Resolution();
    // The margin is relative: for the small category, c0 may differ from 1e-5 by 1e-14.
    if (std::abs(c0 - resolution) <= 1e-9 * resolution) return category;
  }
  return HyxQelScaleNone;
}

HyxQelScaleCategory HyxTolerance::ConvertScaleToScaleCategory(double scale) {
  // Written as a negation so that NaN, which fails both comparisons, gives HyxQelScaleNone too.
  if (!(scale >= 1e-6 && scale <= 1e6)) return HyxQelScaleNone;
  return scale < 0.1 ? HyxQelScaleSmall : scale < 10 ? HyxQelScaleStandard : HyxQelScaleLarge;
}

double HyxTolerance::ConvertScaleCategoryToScale(HyxQelScaleCategory category) {
  return category == HyxQelScaleSmall ? 0.01 : category == HyxQelScaleLarge ? 100 : 1;
}

const HyxTolerance& HyxGetDefaultTolerance() { return defaultTolerance; }

const HyxTolerance* GetIsolatedScaledHyxTolerance(HyxQelScaleCategory category) {
  static const HyxTolerance small = MakeTolerance(HyxQelScaleSmall);
  // Equal in value to defaultTolerance but at another address, since that one is recognised by its
  // address.
  static const HyxTolerance standard;
  static const HyxTolerance large = MakeTolerance(HyxQelScaleLarge);
  switch (category) {
    case HyxQelScaleSmall: return &small;
    case HyxQelScaleStandard: return &standard;
    case HyxQelScaleLarge: return &large;
    default: return &defaultTolerance;
  }
}

double HyxQelSessionScale::GetInternalSessionScale() {
  return IsQelScaleValue_Activated() ? ReadHyxQelScaleCategoryEnvValue() : 1;
}

int IsHyxQelScaleCategoryAllowed(HyxQelScaleCategory category) {
  if (category == HyxQelScaleNone) return HyxQelScaleNoCategory;
  const auto ofSession = HyxTolerance::ConvertScaleToScaleCategory(HyxQelSessionScale::GetInternalSessionScale());
  // With a session scale of 50, large is allowed, and standard only when IsQelBigScaleOn_Activated
  // answers 1.
  return category == ofSession || IsQelBigScaleOn_Activated() ? HyxQelScaleAllowed : HyxQelScaleNotInThisSession;
}

int IsQelBigScaleOn_Activated() {
  static const char* const value = HyxGetEnv("HyxQelBigScaleOn");
  static const bool isOn = value && std::strcmp(value, "1") == 0;
  return isOn;
}

int IsQelScaleValue_Activated() { return ReadHyxQelScaleCategoryEnvValue() > 0; }

double ReadHyxQelScaleCategoryEnvValue() {
  static const double environmentScale = [] {
    double scale = 0;
    HyxUnicodeString(HyxGetEnv("HyxQelScaleValue")).ConvertToNum(&scale);
    // 0 marks a scale that can't be used: 2e6 becomes 0, and GetInternalSessionScale then falls
    // back to 1.
    return HyxTolerance::ConvertScaleToScaleCategory(scale) == HyxQelScaleNone ? 0 : scale;
  }();
  return environmentScale;
}
