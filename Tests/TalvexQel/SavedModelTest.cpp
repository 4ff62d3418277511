// A model with all that a user may do to it, saved and loaded through the services of the library.
#include "DumpOf.h"
#include "HyxQelDebug.h"
#include "HyxQelErrorLog.h"
#include "HyxQelStreamVersion.h"
#include "Kinds.h"
#include "StateOf.h"
#include "Talvex/Capture.h"
#include "WholeModel.h"
#include <filesystem>
#include <sstream>

namespace {

const int current = HyxQelStreamVersionOfNQelSaved();

// Calls apply(change) with each change that is made to a geometry of that kind.
void ForEachChangeOf(HyxGeometry& geometry, const std::function<void(const std::function<void()>&)>& apply) {
  const auto change = [&]<class Kind>(void (*change)(Kind&)) {
    if (const HyxKept<Kind> known{HyxQuery<Kind>(&geometry)}) apply([&] { change(*known); });
  };
  change(+[](HyxCartesianPoint& point) { point.SetX(0.3); });
  change(+[](HyxMacroPoint& points) {
    points.Append(points.GetContainer(/*throwIfNone=*/1, HyxQelExplicit)->CreateCartesianPoint(3, 4, 5));
  });
  change(+[](HyxLine& line) { line.SetOrigin({0.1, 0.2, 0.3}); });
  change(+[](HyxCircle& circle) { circle.SetRadius(1.1 * circle.GetRadius()); });
  change(+[](HyxNurbsCurve& curve) { curve.SetOneControlPoint(2, {1, 2, 3}); });
  change(+[](HyxPlane& plane) { plane.SetAxis({{1, 2, 3}, HyxMathJ, HyxMathK}); });
  change(+[](HyxCylinder& pipe) { pipe.SetRadius(1.1 * pipe.GetRadius()); });
  change(+[](HyxTorus& torus) { torus.SetUScale(1.7); });
  change(+[](HyxPCurve& curve) { curve.SetSurface(curve.GetSurface()); });
  change(+[](HyxCurve& curve) {
    const HyxCrvLimits limits = curve.GetLimits();
    curve.SetLimits({HyxCrvParam(0.05, limits), HyxCrvParam(0.9, limits), HyxVerificationOn});
  });
  change(+[](HyxSurface& surface) {
    const HyxSurLimits limits = surface.GetLimits();
    surface.SetLimits({HyxSurParam(0.03, 0.1, limits), HyxSurParam(0.97, 0.9, limits), HyxVerificationOn});
  });
  change(+[](HyxSurface& surface) { surface.SetOrientation(-surface.GetOrientation()); });
}

std::vector<HyxGeometry*> AllOf(HyxGeoFactory* factory) {
  std::vector<HyxGeometry*> all;
  for (HyxGeometry* next = nullptr; (next = factory->GetImplicitGeoFactory()->Next(next));) all.push_back(next);
  return all;
}

// Every kind of geometry twice: as it is created, and after changes. Some of it is hidden.
void MakeAndChangeEveryKind(HyxGeoFactory* factory) {
  MakeEveryKind(factory);
  const size_t count = AllOf(factory).size();
  MakeEveryKind(factory);
  const std::vector<HyxGeometry*> all = AllOf(factory);
  // Supports that have changed may refuse what is asked of the geometry on them.
  for (size_t i = count; i < all.size(); ++i) ForEachChangeOf(*all[i], [](const auto& change) { Caught(change); });
  for (size_t i = 0; i < all.size(); i += 10) HyxQelDebug::NoShow(all[i]);
}

// All that a file keeps of an object, as text.
std::string SavedStateOf(HyxQelObject& object) {
  std::ostringstream text;
  HyxQelOutput output(&text);
  output.SetDedicatedToPersistentData(true);
  object.DumpElem(output);
  return text.str();
}

void ExpectSame(HyxGeoFactory* saved, HyxGeoFactory* loaded) {
  const std::vector<HyxGeometry*> all = AllOf(saved);
  EXPECT_EQ(AllOf(loaded).size(), all.size());
  for (const HyxGeometry* geometry : all) {
    SCOPED_TRACE(geometry->GetPersistentTag());
    const auto* const other = static_cast<HyxGeometry*>(loaded->FindObjectFromTag(geometry->GetPersistentTag()));
    ASSERT_TRUE(other);
    EXPECT_EQ(SavedStateOf(*other->IsQelKb()), SavedStateOf(*geometry->IsQelKb()));
    EXPECT_EQ(other->IsExplicit(), geometry->IsExplicit());
    std::vector<std::uint64_t> expected, found;
    const std::string error = ErrorOf([&] { expected = ValuesOf(*geometry); });
    EXPECT_EQ(ErrorOf([&] { found = ValuesOf(*other); }), error);
    EXPECT_EQ(found, expected);
  }
}

std::string SaveIn(int version, const HyxGeoFactory* factory) {
  std::ostringstream output;
  HyxQelDebug::HyxSaveQelContainer(factory, output, version);
  return output.str();
}

HyxGeoFactory* LoadFrom(const std::string& bytes) {
  std::istringstream input(bytes);
  return HyxLoadQelContainer(input);
}

}

