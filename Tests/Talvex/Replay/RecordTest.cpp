/*
 * Writes the record of a run into a stream in memory, reads it back as a new operator and checks
 * what came through: inputs, results, errors, warning modes and levels. Most tests follow one
 * path: RecordedRun fills the stream, ReadRecord loads an operator from it, and IsSameAfterRun
 * runs that operator and compares it with the recorded results. Operators of the tests are found
 * again through a Loader, which has to live as long as records are read. Later tests cover records
 * of several runs, records spread over a set, and damaged bytes.
 */
#include "HyxMultipleRun.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelVersionDefinition.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"
#include "Talvex/Capture.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Records.h"
#include "Talvex/WithSetting.h"

namespace {

// Records configurations with their level.
struct ClosedConfigurations {
  // The setting is static and so shared by the whole process. The destructor puts back OpenConfig,
  // whatever was set before.
  ClosedConfigurations() { HyxQelReplayRecord::SetOpenConfig(HyxQelReplayRecord::ClosedConfig); }
  ~ClosedConfigurations() { HyxQelReplayRecord::SetOpenConfig(HyxQelReplayRecord::OpenConfig); }
};

}

TEST(RecordOfRun, GivesTheSameResultsToTheLastBit) {
  const ClosedConfigurations closed;
  for (int headerLevel = 1; headerLevel <= 6; ++headerLevel) {
    // Names the header level in the message of a failure, since the same checks run for each of
    // them.
    SCOPED_TRACE(headerLevel);
    const WithSetting header(&HyxSettings::HyxQelReplayStreamHeader, headerLevel);
    const HyxKept<HyxSoftwareConfiguration> level(GetQelSoftwareConfiguration(5900));
    DrapedLine model;
    HyxExtGeoOperator::SetConfig(model.op.get(), level.get(), 0);
    HyxQelStream stream;
    const RecordedRun recorded(*model.op, stream);
    ASSERT_TRUE(recorded.isWritten && recorded.isKept);

    ReadRecord record(stream);
    EXPECT_STREQ(record.replay->IsA(), "DrapeReplay");
    // The cast relies on the check of the replay's class just before it.
    auto& op = static_cast<Drape&>(record.Operator());
    EXPECT_EQ(GetQelLevel(op.GetSoftwareConfiguration(), ""), 5900);
    EXPECT_EQ(op.surfaces[0]->GetPersistentTag(), model.op->surfaces[0]->GetPersistentTag());
    EXPECT_TRUE(record.IsSameAfterRun());
    // Moves the offset to the next double towards 2, the smallest change there is. The comparison
    // must notice even this, which shows that it has no tolerance.
    op.offset = std::nextafter(op.offset, 2);
    EXPECT_FALSE(record.IsSameAfterRun());
  }
}

TEST(RecordOfRun, HoldsTheErrorOfARunThatFails) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  // Level 6 brings the error itself back with the operator, while level 5 only brings the flag
  // isError. In both cases there is no output.
  for (const int headerLevel : {5, 6}) {
    SCOPED_TRACE(headerLevel);
    const WithSetting header(&HyxSettings::HyxQelReplayStreamHeader, headerLevel);
    Doubler op(3);
    op.duringRun = Fail;
    HyxQelStream stream;
    EXPECT_TRUE(RecordedRun(op, stream).isKept);

    ReadRecord record(stream);
    // Null when the record holds no error, so the check of the class name below puts an empty
    // string in its place.
    const HyxGMErrorInfo* const error = record.Operator().GetExtensible(true)->GetRefErrorInfo();
    EXPECT_EQ(record.Run().isError, headerLevel == 5);
    EXPECT_STREQ(error ? error->GetClassNameError() : "", headerLevel == 6 ? "HyxTalvexInputError" : "");
    EXPECT_EQ(record.Run().output, nullptr);
  }
}

namespace {

// What comes back of the output of a topological operator.
struct TopOutput : HyxTopCheckJournal {
  // The error of a failed run comes back on the extension of this holder, as the output has no
  // operator of its own to carry it.
  HyxExtGeoOperator* GetExtension() const override { return holder.GetExtensible(true); }

