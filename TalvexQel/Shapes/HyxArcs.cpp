/*
 * Places global parameters on arcs and fits limits into the range. Arc numbers come from ToLocal,
 * which puts the ends of a range on the arcs inside it, while limits are fitted as plain global
 * numbers. Nothing is stored, so the calls need no order.
 */
#include "HyxArcs.h"
#include "HyxGeometryQel.h"
#include <cfloat>

double HyxArcs::Rounding() const { return 2 * DBL_EPSILON * (std::abs(range.low) + std::abs(range.high)); }

int HyxArcs::Count() const {
  const auto [low, high] = ToLocal(range);
  return high.index - low.index + 1;
}

bool HyxArcs::Has(int arc) const {
  const auto [low, high] = ToLocal(range);
  return low.index <= arc && arc <= high.index;
}

void HyxArcs::Check(int arc) const {
  if (!Has(arc)) HyxGeometryQel::ThrowErrorOnArcNumber(First(), Last());
}

void HyxArcs::RaiseNotOnly() { HyxGeometryQel::ThrowErrorOnArcNumber(1, 1); }

void HyxArcs::CheckInAnyTurn(int arc) const {
  if (!(knots && Repeats())) Check(arc);
}

HyxEnds HyxArcs::ToLocal(const HyxRange& global) const {
  return HyxLocalEnds(knots, global, knots ? knots->GetTolerance().AbsoluteEpsilon() : 0);
}

HyxParamData HyxArcs::LocalEnd(double global) const {
  const auto [low, high] = ToLocal(range);
  return global == range.low ? low : high;
}

// Clamps positions rather than numbers: a parameter on the knot where the range ends could
// otherwise go to the arc beyond.
HyxParamData HyxArcs::ToLocalWithin(double global, const HyxRange& within) const {
  const auto [low, high] = ToLocal(within);
  return std::min(std::max(ToLocal(global), low), high);
}

HyxEnds HyxArcs::EndsOf(const HyxRange& global, const HyxEnds& given) const {
  const HyxEnds computed = ToLocal(global);
  if (!knots) return computed;
  const HyxEnds all = ToLocal(range);
  const auto stays = [&](const HyxParamData& end, double at) {
    return all.low.index <= end.index && end.index <= all.high.index && PieceOf(end.index, all).Contains(end.local) &&
           ToGlobal(end) == at;
  };
  // One end may be given and the other computed, which can put them out of order. The computed
  // pair then replaces both.
  const HyxEnds ends{stays(given.low, global.low) ? given.low : computed.low,
                     stays(given.high, global.high) ? given.high : computed.high};
  return ends.low <= ends.high ? ends : computed;
}

HyxEnds HyxArcs::SidesOf(double global) const {
  const int before = ToLocal(global - Rounding()).index;
  const int after = ToLocal(global + Rounding()).index;
  // A knot lies between the two probes. With knots 0, 5 and 10, the parameter 5 gives local 5 on
  // the first arc and local 0 on the second.
  if (before < after) return {{LengthOf(before), before}, {0, after}};
  const HyxParamData position = ToLocal(global);
  return {position, position};
}

HyxRange HyxArcs::BesideKnots(int arc, const HyxRange& local) const {
  const HyxRange piece{ToGlobal({local.low, arc}), ToGlobal({local.high, arc})};
  if (!knots) return piece;
  const double step = knots->GetTolerance().ParametricEpsilon() + Rounding();
  // Each end gives up a quarter at most, so a tiny piece keeps half its length and stays in order.
  return piece.Widened(-std::min(step, (piece.high - piece.low) / 4));
}

HyxArcs HyxArcs::TurnOf(const HyxRange& limits, double tolerance) const {
  if (!Repeats() || !std::isfinite(limits.low) || range.Widened(tolerance).Contains(limits)) return *this;
  return {{limits.low, limits.low + Length()}, knots, true};
}

double HyxArcs::InFirstTurn(double global) const {
  return isFullTurn ? std::clamp(global - Length() * std::floor(range.RatioOf(global)), range.low, range.high) : global;
}

double HyxArcs::BringIntoTurn(HyxRange& limits, double tolerance) const {
  if (!isFullTurn || range.Contains(limits)) return 0;
  if (limits.high - limits.low >= Length() - tolerance) {
    limits = range;
    return 0;
  }
  // The tolerance counts limits that start just before a seam to the next turn. On 0 to 10, limits
  // 12 to 15 shift by -10 to 2 to 5, while 8 to 12 cross the seam and stay.
  const double shift = -Length() * std::floor(range.RatioOf(limits.low + tolerance));
  const HyxRange shifted{limits.low + shift, limits.high + shift};
  if (!range.Widened(tolerance).Contains(shifted)) return 0;
  limits = shifted.Intersection(range);
  return shift;
}

std::optional<HyxRange> HyxArcs::PartOf(const HyxRange& other, double tolerance) const {
  if (!other.Meets(range.Widened(tolerance))) return {};
  return HyxRange{std::clamp(other.low, range.low, range.high), std::clamp(other.high, range.low, range.high)};
}

HyxRange HyxArcs::LimitsFrom(const HyxRange& kept) const {
  if (range.Contains(kept)) return kept;
  // Limits that only touch the range would shrink to a point, so they give the whole range.
  return kept.low < range.high && range.low < kept.high ? kept.Intersection(range) : range;
}
