/*
 * Checks the extension that an operator carries: the record of a failed run, the warning mode, the
 * dump, the configuration and the report of operators that were never ended. For the record, a run
 * fails on purpose, its error and interrupt are written to bytes, and a second operator reads them
 * back, whole or damaged. The tests that depend on debug settings run in a process of their own,
 * where numbering starts afresh, and compare the captured output word for word.
 */
#include "ErrorOf.h"
#include "HyxQelError.h"
#include "HyxQelStream.h"
#include "HyxSoftwareConfiguration.h"
#include "Probe.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/WithSetting.h"
#include <gtest/gtest.h>
#include <sstream>
#include <string>
#include <vector>

namespace {

// As if the run had been interrupted at its third question named "join".
int Refuse() {
  // The singleton outlives this call. Its count and label go into the record and come back as the
  // trigger 3 for "join".
  HyxQelInterruptProgress::_Singleton->_History = 3;
  HyxQelInterruptProgress::_Singleton->_HistoryLabel = "join";
  (new HyxQelInputError("Refused", "HyxMathematics"))->Throw();
}

// What a record keeps of a failed run.
std::string RecordOfFailure(Probe& failed) {
  // Recording has to be on before the run, and the caught error has to become error information
  // before anything is written.
  failed.Extension().SetQelReplayIsRecording(true);
  const HyxKept<HyxError> error = Caught([&] { failed.Run(); });
  failed.Extension().CreateErrorInfo(error.get(), true);

  HyxQelStream stream;
  failed.Extension().WriteStochasticAfterRun(stream, error.get());
  HyxQelStream::u64 length;
  // The buffer takes its size from the stream first, because GetMemoryCopy fills memory that the
  // caller provides.
  std::string bytes(stream.GetLength(), 0);
  stream.GetMemoryCopy(bytes.size(), bytes.data(), length);
  return bytes;
}

// The class of the error that reading raises; "none" without one.
std::string Read(HyxExtGeoOperator& extension, std::string bytes) {
  // The string is a copy of the caller's bytes, which gives the stream writable memory that lasts
  // until reading ends.
  HyxQelStream stream(bytes.data(), bytes.size());
  return ErrorOf([&] { extension.ReadStochasticAfterRun(stream); });
}

}

TEST(EndOfRun, ComesBackWithItsErrorAndItsInterrupt) {
  Probe failed(Refuse), replayed;
  const std::string bytes = RecordOfFailure(failed);
  EXPECT_EQ(failed.Extension().GetResErrorInfo(), nullptr);   // given up to the record

  HyxExtGeoOperator& extension = replayed.Extension();
  ASSERT_EQ(Read(extension, bytes), "none");
  // What was the result of the failed run comes back as the reference, against which a replay can
  // be compared.
  EXPECT_STREQ(extension.GetRefErrorInfo()->GetMsgId(), "Refused");
  EXPECT_STREQ(extension.GetRefErrorInfo()->GetClassNameError(), "HyxQelInputError");
  EXPECT_EQ(extension.GetTrigger("join"), 3);
  // A trigger answers only to its own label; any other label, or none, gives 0.
  EXPECT_EQ(extension.GetTrigger("cut"), 0);
  EXPECT_EQ(extension.GetTrigger(nullptr), 0);
}

TEST(EndOfRun, RefusesDamagedBytesAndKeepsNothingOfThem) {
  Probe failed(Refuse);
  const std::string bytes = RecordOfFailure(failed);
  const auto expectRefusal = [](const std::string& damaged, bool mayBeSound) {
    Probe op;
    const std::string error = Read(op.Extension(), damaged);
    // A changed byte may still form a readable record, and then there is nothing to refuse. A
    // shortened one gets no such allowance.
    if (mayBeSound && error == "none") return;
    EXPECT_EQ(error, "HyxMathStreamError");
    // The error may occur after part of the record was read, so neither error information nor a
    // trigger may remain.
    EXPECT_EQ(op.Extension().GetRefErrorInfo(), nullptr);
    EXPECT_FALSE(op.Extension().HasTrigger());
  };
  // Tries each shorter length, from no bytes to all but the last, and changes each byte in its
  // lowest bit, its highest bit and all bits.
  for (size_t i = 0; i < bytes.size(); ++i) {
    SCOPED_TRACE(i);
    expectRefusal(bytes.substr(0, i), false);
    for (const int mask : {0x01, 0x80, 0xff}) {
      std::string changed = bytes;
      changed[i] ^= mask;
      expectRefusal(changed, true);   // it may be another text or number
    }
  }
}

