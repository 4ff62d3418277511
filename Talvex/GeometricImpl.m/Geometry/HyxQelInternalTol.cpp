#include "HyxQelInternalTol.h"
#include "HyxGeoFactoryProtected.h"

namespace {

constexpr double firstTol = 0.04;   // the same at every scale

// The one record of the process. Every request refills it before it is read.
HyxQelDefaultInternalTol record(firstTol, 0.1, 0.1);

}

HyxQelInternalTol* HyxGeoFactoryProtected::GetQelInternalTol() {
  const double tenth = 0.1 * GetToleranceObject().Resolution();
  record = {firstTol, tenth, tenth};
  return &record;
}

HyxQelInternalTol* HyxGetQelInternalTol(HyxGeoFactory* factory) {
  return HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->GetQelInternalTol();
}
