// Results of comparisons, and what a context keeps of them. Real geometry is compared in TalvexQel/Comparison.
#include "HyxCompareContext.h"
#include "HyxQelStream.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

constexpr HyxCompareGeometryOutcome same = HyxCompareSame, different = HyxCompareDifferent, smaller = HyxCompareSmaller,
                                    larger = HyxCompareLarger, unavailable = HyxCompareUnavailable;

// The values are bits, so Both is 1 + 2. The table test adds up the sorts still allowed in the
// same way.
enum Parts { None = 0, Smaller = 1, Larger = 2, Both = 3 };

HyxCompareResult Result(HyxCompareGeometryOutcome outcome, int allowed, int met = None) {
  HyxCompareResult result(allowed & Smaller, allowed & Larger);
  result.SetOutcome(outcome);
  result.SetEncounteredSmaller(met & Smaller);
  result.SetEncounteredLarger(met & Larger);
  return result;
}

// A pair of which the context knows nothing leaves the outcome at HyxCompareNotDone.
HyxCompareGeometryOutcome OutcomeIn(HyxCompareContext& context, const Node* first, const Node* second) {
  HyxCompareResult result;
  context.GetComparison(first->Interface(), second->Interface(), result);
  return result.GetOutcome();
}

}

TEST(CompareResult, CombinesWhatWasMetWithWhatIsAllowed) {
  using Step = std::function<bool(HyxCompareResult&)>;
  const auto end = [](bool isSame) { return [=](HyxCompareResult& r) { return r.SetOutcome(isSame); }; };
  const auto known = [](HyxCompareGeometryOutcome o) {
    return [=](HyxCompareResult& r) { return r.UpdateForCachedResult(o); };
  };
  // [=] copies the object that other refers to. The copy is needed because the table passes
  // temporaries, which are gone when the step runs.
  const auto support = [](const HyxCompareResult& other) {
    return [=](HyxCompareResult& r) { return r.UpdateForDependentOutcomes(other); };
  };
  const Step own = [](HyxCompareResult& r) { return r.UpdateForCachedResult(); };
  // The verdict is read from the outcome here, while the other steps return the one of the method
  // they call.
  const Step parts = [](HyxCompareResult& r) {
    r.UpdateForSmallerAndLarger();
    return r.GetOutcome() != different;
  };
  // Each row applies one step to a result and gives the outcome and the sorts that remain allowed.
  // Meeting one sort rules out the other: "a smaller part decides" starts with Both and ends with
  // Smaller alone. In "one is smaller, the next is larger" the two contradict each other, so the
  // outcome is different.
  const struct {
    const char* name;
    HyxCompareResult result;
    Step step;
    HyxCompareGeometryOutcome outcome;
    int stillAllowed;
  } cases[] = {
      {"no part differs", Result(HyxCompareNotDone, Both), end(true), same, Both},
      {"a smaller part decides", Result(same, Both, Smaller), end(false), smaller, Smaller},
      {"but not without an outcome so far", Result(HyxCompareNotDone, Both, Smaller), end(true), different, Smaller},
      {"a larger part isn't allowed", Result(same, Smaller, Larger), end(true), different, None},
      {"parts of both sorts", Result(same, Both, Both), end(true), different, None},
      {"known as larger", Result(HyxCompareNotDone, Both), known(larger), larger, Larger},
      {"known as larger after a smaller part", Result(same, Both, Smaller), known(larger), different, Smaller},
      {"known as not comparable", Result(same, Both), known(unavailable), unavailable, Both},
      {"its own outcome isn't allowed", Result(smaller, Larger), own, different, Larger},
      {"its own outcome is allowed", Result(smaller, Both), own, smaller, Smaller},
      {"a support is the same", Result(same, Both), support(Result(same, Both)), same, Both},
      {"a support is smaller", Result(same, Both), support(Result(smaller, Both)), smaller, Smaller},
      {"one is smaller, the next is larger", Result(smaller, Both, Smaller), support(Result(larger, Both)), different,
       Smaller},
      {"one is larger, the next is the same", Result(larger, Both, Larger), support(Result(same, Both)), larger,
       Larger},
      {"a support allows no smaller one", Result(same, Both), support(Result(smaller, Larger)), different, Both},
      {"a support is different", Result(same, Both), support(Result(different, Both)), different, Both},
      {"parts make it larger", Result(same, None, Larger), parts, larger, None},
      {"parts make it different", Result(same, Both, Both), parts, different, None},
  };
  for (const auto& [name, before, step, outcome, stillAllowed] : cases) {
    HyxCompareResult result = before;
    const bool isAccepted = step(result);
    EXPECT_EQ(result.GetOutcome(), outcome) << name;
    // A step accepts the outcomes same, smaller and larger, and refuses different and unavailable.
    EXPECT_EQ(isAccepted, outcome == same || outcome == smaller || outcome == larger) << name;
    EXPECT_EQ(result.IsSmallerStillAllowed() + 2 * result.IsLargerStillAllowed(), stillAllowed) << name;
  }
}

