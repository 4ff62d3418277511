/*
 * Checks the two rings that geometries form: the subscribers of a support, which hear of its
 * changes, and the geometries that retain equations. The test class Follower stores the links of
 * both and remembers its support, so that a later call can name the one to leave. Tests build
 * chains or cycles of followers, then change, move or remove some of them, and compare the tags
 * found by walking a ring or heard by a callback. The last tests cover the factory, bounding boxes
 * and a setting for replays.
 */
#include "HyxCurve.h"
#include "HyxGeometricalServicesToTopologicalExtensions.h"
#include "HyxGuards.h"
#include "HyxPoint.h"
#include "HyxQelEquationsDelete.h"
#include "HyxQelStream.h"
#include "HyxSetOfPoints.h"
#include "HyxSubdivMesh.h"
#include "HyxSubdivMeshGeo.h"
#include "HyxTalvexError.h"
#include "Talvex/Linked.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

constexpr const char* fatal = "HyxFatalError";

// A geometry with the links of both rings, which is defined on at most one other.
class Follower : public Node {
public:
  using Node::Node, Node::SubscribeTo, Node::UnStreamData;

  void Follow(const Node* support, HyxSubscription subscription = HyxSubscribe) {
    // Names the old support together with the new one, so that the move is a single step. The
    // fields follow only afterwards: if the move is refused by an error, they still name the
    // support whose ring this is in.
    SubscribeTo(support ? support->Interface() : nullptr, _support, subscription);
    _support = support ? support->Interface() : nullptr;
    _subscription = subscription;
  }
  void Clear() override {
    // Leaves both rings before the base class clears the rest, as the neighbours would otherwise
    // keep links to an object that has ended. It must leave with the same kind of subscription it
    // came with.
    Follow(nullptr, _subscription);
    RemoveRetainingEquationObject();
    Node::Clear();
  }

  void NextSubscriber(HyxGeometryQel* next) override { _subscribers.next = next; }
  // Null means that this is in no subscriber ring, unlike the retaining links below, which then
  // lead back to the object itself.
  HyxGeometryQel* NextSubscriber() const override { return _subscribers.next; }
  void PreviousSubscriber(HyxGeometryQel* previous) override { _subscribers.previous = previous; }
  HyxGeometryQel* PreviousSubscriber() const override { return _subscribers.previous; }

  void NextRetainingEquationObject(HyxGeometryQel* next) override { _retaining.next = next; }
  HyxGeometryQel* NextRetainingEquationObject() const override { return OrItself(_retaining.next); }
  void PreviousRetainingEquationObject(HyxGeometryQel* previous) override { _retaining.previous = previous; }
  HyxGeometryQel* PreviousRetainingEquationObject() const override { return OrItself(_retaining.previous); }

private:
  // A geometry without links counts as a ring of its own. The cast is needed because the link
  // methods are const but return a changeable object.
  HyxGeometryQel* OrItself(HyxGeometryQel* link) const { return link ? link : const_cast<Follower*>(this); }

  const HyxGeometry* _support = nullptr;
  HyxSubscription _subscription = HyxSubscribe;
  HyxRingLinks<HyxGeometryQel> _subscribers, _retaining;
};

// The follower is explicit, so that the factory's subscribers hear of it.
Follower* AddFollower(Model& model, const Node* support = nullptr) {
  auto* const follower = model.Add<Follower>();
  follower->SetExplicit();
  follower->Follow(support);
  return follower;
}

template <class Kind> struct NodeWith : Node {
  // Gives the node an interface of the wanted kind, so that it passes as such a support when a
  // stream is read.
  explicit NodeWith(unsigned type) : Node(type) { EmbedInterface<HyxGeometryAdapter<Kind, Node>>(this); }
};
// A null pointer that still has a type, from which the checks below deduce the interface they are
// to try.
template <class Kind> constexpr Kind* None = nullptr;

typedef HyxGeometryQel* (HyxGeometryQel::*Neighbour)() const;

