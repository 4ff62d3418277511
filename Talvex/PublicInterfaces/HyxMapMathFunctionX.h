#pragma once
#include "HyxMathFunctionX.h"
#include <memory>

class HyxMapX;

// A mapping as a function: its value at t is the parameter that corresponds to t. So the algorithms for functions work
// on a mapping.
class HyxMapMathFunctionX : public HyxMathBasisFunctionX {
public:
  // Works on a copy of the mapping. Without `fromRefCurve` the function takes parameters of the mapping's curve.
  HyxMapMathFunctionX(const HyxMapX* mapping, const HyxTolerance&, short fromRefCurve);
  ~HyxMapMathFunctionX() override;

  const char* IsA() const override { return "HyxMapMathFunctionX"; }
  size_t GetStaticMemoryBytes() const override { return sizeof(HyxMapMathFunctionX); }
  size_t GetDynamicMemoryBytes() const override;

  using HyxMathBasisFunctionX::Eval;
  double Eval(const double& t) const override;
  // Always raises HyxMathInputError, with the key CannotBeDuplicated.
  HyxMathFunctionX* Duplicate() const override;
  static constexpr unsigned CannotBeDuplicated = 0x20009;

private:
  short _fromRefCurve;
  std::unique_ptr<HyxMapX> _mapping;
};
