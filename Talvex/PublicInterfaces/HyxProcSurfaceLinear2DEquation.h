#pragma once
#include "HyxMathCompound.h"
#include "HyxMathTransformation.h"

// The function G(x, y) = F(T(x, y)), with an affine T: one coordinate of a HyxProcSurfaceLinear2D. It refers to F and
// doesn't own it, so F must live as long as it does.
class HyxProcSurfaceLinear2DEquation : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxProcSurfaceLinear2DEquation, HyxMathFunctionXY, HyxMathNotStreamed);

  HyxProcSurfaceLinear2DEquation(const HyxMathFunctionXY* f, const HyxMathTransformation2D& map)
      : HyxMathCompoundXY(1, &f, false), _map(map) {}

  using HyxMathCompoundXY::Eval;
  // Always answers 1: the function can be evaluated in every way.
  unsigned char IsOption(int) const override { return 1; }
  HyxMathInterval Eval(const HyxMathInterval& x, const HyxMathInterval& y, const HyxTolerance&) const override;
  void EvalJet(double x, double y, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval& x, const HyxMathInterval& y, int order, HyxMathInterval* jet) const override;

  // Applies the chain rule in place: the jet of F at T(x, y), its value and derivatives up to `order`, becomes the jet
  // of G at (x, y). The order is 3 at most. Value is a number, an interval or a vector.
  template <class Value> static void ComposeJet(const HyxMathTransformation2D&, int order, Value* jet);

private:
  HyxMathTransformation2D _map;
};

// d/dx = c0 d/du + c1 d/dv and d/dy = c2 d/du + c3 d/dv. Multiplied out, n of them give the weights of the n + 1
// derivatives of F of that order.
template <class Value>
void HyxProcSurfaceLinear2DEquation::ComposeJet(const HyxMathTransformation2D& map, int order, Value* jet) {
  for (int n = 1; n <= order; ++n) {
    Value* const derivatives = jet + HyxMathJetSize(n - 1);
    Value composed[4] = {};
    for (int timesByY = 0; timesByY <= n; ++timesByY) {
      double weights[4] = {1};
      for (int factor = 0; factor < n; ++factor) {
        const double* const c = map.c + (factor < timesByY ? 2 : 0);
        for (int j = factor + 1; j > 0; --j) weights[j] = c[0] * weights[j] + c[1] * weights[j - 1];
        weights[0] *= c[0];
      }
      for (int j = 0; j <= n; ++j)
        if (weights[j] != 0) composed[timesByY] = composed[timesByY] + weights[j] * derivatives[j];
    }
    std::copy_n(composed, n + 1, derivatives);
  }
}
