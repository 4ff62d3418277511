/*
 * Checks the texts that errors give to a user, and that a fatal trap reports the file and line of
 * the code that called it.
 */
#include "ErrorOf.h"
#include "HyxMathAxis.h"
#include "HyxQelError.h"
#include "HyxQelnull.h"
#include <gtest/gtest.h>

namespace {

TEST(MathematicsError, TellsAUserWhatIsWrong) {
  const HyxQelIndexOutOfRangeError index(7, 0, 3);
  EXPECT_EQ(index.GetNLSMessage(), "The index 7 is out of range.\nThe number of elements is 3, counted from 0.");
  EXPECT_TRUE(index.IsAKindOf("HyxQelInputError"));
  // The size needs more than 32 bits, so it must not be narrowed on its way into the text.
  EXPECT_EQ(HyxQelNoMoreMemoryError(1ull << 40).GetNLSMessage(), "There is no memory for 1099511627776 bytes.");
  EXPECT_EQ(MessageOf([] { HyxMathRaiseInputError("The directions are parallel"); }), "The directions are parallel");
  EXPECT_EQ(MessageOf([] { HyxQelInterruptCreation()->Throw(); }), "The operator was interrupted before its end.");
}

TEST(FatalTrap, TellsThePlaceOfItsCaller) {
  // The trap must stay exactly two lines below this one, or the expected line is wrong.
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
