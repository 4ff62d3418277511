/*
 * Checks how the kernel reaches optional libraries through bridges: when a library is looked for,
 * what a bridge answers without it, and what it forwards once it is there. Fake services are
 * declared as a library's entry point or creator function, and they write what happens to the
 * string calls, which each test compares with an exact sequence. Both a bridge's search and the
 * installed service last for the whole process, so nearly every test body runs in a process of its
 * own, with the environment variables it needs.
 */
#include "HyxGeoClean.h"
#include "HyxGeoControl.h"
#include "HyxGeoDebug.h"
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxQelCleaner.h"
#include "HyxQelDebugUI.h"
#include "HyxQelExtensionsForPart.h"
#include "HyxQelObjectToOperator.h"
#include "HyxQelStreamImpl.h"
#include "HyxQelTopo.h"
#include "HyxQel_OMX_MLK_TRACKER.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"

namespace {

std::string calls;   // notes each call of a service below, and "load;" for each call of an entry point

// The new service is not handed back to anyone: constructing it is what makes it known to its
// bridge. The entry point runs only when the bridge looks for the library, so "load;" in calls
// marks that moment.
template <class Service> void Offer(HyxQelDynamic::Service descriptor) {
  HyxQelDynamic::Declare(descriptor, [] {
    calls += "load;";
    new Service;
  });
}

// Writes one override for a service macro. It returns an empty Result, which can differ from the
// bridge's own answer without a library: IsOutsideAnySubdSession gives 1 without a topology but 0
// through this override.
#define NOTING(Result, Name, parameters, ...)                                                                          \
  Result Do##Name(HYX_BRIDGE_EACH(HYX_BRIDGE_PARAMETER, parameters)) override {                                        \
    calls += #Name ";";                                                                                                \
    return HyxBridgeType<Result>();                                                                                    \
  }

struct Topology : HyxQelTopo {
  HYX_TOPOLOGY_SERVICES(NOTING, NOTING)
};
struct Display : HyxQelDebugUI {
  HYX_DISPLAY_SERVICES(NOTING)
};
struct Documents : HyxQelExtensionsForPart {
  HYX_PART_SERVICES(NOTING)
};

struct Control : HyxGeoControl {
  HYX_CONTROL_SERVICES(NOTING)
};

// The two init hooks are written by hand because they must answer different numbers, 1 and 2,
// which show that each tag gets the value of its own hook. They add nothing to calls.
struct Follower : HyxGeoDebug {
  HYX_DEBUG_HOOKS(NOTING, HYX_BRIDGE_NOTHING)
  unsigned DoHyxQelFollowTag_init() override { return 1; }
  unsigned DoHyxQelJournalFollowTag_init() override { return 2; }
};

// Gives neutral answers throughout, so that Cleaner need only override the few services its test
// depends on.
struct IdleCleaner : HyxGeoClean {
  HYX_CLEANER_SERVICES(HYX_BRIDGE_NEUTRAL, HYX_BRIDGE_NEUTRAL)
};
// Is active only when a model closes, and then offers a single rule.
struct Cleaner : IdleCleaner {
  unsigned char DoIsActivedAt(HyxQelEventType occasion, HyxGeoBehavior&) override {
    return occasion == HyxQelEvent_Close;
  }
  const HyxGeoClnIDs::RuleID* DoGetActivedRules(int& count) override {
    // Static, because the caller reads the rule through the returned pointer after this function
    // has ended.
    static constexpr HyxGeoClnIDs::RuleID rule{7};
    count = 1;
    return &rule;
  }
  HyxError* DoRun(const HyxListPtrHyxIQelUnknown& objects, int count, const HyxGeoClnIDs::RuleID* rules,
                  HyxQelEventType, const HyxGeoBehavior*) override {
    // Notes the last rule and the first object, as the list counts from 1. With count 1 and rule 7
    // on a closing model this gives "rule 7 on HyxGeoFactory;".
    calls += "rule " + std::to_string(rules[count - 1]) + " on " + objects[1]->IsA() + ";";
    return new HyxError(1u);
  }
};

// Unlike NOTING this overrides the plain name without "Do" and leaves calls alone, so only Create
// shows up there.
#define ANSWERING_NOTHING(Result, Name, parameters, ...)                                                               \
  Result Name(HYX_BRIDGE_EACH(HYX_BRIDGE_PARAMETER, parameters)) override { return HyxBridgeType<Result>(); }
