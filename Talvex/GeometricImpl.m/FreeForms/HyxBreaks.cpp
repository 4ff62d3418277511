/*
 * Finds the inner knots at which a form has to be cut to reach a continuity. The multiplicity
 * decides first; where it promises just the wanted continuity, an analysis can test the geometry
 * for one derivative more. If no knot qualifies, a cut can be forced, at the middle knot or, for a
 * single arc, at its midpoint.
 */
#include "HyxBreaks.h"
#include <numeric>

HyxBreaks HyxBreaksBelow(int continuity, const HyxKnotVector& knots) {
  HyxBreaks breaks;
  for (int index = 1; index < knots.GetNumberOfArcs(); ++index)
    if (HyxContinuityAt(knots, index) < continuity) breaks.Add(knots, index);
  return breaks;
}

HyxCutStatus HyxCheckForcedCut(const HyxKnotVector& knots, const HyxTolerance& tolerance) {
  if (knots.GetNumberOfArcs() > 1) return HyxCutDone;
  const double length = knots.Knots().back() - knots.Knots().front();
  // With an epsilon of 0.001 the least length is 0.002. An arc of 0.001 is too short itself, while
  // one of 0.003 is long enough but has halves of 0.0015.
  const double least = 2 * tolerance.AbsoluteEpsilon();
  if (length < least) return HyxArcTooShort;
  return length / 2 < least ? HyxHalfArcTooShort : HyxCutDone;
}

std::optional<double> HyxForcedCut(const HyxKnotVector& knots, int continuity) {
  const int arcCount = knots.GetNumberOfArcs();
  if (arcCount == 1) return std::midpoint(knots.Knots().front(), knots.Knots().back());
  if (HyxBreaksBelow(continuity, knots).Count() > 0) return std::nullopt;
  // With 5 arcs this is knot 2, the same choice that HyxFindBreaks makes when forced.
  return knots.Knots()[arcCount / 2];
}

void HyxSetAnalysisMode(HyxNurbsInternalContinuity& analysis, int mode, int continuity, int samplesPerArc,
                        const double* c1, const double* c2) {
  using Analysis = HyxNurbsInternalContinuity;
  enum Mode { Mixed = 1, Geometric = 2, Parametric = 3 };
  // An analysis tests two derivatives at most. With the order 0 it settles nothing by the multiplicity, and tests both.
  const int next = continuity < 2 ? continuity + 1 : 0;
  switch (mode) {
    case Mixed:
      analysis.SetContinuityParameters(Analysis::ParametricTests, next, samplesPerArc, c1, c2);
      analysis.SetC1MixteMode();
      break;
    case Geometric: analysis.SetContinuityParameters(Analysis::GeometricTests, next, samplesPerArc, c1, c2); break;
    case Parametric:
      analysis.SetContinuityParameters(Analysis::ParametricTests, continuity, samplesPerArc, c1, c2);
      break;
    default: analysis.SetContinuityParameters(Analysis::MultiplicityOnly, continuity, samplesPerArc, c1, c2);
  }
}

int HyxFindBreaks(const HyxKnotVector& knots, int continuity, HyxNurbsInternalContinuity* analysis, int direction,
                  bool isForced, HyxBreaks& breaks) {
  for (int index = 1; index < knots.GetNumberOfArcs(); ++index) {
    const int promised = HyxContinuityAt(knots, index);
    bool isBreak = promised < continuity;
    // For degree 3, a knot of multiplicity 2 promises 1. If the continuity asked for is 1, the
    // analysis decides, and a negative answer for the second derivative makes the knot a break.
    if (analysis && promised == continuity) {
      analysis->SetIsopareToAnalyse(direction, index);
      if (const int failure = analysis->Run()) return failure;
      isBreak = (continuity == 0 ? analysis->GetC1Continuity() : analysis->GetC2Continuity()) < 0;
    }
    if (isBreak) breaks.Add(knots, index);
  }
  if (isForced && breaks.Count() == 0 && knots.GetNumberOfArcs() > 1) breaks.Add(knots, knots.GetNumberOfArcs() / 2);
  return 0;
}
