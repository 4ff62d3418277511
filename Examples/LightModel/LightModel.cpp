// Of a large model only the outline is read at first, and the rest when it is needed. Then a part of it goes into
// another model.
#include "HyxTalvex.h"
#include <cstdio>
#include <memory>

namespace {

// A plate with 1000 bores. All its curves go to `all`, and those that a viewer shows first go to `outline` as well.
void CreatePlate(HyxGeoFactory* factory, HyxListPtrHyxIQelObject& all, HyxListPtrHyxIQelObject& outline) {
  const HyxMathPoint corners[] = {{0, 0, 0}, {500, 0, 0}, {500, 200, 0}, {0, 200, 0}};
  for (int i = 0; i < 4; ++i) outline.Append(factory->CreateLine(corners[i], corners[(i + 1) % 4]));
  for (HyxIQelObject* side : outline) all.Append(side);

  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  HyxPlane* top = factory->CreatePlane(HyxMathPlane(HyxMathO, HyxMathI, HyxMathJ));
  for (int column = 0; column < 50; ++column)
    for (int row = 0; row < 20; ++row)
      all.Append(creator.CreatePCircle(3, top->CreateParam(10 * column + 5, 10 * row + 5), top));
}

int CountObjects(HyxGeoFactory* factory) {
  int count = 0;
  for (HyxGeometry* object = factory->Next(nullptr); object; object = factory->Next(object)) ++count;
  return count;
}

}

int main() {
  HyxGeoFactory* original = HyxCreateQelContainer();
  HyxListPtrHyxIQelObject all, outline;
  CreatePlate(original, all, outline);
  HyxQelStream saved;   // in memory; it may also be a file
  HyxIQelObjectsSave(saved).Save(all, &outline);
  HyxCloseQelContainer(original);

  HyxGeoFactory* plate = nullptr;
  HyxListPtrHyxIQelObject objects;
  HyxIQelObjectsLoad load(saved);
  load.Load(plate, objects, HyxQelUnserializeLight);
  std::printf("The outline is there at once: %d objects.\n", CountObjects(plate));
  saved.Reset();   // back to the start of the record
  load.Load(plate, objects, HyxQelUnserializeRest);
  std::printf("With the rest there are %d, and the list has the %d curves that were saved.\n", CountObjects(plate),
              objects.Size());

  // One bore goes into a model that has objects of its own, and the plane under it comes along.
  HyxGeoFactory* other = HyxCreateQelContainer();
  other->CreateCartesianPoint(1, 2, 3);
  HyxListPtrHyxIQelObject sent, received;
  sent.Append(objects[5]);
  HyxQelStream message;
  const std::unique_ptr<HyxQelStreamOperator> sender(HyxCreateQelStreamOperator(nullptr)),
      receiver(HyxCreateQelStreamOperator(other));
  sender->Save(message, /*known=*/nullptr, sent, /*strict=*/0);
  message.Reset();
  receiver->Load(message, /*known=*/nullptr, received, /*strict=*/0);
  std::printf("%s_%u has become %s_%u in the other model, which now has %d objects.\n", sent[1]->IsA(),
              sent[1]->GetPersistentTag(), received[1]->IsA(), received[1]->GetPersistentTag(), CountObjects(other));

  HyxCloseQelContainer(other);
  HyxCloseQelContainer(plate);
}
