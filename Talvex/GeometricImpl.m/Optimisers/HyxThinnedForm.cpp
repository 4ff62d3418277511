#include "HyxThinnedForm.h"
#include <algorithm>

namespace {

// The knots around those that were chosen to lose a copy. If one of them lost a copy too, it would change the same
// control points.
class Surroundings {
public:
  explicit Surroundings(const HyxKnotVector& knots)
      : _Degree(knots.GetDegree()), _Multiplicities(knots.Multiplicities()), _IsInside(knots.GetNumberOfKnots()) {
    for (int knot = 0; knot < knots.GetNumberOfKnots(); ++knot)
      _KnotOfCopy.insert(_KnotOfCopy.end(), _Multiplicities[knot], knot);
  }

  bool Contain(int knot) const { return _IsInside[knot]; }

  void AddThoseOf(int knot) {
    const ptrdiff_t copy = std::ranges::lower_bound(_KnotOfCopy, knot) - _KnotOfCopy.begin();
    const ptrdiff_t left = copy - (2 * _Degree + 1 - _Multiplicities[knot]), right = copy + _Degree;
    int first = 0, last = static_cast<int>(std::ssize(_IsInside)) - 1;
    // The knot at either border lies outside if only its outermost copy is reached.
    if (left >= 0) first = _KnotOfCopy[left] + (_KnotOfCopy[left + 1] != _KnotOfCopy[left]);
    if (right < std::ssize(_KnotOfCopy)) last = _KnotOfCopy[right] - (_Multiplicities[_KnotOfCopy[right]] == 1);
    std::fill(_IsInside.begin() + first, _IsInside.begin() + last + 1, true);
  }

private:
  const int _Degree;
  const std::span<const short> _Multiplicities;
  std::vector<int> _KnotOfCopy;
  std::vector<bool> _IsInside;
};

}

HyxThinnedForm::HyxThinnedForm(HyxWorkForm form) : HyxWorkForm(std::move(form)) {
  for (int d = 0; d < CountDirections(); ++d) {
    directions[d].left = HyxKnotsLeft(KnotsAlong(d));
    directions[d].isKept.assign(directions[d].left.knots.size(), false);
  }
}

void HyxThinnedForm::Keep(const std::vector<int>& ranks, int direction) {
  std::vector<bool>& isKept = directions[direction].isKept;
  for (const int rank : ranks)
    if (rank >= 0 && rank < std::ssize(isKept)) isKept[rank] = true;
}

std::vector<HyxThinnedForm::Candidate> HyxThinnedForm::FindCandidates(int d, bool usesWeights) const {
  const Direction& direction = directions[d];
  if (direction.isDone || CountSparePoints(d) <= 0) return {};
  std::vector<int> ranks;
  for (int rank = 0; rank < std::ssize(direction.left.knots); ++rank)
    if (direction.left.multiplicities[rank] > 0) ranks.push_back(rank);
  std::vector<bool> mayGo;
  for (size_t i = 1; i + 1 < ranks.size(); ++i) {
    const int multiplicity = direction.left.multiplicities[ranks[i]];
    mayGo.push_back(multiplicity > direction.leastMultiplicity && !direction.isKept[ranks[i]]);
  }
  const std::vector<double> weights = KnotWeights(d, mayGo, usesWeights);
  std::vector<Candidate> candidates;
  for (size_t i = 0; i < weights.size(); ++i)
    if (std::isfinite(weights[i])) candidates.push_back({ranks[i + 1], static_cast<int>(i) + 1, weights[i]});
  std::ranges::stable_sort(candidates, {}, &Candidate::weight);
  return candidates;
}

int HyxThinnedForm::CountSparePoints(int d) const {
  const HyxEndOrders& ends = directions[d].ends;
  return KnotsAlong(d).GetNumberOfControlPoints() - (ends.left + ends.right + 2);
}

HyxThinnedForm::Outcome HyxThinnedForm::Try(const std::vector<int>& ranks, int d, HyxDeformationGate& gate) {
  Direction& direction = directions[d];
  HyxKnotsLeft left = direction.left;
  for (const int rank : ranks) --left.multiplicities[rank];
  HyxWorkForm trial(*this);
  Outcome outcome = Dropped;
  HyxError* error = HyxErrorRaisedBy([&] {
    if (direction.onlyReduces) trial.ReduceKnots(left, d);
    else trial.ChangeKnots(left, d, direction.ends);
    if (gate.Accepts(trial)) outcome = Taken;
  });
  if (error) outcome = Impossible;
  HyxError::Flush(error);
  if (outcome != Taken) return outcome;
  HyxWorkForm::operator=(std::move(trial));
  direction.left = std::move(left);
  return Taken;
}

bool HyxThinnedForm::RemoveSome(const std::vector<Candidate>& candidates, int d, double free, double limit,
                                HyxDeformationGate& gate) {
  for (;;) {
    const std::vector<int> ranks = SelectSome(candidates, d, free, limit);
    if (ranks.empty()) return false;
    if (Try(ranks, d, gate) == Taken) return true;
    if (ranks.size() == 1) return false;
    _MostTogether[d] = ranks.size() / 2;
  }
}

std::vector<int> HyxThinnedForm::SelectSome(const std::vector<Candidate>& candidates, int d, double free,
                                            double limit) const {
  const size_t spareCount = std::max(CountSparePoints(d), 0);
  const size_t most = std::min(_MostTogether[d].value_or(spareCount), spareCount);
  std::vector<int> ranks;
  if (!_MostTogether[d]) {
    for (const Candidate& candidate : candidates)
      if (candidate.weight < free && ranks.size() < most) ranks.push_back(candidate.rank);
    if (!ranks.empty()) return ranks;
  }

  Surroundings surroundings(KnotsAlong(d));
  for (const auto& [rank, position, weight] : candidates) {
    if (ranks.size() >= most || !(ranks.empty() || weight < limit)) break;
    if (surroundings.Contain(position)) continue;
    ranks.push_back(rank);
    surroundings.AddThoseOf(position);
  }
  return ranks;
}
