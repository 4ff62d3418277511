/*
 * Checks when an attempt to modify frozen geometry raises an error and what it prints. The error
 * is caught and turned into a name or message id, while a Capture collects the output until it is
 * taken. Strictness and the number of attempts outlast a call, so the tests that depend on them
 * run in new processes.
 */
#include "HyxSettings.h"
#include "HyxVd_FREEZE.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Model.h"

TEST(Freeze, AFrozenPointIsNotMoved) {
  Model model;
  Capture trace(HyxQelOutput::GetOut());
  HyxCartesianPoint* const point = model.Point(1);
  point->IsQelKb()->PermanentFrozen();
  EXPECT_EQ(MessageIdOf([&] { point->SetX(2); }), "GeoObIntFrozen_ERR_1966");
  // The error comes before the write, so the old coordinate stays.
  EXPECT_EQ(point->GetX(), 1);

  const std::string rule = '<' + std::string(77, '*') + '\n';
  EXPECT_EQ(trace.Take(), rule + "<** Attempt To Modify FROZEN Geometry is detected on CartesianPoint_1\n" +
                              "<** HyxVd_FREEZE (SetX) is identified by breakpoint \"hyxvdfreeze\" under Debugger \n" +
                              rule);
}

TEST(Freeze, RaisesAndReportsByItsStrictness) {
  InNewProcess({}, [] {
    Capture trace(HyxQelOutput::GetOut());
    const struct {
      // Without strictness only mustThrow raises, and silenceable then suppresses both error and
      // report. With strictness the error comes even without mustThrow, and silenceable suppresses
      // the error but not the report.
      bool strict, mustThrow, silenceable, raises, reports;
    } cases[] = {{0, 0, 0, 0, 0}, {0, 1, 0, 1, 1}, {0, 1, 1, 0, 0}, {1, 0, 0, 1, 1}, {1, 1, 1, 0, 1}};
    bool wasStrict = false;
    for (const auto& c : cases) {
      SCOPED_TRACE(&c - cases);
      // The call answers the strictness that it replaces, which is the one of the case before.
      EXPECT_EQ(HyxVd_FREEZE::TemporayChange(c.strict), wasStrict);
      wasStrict = c.strict;
      EXPECT_EQ(ErrorOf([&] { HyxVd_FREEZE::Error(nullptr, "Set", c.mustThrow, c.silenceable); }),
                c.raises ? "HyxGeoObIntError" : "none");
      EXPECT_EQ(!trace.Take().empty(), c.reports);
    }
  });
}

TEST(Freeze, AfterThirtyTwoAttemptsReportsOnlyThoseThatRaise) {
  InNewProcess({}, [] {
    Capture trace(HyxQelOutput::GetOut());
    for (int attempt = 1; attempt <= 33; ++attempt) {
      HyxVd_FREEZE::Error(nullptr, "Set", 0, 0);
      const std::string report = trace.Take();
      // The 32nd report holds both the notice that no more will come and the usual text; the 33rd
      // is empty.
      EXPECT_EQ(report.find("\"hyxvdfreeze2\"") != std::string::npos, attempt <= 32) << attempt;
      EXPECT_EQ(report.starts_with("...<** HyxVd_FREEZE ** NO MORE WARNING"), attempt == 32) << attempt;
    }
    Caught([] { HyxVd_FREEZE::Error(nullptr, "Set", 1, 0); });
    EXPECT_NE(trace.Take(), "");
  });
}

TEST(Freeze, IsStrictWhenTheTestHarnessTreatsItHard) {
  InNewProcess({{"Ybo_LOG_NAME", "case"}, {"Ybo_HardTreatment", "Other,HyxVd_FREEZE"}}, [] {
    Capture trace(HyxQelOutput::GetOut());
    const auto attempt = [] { HyxVd_FREEZE::Error(nullptr, "Set", 0, 0); };
    EXPECT_EQ(ErrorOf(attempt), "HyxGeoObIntError");
    // Strictness is looked up at each attempt, so switching the trace off ends it at once.
    HyxTraces::HyxVd_FREEZE.active = 0;
    EXPECT_EQ(ErrorOf(attempt), "none");
  });
}
