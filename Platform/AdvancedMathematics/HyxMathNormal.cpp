#include "HyxMathNormal.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"

namespace {
// Derivatives up to the order of the surface; answers whether it has a normal there.
bool EvalSurface(const HyxMathFunctionXY* const (&coordinates)[3], double u, double v, int order, HyxMathVector* s) {
  for (int i = 0; i < 3; ++i) {
    double jet[10];
    coordinates[i]->EvalJet(u, v, order, jet);
    for (int k = 0; k < HyxMathJetSize(order); ++k) s[k][i] = jet[k];
  }
  return (s[1] ^ s[2]).Norm() > HyxTolerance().RelativeEpsilon() * (s[1].SquareNorm() + s[2].SquareNorm());
}

// The normal n = m / r and its derivatives, with m = su ^ sv and r = |m|: those of m = r n are solved for those of n.
void EvalNormal(const HyxMathVector (&s)[10], int order, HyxMathVector* normal) {
  const auto& [point, su, sv, suu, suv, svv, suuu, suuv, suvv, svvv] = s;
  const HyxMathVector m = su ^ sv;
  const double r = m.Norm();
  const HyxMathVector n = normal[0] = m / r;
  if (order < 1) return;

  const HyxMathVector mu = (suu ^ sv) + (su ^ suv), mv = (suv ^ sv) + (su ^ svv);
  const double ru = n * mu, rv = n * mv;
  const HyxMathVector nu = normal[1] = (mu - ru * n) / r, nv = normal[2] = (mv - rv * n) / r;
  if (order < 2) return;

  const HyxMathVector muu = (suuu ^ sv) + 2 * (suu ^ suv) + (su ^ suuv), muv = (suuv ^ sv) + (suu ^ svv) + (su ^ suvv),
                      mvv = (suvv ^ sv) + 2 * (suv ^ svv) + (su ^ svvv);
  normal[3] = (muu - (nu * mu + n * muu) * n - 2 * ru * nu) / r;
  normal[4] = (muv - (nv * mu + n * muv) * n - ru * nv - rv * nu) / r;
  normal[5] = (mvv - (nv * mv + n * mvv) * n - 2 * rv * nv) / r;
}
}

HyxMathNormal::HyxMathNormal(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z, double u0, double v0)
    : _coordinates{x, y, z}, _u0(u0), _v0(v0) {
  if (!x || !y || !z) HyxQelnull();
}

HyxMathDiagnostic HyxMathNormal::Eval(double u, double v, int mask, HyxMathVector* n, HyxMathVector* nu, HyxMathVector* nv,
                                      HyxMathVector* nuu, HyxMathVector* nuv, HyxMathVector* nvv) const {
  const int order = mask & 4 ? 2 : (mask & 2 ? 1 : 0);
  HyxMathVector s[10], normal[6];   // derivatives of the surface and of its normal, in the order of EvalJet
  const bool isFound =
      EvalSurface(_coordinates, u, v, order + 1, s) || EvalSurface(_coordinates, u + 1e-6 * (_u0 - u), v + 1e-6 * (_v0 - v), order + 1, s);
  if (isFound) EvalNormal(s, order, normal);
  HyxMathVector* const outputs[] = {n, nu, nv, nuu, nuv, nvv};
  constexpr int masks[] = {1, 2, 2, 4, 4, 4};
  for (int i = 0; i < 6; ++i)
    if (mask & masks[i] && outputs[i]) *outputs[i] = normal[i];
  return isFound ? 0 : 10;
}