struct IdleRules : HyxQelCleanerBridge {
  HYX_QEL_CLEANER_SERVICES(ANSWERING_NOTHING)
};
struct Rules : IdleRules {
  // Notes each request for the bridge but always returns the same object, so a single "load;"
  // proves that the creator was called once.
  static HyxQelCleanerBridge* Create() {
    calls += "load;";
    static Rules rules;
    return &rules;
  }
  unsigned char IsActive() override { return 1; }
  // Writes one character and no terminating zero, since the test passes the address of a single
  // char. It suits levels 0 to 9 only.
  void DecodeCodeLevel(int level, char* text) override { *text = char('0' + level); }
};

// Follows one object, the first that is reported; later creations and calls for other addresses
// are ignored, which keeps the expected text short and exact.
struct LeakTracker : HyxQel_OMX_MLK_TRACKER_Internal {
  void Create(const HyxBaseUnknown* object, HyxMetaClass* meta, const char* framework) override {
    if (tracked) return;
    tracked = object;
    calls += "first " + std::string(meta->IsA()) + " of " + framework + ";";
  }
  // The count is the one before the change: taking a second reference is noted as "add to 1", and
  // dropping it again as "release of 2".
  void AddRef(const HyxBaseUnknown* object, long count) override { Note(object, "add to", count); }
  void Release(const HyxBaseUnknown* object, long count) override { Note(object, "release of", count); }
  void Destroy(const HyxBaseUnknown* object) override { Note(object, "end with", 0); }

  void Note(const HyxBaseUnknown* object, const std::string& what, long count) {
    if (object == tracked) calls += what + " " + std::to_string(count) + ";";
  }
  const HyxBaseUnknown* tracked = nullptr;
};

// Receives the value of its environment variable as setting, and writes it first, so the test sees
// that the value is passed on.
struct Tracker : HyxQelObjectToOperator {
  static HyxQelObjectToOperator* Create(const char* setting) {
    calls += setting;
    return new Tracker;
  }
  void BeginOperatorRun(HyxQelOperator*) override {}
  void EndOperatorRun(HyxQelOperator*) override {}
  void ObjectCreated(short type) override { calls += " type " + std::to_string(type) + " "; }
  void SignalEvent(const char* name) override { calls += name; }
};

}

TEST(TopologyBridge, AnswersNeutrallyWithoutTheLibraryAndLooksForItOnce) {
  InNewProcess({}, [] {
    // Both start at 1 so that a result of 0 proves the bridge has written to them.
    int first = 1, second = 1;
    EXPECT_EQ(HyxQelTopo::GetStaticSharpnessData(nullptr, first, second, nullptr), nullptr);
    EXPECT_EQ(first | second, 0);
    // Comes too late on purpose: the call above has already searched in vain, and the bridge does
    // not search again. That is why "load;" is missing from calls below.
    Offer<Topology>(HyxQelDynamic::QelTopo);
    EXPECT_EQ(HyxQelTopo::CreateBody(nullptr, 0, "", "", 0), nullptr);
    EXPECT_EQ(HyxQelTopo::IsOutsideAnySubdSession(), 1);
    EXPECT_EQ(HyxQelTopo::TopologyIsNeeded(), -1);

    // A service constructed directly is used even after a failed search, so Activate reaches it.
    const Topology latecomer;
    HyxQelTopo::Activate(nullptr);
    EXPECT_EQ(calls, "Activate;");
  });
}

TEST(TopologyBridge, LoadsTheLibraryAtTheFirstNeedUnlessATopologyIsThere) {
  for (const bool isThere : {false, true}) {
    InNewProcess({}, [&] {
      Offer<Topology>(HyxQelDynamic::QelTopo);
      // Asking this does not count as a need: the bridge answers 1 by itself and does not load the
      // library that is on offer.
      EXPECT_EQ(HyxQelTopo::IsOutsideAnySubdSession(), 1);
      if (isThere) new Topology;
      // The first call answers 1, whether it has to load the topology or finds one there; the
      // second answers 0, and -1 means that there is none.
      EXPECT_EQ(HyxQelTopo::TopologyIsNeeded(), 1);
      EXPECT_EQ(HyxQelTopo::TopologyIsNeeded(), 0);
      EXPECT_EQ(HyxQelTopo::IsOutsideAnySubdSession(), 0);
      EXPECT_EQ(calls, isThere ? "IsOutsideAnySubdSession;" : "load;IsOutsideAnySubdSession;");

      // Deleting the service takes it away from the bridge, and the library is not loaded a second
      // time.
      delete static_cast<Topology*>(HyxQelTopo::GetQelImplement());
      EXPECT_EQ(HyxQelTopo::TopologyIsNeeded(), -1);
    });
  }
}

