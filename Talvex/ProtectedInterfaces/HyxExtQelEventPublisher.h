#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelEvents.h"
#include <map>

// The subscriptions on one object, which own it together. While there are any, the object carries its address in an
// attribute and is flagged as subscribed; a container also has the mask of their types. Those on either container of a
// factory lie on the implicit one, where events arise.
//
// An object that loses its attributes loses its publisher: the subscriptions hear no more, and end as usual.
class HyxExtQelEventPublisher : public std::enable_shared_from_this<HyxExtQelEventPublisher> {
  HyxDeclareClassPool(HyxExtQelEventPublisher, 10, hyxqelPoolTEMP)

  static int GetPublisherKey();                          // of that attribute
  static HyxExtQelEventPublisher* Find(HyxQelObject*);   // null when it has none; null allowed
  static std::shared_ptr<HyxExtQelEventPublisher> FindOrCreate(HyxQelObject&);

  enum Outcome {
    Unchanged = 0,   // it was there already; it was not there
    OnlyOfItsType = 1,
    OneOfSeveral = 2
  };
  Outcome Subscribe(HyxQelEvents*);   // both: null or an invalid type is fatal
  Outcome Unsubscribe(HyxQelEvents*);

  void CollectSubscribers(HyxQelEventType, HyxRawCollPV&) const;   // refilled with HyxQelEvents*, the newest first
  unsigned GetTypeMask() const { return _typeMask; }

  // The oldest first. `call` may make and end subscriptions: those made are not met, nor are those ended before their
  // turn.
  template <class F> void ForEachSubscriber(HyxQelEventType type, F call) {
    const auto self = shared_from_this();
    const Number last = _lastNumber;
    for (auto next = _subscriptions.begin(); next != _subscriptions.end() && next->first <= last;) {
      const auto [number, subscription] = *next;
      if (subscription->GetEventType() == type) call(*subscription);
      next = _subscriptions.upper_bound(number);
    }
  }

private:
  typedef unsigned long long Number;   // of a subscription, counting up: unlike its address, no other one ever gets it

  explicit HyxExtQelEventPublisher(HyxQelObject&);
  void MarkObject();

  HyxKept<HyxQelObject> _object;
  std::map<Number, HyxQelEvents*> _subscriptions;
  Number _lastNumber = 0;
  unsigned _typeMask = 0;
};
