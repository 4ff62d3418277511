#pragma once
#include "HyxBaseUnknown.h"
#include <functional>

// What a publisher tells its subscribers. Derived classes add fields; the sender releases it after the dispatch.
class HyxNotification : public HyxBaseUnknown {
  HyxDeclareClass(HyxNotification, HyxBaseUnknown)
};

typedef std::function<void(const char* event, HyxBaseUnknown* publisher, HyxNotification*, void* clientData,
                           unsigned id)>
    HyxEventMethod;

// The one table of the process that says who wants to hear which events of whom. It holds no reference on anyone, so a
// publisher or subscriber that is no HyxEventSubscriber must remove its callbacks before it ends.
class HyxCallbackManager {
public:
  static HyxCallbackManager& Get();

  // Answers the id of the new callback, which counts from 1. `event` is the class name of a notification.
  unsigned AddCallback(HyxBaseUnknown* subscriber, HyxBaseUnknown* publisher, const char* event, HyxEventMethod,
                       void* clientData = nullptr);
  void RemoveCallback(HyxBaseUnknown* publisher, unsigned id);
  // With a null publisher, it removes the subscriber's callbacks on all publishers.
  void RemoveSubscriberCallbacks(HyxBaseUnknown* subscriber, HyxBaseUnknown* publisher);
  // Removes every callback in which the object is the subscriber or the publisher.
  void RemoveAllCallbacks(HyxBaseUnknown* ending);

  // Calls at once, on the caller's thread and in order of registration, all callbacks on that publisher whose event is
  // the notification's class. A callback may add and remove callbacks: one removed is not called any more, one added
  // waits for the next dispatch.
  void DispatchCallbacks(HyxNotification*, HyxBaseUnknown* publisher);

private:
  HyxCallbackManager() = default;
};

// A publisher or subscriber whose end removes its callbacks on both sides.
class HyxEventSubscriber : public HyxBaseUnknown {
  HyxDeclareClass(HyxEventSubscriber, HyxBaseUnknown)

  ~HyxEventSubscriber() override;

  unsigned AddCallback(HyxBaseUnknown* publisher, const char* event, HyxEventMethod, void* clientData = nullptr);
  void RemoveCallback(HyxBaseUnknown* publisher, unsigned id);
  void RemoveSubscriberCallbacks(HyxBaseUnknown* publisher);
  HyxCallbackManager* GetCallbackManager() { return &HyxCallbackManager::Get(); }
};
