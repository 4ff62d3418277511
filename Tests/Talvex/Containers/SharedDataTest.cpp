/*
 * Checks the data that both interfaces of a factory share: status bits, sizes and scale, datums,
 * attribute keys, collectors, recorded runs and the dump. The fixture SharedData is itself a
 * Model, so each TEST_F starts with a new factory, and much of the state is checked through the
 * text of Dump. The later tests follow what depends on a factory: comparisons with another one,
 * tables of temporary values, changes noted for an incremental save, and replays that close
 * factories, where the order of closing and releasing matters.
 */
#include "HyxCartesianPoint.h"
#include "HyxGeoObInErrorDataQel.h"
#include "HyxGuards.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelIncrementalStreamGlobalData.h"
#include "HyxQelReplayRecord.h"
#include "HyxQelSession.h"
#include "HyxQelTempoULONGPTR.h"
#include "Talvex/Capture.h"
#include "Talvex/Model.h"
#include "Talvex/WithSetting.h"
#include "TestReplay.h"
#include <gtest/gtest.h>
#include <iomanip>

namespace {

using Shared = HyxRootSharedDataQel;

// Stands for an object that the shared data only tells from others by its address.
template <class T> T* Token(int i) {
  // Each T has an array of its own, so equal types and indexes give equal addresses. No T lives
  // there: a token may be compared but not followed, and i has to stay within 0 to 7.
  static long places[8];
  return reinterpret_cast<T*>(places + i);
}

std::string MessageIdOf(const HyxKept<HyxError>& error) {
  return error && error->GetMsgId() ? error->GetMsgId() : "none";
}

struct SharedData : testing::Test, Model {
  // With a version, only what a stream of that version holds.
  std::string Dump(int persistentVersion = 0) {
    std::ostringstream text;
    HyxQelOutput out(&text);
    out.SetDedicatedToPersistentData(persistentVersion != 0);
    if (persistentVersion) out.SetVersionNumber(persistentVersion);
    shared->Dump(out);
    return text.str();
  }
  // If start is missing, find gives npos and substr throws, so the test fails instead of comparing
  // the wrong text.
  std::string DumpFrom(const char* start) {
    const std::string text = Dump();
    return text.substr(text.find(start));
  }

  std::string Identifier() {
    HyxUuid id;
    container->GetCopyOfHyxUuid(id);
    const time_t seconds = id.GetWord(2);
    std::ostringstream text;
    text << "  UUID: Date = " << std::put_time(std::localtime(&seconds), "%A, %d %B %Y at %H h %M mn %S s") << "\n"
         << "  UUID: NIC = " << id.GetWord(0) << " pid = " << getpid() << " micro = " << id.GetWord(3) << "\n";
    return text.str();
  }

  // The sizes of a new model, with the infinite at ten times the model size. The text ends with
  // the blank line that closes the block, so tests can append what follows directly.
  const std::string standardSizes = " Unit         = 0.001 meter\n"
                                    " ModelSize    = 100000 unit.\n"
                                    " Infinite     = 1e+06 unit.\n"
                                    " ResolutionC0 = 0.001 unit.\n"
                                    " ResolutionC1 = 0.00872665 radians\n"
                                    " ResolutionC2 = 0.0001\n\n";
};

}

TEST_F(SharedData, BelongsToBothInterfacesAndMayOutliveThem) {
  EXPECT_EQ(Shared::GetSharedData(factory), shared);
  EXPECT_EQ(Shared::GetSharedData(factory->GetImplicitGeoFactory()), shared);
  EXPECT_EQ(Shared::GetSharedData(nullptr), nullptr);
  EXPECT_EQ(shared->GetFactory(HyxQelImplicit), factory);
  EXPECT_EQ(Model().shared->_FactoryNumber, shared->_FactoryNumber + 1);
  EXPECT_EQ(ErrorOf([&] { shared->Release(this); }), "HyxFatalError");

  const auto closed = HyxKeep(factory);
  // There are two separate holds: closed keeps the interface, and this AddRef keeps shared past
  // Close, so that the checks below still have something to ask.
  shared->AddRef(this);
  Close();
  EXPECT_EQ(Shared::GetSharedData(closed.get()), nullptr);
  EXPECT_EQ(shared->GetFactory(HyxQelExplicit), nullptr);
  EXPECT_EQ(ErrorOf([&] { shared->GetDatum(HyxGeoFactory::O); }), "HyxFatalError");
  shared->Release(this);
}

