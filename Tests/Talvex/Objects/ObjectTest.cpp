/*
 * Follows single Talvex objects from creation to their end and checks what they can be asked at
 * each stage. It covers the factory an object belongs to, the way between interface and
 * implementation, the dynamic data and extensions it carries, and the hash tables that hold it.
 * Objects filed in a model are set against loose ones, removed ones and those of a second model,
 * since the same call often succeeds for one and fails for another. Objects that are inspected
 * after their removal are kept alive by a HyxKept holder.
 */
#include "HyxCartesianPoint.h"
#include "HyxHashTab.h"
#include "HyxQelDynObject.h"
#include "HyxQelObjectHashTable.h"
#include "HyxTalvexError.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

// An extension that is found by its counter of the living.
class Cache : public HyxQelExclusive {
public:
  // The counter is held by reference and written again by the destructor, so it must outlive the
  // cache. Its address is also the key under which the extension is found.
  explicit Cache(int& alive) : _alive(alive) { ++_alive; }
  ~Cache() override { --_alive; }
  void* GetMeta() override { return &_alive; }

private:
  int& _alive;
};

// A second interface of an object, outside it and owned by it.
HyxGeometry* SecondInterfaceOf(Node* node) { return new HyxGeometryAdapter<HyxGeometry, Node>(node); }

}

TEST(ObjectPlace, IsTheFactoryOfTheModeAskedForUntilItIsRemoved) {
  Model model;
  // Without this hold the point could not be asked anything after its removal below.
  const auto point = HyxKeep(model.Point());
  EXPECT_EQ(point->GetContainer(1, HyxQelExplicit), model.factory);
  EXPECT_EQ(model.Add()->GetContainer(1, HyxQelExplicit), model.factory);
  EXPECT_EQ(point->GetContainer(1, HyxQelImplicit), model.factory->GetImplicitGeoFactory());
  EXPECT_EQ(HyxQel_WeakAddRef_To_ModelReference(point->IsQelKb()), point->IsQelKb());
  EXPECT_FALSE(point->IsImplementQelRemoved(HyxPointType));
  // The answer is also true for a living object that is not of the type asked for, so it does not
  // by itself prove removal.
  EXPECT_TRUE(point->IsImplementQelRemoved(HyxCurveType));

  model.factory->Remove(point.get());
  // With 0 as first argument a missing container gives null; with 1 it raises an error.
  EXPECT_EQ(point->GetContainer(0, HyxQelExplicit), nullptr);
  EXPECT_EQ(KeyOf([&] { point->GetContainer(1, HyxQelExplicit); }), HyxTalvexInputError::ObjectCannotBeReferredTo);
  EXPECT_EQ(HyxQel_WeakAddRef_To_ModelReference(point->IsQelKb()), nullptr);
  EXPECT_TRUE(point->IsImplementQelRemoved(HyxPointType));
}

TEST(ObjectPlace, ReachesOnlyObjectsOfItsOwnFactory) {
  Model model, other;
  Node* const node = model.Add();
  HyxCartesianPoint* const point = model.Point();
  // Belongs to no factory, which makes it a stranger to every object.
  const HyxKept<Node> loose(new Node);
  EXPECT_EQ(node->GetImplQel(point), point->IsQelKb());
  EXPECT_EQ(node->GetImplQel(model.factory), model.factory->IsQelKb());
  EXPECT_EQ(model.factory->IsQelKb()->GetImplQel(point), point->IsQelKb());
  EXPECT_EQ(node->GetImplQel(nullptr), nullptr);
  for (const HyxIQelObject* stranger : std::vector<HyxIQelObject*>{other.Point(), other.factory, loose->Interface()})
    EXPECT_EQ(KeyOf([&] { node->GetImplQel(stranger); }), HyxTalvexInputError::ObjectCannotBeReferredTo)
        << stranger->IsA();
  // Even the way to itself is refused, because a loose node has no factory to share.
  EXPECT_EQ(KeyOf([&] { loose->GetImplQel(loose->Interface()); }), HyxTalvexInputError::ObjectCannotBeReferredTo);
}

