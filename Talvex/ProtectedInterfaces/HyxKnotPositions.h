// Conversions between global parameters and positions on the arcs of a knot vector. With a null vector there is only
// arc 1, and its local parameter is the global one.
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
  if (!knots) return {global, 1};
  if (!knots->IsPeriodic()) {
    const int arc = knots->SearchArcFromParameter(global);
    return {global - knots->Knots()[arc + knots->GetIndexOffset() - 1], arc};
  }
  HyxParamData position;
  knots->ConvertGlobalToLocalParameter(global, position.local, position.index);
  return position;
}

// The positions of the ends of a range. Where the range covers several arcs, an end within epsilon of a knot moves onto
// that knot, on the inner side, so that the range neither begins nor ends with a sliver of an arc.
inline HyxParamRange<HyxParamData> HyxLocalEnds(const HyxKnotVector* knots, const HyxParamRange<double>& range,
                                                double epsilon) {
  HyxParamData low = HyxLocalPosition(knots, range.low);
  HyxParamData high = HyxLocalPosition(knots, range.high);
  // Because of index offsets and periods, the number of an arc can't serve as an index into the knots.
  const auto startOf = [&](int arc) { return HyxGlobalParam(knots, {0, arc}); };
  if (low.index < high.index && std::abs(range.low - startOf(low.index + 1)) < epsilon) low = {0, low.index + 1};
  if (low.index < high.index && std::abs(high.local) < epsilon)
    high = {startOf(high.index) - startOf(high.index - 1), high.index - 1};
  return {low, high};
}

// Calls action(knot, multiplicity) for each knot inside a range at which one arc ends and the next begins. Those of a
// periodic vector come back in every turn, and its seam is one of them.
template <class Action>
void HyxForEachJoint(const HyxKnotVector& knots, const HyxParamRange<double>& range, Action action) {
  const int first = HyxLocalPosition(&knots, range.low).index;
  const int last = HyxLocalPosition(&knots, range.high).index;
  for (int arc = first + 1; arc <= last; ++arc) {
    const double knot = HyxGlobalParam(&knots, {0, arc});
    const bool isInside = range.low < knot && knot < range.high;
    if (isInside) action(knot, knots.GetKnotMultiplicity(arc + knots.GetIndexOffset()));
  }
}
