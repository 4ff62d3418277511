/*
 * Checks how model objects announce, count and record changes to their own state: colour,
 * visibility, mode, persistence, touched marks, transactions and temporary values. Each test
 * builds a fresh Model and changes its objects directly. It then compares the objects, the model's
 * shared data and the events heard with what is expected. A Listener attached to the model's
 * factory turns events into words, which Take hands over and clears, so a check sees only what
 * happened since the last one. Steps within a test often build on the state that earlier steps
 * left.
 */
#include "HyxCartesianPoint.h"
#include "HyxMathStreamImpl.h"
#include "HyxQelDebug.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxVdTempoULONGPTR.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

using Color = std::array<unsigned, 3>;

// Starts from 9, 9, 9 so that a component that GetColor left unwritten would show up instead of
// passing for black.
Color ColorOf(const HyxQelObject& object) {
  Color color = {9, 9, 9};
  object.GetColor(color[0], color[1], color[2]);
  return color;
}

// Writes down what it hears of a factory.
class Listener : HyxQelEventCallback, HyxQelEventGraphicModification {
public:
  // Both bases register with the same factory, so one string keeps notifications and graphic
  // changes in the order they arrive.
  explicit Listener(HyxGeoFactory* factory) : HyxQelEventCallback(factory), HyxQelEventGraphicModification(factory) {}
  std::string Take() { return std::exchange(_heard, {}); }

  // Optional hook, run after the word has been written down. It may check the object or even
  // remove it, and Hear skips it while it is empty.
  std::function<void(HyxIQelUnknown*)> then;

private:
  void Callback(HyxIQelUnknown* object, Notification kind) override {
    // The kind serves as an index, so the words must stay in the order of the Notification values,
    // starting at 0.
    Hear(object, std::array{"created ", "modified ", "deleted "}[kind]);
  }
  void GraphicModification(HyxIQelUnknown* object, GraphicModif kind) override {
    Hear(object, kind == Show ? "show " : "colour ");
  }
  void Hear(HyxIQelUnknown* object, const char* what) {
    _heard += what;
    if (then) then(object);
  }

  std::string _heard;
};

// Opens IsCreated to the tests and keeps each state change as a pair (from, to), in order of
// arrival.
class Witness : public Node {
public:
  using Node::IsCreated;
  void ChangeComponentState(int from, int to, const void*) override { changes.emplace_back(from, to); }

  std::vector<std::pair<int, int>> changes;
};

}

TEST(ObjectColor, HasComponentsUpTo15AndIsBlackOnceReset) {
  Model model;
  HyxQelObject& point = *model.Point()->IsQelKb();
  // 16 is one above the highest component, so the call is ignored and does not even give the
  // object a colour.
  point.PutRed(16, 0);
  EXPECT_FALSE(point.HasColor());
  point.PutColor(3, 4, 5, 0);
  EXPECT_EQ(ColorOf(point), (Color{3, 4, 5}));
  // Each component is judged by itself: 15 and 0 are taken, while green refuses 16 and keeps its
  // 4.
  point.PutColor(15, 16, 0, 0);
  EXPECT_EQ(ColorOf(point), (Color{15, 4, 0}));
  point.PutGreen(7, 0);
  point.PutBlue(8, 0);
  EXPECT_EQ(ColorOf(point), (Color{15, 7, 8}));
  point.SetNQelVisible(1);   // keeps the dynamic data
  // The visibility set above keeps the dynamic data alive, so the reset has to clear the colour
  // itself and cannot rely on that data being freed.
  point.ResetColor(0);
  EXPECT_FALSE(point.HasColor());
  EXPECT_EQ(ColorOf(point), (Color{0, 0, 0}));
}

