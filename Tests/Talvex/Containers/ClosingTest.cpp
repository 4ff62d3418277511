/*
 * Checks how factories and their containers end, and who is told about it. A Model supplies a
 * factory, whose explicit and implicit containers are closed directly, through the model, by the
 * last release, or from inside another operation. FactoryLife logs the notices and can raise an
 * error at a chosen one, while two attributes tie a reference or a function to the life of their
 * holder. The tests then look for nodes left alive, open containers, error output and the log.
 * Environment variables and process-wide services are confined to a process of their own.
 */
#include "Containers.h"
#include "HyxGeoClean.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxMathDebug.h"
#include "HyxQelAttribute.h"
#include "HyxQelSession.h"
#include "HyxQelTopo.h"
#include "HyxQelTransaction.h"
#include <latch>

namespace containers {
namespace {

struct FactoryLife : HyxQelEventImplicitFactoryLife {
  FactoryLife() : HyxQelEventImplicitFactoryLife(HyxQelQuerySession()) {}
  void Creating(HyxGeoFactory* factory) override { Note("creating", factory); }
  void Closing(HyxGeoFactory* factory, short phase) override { Note(phase == Before ? "closing" : "closed", factory); }
  void UnStreaming(HyxGeoFactory*, HyxQelStream*, short) override {}
  void Streaming(HyxGeoFactory*, HyxQelStream*, short) override {}

