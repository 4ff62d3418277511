/*
 * Checks the use counts, the interfaces and the state marks of single objects. An object and its
 * interface share one count, to which internal references are added, and the object ends only when
 * both kinds are gone. Refusals are read as an error key or class, and the tests then ask again to
 * see that the state has stayed as it was. Marks and loading steps are driven from tables, with a
 * fresh node for each case so that nothing carries over.
 */
#include "HyxCartesianPoint.h"
#include "HyxCurve.h"
#include "HyxQelDynObject.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

TEST(UseCount, IsOneForTheObjectAndItsInterfaceAndKeepsARemovedObject) {
  Model model;
  const int before = Node::alive;
  Node* const node = model.Add();
  // A new node in a model already has two references, hence 3 here and 4 through the interface.
  // After one release there are 3; the removal drops the model's two, and the last release returns
  // 0 and ends the node.
  EXPECT_EQ(node->AddRef(), 3u);
  EXPECT_EQ(node->Interface()->AddRef(), 4u);
  EXPECT_EQ(node->Release(), 3u);
  EXPECT_FALSE(node->Interface()->IsNull());

  model.factory->Remove(node->Interface());
  EXPECT_TRUE(node->Interface()->IsNull());
  EXPECT_EQ(node->Previous(), nullptr);
  EXPECT_EQ(Node::alive, before + 1);
  EXPECT_EQ(node->Interface()->Release(), 0u);
  EXPECT_EQ(Node::alive, before);
}

TEST(UseCount, AReleaseTooManyIsRefusedAndChangesNothing) {
  Capture errors(HyxQelOutput::GetErr());
  // Covers counts on both sides of 1023, from which on internal references are stored in dynamic
  // data.
  for (const unsigned references : {0u, 5u, 1023u}) {
    SCOPED_TRACE(references);
    Model model;
    HyxQelObject* const point = model.Point()->IsQelKb();
    for (unsigned i = 0; i < references; ++i) point->AddReference(nullptr);
    EXPECT_EQ(KeyOf([&] { point->GetInterface()->Release(); }), 666u);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "***Too Much Release (UseCount)***", errors.Take());
    // The returned counts include internal references: with 5 of them, the point has 7, so AddRef
    // gives 8 and Release 7 again, just as if the refused release had never been tried.
    EXPECT_EQ(point->AddRef(), references + 3);
    EXPECT_EQ(point->Release(), references + 2);
    for (unsigned i = 0; i < references; ++i) point->ReleaseReference(nullptr, 0, nullptr);
  }
}

TEST(UseCount, TheLastReleaseIsRefusedWhileOthersReferToTheObject) {
  Capture errors(HyxQelOutput::GetErr());
  Node* const node = new Node;
  node->AddReference(nullptr);
  // The new node's own reference and the internal one make 2, so this release leaves 1. The next
  // one would end an object that others still refer to.
  EXPECT_EQ(node->Release(), 1u);
  EXPECT_EQ(KeyOf([&] { node->Release(); }), 666u);
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "***Last Release(System) on still Alive HyxQelFusion***", errors.Take());
  const int before = Node::alive;
  // The node's own reference is already gone, so dropping the last internal one ends it.
  node->ReleaseReference(nullptr, 0, nullptr);
  EXPECT_EQ(Node::alive, before - 1);
}

TEST(UseCount, InternalReferencesTakeDynamicDataOnlyFrom1023On) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  HyxQelObject& object = *point->IsQelKb();
  const auto hasCount = [&](unsigned n) {
    // The negation binds first: this is true when dynamic data is absent exactly for counts below
    // 1023.
    return point->GetUseCount(HyxQelInternalReferences) == n && !object.RetrieveDynObject() == (n < 1023);
  };
  for (unsigned n = 1; n <= 1500; ++n) {
    object.AddReference(nullptr);
    // Stops at the first wrong count, as the following ones would most likely fail as well.
    ASSERT_TRUE(hasCount(n)) << n;
  }
  // Neither clearing the object nor freeing useless dynamic data may lose the 1500 references
  // counted there.
  object.Clear();
  EXPECT_EQ(object.FreeIfUselessDynObject(), 0);
  EXPECT_EQ(point->GetUseCount(HyxQelUseCountType(1)), 0u);
  // On the way down, the dynamic data must disappear again once the count falls from 1023 to 1022.
  for (int n = 1499; n >= 0; --n) {
    object.ReleaseReference(nullptr, 0, nullptr);
    ASSERT_TRUE(hasCount(n)) << n;
  }
}