TEST_F(SharedData, TakesItsFirstStatusFromTheSettings) {
  EXPECT_EQ(shared->_Status, 0x1000u);
  const WithSetting check(&HyxSettings::HyxVd_CHECK_STREAM, 6);
  const WithSetting seams(&HyxSettings::HyxTopHiddenSeamCell, true);
  // The settings count when shared data is made, so a new model is needed. Against 0x1000 it adds
  // 0x100000 and 0x2; the first is the bit that status 64 sets in the next test.
  EXPECT_EQ(Model().shared->_Status, 0x101002u);
}

TEST_F(SharedData, RemembersWhatHasBeenDone) {
  // Holds the status, the bit it sets and its text in the dump. 128 sets a bit but shows no text;
  // 3 and 256 set nothing, so 3 isn't read as 1 and 2 together.
  const std::tuple<unsigned, unsigned, std::string> statuses[] = {
      {1, 0x8000, " C1"},
      {2, 0x2000, " LightDesignMode Once"},
      {4, 0x80000, " GeometryInjected"},
      {8, 0x10000, " Cleaned(FatVertex)"},
      {16, 0x20000, " Cleaned(FatEdge)"},
      {32, 0x40000, " Cleaned(FatExtrapol)"},
      {64, 0x100000, " Topological(PropagateHiddenSeam)"},
      {128, 0x400000, ""},
      {3, 0, ""},
      {256, 0, ""},
  };
  for (const auto& [status, bit, text] : statuses) {
    SCOPED_TRACE(status);
    shared->_Status = 0;
    EXPECT_FALSE(shared->HasBeenDone(HyxQelFactoryStatus(status)));
    shared->DefineIsDoing(HyxQelFactoryStatus(status));
    EXPECT_EQ(shared->_Status, bit);
    EXPECT_EQ(shared->HasBeenDone(HyxQelFactoryStatus(status)), bit != 0);
    EXPECT_TRUE(DumpFrom("Specific").starts_with("Specific HasBeen : " + text + "\n"));
  }
}

TEST_F(SharedData, ItsScaleFollowsTheResolution) {
  const struct {
    const char* name;
    double size;
    bool keepsResolution;
    double factor, scale;
    HyxQelScaleCategory category;
  } steps[] = {
      {"fine", 1e4, false, 1e-9, 0.01, HyxQelScaleSmall},
      {"kept", 50, true, 1, 0.01, HyxQelScaleSmall},
      {"coarse", 1e8, false, 1e-9, 100, HyxQelScaleLarge},
      {"standard but for rounding", 1000, false, 1.0000000001e-6, 1, HyxQelScaleStandard},
  };
  // The steps build on each other. Without keepsResolution the resolution is size times factor:
  // 1e4 * 1e-9 gives 1e-5, which is 0.01 of the standard 0.001. The kept step ignores its factor
  // and stays at 0.01. In the last one, 1000 * 1.0000000001e-6 is so close to 0.001 that the scale
  // is taken as 1.
  for (const auto& step : steps) {
    SCOPED_TRACE(step.name);
    shared->SetModelSizeAndResolution(step.size, step.keepsResolution, step.factor);
    EXPECT_DOUBLE_EQ(shared->GetTolerance().Scale(), step.scale);
    EXPECT_EQ(shared->GetTolerance().GetScaleCategory(), step.category);
    EXPECT_DOUBLE_EQ(factory->GetResolution(), step.scale / 1000);
    EXPECT_EQ(factory->GetModelSize(), step.size);
    EXPECT_EQ(factory->GetInfinite(), 10 * step.size);
  }
  shared->SetScaleCategory(HyxQelScaleStandard);
  EXPECT_EQ(Dump(1000), standardSizes);
}

