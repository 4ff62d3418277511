// Cases that are worth a developer's look are saved as models that load.
#include "HyxGuards.h"
#include "HyxQelDebug.h"
#include "HyxVd_NQel.h"
#include "HyxechSet.h"
#include "HyxechSetup.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/WholeModel.h"
#include "TemporaryFolder.h"

namespace {

using Names = std::set<std::string>;

// Runs the checks in a new process, with these options and a new folder for the saves.
template <class Checks> void WithSaves(const char* options, Checks checks) {
  // The variable holds in the new process alone, so neither the options nor the record directory
  // of one test reach the next.
  InNewProcess({{"HyxVd_NQel", options}}, [&] {
    const TemporaryFolder folder;
    HyxVd_NQel::SetRecordDirectory(folder.path.c_str());
    checks(folder);
  });
}

HyxListPtrHyxIQelObject ListOf(std::initializer_list<HyxIQelObject*> objects) {
  // The array behind `objects` lasts until the end of the full expression that calls ListOf, so
  // the result goes straight into the call that uses it.
  return {std::data(objects), static_cast<int>(objects.size())};
}

// An attribute that spoils every save.
class Obstacle : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Obstacle)

  void Stream(HyxQelStream&) const override { HyxFatalError::Stop("obstacle"); }
  void UnStream(HyxQelStream&) override {}
  // Sets `mustStream` as well as the result, so the attribute can't be left out of a save and
  // Stream gets its chance to stop it.
  unsigned char IsStreamable(int, unsigned char& mustStream) const override { return mustStream = 1; }
};
HyxImplementAttribute(Obstacle, HyxQelStreamAttribute, "DebugSaves", 1)

}

TEST(DebugSave, IsMadeForThoseWhoAreAskedFor) {
  // A part of the operator's name is enough for keep, so Clone suits CloneManager but not Fillet.
  // A save with an extra name needs extra to ask for it; 1 alone doesn't do. Of contradicting
  // options the last counts, as 1,nonsense,0 gives no save.
  const struct {
    const char *options, *operatorName, *extraName;
    bool isSaved;
  } cases[] = {{"0", "CloneManager", "", false},           {"1", "CloneManager", "", true},
               {"keep=Clone", "CloneManager", "", true},   {"keep=Clone", "Fillet", "", false},
               {"1", "CloneManager", "Clone", false},      {"extra=Clone", "CloneManager", "Clone", true},
               {"1,nonsense,0", "CloneManager", "", false}};
  for (const auto& [options, operatorName, extraName, isSaved] : cases) {
    SCOPED_TRACE(options);
    InNewProcess({{"HyxVd_NQel", options}}, [&] {
      Capture harness(HyxQelOutput::GetYbo());
      EXPECT_EQ(HyxVd_NQel::GetDebug(operatorName, extraName) != nullptr, isSaved);
      // With force there is an answer whatever the options say.
      EXPECT_TRUE(HyxVd_NQel::GetDebug(operatorName, extraName, /*force*/ 1));
      // Both calls have run by now, so the text shows how the options were taken: the unknown word
      // brings help, the others don't.
      const bool isHelped = harness.Take().starts_with("<** good value is for instance : HyxVd_NQel=1");
      EXPECT_EQ(isHelped, std::string_view(options).find("nonsense") != std::string_view::npos);
    });
  }
  InNewProcess({{"HyxVd_NQel", "home=/usr,home=/absent"}},
               [] { EXPECT_STREQ(HyxVd_NQel::GetRecordDirectory(), "/usr"); });
  EXPECT_EQ(HyxVd_NQel::GetDebug("Fillet"), nullptr);   // without the variable
}

TEST(DebugSave, LoadsAgainAndLeavesItsObjectsAsTheyWere) {
  WithSaves("all", [](const TemporaryFolder& folder) {
    Model model;
    HyxCartesianPoint* const hidden = model.factory->CreateCartesianPoint(1, 2, 3);
    HyxLine* const line = model.factory->CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(0, 0, 5));
    HyxCartesianPoint* const removed = model.factory->CreateCartesianPoint(0, 0, 0);
    model.factory->CreateCartesianPoint(8, 8, 8);
    hidden->IsQelKb()->NoShow();
    line->IsQelKb()->PutColor(1, 2, 3, 0);
    line->IsQelKb()->SetMode(HyxQelImplicit);
    // Keeps the object alive after Remove, so that the pointer in the lists below stays valid.
    const HyxKept<HyxIQelObject> held = HyxKeep<HyxIQelObject>(removed);
    model.factory->Remove(removed);

    // Null, the removed object and the second `hidden` drop out, which leaves two objects. The
    // slashes of the name become underscores in the file name, so the save stays in the folder,
    // while the text file keeps the name as given.
    HyxVd_NQel::SaveObjects("../Up\\Fillet", ListOf({nullptr, hidden, removed, line, hidden}), "why", nullptr, nullptr,
                            1);
    HyxVd_NQel::SaveObjects("Fillet", ListOf({removed}));   // nothing to save
    // Gets number 2, as the call above saved nothing and used up no number.
    HyxVd_NQel::SaveObjects("Fillet", line, nullptr);
    EXPECT_EQ(folder.Names(),
              (Names{"HyxVd_NQel_VORPA.txt", "VORPA_000001_.._Up_Fillet.NQel", "VORPA_000002_Fillet.NQel"}));
    EXPECT_EQ(folder.Read("HyxVd_NQel_VORPA.txt"),
              "     1 # Open(VORPA_000001_.._Up_Fillet);  CartesianPoint_1 ../Up\\Fillet ( Line_2 ) why\n"
              "     2 # Open(VORPA_000002_Fillet);  Line_2 Fillet (  )\n");

    EXPECT_FALSE(model.shared->_InitialSelection) << "the model itself has not been saved";
    // The save shows the hidden point and colours it, as the loaded copy proves further down; the
    // model must not keep any of that.
    EXPECT_TRUE(hidden->IsQelKb()->IsNoShow() && !hidden->IsQelKb()->HasColor());
    unsigned red, green, blue;
    line->IsQelKb()->GetColor(red, green, blue);
    EXPECT_EQ(std::tuple(red, green, blue, line->IsExplicit()), std::tuple(1u, 2u, 3u, 0));

    HyxGeoFactory* loaded = nullptr;
    HyxQelDebug::Load(folder.In("VORPA_000001_.._Up_Fillet.NQel").c_str(), loaded, 0, nullptr);
    ASSERT_TRUE(loaded);
    const HyxAtScopeEnd close([&] { HyxCloseQelContainer(loaded); });
    EXPECT_EQ(HyxRootSharedDataQel::GetSharedData(loaded)->_ObjectCount, 2u);
    const HyxQelObject* const point = loaded->FindObjectFromTag(1)->IsQelKb();
    EXPECT_TRUE(point->IsExplicitShow());
    point->GetColor(red, green, blue);
    EXPECT_EQ(std::tuple(red, green, blue), std::tuple(0u, 0u, 14u));
  });
}

