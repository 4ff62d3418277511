#include "HyxThinnedForm.h"
#include <algorithm>

namespace {

// A form mostly moves less than estimated, and at high degrees much less. So knots are tried that seem to cost twice
// the tolerance, and together with the cheapest one all those that seem to cost up to twice as much.
constexpr double reach = 2;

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

int HyxThinnedForm::Thin(HyxDeformationGate& gate, bool usesWeights) {
  for (bool hasOtherWay = true; hasOtherWay && gate.GetStatus() == 0;) {
    for (int d = 0; d < CountDirections(); ++d) _FailedAt[d].assign(directions[d].left.knots.size(), -1);
    while (ThinOnce(gate, usesWeights)) {}
    hasOtherWay = false;
    for (Direction& direction : directions) {
      // With weights, ChangeKnots keeps no derivatives.
      if (direction.way == ChangingBetweenEnds && IsRational()) continue;
      hasOtherWay |= std::exchange(direction.way, Changing) != Changing;
    }
  }
  return gate.GetStatus();
}

bool HyxThinnedForm::ThinOnce(HyxDeformationGate& gate, bool usesWeights) {
  _RoundStart = _StepCount;
  for (;;) {
    std::array<std::vector<Candidate>, 2> candidates;
    for (int d = 0; d < CountDirections(); ++d) candidates[d] = FindCandidates(d, usesWeights);
    const auto costAlong = [&](int d) { return candidates[d].empty() ? HUGE_VAL : candidates[d].front().weight; };
    const int cheaper = costAlong(1) < costAlong(0) ? 1 : 0;
    if (candidates[cheaper].empty()) break;
    // The estimates know nothing of points that may slide. So all knots are tried then, whatever they seem to cost.
    const bool isDear = gate.FindsFarPlaces() && !(costAlong(cheaper) <= reach * gate.GetTolerance());
    const bool hasChanged = RemoveSome(candidates[cheaper], cheaper, gate);
    if (gate.GetStatus() != 0) return false;
    if (isDear && !hasChanged) break;
  }
  return _StepCount > _RoundStart;
}

std::vector<HyxThinnedForm::Candidate> HyxThinnedForm::FindCandidates(int d, bool usesWeights) const {
  const Direction& direction = directions[d];
  if (CountSparePoints(d) <= 0) return {};
  std::vector<int> ranks;
  for (int rank = 0; rank < std::ssize(direction.left.knots); ++rank)
    if (direction.left.multiplicities[rank] > 0) ranks.push_back(rank);
  const std::vector<int> copiesAtEnds = CountCopiesAtEnds(d);
  std::vector<bool> mayGo;
  for (size_t i = 1; i + 1 < ranks.size(); ++i) {
    const int least = std::max(direction.leastMultiplicity, copiesAtEnds[ranks[i]]);
    const bool hasFailed = !_FailedAt[d].empty() && _FailedAt[d][ranks[i]] >= _RoundStart;
    mayGo.push_back(direction.left.multiplicities[ranks[i]] > least && !direction.isKept[ranks[i]] && !hasFailed);
  }
  const std::vector<double> weights = KnotWeights(d, mayGo, usesWeights);
  std::vector<Candidate> candidates;
  for (size_t i = 0; i < weights.size(); ++i)
    if (std::isfinite(weights[i])) candidates.push_back({ranks[i + 1], static_cast<int>(i) + 1, weights[i]});
  std::ranges::stable_sort(candidates, {}, &Candidate::weight);
  return candidates;
}

std::vector<int> HyxThinnedForm::CountCopiesAtEnds(int d) const {
  const std::vector<int>& multiplicities = directions[d].left.multiplicities;
  std::vector<int> copies(multiplicities.size());
  if (directions[d].way != ChangingBetweenEnds) return copies;
  const auto keep = [&](int rank, int& rest) {
    const int kept = std::min(rest, multiplicities[rank]);
    copies[rank] = std::max(copies[rank], kept);
    rest -= kept;
  };
  const int last = directions[d].left.CountInner();
  int restLeft = directions[d].ends.left, restRight = directions[d].ends.right;
  for (int rank = 1; rank <= last; ++rank) keep(rank, restLeft);
  for (int rank = last; rank >= 1; --rank) keep(rank, restRight);
  return copies;
}

int HyxThinnedForm::CountSparePoints(int d) const {
  const HyxEndOrders& ends = directions[d].ends;
  return KnotsAlong(d).GetNumberOfControlPoints() - (ends.left + ends.right + 2);
}

bool HyxThinnedForm::RemoveSome(const std::vector<Candidate>& candidates, int d, HyxDeformationGate& gate) {
  if (!_GoesApart[d]) {
    // What costs nothing goes at once. But where points lie close, each knot by itself may only seem to.
    const double free = std::min(gate.GetTolerance() / 100, 1e-9 * KnotsAlong(d).GetTolerance().Scale());
    const auto end = std::ranges::find_if(candidates, [=](const Candidate& one) { return one.weight >= free; });
    const ptrdiff_t most = std::min<ptrdiff_t>(end - candidates.begin(), CountSparePoints(d));
    if (most > 0) {
      if (Try({candidates.data(), static_cast<size_t>(most)}, d, gate) == Taken) return true;
      _GoesApart[d] = true;
    }
  }
  std::vector<Candidate> some = SelectApart(candidates, d, gate.GetTolerance());
  while (gate.GetStatus() == 0 && !some.empty()) {
    if (Try(some, d, gate) == Taken) {
      _MostTogether[d] = std::min(2 * _MostTogether[d], anyNumber);
      return true;
    }
    LeaveOutGuilty(some, d, gate);
  }
  return false;
}

std::vector<HyxThinnedForm::Candidate> HyxThinnedForm::SelectApart(const std::vector<Candidate>& candidates, int d,
                                                                   double tolerance) const {
  const size_t most = std::min<size_t>(std::max(CountSparePoints(d), 0), _MostTogether[d]);
  // With weights the measure is no bound, and may miss what moves when many knots go that seem to cost more.
  const double highest = IsRational() ? reach * tolerance : HUGE_VAL;
  const double limit = std::clamp(reach * candidates.front().weight, tolerance, highest);
  std::vector<Candidate> some;
  Surroundings surroundings(KnotsAlong(d));
  for (const Candidate& candidate : candidates) {
    if (some.size() >= most || !(some.empty() || candidate.weight < limit)) break;
    if (surroundings.Contain(candidate.position)) continue;
    some.push_back(candidate);
    surroundings.AddThoseOf(candidate.position);
  }
  return some;
}

HyxThinnedForm::Outcome HyxThinnedForm::Try(std::span<const Candidate> candidates, int d, HyxDeformationGate& gate) {
  Direction& direction = directions[d];
  HyxKnotsLeft left = direction.left;
  for (const Candidate& candidate : candidates) --left.multiplicities[candidate.rank];
  HyxWorkForm trial(*this);
  bool isAccepted = false;
  HyxError* error = HyxErrorRaisedBy([&] {
    if (direction.way == Reducing) trial.ReduceKnots(left, d);
    else if (direction.way == ChangingBetweenEnds) trial.ChangeKnotsBetweenEnds(left, d, direction.ends);
    else trial.ChangeKnots(left, d, direction.ends);
    isAccepted = gate.Accepts(trial);
  });
  const bool hasFailed = error != nullptr;
  HyxError::Flush(error);
  if (hasFailed) gate.Refuse();
  if (!isAccepted) return hasFailed ? Impossible : Dropped;
  ++_StepCount;
  HyxWorkForm::operator=(std::move(trial));
  direction.left = std::move(left);
  return Taken;
}

void HyxThinnedForm::LeaveOutGuilty(std::vector<Candidate>& some, int d, const HyxDeformationGate& gate) {
  std::vector<int>& failedAt = _FailedAt[d];
  if (gate.GetFarPlaces(d).empty()) {
    if (some.size() == 1) failedAt[some.front().rank] = _StepCount;
    some.resize(some.size() / 2);
    _MostTogether[d] = std::max<size_t>(some.size(), 1);
    return;
  }
  std::vector<Candidate> sorted(some);
  std::ranges::sort(sorted, {}, &Candidate::position);
  const auto knots = KnotsAlong(d).Knots();
  for (const double place : gate.GetFarPlaces(d)) {
    const double position = static_cast<double>(std::ranges::upper_bound(knots, place) - knots.begin()) - 0.5;
    const auto after = std::ranges::lower_bound(sorted, position, {}, &Candidate::position);
    const auto before = after == sorted.begin() ? after : std::prev(after);
    const bool isAfter = after != sorted.end() && after->position - position < position - before->position;
    failedAt[isAfter ? after->rank : before->rank] = _StepCount;
  }
  std::erase_if(some, [&](const Candidate& one) { return failedAt[one.rank] == _StepCount; });
}
