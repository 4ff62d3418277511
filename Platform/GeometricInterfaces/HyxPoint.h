#pragma once
#include "HyxGeometry.h"

class HyxQelQueryManager;

// A point that is an object of a factory: the base of Cartesian points, of points on curves and surfaces, and of macro
// points. Coordinates are in millimetres. For a plain value there is HyxMathPoint.
class HyxPoint : public HyxGeometry {
  HyxDeclareInterface(HyxPoint, HyxGeometry)

  virtual void GetCoord(double& x, double& y, double& z) const = 0;
  virtual double GetX() const = 0;
  virtual double GetY() const = 0;
  virtual double GetZ() const = 0;
  virtual HyxMathPoint GetMathPoint() const = 0;
  virtual void GetMathPoint(HyxMathPoint&) const = 0;

  // Does nothing for any point of this library.
  virtual void PropagateQuery(HyxIQelUnknown* /*origin*/, HyxQelQueryManager&) {}
};
