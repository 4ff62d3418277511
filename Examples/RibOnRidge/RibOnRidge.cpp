// A rib is raised on the ridge of a roof, and lengthened.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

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
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  RaiseRib(creator, newest.get());
  HyxCloseQelContainer(factory);
}
