#pragma once
#include "HyxMathFunctionX.h"
#include "HyxPCurveQel.h"

// The curve (u(t), v(t)) of two functions, on one arc. It owns deep duplicates of them, and those are its equations in
// (u, v).
class HyxPCurveEquationQel final : public HyxPCurveQel {
  HyxDeclareKind(HyxPCurveEquationQel, HyxPCurveQel, HyxPCurveEquationType, 155)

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
    std::shared_ptr<const HyxMathFunctionX> functions[2];   // shared with the functions that are made of them
    HyxRange range{0, 1};

    HyxArcs GetArcs() const override { return {range}; }
    void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
  };

  void StoreValues(HyxStoredValues&) override;
  void DumpValues(HyxQelOutput&) const override;

  Shape _shape;
};
