/*
 * Checks how Talvex objects hold one another and what happens to them when the last hold goes.
 * References, uses, topological links and links found by walking are counted or listed in turn,
 * then weak links to a container and chained reframe answers. A test usually fills a Model with
 * nodes, notes the counts it starts from, and compares later answers with those instead of with
 * fixed numbers. Calls that must fail run through ErrorOf, KeyOf or Caught, and the counts are
 * often read again afterwards to show that the refused call changed nothing.
 */
#include "HyxCartesianPoint.h"
#include "HyxListOfHyxGeometries.h"
#include "HyxQelAttrReframeDesignLimits.h"
#include "HyxQelAttributeLinks.h"
#include "HyxQelWeakLink.h"
#include "HyxTalvexError.h"
#include "Talvex/Capture.h"
#include "Talvex/Linked.h"
#include <gtest/gtest.h>

namespace {

// Compared with the answers of ErrorOf, which are names; KeyOf is compared with numeric error keys
// instead.
constexpr const char* fatal = "HyxFatalError";

// Stands for an object of another library, of which only the address counts.
template <class T> T* Some() {
  // Each T gets a buffer of its own, and repeated calls give the same address, so a link can be
  // added and later deleted through the same pointer. The strictest alignment makes the cast suit
  // ordinary types.
  alignas(std::max_align_t) static char something[64];
  return reinterpret_cast<T*>(something);
}

// Adding zero uses changes nothing and returns the present count, so this can be called between
// steps.
unsigned long UsesOf(Node* node) { return node->QelAddRef(0); }

Tags LinksOf(Node* node, HyxQelLinkType type) {
  HyxListPtrHyxIQelObject links;
  // If GetLinks appended to the list instead of replacing it, the node's own tag would show up in
  // the answer.
  links.Append(node->Interface());   // to be replaced
  node->Interface()->GetLinks(links, type);
  return TagsOf(links);
}

// Lists whatever it is told to, without holding it.
struct Careless : Node {
  // Null entries and duplicates in listed are passed on as they are, so the caller has to cope
  // with them. When fails is set, the error leaves before links is touched.
  void GetLinksQel(HyxListPtrHyxIQelObject& links, HyxQelLinkType, HyxRawCollint*, HyxListValHyxString*) override {
    if (fails) HyxTalvexInputError::Raise(HyxTalvexInputError::InvalidSurface);
    links = ListOf(listed);
  }
  std::vector<Node*> listed;
  bool fails = false;
};

}

TEST(References, AreCountedBeyondWhatTheFlagsHold) {
  Model model;
  Node* const node = model.Add();
  const unsigned long uses = UsesOf(node);
  // A failed ASSERT inside the lambda leaves only the lambda, so the loops below carry on with the
  // next count.
  const auto expectCount = [&](unsigned answer, unsigned count) {
    ASSERT_EQ(answer, count);
    ASSERT_EQ(node->Interface()->GetUseCount(HyxQelInternalReferences), count);
    // Each reference is also one use of the node, so both numbers rise and fall together.
    ASSERT_EQ(UsesOf(node), uses + count);
    // Up to 1022 references need no dynamic data. The 1023rd creates it, and falling from 1023 to
    // 1022 must free it again.
    ASSERT_EQ(node->RetrieveDynObject() != nullptr, count >= 1023) << count;
    ASSERT_FALSE(node->IsExplicit());   // the flag next to the count
  };
  // Going to 1100 and back crosses the limit of 1023 in both directions, with each step checked.
  for (unsigned count = 1; count <= 1100; ++count) expectCount(node->AddReference(nullptr), count);
  for (int count = 1099; count >= 0; --count) expectCount(node->ReleaseReference(nullptr, 0, nullptr), count);
  EXPECT_EQ(ErrorOf([&] { node->ReleaseReference(nullptr, 0, nullptr); }), fatal);
}