TEST(CompareContext, TakesItsSettingsFromTheLevel) {
  // 5709 to 5712 lie on both sides of the thresholds 5710, 5711 and 5712, and 0 lies far below
  // them.
  for (const int level : {0, 5709, 5710, 5711, 5712}) {
    SCOPED_TRACE(level);
    const HyxKept<HyxSoftwareConfiguration> configuration(GetQelSoftwareConfiguration(level));
    // A tolerance of -1 isn't taken over, and neither is the NaN further down; 1e-38 is used for
    // both.
    HyxCompareContext context(configuration.get(), -1);
    EXPECT_EQ(context.GetTolerance(), 1e-38);
    EXPECT_EQ(context.GetCheckCurrentLimits(), level < 5710);
    EXPECT_EQ(context.GetCheckCircleMaxLimits(), level >= 5711);
    EXPECT_EQ(context.GetCheckMaximumLimits(), level >= 5712);

    Model model;
    const Node *const first = model.Add(), *const second = model.Add();
    context.StoreComparison(first->Interface(), second->Interface(), HyxCompareResult(smaller));
    context.SetTolerance(1);
    // Below 5710 the outcome stored under the former tolerance remains and, asked for in the
    // opposite order, turns from smaller to larger. From 5710 on, the new tolerance makes the
    // context forget it.
    EXPECT_EQ(OutcomeIn(context, second, first), level < 5710 ? larger : HyxCompareNotDone);
    context.SetTolerance(std::nan(""));
    EXPECT_EQ(context.GetTolerance(), 1e-38);
  }
}

TEST(CompareContext, KeepsOutcomesForTheObjectsAndRecordsThemOnlyWhenTagsTellThem) {
  Model model, other;
  const Node *const first = model.Add(HyxCurveType), *const second = model.Add(HyxCurveType);
  // The twins are made in the same order in another factory, so their tags can't tell them from
  // first and second.
  const Node *const firstTwin = other.Add(HyxCurveType), *const secondTwin = other.Add(HyxCurveType);
  HyxCompareContext context(nullptr, 0.001);
  const auto store = [&](const Node* a, const Node* b, HyxCompareGeometryOutcome outcome) {
    context.StoreComparison(a->Interface(), b->Interface(), HyxCompareResult(outcome));
  };
  // Writes the context, reads it into an empty one with the factory of model and counts what
  // arrives there. Outcomes left out of the record are thus missing from the count.
  const auto recorded = [&] {
    HyxQelStream stream;
    context.Stream(stream);
    HyxCompareContext read(nullptr, 0.001);
    read.UnStream(model.factory, stream);
    return read.GetNumCacheElements();
  };
  Capture trace(HyxQelOutput::GetOut());
  store(first, second, different);
  store(first, firstTwin, larger);
  store(first, second, same);   // what is known stays
  EXPECT_EQ(OutcomeIn(context, second, first), different);
  EXPECT_EQ(OutcomeIn(context, firstTwin, first), smaller);
  EXPECT_EQ(OutcomeIn(context, first, secondTwin), HyxCompareNotDone);
  // Two outcomes are kept but one is recorded, without a warning: first and firstTwin belong to
  // different factories.
  EXPECT_EQ(recorded(), 1);
  EXPECT_EQ(trace.Take(), "");

  // Once a pair of the other factory is stored as well, nothing is recorded, not even the pair
  // that was recorded before, and a warning is written.
  store(firstTwin, secondTwin, same);
  EXPECT_EQ(recorded(), 0);
  EXPECT_EQ(trace.Take(), "Warning: Not all cache elements have been streamed.\n");
}
