#pragma once
#include "../SplineMethods/HyxRefinement.h"

// The knots of two vectors in one list, with the multiplicities of both; 0 where a vector lacks the knot. Knots within
// KnotEpsilon of each other are one, with the value of the first vector.
struct HyxUnitedKnots {
  HyxUnitedKnots(const HyxKnotVector& first, const HyxKnotVector& second);

  // For each arc of the list, whether the vectors differ near it: among the degree + 1 repeated knots to its left, or
  // those to its right.
  std::vector<bool> FindChangedArcs(int degree) const;

  std::vector<double> knots;
  std::vector<int> first, second;
};

// The knots to which two forms are refined to be compared.
struct HyxCommonKnots {
  // How many control points a form has on these knots.
  int CountControlPoints() const;
  // For each control point, a knot in the middle of the part that it shapes.
  std::vector<double> PlacesOfControlPoints() const;
  // The refinement from the knots of a form to these; nothing if they can't hold the form.
  std::optional<HyxRefinement> RefinementOf(const HyxKnotVector&) const;

  int degree;
  std::vector<double> knots;
  std::vector<int> multiplicities;
};