  int output = 0;
  Probe holder;
};

// Doubles a number like its base, but hands its result over by the three methods for topological
// output instead of WriteOutput and ValidateOutput.
struct TopologicalDoubler : Doubler {
  explicit TopologicalDoubler(int input) : Doubler(input) {
    SetOperatorId("TopologicalDoubler");
    isTopological = true;
  }
  // Reads the one number that Doubler::WriteInput writes; the two must stay in step.
  static HyxQelOperator* Load(HyxQelStream& stream, short, short) {
    int input;
    stream.ReadLong(input);
    return new TopologicalDoubler(input);
  }
  void WriteTopOutput(HyxQelStream& stream) override { stream.WriteLong(output); }
  HyxTopCheckJournal* ReadTopOutput(HyxQelStream& stream) override {
    auto read = std::make_unique<TopOutput>();
    stream.ReadLong(read->output);
    // An output of 100 or more counts as unreadable and gives null, so a test chooses by the
    // input: 3 gives 6, which is read, and 50 gives 100, which is refused. On success the caller
    // takes over the object.
    return read->output < 100 ? read.release() : nullptr;
  }
  // The cast holds for a journal that ReadTopOutput made.
  bool ValidateTopOutput(HyxTopCheckJournal* recorded, HyxQelOutput&) override {
    return output == static_cast<const TopOutput*>(recorded)->output;
  }
};

}

TEST(RecordOfRun, HoldsTheOutputOfATopologicalOperator) {
  const Loader loader("HyxLoadTopologicalDoubler", TopologicalDoubler::Load);
  TopologicalDoubler op(3), failing(3), unreadable(50);
  failing.duringRun = Fail;
  HyxQelStream first, second, third;
  RecordedRun(op, first);
  ReadRecord record(first);
  // Twice the input 3.
  EXPECT_EQ(static_cast<const TopOutput&>(*record.Run().topOutput).output, 6);
  EXPECT_TRUE(record.IsSameAfterRun());

  RecordedRun(failing, second);
  ReadRecord ofFailure(second);
  // A failed run still has a topological output, which serves to carry the error.
  EXPECT_TRUE(ofFailure.Run().topOutput->GetExtension()->GetRefErrorInfo());

  RecordedRun(unreadable, third);
  Capture errors(HyxQelOutput::GetErr());
  // By default a record whose output can't be read is refused as a whole. With the setting below
  // the same stream is read without results, so that its inputs can still be run.
  EXPECT_EQ(ErrorOf([&] { ReadRecord refused(third); }), "HyxMathStreamError");
  EXPECT_TRUE(errors.Take().starts_with("<** HyxExtQelReplay::Read() No HyxTopCheckJournal : \n"));
  const WithSetting withoutResults(&HyxSettings::HyxQelReplayAllowBadRefence, true);
  ReadRecord withoutReference(third);
  EXPECT_FALSE(withoutReference.Run().hasOutputs);
}

TEST(ReplayedRun, IsComparedWithTheOutputOfATopologicalOperator) {
  const Loader loader("HyxLoadTopologicalDoubler", TopologicalDoubler::Load);
  TopologicalDoubler op(3);
  HyxQelStream stream;
  RecordedRun(op, stream);
  // The record holds the output 6. Input 3 gives 6 again and passes, while input 4 gives 8 and
  // must fail.
  for (const int input : {3, 4}) {
    ReadRecord record(stream);
    // Changed after reading and before the run, so only the new output differs from the recorded
    // one.
    static_cast<Doubler&>(record.Operator()).input = input;
    std::ostringstream text;
    HyxQelOutput output(&text);
    int result;
    // The run must come first, because ValidateOutput compares the output that it leaves in the
    // operator.
    EXPECT_EQ(record.replay->Run(HyxQelOutput::GetYbo(), result, nullptr, 0), S_OK);
    HyxExtQelReplay_ValidateOutputDiagType reason;
    EXPECT_EQ(record.replay->ValidateOutput(output, &reason), input == 3 ? S_OK : E_FAIL);
    EXPECT_EQ(reason, input == 3 ? HyxValidationAsOperatorSays : HyxValidationOfTopologyFailed);
    const std::string word = input == 3 ? "Okay" : "*Failed*";
    // The topological comparison and the operator's own give the same word, while the part for Ybo
    // stays "Okay" in both cases.
    EXPECT_EQ(text.str(), "ValidateOutput =  Topological.Validation(Mappings)=" + word +
                              " Ybo.Validation=Okay SpecificOperator.Validation=" + word + "\n");
  }
}

