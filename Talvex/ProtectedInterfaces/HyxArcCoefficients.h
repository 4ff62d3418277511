#pragma once
#include "HyxKnotVector.h"
#include "HyxMathPoint.h"
#include <vector>

struct HyxMathBox;

// Neighbouring rows, or columns, of a grid of control points; from 0. After the last one of the grid comes the first.
struct HyxGridRange {
  static HyxGridRange OfArc(const HyxKnotVector&, int arc);   // those that act on it

  int first, size, gridSize;
};

// The coefficients of one arc of some curves (a column for each) or of one patch of a surface, for x w, y w, z w and w.
// They start as those of the B-splines, and are brought to other bases one direction at a time. Arcs count from 1, and
// are not checked.
class HyxArcCoefficients {
public:
  enum Direction { AlongU, AlongV };   // down the columns, along the rows
  static constexpr int weightAxis = 3;

  // The grid is stored row after row. Without weights each counts as 1.
  HyxArcCoefficients(const HyxMathPoint*, const double* weights, HyxGridRange rows, HyxGridRange columns);

  void ToBezier(Direction, const HyxKnotVector&, int arc);
  // Bezier coefficients become those of a piece: the arc goes from 0 to 1
  void Restrict(Direction, double low, double high);
  void ToPowers(Direction, const HyxKnotVector&, int arc);   // of the local parameter

  const double* operator[](int axis) const { return _values.data() + axis * Size(); }   // row after row
  void GetBox(double margin, HyxMathBox&) const;   // of the points that they stand for

private:
  size_t Size() const { return _rows * _columns; }
  void ForEachLine(Direction, auto change);

  size_t _rows, _columns;
  std::vector<double> _values;
};

// Whether a knot of the arc has a multiplicity below the degree, in a vector of several arcs. An open one refuses an
// arc that it doesn't have.
bool HyxNeedsBezierPoints(const HyxKnotVector&, int arc);