TEST(References, ALargeCountSharesTheDynamicDataWithAColour) {
  Model model;
  Node* const node = model.Add();
  // Exactly as many references as it takes to move the count into the dynamic data.
  for (int i = 0; i < 1023; ++i) node->AddReference(nullptr);
  node->PutColor(1, 2, 3, 0);
  node->ResetColor(0);
  // The colour is gone, but the count still lives in the dynamic data. Freeing it here would lose
  // all 1023 references.
  node->FreeIfUselessDynObject();
  EXPECT_EQ(node->GetTrueUseCount(), 1023u);

  node->PutColor(1, 2, 3, 0);
  // The other way round: the count leaves the dynamic data first, and the colour must survive
  // that.
  for (int i = 0; i < 1023; ++i) node->ReleaseReference(nullptr, 0, nullptr);
  EXPECT_TRUE(node->HasColor());
}

TEST(References, TheLastOneTakesAnImplicitObjectAlongWhenThatIsWanted) {
  struct Case {
    const char* name;
    HyxQelMode mode;
    bool isRemovable;
    HyxQelWhenRemoved when;
    // goes is 0 or 1, so it serves both as the expected value of removed and as the number of
    // nodes that disappear.
    unsigned char removeIfUnused, goes;
  };
  // Each row differs in what decides the outcome. An unused implicit node goes if it is removable
  // or if all unused ones are to go, but stays when removeIfUnused is 0 or when it is explicit.
  for (const Case& c : {Case{"removable", HyxQelImplicit, true, HyxQelRemoveRemovable, 1, 1},
                        Case{"not removable", HyxQelImplicit, false, HyxQelRemoveRemovable, 1, 0},
                        Case{"all unused ones go", HyxQelImplicit, false, HyxQelRemoveUnused, 1, 1},
                        Case{"not asked for", HyxQelImplicit, true, HyxQelRemoveUnused, 0, 0},
                        Case{"explicit", HyxQelExplicit, true, HyxQelRemoveUnused, 1, 0}}) {
    SCOPED_TRACE(c.name);
    Model model;
    Node* const node = model.Add();
    const int alive = Node::alive;
    node->SetMode(c.mode);
    node->SetRemovable(c.isRemovable);
    // With two references, the first release leaves one behind and must remove nothing, whatever
    // the case says.
    node->AddReference(nullptr);
    node->AddReference(nullptr);

    // The setting is static and so outlives this round. The former value is kept and put back at
    // the end of the loop body, where the call also confirms which value was in force.
    const HyxQelWhenRemoved former = HyxQelObject::SetReleaseReference(c.when);
    // Neither 0 nor 1, so the checks below fail if the release does not write its answer.
    unsigned char removed = 9;
    EXPECT_EQ(node->ReleaseReference(nullptr, c.removeIfUnused, &removed), 1u);
    EXPECT_EQ(removed, 0);
    // The node may be gone after this call, so from here on only the counter Node::alive is
    // consulted.
    EXPECT_EQ(node->ReleaseReference(nullptr, c.removeIfUnused, &removed), 0u);
    EXPECT_EQ(removed, c.goes);
    EXPECT_EQ(Node::alive, alive - c.goes);
    EXPECT_EQ(HyxQelObject::SetReleaseReference(former), c.when);
  }
}

TEST(References, RemovingOneMarksTheObjectOnlyWhenItIsTheLast) {
  Model model;
  Node* const node = model.Add();
  unsigned count;
  // The new count comes back through the second argument. Three increments and one decrement leave
  // two references for the steps below.
  HyxQelSpecialAccess::IncUseCount(node->Interface(), count);
  HyxQelSpecialAccess::IncUseCount(node->Interface(), count);
  HyxQelSpecialAccess::IncUseCount(node->Interface(), count);
  EXPECT_EQ(count, 3u);
  HyxQelSpecialAccess::DecUseCount(node->Interface(), count, 1, nullptr);
  EXPECT_EQ(count, 2u);

  EXPECT_EQ(node->RemoveReference(nullptr), 1u);
  EXPECT_FALSE(node->IsRemovable());
  // Reaching zero takes the node out of the container, so it is not touched again afterwards.
  EXPECT_EQ(node->RemoveReference(nullptr), 0u);
  EXPECT_EQ(model.container->GetObjectsCount(), 0u);
}

