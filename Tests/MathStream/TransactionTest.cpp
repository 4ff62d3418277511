#include "HyxError.h"
#include "HyxQelTransaction.h"
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <thread>

namespace {
std::string ended;
using enum HyxQelTransaction::Kind;
}

TEST(Transaction, IsFoundWhileOpenInnermostFirst) {
  {
    const std::unique_ptr<HyxQelTransaction> outer(HyxQelTransaction::Create(ManyLookUpsByTag));
    const std::unique_ptr<HyxQelTransaction> other(HyxQelTransaction::Create(ContainerLoad));
    const std::unique_ptr<HyxQelTransaction> inner(HyxQelTransaction::Create(ManyLookUpsByTag));
    EXPECT_EQ(HyxQelTransaction::TrueSearch(ManyLookUpsByTag), inner.get());
    EXPECT_EQ(HyxQelTransaction::TrueSearch(InjectionLoad), nullptr);
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 3);
    EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 513u);
    std::thread([] { EXPECT_EQ(HyxQelTransaction::TrueSearch(ManyLookUpsByTag), nullptr); }).join();

    other->Clean();   // not the innermost one
    EXPECT_EQ(HyxQelTransaction::TrueSearch(ContainerLoad), nullptr);
    EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, ManyLookUpsByTag);

    HyxQelTransaction copy(*inner);
    EXPECT_EQ(HyxQelTransaction::TrueSearch(ManyLookUpsByTag), inner.get());
    copy.Clean();
    EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 2);
  }
  EXPECT_EQ(HyxQelTransaction::_UsedTransactions, 0);
  EXPECT_EQ(HyxQelTransaction::_AllKindOfTransactions, 0u);
}

TEST(Transaction, RunsEachFunctionOnceAtItsEnd) {
  ended.clear();
  {
    HyxQelTransaction transaction(ManyLookUpsByTag);
    transaction.AtEndOfTransaction([] { (new HyxError(7u))->Throw(); });
    void (*const note)() = [] { ended += HyxQelTransaction::TrueSearch(ManyLookUpsByTag) ? "open " : "over "; };
    transaction.AtEndOfTransaction(note);
    transaction.AtEndOfTransaction(note);
    EXPECT_EQ(ended, "");
  }
  EXPECT_EQ(ended, "over ");   // the error before it went no further
}
