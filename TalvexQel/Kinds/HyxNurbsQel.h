#pragma once
#include "HyxCurveQel.h"
#include "HyxGeoFactoryProtected.h"
#include "HyxInputChecks.h"
#include "HyxMathAxis.h"
#include "HyxMovement.h"
#include "HyxNurbsDefinition.h"
#include "HyxNurbsShape.h"
#include "HyxPCurve.h"
#include "HyxPNurbs.h"
#include "HyxPeriodicityMarks.h"
#include "HyxPlane.h"
#include "HyxRemoveOnError.h"

// What the NURBS curve in space and the one on a surface share. A new definition has its maximal limits.
template <class Base> class HyxNurbsQel : public Base, public HyxCurvePeriodicity {
public:
  int IsRational() const { return _shape.GetNet().IsRational(); }
  int GetNumberOfControlPoints() const { return _shape.GetNet().Size(); }
  double GetOneWeight(int rank) const { return _shape.GetNet().WeightAt(IndexOf(rank)); }
  const HyxKnotVector* GetKnotVector() const { return &_shape.GetKnots(); }

  size_t GetDynamicMemoryBytes() const override { return Base::GetDynamicMemoryBytes() + _shape.GetMemoryBytes(); }

protected:
  explicit HyxNurbsQel(HyxQelContainer* container) : Base(container) {}
  // make() answers the shape, once the base has been made of the other arguments.
  HyxNurbsQel(auto make, auto... ofBase) : Base(ofBase...), _shape(make(*this)) {}

  int IndexOf(int rank) const { return HyxControlPointIndex(rank, _shape.GetKnots()); }
  const HyxMathPoint& ControlPoint(int rank) const { return _shape.GetNet().points[IndexOf(rank)]; }

  // Creates the exact projection on the plane. inSpace(control point) answers where that point lies in space.
  HyxPCurve* Project(HyxPlane&, auto inSpace) const;

  void TakeValuesOf(const HyxConcreteQel& source) override {
    Base::TakeValuesOf(source);
    this->Take(source, &HyxNurbsQel::_shape);
    periodicityMarks = static_cast<const HyxNurbsQel&>(source).periodicityMarks;
    _shape.SetTolerance(HyxKnotToleranceOf(*this));
  }
  HyxMathTransformation1D MoveDefinition(const HyxMovement& movement) override {
    const HyxShapeMove move = this->GetShapeMove(movement);
    _shape.Move(move);
    for (const HyxMathPoint& point : _shape.GetNet().points) this->CheckMovedPoint(point, movement, HyxRaiseIfInvalid);
    return {move.ratio, 0};
  }
  void StoreValues(HyxStoredValues& values) override {
    try {
      _shape.Change([&](HyxKnotVector& knots, HyxControlNet& net) {
        HyxStoreKnots(values, *this, knots);
        HyxStoreNet(values, knots.GetNumberOfControlPoints(), net);
      });
    } catch (...) {
      if (values.AreRead()) _shape = {};   // or the knots would ask for other points than there are
      throw;
    }
    StoreMarks(values);
  }
  void DumpValues(HyxQelOutput& output) const override {
    HyxDumpKnots(output, "Knots", _shape.GetKnots());
    HyxDumpNet(output, _shape.GetNet());
    DumpMarks(output);
  }

  HyxNurbsShape _shape;
};

// A projection is affine, so it may be applied to the control points.
template <class Base> HyxPCurve* HyxNurbsQel<Base>::Project(HyxPlane& plane, auto inSpace) const {
  const HyxMathPlane frame = plane.GetAxis();
  const HyxControlNet& net = _shape.GetNet();
  std::vector<double> uvPairs;
  for (const HyxMathPoint& point : net.points) {
    const HyxMathPoint2D foot = frame.Projection(inSpace(point));
    uvPairs.insert(uvPairs.end(), {foot.x, foot.y});
  }
  HyxKnotVector knots = HyxCheckedKnots(*this, _shape.GetKnots());
  HyxGeoFactoryProtected& creator = this->CreatorOn(plane);
  HyxPCurve* const projection =
      creator.CreatePNurbs(knots, net.IsRational(), uvPairs.data(), net.Weights(), &plane, HyxParameterizationNew);
  const HyxRange range = this->GetRange();
  return HyxWithLimits(creator, projection, range.low, range.high);
}
