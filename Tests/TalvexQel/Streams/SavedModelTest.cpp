// A model with all that a user may do to it, saved and loaded through the services of the library.
#include "HyxIQelObjectName.h"
#include "HyxOGMCoreSet.h"
#include "HyxQelDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelStreamVersion.h"
#include "Talvex/Capture.h"
#include "Talvex/InNewProcess.h"
#include "TalvexQel/Changes.h"
#include "TalvexQel/DumpOf.h"
#include "TalvexQel/Kinds.h"
#include "TalvexQel/StateOf.h"
#include "TalvexQel/WholeModel.h"
#include <bit>
#include <filesystem>
#include <map>
#include <sstream>

namespace {

// Fills factories with geometry, saves them to strings or files, loads them again and compares the
// two factories. SaveIn and LoadFrom are the usual way there and back, and ExpectSame compares
// tags, persistent state and computed values. Many tests then save the loaded factory once more
// and expect the same bytes, which covers what ExpectSame doesn't look at. Files kept on disk are
// compared by name instead: MakeNamedKinds makes the kinds anew, and each named object of a file
// is held against its namesake. Loaded factories have to be closed by the test that loads them.
const int current = HyxQelStreamVersionOfNQelSaved();
// The lowest version stays first: models that are saved in all of these layouts are made for
// layouts[0].
const int layouts[] = {1003, 1112, 1120, 1131, 1668, 1700, current};

// Goes through the implicit factory, so that implicit objects are listed too. The result is a
// snapshot, so a caller may create objects while it walks over it, but pointers to removed objects
// in it go stale.
std::vector<HyxGeometry*> AllOf(HyxGeoFactory* factory) {
  std::vector<HyxGeometry*> all;
  for (HyxGeometry* next = nullptr; (next = factory->GetImplicitGeoFactory()->Next(next));) all.push_back(next);
  return all;
}

// Every kind of geometry twice: as it is created, and after changes. Some of it is hidden, or removed, which leaves the
// supports of others as implicit objects.
void MakeAndChangeEveryKind(HyxGeoFactory* factory, int version) {
  MakeEveryKind(factory, version);
  // Divides the list: objects before this index are from the first round and are not redefined
  // below. That relies on the factory listing objects in the order of their creation.
  const size_t count = AllOf(factory).size();
  MakeEveryKind(factory, version);
  const std::vector<HyxGeometry*> all = AllOf(factory);
  // Supports that have changed may refuse what is asked of the geometry on them.
  for (size_t i = count; i < all.size(); ++i) ForEachChangeOf(*all[i], [](const auto& change) { Caught(change); });
  // Hiding goes before removing, because the two series meet, for example at index 10, and a
  // removed object may no longer be touched. Both run over the two rounds, not just the changed
  // one.
  for (size_t i = 0; i < all.size(); i += 10) HyxQelDebug::NoShow(all[i]);
  for (size_t i = 3; i < all.size(); i += 7) factory->Remove(all[i]);
}

// In the order of the factory, so comparing two of these lists also compares the order of the
// objects.
std::vector<unsigned> TagsOf(HyxGeoFactory* factory) {
  std::vector<unsigned> tags;
  for (const HyxGeometry* geometry : AllOf(factory)) tags.push_back(geometry->GetPersistentTag());
  return tags;
}

// All that a file keeps of an object, as text.
std::string SavedStateOf(HyxQelObject& object) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  // Has to be set before the dump, which otherwise could contain what a file doesn't keep.
  output.SetDedicatedToPersistentData(true);
  object.DumpElem(output);
  return text.str();
}

void ExpectSame(HyxGeoFactory* saved, HyxGeoFactory* loaded) {
  EXPECT_EQ(TagsOf(loaded), TagsOf(saved));
  EXPECT_EQ(HyxQelDebug::GetMaxTag(loaded), HyxQelDebug::GetMaxTag(saved));
  for (const HyxGeometry* geometry : AllOf(saved)) {
    SCOPED_TRACE(geometry->GetPersistentTag());
    // Matched by tag, since references between saved objects rest on tags as well. A tag that
    // isn't found gives null and ends the comparison.
    const auto* const other = static_cast<HyxGeometry*>(loaded->FindObjectFromTag(geometry->GetPersistentTag()));
    ASSERT_TRUE(other);
    EXPECT_EQ(SavedStateOf(*other->IsQelKb()), SavedStateOf(*geometry->IsQelKb()));
    EXPECT_EQ(other->IsExplicit(), geometry->IsExplicit());
    std::vector<std::uint64_t> expected, found;
    // Some geometry can't be computed after its supports have changed. Then the loaded one must
    // fail with the same error, and both lists stay empty and so equal.
    const std::string error = ErrorOf([&] { expected = ValuesOf(*geometry); });
    EXPECT_EQ(ErrorOf([&] { found = ValuesOf(*other); }), error);
    // The values are the bits of doubles, so this asks for equality to the last bit, and 0 and -0
    // count as different.
    EXPECT_EQ(found, expected);
  }
}

