/*
 * Runs whole checkups over small graphs of nodes and then the checks that follow the completion of
 * an object. Nodes count their own visits, so a test can tell which objects a run reached and how
 * often, apart from the number of reports it returned. Completion depends on settings, environment
 * variables and static state of the checkup. These are changed for a scope, and the cached status
 * must be marked unread after each change, or the former value would still apply.
 */
#include "CheckedNode.h"
#include "HyxListOfHyxQelObjects.h"
#include "HyxMathDebug.h"
#include "HyxQelCheckBehavior.h"
#include "HyxQelDebugUI.h"
#include "HyxQelErrorLog.h"
#include "HyxQelHashTable.h"
#include "HyxQelTransaction.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Playback/Session.h"
#include "Talvex/WithSetting.h"
#include <filesystem>
#include <fstream>

namespace {

typedef HyxVd_CHECKUP::KindOfReport Kind;

// A kernel error is caught by the run and becomes a report, whereas the foreign exception below
// passes through to the caller.
void RaiseError(HyxVd_CHECKUP&, CheckedNode&) { HyxFatalError::Stop("no curve"); }
void RaiseForeign(HyxVd_CHECKUP&, CheckedNode&) { throw std::runtime_error("foreign"); }

struct Display : HyxQelDebugUI {
  HYX_DISPLAY_SERVICES(HYX_BRIDGE_NEUTRAL)
};

// Reads the settings of the checkup anew, now and at the end.
struct FreshStatus {
  FreshStatus() { HyxVd_CHECKUP::YboCheckUpLog = HyxVd_CHECKUP::SettingsUnread; }
  // Marks the status unread once more, so that the next test doesn't inherit what was read here.
  ~FreshStatus() { HyxVd_CHECKUP::YboCheckUpLog = HyxVd_CHECKUP::SettingsUnread; }
};

}

TEST(CheckupRun, ChecksAndFollowsWhatIsSharedOnce) {
  Model model;
  auto* const shared = model.Add<CheckedNode>(FindOffense);
  // The chain lies between the two faulty nodes, so the second one is found only if the run
  // follows the links all the way.
  const std::vector<Node*> chain = Chain(model, longChain);
  shared->LinkTo(chain.front());
  auto* const last = model.Add<CheckedNode>(FindOffense);
  chain.back()->LinkTo(last);
  for (int i = 0; i < 1000; ++i) model.Add<CheckedNode>()->LinkTo(shared);

  HyxVd_CHECKUP checkup("", 0);
  // A thousand further roots lead to the shared node, yet it is checked and reported once. The two
  // reports are those of the shared node and of the last one.
  EXPECT_EQ(checkup.Generate(model.container, Kind::Errors, HyxVd_CHECKUP::AllRoots), 2);
  EXPECT_EQ(shared->checkCount, 1);
  EXPECT_EQ(last->checkCount, 1);
  // The same checkup starts anew: both nodes are checked again in spite of their earlier marks,
  // and the former reports aren't added to the result.
  EXPECT_EQ(checkup.Generate(shared, Kind::Errors, 0), 2);
  EXPECT_EQ(shared->checkCount, 2);
}

TEST(CheckupRun, GoesOnAfterErrorsAndReportsTheirObject) {
  Model model;
  auto* const root = model.Add<CheckedNode>(RaiseError);
  auto* const sound = model.Add<CheckedNode>(FindOffense);
  root->LinkTo(sound);
  HyxVd_CHECKUP checkup("", 0);
  Capture errors(HyxQelOutput::GetErr());
  // The interrupted check counts as one report, and the linked node is still reached and adds the
  // second.
  EXPECT_EQ(checkup.Generate(root, Kind::Errors, 0), 2);
  EXPECT_EQ(MessagesOf(checkup), "*** Geometry_1 could not be checked to the end: no curve\n"
                                 "*** Geometry_2 has a mapping that does not cover its limits\n");
  EXPECT_EQ(errors.Take(), "<*** HyxVd_CHECKUP, report interrupted on object : Geometry_1\n");

  root->check = RaiseForeign;
  EXPECT_THROW(checkup.Generate(root, Kind::Errors, 0), std::runtime_error);
  // The exception must not leave a transaction open. The run after it shows that the same checkup
  // can still be used.
  EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 0);
  root->check = FindGap;
  EXPECT_EQ(checkup.Generate(root, Kind::Errors, 0), 2);
}

