/*
 * Checks that changes to a model reach the listeners that subscribed to them. Each listener type
 * derives from one kind of event and from Listener, whose Hear writes an entry into the shared Log
 * and then runs an action chosen by the test. Constructing a listener subscribes it, and Clear or
 * its destructor ends the subscription. Tests change the model or send an event directly, then
 * compare Log::Take with the expected entries, which also fixes their order. The last tests look
 * at the publisher on the container that keeps the subscriptions.
 */
#include "HyxCartesianPoint.h"
#include "HyxCrvLimits.h"
#include "HyxExtQelEventPublisher.h"
#include "HyxGuards.h"
#include "HyxIQelSession.h"
#include "HyxQelDebug.h"
#include "HyxQelEvents.h"
#include "HyxQelQuerySession.h"
#include "HyxSurLimits.h"
#include "HyxTalvexError.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <optional>

namespace {

// What listeners have heard, in order.
class Log {
public:
  // Writes the parts without anything between them, so callers put spaces into the parts
  // themselves; only the entry is closed with a semicolon.
  template <class... T> void Note(const T&... parts) { (_text << ... << parts) << "; "; }
  // Leaves an empty stream behind, so each call gives only what was heard since the last one.
  std::string Take() { return std::exchange(_text, {}).str(); }

private:
  std::ostringstream _text;
};

unsigned TagOf(HyxIQelUnknown* object) { return object->IsQelKb()->GetPersistentTag(); }

struct Listener {
  Log& log;
  std::function<void()> afterwards = [] {};

  // The entry is written first, because the listener may be gone once the action has run. Nothing
  // after the action may touch a member.
  template <class... T> void Hear(const T&... parts) {
    log.Note(parts...);
    const auto action = afterwards;   // a copy, because the action may destroy this listener
    action();
  }
};

struct Changes : HyxQelEventCallback, Listener {
  Changes(HyxGeoFactory* factory, Log& log) : HyxQelEventCallback(factory), Listener{log} {}
  void Callback(HyxIQelUnknown* object, Notification kind) override {
    // The kind is used as an index, which relies on its values being 0, 1 and 2 in this order.
    Hear(std::array{"created ", "modified ", "deleted "}[kind], TagOf(object));
  }
};

struct Looks : HyxQelEventGraphicModification, Listener {
  Looks(HyxGeoFactory* factory, Log& log, const char* name = "")
      : HyxQelEventGraphicModification(factory), Listener{log}, name(name) {}
  void GraphicModification(HyxIQelUnknown* object, GraphicModif kind) override {
    // Every kind other than Show is written as a change of colour.
    Hear(name, kind == Show ? "show " : "colour ", TagOf(object));
  }
  using HyxQelEvents::GetSubcribers;

  const char* name;
};

struct Removals : HyxQelEventRemoveComponent, Listener {
  Removals(HyxIQelUnknown* observed, Log& log, unsigned type)
      : HyxQelEventRemoveComponent(observed, type), Listener{log} {}
  void ComponentLife(HyxIQelUnknown* component) override { Hear("leaves ", TagOf(component)); }
};

// Observes the session and not a single factory, so it also hears of factories that are made after
// it.
struct Life : HyxQelEventImplicitFactoryLife, Listener {
  explicit Life(Log& log) : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()), Listener{log} {}
  void Creating(HyxGeoFactory* factory) override { Hear("creating ", Describe(factory)); }
  void Closing(HyxGeoFactory* factory, short phase) override { Hear("closing ", Describe(factory), " ", phase); }
  void UnStreaming(HyxGeoFactory*, HyxQelStream*, short phase) override { Hear("loading ", phase); }
  void Streaming(HyxGeoFactory*, HyxQelStream*, short phase) override { Hear("saving ", phase); }

  static std::string Describe(HyxGeoFactory* factory) {
    return (factory->IsExplicit() ? "explicit of " : "implicit of ") +
           std::to_string(HyxRootSharedDataQel::GetSharedData(factory)->_ObjectCount);
  }
};

struct Events : testing::Test {
  // The listeners are locals of the tests and so end before the log they refer to and before the
  // model.
  Model model;
  Log log;
};

}

