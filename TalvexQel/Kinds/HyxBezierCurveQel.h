#pragma once
#include "HyxBezierShape.h"
#include "HyxFormulaCurveQel.h"

// Bezier arcs in space. The parameter starts at 0 and grows along each arc by the scale of the model, 1 in a standard
// one. Its knot vector has the highest of the degrees, and a corner at each inner knot.
class HyxBezierCurveQel final : public HyxFormulaCurveQel<HyxBezierCurveQel> {
  HyxDeclareKind(HyxBezierCurveQel, HyxCurveQel, HyxBezierCurveType, HyxStreamedType::BezierCurve)

  explicit HyxBezierCurveQel(HyxQelContainer*);
  // Points behind those that the arcs take are no part of it.
  HyxBezierCurveQel(HyxQelContainer*, int pointCount, int arcCount, const int* degrees, const HyxMathPoint*);

  const HyxBezierShape& GetShape() const override { return _shape; }

  int GetNumberOfControlPoints() const { return static_cast<int>(_shape.GetPoints().size()); }
  int GetDegree(int arc) const { return static_cast<int>(_shape.PointsOf(arc).size()) - 1; }
  void GetOneControlPoint(int rank, HyxMathPoint&) const;

  size_t GetDynamicMemoryBytes() const override {
    return HyxCurveQel::GetDynamicMemoryBytes() + _shape.GetMemoryBytes();
  }

private:
  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  HyxBezierShape _shape;
};
