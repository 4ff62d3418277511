/*
 * Checks the control grid of a surface for coordinates beyond a bound and for directions in which
 * it closes or collapses. Run makes a check only if its limit is set, and stops if the first can't
 * be made. The return value says whether the checks could be made; what they found is in the
 * diagnosis fields.
 */
#include "HyxFrFNurbsBiparCheck.h"
#include "HyxMathNurbsBipar.h"
#include <algorithm>

namespace {

using Check = HyxFrFNurbsBiparCheck;

// How one direction runs through the stored grid.
struct Axis {
  int count, stride;
};

Check::Closure ClosureAlong(Axis along, Axis across, const HyxMathPoint* points, double minLength) {
  const auto coincidesWithFirst = [&](int row) {
    for (int i = 0; i < across.count; ++i) {
      const HyxMathPoint* first = points + i * across.stride;
      // Negated so that a NaN distance counts as apart.
      if (!(first->SquareDistanceTo(first[row * along.stride]) <= minLength * minLength)) return false;
    }
    return true;
  };
  if (!coincidesWithFirst(along.count - 1)) return Check::Open;
  // Once the first and last rows coincide, the middle one tells a loop from a collapse: row 2 of
  // 5. With two rows it is the last row itself, which gives Degenerate.
  return coincidesWithFirst(along.count / 2) ? Check::Degenerate : Check::Closed;
}

}

int HyxFrFNurbsBiparCheck::Run() {
  if (_MaxCoordinate) {
    const int status = CheckControlPointsCoordinates();
    if (status != 0) return status;
  }
  return _MinLength ? CheckGlobalLength() : 0;
}

int HyxFrFNurbsBiparCheck::CheckControlPointsCoordinates() {
  _FiniteDataDiag = 0;
  const HyxMathPoint* points = HyxRequired(_Bipar).GetControlPoints();
  if (!points) return 1;
  const auto isWithin = [bound = *_MaxCoordinate](const HyxMathPoint& p) {
    return std::abs(p.x) <= bound && std::abs(p.y) <= bound && std::abs(p.z) <= bound;
  };
  // A NaN coordinate fails the bound and is reported too.
  _FiniteDataDiag = !std::all_of(points, points + _Bipar->GetNumberOfCPsU() * _Bipar->GetNumberOfCPsV(), isWithin);
  return 0;
}

int HyxFrFNurbsBiparCheck::CheckGlobalLength() {
  const HyxMathPoint* points = HyxRequired(_Bipar).GetControlPoints();
  _GlobalLengthDiag = 0;
  if (!points || !_Bipar->GetKnotVectorU() || !_Bipar->GetKnotVectorV()) return 1;
  const Axis v = {_Bipar->GetNumberOfCPsV(), 1};
  const Axis u = {_Bipar->GetNumberOfCPsU(), v.count};
  _ClosureU = ClosureAlong(u, v, points, *_MinLength);
  _ClosureV = ClosureAlong(v, u, points, *_MinLength);
  _GlobalLengthDiag = (_ClosureU == Degenerate ? DegenerateInU : 0) + (_ClosureV == Degenerate ? DegenerateInV : 0);
  return 0;
}
