// A first model: a container with a few points, which are found by tag, changed and removed.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

void ShowPoints(HyxGeoFactory* factory) {
  std::printf("The container holds\n");
  for (HyxGeometry* geometry = factory->Next(nullptr, HyxPointType); geometry;
       geometry = factory->Next(geometry, HyxPointType)) {
    const auto* point = static_cast<HyxPoint*>(geometry);
    HyxUnicodeString name;
    HyxQelName(point, name);
    std::printf("  %s at (%g, %g, %g)\n", name.CastToCharPtr(), point->GetX(), point->GetY(), point->GetZ());
  }
}

}

int main() {
  // A model lives in a container. Its interface is the factory, which creates the objects and owns them.
  HyxGeoFactory* factory = HyxCreateQelContainer();
  if (!factory) {
    std::fprintf(stderr, "libHyxTalvexQel.so must lie beside libHyxTalvex.so.\n");
    return 1;
  }
  std::printf("A new container: model size %g mm, resolution %g mm.\n\n", factory->GetModelSize(),
              factory->GetResolution());

  HyxCartesianPoint* origin = factory->CreateCartesianPoint(0, 0, 0);
  const unsigned cornerTag = factory->CreateCartesianPoint(30, 40, 0)->GetPersistentTag();
  factory->CreateCartesianPoint(30, 40, 25);
  ShowPoints(factory);

  // Every object has a tag, its number in the container. A pointer is good until its object is removed; a tag then just
  // finds nothing.
  auto* corner = static_cast<HyxCartesianPoint*>(factory->FindObjectFromTag(cornerTag, HyxCartesianPointType));
  std::printf("\nTag %u finds a point %g mm from the first one.\n", cornerTag,
              corner->GetMathPoint().DistanceTo(origin->GetMathPoint()));

  std::printf("\nThat point moves up, and the first one is removed.\n");
  corner->SetZ(10);
  factory->Remove(origin);
  ShowPoints(factory);

  // Errors are thrown as pointers. Who catches one gives it back with Flush; the model is as it was before the call.
  std::printf("\nA point far outside the model is refused:\n");
  try {
    factory->CreateCartesianPoint(1e12, 0, 0);
  } catch (HyxError* error) {
    std::printf("%s\n", error->GetNLSMessage().CastToCharPtr());
    HyxError::Flush(error);
  }

  HyxCloseQelContainer(factory);   // with all that it still holds
  std::printf("\nThe container is closed.\n");
}