TEST(ObjectState, SubscribersHearOfEachRealChangeOnce) {
  Model model;
  HyxCartesianPoint* const point = model.Point();
  HyxQelObject& object = *point->IsQelKb();
  Listener listener(model.factory);
  listener.then = [&](HyxIQelUnknown* heardOf) { EXPECT_EQ(heardOf, point); };
  // The rows share one object and depend on their order. "reset" needs the colour that "quietly"
  // set, and "black" is heard because having the colour 0, 0, 0 differs from having none. Mode 9
  // is ignored, so the object is still explicit when "implicit" makes it report "deleted". A last
  // argument of 0 in the colour calls keeps them silent.
  for (const auto& [name, action, heard] : std::vector<std::tuple<const char*, std::function<void()>, const char*>>{
           {"colour", [&] { object.PutColor(1, 2, 3, 1); }, "colour "},
           {"component", [&] { object.PutBlue(4, 1); }, "colour "},
           {"quietly", [&] { object.PutColor(5, 5, 5, 0); }, ""},
           {"reset", [&] { object.ResetColor(1); }, "colour "},
           {"black", [&] { object.PutColor(0, 0, 0, 1); }, "colour "},
           {"hide", [&] { object.NoShow(); }, "show "},
           {"show", [&] { object.Show(); }, "show "},
           {"no mode", [&] { point->SetMode(HyxQelMode(9)); }, ""},
           {"implicit", [&] { point->SetMode(HyxQelImplicit); }, "deleted "},
           {"explicit", [&] { point->SetExplicit(); }, "created "}}) {
    SCOPED_TRACE(name);
    action();
    EXPECT_EQ(listener.Take(), heard);
    // The same action again finds its value already in place, so nothing may be heard. Blue, for
    // instance, goes from 3 to 4 the first time and stays at 4 the second.
    action();
    EXPECT_EQ(listener.Take(), "");
  }
}

TEST(ObjectState, AnImplicitObjectTellsOfItselfOnlyWhileImplicitEventsAreOn) {
  Model model;
  Witness* const node = model.Add<Witness>();
  Listener listener(model.factory);
  // Triggers a creation and a completion, which are heard as "created modified " when the object
  // may speak and as nothing otherwise.
  const auto tell = [&] {
    node->IsCreated();
    node->Interface()->Completed(0, "test", nullptr);
    return listener.Take();
  };
  EXPECT_EQ(tell(), "");
  HyxQelDebug::ActivateImplicitEvents();
  EXPECT_EQ(tell(), "created modified ");
  // The switch belongs to no single model, so it is turned off again here. Otherwise the last
  // answer would not show that being explicit is enough.
  HyxQelDebug::DesactivateImplicitEvents();
  node->SetExplicit();
  // Drops what the change of mode itself announced, so that the next answer comes from tell alone.
  listener.Take();
  EXPECT_EQ(tell(), "created modified ");
  EXPECT_EQ(ErrorOf([&] { node->CompletedFreeze(nullptr); }), "HyxFatalError");
}

TEST(ObjectState, AnObjectThatOneSubscriberRemovesLastsUntilTheOthersHaveHeard) {
  for (const auto& [name, change] : std::vector<std::pair<const char*, std::function<void(Witness&)>>>{
           {"colour", [](Node& node) { node.PutColor(1, 2, 3, 1); }},
           {"hide", &Node::NoShow},
           {"mode", [](Node& node) { node.SetMode(HyxQelImplicit); }},
           {"created", &Witness::IsCreated},
           {"modified", &Node::IsModified}}) {
    SCOPED_TRACE(name);
    Model model;
    // Counted before the node is added, so before + 1 means that the node still exists and before
    // means that it is gone.
    const int before = Node::alive;
    Witness* const node = model.Add<Witness>();
    // An implicit object would keep quiet about its creation and modification, and switching it to
    // implicit would change nothing. The listeners are made afterwards and so miss this step.
    node->SetExplicit();
    Listener remover(model.factory), second(model.factory);
    bool isFirstTime = true;
    remover.then = [&](HyxIQelUnknown*) {
      // Later events can reach this hook too, so the flag makes sure that the node is removed only
      // once.
      if (std::exchange(isFirstTime, false)) model.factory->Remove(node->Interface());
    };
    // When the remover has been told first, removal is already requested at this point, yet the
    // node must still exist for the second listener.
    second.then = [&](HyxIQelUnknown*) { EXPECT_EQ(Node::alive, before + 1); };
    change(*node);
    // The delayed removal is complete once the change returns, so node must not be used from here
    // on.
    EXPECT_EQ(Node::alive, before);
  }
}

TEST(ObjectState, AFrozenObjectRefusesToChangeItsInfiniteMark) {
  Capture output(HyxQelOutput::GetOut());
  Model model;
  Node* const node = model.Add();
  node->SetInfinite(1);
  node->SetTemporaryModifiable(0);
  // 2 means "on" just as 1 does, so nothing would change and the frozen object raises no error.
  // Only the 0 below is a real change.
  EXPECT_EQ(ErrorOf([&] { node->SetInfinite(2); }), "none");
  EXPECT_EQ(ErrorOf([&] { node->SetInfinite(0); }), "HyxGeoObIntError");
  EXPECT_PRED_FORMAT2(testing::IsSubstring, "SetInfinite=FALSE", output.Take());
  EXPECT_EQ(node->HyxQelObject::GetInfinite(), 1);
}

