// An operator fails halfway, and what it has left in the model is purged.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

// Makes a pipe around a circle, which it makes first.
class MakePipe : public HyxQelOperator {
public:
  MakePipe(HyxGeoFactory* factory, double radius, double length)
      : HyxQelOperator(factory), _radius(radius), _length(length) {}

protected:
  int RunOperator() override {
    HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(GetFactory());
    HyxCircle* profile = creator.CreateCircle(_radius);
    creator.CreateTabulatedCylinder(profile, HyxMathK, 0, _length);   // raises an error when it has no length
    return 0;
  }

private:
  double _radius, _length;
};

int CountObjects(HyxGeoFactory* factory) {
  int count = 0;
  for (HyxGeometry* object = factory->Next(nullptr); object; object = factory->Next(object)) ++count;
  return count;
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxPoint* newest = factory->CreateCartesianPoint(0, 0, 0);
  std::printf("Before the run, the model has %d object.\n", CountObjects(factory));
  try {
    MakePipe(factory, /*radius*/ 3, /*length*/ 0).Run();
  } catch (HyxError* error) {
    HyxError::Flush(error);
    std::printf("The operator fails, and leaves its circle behind: %d objects.\n", CountObjects(factory));

    // Removes what came after the newest object of before, unless something else uses it. CleanImplicit would keep the
    // circle: what an operator makes in its factory is explicit. The purge tells on the error channel what it does.
    newest->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanCreated);
  }
  std::printf("After the purge it has %d object again.\n", CountObjects(factory));
  HyxCloseQelContainer(factory);
}