TEST(CheckupRun, LetsACheckStartAnotherCheckup) {
  Model model;
  auto* const root = model.Add<CheckedNode>();
  auto* const faulty = model.Add<CheckedNode>(FindOffense);
  root->LinkTo(faulty);
  int foundInside = 0;
  // The inner run checks the faulty node before the outer one gets there. The outer run must still
  // report it, so visits can't be shared between the two.
  root->check = [&](HyxVd_CHECKUP&, CheckedNode&) {
    HyxVd_CHECKUP inner("", 0);
    foundInside = inner.Generate(faulty, Kind::Errors, 0);
  };
  HyxVd_CHECKUP checkup("", 0);
  EXPECT_EQ(checkup.Generate(root, Kind::Errors, 0), 1);
  EXPECT_EQ(foundInside, 1);

  // A checkup of all objects meets the root again, whose check isn't over.
  root->check = [&](HyxVd_CHECKUP& outer, CheckedNode&) {
    HyxVd_CHECKUP inner("", 0);
    foundInside = inner.Generate(model.container, Kind::Errors, HyxVd_CHECKUP::ShownBodies);
    // Starts the running checkup again from within the root's check. If the root were checked anew
    // here, this function would call itself without end.
    outer.Generate(model.container, Kind::Errors, HyxVd_CHECKUP::AllRoots);
  };
  EXPECT_EQ(checkup.Generate(root, Kind::Errors, 0), 1);
  EXPECT_EQ(foundInside, 1);
}

TEST(CheckupRun, ReportsEachObjectThatIsGone) {
  Model model;
  auto* const sound = model.Add<CheckedNode>(FindOffense);
  HyxQelObject *const first = model.Add<CheckedNode>(), *const second = model.Add<CheckedNode>();
  for (HyxQelObject* gone : {first, second}) model.factory->Remove(static_cast<HyxIQelObject*>(gone->GetInterface()));
  // The temporary model ends with this statement, so the pointer leads to a container that is
  // already closed.
  HyxQelContainer* const closed = Model().container;

  HyxVd_CHECKUP checkup("", 0);
  EXPECT_EQ(checkup.Generate(first, Kind::Errors, 0), 1);
  EXPECT_EQ(checkup.Generate(closed, Kind::Errors, HyxVd_CHECKUP::AllRoots), 1);
  HyxListPtrHyxQelObject objects;
  for (HyxQelObject* object : {static_cast<HyxQelObject*>(sound), first, second, first}) objects.Append(object);
  // One report for the offense and one for each of the two removed objects. The second mention of
  // the first object adds nothing.
  EXPECT_EQ(checkup.CheckupExplicit(objects, nullptr), 3);
  const HyxQelCleanerCheckBehavior behavior(HyxQelCheckAndThrow);
  EXPECT_TRUE(Caught([&] { HyxVd_CHECKUP::Checkup(first); }));
}

TEST(CheckupRun, ShowsFaultyGeometryOnADisplay) {
  Model model;
  auto* const faulty = model.Add<CheckedNode>(FindOffense);
  faulty->NoShow();
  HyxVd_CHECKUP checkup("", 0);
  checkup.Generate(faulty, Kind::Errors, 0);
  EXPECT_TRUE(faulty->IsNoShow());
  // Nothing but the existence of this object differs from the run before, and it is enough to make
  // the faulty node visible.
  const Display display;
  checkup.Generate(faulty, Kind::Errors, 0);
  EXPECT_FALSE(faulty->IsNoShow());
}