TEST(ObjectState, TheNewestCollectorKeepsWhatIsTouched) {
  Model model;
  Node *const early = model.Add(), *const outer = model.Add(), *const inner = model.Add(), *const gone = model.Add();
  int keys[2];
  // Only the address of a collector counts.
  const auto collector = [&](int i) { return reinterpret_cast<HyxQelTouchedGarbageCollector*>(keys + i); };
  // Touched while there is no collector, so removing either collector later leaves this mark
  // alone.
  early->SetTouched(1);
  model.shared->AddTouchedGC(collector(0));
  outer->SetTouched(1);
  model.shared->AddTouchedGC(collector(1));
  // early and outer are touched already and stay where they were. Only inner and gone are new to
  // collector 1, the newest.
  for (Node* node : {early, outer, inner, gone}) node->SetTouched(1);
  // Removes a node that collector 1 still holds, so that removing the collector has to cope with
  // its absence.
  model.factory->Remove(gone->Interface());
  // Ending a collector clears the marks gathered under it: inner loses its mark here, and outer
  // only when collector 0 goes.
  model.shared->RemoveTouchedGC(collector(1));
  EXPECT_FALSE(inner->GetTouched());
  EXPECT_TRUE(outer->GetTouched());
  model.shared->RemoveTouchedGC(collector(0));
  EXPECT_FALSE(outer->GetTouched());
  EXPECT_TRUE(early->GetTouched());
}

TEST(ObjectState, PersistenceIsCountedAndItsLossAndReturnAreAnnounced) {
  // With this setting persistent objects are chained as well. A single one is its own successor,
  // which the NextPersistent check relies on.
  const WithSetting listed(&HyxSettings::StorePersistentAndDynObject, true);
  Model model;
  Witness* const node = model.Add<Witness>();
  const unsigned stamp = model.shared->_PersistencyStamp;
  // Repeated values must have no effect: the first 0, the second 1 and the second 0 change
  // nothing, which leaves three real changes.
  for (const int on : {0, 1, 1, 0, 0, 1}) {
    node->SetPersistent(on);
    EXPECT_EQ(model.shared->_PersistentCount, on);
    EXPECT_EQ(node->NextPersistent(), on ? node : nullptr);
  }
  // Only two of the three changes reach ChangeComponentState, while the stamp below counts all
  // three.
  EXPECT_EQ(node->changes, (std::vector<std::pair<int, int>>{{0, 1}, {1, 0}}));
  EXPECT_EQ(model.shared->_PersistencyStamp, stamp + 3);
  node->SetPersistent(0);
  EXPECT_TRUE(node->HasBeenPersistent());
}

TEST(ObjectState, MarksFromAStreamAreTakenWithoutBookkeeping) {
  Model model;
  Node* const node = model.Add();
  // Bits 1, 2 and 4 stand for touched, permanently frozen and persistent; 8 sets none of them, so
  // 8 & 7 gives 0. Each update also replaces the marks of the one before.
  for (const unsigned char bits : {1, 2, 4, 8}) {
    HyxQelHeaderExtraBits extra{bits};
    node->UpdateUnstreamExtraBits(extra);
    EXPECT_EQ(node->GetTouched() + 2 * node->IsPermanentFrozen() + 4 * node->IsPersistent(), bits & 7);
    // Bit 4 makes the node persistent without raising the count, unlike SetPersistent.
    EXPECT_EQ(model.shared->_PersistentCount, 0);
  }
}

TEST(ObjectState, TheTransactionBitReachesAllThatItDependsOn) {
  Model model;
  Node *const user = model.Add(), *const top = model.Add(), *const middle = model.Add(), *const bottom = model.Add();
  // The links run user, top, middle, bottom. The bit set on top travels down to bottom but never
  // up to user.
  user->LinkTo(top);
  top->LinkTo(middle);
  middle->LinkTo(bottom);
  for (const int on : {1, 0}) {
    top->InitTransactionBit(on);
    for (Node* node : {top, middle, bottom}) EXPECT_EQ(node->IsOfCurrentTransaction(nullptr), on);
    EXPECT_FALSE(user->IsOfCurrentTransaction(nullptr));
  }
}

