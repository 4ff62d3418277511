// A bent sheet gets its outer side: the profile of the inner one, pushed out by the thickness.
#include "HyxTalvex.h"
#include <cstdio>

// Bends one S-shaped profile, derives a second curve from it at the sheet's thickness, and
// extrudes both by the same depth. Points at equal ratios on the two surfaces then face each
// other, so their distance is the thickness.
int main() {
  constexpr double thickness = 2, depth = 40;
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const HyxMathPoint bends[] = {{0, 0, 0}, {30, 0, 0}, {30, 25, 0}, {60, 25, 0}};
  // One arc of degree 3 takes 3 + 1 = 4 control points, so the knots, the 4 below and the length
  // of bends must change together.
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
    // The outer profile was given the limits of the inner one, so a ratio means the same place on
    // both. Ratio 0.5 gives (30, 12.5, 20) inside.
    const HyxMathPoint inner = inside->EvalPoint(HyxSurParam(ratio, 0.5, inside->GetLimits()));
    const HyxMathPoint outer = outside->EvalPoint(HyxSurParam(ratio, 0.5, outside->GetLimits()));
    std::printf("  %.3f mm at (%.1f, %.1f, %.1f)\n", inner.DistanceTo(outer), inner.x, inner.y, inner.z);
  }
  HyxCloseQelContainer(factory);
}
