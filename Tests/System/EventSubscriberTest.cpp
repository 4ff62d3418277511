/*
 * Tests callbacks that a subscriber registers with a publisher under the name of a notification
 * class, and that the callback manager runs when such a notification is dispatched for that
 * publisher. The callbacks append words to a log, so its text shows which of them ran and in what
 * order. A registration lasts until it is removed or until the subscriber or the publisher is
 * destroyed.
 */
#include "HyxEventSubscriber.h"
#include <gtest/gtest.h>
#include <string>

namespace {

class Closed : public HyxNotification {
  HyxDeclareClass(Closed, HyxNotification)
};

class Opened : public HyxNotification {
  HyxDeclareClass(Opened, HyxNotification)
};

// The log is captured by reference and must outlive the registration. The generic parameters let
// the lambda fit the callback's signature without naming it.
HyxEventMethod Write(std::string& log, const char* word) {
  return [&log, word](auto&&...) { log += word; };
}

TEST(EventSubscriber, HearsWhatItAskedForUntilOneSideEnds) {
  std::string log;
  HyxEventSubscriber publisher, other;
  Closed closed;
  Opened opened;
  auto& manager = HyxCallbackManager::Get();
  {
    HyxEventSubscriber subscriber;
    subscriber.AddCallback(&publisher, "Closed", Write(log, "a"));
    const unsigned second = subscriber.AddCallback(&publisher, "Closed", Write(log, "b"));
    subscriber.AddCallback(&publisher, "Opened", Write(log, "c"));
    subscriber.AddCallback(&other, "Closed", Write(log, "d"));

    manager.DispatchCallbacks(&closed, &publisher);
    EXPECT_EQ(log, "ab");
    // The id belongs to "b", but the publisher is the wrong one. That "d" still runs later shows
    // that nothing was taken from other.
    subscriber.RemoveCallback(&other, second);   // not its publisher
    subscriber.RemoveCallback(&publisher, second);
    manager.DispatchCallbacks(&closed, &publisher);
    manager.DispatchCallbacks(&opened, &publisher);
    EXPECT_EQ(log, "abac");
    subscriber.RemoveSubscriberCallbacks(&publisher);
    manager.DispatchCallbacks(&opened, &publisher);
    manager.DispatchCallbacks(&closed, &other);
    EXPECT_EQ(log, "abacd");
  }
  manager.DispatchCallbacks(&closed, &other);
  EXPECT_EQ(log, "abacd");

  HyxEventSubscriber subscriber;
  // Placement new puts two publishers at one address in turn. A registration that was found by
  // address and outlived the first would run for the second and log "e".
  alignas(HyxEventSubscriber) char room[sizeof(HyxEventSubscriber)];
  auto* ending = new (room) HyxEventSubscriber;
  subscriber.AddCallback(ending, "Closed", Write(log, "e"));
  ending->~HyxEventSubscriber();
  ending = new (room) HyxEventSubscriber;   // another publisher at the same address
  manager.DispatchCallbacks(&closed, ending);
  EXPECT_EQ(log, "abacd");
  ending->~HyxEventSubscriber();
}

TEST(EventSubscriber, MayChangeTheCallbacksWhileItIsCalled) {
  std::string log;
  HyxEventSubscriber publisher, subscriber;
  // Captured by reference, because this id is known only after the first callback has been
  // registered.
  unsigned removed = 0;
  subscriber.AddCallback(&publisher, "Closed",
                         [&](const char*, HyxBaseUnknown* from, HyxNotification*, void*, unsigned id) {
                           log += "first ";
                           subscriber.RemoveCallback(from, id);
                           subscriber.RemoveCallback(from, removed);
                           subscriber.AddCallback(from, "Closed", Write(log, "added "));
                         });
  removed = subscriber.AddCallback(&publisher, "Closed", Write(log, "removed "));
  subscriber.AddCallback(&publisher, "Closed", Write(log, "last "));

  Closed closed;
  // The first callback removes itself and the second before that one's turn, so the second never
  // runs. The one it adds waits for the next dispatch, where it comes behind "last".
  HyxCallbackManager::Get().DispatchCallbacks(&closed, &publisher);
  EXPECT_EQ(log, "first last ");
  HyxCallbackManager::Get().DispatchCallbacks(&closed, &publisher);
  EXPECT_EQ(log, "first last last added ");
}

}
