// The edge between the top of a plate and a bore, described by a curve on each of the two surfaces. One position on the
// edge is carried over to both curves.
#include "HyxTalvex.h"
#include <cstdio>

namespace {

constexpr double radius = 6;
constexpr double thickness = 8;
const HyxMathAxis axis({25, 20, 0}, HyxMathI, HyxMathJ, HyxMathK);

// On the plane, the edge is a circle around the axis of the bore.
HyxPCurve* DrawOnTop(HyxGeoFactoryProtected& creator) {
  HyxPlane* top = creator.CreatePlane(HyxMathPlane({0, 0, thickness}, HyxMathI, HyxMathJ));
  return creator.CreatePCircle(radius, top->CreateParam(axis.Origin.x, axis.Origin.y), top);
}

// On the cylinder, it is a straight line along u, which is the distance around the bore. This one runs the other way.
HyxPCurve* DrawInBore(HyxGeoFactoryProtected& creator) {
  HyxCylinder* bore = creator.CreateCylinder(axis, radius, 0, Hyx2PI, 0, thickness);
  return creator.CreatePLine(bore->CreateParam(Hyx2PI * radius, thickness), bore->CreateParam(0, thickness), bore);
}

void ShowPosition(const HyxCurve& curve, const HyxCrvParam& position) {
  HyxUnicodeString name;
  HyxQelName(&curve, name);
  const HyxMathPoint point = curve.EvalPoint(position);
  std::printf("  %-12s at %7.3f  lies at (%.3f, %.3f, %.3f)\n", name.CastToCharPtr(), position.GetParam(), point.x,
              point.y, point.z);
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);

  // The creator finds out how the two curves correspond, and measures how far they lie apart.
  HyxPCurve* onTop = DrawOnTop(creator);
  HyxPCurve* inBore = DrawInBore(creator);
  HyxIntCurve* edge = creator.CreateIntCurve(onTop, inBore);

  // An edge curve is used like any other curve. Its parameter is that of its first curve.
  std::printf("A third of the way around the edge of a bore:\n");
  const HyxCrvParam position(1 / 3.0, edge->GetLimits());
  ShowPosition(*edge, position);

  std::printf("The same place on each of its curves:\n");
  for (const HyxCurve* curve = edge->Next(nullptr); curve; curve = edge->Next(curve)) {
    HyxCrvParam onCurve;
    edge->GetEquivalentParam(position, edge, curve, onCurve);
    ShowPosition(*curve, onCurve);
    if (edge->GetRelativeOrientation(curve) < 0) std::printf("  %-12s runs against the edge\n", "");
  }
  std::printf("Their gap is %.6f mm.\n", edge->GetMaxGap());

  HyxCloseQelContainer(factory);
}
