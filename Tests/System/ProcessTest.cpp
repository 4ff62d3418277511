#include "HyxGetEnv.h"
#include "HyxGetFunctionAddress.h"
#include "HyxStackTrace.h"
#include <cstdlib>
#include <gtest/gtest.h>

TEST(Environment, TextsOutliveTheirVariable) {
  setenv("HyxTestVariable", "a text that is too long to be kept inside of a string object", 1);
  const char* text = HyxGetEnv("HyxTestVariable");
  setenv("HyxTestVariable", "", 1);
  EXPECT_STREQ(text, "a text that is too long to be kept inside of a string object");
  EXPECT_EQ(HyxGetEnvValue("HyxTestVariable", &text), 0);
  EXPECT_STREQ(text, "");
  unsetenv("HyxTestVariable");
  EXPECT_EQ(HyxGetEnv("HyxTestVariable"), nullptr);
  EXPECT_NE(HyxGetEnvValue("HyxTestVariable", nullptr), 0);
}

TEST(Environment, LoginNameIsCutToItsBuffer) {
  char whole[256], cut[3];
  if (HyxGetLoginName(whole, sizeof whole)) GTEST_SKIP() << "this user has no name";
  EXPECT_EQ(HyxGetLoginName(cut, sizeof cut), 0);
  EXPECT_EQ(std::string(cut), std::string(whole).substr(0, 2));
}

namespace {

void Service() {}

const char* const ownEntry = "_Z21HyxGetFunctionAddressPKcS0_";

}

TEST(FunctionAddress, IsFoundInLibrariesByName) {
  const auto expected = reinterpret_cast<LibraryFunction>(&HyxGetFunctionAddress);
  EXPECT_EQ(HyxGetFunctionAddress("ZYRGROUP", ownEntry), expected);
  EXPECT_EQ(HyxGetFunctionAddress(nullptr, ownEntry), expected);
  EXPECT_EQ(HyxGetFunctionAddress("ZYRGROUP", "Absent"), nullptr);
  EXPECT_EQ(HyxGetFunctionAddress("Absent", ownEntry), nullptr);
  EXPECT_EQ(HyxGetFunctionAddress("", ownEntry), nullptr);
  EXPECT_EQ(HyxGetFunctionAddress("../lib/ZYRGROUP", ownEntry), nullptr);
}

TEST(FunctionAddress, IsThatOfADeclaredFunctionFirst) {
  HyxDeclareFunction("ZYRGROUP", ownEntry, Service);
  EXPECT_EQ(HyxGetFunctionAddress("ZYRGROUP", ownEntry), Service);
  HyxDeclareFunction("ZYRGROUP", ownEntry, nullptr);
  EXPECT_NE(HyxGetFunctionAddress("ZYRGROUP", ownEntry), Service);
}

struct StackUser {
  [[gnu::noinline]] static HyxStackTrace Take(int depth) {
    if (depth == 0) return HyxStackTrace();
    HyxStackTrace trace = Take(depth - 1);
    return trace;
  }
};

TEST(StackTrace, NamesTheFunctionsThatLedThere) {
  const HyxStackTrace trace = StackUser::Take(200);
  ASSERT_GT(trace.GetDepth(), 200);
  char text[100], cut[6];
  for (int frame : {0, 200}) {
    EXPECT_EQ(trace.Read(frame, text, sizeof text), 0);
    EXPECT_STREQ(text, "StackUser::Take(int)");
  }
  EXPECT_EQ(trace.Read(0, cut, sizeof cut), 0);
  EXPECT_STREQ(cut, "Stack");
  EXPECT_EQ(trace.Read(trace.GetDepth(), text, sizeof text), 1);
  EXPECT_EQ(trace.Read(-1, text, sizeof text), 1);
}
