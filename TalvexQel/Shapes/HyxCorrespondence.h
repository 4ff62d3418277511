#pragma once
#include "HyxCurveMatch.h"
#include <vector>

// Parameters of two curves that belong together: first[i] of the one, and second[i] of the other. Those of the first
// curve rise strictly; those of the second one rise or fall strictly.
struct HyxCouples {
  std::vector<double> first, second;

  short GetOrientation() const { return second.front() < second.back() ? 1 : -1; }
};

// Finds out how two curves correspond between their limits. The ends of the limits belong together, in the order in
// which the curves run; every other point belongs to the nearest one on the other curve, however far that is.
//
// Two couples, the ends, say that parameters correspond linearly, within the resolution. Otherwise there are so many
// that a straight line between two of them stays within the resolution, as far as 81 couples, and 8 more for each knot
// at which that line would bend, can do that. The answer is none when the nearest points don't run along the second
// curve in one sense.
std::optional<HyxCouples> HyxFindCorrespondence(const HyxLimitedShape& first, const HyxLimitedShape& second,
                                                double resolution);
