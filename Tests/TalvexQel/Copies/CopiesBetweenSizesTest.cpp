// Copies from a model of one size into one of another.
#include "HyxExtCloneManager.h"
#include "TalvexQel/Client.h"

namespace {

struct Size {
  double modelSize, resolution, unit = 0.001;
};

HyxGeoFactory* NewFactory(const Size& size) {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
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
      EXPECT_EQ(MessageIdOf([&] { manager.Add(line); }), error);
      EXPECT_EQ(manager.FactoryScaleIsChanging(), isScaleChanging);
    }
    for (HyxGeoFactory* const factory : factories) HyxCloseQelContainer(factory);
  }
}

// Its ends lie outside either model from the first.
TEST(CopiesBetweenSizes, OfAnUnlimitedLineReachThroughALargerModel) {
  HyxGeoFactory* const factory = NewFactory({1e5, 1e-3});
  HyxGeoFactory* const larger = NewFactory({1e7, 1e-1});
  HyxLine* const line = factory->CreateLine(HyxMathPoint(0, 3, 0), HyxMathI);
  HyxTransfoManager manager(HyxMathTransformation(HyxMathO, 100), larger, HyxTransfoManager::FullDuplicate, nullptr);
  manager.Add(line);
  ASSERT_EQ(ErrorOf([&] { manager.Run(); }), "none");
  const auto* const image = static_cast<HyxLine*>(manager.ReadImage(line));
  EXPECT_EQ(image->GetEndLimit().GetParam(), larger->CreateLine(HyxMathO, HyxMathI)->GetEndLimit().GetParam());
  EXPECT_EQ(image->EvalPoint(image->GetStartLimit()).y, 300);
  for (HyxGeoFactory* const each : {factory, larger}) HyxCloseQelContainer(each);
}

}
