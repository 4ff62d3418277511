/*
 * Lets code subscribe to the events of an object and hands these events out. A subscription is an
 * object of one of these classes: its constructor finds or creates the publisher of the observed
 * object and enters itself there, and Clear, at the latest in the destructor, takes it off again.
 * The methods with `observed` as first parameter are the sending side: through Emit they call the
 * method of the same name, without that parameter, on the matching subscribers.
 */
#include "HyxQelEvents.h"
#include "HyxError.h"
#include "HyxExtQelEventPublisher.h"
#include "HyxGeoFactory.h"
#include "HyxIQelSession.h"
#include "HyxQelObject.h"
#include "HyxTopology.h"

namespace {

// Hands each subscription of that type and class to `call`, the oldest first.
template <class Event, class F> void Emit(HyxIQelUnknown* observed, HyxQelEventType type, F call) {
  // Without a publisher there is no subscriber, and an event costs no more than this lookup.
  HyxExtQelEventPublisher* const publisher = HyxExtQelEventPublisher::Find(HyxQelObject::GetImpl(observed));
  if (!publisher) return;
  publisher->ForEachSubscriber(type, [&](HyxQelEvents& subscription) {
    // The type is a mere constructor argument of the base class, so a subscription of another
    // class could carry it too; the cast skips such an object.
    if (auto* const subscriber = dynamic_cast<Event*>(&subscription)) call(*subscriber);
  });
}

}

// If there is no implementation object to observe, the subscription stays inactive: it holds
// nothing, and Clear finds nothing to undo.
HyxQelEvents::HyxQelEvents(HyxQelEventType type, HyxIQelUnknown* observed) : _type(type) {
  HyxQelObject* const object = HyxQelObject::GetImpl(observed);
  if (!object) return;
  _observed = HyxKeep(observed);
  _publisher = HyxExtQelEventPublisher::FindOrCreate(*object);
  // Only the base part of this object exists so far. Subscribe needs no more than its address and
  // _type, which is already set.
  _publisher->Subscribe(this);
}

HyxQelEvents::~HyxQelEvents() {
  // An exception that leaves a destructor would end the program, so errors are swallowed here; a
  // direct call of Clear lets them through.
  HyxIgnoringErrors([&] { Clear(); });
}

void HyxQelEvents::Clear() {
  // The move empties _publisher, so that a second Clear does nothing. The local pointer keeps the
  // publisher alive during Unsubscribe and lets go of it at the end of this statement.
  if (const auto publisher = std::move(_publisher)) publisher->Unsubscribe(this);
  // It is released by hand and not by a destructor, because releasing the last reference may raise an error.
  if (HyxBaseUnknown* const observed = _observed.release()) observed->Release();
}

unsigned char HyxQelEvents::CheckType(HyxQelEventType type) {
#define HYX_IS_EVENT_TYPE(name, bit) type == HyxQelEvent_##name ||
  // For two names A and B this expands to `type == HyxQelEvent_A || type == HyxQelEvent_B ||
  // false`; the false completes the last ||.
  return HYX_EVENT_TYPES(HYX_IS_EVENT_TYPE) false;
#undef HYX_IS_EVENT_TYPE
}

// The list comes newest first, the reverse of the order in which Emit calls, and is empty if there
// is no publisher. It holds bare pointers, which are good only while the subscriptions exist.
void HyxQelEvents::GetSubcribers(HyxIQelUnknown* observed, HyxQelEventType type, HyxRawCollPV& subscribers) {
  subscribers.RemoveAll();
  if (const auto* const publisher = HyxExtQelEventPublisher::Find(HyxQelObject::GetImpl(observed)))
    publisher->CollectSubscribers(type, subscribers);
}

// The type given here must be the one that Callback passes to Emit, or the subscription would
// never be called. The same holds for the classes below.
HyxQelEventCallback::HyxQelEventCallback(HyxGeoFactory* factory) : HyxQelEvents(HyxQelEvent_Callback, factory) {}

void HyxQelEventCallback::Callback(HyxIQelUnknown* observed, HyxIQelUnknown* object, Notification kind) {
  Emit<HyxQelEventCallback>(observed, HyxQelEvent_Callback,
                            [&](auto& subscriber) { subscriber.Callback(object, kind); });
}

