/*
 * Checks the control points of a surface: whether their coordinates stay within a bound, and
 * whether the grid closes or collapses in either direction. Run makes only the checks whose limit
 * is set. A nonzero status means that data was missing, while the findings go to the diagnosis
 * members.
 */
#include "HyxFrFNurbsBiparCheck.h"
#include "HyxMathNurbsBipar.h"
#include <algorithm>

namespace {

constexpr int Open = 0, Closed = 1, Degenerate = -1;

// How one direction runs through the stored grid.
struct Axis {
  int count, stride;
};

int ClosureAlong(Axis along, Axis across, const HyxMathPoint* points, double minLength) {
  const auto coincidesWithFirst = [&](int row) {
    for (int i = 0; i < across.count; ++i) {
      const HyxMathPoint* first = points + i * across.stride;
      // The negated comparison makes a NaN distance count as apart.
      if (!(first->SquareDistanceTo(first[row * along.stride]) <= minLength * minLength)) return false;
    }
    return true;
  };
  if (!coincidesWithFirst(along.count - 1)) return Open;
  // Of the rows between the ends, only the middle one is tested to tell a collapsed grid from a
  // closed one.
  return coincidesWithFirst(along.count / 2) ? Degenerate : Closed;
}

}

int HyxFrFNurbsBiparCheck::Run() {
  if (_MaxCoordinate)
    if (const int status = CheckControlPointsCoordinates()) return status;
  return _MinLength ? CheckGlobalLength() : 0;
}

int HyxFrFNurbsBiparCheck::CheckControlPointsCoordinates() {
  _FiniteDataDiag = 0;
  const HyxMathPoint* points = HyxRequired(_Bipar).GetControlPoints();
  if (!points) return 1;
  const auto isWithin = [bound = *_MaxCoordinate](const HyxMathPoint& p) {
    return std::abs(p.x) <= bound && std::abs(p.y) <= bound && std::abs(p.z) <= bound;
  };
  _FiniteDataDiag = !std::all_of(points, points + _Bipar->GetNumberOfCPsU() * _Bipar->GetNumberOfCPsV(), isWithin);
  return 0;
}

int HyxFrFNurbsBiparCheck::CheckGlobalLength() {
  const HyxMathPoint* points = HyxRequired(_Bipar).GetControlPoints();
  _GlobalLengthDiag = 0;
  if (!points || !_Bipar->GetKnotVectorU() || !_Bipar->GetKnotVectorV()) return 1;
  // V runs fastest in the grid: with 4 points along V, the point at u = 2, v = 3 has the index 2 *
  // 4 + 3 = 11.
  const Axis v = {_Bipar->GetNumberOfCPsV(), 1}, u = {_Bipar->GetNumberOfCPsU(), v.count};
  _ClosureU = ClosureAlong(u, v, points, *_MinLength);
  _ClosureV = ClosureAlong(v, u, points, *_MinLength);
  // 1 stands for a collapse along U, 2 along V and 3 for both.
  _GlobalLengthDiag = (_ClosureU == Degenerate) + 2 * (_ClosureV == Degenerate);
  return 0;
}
