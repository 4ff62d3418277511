/*
 * Calls the reporting methods of a checkup directly, without a run over the model, and looks at
 * what is kept, how it is classed, how it reads and where it is cut. The fixture starts a checkup
 * for one node that keeps all kinds of reports. The tests then change its kind, its level or the
 * model around it, so the order of the steps within a test matters.
 */
#include "CheckedNode.h"
#include "HyxQelOutput.h"
#include "Talvex/Capture.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>

namespace {

struct Checkup : testing::Test {
  Checkup() { checkup.InitCheckUp(node, HyxVd_CHECKUP::Everything); }
  // The trace is shared by the whole process, so it is switched off here even when a test ends
  // early.
  ~Checkup() override { HyxTraces::CheckPotDeVin.active = 0; }

  Model model;
  // The members are built in this order because the node needs the model. The checkup is destroyed
  // first, while its node still exists.
  CheckedNode* const node = model.Add<CheckedNode>();
  HyxVd_CHECKUP checkup{"", 0};
};

// Builds a report without a checkup, to test its limits. The further objects all repeat the main
// one and each integer is 7, since the tests read just their number.
HyxVdReport Report(HyxQelObject* object, const char* family, const char* name, int objects = 0, int integers = 0) {
  const std::vector<HyxQelObject*> further(objects, object);
  const std::vector<int> numbers(integers, 7);
  return HyxVdReport(HyxQelCheck::Geometry, object, family, HyxVdReport::Error, name, objects, further.data(), integers,
                     numbers.data(), 0, nullptr, 0, {}, 0);
}

}

TEST_F(Checkup, KeepsAndSelectsReportsByKind) {
  const auto reportAll = [&] {
    const auto error = HyxKept<HyxError>(new HyxFatalError("found by a rule"));
    // The entries of a braced list are evaluated from left to right, so the reports come in this
    // order. A null result means that the checkup didn't keep the report.
    return std::vector<bool>{checkup.Offense(HyxQelCheck::Geometry, node, "A", "b") != nullptr,
                             checkup.PotDeVin(HyxQelCheck::Geometry, node, "C", "d") != nullptr,
                             checkup.Warning(node, "E", "f") != nullptr, checkup.Respect(node, "G") != nullptr,
                             checkup.ReportError(node, node, error.get(), HyxQelCheck::Geometry, 0) != nullptr};
  };
  EXPECT_EQ(reportAll(), std::vector<bool>(5, true));
  EXPECT_EQ(checkup.NumberOfErrors(), 3);
  EXPECT_EQ(checkup.NumberOfRepressiveErrors(), 2);
  EXPECT_EQ(checkup.NumberOfObjections(), 1);
  EXPECT_EQ(checkup.NumberOfWarnings(), 1);
  EXPECT_EQ(checkup.NumberOfCleaners(), 1);

  const struct {
    HyxVd_CHECKUP::KindOfReport kind;
    // What is kept while reporting and what is selected afterwards can differ: ToleratedErrors
    // keeps three of the five sorts but selects one report from a full list.
    std::vector<bool> keeps;
    int selected;   // of one report of each sort
  } cases[] = {{HyxVd_CHECKUP::Errors, {1, 1, 0, 0, 1}, 3},
               {HyxVd_CHECKUP::Respects, {0, 0, 0, 1, 0}, 1},
               {HyxVd_CHECKUP::Everything, {1, 1, 1, 1, 1}, 5},
               {HyxVd_CHECKUP::ErrorsAndWarnings, {1, 1, 1, 0, 1}, 4},
               {HyxVd_CHECKUP::ErrorsWarningsAndCleaners, {1, 1, 1, 0, 1}, 4},
               {HyxVd_CHECKUP::Warnings, {0, 0, 1, 0, 0}, 1},
               {HyxVd_CHECKUP::ToleratedErrors, {1, 1, 0, 0, 1}, 1},
               {HyxVd_CHECKUP::Cleaners, {1, 1, 0, 0, 0}, 1},
               {HyxVd_CHECKUP::ErrorsAndCleaners, {1, 1, 0, 0, 1}, 2},
               {HyxVd_CHECKUP::KindOfReport(9), {0, 0, 0, 0, 0}, 0}};
  // Selects from the five reports made above, so it has to run before the next loop starts the
  // checkup again with other kinds. A selection without a match may be null, which counts as 0.
  for (const auto& [kind, keeps, selected] : cases) {
    const auto reports = checkup.GetReportOn(node, kind);
    EXPECT_EQ(reports ? reports->Size() : 0, selected) << kind;
  }
  for (const auto& [kind, keeps, selected] : cases) {
    checkup.InitCheckUp(node, kind);
    EXPECT_EQ(reportAll(), keeps) << kind;
  }
}