TEST(TopologyBridge, NamesItsDataInTheDumpOfAStream) {
  const Topology topology;
  HyxQelStream stream;
  Capture dump(HyxQelOutput::GetOut());
  for (const bool xml : {false, true}) {
    stream.GetImpl()->SetDumping(true, xml);
    // Drops the entries of the round before, as both rounds share this process.
    calls.clear();
    // Leaves no entry in calls, unlike the four calls that follow.
    HyxQelTopo::BetweenStreamAndMemory(nullptr, nullptr, stream, HyxQelEvent_Save);
    HyxQelTopo::StreamLyingOnData(nullptr, nullptr, stream);
    HyxQelTopo::StreamSharpnessData(nullptr, nullptr, stream);
    HyxQelTopo::UnStreamLyingOnData(nullptr, nullptr, stream, 0, 0);
    HyxQelTopo::UnStreamSharpnessData(nullptr, nullptr, nullptr, stream, 0, 0);
    EXPECT_EQ(calls, "StreamLyingOnData;StreamSharpnessData;UnStreamLyingOnData;UnStreamSharpnessData;");

    const std::string text = dump.Take();
    for (const std::string data : {"LyingOnData", "SharpnessData"}) {
      // The writing calls are named in the plain dump only, the reading ones in both.
      // "HyxQelTopo::Stream" does not occur within "HyxQelTopo::UnStream", so neither search can
      // find the other's text.
      EXPECT_EQ(text.find("HyxQelTopo::Stream" + data) == std::string::npos, xml) << text;
      EXPECT_NE(text.find("HyxQelTopo::UnStream" + data), std::string::npos) << text;
    }
  }
}

TEST(Bridges, ToDebuggingLibrariesAreLookedForOnlyWithDebugging) {
  for (const bool debugging : {false, true}) {
    InNewProcess({{"HyxQelDebug", debugging ? "1" : "0"}}, [&] {
      Offer<Documents>(HyxQelDynamic::ExtHyxPart);
      Offer<Display>(HyxQelDynamic::DebugUINQel);
      Offer<Follower>(HyxQelDynamic::DebugGeo);
      HyxQelExtensionsForPart::ParseDocumentNotification(nullptr);
      // Reads and empties calls in one step, so that the next check sees only its own entries. The
      // part library is loaded with or without debugging.
      EXPECT_EQ(std::exchange(calls, ""), "load;ParseDocumentNotification;");
      HyxQelDebugUI::RemoveAll(nullptr);
      EXPECT_EQ(std::exchange(calls, ""), debugging ? "load;RemoveAll;" : "");

      Model model;
      // The result is dropped at once, so one reference is taken and released. These are the last
      // two entries of calls; the model may have caused others before them, hence ends_with below.
      HyxKeep(model.Point());
      HyxGeoDebug::HyxQelJournalFollowTag_init();
      EXPECT_EQ(HyxGeoDebug::HyxQelFollowTag_Tag, debugging ? 1 : HyxGeoDebug::HyxQelFollowTag_Inactive);
      EXPECT_EQ(HyxGeoDebug::HyxQelJournalFollowTag_Tag, debugging ? 2 : HyxGeoDebug::HyxQelFollowTag_Inactive);
      EXPECT_EQ(calls.ends_with("HyxQelFollowTag_AddRef;HyxQelFollowTag_Release;"), debugging) << calls;
    });
  }
}

