#pragma once
#include "HyxFormulaCurveQel.h"
#include "HyxMovement.h"
#include "HyxPCurveQel.h"
#include "HyxPeriodicityMarks.h"
#include "HyxSplineDefinition.h"

// What the spline in space and the one on a surface share.
//
// The knot vector is never periodic. A periodic set of points gives the periodicity mark instead, with the continuity
// that the seam has in space, up to C2; that is undefined when the ends don't meet.
template <class Base> class HyxSplineQel : public Base, public HyxCurvePeriodicity {
public:
  size_t GetDynamicMemoryBytes() const override { return Base::GetDynamicMemoryBytes() + _definition.GetMemoryBytes(); }

protected:
  explicit HyxSplineQel(HyxQelContainer* container) : Base(container) {}
  // make() answers the definition, once the base has been made of the other arguments.
  HyxSplineQel(auto make, auto... ofBase) : Base(ofBase...), _definition(make(*this)) {}

  void MarkPeriodic(const HyxCurveShape& inSpace);
  void TakeValuesOf(const HyxConcreteQel& source) override {
    Base::TakeValuesOf(source);
    this->Take(source, &HyxSplineQel::_definition);
    periodicityMarks = static_cast<const HyxSplineQel&>(source).periodicityMarks;
    _definition.Adopt(*this);
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement& movement) override {
    const HyxShapeMove move = this->GetShapeMove(movement);
    _definition.Move(move);
    for (const HyxMathPoint& point : _definition.GetShape().GetPoints())
      this->CheckMovedPoint(point, movement, HyxRaiseIfInvalid);
    return {move.ratio, 0};
  }
  void StoreValues(HyxStoredValues& values) override {
    _definition.Store(values, *this);
    StoreMarks(values);
  }
  void DumpValues(HyxQelOutput& output) const override {
    _definition.Dump(output);
    DumpMarks(output);
  }

  HyxSplineDefinition _definition;
};

class HyxSplineCurveQel final : public HyxFormulaCurveQel<HyxSplineCurveQel, HyxSplineQel<HyxCurveQel>> {
  HyxDeclareKind(HyxSplineCurveQel, HyxCurveQel, HyxSplineCurveType, HyxStreamedType::SplineCurve)

  explicit HyxSplineCurveQel(HyxQelContainer*);
  HyxSplineCurveQel(HyxQelContainer*, const HyxMathSetOfPointsNDWithVectors*, const double* params);
  HyxSplineCurveQel(HyxQelContainer*, const HyxNodeSets&, const std::array<int, 3>& coordinates);

  const HyxBezierShape& GetShape() const override { return _definition.GetShape(); }
  void GetPointAndTangent(int arc, HyxMathPoint&, HyxMathVector&) const;

private:
  void EndConstruction(const HyxMathSetOfPointsND* points);
};

// Its points are global parameters of the surface; they may lie beyond its limits.
class HyxPSplineQel final : public HyxSplineQel<HyxPCurveQel> {
  HyxDeclareKind(HyxPSplineQel, HyxPCurveQel, HyxPSplineType, HyxStreamedType::PSpline)

  explicit HyxPSplineQel(HyxQelContainer*);
  HyxPSplineQel(HyxQelContainer*, const HyxMathSetOfPointsNDWithVectors*, const double* params, HyxSurface*);
  HyxPSplineQel(HyxQelContainer*, const HyxNodeSets&, const std::array<int, 2>& coordinates, HyxSurface*);

  const HyxCurveShape& GetShapeUV() const override { return _definition.GetShape(); }
  void GetPointAndTangent(int arc, HyxSurParam&, HyxMathVector2D&) const;

private:
  void EndConstruction(const HyxMathSetOfPointsND* points, HyxSurface*);
};
