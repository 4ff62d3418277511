#include "HyxControlNet.h"
#include "HyxMathBox.h"

HyxMathBox HyxBoxAround(std::span<const HyxMathPoint> points) {
  auto [low, high] = HyxMathBox();
  for (const HyxMathPoint& point : points) {
    low = {std::min(low.x, point.x), std::min(low.y, point.y), std::min(low.z, point.z)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y), std::max(high.z, point.z)};
  }
  return {low.x, high.x, low.y, high.y, low.z, high.z};
}

int HyxIndexOfOuterArc(const HyxKnotVector& knots, int arc) {
  if (!knots.IsPeriodic()) HyxArcs::Of(knots).Check(arc);
  return knots.VirtualToReal(arc % knots.GetNumberOfArcs() + knots.GetIndexOffset() - 1);
}

HyxArcPiece::HyxArcPiece(const HyxKnotVector& knots, int arc, const HyxRange& local)
    : _knots(knots), _rank(HyxIndexOfArc(knots, arc) + 1) {
  const double length = knots.Knots()[_rank] - knots.Knots()[_rank - 1];
  _ratios = HyxRange{local.low / length, local.high / length}.Ordered();
}

bool HyxArcPiece::IsBoundedByBezierPoints(const HyxControlNet& net) const {
  return !net.IsRational() || HyxRange{0, 1}.Widened(HyxTolerance::UnitEpsilon()).Contains(_ratios);
}

void HyxArcPiece::ToBezier(HyxArcCoefficients& coefficients, HyxArcCoefficients::Direction direction) const {
  coefficients.ToBezier(direction, _knots, _rank);
  coefficients.Restrict(direction, _ratios.low, _ratios.high);
}
