/*
 * Tells subscribers about events in the life of a container through one shared callback source,
 * _tracker. The first subscription creates it and later ones add a reference, so each subscriber
 * has one to give back. Dispatch wraps an event in a notification that it holds for the length of
 * the call.
 */
#include "HyxQelFactories.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"

HyxQelFactoriesNotif::HyxQelFactoriesNotif(HyxQelContainer* container, HyxQelObject* object, Kind kind)
    : _kind(kind), _container(HyxKeep(container)), _object(HyxKeep(object)) {}

HyxQelFactoriesNotif::~HyxQelFactoriesNotif() = default;

HyxQelFactories* HyxQelFactories::_tracker = nullptr;

HyxQelFactories* HyxQelFactories::AddRefFromSubscriber(HyxEventSubscriber* subscriber, HyxEventMethod callback) {
  if (!subscriber) HyxQelnull();
  if (_tracker) _tracker->AddRef();
  else _tracker = new HyxQelFactories;
  subscriber->AddCallback(_tracker, Notif::ClassName(), std::move(callback));
  return _tracker;
}

HyxQelFactories* HyxQelFactories::ReleaseFromSubscriber(HyxEventSubscriber* subscriber) {
  if (!subscriber) HyxQelnull();
  if (!_tracker) return nullptr;
  subscriber->RemoveSubscriberCallbacks(_tracker);
  _tracker->Release();
  return _tracker;
}

void HyxQelFactories::Dispatch(Notif::Kind kind, HyxQelContainer* container, HyxQelObject* object) {
  // A refresh needs a container and is reported on the one GetTrueContainer answers, if there is
  // one.
  if (kind == Notif::Refreshed) {
    if (!container) HyxQelnull();
    if (HyxQelContainer* const implicit = container->GetTrueContainer()) container = implicit;
  }
  const HyxKept<Notif> notification(new Notif(container, object, kind));
  HyxCallbackManager::Get().DispatchCallbacks(notification.get(), _tracker);
}