TEST_F(SharedData, RefusedSizesChangeNothing) {
  for (const double wrong : {0.0, -1.0, double(NAN), double(INFINITY)}) {
    SCOPED_TRACE(wrong);
    EXPECT_EQ(ErrorOf([&] { shared->SetUnit(wrong); }), "HyxTalvexInputError");
    EXPECT_EQ(ErrorOf([&] { shared->SetModelSize(wrong); }), "HyxTalvexInputError");
    // The size 10 is valid by itself, so the dump at the end also shows that a refused factor
    // keeps the size from being changed.
    EXPECT_EQ(ErrorOf([&] { shared->SetModelSizeAndResolution(10, false, wrong); }), "HyxTalvexInputError");
  }
  for (const double wrong : {1e-300, 1e300})
    EXPECT_EQ(ErrorOf([&] { shared->SetModelSizeAndResolution(wrong, true, 0); }), "HyxTalvexInputError") << wrong;
  EXPECT_EQ(ErrorOf([&] { shared->SetScaleCategory(HyxQelScaleLarge); }), "HyxFatalError");
  // One object is enough to lock the scale: the standard category is refused below, although the
  // test before this one sets it on an empty factory.
  Point();
  EXPECT_EQ(ErrorOf([&] { shared->SetScaleCategory(HyxQelScaleStandard); }), "HyxFatalError");
  EXPECT_EQ(Dump(1000), standardSizes);
}

TEST_F(SharedData, IsNotMadeAtAScaleThatTheSessionRefuses) {
  for (const auto& [category, scale, messageId] :
       {std::tuple(HyxQelScaleSmall, 0.01, "GeoObIntIncompatibleScale_SmallScaleContainer_ERR_1925"),
        std::tuple(HyxQelScaleLarge, 100.0, "GeoObIntIncompatibleScale_LargeScaleContainer_ERR_1927")}) {
    const auto error = Caught([category = category] { HyxCreateQelContainer(category); });
    ASSERT_EQ(MessageIdOf(error), messageId);
    EXPECT_EQ(dynamic_cast<HyxGeoObInErrorDataQel&>(*error).GetIncompatibleValue(), scale);
  }
}

TEST_F(SharedData, ADatumIsHeldUntilItIsReplacedOrRemoved) {
  const int alive = Node::alive;
  Node *const first = Add(), *const second = Add();
  shared->SetDatum(HyxGeoFactory::OIJ, first->Interface());
  shared->SetDatum(HyxGeoFactory::OIJ, first->Interface());
  EXPECT_EQ(first->GetTrueUseCount(), 1u);
  EXPECT_EQ(shared->GetDatum(HyxGeoFactory::OIJ), first->Interface());

  shared->SetDatum(HyxGeoFactory::HyxDatumId(7), second->Interface());
  EXPECT_EQ(shared->GetDatum(HyxGeoFactory::HyxDatumId(7)), nullptr);
  // The point belongs to another factory, so it is refused, and the datum set before stays: both
  // nodes are still alive below.
  EXPECT_EQ(KeyOf([&] { shared->SetDatum(HyxGeoFactory::OIJ, Model().Point()); }),
            HyxTalvexInputError::ObjectCannotBeReferredTo);
  EXPECT_EQ(Node::alive, alive + 2);

  shared->SetDatum(HyxGeoFactory::OIJ, second->Interface());
  EXPECT_EQ(Node::alive, alive + 1);
  shared->RemoveDatum();
  EXPECT_EQ(Node::alive, alive);
}

TEST_F(SharedData, AMissingDatumIsMadeOnce) {
  // Null counts as missing: GetDatum then makes the point itself, and the second call has to
  // return that same one.
  shared->SetDatum(HyxGeoFactory::O, nullptr);
  auto* const origin = dynamic_cast<HyxCartesianPoint*>(shared->GetDatum(HyxGeoFactory::O));
  ASSERT_TRUE(origin);
  EXPECT_FALSE(origin->IsExplicit());
  EXPECT_EQ(shared->GetDatum(HyxGeoFactory::O), origin);
  EXPECT_EQ(Dump(1000), standardSizes + " O    = CartesianPoint_1\n");
}

