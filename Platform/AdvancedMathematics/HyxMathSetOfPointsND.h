#pragma once
#include "HyxQelVirtual.h"
#include <utility>
#include <vector>

// Points of any dimension, walked by index from 0. Arrays of callers hold `dimension` doubles a point unless said
// otherwise.
class HyxMathSetOfPointsND : public HyxQelVirtual {
public:
  HyxMathSetOfPointsND(int dimension, int capacity);   // empty; the capacity is a hint
  virtual int IsAKindOf(const char* className) const;

  int GetDimension() const { return _dimension; }
  int GetNumberOfPoints() const { return static_cast<int>(_values.size() / _rowSize); }
  void AddPoint(const double* point);
  void GetPoint(int i, double* out) const;
  void SetPoint(int i, const double* point);
  void RemoveAll() { _values.clear(); }

  int IsPeriodic() const { return _isPeriodic; }   // the last point repeats the first
  void SetPeriodic(int periodic) { _isPeriodic = periodic != 0; }

  // These three keep each vector of a derived set with its point.
  void AutoInvert();       // reverses the order; vectors keep their sense
  void Sort(int column);   // by this coordinate, increasing; equal ones keep their order
  // drops points closer than this to an earlier kept one in this coordinate
  void RemoveMultiplePoints(double tolerance, int column);

  // Parameters by chord length: t[0] = 0, strictly increasing. A chord below 1e-6 of their total counts as that; a
  // total of 0 gives steps of 1.
  void InitializeParameters(double* t) const;
  // Derivatives at the points of the C2 cubic spline through them; coordinate c of point i goes to out[c * n + i]. A
  // periodic set of 4 points or more gives the closed spline; else the ends take the slope of the parabola through the
  // nearest 3 points, 2 points that of their chord, 1 point 0. HyxMathInputError unless t increases strictly.
  void ComputeTangents(const double* t, double* out) const;

protected:
  HyxMathSetOfPointsND(int dimension, int capacity, bool hasVectors);
  void AddRow(const double* point, const double* vector);   // the vector may be null: 0
  const double* GetVectorOf(int i) const;

  std::vector<double> _firstTangent, _lastTangent;   // end slopes given to ComputeTangents; empty: none

private:
  double* GetRow(int i) { return const_cast<double*>(std::as_const(*this).GetRow(i)); }
  const double* GetRow(int i) const;             // the point, then its vector if the set has them
  void KeepRows(const std::vector<int>& rows);   // these, in this order

  int _dimension, _rowSize;
  bool _isPeriodic = false;
  std::vector<double> _values;   // row after row
};

class HyxMathSetOfPointsNDWithVectors : public HyxMathSetOfPointsND {
public:
  HyxMathSetOfPointsNDWithVectors(int dimension, int capacity) : HyxMathSetOfPointsND(dimension, capacity, true) {}
  int IsAKindOf(const char* className) const override;

  void AddPointWithVector(const double* point, const double* vector);
  void GetVector(int i, double* out) const;
};

// ComputeTangents starts and ends with the slopes given here.
class HyxMathSetOfPointsNDTwoTangents : public HyxMathSetOfPointsND {
public:
  using HyxMathSetOfPointsND::HyxMathSetOfPointsND;
  int IsAKindOf(const char* className) const override;

  void SetFirstTangent(const double* tangent);
  void SetLastTangent(const double* tangent);
};
