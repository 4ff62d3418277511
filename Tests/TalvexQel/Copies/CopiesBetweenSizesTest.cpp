// Copies from a model of one size into one of another.
#include "TalvexQel/Client.h"
#include "TalvexQel/Kinds.h"
#include <array>
#include <functional>
#include <optional>

namespace {

// The resolution is a length, not a ratio. The unit is 1 for the models in metres, so the default
// means millimetres.
struct Size {
  double modelSize, resolution, unit = 0.001;
};

// The caller owns the factory and has to close it with HyxCloseQelContainer.
HyxGeoFactory* NewFactory(const Size& size) {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  // The resolution is passed relative to the size: 1e-3 in a model of 1e5 becomes 1e-8.
  HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->SetModelSizeAndResolution(
      size.modelSize, /*useCurrentResolution=*/false, size.resolution / size.modelSize);
  HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory)->SetUnit(size.unit);
  return factory;
}

TEST(CopiesBetweenSizes, MustFitIntoTheTarget) {
  const char* const tooLarge = "GeoObInIncompatibleModelSize_ERR_1011";
  const char* const outside = "GeoObInIncompatibleModelSize_ERR_1013";
  const char* const otherTolerances = "GeoObInIncompatibleFactoryTolerances_ERR_1008";
  const Size usual{1e5, 1e-3}, small{1e4, 1e-3}, large{1e6, 1e-3}, inMetres{1e5, 1e-3, 1}, largeInMetres{1e6, 1e-3, 1},
      coarse{1e4, 1e-2};
  // An end at 5e4 lies within the source's 1e5 and is held against a target of 1e4. An end at 2e5
  // lies beyond the source too and is let through, unless the line also starts outside the target,
  // as from 5e4. Different units are refused whatever the sizes, and the scale is then not
  // reported as changing even where the sizes differ.
  const struct {
    const char* name;
    Size source, target;
    double from, to;   // of a line along x
    const char* error;
    bool isScaleChanging;
  } cases[] = {
      {"same", usual, usual, 0, 5e4, "none", false},
      {"smaller", usual, small, 0, 5e3, "none", true},
      {"smaller, and reaches out", usual, small, 0, 5e4, tooLarge, true},
      {"larger", usual, large, 0, 5e4, "none", true},
      {"smaller, from beyond the source", usual, small, 0, 2e5, "none", true},
      {"smaller, and all beyond", usual, small, 5e4, 2e5, outside, true},
      {"other unit", usual, inMetres, 0, 1, otherTolerances, false},
      {"other unit, and smaller", largeInMetres, usual, 0, 30, otherTolerances, false},
      {"other scale", usual, coarse, 0, 5e4, "none", true},
  };
  for (const auto& [name, source, target, from, to, error, isScaleChanging] : cases) {
    SCOPED_TRACE(name);
    HyxGeoFactory* const factories[] = {NewFactory(source), NewFactory(target)};
    HyxLine* const line = factories[0]->CreateLine(HyxMathPoint(from, 0, 0), HyxMathPoint(to, 0, 0));
    {
      HyxCloneManager manager(factories[1], HyxCloneAll, nullptr);
      // Add makes these checks by itself; Run is not needed for a refusal.
      EXPECT_EQ(MessageIdOf([&] { manager.Add(line); }), error);
      EXPECT_EQ(manager.FactoryScaleIsChanging(), isScaleChanging);
    }
    for (HyxGeoFactory* const factory : factories) HyxCloseQelContainer(factory);
  }
}

TEST(CopiesBetweenSizes, ThatAreMovedMustFitWhereTheyEndUp) {
  HyxGeoFactory* const usual = NewFactory({1e5, 1e-3});
  HyxGeoFactory* const small = NewFactory({1e4, 1e-3});
  // What counts is the place after the move. From 5e4 the line comes to lie between 0 and 1e3 and
  // fits into 1e4, while the one that starts at 0 fits at first and ends up between 5e4 and 5.1e4.
  const struct {
    double from, move;
    const char* error;
  } cases[] = {{5e4, -5e4, "none"}, {0, 5e4, "GeoObInIncompatibleModelSize_ERR_1011"}};
  for (const auto& [from, move, error] : cases) {
    SCOPED_TRACE(from);
    HyxLine* const line = usual->CreateLine(HyxMathPoint(from, 0, 0), HyxMathPoint(from + 1e3, 0, 0));
    HyxTransfoManager manager({{}, {move, 0, 0}}, small, HyxTransfoManager::FullDuplicate, nullptr);
    // Add and Run are watched together, so it does not matter which of them refuses.
    EXPECT_EQ(MessageIdOf([&] {
                manager.Add(line);
                manager.Run();
              }),
              error);
  }
  for (HyxGeoFactory* const each : {usual, small}) HyxCloseQelContainer(each);
}