HyxQelEventGraphicModification::HyxQelEventGraphicModification(HyxGeoFactory* factory)
    : HyxQelEvents(HyxQelEvent_Graphic, factory) {}

void HyxQelEventGraphicModification::GraphicModification(HyxIQelUnknown* observed, HyxIQelUnknown* object,
                                                         GraphicModif kind) {
  // An event without an object is dropped, so subscribers can count on a pointer that isn't null.
  if (!object) return;
  Emit<HyxQelEventGraphicModification>(observed, HyxQelEvent_Graphic,
                                       [&](auto& subscriber) { subscriber.GraphicModification(object, kind); });
}

HyxQelEventRemoveComponent::HyxQelEventRemoveComponent(HyxIQelUnknown* factory, unsigned typeFilter)
    : HyxQelEvents(HyxQelEvent_Remove, factory), _typeFilter(typeFilter) {}

void HyxQelEventRemoveComponent::ComponentLife(HyxIQelUnknown* observed, HyxIQelUnknown* component) {
  if (!component) return;
  Emit<HyxQelEventRemoveComponent>(observed, HyxQelEvent_Remove, [&](auto& subscriber) {
    // The filter belongs to the subscriber, so one event may reach some and pass by others. It is
    // asked on the component, hence the check for null above.
    if (component->IsATypeOf(subscriber._typeFilter)) subscriber.ComponentLife(component);
  });
}

// Subscribes to the session and not to a factory, so the senders have to pass the session as
// `observed`; the factory concerned comes as an argument.
HyxQelEventImplicitFactoryLife::HyxQelEventImplicitFactoryLife(HyxIQelSession* session)
    : HyxQelEvents(HyxQelEvent_FactoryLife, session) {}

void HyxQelEventImplicitFactoryLife::Creating(HyxIQelUnknown* observed, HyxGeoFactory* factory) {
  Emit<HyxQelEventImplicitFactoryLife>(observed, HyxQelEvent_FactoryLife,
                                       [&](auto& subscriber) { subscriber.Creating(factory); });
}

void HyxQelEventImplicitFactoryLife::Closing(HyxIQelUnknown* observed, HyxGeoFactory* factory, short phase) {
  Emit<HyxQelEventImplicitFactoryLife>(observed, HyxQelEvent_FactoryLife,
                                       [&](auto& subscriber) { subscriber.Closing(factory, phase); });
}

void HyxQelEventImplicitFactoryLife::UnStreaming(HyxIQelUnknown* observed, HyxGeoFactory* factory, HyxQelStream* stream,
                                                 short phase) {
  Emit<HyxQelEventImplicitFactoryLife>(observed, HyxQelEvent_FactoryLife,
                                       [&](auto& subscriber) { subscriber.UnStreaming(factory, stream, phase); });
}

void HyxQelEventImplicitFactoryLife::Streaming(HyxIQelUnknown* observed, HyxGeoFactory* factory, HyxQelStream* stream,
                                               short phase) {
  Emit<HyxQelEventImplicitFactoryLife>(observed, HyxQelEvent_FactoryLife,
                                       [&](auto& subscriber) { subscriber.Streaming(factory, stream, phase); });
}

// The four sending methods below share this type, so one subscription gets the sizes of objects
// and of attributes, for streaming and unstreaming alike.
HyxQelEventStreamSizeObject::HyxQelEventStreamSizeObject(HyxGeoFactory* factory)
    : HyxQelEvents(HyxQelEvent_StreamSize, factory) {}

void HyxQelEventStreamSizeObject::StreamSize(HyxIQelUnknown* observed, short type, HyxQelObject* object,
                                             unsigned long long size, short detail) {
  Emit<HyxQelEventStreamSizeObject>(observed, HyxQelEvent_StreamSize,
                                    [&](auto& subscriber) { subscriber.StreamSize(type, object, size, detail); });
}

