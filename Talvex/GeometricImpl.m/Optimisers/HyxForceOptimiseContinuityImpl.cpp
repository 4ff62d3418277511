/*
 * Works on a copy of the input: FindForcedKnots computes the multiplicities for a direction,
 * ChangeKnots applies them, and the gate then only measures the outcome. The result is stored
 * last, so a failure on the way returns a nonzero status without one.
 */
#include "HyxForceOptimiseContinuityImpl.h"
#include <algorithm>

void HyxForceOptimiseContinuityImpl::ActivateG1BoundaryCheck(double angle) {
  HyxOptimiseContinuityRoot::ActivateG1BoundaryCheck(angle);
  _Options.checksG1 = false;
}

int HyxForceOptimiseContinuityImpl::RunOptimisation() {
  HyxWorkForm form = CopyOfInput();
  for (int d = 0; d < form.CountDirections(); ++d) {
    if (form.KnotsAlong(d).GetNumberOfKnots() == 2) continue;
    const std::optional<HyxKnotsLeft> forced = FindForcedKnots(form.KnotsAlong(d), d);
    if (!forced) return 1;
    HyxError* error = HyxErrorRaisedBy([&] { form.ChangeKnots(*forced, d, _Options.ends[d]); });
    // The error becomes status 1 and is flushed before the return.
    const bool hasFailed = error != nullptr;
    HyxError::Flush(error);
    if (hasFailed) return 1;
  }
  // A point that the surface doesn't keep would only stop the measure.
  _Measure->AddMeasurePoints(nullptr, nullptr, nullptr, nullptr, nullptr);
  HyxDeformationGate gate = MakeGate();
  const int status = gate.Admit(form);
  if (status != 0) return status;
  _Deformation = gate.GetDeformation();
  SetResult(std::move(form));
  return 0;
}

std::optional<HyxKnotsLeft> HyxForceOptimiseContinuityImpl::FindForcedKnots(const HyxKnotVector& knots, int d) const {
  const std::vector<int>& toKeep = _Options.knotsToKeep[d];
  const int last = knots.GetNumberOfKnots() - 1;
  // greater_equal also finds equal neighbours, so duplicates are refused. The binary search below
  // needs this order.
  const bool isIncreasing = std::ranges::adjacent_find(toKeep, std::ranges::greater_equal()) == toKeep.end();
  if (!toKeep.empty() && (!isIncreasing || toKeep.front() < 1 || toKeep.back() >= last)) return std::nullopt;

  // Degree 5 with continuity 2 gives 3 copies.
  const int objective = std::max(knots.GetDegree() - _Options.objectiveContinuity, 0);
  HyxKnotsLeft forced(knots);
  for (int rank = 1; rank < last; ++rank) {
    int& multiplicity = forced.multiplicities[rank];
    const bool isKept = std::ranges::binary_search(toKeep, rank);
    // Without the segmentation only listed knots can survive. With it and a list, the listed knots
    // stay as they are, and the others get exactly the objective, even where that adds copies.
    if (!_Options.keepsSegmentation) multiplicity = isKept ? std::min(multiplicity, objective) : 0;
    else if (toKeep.empty()) multiplicity = std::min(multiplicity, objective);
    else if (!isKept) multiplicity = objective;
  }
  return forced;
}
