/*
 * Checks operator names that count their callers, and the tables that hold such names. A name is
 * identified by its text, so another object with the same text can find or remove the stored one.
 * Names are shared between tables through a counter, which the last test follows.
 */
#include "ErrorOf.h"
#include "HyxQelOperatorNames.h"
#include <gtest/gtest.h>

namespace {

TEST(OperatorNames, CountTheCallsOfEachCaller) {
  HyxQelOperatorName sweep("Sweep");
  EXPECT_EQ(sweep.GetCallers(), nullptr);
  const std::string longName(50, 'x');
  // The repeated caller raises a count instead of adding an entry, and the null caller is ignored,
  // so two names remain.
  for (const char* caller : {"Fillet", longName.c_str(), "Fillet", (const char*)nullptr}) sweep.AddCaller(caller);

  const HyxQelOperatorNames& callers = *sweep.GetCallers();
  ASSERT_EQ(callers.Size(), 2);
  EXPECT_EQ(callers.Locate("Fillet")->GetNumberOfCalls(), 2u);
  EXPECT_EQ(callers.Locate(longName.c_str())->GetNumberOfCalls(), 1u);
  EXPECT_EQ(callers.Locate("Sweep"), nullptr);
  HyxUnicodeString text("Called by ");
  // GetName appends to the text it is given.
  callers.Get(1)->GetName(text);
  EXPECT_EQ(text, ("Called by " + longName).c_str());
}

TEST(OperatorNames, TellWhichOperatorsAreManagers) {
  for (const char* name :
       {"HyxCloneManager", "HyxTransfoManager", "TopSmartBodyDuplicator", "BodyDatumiser", "DynTransformation"})
    EXPECT_TRUE(HyxQelOperatorName(name).IsManager()) << name;
  // Only whole names count: a part of a manager's name or an extra character is not enough.
  for (const char* name : {"Sweep", "HyxClone", "HyxCloneManager2", ""})
    EXPECT_FALSE(HyxQelOperatorName(name).IsManager()) << name;
}

TEST(OperatorNames, EndWithTheLastTableThatHoldsThem) {
  HyxQelOperatorNames first, second;
  // Allocated with new because the last table that lets go of it ends its life.
  auto* const shared = new HyxQelOperatorName("Sweep");
  EXPECT_EQ(first.Insert(shared), 1);
  EXPECT_EQ(second.Insert(shared), 1);
  HyxQelOperatorName other("Sweep");
  EXPECT_EQ(first.Insert(&other), 0);

  EXPECT_EQ(first.Remove(&other), 1);   // by its name
  EXPECT_EQ(first.Remove(&other), -1);
  // The count was back to 1 after the first table let go, leaving only the second one's hold.
  EXPECT_EQ(shared->IncreaseCounter(), 2);
  // Undoes the extra count, so that the second table's hold is again the last.
  EXPECT_EQ(shared->DecreaseCounter(), 1);
  EXPECT_EQ(ErrorOf([&] { first.Insert(nullptr); }), "HyxFatalError");
}

}
