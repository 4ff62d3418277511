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

// Who wants to hear what of whom: one for the process. It holds no reference on anyone, so a publisher or subscriber
// that is no HyxEventSubscriber removes its callbacks before it ends.
class HyxCallbackManager {
public:
  static HyxCallbackManager& Get();

  // The id of the callback, from 1. The event is the class name of a notification.
  unsigned AddCallback(HyxBaseUnknown* subscriber, HyxBaseUnknown* publisher, const char* event, HyxEventMethod,
                       void* clientData = nullptr);
  void RemoveCallback(HyxBaseUnknown* publisher, unsigned id);
  void RemoveSubscriberCallbacks(HyxBaseUnknown* subscriber, HyxBaseUnknown* publisher);   // publisher null: on all
  void RemoveAllCallbacks(HyxBaseUnknown* ending);   // those it has and those on it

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
