/*
 * Checks what subscribers of HyxQelFactories hear while a model is built, changed and closed, and
 * how long the tracker and a kept notification live. Observer turns each notification into a pair
 * of kind and object tag in heard, so that a test compares a whole run of events with one expected
 * list. Only what happens between Subscribe and Unsubscribe leaves an entry, so the order of these
 * calls and the model's steps matters.
 */
#include "HyxCartesianPoint.h"
#include "HyxQelFactories.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

struct Observer : HyxEventSubscriber {
  HyxQelFactories* Subscribe() {
    return HyxQelFactories::AddRefFromSubscriber(
        this, [this](const char*, HyxBaseUnknown*, HyxNotification* notification, void*, unsigned) {
          last = HyxKeep(static_cast<HyxQelFactoriesNotif*>(notification));
          heard.emplace_back(last->GetKind(), last->GetObject() ? last->GetObject()->GetPersistentTag() : 0);
          EXPECT_FALSE(last->GetContainer()->IsExplicit());
          // Leaves from inside the callback, so the tracker loses its last subscriber while it is
          // still notifying.
          if (leavesAtOnce) Unsubscribe();
        });
  }
  HyxQelFactories* Unsubscribe() { return HyxQelFactories::ReleaseFromSubscriber(this); }

  typedef std::vector<std::pair<int, unsigned>> Heard;   // the kind and the object's tag of each notification
  Heard heard;
  HyxKept<HyxQelFactoriesNotif> last;
  bool leavesAtOnce = false;
};

}

TEST(FactoryTracker, TellsTheLifeOfAFactoryAndOfItsObjects) {
  Observer observer;
  observer.Subscribe();
  Model model;
  HyxCartesianPoint* const point = model.Point();
  model.Point();
  point->IsQelKb()->SetPersistent(1);
  model.factory->Remove(point);
  HyxQelFactories::Refresh(model.container->GetExplicitContainer());
  model.Close();
  observer.Unsubscribe();
  // Removing the persistent point gives two entries, {-3, 1} and then {-2, 1}. The second point
  // still exists at Close and gets no entry of its own there.
  EXPECT_EQ(observer.heard, (Observer::Heard{{1, 0}, {2, 1}, {2, 2}, {3, 1}, {-3, 1}, {-2, 1}, {10, 0}, {-1, 0}}));
}

TEST(FactoryTracker, ExistsUntilItsLastSubscriberLeaves) {
  Model model;
  Observer first, second;
  HyxQelFactories* const tracker = first.Subscribe();
  EXPECT_EQ(second.Subscribe(), tracker);
  EXPECT_EQ(first.Unsubscribe(), tracker);
  EXPECT_EQ(ErrorOf([] { HyxQelFactories::Refresh(nullptr); }), "HyxFatalError");

  second.leavesAtOnce = true;
  model.Point();
  EXPECT_FALSE(HyxQelFactories::IsActive());
  model.Point();
  EXPECT_EQ(first.heard, Observer::Heard());
  EXPECT_EQ(second.heard, (Observer::Heard{{2, 1}}));
  EXPECT_EQ(second.Unsubscribe(), nullptr);

  EXPECT_EQ(ErrorOf([] { HyxQelFactories::AddRefFromSubscriber(nullptr, {}); }), "HyxFatalError");
  EXPECT_FALSE(HyxQelFactories::IsActive());
}

TEST(FactoryTracker, ANotificationKeepsItsObjectAndContainer) {
  const int alive = Node::alive;
  Model model;
  Observer observer;
  observer.Subscribe();
  model.factory->Remove(model.Add()->Interface());
  // Leaves before Close, so that last stays the notification of the removal.
  observer.Unsubscribe();
  model.Close();
  EXPECT_TRUE(observer.last->GetContainer()->IsClosedAlready());
  EXPECT_EQ(Node::alive, alive + 1);
  observer.last.reset();
  EXPECT_EQ(Node::alive, alive);
}