TEST(RecordOfRun, KeepsHowTheOperatorWarns) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  const struct {
    const char* name;
    HyxQelWarning mode;
    int warnings;
  } cases[] = {{"off", HyxQelWarningOff, 0},
               {"on", HyxQelWarningOn, 0},
               {"advanced", HyxQelWarningAdvancedMode, 0},
               {"of the model size", HyxQelWarningAdvancedMode, HyxQelWarningOverModelSize}};
  for (const auto& [name, mode, warnings] : cases) {
    SCOPED_TRACE(name);
    Doubler op(3);
    op.SetWarningMode(mode);
    // Adds 0 in the first three cases, so only the last one carries a warning to bring back.
    op.GetExtensible(true)->AddWarningAdvancedMode(warnings);
    HyxQelStream stream;
    RecordedRun(op, stream);
    ReadRecord record(stream);
    EXPECT_EQ(record.Operator().GetWarningMode(), mode);
    EXPECT_EQ(record.Operator().GetExtensible(true)->GetWarningAdvancedMode(HyxQelWarningAny), warnings);
    EXPECT_TRUE(record.IsSameAfterRun());
  }

  Doubler op(3);
  // The mode changes between the writing of the inputs and that of the results. Such a record is
  // refused on reading, though the run itself went through.
  op.duringRun = [&] { op.SetWarningMode(HyxQelWarningOn); };
  HyxQelStream stream;
  RecordedRun(op, stream);
  Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  EXPECT_EQ(ErrorOf([&] { ReadRecord record(stream); }), "HyxMathStreamError");
  EXPECT_TRUE(output.Take().starts_with(" An invalid HyxQelOperator::SetWarningMode has been done \n"));
}

TEST(RecordOfRun, IsNotKeptWhenTheOperatorCantBeWritten) {
  Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  Doubler badInput(3), badOutput(3);
  // The first operator fails before its run is recorded at all, the second only once its inputs
  // are written. That is why isWritten tells them apart, while neither record is kept.
  badInput.onWriteInput = badOutput.onWriteOutput = Fail;
  HyxQelStream first, second;
  EXPECT_FALSE(RecordedRun(badInput, first).isWritten);
  EXPECT_TRUE(errors.Take().starts_with("<** HyxExtQelReplay::Write() failed due to : "));
  // Named, unlike the record above, because two of its members are checked.
  const RecordedRun run(badOutput, second);
  EXPECT_TRUE(run.isWritten);
  EXPECT_FALSE(run.isKept);
  EXPECT_EQ(output.Take(), " <* FactoryOperator->WriteAfter Doubler\nInvalid input.\nnumber is less than zero.\n");
}

// A stream that holds something already gets no single control.
TEST(RecordOfRun, BeginsAsItsVersionSays) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  const std::string label = HyxQelVersionDefinition::QueryVersionDefinition(1700)->GetIdentifier();
  // The texts that follow the outer header, in order. Up to 1668 the class of the replay comes
  // first; at 1669 "NOP" and the name of the version stand before it; at 1700 "ExtendedRun" takes
  // its place.
  const struct {
    int version;
    std::vector<std::string> texts;
  } cases[] = {{1668, {"DoublerReplay"}},
               {1669, {"NOP", HyxQelVersionDefinition::QueryVersionDefinition(1669)->GetIdentifier(), "DoublerReplay"}},
               {1700, {"NOP", label, "ExtendedRun"}}};
  for (const auto& [version, texts] : cases) {
    SCOPED_TRACE(version);
    HyxQelStream whole, stream;
    HyxQelStream::u64 position, end;
    unsigned short level;
    // Opens a header of the test's own, so the stream isn't empty when the record begins. The
    // position and level must go to the matching close below.
    stream.OpenWriteStreamHeader(position, level);
    Doubler op(3);
    const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::GetHyxExtQelReplay(&op));
    // These steps are done by hand, as the version has to be given: first the inputs are saved,
    // then the operator runs, then its results are written behind them.
    EXPECT_EQ(replay->HyxSaveQelReplay(&op, stream, version, HyxExtQelReplay::WithResults, 1, nullptr), S_OK);
    unsigned char keep;
    op.Run();
    EXPECT_EQ(replay->CompositeWriteAfter(stream, stream.GetQelImpl(), &op, nullptr, keep), S_OK);
    stream.CloseWriteStreamHeader(position, level);

    // Goes back to the start, to look at the raw texts before the stream is read as a record.
    stream.Reset();
    stream.OpenReadStreamHeader(end, level);
    for (const std::string& expected : texts) {
      std::string text;
      stream.ReadString(text);
      EXPECT_EQ(text, expected);
    }
    stream.CloseReadStreamHeader(end, level);
    EXPECT_TRUE(ReadRecord(stream).IsSameAfterRun());
  }
}