TEST(ObjectBehindAnInterface, IsSecureOnlyWhenAliveAndOfTheKind) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  const auto removed = HyxKeep(model.Point());
  model.factory->Remove(removed.get());
  const HyxKept<Node> loose(new Node(HyxPointType));
  EXPECT_EQ(HyxQelObject::GetSecureImpl(point, __FILE__, __LINE__, HyxPointType), point->IsQelKb());
  // Apart from the first row, the cases ask for any type, so it is not the type that makes them
  // fail.
  const std::tuple<const char*, HyxIQelObject*, unsigned> cases[] = {
      {"other kind", point, HyxCurveType},
      {"removed", removed.get(), HyxQelObject::AnyType},
      {"loose", loose->Interface(), HyxQelObject::AnyType},
      {"factory", model.factory, HyxQelObject::AnyType},
      {"null", nullptr, HyxQelObject::AnyType},
  };
  for (const auto& [name, interface, type] : cases) {
    const auto ask = std::bind(HyxQelObject::GetSecureImpl, interface, __FILE__, __LINE__, type);
    EXPECT_EQ(ErrorOf(ask), "HyxFatalError") << name;
  }
}

TEST(ObjectBehindAnInterface, LeadsBackToTheInterfaceInsideIt) {
  Model model;
  Node* const node = model.Add();
  // The adapter lies outside the node, yet the answer is the interface inside it. A factory or
  // null gives null instead of an error.
  EXPECT_EQ(HyxQelObject::HyxQelNativeInterfaceImpl(SecondInterfaceOf(node)), node->Interface());
  EXPECT_EQ(HyxQelObject::HyxQelNativeInterfaceImpl(model.factory), nullptr);
  EXPECT_EQ(HyxQelObject::HyxQelNativeInterfaceImpl(nullptr), nullptr);
}

TEST(ObjectLife, AnotherOfItsTypeIsFiledInTheFactoryGiven) {
  Model model, other;
  // The new object is filed in the factory given, not in that of its model, and it starts out
  // implicit.
  HyxQelObject* const made = model.Point(5)->IsQelKb()->CreateOfSameType(other.factory);
  EXPECT_EQ(other.factory->FindObjectFromTag(made->GetPersistentTag(), HyxCartesianPointType), made->GetInterface());
  EXPECT_FALSE(made->IsExplicit());
  EXPECT_EQ(ErrorOf([&] { made->CreateOfSameType(nullptr); }), "HyxFatalError");
}

TEST(ObjectLife, SelfDestructionEndsOnlyWhatIsNeitherFiledNorReferredTo) {
  Model model;
  Node *const filed = model.Add(), *const loose = new Node;
  // Taken after both nodes exist, so the end of the loose one must show as before - 1.
  const int before = Node::alive;
  loose->AddReference(nullptr);
  // One is protected by being filed in the factory, the other by its reference, so neither may end
  // here.
  for (Node* node : {filed, loose}) {
    node->SelfDestruction();
    EXPECT_FALSE(node->IsRemoved());
  }
  loose->ReleaseReference(nullptr, 0, nullptr);
  // Kept so that IsRemoved() can still be asked. The memory goes only when held is reset.
  auto held = HyxKeep(loose);
  loose->SelfDestruction();
  EXPECT_TRUE(loose->IsRemoved());
  held.reset();
  EXPECT_EQ(Node::alive, before - 1);
}