  void Note(const std::string& event, HyxGeoFactory* factory) {
    // The event is logged before it may fail, so a failing one still shows in the log. failsAt is
    // compared without the suffix for the factory's kind, and fail has to be set before failsAt
    // matches.
    log.push_back(event + (factory->IsQelKb()->IsExplicit() ? " explicit" : " implicit"));
    if (event == failsAt) fail();
  }
  Log log;
  std::string failsAt;
  void (*fail)() = nullptr;
};

// Holds an object for as long as it lives itself.
class Bond : public HyxQelAttribute {
  HyxDeclareAttribute(Bond)
  Bond() = default;
  explicit Bond(Node* held) : _held(held) { held->AddReference(nullptr); }
  ~Bond() override {
    if (_held) _held->ReleaseReference(nullptr, 1, nullptr);
  }

private:
  Node* _held = nullptr;
};
HyxImplementAttribute(Bond, HyxQelAttribute, "Containers", 1)

// Does something at its end.
class LastWill : public HyxQelAttribute {
  HyxDeclareAttribute(LastWill)
  explicit LastWill(std::function<void()> will) : _will(std::move(will)) {}
  // Runs while the holder of the attribute is being torn down, so whatever the function captured
  // by reference must outlive that holder.
  ~LastWill() override { _will(); }

private:
  std::function<void()> _will;
};
HyxImplementAttribute(LastWill, HyxQelAttribute, "Containers", 1)

struct IdleCleaner : HyxGeoClean {
  HYX_CLEANER_SERVICES(HYX_BRIDGE_NEUTRAL, HYX_BRIDGE_NEUTRAL)
};

struct IdleTopology : HyxQelTopo {
  HYX_TOPOLOGY_SERVICES(HYX_BRIDGE_NEUTRAL, HYX_BRIDGE_NEUTRAL)
};

constexpr unsigned closingTransaction = 2048;

// All that HyxQelContainer::Scan or HyxRootContainerQel::ScanDoc steps through.
template <class Container> std::vector<HyxQelContainer*> AllOf(Container* (*scan)(Container*)) {
  std::vector<HyxQelContainer*> containers;
  // Null starts the scan and ends it. With ScanDoc, going on from a closed container also gives
  // null, so the loop must not close what it visits.
  for (Container* container = scan(nullptr); container; container = scan(container)) containers.push_back(container);
  return containers;
}

// An open factory made by a Model counts as 2, once for its explicit and once for its implicit
// container.
int CountOpenContainers() { return AllOf(HyxQelContainer::Scan).size(); }

void EnterTestHarness() {
  setenv("Ybo_LOG_NAME", "case", 1);
  // The variable must be set before this call, which makes the process look at it again.
  HyxQelIsUnderYbo::Reread();
}

TEST(Closing, RemovesChainsDeeperThanTheStackInEitherOrder) {
  Capture errors(HyxQelOutput::GetErr());
  Model model;
  // Removal with one nested call for each link would go 50,000 calls deep. The two chains run in
  // opposite directions, so walking the container from one end cannot spare both.
  AddChain(model, 50'000)->SetExplicit();
  AddChain(model, 50'000, /*forwards*/ true)->SetPersistent(1);
  model.Close();
  EXPECT_EQ(Node::alive, 0);
  EXPECT_EQ(errors.Take(), "");
}

TEST(Closing, LeavesWhatClientsHoldAsRemovedAndHappensOnce) {
  FactoryLife life;
  Model model;
  const auto factory = HyxKeep(model.factory);
  const auto point = HyxKeep(model.Point());
  model.Close();
  EXPECT_TRUE(point->IsNull() && factory->IsNull());
  EXPECT_EQ(point->IsQelKb()->GetContainerImpl(), nullptr);

  life.log.clear();
  model.container->GetExplicitContainer()->RemoveAllContents(1);
  // The qualified name bypasses any override and calls the base class directly; neither call may
  // announce a second closing.
  model.container->HyxQelContainer::RemoveAllContents(1);
  EXPECT_EQ(life.log, Log{});
  const HyxKept<Node> late(new Node);
  EXPECT_EQ(ErrorOf([&] { model.container->Add(late.get(), 1); }), "HyxFatalError");
}

TEST(Closing, TellsSubscribersAndTrackerInOrderWithinATransaction) {
  FactoryLife life;
  // Set up before the model, as the log must also hold the notices of its creation.
  const Tracking tracking(
      [&](const HyxQelFactoriesNotif& notice) { life.log.push_back("tracker " + std::to_string(notice.GetKind())); });
  Model model;
  model.Add()->beforeClear = [&] {
    life.log.push_back("clear");
    // Both hold while an object is cleared inside Close, and neither holds once Close has
    // returned.
    EXPECT_TRUE(HyxQelContainer::RemovingStatus() && HyxQelTransaction::TrueSearch(closingTransaction));
  };
  model.Close();
  EXPECT_EQ(life.log, (Log{"creating implicit", "tracker 1", "tracker 2", "closing explicit", "tracker -1", "clear",
                           "closed implicit"}));
  EXPECT_FALSE(HyxQelContainer::RemovingStatus() || HyxQelTransaction::TrueSearch(closingTransaction));
}

TEST(Closing, RunsTheCleanerFirstAndLetsTopologyRemoveCells) {
  InNewProcess({}, [] {
    // Static because the member functions of the local classes below cannot use automatic
    // variables of this function.
    static FactoryLife life;
    struct : IdleCleaner {
      unsigned char DoIsActivedAt(HyxQelEventType occasion, HyxGeoBehavior&) override {
        return occasion == HyxQelEvent_Close;
      }
      HyxError* DoRun(const HyxListPtrHyxIQelUnknown& objects, int, const HyxGeoClnIDs::RuleID*, HyxQelEventType,
                      const HyxGeoBehavior*) override {
        life.Note("cleaning", static_cast<HyxGeoFactory*>(objects[1]));
        // The error returned here does not stop the closing: the log goes on to both containers.
        return Caught(RaiseOwnError).release();
      }
    } cleaner;
    struct : IdleTopology {
      void DoRemoveRootContents(HyxRootContainerQel* container, unsigned char closing) override {
        life.Note("topology", static_cast<HyxGeoFactory*>(container->GetInterface()));
        // With a topology in place, the container leaves its removal to it, once for the explicit
        // and once for the implicit container, so the call has to be passed on or the cell would
        // stay.
        container->_RemoveAllContents(closing);
      }
    } topology;
    ASSERT_EQ(HyxGeoClean::GetBridge(), &cleaner);

    Model model;
    model.Add<Cell>();
    model.Close();
    EXPECT_EQ(life.log, (Log{"creating implicit", "cleaning explicit", "closing explicit", "topology explicit",
                             "topology implicit", "closed implicit"}));
    EXPECT_EQ(Node::alive, 0);
  });
}

TEST(Closing, ComesWithTheLastReleaseOfAnOpenFactory) {
  Model model;
  AddChain(model, 3);
  // Takes the factory out of the model, so that the model has nothing left to close when it ends.
  std::exchange(model.factory, nullptr)->Release();
  EXPECT_EQ(Node::alive, 0);
  EXPECT_EQ(CountOpenContainers(), 0);
}

TEST(Closing, OpensCyclesThatPassThroughAttributes) {
  Capture errors(HyxQelOutput::GetErr());
  Model model;
  Node *support = model.Add(), *holder = model.Add(), *last = model.Add();
  holder->LinkTo(support);
  // Makes a ring: holder links to support, and support's attribute holds holder. The container
  // also holds support, and last holds itself, so these use counts cannot reach zero until
  // attributes are taken away.
  support->PutAttribute(new Bond(holder));
  model.container->PutAttribute(new Bond(support));
  last->PutAttribute(new Bond(last));
  model.Close();
  EXPECT_EQ(errors.Take(), "");
  EXPECT_EQ(Node::alive, 0);
}

TEST(Closing, ReportsObjectsThatHoldEachOtherAndEndsThem) {
  for (const bool endsWithFreeObject : {false, true}) {
    Capture errors(HyxQelOutput::GetErr());
    Model model;
    Node *support = model.Add(), *a = model.Add(), *b = model.Add();
    a->LinkTo(b);
    b->LinkTo(a);
    b->LinkTo(support);
    if (endsWithFreeObject) model.Add();
    const std::string number = std::to_string(model.container->GetSessionIdNumber());
    model.Close();

    const std::string report = errors.Take();
    // The report names a different place when a free object follows the ring: FirstChild with one,
    // NextChild without.
    const std::string place = endsWithFreeObject ? "FirstChild" : "NextChild";
    EXPECT_TRUE(Contains(report, "*** HyxQelContainer::RemoveAll *** DEAD LOCK ** " + place)) << report;
    EXPECT_TRUE(report.ends_with("<*** HyxQelContainer::RemoveAll() *** ERROR on Factory #" + number + "\n")) << report;
    EXPECT_EQ(Node::alive, 0);
  }
}

TEST(Closing, RaisesTheDeadLockWhenAskedTo) {
  const WithSetting strict(&HyxSettings::HyxQelChkPure, true);
  Capture errors(HyxQelOutput::GetErr());
  Model model;
  // Holding the factory outside the model keeps the container in memory, so it can still be asked
  // about its state after closing.
  const HyxKept<HyxGeoFactory> factory(std::exchange(model.factory, nullptr));
  Node* const node = model.Add();
  node->LinkTo(node);
  // The node that links to itself is the shortest ring. It is ended although the error is raised,
  // and the container lets go of its shared data.
  EXPECT_EQ(KeyOf([&] { model.container->GetExplicitContainer()->RemoveAllContents(1); }), 6666u);
  EXPECT_EQ(Node::alive, 0);
  EXPECT_EQ(model.container->GetDefinition(), nullptr);
}

TEST(Closing, EndsEveryObjectOnceWhenSeveralFail) {
  for (const bool isForeign : {false, true}) {
    SCOPED_TRACE(isForeign ? "foreign errors" : "own errors");
    Capture out(HyxQelOutput::GetOut());
    Model model;
    const HyxKept<HyxGeoFactory> factory(std::exchange(model.factory, nullptr));
    int failures = 0;
    for (int i = 0; i < 3; ++i) {
      AddChain(model, 3);
      model.Add()->beforeClear = [&] {
        ++failures;
        if (isForeign) RaiseForeignError();
        else RaiseOwnError();
      };
    }
    const auto close = [&] { model.container->GetExplicitContainer()->RemoveAllContents(1); };
    // Own errors do not leave the closing, while a foreign one reaches the caller, but not before
    // every object has been cleared: three failures are counted in both cases.
    if (isForeign) EXPECT_THROW(close(), std::runtime_error);
    else close();

    EXPECT_EQ(failures, 3);
    EXPECT_EQ(Node::alive, 0);
    EXPECT_EQ(model.container->GetDefinition(), nullptr);
    EXPECT_FALSE(HyxQelContainer::RemovingStatus() || HyxQelTransaction::TrueSearch(closingTransaction));
  }
}

TEST(Closing, MayHappenWhileAnObjectIsRemoved) {
  const struct {
    const char* name;
    void (*prepare)(Model&, Node& first);
  } cases[] = {
      {"by an attribute", [](Model& model, Node& node) { node.PutAttribute(new LastWill([&] { model.Close(); })); }},
      {"by what the object holds", [](Model& model, Node& node) { node.beforeClear = [&] { model.Close(); }; }},
  };
  const auto removeChain = [&](int length) {
    for (const auto& [name, prepare] : cases) {
      SCOPED_TRACE(name);
      Capture errors(HyxQelOutput::GetErr());
      Model model;
      Node* const last = AddChain(model, length);
      model.Add();
      // Removal starts at the end of the chain and closes the model when it comes to this first
      // node, while an unrelated node is still there to be ended.
      prepare(model, static_cast<Node&>(*model.container->GetFirstInternal()));
      model.factory->Remove(last->Interface(), HyxGeoFactory::HyxRemoveDependancies);
      EXPECT_EQ(model.factory, nullptr);
      EXPECT_EQ(Node::alive, 0);
      EXPECT_EQ(errors.Take(), "");
    }
  };
  removeChain(1);
  removeChain(2000);
  const SeveralThreads threads;
  removeChain(1);
}

TEST(Closing, MayHappenWhileAnObjectIsAdded) {
  const std::function<void(HyxGeoFactory*)> additions[] = {
      [](HyxGeoFactory* factory) { factory->CreateCartesianPoint(1, 2, 3); },
      [](HyxGeoFactory* factory) { factory->GetImplicitGeoFactory()->CreateCartesianPoint(1, 2, 3); },
      [](HyxGeoFactory* factory) {
        HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->CreateUserGeometry(nullptr);
      }};
  for (const auto& add : additions) {
    Model model;
    const Tracking tracking([&](const HyxQelFactoriesNotif& notice) {
      // Close ends the new object before the creating call can return it, so that call has to
      // raise an error instead of giving a dangling pointer.
      if (notice.GetKind() == notice.Added) model.Close();
    });
    EXPECT_EQ(ErrorOf([&] { add(model.factory); }), "HyxGeoObInError");
  }
}

TEST(Closing, RefusedByASubscriberEndsItsTransactionAndLeavesTheFactoryOpen) {
  for (const auto fail : {RaiseOwnError, RaiseForeignError}) {
    FactoryLife life;
    Model model;
    model.Point();
    life.failsAt = "closing";
    life.fail = fail;
    if (fail == RaiseOwnError) EXPECT_EQ(ErrorOf([&] { HyxCloseQelContainer(model.factory); }), "HyxTalvexInputError");
    else EXPECT_THROW(HyxCloseQelContainer(model.factory), std::runtime_error);
    // Cleared because model ends before life and closes once more; the notice must not fail again
    // then.
    life.failsAt = "";
    EXPECT_EQ(HyxQelTransaction::TrueSearch(closingTransaction), nullptr);
    EXPECT_NE(model.factory->FindObjectFromTag(1, 1), nullptr);
  }
}

TEST(Closing, OfAContainerThatStandsAloneIsNotAnnounced) {
  FactoryLife life;
  const HyxKept<HyxIQelUnknown> alone(HyxRootContainerQel::CreationQel(nullptr));
  auto* const container = static_cast<HyxRootContainerQel*>(alone->IsQelKb());
  container->Add(new Node, 1);
  EXPECT_EQ(container->GetExplicitFactory(), alone.get());
  EXPECT_EQ(container->GetExplicitContainer(), nullptr);
  // Without an explicit partner the container is missing from Scan and found by ScanDoc alone, and
  // it ends without a closing notice.
  EXPECT_EQ(HyxQelContainer::Scan(nullptr), nullptr);
  EXPECT_EQ(HyxRootContainerQel::ScanDoc(nullptr), container);

  container->RemoveAllContents(1);
  EXPECT_EQ(life.log, (Log{"creating implicit", "closed implicit"}));
  EXPECT_EQ(Node::alive, 0);
}

TEST(Closing, UnderTheTestHarnessReportsBodiesActivatedTooOften) {
  InNewProcess({}, [] {
    setenv("Ybo_Activate", "200", 1);
    EnterTestHarness();
    Capture errors(HyxQelOutput::GetErr());
    // The setting of 200 shows up in the report as a limit of 2.000000: two activations of one
    // body give a ratio of 2 and pass, three give 3 and set code 88.
    for (const int activations : {2, 3}) {
      Model model;
      Node* const body = model.Add();
      for (int i = 0; i < activations; ++i) HyxRootContainerQel::UnderActivateObserver(body);
      model.Close();
      EXPECT_EQ(Contains(errors.Take(), "Activation_MaxNumber= 3 Activation_ratio= 3.000000 must not exceed 2.000000"),
                activations == 3);
      EXPECT_EQ(HyxRootContainerQel::Activate_RegressionStatus(), activations == 3 ? 88 : 0);
    }
  });
}

TEST(Closing, UnderTheTestHarnessReportsWhatOperationsHaveLeft) {
  const struct {
    const char* level;
    bool leavesObjects;
    int code;
  } cases[] = {{"2", true, 87}, {"2", false, 0}, {"4", false, 89}, {"1", true, 0}};
  // The report depends on the leftover node alone, as the persistent point is not counted. The
  // code also depends on the level: 2 gives 87 for a leftover, 1 accepts it, and 4 gives 89 when
  // there is none.
  for (const auto& [level, leavesObjects, code] : cases) {
    SCOPED_TRACE(level);
    InNewProcess({{"Ybo_LOG_NAME", "case"}, {"Ybo_OLK", level}}, [&] {
      Capture errors(HyxQelOutput::GetErr());
      Model model;
      model.Point()->IsQelKb()->SetPersistent(1);
      if (leavesObjects) model.Add();
      model.Close();
      EXPECT_EQ(Contains(errors.Take(), " cleaned= 1 "), leavesObjects);
      EXPECT_EQ(HyxRootContainerQel::Olk_RegressionStatus(), code);
    });
  }
}

TEST(OpenFactories, AreScannedInOrderOfCreation) {
  Model first, second, third;
  // Keeps the closed container's memory valid for the last check, where scanning on from it gives
  // null and not the third factory.
  const auto closed = HyxKeep(second.container);
  second.Close();
  const std::vector<HyxQelContainer*> both = AllOf(HyxQelContainer::Scan);
  const std::vector<HyxQelContainer*> implicit = AllOf(HyxRootContainerQel::ScanDoc);
  EXPECT_EQ(both, (std::vector<HyxQelContainer*>{first.container->GetExplicitContainer(), first.container,
                                                 third.container->GetExplicitContainer(), third.container}));
  EXPECT_EQ(implicit, (std::vector<HyxQelContainer*>{first.container, third.container}));
  EXPECT_EQ(HyxRootContainerQel::ScanDoc(closed.get()), nullptr);
}

TEST(OpenFactories, DoNotIncludeOneWhoseCreationFailed) {
  EXPECT_EQ(ErrorOf([] { HyxCreateQelContainer(HyxQelScaleLarge); }), "HyxGeoObInErrorDataQel");
  FactoryLife life;
  life.failsAt = "creating";
  life.fail = RaiseForeignError;
  EXPECT_THROW(HyxCreateQelContainer(0.001), std::runtime_error);
  EXPECT_EQ(HyxRootContainerQel::ScanDoc(nullptr), nullptr);
  // Must be cleared before the next model is made, as life still hears of its creation.
  life.failsAt = "";
  const Model model;
  EXPECT_EQ(CountOpenContainers(), 2);
}

// The subscriber has subscribed to the new factory by then, and so holds what is left of it.
TEST(OpenFactories, DoNotIncludeOneThatASubscriberRefuses) {
  struct Visit : HyxQelEventCallback {
    using HyxQelEventCallback::HyxQelEventCallback;
    void Callback(HyxIQelUnknown*, Notification) override {}
  };
  struct Refusal : FactoryLife {
    void Creating(HyxGeoFactory* factory) override {
      FactoryLife::Creating(factory);
      visits.push_back(std::make_unique<Visit>(factory));
      static_cast<HyxQelContainer*>(factory->IsQelKb())->Add(new Node, 1);
      RaiseOwnError();
    }
    std::vector<std::unique_ptr<Visit>> visits;
  };
  std::stringstream file;
  // Saved before any Refusal exists, since that would refuse this model too. The temporary model
  // lives until the call has returned.
  HyxSaveQelContainer(Model().factory, file);
  const std::pair<const char*, std::function<void()>> creations[] = {
      {"created", [] { HyxCreateQelContainer(0.001); }},
      {"created alone", [] { HyxRootContainerQel::CreationQel(nullptr); }},
      {"loaded", [&] { HyxLoadQelContainer(file); }}};
  for (const auto& [name, create] : creations) {
    SCOPED_TRACE(name);
    Refusal refusal;
    EXPECT_EQ(ErrorOf(create), "HyxTalvexInputError");
    EXPECT_EQ(refusal.log, (Log{"creating implicit", "closed implicit"}));
    EXPECT_EQ(HyxRootContainerQel::ScanDoc(nullptr), nullptr);
    EXPECT_EQ(Node::alive, 0);
    ASSERT_EQ(refusal.visits.size(), 1u);
    refusal.visits.clear();
  }
}

TEST(OpenFactories, AreReportedAtExitUnderTheTestHarness) {
  InNewProcess({}, [] {
    Capture harness(HyxQelOutput::GetYbo());
    Model model;
    EXPECT_EQ(HyxQelContainer::ChkCtrClosure(), 0);
    // Outside the harness an open factory gives 0. Inside, 84 means that it was not closed, 85
    // that it was closed but is still held.
    EnterTestHarness();
    EXPECT_EQ(HyxQelContainer::ChkCtrClosure(), 84);
    EXPECT_TRUE(harness.Take().ends_with("*\n<**  Close()   lacking (RC=84) on  Factory # 1\n"));

    auto held = HyxKeep(model.factory);
    model.Close();
    EXPECT_EQ(HyxQelContainer::ChkCtrClosure(), 85);
    EXPECT_TRUE(harness.Take().ends_with("*\n<**  Release() lacking (RC=85) on  Factory # 1\n"));
    held.reset();
    EXPECT_EQ(HyxQelContainer::ChkCtrClosure(), 0);
  });
}

TEST(ContainersInThreads, AreMadeClosedAndListedAtOnce) {
  HyxQelSession* const session = HyxQelObject::CreateIfNeededSession();
  const SeveralThreads threads;
  // Stays open throughout, so the reader sees at least 1 factory and, with one for each of the
  // four workers, at most 5. Creations that fail must not show up in that count.
  const Model before;
  std::atomic<int> working = 4;
  threads.Run(5, [&](int thread) {
    if (thread == 0) {
      while (working > 0) {
        HyxListPtrHyxIQelUnknown factories;
        session->GetImplicitAliveFactories(factories);
        ASSERT_TRUE(factories.Size() >= 1 && factories.Size() <= 5);
      }
      return;
    }
    for (int round = 0; round < 500; ++round) {
      Model model;
      HyxCartesianPoint* const point = model.Point();
      EXPECT_EQ(model.factory->FindObjectFromTag(1, 1), point);
      EXPECT_NE(ErrorOf([] { HyxCreateQelContainer(HyxQelScaleLarge); }), "none");
    }
    --working;
  });
  EXPECT_EQ(CountOpenContainers(), 2);
}

TEST(ContainersInThreads, MayBeTheFirstOnesOfTheProcess) {
  InNewProcess({}, [] {
    const SeveralThreads threads;
    std::latch start(4);
    threads.Run(4, [&](int) {
      // Lets the four threads reach the first creation together, when nothing has been set up by
      // an earlier one.
      start.arrive_and_wait();
      HyxGeoFactory* const factory = HyxCreateQelContainer(0.001);
      EXPECT_NE(factory, nullptr);
      HyxCloseQelContainer(factory);
    });
  });
}

TEST(ContainersInThreads, TakeAndGiveUpObjectsUnderTheirLock) {
  const SeveralThreads threads;
  Model model;
  threads.Run(4, [&](int) {
    for (int i = 0; i < 5000; ++i) {
      HyxCartesianPoint* const point = model.Point();
      if (i % 2) model.factory->Remove(point);
    }
  });
  // Each of the 4 threads keeps 2,500 of its 5,000 points, those with an even i. The last check
  // looks for a tag not smaller than its successor, so no match means strictly rising tags and
  // none given twice.
  const Tags tags = TagsIn(model);
  EXPECT_EQ(tags.size(), 10'000u);
  EXPECT_EQ(model.container->GetObjectsCount(), 10'000u);
  EXPECT_EQ(std::ranges::adjacent_find(tags, std::greater_equal()), tags.end());
}

}
}
