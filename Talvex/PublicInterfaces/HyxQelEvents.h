#pragma once
#include "HyxKept.h"
#include "HyxQelEventType.h"
#include "HyxQelVirtual.h"
#include "HyxRawColl.h"

class HyxCrvLimits;
class HyxCurve;
class HyxExtQelEventPublisher;
class HyxGeoFactory;
class HyxIQelSession;
class HyxIQelUnknown;
class HyxQelAttributeDef;
class HyxQelObject;
class HyxQelStream;
class HyxSurLimits;
class HyxSurface;
class HyxTopData;
class HyxTopology;

// A subscription to what happens in a factory or in the session. To listen, derive from one of the classes in this
// header, override its handlers, and construct your object on what you want to observe:
//
//   struct CreationCounter : HyxQelEventCallback {
//     using HyxQelEventCallback::HyxQelEventCallback;
//     void Callback(HyxIQelUnknown*, Notification what) override {
//       if (what == Created) ++count;
//     }
//     int count = 0;
//   };
//   CreationCounter counter(factory);
//
// A subscription listens until it is cleared or destroyed, and may outlive the closing of its factory. The explicit and
// the implicit interface of a factory have the same subscribers.
//
// Each handler has a static function of the same name, which sends the event. That function calls the subscribers of
// its first argument, `observed`, at once and in the order in which they subscribed. A handler may make and end
// subscriptions, its own too: one that is ended is not called any more, and one that is made waits for the next event.
// An error that a handler raises goes to whoever sent the event.
//
// A handler may work in the factory: it may make, change, remove and inject objects, and save the model. An error tells
// it what has to wait. A factory can't be closed while it is created, saved or loaded. Until a load has read all of its
// data, the factory can't be saved, and objects that are still to be read can't be copied or moved. If the load fails,
// they go, even if an attribute links to them. While a save of changes runs, there can't be another one.
//
// Handlers are called on the thread that sends the event. A program that uses factories on several threads makes its
// subscriptions to the session before it starts them, and ends them afterwards.
class HyxQelEvents : public HyxQelVirtual {
public:
  HyxQelEvents(const HyxQelEvents&) = delete;
  HyxQelEvents& operator=(const HyxQelEvents&) = delete;
  ~HyxQelEvents() override;

  // Ends the subscription for good. Calling it again does nothing.
  void Clear();
  HyxQelEventType GetEventType() const { return _type; }

  // Answers 1 if the value is exactly one of the enumerators of HyxQelEventType, and 0 otherwise.
  static unsigned char CheckType(HyxQelEventType);

protected:
  // Subscribes, and holds a reference on `observed` until the subscription ends. If `observed` is null, or an interface
  // without a kernel object behind it, the subscription never hears anything.
  HyxQelEvents(HyxQelEventType, HyxIQelUnknown* observed);

  // Replaces the contents of `subscribers` by the subscriptions of that type, as HyxQelEvents*, the newest first.
  static void GetSubcribers(HyxIQelUnknown* observed, HyxQelEventType, HyxRawCollPV& subscribers);

private:
  HyxQelEventType _type;
  HyxKept<HyxBaseUnknown> _observed;
  std::shared_ptr<HyxExtQelEventPublisher> _publisher;   // null when it doesn't listen
};

// Hears when an explicit object of a factory is created, modified or deleted. An object that becomes explicit counts as
// created, and one that becomes implicit as deleted. When an explicit object is removed, Deleted is heard twice: once
// as it is made implicit, and once for the removal. Implicit objects are reported too after
// HyxQelDebug::ActivateImplicitEvents.
//
// A load of a model doesn't report its objects as created, nor does that of the rest after a light load.
// HyxQelEventImplicitFactoryLife::UnStreaming tells when they are there. What a HyxQelStreamOperator or a
// HyxIQelDeltaLoad brings into a factory counts as created.
//
// What arrives together in that way, and what a HyxTransfoManager puts in the place of its inputs, is all there before
// the first object is reported. An object that a handler removes before its turn is reported as deleted only.
class HyxQelEventCallback : public HyxQelEvents {
public:
  enum Notification : int { Created = 0, Modified = 1, Deleted = 2 };

  explicit HyxQelEventCallback(HyxGeoFactory*);
  virtual void Callback(HyxIQelUnknown* object, Notification) = 0;
  static void Callback(HyxIQelUnknown* observed, HyxIQelUnknown* object, Notification);
};

// Hears when an object of a factory is shown or hidden, both of which are reported as Show, and when its colour
// changes. Nothing is sent for a null object.
class HyxQelEventGraphicModification : public HyxQelEvents {
public:
  enum GraphicModif : int { Show = 0, Color = 1 };

  explicit HyxQelEventGraphicModification(HyxGeoFactory*);
  virtual void GraphicModification(HyxIQelUnknown* object, GraphicModif) = 0;
  static void GraphicModification(HyxIQelUnknown* observed, HyxIQelUnknown* object, GraphicModif);
};

// Hears when an object, explicit or implicit, is about to leave its factory. Only objects of the HyxGeometricType
// `typeFilter` are reported; HyxGeometryType stands for all geometry. Nothing is sent for a null component.
class HyxQelEventRemoveComponent : public HyxQelEvents {
public:
  HyxQelEventRemoveComponent(HyxIQelUnknown* factory, unsigned typeFilter);
  virtual void ComponentLife(HyxIQelUnknown* component) = 0;
  static void ComponentLife(HyxIQelUnknown* observed, HyxIQelUnknown* component);

private:
  unsigned _typeFilter;
};

