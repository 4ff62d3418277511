#include "HyxError.h"
#include "HyxQelTransaction.h"
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>

namespace {
std::string ended;
}

TEST(Transaction, IsFoundWhileOpenInnermostFirst) {
  {
    const std::unique_ptr<HyxQelTransaction> outer(HyxQelTransaction::Create(1)), other(HyxQelTransaction::Create(512)),
        inner(HyxQelTransaction::Create(1));
    EXPECT_EQ(HyxQelTransaction::TrueSearch(1), inner.get());
    EXPECT_EQ(HyxQelTransaction::TrueSearch(16), nullptr);
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 3);
    EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 513u);
    std::thread([] { EXPECT_EQ(HyxQelTransaction::TrueSearch(1), nullptr); }).join();

    other->Clean();   // not the innermost one
    EXPECT_EQ(HyxQelTransaction::TrueSearch(512), nullptr);
    EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 1u);

    HyxQelTransaction copy(*inner);
    EXPECT_EQ(HyxQelTransaction::TrueSearch(1), inner.get());
    copy.Clean();
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 2);
  }
  EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 0);
  EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 0u);
}

TEST(Transaction, RunsEachFunctionOnceAtItsEnd) {
  ended.clear();
  {
    HyxQelTransaction transaction(1);
    transaction.AtEndOfTransaction([] { (new HyxError(7u))->Throw(); });
    void (*const note)() = [] { ended += HyxQelTransaction::TrueSearch(1) ? "open " : "over "; };
    transaction.AtEndOfTransaction(note);
    transaction.AtEndOfTransaction(note);
    EXPECT_EQ(ended, "");
  }
  EXPECT_EQ(ended, "over ");   // the error before it went no further
}
