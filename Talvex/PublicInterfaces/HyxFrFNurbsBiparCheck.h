#pragma once
#include "HyxQelVirtual.h"
#include <optional>

class HyxMathNurbsBipar;

// Checks of the control points of a bipar: activate one or both, run, then read the diagnostics. The bipar is not
// owned, and only read.
class HyxFrFNurbsBiparCheck : public HyxQelVirtual {
public:
  explicit HyxFrFNurbsBiparCheck(const HyxMathNurbsBipar* bipar) : _Bipar(bipar) {}

  // of the absolute value of every coordinate
  void ActivateFiniteDataCheckMode(double bound) { _MaxCoordinate = bound; }
  void ActivateGlobalLengthCheck(double minLength) { _MinLength = minLength; }   // points no farther apart coincide

  int Run();   // 1: a check is active and the bipar is empty; else 0. An active check without a bipar is fatal

  int GetFiniteDataDiagnostic() const { return _FiniteDataDiag; }   // 1: a coordinate is beyond the bound, or no number
  int GetGlobalLengthDiagnostic() const { return _GlobalLengthDiag; }   // degenerate in 0 none, 1 U, 2 V, 3 both

  // 0 open. When the first and the last row of the direction coincide: 1 closed, or -1 degenerate when there is no
  // middle row apart from them. -2 before the global length was checked.
  void GetClosureDiagnostic(int& u, int& v) const { u = _ClosureU, v = _ClosureV; }

private:
  int CheckControlPointsCoordinates();
  int CheckGlobalLength();

  const HyxMathNurbsBipar* _Bipar;
  std::optional<double> _MaxCoordinate, _MinLength;   // set for the active checks
  int _FiniteDataDiag = 0, _GlobalLengthDiag = 0;
  int _ClosureU = -2, _ClosureV = -2;
};
