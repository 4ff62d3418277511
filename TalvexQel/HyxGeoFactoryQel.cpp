#include "HyxGeoFactoryQel.h"
#include "HyxGuards.h"
#include "HyxPointQel.h"
#include "HyxQelTopo.h"
#include "HyxTalvexError.h"

namespace {

[[noreturn]] void RaiseClosed(const char* method) { HyxGeoObInError::Raise("GeoObInClosedFactory", method); }

}

HyxGeoFactoryQel::HyxGeoFactoryQel(HyxRootContainerQel& container) : HyxGeoFactoryProtected(container.IsExplicit() ? HyxQelExplicit : HyxQelImplicit) {
  Tie(&container);
  InitRootContainer();
}

void HyxGeoFactoryQel::Close() {
  HyxRootContainerQel& container = GetOwnContainer();
  if (_isClosing || container.IsClosedAlready()) RaiseClosed("HyxCloseQelContainer");
  if (container.GetInterface() != GetGeoFactory()) HyxGeoObInError::Raise("GeoObInCloseImplicitFactory");
  HyxDoThenAlways(
      [&] {
        const HyxScopedValue closing(_isClosing, true);
        container.RemoveAllContents(1);
      },
      [&] {
        if (container.IsClosedAlready()) container.Release();
      });
}

void HyxGeoFactoryQel::CheckOpen(const char* method) const {
  if (_RootContainer->IsClosedAlready()) RaiseClosed(method);
}

// What every basic creation does. A constructor that raises leaves nothing behind.
template <class Interface, class Kind, class... Definition> Interface* HyxGeoFactoryQel::Create(const char* method, const Definition&... definition) {
  CheckOpen(method);
  Kind* const object = new Kind(_RootContainer, definition...);
  auto* const interface = static_cast<Interface*>(object->GetInterface());
  object->File(_Implicit ? HyxQelExplicit : HyxQelImplicit);
  return interface;
}

HyxCartesianPoint* HyxGeoFactoryQel::CreateCartesianPointBasic(double x, double y, double z) {
  return Create<HyxCartesianPoint, HyxCartesianPointQel>("CreateCartesianPoint", HyxMathPoint(x, y, z));
}

HyxGeoPolyFactory* HyxGeoFactoryQel::GetGeoPolyFactory(bool create) {
  if (create && !_polyFactory) _polyFactory.reset(HyxCreateGeoPolyFactory(*this, GetOwnContainer()));
  return _polyFactory.get();
}

HyxGeoImplicitFactory* HyxGeoFactoryQel::GetGeoImplicitFactory(bool create) {
  if (create && !_implicitFactory) _implicitFactory.reset(HyxCreateGeoImplicitFactory(*this, GetOwnContainer()));
  return _implicitFactory.get();
}

void HyxGeoFactoryQel::Remove(HyxBody* body, HyxTopData& data) { HyxQelTopo::Remove(this, body, data); }

void HyxGeoFactoryQel::Remove(HyxIQelObject* object, HyxIQelContainer::HyxRemovingDependancies dependancies) {
  if (dependancies == HyxIQelContainer::HyxKeepDependancies) {
    _RootContainer->RemovingObject(object);
    return;
  }
  const HyxQelWhenRemoved former = HyxQelObject::SetReleaseReference(HyxQelRemoveUnused);
  const HyxAtScopeEnd restore([former] { HyxQelObject::SetReleaseReference(former); });
  _RootContainer->RemovingObject(object);
}
