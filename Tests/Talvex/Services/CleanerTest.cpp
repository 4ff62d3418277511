/*
 * Checks the table of cleaner rules and the switches that turn the cleaner and the C1 modeler on.
 * Rules are looked up by number, position or code, and each definition carries the state of its
 * current run. The switches start from environment variables and can be changed by calls; as they
 * hold for the whole process, tests either run in a new one or put the switch back.
 */
#include "HyxGeoClean.h"
#include "HyxQelCleanerSwitches.h"
#include "HyxQelDebug.h"
#include "HyxQelRuleDef.h"
#include "HyxSettings.h"
#include "HyxVd_CHECKUP.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"

namespace {

using Ids = HyxGeoClnIDs;

}

TEST(CleanerRules, AreFoundByNumberPositionAndCode) {
  EXPECT_EQ(Ids::GetNbRules(0), 32);
  // Positions run from 1 to 32, and GetRankInTab must undo GetRule for each of them.
  for (int position = 1; position <= Ids::GetNbRules(0); ++position)
    EXPECT_EQ(Ids::GetRankInTab(Ids::GetRule(position, 0)), position);
  for (const int outside : {-1, 0, 33, 99}) EXPECT_EQ(Ids::GetRule(outside, 0), Ids::NoRule) << outside;

  EXPECT_EQ(Ids::GetRule("INF_1"), Ids::PlaneOriginOutsideModel);
  // Text after a complete code is ignored, but a code that is cut short finds nothing.
  EXPECT_EQ(Ids::GetRule("FED_3 and more"), Ids::FatEdgesOfCompletedBody);
  EXPECT_EQ(Ids::GetRule("FED"), Ids::NoRule);
  EXPECT_EQ(Ids::GetRule(nullptr), Ids::NoRule);
}

TEST(CleanerRules, SayWhatTheyCheckAndUnknownOnesAreUndefined) {
  EXPECT_STREQ(Ids::GetCheckupCode(Ids::MacroPointGap), "Geometry.Gap");
  EXPECT_EQ(Ids::GetTargetType(Ids::MacroPointGap), HyxMacroPointType);
  EXPECT_EQ(Ids::GetPreviousRule(Ids::FatVerticesOfFactory), Ids::FatEdgesOfFactory);
  const Ids::RuleID unknown{12345};
  EXPECT_EQ(Ids::GetCode(unknown), nullptr);
  EXPECT_STREQ(Ids::GetDescription(unknown), "Undefined Rule");
  EXPECT_STREQ(Ids::GetRuleDomainName(unknown), "Geometry");
}

TEST(CleanerRules, AreRemovedAtTheEndOfAProcessThatAsksForIt) {
  for (const bool isWanted : {false, true}) {
    InNewProcess({}, [&] {
      // Called before there is any user of the table, which must do no harm.
      Ids::_CleanAtExit();
      // Two users, while the table is removed by a single call.
      const Ids user(0), another(0);
      Ids::_CleanMyselfCleanerTable = isWanted;
      Ids::_CleanAtExit();
      // Starts at -1 so that 0 proves the count is written even when the table is gone.
      int count = -1;
      EXPECT_EQ(Ids::GetTAB_GEOCLEAN_RULE_DEFS(0, &count) == nullptr, isWanted);
      EXPECT_EQ(count, isWanted ? 0 : 32);
      EXPECT_EQ(ErrorOf([] { Ids::GetNbRules(0); }), isWanted ? "HyxQelNoMoreMemoryError" : "none");
    });
  }
}

TEST(CleanerRules, KeepTheirRunToThemselves) {
  HyxQelRuleDef rule = *Ids::GetRuleDefinition(Ids::SurfaceClosure);
  rule.run.number = 3;
  rule.run.data = &rule;
  rule.run.lasting[1] = &rule;
  // A copied definition starts with a fresh run, although number was 3 in the source.
  EXPECT_EQ(HyxQelRuleDef(rule).run.number, 0);
  Ids::InitOneRule(&rule);
  EXPECT_EQ(rule.run.data, nullptr);
  EXPECT_EQ(rule.run.number, 0);
  // Preparing a rule clears its run except for the lasting entries, which must survive from one
  // run to the next.
  EXPECT_EQ(rule.run.lasting[1], &rule);
}

