/*
 * Keeps the subscriptions to one object and knows which event types are wanted on it. The object
 * carries only the bare address of its publisher, in an attribute that the first Subscribe puts
 * there and the last Unsubscribe deletes; the publisher in turn holds a reference to the object.
 * MarkObject mirrors _typeMask on the object as a flag, which lets Find answer at once where
 * nobody has subscribed.
 */
#include "HyxExtQelEventPublisher.h"
#include "HyxGetEnv.h"
#include "HyxQelContainer.h"
#include "HyxQelnull.h"
#include <algorithm>

namespace {

// Answers the object that keeps the subscriptions to the given one: for a factory its implicit container, else itself.
HyxQelObject& HolderFor(HyxQelObject& object) {
  HyxQelContainer* const implicit =
      object.IsContainer() ? static_cast<HyxQelContainer&>(object).GetTrueContainer() : nullptr;
  return implicit ? *implicit : object;
}

HyxQelEventType ValidTypeOf(const HyxQelEvents* subscription) {
  // The subscription is dereferenced right after, so this relies on HyxQelnull not returning.
  if (!subscription || !HyxQelEvents::CheckType(subscription->GetEventType())) HyxQelnull();
  return subscription->GetEventType();
}

}

int HyxExtQelEventPublisher::GetPublisherKey() {
  static const int key = HyxGiveUniqueAttributeKey();
  return key;
}

HyxExtQelEventPublisher* HyxExtQelEventPublisher::Find(HyxQelObject* object) {
  if (!object) return nullptr;
  HyxQelObject& holder = HolderFor(*object);
  if (!holder.IsLinkedWithQelEvents()) return nullptr;
  HyxExtQelEventPublisher* publisher = nullptr;
  int size;
  if (const void* const value = holder.GetAttribute(GetPublisherKey(), size))
    std::memcpy(&publisher, value, sizeof publisher);
  return publisher;
}

std::shared_ptr<HyxExtQelEventPublisher> HyxExtQelEventPublisher::FindOrCreate(HyxQelObject& object) {
  if (HyxExtQelEventPublisher* const found = Find(&object)) return found->shared_from_this();
  // The new publisher isn't attached to the object until its first Subscribe, so a second call
  // before that would create another one.
  return std::shared_ptr<HyxExtQelEventPublisher>(new HyxExtQelEventPublisher(HolderFor(object)));
}

HyxExtQelEventPublisher::Outcome HyxExtQelEventPublisher::Subscribe(HyxQelEvents* subscription) {
  const HyxQelEventType type = ValidTypeOf(subscription);
  const auto isThisOne = [&](const auto& entry) { return entry.second == subscription; };
  if (std::ranges::any_of(_subscriptions, isThisOne)) return Unchanged;
  if (_subscriptions.empty()) {
    HyxExtQelEventPublisher* address = this;
    _object->PutAttribute(GetPublisherKey(), &address, sizeof address, 0);
  }
  // Rising numbers keep the entries in the order of subscription.
  ++_lastNumber;
  _subscriptions.emplace(_lastNumber, subscription);
  if (_typeMask & type) return OneOfSeveral;
  _typeMask |= type;
  MarkObject();
  return OnlyOfItsType;
}

HyxExtQelEventPublisher::Outcome HyxExtQelEventPublisher::Unsubscribe(HyxQelEvents* subscription) {
  const HyxQelEventType type = ValidTypeOf(subscription);
  const auto isThisOne = [&](const auto& entry) { return entry.second == subscription; };
  const auto isOfSameType = [&](const auto& entry) { return entry.second->GetEventType() == type; };
  if (std::erase_if(_subscriptions, isThisOne) == 0) return Unchanged;
  // Another entry of this type is left, so the mask, the flag and the attribute all stay as they
  // are.
  if (std::ranges::any_of(_subscriptions, isOfSameType)) return OneOfSeveral;
  _typeMask &= ~type;

  // Find must run before MarkObject: once the mask is zero the object's flag is cleared, Find
  // would answer null, and the attribute with the address of this publisher would stay behind.
  const HyxExtQelEventPublisher* const carried = Find(_object.get());
  if (carried && carried != this) return OnlyOfItsType;   // the object has another publisher by now
  MarkObject();
  if (carried && _subscriptions.empty()) _object->DeleteAttribute(GetPublisherKey());
  return OnlyOfItsType;
}

void HyxExtQelEventPublisher::CollectSubscribers(HyxQelEventType type, HyxRawCollPV& subscribers) const {
  subscribers.RemoveAll();
  // Backwards, so the newest subscription comes first.
  for (auto entry = _subscriptions.rbegin(); entry != _subscriptions.rend(); ++entry) {
    HyxQelEvents* const subscription = entry->second;
    if (subscription->GetEventType() == type) subscribers.Append(subscription);
  }
}

HyxExtQelEventPublisher::HyxExtQelEventPublisher(HyxQelObject& object) : _object(HyxKeep(&object)) {}

// A container gets the whole mask besides the flag.
void HyxExtQelEventPublisher::MarkObject() {
  _object->SetLinkedWithQelEvents(_typeMask != 0);
  if (_object->IsContainer()) static_cast<HyxQelContainer&>(*_object)._SubscribedEvents = _typeMask;
}

// Answers the interface of this object itself, even if its implicit container holds the
// subscriptions.
HyxIQelUnknown* HyxQelObject::isSubscribedOn(HyxQelEventType type) {
  const HyxExtQelEventPublisher* const publisher = HyxExtQelEventPublisher::Find(this);
  return publisher && (publisher->GetTypeMask() & type) ? GetInterface() : nullptr;
}
