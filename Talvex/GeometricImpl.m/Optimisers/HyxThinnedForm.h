#pragma once
#include "HyxDeformationGate.h"
#include <array>
#include <optional>

// A form that loses copies of its knots, as long as a gate accepts the result. Three loops thin forms in this way:
// the general optimiser, and OptimiseContinuities of HyxFrFNurbsMultiForm and of HyxFrFNurbsBipar. The first chooses
// the copies by itself and calls Try. The others leave that to RemoveSome:
//
//   HyxThinnedForm form{HyxWorkForm(original)};
//   while (form.RemoveSome(form.FindCandidates(direction, true), direction, free, tolerance, gate)) {}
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
  // Takes one copy of each of these knots, if the result is accepted. Otherwise, and if an error is raised, the form
  // stays as it was.
  Outcome Try(const std::vector<int>& ranks, int direction, HyxDeformationGate&);
  // Takes some of the candidates out at once: all that cost less than `free`. Without any it is the cheapest one, and
  // then each that costs less than `limit` and lies apart from those chosen before, so that no two change the same
  // control points. Where copies can't go together, fewer go from then on, and only such that lie apart. Answers false
  // if not even the cheapest one can go.
  bool RemoveSome(const std::vector<Candidate>&, int direction, double free, double limit, HyxDeformationGate&);

  std::array<Direction, 2> directions;

private:
  std::vector<int> SelectSome(const std::vector<Candidate>&, int direction, double free, double limit) const;

  std::array<std::optional<size_t>, 2> _MostTogether;   // along each direction, once copies couldn't go together
};