std::string SaveIn(int version, const HyxGeoFactory* factory) {
  std::ostringstream output;
  HyxQelDebug::HyxSaveQelContainer(factory, output, version);
  return output.str();
}

// Gives null if the load fails. Otherwise the caller has to close the factory with
// HyxCloseQelContainer.
HyxGeoFactory* LoadFrom(const std::string& bytes) {
  std::istringstream input(bytes);
  return HyxLoadQelContainer(input);
}

// Makes an object of every kind that can be saved, which gets the name of its kind.
std::map<std::string, const HyxGeometry*> MakeNamedKinds(HyxGeoFactory* factory) {
  std::map<std::string, const HyxGeometry*> named;
  const auto add = [&](const auto& kind) {
    HyxGeometry* const geometry = kind.make(*Creator::GetFactoryProtectedInterface(factory));
    // Kinds that can't be saved are taken out again, so they are neither in the map nor in a file
    // written from this factory.
    if (!CanBeSaved(*geometry)) return factory->Remove(geometry);
    HyxIQelObjectPutName(geometry, kind.name);
    // The name is the only key by which an object of a kept file finds its counterpart, so two
    // kinds may not share one.
    EXPECT_TRUE(named.emplace(kind.name, geometry).second) << kind.name << " names two kinds";
  };
  std::ranges::for_each(OtherKinds(), add);
  std::ranges::for_each(CurveKinds(), add);
  std::ranges::for_each(SurfaceKinds(), add);
  return named;
}

// HYX_KEPT_MODELS is a string literal that the build defines, joined here with the slash. Version
// 1700 gives the file "1700.qel" in that folder.
std::string KeptModelOf(int version) { return HYX_KEPT_MODELS "/" + std::to_string(version) + ".qel"; }

void ExpectNear(const std::vector<std::uint64_t>& found, const std::vector<std::uint64_t>& expected) {
  ASSERT_EQ(found.size(), expected.size());
  for (size_t i = 0; i < found.size(); ++i) {
    const double value = std::bit_cast<double>(expected[i]);
    // Relative for large values and absolute near 0: an expected 0 allows 0.000001, an expected
    // 1000 allows 0.001001. Files from other releases are not held to the last bit, unlike in
    // ExpectSame.
    EXPECT_NEAR(std::bit_cast<double>(found[i]), value, 1e-6 * (1 + std::abs(value)));
  }
}

}

// Users have files that were saved long ago. One is kept for each stream version that a release saves, and once it is
// released, that file is never written again.
TEST(SavedModel, OfAnEarlierReleaseStillLoads) {
  Model model;
  // The map points into the factory of `model`, which therefore has to live as long as the
  // comparisons.
  const auto kinds = MakeNamedKinds(model.factory);
  // Each entry of the folder is loaded as a model, so nothing else may be put there.
  for (const auto& file : std::filesystem::directory_iterator(HYX_KEPT_MODELS)) {
    SCOPED_TRACE(file.path());
    HyxGeoFactory* loaded;
    HyxQelDebug::Load(file.path().c_str(), loaded, /*light=*/0, /*status=*/nullptr);
    ASSERT_TRUE(loaded) << HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
    int namedCount = 0;
    for (HyxGeometry* geometry : AllOf(loaded)) {
      HyxUnicodeString name;
      // Objects without a name, such as supports that were made along with a kind, are not
      // compared by themselves.
      if (!HyxIQelObjectGetName(geometry, name)) continue;
      SCOPED_TRACE(name.CastToCharPtr());
      // `at` throws for a name that is no longer among the kinds. So renaming or dropping a kind
      // fails here as long as a kept file has it.
      ExpectNear(ValuesOf(*geometry), ValuesOf(*kinds.at(name.CastToCharPtr())));
      ++namedCount;
    }
    // Without this count, a load that lost the objects or their names would pass with nothing
    // compared.
    EXPECT_GE(namedCount, 75);   // as many as in the first of these files
    HyxCloseQelContainer(loaded);
  }
  EXPECT_TRUE(std::filesystem::exists(KeptModelOf(current))) << "Run SavedModel.DISABLED_IsKept once.";
}

// Writes the file of the current stream version. Run it while that version is new:
//   TalvexQelTests --gtest_also_run_disabled_tests --gtest_filter=SavedModel.DISABLED_IsKept
TEST(SavedModel, DISABLED_IsKept) {
  Model model;
  MakeNamedKinds(model.factory);
  HyxQelDebug::Save(model.factory, KeptModelOf(current).c_str(), /*all=*/1, current);
}