TEST(SavedModel, ComesBackTheSameInEveryLayout) {
  Model model;
  MakeAndChangeEveryKind(model.factory);
  for (const int version : {1003, 1112, 1120, 1131, 1668, 1700, current}) {
    SCOPED_TRACE(version);
    const std::string bytes = SaveIn(version, model.factory);
    HyxGeoFactory* const loaded = LoadFrom(bytes);
    ASSERT_TRUE(loaded) << HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr();
    ExpectSame(model.factory, loaded);
    EXPECT_TRUE(SaveIn(version, loaded) == bytes);
    HyxCloseQelContainer(loaded);
  }
}

TEST(SavedModel, IsTheSameByEachService) {
  Model model;
  MakeAndChangeEveryKind(model.factory);
  const std::string bytes = SaveIn(current, model.factory);
  std::ostringstream output;
  HyxSaveQelContainer(model.factory, output);
  EXPECT_TRUE(output.str() == bytes);

  const std::string path = testing::TempDir() + "SavedModel.qel";
  HyxQelDebug::Save(model.factory, path.c_str(), /*all=*/1, current);
  HyxGeoFactory *loaded, *copy;
  HyxQelDebug::Load(path.c_str(), loaded, /*light=*/0, /*status=*/nullptr);
  std::filesystem::remove(path);
  HyxQelDebug::Duplicate(model.factory, copy);
  for (HyxGeoFactory* same : {loaded, copy}) {
    ASSERT_TRUE(same);
    ExpectSame(model.factory, same);
    EXPECT_TRUE(SaveIn(current, same) == bytes);
    HyxCloseQelContainer(same);
  }
}

TEST(SavedModel, IsFrozenWhenItIsLoaded) {
  Model model;
  MakeEveryKind(model.factory);
  HyxGeoFactory* const loaded = LoadFrom(SaveIn(current, model.factory));
  ASSERT_TRUE(loaded);
  Creator& creator = *Creator::GetFactoryProtectedInterface(loaded);

  Capture reports(HyxQelOutput::GetOut());
  for (HyxGeometry* geometry : AllOf(loaded)) {
    SCOPED_TRACE(DefinitionOf(*geometry));
    const std::string before = DefinitionOf(*geometry);
    ForEachChangeOf(*geometry, [](const auto& change) { EXPECT_EQ(ErrorOf(change), "HyxGeoObIntError"); });
    EXPECT_EQ(DefinitionOf(*geometry), before);
  }

  // What doesn't define the geometry can change, and copies can change whole.
  HyxGeometry* const circle = loaded->Next(nullptr, HyxCircleType);
  HyxQelDebug::PutColor(circle, 1, 2, 3);
  HyxQelDebug::NoShow(circle);
  circle->PutAttribute(new Measure(5));
  static_cast<HyxCircle*>(creator.Clone(circle))->SetRadius(7);
  EXPECT_TRUE(
      creator.CreatePointOnCurve(static_cast<HyxCurve*>(circle)->CreateParam(1), static_cast<HyxCurve*>(circle)));
  for (HyxGeometry* next; (next = loaded->Next(nullptr));)
    loaded->Remove(next, HyxIQelContainer::HyxRemoveDependancies);
  HyxCloseQelContainer(loaded);
}