// Each record of a repeated operator also holds the inputs of the runs before it: after runs with
// 7, 8 and 9 the third stream gives 7, 8, 9 and the first only 7.
TEST(RecordOfRuns, HoldsTheInputsOfEach) {
  const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  RepeatedDoubler op(0);
  const auto record = [&](int input, HyxQelStream& stream) {
    op.input = input;
    return RecordedRun(op, stream).isKept;
  };
  // Lists the inputs in a record by stepping through its runs.
  const auto inputsIn = [](HyxQelStream& stream) {
    ReadRecord record(stream);
    auto& read = static_cast<Doubler&>(record.Operator());
    // The first input comes with the operator. Each further step overwrites the input of this same
    // operator, through Repeating::CreateOrUpdate, until no run remains.
    std::vector<int> inputs = {read.input};
    while (read.GetExtensible(true)->NextRemaingMultipleRun(0)) inputs.push_back(read.input);
    // After the loop the operator holds the last input, so this run can be compared with the
    // recorded results.
    EXPECT_TRUE(record.IsSameAfterRun()) << "the results are those of the last run";
    return inputs;
  };
  HyxQelStream first, second, third, single, next;
  EXPECT_TRUE(record(7, first) && record(8, second) && record(9, third));
  EXPECT_EQ(inputsIn(first), std::vector({7}));
  EXPECT_EQ(inputsIn(third), std::vector({7, 8, 9}));

  std::ostringstream text;
  HyxQelOutput output(&text);
  // The second stream holds the runs with 7 and 8, hence "2 Steps" in the expected text.
  ReadRecord read(second);
  HyxExtQelReplay::DumpOperator(&read.Operator(), output);
  EXPECT_NE(text.str().find(" Next step to replay is # 1 about 2 Steps. \n  Step [  1  ] is defined by : \n"),
            std::string::npos)
      << text.str();

  // While this is on, a record holds its own run alone. It also ends the series: the run with 11
  // afterwards begins a new one and doesn't bring back 7 to 10.
  HyxQelReplayRecord::SetRecordDisableMultipleRecording(1);
  EXPECT_TRUE(record(10, single));
  HyxQelReplayRecord::SetRecordDisableMultipleRecording(0);
  EXPECT_EQ(inputsIn(single), std::vector({10}));
  EXPECT_TRUE(record(11, next));
  EXPECT_EQ(inputsIn(next), std::vector({11}));
}

TEST(RecordOfRuns, KeepsNoRunWithoutInputs) {
  Probe op;
  HyxQelStream record;
  const HyxKept<HyxExtQelReplay> replay(new DoublerReplay);
  // The stream is still empty, so there is nothing to cache and the list of written runs stays
  // empty.
  op.Extension().CacheInputMultipleRun(record, replay.get());
  EXPECT_TRUE(op.Extension().GetMultipleRun()->written.empty());
}

