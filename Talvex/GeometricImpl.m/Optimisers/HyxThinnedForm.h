#pragma once
#include "HyxNurbsMaxDistance.h"
#include "HyxWorkForm.h"
#include <array>
#include <functional>

// A form that loses copies of its knots, as long as somebody accepts the result. Three loops thin forms in this way:
// the general optimiser, and OptimiseContinuities of HyxFrFNurbsMultiForm and of HyxFrFNurbsBipar. Each chooses in its
// own way which copies go together, and when to end:
//
//   HyxThinnedForm form(*this);
//   form.Keep(ranksToKeep, direction);
//   const auto isNear = [&](HyxWorkForm& trial) { return limit.Accepts(trial); };
//   for (;;) {
//     const std::vector<HyxThinnedForm::Candidate> candidates = form.FindCandidates(direction, true);
//     const std::vector<int> ranks = form.SelectSeparate(candidates, direction, free, tolerance);
//     if (ranks.empty() || form.Try(ranks, direction, isNear) != HyxThinnedForm::Taken) break;
//   }
//
// Ranks count from 0 in the knot vector that the form had at first, and a knot keeps its rank while others go.
class HyxThinnedForm : public HyxWorkForm {
public:
  struct Direction {
    HyxKnotsLeft left;
    std::vector<bool> isKept;    // these knots keep all their copies
    int leastMultiplicity = 0;   // no knot is to have fewer copies
    HyxEndOrders ends;
    bool onlyReduces = false;   // chooses ReduceKnots over ChangeKnots
    bool isDone = false;        // there are no more candidates
  };
  // A copy of a knot that may go.
  struct Candidate {
    int rank;
    int position;    // in the present knot vector, from 0
    double weight;   // estimates how far the form would move
  };
  enum Outcome {
    Taken,
    Dropped,     // not accepted
    Impossible   // the form can't have these knots
  };

  HyxThinnedForm(HyxWorkForm);

  // Keeps all copies of these knots. Ranks that don't exist are ignored.
  void Keep(const std::vector<int>& ranks, int direction);

  // The cheapest come first. Without `usesWeights` a rational form counts as one that has no weights.
  std::vector<Candidate> FindCandidates(int direction, bool usesWeights) const;
  // How many copies can go before the ends have too few control points for their derivatives.
  int CountSparePoints(int direction) const;
  // Chooses, as OptimiseContinuities does, which of the candidates go together: all that cost less than `free`. Without
  // any it is the cheapest one, and then each that costs less than `limit` and lies apart from those chosen before, so
  // that no two change the same control points. There is always at least one, unless there are no candidates.
  std::vector<int> SelectSeparate(const std::vector<Candidate>&, int direction, double free, double limit) const;

  // Takes one copy of each of these knots, if the result has positive weights and is accepted. Otherwise, and if an
  // error is raised, the form stays as it was.
  Outcome Try(const std::vector<int>& ranks, int direction, const std::function<bool(HyxWorkForm&)>& isAccepted);

  std::array<Direction, 2> directions;
};

// How far OptimiseContinuities lets a form move from the original, which is not owned and must not change meanwhile.
class HyxDeformationLimit {
public:
  // The factor is that of HyxNurbsMaxDistance. Without weights the original is cut into as many pieces in each arc, and
  // no control point of them may move farther than the tolerance, whose sign doesn't matter.
  HyxDeformationLimit(auto& original, double tolerance, int factor)
      : _Measure(&original, !original.IsRational()), _Tolerance(std::abs(tolerance)), _Factor(factor) {
    _Measure.SetMaximumDeviation(_Tolerance, 0);
  }

  bool Accepts(HyxWorkForm&);
  // How far the form lies from the original that was accepted last, or 0; and the share of the tolerance.
  double GetDeformation() const { return _Deformation; }
  double GetRatio() const { return _Deformation == 0 ? 0 : _Deformation / _Tolerance; }

private:
  HyxNurbsMaxDistance _Measure;
  const double _Tolerance;
  const int _Factor;
  double _Deformation = 0;
};