TEST(ChangeSinceSave, IsRecordedForWhatWasSavedOrUnderManagementLoaded) {
  using Action = std::function<void(Node&)>;
  const Action colour = [](Node& node) { node.PutRed(1, 0); };
  const Action hide = &Node::NoShow;
  const Action modify = &Node::IsModified;
  const Action fresh = [](Node&) {};
  const Action saved = &Node::SetDifferentialSaved;
  const Action loaded = &Node::SetStartUnstream;
  // The origin decides the result. A saved object is recorded even without management, a loaded
  // one only with it, and a new one not even then.
  const struct {
    const char* name;
    bool isManaged;
    Action origin, change;
    int isRecorded;
  } cases[] = {
      {"new, coloured", true, fresh, colour, 0},
      {"saved, coloured", false, saved, colour, 1},
      {"saved, hidden", false, saved, hide, 1},
      {"saved, modified", false, saved, modify, 1},
      {"loaded, modified", false, loaded, modify, 0},
      {"loaded under management, modified", true, loaded, modify, 1},
      {"loaded under management, coloured", true, loaded, colour, 1},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    Model model;
    Node& node = *model.Add();
    model.container->StartIncrementalStream();
    if (test.isManaged) model.container->StartIncrementalPersistencyManagement();
    test.origin(node);
    // Clears the flag that the preparation may have raised, so that the check below sees the
    // effect of the change alone.
    model.shared->_Status &= ~HyxRootSharedDataQel::Modified;
    test.change(node);
    EXPECT_EQ(node.GetDiff_ToModify(), test.isRecorded);
    // The mark on the node, the list of modified objects and the status flag have to agree in
    // every case.
    EXPECT_EQ(model.shared->_IncrementalData->_ModifiedObjects.Size(), test.isRecorded);
    EXPECT_EQ((model.shared->_Status & HyxRootSharedDataQel::Modified) != 0, test.isRecorded);
  }
}

TEST(ChangeSinceSave, OnlyASavedBodyThatStopsBeingPersistentEntersTheUndoLog) {
  Model model;
  model.container->StartIncrementalStream();
  Node* const savedBody = model.Add(HyxBodyType);
  Node* const newBody = model.Add(HyxBodyType);
  Node* const savedLine = model.Add(HyxLineType);
  savedBody->SetDifferentialSaved();
  savedLine->SetDifferentialSaved();
  // Of the three, newBody was never saved and savedLine is no body, so losing persistence logs
  // savedBody alone.
  for (Node* node : {savedBody, newBody, savedLine}) {
    node->SetPersistent(1);
    node->SetPersistent(0);
    EXPECT_EQ(node->IsUndoLogged(), node == savedBody);
  }
  ASSERT_EQ(model.shared->_IncrementalData->GetNumberOfUndoLogObjects(), 1);
  // Entries of the undo log are counted from 1.
  EXPECT_EQ(model.shared->_IncrementalData->GetUndoLogTag(1), savedBody->GetPersistentTag());
}

TEST(ObjectState, ATemporaryValueNeedsTheFactorysTableAndGoesWithIt) {
  Model model;
  Node *const first = model.Add(), *const second = model.Add();
  EXPECT_EQ(ErrorOf([&] { first->TempoULONGPTR_Set(1); }), "HyxFatalError");
  std::uintptr_t value = 9;
  {
    // The table's lifetime is the inner block; setting a value before it exists is an error, as
    // checked above.
    const HyxVdTempoULONGPTR table(model.factory);
    first->TempoULONGPTR_Set(1);
    // 0 is a value like any other and does not mean unset. It replaces the 1, so the count reaches
    // 2 for two objects, not 3 for three calls.
    first->TempoULONGPTR_Set(0);
    second->TempoULONGPTR_Set(2);
    EXPECT_EQ(model.shared->_TemporaryValueCount, 2u);
    // The dynamic data holds the value and therefore may not be freed yet.
    EXPECT_EQ(first->FreeIfUselessDynObject(), 0);
    EXPECT_TRUE(first->TempoULONGPTR_Get(value));
    EXPECT_EQ(value, 0u);
    first->TempoULONGPTR_Unset();
    // Unsetting twice must count once: the total falls from 2 to 1, which is the value of second.
    first->TempoULONGPTR_Unset();
    EXPECT_EQ(first->RetrieveDynObject(), nullptr);
    EXPECT_EQ(model.shared->_TemporaryValueCount, 1u);
  }
  // second was never unset; its value went away with the table.
  EXPECT_FALSE(second->TempoULONGPTR_Get(value));
}
