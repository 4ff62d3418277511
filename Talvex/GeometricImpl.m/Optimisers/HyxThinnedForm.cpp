#include "HyxThinnedForm.h"
#include <algorithm>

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

std::vector<int> HyxThinnedForm::SelectSeparate(const std::vector<Candidate>& candidates, int d, double free,
                                                double limit) const {
  const size_t most = std::max(CountSparePoints(d), 0);
  std::vector<int> ranks;
  for (const Candidate& candidate : candidates)
    if (candidate.weight < free && ranks.size() < most) ranks.push_back(candidate.rank);
  if (!ranks.empty()) return ranks;

  const HyxKnotVector& knots = KnotsAlong(d);
  const auto multiplicities = knots.Multiplicities();
  std::vector<int> repeated;   // the position of each copy's knot
  for (int knot = 0; knot < std::ssize(multiplicities); ++knot)
    repeated.insert(repeated.end(), multiplicities[knot], knot);
  std::vector<bool> isNear(multiplicities.size());
  for (const auto& [rank, position, weight] : candidates) {
    if (ranks.size() >= most || !(ranks.empty() || weight < limit)) break;
    if (isNear[position]) continue;
    ranks.push_back(rank);
    const ptrdiff_t copy = std::ranges::lower_bound(repeated, position) - repeated.begin();
    const ptrdiff_t left = copy - (2 * knots.GetDegree() + 1 - multiplicities[position]);
    const ptrdiff_t right = copy + knots.GetDegree();
    // A knot at the border of the zone lies outside if only its outermost copy is reached.
    const int first = left < 0 ? 0 : repeated[left] + (repeated[left + 1] != repeated[left]);
    const int last = right >= std::ssize(repeated) ? static_cast<int>(std::ssize(isNear)) - 1
                                                   : repeated[right] - (multiplicities[repeated[right]] == 1);
    std::fill(isNear.begin() + first, isNear.begin() + last + 1, true);
  }
  return ranks;
}

HyxThinnedForm::Outcome HyxThinnedForm::Try(const std::vector<int>& ranks, int d,
                                            const std::function<bool(HyxWorkForm&)>& isAccepted) {
  Direction& direction = directions[d];
  HyxKnotsLeft left = direction.left;
  for (const int rank : ranks) --left.multiplicities[rank];
  HyxWorkForm trial(*this);
  Outcome outcome = Dropped;
  HyxError* error = HyxErrorRaisedBy([&] {
    if (direction.onlyReduces) trial.ReduceKnots(left, d);
    else trial.ChangeKnots(left, d, direction.ends);
    if (trial.HasPositiveWeights() && isAccepted(trial)) outcome = Taken;
  });
  if (error) outcome = Impossible;
  HyxError::Flush(error);
  if (outcome != Taken) return outcome;
  HyxWorkForm::operator=(std::move(trial));
  direction.left = std::move(left);
  return Taken;
}

bool HyxDeformationLimit::Accepts(HyxWorkForm& form) {
  const auto choose = [&](auto* deformed) {
    _Measure.SetIsoparametricalMaxDistanceComputation(deformed, _Factor, 0, 0);
  };
  if (form.Surface()) choose(form.Surface());
  else choose(form.Curves());
  if (_Measure.Run() != 0) return false;
  const double distance = _Measure.GetMaxDistance();
  const bool isNear = std::isfinite(distance) && distance <= _Tolerance;
  if (isNear) _Deformation = distance;
  return isNear;
}
