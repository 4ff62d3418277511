#pragma once
#include "HyxMathPoint.h"
#include <span>

class HyxMathFunctionXY;

// Where control points lie in space. Without functions they are points in space themselves. With functions they are the
// parameters (u, v) of a surface, in x and y, and lie at (x(u, v), y(u, v), z(u, v)).
class HyxControlPointSupport {
public:
  HyxControlPointSupport() = default;
  // The functions are not owned. A null one is fatal once a point is asked for.
  HyxControlPointSupport(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z)
      : _hasFunctions(true), _x(x), _y(y), _z(z) {}

  bool IsComplete() const { return !_hasFunctions || (_x && _y && _z); }
  HyxMathPoint PlaceOf(const HyxMathPoint& point) const { return _hasFunctions ? Eval(point) : point; }
  // The length of the polygon between the places of one or more control points.
  double MeasureLength(std::span<const HyxMathPoint>) const;

private:
  HyxMathPoint Eval(const HyxMathPoint&) const;

  bool _hasFunctions = false;
  const HyxMathFunctionXY *_x = nullptr, *_y = nullptr, *_z = nullptr;
};