Tags Ring(const HyxGeometryQel* first, Neighbour next, Neighbour previous) {
  Tags tags;
  // Ends at null, for an empty ring, or back at the first member, which is let through once while
  // no tag has been collected.
  for (const HyxGeometryQel* member = first; member && (member != first || tags.empty()); member = (member->*next)()) {
    tags.push_back(member->GetPersistentTag());
    // The link back must lead to where the walk came from. If not, the result is {0}, which
    // differs from the expected rings. This also ends a walk that would circle without returning
    // to the first member, because the point where it closes can have only one predecessor.
    if (((member->*next)()->*previous)() != member) return {0};
  }
  return tags;
}

Tags SubscribersOf(const Node* support) {
  return Ring(support->GetFirstSubscriber(), &HyxGeometryQel::NextSubscriber, &HyxGeometryQel::PreviousSubscriber);
}

Tags Retaining() {
  // With null this only looks up the first member and adds none.
  return Ring(Node::GetFirstRetainingEquationObject(nullptr), &HyxGeometryQel::NextRetainingEquationObject,
              &HyxGeometryQel::PreviousRetainingEquationObject);
}

struct Modifications : HyxQelEventCallback {
  using HyxQelEventCallback::HyxQelEventCallback;
  void Callback(HyxIQelUnknown* object, Notification notification) override {
    if (notification != Modified) return;
    // Recorded before the action runs, so the first object counts as heard even if the action
    // removes it or raises an error.
    heard.push_back(object->IsQelKb()->GetPersistentTag());
    // Clears the action before calling it, so that it runs once even if it causes further
    // notifications.
    if (const auto action = std::exchange(atFirst, nullptr)) action();
  }
  Tags heard;
  std::function<void()> atFirst;
};

}

TEST(Subscribers, FormARingInOrderOfArrivalBesideTheSupportsFlags) {
  Model model;
  Node* const support = model.Add();
  const auto flags = [&] {
    return std::tuple<int, int, int>(support->GetQelViciousONE(), support->GetQelViciousTWO(),
                                     support->GetQelViciousTHREE());
  };
  support->SetQelViciousONE(1);
  // The flags are changed before, between and after the arrivals, to show that neither the ring
  // nor the flags overwrite the other.
  support->SetQelViciousTWO(1);
  Follower* const a = AddFollower(model, support);
  Follower* const b = AddFollower(model, support);
  Follower* const c = AddFollower(model, support);
  support->SetQelViciousTWO(2);   // clears it
  support->SetQelViciousTHREE(1);
  EXPECT_EQ(SubscribersOf(support), TagsOf({a, b, c}));
  EXPECT_EQ(support->GetTrueUseCount(), 3u);

  // Following the same support again keeps the place: `a` still stands before `c` instead of
  // moving to the end.
  a->Follow(support);
  b->Follow(nullptr);
  EXPECT_EQ(SubscribersOf(support), TagsOf({a, c}));
  // The first member leaves, so the support must now point to `c`.
  a->Follow(nullptr);
  EXPECT_EQ(SubscribersOf(support), TagsOf({c}));
  c->Follow(nullptr);
  EXPECT_EQ(SubscribersOf(support), Tags());
  EXPECT_FALSE(c->NextSubscriber() || c->PreviousSubscriber());
  EXPECT_EQ(support->GetTrueUseCount(), 0u);
  EXPECT_EQ(flags(), std::tuple(1, 0, 1));
}

TEST(Subscribers, MoveToASupportThatOnlyTheOldOneKeptAlive) {
  Model model;
  Follower* const base = AddFollower(model);
  Follower* const between = AddFollower(model, base);
  Follower* const top = AddFollower(model, between);
  // After both removals `between` lives only through `top`, and `base` only through `between`.
  model.factory->Remove(base->Interface());
  model.factory->Remove(between->Interface());
  // Leaving `between` ends it, and with it the last use of `base`. The new support must therefore
  // be taken before the old one is let go, or `base` would be gone before `top` arrives.
  top->Follow(base);
  EXPECT_EQ(model.container->GetObjectsCount(), 2u);
  EXPECT_EQ(SubscribersOf(base), TagsOf({top}));
}