TEST(SavedModel, ComesBackTheSameInEveryLayout) {
  Model model;
  // One model serves all versions, so it is made with what the first layout can hold.
  MakeAndChangeEveryKind(model.factory, layouts[0]);
  for (const int version : layouts) {
    SCOPED_TRACE(version);
    const std::string bytes = SaveIn(version, model.factory);
    HyxGeoFactory* const loaded = LoadFrom(bytes);
    ASSERT_TRUE(loaded) << HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
    ExpectSame(model.factory, loaded);
    EXPECT_TRUE(SaveIn(version, loaded) == bytes);
    HyxCloseQelContainer(loaded);
  }
}

// That tells of the factory only its datums and its highest tag.
TEST(SavedModel, ComesBackTheSameInTheOldestVersion) {
  Model model;
  model.factory->CreateLine(HyxMathO, HyxMathPoint(1, 2, 3));
  const auto tagOfDatum = [](HyxGeoFactory* factory) {
    return Creator::GetFactoryProtectedInterface(factory)->GetDatum(HyxGeoFactory::OIJ)->GetPersistentTag();
  };
  // Asked for before the save, so that the datum is in the saved model and its tag is known for
  // the comparison.
  const unsigned datum = tagOfDatum(model.factory);
  model.factory->Remove(model.Point());
  HyxGeoFactory* const loaded = LoadFrom(SaveIn(1000, model.factory));
  ASSERT_TRUE(loaded) << HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
  ExpectSame(model.factory, loaded);
  EXPECT_EQ(tagOfDatum(loaded), datum);
  HyxCloseQelContainer(loaded);
}

TEST(SavedModel, KeepsItsSizeAndUnitInEveryLayout) {
  const struct { double unit, size; } cases[] = {{0.001, 1e6}, {1, 1e5}, {0.0254, 1e6}};
  for (const auto& [unit, size] : cases) {
    HyxGeoFactory* const factory = HyxCreateQelContainer(unit);
    // The size is set while the factory is still empty, so that the geometry is made in a model of
    // that size.
    HyxQelContainer::GetContainer(factory, HyxQelImplicit)->AdaptScale(size);
    MakeAndChangeEveryKind(factory, layouts[0]);
    for (const int version : layouts) {
      SCOPED_TRACE(testing::Message() << "unit " << unit << ", size " << size << ", version " << version);
      HyxGeoFactory* const loaded = LoadFrom(SaveIn(version, factory));
      ASSERT_TRUE(loaded) << HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
      EXPECT_EQ(loaded->GetModelSize(), size);
      // Compared exactly: a unit such as 0.0254 may not lose a bit on its way.
      EXPECT_EQ(HyxRootSharedDataQel::GetSharedData(loaded)->_Unit, unit);
      ExpectSame(factory, loaded);
      // A detour through an older layout may cost nothing: what was loaded from it is saved in the
      // current one and still has to equal the original factory.
      HyxGeoFactory* const again = LoadFrom(SaveIn(current, loaded));
      ExpectSame(factory, again);
      HyxCloseQelContainer(again);
      HyxCloseQelContainer(loaded);
    }
    HyxCloseQelContainer(factory);
  }
}

TEST(SavedModel, GrowsWhenTheEnvironmentAsksForLargeModels) {
  // The variable is set for a new process only, so the other tests keep their model size.
  InNewProcess({{"HyxQelBigScaleRattrap", "1"}}, [] {
    Model model;
    model.factory->CreateLine(HyxMathO, HyxMathI);
    HyxGeoFactory* const loaded = LoadFrom(SaveIn(current, model.factory));
    EXPECT_EQ(loaded->GetModelSize(), 1e6);
    const auto* const line = static_cast<HyxLine*>(loaded->Next(nullptr, HyxLineType));
    // A line made now in the grown model is the measure: the limits of the loaded line have to
    // have grown with the model.
    EXPECT_EQ(line->GetLimits().GetHighParam(), loaded->CreateLine(HyxMathO, HyxMathI)->GetLimits().GetHighParam());
    HyxCloseQelContainer(loaded);
  });
}

