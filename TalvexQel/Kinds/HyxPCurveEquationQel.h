#pragma once
#include "HyxMathFunctionX.h"
#include "HyxPCurveQel.h"
#include <array>
#include <vector>

// The curve (u(t), v(t)) of two functions, on one arc. It owns deep duplicates of them, and those are its equations in
// (u, v).
class HyxPCurveEquationQel final : public HyxPCurveQel {
  HyxDeclareKind(HyxPCurveEquationQel, HyxPCurveQel, HyxPCurveEquationType, HyxStreamedType::PCurveEquation)

  explicit HyxPCurveEquationQel(HyxQelContainer*);
  HyxPCurveEquationQel(HyxQelContainer*, HyxSurface*, const HyxMathFunctionX* u, const HyxMathFunctionX* v,
                       const HyxRange& limits, const HyxRange& maximal);

  using HyxPCurveQel::GetEquation;
  using HyxPCurveQel::GetGlobalEquation;

  const HyxCurveShape& GetShapeUV() const override { return _shape; }
  void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const;
  void GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const {
    u = _shape.functions[0].get();
    v = _shape.functions[1].get();
  }
  unsigned char _IsStreamable(int version, unsigned char& mustStream) const override;
  size_t GetDynamicMemoryBytes() const override;

private:
  struct Shape final : HyxCurveShape {
    using Functions = std::array<std::shared_ptr<const HyxMathFunctionX>, 2>;

    Functions functions;   // shared with the functions that are made of them
    HyxRange range{0, 1};
    // A moved curve is made of its first functions each time, or its functions would grow with every move.
    Functions original{};   // null unless it has been moved
    HyxShapeMove fromOriginal{};

    void Move(const HyxShapeMove&);
    // Raises unless the functions can be computed at the ends of the limits and between them (HyxCheckFunction).
    void CheckWithin(const HyxRange& limits) const;
    void ForEachSample(const HyxRange& limits, auto action) const {
      GetArcs().HoldsOnSamples(limits, [&](double t) {
        action(PointAt(t));
        return true;
      });
    }
    HyxArcs GetArcs() const override { return {range}; }
    void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  };

  void TakeValuesOf(const HyxConcreteQel& source) override;
  HyxMathTransformation1D MoveDefinition(const HyxMovement&) override;
  void StoreValues(HyxStoredValues&) override;
  void StoreLimits(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  Shape _shape;
  // Those that a client may still use, although the curve has been moved since: it has locked the curve.
  std::vector<Shape::Functions> _formerFunctions;
};
