#pragma once
#include "HyxBezierShape.h"
#include "HyxConcreteQel.h"

class HyxMathSetOfPointsND;
class HyxMathSetOfPointsNDWithVectors;
class HyxStoredValues;
class HyxSurface;

// Parameters, and for each of them values with their two derivatives, as a caller gives them.
struct HyxNodeSets {
  const HyxMathSetOfPointsND *params, *values, *first, *second;
};

// A curve through points with given derivatives: that of a spline, or one border of a generic ruled surface. Its knots
// are the parameters of the points. What it is made of is checked for a geometry, which also gives the knot vector its
// tolerance. A curve on a surface has two coordinates, and 0 as the third (HyxCheckDefiningPoint).
class HyxSplineDefinition {
public:
  struct Node {
    HyxMathPoint point;
    HyxMathVector first, second{};
  };

  // An empty definition has the nodes of the default HyxBezierShape.
  HyxSplineDefinition() : _nodes{{HyxMathO, HyxMathI}, {HyxMathO + HyxMathI, HyxMathI}} {}
  // Makes a cubic, with simple inner knots though it is only C1 there. Null parameters go by chord length.
  HyxSplineDefinition(const HyxGeometryQel&, const HyxMathSetOfPointsNDWithVectors*, const double* params,
                      const HyxSurface* itsSurface = nullptr);
  // Makes a quintic, with triple inner knots. `coordinates` says, from 0, which coordinates of the sets are taken.
  HyxSplineDefinition(const HyxGeometryQel&, const HyxNodeSets&, std::span<const int> coordinates,
                      const HyxSurface* itsSurface = nullptr);

  // Joins this quintic with another one that starts on its last knot or ends on its first. The arcs of this one stay as
  // they are, with their numbers, and so does its node at the joint.
  HyxSplineDefinition JoinedWith(const HyxGeometryQel&, const HyxSplineDefinition&) const;

  // Both serve a definition that was copied from another geometry. Move raises for knots that would no longer increase,
  // and leaves it to the geometry to check the points of the shape.
  void Adopt(const HyxGeometryQel&);   // gives the knots the tolerance of this geometry
  void Move(const HyxShapeMove&);

  const HyxBezierShape& GetShape() const { return _shape; }
  const HyxKnotVector& GetKnots() const { return _shape.GetKnots(); }
  std::span<const Node> GetNodes() const { return _nodes; }
  // The node at the start of the arc. The number behind the last arc stands for the end of the curve.
  const Node& NodeAt(int arc) const;

  size_t GetMemoryBytes() const { return _shape.GetMemoryBytes() + GetNodes().size_bytes(); }
  void Store(HyxStoredValues&, const HyxGeometryQel&);
  void Dump(HyxQelOutput&) const;

private:
  // Makes it from the nodes, and checks it.
  void MakeShape(const HyxGeometryQel&, HyxKnotVector&&, const HyxSurface* itsSurface = nullptr);

  std::vector<Node> _nodes;
  HyxBezierShape _shape;
};
