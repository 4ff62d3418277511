/*
 * The tests record runs of small operators into streams, load them again and check what comes
 * back: the operator's name, its objects, the report on it, or a refusal. RecordedRun fills a
 * stream, which is then read through ReadRecord or directly through the loading functions. Loading
 * can open factories, so several tests count the open ones before and after to see that closing or
 * a failure leaves none behind. Changes to a record are made on a copy of its bytes.
 */
#include "HyxListOfHyxIQelUnknowns.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelDb_Common.h"
#include "HyxQelQuerySession.h"
#include "HyxQelSession.h"
#include "HyxQelStreamFactory.h"
#include "HyxRootSharedDataQel.h"
#include "HyxechSetup.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "Talvex/Replay/RecordedOperators.h"
#include "Talvex/Replay/Records.h"
#include "TemporaryFolder.h"

HyxImplementStreamFactory(DoublerReplay)

namespace {

int CountOpenFactories() {
  HyxListPtrHyxIQelUnknown factories;
  HyxQelQuerySession()->GetImplicitAliveFactories(factories);
  return factories.Size();
}

// Gives a copy that can be changed and read as a new stream, while the recorded stream stays as it
// is.
std::vector<unsigned char> BytesOf(const HyxQelStream& stream) {
  std::vector<unsigned char> bytes(stream.GetLength());
  HyxQelStream::u64 copied;
  stream.GetMemoryCopy(bytes.size(), bytes.data(), copied);
  return bytes;
}

// A stream that was just written stands at its end, so it is set back before the name is read.
std::string OperatorIn(HyxQelStream& record) {
  HyxUnicodeString name;
  record.Reset();
  HyxExtQelReplay::HyxQelReplayToOperatorName(record, name);
  return name.CastToCharPtr();
}

}

TEST(LoadedRecord, NamesItsOperator) {
  DrapedLine model;
  RepeatedDoubler repeated(3);
  HyxQelStream first, second;
  RecordedRun(*model.op, first);
  RecordedRun(repeated, second);
  EXPECT_EQ(OperatorIn(first), "Drape");
  EXPECT_EQ(OperatorIn(second), "RepeatedDoubler") << "a record with variations";
}

TEST(LoadedRecord, IsRefusedWhenNobodyKnowsItsOperator) {
  Capture errors(HyxQelOutput::GetErr());
  // No loader is set up for this operator here, so recording works but reading fails. The message
  // names the entry that was sought, "HyxLoad" with the operator's name behind it.
  Doubler op(3);
  HyxQelStream stream;
  RecordedRun(op, stream);
  EXPECT_EQ(ErrorOf([&] { ReadRecord record(stream); }), "HyxMathStreamError");
  EXPECT_TRUE(errors.Take().starts_with(
      "<** HyxExtQelReplay::MakeOperator() No Constructor : sharedlib=TestDoubler Entry=HyxLoadDoubler\n"
      "<** HyxExtQelReplay::ReadOperator() Null Operator of type Doubler\n"));

  std::vector<unsigned char> bytes = BytesOf(stream);
  // Turns the first letter of the class name into a T, giving "ToublerReplay". The length stays
  // the same, so everything after it is still found in its place.
  const std::string name = "DoublerReplay";
  *std::search(bytes.begin(), bytes.end(), name.begin(), name.end()) = 'T';
  HyxQelStream ofUnknownClass(bytes.data(), bytes.size());
  // An unknown class gives null and a message, whereas the unknown operator above raises an error.
  EXPECT_EQ(HyxExtQelReplay::HyxLoadQelReplay(ofUnknownClass), nullptr);
  EXPECT_EQ(errors.Take(), "<*** HyxExtQelReplay::HyxLoadQelReplay HyxCreateClassInstance IID_HyxIQelStreamable FAILED "
                           "for \"ToublerReplay\"\n");
}

