#pragma once
#include "HyxBezierShape.h"
#include "HyxConcreteQel.h"

class HyxMathSetOfPointsND;
class HyxMathSetOfPointsNDWithVectors;

// Parameters, and for each of them values with their two derivatives, as a caller gives them.
struct HyxNodeSets {
  const HyxMathSetOfPointsND *params, *values, *first, *second;
};

// A curve through points with given derivatives: that of a spline, or one border of a generic ruled surface. Its knots
// are the parameters of the points. What it is made of is checked for a geometry, which also gives the knot vector its
// tolerance. Of two coordinates the third is 0.
class HyxSplineDefinition {
public:
  struct Node {
    HyxMathPoint point;
    HyxMathVector first, second{};
  };

  // those of the default shape
  HyxSplineDefinition() : _nodes{{HyxMathO, HyxMathI}, {HyxMathO + HyxMathI, HyxMathI}} {}
  // Cubic, with simple inner knots, though it is only C1 there. Null parameters go by chord length.
  HyxSplineDefinition(const HyxGeometryQel&, const HyxMathSetOfPointsNDWithVectors*, int dimension,
                      const double* params);
  // Quintic, with triple inner knots. The coordinates say, from 0, which of the sets are taken.
  HyxSplineDefinition(const HyxGeometryQel&, const HyxNodeSets&, std::span<const int> coordinates);

  // This quintic and another one that starts on its last knot or ends on its first. The own arcs stay as they are, with
  // their numbers: the node at the joint is the own one.
  HyxSplineDefinition JoinedWith(const HyxGeometryQel&, const HyxSplineDefinition&) const;

  const HyxBezierShape& GetShape() const { return _shape; }
  const HyxKnotVector& GetKnots() const { return _shape.GetKnots(); }
  std::span<const Node> GetNodes() const { return _nodes; }
  const Node& NodeAt(int arc) const;   // at its start; the last arc + 1: at the end

  size_t GetMemoryBytes() const { return _shape.GetMemoryBytes() + GetNodes().size_bytes(); }
  void Dump(HyxQelOutput&) const;

private:
  void MakeShape(const HyxGeometryQel&, HyxKnotVector&&);   // from the nodes

  std::vector<Node> _nodes;
  HyxBezierShape _shape;
};