TEST(ErrorRecord, TellsTheFirstDifferenceFromThatOfAReplay) {
  const auto record = [](HyxError* made) {
    // The error is held only during this call, while the returned record is used after it.
    const HyxKept<HyxError> error(made);
    return HyxGMErrorInfo(error.get());
  };
  // 65538 is 65536 + 2 and is compared as 2, so it matches the first case and appears as 2 in the
  // last.
  HyxGMErrorInfo reference = record(new HyxError(65538, "Refused", "HyxTalvex"));
  // Class, catalogue, message and number are compared in that order, and only the first difference
  // is told. The third case differs in catalogue and message but names just the catalogue.
  const struct {
    HyxError* error;
    const char* difference;
  } cases[] = {
      {new HyxError(2, "Refused", "HyxTalvex"), ""},
      {new HyxQelInputError(2, "Refused", "HyxTalvex"),
       "ClassName not mapped : RefErrorClassName = HyxError | ResErrorClassName = HyxQelInputError\n"},
      {new HyxError(2, "Other", "HyxMathematics"),
       "MsgCatalog not mapped : RefErrorMsgCatalog = HyxTalvex | ResErrorMsgCatalog = HyxMathematics\n"},
      {new HyxError(3, "Other", "HyxTalvex"), "MsgId not mapped : RefErrorMsgId = Refused | ResErrorMsgId = Other\n"},
      {new HyxError(3, "Refused", "HyxTalvex"), "Id not mapped : RefErrorId = 2 | ResErrorId = 3\n"}};
  for (const auto& [error, difference] : cases) {
    std::ostringstream text;
    HyxQelOutput output(&text);
    HyxGMErrorInfo result = record(error);
    EXPECT_EQ(reference.MapErrorInfo(&result, output), *difference != 0);
    EXPECT_EQ(text.str(), *difference ? std::string("ErrorMapping failed : ") + difference : "");
  }

  // An earlier release may have had no message for the error.
  HyxGMErrorInfo older = record(new HyxError(2u));
  HyxQelOutput silent(nullptr);
  EXPECT_EQ(older.MapErrorInfo(&reference, silent), 0);
}

TEST(CheckDiagnostic, OnlyGrows) {
  HyxQelOperator::HyxCheckDiagnostic worst = HyxQelOperator::CheckWarning;
  UpgradeCheckDiagnostic(worst, HyxQelOperator::CheckOK);
  EXPECT_EQ(worst, HyxQelOperator::CheckWarning);
  UpgradeCheckDiagnostic(worst, HyxQelOperator::CheckError);
  EXPECT_EQ(worst, HyxQelOperator::CheckError);
  // 3 is none of the known diagnostics and raises an error instead of counting as worse than
  // CheckError.
  EXPECT_EQ(ErrorOf([&] { UpgradeCheckDiagnostic(worst, HyxQelOperator::HyxCheckDiagnostic(3)); }), "HyxFatalError");
}

TEST(OperatorExtension, TakesTheWarningModeThatTheSettingsForce) {
  Probe op;
  // A known mode name wins over the force setting, so "0" stays off although forceOn is 1. With an
  // unknown name forceOn decides.
  const struct {
    const char* mode;
    int forceOn;
    HyxQelWarning answer;
  } cases[] = {{"advanced", 0, HyxQelWarningAdvancedMode},
               {"On", 0, HyxQelWarningOn},
               {"0", 1, HyxQelWarningOff},
               {"other", 1, HyxQelWarningOn},
               {"other", 0, HyxQelWarningOff},
               {nullptr, 0, HyxQelWarningOff}};
  for (const auto& [mode, forceOn, answer] : cases) {
    const WithSetting named(&HyxSettings::HyxQel_WarningMode, mode);
    const WithSetting on(&HyxSettings::HyxQel_Warning_ForceOn, forceOn);
    EXPECT_EQ(op.Extension().GetWarningMode(), answer) << (mode ? mode : "none");
  }
}

TEST(OperatorExtension, DescribesItsRunsItsTriggerAndItsWarnings) {
  Probe op;
  HyxExtGeoOperator& extension = op.Extension();
  const auto describe = [&] {
    std::ostringstream text;
    HyxQelOutput output(&text);
    op.Dump(output);
    return text.str();
  };
  // The number is asked for because it depends on what ran earlier in the process.
  EXPECT_EQ(describe(), " Id = \"Unknown\" # " + std::to_string(extension.GetSessionIdentifier()) + "\nNot Yet Run.\n");

  op.Run();
  // Without a label the trigger counts all questions, hence the "global counter" in the text
  // below.
  extension.ActivateTrigger(4, nullptr, false);
  op.SetWarningMode(HyxQelWarningAdvancedMode);
  extension.AddWarningAdvancedMode(HyxQelWarningOverModelSize);
  EXPECT_EQ(describe(), " Id = \"Unknown\" # " + std::to_string(extension.GetSessionIdentifier()) +
                            "\nAlready Run 1 many time(s).\n"
                            " StochasticInterrupt ! Be carefull !   Expected Interrupt (on Replay) with global  "
                            "counter = 4\n WarningMode = Advanced \n WarningAdvancedMode = OverModelSize \n");
}