TEST(CheckupRun, TakesTheObjectsThatAreAskedFor) {
  Model model, other;
  auto* const root = model.Add<CheckedNode>(FindOffense);
  auto* const linked = model.Add<CheckedNode>(FindOffense);
  auto* const body = model.Add<CheckedNode>(FindOffense, HyxBodyType);
  auto* const hidden = model.Add<CheckedNode>(FindOffense, HyxBodyType);
  auto* const foreign = other.Add<CheckedNode>(FindOffense);
  root->LinkTo(linked);
  hidden->NoShow();
  HyxListPtrHyxIQelObject interfaces = ListOf({root, linked});
  HyxListPtrHyxQelObject objects, one;
  for (HyxQelObject* object : {root, body}) objects.Append(object);
  one.Append(body);
  // The addresses are divided by 16 because the low bits of aligned pointers hardly differ. The
  // comparison answers 0 for equal keys.
  HyxQelHashTable table([](void* object) { return unsigned(size_t(object) / 16); },
                        [](void* a, void* b) { return int(a != b); }, 10);
  table.Insert(linked->Interface());

  // Gives a digit for each node in the order of the list below, then the number of reports. "11000
  // 2, published" means that root and linked were each checked once, the others not at all, with
  // two reports and an attribute set in the session.
  const auto checked = [&](auto run) {
    const std::vector<CheckedNode*> nodes{root, linked, body, hidden, foreign};
    // The counts add up over the runs, so each run starts from zero.
    for (CheckedNode* node : nodes) node->checkCount = 0;
    HyxVd_CHECKUP checkup("", 0);
    const Session session;
    HyxechSetup::_Domains = HyxechSetup::CheckUp;
    const int reports = run(checkup);
    std::string counts;
    for (CheckedNode* node : nodes) counts += std::to_string(node->checkCount);
    return counts + " " + std::to_string(reports) + (session.set->GetCurrentAttribute() ? ", published" : "");
  };
  const auto container = [&](HyxQelContainer* container, int scan) {
    return checked([&](auto& checkup) { return checkup.Generate(container, Kind::Errors, scan); });
  };
  EXPECT_EQ(container(model.container, HyxVd_CHECKUP::AllRoots), "11110 4");
  EXPECT_EQ(container(model.container, HyxVd_CHECKUP::ShownBodies), "11110 4");
  // Without a container the run covers the other model too, which adds the foreign node.
  EXPECT_EQ(container(nullptr, HyxVd_CHECKUP::AllRoots), "11111 5");
  // The cast picks the overload for objects, since a bare null pointer would fit the one for
  // containers as well.
  EXPECT_EQ(checked([](auto& checkup) { return checkup.Generate((HyxQelObject*)nullptr, Kind::Errors, 0); }),
            "11111 5");
  EXPECT_EQ(checked([&](auto& checkup) { return checkup.Generate(root, Kind::Errors, 0); }), "11000 2, published");
  EXPECT_EQ(checked([&](auto& checkup) { return checkup.Generate(model.factory, interfaces, Kind::Errors); }),
            "11000 2, published");
  EXPECT_EQ(checked([&](auto& checkup) { return checkup.CheckupExplicit(objects, nullptr); }), "11100 3");
  // The list names the body and the table adds the linked node by its interface. The root isn't
  // reached, because links are followed from an object and not back to it.
  EXPECT_EQ(checked([&](auto& checkup) { return checkup.CheckupExplicit(one, &table); }), "01100 2");
}

TEST(Completion, TakesItsStatusFromTheEnvironment) {
  const struct {
    const char* variable;
    bool hasHarness;
    int status;
    HyxVd_CHECKUP::LogState log;
  } cases[] = {{nullptr, false, HyxVd_CHECKUP::ChecksOff, HyxVd_CHECKUP::NoLog},
               {"1", false, HyxVd_CHECKUP::ChecksThrow, HyxVd_CHECKUP::NoLog},
               {"3", false, HyxVd_CHECKUP::ChecksOff, HyxVd_CHECKUP::NoLog},
               {nullptr, true, HyxVd_CHECKUP::ChecksUnderHarness, HyxVd_CHECKUP::LogNotMade},
               {"-3", true, 3, HyxVd_CHECKUP::LogNotMade},
               {"xNULL", true, HyxVd_CHECKUP::ChecksOff, HyxVd_CHECKUP::NoLog}};
  for (const auto& [variable, hasHarness, status, log] : cases) {
    SCOPED_TRACE(variable ? variable : "unset");
    const WithSetting checkup(&HyxSettings::HyxVd_CHECKUP, variable);
    // One declaration serves both cases: without a harness it sets a variable of another name.
    const WithVariables harness{{hasHarness ? "Zud_Ybo_OUT" : "Unused", "."}};
    // Whether a harness is present is remembered, so it has to be read again once the variables
    // are set, and again after the loop when they are gone.
    HyxQelIsUnderYbo::Reread();
    const FreshStatus fresh;
    // Has to come first, because this call reads the settings and thereby gives the log state that
    // the next line compares.
    EXPECT_EQ(HyxVd_CHECKUP::GetDebugStatus(), status);
    EXPECT_EQ(HyxVd_CHECKUP::YboCheckUpLog, log);
  }
  HyxQelIsUnderYbo::Reread();
}

