#include "HyxGeoSubFactories.h"
#include "HyxGetFunctionAddress.h"

namespace {

template <class SubFactory>
SubFactory* Create(const char* library, const char* entry, HyxGeoFactoryProtected& factory,
                   HyxQelContainer& container) {
  using Entry = SubFactory* (*)(HyxGeoFactoryProtected&, HyxQelContainer&);
  const auto create = reinterpret_cast<Entry>(HyxGetFunctionAddress(library, entry));
  return create ? create(factory, container) : nullptr;
}

}

HyxGeoPolyFactory* HyxCreateGeoPolyFactory(HyxGeoFactoryProtected& factory, HyxQelContainer& container) {
  return Create<HyxGeoPolyFactory>("HyxGMPolyObjects", "HyxCreateGeoPolyFactoryBridge", factory, container);
}

HyxGeoImplicitFactory* HyxCreateGeoImplicitFactory(HyxGeoFactoryProtected& factory, HyxQelContainer& container) {
  return Create<HyxGeoImplicitFactory>("Korvath", "HyxCreateGeoImplicitFactoryBridge", factory, container);
}
