/*
 * Removes knot copies in greedy batches. SelectBatch asks the form for candidates, CountBatch
 * decides how many of the cheapest fit, and Run offers them to the form and adapts to the outcome.
 * What a refusal teaches goes into the next round through _FailedSize, which both directions
 * share, and _IsDone. Refused batches shrink down to one copy, whose refusal closes its direction,
 * so the loop ends.
 */
#include "HyxBatchThinning.h"
#include <algorithm>

namespace {

// A batch may add up to this many tolerances, since the estimates are larger than the deformation.
constexpr double reach = 10;

}

int HyxBatchThinning::Run() {
  for (Candidates batch = SelectBatch(); !batch.empty(); batch = SelectBatch()) {
    const HyxThinnedForm::Outcome outcome = _Form.Try(batch, _Direction, _Gate);
    if (_Gate.GetStatus() != 0) break;
    if (outcome == HyxThinnedForm::Taken) {
      // With OfNeighbours the limit stays even after a success.
      if (_Sum == OfAll) _FailedSize.reset();
    } else if (outcome == HyxThinnedForm::Dropped && batch.size() > 1) {
      _FailedSize = static_cast<int>(batch.size());
    } else {
      _IsDone[_Direction] = true;
    }
  }
  return _Gate.GetStatus();
}

// The direction with the larger batch comes first. Without any batch the cheapest copy is tried alone.
HyxBatchThinning::Candidates HyxBatchThinning::SelectBatch() {
  std::array<Candidates, 2> candidates;
  std::array<size_t, 2> counts{};
  for (int d = 0; d < _Form.CountDirections(); ++d) {
    if (_IsDone[d]) continue;
    candidates[d] = _Form.FindCandidates(d, _UsesWeights);
    counts[d] = CountBatch(d, candidates[d]);
  }
  const auto& [u, v] = candidates;
  if (u.empty() && v.empty()) return {};
  // Equal batches that aren't empty keep the direction of the round before.
  if (counts[0] != counts[1]) {
    _Direction = counts[0] > counts[1] ? 0 : 1;
  } else if (counts[0] == 0) {
    const bool prefersU = v.empty() || (!u.empty() && u.front().weight < v.front().weight);
    _Direction = prefersU ? 0 : 1;
    counts[_Direction] = 1;
  }
  candidates[_Direction].resize(counts[_Direction]);
  return candidates[_Direction];
}

size_t HyxBatchThinning::CountBatch(int d, const Candidates& candidates) const {
  constexpr double nextShare = 0.74;
  size_t most = std::min<size_t>(candidates.size(), std::max(_Form.CountSparePoints(d), 0));
  if (_FailedSize) {
    // Both rules give less than a failed size of 2 or more: 5 becomes 2 by halving or 4 by the
    // share (3.7 + 0.5, cut off), and 2 becomes 1 either way.
    const int limit = _Sum == OfAll ? *_FailedSize / 2 : static_cast<int>(nextShare * *_FailedSize + 0.5);
    most = std::min<size_t>(most, limit);
  }
  const double allowed = reach * _Gate.GetTolerance();
  const HyxKnotVector& knots = _Form.KnotsAlong(d);
  const int last = knots.GetNumberOfKnots() - 1;
  double sum = 0;
  std::vector<double> sums(knots.GetNumberOfKnots());   // at each knot, of those that act there
  for (size_t count = 0; count < most; ++count) {
    const auto& [rank, position, weight] = candidates[count];
    if (_Sum == OfAll) {
      sum += weight;
      // Written as a negation so that a weight that isn't a number ends the batch too.
      if (!(sum < allowed)) return count;
      continue;
    }
    // A single cubic knot has width 3, so at position 5 it adds to the sums of knots 2 to 8.
    const int width = knots.GetDegree() + 1 - knots.Multiplicities()[position];
    const auto first = sums.begin() + std::max(position - width, 0);
    const auto end = sums.begin() + std::min(position + width, last) + 1;
    if (!(*std::max_element(first, end) + weight < allowed)) return count;
    std::for_each(first, end, [&](double& atKnot) { atKnot += weight; });
  }
  return most;
}