// The solvers have loaders, but nothing records them.
TEST(BasicStreamFactory, FindsTheLoadersOfThisLibrary) {
  void* made;
  ASSERT_EQ(HyxCreateClassInstance("HyxGeoBasicStreamFactory", IID_HyxIQelStreamFactory, &made), S_OK);
  // The way back from void* goes through HyxBaseUnknown, the type under which the instance was
  // handed out. Casting straight to the interface could give a wrong address.
  const HyxKept<HyxIQelStreamFactory> factory(static_cast<HyxIQelStreamFactory*>(static_cast<HyxBaseUnknown*>(made)));
  for (const char* const creator :
       {"CreateTIEHyxIQelStreamFactoryHyxExtQelReplay", "CreateTIEHyxIQelStreamableHyxExtQelReplay",
        "CreateTIEHyxIQelStreamFactoryHyxGeoBasicStreamFactory"}) {
    const auto create = reinterpret_cast<HyxTieCreator>(HyxGetFunctionAddress("HyxTalvex", creator));
    ASSERT_TRUE(create) << creator;
    // Each creator is looked up by its name in the library and must give back the very object it
    // was given, not a wrapper around it.
    EXPECT_EQ(create(factory.get()), factory.get());
  }
  HyxListValHyxString names;
  factory->GetAvailableOperators(names);
  EXPECT_EQ(names.Size(), 16);

  Capture errors(HyxQelOutput::GetErr());
  HyxQelStream stream;
  // The list counts from 1, so its size is itself a valid index.
  for (int i = 1; i <= names.Size(); ++i) {
    const std::string name = names[i].CastToCharPtr();
    if (!name.starts_with("FunctionX")) continue;
    // The stream is empty, so no operator can come of it. The message tells of a null result and
    // not of a missing constructor, which shows that the loader itself was found.
    EXPECT_EQ(factory->GetQelExtension()->MakeOperator(name.c_str(), stream, 1, 0), nullptr);
    EXPECT_EQ(errors.Take(), "<** HyxExtQelReplay::MakeOperator() NULL Result from Constructor : sharedlib=HyxTalvex "
                             "Entry=HyxLoad" +
                                 name + "\n");
  }
}

TEST(LoadedRecord, IsBoundToTheObjectsThatItWasMadeOf) {
  DrapedLine model;
  HyxQelStream stream;
  RecordedRun(*model.op, stream);
  // Counted after the recording, so that only what the loading opens can make a difference.
  const int factories = CountOpenFactories();
  stream.Reset();
  const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::HyxRebindOnLoadQelReplay(model.factory, stream));
  const auto& op = static_cast<const Drape&>(*replay->GetQelOperator());
  // The pointers themselves are equal: the operator works on the objects of the model and not on
  // copies of them.
  EXPECT_EQ(op.surfaces, model.op->surfaces);
  EXPECT_EQ(op.curves, model.op->curves);
  replay->Close();
  EXPECT_EQ(CountOpenFactories(), factories);
}

TEST(LoadedRecord, IsReportedWithItsFile) {
  const TemporaryFolder folder;
  const std::string path = folder.In("run.QelReplay");
  DrapedLine model;
  {
    // The block ends the writing stream before the same file is opened for reading.
    HyxQelStream file(path.c_str(), HyxQelStreamWrite);
    RecordedRun(*model.op, file);
  }
  const HyxKept<HyxechSet> set(new HyxechSet("session"));
  // Must be set before the record is read, since the report is made during loading. It is taken
  // back at the end because the set doesn't outlive the test.
  HyxechSetup::SetPlackBackForRecording(set.get());
  {
    HyxQelStream file(path.c_str(), HyxQelStreamRead);
    ReadRecord record(file);
    const HyxechAttribute& report = *record.replay->GetFeedbackSteps();
    HyxUnicodeString name;
    int steps = 0;
    report.GetValue(HyxQelDb_Common::FileName(), &name);
    report.GetInteger(HyxQelDb_Common::NumberOfSteps(), steps);
    EXPECT_STREQ(report.GetName().CastToCharPtr(), "Drape");
    // The report has only the name of the file, while the shared data of the loaded factory keeps
    // the whole path.
    EXPECT_STREQ(name.CastToCharPtr(), "run.QelReplay");
    EXPECT_EQ(steps, 2);
    const HyxRootSharedDataQel& shared = *HyxRootSharedDataQel::GetSharedData(record.Operator().GetFactory());
    EXPECT_EQ(shared._InitURL.CastToCharPtr(), path);
  }
  HyxechSetup::SetPlackBackForRecording(nullptr);
}