TEST(Subscribers, AReferenceAloneLeavesTheRingsAsTheyAre) {
  Model model;
  Node *const support = model.Add(), *const one = model.Add(), *const other = model.Add();
  Follower* const follower = AddFollower(model, support);
  follower->SubscribeTo(one->Interface(), nullptr, Node::HyxReferenceOnly);
  // The reference moves from `one` to `other`, which gives the counts 0 and 1, while the follower
  // stays in the ring of its support.
  follower->SubscribeTo(other->Interface(), one->Interface(), Node::HyxReferenceOnly);
  EXPECT_EQ(std::pair(one->GetTrueUseCount(), other->GetTrueUseCount()), std::pair(0u, 1u));
  EXPECT_EQ(SubscribersOf(other), Tags());
  EXPECT_EQ(SubscribersOf(support), TagsOf({follower}));
  // The follower's fields know nothing of this reference, so it has to be given back by hand.
  follower->SubscribeTo(nullptr, other->Interface(), Node::HyxReferenceOnly);
}

TEST(Subscribers, StayWhereTheyAreWhenTheMoveIsRefused) {
  Model model, elsewhere;
  Node *const support = model.Add(), *const second = model.Add(), *const foreign = elsewhere.Add();
  // Kept, so that it still exists as an object after its removal and can be offered as a support.
  const auto removed = HyxKeep(model.Add());
  model.factory->Remove(removed->Interface());
  Follower *const follower = AddFollower(model, support), *const outsider = AddFollower(model);
  // The last two rows misstate the old support: one names none although the follower is in a ring,
  // the other names a ring in which the outsider isn't.
  for (const auto& [name, error, move] : std::vector<std::tuple<const char*, const char*, std::function<void()>>>{
           {"another factory", "HyxTalvexInputError", [&] { follower->Follow(foreign); }},
           {"removed", "HyxGeoObInError", [&] { follower->Follow(removed.get()); }},
           {"a second ring", fatal, [&] { follower->SubscribeTo(second->Interface(), nullptr, Node::HyxSubscribe); }},
           {"not in the ring", fatal,
            [&] { outsider->SubscribeTo(second->Interface(), support->Interface(), Node::HyxSubscribe); }}}) {
    SCOPED_TRACE(name);
    EXPECT_EQ(ErrorOf(move), error);
    // A refusal has to come before the first change: ring, use counts and the other supports must
    // all be as before.
    EXPECT_EQ(SubscribersOf(support), TagsOf({follower}));
    EXPECT_EQ(support->GetTrueUseCount(), 1u);
    EXPECT_EQ(second->GetTrueUseCount() + foreign->GetTrueUseCount(), 0u);
    EXPECT_FALSE(second->GetFirstSubscriber() || foreign->GetFirstSubscriber());
  }
}

TEST(Subscribers, NeedAClassThatStoresTheLinks) {
  // Only makes the method callable and stores no links, so the base class has to refuse the
  // subscription.
  struct Linkless : Node {
    using Node::SubscribeTo;
  };
  Model model;
  Node* const support = model.Add();
  EXPECT_EQ(KeyOf([&] { model.Add<Linkless>()->SubscribeTo(support->Interface(), nullptr, Node::HyxSubscribe); }),
            HyxTalvexInternalError::InvalidMethodCall);
  EXPECT_EQ(support->GetTrueUseCount(), 0u);
}

TEST(Subscribers, HearOfAChangeOnceAndBeforeTheirSupport) {
  for (const int threadMode : {0, 1}) {
    HyxQelThreadManager::SetMode(threadMode);
    // The mode applies to the whole process, so it is reset even when an error leaves the loop
    // early.
    const HyxAtScopeEnd oneThread([] { HyxQelThreadManager::SetMode(0); });
    Model model;
    Follower* const support = AddFollower(model);
    Follower* const a = AddFollower(model, support);
    Follower* const b = AddFollower(model, support);
    Follower* const onA = AddFollower(model, a);
    Modifications modifications(model.factory);
    support->IsModified();
    // Those furthest from the change come first: `onA` before `a`, then `b`, and the support
    // itself last.
    EXPECT_EQ(std::exchange(modifications.heard, {}), TagsOf({onA, a, b, support}));
    support->IsTrimmed(0);
    EXPECT_EQ(modifications.heard, TagsOf({onA, a, b, support}));
  }
}

