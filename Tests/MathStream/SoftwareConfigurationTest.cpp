/*
 * Checks the level of a software configuration, given directly or found through the stack of the
 * running operators. Entries on that stack carry a code, the address of whoever posted them and a
 * value; the newest entry with the configuration code decides the level, and without one the
 * newest level holds.
 */
#include "HyxFedEx.h"
#include "HyxKept.h"
#include "HyxQelOutput.h"
#include "HyxSoftwareConfiguration.h"
#include <gtest/gtest.h>
#include <sstream>

TEST(SoftwareConfiguration, IsOpenAtTheNewestLevelOrClosedAtItsOwn) {
  const HyxKept<HyxSoftwareConfiguration> open(HyxCreateSoftwareConfiguration(HyxNewestRules));
  const HyxKept<HyxSoftwareConfiguration> closed(GetQelSoftwareConfiguration(HyxQelVersionLevel_FatEdgeFixed));
  EXPECT_EQ(GetQelLevel(open.get(), ""), GetNuvQelLevel());
  EXPECT_EQ(GetQelLevel(closed.get(), ""), HyxQelVersionLevel_FatEdgeFixed);
  EXPECT_EQ(GetQelLevel(nullptr, ""), 0);

  std::ostringstream text;
  HyxQelOutput output(&text);
  open->Dump(output);
  closed->Dump(text);
  // Dump ends no line, so the two texts run together.
  EXPECT_EQ(text.str(), "Level 6900 openLevel 6120");
}

TEST(SoftwareConfiguration, OfTheRunningOperatorIsFoundDeepBelow) {
  const HyxKept<HyxSoftwareConfiguration> outer(GetQelSoftwareConfiguration(5900));
  const HyxKept<HyxSoftwareConfiguration> inner(GetQelSoftwareConfiguration(5100));
  constexpr int otherCode = 8;
  int run = 0, step = 0, other = 0;
  EXPECT_EQ(HyxMathDirtyQelLevel(), GetNuvQelLevel());
  HyxFedEx::Put(HyxFedEx::ConfigurationCode, &run, outer.get());
  HyxFedEx::Put(otherCode, &run, &other);
  HyxFedEx::Put(HyxFedEx::ConfigurationCode, &step, inner.get());
  EXPECT_EQ(HyxMathDirtyQelLevel(), 5100);
  // This address has no entry, so nothing may be removed, not even the entries above.
  HyxFedEx::UnstackUntil(HyxFedEx::ConfigurationCode, &other);   // posted nothing
  EXPECT_EQ(HyxMathDirtyQelLevel(), 5100);
  HyxFedEx::UnstackUntil(HyxFedEx::ConfigurationCode, &run);   // with what an error left above it
  EXPECT_EQ(HyxMathDirtyQelLevel(), GetNuvQelLevel());
  EXPECT_EQ(HyxFedEx::Last(otherCode), &other);
  // The stack outlives the test, so the last entry has to go too.
  HyxFedEx::UnstackUntil(otherCode, &run);
}
