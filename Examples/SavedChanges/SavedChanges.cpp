// A large model is saved whole once, and then only what has changed. The saves together load as the model was last
// saved.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

// A plate with 10,000 bores.
void CreateBores(HyxGeoFactory* factory) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  for (int column = 0; column < 100; ++column) {
    for (int row = 0; row < 100; ++row) {
      const HyxMathPoint centre(10 * column, 10 * row, 0);
      creator.CreateCircle(3, HyxMathPlane(centre, HyxMathI, HyxMathJ), 0, Hyx2PI);
    }
  }
}

// The first save of a factory is whole, and each later one holds the changes since the one before.
void Save(HyxGeoFactory* factory, HyxQelStream& stream) {
  HyxQelDebug::QelIncrementalSaveContainer(factory, stream, HyxQelDebug::DefaultVersion);
  std::printf("This save takes %llu bytes.\n", stream.GetLength());
}

}

int main() {
  HyxGeoFactory* model = HyxCreateQelContainer();
  CreateBores(model);
  HyxQelStream whole, changes;   // in memory; they may also be files
  Save(model, whole);

  auto* wider = static_cast<HyxCircle*>(model->Next(nullptr));
  wider->SetRadius(4);
  model->Remove(model->Next(wider));
  Save(model, changes);
  const unsigned tag = wider->GetPersistentTag();
  HyxCloseQelContainer(model);

  HyxListPtrHyxQelStream saves;
  saves.Append(&whole);
  saves.Append(&changes);
  HyxGeoFactory* loaded = HyxQelDebug::QelIncrementalLoadRootContainer(saves, /*versionRead*/ nullptr, /*unused*/ 0);
  if (!loaded) {
    std::fprintf(stderr, "The model can't be loaded: %s\n", HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr());
    return 1;
  }
  int count = 0;
  for (HyxGeometry* object = loaded->Next(nullptr); object; object = loaded->Next(object)) ++count;
  std::printf("Of the 10000 bores, %d are left, and the first has the radius %g.\n", count,
              static_cast<HyxCircle*>(loaded->FindObjectFromTag(tag))->GetRadius());
  HyxCloseQelContainer(loaded);
}