TEST(Completion, ChecksOnlyWhenThatIsOn) {
  Model model;
  auto* const node = model.Add<CheckedNode>(FindOffense);
  Capture out(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  const auto complete = [&] {
    // The key is 0 when the completion raises nothing. The second value shows that no checkup is
    // left behind, even when an error ends the call.
    const unsigned key = KeyOf([&] { node->Completed(0, "Fillet", nullptr); });
    return std::pair(key, HyxVd_CHECKUP::IsCheckUpAlreadyCreated());
  };
  const FreshStatus status;
  EXPECT_EQ(complete(), std::pair(0u, false));
  EXPECT_EQ(node->Check(), 0);
  EXPECT_EQ(node->checkCount, 0);
  {
    // Switches the checks on for this block although the setting is off. The inner behavior then
    // switches them off again, so the latest one decides.
    const HyxQelCleanerCheckBehavior behavior(HyxQelCheckAndThrow);
    EXPECT_EQ(complete(), std::pair(unsigned(HyxVd_CHECKUP::SevereErrors), false));
    EXPECT_NE(out.Take().find("\"Fillet\" Completion of Geometry_1 gives 1 CheckUp events"), std::string::npos);
    EXPECT_EQ(node->Check(), 1);
    const HyxQelCleanerCheckBehavior none(HyxQelNoCheck);
    EXPECT_EQ(complete(), std::pair(0u, false));
  }
  const WithSetting on(&HyxSettings::HyxVd_CHECKUP, "1");
  // Declared after the setting, so that the next completion reads the new value and not the
  // remembered one.
  const FreshStatus changed;
  EXPECT_EQ(complete().first, HyxVd_CHECKUP::SevereErrors);
  // A gap is reported as a tolerated error, which doesn't raise an error at completion as an
  // offense does.
  node->check = FindGap;
  EXPECT_EQ(complete(), std::pair(0u, false));
  HyxVd_CHECKUP::DisableCompleted(1);
  // Earlier completions have already run the check, so the count is compared with this value and
  // not with zero.
  const int checks = node->checkCount;
  EXPECT_EQ(complete(), std::pair(0u, false));
  EXPECT_EQ(node->checkCount, checks);
  // This is static state and would silence the completions of later tests.
  HyxVd_CHECKUP::DisableCompleted(0);
}

TEST(Completion, TellsOfBothObjectsWhenACheckCompletesAnotherOne) {
  Model model;
  auto *const node = model.Add<CheckedNode>(FindOffense), *const linked = model.Add<CheckedNode>();
  auto* const other = model.Add<CheckedNode>(FindOffense);
  node->LinkTo(linked);
  // The mark left here must not keep the inner completion from checking the object again. The two
  // events expected below are one offense of the outer node and one of this object.
  HyxVd_CHECKUP("", 0).Generate(other, Kind::Errors, 0);   // which leaves it marked as checked
  linked->check = [&](HyxVd_CHECKUP&, CheckedNode&) {
    HyxVd_CHECKUP::CreateCheckUpForCompleted(other, "Inner");
    other->Completed(0, "Inner", nullptr);
  };
  const HyxQelCleanerCheckBehavior behavior(HyxQelCheckAndThrow);
  Capture out(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  EXPECT_EQ(KeyOf([&] { node->Completed(0, "Outer", nullptr); }), HyxVd_CHECKUP::SevereErrors);
  EXPECT_NE(out.Take().find("\"Outer\" Completion of Geometry_1 gives 2 CheckUp events"), std::string::npos);
}

TEST(Completion, ReportsWhatAnAttributeFinds) {
  Model model;
  Node* const node = model.Add();
  const HyxQelCleanerCheckBehavior behavior(HyxQelCheckAndThrow);
  Capture out(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  // Captures nothing, so it can be passed as a plain function pointer. It ignores the attribute,
  // which is null here.
  const auto check = [](HyxQelAttribute*, HyxQelObject* object, HyxVd_CHECKUP* checkup) {
    checkup->Offense(HyxQelCheck::Consistency, object, "Attribute", "Lost");
  };
  EXPECT_EQ(KeyOf([&] { HyxVd_CHECKUP::IfDebugCompletedAttribute(nullptr, node, check, "Fillet"); }),
            HyxVd_CHECKUP::SevereErrors);
}

TEST(Completion, EndsACaseOfTheHarnessAndLogsItsErrors) {
  const std::string folder = testing::TempDir() + "CheckupOfHarness";
  std::filesystem::create_directories(folder);
  const WithVariables harness{{"Ybo_LOG_NAME", "Case"}, {"Zud_Ybo_OUT", folder.c_str()}, {"HyxVd_CHECKUP", "3"}};
  // In this style the test program is started anew for the exit, and the child runs this test from
  // its beginning. The folder and the variables must therefore be set up before that point. The
  // log is written by the child and read here from disk.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto complete = [] {
    Model model;
    model.Add<CheckedNode>(FindOffense)->Completed(0, "Fillet", nullptr);
  };
  EXPECT_EXIT(complete(), testing::ExitedWithCode(HyxVd_CHECKUP::SevereErrors), "");
  std::ostringstream log;
  log << std::ifstream(folder + "/HyxVd_CHECKUP").rdbuf();
  // The label has 31 characters and is padded with 27 blanks to a width of 58. The single error
  // gives two lines, and the second one also names the creation.
  const std::string label = "Z.ERROR.EdgeCurve.MappingLimits" + std::string(27, ' ');
  EXPECT_EQ(log.str(), label + " :Case\n" + label + " : CREATION Case\n");
  std::filesystem::remove_all(folder);
}
