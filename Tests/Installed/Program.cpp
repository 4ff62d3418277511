#include "HyxMathPoint.h"
#include "HyxMsgCatalog.h"
#include <cstdio>

// Stands for any program that uses an installed library.
int main() {
  const HyxMathPoint corner(3, 4, 0);
  const double distance = corner.DistanceTo(HyxMathO);
  std::printf("The corner is %g mm from the origin.\n", distance);
  return distance == 5 && HyxMsgCatalog::LoadMsgCatalog("HyxTalvex") ? 0 : 1;
}
