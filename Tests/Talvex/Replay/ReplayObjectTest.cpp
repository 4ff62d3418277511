/*
 * Checks what a replay object holds, what it gives up in Close, and what it answers before and
 * after. Telling objects write their names into a log as they are destroyed, which shows the order
 * and that each goes once; for other objects the tests read reference counts or leave the proof to
 * the sanitizers. Close may be called more than once, and afterwards the replay has no operator
 * and takes no new short name. Later tests ask operators for their replay, their dump and their
 * input check through the static methods.
 */
#include "ErrorOf.h"
#include "HyxCrvLimits.h"
#include "HyxCrvParam.h"
#include "HyxGeoFactory.h"
#include "HyxQelContainerFunctions.h"
#include "HyxQelDb_Common.h"
#include "HyxQelIndex.h"
#include "HyxQelJournalList.h"
#include "HyxQelStreamFactory.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"
#include "Talvex/Capture.h"
#include "Talvex/Operators/Probe.h"
#include "Talvex/WithSetting.h"
#include "TestReplay.h"
#include <gtest/gtest.h>
#include <string>
#include <vector>

// A client's stream factory, which can be made by its name.
class WorkshopReplay : public TestReplay {
  HyxDeclareClass(WorkshopReplay, TestReplay)
};

HyxImplementStreamFactory(WorkshopReplay)

namespace {

typedef std::vector<std::string> Log;

// An object of any counted or working class that tells its end.
template <class Base> struct Telling : Base {
  // The log is held by reference, so it must be declared before the objects that write to it.
  Telling(Log& log, std::string name) : _log(log), _name(std::move(name)) {}
  ~Telling() override { _log.push_back(_name); }

private:
  Log& _log;
  std::string _name;
};

struct Counted : HyxQelUnknown {};

// The result of GetShortName can be ignored here: when it fails it empties the name, so a replay
// without one gives an empty string.
HyxUnicodeString NameOf(const HyxExtQelReplay& replay) {
  HyxUnicodeString name;
  replay.GetShortName(name);
  return name;
}
}

TEST(StreamFactory, IsMadeByItsName) {
  HyxListValHyxString classes;
  HyxMetaClass::ListOfSupportedClass("HyxIQelStreamFactory", classes);
  EXPECT_TRUE(classes.Locate("WorkshopReplay"));

  void* made;
  ASSERT_EQ(HyxCreateClassInstance("WorkshopReplay", IID_HyxIQelStreamable, &made), S_OK);
  // The void pointer is read as a HyxBaseUnknown first and only then cast down. A direct cast from
  // void would skip any adjustment of the pointer.
  const HyxKept<HyxIQelStreamable> factory(static_cast<HyxIQelStreamable*>(static_cast<HyxBaseUnknown*>(made)));
  EXPECT_STREQ(factory->GetQelExtension()->IsA(), "WorkshopReplay");
}