TEST(Fusion, AnswersItsInterfaceByIdAndByNameWithOneReference) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  HyxQelObject* const object = point->IsQelKb();
  {
    const HyxKept<HyxPoint> byId(HyxQuery<HyxPoint>(object));
    const HyxKept<HyxBaseUnknown> byName(point->QueryInterface("HyxGeometry"));
    EXPECT_EQ(byId.get(), point);
    EXPECT_EQ(byName.get(), point);
  }
  // Without a place for the result, the query only tells whether the interface is there and takes
  // no reference; otherwise the count below would be too high.
  EXPECT_EQ(object->QueryInterface(IID_HyxPoint, nullptr), S_OK);
  EXPECT_EQ(HyxQuery<HyxCurve>(point), nullptr);
  EXPECT_EQ(point->QueryInterface("HyxCurve"), nullptr);
  // The kept pointers have given back their references at the end of the block, so 3 proves that
  // each query took exactly one.
  EXPECT_EQ(point->AddRef(), 3u);
  point->Release();
  EXPECT_EQ(HyxKept<HyxGeoFactory>(HyxQuery<HyxGeoFactory>(model.factory->IsQelKb())).get(), model.factory);
}

TEST(Fusion, OnlyAContainerTakesAnInterfaceFromOutside) {
  Capture errors(HyxQelOutput::GetErr());
  Model model;
  Node* const node = model.Add();
  // A node may be given the interface it already has, which raises nothing and gives the key 0.
  // The interface of another object is refused.
  EXPECT_EQ(KeyOf([&] { node->SetInterface(node->Interface()); }), 0u);
  EXPECT_EQ(KeyOf([&] { node->SetInterface(model.Point()); }), 667u);
  EXPECT_EQ(KeyOf([&] { node->GetContainerInterface(); }), 666u);
  EXPECT_EQ(KeyOf([&] { node->SetContainerInterface(model.factory); }), 666u);
}

TEST(Fusion, TellsItsNameTypeDimensionAndTolerance) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  HyxUnicodeString name;
  point->IsQelKb()->GetShortName(name);
  EXPECT_STREQ(name.CastToCharPtr(), "CartesianPoint_1");
  point->IsQelKb()->GetSessionType(name);
  EXPECT_STREQ(name.CastToCharPtr(), "CartesianPoint");

  EXPECT_TRUE(point->IsSameTypeAs(model.Point()));
  EXPECT_FALSE(point->IsSameTypeAs(model.Add()->Interface()));
  EXPECT_FALSE(point->IsSameTypeAs(nullptr));

  // A law answers -1, so callers must be ready for a negative dimension.
  for (const auto& [type, dimension] : std::vector<std::pair<unsigned, int>>{
           {HyxPlaneType, 2}, {HyxPLineType, 1}, {HyxMacroPointType, 0}, {HyxNonGeometryType, 1}, {HyxLawType, -1}})
    EXPECT_EQ(model.Add(type)->GetHighestDimension(), dimension) << std::hex << type;

  EXPECT_EQ(&point->GetToleranceObject(), &model.shared->GetTolerance());
  EXPECT_EQ(&model.factory->GetToleranceObject(), &model.shared->GetTolerance());
  // A node outside a model has no shared tolerance to refer to and falls back on the default one.
  EXPECT_EQ(&HyxKept<Node>(new Node)->GetToleranceObject(), &HyxGetDefaultTolerance());
}

