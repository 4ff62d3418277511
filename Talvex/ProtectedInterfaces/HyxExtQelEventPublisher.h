#pragma once
#include "HyxKept.h"
#include "HyxQelClassPool.h"
#include "HyxQelEventType.h"
#include "HyxRawColl.h"
#include <vector>

class HyxQelEvents;
class HyxQelObject;

// The subscriptions on one object, which own it together. While there are any, the object carries its address in an attribute and is flagged as
// subscribed; a container also has the mask of their types. Those on either container of a factory lie on the implicit one, where events arise.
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
  bool IsSubscribed(const HyxQelEvents*) const;                    // it may have been destroyed
  unsigned GetTypeMask() const { return _typeMask; }

private:
  explicit HyxExtQelEventPublisher(HyxQelObject&);
  void MarkObject();

  HyxKept<HyxQelObject> _object;
  std::vector<HyxQelEvents*> _subscriptions;   // the oldest first
  unsigned _typeMask = 0;
};
