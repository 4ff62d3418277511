/*
 * Finds an arc among the knots by its number, and cuts the Bezier form of that arc to a piece
 * given by ratios of its length.
 */
#include "HyxControlNet.h"

HyxMathBox HyxBoxAround(std::span<const HyxMathPoint> points) {
  HyxBoxOfPoints box;
  for (const HyxMathPoint& point : points) box.Add(point);
  return box.Get();
}

int HyxIndexOfOuterArc(const HyxKnotVector& knots, int arc) {
  if (!knots.IsPeriodic()) HyxArcs::Of(knots).Check(arc);
  return knots.VirtualToReal(arc % knots.GetNumberOfArcs() + knots.GetIndexOffset() - 1);
}

HyxArcPiece::HyxArcPiece(const HyxKnotVector& knots, int arc, const HyxRange& local)
    : _knots(knots), _rank(HyxIndexOfArc(knots, arc) + 1) {
  // With knots 2 and 6 the length is 4, and the local range 1 to 3 gives the ratios 0.25 and 0.75.
  const double length = knots.Knots()[_rank] - knots.Knots()[_rank - 1];
  _ratios = HyxRange{local.low / length, local.high / length}.Ordered();
}

bool HyxArcPiece::IsBoundedByBezierPoints(const HyxControlNet& net) const {
  return !net.IsRational() || HyxRange{0, 1}.Widened(HyxTolerance::UnitEpsilon()).Contains(_ratios);
}

// The ratios refer to the whole arc, so it has to be in Bezier form before it is restricted.
void HyxArcPiece::ToBezier(HyxArcCoefficients& coefficients, HyxArcCoefficients::Direction direction) const {
  coefficients.ToBezier(direction, _knots, _rank);
  coefficients.Restrict(direction, _ratios.low, _ratios.high);
}