TEST(SavedModel, IsTheSameByEachService) {
  Model model;
  MakeAndChangeEveryKind(model.factory, current);
  const std::string bytes = SaveIn(current, model.factory);
  std::ostringstream output;
  // Called without a version, this has to write the same bytes as a save that names the current
  // one.
  HyxSaveQelContainer(model.factory, output);
  EXPECT_TRUE(output.str() == bytes);

  const std::string path = testing::TempDir() + "SavedModel.qel";
  HyxQelDebug::Save(model.factory, path.c_str(), /*all=*/1, current);
  HyxGeoFactory *loaded, *copy;
  HyxQelDebug::Load(path.c_str(), loaded, /*light=*/0, /*status=*/nullptr);
  // The loaded factory is used only after this, so it can't depend on the file any longer.
  std::filesystem::remove(path);
  HyxQelDebug::Duplicate(model.factory, copy);
  for (HyxGeoFactory* same : {loaded, copy}) {
    ASSERT_TRUE(same);
    ExpectSame(model.factory, same);
    EXPECT_TRUE(SaveIn(current, same) == bytes);
    HyxCloseQelContainer(same);
  }
}

TEST(SavedModel, KeepsItsRootsOnceWhileTheyStayTheSame) {
  Model model;
  HyxRootSharedDataQel& shared = *model.shared;
  const auto saveWithAnotherPoint = [&] {
    model.factory->CreateCartesianPoint(1, 2, 3);
    SaveIn(current, model.factory);
  };
  saveWithAnotherPoint();
  // Nothing has changed since the save before, so afterwards the initial and the last saved
  // selection are one and the same set.
  SaveIn(current, model.factory);
  const HyxOGMCoreSet* const first = shared._InitialSelection;
  EXPECT_EQ(shared._LastSaveSelection, first);

  saveWithAnotherPoint();
  // A save with a new root leaves the initial selection as it was, and only the last saved one
  // gets a set of its own. This also keeps `first` alive for the comparisons below.
  EXPECT_EQ(shared._InitialSelection, first);
  EXPECT_EQ(shared._LastSaveSelection->Size(), first->Size() + 1);
  EXPECT_EQ(shared._LastSaveSelection->Get(0), first->Get(0)) << "roots that stay are shared";

  // The highest tag is that of the point made last. Without it the roots are those of `first`
  // again, and the save has to find that very set, not make an equal one.
  model.factory->Remove(model.factory->FindObjectFromTag(shared._MaxTag));
  SaveIn(current, model.factory);
  ASSERT_EQ(shared._LastSaveSelection, first);
  // Both selections are the same set at this moment. The change must go to a copy, or the root
  // inserted below would also show up in the last saved selection.
  HyxOGMCoreSet& changed = shared.ChangeInitialSelection();
  changed.Insert(HyxRootSharedDataQel::CreateAtom(model.container));
  EXPECT_EQ(shared._InitialSelection->Size(), shared._LastSaveSelection->Size() + 1);
}

TEST(SavedModel, IsFrozenWhenItIsLoaded) {
  Model model;
  MakeEveryKind(model.factory);
  // Makes sure that the saved model has this datum, which is needed below to see limits grow in a
  // loaded model.
  Creator::GetFactoryProtectedInterface(model.factory)->GetDatum(HyxGeoFactory::OI);
  HyxGeoFactory* const loaded = LoadFrom(SaveIn(current, model.factory));
  ASSERT_TRUE(loaded);
  Creator& creator = *Creator::GetFactoryProtectedInterface(loaded);

  Capture reports(HyxQelOutput::GetOut());
  for (HyxGeometry* geometry : AllOf(loaded)) {
    SCOPED_TRACE(DefinitionOf(*geometry));
    const std::string before = DefinitionOf(*geometry);
    // Each change has to be refused with this one error, and the definition is compared
    // afterwards, since a refusal might come halfway through a change.
    ForEachChangeOf(*geometry, [](const auto& change) { EXPECT_EQ(ErrorOf(change), "HyxGeoObIntError"); });
    EXPECT_EQ(DefinitionOf(*geometry), before);
  }

  // All else can be done.
  auto* const circle = static_cast<HyxCircle*>(loaded->Next(nullptr, HyxCircleType));
  HyxQelDebug::PutColor(circle, 1, 2, 3);
  HyxQelDebug::NoShow(circle);
  circle->PutAttribute(new Measure(5));
  creator.CreatePointOnCurve(circle->CreateParam(1), circle);
  // The clone is new geometry, so its radius may be set although the circle it comes from refuses
  // that.
  static_cast<HyxCircle*>(creator.Clone(circle))->SetRadius(7);
  const auto* const datum = static_cast<const HyxLine*>(creator.GetDatum(HyxGeoFactory::OI));
  const double formerEnd = datum->GetLimits().GetHighParam();
  HyxQelContainer::GetContainer(loaded, HyxQelImplicit)->AdaptScale(1e6);
  // Being frozen doesn't keep a datum from following the size of the model.
  EXPECT_GT(datum->GetLimits().GetHighParam(), 5 * formerEnd);
  while (HyxGeometry* const next = loaded->Next(nullptr)) loaded->Remove(next, HyxGeoFactory::HyxRemoveDependancies);
  HyxCloseQelContainer(loaded);
}