TEST(ReplayObject, LetsGoOfAllThatItsRecordBroughtIntoMemory) {
  Log log;
  const HyxKept<HyxBaseUnknown> kept(new HyxBaseUnknown);
  const HyxKept<HyxQelIndex> index(new HyxQelIndex);
  auto* const journal = new HyxQelJournalList;
  journal->AddRef();
  const HyxKept<TestReplay> replay(new TestReplay);
  auto* const inner = new Telling<TestReplay>(log, "inner replay");

  replay->SetQelOperator(new Telling<Probe>(log, "operator"));
  replay->GetRecordedRun().topOutput = nullptr;
  replay->SetHyxCellTrackingData(new Telling<HyxQelVirtual>(log, "tracking data"));
  replay->AddToolsToDelete(new Telling<Counted>(log, "counted tool"));
  replay->AddToolsToDelete(inner);
  inner->AddToolsToDelete(new Telling<HyxQelVirtual>(log, "tool of the inner replay"));
  replay->AddToolsToDelete(new Telling<HyxQelVirtual>(log, "first tool"));
  HyxQelVirtual* const second = new Telling<HyxQelVirtual>(log, "second tool");
  // Each is added twice, but must be freed or released only once.
  for (int i = 0; i < 2; ++i) {
    replay->AddToolsToDelete(second);
    replay->AddHyxQelIndexToClose(index.get());
    replay->AddJournalToDelete(journal);
  }
  replay->AddHyxQelIndexToClose(nullptr);
  // HyxKeep adds a reference, and release hands it to the replay. After Close only that of kept is
  // left, so the AddRef below answers 2.
  replay->AddToolsToDelete(HyxKeep(kept.get()).release());
  // The sanitizers tell whether each is freed, and in the right way.
  replay->AddToolsToDelete(new HyxCrvLimits);
  // For double and int the plain method takes an array, while for class types it takes a single
  // object, and their arrays go through AddArrayToDelete.
  replay->AddToolsToDelete(new double[2]);
  replay->AddToolsToDelete(new int[2]);
  replay->AddArrayToDelete(new HyxCrvParam[2]);
  replay->AddArrayToDelete(new HyxIQelObject*[2]);

  // The second Close succeeds too and must free nothing again, or the log would be longer.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(replay->Close(), S_OK);
  // The operator goes first. The tools follow in reverse order of adding, so the second tool,
  // though added twice, comes before the first, and the counted tool, added first, is the last of
  // them. The inner replay frees its own tool before its end, and the tracking data outlives all
  // the tools.
  EXPECT_EQ(log, Log({"operator", "second tool", "first tool", "tool of the inner replay", "inner replay",
                      "counted tool", "tracking data"}));
  EXPECT_EQ(kept->AddRef(), 2u);
  kept->Release();
  EXPECT_EQ(index->AddRef(), 2u);
  index->Release();
  // Zero shows that the test had the last reference, and that the replay gave up its own exactly
  // once.
  EXPECT_EQ(journal->Release(), 0);
  // The cast picks the overload for double, as a bare nullptr would fit several.
  EXPECT_EQ(ErrorOf([&] { replay->AddToolsToDelete(static_cast<double*>(nullptr)); }), "HyxFatalError");
}

TEST(ReplayObject, LeavesAFactoryOpenThatItMustNotClose) {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  const HyxKept<TestReplay> replay(new TestReplay);
  // The exemption is given by the implicit factory and the closing by the container itself, and
  // the replay must see that the two belong together.
  replay->AddFactoryToNotClose(factory->GetImplicitGeoFactory());
  replay->AddFactoryToClose(factory);
  // The reference from the creation, two held by the replay and this new one make 4. Close gives
  // up two, and the Release after it leaves 1.
  EXPECT_EQ(factory->AddRef(), 4u);
  replay->Close();
  EXPECT_EQ(factory->Release(), 1u);
  EXPECT_FALSE(factory->IsNull());
  HyxCloseQelContainer(factory);
}

TEST(ReplayObject, HasOneShortNameFromItsFirstOperator) {
  Probe fillet([] { return 0; }, "Fillet"), nameless;
  const HyxKept<TestReplay> first(new TestReplay), second(new TestReplay), third(new TestReplay);
  HyxUnicodeString name = "before";
  EXPECT_EQ(first->GetShortName(name), E_FAIL);
  EXPECT_EQ(name, "");
  EXPECT_EQ(ErrorOf([&] { first->GetRecording(); }), "HyxFatalError");

  first->SetShortName(&fillet);
  // A second call changes nothing, and it uses up no number either: the name of the second replay
  // is expected to have the very next one.
  first->SetShortName(&nameless);
  second->SetShortName(&nameless);
  const std::string firstName = NameOf(*first).CastToCharPtr(), secondName = NameOf(*second).CastToCharPtr();
  // Nine characters come before the underscore. The number among them is hexadecimal and is read
  // from the second character on; stoi stops at the underscore at the latest.
  EXPECT_EQ(firstName.substr(9), "_Fillet");
  EXPECT_EQ(secondName.substr(9), "_NULL_GetOperatorId");
  EXPECT_EQ(std::stoi(secondName.substr(1), nullptr, 16), std::stoi(firstName.substr(1), nullptr, 16) + 1);

  third->Close();
  third->SetShortName(&fillet);
  EXPECT_EQ(NameOf(*third), "");
}

