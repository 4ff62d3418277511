// Two versions of a curve are compared, each in a model of its own.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

// Puts an arc and its counterpart into separate containers, then alters only the second and
// compares again after each change. The changes add up: the radius grows on an arc that is already
// shortened. Both containers stay open until the last comparison, since each one reads both arcs.
HyxGeoFactoryProtected& CreatorOf(HyxGeoFactory* factory) {
  return *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
}

// The outcome is told from the side of before: smaller means that before is the part. Both
// allowances are on, so that a part is told from a different curve.
const char* Compare(const HyxGeometry* before, const HyxGeometry* after, HyxSoftwareConfiguration* newest) {
  HyxCompareContext context(newest, /*tolerance=*/0.001);
  context.SetCheckCurrentLimits(true);   // else arcs are the same when they lie on one circle
  HyxCompareResult result(/*allowSmaller=*/true, /*allowLarger=*/true);
  static_cast<const HyxGeometryQel*>(before->IsQelKb())->CompareGeometry(after, context, result);
  switch (result.GetOutcome()) {
    case HyxCompareSame: return "has not changed";
    case HyxCompareSmaller: return "is a part of the new one";
    case HyxCompareLarger: return "contains the new one";
    default: return "is another one";
  }
}

}

int main() {
  HyxGeoFactory* before = HyxCreateQelContainer();
  HyxGeoFactory* after = HyxCreateQelContainer();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));

  HyxCircle* arc = CreatorOf(before).CreateCircle(5, HyxMathOIJ, 0, HyxPI);
  HyxCircle* newArc = CreatorOf(after).CreateCircle(5, HyxMathOIJ, 0, HyxPI);
  std::printf("The old arc %s.\n", Compare(arc, newArc, newest.get()));
  // Parameters run as lengths here: 10 on radius 5 is an angle of 2, less than the old arc's pi.
  newArc->SetLimits({newArc->CreateParam(0), newArc->CreateParam(10), HyxVerificationOn});
  std::printf("The new one is shortened: now the old arc %s.\n", Compare(arc, newArc, newest.get()));
  // The radii now differ by 0.1, a hundred times the tolerance, so neither arc is part of the
  // other.
  newArc->SetRadius(5.1);
  std::printf("Its radius grows: now the old arc %s.\n", Compare(arc, newArc, newest.get()));

  HyxCloseQelContainer(after);
  HyxCloseQelContainer(before);
}