TEST_F(Events, AClientFollowsAPointFromCreationToRemoval) {
  const Changes changes(model.factory, log);
  const Looks looks(model.factory, log);
  const Removals removals(model.factory, log, HyxPointType);

  HyxCartesianPoint* const point = model.Point();
  EXPECT_EQ(log.Take(), "created 1; ");
  point->SetCoord(1, 2, 3);
  EXPECT_EQ(log.Take(), "modified 1; ");
  // The second round sets the same values again and must not be told, so each change appears once.
  for (int twice = 0; twice < 2; ++twice) {
    HyxQelDebug::PutColor(point, 15, 0, 7);
    HyxQelDebug::NoShow(point);
  }
  EXPECT_EQ(log.Take(), "colour 1; show 1; ");
  model.factory->Remove(point);
  EXPECT_EQ(log.Take(), "deleted 1; deleted 1; leaves 1; ");   // once as it becomes implicit, once as it goes

  // A listener hears only of the factory it was given, not of others in the session.
  Model other;
  other.factory->Remove(other.Point());
  EXPECT_EQ(log.Take(), "");
}

TEST_F(Events, ImplicitObjectsAreToldOnlyOnRequest) {
  HyxGeoFactory* const implicit = model.factory->GetImplicitGeoFactory();
  const Changes changes(implicit, log);
  const auto makeMoveAndRemove = [&] {
    // Each call makes a new point, so the one in the second round has the tag 2 although the first
    // was never told.
    HyxCartesianPoint* const point = implicit->CreateCartesianPoint(0, 0, 0);
    point->SetCoord(1, 0, 0);
    implicit->Remove(point);
    return log.Take();
  };
  EXPECT_EQ(makeMoveAndRemove(), "");
  // Set up before the events are switched on, so they are switched off again however the test
  // ends. The switch is not tied to this model and would otherwise affect later tests.
  const HyxAtScopeEnd end(HyxQelDebug::DesactivateImplicitEvents);
  HyxQelDebug::ActivateImplicitEvents();
  EXPECT_EQ(makeMoveAndRemove(), "created 2; modified 2; deleted 2; ");
}

TEST_F(Events, RemovalsAreToldToThoseWhoseFilterFits) {
  // The filter for points lets only the first removal through, while the one for geometry lets
  // both through. That makes two entries for object 1 and one for object 2.
  const Removals points(model.factory, log, HyxPointType), all(model.factory, log, HyxGeometryType);
  model.factory->Remove(model.Point());
  model.factory->Remove(model.Add()->Interface());
  EXPECT_EQ(log.Take(), "leaves 1; leaves 1; leaves 2; ");
}

TEST_F(Events, SubscribersOfBothInterfacesAreServedInTheOrderOfSubscription) {
  const Looks a(model.factory, log, "a ");
  // Subscribes through the implicit interface, between two that use the explicit one. All three
  // must end up in one common order.
  const Looks b(model.factory->GetImplicitGeoFactory(), log, "b ");
  const Looks c(model.factory, log, "c ");
  HyxQelDebug::NoShow(model.Point());
  EXPECT_EQ(log.Take(), "a show 1; b show 1; c show 1; ");
}

TEST_F(Events, AHandlerMayEndAndMakeSubscriptions) {
  std::optional<Looks> a, b, c;
  const auto endAll = [&] {
    a.reset();
    b.reset();
    c.reset();
  };
  // Only a, which is served first, runs the action. A subscription ended by it must not be served
  // any more, even if it was next in line, and one made by it is not served in the same event:
  // with emplace the new listener takes over the address of b, so the address alone cannot tell
  // them apart.
  const std::tuple<const char*, std::function<void()>, const char*> cases[] = {
      {"ends the next", [&] { b.reset(); }, "a show 1; c show 1; "},
      {"clears the next", [&] { b->Clear(); }, "a show 1; c show 1; "},
      {"ends itself", [&] { a.reset(); }, "a show 1; b show 1; c show 1; "},
      {"ends all", endAll, "a show 1; "},
      {"makes one at the address of the next", [&] { b.emplace(model.factory, log, "new "); }, "a show 1; c show 1; "},
  };
  HyxCartesianPoint* const point = model.Point();
  for (const auto& [name, action, heard] : cases) {
    SCOPED_TRACE(name);
    // Fills all three slots again, whatever the former case has left in them, so that they
    // subscribe anew in the order a, b, c.
    a.emplace(model.factory, log, "a ");
    a->afterwards = action;
    b.emplace(model.factory, log, "b ");
    c.emplace(model.factory, log, "c ");
    // The event is sent directly, because hiding the point a second time would change nothing and
    // so tell nothing.
    HyxQelEventGraphicModification::GraphicModification(model.factory, point, Looks::Show);
    EXPECT_EQ(log.Take(), heard);
  }
}

