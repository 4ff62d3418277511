/*
 * Supplies a stream binder through creator functions and a dictionary record, and lets a caller of
 * Bind learn whether an earlier call was made: 0 first, 1 afterwards.
 */
#include "HyxQelStreamBinderGeoItf.h"
#include <atomic>

int HyxQelStreamBinderGeoItf::Bind() {
  static constinit std::atomic<bool> isBound = false;
  return isBound.exchange(true);
}

HyxFillDictionary HyxQelStreamBinderGeoItf::Register() {
  return {MetaObject(), HyxQelStreamBinder::MetaObject(), CreateTIEHyxQelStreamBinderHyxQelStreamBinderGeoItf};
}

HyxQelStreamBinder* HyxTalvex_QelStreamBinderCreator() { return new HyxQelStreamBinderGeoItf; }
HyxBaseUnknown* CreateTIEHyxQelStreamBinderHyxQelStreamBinderGeoItf(HyxBaseUnknown*) {
  return HyxTalvex_QelStreamBinderCreator();
}