TEST(Subscribers, AreSavedAgainAfterAModificationButNotAfterATrimming) {
  Model model;
  Follower *const support = AddFollower(model), *const follower = AddFollower(model, support);
  support->SetDifferentialSaved();
  follower->SetDifferentialSaved();
  // Asks for the support first, then for the follower.
  const auto toBeSaved = [&] { return std::pair(support->GetDiff_ToModify(), follower->GetDiff_ToModify()); };
  // With 0 nothing is to be saved again and with 1 only the support, though followers hear of a
  // trimming either way. A modification marks the follower too.
  support->IsTrimmed(0);
  EXPECT_EQ(toBeSaved(), std::pair(0, 0));
  support->IsTrimmed(1);
  EXPECT_EQ(toBeSaved(), std::pair(1, 0));
  support->IsModified();
  EXPECT_EQ(toBeSaved(), std::pair(1, 1));
}

TEST(Subscribers, MayBeRemovedWhileTheChangeIsTold) {
  Model model;
  Follower* const support = AddFollower(model);
  Follower* const a = AddFollower(model, support);
  Follower* const b = AddFollower(model, support);
  Follower* const c = AddFollower(model, support);
  // Taken beforehand, since `a` and `b` may be gone by the time of the comparison.
  const Tags expected = TagsOf({a, c, support});
  Modifications modifications(model.factory);
  // Runs while `a` is being told. Of the two removed, `a` has been heard already, but `b` must be
  // skipped, and the walk must still reach `c` behind it.
  modifications.atFirst = [&] {
    model.factory->Remove(a->Interface());
    model.factory->Remove(b->Interface());
  };
  support->IsModified();
  EXPECT_EQ(modifications.heard, expected);
}

TEST(Subscribers, OfALongChainAllHearOfAChangeEvenAfterOneThatFailed) {
  Model model;
  std::vector<Node*> chain{AddFollower(model)};
  while (chain.size() < longChain) chain.push_back(AddFollower(model, chain.back()));
  Modifications modifications(model.factory);
  // The first object told raises an error, which must come out of IsModified.
  modifications.atFirst = [] { HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface); };
  EXPECT_EQ(KeyOf([&] { chain.front()->IsModified(); }), HyxTalvexInputError::InvalidSurface);

  // The failed round must leave no trace by which objects would count as told already, so now the
  // whole chain has to hear.
  modifications.heard.clear();
  chain.front()->IsModified();
  // The order doesn't matter here. Sorted tags match the chain because it was built from the
  // lowest tag up, and one told twice would still show as a duplicate.
  std::ranges::sort(modifications.heard);
  EXPECT_EQ(modifications.heard, TagsOf(chain));
}

TEST(Subscribers, OfACycleHearOfAChangeOnce) {
  for (const size_t length : {1, 3, 2000}) {
    SCOPED_TRACE(length);
    Model model;
    Follower* const first = AddFollower(model);
    std::vector<Node*> cycle{first};
    while (cycle.size() < length) cycle.push_back(AddFollower(model, cycle.back()));
    // Closes the cycle, and with a length of 1 the follower becomes its own support. Without a
    // stop at objects already told, the change would go round forever.
    first->Follow(cycle.back());
    Modifications modifications(model.factory);
    first->IsModified();
    std::ranges::sort(modifications.heard);
    EXPECT_EQ(modifications.heard, TagsOf(cycle));
    // Opens the cycle again, as its members would otherwise keep one another in use.
    first->Follow(nullptr);
  }
}

TEST(Subscribers, GetTheirSupportBackFromAStream) {
  Model model;
  HyxQelStream stream;
  const auto check = [&]<class Interface>(Interface* member, unsigned type) {
    SCOPED_TRACE(type);
    Follower* const follower = AddFollower(model);
    Node* const support = model.Add<NodeWith<Interface>>(type);
    // Passes the support in as it comes from the stream, and `member` is set to the matching
    // interface.
    follower->UnStreamData(stream, support->Interface(), member, Node::HyxSubscribe, "Support");
    EXPECT_EQ(member, support->Interface());
    EXPECT_EQ(SubscribersOf(support), TagsOf({follower}));
    // This support was never noted in the follower's own fields, so clearing the follower wouldn't
    // leave its ring.
    follower->SubscribeTo(nullptr, member, Node::HyxSubscribe);
  };
  check(None<HyxSetOfPoints>, HyxSetOfPointsType);
  check(None<HyxSubdivMesh>, HyxSubdivMeshType);
  check(None<HyxSubdivMeshGeo>, HyxSubdivMeshGeoType);
}