TEST_F(SharedData, KeepsKernelAttributeKeysInOrder) {
  // The second 7 changes nothing: 70 stays and 71 is dropped. Once 5 is removed the indexes close
  // up, so 9 is found at 1.
  for (const auto& [key, value] : {std::pair(7, 70), {5, 50}, {7, 71}, {9, 90}})
    shared->AddKernelAttributeKey(key, value);
  shared->RemoveKernelAttributeKey(5);
  ASSERT_EQ(shared->GetNbKernelAttributeKeys(), 2);
  int value = 0;
  EXPECT_EQ(shared->GetKernelAttributeKey(0, value), 7);
  EXPECT_EQ(value, 70);
  EXPECT_EQ(shared->GetKernelAttributeKey(1, value), 9);
  EXPECT_EQ(value, 90);

  const Capture errors(HyxQelOutput::GetErr());
  EXPECT_EQ(KeyOf([&] { shared->RemoveKernelAttributeKey(5); }), 66668u);
  for (const int index : {-1, 2}) EXPECT_EQ(KeyOf([&] { shared->GetKernelAttributeKey(index, value); }), 66669u);
}

TEST_F(SharedData, ACollectorUntouchesWhatWasTouchedInItsTime) {
  using Collector = HyxQelTouchedGarbageCollector;
  Node *const early = Add(), *const late = Add(), *const removed = Add();
  shared->AddTouchedGC(Token<Collector>(0));
  early->SetTouched(1);
  removed->SetTouched(1);
  // From here on, touches go to the newer collector: early and removed belong to the first one,
  // late to the second.
  shared->AddTouchedGC(Token<Collector>(1));
  late->SetTouched(1);
  factory->Remove(removed->Interface());

  // Token 2 was never added, and removing it changes nothing. The first collector then ends before
  // the second, so the two needn't be nested, and removed is already gone by that time.
  shared->RemoveTouchedGC(Token<Collector>(2));
  shared->RemoveTouchedGC(Token<Collector>(0));
  EXPECT_FALSE(early->GetTouched());
  EXPECT_TRUE(late->GetTouched());
  shared->RemoveTouchedGC(Token<Collector>(1));
  EXPECT_FALSE(late->GetTouched());
}

TEST_F(SharedData, RemembersTheLastSixRecordedRuns) {
  const HyxScopedValue<const char*> recording(HyxQelReplayRecord::_CurrentFileName, nullptr);
  shared->StartOperation(Token<HyxQelOperator>(0));   // not recorded
  HyxQelReplayRecord::_CurrentFileName = "Fillet";
  shared->StartOperation(nullptr);
  // The six entries are reused in a ring: run 6 overwrites run 0 in entry 0. Each run makes one
  // point, so run 1 starts at tag 1 and run 6 at tag 6.
  for (int run = 0; run < 7; ++run) {
    shared->StartOperation(Token<HyxQelOperator>(run));
    Point();
  }
  // Run 1 ends after seven points, so its entry goes from 1 to 7 and its running pointer becomes
  // null. Run 6 is still open, with both tags at 6.
  shared->EndOperation(Token<HyxQelOperator>(1));

  const auto entry = [&](int i) {
    return std::tuple(shared->_Operations[i].startTag, shared->_Operations[i].endTag, shared->_Operations[i].running);
  };
  EXPECT_EQ(entry(0), std::tuple(6u, 6u, Token<HyxQelOperator>(6)));
  EXPECT_EQ(entry(1), std::tuple(1u, 7u, nullptr));
  EXPECT_STREQ(shared->_Operations[1].name.CastToCharPtr(), "Fillet");
}

TEST_F(SharedData, MayBeClearedWhileItsFactoryGoesOn) {
  HyxCartesianPoint* const point = Point();
  shared->SetDatum(HyxGeoFactory::OI, Add()->Interface());
  shared->AddKernelAttributeKey(1, 2);
  shared->SetMLCLevel(3);
  shared->DefineIsDoing(HyxQelFactoryC1);
  container->StartIncrementalStream();
  shared->Clear();

  EXPECT_EQ(shared->_ObjectCount, 1u);
  EXPECT_EQ(shared->GetNbKernelAttributeKeys(), 0);
  EXPECT_EQ(shared->GetMLCLevel(), 999);
  EXPECT_FALSE(container->IsIncrementalStreamInitialized());
  EXPECT_TRUE(shared->HasBeenDone(HyxQelFactoryC1));
  EXPECT_EQ(factory->FindObjectFromTag(1), point);
  // Tags go on after a clear: the point had 1 and the node, which went with its datum, had 2; that
  // number isn't given out again.
  EXPECT_EQ(Point()->GetPersistentTag(), 3u);
}

