// A NURBS surface from a grid of points, and the points on it and on its edge that are nearest to a point in space.
#include "HyxTalvex.h"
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

// The equations of a surface are there between Lock and Unlock. A guard unlocks also when an error is raised.
class LockedSurface {
public:
  explicit LockedSurface(const HyxSurface& surface) : _surface(surface) { _surface.Lock(); }
  LockedSurface(const LockedSurface&) = delete;
  ~LockedSurface() { _surface.Unlock(); }

private:
  const HyxSurface& _surface;
};

// Newton's method finds the minimum that lies downhill from its start. So it starts at the nearest of some samples; a
// surface with more bends needs more of them.
HyxSurParam FindNearestSample(const HyxSurface& surface, const HyxMathPoint& point) {
  constexpr int steps = 8;
  const HyxSurLimits limits = surface.GetLimits();
  HyxSurParam nearest = surface.GetStartLimit();
  for (double i = 0; i <= steps; ++i) {
    for (double j = 0; j <= steps; ++j) {
      const HyxSurParam sample(i / steps, j / steps, limits);
      if (point.DistanceTo(surface.EvalPoint(sample)) < point.DistanceTo(surface.EvalPoint(nearest))) nearest = sample;
    }
  }
  return nearest;
}

// Minimises the squared distance, as a function of the global parameters, within the limits of the surface.
HyxSurParam FindNearestPosition(const HyxSurface& surface, const HyxMathPoint& point,
                                HyxSoftwareConfiguration* newest) {
  const LockedSurface lock(surface);
  const HyxMathFunctionXY *x, *y, *z;
  surface.GetGlobalEquation(x, y, z);
  HyxEquationDistancePtSur squaredDistance(newest, x, y, z, surface.GetToleranceObject());
  squaredDistance.SetPoint(point);

  const HyxSurParam low = surface.GetStartLimit();
  const HyxSurParam high = surface.GetEndLimit();
  const HyxSurParam start = FindNearestSample(surface, point);
  double u = start.GetParamU();
  double v = start.GetParamV();
  // Where it doesn't reach the minimum, it answers 1 and still leaves the best position that it met.
  squaredDistance.MinimizeNewton(u, v, HyxMathInterval(low.GetParamU(), high.GetParamU()),
                                 HyxMathInterval(low.GetParamV(), high.GetParamV()), surface.GetToleranceObject(),
                                 newest);
  return surface.CreateParam(u, v);
}

// The distance of a curve from a point, as a function of the curve's global parameter.
class Distance : public HyxMathFunctionX {
public:
  Distance(const HyxCurve& curve, const HyxMathPoint& point) : _curve(curve), _point(point) {}
  using HyxMathFunctionX::Eval;
  const char* IsA() const override { return "Distance"; }
  double Eval(const double& t) const override { return _point.DistanceTo(_curve.EvalPoint(_curve.CreateParam(t))); }
  HyxMathFunctionX* Duplicate() const override { return new Distance(*this); }

private:
  const HyxCurve& _curve;
  const HyxMathPoint _point;
};

// Along a curve, one call searches all that lies within its limits.
HyxCrvParam FindNearestPosition(const HyxCurve& curve, const HyxMathPoint& point, HyxSoftwareConfiguration* newest) {
  const HyxCrvLimits limits = curve.GetLimits();
  HyxMathSetOfPointsND found(/*dimension*/ 1, /*capacity*/ 1);
  const Distance distance(curve, point);
  MinimizeFunctionX(&distance, HyxMathInterval(limits.GetLowParam(), limits.GetHighParam()), HyxMathAttrList(), newest,
                    found);
  double t;
  found.GetPoint(0, &t);
  return curve.CreateParam(t);
}

}

int main() {
  HyxGeoFactory* factory = HyxCreateQelContainer();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxNurbsSurface* roof = CreateRoof(*factory);
  const HyxMathPoint top = roof->EvalPoint(roof->CreateParam(20, 15));
  std::printf("A roof from 5 by 4 control points has its top at (%g, %g, %g).\n", top.x, top.y, top.z);

  // GetParam finds only points that lie on the surface. It does not project.
  const HyxMathPoint lamp(10, 8, 20);
  HyxSurParam position;
  if (roof->GetParam(lamp, position) == HyxSurface::HyxNoSolution)
    std::printf("A lamp at (%g, %g, %g) is not on it.\n", lamp.x, lamp.y, lamp.z);

  position = FindNearestPosition(*roof, lamp, newest.get());
  const HyxMathPoint nearest = roof->EvalPoint(position);
  std::printf("The nearest point is (%.3f, %.3f, %.3f). ", nearest.x, nearest.y, nearest.z);
  const double angle = roof->EvalNormal(position).AngleTo(lamp - nearest);
  std::printf("The normal there misses the lamp by %.3f degrees.\n", angle / HyxDegreeToRadian);

  const HyxCurve* eaves = roof->ExtractIsoParametricCurve(HyxIsoV, roof->GetStartLimit(), factory);
  const HyxMathPoint onEaves = eaves->EvalPoint(FindNearestPosition(*eaves, lamp, newest.get()));
  std::printf("Of the eaves it is (%.3f, %.3f, %.3f).\n", onEaves.x, onEaves.y, onEaves.z);

  HyxCloseQelContainer(factory);
}