// The statistics of persistent objects compare what becomes of a model with what was opened.
TEST(LoadedRecord, CountsAmongTheModelsThatWereOpened) {
  const SharedFolder folder;
  // The settings are given to a process of their own and so don't reach the other tests. The
  // function captures nothing, so the model and the record are made inside it.
  InNewProcess(
      {{"Zud_Ybo_OUT", folder.path.c_str()}, {"Ybo_FW_NAME", "Frame"}, {"GMPersistencySets", "1"}, {"MonSite", "1"}},
      [] {
        DrapedLine model;
        HyxQelStream stream;
        RecordedRun(*model.op, stream);
        ReadRecord record(stream);
        const HyxRootSharedDataQel& shared = *HyxRootSharedDataQel::GetSharedData(record.Operator().GetFactory());
        EXPECT_EQ(shared._LastChangeSetState, HyxQelSession::InitOpen);
        // Asserted because the next line looks into the selection.
        ASSERT_TRUE(shared._InitialSelection);
        EXPECT_EQ(shared._InitialSelection->Size(), 2);
      });
}

// Each length and each changed byte is refused, or can be run, compared and closed.
TEST(LoadedRecord, LeavesNothingInMemoryWhenItIsDamaged) {
  // Makes the loader known for this test. Without it the record of the repeated operator would be
  // refused even when whole, as happens to the Doubler above.
  const Loader loader("HyxLoadRepeatedDoubler", RepeatedDoubler::Load);
  DrapedLine model;
  RepeatedDoubler repeated(3);
  HyxQelStream ofGeometry, ofVariations;
  RecordedRun(*model.op, ofGeometry);
  RecordedRun(repeated, ofVariations);
  Capture output(HyxQelOutput::GetOut()), errors(HyxQelOutput::GetErr()), harness(HyxQelOutput::GetYbo());
  const int factories = CountOpenFactories();
  for (HyxQelStream* record : {&ofGeometry, &ofVariations}) {
    std::vector<unsigned char> bytes = BytesOf(*record);
    // Reads from the shared bytes without copying them, so a change made below is seen by the next
    // call. The length allows a record to be cut short.
    const auto errorOf = [&](size_t length) {
      HyxQelStream stream(bytes.data(), length);
      return ErrorOf([&] { ReplayAndClose(stream); });
    };
    // The whole record has to run first, or the refusals below would prove nothing about the
    // damage.
    ASSERT_EQ(errorOf(bytes.size()), "none");
    for (size_t i = 0; i < bytes.size(); ++i) {
      // Covers each length from zero to one byte less than the whole, and each has to end in an
      // error.
      ASSERT_NE(errorOf(i), "none") << i;
      for (const unsigned char other : {0x00, 0x7F, 0xFF}) {
        // The old byte is kept and put back before the check, so just one byte differs at a time.
        const unsigned char kept = std::exchange(bytes[i], other);
        // The outcome is ignored, as the new value may do no harm or even equal the old one. What
        // counts is that the run ends and that no factory stays open.
        errorOf(bytes.size());
        bytes[i] = kept;
        ASSERT_EQ(CountOpenFactories(), factories) << "byte " << i << " as " << int(other);
      }
    }
  }
}