TEST_F(SharedData, DumpsANewFactory) {
  const std::string number = std::to_string(shared->_FactoryNumber);
  EXPECT_EQ(Dump(), "# " + number + " (among " + number + " born QelContainers).\n" + standardSizes + Identifier() +
                        "Specific HasBeen : \n"
                        " Contains 0 Objects.\n"
                        " Highest Tag   Current 0 , Loaded 0.\n\n"
                        " Created Container .\n\n"
                        " Document is defined as \n");
}

TEST_F(SharedData, DumpsWhatWasLoadedSavedAndAttached) {
  struct Extension : HyxQelDumpExtension {
    void Dump(HyxQelOutput& out) const override { out << " extension\n"; }
  };
  HyxQelObject* const kept = Point()->IsQelKb();
  HyxQelObject* const removed = Add();
  kept->SetPersistent(1);
  shared->_InitialSelection = HyxOGMCoreSet::Create();
  for (HyxQelObject* object : {kept, removed}) shared->_InitialSelection->Insert(Shared::CreateAtom(object));
  // Its atom stays in the selection. With the object gone, the dump gives a type and the tag 2
  // instead of a name, and the highest tag stays 2 though one object is left.
  factory->Remove(static_cast<HyxIQelObject*>(removed->GetInterface()));
  shared->_Status |= Shared::Unstreamed;
  shared->_LoadedMaxTag = 1;
  shared->_HighestLevel = 12;
  shared->_OldestBuild = 0;
  shared->_LastBuild = 1;
  shared->_LastStreamSize = 640;
  shared->_LastChangeSetState = HyxQelSession::InitOpen;
  shared->_DumpExtension = std::make_unique<Extension>();
  shared->AddKernelAttributeKey(1, 2);
  shared->AddTouchedGC(nullptr);
  container->SetJorDoc(Token<HyxJorDoc>(0));
  container->SetHyxQelChain(Token<HyxQelChain>(0));
  container->ObjectWithLyingOn(kept);

  EXPECT_EQ(
      DumpFrom(" Contains"),
      " Contains 1 Objects. 1 objects are persistent (GenericNamed).\n"
      " Highest Tag   Current 2 , Loaded 1.\n\n"
      " Unstreamed Container ( Highest NuvQelLevel=12 ).\n"
      "    Oldest QelOFF Build Version of Stream 0 [ Monday, 01 January 2024 00: , Monday, 08 January 2024 00: [ \n"
      "    Last   QelOFF Build Version of Stream 1 [ Monday, 08 January 2024 00: , Monday, 15 January 2024 00: [ \n"
      " last Stream/Unstream required 640 bytes.\n"
      "# ChangeSet Last State : Init_Open\n"
      "# PersistencySelection(Initial) {C:  Object=CartesianPoint_1 }, {C:  type=311 tag=2 }, \n"
      "#  Current Stamp of RootPersistency1\n\n"
      " extension\n"
      " KernelAttributeKeys allocated for 1 Attributes.\n"
      " TouchedGC allocated for 1 Objects.\n"
      " Document is defined as  JorDoc HyxQelChain\n"
      " HashTable of LyingOn Contains 1 topologies.\n");
}

TEST_F(SharedData, ADumpOfPersistentDataHoldsWhatItsVersionSaves) {
  for (const auto status : {HyxQelFactoryC1, HyxQelFactoryGeometryInjected, HyxQelFactoryCleanedFatEdge})
    shared->DefineIsDoing(status);
  // Each version adds to the one before: 1006 has the sizes, 1007 also the identifier and 1012
  // also the statuses. GeometryInjected is set too, but is not part of that text.
  EXPECT_EQ(Dump(1006), standardSizes);
  const std::string first = Dump(1007);   // makes the identifier
  EXPECT_EQ(first, standardSizes + Identifier());
  EXPECT_EQ(Dump(1012), standardSizes + Identifier() + "Specific HasBeen :  C1 Cleaned(FatEdge)\n");
  shared->SetUnit(1000);
  EXPECT_TRUE(Dump(1006).starts_with(" Unit         = 1000 meters\n"));
}

