// The outline of a plate, its walls and its bore: curves and surfaces are created, evaluated, searched and limited.
#include "HyxTalvex.h"
#include <cstdio>
#include <string>
#include <vector>

namespace {

constexpr double thickness = 8;

std::string NameOf(const HyxGeometry* geometry) {
  HyxUnicodeString name;
  HyxQelName(geometry, name);
  return name.CastToCharPtr();
}

// A point or a vector, rounded to a thousandth. Adding 0.0 turns -0 into 0.
template <class Triple> std::string TextOf(const Triple& triple) {
  const auto rounded = [&](int i) { return std::round(triple[i] * 1000) / 1000 + 0.0; };
  char text[80];
  std::snprintf(text, sizeof text, "(%g, %g, %g)", rounded(0), rounded(1), rounded(2));
  return text;
}

// Straight edges, a rounded corner and a wavy edge, counterclockwise in z = 0.
std::vector<HyxCurve*> CreateOutline(HyxGeoFactory& factory, HyxGeoFactoryProtected& creator) {
  const HyxMathPoint wave[] = {{80, 40, 0}, {80, 60, 0}, {40, 30, 0}, {20, 60, 0}, {0, 40, 0}};
  const HyxKnotVector knots(/*degree*/ 3, /*isPeriodic*/ 0, /*arcCount*/ 2, /*start*/ 0, /*step*/ 50);
  return {
      factory.CreateLine(HyxMathPoint(0, 0, 0), HyxMathPoint(70, 0, 0)),
      creator.CreateCircle(10, HyxMathPlane({70, 10, 0}, HyxMathI, HyxMathJ), 3 * HyxPIBY2, Hyx2PI),
      factory.CreateLine(HyxMathPoint(80, 10, 0), HyxMathPoint(80, 40, 0)),
      factory.CreateNurbsCurve(knots, /*isRational*/ 0, HyxMathSetOfPoints(5, wave), nullptr, HyxParameterizationNew),
      factory.CreateLine(HyxMathPoint(0, 40, 0), HyxMathPoint(0, 0, 0)),
  };
}

// All curves answer the same questions. A position comes from a parameter (CreateParam), from the limits, or from a
// point (GetParam).
void ShowCurve(const HyxCurve* curve) {
  const HyxCrvParam middle(0.5, curve->GetLimits());
  std::printf("  %-14s from %-12s to %-12s through %-20s heading %s\n", NameOf(curve).c_str(),
              TextOf(curve->EvalPoint(curve->GetStartLimit())).c_str(),
              TextOf(curve->EvalPoint(curve->GetEndLimit())).c_str(), TextOf(curve->EvalPoint(middle)).c_str(),
              TextOf(HyxMathDirection(curve->EvalFirstDeriv(middle))).c_str());
}

void ShowSurface(const HyxSurface* surface) {
  const HyxSurParam middle(0.5, 0.5, surface->GetLimits());
  std::printf("  %-21s at %-20s has the normal %s\n", NameOf(surface).c_str(),
              TextOf(surface->EvalPoint(middle)).c_str(), TextOf(surface->EvalNormal(middle)).c_str());
}

}

int main() {
  // A model lives in a container, whose factory creates the objects and owns them. The factory's creation interface has
  // the creators of all kinds.
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);

  std::printf("The outline of a plate, in mm:\n");
  const std::vector<HyxCurve*> outline = CreateOutline(*factory, creator);
  for (const HyxCurve* edge : outline) ShowCurve(edge);

  std::printf("\nEach edge is extruded to a wall, and a cylinder makes the bore:\n");
  for (HyxCurve* edge : outline) creator.CreateTabulatedCylinder(edge, HyxMathK, 0, thickness);
  HyxCylinder* bore =
      creator.CreateCylinder(HyxMathAxis({25, 20, 0}, HyxMathI, HyxMathJ, HyxMathK), 6, 0, Hyx2PI, 0, thickness);
  HyxMathBox box;
  for (HyxGeometry* surface = factory->Next(nullptr, HyxSurfaceType); surface;
       surface = factory->Next(surface, HyxSurfaceType)) {
    ShowSurface(static_cast<HyxSurface*>(surface));
    box.AddInside(surface->GetBoundingBox());
  }
  std::printf("All of it lies between %s and %s.\n", TextOf(box.Low).c_str(), TextOf(box.High).c_str());

  // A straight line in the (u, v) of a cylinder is a helix in space. Parameters scale like lengths: u is the distance
  // around the bore.
  std::printf("\nA groove winds half around the bore:\n");
  HyxSurParam top;
  if (bore->GetParam({19, 20, thickness}, top) != HyxSurface::HyxNoSolution)
    ShowCurve(factory->CreatePLine(bore->CreateParam(0, 0), top, bore));

  std::printf("\nThe first edge is extended by 10 mm:\n");
  HyxCurve* first = outline.front();
  first->SetLimits(HyxCrvLimits(-10, first->GetLimits().GetHighParam(), first->GetParamReference()));
  ShowCurve(first);

  HyxCloseQelContainer(factory);   // with all that it holds
}
