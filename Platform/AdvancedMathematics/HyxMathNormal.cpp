/*
 * Derives the unit normal of a surface and its derivatives from the derivatives of the three
 * coordinate functions. Eval gathers these into vectors, one order higher than asked, because the
 * normal is itself made of first derivatives. The static EvalJet then does the vector algebra and
 * reports whether there is a normal at all.
 */
#include "HyxMathNormal.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"

HyxMathNormal::HyxMathNormal(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z,
                             double u0, double v0)
    : _coordinates{x, y, z}, _u0(u0), _v0(v0) {
  if (!x || !y || !z) HyxQelnull();
}

HyxMathDiagnostic HyxMathNormal::Eval(double u, double v, int mask, HyxMathVector* n, HyxMathVector* nu,
                                      HyxMathVector* nv, HyxMathVector* nuu, HyxMathVector* nuv,
                                      HyxMathVector* nvv) const {
  const int order = HyxMathOrderOfMask(mask);
  HyxMathVector normal[6];
  const auto evalAt = [&](double u, double v) {
    HyxMathVector surface[10];
    for (int i = 0; i < 3; ++i) {
      double jet[10];
      _coordinates[i]->EvalJet(u, v, order + 1, jet);
      // Turns three jets of numbers into one jet of vectors: coordinate i of entry k.
      for (int k = 0; k < HyxMathJetSize(order + 1); ++k) surface[k][i] = jet[k];
    }
    return EvalJet(surface, order, normal);
  };
  constexpr double aside = 1e-6;   // the share of the way to the regular place that is gone where there is no normal
  // The second place is tried only if the first has no normal. With u = 0 and u0 = 0.5 it lies at
  // u = 5e-7.
  const bool isFound = evalAt(u, v) || evalAt(u + aside * (_u0 - u), v + aside * (_v0 - v));
  HyxMathVector* const outputs[] = {n, nu, nv, nuu, nuv, nvv};
  for (int i = 0; i < 6; ++i)
    if (mask & HyxMathMaskOfJetEntry[i] && outputs[i]) *outputs[i] = normal[i];
  return isFound ? HyxMathSuccess : HyxMathSingular;
}

// The normal n = m / r and its derivatives, with m = su ^ sv and r = |m|: those of m = r n are solved for those of n.
bool HyxMathNormal::EvalJet(const HyxMathVector (&s)[10], int order, HyxMathVector* normal) {
  const auto& [point, su, sv, suu, suv, svv, suuu, suuv, suvv, svvv] = s;
  const HyxMathVector m = su ^ sv;
  const double r = m.Norm();
  // Both sides grow with the square of the surface's size, so its unit of length doesn't matter.
  // Written as a negation, the test also rejects NaN and two null tangents.
  if (!(r > HyxTolerance::RelativeEpsilon() * (su.SquareNorm() + sv.SquareNorm()))) return false;
  const HyxMathVector n = m / r;
  normal[0] = n;
  if (order < 1) return true;

  const double inverse = 1 / r;
  const HyxMathVector mu = (suu ^ sv) + (su ^ suv);
  const HyxMathVector mv = (suv ^ sv) + (su ^ svv);
  // n has length 1, so nu is at right angles to it, and mu = ru n + r nu multiplied by n leaves
  // ru.
  const double ru = n * mu, rv = n * mv;
  const HyxMathVector nu = inverse * (mu - ru * n);
  const HyxMathVector nv = inverse * (mv - rv * n);
  normal[1] = nu;
  normal[2] = nv;
  if (order < 2) return true;

  const HyxMathVector muu = (suuu ^ sv) + 2 * (suu ^ suv) + (su ^ suuv);
  const HyxMathVector muv = (suuv ^ sv) + (suu ^ svv) + (su ^ suvv);
  const HyxMathVector mvv = (suvv ^ sv) + 2 * (suv ^ svv) + (su ^ svvv);
  // From muu = ruu n + 2 ru nu + r nuu, where the bracket is ruu, the derivative of n * mu. The
  // other two follow in the same way.
  normal[3] = inverse * (muu - (nu * mu + n * muu) * n - 2 * ru * nu);
  normal[4] = inverse * (muv - (nv * mu + n * muv) * n - ru * nv - rv * nu);
  normal[5] = inverse * (mvv - (nv * mv + n * mvv) * n - 2 * rv * nv);
  return true;
}
