/*
 * Runs small programs in new processes and compares the words they write to the error stream, in
 * order, with the expected ones. ExpectRun says "exit" just before std::exit, so words after it
 * come from destructors and clean-up at the exit, and words before it from the program or from
 * static objects. WatchSession plants a witness that reports when the session lets go of it, and
 * StaticClient works with the library on both sides of main.
 */
#include "HyxCartesianPoint.h"
#include "HyxDebugBodyNameAttr.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelOutput.h"
#include "HyxQelSession.h"
#include "HyxQelStreamVersion.h"
#include "HyxSettings.h"
#include "HyxVunGeoAtExitQel.h"
#include "KeptOnPurpose.h"
#include "Talvex/Model.h"
#include "Talvex/WithVariables.h"
#include <gtest/gtest.h>
#include <iostream>

namespace {

void Say(const char* text) { std::cerr << text << ';'; }

// Says "cleaned" when the session lets go of what it holds.
void WatchSession() {
  struct Witness : HyxBaseUnknown {
    ~Witness() override { Say("cleaned"); }
  };
  // The temporary HyxKept gives up its reference at the end of this statement, so from then on the
  // session alone keeps the witness alive, and "cleaned" marks the moment it is let go.
  HyxQelObject::CreateIfNeededSession()->SetOMBSession(HyxKept<Witness>(new Witness).get());
}

Model* NewFilledModel() {
  Model* const model = new Model;
  HyxCartesianPoint* const point = model->Point();
  point->PutAttribute(new HyxDebugBodyNameAttr("origin"));
  model->Add()->LinkTo(point);
  return model;
}

// The pointer to the new model is dropped here, so nothing closes its container before the exit.
void LeaveModelOpen() {
  const KeptOnPurpose kept;
  NewFilledModel();
}

// A program's static object, which works with the library before main and after it.
struct StaticClient {
  StaticClient() {
    // This constructor runs in each process of the test program, so it does nothing unless the
    // variable is defined. An empty value is enough, since getenv then still returns a pointer
    // that is not null.
    if (!std::getenv("WithStaticClient")) return;
    if (HyxSettings::Get().HyxOptimise_Level == 3) Say("settings");
    const HyxQelAttributeDef* definition;
    HyxQelAttributeDef::FindDefinition("InternalQelAttr", "HyxQelAttributeOld", definition, /*noBind*/ 1);
    if (definition) Say("attributes");
    model.reset(NewFilledModel());
  }
  ~StaticClient() {
    if (!model) return;
    // A point is made and found again by its tag after main has ended, so the factory must still
    // be in working order while static objects are destroyed.
    if (model->factory->FindObjectFromTag(model->Point()->GetPersistentTag())) Say("found");
    model.reset();
    // Closing the last container must not take the session along: it still has to answer here.
    if (Node::alive == 0 && HyxQelQuerySession()) Say("closed");
  }

  // Stays null unless WithStaticClient is defined, and the destructor relies on that to stay
  // silent.
  std::unique_ptr<Model> model;
} staticClient;

// Runs the program in a new process up to its very end, which must be a sound one.
void ExpectRun(void (*program)(), const std::string& said) {
  // The text is matched as a regular expression anchored at both ends, so a word too many, a
  // missing one or a wrong order fails as surely as a wrong exit code.
  const auto runAndExit = [program] {
    program();
    Say("exit");
    std::exit(0);
  };
  // This style starts the program afresh instead of only forking it, so the static objects are
  // built again under the variables that the test has set.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(runAndExit(), testing::ExitedWithCode(0), "^" + said + "$");
}

TEST(StartUp, RegistersTheInterfacesOfTheSessionAndTheStreamBinder) {
  HyxBaseUnknown* const session = HyxQelObject::CreateIfNeededSession();
  EXPECT_EQ(HyxKept<HyxIQelSession>(HyxQuery<HyxIQelSession>(session)).get(), HyxQelQuerySession());
  EXPECT_TRUE(HyxKept<HyxOGMCoreIContent>(HyxQuery<HyxOGMCoreIContent>(session)));

  const HyxKept<HyxBaseUnknown> binder(HyxBaseUnknown::QueryInterface("HyxQelStreamBinder", "HyxTalvex"));
  ASSERT_TRUE(binder);
  static_cast<HyxQelStreamBinder&>(*binder).Bind();
  // Binding a second time must still give 1; the result of the first call is not looked at.
  EXPECT_EQ(static_cast<HyxQelStreamBinder&>(*binder).Bind(), 1);
}

TEST(StartUpDeathTest, ServesTheStaticObjectsOfAProgramFromFirstToLast) {
  const WithVariables variables{{"WithStaticClient", ""}, {"HyxOptimise_Level", "3"}};
  // The constructor of the static client says the first two words before main, and its destructor
  // says the last two after "exit".
  ExpectRun([] { Say("main"); }, "settings;attributes;main;exit;found;closed;");
}

TEST(ExitDeathTest, CleansUpOnceWhateverIsLeft) {
  struct Case {
    const char* name;
    void (*program)();
    const char* said;
  };
  const Case cases[] = {{"nothing was made", [] {}, "exit;"},
                        {"the session", WatchSession, "exit;cleaned;"},
                        {"a container still open",
                         [] {
                           WatchSession();
                           LeaveModelOpen();
                         },
                         "exit;cleaned;"},
                        {"asked for before there was anything",
                         [] {
                           // An early request finds no session, and it must not use up the
                           // clean-up that the later session needs at the exit.
                           HyxVunGeoAtExit();
                           WatchSession();
                         },
                         "exit;cleaned;"},
                        {"asked for twice before the exit",
                         [] {
                           WatchSession();
                           HyxVunGeoAtExit();
                           // Neither this second call nor the exit may clean again, so "cleaned"
                           // appears once and before "exit".
                           HyxVunGeoAtExit();
                           if (!HyxQelQuerySession()) Say("no session");
                         },
                         "cleaned;no session;exit;"},
                        {"a reference on the session outlives it",
                         [] {
                           WatchSession();
                           // This reference keeps the session, and with it the witness, beyond the
                           // clean-up. It is given up when the lambda returns, hence "held" before
                           // "cleaned" and both before "exit".
                           const HyxKept<HyxIQelSession> session = HyxKeep(HyxQelQuerySession());
                           HyxVunGeoAtExit();
                           Say("held");
                         },
                         "held;cleaned;exit;"},
                        {"containers are closed and made after it",
                         [] {
                           WatchSession();
                           std::unique_ptr<Model> model(NewFilledModel());
                           HyxVunGeoAtExit();
                           model.reset();
                           // A whole model can still be made and closed after the clean-up, and no
                           // node may be left from either model.
                           delete NewFilledModel();
                           if (Node::alive == 0) Say("closed");
                         },
                         "cleaned;closed;exit;"}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    ExpectRun(c.program, c.said);
  }
}

TEST(ExitDeathTest, TellsTheTestHarnessOfOpenContainersOnceAndBeforeTheCleanUp) {
  const WithVariables harness{{"Ybo_LOG_NAME", "Case"}};
  const auto program = [] {
    HyxQelOutput::GetYbo().SetStream(&std::cerr);
    // Two models are made and this first one is closed at once, so the report may speak of the
    // second only.
    delete NewFilledModel();
    LeaveModelOpen();
    WatchSession();
  };
  // The parts [^#]* cannot run across another number sign, so a second report would break the
  // match. The line break followed by "cleaned;" fixes the report before the clean-up.
  ExpectRun(program, "exit;[^#]* after #[^#]*RC=84. on  Factory # 2\ncleaned;");
}

}
