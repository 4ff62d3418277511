// A flange is made of surfaces and edges, and drawn as a picture that any browser shows: a plate with four bores, and a
// free-form neck that rises from it.
#include "Drawing.h"
#include <cstdio>
#include <filesystem>
#include <fstream>

namespace {

constexpr double thickness = 9, height = 48;
constexpr char paleBlue[] = "#dce7f2";

// A rectangle of 100 by 72 mm with round corners, counterclockwise.
std::vector<HyxCurve*> CreateOutline(HyxGeoFactoryProtected& creator, double z) {
  // The centres lie 12 mm inside the rectangle on both axes: 38 + 12 is half of 100, and 24 + 12
  // is half of 72.
  constexpr double radius = 12;
  const HyxMathPoint centres[] = {{38, -24, z}, {38, 24, z}, {-38, 24, z}, {-38, -24, z}};
  const HyxMathVector outwards[] = {HyxMathI, HyxMathJ, -HyxMathI, -HyxMathJ};
  std::vector<HyxCurve*> outline;
  for (int i = 0; i < 4; ++i) {
    // Each round adds a side and the corner after it. The first side runs from (50, -24) to (50,
    // 24), and its corner turns about (38, 24) to (38, 36), where the next side begins. AddEdges
    // needs this order to fill the outline as one loop.
    const HyxMathVector side = radius * outwards[i];
    const HyxMathPoint& next = centres[(i + 1) % 4];
    outline.push_back(creator.GetGeoFactory()->CreateLine(centres[i] + side, next + side));
    const HyxMathPlane corner(next, outwards[i], outwards[(i + 1) % 4]);
    outline.push_back(creator.CreateCircle(radius, corner, 0, HyxPIBY2));
  }
  return outline;
}

// Later parts cover earlier ones, so the walls and the bores come before the top face.
void DrawPlate(HyxGeoFactoryProtected& creator, Drawing& drawing) {
  const std::vector<HyxCurve*> bottom = CreateOutline(creator, 0);
  drawing.AddEdges(bottom);
  for (HyxCurve* edge : bottom) {
    // Patches have straight edges, so a flat wall needs one column and a round corner several.
    const int columns = edge->IsATypeOf(HyxLineType) ? 1 : 8;
    drawing.AddSurface(creator.CreateTabulatedCylinder(edge, HyxMathK, 0, thickness), columns, 1);
  }

  std::vector<HyxCurve*> top = CreateOutline(creator, thickness);
  for (const HyxMathPoint& centre : {HyxMathPoint(-37, 23, 0), {37, 23, 0}, {-37, -23, 0}, {37, -23, 0}}) {
    HyxCircle* edge = creator.CreateCircle(5, HyxMathPlane(centre + thickness * HyxMathK, HyxMathI, HyxMathJ));
    // The circle lies on the top face, so the bore extends downwards from it, to z = 0.
    drawing.AddSurface(creator.CreateTabulatedCylinder(edge, HyxMathK, -thickness, 0), 24, 1, /*inside*/ true);
    // Each circle starts a loop of its own in the path of the top face. The even-odd rule leaves
    // it open, so that the bore drawn before stays visible.
    top.push_back(edge);
  }
  drawing.AddEdges(top, paleBlue);
}

// The profile of the neck is a NURBS curve, which leaves the plate without a crease.
void DrawNeck(HyxGeoFactoryProtected& creator, Drawing& drawing) {
  // The first three points share x = 16, so the neck is upright at the rim. The last two share the
  // height of the plate, so it runs out level at x = 31. Degree 3 and two arcs need 3 + 2 = 5
  // points.
  const HyxMathPoint points[] = {{16, 0, height}, {16, 0, 30}, {16, 0, 17}, {20, 0, thickness}, {31, 0, thickness}};
  const HyxKnotVector knots(/*degree*/ 3, /*isPeriodic*/ 0, /*arcCount*/ 2, /*start*/ 0, /*step*/ 25);
  HyxCurve* profile = creator.CreateNurbsCurve(knots, /*isRational*/ 0, HyxMathSetOfPoints(5, points),
                                               /*weights*/ nullptr, HyxParameterizationNew);
  const HyxMathPlane rim({0, 0, height}, HyxMathI, HyxMathJ);
  HyxCircle* outer = creator.CreateCircle(16, rim);
  HyxCircle* inner = creator.CreateCircle(11, rim);
  // The inside goes first: the outer surface then hides it, except where it shows through the
  // opening of the rim.
  drawing.AddSurface(creator.CreateTabulatedCylinder(inner, HyxMathK, -height, 0), 36, 4, /*inside*/ true);
  drawing.AddSurface(creator.CreateRevolutionSurface(profile, HyxMathOIJK, 0, Hyx2PI), 10, 48);
  drawing.AddEdges({outer, inner}, paleBlue);
}

// Counts what the factory holds, drawn or not, so the profile of the neck is among the curves.
int Count(HyxGeoFactory* factory, unsigned type) {
  int count = 0;
  for (HyxGeometry* object = factory->Next(nullptr, type); object; object = factory->Next(object, type)) ++count;
  return count;
}

}

int main(int argc, char** argv) {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxGeoFactoryProtected& creator = *HyxGeoFactoryProtected::GetFactoryProtectedInterface(factory);
  Drawing drawing(/*towardsViewer*/ {-0.45, -1, 0.95});
  DrawPlate(creator, drawing);
  DrawNeck(creator, drawing);
  std::printf("A flange, made of %d surfaces and %d curves.\n", Count(factory, HyxSurfaceType),
              Count(factory, HyxCurveType));

  const std::filesystem::path path = std::filesystem::absolute(argc > 1 ? argv[1] : "DrawnPart.svg");
  std::ofstream file(path);
  drawing.Write(file);
  std::printf("Its picture is in %s; a browser shows it.\n", path.c_str());
  HyxCloseQelContainer(factory);
}