TEST(ReplayObject, EmptiesOnlyTheRecordingSetThatItHasMade) {
  Probe fillet([] { return 0; }, "Fillet");
  const HyxKept<HyxechSet> hosts(new HyxechSet("host"));
  const HyxKept<HyxechAttribute> attribute(new HyxechAttribute("run"));
  hosts->AddAttribute(attribute.get());

  const HyxKept<TestReplay> replay(new TestReplay);
  // The short name must be there before GetRecording, which raises without it, as the test above
  // shows. The set that is made carries the same name.
  replay->SetShortName(&fillet);
  HyxechAttribute* const record = replay->GetRecording();
  HyxechSet* set = nullptr;
  EXPECT_EQ(replay->GetRecording(&set), record);
  EXPECT_EQ(set->GetCurrentAttribute(), record);
  EXPECT_EQ(set->GetName(), NameOf(*replay));
  EXPECT_FALSE(replay->HasGivenRecordingSet());

  // This reference keeps the replay's own set alive, so that it can still be looked at after
  // SetRecording has replaced and emptied it.
  const HyxKept<HyxechSet> made = HyxKeep(set);
  replay->SetRecording(attribute.get(), hosts.get());
  EXPECT_EQ(made->GetCurrentAttribute(), nullptr);
  EXPECT_TRUE(replay->HasGivenRecordingSet());

  replay->LockSet(hosts.get());
  // The set is locked, so this must have no effect. The attribute is still there after Close,
  // which also shows that Close doesn't empty a set given from outside. The same call works once
  // Close has ended the lock.
  hosts->Empty();
  replay->Close();
  EXPECT_EQ(hosts->GetCurrentAttribute(), attribute.get());
  hosts->Empty();
  EXPECT_EQ(hosts->GetCurrentAttribute(), nullptr);
}

TEST(ReplayObject, HandsItsReportToTheSetThatTakesThem) {
  const HyxKept<HyxechSet> set(new HyxechSet("session"));
  const HyxKept<HyxechAttribute> report(new HyxechAttribute("report"));
  report->SetInteger(HyxQelDb_Common::CheckInput_Factory(), 1);
  EXPECT_TRUE(report->HasValue("CheckInput.Factory"));
  HyxechSetup::SetPlackBackForRecording(set.get());
  const HyxKept<TestReplay> replay(new TestReplay);
  replay->SetFeedbackSteps(report.get());
  replay->Close();
  // The receiving set is shared by the whole process, so it is taken away before the set dies with
  // this test.
  HyxechSetup::SetPlackBackForRecording(nullptr);
  EXPECT_EQ(set->GetCurrentAttribute(), report.get());
}

TEST(ReplayObject, GivesTheOperatorAndItsFactoryWhileItHasThem) {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  const HyxKept<TestReplay> replay(new TestReplay);
  HyxQelOperator* op;
  HyxGeoFactory* inputs;
  HyxTopCheckJournal* topOutput;
  unsigned char hasOutputs;
  EXPECT_EQ(replay->GetReplayDefinition(op, inputs), E_FAIL);
  EXPECT_EQ(replay->GetValidateDefinition(hasOutputs, topOutput), E_FAIL);

  auto* const probe = new Probe([] { return 0; }, "Fillet", factory);
  // The replay owns the operator from here and frees it in Close, so probe must not be used after
  // that. The factory was never given to the replay for closing, so the test closes it.
  replay->SetQelOperator(probe);
  replay->GetRecordedRun().hasOutputs = true;
  EXPECT_EQ(replay->GetReplayDefinition(op, inputs), S_OK);
  EXPECT_EQ(std::pair(op, inputs), std::pair(static_cast<HyxQelOperator*>(probe), factory));
  EXPECT_EQ(replay->GetValidateDefinition(hasOutputs, topOutput), S_OK);
  EXPECT_EQ(hasOutputs, 1);
  EXPECT_EQ(HyxExtQelReplay::GetLastTopologicalOperatorLoadedFromReplay(), nullptr);   // it is geometric

  replay->Close();
  EXPECT_EQ(replay->GetReplayDefinition(op, inputs), E_FAIL);
  // On failure the operator is set to null, so the caller is not left with the freed one.
  EXPECT_EQ(op, nullptr);
  HyxCloseQelContainer(factory);
}