// Hears when any factory is created, closed, saved or loaded. It is constructed on the session, which
// HyxQelQuerySession() answers (HyxQelQuerySession.h).
//
// Creating is given the implicit factory, before the explicit one is complete. Closing is called twice: with the phase
// Before and the explicit factory while the objects are still there, and with After and the implicit factory once they
// are gone. Streaming is given the explicit factory. It is called when a save begins, with the phase Before, and again
// at its end: with After once the model is stored, or with During if the save has failed. An error that is raised at
// the end changes neither.
//
// UnStreaming does the same for loads, but an error that is raised in its phase After makes the load fail.
class HyxQelEventImplicitFactoryLife : public HyxQelEvents {
public:
  // The values of `phase`.
  static constexpr short Before = -1, During = 0, After = 1;

  explicit HyxQelEventImplicitFactoryLife(HyxIQelSession*);
  virtual void Creating(HyxGeoFactory*) = 0;
  virtual void Closing(HyxGeoFactory*, short phase) = 0;
  virtual void UnStreaming(HyxGeoFactory*, HyxQelStream*, short phase) = 0;
  virtual void Streaming(HyxGeoFactory*, HyxQelStream*, short phase) = 0;

  static void Creating(HyxIQelUnknown* observed, HyxGeoFactory*);
  static void Closing(HyxIQelUnknown* observed, HyxGeoFactory*, short phase);
  static void UnStreaming(HyxIQelUnknown* observed, HyxGeoFactory*, HyxQelStream*, short phase);
  static void Streaming(HyxIQelUnknown* observed, HyxGeoFactory*, HyxQelStream*, short phase);
};

// Hears how many bytes objects and attributes take in a stream that is saved or loaded. `type` is the stream type of
// the record. For an attribute, `dataSize` counts its own data and `overhead` the rest of its record. `detail` is
// handed from the sender to the handler as it is. A save tells of an object once it has also written what the object
// refers to.
class HyxQelEventStreamSizeObject : public HyxQelEvents {
public:
  explicit HyxQelEventStreamSizeObject(HyxGeoFactory*);
  virtual void StreamSize(short type, HyxQelObject*, unsigned long long size, short detail) = 0;
  virtual void UnStreamSize(int type, HyxQelObject*, unsigned long long size) = 0;
  virtual void StreamAttributeSize(short type, HyxQelAttributeDef*, unsigned long long overhead,
                                   unsigned long long dataSize, short detail) = 0;
  virtual void UnStreamAttributeSize(short type, HyxQelAttributeDef*, unsigned long long overhead,
                                     unsigned long long dataSize) = 0;

  static void StreamSize(HyxIQelUnknown* observed, short type, HyxQelObject*, unsigned long long size, short detail);
  static void UnStreamSize(HyxIQelUnknown* observed, short type, HyxQelObject*, unsigned long long size);
  static void StreamAttributeSize(HyxIQelUnknown* observed, short type, HyxQelAttributeDef*,
                                  unsigned long long overhead, unsigned long long dataSize, short detail);
  static void UnStreamAttributeSize(HyxIQelUnknown* observed, short type, HyxQelAttributeDef*,
                                    unsigned long long overhead, unsigned long long dataSize);
};

// Hears of an explicit change to an object, which another library announces. This library never sends the event.
class HyxQelEventExplicitChange : public HyxQelEvents {
public:
  explicit HyxQelEventExplicitChange(HyxGeoFactory*);
  virtual void ExplicitChange(HyxIQelUnknown* object) = 0;
  static void ExplicitChange(HyxIQelUnknown* observed, HyxIQelUnknown* object);
};

// Hears of events to which another library gives numbers and a meaning of its own. This library never sends one.
class HyxQelEventGenericNamed : public HyxQelEvents {
public:
  enum EvtGenericNamed : int {};   // the sender's own numbers

  explicit HyxQelEventGenericNamed(HyxGeoFactory*);
  virtual void Event(HyxIQelUnknown* object, EvtGenericNamed) = 0;
  static void Event(HyxIQelUnknown* observed, HyxIQelUnknown* object, EvtGenericNamed);
};

// Hears that the limits of a surface or a curve have grown. Only other libraries send the event: this one doesn't, not
// even when it extends a geometry.
class HyxQelEventExtrapolation : public HyxQelEvents {
public:
  explicit HyxQelEventExtrapolation(HyxGeoFactory*);
  virtual void Extrapolation(HyxSurface*, const HyxSurLimits& before, const HyxSurLimits& after) = 0;
  virtual void Extrapolation(HyxCurve*, const HyxCrvLimits& before, const HyxCrvLimits& after) = 0;

  static void Extrapolation(HyxIQelUnknown* observed, HyxSurface*, const HyxSurLimits& before,
                            const HyxSurLimits& after);
  static void Extrapolation(HyxIQelUnknown* observed, HyxCurve*, const HyxCrvLimits& before, const HyxCrvLimits& after);
};

// Hears that a topological object of the HyxGeometricType `typeFilter` has been completed. Only a topology library
// sends the event. Nothing is sent for a null topology.
class HyxQelEventTopologyCompletion : public HyxQelEvents {
public:
  HyxQelEventTopologyCompletion(HyxGeoFactory*, unsigned typeFilter);
  virtual void TopologyCompletion(HyxTopology*, const HyxTopData*) = 0;
  static void TopologyCompletion(HyxIQelUnknown* observed, HyxTopology*, const HyxTopData*);

private:
  unsigned _typeFilter;
};
