#include "HyxNurbsDirection.h"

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
