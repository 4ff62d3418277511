#pragma once
#include "HyxKnotVector.h"
#include <optional>
#include <span>

// What a multi-form or a bipar holds about one of its parameters: the knots, the index offset and the limits. A
// multi-form has one direction, a bipar two. The knot vector in here has the index offset 0, so that arcs count from 1.
// The offset that came with the source, and that new geometry will get, stands beside it.
struct HyxNurbsDirection {
  enum LimitState {
    Unlimited,
    Limited,
    OutsideLimits   // a piece that lies outside the limits of its whole, and has none of its own
  };

  const HyxKnotVector* KnotVectorOrNull() const { return _KnotVector ? &*_KnotVector : nullptr; }
  const HyxKnotVector& RequiredKnotVector() const { return HyxRequired(KnotVectorOrNull()); }
  int PointCount() const { return _KnotVector ? _KnotVector->GetNumberOfControlPoints() : 0; }

  // Takes the vector, and moves its index offset into _IndexOffset.
  void TakeKnotsAndOffset(HyxKnotVector&&) noexcept;
  // A copy of the knots that carries the index offset again. Passing the default tolerance means the vector's own.
  HyxKnotVector KnotsWithOffset(const HyxTolerance& = HyxGetDefaultTolerance()) const;

  // Gives each knot a new value. Multiplicities stay, and limits keep their places on their arcs. Other values than
  // knots are fatal, and those that a knot vector refuses raise its errors; then nothing has changed.
  void MoveKnots(std::span<const double> knots);

  bool HasLimits() const { return _IsLimited == Limited; }
  // Whether the knots are periodic, and the limits reach beyond them by more than ParametricEpsilon.
  bool HasLimitsBeyondSeam() const;
  // An unlimited direction gives its first and last knot, or 0 and 0 if it has no knots.
  void GetLimits(double& low, double& high) const;
  void SetLimits(double low, double high) {
    _Limits[0] = low;
    _Limits[1] = high;
    _IsLimited = Limited;
  }

  std::optional<HyxKnotVector> _KnotVector;
  int _IndexOffset = 0;
  int _IsLimited = Unlimited;   // a LimitState
  double _Limits[2] = {};       // global parameters, without meaning while unlimited
};
