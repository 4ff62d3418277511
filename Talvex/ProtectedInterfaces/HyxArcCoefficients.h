#pragma once
#include "HyxKnotVector.h"
#include "HyxMathPoint.h"
#include <vector>

struct HyxMathBox;
struct HyxMathTransformation;

// Neighbouring rows, or columns, of a grid of control points. They count from 0, and after the last one of the grid
// comes the first again.
struct HyxGridRange {
  // The rows that act on an arc, which counts from 1.
  static HyxGridRange OfArc(const HyxKnotVector&, int arc);

  int first, size, gridSize;
};

// Turns the coefficients of an arc into those of its Bezier basis: the start of the arc, then its end, is inserted
// until it has the multiplicity of the degree. u[0] to u[2 degree + 1] are the repeated knots around the arc. It calls
// blend(first, ratio, target): of two neighbouring coefficients, from `first` on, `target` moves to the ratio between
// them.
void HyxBlendToBezier(const double* u, int degree, auto blend) {
  const double start = u[degree], end = u[degree + 1];
  for (int step = 1; step < degree; ++step) {
    for (int i = 0; i < degree - step; ++i) blend(i, (start - u[i + step]) / (u[i + degree + 1] - u[i + step]), i);
  }
  for (int step = 1; step < degree; ++step) {
    for (int i = degree; i > step; --i) blend(i - 1, (end - start) / (u[i + degree + 1 - step] - start), i);
  }
}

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
  // Turns Bezier coefficients into those of the piece from `low` to `high`, where the whole arc goes from 0 to 1.
  void Restrict(Direction, double low, double high);
  // Turns the coefficients of the B-splines into those of the powers of the local parameter.
  void ToPowers(Direction, const HyxKnotVector&, int arc);

  int GetRowCount() const { return static_cast<int>(_rows); }
  int GetColumnCount() const { return static_cast<int>(_columns); }
  // The coefficients of one axis, row after row.
  const double* operator[](int axis) const { return _values.data() + axis * Size(); }
  // Moves the curves, or the surface. The coefficients must not be those of powers.
  void Move(const HyxMathTransformation&);
  // The box around the points that the coefficients stand for, widened by the margin.
  HyxMathBox GetBox(double margin = 0) const;

private:
  size_t Size() const { return _rows * _columns; }
  void ForEachLine(Direction, auto change);
  // Neighbours are numbered in that direction. Of the two from `first` on, `target` is moved to the ratio between them.
  void Blend(Direction, int first, double ratio, int target);

  size_t _rows, _columns;
  int _axes;   // that are not the same everywhere: without weights, the last one is
  std::vector<double> _values;
};

// Whether the control points of an arc, counted from 1, differ from its Bezier points: the vector has several arcs, and
// a knot of this one has a multiplicity below the degree. A vector of several arcs that is not periodic raises
// HyxTalvexInputError::InvalidInputValueBeetweenI for an arc that it doesn't have.
bool HyxNeedsBezierPoints(const HyxKnotVector&, int arc);
