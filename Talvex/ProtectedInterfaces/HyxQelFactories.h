#pragma once
#include "HyxEventSubscriber.h"
#include "HyxKept.h"
#include "HyxQelClassPool.h"

class HyxQelContainer;
class HyxQelObject;

// What the tracker of factories (HyxQelFactories) tells its subscribers. The notification holds a reference on the
// container, which is the implicit one of its factory, and on the object.
class HyxQelFactoriesNotif : public HyxNotification {
  HyxDeclareClass(HyxQelFactoriesNotif, HyxNotification)
  HyxDeclareClassPool(HyxQelFactoriesNotif, 100, hyxqelPoolTEMP)

  enum Kind {
    None = 0,
    Created = 1,     // the factory has been created
    Deleted = -1,    // the factory is about to be closed
    Added = 2,       // the object has entered the factory
    Removed = -2,    // the object is leaving; not told while its factory is being closed
    Linked = 3,      // the object has become persistent
    Unlinked = -3,   // the object has stopped being persistent
    Refreshed = 10   // the factory has new tags, contents or documents
  };

  HyxQelFactoriesNotif(HyxQelContainer*, HyxQelObject*, Kind = None);
  ~HyxQelFactoriesNotif() override;

  Kind GetKind() const { return _kind; }
  HyxQelContainer* GetContainer() const { return _container.get(); }
  // Answers null when the notification is about the factory itself.
  HyxQelObject* GetObject() const { return _object.get(); }

private:
  Kind _kind;
  HyxKept<HyxQelContainer> _container;
  HyxKept<HyxQelObject> _object;
};

// Lets a test harness or a debugging tool follow the life of all factories and of their objects. It exists while
// someone subscribes.
class HyxQelFactories : public HyxEventSubscriber {
  HyxDeclareClass(HyxQelFactories, HyxEventSubscriber)
  HyxDeclareClassPool(HyxQelFactories, 1, hyxqelPoolTEMP)

  // The callback gets each HyxQelFactoriesNotif from within the operation that it tells of. Both functions answer the
  // tracker, or null when it has ended with its last subscriber. A null subscriber is fatal.
  static HyxQelFactories* AddRefFromSubscriber(HyxEventSubscriber*, HyxEventMethod callback);
  static HyxQelFactories* ReleaseFromSubscriber(HyxEventSubscriber*);
  static bool IsActive() { return _tracker; }

  // Objects and containers call these to tell what happens. Without a subscriber, each costs only one test. Refresh
  // takes either container of the factory.
  static void Create(HyxQelContainer* container) { Tell(Notif::Created, container); }
  static void Delete(HyxQelContainer* container) { Tell(Notif::Deleted, container); }
  static void Refresh(HyxQelContainer* container) { Tell(Notif::Refreshed, container); }
  static void Add(HyxQelContainer* container, HyxQelObject* object) { Tell(Notif::Added, container, object); }
  static void Remove(HyxQelContainer* container, HyxQelObject* object) { Tell(Notif::Removed, container, object); }
  static void Linked(HyxQelContainer* container, HyxQelObject* object) { Tell(Notif::Linked, container, object); }
  static void Unlinked(HyxQelContainer* container, HyxQelObject* object) { Tell(Notif::Unlinked, container, object); }

private:
  typedef HyxQelFactoriesNotif Notif;

  HyxQelFactories() = default;
  ~HyxQelFactories() override { _tracker = nullptr; }

  static void Tell(Notif::Kind kind, HyxQelContainer* container, HyxQelObject* object = nullptr) {
    if (IsActive()) [[unlikely]]
      Dispatch(kind, container, object);
  }
  static void Dispatch(Notif::Kind, HyxQelContainer*, HyxQelObject*);

  static HyxQelFactories* _tracker;
};
