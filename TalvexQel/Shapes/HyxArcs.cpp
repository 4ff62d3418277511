#include "HyxArcs.h"
#include "HyxGeometryQel.h"
#include "HyxKnotPositions.h"

void HyxArcs::Check(int arc) const {
  if (!Has(arc)) HyxGeometryQel::ThrowErrorOnArcNumber(First(), Last());
}

HyxRange HyxArcs::LocalRangeOf(int arc) const {
  const auto [low, high] = ToLocal(range);
  return {arc == low.index ? low.local : 0, arc == high.index ? high.local : LengthOf(arc)};
}

double HyxArcs::ToGlobal(const HyxParamData& position) const { return HyxGlobalParam(knots, position); }
HyxParamData HyxArcs::ToLocal(double global) const { return HyxLocalPosition(knots, global); }
HyxParamRange<HyxParamData> HyxArcs::ToLocal(const HyxRange& global) const { return HyxLocalEnds(knots, global, knots ? knots->GetTolerance().AbsoluteEpsilon() : 0); }

HyxParamData HyxArcs::ToLocalWithin(double global, const HyxRange& within) const {
  const auto [low, high] = ToLocal(within);
  return std::min(std::max(ToLocal(global), low), high);
}

std::optional<HyxRange> HyxArcs::PartOf(const HyxRange& other, double tolerance) const {
  if (!other.Meets(range.Widened(tolerance))) return {};
  return HyxRange{std::clamp(other.low, range.low, range.high), std::clamp(other.high, range.low, range.high)};
}

HyxRange HyxArcs::LimitsFrom(const HyxRange& kept) const {
  if (range.Contains(kept)) return kept;
  return kept.low < range.high && range.low < kept.high ? kept.Intersection(range) : range;
}