TEST(Subscribers, TakeNullFromAStreamButNoSupportOfAnotherType) {
  Model model;
  HyxQelStream stream;
  Follower* const follower = AddFollower(model);
  const auto errorFor = [&](auto* member) {
    // Null is a valid support and leaves the member null.
    follower->UnStreamData(stream, nullptr, member, Node::HyxSubscribe, "Support");
    const std::string error =
        ErrorOf([&] { follower->UnStreamData(stream, model.Point(), member, Node::HyxSubscribe, "Support"); });
    // The refused point must neither be stored nor have gained a subscriber.
    EXPECT_FALSE(member || follower->NextSubscriber());
    return error;
  };
  EXPECT_EQ(errorFor(None<HyxCurve>), "HyxGeoObInError");
  EXPECT_EQ(errorFor(None<HyxSurface>), "HyxGeoObInError");
  EXPECT_EQ(errorFor(None<HyxSetOfPoints>), fatal);
  EXPECT_EQ(errorFor(None<HyxSubdivMesh>), fatal);
  EXPECT_EQ(errorFor(None<HyxSubdivMeshGeo>), fatal);
}

TEST(RetainedEquations, StandInTheOrderOfTheirLastUse) {
  Model model;
  Follower* const a = AddFollower(model);
  Follower* const b = AddFollower(model);
  Follower* const c = AddFollower(model);
  Follower* const outsider = AddFollower(model);
  const auto add = &Node::AddRetainingEquationObject;
  const auto remove = &Node::RemoveRetainingEquationObject;
  // Asking with a geometry while the ring is empty puts it in, which is why the next call, with
  // `b`, still finds `a`.
  EXPECT_EQ(Node::GetFirstRetainingEquationObject(a), a);
  EXPECT_EQ(Node::GetFirstRetainingEquationObject(b), a);
  // Each row starts from the ring that the previous one left. Using a member again moves it to the
  // end, so that the first is the one unused for longest: with a, b, c in the ring, using `a`
  // gives b, c, a, and using `c` then gives b, a, c.
  for (const auto& [name, geometry, operation, ring] :
       std::vector<std::tuple<const char*, Node*, decltype(add), std::vector<Node*>>>{
           {"the only one again", a, add, {a}},
           {"a second", b, add, {a, b}},
           {"a third", c, add, {a, b, c}},
           {"the last again", c, add, {a, b, c}},
           {"the first again", a, add, {b, c, a}},
           {"the middle one again", c, add, {b, a, c}},
           {"one that takes no part", model.Add(), add, {b, a, c}},
           {"without one that isn't there", outsider, remove, {b, a, c}},
           {"without the first", b, remove, {a, c}},
           {"without the last", c, remove, {a}},
           {"without the only one", a, remove, {}},
           {"anew", c, add, {c}}}) {
    SCOPED_TRACE(name);
    (geometry->*operation)();
    // Stops at the first wrong ring, because the later rows build on it.
    ASSERT_EQ(Retaining(), TagsOf(ring));
  }
}

TEST(RetainedEquations, AreKeptAsTheProcessWantsIt) {
  Model model;
  // With 2, the answer depends on the geometry: a follower can join the ring and keeps its
  // equations, while a plain node can't and loses them.
  const struct {
    int setting;
    HyxQelEquationsDeleteMode mode, inRing, outside;
  } cases[] = {
      {0, HyxQelKeepEquations, HyxQelKeepEquations, HyxQelKeepEquations},
      {2, HyxQelKeepEquationsInRing, HyxQelKeepEquations, HyxQelDeleteEquations},
      {5, HyxQelDeleteEquations, HyxQelDeleteEquations, HyxQelDeleteEquations},
  };
  for (const auto& [setting, mode, inRing, outside] : cases) {
    SCOPED_TRACE(setting);
    const WithSetting variable(&HyxSettings::HyxQelEquationsDeleteMode, setting);
    EXPECT_EQ(HyxQelEquationsDelete(AddFollower(model)), inRing);
    EXPECT_EQ(HyxQelEquationsDelete(model.Add()), outside);
    // Returns the mode in force and leaves it undecided, so that the setting of the next row takes
    // effect.
    EXPECT_EQ(HyxQelEquationsDeleteSetMode(HyxQelEquationsUndecided), mode);
  }
  // Here the setting is gone again, and deletion is the default.
  EXPECT_EQ(HyxQelEquationsDeleteSetMode(HyxQelEquationsUndecided), HyxQelDeleteEquations);
}

