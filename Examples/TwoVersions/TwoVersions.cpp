// Two versions of a curve are compared, each in a model of its own. Then an operation fails halfway, and what it has
// left behind is purged.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

HyxGeoFactoryProtected& CreatorOf(HyxGeoFactory* factory) {
  return *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
}

const char* Compare(const HyxGeometry* before, const HyxGeometry* after) {
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxCompareContext context(newest.get(), /*tolerance=*/0.001);
  context.SetCheckCurrentLimits(true);   // or an arc would be the same as its whole circle
  HyxCompareResult result(/*allowSmaller=*/true, /*allowLarger=*/true);
  static_cast<const HyxGeometryQel*>(before->IsQelKb())->CompareGeometry(after, context, result);
  switch (result.GetOutcome()) {
    case HyxCompareSame: return "has not changed";
    case HyxCompareSmaller: return "is a part of the new one";
    case HyxCompareLarger: return "contains the new one";
    default: return "is another one";
  }
}

// Implicit objects are there only for others that use them. The implicit interface of a factory walks these as well.
int CountAllCurves(HyxGeoFactory* factory) {
  HyxGeoFactory* implicitly = factory->GetImplicitGeoFactory();
  int count = 0;
  for (HyxGeometry* curve = implicitly->Next(nullptr, HyxCurveType); curve;
       curve = implicitly->Next(curve, HyxCurveType))
    ++count;
  return count;
}

// Makes a pipe around a profile, which is implicit.
HyxSurface* CreatePipe(HyxGeoFactory* factory, double radius, double length) {
  HyxCircle* profile = CreatorOf(factory->GetImplicitGeoFactory()).CreateCircle(radius);
  return CreatorOf(factory).CreateTabulatedCylinder(profile, HyxMathK, 0, length);
}

}

int main() {
  HyxGeoFactory* before = HyxCreateQelContainer();
  HyxGeoFactory* after = HyxCreateQelContainer();
  if (!before || !after) {
    std::fprintf(stderr, "libHyxTalvexQel.so must lie beside libHyxTalvex.so.\n");
    return 1;
  }

  HyxCircle* arc = CreatorOf(before).CreateCircle(5, HyxMathOIJ, 0, HyxPI);
  HyxCircle* newArc = CreatorOf(after).CreateCircle(5, HyxMathOIJ, 0, HyxPI);
  std::printf("The old arc %s.\n", Compare(arc, newArc));
  newArc->SetLimits({newArc->CreateParam(0), newArc->CreateParam(10), HyxVerificationOn});
  std::printf("The new one is shortened: now the old arc %s.\n", Compare(arc, newArc));
  newArc->SetRadius(5.1);
  std::printf("Its radius grows: now the old arc %s.\n\n", Compare(arc, newArc));

  // Before an operation, remember the newest object. If the operation fails, purge what came after it and isn't used.
  std::printf("The new model holds %d curve.\n", CountAllCurves(after));
  const HyxIQelObject* newest = newArc;
  try {
    CreatePipe(after, 3, /*length=*/0);
  } catch (HyxError* error) {
    HyxError::Flush(error);
    std::printf("A pipe without length is refused, but leaves its profile behind: %d curves.\n", CountAllCurves(after));
    newest->IsQelKb()->CleanNewerUnused(HyxQelObject::CleanImplicit);
  }
  std::printf("After the purge there is %d curve.\n", CountAllCurves(after));

  HyxCloseQelContainer(after);
  HyxCloseQelContainer(before);
}
