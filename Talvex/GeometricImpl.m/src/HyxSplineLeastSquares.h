#pragma once
#include "HyxBasisIntegrals.h"

// Finds the control points on a knot vector that meet linear equations best. A control point is a row of `width` numbers.
//
// Givens rotations take each equation into a triangle. That is the Cholesky factor of the Gram matrix, had without forming the matrix, which would
// square the condition. Time and room grow with the number of arcs, on a periodic vector too.
class HyxSplineLeastSquares {
public:
  HyxSplineLeastSquares(const HyxKnotVector&, int width);   // the knot vector must outlive it

  // Before the first equation.
  void Fix(int vertex, std::span<const HyxWideReal> point);
  std::span<const HyxWideReal> GetFixed(int vertex) const { return std::span(_points).subspan(vertex * _width, _width); }

  // The sum of factors[i] times the arc's control point i should be the value; the weight multiplies the squared error. Arcs come in order.
  void Add(int arc, std::span<const HyxWideReal> factors, std::span<const HyxWideReal> value, HyxWideReal weight);

  std::vector<HyxWideReal> Solve() &&;   // row after row; none when they are not determined or not finite

private:
  // A row of the triangle is a band, from its own control point on, and a tail: the factors of the border, then the value. The border is the first
  // control points of a periodic vector, which its last arcs use again. They are eliminated last, so their own rows have only a tail.
  HyxWideReal* Band(int vertex) { return &_triangle[vertex * _equation.size()]; }
  HyxWideReal* Tail(int vertex) { return Band(vertex) + _bandWidth; }
  void SolveFor(int vertex);

  const std::vector<int>& _firstVertex;
  int _count, _bandWidth, _border;
  size_t _width;
  std::vector<HyxWideReal> _equation, _triangle, _points;
  std::vector<bool> _isFixed;
};