TEST(SessionTolerances, TellWhetherTwoFactoriesFit) {
  const struct {
    const char* name;
    void (*change)(Shared&);
    // answer compares first with second, reversed the other way round, and 6 means that they fit.
    // For the size and the infinite, 1 says that the caller's is smaller and 2 that it is larger:
    // 1000 against 100000 gives 1, and 2 in reverse. A different unit or resolution gives 4 both
    // ways.
    int answer, reversed;
    const char *messageId, *diagnostic;
  } cases[] = {
      {"equal", [](Shared&) {}, 6, 6, "none", ""},
      {"size within the resolution", [](Shared& s) { s._ModelSize += 5e-4; }, 6, 6, "none", ""},
      {"size", [](Shared& s) { s.SetModelSizeAndResolution(1000, true, 0); }, 1, 2,
       "GeoObInIncompatibleFactoryModelSize_ERR_1006", "is 1000 in the first one and 100000 in the second"},
      {"infinite", [](Shared& s) { s._Infinite = 2e6; }, 2, 1, "GeoObInIncompatibleFactoryInfinite_ERR_1007",
       "at 2000000 in the first one and at 1000000 in the second"},
      {"unit", [](Shared& s) { s.SetUnit(1); }, 4, 4, "GeoObInIncompatibleFactoryTolerances_ERR_1008",
       "first one has the unit 1.000000 and"},
      {"resolution before size", [](Shared& s) { s.SetModelSize(1e8); }, 4, 4,
       "GeoObInIncompatibleFactoryTolerances_ERR_1008",
       "0.100000 (C0), 0.008727 (C1) and 0.010000 (C2); the second has the unit 0.001000 and the resolutions "
       "0.001000 (C0), 0.008727 (C1) and 0.000100 (C2)"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const Model first, second;
    // A change can move more than one value: a new size moves the infinite too, and
    // SetModelSize(1e8) also the resolution. The expected message then shows which is checked
    // first: the resolution before the size, and the size before the infinite.
    c.change(*first.shared);
    EXPECT_EQ(first.shared->CompareTolerances(second.shared, 0), c.answer);
    EXPECT_EQ(second.shared->CompareTolerances(first.shared, 0), c.reversed);
    EXPECT_EQ(first.shared->CompareTolerances(first.shared, 1), 6);
    // With 0 the comparison only returns its answer; with 1 it raises an error when the two don't
    // fit.
    const auto error = Caught([&] { first.shared->CompareTolerances(second.shared, 1); });
    EXPECT_EQ(MessageIdOf(error), c.messageId);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, c.diagnostic, error ? error->GetNLSDiagnostic().CastToCharPtr() : "");
  }
  const Model model;
  EXPECT_EQ(model.shared->CompareTolerances(nullptr, 1), 0);
  EXPECT_EQ(ErrorOf([&] { HyxQelSessionTolerances::CompareTolerances(model.shared, nullptr, 0); }), "HyxFatalError");
}

TEST(SessionTolerances, ScalesAreEqualButForRounding) {
  // A difference of 1e-13 passes for rounding, one of 1e-11 no longer does. The result is -1 when
  // the first scale is the smaller and 1 when it is the larger.
  for (const auto& [other, order] : {std::pair(1 + 1e-13, 0), {10, -1}, {1 - 1e-11, 1}})
    EXPECT_EQ(HyxQelSessionTolerances::CompareScale(1, other), order) << other;
}