TEST(References, AreRefusedToAnotherFactoryAndOnARemovedObject) {
  Model model, other;
  // Kept by the test, so that the node can still be asked after its removal from the factory.
  const auto node = HyxKeep(model.Add());
  const unsigned long uses = UsesOf(node.get());
  EXPECT_EQ(KeyOf([&] { node->AddReference(other.Point()); }), HyxTalvexInputError::ObjectCannotBeReferredTo);
  EXPECT_EQ(node->GetTrueUseCount(), 0u);
  // A refused reference must leave neither a reference nor a use behind.
  EXPECT_EQ(UsesOf(node.get()), uses);

  model.factory->Remove(node->Interface());
  EXPECT_EQ(ErrorOf([&] { node->AddReference(nullptr); }), fatal);
}

TEST(References, OfAnAttributeAreCountedByTheContainerToo) {
  Model model;
  Node *const carrier = model.Add(), *const marked = model.Add();
  // Both links lead to the same object and are counted separately, which makes two references.
  auto* const bookmark = new Bookmark{marked, marked};
  carrier->PutAttribute(bookmark);
  EXPECT_EQ(marked->GetTrueUseCount(), 2u);
  EXPECT_EQ(model.container->QelGlobalAddRef_GetUseCount(marked->Interface()), 2u);

  // Removal does not take the object out while the bookmark refers to it: carrier and marked still
  // make two. Releasing the bookmark drops both links at once, and only the carrier remains.
  model.factory->Remove(marked->Interface());
  EXPECT_EQ(model.container->GetObjectsCount(), 2u);
  carrier->ReleaseAttribute(bookmark);
  EXPECT_EQ(model.container->GetObjectsCount(), 1u);
  EXPECT_EQ(HyxQelAddAttributeLink(nullptr), -1);
  EXPECT_EQ(HyxQelReleaseAttributeLink(nullptr), -1);
}

TEST(References, OfACopiedAttributeAreItsOwn) {
  Model model;
  Node *const carrier = model.Add(), *const first = model.Add(), *const second = model.Add();
  auto* const original = new Bookmark{first, second};
  // Copying must add references of its own for both targets. Otherwise removing a link from the
  // copy would take away one that the original counts on.
  auto* const copy = new Bookmark(*original);
  for (Bookmark* bookmark : {original, copy}) carrier->PutAttribute(bookmark);
  copy->RemoveLink(first->Interface());
  HyxListPtrHyxIQelObject links;
  original->GetLinks(links);
  EXPECT_EQ(TagsOf(links), TagsOf({first, second}));
  copy->GetLinks(links);
  EXPECT_EQ(TagsOf(links), TagsOf({second}));

  for (const Node* node : {first, second}) model.factory->Remove(node->Interface());
  // Of three objects, only first loses its last reference here. The carrier stays, and second is
  // still held by the copy.
  carrier->ReleaseAttribute(original);
  EXPECT_EQ(model.container->GetObjectsCount(), 2u) << "the copy still holds one of the two";
}

TEST(Uses, GoSeveralAtOnceButNeverThoseOfTheContainerAndOfReferences) {
  Model model;
  Node* const node = model.Add();
  node->AddReference(nullptr);
  // Includes the use of the container and that of the reference, neither of which QelRelease may
  // take.
  const unsigned long uses = UsesOf(node);
  EXPECT_EQ(node->QelAddRef(5), uses + 5);

  Capture errors(HyxQelOutput::GetErr());
  // Only five uses were added, so releasing six would eat into the others. The call is refused as
  // a whole: releasing two afterwards still gives uses + 3.
  EXPECT_EQ(KeyOf([&] { node->QelRelease(6); }), 666u);
  EXPECT_NE(errors.Take().find("***Too Much Release (UseCount)***"), std::string::npos);
  EXPECT_EQ(node->QelRelease(2), uses + 3);

  const int alive = Node::alive;
  // The last reference goes and the container lets go too, but the three uses left from the five
  // keep the node alive. Releasing those three brings the count to 0 and ends it.
  node->RemoveReference(nullptr);
  EXPECT_EQ(Node::alive, alive);
  EXPECT_EQ(node->QelRelease(3), 0u);
  EXPECT_EQ(Node::alive, alive - 1);
}