TEST(CleanerBehavior, TakesOverKnownBitsOnly) {
  HyxGeoBehavior behavior;
  behavior.Add(HyxGeoBehavior(0x20 | HyxGeoBehavior::CleaningBit));
  EXPECT_TRUE(behavior.Cleaning());
  behavior.Remove(HyxGeoBehavior(0x20));
  EXPECT_TRUE(behavior.Cleaning());
  // The argument is the object itself, so it changes while it is being removed.
  behavior.Remove(behavior);
  EXPECT_FALSE(behavior.Cleaning());
}

TEST(CleanerSwitch, IsTurnedOnByTestsOfTheKernelAndByItsSetting) {
  // The variable HyxOjuDataCheck counts even when empty, as long as HyxVd_CHECKUP is not "NULL";
  // the framework name must be the kernel's own.
  const struct {
    const char *checks, *variable, *value;
    bool isOn;
  } cases[] = {{"1", "Ybo_FW_NAME", "Talvex.tst", true},
               {"1", "Ybo_FW_NAME", "Another.tst", false},
               {"1", "HyxOjuDataCheck", "", true},
               {"NULL", "HyxOjuDataCheck", "", false}};
  for (const auto& test : cases) {
    InNewProcess({{"Ybo_LOG_NAME", "case"}, {"HyxVd_CHECKUP", test.checks}, {test.variable, test.value}}, [&] {
      EXPECT_EQ(HyxTraces::HyxQelCleaner.active, test.isOn) << test.value;
      EXPECT_EQ(HyxQelCleanerIsActive(0), test.isOn) << test.value;
    });
  }
}

TEST(CleanerSwitch, FollowsItsTraceWhileCheckupsAreOn) {
  InNewProcess({{"HyxVd_CHECKUP", "1"}}, [] {
    HyxQelCleanerActivateHyxTrace(1);
    EXPECT_FALSE(HyxQelCleanerIsActive(0));
    EXPECT_TRUE(HyxQelCleanerIsActive(1));
    HyxVd_CHECKUP::SetDebugStatus(0);
    // With checkups off the switch keeps its last state, so this shows only once they are on again
    // below.
    HyxQelCleanerActivateHyxTrace(0);
    EXPECT_TRUE(HyxQelCleanerIsActive(1));
    HyxVd_CHECKUP::SetDebugStatus(1);
    EXPECT_FALSE(HyxQelCleanerIsActive(1));
    EXPECT_FALSE(HyxQelCleanerIsActive(0));
  });
}

TEST(C1Modeler, StartsAsItsVariableSaysAndReturnsToThat) {
  for (const bool isSet : {false, true}) {
    // Being set is what counts, as the value is empty.
    InNewProcess({{isSet ? "HyxQelC1Modeler" : "Unrelated", ""}}, [&] {
      Model model;
      // The modeler is reported as active only for a factory marked with this activity, so without
      // the mark both rounds would give false.
      HyxQelDebug::DefineIsDoing(model.factory, HyxQelFactoryC1);
      EXPECT_EQ(HyxQelC1ModelerIsActive(model.factory), isSet);
      ForceHyxQelC1ModelerIsActive(!isSet);
      EXPECT_EQ(HyxQelC1ModelerIsActive(model.factory), !isSet);
      ForceHyxQelC1ModelerIsActive(HyxQelC1ModelerAsConfigured);
      EXPECT_EQ(HyxQelC1ModelerIsActive(model.factory), isSet);
    });
  }
}

TEST(C1Modeler, AsksTheFactoryWhileItIsSwitchedOn) {
  Model model;
  // This test shares its process with others, so the switch must go back even if the test ends
  // early.
  const HyxAtScopeEnd restore([] { ForceHyxQelC1ModelerIsActive(HyxQelC1ModelerAsConfigured); });
  HyxQelDebug::DefineIsDoing(model.factory, HyxQelFactoryC1);
  EXPECT_FALSE(HyxQelC1ModelerIsActive(model.factory));
  // Any number is not needed to be 1: 5 switches it on as well.
  ForceHyxQelC1ModelerIsActive(5);
  EXPECT_TRUE(HyxQelC1ModelerIsActive(model.factory));
  EXPECT_FALSE(HyxQelC1ModelerIsActive(nullptr));
  // A new model's factory has no such mark, so the switch alone is not enough.
  EXPECT_FALSE(HyxQelC1ModelerIsActive(Model().factory));
}