TEST(OperatorExtensionDeathTest, WarnsOfAConfigurationThatIsMissingOrTooOld) {
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxExtGeoOperatorMinQelLevelTraces", "5000"}}, [] {
    Capture output(HyxQelOutput::GetOut());
    const HyxKept<HyxSoftwareConfiguration> old(GetQelSoftwareConfiguration(5000));
    Probe op;
    op.Extension().SetIsAGeoOperator(true);
    EXPECT_EQ(op.GetSoftwareConfiguration(), nullptr);
    EXPECT_EQ(output.Take(), "WARNING HyxExtGeoOperator - NULL SoftwareConfig in HyxExtGeoOperator (from "
                             "HyxGeoOperator)\n");
    // Level 5000 is below 5001, so the configuration is noted but not handed out: the getter still
    // gives null, now without the warning.
    HyxExtGeoOperator::SetConfig(&op, old.get(), 5001);
    EXPECT_EQ(output.Take(), "WARNING HyxExtGeoOperator - SoftwareConfiguration is set but not active (current level: "
                             "5000 < activation level: 5001)\n");
    EXPECT_EQ(op.GetSoftwareConfiguration(), nullptr);
    EXPECT_EQ(output.Take(), "");   // it was given one
    // A level equal to the activation level is enough to make the configuration active.
    HyxExtGeoOperator::SetConfig(&op, old.get(), 5000);
    EXPECT_EQ(op.GetSoftwareConfiguration(), old.get());
  });
}

TEST(OperatorExtensionDeathTest, IsReportedWhenNobodyEndsIt) {
  const std::string rule = "-----------------\n";
  const auto remaining = [](const char* numbers) {
    return "Level1 HyxQelOperator Remaining " + std::string(numbers) + "\n";
  };
  InNewProcess({{"HyxQelDebug", "1"}, {"HyxQelOperator_Level1Debug", "2"}}, [&] {
    Capture output(HyxQelOutput::GetOut());
    {
      Probe first(Refuse);
      first.Extension();
      EXPECT_EQ(output.Take(), rule + "Level1 HyxQelOperator Allocating 1\n" + remaining(" 1"));
      // The extension made inside this run gets no number and no report, which the empty output
      // after Run confirms.
      Probe second([] { return Probe().Extension().GetNumberOfReplay(); });   // that one is made inside a run
      second.Extension();
      EXPECT_EQ(output.Take(), rule + "Level1 HyxQelOperator Allocating 2\n" + remaining(" 1 2"));
      second.Run();
      EXPECT_EQ(output.Take(), "");
      // The failure frees number 1 and allocates a new extension, number 3, which is marked as
      // thrown. Numbers are not used again.
      EXPECT_EQ(MessageIdOf([&] { first.Run(); }), "Refused");
      EXPECT_EQ(output.Take(), rule + "Level1 HyxQelOperator Freeing    1\n" + remaining(" 2") + rule +
                                   "Level1 HyxQelOperator Allocating 3\n" + remaining(" 3(throw) 2"));
    }
    // Locals end in reverse order, so second frees 2 before first frees 3. After the last one no
    // "Remaining" line follows.
    EXPECT_EQ(output.Take(), rule + "Level1 HyxQelOperator Freeing    2\n" + remaining(" 3(throw)") + rule +
                                 "Level1 HyxQelOperator Freeing    3\n");

    // Numbering goes on from 3, so these eleven get 4 to 14. The report puts ten on a line, which
    // moves 14 to the next.
    std::vector<Probe> left(11);
    for (Probe& op : left) op.Extension();
    output.Take();
    // Called directly while the operators still exist and the output is still captured.
    HyxExtGeoOperator::ReportLevel1AtExit();
    EXPECT_EQ(output.Take(), rule + "Level1 HyxQelOperator Final sumup\n" + remaining(" 4 5 6 7 8 9 10 11 12 13\n 14") +
                                 " use breakpoint in HyxExtGeoOperator::___AllocationForRemainingLevel1QelOperator___ "
                                 "with number as hitcount\n" +
                                 rule);
  });
}