TEST(DynamicData, StaysExactlyWhileSomethingNeedsIt) {
  struct Item {
    const char* name;
    std::function<void(Node&)> give, take;
  };
  // Declared before the model, so that caches still exists when the model and its nodes are
  // destroyed.
  int value = 0, caches = 0;
  auto* const topology = reinterpret_cast<HyxVdTopology*>(&value);   // never read
  const Item items[] = {
      {"colour", [](Node& node) { node.PutRed(0, 0); }, [](Node& node) { node.ResetColor(0); }},
      {"attribute", [&](Node& node) { node.PutAttribute(1, &value, sizeof value, 0); },
       [](Node& node) { node.DeleteAttribute(1); }},
      {"visible", [](Node& node) { node.SetNQelVisible(1); }, [](Node& node) { node.SetNQelVisible(0); }},
      {"topological link", [&](Node& node) { Node::AddStrongTopoLink(node.Interface(), topology); },
       [&](Node& node) { Node::DelStrongTopoLink(node.Interface(), topology); }},
      {"saved", &Node::SetDifferentialSaved,
       [](Node& node) {
         // The two resets are not relied on to free the data, so that is asked for explicitly once
         // both are done.
         node.ResetIncrementallySaved();
         node.ResetDiff();
         node.FreeIfUselessDynObject();
       }},
      {"extension", [&](Node& node) { node.ExtensionAdd(new Cache(caches)); },
       [&](Node& node) {
         // The address of the counter is the key that Cache returns from GetMeta().
         node.RetrieveDynObject()->GetOwner()->ReleaseByMeta(&caches);
         node.FreeIfUselessDynObject();
       }},
  };
  Model model;
  // Six items in ordered pairs make 30 nodes. Each pair has two things sharing the dynamic data,
  // and each item gets to leave both first and last.
  for (const Item& first : items) {
    for (const Item& last : items) {
      if (&first == &last) continue;
      SCOPED_TRACE(testing::Message() << first.name << " goes before " << last.name);
      Node& node = *model.Add();
      first.give(node);
      last.give(node);
      first.take(node);
      // Has to stop the test on failure, because taking away an extension goes through this
      // pointer.
      ASSERT_TRUE(node.RetrieveDynObject());
      last.take(node);
      EXPECT_EQ(node.RetrieveDynObject(), nullptr);
    }
  }
}