TEST_F(Events, AnObjectThatAHandlerRemovesLastsForTheOtherHandlers) {
  const std::pair<const char*, void (*)(Node&)> changes[] = {
      {"show", [](Node& node) { node.NoShow(); }},
      {"colour", [](Node& node) { node.PutColor(1, 2, 3, 1); }},
      {"mode", [](Node& node) { node.SetExplicit(); }},
  };
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    const int alive = Node::alive;
    Node* const node = model.Add();
    Looks looks(model.factory, log), laterLooks(model.factory, log);
    Changes modes(model.factory, log), laterModes(model.factory, log);
    // Ends the subscription of modes first, since the removal is itself an event for it and would
    // call this action again.
    const auto removeNode = [&] {
      modes.Clear();
      model.factory->Remove(node->Interface());
    };
    // Runs in the listeners served after the one that removed the node. It must still exist for
    // them, as the event passes it on.
    const auto expectNodeAlive = [&] { EXPECT_EQ(Node::alive, alive + 1); };
    looks.afterwards = removeNode;
    modes.afterwards = removeNode;
    laterLooks.afterwards = expectNodeAlive;
    laterModes.afterwards = expectNodeAlive;
    change(*node);
    // The node is destroyed by the time the change returns, so the sender's hold on it lasts no
    // longer than the event.
    EXPECT_EQ(Node::alive, alive);
  }
}

TEST_F(Events, AHandlersErrorGoesToTheSender) {
  Looks failing(model.factory, log, "a "), next(model.factory, log, "b ");
  failing.afterwards = [] { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface); };
  HyxCartesianPoint* const point = model.Point();
  // The error passes through to the caller, and b is not served in this round. The log below
  // therefore has a from the first event and b only from the second, when failing has
  // unsubscribed.
  EXPECT_EQ(KeyOf([&] { HyxQelDebug::NoShow(point); }), HyxTalvexInputError::InvalidSurface);
  failing.Clear();
  HyxQelDebug::Show(point);
  EXPECT_EQ(log.Take(), "a show 1; b show 1; ");
}

TEST_F(Events, ASubscriptionHoldsOneReferenceAndCannotBeCopied) {
  static_assert(!std::is_copy_constructible_v<Looks> && !std::is_copy_assignable_v<HyxQelEvents>);
  // Release returns the remaining number of references, so a pair of AddRef and Release reads the
  // count without changing it.
  const auto uses = [&] {
    model.factory->AddRef();
    return model.factory->Release();
  };
  const auto before = uses();
  {
    Looks looks(model.factory, log);
    EXPECT_EQ(uses(), before + 1);
    looks.Clear();
    // The second Clear and the destructor after it must not give up the reference again, or the
    // count would end below its former value.
    looks.Clear();
  }
  EXPECT_EQ(uses(), before);
}

TEST_F(Events, ASubscriptionMayOutliveWhatItObserves) {
  // A plain pointer, used after the model is closed; the subscriptions hold a reference to what
  // they observe.
  HyxGeoFactory* const factory = model.factory;
  HyxCartesianPoint* const point = model.Point();
  const Removals onPoint(point, log, HyxPointType);
  const Looks onExplicit(factory, log), onImplicit(factory->GetImplicitGeoFactory(), log);
  model.factory->Remove(point);
  model.Close();
  EXPECT_TRUE(factory->IsNull());
  // Subscribing to a closed factory is allowed and has no effect. All four listeners end after the
  // factory has closed, which must do no harm either.
  const Changes onClosed(factory, log);
  EXPECT_EQ(log.Take(), "");
}

TEST_F(Events, SubscriptionsLostWithTheAttributesLeaveNewOnesAlone) {
  Looks lost(model.factory, log, "lost ");
  // Takes the publisher away with the other attributes, and with it the subscription of lost. The
  // next subscription gets a new publisher, on which the late Clear of lost must find nothing to
  // remove.
  model.container->DeleteAllAttribute();
  const Looks fresh(model.factory, log, "fresh ");
  lost.Clear();
  HyxQelDebug::NoShow(model.Point());
  EXPECT_EQ(log.Take(), "fresh show 1; ");
}

TEST_F(Events, NothingIsToldOfNull) {
  // Without a factory the listener exists but is subscribed nowhere.
  const Looks inert(nullptr, log), looks(model.factory, log);
  const Removals removals(model.factory, log, HyxGeometryType);
  // A missing factory or a missing object each suffices for an event to be dropped without an
  // error.
  HyxQelEventGraphicModification::GraphicModification(nullptr, model.Point(), Looks::Show);
  HyxQelEventGraphicModification::GraphicModification(model.factory, nullptr, Looks::Show);
  HyxQelEventRemoveComponent::ComponentLife(model.factory, nullptr);
  EXPECT_EQ(log.Take(), "");
}

