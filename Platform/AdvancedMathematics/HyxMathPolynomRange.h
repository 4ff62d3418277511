#pragma once
#include "HyxMathInterval.h"

// Range over u x v of the polynomial with the coefficients c[a * (dv + 1) + b] of u^a v^b, derived i times along u and
// j times along v. The smallest and the largest Bernstein coefficient, widened by the rounding errors. With d, which
// holds as many coefficients, the range of c - factor * d: what both have in common cancels out.
HyxMathInterval HyxMathPolynomRange(const double* c, int du, int dv, int i, int j, const HyxMathInterval& u,
                                    const HyxMathInterval& v, double factor = 0, const double* d = nullptr);

// k (k - 1) ... of `order` factors: what the derivative makes of x^k.
inline double HyxMathFallingFactorial(int k, int order) {
  double product = 1;
  for (int i = 0; i < order; ++i) product *= k - i;
  return product;
}
