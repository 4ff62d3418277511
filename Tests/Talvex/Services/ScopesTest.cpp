// Scopes that code deep below finds as transactions.
#include "HyxLine.h"
#include "HyxMathAxis.h"
#include "HyxPlane.h"
#include "HyxQelBrixEdgeCurveEvaluator.h"
#include "HyxQelDebug.h"
#include "HyxQelDelayingEquationsLifeCycle.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>

namespace {

int LocksOf(HyxIQelObject* object) {
  int count = 0;
  HyxQelDebug::GetLockCount(object, count);
  return count;
}

}

TEST(DelayedEquations, AreKeptUntilTheScopeIsCleanedOrDeleted) {
  for (const bool isCleaned : {true, false}) {
    SCOPED_TRACE(isCleaned);
    Model model;
    const auto line = HyxKeep(model.factory->CreateLine(HyxMathO, HyxMathI));
    const auto plane = HyxKeep(model.factory->CreatePlane(HyxMathOIJ));
    // Adding 0 reads the number of references without changing it.
    const unsigned long uses = line->IsQelKb()->QelAddRef(0);
    std::unique_ptr<HyxQelDelayingEquationsLifeCycle> scope(HyxQelDelayingEquationsLifeCycle::Create(100));
    // The scope isn't handed to anyone: creating it is enough for a search by kind to find it.
    EXPECT_EQ(HyxQelTransaction::TrueSearch(HyxQelTransaction::DelayedEquations), scope.get());
    // Repeats aren't merged: each call takes one more lock and one more reference.
    for (int i = 0; i < 3; ++i) scope->AddDelayingCurve(line.get());
    scope->AddDelayingSurface(plane.get());
    EXPECT_EQ(LocksOf(line.get()), 3);
    EXPECT_EQ(LocksOf(plane.get()), 1);
    EXPECT_EQ(line->IsQelKb()->QelAddRef(0), uses + 3);

    // One unlock too many, from elsewhere, doesn't keep the scope from letting go of the plane.
    line->Unlock();
    // The scope has 3 locks to give back but the line has only 2 left. Clean raises for the
    // missing one, yet only after it has let go of everything; the deletion in the other pass lets
    // no error out.
    if (isCleaned) EXPECT_EQ(ErrorOf([&] { scope->Clean(); }), "HyxGeoObIntError");
    else scope.reset();
    EXPECT_EQ(LocksOf(line.get()), 0);
    EXPECT_EQ(LocksOf(plane.get()), 0);
    // Holds after Clean too, when the scope object itself still exists.
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 0);
    // A cleaned scope ignores what it is given, so the line gets no new lock.
    if (scope) scope->AddDelayingCurve(line.get());
    EXPECT_EQ(LocksOf(line.get()), 0);
  }
}

TEST(DelayedEquations, RefuseWhatIsNoLiveGeometry) {
  Model model;
  // The reference keeps the removed line in memory, so the scope meets a dead object and not a bad
  // address.
  const auto removed = HyxKeep(model.factory->CreateLine(HyxMathO, HyxMathI));
  model.factory->Remove(removed.get());
  const std::unique_ptr<HyxQelDelayingEquationsLifeCycle> scope(HyxQelDelayingEquationsLifeCycle::Create(0));
  // A removed geometry and a null one are told apart by their errors.
  EXPECT_EQ(ErrorOf([&] { scope->AddDelayingCurve(removed.get()); }), "HyxGeoObInError");
  EXPECT_EQ(ErrorOf([&] { scope->AddDelayingSurface(nullptr); }), "HyxFatalError");
}

TEST(EdgeCurveSupports, AreKnownWhileTheScopeIsOpen) {
  Model model;
  HyxGeometry *const line = model.factory->CreateLine(HyxMathO, HyxMathI), *const point = model.Point();
  const std::unique_ptr<HyxQelBrixEdgeCurveEvaluator> scope(HyxQelBrixEdgeCurveEvaluator::Create());
  EXPECT_EQ(HyxQelTransaction::TrueSearch(HyxQelTransaction::EdgeCurveSupports), scope.get());
  // The line comes twice on purpose: the list keeps order and repetitions.
  for (HyxGeometry* support : {line, point, line}) scope->AddSupport(support);
  HyxListPtrHyxGeometry supports;
  scope->GetSupport(supports);
  EXPECT_EQ(std::vector(supports.begin(), supports.end()), (std::vector{line, point, line}));

  // After this the scope still accepts calls, but drops its supports and keeps no new ones.
  scope->Clean();
  scope->AddSupport(point);
  HyxListPtrHyxGeometry none;
  scope->GetSupport(none);
  EXPECT_EQ(none.Size(), 0);
}