// Its ends lie outside either model from the first.
TEST(CopiesBetweenSizes, OfAnUnlimitedLineReachThroughALargerModel) {
  HyxGeoFactory* const factory = NewFactory({1e5, 1e-3});
  HyxGeoFactory* const larger = NewFactory({1e7, 1e-1});
  HyxLine* const line = factory->CreateLine(HyxMathPoint(0, 3, 0), HyxMathI);
  // The factor of 100 is also the ratio of the two model sizes, 1e7 to 1e5.
  HyxTransfoManager manager(HyxMathTransformation(HyxMathO, 100), larger, HyxTransfoManager::FullDuplicate, nullptr);
  manager.Add(line);
  ASSERT_EQ(ErrorOf([&] { manager.Run(); }), "none");
  const auto* const image = static_cast<HyxLine*>(manager.ReadImage(line));
  // The image has to end where a new unlimited line of the larger model ends.
  EXPECT_EQ(image->GetEndLimit().GetParam(), larger->CreateLine(HyxMathO, HyxMathI)->GetEndLimit().GetParam());
  // The line runs at y = 3, and 3 times 100 is 300 anywhere along it, even at its far start.
  EXPECT_EQ(image->EvalPoint(image->GetStartLimit()).y, 300);
  for (HyxGeoFactory* const each : {factory, larger}) HyxCloseQelContainer(each);
}

// Each begins at the origin and reaches along x, up to the given end or, without one, as far as the model does.
TEST(CopiesBetweenSizes, KeepTheEndsThatAreNotOfTheModelOrAreRefused) {
  const std::optional<double> unlimited;
  // Limits u to the range from 0 to the given end, or to the largest u that the surface allows in
  // its own model. V runs from 0 to 5 in either case, so that just the reach along x varies.
  const auto trim = [](auto* surface, const std::optional<double>& end) {
    const double high = end ? *end : surface->GetMaxLimits().GetEndParam().GetParamU();
    surface->SetLimits({surface->CreateParam(0, 0), surface->CreateParam(high, 5), HyxVerificationOn});
    return surface;
  };
  using Make = std::function<HyxGeometry*(Creator&, const std::optional<double>&)>;
  // In each of these, the first parameter runs along x from the origin, so the end given for it
  // can be compared with the reach of the bounding box. The offset of 1 moves the plane along its
  // normal and leaves x alone.
  const std::pair<const char*, Make> kinds[] = {
      {"line",
       [](Creator& creator, const std::optional<double>& end) {
         HyxLine* const line = creator.CreateLine(HyxMathO, HyxMathI);
         line->SetLimits(
             {line->CreateParam(0), end ? line->CreateParam(*end) : line->GetEndLimit(), HyxVerificationOn});
         return line;
       }},
      {"plane", [&](Creator& creator, const auto& end) { return trim(creator.CreatePlane(), end); }},
      {"extrusion of an unlimited line",
       [&](Creator& creator, const auto& end) {
         return trim(creator.CreateTabulatedCylinder(creator.CreateLine(HyxMathO, HyxMathI), HyxMathJ, 0, 5), end);
       }},
      {"offset of an unlimited plane",
       [&](Creator& creator, const auto& end) {
         return trim(creator.CreateOffsetSurface(1, creator.CreatePlane()), end);
       }},
  };
  HyxGeoFactory* const large = NewFactory({1e6, 1e-3});
  HyxGeoFactory* const usual = NewFactory({1e5, 1e-3});
  const auto reachOf = [](const HyxIQelObject* object) {
    return static_cast<const HyxGeometry*>(object)->GetBoundingBox().High.x;
  };
  for (const auto& [name, make] : kinds) {
    // A new unlimited object in the target shows how far an unlimited copy should reach.
    const double reachOfModel = reachOf(make(*Creator::GetFactoryProtectedInterface(usual), unlimited));
    // Both given ends lie beyond the source's model size of 1e6. The copy keeps 3e6 as it is,
    // though the target has a size of 1e5, and 6e6 is refused.
    for (const std::optional<double> end : {unlimited, std::optional(3e6), std::optional(6e6)}) {
      SCOPED_TRACE(name + (end ? " up to " + std::to_string(*end) : std::string(", unlimited")));
      HyxGeometry* const source = make(*Creator::GetFactoryProtectedInterface(large), end);
      // An empty optional differs from any number, so the unlimited case counts as copied.
      const bool isCopied = end != 6e6;
      HyxCloneManager copying(usual, HyxCloneAll, nullptr);
      // Add has to accept even the geometry that is refused, since the error is expected from Run.
      copying.Add(source);
      EXPECT_EQ(MessageIdOf([&] { copying.Run(); }), isCopied ? "none" : "GeoObInIncompatibleModelSize_ERR_1011");
      if (isCopied) { EXPECT_NEAR(reachOf(copying.ReadImage(source)), end.value_or(reachOfModel), 1e-3); }

      // The move goes along z, so the reach along x must come out as for the copy.
      HyxTransfoManager moving({{}, {0, 0, 1}}, usual, HyxTransfoManager::FullDuplicate, nullptr);
      moving.Add(source);
      const bool isMoved = ErrorOf([&] { moving.Run(); }) == "none";
      // A move also refuses a line whose own end lies outside the target, which a copy takes.
      const bool mayBeRefused = end == 3e6 && source->IsATypeOf(HyxLineType);
      EXPECT_TRUE(isMoved == isCopied || mayBeRefused);
      if (isMoved) { EXPECT_NEAR(reachOf(moving.ReadImage(source)), end.value_or(reachOfModel), 1e-3); }
    }
  }
  for (HyxGeoFactory* const each : {large, usual}) HyxCloseQelContainer(each);
}