TEST_F(SharedData, TemporaryValuesEndWithTheirTable) {
  HyxIQelUnknown* const objects[] = {Point(), Point(), factory, factory->GetImplicitGeoFactory()};
  std::unique_ptr<HyxQelTempoULONGPTR> values(HyxQelTempoULONGPTR::Create(factory));
  EXPECT_EQ(values->Factory(), factory->GetImplicitGeoFactory());
  EXPECT_EQ(ErrorOf([&] { HyxQelTempoULONGPTR::Create(factory); }), "HyxFatalError");
  EXPECT_EQ(ErrorOf([&] { values->Set(nullptr, 1); }), "HyxFatalError");

  // Starts at 1, so the 0 read below must come from Get. A stored 0 is a value, unlike an unset
  // one.
  unsigned long long value = 1;
  for (HyxIQelUnknown* object : objects) values->Set(object, 0);
  values->Unset(objects[0]);
  EXPECT_FALSE(values->Get(objects[0], value));
  EXPECT_TRUE(values->Get(objects[1], value));
  EXPECT_EQ(value, 0u);

  // The old table must end first. In a single reset(Create(factory)), Create would run while that
  // table was still alive and be refused as above.
  values.reset();
  values.reset(HyxQelTempoULONGPTR::Create(factory));
  for (HyxIQelUnknown* object : objects) EXPECT_FALSE(values->Get(object, value));
  values->Set(objects[0], 5);
  Close();   // before the table ends
}

TEST_F(SharedData, NotesChangesForAnIncrementalSave) {
  HyxCartesianPoint *const moved = Point(), *const removed = Point();
  for (HyxCartesianPoint* saved : {moved, removed}) saved->IsQelKb()->SetDifferentialSaved();
  container->StartIncrementalStream();
  HyxQelIncrementalStreamGlobalData& changes = *container->GetIncrementalGlobalData();

  Point()->SetCoord(1, 0, 0);
  // This point was never saved, so its removal leaves no trace: one deleted object is counted
  // below, not two.
  factory->Remove(Point());
  for (const double x : {1, 2}) moved->SetCoord(x, 0, 0);
  removed->SetCoord(1, 0, 0);
  factory->Remove(removed);

  EXPECT_EQ(changes.GetObject(1), moved->IsQelKb());
  EXPECT_EQ(changes.GetObject(2), nullptr);
  ASSERT_EQ(changes.GetNumberOfDeletedObjects(), 1);
  EXPECT_EQ(changes.GetDeletedTag(1), 2u);
  EXPECT_EQ(changes.GetNbEstimatedObjectsToSave(), 3u);   // one new, one moved, one deleted
  EXPECT_EQ(changes.GetIncrementalStreamStatisticsData()->_NbModifiedEvents, 2u);
}

TEST(Replay, ClosesItsFactoriesThatAreStillOpen) {
  for (const bool isClosedByHand : {true, false}) {
    SCOPED_TRACE(isClosedByHand);
    HyxKept<TestReplay> replay(new TestReplay);
    Model early;
    const auto open = HyxKeep(HyxCreateQelContainer());
    early.container->SetExtQelReplay(replay.get());
    // The same factory is added through both of its interfaces, so closing has to cope with
    // finding it closed already.
    replay->AddFactoryToClose(open->GetImplicitGeoFactory());
    replay->AddFactoryToClose(open.get());
    // Closing a factory that refers to the replay must not end it: the test still holds a
    // reference, so open stays open.
    early.Close();
    EXPECT_FALSE(open->IsNull());
    if (isClosedByHand) replay->Close();
    else replay.reset();
    EXPECT_TRUE(open->IsNull());
  }
}

TEST(Replay, EndsWithTheFactoryThatAloneHoldsIt) {
  for (const bool isReplayClosed : {true, false}) {
    SCOPED_TRACE(isReplayClosed);
    const auto holder = HyxKeep(HyxCreateQelContainer());
    const auto other = HyxKeep(HyxCreateQelContainer());
    auto* const replay = new TestReplay;
    HyxQelContainer::GetContainer(holder.get(), HyxQelImplicit)->SetExtQelReplay(replay);
    replay->AddFactoryToClose(other.get());
    // Gives up the test's own reference. From here on the container of holder alone keeps the
    // replay alive, so the raw pointer is good only as long as that container holds it.
    replay->Release();
    // Either end brings the other with it: closing the replay also closes holder, which was never
    // added to it, and closing holder ends the replay, which closes other.
    if (isReplayClosed) replay->Close();
    else HyxCloseQelContainer(holder.get());
    EXPECT_TRUE(holder->IsNull() && other->IsNull());
  }
}
