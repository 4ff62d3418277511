/*
 * Derives each coordinate from GetMathPoint, so that all the getters agree on one position; the
 * setters take their values and drop them without an error, which leaves the point as it was.
 */
#pragma once
#include "HyxCartesianPoint.h"
#include "HyxViewOf.h"

// The view of a point of any kind.
class HyxCartesianPointTmp : public HyxViewOf<HyxPoint> {
  HyxDeclareView(HyxCartesianPoint, HyxViewOf)

  HYX_MOVED(GetMathPoint)
  void GetCoord(double& x, double& y, double& z) const {
    const HyxMathPoint point = GetMathPoint();
    x = point.x;
    y = point.y;
    z = point.z;
  }
  double GetX() const { return GetMathPoint().x; }
  double GetY() const { return GetMathPoint().y; }
  double GetZ() const { return GetMathPoint().z; }
  void SetCoord(double /*x*/, double /*y*/, double /*z*/) {}
  void SetX(double) {}
  void SetY(double) {}
  void SetZ(double) {}
};
