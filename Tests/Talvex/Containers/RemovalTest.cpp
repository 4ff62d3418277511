/*
 * Checks how a container chains, lists and counts its objects, and what happens when one is
 * removed. Objects enter through a model and leave through the factory's Remove or the container's
 * RemovingObject, whose answer tells whether the object has gone. Several tests hook into a
 * removal, by subscribers or by a node's own clearing step, to record the order of events, to
 * interfere or to raise. Others look at the records a removal must update: persistent objects,
 * tags for the next save and the topology lists.
 */
#include "Containers.h"
#include "HyxQelDebugNeutral.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelWeakLink.h"

namespace containers {
namespace {

// Passes on only the Deleted notices. The function may be called more than once for one removal,
// and may itself remove the object.
struct Changes : HyxQelEventCallback {
  Changes(Model& model, std::function<void(HyxQelObject&)> onDeleted)
      : HyxQelEventCallback(model.factory), onDeleted(onDeleted) {}
  void Callback(HyxIQelUnknown* object, Notification notification) override {
    if (notification == Deleted) onDeleted(*object->IsQelKb());
  }
  std::function<void(HyxQelObject&)> onDeleted;
};

TEST(Container, ChainsObjectsInOrderOfArrivalAndEachOnce) {
  Model model, other;
  // `c` is made outside the model, so it enters only by the explicit Add below and gets the tag 3.
  Node *a = model.Add(), *b = model.Add(), *c = new Node;
  model.container->GetExplicitContainer()->Add(c, 1);
  // Adding an object again, adding null, or adding to another container what already has one
  // changes neither container.
  model.container->Add(b, 1);
  model.container->Add(nullptr, 1);
  other.container->Add(b, 1);
  EXPECT_EQ(TagsIn(model), (Tags{1, 2, 3}));
  EXPECT_EQ(model.container->GetObjectsCount(), 3u);
  EXPECT_EQ(other.container->GetObjectsCount(), 0u);
  // The chain is a ring: the last object leads back to the first, and an object left alone leads
  // to itself.
  EXPECT_EQ(c->Next(), a);
  EXPECT_EQ(a->Previous(), c);

  model.factory->Remove(a->Interface());
  EXPECT_EQ(model.container->GetFirstInternal(), b);
  model.factory->Remove(c->Interface());
  EXPECT_EQ(b->Next(), b);
  model.factory->Remove(b->Interface());
  EXPECT_EQ(model.container->GetFirstInternal(), nullptr);
  EXPECT_EQ(model.container->GetObjectsCount(), 0u);
  EXPECT_EQ(Node::alive, 0);
}

TEST(Container, ListsItsChildrenByModeAndType) {
  Model model, other;
  // The tags follow the calls: 1 is an implicit curve, 2 a point, 3 an explicit curve, 4 explicit
  // but no geometry, 5 an implicit surface.
  model.Add(HyxCurveType);
  model.Point();
  model.Add(HyxCurveType)->SetExplicit();
  model.Add(HyxNonGeometryType)->SetExplicit();
  model.Add(HyxSurfaceType);
  HyxRootContainerQel* const container = model.container->GetExplicitContainer();

  const struct {
    unsigned type;
    int all;
    Tags expected;
  } cases[] = {
      {HyxGeometryType, 0, {2, 3}},         // explicit ones only
      {HyxGeometryType, 1, {1, 2, 3, 5}},   // never what is no geometry
      {HyxCurveType, 0, {3}},
      {HyxCurveType, 1, {1, 3}},
      {HyxSurfaceType, 0, {}},
  };
  for (const auto& [type, all, expected] : cases) {
    Tags tags;
    // Null starts the walk, and each child is the place from which the next is sought. So a child
    // has to be in this container, and the checks below expect an error for one from elsewhere or
    // one removed.
    HyxGeometry* child = container->GetNextChild(nullptr, type, all);
    for (; child; child = container->GetNextChild(child, type, all)) tags.push_back(child->GetPersistentTag());
    EXPECT_EQ(tags, expected) << "type " << type << ", all " << all;
  }

  Capture errors(HyxQelOutput::GetErr());
  EXPECT_EQ(KeyOf([&] { container->GetNextChild(other.Point(), 1, 1); }), 666u);
  EXPECT_TRUE(Contains(errors.Take(), "***CurrentObject is not in this container***"));
  const auto removed = HyxKeep(model.Point());
  model.factory->Remove(removed.get());
  EXPECT_EQ(ErrorOf([&] { container->GetNextChild(removed.get(), 1, 1); }), "HyxFatalError");
}

TEST(Container, CountsAsModifiedByWhatComesAndGoesUnlessItIsLoading) {
  constexpr unsigned marks = HyxRootSharedDataQel::Modified | HyxRootSharedDataQel::DirtyForMeasure;
  static_assert(marks == 0x1000004);
  for (const bool isLoading : {false, true}) {
    Model model;
    if (isLoading) model.container->SetStartUnstream();
    // Reading also resets the status, so each check sees only what happened since the one before.
    const auto takeMarks = [&] { return std::exchange(model.shared->_Status, 0) & marks; };
    Node* const node = model.Add();
    EXPECT_EQ(takeMarks(), isLoading ? 0 : marks);
    model.factory->Remove(node->Interface());
    EXPECT_EQ(takeMarks(), isLoading ? 0 : marks);
  }
}

TEST(Container, ListsPersistentObjectsUntilTheyLeave) {
  const WithSetting listed(&HyxSettings::StorePersistentAndDynObject, true);
  Model model;
  Node *a = model.Add(), *b = model.Add(), *c = model.Add();
  for (Node* node : {a, b, c}) node->SetPersistent(1);
  model.container->InsertPersistentObject(a);
  // Together with the repeated insertion above, this leaves the list as it was: a, b, c. Once `b`
  // is removed, `a` leads to `c` and both counts are 2.
  model.container->RemovePersistentObject(a, /*keepPersistent*/ 1);
  model.factory->Remove(b->Interface());
  EXPECT_EQ(a->NextPersistent(), c);
  EXPECT_EQ(model.shared->_PersistentListCount, 2u);
  EXPECT_EQ(model.shared->_PersistentCount, 2);

  model.container->RemoveAllPersistentObjects();
  EXPECT_EQ(c->NextPersistent(), nullptr);
  EXPECT_EQ(model.shared->_PersistentListCount, 0u);
}

TEST(Removal, IgnoresWhatIsNotInTheFactory) {
  Model model, other;
  // Kept, so that the object can still be asked and passed in again after its removal.
  const auto removed = HyxKeep(model.Point());
  EXPECT_EQ(model.container->RemovingObject(removed.get()), 1);
  EXPECT_TRUE(removed->IsNull());
  // Null, an object already removed, one from another factory and the factory itself are each
  // answered with 0, and the other factory keeps its point.
  for (HyxIQelObject* object : std::vector<HyxIQelObject*>{nullptr, removed.get(), other.Point(), model.factory})
    EXPECT_EQ(model.container->RemovingObject(object), 0);
  EXPECT_EQ(TagsIn(other), Tags{1});
}

TEST(Removal, OfAnObjectInUseWaitsForItsLastHolder) {
  Model model;
  Node *support = model.Add(), *first = model.Add(), *second = model.Add();
  support->SetExplicit();
  first->LinkTo(support);
  second->LinkTo(support);

  // The answer 0 means not yet: the support stays for its two holders, but becomes implicit and
  // removable. It therefore goes by itself when the second holder goes, and not with the first.
  EXPECT_EQ(model.container->RemovingObject(support->Interface()), 0);
  EXPECT_TRUE(support->IsRemovable() && !support->IsExplicit());
  model.factory->Remove(first->Interface());
  EXPECT_EQ(TagsIn(model), (Tags{1, 3}));
  model.factory->Remove(second->Interface());
  EXPECT_EQ(Node::alive, 0);
}

TEST(Removal, TakesUnusedImplicitSupportsAlongOnlyWhenAsked) {
  for (const auto& [dependancies, left] : {std::pair(HyxGeoFactory::HyxKeepDependancies, Tags{1, 2, 3, 4, 5}),
                                           std::pair(HyxGeoFactory::HyxRemoveDependancies, Tags{3, 4, 5})}) {
    Model model;
    // `own` has the tag 2 and refers to 1. Then come explicitOne 3, common 4, neighbour 5 and top
    // 6. With dependencies removed, 2 and then 1 go along with the top; 3 stays because it is
    // explicit, and 4 because 5 still refers to it.
    Node* const own = AddChain(model, 2);
    Node *explicitOne = model.Add(), *common = model.Add(), *neighbour = model.Add(), *top = model.Add();
    explicitOne->SetExplicit();
    neighbour->LinkTo(common);
    for (Node* support : {own, explicitOne, common}) top->LinkTo(support);
    model.factory->Remove(top->Interface(), dependancies);
    EXPECT_EQ(TagsIn(model), left);
  }
}

TEST(Removal, FollowsAChainDeeperThanTheStack) {
  Model model;
  // The object made last is the one without a user, and each removal frees the next of 100,000. A
  // call nested for each link would exhaust the stack.
  model.factory->Remove(AddChain(model, 100'000)->Interface(), HyxGeoFactory::HyxRemoveDependancies);
  EXPECT_EQ(model.container->GetObjectsCount(), 0u);
  EXPECT_EQ(Node::alive, 0);
}

TEST(Removal, OfADeepChainIsFinishedBeforeAForeignErrorGoesOn) {
  struct Failing : Node {
    void Clear() override {
      // The links are let go before the error is raised, so the support below has lost its holder
      // and can follow.
      Node::Clear();
      RaiseForeignError();
    }
  };
  Model model;
  Node* top = model.Add<Failing>();
  // All 2001 objects raise while they are cleared, yet none may stay behind, and the caller sees a
  // single error at the end.
  for (int i = 0; i < 2000; ++i) {
    Node* const holder = model.Add<Failing>();
    holder->LinkTo(top);
    top = holder;
  }
  EXPECT_THROW(model.factory->Remove(top->Interface(), HyxGeoFactory::HyxRemoveDependancies), std::runtime_error);
  EXPECT_EQ(Node::alive, 0);
}

TEST(Removal, TellsSubscribersThenClearsThenTellsTheTracker) {
  Model model;
  Log log;
  const Changes changes(model, [&](HyxQelObject&) { log.push_back("deleted"); });
  // Asks the object itself: a subscriber must be told while the object is not yet marked as
  // removed.
  const Departures departures(
      model, [&](HyxQelObject& object) { log.push_back(object.IsRemoved() ? "too late" : "leaving"); });
  const Tracking tracking([&](const HyxQelFactoriesNotif& notice) {
    log.push_back(notice.GetKind() == notice.Removed ? "tracked" : "other");
  });

  // An implicit object leaves without a Deleted notice, a visible one with a single notice, and an
  // explicit one with two. The order of the remaining steps is the same for all three.
  const struct {
    const char* name;
    void (*prepare)(Node&);
    Log expected;
  } cases[] = {
      {"implicit", [](Node&) {}, {"leaving", "clear", "tracked"}},
      {"visible", [](Node& node) { node.SetNQelVisible(1); }, {"deleted", "leaving", "clear", "tracked"}},
      {"explicit", [](Node& node) { node.SetExplicit(); }, {"deleted", "deleted", "leaving", "clear", "tracked"}}};
  for (const auto& [name, prepare, expected] : cases) {
    Node* const node = model.Add();
    prepare(*node);
    node->beforeClear = [&] { log.push_back("clear"); };
    // Drops what making and preparing the node have logged, so that only the removal is compared.
    log.clear();
    model.factory->Remove(node->Interface());
    EXPECT_EQ(log, expected) << name;
  }
}

TEST(Removal, MayBeDoneOrPreventedByASubscriber) {
  Model model;
  {
    bool isFirst = true;
    const Changes remover(model, [&](HyxQelObject& object) {
      // The removal in here sends the notice again, as the object is explicit. The flag stops the
      // listener from removing it a second time. The outer call goes on with an object that has
      // already gone and must still answer 1.
      if (std::exchange(isFirst, false)) model.factory->Remove(static_cast<Node&>(object).Interface());
    });
    Node* const node = model.Add();
    node->SetExplicit();
    EXPECT_EQ(model.container->RemovingObject(node->Interface()), 1);
    EXPECT_EQ(Node::alive, 0);
  }
  Node *holder = model.Add(), *node = model.Add();
  // The node gains a user at the last moment. The removal must notice this after telling its
  // subscribers, and then leaves the node in place but removable.
  const Departures keeper(model, [&](HyxQelObject&) { holder->LinkTo(node); });
  EXPECT_EQ(model.container->RemovingObject(node->Interface()), 0);
  EXPECT_TRUE(node->IsRemovable() && !node->IsRemoved());
}

TEST(Removal, ReportsAnObjectThatFailsToClearAndRemovesIt) {
  Model model;
  const auto removeFailing = [&] {
    Node* const node = model.Add();
    // An error of the library's own is reported and does not stop the removal, so the answer is
    // still 1.
    node->beforeClear = RaiseOwnError;
    EXPECT_EQ(model.container->RemovingObject(node->Interface()), 1);
    EXPECT_EQ(Node::alive, 0);
  };
  Capture out(HyxQelOutput::GetOut());
  removeFailing();
  EXPECT_EQ(out.Take(), "<** HyxQelContainer::RemovingObject() Error when Clearing tag #1\n");

  // While this output is captured the message goes here instead, and the ordinary output stays
  // empty.
  Capture harness(HyxQelOutput::GetYbo());
  removeFailing();
  EXPECT_TRUE(harness.Take().starts_with("<** HyxQelContainer::RemovingObject() Error when Clearing "));
  EXPECT_EQ(out.Take(), "");
}

TEST(Removal, ForeignErrorLeavesTheFactoryUnlockedAndUpwardLinksChecked) {
  // The thread mode holds for the whole process, so it is changed in one of its own.
  InNewProcess({}, [] {
    struct : HyxQelDebugNeutral {
      // Answers the former setting, which allows the container to put it back after the removal.
      int DoCheckUpwardLinksTemporaryChange(int on) override { return std::exchange(isChecking, on); }
      int isChecking = 1;
    } services;
    const SeveralThreads threads;
    // Made by hand without a model, so the test has to empty and release it itself at the end.
    auto* const container = new HyxRootContainerQel(nullptr, HyxQelImplicit, HyxQelScaleNone);
    Cell* const cell = new Cell;
    container->Add(cell, 1);
    cell->beforeClear = [&] {
      // The check is off while the cell is cleared, and the foreign error must not prevent its
      // return to 1.
      EXPECT_EQ(services.isChecking, 0);
      RaiseForeignError();
    };
    EXPECT_THROW(container->RemovingObject(cell->Interface()), std::runtime_error);
    EXPECT_EQ(services.isChecking, 1);
    EXPECT_EQ(Node::alive, 0);
    // Run joins its thread before it returns, so a lock left behind would hang the test here. One
    // left by this thread might go unnoticed if the call came from this same thread.
    threads.Run(1, [&](int) { container->Add(new Node, 1); });   // would wait for a lock that is still held
    container->RemoveAllContents(/*closing*/ 1);
    container->Release();
  });
}

TEST(Removal, KeepsTheTagsOfSavedObjectsForTheNextSave) {
  Model model;
  ASSERT_TRUE(model.container->StartIncrementalStream() && model.container->StartIncrementalPersistencyManagement());
  Node *fresh = model.Add(), *loaded = model.Add(), *saved = model.Add();
  // `loaded` has the tag 2 and counts as coming from a document; `saved` has the tag 3 and counts
  // as written by an incremental save. `fresh` with the tag 1 was never stored, so no record of it
  // is needed.
  loaded->SetStartUnstream();
  saved->SetDifferentialSaved();
  saved->SetExplicit();
  for (Node* node : {fresh, loaded, saved}) model.factory->Remove(node->Interface());

  const HyxRawCollHyxULONG32& removed = *model.shared->_RemovedTags;
  ASSERT_EQ(removed.Size(), 2);
  // This collection counts from 1.
  EXPECT_EQ((Tags{removed[1], removed[2]}), (Tags{2, 3}));
  const HyxQelIncrementalStreamGlobalData& incremental = *model.container->GetIncrementalGlobalData();
  // Only the incrementally saved object is listed here, and its tag no longer leads to an object.
  ASSERT_EQ(incremental.GetNumberOfDeletedObjects(), 1);
  EXPECT_EQ(incremental.GetDeletedTag(1), 3u);
  EXPECT_EQ(incremental.GetObject(3), nullptr);
}

TEST(Removal, TakesACellOutOfWhatTopologyKeeps) {
  struct WeakLinks : HyxQelWeakLink {
    using HyxQelWeakLink::HyxQelWeakLink;
    void ObjectLeaves(HyxQelObject* object, int) override { left.push_back(object->GetPersistentTag()); }
    Tags left;
  };
  Model model;
  auto* const links = new WeakLinks(model.container->GetExplicitContainer());
  // A container takes one such keeper. The second is refused although the first was given the
  // container by way of GetExplicitContainer.
  EXPECT_EQ(ErrorOf([&] { WeakLinks second(model.container); }), "HyxFatalError");
  Cell *plain = model.Add<Cell>(), *linked = model.Add<Cell>();
  linked->isWeaklyReferenced = true;
  model.container->ObjectWithLyingOn(linked);
  model.Add();
  // The plain node added last is no cell and does not count.
  EXPECT_EQ(model.container->GetTopologyCount(), 2u);

  for (Cell* cell : {plain, linked}) model.factory->Remove(cell->Interface());
  // Only the cell that says it is weakly referenced is announced; the other leaves silently.
  EXPECT_EQ(links->left, Tags{2});
  EXPECT_EQ(model.container->GetTopologyCount(), 0u);
  EXPECT_EQ(model.shared->_LyingOn->Size(), 0);

  // Deleting the keeper frees its place, so a new one is accepted.
  delete links;
  new WeakLinks(model.container);   // ends with the factory
}

}
}
