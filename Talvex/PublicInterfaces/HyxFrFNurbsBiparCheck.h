#pragma once
#include "HyxQelVirtual.h"
#include <optional>

class HyxMathNurbsBipar;

// Checks of the control points of a bipar: activate one or both, run, then read the diagnostics. The bipar is not
// owned, and only read.
class HyxFrFNurbsBiparCheck : public HyxQelVirtual {
public:
  // How the first and the last row of control points lie to each other in one direction.
  enum Closure {
    NotChecked = -2,
    Degenerate = -1,   // they coincide, and the middle row with them
    Open = 0,          // they don't coincide
    Closed = 1         // they coincide, and the middle row lies apart
  };

  // The bits of GetGlobalLengthDiagnostic.
  enum Degeneracy { DegenerateInU = 1, DegenerateInV = 2 };

  explicit HyxFrFNurbsBiparCheck(const HyxMathNurbsBipar* bipar) : _Bipar(bipar) {}

  // Run will check that no coordinate of a control point has an absolute value above the bound.
  void ActivateFiniteDataCheckMode(double bound) { _MaxCoordinate = bound; }
  // Run will find the Closure of both directions. Points that are no farther apart than `minLength` coincide.
  void ActivateGlobalLengthCheck(double minLength) { _MinLength = minLength; }

  // Runs the active checks and answers 0, whatever they find. If a check is active, an empty bipar gives the answer 1,
  // and a null bipar is fatal.
  int Run();

  // Answers 1 if Run has found a coordinate that is beyond the bound or is not a number, else 0.
  int GetFiniteDataDiagnostic() const { return _FiniteDataDiag; }
  // Answers the sum of the Degeneracy bits that Run has found, which is 0 if no direction is degenerate.
  int GetGlobalLengthDiagnostic() const { return _GlobalLengthDiag; }
  // Gives the Closure of each direction, which is NotChecked until Run has checked the global length.
  void GetClosureDiagnostic(int& u, int& v) const {
    u = _ClosureU;
    v = _ClosureV;
  }

private:
  int CheckControlPointsCoordinates();
  int CheckGlobalLength();

  const HyxMathNurbsBipar* _Bipar;
  std::optional<double> _MaxCoordinate, _MinLength;   // set for the active checks
  int _FiniteDataDiag = 0, _GlobalLengthDiag = 0;
  int _ClosureU = NotChecked, _ClosureV = NotChecked;
};
