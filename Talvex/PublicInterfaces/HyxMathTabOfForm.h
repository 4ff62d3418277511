#pragma once
#include "HyxMathPoint.h"
#include <vector>

class HyxKnotVector;
class HyxTolerance;

// A grid of control points that grows by rows, up to a fixed capacity. A row holds one point of each form, and rows
// count from 0. Going beyond the capacity is fatal.
class HyxMathTabOfForm {
public:
  // The order of the points or weights in an array of the caller.
  enum Layout { RowAfterRow = 1, FormAfterForm = 2 };

  // The grid starts without rows. A negative capacity, or a count of forms below 1, is fatal.
  HyxMathTabOfForm(int rowCapacity, int formCount, unsigned char isRational);
  virtual ~HyxMathTabOfForm() = default;

  int GetNumberOfRows() const { return static_cast<int>(_Points.size()) / _NumberOfForms; }
  int GetNumberOfForms() const { return _NumberOfForms; }
  unsigned char IsRational() const { return _IsRational; }

  // Replaces all rows by copies of these, and always answers 0. The weights are read only if the grid is rational. With
  // a number that is no Layout, nothing is copied and only the number of rows changes.
  int SetControlPointsAndWeights(int layout, const HyxMathPoint* points, const double* weights, int rowCount);
  // Copies all points into the caller's array. With a number that is no Layout, nothing is written.
  void GetControlPoints(int layout, HyxMathPoint* points) const;
  // Copies all weights into the caller's array; they are 1 if the grid is not rational. A number that is no Layout
  // counts as FormAfterForm.
  void GetWeights(int layout, double* weights) const;
  // Inserts rows of points at the origin, with the weight 1, before a row. Passing GetNumberOfRows() appends them.
  void InsertRows(int row, int count);

private:
  size_t Position(int layout, size_t stored) const;

  int _NumberOfForms, _RowCapacity;
  bool _IsRational;
  std::vector<HyxMathPoint> _Points;   // row after row
  std::vector<double> _Weights;
};

// Inserts knots into a grid that has a row for each control point of the knot vector. The rules and errors are those of
// HyxMathNurbsMultiForm::MultipleKnotInsertion at the oldest level. The knot vector stays as it is: the new knots go to
// `newCount`, `newKnots` and `newMultiplicities`, whose arrays need room for the old knots and the requested ones.
//
// The answer is S_OK (0). It is E_FAIL, and nothing is written, if the tolerance, the vector or the grid is null, or if
// a new knot is nearer to another one than `leastGap`.
int MultipleKnotInsertion_MathLoop_ForBipar(const HyxTolerance*, double leastGap, const HyxKnotVector*, int count,
                                            const double* knots, const int* multiplicities, int& newCount,
                                            double* newKnots, int* newMultiplicities, HyxMathTabOfForm*);