TEST(Uses, TheLastOneIsRefusedWhileAReferenceIsLeft) {
  auto* const node = new Node;
  node->AddReference(nullptr);
  Capture errors(HyxQelOutput::GetErr());
  EXPECT_EQ(KeyOf([&] { node->QelRelease(2); }), 666u);
  EXPECT_NE(errors.Take().find("***Last Release(System) on still Alive HyxQelObject***"), std::string::npos);
  // The refused call took nothing, and this node belongs to no model. The reference and the
  // remaining use therefore have to be given back here, in this order.
  node->ReleaseReference(nullptr, 1, nullptr);
  node->Release();
}

TEST(Uses, OfAHolderMayLockTheEquations) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  HyxQelObject* const object = point->IsQelKb();
  const unsigned long uses = object->QelAddRef(0);
  // The second argument decides about the lock: 0 only adds a use, while 1 also locks the
  // equations until a release with 1.
  EXPECT_EQ(point->HyxAddRefFrom(&model, 0), uses + 1);
  EXPECT_FALSE(object->IsLocked(nullptr));
  EXPECT_EQ(point->HyxAddRefFrom(&model, 1), uses + 2);
  EXPECT_TRUE(object->IsLocked(nullptr));
  EXPECT_EQ(point->HyxReleaseFrom(&model, 1), uses + 1);
  EXPECT_FALSE(object->IsLocked(nullptr));

  // The lock has already been given back, so a second release with 1 fails. The use taken without
  // a lock is still there, and the last line of the test returns it to reach uses.
  const HyxKept<HyxError> error = Caught([&] { point->HyxReleaseFrom(&model, 1); });
  ASSERT_TRUE(error);
  EXPECT_STREQ(error->IsA(), "HyxGeoObIntError");
  EXPECT_STREQ(error->GetMsgId(), "GeoObInOpenEquation");
  EXPECT_EQ(error->GetId(), 16u);
  EXPECT_EQ(ErrorOf([&] { point->HyxAddRefFrom(nullptr, 0); }), fatal);
  EXPECT_EQ(ErrorOf([&] { point->HyxReleaseFrom(nullptr, 0); }), fatal);
  EXPECT_EQ(point->HyxReleaseFrom(&model, 0), uses);
}

TEST(Uses, ForEquationsLockNothing) {
  Model model;
  Node* const node = model.Add();   // it has no equations: locking them is fatal
  const unsigned long uses = UsesOf(node);
  // Unlike HyxAddRefFrom, these functions accept a null holder. The casts only give both entries
  // of the list one type.
  for (const void* holder : {static_cast<void*>(nullptr), static_cast<void*>(&model)}) {
    HyxQelEquationAddRef(node, holder);
    // In the second round this also shows that the release of the first round worked; otherwise
    // the count would be uses + 2.
    EXPECT_EQ(UsesOf(node), uses + 1);
    HyxQelEquationRelease(node, holder);
    EXPECT_EQ(ErrorOf([&] { HyxQelEquationAddRef(nullptr, holder); }), fatal);
  }
  EXPECT_EQ(ErrorOf([&] { node->HyxAddRefFrom(&model, 1); }), fatal);
  EXPECT_EQ(UsesOf(node), uses);
}