TEST_F(Checkup, TakesPotsDeVinAsItsLevelTheSettingsAndTheDocumentSay) {
  // Follows the result without a test for null, which works because the fixture keeps every kind
  // of report.
  const auto isTolerated = [&] { return checkup.PotDeVin(HyxQelCheck::Geometry, node, "A", "b")->isTolerated; };
  EXPECT_TRUE(isTolerated());
  checkup.SetExplicitCheckLvl(HyxVd_CHECKUP::AllSevere);
  EXPECT_FALSE(isTolerated());
  EXPECT_TRUE(checkup.PotDeVin(HyxQelCheck::Geometry, node, "A", "b")->isForced);

  model.container->SetQelDocument(reinterpret_cast<HyxQelDocument*>(&model));   // never read
  checkup.SetExplicitCheckLvl(HyxVd_CHECKUP::AllTolerated);
  EXPECT_TRUE(isTolerated());
  checkup.SetExplicitCheckLvl(HyxVd_CHECKUP::AsConfigured);
  EXPECT_FALSE(isTolerated());
  // Takes the document away, so that the trace alone makes the next report severe.
  model.container->SetQelDocument(nullptr);
  HyxTraces::CheckPotDeVin.active = 1;
  EXPECT_FALSE(isTolerated());
}

TEST_F(Checkup, ReadsInWordsWhenItsObjectsAreGone) {
  HyxCartesianPoint* const point = model.Point();
  const HyxUnicodeString gap("0.5");
  checkup.PotDeVin(HyxQelCheck::Geometry, point->IsQelKb(), "Geometry", "Gap", 0, nullptr, 0, nullptr, 1, &gap);
  checkup.Warning(point->IsQelKb(), "Unheard", "Of");
  EXPECT_EQ(MessagesOf(checkup), "$$$ CartesianPoint_2 has points that lie 0.5 apart\n"
                                 "??? CartesianPoint_2 Unheard.Of\n");
  // The same reports are worded again after their objects are gone. The name is still known and
  // gets a tilde in front, so a report can't depend on a living object for its text. Gap has a
  // sentence of its own, while the unknown pair is shown as family and name.
  model.Close();
  EXPECT_EQ(MessagesOf(checkup), "$$$ ~CartesianPoint_2 has points that lie 0.5 apart\n"
                                 "??? ~CartesianPoint_2 Unheard.Of\n");
  EXPECT_NE(TextOf(checkup).find("$$$  Objections    = 1  \"hyxvdkowarn\" breakpoint "), std::string::npos);
}

TEST_F(Checkup, ReportsPointersThatLeadToNoLiveObject) {
  // The handle keeps the memory of the removed node, so its address can still be examined.
  const auto removed = HyxKeep(model.Add<Node>());
  model.factory->Remove(removed->Interface());
  EXPECT_EQ(checkup.IsInvalidHyxQelObject(node, "valid"), 0);
  EXPECT_EQ(checkup.IsInvalidHyxIQelObject(node->Interface(), "valid"), 0);
  EXPECT_EQ(checkup.IsInvalidHyxQelObject(removed.get(), "Removed"), 1);
  EXPECT_EQ(checkup.IsInvalidHyxIQelObject(nullptr, "Missing"), 1);
  EXPECT_EQ(MessagesOf(checkup),
            HyxUnicodeString::Format("*** Address.Invalid %p Removed\n*** Address.NULL Missing\n", removed.get())
                .CastToCharPtr());
}

TEST_F(Checkup, CutsWhatIsTooLongForAReport) {
  const std::string family46(46, 'f'), family45(45, 'f'), family60(60, 'f');
  // The index holds 47 characters: 45 of the family, a dot and one letter of the name. With 46
  // there would be room for the dot but not for a letter, so both are left out.
  EXPECT_EQ(Report(node, family45.c_str(), "name").index, family45 + ".n");
  EXPECT_EQ(Report(node, family46.c_str(), "name").index, family46);
  EXPECT_EQ(Report(node, family60.c_str(), "name").index, family60.substr(0, 47));
  // Too many objects are cut to a total of 251, but too many integers are dropped altogether: 99
  // stay and 100 leave none.
  EXPECT_EQ(Report(node, "a", "b", 300).objects.size(), 251u);
  EXPECT_EQ(Report(node, "a", "b", 0, 99).integers.size(), 99u);
  EXPECT_TRUE(Report(node, "a", "b", 0, 100).integers.empty());
}
