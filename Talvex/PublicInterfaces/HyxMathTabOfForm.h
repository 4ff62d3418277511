#pragma once
#include "HyxMathPoint.h"
#include <vector>

class HyxKnotVector;
class HyxTolerance;

// A grid of control points that grows by rows, up to a fixed capacity. A row holds one point of each form; rows count
// from 0. Arrays of layout 1 run row after row, those of layout 2 form after form. Going beyond the capacity is fatal.
class HyxMathTabOfForm {
public:
  HyxMathTabOfForm(int rowCapacity, int formCount, unsigned char isRational);   // no row yet
  virtual ~HyxMathTabOfForm() = default;

  int GetNumberOfRows() const { return static_cast<int>(_Points.size()) / _NumberOfForms; }
  int GetNumberOfForms() const { return _NumberOfForms; }
  unsigned char IsRational() const { return _IsRational; }

  // 0; another layout only sets the count
  int SetControlPointsAndWeights(int layout, const HyxMathPoint*, const double* weights, int rowCount);
  void GetControlPoints(int layout, HyxMathPoint*) const;   // another layout writes nothing
  void GetWeights(int layout, double*) const;               // another layout counts as 2; all 1 unless rational
  void InsertRows(int row, int count);                      // before this row, which may be the one after the last

private:
  size_t Position(int layout, size_t stored) const;

  int _NumberOfForms, _RowCapacity;
  bool _IsRational;
  std::vector<HyxMathPoint> _Points;   // in layout 1
  std::vector<double> _Weights;
};

// Inserts knots as HyxMathNurbsMultiForm::MultipleKnotInsertion does at the oldest level, with the same errors, into a
// grid that has a row for each control point of the knot vector. That vector stays as it is: the new one goes to the
// three results, whose arrays have room for its knots and the requested ones. Answers 0, or 0x80004005 with nothing
// written when the tolerance, the vector or the grid is missing, or when a new knot is nearer to another one than
// `leastGap`.
int MultipleKnotInsertion_MathLoop_ForBipar(const HyxTolerance*, double leastGap, const HyxKnotVector*, int count,
                                            const double* knots, const int* multiplicities, int& newCount,
                                            double* newKnots, int* newMultiplicities, HyxMathTabOfForm*);