TEST(RecordOfRun, IsSpreadOnlyOverASetThatItWasGiven) {
  const Loader loader("HyxLoadDoubler", Doubler::Load);
  // A record is spread only when there is a set and the attribute doesn't ask for one stream.
  const struct {
    const char* name;
    bool isGivenSet, mustBeOne, isSpread;
  } cases[] = {{"a set", true, false, true}, {"in one stream", true, true, false}, {"no set", false, false, false}};
  for (const auto& [name, isGivenSet, mustBeOne, isSpread] : cases) {
    SCOPED_TRACE(name);
    const HyxKept<HyxechSet> set(new HyxechSet("session"));
    const HyxKept<HyxechAttribute> run(new HyxechAttribute("run"));
    if (mustBeOne) run->SetValue(HyxQelReplayRecord::WithNoZipFile());
    Doubler op(3);
    HyxQelStream first, second;
    // Two runs under the same attribute, so that the links of the second must get a number of
    // their own, as in "run__2_WriteOutput".
    for (HyxQelStream* stream : {&first, &second})
      EXPECT_TRUE(RecordedRun(op, *stream, run.get(), isGivenSet ? set.get() : nullptr).isKept);

    // Starts at 0 and is expected to stay so when the attribute has no such entry.
    int isNoted = 0;
    run->GetInteger(HyxechSetup::CompositeManagement(), isNoted);
    EXPECT_EQ(isNoted, isSpread);
    for (const HyxUnicodeString link : {"run_Asynchronous", "run__WriteOutput", "run__2_WriteOutput"})
      EXPECT_EQ(run->HasValue(link.CastToCharPtr()), isSpread) << link.CastToCharPtr();
    // The stream of the second run can be read whether or not its parts were spread.
    EXPECT_TRUE(ReadRecord(second).IsSameAfterRun());
  }
}

// Each length and each changed byte of a section either reads or raises the stream's error.
TEST(RecordOfRun, RefusesDamagedSections) {
  RepeatedDoubler op(3);
  const HyxKept<HyxExtQelReplay> replay(new DoublerReplay);
  HyxQelStream sections, variation;
  // Writes the sections directly, without the rest of a record around them, so that the damage
  // below hits only these bytes.
  HyxRunSections writer(*replay, op, sections);
  writer.WriteBeforeRun();
  writer.WriteAfter(nullptr);
  // The second subject is the part that holds the inputs of a further run.
  op.GetExtensible(true)->WriteInputMultipleRun(variation, nullptr);

  Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr());
  const auto readSections = [&](HyxQelStream& stream) {
    // The replay is shared by all the reads, so its level is set again before each of them.
    replay->GetRecordedRun().headerLevel = 6;
    HyxRunSections reader(*replay, op, stream);
    reader.ReadBeforeRun(21);
    reader.ReadAfterRun(true, true);
  };
  const auto readVariation = [&](HyxQelStream& stream) {
    op.GetExtensible(true)->ReadInputMultipleRun(stream, 0, nullptr);
  };
  // Takes a whole stream and a way to read it, and tries the damage on a copy of its bytes.
  const auto damage = [](HyxQelStream& whole, const auto& read) {
    std::vector<unsigned char> bytes(whole.GetLength());
    HyxQelStream::u64 copied;
    whole.GetMemoryCopy(bytes.size(), bytes.data(), copied);
    // Reads the first bytes, up to the length, in a new stream, so no read starts where another
    // one stopped.
    const auto errorOf = [&](size_t length) {
      HyxQelStream stream(bytes.data(), length);
      return ErrorOf([&] { read(stream); });
    };
    // The undamaged bytes must read without an error, or the checks below would prove nothing.
    EXPECT_EQ(errorOf(bytes.size()), "none");
    for (size_t i = 0; i < bytes.size(); ++i) {
      // A stream cut short anywhere must raise an error. A changed byte may still make a valid
      // number, so there "none" is allowed as well.
      EXPECT_EQ(errorOf(i), "HyxMathStreamError") << i;
      for (const unsigned char other : {0x00, 0x01, 0x7F, 0xFF}) {
        // Keeps the old byte and puts it back at the end of the pass, so just one byte is wrong at
        // a time.
        const unsigned char kept = std::exchange(bytes[i], other);
        const std::string error = errorOf(bytes.size());
        EXPECT_TRUE(error == "none" || error == "HyxMathStreamError" || error == "HyxTalvexInternalError")
            << error << " at " << i;
        bytes[i] = kept;
      }
    }
  };
  damage(sections, readSections);
  damage(variation, readVariation);
}
