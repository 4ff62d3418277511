#include "HyxVd_CheckupTables.h"
#include <gtest/gtest.h>
#include <set>

namespace {

// The checkup looks rows up by these keys, so a second row for a key would be lost.
TEST(CheckupTables, HaveOneRowForEachKey) {
  std::set<std::pair<std::string, std::string>> parameters;
  for (const auto& row : HyxVd_CheckupTables::AuthorizedByParameter)
    parameters.emplace(row.operatorId, row.parameterId);
  EXPECT_EQ(parameters.size(), 19u);

  std::set<std::string> operators;
  for (const auto& row : HyxVd_CheckupTables::AuthorizedByOperator) operators.emplace(row.operatorId);
  EXPECT_EQ(operators.size(), 15u);
}

}
