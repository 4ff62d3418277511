// Before a program computes where curves meet, it rules out the pairs that lie apart.
#include "HyxTalvex.h"
#include <cstdio>
#include <string>
#include <vector>

namespace {

std::string NameOf(const HyxGeometry* geometry) {
  HyxUnicodeString name;
  HyxQelName(geometry, name);
  return name.CastToCharPtr();
}

// Two sides of a plate, a bore, and a slot that runs slantwise past the bore.
std::vector<HyxCurve*> CreateOutline(HyxGeoFactory& factory) {
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(&factory);
  return {
      factory.CreateLine({0, 0, 0}, HyxMathPoint(80, 0, 0)),
      factory.CreateLine({80, 0, 0}, HyxMathPoint(80, 60, 0)),
      creator.CreateCircle(10, HyxMathPlane({30, 40, 0}, HyxMathI, HyxMathJ), 0, Hyx2PI),
      factory.CreateLine({10, 10, 0}, HyxMathPoint(70, 55, 0)),
  };
}

void ShowPairs(const std::vector<HyxCurve*>& curves, HyxSoftwareConfiguration* newest) {
  constexpr unsigned char keptOnly = 0;   // 1 would use the tighter boxes only where the curves have them already
  for (size_t i = 0; i < curves.size(); ++i) {
    for (size_t j = i + 1; j < curves.size(); ++j) {
      std::printf("  %s and %s ", NameOf(curves[i]).c_str(), NameOf(curves[j]).c_str());
      if (HyxGeoFilterUtils::IsIntersectionPossible(newest, curves[i], curves[j], /*inflation*/ 0, keptOnly)) {
        std::printf("may meet\n");
        continue;
      }
      const double square = HyxGeoFilterUtils::SquareDistanceMinorant(curves[i], curves[j], /*computeAll*/ 1, keptOnly);
      std::printf("lie at least %.1f mm apart\n", std::sqrt(square));
    }
  }
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  const std::vector<HyxCurve*> outline = CreateOutline(*factory);
  std::printf("Of the outline of a plate,\n");
  ShowPairs(outline, newest.get());
  HyxCloseQelContainer(factory);
}
