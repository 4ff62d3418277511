#include "HyxError.h"
#include "HyxQelTransaction.h"
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>

namespace {
std::string ended;
constexpr unsigned lookUps = HyxQelTransaction::ManyLookUpsByTag;
constexpr unsigned load = HyxQelTransaction::ContainerLoad;
}

TEST(Transaction, IsFoundWhileOpenInnermostFirst) {
  {
    const std::unique_ptr<HyxQelTransaction> outer(HyxQelTransaction::Create(lookUps));
    const std::unique_ptr<HyxQelTransaction> other(HyxQelTransaction::Create(load));
    const std::unique_ptr<HyxQelTransaction> inner(HyxQelTransaction::Create(lookUps));
    EXPECT_EQ(HyxQelTransaction::TrueSearch(lookUps), inner.get());
    EXPECT_EQ(HyxQelTransaction::TrueSearch(HyxQelTransaction::InjectionLoad), nullptr);
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 3);
    EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 513u);
    std::thread([] { EXPECT_EQ(HyxQelTransaction::TrueSearch(lookUps), nullptr); }).join();

    other->Clean();   // not the innermost one
    EXPECT_EQ(HyxQelTransaction::TrueSearch(load), nullptr);
    EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, lookUps);

    HyxQelTransaction copy(*inner);
    EXPECT_EQ(HyxQelTransaction::TrueSearch(lookUps), inner.get());
    copy.Clean();
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 2);
  }
  EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 0);
  EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 0u);
}

TEST(Transaction, RunsEachFunctionOnceAtItsEnd) {
  ended.clear();
  {
    HyxQelTransaction transaction(lookUps);
    transaction.AtEndOfTransaction([] { (new HyxError(7u))->Throw(); });
    void (*const note)() = [] { ended += HyxQelTransaction::TrueSearch(lookUps) ? "open " : "over "; };
    transaction.AtEndOfTransaction(note);
    transaction.AtEndOfTransaction(note);
    EXPECT_EQ(ended, "");
  }
  EXPECT_EQ(ended, "over ");   // the error before it went no further
}
