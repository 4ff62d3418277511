#pragma once
#include "HyxKnotVector.h"
#include <optional>

// What a working form of NURBS geometry holds about one parameter: a multi-form has one direction, a bipar two. Its own
// knot vector has the index offset 0, so that arcs count from 1; the offset of the geometry that it comes from, and
// that it becomes, stands beside it.
struct HyxNurbsDirection {
  enum LimitState {
    Unlimited,
    Limited,
    OutsideLimits   // a piece that lies outside the limits of its whole, and has none of its own
  };

  const HyxKnotVector* KnotVectorOrNull() const { return _KnotVector ? &*_KnotVector : nullptr; }
  const HyxKnotVector& RequiredKnotVector() const { return HyxRequired(KnotVectorOrNull()); }
  int PointCount() const { return _KnotVector ? _KnotVector->GetNumberOfControlPoints() : 0; }

  void TakeKnotsAndOffset(HyxKnotVector&&) noexcept;
  // the default tolerance means the vector's own
  HyxKnotVector KnotsWithOffset(const HyxTolerance& = HyxGetDefaultTolerance()) const;

  bool HasLimits() const { return _IsLimited == Limited; }
  bool HasLimitsBeyondSeam() const;                  // it is periodic, and they leave the period of its knots
  void GetLimits(double& low, double& high) const;   // the end knots when it isn't limited; 0 without knots
  void SetLimits(double low, double high) { _Limits[0] = low, _Limits[1] = high, _IsLimited = Limited; }

  std::optional<HyxKnotVector> _KnotVector;
  int _IndexOffset = 0;
  int _IsLimited = Unlimited;
  double _Limits[2] = {};   // global parameters, without meaning while unlimited
};
