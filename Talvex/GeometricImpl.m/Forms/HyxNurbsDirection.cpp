/*
 * Looks after the knots of one parametric direction together with its index offset and limits. The
 * offset is kept beside the vector, whose own offset is set to 0, and is put back only in the copy
 * that KnotsWithOffset makes. When the knots move, existing limits move with them in proportion.
 */
#include "HyxNurbsDirection.h"
#include <algorithm>
#include <cmath>

namespace {

// The parameter that lies between the new knots as t lies between the old ones.
double Moved(double t, std::span<const double> from, std::span<const double> to, bool isPeriodic) {
  const double period = from.back() - from.front();
  const bool isBeyondKnots = t < from.front() || t > from.back();
  // Whole periods are taken off first and added again in the new length. Periodic knots 0, 1, 4
  // that become 0, 2, 4 move t = 5 like this: one turn leaves 1, which maps to 2, and adding 4
  // gives 6. Without a period, a t outside is extrapolated from the nearest arc.
  const double turns = isPeriodic && isBeyondKnots ? std::floor((t - from.front()) / period) : 0;
  const double inPeriod = t - turns * period;
  const size_t end = std::upper_bound(from.begin() + 1, from.end() - 1, inPeriod) - from.begin();
  const double share = (inPeriod - from[end - 1]) / (from[end] - from[end - 1]);
  return std::lerp(to[end - 1], to[end], share) + turns * (to.back() - to.front());
}

}

void HyxNurbsDirection::TakeKnotsAndOffset(HyxKnotVector&& knots) noexcept {
  _IndexOffset = knots.GetIndexOffset();
  _KnotVector = std::move(knots);
  _KnotVector->SetIndexOffset(0);
}

HyxKnotVector HyxNurbsDirection::KnotsWithOffset(const HyxTolerance& tolerance) const {
  HyxKnotVector copy(RequiredKnotVector(), 1, 0, tolerance);
  copy.SetIndexOffset(_IndexOffset);
  return copy;
}

void HyxNurbsDirection::MoveKnots(std::span<const double> knots) {
  const HyxKnotVector& old = RequiredKnotVector();
  if (knots.size() != old.Knots().size()) HyxQelnull();
  // The old knots must be copied before the vector is overwritten, because the limits are measured
  // against them afterwards.
  const std::vector<double> from(old.Knots().begin(), old.Knots().end());
  const std::vector<int> multiplicities(old.Multiplicities().begin(), old.Multiplicities().end());
  _KnotVector->SetNonUniformKnotVector(old.GetDegree(), old.IsPeriodic(), static_cast<int>(knots.size()), knots.data(),
                                       multiplicities.data());
  if (!HasLimits()) return;
  for (double& limit : _Limits) limit = Moved(limit, from, _KnotVector->Knots(), _KnotVector->IsPeriodic());
}

bool HyxNurbsDirection::HasLimitsBeyondSeam() const {
  if (!HasLimits() || !_KnotVector || !_KnotVector->IsPeriodic()) return false;
  const double epsilon = _KnotVector->GetTolerance().ParametricEpsilon();
  const auto [low, high] = std::minmax(_Limits[0], _Limits[1]);
  return low < _KnotVector->Knots().front() - epsilon || high > _KnotVector->Knots().back() + epsilon;
}

void HyxNurbsDirection::GetLimits(double& low, double& high) const {
  if (_IsLimited) {
    low = _Limits[0];
    high = _Limits[1];
  } else {
    low = _KnotVector ? _KnotVector->Knots().front() : 0;
    high = _KnotVector ? _KnotVector->Knots().back() : 0;
  }
}
