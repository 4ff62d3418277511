// A bent sheet gets its outer side: the profile of the inner one, pushed out by the thickness. Then a rib is raised on
// the ridge of a roof, and lengthened.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

constexpr double thickness = 2, depth = 40;

// The outer side is an extrusion like the inner one, at the same distance everywhere.
void ThickenSheet(HyxGeoFactoryProtected& creator) {
  const HyxMathPoint bends[] = {{0, 0, 0}, {30, 0, 0}, {30, 25, 0}, {60, 25, 0}};
  const HyxKnotVector knots(/*degree*/ 3, /*isPeriodic*/ 0, /*arcCount*/ 1, /*start*/ 0, /*step*/ 75);
  HyxCurve* profile =
      creator.CreateNurbsCurve(knots, /*isRational*/ 0, HyxMathSetOfPoints(4, bends), nullptr, HyxParameterizationNew);
  const HyxCrvLimits limits = profile->GetLimits();
  HyxCurve* outerProfile = creator.CreateProcCurve(
      new HyxProcOffsetTabProfileDef(profile, HyxMathK, thickness, limits.GetLowParam(), limits.GetHighParam()));
  HyxSurface* inside = creator.CreateTabulatedCylinder(profile, HyxMathK, 0, depth);
  HyxSurface* outside = creator.CreateTabulatedCylinder(outerProfile, HyxMathK, 0, depth);

  std::printf("The sheet is as thick at its bends as between them:\n");
  for (const double ratio : {0.0, 0.25, 0.5}) {
    const HyxMathPoint inner = inside->EvalPoint(HyxSurParam(ratio, 0.5, inside->GetLimits()));
    const HyxMathPoint outer = outside->EvalPoint(HyxSurParam(ratio, 0.5, outside->GetLimits()));
    std::printf("  %.3f mm at (%.1f, %.1f, %.1f)\n", inner.DistanceTo(outer), inner.x, inner.y, inner.z);
  }
}

void ShowRib(const HyxSurface& rib) {
  const HyxSurLimits limits = rib.GetLimits();
  const HyxMathPoint foot = rib.EvalPoint(HyxSurParam(1, 0, limits)), top = rib.EvalPoint(HyxSurParam(1, 1, limits));
  std::printf("  it ends at (%.1f, %.1f, %.1f), and there its top is at (%.1f, %.1f, %.1f)\n", foot.x, foot.y, foot.z,
              top.x, top.y, top.z);
}

// The ridge between two sides that slope by 30 degrees. The rib leaves it half way between their normals.
void RaiseRib(HyxGeoFactoryProtected& creator, HyxSoftwareConfiguration* newest) {
  const double rise = std::sin(HyxPI / 6), run = std::cos(HyxPI / 6);
  HyxPlane* left = creator.CreatePlane(HyxMathPlane(HyxMathO, HyxMathJ, {-run, 0, -rise}));
  HyxPlane* right = creator.CreatePlane(HyxMathPlane(HyxMathO, HyxMathJ, {-run, 0, rise}));
  HyxPCurve* onLeft = creator.CreatePLine(left->CreateParam(0, 0), left->CreateParam(100, 0), left);
  HyxPCurve* onRight = creator.CreatePLine(right->CreateParam(0, 0), right->CreateParam(100, 0), right);
  HyxIntCurve* ridge = creator.CreateIntCurve(onLeft, onRight);

  const HyxCrvLimits firstHalf(onLeft->CreateParam(0), onLeft->CreateParam(50), HyxVerificationOn);
  auto* definition =
      new HyxSpecBissectorSurfaceDef(newest, ridge, onLeft, onRight, firstHalf, /*angle*/ 0.5, /*length*/ 20);
  HyxSpecSurface* rib = creator.CreateSpecSurface(definition);   // which now owns the definition
  std::printf("A rib on the first half of a ridge:\n");
  ShowRib(*rib);

  definition->Extrapolation(onLeft->GetLimits(), newest);
  std::printf("The same rib, lengthened to the whole ridge:\n");
  ShowRib(*rib);
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  if (!factory) {
    std::fprintf(stderr, "libHyxTalvexQel.so must lie beside libHyxTalvex.so.\n");
    return 1;
  }
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  ThickenSheet(creator);
  RaiseRib(creator, newest.get());
  HyxCloseQelContainer(factory);
}
