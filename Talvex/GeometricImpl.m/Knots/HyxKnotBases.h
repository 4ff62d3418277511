#pragma once
#include "HyxKnotVector.h"

// The polynomial bases that a knot vector keeps for its arcs, which count from 0 here. Each is computed when it is
// asked for.
class HyxKnotBases {
public:
  enum Origin { AtStart, InMiddle };

  HyxKnotBases(int degree, int arcCount);
  HyxKnotBases(const HyxKnotBases&) = delete;
  ~HyxKnotBases();

  const HyxMathPolynomX* const* OfArc(const HyxKnotVector&, int arc, Origin);
  const HyxMathPolynomX* const* OfAllArcs(const HyxKnotVector&, Origin);
  // The polynomials stay where they are, and are computed anew at the next question.
  void Invalidate(int arc) {
    _isValid[AtStart][arc] = false;
    _isValid[InMiddle][arc] = false;
  }
  void InvalidateAll();
  size_t GetMemoryBytes() const;

private:
  size_t _order;                                   // degree + 1 polynomials for each arc
  std::vector<HyxMathPolynomX*> _polynomials[2];   // owned; null until first needed
  std::vector<bool> _isValid[2];
};
