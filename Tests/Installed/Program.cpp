#include "HyxMsgCatalog.h"
#include "HyxTalvex.h"
#include <cstdio>

// Stands for any program that uses an installed library. It links neither the library that makes its objects nor the
// texts of errors: both are found.
int main() {
  HyxGeoFactory* const factory = HyxCreateQelContainer();
  if (!factory) return 1;
  const double distance = factory->CreateCartesianPoint(3, 4, 0)->GetMathPoint().DistanceTo(HyxMathO);
  std::printf("The corner is %g mm from the origin.\n", distance);
  HyxCloseQelContainer(factory);
  return distance == 5 && HyxMsgCatalog::LoadMsgCatalog("HyxTalvex") ? 0 : 1;
}
