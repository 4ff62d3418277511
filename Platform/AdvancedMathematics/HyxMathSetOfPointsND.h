#pragma once
#include "HyxQelVirtual.h"
#include <utility>
#include <vector>

// A list of points that all have the same number of coordinates, the dimension. Points and coordinates count from 0. A
// point is given and taken as an array of `dimension` doubles, which is copied. A null array, or a position outside the
// list, raises HyxFatalError.
class HyxMathSetOfPointsND : public HyxQelVirtual {
public:
  // An empty list. The dimension is 1 at least; the capacity is only a hint.
  HyxMathSetOfPointsND(int dimension, int capacity);
  virtual int IsAKindOf(const char* className) const;

  int GetDimension() const { return _dimension; }
  int GetNumberOfPoints() const { return static_cast<int>(_values.size() / _rowSize); }
  void AddPoint(const double* point);
  void GetPoint(int i, double* out) const;
  void SetPoint(int i, const double* point);
  void RemoveAll() { _values.clear(); }

  // In a periodic list the last point repeats the first. The caller adds that point: SetPeriodic only sets the mark.
  int IsPeriodic() const { return _isPeriodic; }
  void SetPeriodic(int periodic) { _isPeriodic = periodic != 0; }

  // AutoInvert, Sort and RemoveMultiplePoints keep each vector of a HyxMathSetOfPointsNDWithVectors with its point.

  // Reverses the order of the points. Vectors keep their sense; end tangents change ends and keep their sense too.
  void AutoInvert();
  // Sorts the points by the coordinate `column`, increasing. Equal ones keep their order.
  void Sort(int column);
  // Removes each point whose coordinate `column` is closer than the tolerance to that of an earlier point that stays.
  void RemoveMultiplePoints(double tolerance, int column);

  // Writes one parameter for each point, by chord length: t[0] is 0, and each next one adds the distance to the next
  // point. They always increase strictly: a chord counts as 1e-6 of the total length at least, and when all points are
  // equal the steps are 1.
  void InitializeParameters(double* t) const;
  // Writes the first derivatives of the C2 cubic spline that passes through point i at the parameter t[i]. With n
  // points, coordinate c of the derivative at point i goes to out[c * n + i]: first all x, then all y, and so on.
  // Parameters that don't increase strictly raise HyxMathInputError.
  //
  // A periodic list of 4 points or more gives a closed spline. Otherwise each end takes the slope of the parabola
  // through the nearest 3 points; 2 points take the slope of their chord, and a single point 0.
  void ComputeTangents(const double* t, double* out) const;

protected:
  HyxMathSetOfPointsND(int dimension, int capacity, bool hasVectors);
  void AddRow(const double* point, const double* vector);   // a null vector stands for zeros
  const double* GetVectorOf(int i) const;

  std::vector<double> _firstTangent, _lastTangent;   // the end slopes for ComputeTangents; empty when not given

private:
  double* GetRow(int i) { return const_cast<double*>(std::as_const(*this).GetRow(i)); }
  const double* GetRow(int i) const;             // the point, then its vector if the set has them
  void KeepRows(const std::vector<int>& rows);   // keeps only these, in this order

  int _dimension, _rowSize;
  bool _isPeriodic = false;
  std::vector<double> _values;   // row after row
};

// A list in which each point has a vector of the same dimension. A point added with AddPoint has the null vector.
class HyxMathSetOfPointsNDWithVectors : public HyxMathSetOfPointsND {
public:
  HyxMathSetOfPointsNDWithVectors(int dimension, int capacity) : HyxMathSetOfPointsND(dimension, capacity, true) {}
  int IsAKindOf(const char* className) const override;

  void AddPointWithVector(const double* point, const double* vector);
  void GetVector(int i, double* out) const;
};

// A list whose ComputeTangents begins and ends with the derivatives that are set here. An end without one takes its
// usual slope. With either of them set, the spline is not closed, even when the list is periodic.
class HyxMathSetOfPointsNDTwoTangents : public HyxMathSetOfPointsND {
public:
  using HyxMathSetOfPointsND::HyxMathSetOfPointsND;
  int IsAKindOf(const char* className) const override;

  void SetFirstTangent(const double* tangent);
  void SetLastTangent(const double* tangent);
};
