#include "ErrorOf.h"
#include "HyxUnicodeString.h"
#include "HyxechAttribute.h"
#include "HyxechSetup.h"
#include "Probe.h"
#include "Talvex/Model.h"
#include <gtest/gtest.h>
#include <string>

TEST(Operator, HasAnExtensionOnlyOnceItIsNeeded) {
  Probe plain;
  short first = 0, second = 0;
  plain.GetResultStatus(first, second);
  EXPECT_EQ(first + second, 2);
  EXPECT_EQ(plain.GetWarningMode(), HyxQelWarningOff);
  EXPECT_EQ(plain.GetOperatorId(), nullptr);
  EXPECT_EQ(plain.GetSoftwareConfiguration(), nullptr);
  EXPECT_EQ(plain.GetExtensible(false), nullptr);

  plain.SetResultStatus(0, 1);
  EXPECT_NE(plain.GetExtensible(false), nullptr);
  plain.GetResultStatus(first, second);
  EXPECT_EQ(first, 0);
  EXPECT_EQ(second, 1);
}

TEST(Operator, LeavesAWarningModeOnlyThroughOff) {
  Probe op;
  op.SetWarningMode(HyxQelWarningOn);
  op.SetWarningMode(HyxQelWarningAdvancedMode);
  EXPECT_EQ(op.GetWarningMode(), HyxQelWarningOn);
  op.SetWarningMode(HyxQelWarningOff);
  op.SetWarningMode(HyxQelWarningAdvancedMode);
  EXPECT_EQ(op.GetWarningMode(), HyxQelWarningAdvancedMode);
}

TEST(Operator, KeepsItsFactoryAndTellsItsExtension) {
  Model model, other;
  Probe op([] { return 0; }, "cut", model.factory);
  EXPECT_EQ(op.Extension().GetFactory(), model.factory);
  op.DefineFactory(other.factory);
  EXPECT_EQ(op.Extension().GetFactory(), other.factory);
  other.Close();
  EXPECT_EQ(op.GetFactory()->IsNull(), 1);   // it can still be asked
}

TEST(Operator, RefusesAnExtensionThatAnotherOneHolds) {
  struct Second : HyxQelOperator {
    explicit Second(HyxExtGeoOperator* extension) : HyxQelOperator(nullptr, extension) {}
  };
  Model model;
  Probe first([] { return 0; }, "first", model.factory);
  EXPECT_EQ(ErrorOf([&] { Second second(&first.Extension()); }), "HyxFatalError");
  EXPECT_EQ(first.Extension().GetGMOperator(), &first);
  EXPECT_EQ(first.Extension().GetFactory(), model.factory);
}

TEST(Operator, StoresTheDescriptionsThatAreAskedFor) {
  Probe op([] { return 0; }, "cut");
  op.Run();
  const HyxKept<HyxechAttribute> record(new HyxechAttribute("run"));
  EXPECT_EQ(op.DumpObjects(HyxQelOperator::InputPart, nullptr, nullptr), E_FAIL);
  EXPECT_EQ(op.DumpObjects(0, record.get(), nullptr), 0);
  EXPECT_TRUE(record->GetSchema().empty());

  EXPECT_EQ(op.DumpObjects(HyxQelOperator::OutputPart, record.get(), nullptr), 0);
  HyxUnicodeString text;
  record->GetValue(HyxechSetup::DumpOutput(), &text);
  EXPECT_STREQ(text.CastToCharPtr(), " NumberOfReplay = 1\n");
  EXPECT_FALSE(record->HasValue(HyxechSetup::DumpInput()));
}