TEST_F(Events, TheSessionTellsTheLifeOfFactories) {
  const Life life(log);
  Model other;
  other.Point();
  // Sent by hand, with no stream at all, since only the phase is of interest. During is written as
  // 0 and After as 1.
  HyxQelEventImplicitFactoryLife::Streaming(HyxQelQuerySession(), other.factory, nullptr, Life::During);
  HyxQelEventImplicitFactoryLife::UnStreaming(HyxQelQuerySession(), other.factory, nullptr, Life::After);
  other.Close();
  // The explicit factory is told first, in phase -1, while it still has its one point. The
  // implicit one follows in phase 1, when no object is left.
  EXPECT_EQ(log.Take(),
            "creating implicit of 0; saving 0; loading 1; closing explicit of 1 -1; closing implicit of 0 1; ");
}

TEST_F(Events, ThoseOfOtherLibrariesReachTheirHandlerWithTheirArguments) {
  struct Client : HyxQelEventExplicitChange,
                  HyxQelEventGenericNamed,
                  HyxQelEventExtrapolation,
                  HyxQelEventTopologyCompletion,
                  HyxQelEventStreamSizeObject,
                  Listener {
    Client(HyxGeoFactory* factory, Log& log)
        : HyxQelEventExplicitChange(factory), HyxQelEventGenericNamed(factory), HyxQelEventExtrapolation(factory),
          HyxQelEventTopologyCompletion(factory, HyxBodyType), HyxQelEventStreamSizeObject(factory), Listener{log} {}
    typedef unsigned long long Size;

    void ExplicitChange(HyxIQelUnknown* object) override { Hear("explicit ", TagOf(object)); }
    void Event(HyxIQelUnknown* object, EvtGenericNamed kind) override { Hear("named ", TagOf(object), " ", int(kind)); }
    void Extrapolation(HyxSurface*, const HyxSurLimits& before, const HyxSurLimits& after) override {
      // Writes 1 if the limits arrive in the order in which they were sent, as they are neighbours
      // in one array, and 0 if they were exchanged. The curves below do the same.
      Hear("surface ", &before < &after);
    }
    void Extrapolation(HyxCurve*, const HyxCrvLimits& before, const HyxCrvLimits& after) override {
      Hear("curve ", &before < &after);
    }
    void TopologyCompletion(HyxTopology*, const HyxTopData*) override { Hear("completed"); }
    void StreamSize(short a, HyxQelObject*, Size b, short c) override { Hear("written ", a, b, c); }
    void UnStreamSize(int a, HyxQelObject*, Size b) override { Hear("read ", a, b); }
    void StreamAttributeSize(short a, HyxQelAttributeDef*, Size b, Size c, short d) override {
      Hear("attribute written ", a, b, c, d);
    }
    void UnStreamAttributeSize(short a, HyxQelAttributeDef*, Size b, Size c) override {
      Hear("attribute read ", a, b, c);
    }
  };
  HyxGeoFactory* const factory = model.factory;
  const Client client(factory, log);
  const HyxSurLimits boxes[2];
  const HyxCrvLimits intervals[2];

  HyxQelEventExplicitChange::ExplicitChange(factory, model.Point());
  HyxQelEventGenericNamed::Event(factory, model.Point(), Client::EvtGenericNamed(42));
  HyxQelEventExtrapolation::Extrapolation(factory, nullptr, boxes[0], boxes[1]);
  HyxQelEventExtrapolation::Extrapolation(factory, nullptr, intervals[0], intervals[1]);
  // Sent without a topology, so there is nothing that the filter for bodies could fit, and no
  // entry may follow.
  HyxQelEventTopologyCompletion::TopologyCompletion(factory, nullptr, nullptr);
  EXPECT_EQ(log.Take(), "explicit 1; named 2 42; surface 1; curve 1; ");

  // The arguments are different digits, so a lost or exchanged one would show in the number that
  // they form together.
  HyxQelEventStreamSizeObject::StreamSize(factory, 1, nullptr, 2, 3);
  HyxQelEventStreamSizeObject::UnStreamSize(factory, 1, nullptr, 2);
  HyxQelEventStreamSizeObject::StreamAttributeSize(factory, 1, nullptr, 2, 3, 4);
  HyxQelEventStreamSizeObject::UnStreamAttributeSize(factory, 1, nullptr, 2, 3);
  EXPECT_EQ(log.Take(), "written 123; read 12; attribute written 1234; attribute read 123; ");
}