TEST(Geometry, AnswersForTheFactoryOfItsMode) {
  Model model;
  const auto node = HyxKeep(model.Add());
  // A node is implicit until told otherwise, and so it first answers with the implicit factory.
  EXPECT_EQ(node->GetFactory(), model.factory->GetImplicitGeoFactory());
  node->SetExplicit();
  EXPECT_EQ(node->GetFactory(), model.factory);
  EXPECT_EQ(node->GetModelSize(), model.factory->GetModelSize());
  EXPECT_EQ(node->GetInfinite(), model.factory->GetInfinite());
  EXPECT_EQ(node->GetResolution(HyxResolutionC1), model.factory->GetResolution(HyxResolutionC1));

  model.factory->Remove(node->Interface());
  // After the removal there is no factory to ask, which raises an error instead of returning null.
  EXPECT_EQ(ErrorOf([&] { node->GetFactory(); }), fatal);
  EXPECT_EQ(ErrorOf([&] { node->GetInfinite(); }), fatal);
}

TEST(Geometry, MakesTwoKindsOfBoxOfItsBoundingBox) {
  struct Brick : Node {
    void GetBoundingBox(HyxMathBox& box) const override { box = {0, 2, 0, 4, 0, 6}; }
  };
  Model model;
  const HyxGeometry* const brick = model.Add<Brick>()->Interface();
  HyxMathAABB alongAxes;
  HyxMathOBB oriented;
  HyxMathOBBCloud cloud;
  EXPECT_EQ(brick->GetAdvancedBoundingBox(alongAxes), 0);
  EXPECT_EQ(std::pair(alongAxes.Box.Low.x, alongAxes.Box.High.z), std::pair(0.0, 6.0));
  EXPECT_EQ(brick->GetAdvancedBoundingBox(oriented), 0);
  // Derived from the box: the centre in y is (0 + 4) / 2 = 2, the half extent in z is (6 - 0) / 2
  // = 3.
  EXPECT_EQ(std::pair(oriented.Center.y, oriented.HalfExtents.z), std::pair(2.0, 3.0));
  // A cloud can't be made from a plain box, so the call fails with -1, in line with the answer
  // about availability below.
  EXPECT_EQ(brick->GetAdvancedBoundingBox(cloud), -1);
  EXPECT_TRUE(brick->IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxOBB));
  EXPECT_FALSE(brick->IsAdvancedBoundingBoxTypeAvailable(HyxMathAdvancedBoxOBBCloud));
}

TEST(Geometry, ThatStandsForAnotherHasItsBoxes) {
  struct Proxy : Node {
    explicit Proxy(HyxIQelObject* original) : original(original) {
      EmbedInterface<HyxGeometryAdapter<HyxGeometry, Proxy>>(this);
    }
    // Hands out the implementation of the original, so the box is found at the point's x of 7
    // though the proxy has no geometry of its own. The original is not owned and must outlive the
    // proxy.
    void* GetImplementQel(unsigned kind) const { return original->GetImplementQel(kind); }
    HyxIQelObject* original;
  };
  Model model;
  const HyxKept<Proxy> proxy(new Proxy(model.Point(7)));
  HyxMathAABB box;
  EXPECT_EQ(proxy->GetAdvancedBoundingBox(box), 0);
  EXPECT_EQ(box.Box.Low.x, 7);
}

TEST(TopologicalExtensions, AreAbsentAndReplaysKeepJournalsUnlessToldOtherwise) {
  typedef HyxGeometricalServicesToTopologicalExtensions Services;
  // Nothing in this test registers such services, so callers must be ready for null.
  EXPECT_FALSE(Services::GetServices());
  EXPECT_TRUE(Services::HyxQelReplayWithJournaling());
  const WithSetting without(&HyxSettings::HyxQelReplayNoJournaling, true);
  EXPECT_FALSE(Services::HyxQelReplayWithJournaling());
}
