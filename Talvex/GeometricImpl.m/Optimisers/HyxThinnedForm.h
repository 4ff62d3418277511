#pragma once
#include "HyxDeformationGate.h"
#include <array>
#include <optional>

// A form that loses copies of its knots, as long as a gate accepts the result:
//
//   HyxThinnedForm form{HyxWorkForm(original)};
//   form.Thin(gate, true);
//
// Thin has the newest rules. Those who choose the copies by themselves call FindCandidates and Try instead.
//
// Ranks count from 0 in the knot vector that the form had at first, and a knot keeps its rank while others go.
class HyxThinnedForm : public HyxWorkForm {
public:
  // How copies are taken out: by ChangeKnots, ChangeKnotsBetweenEnds or ReduceKnots.
  enum Way { Changing, ChangingBetweenEnds, Reducing };
  struct Direction {
    HyxKnotsLeft left;
    std::vector<bool> isKept;    // these knots keep all their copies
    int leastMultiplicity = 0;   // no knot is to have fewer copies
    HyxEndOrders ends;
    // Thin begins in this way. Once no copy can go any more, it goes on with Changing, unless a form with weights is to
    // keep the derivatives at its ends: only ChangingBetweenEnds does that.
    Way way = Changing;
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
  // Takes out copies until none can go any more. Without `usesWeights` the choice sees a rational form as one that has
  // no weights. Answers the status of the gate, and ends as soon as that isn't 0.
  int Thin(HyxDeformationGate&, bool usesWeights);

  // The cheapest come first. Without `usesWeights` a rational form counts as one that has no weights.
  std::vector<Candidate> FindCandidates(int direction, bool usesWeights) const;
  // How many copies can go before the ends have too few control points for their derivatives.
  int CountSparePoints(int direction) const;
  // Takes one copy of each, if the result is accepted. Otherwise, and if an error is raised, the form stays as it was.
  Outcome Try(std::span<const Candidate>, int direction, HyxDeformationGate&);

  std::array<Direction, 2> directions;

private:
  static constexpr size_t anyNumber = 1 << 30;

  // How many copies each knot keeps for the derivatives at the ends, if these are kept by ChangeKnotsBetweenEnds.
  std::vector<int> CountCopiesAtEnds(int direction) const;
  // Gives each knot a chance, unless it has failed and nothing has changed since. Answers whether any copy has gone.
  bool ThinOnce(HyxDeformationGate&, bool usesWeights);
  // Takes some of the candidates out at once. Answers false if none can go.
  bool RemoveSome(const std::vector<Candidate>&, int direction, HyxDeformationGate&);
  // The cheapest candidate, and all others that cost little and lie apart from those chosen before, so that no two
  // change the same control points.
  std::vector<Candidate> SelectApart(const std::vector<Candidate>&, int direction, double tolerance) const;
  // Leaves out those that stand where the form has moved too far. If that isn't known, it is the dearer half.
  void LeaveOutGuilty(std::vector<Candidate>&, int direction, const HyxDeformationGate&);

  int _StepCount = 0;    // how often copies have gone
  int _RoundStart = 0;   // the step count when ThinOnce has begun
  // Along each direction:
  std::array<std::vector<int>, 2> _FailedAt;   // the step count when a knot couldn't lose a copy, or -1
  std::array<bool, 2> _GoesApart{};            // copies that seemed to cost nothing couldn't go together
  std::array<size_t, 2> _MostTogether{anyNumber, anyNumber};   // fewer once some couldn't go for an unknown reason
};