TEST(DynamicData, IsMadeOnceAndCountsInTheObjectsMemory) {
  const HyxKept<Node> node(new Node);
  // Without dynamic data the estimate is just the size of the node itself.
  EXPECT_EQ(node->GetEstimatedMemoryBytes(), sizeof(Node));
  EXPECT_TRUE(node->DynObjectIsUseless());
  HyxQelDynObject* const data = node->CreateDynObject();
  // Existing data must not be replaced, not even by the very same data, as the next check shows.
  EXPECT_EQ(ErrorOf([&] { node->CreateDynObject(); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { node->SetDynObject(data); }), "HyxFatalError");
  EXPECT_EQ(node->GetDynamicMemoryBytes(), sizeof *data);
  int value = 0;
  node->PutAttribute(1, &value, sizeof value, 0);
  EXPECT_GT(node->GetDynamicMemoryBytes(), sizeof *data);
}

TEST(ObjectExtension, IsFoundByItsKeyKnowsItsObjectAndEndsWithIt) {
  Model model;
  int alive = 0, otherKey = 0;
  HyxCartesianPoint* const point = model.Point();
  EXPECT_EQ(point->IsQelKb()->ExtensionSearchByMeta(&alive), nullptr);
  auto* const cache = new Cache(alive);
  // Before it is added, the extension has no owner and so no object to name.
  EXPECT_EQ(HyxQelObject::ExtensionGetHyxIQelObject(cache), nullptr);
  point->IsQelKb()->ExtensionAdd(cache);
  EXPECT_EQ(point->IsQelKb()->ExtensionSearchByMeta(&alive), cache);
  EXPECT_EQ(point->IsQelKb()->ExtensionSearchByMeta(&otherKey), nullptr);
  EXPECT_EQ(HyxQelObject::ExtensionGetHyxIQelObject(cache), point);
  // Removing the point ends its extension at once, without waiting for the model to close.
  model.factory->Remove(point);
  EXPECT_EQ(alive, 0);

  auto* const ofFactory = new Cache(alive);
  // This owner belongs to the factory and not to an object, so no interface can be given for the
  // extension.
  HyxQelExclusive::SetOwner(ofFactory, model.shared);
  EXPECT_EQ(HyxQelObject::ExtensionGetHyxIQelObject(ofFactory), nullptr);
  // Locals are destroyed in reverse order, so alive would go before the model. Closing now lets
  // the cache end while its counter still exists.
  model.Close();
}

TEST(ObjectExtension, IsReleasedOnceEvenWhenSomebodyElseHoldsIt) {
  Model model;
  int alive = 0;
  Node* const node = model.Add();
  auto* const cache = new Cache(alive);
  node->ExtensionAdd(cache);
  // A second holder, so the cache outlives its release by the owner.
  cache->AddRef(&model);
  HyxQelObjectOwner* const owner = node->RetrieveDynObject()->GetOwner();
  EXPECT_EQ(owner->ReleaseByMeta(&alive), 1);
  // The extension is no longer found under its key, although it is still alive.
  EXPECT_EQ(owner->ReleaseByMeta(&alive), 0);
  model.Close();
  // If closing released the cache again, the holder's share would be used up. The test stops here
  // in that case instead of touching a dead object.
  ASSERT_EQ(alive, 1);
  cache->Release(&model);
  EXPECT_EQ(alive, 0);
}

TEST(ObjectHashTable, FindsByTagAndTellsObjectsOfOneTagApart) {
  Model model, other;
  HyxQelObject* const first = model.Point()->IsQelKb();
  HyxQelObject* const second = model.Point()->IsQelKb();
  HyxQelObject* const namesake = other.Point()->IsQelKb();
  // The first points of two models carry the same tag and so hash alike, which the checks below
  // depend on.
  ASSERT_EQ(HashKeyHyxQelObject(first), HashKeyHyxQelObject(namesake));
  EXPECT_EQ(HashKeyHyxQelObject(nullptr), 0u);
  for (HyxQelObjectHashTable table :
       {HyxQelObjectHashTable(), HyxQelObjectHashTable(HashKeyHyxQelObject, CompareHyxQelObject, 1)}) {
    table.Insert(first);
    table.Insert(second);
    // Inserting the same object again adds nothing, so the size stays at 2.
    table.Insert(first);
    EXPECT_EQ(table.Size(), 2);
    EXPECT_EQ(table.KeyLocate(second->GetPersistentTag()), second);
    // A shared tag is not enough: the comparison must tell the two objects apart. Once first is
    // removed, the same tag leads to namesake.
    EXPECT_EQ(table.Locate(namesake), nullptr);
    table.Insert(namesake);
    table.Remove(first);
    EXPECT_EQ(table.KeyLocate(first->GetPersistentTag()), namesake);
  }
}

TEST(TypedHashTable, TakesTwoInterfacesOfOneObjectForTheSame) {
  Model model;
  Node* const node = model.Add();
  HyxGeometry* const second = SecondInterfaceOf(node);
  HyxHashTabHyxIQelUnknown table(HashKeyHyxIQelUnknown, CompareHyxIQelUnknown);
  EXPECT_EQ(table.Insert(node->Interface()), 1);
  // 0 means that nothing was added, because the node is already present through its own interface.
  EXPECT_EQ(table.Insert(second), 0);
  EXPECT_EQ(table.Insert(model.factory), 1);
  EXPECT_EQ(table.Locate(model.Point()), nullptr);

  const HyxHashTabHyxIQelUnknown copy = table;
  EXPECT_TRUE(copy == table);
  // Found through the second interface, but the element returned is the one that was stored. The
  // copy made before keeps its own entry.
  EXPECT_EQ(table.Remove(second), node->Interface());
  EXPECT_TRUE(copy != table);
  EXPECT_EQ(copy.Locate(second), node->Interface());
  EXPECT_EQ(ErrorOf([] { HashKeyHyxIQelUnknown(nullptr); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { CompareHyxIQelUnknown(second, nullptr); }), "HyxFatalError");
}

TEST(TypedHashTable, DeletesItsElementsWhenAskedTo) {
  int alive = 0;
  // The constant hash makes all elements collide, so only the comparison separates them. It
  // returns nonzero for different elements, hence the != on the pointers.
  HyxHashTab<Cache> table([](Cache*) { return 7u; }, [](Cache* a, Cache* b) { return a != b; });
  for (int i = 0; i < 3; ++i) table.Insert(new Cache(alive));
  table.ApplyDelete();
  EXPECT_EQ(alive, 0);
  EXPECT_EQ(table.Size(), 0);
}
