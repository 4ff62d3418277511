// What NURBS curves and surfaces share.
#pragma once
#include "HyxArcCoefficients.h"
#include "HyxArcs.h"
#include "HyxMathBox.h"
#include "HyxMathTransformation.h"
#include <vector>

// Control points with their weights. Those of a surface stand row after row, and a row has one index in u.
struct HyxControlNet {
  int Size() const { return static_cast<int>(points.size()); }
  bool IsRational() const { return !weights.empty(); }
  const double* Weights() const { return IsRational() ? weights.data() : nullptr; }
  double WeightAt(int index) const { return IsRational() ? weights[index] : 1; }
  void Move(const HyxMathTransformation& map) {
    for (HyxMathPoint& point : points) point = map * point;
  }
  size_t GetMemoryBytes() const { return points.size() * sizeof(HyxMathPoint) + weights.size() * sizeof(double); }

  std::vector<HyxMathPoint> points;
  std::vector<double> weights{};   // above 0; none unless rational
};

// The box around many points. It grows faster than a HyxMathBox, which asks each time whether it is empty.
class HyxBoxOfPoints {
public:
  void Add(const HyxMathPoint& point) {
    _low = {std::min(_low.x, point.x), std::min(_low.y, point.y), std::min(_low.z, point.z)};
    _high = {std::max(_high.x, point.x), std::max(_high.y, point.y), std::max(_high.z, point.z)};
  }
  HyxMathBox Get() const { return {_low.x, _high.x, _low.y, _high.y, _low.z, _high.z}; }

private:
  HyxMathPoint _low = HyxMathBox().Low, _high = HyxMathBox().High;
};
HyxMathBox HyxBoxAround(std::span<const HyxMathPoint>);

// The slow part of HyxIndexOfArc, for a number that lies beyond the knots.
[[gnu::cold]] int HyxIndexOfOuterArc(const HyxKnotVector&, int arc);

// The index, from 0, of the arc with that number. A periodic vector repeats its arcs without end; another one raises
// for a number that it lacks.
inline int HyxIndexOfArc(const HyxKnotVector& knots, int arc) {
  const unsigned index = static_cast<unsigned>(arc) + knots.GetIndexOffset() - 1;
  return index < knots.Knots().size() - 1 ? static_cast<int>(index) : HyxIndexOfOuterArc(knots, arc);
}

// A piece of one arc, which lies among its Bezier points.
class HyxArcPiece {
public:
  HyxArcPiece(const HyxKnotVector&, int arc, const HyxRange& local);

  // Is false where a rational arc goes on beyond its ends, since weights turn negative there.
  bool IsBoundedByBezierPoints(const HyxControlNet&) const;
  HyxGridRange GetVertices() const { return HyxGridRange::OfArc(_knots, _rank); }
  void ToBezier(HyxArcCoefficients&, HyxArcCoefficients::Direction) const;

private:
  const HyxKnotVector& _knots;
  int _rank;          // of the arc, from 1
  HyxRange _ratios;   // of its length
};