TEST(Fusion, EachMarkIsSetAloneAndNoneAtFirst) {
  struct Mark {
    const char* name;
    std::function<void(Node&)> set;
    std::function<int(Node&)> isSet;
  };
  // The checked mark is read with IsOfCurrentTransaction, because HasBeenCheckup would set it by
  // asking.
  const Mark marks[] = {
      {"explicit", &Node::SetExplicit, &Node::IsExplicit},
      {"hidden", &Node::NoShow, &Node::IsNoShow},
      {"infinite", [](Node& node) { node.SetInfinite(1); }, &HyxQelObject::GetInfinite},
      {"touched", [](Node& node) { node.SetTouched(1); }, &Node::GetTouched},
      {"frozen", &Node::PermanentFrozen, &Node::IsPermanentFrozen},
      {"subscribed", [](Node& node) { node.SetLinkedWithQelEvents(2); }, &Node::IsLinkedWithQelEvents},
      {"removed", [](Node& node) { node.SetRemoved(1); }, &Node::IsRemoved},
      {"removable", [](Node& node) { node.SetRemovable(1); }, &Node::IsRemovable},
      {"persistent", [](Node& node) { node.SetPersistent(1); }, &Node::IsPersistent},
      {"checked", &Node::HasBeenCheckup, [](Node& node) { return node.IsOfCurrentTransaction(nullptr); }},
      {"closed", &Node::HasBeenClosed, &Node::IsClosedAlready},
      {"loaded", &Node::SetStartUnstream, &Node::HasBeenLoaded},
      {"temporary", &Node::SetExclusiveTemporary, &Node::IsExclusiveTemporary},
      {"saved frozen", [](Node& node) { node.SetNQelAlreadyFrozenSaved(1); }, &Node::IsNQelAlreadyFrozenSaved},
      {"visited", &Node::SetIsVisited, &Node::HasBeenVisited}};
  for (const Mark& mark : marks) {
    const HyxKept<Node> node(new Node);
    mark.set(*node);
    // After one setter each question is asked, and only the one that belongs to it may say yes.
    // This finds marks that overlap in storage.
    for (const Mark& other : marks)
      EXPECT_EQ(other.isSet(*node), &other == &mark) << other.name << " after " << mark.name;
    // The marks must not spill over into the use count either.
    EXPECT_EQ(node->GetTrueUseCount(), 0u);
  }
}

TEST(Fusion, AskingWhetherItWasCheckedMarksIt) {
  const HyxKept<Node> node(new Node);
  // Returns the former state and sets the mark in the same call, so it can't serve as a mere
  // question.
  EXPECT_EQ(node->HasBeenCheckup(), 0);
  EXPECT_EQ(node->HasBeenCheckup(), 1);
  node->ResetOfCurrentTransaction();
  EXPECT_EQ(node->HasBeenCheckup(), 0);
}

TEST(Fusion, OnlyATemporaryFreezeIsUndone) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  point->IsQelKb()->SetTemporaryModifiable(2);
  EXPECT_FALSE(point->IsModifiable());
  point->IsQelKb()->SetTemporaryModifiable(1);
  EXPECT_TRUE(point->IsModifiable());
  point->IsQelKb()->PermanentFrozen();
  // The same call undid the temporary freeze above but has no effect on a permanent one.
  point->IsQelKb()->SetTemporaryModifiable(1);
  EXPECT_FALSE(point->IsModifiable());
}

TEST(Fusion, ALoadStepsOnlyAlongItsOwnPaths) {
  using Step = void (HyxQelFusion::*)();
  // The position in this list is the step number used in `path` and as the index into `next`.
  const Step steps[] = {&Node::SetStartUnstream, &Node::SetFirstOfTwoLevelOfUnstream, &Node::SetFinishUnstream,
                        &Node::ReverseToFirstOfTwoLevelOfUnstream, &Node::FinishTwoLevelOfUnstream};
  constexpr int fatal = -1;
  // `path` leads a new node to `state`, and `next` holds the state after each step from there. For
  // example, steps 0 and 1 lead through state 1 to 3, from where only steps 2 and 4 are allowed,
  // both ending in 2.
  const struct {
    std::vector<int> path;
    int state, next[5];
  } cases[] = {
      {{}, 0, {1, fatal, fatal, fatal, fatal}},
      {{0}, 1, {fatal, 3, 2, fatal, fatal}},
      {{0, 2}, 2, {fatal, fatal, fatal, 3, fatal}},
      {{0, 1}, 3, {fatal, fatal, 2, fatal, 2}},
  };
  for (const auto& from : cases) {
    for (int step = 0; step < 5; ++step) {
      SCOPED_TRACE(testing::Message() << "step " << step << " from state " << from.state);
      const HyxKept<Node> node(new Node);
      for (const int earlier : from.path) std::invoke(steps[earlier], *node);
      const bool isFatal = from.next[step] == fatal;
      EXPECT_EQ(ErrorOf([&] { std::invoke(steps[step], *node); }), isFatal ? "HyxFatalError" : "none");
      // A refused step must leave the state as it was.
      EXPECT_EQ(node->IsUnstreamed(), isFatal ? from.state : from.next[step]);
    }
  }
}
