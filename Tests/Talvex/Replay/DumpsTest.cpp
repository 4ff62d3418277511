// What a replay tells of its record and of its run.
#include "HyxQelOutput.h"
#include "HyxQelStream.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Replay/TextBesideRecord.h"
#include "TestReplay.h"
#include <gtest/gtest.h>

namespace {

// Its output is a number.
struct Counter : Probe {
  using Probe::Probe;
  void Dump(HyxQelOutput& output) override { output << "counts\n"; }
  void DumpOutput(HyxQelOutput& output) override { output << "has counted\n"; }
  // Reads the number from the recorded stream, not from this operator, so the text shows what the
  // record holds. The version is the one noted in the record.
  void DumpOutput(HyxQelStream& recorded, HyxQelOutput& output, int version) override {
    int number;
    recorded.ReadLong(number);
    output << "had counted to " << number << " in version " << version << "\n";
  }
};

// The pointer to a member lets one helper run each kind of dump, with a fresh text every time.
std::string TextOf(TestReplay& replay, void (HyxExtQelReplay::*dump)(HyxQelOutput&)) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  (replay.*dump)(output);
  return text.str();
}

constexpr void (HyxExtQelReplay::*reference)(HyxQelOutput&) = &HyxExtQelReplay::DumpReference;

}

TEST(ReplayDumps, TellOfTheOperatorAndItsRun) {
  const HyxKept<TestReplay> replay(new TestReplay);
  HyxRecordedRun& recorded = replay->GetRecordedRun();
  recorded.supLevelLimit = "12";
  recorded.freeText = "a remark";
  recorded.interruptHistory = 3;
  const std::string limit = "With Sup Level Limit=12\n", remark = "With free text:\n----------\na remark\n---\n";
  const std::string interrupt = " StochasticInterrupt ! Be carefull !   Expected Interrupt (on Replay) with global  "
                                "counter = 3\n";
  // Without an operator the dump reports the failure in the middle but still writes the limit
  // before it and the remark after it.
  EXPECT_EQ(TextOf(*replay, &HyxExtQelReplay::Dump),
            limit + "<** Dump()  failed due to undefined operator.\n" + remark);
  EXPECT_EQ(TextOf(*replay, &HyxExtQelReplay::DumpResult),
            interrupt + "<** DumpOutput()  failed due to undefined operator.\n");

  // With an operator set, only the failure line gives way to the operator's own text. What
  // surrounds it stays the same.
  replay->SetQelOperator(new Counter);
  EXPECT_EQ(TextOf(*replay, &HyxExtQelReplay::Dump), limit + "counts\n" + remark);
  EXPECT_EQ(TextOf(*replay, &HyxExtQelReplay::DumpResult), interrupt + "has counted\n");
}

TEST(ReplayDumps, TellOfTheRecordedOutputsAsOftenAsWanted) {
  const HyxKept<TestReplay> replay(new TestReplay);
  HyxRecordedRun& recorded = replay->GetRecordedRun();
  HyxQelStream none;
  // Nothing has been recorded yet, so there is no output to copy.
  EXPECT_EQ(replay->GetCopyOfOuput(none), E_FAIL);

  recorded.headerLevel = 6;
  recorded.version = 4;
  recorded.output = std::make_unique<HyxQelStream>();
  recorded.output->GetImpl()->BootSingleVersion();
  HyxQelStream::u64 position;
  unsigned short level;
  // The number must lie between the opening and the closing of a header. Closing needs the
  // position and the level that opening returned.
  recorded.output->OpenWriteStreamHeader(position, level);
  recorded.output->WriteLong(7);
  recorded.output->CloseWriteStreamHeader(position, level);
  replay->SetQelOperator(new Counter);
  // The second round would fail if the first had used up the recorded stream, as the 7 would
  // already have been read.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(TextOf(*replay, reference), "had counted to 7 in version 4\n");
}

TEST(ReplayDumps, TellOfTheErrorInAnOldRecord) {
  const HyxKept<TestReplay> replay(new TestReplay);
  HyxRecordedRun& recorded = replay->GetRecordedRun();
  recorded.headerLevel = 5;
  recorded.isError = true;
  recorded.errorId = "Misfit";
  // A catalog that was never set still gets its line, with empty quotes.
  EXPECT_EQ(TextOf(*replay, reference), "Reference = Error \n MsgCatalog = \"\"\n MsgId = \"Misfit\"\n");
}

