#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelEvents.h"
#include <map>

// The publisher of one object: the list of all subscriptions to it. The subscriptions own the publisher together. While
// there are any, the object carries the publisher's address in an attribute and is flagged as subscribed; a container
// also keeps the mask of their types. Subscriptions to either container of a factory are kept on the implicit one,
// where events arise.
//
// An object that loses its attributes loses its publisher. The subscriptions then hear no more, and end as usual.
class HyxExtQelEventPublisher : public std::enable_shared_from_this<HyxExtQelEventPublisher> {
  HyxDeclareClassPool(HyxExtQelEventPublisher, 10, hyxqelPoolTEMP)

  // Answers the key of the attribute in which an object carries the address of its publisher.
  static int GetPublisherKey();

  // Answers null if the object is null or has no publisher.
  static HyxExtQelEventPublisher* Find(HyxQelObject*);
  static std::shared_ptr<HyxExtQelEventPublisher> FindOrCreate(HyxQelObject&);

  enum Outcome {
    Unchanged = 0,   // Subscribe found it there already, or Unsubscribe didn't find it
    OnlyOfItsType = 1,
    OneOfSeveral = 2
  };

  // Subscribe and Unsubscribe raise HyxFatalError for null, and for a subscription whose event type is invalid.
  Outcome Subscribe(HyxQelEvents*);
  Outcome Unsubscribe(HyxQelEvents*);

  // Replaces the contents of `subscribers` by the subscriptions of that type, as HyxQelEvents*, the newest first.
  void CollectSubscribers(HyxQelEventType, HyxRawCollPV& subscribers) const;
  unsigned GetTypeMask() const { return _typeMask; }

  // Hands each subscription of that type to `call`, the oldest first. `call` may make and end subscriptions. Those that
  // it makes are not visited, nor are those that it ends before their turn.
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
  // Subscriptions are numbered as they come. Unlike an address, a number is never used again.
  typedef unsigned long long Number;

  explicit HyxExtQelEventPublisher(HyxQelObject&);
  void MarkObject();

  HyxKept<HyxQelObject> _object;
  std::map<Number, HyxQelEvents*> _subscriptions;
  Number _lastNumber = 0;
  unsigned _typeMask = 0;
};
