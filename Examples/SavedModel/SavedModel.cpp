// A model is saved and loaded again. Then the two are compared, object by object.
#include "HyxTalvex.h"
#include <cstdio>
#include <sstream>

namespace {

// A note of one's own on an object. Because of its base class it is saved with the object. An attribute class takes one
// line in its body and one in a source file. The latter names its base, its domain (a name for the application) and its
// version.
class Finish : public HyxQelStreamAttribute {
  HyxDeclareAttribute(Finish)

  explicit Finish(double roughness = 0) : roughness(roughness) {}
  void Stream(HyxQelStream& stream) const override { stream.WriteDouble(roughness); }
  void UnStream(HyxQelStream& stream) override { stream.ReadDouble(roughness); }

  double roughness;   // in micrometres
};
HyxImplementAttribute(Finish, HyxQelStreamAttribute, "SavedModel", 1)

// The edge of a bore in the top of a plate, with a curve on each of the two surfaces.
void CreateBore(HyxGeoFactory* factory) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxPlane* top = creator.CreatePlane(HyxMathPlane({0, 0, 8}, HyxMathI, HyxMathJ));
  HyxCylinder* bore = creator.CreateCylinder({{25, 20, 0}, HyxMathI, HyxMathJ, HyxMathK}, 6, 0, Hyx2PI, 0, 8);
  HyxPCurve* onTop = creator.CreatePCircle(6, top->CreateParam(25, 20), top);
  HyxPCurve* inBore = creator.CreatePLine(bore->CreateParam(0, 8), bore->CreateParam(Hyx2PI * 6, 8), bore);
  creator.CreateIntCurve(onTop, inBore);
  bore->PutAttribute(new Finish(0.8));   // the bore holds it, and deletes it in the end
}

bool IsSame(const HyxGeometry* saved, const HyxGeometry* loaded, HyxSoftwareConfiguration* newest) {
  HyxCompareContext context(newest, /*tolerance in mm*/ 1e-9);   // a load may round
  context.SetCheckCurrentLimits(true);
  HyxCompareResult result(/*allowSmaller=*/false, /*allowLarger=*/false);
  return static_cast<const HyxGeometryQel*>(saved->IsQelKb())->CompareGeometry(loaded, context, result);
}

void Compare(HyxGeoFactory* saved, HyxGeoFactory* loaded) {
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  int total = 0, same = 0;
  for (HyxGeometry* object = saved->Next(nullptr); object; object = saved->Next(object)) {
    const auto* const other = static_cast<HyxGeometry*>(loaded->FindObjectFromTag(object->GetPersistentTag()));
    ++total;
    if (other && IsSame(object, other, newest.get())) ++same;
  }
  std::printf("Of %d objects, %d have come back the same, each under its own tag.\n", total, same);
}

}

int main() {
  HyxGeoFactory* model = HyxCreateQelContainer();
  CreateBore(model);

  // Any stream will do, such as a std::fstream.
  std::stringstream file;
  HyxSaveQelContainer(model, file);
  HyxGeoFactory* loaded = HyxLoadQelContainer(file);
  if (!loaded) {
    std::fprintf(stderr, "The model can't be loaded: %s\n", HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr());
    return 1;
  }
  Compare(model, loaded);
  if (HyxGeometry* bore = loaded->Next(nullptr, HyxCylinderType))
    if (const auto* finish = static_cast<Finish*>(bore->GetAttribute(Finish::GetId())))
      std::printf("The bore is still to be finished to %.1f micrometres.\n", finish->roughness);

  // Damaged data is refused.
  std::string bytes = file.str();
  bytes[bytes.size() / 2] ^= 1;
  std::istringstream damaged(bytes);
  if (!HyxLoadQelContainer(damaged))
    std::printf("With one bit changed: %s\n", HyxQelExplicitErrorLoad::GetLoadError().CastToCharPtr());

  HyxCloseQelContainer(loaded);
  HyxCloseQelContainer(model);
}