void HyxQelEventStreamSizeObject::UnStreamSize(HyxIQelUnknown* observed, short type, HyxQelObject* object,
                                               unsigned long long size) {
  Emit<HyxQelEventStreamSizeObject>(observed, HyxQelEvent_StreamSize,
                                    [&](auto& subscriber) { subscriber.UnStreamSize(type, object, size); });
}

void HyxQelEventStreamSizeObject::StreamAttributeSize(HyxIQelUnknown* observed, short type,
                                                      HyxQelAttributeDef* definition, unsigned long long overhead,
                                                      unsigned long long dataSize, short detail) {
  Emit<HyxQelEventStreamSizeObject>(observed, HyxQelEvent_StreamSize, [&](auto& subscriber) {
    subscriber.StreamAttributeSize(type, definition, overhead, dataSize, detail);
  });
}

void HyxQelEventStreamSizeObject::UnStreamAttributeSize(HyxIQelUnknown* observed, short type,
                                                        HyxQelAttributeDef* definition, unsigned long long overhead,
                                                        unsigned long long dataSize) {
  Emit<HyxQelEventStreamSizeObject>(observed, HyxQelEvent_StreamSize, [&](auto& subscriber) {
    subscriber.UnStreamAttributeSize(type, definition, overhead, dataSize);
  });
}

HyxQelEventExplicitChange::HyxQelEventExplicitChange(HyxGeoFactory* factory)
    : HyxQelEvents(HyxQelEvent_Explicit, factory) {}

// A null object is passed on, unlike in GraphicModification, so subscribers have to expect it.
void HyxQelEventExplicitChange::ExplicitChange(HyxIQelUnknown* observed, HyxIQelUnknown* object) {
  Emit<HyxQelEventExplicitChange>(observed, HyxQelEvent_Explicit,
                                  [&](auto& subscriber) { subscriber.ExplicitChange(object); });
}

HyxQelEventGenericNamed::HyxQelEventGenericNamed(HyxGeoFactory* factory)
    : HyxQelEvents(HyxQelEvent_GenericNamed, factory) {}

void HyxQelEventGenericNamed::Event(HyxIQelUnknown* observed, HyxIQelUnknown* object, EvtGenericNamed kind) {
  Emit<HyxQelEventGenericNamed>(observed, HyxQelEvent_GenericNamed,
                                [&](auto& subscriber) { subscriber.Event(object, kind); });
}

HyxQelEventExtrapolation::HyxQelEventExtrapolation(HyxGeoFactory* factory)
    : HyxQelEvents(HyxQelEvent_Extrapol, factory) {}

// The limits are passed by reference, so a subscriber that needs them later has to copy them, as
// HyxQelExtrapolated does.
void HyxQelEventExtrapolation::Extrapolation(HyxIQelUnknown* observed, HyxSurface* surface, const HyxSurLimits& before,
                                             const HyxSurLimits& after) {
  Emit<HyxQelEventExtrapolation>(observed, HyxQelEvent_Extrapol,
                                 [&](auto& subscriber) { subscriber.Extrapolation(surface, before, after); });
}

// Curves share the event type with surfaces; only the overload tells them apart.
void HyxQelEventExtrapolation::Extrapolation(HyxIQelUnknown* observed, HyxCurve* curve, const HyxCrvLimits& before,
                                             const HyxCrvLimits& after) {
  Emit<HyxQelEventExtrapolation>(observed, HyxQelEvent_Extrapol,
                                 [&](auto& subscriber) { subscriber.Extrapolation(curve, before, after); });
}

HyxQelEventTopologyCompletion::HyxQelEventTopologyCompletion(HyxGeoFactory* factory, unsigned typeFilter)
    : HyxQelEvents(HyxQelEvent_Completed, factory), _typeFilter(typeFilter) {}

void HyxQelEventTopologyCompletion::TopologyCompletion(HyxIQelUnknown* observed, HyxTopology* topology,
                                                       const HyxTopData* data) {
  // The filter below is asked on the topology, hence this check; `data` is passed on unchecked.
  if (!topology) return;
  Emit<HyxQelEventTopologyCompletion>(observed, HyxQelEvent_Completed, [&](auto& subscriber) {
    if (topology->IsATypeOf(subscriber._typeFilter)) subscriber.TopologyCompletion(topology, data);
  });
}