namespace {

struct Recordable : Probe {
  using Probe::Probe;
  HyxExtQelReplay* IsRecordable(short& version, short& subVersion) override {
    version = 3;
    subVersion = 4;
    // The caller owns the new replay, which is why the tests put the result into a HyxKept.
    return new TestReplay;
  }
  void Dump(HyxQelOutput& output) override { output << "operator"; }
};

struct DumpingExtension : HyxExtGeoOperator {
  using HyxExtGeoOperator::HyxExtGeoOperator;

protected:
  void DumpExt(HyxQelOutput& output) override { output << "extension"; }
};

// It has no Dump of its own, so the text "extension" can come only from the extension.
struct Extended : HyxQelOperator {
  Extended() : HyxQelOperator(nullptr, new DumpingExtension(this)) {}
};

}

TEST(ReplayObject, AsksTheOperatorThroughItsExtension) {
  Recordable plain;
  Extended extended;
  std::ostringstream text;
  HyxQelOutput output(&text);
  // The casts give the list one element type. The null operator is allowed and writes nothing, so
  // the text is just "operator" and "extension" joined.
  for (HyxQelOperator* op : {static_cast<HyxQelOperator*>(&plain), static_cast<HyxQelOperator*>(&extended),
                             static_cast<HyxQelOperator*>(nullptr)})
    HyxExtQelReplay::DumpOperator(op, output);
  EXPECT_EQ(text.str(), "operatorextension");
  EXPECT_EQ(HyxExtQelReplay::CheckInputOperator(&plain, output), HyxQelOperator::CheckOK);
  EXPECT_EQ(HyxExtQelReplay::CheckInputOperator(nullptr, output), HyxQelOperator::CheckError);
}

TEST(ReplayObject, BelongsOnlyToOperatorsThatCanBeRecorded) {
  Recordable fillet([] { return 0; }, "Fillet"), nameless;
  Probe unrecordable([] { return 0; }, "Probe");
  short version, subVersion;
  // A nameless operator is enough here, but GetHyxExtQelReplay below also wants a name and answers
  // null for this same one.
  const HyxKept<HyxExtQelReplay> any(HyxExtQelReplay::IsRecordableOperator(&nameless, version, subVersion));
  EXPECT_TRUE(any);
  EXPECT_EQ(std::pair(version, subVersion), std::pair(short(3), short(4)));

  const HyxKept<HyxExtQelReplay> replay(HyxExtQelReplay::GetHyxExtQelReplay(&fillet));
  ASSERT_TRUE(replay);
  EXPECT_EQ(std::string(NameOf(*replay).CastToCharPtr()).substr(9), "_Fillet");
  for (HyxQelOperator* op : {static_cast<HyxQelOperator*>(&nameless), static_cast<HyxQelOperator*>(&unrecordable),
                             static_cast<HyxQelOperator*>(nullptr)})
    EXPECT_EQ(HyxExtQelReplay::GetHyxExtQelReplay(op), nullptr);
}

TEST(ReplayObject, WritesAnOlderHeaderWhenItIsTold) {
  // Only 3 brings an older header here. 0, 7 and -1 all fall back to 6, so a value out of range
  // does no more than the default.
  for (const auto& [setting, level] : {std::pair(0, 6), {3, 3}, {6, 6}, {7, 6}, {-1, 6}}) {
    const WithSetting header(&HyxSettings::HyxQelReplayStreamHeader, setting);
    EXPECT_EQ(HyxKept<TestReplay>(new TestReplay)->GetStreamHeaderLevel(), level) << setting;
  }
}