TEST(TopoLinks, AreCountedByKind) {
  Model model;
  Node* const node = model.Add();
  HyxIQelObject* const object = node->Interface();
  const auto counts = [&] {
    return std::tuple(Node::GetCountOfStrongTopoLink(object), Node::GetCountOfWeakTopoLink(object),
                      Node::GetCountOfAllTopoLinks(object));
  };
  Node::AddStrongTopoLink(object, Some<HyxVdTopology>());
  // The same address counts a second time, so links are counted and not told apart by their other
  // end.
  Node::AddStrongTopoLink(object, Some<HyxVdTopology>());
  Node::AddWeakTopoLink(object, Some<HyxSubdOccurence>());
  EXPECT_EQ(counts(), std::tuple(2u, 1u, 3u));

  Node::DelStrongTopoLink(object, Some<HyxVdTopology>());
  Node::DelStrongTopoLink(object, Some<HyxVdTopology>());
  EXPECT_EQ(counts(), std::tuple(0u, 1u, 1u));
  // The strong count is already 0, and the weak link that is left must not be taken in its place.
  EXPECT_EQ(ErrorOf([&] { Node::DelStrongTopoLink(object, Some<HyxVdTopology>()); }), fatal);
  Node::DelWeakTopoLink(object, Some<HyxSubdOccurence>());
  EXPECT_EQ(counts(), std::tuple(0u, 0u, 0u));
  // With the last link gone, nothing needs the dynamic data any more.
  EXPECT_FALSE(node->RetrieveDynObject());

  EXPECT_EQ(ErrorOf([&] { Node::AddStrongTopoLink(object, nullptr); }), fatal);
  EXPECT_EQ(ErrorOf([&] { Node::AddWeakTopoLink(nullptr, Some<HyxSubdOccurence>()); }), fatal);
  EXPECT_EQ(ErrorOf([&] { Node::GetCountOfAllTopoLinks(nullptr); }), fatal);
}

TEST(TopoLinks, ACountThatIsFullStays) {
  Model model;
  HyxIQelObject* const object = model.Point();
  Node::AddWeakTopoLink(object, Some<HyxSubdOccurence>());
  // One weak and 65534 strong links add up to 65535, the highest total that is still told as a
  // number.
  for (int i = 0; i < 65534; ++i) Node::AddStrongTopoLink(object, Some<HyxVdTopology>());
  EXPECT_EQ(Node::GetCountOfAllTopoLinks(object), 65535u);

  Node::AddStrongTopoLink(object, Some<HyxVdTopology>());
  Node::AddStrongTopoLink(object, Some<HyxVdTopology>());
  // A full count no longer knows how many links there were, so a deletion leaves it full. It
  // answers 0xFFFFFFFF and makes the total do so too, while the weak count is kept apart and still
  // says 1.
  Node::DelStrongTopoLink(object, Some<HyxVdTopology>());
  EXPECT_EQ(Node::GetCountOfStrongTopoLink(object), 0xFFFFFFFF);
  EXPECT_EQ(Node::GetCountOfAllTopoLinks(object), 0xFFFFFFFF);
  EXPECT_EQ(Node::GetCountOfWeakTopoLink(object), 1u);
}

TEST(TopoLinks, EndWithTheObjectsRemoval) {
  Model model;
  const auto point = HyxKeep(model.Point());
  Node::AddWeakTopoLink(point.get(), Some<HyxSubdOccurence>());
  model.factory->Remove(point.get());

  // On a removed object, adding or deleting a weak link is passed over in silence, whereas adding
  // a strong one is fatal. None of these calls may bring back a count or dynamic data.
  Node::DelWeakTopoLink(point.get(), Some<HyxSubdOccurence>());
  Node::AddWeakTopoLink(point.get(), Some<HyxSubdOccurence>());
  EXPECT_EQ(ErrorOf([&] { Node::AddStrongTopoLink(point.get(), Some<HyxVdTopology>()); }), fatal);
  EXPECT_EQ(Node::GetCountOfAllTopoLinks(point.get()), 0u);
  EXPECT_FALSE(point->IsQelKb()->RetrieveDynObject());
}

