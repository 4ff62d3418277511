/*
 * Wraps curve data supplied by an application as two kinds of curve, one in space and one on a
 * surface. The shared template reads knots, range and periodicity from the data into _arcs, and
 * limits, copying, streaming and dumping work from there. Each curve is also its own shape, so
 * evaluation of points leads through its EvalJet to the data.
 */
#pragma once
#include "HyxForeignCurveData.h"
#include "HyxForeignPCurveData.h"
#include "HyxForeignQel.h"
#include "HyxPCurveQel.h"

// What the foreign curve in space and the one on a surface share: the parameter.
template <class Base, class Data> class HyxForeignAnyCurveQel : public HyxForeignQel<Base, Data, HyxCrvLimits> {
public:
  size_t GetDynamicMemoryBytes() const override {
    return Base::GetDynamicMemoryBytes() + _arcs.GetDynamicMemoryBytes();
  }

protected:
  using HyxForeignQel<Base, Data, HyxCrvLimits>::HyxForeignQel;

  // The limits come last: InitLimits interprets them by the arcs, so _arcs must describe this data
  // by then.
  void Define(Data* data) {
    HyxForeignQel<Base, Data, HyxCrvLimits>::Define(data);
    HyxCrvLimits limits;
    data->GetLimits(limits);
    this->InitLimits(limits, _arcs.Get());
  }
  // The knots must be set before the range, because both RangeOf and SetRange use them. Without a
  // knot vector the curve is a single arc.
  void ReadArcs() override {
    const Data& data = this->GetData();
    _arcs.SetKnots(*this, data.GetKnotVector());
    HyxCrvLimits maximal;
    data.GetMaxLimits(maximal);
    _arcs.SetRange(this->RangeOf(maximal, _arcs.Get()), data.IsPeriodic());
  }
  void TakeValuesOf(const HyxConcreteQel& source) override {
    Base::TakeValuesOf(source);
    this->Take(source, &HyxForeignAnyCurveQel::_arcs);
    // The copied knots still have the tolerance of the source, so it is set again for this
    // geometry.
    _arcs.FitTo(*this);
  }
  void StoreValues(HyxStoredValues& values) override { _arcs.Store(values, *this); }
  // The functions may be of any class. What stands for them are their values at even steps.
  void DumpPoints(HyxQelOutput& output, const HyxCurveShape& shape) const {
    // Both ends count, so there are nine points: a range of 0 to 16 gives 0, 2, 4 and so on up to
    // 16. Without data the loop does not run, as there is nothing to evaluate. The shape is an
    // argument because only the final classes are shapes.
    constexpr int steps = 8;
    _arcs.Dump(output);
    for (int i = 0; i <= steps && this->HasData(); ++i)
      HyxDumpValue(output, "Point", shape.PointAt(_arcs.Get().range.At(double(i) / steps)));
  }

  // A copy of what the data said about its parameter. It does not follow later changes in the data
  // unless ReadArcs runs again.
  HyxForeignArcs _arcs;
};

// A curve whose points an application computes.
class HyxForeignCurveQel final : public HyxForeignAnyCurveQel<HyxCurveQel, HyxForeignCurveData>, private HyxCurveShape {
  HyxDeclareKind(HyxForeignCurveQel, HyxCurveQel, HyxIForeignCurveType, HyxStreamedType::ForeignCurve)

  explicit HyxForeignCurveQel(HyxQelContainer*);
  HyxForeignCurveQel(HyxQelContainer*, HyxForeignCurveData*);

  const HyxCurveShape& GetShape() const override { return *this; }
  unsigned char IsInvariant(const HyxMathTransformation& move, HyxMathTransformation1D* map) const {
    // The data may know a symmetry that the general test can't see, so it is asked first; the base
    // is tried only if it says no.
    return GetData().IsInvariant(move, map) || HyxCurveQel::IsInvariant(move, map);
  }
  unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve* other, HyxMathTransformation1D* map) const;

private:
  HyxArcs GetArcs() const override { return _arcs.Get(); }
  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  Equations MakeEquations(int arc) const override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void DumpValues(HyxQelOutput& output) const override { DumpPoints(output, *this); }
};

// A curve on a surface whose (u, v) an application computes.
class HyxForeignPCurveQel final : public HyxForeignAnyCurveQel<HyxPCurveQel, HyxForeignPCurveData>,
                                  private HyxCurveShape {
  HyxDeclareKind(HyxForeignPCurveQel, HyxPCurveQel, HyxIForeignPCurveType, HyxStreamedType::ForeignPCurve)

  explicit HyxForeignPCurveQel(HyxQelContainer*);
  HyxForeignPCurveQel(HyxQelContainer*, HyxForeignPCurveData*, HyxSurface*);

  using HyxPCurveQel::GetEquation;
  using HyxPCurveQel::IsInvariant;

  const HyxCurveShape& GetShapeUV() const override { return *this; }
  // This and IsInvariant below would hide the overloads of the base with the same names, which the
  // using lines above bring back.
  void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const;
  unsigned char IsInvariant(const HyxMathTransformation2D& move, HyxMathTransformation1D* map) const {
    return GetData().IsInvariant(move, map) || HyxPCurveQel::IsInvariant(move, map);
  }

private:
  HyxArcs GetArcs() const override { return _arcs.Get(); }
  void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void DumpValues(HyxQelOutput& output) const override { DumpPoints(output, *this); }
};