TEST(ReplayDumps, SendNoControlCharactersOfARecordToATerminal) {
  const HyxKept<TestReplay> replay(new TestReplay);
  replay->SetQelOperator(new Counter);
  HyxRecordedRun& recorded = replay->GetRecordedRun();
  // The escape character followed by "[2J" clears many terminals. In the dumps it has to appear as
  // the four visible characters \x1B, with the rest unchanged.
  const std::string clearScreen = "\x1B[2J";
  for (std::string* const text : {&recorded.infLevelLimit, &recorded.supLevelLimit, &recorded.freeText,
                                  &recorded.errorCatalog, &recorded.errorId, &recorded.interruptLabel})
    *text = clearScreen;
  // Line breaks are control characters too, but a remark may have several lines, so these must
  // come through as they are.
  recorded.freeText += "\r\nsecond\n";
  // These settings make the dumps reach the interrupt label and the error texts, which would
  // otherwise not be put to the test.
  recorded.interruptHistory = 1;
  recorded.headerLevel = 5;
  recorded.isError = true;
  recorded.hasOutputs = true;
  std::string all;
  for (const auto dump : {&HyxExtQelReplay::Dump, reference, &HyxExtQelReplay::DumpResult})
    all += TextOf(*replay, dump);
  std::ostringstream validation;
  HyxQelOutput output(&validation);
  // Differs from the recorded catalog by the "!", so the validation has two unlike texts to tell
  // of.
  replay->GetReplayedRun().errorCatalog = clearScreen + "!";
  replay->ValidateOutput(output, nullptr);
  all += validation.str();
  EXPECT_EQ(all.find('\x1B'), std::string::npos) << all;
  // The escape was replaced and not just dropped, and the line breaks right behind it survived.
  EXPECT_NE(all.find("\\x1B[2J\r\nsecond\n"), std::string::npos) << all;
}

TEST(ReplayDumps, TellOfAnErrorAndGoOn) {
  struct Faulty : Probe {
    // The file and the line given to Throw come back in the dump, which catches the error and
    // returns normally.
    void Dump(HyxQelOutput&) override { (new HyxError("Misfit", "Shop"))->Throw("Faulty.cpp", 12); }
  };
  const HyxKept<TestReplay> replay(new TestReplay);
  replay->SetQelOperator(new Faulty);
  EXPECT_EQ(TextOf(*replay, &HyxExtQelReplay::Dump),
            "<** Dump() failed due to : \n    Fichier : Faulty.cpp\n    Ligne   : 12\n\n"
            "    Message : \n--------------------------\nMisfit\n");
  std::ostringstream text;
  HyxQelOutput output(&text);
  // Without an error object only the heading is written.
  HyxExtQelReplay::DumpError("Run()", nullptr, output);
  EXPECT_EQ(text.str(), "<** Run() failed due to : \n");
}

TEST(ReplayDumps, LeaveEachErrorOfARunBesideItsRecord) {
  const HyxKept<HyxechSet> set(new HyxechSet("set"));
  const HyxKept<HyxechAttribute> record(new HyxechAttribute("Run"));
  Probe op;
  const HyxKept<HyxError> misfit(new HyxError("Misfit", "Shop")), nameless(new HyxError(5u));
  misfit->Setup("Fillet.cpp", 12);
  // A null error leaves nothing and takes no number: the misfit after it is still filed as the
  // first, without a number, and the nameless one as "Run_2".
  HyxExtQelReplay::CompositeError(&op, nullptr, set.get(), record.get());
  HyxExtQelReplay::CompositeError(&op, misfit.get(), set.get(), record.get());
  HyxExtQelReplay::CompositeError(&op, nameless.get(), set.get(), record.get());
  EXPECT_EQ(TextBesideRecord(*set, "Run_HyxError_Misfit"), "Misfit\r\nShop\r\nMisfit\r\nFillet.cpp\r\n");
  // An error without id and catalog leaves both lines empty, which makes the four characters
  // compared here. The text after them isn't checked.
  EXPECT_EQ(TextBesideRecord(*set, "Run_2_HyxError_").substr(0, 4), "\r\n\r\n");
}
