#pragma once
#include "HyxThinnedForm.h"

// Thins a form by the rules of older configurations (see HyxOptimiseContinuityRoot::FollowsOldRules). The cheapest
// copies go together, as many as their estimates allow. A batch that is refused makes the next ones smaller, and a copy
// that is refused alone ends the work along its direction.
class HyxBatchThinning {
public:
  // Which of the estimates in a batch add up: all, or only those of knots that act on the same control points.
  enum Sum { OfAll, OfNeighbours };

  // Without `usesWeights` a rational form counts as one that has no weights.
  HyxBatchThinning(HyxThinnedForm& form, HyxDeformationGate& gate, Sum sum, bool usesWeights)
      : _Form(form), _Gate(gate), _Sum(sum), _UsesWeights(usesWeights) {}

  // Takes out copies until none can go any more. Answers the status of the gate, and ends as soon as that isn't 0.
  int Run();

private:
  using Candidates = std::vector<HyxThinnedForm::Candidate>;

  // Chooses the direction, and the copies that go next. There are none if all is done.
  Candidates SelectBatch();
  size_t CountBatch(int direction, const Candidates&) const;

  HyxThinnedForm& _Form;
  HyxDeformationGate& _Gate;
  const Sum _Sum;
  const bool _UsesWeights;

  int _Direction = 0;
  std::array<bool, 2> _IsDone{};   // along each direction
  std::optional<int> _FailedSize;
};
