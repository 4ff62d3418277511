// A model is spoiled in three ways, and a checkup tells what is wrong and where. Then the model is mended.
#include "HyxTalvex.h"
#include <cstdio>
#include <iostream>

namespace {

struct Plate {
  HyxCylinder* bore;
  HyxCircle* rim;
  HyxMacroPoint* corner;
};

Plate CreatePlate(HyxGeoFactory* factory) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  // The edge of a bore, by a curve on each of its two surfaces.
  HyxPlane* top = creator.CreatePlane(HyxMathPlane({0, 0, 8}, HyxMathI, HyxMathJ));
  HyxCylinder* bore = creator.CreateCylinder({{25, 20, 0}, HyxMathI, HyxMathJ, HyxMathK}, 6, 0, Hyx2PI, 0, 8);
  HyxPCurve* onTop = creator.CreatePCircle(6, top->CreateParam(25, 20), top);
  HyxPCurve* inBore = creator.CreatePLine(bore->CreateParam(0, 8), bore->CreateParam(Hyx2PI * 6, 8), bore);
  creator.CreateIntCurve(onTop, inBore);

  HyxCircle* rim = creator.CreateCircle(50, HyxMathPlane(HyxMathO, HyxMathI, HyxMathJ), 0, Hyx2PI);

  // One corner, found from two sides.
  HyxMacroPoint* corner = creator.CreateMacroPoint();
  corner->Append(factory->CreateCartesianPoint(0, 0, 8));
  corner->Append(factory->CreateCartesianPoint(0, 0, 8));
  return {bore, rim, corner};
}

void Check(HyxGeoFactory* factory) {
  HyxVd_CHECKUP checkup("", /*isForCompletion*/ 0);
  checkup.Generate(HyxQelContainer::GetContainer(factory, HyxQelImplicit), HyxVd_CHECKUP::ErrorsAndWarnings,
                   HyxVd_CHECKUP::AllRoots);
  checkup.DumpStream(std::cout);
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  const Plate plate = CreatePlate(factory);
  std::cout << "As it was made:\n";
  Check(factory);

  // Nothing refuses these changes: each is sound by itself.
  plate.bore->SetOrigin({25.2, 20, 0});   // now the two curves of the edge lie apart
  plate.rim->SetRadius(2e6);              // it reaches beyond the model
  HyxPoint* stray = factory->CreateCartesianPoint(0, 0, 8.5);
  plate.corner->Append(stray);
  std::cout << "\nSpoiled:\n";
  Check(factory);

  plate.bore->SetOrigin({25, 20, 0});
  plate.rim->SetRadius(50);
  static_cast<HyxCartesianPoint*>(stray)->SetCoord(0, 0, 8);
  std::cout << "\nMended:\n";
  Check(factory);

  HyxCloseQelContainer(factory);
}