TEST(CleanerBridge, RunsTheRulesOnTheirOccasionOnceItsVariableOrACallerHasLoadedIt) {
  // Debugging is on in all three cases, so the first one shows that it does not load the cleaner
  // by itself: that takes the variable HyxGeoClean or a call of GetBridge.
  const struct {
    const char* variable;
    bool isAskedFor, runs;
  } cases[] = {{"Unrelated", false, false}, {"HyxGeoClean", false, true}, {"Unrelated", true, true}};
  for (const auto& test : cases) {
    InNewProcess({{"HyxQelDebug", "1"}, {test.variable, "1"}}, [&] {
      Offer<Cleaner>(HyxQelDynamic::HyxGeoClean);
      Model model;
      model.Point()->IsQelKb()->SetPersistent(1);
      if (test.isAskedFor) HyxGeoClean::GetBridge();
      model.Close();
      EXPECT_EQ(calls, test.runs ? "load;rule 7 on HyxGeoFactory;" : "");
    });
  }
}

TEST(ControlBridge, IsLoadedForDebuggingAndForAHarnessThatTreatsItHard) {
  // Hard treatment counts only if it names HyxGeoControl, as the first and third cases show;
  // debugging is enough whatever the name.
  const struct {
    const char *debugging, *hardSubjects;
    bool isThere;
  } cases[] = {{"0", "HyxVd_CHECKUP", false}, {"1", "HyxVd_CHECKUP", true}, {"0", "HyxGeoControl", true}};
  for (const auto& test : cases) {
    InNewProcess({{"HyxQelDebug", test.debugging}, {"Ybo_LOG_NAME", "case"}, {"Ybo_HardTreatment", test.hardSubjects}},
                 [&] {
                   Offer<Control>(HyxQelDynamic::HyxGeoControl);
                   HyxGeoControl::InitDefaultControl();
                   EXPECT_EQ(calls, test.isThere ? "load;InitDefaultControl;" : "") << test.hardSubjects;
                 });
  }
}

TEST(CleanerRulesBridge, IsLookedForOnceAndForwards) {
  for (const bool isThere : {false, true}) {
    InNewProcess({}, [&] {
      const auto offer = [] {
        HyxDeclareFunction("HyxQelCleaner", "HyxQelCleanerBridge_CREATOR",
                           reinterpret_cast<LibraryFunction>(Rules::Create));
      };
      if (isThere) offer();
      EXPECT_EQ(HyxQelCleaner::IsActive(), isThere);
      // In the round without an earlier offer this must change nothing, because IsActive has
      // already settled that there is no library.
      offer();
      // Stays '-' unless the call is forwarded to Rules, which turns 7 into '7'.
      char level = '-';
      HyxQelCleaner::DecodeCodeLevel(7, &level);
      EXPECT_EQ(level, isThere ? '7' : '-');
      EXPECT_EQ(HyxQelCleaner::CreateStaticTabOfAllQelRuleDefs(1), nullptr);
      EXPECT_EQ(calls, isThere ? "load;" : "");
    });
  }
}

TEST(OperatorTracker, HearsOfNewObjectsAndOfTheLastFactoryOnlyUnderItsVariable) {
  for (const bool isOn : {false, true}) {
    InNewProcess({{isOn ? "HyxQelObjectToOperator" : "Unrelated", "all"}}, [&] {
      HyxDeclareFunction("HyxQelKbSpecsQuery", "HyxQelObjectToOperator_CREATOR",
                         reinterpret_cast<LibraryFunction>(Tracker::Create));
      // The temporary model is gone at the end of this statement, so calls already holds the end
      // of the last factory: "all", then " type 10 ", then "NoMoreGeoFactory".
      Model().Point();
      EXPECT_EQ(calls, isOn ? "all type 10 NoMoreGeoFactory" : "");
    });
  }
}

TEST(LeakTracker, FollowsObjectsFromTheFirstOneToTheEndOfTheProcessOnlyWithDebugging) {
  for (const bool debugging : {false, true}) {
    InNewProcess({{"HyxQelDebug", debugging ? "1" : "0"}}, [&] {
      Offer<LeakTracker>(HyxQelDynamic::DebugFmiLeaks);
      auto* const node = new Node;
      HyxKeep(node);
      // Adds no entry to calls, as the node was already reported before HyxKeep took its
      // reference.
      EXPECT_EQ(node->MLKTracker_Init(Node::MetaObject()), debugging);
      node->Release();
      EXPECT_EQ(calls,
                debugging ? "load;first HyxQelObject of Talvex;add to 1;release of 2;release of 1;end with 0;" : "");
    });
  }
}
