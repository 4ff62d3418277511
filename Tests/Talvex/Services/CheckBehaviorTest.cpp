/*
 * Checks the behaviors that set how the kernel checks for as long as they live, and the marks for
 * failed rules on an object. Living behaviors are known process-wide: the newest one decides the
 * mode, while the rules of all of them are gathered. A test must therefore leave none alive, or
 * the next would not start from the configured mode.
 */
#include "HyxBody.h"
#include "HyxQelCheckBehavior.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <memory>

namespace {

constexpr HyxGeoClnIDs::RuleID Rule(int number) { return HyxGeoClnIDs::RuleID(number); }

std::unique_ptr<HyxQelCheckBehavior> Behavior(HyxQelCheckDefinition kind, std::initializer_list<int> rules = {}) {
  auto behavior = std::make_unique<HyxQelCleanerCheckBehavior>(kind);
  for (const int rule : rules) behavior->AddQelCleanerRule(Rule(rule));
  return behavior;
}

}

TEST(CheckBehavior, HoldsFromItsStartToItsEndWhateverTheOrder) {
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentBehavior(), HyxQelCheckAsConfigured);
  auto first = Behavior(HyxQelCheckAndThrow), second = Behavior(HyxQelNoCheck), third = Behavior(HyxQelCheckAndView);
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentFilter(), third.get());
  // Ending one from the middle must not disturb the newest, which stays in force.
  second.reset();
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentBehavior(), HyxQelCheckAndView);
  third.reset();
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentBehavior(), HyxQelCheckAndThrow);
  first.reset();
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentFilter(), nullptr);
}

TEST(CheckBehavior, GathersTheRulesOfAllAndFindsOneThatHasAny) {
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentQelCleanerFilter(), nullptr);
  // 510 is given twice but kept once, hence the count of 2 below.
  const auto oldest = Behavior(HyxQelCheckAndThrow, {510, 10, 510});
  const auto middle = Behavior(HyxQelCheckAndThrow, {20, 10});
  middle->AddQelCleanerRuleToSkip(Rule(50));
  const auto current = Behavior(HyxQelCheckAndThrow);
  EXPECT_EQ(oldest->GetNbCleanerRules(), 2);
  // The newest behavior has no rules yet, so the search goes on and answers with the oldest that
  // has some, not with middle.
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentQelCleanerFilter(), oldest.get());

  HyxRawCollint rules, rulesToSkip;
  HyxQelCheckBehavior::GetListOfQelCleanerRulesInAllBehaviors(&rules, nullptr);
  HyxQelCheckBehavior::GetListOfQelCleanerRulesInAllBehaviors(nullptr, &rulesToSkip);
  // Gathered from oldest to newest, each rule where it first occurs: 510 and 10, then 20 from
  // middle, whose 10 is already there.
  constexpr int expected[] = {510, 10, 20};
  EXPECT_EQ(rules, HyxRawCollint(expected, 3));
  EXPECT_EQ(rulesToSkip.Size(), 1);

  current->AddQelCleanerRule(Rule(20));
  EXPECT_EQ(HyxQelCheckBehavior::GetCurrentQelCleanerFilter(), current.get());
}

TEST(CheckBehavior, NotesOnAnObjectWhichRulesHaveFailed) {
  Model model;
  HyxIQelObject* const point = model.Point();
  EXPECT_FALSE(HyxQelCheckBehavior::IsQelCleanerRuleStatusKO(point, Rule(580)));
  // Removing a mark that was never set is allowed.
  HyxQelCheckBehavior::UnsetQelCleanerRuleStatusKO(point, Rule(580));
  HyxQelCheckBehavior::SetQelCleanerRuleStatusKO(point, Rule(580));
  EXPECT_TRUE(HyxQelCheckBehavior::IsQelCleanerRuleStatusKO(point, Rule(580)));
  EXPECT_FALSE(HyxQelCheckBehavior::IsQelCleanerRuleStatusKO(point, Rule(510)));
  HyxQelCheckBehavior::UnsetQelCleanerRuleStatusKO(point, Rule(580));
  EXPECT_FALSE(HyxQelCheckBehavior::IsQelCleanerRuleStatusKO(point, Rule(580)));
  EXPECT_EQ(ErrorOf([] { HyxQelCheckBehavior::IsQelCleanerRuleToSkip(nullptr, Rule(580)); }), "HyxFatalError");
}
