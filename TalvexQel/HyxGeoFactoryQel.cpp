/*
 * Governs the life of the concrete factory, from tying it to its container to emptying and
 * releasing that container. In between it makes the companion factories on first request and
 * passes removals on to the container. Closing relies on two states, the flag `_isClosing` and the
 * container's own closed state.
 */
#include "HyxGeoFactoryQel.h"
#include "HyxGuards.h"
#include "HyxQelTopo.h"
#include "HyxRootSharedDataQel.h"
#include "HyxTalvexError.h"

namespace {

[[noreturn]] void RaiseClosed(const char* method) { HyxGeoObInError::Raise("GeoObInClosedFactory", method); }

}

HyxGeoFactoryQel::HyxGeoFactoryQel(HyxRootContainerQel& container)
    : HyxGeoFactoryProtected(container.IsExplicit() ? HyxQelExplicit : HyxQelImplicit) {
  Tie(&container);
  InitRootContainer();
}

void HyxGeoFactoryQel::Close() {
  HyxRootContainerQel& container = GetOwnContainer();
  // The flag catches a second call that arrives while the contents are still being removed.
  if (_isClosing || container.IsClosedAlready()) RaiseClosed("HyxCloseQelContainer");
  if (container.GetDefinition()->_HeldOpen) HyxGeoObInError::Raise("GeoObInCloseFactoryInUse");
  if (container.GetInterface() != GetGeoFactory()) HyxGeoObInError::Raise("GeoObInCloseImplicitFactory");
  HyxDoThenAlways(
      [&] {
        // The flag is reset when this step ends, before the release below, which may end the
        // container and this factory with it.
        const HyxScopedValue closing(_isClosing, true);
        constexpr unsigned char asClosing = 1;   // the subscribers are told
        container.RemoveAllContents(asClosing);
      },
      [&] {
        // If the removal raised before the container was closed, the reference is kept and the
        // factory can still be used.
        if (container.IsClosedAlready()) container.Release();
      });
}

void HyxGeoFactoryQel::CheckOpen(const char* method) const {
  if (_RootContainer->IsClosedAlready()) RaiseClosed(method);
}

HyxGeoPolyFactory* HyxGeoFactoryQel::GetGeoPolyFactory(bool create) {
  // Without `create` the answer is null until someone has asked for the factory to be made.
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
  // This object has to live until the removal is done, so it needs a name and must stand before
  // the call.
  const HyxRemovingUnused dependanciesToo;
  _RootContainer->RemovingObject(object);
}
