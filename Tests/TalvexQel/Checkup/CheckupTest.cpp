/*
 * Runs checkups over models filled by MakeEveryKind and compares what they say as text. FaultsOf
 * does so for one model and gives an empty string when nothing is found; Trim shortens geometry to
 * see that a smaller piece stays sound. The other tests look at several threads at once, at the
 * words for reports and at the size from which a gap counts.
 */
#include "HyxGuards.h"
#include "HyxQelMutex.h"
#include "HyxQelStreamVersion.h"
#include "HyxVd_CHECKUP.h"
#include "TalvexQel/WholeModel.h"
#include <atomic>
#include <sstream>
#include <thread>

namespace {

std::string TextOf(const HyxVd_CHECKUP& checkup) {
  std::ostringstream text;
  checkup.DumpStream(text);
  return text.str();
}

// What a checkup of the whole factory finds, in words; empty for a sound model.
std::string FaultsOf(Model& model, HyxVd_CHECKUP::KindOfScan scan) {
  HyxVd_CHECKUP checkup("", 0);
  return checkup.Generate(model.container, HyxVd_CHECKUP::ErrorsAndWarnings, scan) ? TextOf(checkup) : "";
}

// Takes a fifth of a curve or a surface away at each end.
void Trim(HyxGeometry& geometry) {
  // The type is asked before each static_cast; geometry that is neither is left alone.
  if (geometry.IsATypeOf(HyxCurveType)) {
    auto& curve = static_cast<HyxCurve&>(geometry);
    const HyxCrvLimits all = curve.GetLimits();
    curve.SetLimits({HyxCrvParam(0.2, all), HyxCrvParam(0.8, all), HyxVerificationOn});
  } else if (geometry.IsATypeOf(HyxSurfaceType)) {
    auto& surface = static_cast<HyxSurface&>(geometry);
    const HyxSurLimits all = surface.GetLimits();
    surface.SetLimits({HyxSurParam(0.2, 0.2, all), HyxSurParam(0.8, 0.8, all), HyxVerificationOn});
  }
}

}

TEST(Checkup, FindsNothingOnSoundObjectsOfAllKindsAndChangesNothing) {
  const int current = HyxQelStreamVersionOfNQelSaved();
  Model model, loaded;
  MakeEveryKind(model.factory);
  HyxGeometry* const faulty = model.container->GetNextChild(nullptr, HyxMacroPointType, 1);   // its points lie apart
  model.factory->Remove(faulty);
  // These bytes serve twice: to load a second model, and to show after the checkups that they
  // changed nothing in the first. Trim comes only after that comparison.
  Bytes saved = Save(model, current);
  ASSERT_FALSE(Load(loaded, saved));
  for (const auto scan : {HyxVd_CHECKUP::AllRoots, HyxVd_CHECKUP::ShownBodies}) {
    EXPECT_EQ(FaultsOf(model, scan), "");
    EXPECT_EQ(FaultsOf(loaded, scan), "");
  }
  EXPECT_EQ(Save(model, current), saved);

  for (HyxGeometry* geometry = nullptr; (geometry = model.factory->GetImplicitGeoFactory()->Next(geometry));)
    Trim(*geometry);
  for (const auto scan : {HyxVd_CHECKUP::AllRoots, HyxVd_CHECKUP::ShownBodies}) EXPECT_EQ(FaultsOf(model, scan), "");
}

TEST(Checkup, RunsInSeveralThreadsAtOnce) {
  HyxQelThreadManager::SetMode(1);
  // SetMode is static, so without this the mode would outlast the test.
  const HyxAtScopeEnd backToOne([] { HyxQelThreadManager::SetMode(0); });
  std::atomic<int> sound = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      Model model;
      MakeEveryKind(model.factory);
      // Here the points that lie apart stay in the model, so the text isn't empty, and each later
      // run must repeat the first one word for word.
      const std::string faults = FaultsOf(model, HyxVd_CHECKUP::AllRoots);
      for (int run = 0; run < 20; ++run) sound += FaultsOf(model, HyxVd_CHECKUP::AllRoots) == faults;
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(sound, 4 * 20);
}

TEST(Checkup, HasWordsForEveryKindOfObject) {
  Model model;
  MakeEveryKind(model.factory);
  HyxVd_CHECKUP checkup("", 0);
  checkup.InitCheckUp(model.container, HyxVd_CHECKUP::Errors);
  // Reports the same made-up offence on each object, so the text depends on finding words for its
  // kind, not on a fault in it.
  const auto report = [&](HyxQelObject* object) {
    checkup.Offense(HyxQelCheck::Geometry, object, "EdgeCurve", "MappingLimits");
  };
  report(model.container);
  for (HyxQelObject* object : model.container->Objects()) report(object);
  EXPECT_EQ(TextOf(checkup).find("msg catalog can not be found"), std::string::npos) << TextOf(checkup);
}

TEST(Checkup, FindsGapsAboveTheResolution) {
  Model model;
  const double resolution = model.factory->GetToleranceObject().Resolution();
  const auto check = [&](double gap) {
    // The first call makes objects 1 to 3 and the second 4 to 6, hence MacroPoint_4 in the text
    // expected below.
    HyxMacroPoint* const point = model.factory->CreateMacroPoint();
    point->Append(model.factory->CreateCartesianPoint(1, 2, 3));
    point->Append(model.factory->CreateCartesianPoint(1, 2, 3 + gap));
    HyxVd_CHECKUP checkup("", 0);
    checkup.Generate(point->IsQelKb(), HyxVd_CHECKUP::Errors, 0);
    return TextOf(checkup);
  };
  EXPECT_EQ(check(0.9 * resolution).find(" apart"), std::string::npos);
  EXPECT_NE(check(0.5).find("$$$ MacroPoint_4 has points that lie 0.5 apart\n"), std::string::npos) << check(0.5);
}
