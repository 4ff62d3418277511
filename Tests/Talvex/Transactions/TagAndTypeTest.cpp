/*
 * Checks that a transaction is left out once the static filter list has an entry with its tag and
 * no type bit that the transaction lacks.
 */
#include "HyxGuards.h"
#include "HyxQelTransactionTagAndType.h"
#include <gtest/gtest.h>
#include <memory>

TEST(TransactionOfTagAndType, IsLeftOutByAnEntryWithItsTagAndOnlyBitsOfItsType) {
  const std::unique_ptr<HyxQelTransaction> transaction(HyxQelTransactionTagAndType::Create(12, 0b0110));
  // The list outlives this test, so it is emptied for the next one.
  const HyxAtScopeEnd clear([] { HyxQelTransaction::_FilterUsed = 0; });
  EXPECT_TRUE(transaction->IsTransactionFilteredByTagAndType());
  const struct {
    unsigned tag, type;
    bool isIn;
  } entries[] = {{13, 0b0110, true}, {12, 0b1110, true}, {12, 0b0100, false}, {13, 0b0001, false}};
  // The entries pile up. 0b1110 has a bit that 0b0110 lacks, so the second changes nothing; 0b0100
  // fits, and the last entry doesn't undo that.
  for (const auto& [tag, type, isIn] : entries) {
    const int entry = HyxQelTransaction::_FilterUsed++;
    HyxQelTransaction::_FilterTag[entry] = tag;
    HyxQelTransaction::_FilterGeometricType[entry] = type;
    EXPECT_EQ(transaction->IsTransactionFilteredByTagAndType(), isIn) << entry;
  }
}
