#pragma once
#include "HyxControlPointSupport.h"
#include "HyxMathSetOfPoints.h"
#include <optional>

// Halves a Bezier curve at the middle of its parameters, then each half, and so on. The control polygons of the pieces,
// joined to one, come the nearer to the curve the more levels there are. Their length falls towards that of the curve.
//
//   HyxFrFBezierSubdivision subdivision(&controlPoints);
//   subdivision.SetNbSubd(5);
//   if (subdivision.Run() == 0) length = subdivision.GetNewPolygonLength();
class HyxFrFBezierSubdivision : public HyxQelVirtual {
public:
  enum Status {
    Success = 0,
    NoLevel = 1,   // the number of levels is below 1
    OutOfRange = -1
  };
  static constexpr int MaxDegree = 22;
  // Each level brings the polygon four times nearer to the curve, so that this many leave nothing but rounding.
  static constexpr int MaxLevelCount = 20;

  // The control points of the curve are one more than its degree. They are not owned, and only read. Null is fatal.
  explicit HyxFrFBezierSubdivision(const HyxMathSetOfPoints*);

  // How often the curve is halved, which gives 2^levels pieces. It is 1 unless it is set.
  void SetNbSubd(int levels) { _NbSubd = levels; }

  // Answers a Status: OutOfRange for no control points, a degree above MaxDegree, or more than MaxLevelCount levels.
  // Only a success gives results. Those of an earlier run are gone in any case.
  int Run();

  // Hands the joined polygon out, as a new set that the caller deletes. Neighbouring pieces share a point, so it has
  // 2^levels * degree + 1 of them. A second call answers null, until there is another run.
  HyxMathSetOfPoints* GetCrltPtAfterSudb();

  // Both answer the length of the whole joined polygon, also after it was handed out. Without a result they are fatal.
  // The second one answers -1 if i or j is above the number of points, and doesn't use them otherwise.
  double GetNewPolygonLength() const;
  double GetNewPolygonLengthBetween2pts(int i, int j) const;

  // What Run does, for points and a result in other arrays: it answers the same Status, and changes `halved` only with
  // a success.
  static int Halve(std::span<const HyxMathPoint> points, int levels, std::vector<HyxMathPoint>& halved);

protected:
  // From the next run on, the control points are parameters of a surface, and lengths are measured in space.
  // HyxControlPointSupport tells how. A null function is fatal in Run.
  void SetSupportEquations(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z) {
    _Support = {x, y, z};
  }

private:
  const HyxMathSetOfPoints* _InputPoints;
  int _NbSubd = 1;
  HyxControlPointSupport _Support;
  std::optional<HyxMathSetOfPoints> _Result;   // until it is handed out
  std::optional<double> _Length;
  int _PointCount = 0;
};
