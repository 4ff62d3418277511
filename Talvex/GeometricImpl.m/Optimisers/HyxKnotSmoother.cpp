/*
 * Looks for a smoother replacement of one inner knot: fewer copies in place, or two knots at equal
 * distances on either side. The constructor turns the curves into Bezier arcs, ArcsAt cuts out the
 * two that meet at the knot, and FindHalfWidth tries replacements on copies of this pair, which a
 * gate judges.
 */
#include "HyxKnotSmoother.h"
#include "HyxDeformationGate.h"
#include <algorithm>

namespace {

constexpr int piecesPerArc = 2;

HyxFrFNurbsMultiForm BezierArcs(HyxFrFNurbsMultiForm curves) {
  const HyxKnotVector* knots = curves.GetKnotVector();
  const double ends[] = {knots->Knots().front(), knots->Knots().back()};
  if (knots->IsPeriodic()) curves.ActiveSplit(ends, 0);
  // Fetched again, since the split may have changed the knots.
  knots = curves.GetKnotVector();
  std::vector<unsigned> increments;
  // A single inner knot of a cubic gets 2 more copies. An end with 4 copies would give -1, hence
  // the floor of 0.
  for (const short multiplicity : knots->Multiplicities())
    increments.push_back(std::max(knots->GetDegree() - multiplicity, 0));
  curves.IncreaseMultiplicities(increments.data());
  return curves;
}

}

HyxKnotSmoother::HyxKnotSmoother(const HyxFrFNurbsMultiForm& curves, int multiplicity, double tolerance,
                                 const Support& support)
    : _Arcs(BezierArcs(curves)), _Multiplicity(multiplicity), _Tolerance(tolerance), _Support(support) {}

// The rank must be that of an inner knot, since the knots before and after it are read too.
HyxFrFNurbsMultiForm HyxKnotSmoother::ArcsAt(int rank) const {
  const HyxKnotVector& all = *_Arcs.GetKnotVector();
  const int degree = all.GetDegree();
  const int multiplicities[] = {degree + 1, all.Multiplicities()[rank], degree + 1};
  const HyxKnotVector knots(degree, 0, 3, all.GetKnots() + rank - 1, multiplicities);
  // The points are interleaved by form, so the index of the first vertex is multiplied by the
  // number of forms.
  const int start = all.GetFlatKnots().firstVertex[rank - 1] * _Arcs.GetNumberOfForms();
  const double* const weights = _Arcs.GetWeights();
  HyxFrFNurbsMultiForm arcs;
  arcs.SetSoftwareConfiguration(_Arcs.GetSoftwareConfiguration());
  const HyxTolerance* tolerance;
  _Arcs.GetTolerance(tolerance);
  arcs.Set(_Arcs.GetControlPoints() + start, _Arcs.IsRational(), &knots, _Arcs.GetDimension(), _Arcs.GetNumberOfForms(),
           weights ? weights + start : nullptr, tolerance);
  return arcs;
}

std::optional<double> HyxKnotSmoother::FindHalfWidth(int rank) const {
  HyxFrFNurbsMultiForm arcs = ArcsAt(rank);
  HyxNurbsMaxDistance measure(&arcs, 1);
  const auto& [x, y, z] = _Support;
  if (x) measure.SetSupportEquations(x.get(), y.get(), z.get());
  HyxDeformationGate gate(
      measure, {.tolerance = _Tolerance / 2, .factor = piecesPerArc, .deformedArcsOnly = true, .resetsInitial = true});

  const unsigned copies = arcs.GetKnotVector()->Multiplicities()[1];
  HyxWorkForm reduced(arcs);
  // The difference is unsigned, so _Multiplicity mustn't exceed the copies.
  const unsigned spareCopies[] = {0, copies - _Multiplicity, 0};
  reduced.Curves()->ReduceMultiplicities(spareCopies);
  if (gate.Accepts(reduced)) return 0;

  const auto knots = arcs.GetKnotVector()->Knots();
  const HyxTolerance& tolerance = arcs.GetKnotVector()->GetTolerance();
  const double leastGap = 4 * std::max(tolerance.KnotEpsilon(knots[0]), tolerance.KnotEpsilon(knots[2]));
  const double leastStep = std::max(leastGap, 10 * _Tolerance);
  std::optional<double> found;
  // Bisects for the widest gap that passes: arcs of lengths 3 and 6 start with high 1 and width
  // 0.5, followed by 0.75 if accepted or 0.25 if refused. With a third as the limit, an arc keeps
  // a third free even if both its ends are smoothed.
  double low = 0, high = std::min(knots[1] - knots[0], knots[2] - knots[1]) / 3;
  while (high - low > leastStep) {
    const double width = (low + high) / 2;
    const double beside[] = {knots[1] - width, knots[1] + width};
    const int multiplicities[] = {_Multiplicity, _Multiplicity};
    HyxWorkForm smoothed(arcs);
    smoothed.Curves()->MultipleKnotInsertion(beside, multiplicities, 2, 0);
    // The insertion makes five knots of three, and the old one, now at rank 2, loses its copies.
    const unsigned middle[] = {0, 0, copies, 0, 0};
    smoothed.Curves()->ReduceMultiplicities(middle);
    if (gate.Accepts(smoothed)) {
      found = width;
      low = width;
    } else {
      high = width;
    }
  }
  // Stays empty too if high starts within the least step, as then no width is tried.
  return found;
}