TEST(Links, AreWalkedBreadthFirstEachOnce) {
  Model model;
  auto* const top = model.Add<Careless>();
  Node* const left = model.Add();
  Node* const right = model.Add(HyxNonGeometryType);
  Node* const shared = model.Add();
  Node* const deep = model.Add();
  // A null and a repeated entry: the direct links give them back as listed, while the full walk
  // drops the null and names left once.
  top->listed = {left, nullptr, right, left};
  left->LinkTo(shared);
  right->LinkTo(shared);
  // Both left and right lead to shared, yet it and deep behind it must appear once.
  shared->LinkTo(deep);
  EXPECT_EQ(LinksOf(top, HyxQelDirectLinks), TagsOf(top->listed));
  EXPECT_EQ(LinksOf(top, HyxQelAllLinks), TagsOf({left, right, shared, deep}));
  EXPECT_EQ(LinksOf(deep, HyxQelAllLinks), Tags());

  // The start is put into the list beforehand and must be replaced. right is no geometry and is
  // left out of the answer, while shared is still reached through left.
  HyxListPtrHyxGeometry geometries;
  geometries.Append(top->Interface());
  top->Interface()->GetAllLinks(geometries);
  EXPECT_EQ(std::vector(geometries.begin(), geometries.end()),
            (std::vector{left->Interface(), shared->Interface(), deep->Interface()}));
}

TEST(Links, ALongCycleLeadsBackToItsStartAndKeepsNoMark) {
  Model model;
  std::vector<Node*> cycle = Chain(model, longChain);
  Node *const first = cycle.front(), *const last = cycle.back();
  last->LinkTo(first);
  // The walk meets the start last, through the closing link, so the expected order begins with the
  // second node and ends with the first.
  std::rotate(cycle.begin(), cycle.begin() + 1, cycle.end());
  EXPECT_EQ(LinksOf(first, HyxQelAllLinks), TagsOf(cycle));
  // A flag left behind would hide the node from later walks, since flagged nodes are passed over.
  EXPECT_TRUE(std::ranges::none_of(cycle, &Node::IsExclusiveTemporary));
  last->Clear();
}

TEST(Links, AnExclusiveTemporaryObjectIsPassedOverAndStaysOne) {
  Model model;
  const std::vector<Node*> chain = Chain(model, 4);
  chain[2]->SetExclusiveTemporary();
  // The fourth node is missing as well, because the only way to it leads through the flagged third
  // one.
  EXPECT_EQ(LinksOf(chain[0], HyxQelAllLinks), TagsOf({chain[1]}));
  // The flag was set before the walk began, so the walk must not clear it.
  EXPECT_TRUE(chain[2]->IsExclusiveTemporary());
}

TEST(Links, AWalkThatFailsLeavesNoMark) {
  Model model;
  const std::vector<Node*> chain = Chain(model, 3);
  auto* const failing = model.Add<Careless>();
  chain.back()->LinkTo(failing);
  failing->fails = true;
  // The error comes from the far end of the chain, after the walk has passed the nodes before it.
  EXPECT_EQ(KeyOf([&] { LinksOf(chain[0], HyxQelAllLinks); }), HyxTalvexInputError::InvalidSurface);
  failing->fails = false;
  // Had the failed walk left marks on the nodes it passed, they would be missing from this answer.
  EXPECT_EQ(LinksOf(chain[0], HyxQelAllLinks), TagsOf({chain[1], chain[2], failing}));
}