TEST(DebugSave, KeepsTheLastWholeModelAndFollowsNoLink) {
  WithSaves("1", [](const TemporaryFolder& folder) {
    Model model;
    HyxCartesianPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
    // Both names are taken by links to a file that doesn't exist yet. If a save wrote through one
    // of them, `target` would appear in this other folder.
    const TemporaryFolder elsewhere;
    for (const char* name : {"HyxVd_NQel_VORPA.txt", "VORPA_Fillet.NQel"})
      std::filesystem::create_symlink(elsewhere.In("target"), folder.In(name));
    HyxVd_NQel::Save("Fillet", point, nullptr);
    EXPECT_EQ(elsewhere.Names(), Names{});
    const std::string first = folder.Read("VORPA_Fillet.NQel");
    EXPECT_NE(first, "");

    // From here on saves of this model fail. The earlier file must survive whole, and no half-made
    // one may lie beside it.
    point->PutAttribute(new Obstacle);
    HyxVd_NQel::Save("Fillet", point, nullptr);
    EXPECT_TRUE(folder.Read("VORPA_Fillet.NQel") == first);
    EXPECT_EQ(folder.Names(), (Names{"HyxVd_NQel_VORPA.txt", "VORPA_Fillet.NQel"}));
    EXPECT_EQ(HyxVd_NQel::GetMode(), 1);
  });
}

TEST(DebugSave, OfAFrozenFederatorIsMadeOnce) {
  WithSaves("prefix=My", [](const TemporaryFolder& folder) {
    Model model;
    HyxCartesianPoint* const federator = model.factory->CreateCartesianPoint(0, 0, 0);
    HyxCartesianPoint* const other = model.factory->CreateCartesianPoint(0, 0, 0);
    federator->IsQelKb()->PermanentFrozen();
    const std::string name = "MyCartesianPoint_1.NQel";
    for (const bool isFirst : {true, false}) {
      HyxVd_NQel::SaveFederator("Fillet", federator, other, {});
      // remove is true only if the file was there, so it tells whether this call saved, and clears
      // the way for the next round.
      EXPECT_EQ(std::filesystem::remove(folder.In(name)), isFirst);
    }
    EXPECT_EQ(std::ranges::count(folder.Read("HyxVd_NQel_My.txt"), '\n'), 2);
  });
}

TEST(DebugSave, GoesIntoTheRecordWhileSavesAreRecorded) {
  InNewProcess({}, [] {
    const HyxKept<HyxechSet> set(new HyxechSet("set"));
    // These settings are static, and the new process keeps them away from the other tests.
    HyxechSetup::_IsPlayBackActivated = true;
    HyxechSetup::_Domains = HyxechSetup::DebugSaves;
    HyxechSetup::SetPlackBackForRecording(set.get());
    Model model;
    HyxCartesianPoint* const point = model.factory->CreateCartesianPoint(1, 2, 3);
    HyxVd_NQel::Save("Fillet", point, nullptr);

    const HyxechAttribute* const record = set->GetCurrentAttribute();
    ASSERT_TRUE(record);
    EXPECT_EQ(record->GetName(), "Fillet");
    HyxBaseUnknown* input = nullptr;
    EXPECT_EQ(record->GetValue(HyxechSetup::InputNeutral(), &input), S_OK);
    EXPECT_EQ(HyxKept<HyxBaseUnknown>(input).get(), point);
    const std::string factory = "GeoFactory_" + std::to_string(model.shared->_FactoryNumber);
    const HyxechData* const data = set->GetDataLink(factory.c_str(), "00000001_Fillet.NQel");
    ASSERT_TRUE(data);
    unsigned long long length;
    const auto* const start = static_cast<const unsigned char*>(data->GetBuffer(length));
    // The record is worth something only if it loads, so its bytes are copied out and read into a
    // second model, which must hold the one point.
    Bytes bytes(start, start + length);
    Model loaded;
    EXPECT_FALSE(Load(loaded, bytes));
    EXPECT_EQ(loaded.shared->_ObjectCount, 1u);
    set->Empty();

    // With the record off and no variable set, nothing asks for saves any more.
    HyxechSetup::_IsPlayBackActivated = false;
    EXPECT_EQ(HyxVd_NQel::GetDebug("Fillet"), nullptr);
  });
}
