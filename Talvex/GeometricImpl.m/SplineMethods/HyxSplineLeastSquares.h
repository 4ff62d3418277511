#pragma once
#include "HyxBasisIntegrals.h"

// Finds the control points that meet linear equations best, each of which combines a few consecutive ones. A control
// point is a row of `width` numbers, and counts from 0.
//
// Givens rotations take each equation into a triangle. That is the Cholesky factor of the Gram matrix, had without
// forming the matrix, which would square the condition. Time and room grow linearly with the number of points, on a
// periodic spline too.
class HyxSplineLeastSquares {
public:
  // An equation has up to `bandWidth` factors. It may reach beyond the last control point by `overhang`, and goes on
  // with the first ones.
  HyxSplineLeastSquares(int count, int bandWidth, int overhang, int width);

  // Gives a control point its final value. All points are fixed before the first equation is added.
  void Fix(int vertex, std::span<const HyxWideReal> point);
  std::span<const HyxWideReal> GetFixed(int vertex) const {
    return std::span(_points).subspan(vertex * _width, _width);
  }

  // The sum of factors[i] times the control point first + i should be the value; the weight multiplies the squared
  // error. `first` never decreases from one equation to the next.
  void Add(int first, std::span<const HyxWideReal> factors, std::span<const HyxWideReal> value, HyxWideReal weight);

  // Answers the control points row after row, or none if they are not determined or not finite.
  std::vector<HyxWideReal> Solve() &&;

private:
  // A row of the triangle is a band, from its own control point on, and a tail: the factors of the border, then the
  // value. The border is the first control points, which the overhang uses again. They are eliminated last, so their
  // own rows have only a tail.
  HyxWideReal* Band(int vertex) { return &_triangle[vertex * _equation.size()]; }
  HyxWideReal* Tail(int vertex) { return Band(vertex) + _bandWidth; }
  void SolveFor(int vertex);

  int _count, _bandWidth, _border;
  size_t _width;
  std::vector<HyxWideReal> _equation, _triangle, _points;
  std::vector<bool> _isFixed;
};
