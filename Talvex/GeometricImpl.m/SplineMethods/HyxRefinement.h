#pragma once
#include "HyxPolygons.h"
#include <functional>
#include <optional>

// Two spline spaces over one list of knots, of which the fine one contains the coarse one: no fine multiplicity is
// below the coarse one plus the increase of the degree, unless the coarse one is 0. Both ends have the same
// multiplicity, above 0.
//
// All splines are taken as periodic: a clamped one is the case whose ends have the multiplicity degree + 1, and has the
// same control points.
struct HyxRefinement {
  explicit HyxRefinement(int degree) : degree(degree) {}   // no knots yet
  explicit HyxRefinement(const HyxKnotVector&);            // both spaces are this one

  // The knot vectors of the two spaces. Only these check the knots, and raise if they are not valid, so make the vector
  // before calling Refine or Coarsen.
  HyxKnotVector CoarseKnots(bool isPeriodic, const HyxTolerance&) const;
  HyxKnotVector FineKnots(bool isPeriodic, const HyxTolerance&) const;

  // The same curves in the fine space. Control points that don't change keep every bit.
  HyxPolygons Refine(const HyxPolygonsView& coarse) const;
  // Hands out what Refine answers, so many rows at a time, until `take` answers false. It may change them: each time it
  // gets the same memory.
  void RefineByBlocks(const HyxPolygonsView& coarse, int rowCount, const std::function<bool(HyxPolygons&)>& take) const;

  // The coarse control points whose refinement comes nearest to these, by least squares in homogeneous coordinates;
  // those whose B-spline is in both spaces keep every bit. The two degrees must be equal. Answers nothing if the points
  // are not finite.
  std::optional<HyxPolygons> Coarsen(const HyxPolygonsView& fine) const;
  // Does what Coarsen does, but answers nothing either if a refined point is off by more than this share of the largest
  // one. Weights are judged apart from coordinates, whose size has nothing to do with theirs.
  std::optional<HyxPolygons> CoarsenWithin(double share, const HyxPolygonsView& fine) const;

  int degree;   // the coarse one
  int increase = 0;
  std::vector<double> knots;
  std::vector<int> coarse, fine;   // multiplicities
};
