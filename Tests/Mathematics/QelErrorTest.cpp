#include "HyxQelError.h"
#include "HyxQelnull.h"
#include <gtest/gtest.h>

namespace {

TEST(MathematicsError, NamesTheWrongValue) {
  const HyxQelIndexOutOfRangeError index(7, 0, 3);
  EXPECT_EQ(index.GetNLSRequest(), "HyxQelIndexOutOfRangeError 7 0 3");
  EXPECT_TRUE(index.IsAKindOf("HyxQelInputError"));
  EXPECT_EQ(HyxQelNoMoreMemoryError(1ull << 40).GetNLSRequest(), "HyxQelNoMoreMemoryError 1099511627776");
}

TEST(FatalTrap, TellsThePlaceOfItsCaller) {
  const int line = __LINE__ + 2;
  try {
    HyxQelnull();
  } catch (HyxError* error) {
    EXPECT_EQ(error->GetNLSRequest(), "HyxQelnull");
    EXPECT_STREQ(error->GetSourceFileName(), __FILE__);
    EXPECT_EQ(error->GetSourceLineNumber(), line);
    HyxError::Flush(error);
  }
}

}
