// A NURBS surface from a grid of points, and the points on it and on its edge that are nearest to a point in space.
#include "NearestPosition.h"
#include <cstdio>

namespace {

// A roof of 40 by 30 mm. The grid holds its control points: the surface follows them, but passes only through the four
// corners. Rows count along u and columns along v, both from 0.
HyxNurbsSurface* CreateRoof(HyxGeoFactory& factory) {
  constexpr int rows = 5;
  constexpr int columns = 4;
  constexpr double heights[rows][columns] = {
      {0, 2, 2, 0}, {2, 8, 8, 2}, {3, 12, 12, 3}, {2, 8, 8, 2}, {0, 2, 2, 0},
  };
  HyxMathGridOfPoints points(rows, columns);
  for (int row = 0; row < rows; ++row) {
    for (int column = 0; column < columns; ++column)
      points.SetPoint(row, column, HyxMathPoint(10 * row, 10 * column, heights[row][column]));
  }

  // With simple knots, each direction has as many control points as arcs plus degree. A step near the length of an arc
  // makes the parameters scale like lengths, as the tolerances expect.
  constexpr int degree = 3;
  const HyxKnotVector knotsU(degree, /*isPeriodic*/ 0, /*arcCount*/ rows - degree, /*start*/ 0, /*step*/ 20);
  const HyxKnotVector knotsV(degree, /*isPeriodic*/ 0, /*arcCount*/ columns - degree, /*start*/ 0, /*step*/ 30);
  return factory.CreateNurbsSurface(knotsU, knotsV, /*isRational*/ 0, points, /*weights*/ nullptr,
                                    HyxParameterizationNew);
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  HyxNurbsSurface* roof = CreateRoof(*factory);
  const HyxMathPoint top = roof->EvalPoint(roof->CreateParam(20, 15));
  std::printf("A roof from 5 by 4 control points has its top at (%g, %g, %g).\n", top.x, top.y, top.z);

  // GetParam finds only points that lie on the surface. It does not project.
  const HyxMathPoint lamp(10, 8, 20);
  HyxSurParam position;
  if (roof->GetParam(lamp, position) == HyxSurface::HyxNoSolution)
    std::printf("A lamp at (%g, %g, %g) is not on it.\n", lamp.x, lamp.y, lamp.z);

  position = FindNearestPosition(*roof, lamp);
  const HyxMathPoint nearest = roof->EvalPoint(position);
  std::printf("The nearest point is (%.3f, %.3f, %.3f). ", nearest.x, nearest.y, nearest.z);
  const double angle = roof->EvalNormal(position).AngleTo(lamp - nearest);
  std::printf("The normal there misses the lamp by %.3f degrees.\n", angle / HyxDegreeToRadian);

  const HyxCurve* eaves = roof->ExtractIsoParametricCurve(HyxIsoV, roof->GetStartLimit(), factory);
  const HyxMathPoint onEaves = eaves->EvalPoint(FindNearestPosition(*eaves, lamp));
  std::printf("Of the eaves it is (%.3f, %.3f, %.3f).\n", onEaves.x, onEaves.y, onEaves.z);

  HyxCloseQelContainer(factory);
}
