#include "HyxHelixShape.h"

HyxHelixShape::HyxHelixShape(const HyxMathAxis& frame, double radius, double pitch, double growth, double leastRadius,
                             double extent)
    : frame(frame), radius(radius), pitch(pitch), growth(growth) {
  const double mostTurns = extent / std::max(std::abs(pitch), std::abs(growth));
  HyxRange turns{-mostTurns, mostTurns};
  if (growth > 0) turns.low = std::max(turns.low, (leastRadius - radius) / growth);
  if (growth < 0) turns.high = std::min(turns.high, (leastRadius - radius) / growth);
  range = {turns.low * Turn(), turns.high * Turn()};
}

void HyxHelixShape::MoveAlike(const HyxShapeMove& move) {
  frame = move.map * frame;
  for (double* const length : {&radius, &pitch, &growth, &range.low, &range.high}) *length *= move.ratio;
}

// Points that lie whole turns apart are aligned, so the first and the last turn hold all extremes.
void HyxHelixShape::AddTransformedToBox(int arc, const HyxRange& local, const HyxMathTransformation& transformation,
                                        HyxMathBox& box) const {
  const auto add = [&](const HyxRange& turn) { HyxCurveShape::AddTransformedToBox(arc, turn, transformation, box); };
  add({local.low, std::min(local.high, local.low + Turn())});
  if (local.high > local.low + Turn()) add({local.high - Turn(), local.high});
}

// Seen as (distance from the axis, height) the helix is a straight line. No distance is larger there than in space, and
// once in each turn it is the same; so the nearest point lies within a turn of the foot on that line.
double HyxHelixShape::FindNearest(const HyxMathPoint& point, const HyxRange& within, double reach) const {
  const HyxMathVector offset = point - frame.Origin;
  const double outwards = std::hypot(offset * frame.First, offset * frame.Second) - radius;
  const double turns = (outwards * growth + offset * frame.Third * pitch) / (growth * growth + pitch * pitch);
  const double foot = std::clamp(turns * Turn(), within.low, within.high);
  return HyxCurveShape::FindNearest(point, within.Intersection({foot - Turn(), foot + Turn()}), reach);
}
