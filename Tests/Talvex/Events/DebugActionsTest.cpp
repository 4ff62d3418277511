/*
 * Checks how the environment setting HyxJorEvt is turned into a set of actions for each event.
 * Each case runs in a new process, where the library is declared with StartLibrary as its start
 * function; loading it fills known. IsActive then says whether anything is wanted and hands out
 * the same actions on request.
 */
#include "HyxJorEvtAction.h"
#include "HyxQelDynamic.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"

namespace {

typedef HyxJorEvtActions Actions;

Actions known;   // what the library finds wanted while it is loaded

void StartLibrary() { HyxJorEvtAction::IsActive(&known); }

// Sets the same actions for all ten events; the values follow the order of the fields.
Actions AtEveryEvent(unsigned actions) {
  return {actions, actions, actions, actions, actions, actions, actions, actions, actions, actions};
}

}

TEST(DebugActions, AreReadFromTheSetting) {
  Actions afterClose = AtEveryEvent(Actions::Tessellate);
  afterClose.Create |= Actions::Clean;
  afterClose.CloseAfter |= Actions::Clean;
  // The first part has 12 characters, so longest has exactly 1024 and is still read. With one
  // more, the whole setting is ignored.
  const std::string longest = "Clean=Create" + std::string(1024 - 12, '+'), tooLong = longest + "+";

  const struct {
    const char* setting;
    Actions actions;
    const char* report;
  } cases[] = {
      {"Clean=Create+CloseAfter,Tessellate=All", afterClose, ""},
      {"clean=Close+OpenAfter", {.CloseAfter = 2, .OpenAfter = 2}, ""},
      {"DeltaMem=SaveBeforeAfter+Nothing+Extrapol", {.SaveBefore = 1, .SaveAfter = 1, .Extrapol = 1}, ""},
      {"DumpMemory", {}, ""},
      {"CLEAN=All,Dummy=Completed+GenericNamed", {.Completed = 4, .GenericNamed = 4}, "<**HyxJorEvt ? \"CLEAN=All\"\n"},
      {longest.c_str(), {.Create = 2}, ""},
      {tooLong.c_str(), {}, ""},
  };
  for (const auto& [setting, actions, report] : cases) {
    SCOPED_TRACE(setting);
    InNewProcess({{"HyxQelDebug", "1"}, {"HyxJorEvt", setting}}, [&] {
      HyxQelDynamic::Declare(HyxQelDynamic::DebugEvt, StartLibrary);
      Capture said(HyxQelOutput::GetOut());
      EXPECT_EQ(HyxJorEvtAction::IsActive(), actions != Actions());
      EXPECT_EQ(said.Take(), report);
      EXPECT_EQ(known, actions);
      // Filled with 1 beforehand, so that a field which IsActive leaves untouched is noticed.
      Actions again = AtEveryEvent(1);
      HyxJorEvtAction::IsActive(&again);
      EXPECT_EQ(again, actions);
    });
  }
}

TEST(DebugActions, AreNotWantedWithoutTheirLibrary) {
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxJorEvt", "Clean=All"}}, [] {
    Actions actions = AtEveryEvent(1);
    EXPECT_EQ(HyxJorEvtAction::IsActive(&actions), 0);
    EXPECT_EQ(actions, Actions());
  });
}