TEST_F(Events, ThePublisherLiesOnTheContainerWhileThereAreSubscriptions) {
  HyxRootContainerQel& container = *model.container;
  // Reads three signs of a subscription together: the attribute on the container, the link to the
  // events and the mask of subscribed types.
  const auto state = [&] {
    int size;
    return std::tuple(container.GetAttribute(HyxExtQelEventPublisher::GetPublisherKey(), size) != nullptr,
                      container.IsLinkedWithQelEvents(), container._SubscribedEvents);
  };
  // The second round shows that a publisher can be made again after the first one has gone with
  // its last subscription.
  for (int twice = 0; twice < 2; ++twice) {
    Looks first(model.factory, log), second(model.factory, log);
    Changes changes(model.factory, log);
    first.Clear();
    // The mask is 4096 for Callback plus 4 for the graphic events. The latter bit stays while
    // second is subscribed and goes only with the last listener of its type.
    EXPECT_EQ(state(), std::tuple(true, 1, 4100u));
    second.Clear();
    EXPECT_EQ(state(), std::tuple(true, 1, 4096u));
    EXPECT_EQ(container.isSubscribedOn(HyxQelEvent_Graphic), nullptr);
    EXPECT_EQ(container.isSubscribedOn(HyxQelEvent_Callback), container.GetInterface());
    changes.Clear();
    EXPECT_EQ(state(), std::tuple(false, 0, 0u));
  }
}

TEST_F(Events, ThePublisherAnswersWhatASubscriptionChanged) {
  const auto publisher = HyxExtQelEventPublisher::FindOrCreate(*model.container);
  // Made without a factory, so they are not yet subscribed and the answers of the publisher start
  // from nothing.
  Looks first(nullptr, log), second(nullptr, log);
  const auto subscribers = [&](HyxQelEventType type) {
    HyxRawCollPV found;
    // An entry that does not belong there shows that the call replaces the contents of the list
    // instead of adding to them.
    found.Append(this);
    Looks::GetSubcribers(model.factory, type, found);
    std::vector<void*> all;
    // This kind of list counts from 1.
    for (int i = 1; i <= found.Size(); ++i) all.push_back(found[i]);
    return all;
  };
  // The answer is 1 if the first subscription of a type is made or its last one ended, 2 if others
  // of the type are there as well, and 0 if nothing has changed.
  EXPECT_EQ(publisher->Subscribe(&first), 1);
  EXPECT_EQ(publisher->Subscribe(&second), 2);
  EXPECT_EQ(publisher->Subscribe(&second), 0);
  // The list has the latest subscription first, the reverse of the order in which listeners are
  // served.
  EXPECT_EQ(subscribers(HyxQelEvent_Graphic), (std::vector<void*>{&second, &first}));
  EXPECT_TRUE(subscribers(HyxQelEvent_Remove).empty());
  EXPECT_EQ(publisher->Unsubscribe(&first), 2);
  EXPECT_EQ(publisher->Unsubscribe(&first), 0);
  EXPECT_EQ(publisher->Unsubscribe(&second), 1);
  EXPECT_TRUE(subscribers(HyxQelEvent_Graphic).empty());

  struct OfNoType : HyxQelEvents {
    // 3 is no event type, and the constructor must refuse it with a fatal error, like a null
    // subscriber below.
    explicit OfNoType(HyxGeoFactory* factory) : HyxQelEvents(HyxQelEventType(3), factory) {}
  };
  EXPECT_EQ(ErrorOf([&] { OfNoType{model.factory}; }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { publisher->Subscribe(nullptr); }), "HyxFatalError");
}

TEST(EventTypes, HaveNames) {
  // Types are single bits, so 3 has no name, and neither has 0. A single bit is not enough either:
  // 8192 belongs to no type.
  const std::pair<unsigned, std::string> types[] = {{1, "StreamSize"},   {64, "FactoryLife"},  {2048, "Persistent"},
                                                    {4096, "Callback "}, {0x80000000, "User"}, {0, "????"},
                                                    {3, "????"},         {8192, "????"}};
  for (const auto& [value, name] : types) {
    SCOPED_TRACE(value);
    std::ostringstream written;
    // The former text must be replaced, whereas the stream is written to.
    HyxUnicodeString assigned = "former";
    HyxQelEventTypeDump(written, HyxQelEventType(value));
    HyxQelEventTypeDump(assigned, HyxQelEventType(value));
    EXPECT_EQ(written.str(), name);
    EXPECT_EQ(assigned.CastToCharPtr(), name);
    // CheckType has to accept exactly those values that have a name.
    EXPECT_EQ(HyxQelEvents::CheckType(HyxQelEventType(value)), name != "????");
  }
}