TEST(CopiesBetweenSizes, OfAllKindsHaveTheLimitsOfNewOnes) {
  HyxGeoFactory* const large = NewFactory({1e6, 1e-3});
  HyxGeoFactory* const usual = NewFactory({1e5, 1e-3});
  // Curves fill the first two values and leave the others at zero on both sides of the comparison,
  // so one loop over four values serves curves and surfaces alike.
  const auto boundsOf = [](const auto& geometry) {
    std::array<double, 4> bounds{};
    // Limits with a GetLowParam are those of a curve. The branch not taken is never instantiated,
    // so each may use calls that the other type lacks.
    if constexpr (requires { geometry.GetLimits().GetLowParam(); })
      geometry.GetLimits().GetExtremities(bounds[0], bounds[1]);
    else geometry.GetLimits().GetExtremities(bounds[0], bounds[1], bounds[2], bounds[3]);
    return bounds;
  };
  const auto expectAsNew = [&](const auto& kind) {
    SCOPED_TRACE(kind.name);
    auto* const source = kind.make(*Creator::GetFactoryProtectedInterface(large));
    // The measure is the same kind made anew in the target, not the source, whose limits may be
    // those of the larger model.
    const auto expected = boundsOf(*kind.make(*Creator::GetFactoryProtectedInterface(usual)));
    HyxCloneManager manager(usual, HyxCloneAll, nullptr);
    manager.Add(source);
    // A failed assertion leaves just this lambda, so the loops below go on with the next kind.
    ASSERT_EQ(MessageIdOf([&] { manager.Run(); }), "none");
    const auto bounds = boundsOf(*static_cast<decltype(source)>(manager.ReadImage(source)));
    // The tolerance grows with the bound: 1e-9 near zero, 1e-7 for a bound of 99.
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(bounds[i], expected[i], 1e-9 * (1 + std::abs(expected[i])));
  };
  for (const CurveKind& kind : CurveKinds()) expectAsNew(kind);
  for (const SurfaceKind& kind : SurfaceKinds()) expectAsNew(kind);
  for (HyxGeoFactory* const each : {large, usual}) HyxCloseQelContainer(each);
}

// Its origin may lie farther out than the copy of an unlimited line or plane reaches.
TEST(CopiesBetweenSizes, OfUnlimitedGeometryRunThroughTheTargetOrAreRefused) {
  HyxGeoFactory* const large = NewFactory({1e6, 1e-3});
  HyxGeoFactory* const usual = NewFactory({1e5, 1e-3});
  Creator& creator = *Creator::GetFactoryProtectedInterface(large);
  // Farther out than the size of either model, 1e6 and 1e5.
  const HyxMathPoint origin(5e6, 0, 0);
  HyxLine* const line = creator.CreateLine(origin, HyxMathI);
  HyxPlane* const plane = creator.CreatePlane({origin, HyxMathI, HyxMathJ});
  HyxCloneManager manager(usual, HyxCloneAll, nullptr);
  manager.Add(line);
  manager.Run();
  HyxCrvParam position;
  // The point lies on the near side of the target, far from the line's origin: from x = 5e6 back
  // to -5e5 is a way of -5.5e6 along the line.
  EXPECT_EQ(static_cast<HyxLine*>(manager.ReadImage(line))->GetParam({-5e5, 0, 0}, position), HyxCurve::HyxOneSolution);
  EXPECT_EQ(position.GetParam(), -5.5e6);   // as on the source, so that what is defined on it stays in place
  // The manager is used a second time, with the line already copied. A plane with the same origin
  // is refused where the line was taken.
  manager.Add(plane);
  EXPECT_EQ(MessageIdOf([&] { manager.Run(); }), "GeoObInIncompatibleModelSize_ERR_1011");
  for (HyxGeoFactory* const each : {large, usual}) HyxCloseQelContainer(each);
}

}