TEST(WeakLink, IsOneForAFactoryAndEndsWithIt) {
  struct Links : HyxQelWeakLink {
    Links(HyxQelContainer* container, std::shared_ptr<int> life) : HyxQelWeakLink(container), life(life) {}
    void ObjectLeaves(HyxQelObject*, int) override {}
    using HyxQelWeakLink::_Container;
    // Each living link holds a share, so use_count() minus the test's own share tells how many
    // links exist.
    std::shared_ptr<int> life;
  };
  const auto life = std::make_shared<int>();
  Model model;
  // Deleting a link frees the place in the container, so the next one can be made without an
  // error.
  delete new Links(model.container, life);
  auto* const links = new Links(model.container->GetExplicitContainer(), life);
  // A copy is allowed beside the original, while constructing a second link for the same container
  // is fatal.
  EXPECT_EQ(Links(*links)._Container, model.container);
  EXPECT_EQ(ErrorOf([&] { Links second(model.container, life); }), fatal);
  EXPECT_EQ(ErrorOf([&] { Links homeless(nullptr, life); }), fatal);
  // The two failed constructions must leave no share behind: one belongs to the test and one to
  // links. Closing the model deletes links, and 1 remains.
  EXPECT_EQ(life.use_count(), 2);
  model.Close();
  EXPECT_EQ(life.use_count(), 1);
}

TEST(PlainObject, RefusesSharpnessCopiesAndMovesByName) {
  using Error = HyxTalvexInternalError;
  Model model;
  Node* const node = model.Add();
  // Each entry holds the text expected in the message, the error's number and the call. The call
  // runs once, so number and text are read from the same error.
  for (const auto& [name, key, action] : std::vector<std::tuple<const char*, unsigned, std::function<void()>>>{
           {"HyxQelObject::LinkSharpnessDataAsMain", Error::InvalidMethodCall,
            [&] { node->LinkSharpnessDataAsMain(nullptr); }},
           {"HyxQelObject::UnlinkSharpnessDataAsMain", Error::InvalidMethodCall,
            [&] { node->UnlinkSharpnessDataAsMain(nullptr); }},
           {"HyxQelObject::LinkSharpnessDataAsBounded", Error::InvalidMethodCall,
            [&] { node->LinkSharpnessDataAsBounded(nullptr); }},
           {"HyxQelObject::UnlinkSharpnessDataAsBounded", Error::InvalidMethodCall,
            [&] { node->UnlinkSharpnessDataAsBounded(nullptr); }},
           {"Clone", Error::UnavailableMethod, [&] { node->Clone(*Some<HyxCloneManager>()); }},
           {"Move3D", Error::UnavailableMethod, [&] { node->Move3D(*Some<HyxTransfoManager>()); }},
           {"ReframeDesignLimits", Error::UnavailableMethod,
            [&] { node->ReframeDesignLimits(1, Some<HyxCloneManager>()); }}}) {
    SCOPED_TRACE(name);
    const HyxKept<HyxError> error = Caught(action);
    ASSERT_TRUE(error);
    EXPECT_EQ(error->GetId(), key);
    EXPECT_NE(std::string(error->GetNLSMessage().CastToCharPtr()).find(name), std::string::npos);
  }
}

TEST(ReframedObjects, ChainTheirAnswersBehindTheFirstOne) {
  typedef HyxQelAttrReframeDesignLimits Answer;
  struct Unlimited : Node {
    Answer* ReframeDesignLimits(const double&, const HyxCloneManager*) override {
      return Answer::CreateReframeLink(this, nullptr, nullptr);
    }
  };
  Model model;
  Answer* first = nullptr;
  // A plain node refuses ReframeDesignLimits with an error, as shown above, yet here it just gives
  // no answer and leaves first null.
  EXPECT_FALSE(model.Add()->ReframeDesignRange(1e4, first));
  EXPECT_FALSE(first);

  // The first answer is stored in first. Later ones leave first alone and are hung on the end of
  // the chain, giving one, two, three in the order of the calls.
  Answer* const one = model.Add<Unlimited>()->ReframeDesignRange(1e4, first);
  Answer* const two = model.Add<Unlimited>()->ReframeDesignRange(1e4, first);
  Answer* const three = model.Add<Unlimited>()->ReframeDesignRange(1e4, first);
  EXPECT_EQ(first, one);
  EXPECT_EQ(one->GetNextReframeLink(), two);
  EXPECT_EQ(two->GetNextReframeLink(), three);
}
