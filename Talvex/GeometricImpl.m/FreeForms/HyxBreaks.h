#pragma once
#include "HyxKnotVector.h"
#include "HyxNurbsInternalContinuity.h"
#include <optional>

// Inner knots of one direction, at which a form is cut into pieces. Knots count from 0, each of them once.
struct HyxBreaks {
  void Add(const HyxKnotVector& knots, int index) {
    values.push_back(knots.Knots()[index]);
    indices.push_back(index);
  }
  int Count() const { return static_cast<int>(values.size()); }

  std::vector<double> values;
  std::vector<int> indices;
};

// The number of continuous derivatives that the multiplicity of a knot promises.
inline int HyxContinuityAt(const HyxKnotVector& knots, int index) {
  return knots.GetDegree() - knots.Multiplicities()[index];
}

// The inner knots whose multiplicity promises less than this continuity.
HyxBreaks HyxBreaksBelow(int continuity, const HyxKnotVector&);

// Whether a piece with these knots only touches the limits of its whole. Cutting leaves such a piece unlimited.
inline bool HyxIsBesideLimits(const HyxKnotVector& piece, double low, double high) {
  return piece.Knots().back() <= low || piece.Knots().front() >= high;
}

// Cutting a form into pieces of a continuity, where knots that promise just that may be tested. The conversions of
// curves and of surfaces answer these numbers.
enum HyxCutStatus {
  HyxCutDone = 0,
  HyxArcTooShort = 1,      // a single arc that is to be cut is no longer than an epsilon
  HyxHalfArcTooShort = 2   // or its halves are not
};

// Whether the knots can be cut somewhere, even if nothing calls for it.
HyxCutStatus HyxCheckForcedCut(const HyxKnotVector&, const HyxTolerance&);
// The knot that must get the multiplicity of the degree so that there is a cut; nothing if there is one already.
std::optional<double> HyxForcedCut(const HyxKnotVector&, int continuity);

// Chooses the tests of an analysis by the number that clients pass for it.
void HyxSetAnalysisMode(HyxNurbsInternalContinuity&, int mode, int continuity, int samplesPerArc, const double* c1,
                        const double* c2);

// Finds the knots below the continuity. With an analysis, those that promise just this continuity are tested for the
// next one. With `isForced` the middle knot is taken if there is no other. The answer is 0, or that of an analysis that
// has failed.
int HyxFindBreaks(const HyxKnotVector&, int continuity, HyxNurbsInternalContinuity*, int direction, bool isForced,
                  HyxBreaks&);
