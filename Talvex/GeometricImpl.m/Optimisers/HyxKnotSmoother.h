#pragma once
#include "HyxFrFNurbsMultiForm.h"
#include <array>
#include <memory>
#include <optional>

class HyxMathFunctionXY;

// Tries what becomes of curves when an inner knot with too many copies makes way for two smoother ones, one on each
// side and equally far from it. It looks at the two arcs at that knot only.
class HyxKnotSmoother {
public:
  using Support = std::array<std::shared_ptr<HyxMathFunctionXY>, 3>;

  // The new knots get the multiplicity, which is at least 1. Curves in a plane may lie on a support, as its three
  // coordinates.
  HyxKnotSmoother(const HyxFrFNurbsMultiForm&, int multiplicity, double tolerance, const Support&);

  // Answers the largest distance at which the knots may stand, up to a third of the shorter arc. It is 0 if the knot
  // can simply lose its spare copies, and there is none if the curves would move by more than half of the tolerance.
  // The rank counts from 0.
  std::optional<double> FindHalfWidth(int rank) const;

private:
  HyxFrFNurbsMultiForm ArcsAt(int rank) const;

  HyxFrFNurbsMultiForm _Arcs;   // the curves as Bezier arcs
  const int _Multiplicity;
  const double _Tolerance;
  const Support _Support;
};
