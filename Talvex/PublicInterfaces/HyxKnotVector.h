#pragma once
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <span>
#include <vector>

class HyxError;
class HyxMathPolynomX;
class HyxQelStream;

int HyxMAXKnotsCount();   // 10000, unless the debug setting of that name asks for more, up to 32767

// The knots with their repetitions, as the recurrences of B-splines read them; all counts from 0. Control point v acts between values[v] and
// values[v + degree + 1]. Arc a lies between values[firstVertex[a] + degree] and the next one. A periodic vector is unrolled as far as the arcs
// of its first period need: control points from GetNumberOfControlPoints() on are the first ones again.
struct HyxFlatKnots {
  std::vector<double> values;
  std::vector<int> firstVertex;
};

// The knots of a NURBS curve, or of one direction of a NURBS surface: distinct increasing values, each with its multiplicity.
class HyxKnotVector : public HyxQelVirtual {
  HyxDeclareClassPool(HyxKnotVector, 40, hyxqelPoolGEOM)

  // Copies both arrays. Multiplicities go from 1 to degree + 1; at the two ends they are degree + 1, in a periodic vector only equal. Knots are
  // finite, and at least AbsoluteEpsilon apart. Anything else is an input error; an index offset beyond 16 bits is fatal.
  HyxKnotVector(int degree, unsigned char isPeriodic, int knotCount, const double* knots, const int* multiplicities, int indexOffset = 0);
  HyxKnotVector(const HyxKnotVector&) = default;
  HyxKnotVector(HyxKnotVector&&) noexcept = default;
  HyxKnotVector& operator=(const HyxKnotVector&) = default;
  HyxKnotVector& operator=(HyxKnotVector&&) noexcept = default;

  short GetDegree() const { return _Degree; }
  short GetOriginalDegree() const { return _OriginalDegree; }
  unsigned char IsPeriodic() const { return _IsPeriodic; }
  unsigned char IsUniform() const { return _IsUniform; }   // it was made as a uniform one
  short GetNumberOfKnots() const { return static_cast<short>(_Knots.size()); }
  short GetNumberOfArcs() const { return GetNumberOfKnots() - 1; }
  short GetNumberOfControlPoints() const { return _NbControlPoints; }
  const double* GetKnots() const { return _Knots.data(); }
  std::span<const double> Knots() const { return _Knots; }
  std::span<const short> Multiplicities() const { return _Multiplicities; }
  const HyxFlatKnots& GetFlatKnots() const;                         // kept until the vector changes
  short GetIndexOffset() const { return _IndexOffset; }             // the first arc has the number 1 - offset
  short GetRightIndexOffset() const { return _RightIndexOffset; }   // arcs appended since it was made
  void SetIndexOffset(int offset) { _IndexOffset = static_cast<short>(offset); }

  // A stream holds equal vectors once.
  int GetStreamSortingKey(HyxQelStream&) const;                         // above 0, and the same for equal ones
  int HasCommonStreamData(const HyxKnotVector*, HyxQelStream&) const;   // equal to the last bit; null is fatal

private:
  short _Degree, _OriginalDegree;
  bool _IsPeriodic, _IsUniform = false;
  short _NbControlPoints;
  short _IndexOffset, _RightIndexOffset = 0;
  std::vector<double> _Knots;
  std::vector<short> _Multiplicities;
  mutable HyxFlatKnots _FlatKnots;
  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();   // not owned
};
