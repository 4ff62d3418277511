// Between global parameters and positions on the arcs of a knot vector. Without one there is only arc 1, and local is
// global.
#pragma once
#include "HyxKnotVector.h"
#include "HyxParamData.h"
#include <cmath>

inline double HyxGlobalParam(const HyxKnotVector* knots, const HyxParamData& position) {
  double global = position.local;
  if (knots) knots->ConvertLocalToGlobalParameter(position.local, position.index, global);
  return global;
}

inline HyxParamData HyxLocalPosition(const HyxKnotVector* knots, double global) {
  HyxParamData position{global, 1};
  if (knots) knots->ConvertGlobalToLocalParameter(global, position.local, position.index);
  return position;
}

// The ends of a range, so that it neither begins within epsilon of the end of an arc nor ends that near the start of
// one.
inline HyxParamRange<HyxParamData> HyxLocalEnds(const HyxKnotVector* knots, const HyxParamRange<double>& range,
                                                double epsilon) {
  HyxParamData low = HyxLocalPosition(knots, range.low), high = HyxLocalPosition(knots, range.high);
  // an arc number is no index of a knot: there are offsets and periods
  const auto startOf = [&](int arc) { return HyxGlobalParam(knots, {0, arc}); };
  if (low.index < high.index && std::abs(range.low - startOf(low.index + 1)) < epsilon) low = {0, low.index + 1};
  if (low.index < high.index && std::abs(high.local) < epsilon)
    high = {startOf(high.index) - startOf(high.index - 1), high.index - 1};
  return {low, high};
}
