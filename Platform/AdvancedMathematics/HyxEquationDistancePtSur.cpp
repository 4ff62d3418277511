/*
 * Gives the squared distance between a fixed point and a surface as a function of (u, v), with its
 * partial derivatives. The surface comes as three functions x, y and z, and each adds the square
 * of its own difference to the sum. One template serves both numbers and intervals.
 */
#include "HyxEquationDistancePtSur.h"
#include "HyxMathMeanValue.h"

namespace {
double Square(double x) { return x * x; }
// Multiplying an interval by itself would treat the factors as independent: [-1, 2] would give
// [-2, 4], though no square is negative.
HyxMathInterval Square(const HyxMathInterval& x) { return x.Square(); }
}

HyxEquationDistancePtSur::HyxEquationDistancePtSur(HyxSoftwareConfiguration*, const HyxMathFunctionXY* x,
                                                   const HyxMathFunctionXY* y, const HyxMathFunctionXY* z,
                                                   const HyxTolerance&)
    : HyxMathCompoundXY({{x, false}, {y, false}, {z, false}}) {}

// The jet is ordered as value, u, v, uu, uv, vv, uuu, uuv, uvv, vvv. Order may be 3 at most, since
// s holds ten entries.
template <class T> void HyxEquationDistancePtSur::Formula(const T& u, const T& v, int order, T* jet) const {
  std::fill(jet, jet + HyxMathJetSize(order), T());
  for (int i = 0; i < 3; ++i) {
    T s[10];
    _parts[i]->EvalJet(u, v, order, s);
    // The point is constant, so the derivatives of d are simply those in s.
    const T d = s[0] - _point[i];
    jet[0] = jet[0] + Square(d);
    if (order > 0) {
      jet[1] = jet[1] + 2.0 * (d * s[1]);
      jet[2] = jet[2] + 2.0 * (d * s[2]);
    }
    if (order > 1) {
      jet[3] = jet[3] + 2.0 * (Square(s[1]) + d * s[3]);
      jet[4] = jet[4] + 2.0 * (s[1] * s[2] + d * s[4]);
      jet[5] = jet[5] + 2.0 * (Square(s[2]) + d * s[5]);
    }
    if (order > 2) {
      // By the product rule: for d = u * u at u = 1, this gives 2 * 3 * 2 * 2 = 24, the third
      // derivative of u to the fourth.
      jet[6] = jet[6] + 2.0 * (3.0 * s[1] * s[3] + d * s[6]);
      jet[7] = jet[7] + 2.0 * (2.0 * s[1] * s[4] + s[2] * s[3] + d * s[7]);
      jet[8] = jet[8] + 2.0 * (2.0 * s[2] * s[4] + s[1] * s[5] + d * s[8]);
      jet[9] = jet[9] + 2.0 * (3.0 * s[2] * s[5] + d * s[9]);
    }
  }
}

void HyxEquationDistancePtSur::EvalJet(double u, double v, int order, double* jet) const { Formula(u, v, order, jet); }

void HyxEquationDistancePtSur::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order,
                                       HyxMathInterval* jet) const {
  HyxMathCutRange(*this, u, v, order, jet, [this](auto&&... arguments) { Formula(arguments...); });
}
