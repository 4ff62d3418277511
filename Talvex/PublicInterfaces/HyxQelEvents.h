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

// A subscription to what happens in a factory or in the session. Derive from one of the classes below, override its
// handlers, and construct it on what is to be observed: it listens until it is cleared or destroyed, and may outlive
// the closing of its factory. The explicit and the implicit interface of a factory have the same subscribers.
//
// The static function of a handler's name sends the event: it calls the subscribers of its first argument at once, in
// the order in which they subscribed. A handler may make and end subscriptions, its own too: one ended is not called
// any more, one made waits for the next event. Its errors go to the sender.
class HyxQelEvents : public HyxQelVirtual {
public:
  HyxQelEvents(const HyxQelEvents&) = delete;
  HyxQelEvents& operator=(const HyxQelEvents&) = delete;
  ~HyxQelEvents() override;

  void Clear();   // ends the subscription
  HyxQelEventType GetEventType() const { return _type; }
  static unsigned char CheckType(HyxQelEventType);   // 1 for exactly one of the named types

protected:
  // Holds a reference on what it observes. On null, or on an interface without kernel object, it never hears anything.
  HyxQelEvents(HyxQelEventType, HyxIQelUnknown* observed);
  // refilled with HyxQelEvents*, the newest first
  static void GetSubcribers(HyxIQelUnknown* observed, HyxQelEventType, HyxRawCollPV&);

private:
  HyxQelEventType _type;
  HyxKept<HyxBaseUnknown> _observed;
  std::shared_ptr<HyxExtQelEventPublisher> _publisher;   // null when it doesn't listen
};

// Explicit objects as they come, change and go; implicit ones too after HyxQelDebug::ActivateImplicitEvents.
class HyxQelEventCallback : public HyxQelEvents {
public:
  enum Notification : int { Created = 0, Modified = 1, Deleted = 2 };

  explicit HyxQelEventCallback(HyxGeoFactory*);
  virtual void Callback(HyxIQelUnknown* object, Notification) = 0;
  static void Callback(HyxIQelUnknown* observed, HyxIQelUnknown* object, Notification);
};

// An object is shown, hidden or given a colour.
class HyxQelEventGraphicModification : public HyxQelEvents {
public:
  enum GraphicModif : int { Show = 0, Color = 1 };

  explicit HyxQelEventGraphicModification(HyxGeoFactory*);
  virtual void GraphicModification(HyxIQelUnknown* object, GraphicModif) = 0;
  // nothing for a null object
  static void GraphicModification(HyxIQelUnknown* observed, HyxIQelUnknown* object, GraphicModif);
};

// An object of that HyxGeometricType, explicit or implicit, is about to leave its factory.
class HyxQelEventRemoveComponent : public HyxQelEvents {
public:
  HyxQelEventRemoveComponent(HyxIQelUnknown* factory, unsigned typeFilter);
  virtual void ComponentLife(HyxIQelUnknown* component) = 0;
  static void ComponentLife(HyxIQelUnknown* observed, HyxIQelUnknown* component);   // nothing for a null component

private:
  unsigned _typeFilter;
};

// The life of all factories, observed on the session (HyxQelQuerySession.h).
class HyxQelEventImplicitFactoryLife : public HyxQelEvents {
public:
  // The phases of closing, loading and saving.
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

// The bytes that objects and attributes take in a stream.
class HyxQelEventStreamSizeObject : public HyxQelEvents {
public:
  explicit HyxQelEventStreamSizeObject(HyxGeoFactory*);
  virtual void StreamSize(short type, HyxQelObject*, unsigned long long size, short) = 0;
  virtual void UnStreamSize(int type, HyxQelObject*, unsigned long long size) = 0;
  virtual void StreamAttributeSize(short type, HyxQelAttributeDef*, unsigned long long, unsigned long long, short) = 0;
  virtual void UnStreamAttributeSize(short type, HyxQelAttributeDef*, unsigned long long, unsigned long long) = 0;

  static void StreamSize(HyxIQelUnknown* observed, short type, HyxQelObject*, unsigned long long size, short);
  static void UnStreamSize(HyxIQelUnknown* observed, short type, HyxQelObject*, unsigned long long size);
  static void StreamAttributeSize(HyxIQelUnknown* observed, short type, HyxQelAttributeDef*, unsigned long long,
                                  unsigned long long, short);
  static void UnStreamAttributeSize(HyxIQelUnknown* observed, short type, HyxQelAttributeDef*, unsigned long long,
                                    unsigned long long);
};

// The remaining four are sent by other libraries only.

class HyxQelEventExplicitChange : public HyxQelEvents {
public:
  explicit HyxQelEventExplicitChange(HyxGeoFactory*);
  virtual void ExplicitChange(HyxIQelUnknown* object) = 0;
  static void ExplicitChange(HyxIQelUnknown* observed, HyxIQelUnknown* object);
};

class HyxQelEventGenericNamed : public HyxQelEvents {
public:
  enum EvtGenericNamed : int {};   // the sender's own numbers

  explicit HyxQelEventGenericNamed(HyxGeoFactory*);
  virtual void Event(HyxIQelUnknown* object, EvtGenericNamed) = 0;
  static void Event(HyxIQelUnknown* observed, HyxIQelUnknown* object, EvtGenericNamed);
};

// The limits of a surface or curve have grown.
class HyxQelEventExtrapolation : public HyxQelEvents {
public:
  explicit HyxQelEventExtrapolation(HyxGeoFactory*);
  virtual void Extrapolation(HyxSurface*, const HyxSurLimits& before, const HyxSurLimits& after) = 0;
  virtual void Extrapolation(HyxCurve*, const HyxCrvLimits& before, const HyxCrvLimits& after) = 0;

  static void Extrapolation(HyxIQelUnknown* observed, HyxSurface*, const HyxSurLimits& before,
                            const HyxSurLimits& after);
  static void Extrapolation(HyxIQelUnknown* observed, HyxCurve*, const HyxCrvLimits& before, const HyxCrvLimits& after);
};

// A topological object of that HyxGeometricType is finished.
class HyxQelEventTopologyCompletion : public HyxQelEvents {
public:
  HyxQelEventTopologyCompletion(HyxGeoFactory*, unsigned typeFilter);
  virtual void TopologyCompletion(HyxTopology*, const HyxTopData*) = 0;
  // nothing for a null topology
  static void TopologyCompletion(HyxIQelUnknown* observed, HyxTopology*, const HyxTopData*);

private:
  unsigned _typeFilter;
};
