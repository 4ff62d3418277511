/*
 * Supplies the default operations of a function of two variables, the overrides for functions that
 * compute exact jets, and a minimizer. In the base class, derivatives and ranges that a class
 * doesn't give are estimated from point values; the masked Eval gathers single derivatives,
 * EvalJet builds on it, and rows and grids repeat these point by point. HyxMathExactFunctionXY
 * turns that direction round: EvalJet is the source, and Eval and EvalGrid pick their outputs from
 * its jets. MinimizeNewton needs just second-order jets, so it works with either kind.
 */
#include "HyxMathFunctionXY.h"
#include "HyxMathDifference.h"
#include "HyxMathEstimate.h"
#include "HyxMathScratch.h"
#include "HyxTolerance.h"
#include <cstring>
#include <vector>

int _HyxNewThirdDeriv = 0;

namespace {
double Clamp(double x, const HyxMathInterval& range) { return std::min(std::max(x, range.GetLow()), range.GetHigh()); }

// A place on an end counts as having reached it, and a step of 0 leads nowhere. In a range of a
// single point both directions lead out, which is how MinimizeNewton holds one variable still.
bool LeadsOut(double x, const HyxMathInterval& range, double step) {
  return (x <= range.GetLow() && step < 0) || (x >= range.GetHigh() && step > 0);
}

// The largest part of a step, up to the whole, that isn't longer than the range. A step may be 0.
double PartInside(const HyxMathInterval& range, double step) {
  const double length = std::abs(step);
  // A step of 10 in a range of width 4 gives 0.4. The comparison is strict so that a variable held
  // still, with step 0 and width 0, gives 1 and not 0 / 0.
  return length > range.GetWidth() ? range.GetWidth() / length : 1;
}

// Newton's step towards a minimum of the function with this jet at (u, v), the eigenvalues of the Hessian made
// positive. A variable stays when the function falls beyond the end it has reached.
std::pair<double, double> DescentStep(const double* jet, double u, const HyxMathInterval& uRange, double v,
                                      const HyxMathInterval& vRange) {
  // Downhill is against the slope, hence the minus. With u at its low end and a slope of 2, the
  // step would lead out, so the slope counts as 0 below.
  const bool staysU = LeadsOut(u, uRange, -jet[1]);
  const bool staysV = LeadsOut(v, vRange, -jet[2]);
  const double fu = staysU ? 0 : jet[1];
  const double fv = staysV ? 0 : jet[2];

  // In units where both curvatures are 1 or -1; without curvature the step leads across the range.
  const auto unit = [](double curvature, double slope, const HyxMathInterval& range) {
    // With slope -6 and width 3 the curvature becomes -2. The step, slope divided by the
    // curvature's size, is then 3 long, just the width.
    if (curvature == 0 && slope != 0) curvature = slope / range.GetWidth();
    return curvature == 0 ? 1 : 1 / std::sqrt(std::abs(curvature));
  };
  const double unitU = unit(jet[3], fu, uRange);
  const double unitV = unit(jet[5], fv, vRange);
  const double gu = fu * unitU, gv = fv * unitV;
  const double huu = jet[3] < 0 ? -1 : 1;
  const double hvv = jet[5] < 0 ? -1 : 1;
  // The first pass couples both variables, which can push one out through an end it has reached.
  // The second drops the mixed term: each variable then moves against its own slope, and the
  // slopes that lead out are already 0.
  for (const double huv : {staysU || staysV ? 0 : jet[4] * unitU * unitV, 0.0}) {
    // |H| = (H^2 + |det H|) / s
    const double determinant = std::abs(huu * hvv - huv * huv);
    // s is the trace of |H|. With huu = hvv = 1 and huv = 2, the determinant is 3, s = 4, diagonal
    // = 2 and other = 1: the eigenvalues 3 and -1 have become 3 and 1.
    const double s = std::sqrt(2 * (1 + huv * huv + determinant));
    const double diagonal = (1 + huv * huv + determinant) / s;
    const double other = huv * (huu + hvv) / s;
    // The determinant of |H| is |det H|, so this divides by it to apply the inverse. The lower
    // limit keeps a singular Hessian from dividing by 0.
    const double divisor = std::max(determinant, HyxFunctionEpsilon());
    const double du = unitU * (other * gv - diagonal * gu) / divisor;
    const double dv = unitV * (other * gu - diagonal * gv) / divisor;
    if (!LeadsOut(u, uRange, du) && !LeadsOut(v, vRange, dv)) return {du, dv};
  }
  return {0, 0};
}
}

int HyxMathFunctionXY::IsAKindOf(const char* className) const {
  // The null test must come before strcmp, which may not be given a null pointer.
  return HyxMathFunctionGeneral::IsAKindOf(className) || (className && !std::strcmp(className, "HyxMathFunctionXY"));
}

// Each default derivative is the difference of a lower one along x or along y.
#define HYX_DIFFERENCE(Name, Lower, order, along)                                                                      \
  double HyxMathFunctionXY::Name(double x, double y) const {                                                           \
    return HyxMathEstimateDerivative(                                                                                  \
        {this, #along[0], order}, along, [&](double along) { return Eval(x, y); },                                     \
        [&](double along) { return Lower(x, y); });                                                                    \
  }
// The lambda's parameter takes the name x or y and hides the method's argument of that name: for
// EvalSecondDerivXY, y moves while x stays fixed. The lower derivative is a virtual call, so a
// class that overrides it also improves the estimates built on it.
HYX_DIFFERENCE(EvalFirstDerivX, Eval, 1, x)
HYX_DIFFERENCE(EvalFirstDerivY, Eval, 1, y)
HYX_DIFFERENCE(EvalSecondDerivX2, EvalFirstDerivX, 2, x)
HYX_DIFFERENCE(EvalSecondDerivXY, EvalFirstDerivX, 2, y)
HYX_DIFFERENCE(EvalSecondDerivY2, EvalFirstDerivY, 2, y)
HYX_DIFFERENCE(EvalThirdDerivX3, EvalSecondDerivX2, 3, x)
HYX_DIFFERENCE(EvalThirdDerivX2Y, EvalSecondDerivX2, 3, y)
HYX_DIFFERENCE(EvalThirdDerivXY2, EvalSecondDerivY2, 3, x)
HYX_DIFFERENCE(EvalThirdDerivY3, EvalSecondDerivY2, 3, y)
#undef HYX_DIFFERENCE

void HyxMathFunctionXY::Eval(double x, double y, int mask, double* f, double* fx, double* fy, double* fxx, double* fxy,
                             double* fyy) const {
  // An output that isn't asked for keeps its old content; callers can't rely on it being set to 0.
  if (mask & HyxMathMaskValue && f) *f = Eval(x, y);
  if (mask & HyxMathMaskFirst && fx) *fx = EvalFirstDerivX(x, y);
  if (mask & HyxMathMaskFirst && fy) *fy = EvalFirstDerivY(x, y);
  if (mask & HyxMathMaskSecond && fxx) *fxx = EvalSecondDerivX2(x, y);
  if (mask & HyxMathMaskSecond && fxy) *fxy = EvalSecondDerivXY(x, y);
  if (mask & HyxMathMaskSecond && fyy) *fyy = EvalSecondDerivY2(x, y);
}

HyxMathInterval HyxMathFunctionXY::Eval(const HyxMathInterval& x, const HyxMathInterval& y, const HyxTolerance&) const {
  // The lambda's doubles hide the intervals of the same names, so this picks the overload for a
  // point. With the intervals it would call itself without end. The same holds for HYX_RANGE
  // below.
  return HyxMathEstimateRange(x, y, [this](double x, double y) { return Eval(x, y); });
}

#define HYX_RANGE(Name)                                                                                                \
  HyxMathInterval HyxMathFunctionXY::Name(const HyxMathInterval& x, const HyxMathInterval& y) const {                  \
    return HyxMathEstimateRange(x, y, [this](double x, double y) { return Name(x, y); });                              \
  }
HYX_RANGE(EvalFirstDerivX)
HYX_RANGE(EvalFirstDerivY)
HYX_RANGE(EvalSecondDerivX2)
HYX_RANGE(EvalSecondDerivXY)
HYX_RANGE(EvalSecondDerivY2)
#undef HYX_RANGE

void HyxMathFunctionXY::EvalJet(double x, double y, int order, double* jet) const {
  // The pointers behind a short jet aren't null, so the mask alone keeps Eval from writing there.
  // HyxMathExactFunctionXY::Eval calls EvalJet in its turn; a class derived from it that fell back
  // on this default would go round in circles.
  Eval(x, y, HyxMathMaskOfOrder(order), jet, jet + 1, jet + 2, jet + 3, jet + 4, jet + 5);
  if (order < 3) return;
  jet[6] = EvalThirdDerivX3(x, y);
  jet[7] = EvalThirdDerivX2Y(x, y);
  jet[8] = EvalThirdDerivXY2(x, y);
  jet[9] = EvalThirdDerivY3(x, y);
}

void HyxMathFunctionXY::EvalJet(const HyxMathInterval& x, const HyxMathInterval& y, int order,
                                HyxMathInterval* jet) const {
  jet[0] = Eval(x, y, HyxGetDefaultTolerance());
  if (order < 1) return;
  jet[1] = EvalFirstDerivX(x, y);
  jet[2] = EvalFirstDerivY(x, y);
  if (order < 2) return;
  jet[3] = EvalSecondDerivX2(x, y);
  jet[4] = EvalSecondDerivXY(x, y);
  jet[5] = EvalSecondDerivY2(x, y);
}

void HyxMathFunctionXY::EvalRow(double x, int n, const double* y, int order, double* jets) const {
  // With order 1 a jet has 3 numbers, so the one for y[2] starts at jets[6].
  for (int i = 0; i < n; ++i) EvalJet(x, y[i], order, jets + i * HyxMathJetSize(order));
}

void HyxMathFunctionXY::EvalGrid(int nu, const double* u, int nv, const double* v, int mask, double* f, double* fx,
                                 double* fy, double* fxx, double* fxy, double* fyy) const {
  // A null output must stay null, since Eval recognizes by that what to skip.
  const auto at = [](double* output, size_t i) { return output ? output + i : nullptr; };
  for (int i = 0; i < nu; ++i) {
    for (int j = 0; j < nv; ++j) {
      // The cast comes before the product, which could overflow an int: 50000 by 50000 points are
      // 2.5e9.
      const size_t k = static_cast<size_t>(i) * nv + j;
      Eval(u[i], v[j], mask, at(f, k), at(fx, k), at(fy, k), at(fxx, k), at(fxy, k), at(fyy, k));
    }
  }
}

void HyxMathFunctionXY::Eval(const HyxMathInterval& u, int nu, const HyxMathInterval& v, int nv, int mask, double* f,
                             double* fx, double* fy, double* fxx, double* fxy, double* fyy) const {
  const auto parameters = [](const HyxMathInterval& t, int n) {
    // A negative count would turn into a huge size; it gives an empty vector instead.
    std::vector<double> result(std::max(n, 0));
    for (int i = 0; i < n; ++i) result[i] = HyxMathEvenParameter(t, i, n);
    return result;
  };
  // Both temporary vectors live until the whole call has returned, so their data stays valid
  // inside EvalGrid.
  EvalGrid(nu, parameters(u, nu).data(), nv, parameters(v, nv).data(), mask, f, fx, fy, fxx, fxy, fyy);
}

void HyxMathFunctionXY::EvalThirdDeriv(double x, double y, double& x3, double& x2y, double& xy2, double& y3) const {
  double jet[10];
  EvalJet(x, y, 3, jet);
  x3 = jet[6];
  x2y = jet[7];
  xy2 = jet[8];
  y3 = jet[9];
}

HyxMathDiagnostic HyxMathFunctionXY::MinimizeNewton(double& u, double& v, const HyxMathInterval& uRange,
                                                    const HyxMathInterval& vRange, const HyxTolerance& tolerance,
                                                    HyxSoftwareConfiguration*) const {
  // Counts rounds of the outer loop. The halvings within a move, and its repeats along a border,
  // are not counted.
  constexpr int budget = 50;
  // The last steps still change the place, but change the value by no more than rounding.
  constexpr double rounding = 4 * std::numeric_limits<double>::epsilon();
  const double epsilon = tolerance.ParametricEpsilon();

  u = Clamp(u, uRange);
  v = Clamp(v, vRange);
  // jet belongs to the current (u, v) at all times, next to the place being tried. Whoever changes
  // u or v must replace jet too.
  double jet[6], next[6];
  EvalJet(u, v, 2, jet);

  enum Progress {
    Moved,
    Arrived,   // the whole step is below epsilon
    Blocked,   // the step had to be halved until it was below epsilon
    Lost       // the function gives no step
  };
  // One step inside the ranges, halved until the value falls.
  const auto move = [&](const HyxMathInterval& uFree, const HyxMathInterval& vFree) {
    const auto [stepU, stepV] = DescentStep(jet, u, uFree, v, vFree);
    // One NaN or infinity among the three makes the sum not finite, so a single test will do.
    if (!std::isfinite(stepU + stepV + jet[0])) return Lost;
    const double insideU = PartInside(uFree, stepU);
    const double insideV = PartInside(vFree, stepV);
    // The whole step is tried first, clamped. If it is 40 long in a range of width 4, the next
    // part is 0.1 and not 0.5, which would only be clamped to the same end again.
    for (double part = 1;; part = std::min({part / 2, insideU, insideV})) {
      const double nextU = Clamp(u + part * stepU, uFree);
      const double nextV = Clamp(v + part * stepV, vFree);
      // Measured after clamping, so a step that just presses against an end counts as no movement.
      const bool isLast = std::abs(nextU - u) < epsilon && std::abs(nextV - v) < epsilon;
      EvalJet(nextU, nextV, 2, next);
      // A NaN at the new place makes this false, so the step is halved rather than taken.
      const bool isBetter = next[0] <= jet[0] + rounding * std::abs(jet[0]);
      if (isBetter) {
        u = nextU;
        v = nextV;
        std::copy(next, next + 6, jet);
      }
      // This comes after the copy above, so that a last tiny improvement is still kept.
      if (isLast) return part == 1 ? Arrived : Blocked;
      if (isBetter) return Moved;
    }
  };

  for (int i = 0; i < budget; ++i) {
    Progress progress = move(uRange, vRange);
    // The slope jumps here, as it may between patches: the way goes on along their border.
    if (progress == Blocked) progress = move(HyxMathInterval(u), vRange);
    // An interval of one point holds its variable still. This second try, with v held, runs only
    // if the one with u held was blocked as well.
    if (progress == Blocked) progress = move(uRange, HyxMathInterval(v));
    if (progress == Lost) return HyxMathNotFound;
    // Being blocked in all three tries counts as success too: no shorter step was found to lead
    // lower.
    if (progress != Moved) return HyxMathSuccess;
  }
  return HyxMathNotFound;
}

unsigned char HyxMathExactFunctionXY::IsOption(int mask) const {
  // True if the mask has no bit outside of the two groups, so also for a mask of 0.
  return !(mask & ~(HyxMathMaskUpToSecond | HyxMathMaskRanges));
}

void HyxMathExactFunctionXY::Eval(double x, double y, int mask, double* f, double* fx, double* fy, double* fxx,
                                  double* fxy, double* fyy) const {
  double jet[HyxMathJetSize(2)];
  EvalJet(x, y, HyxMathOrderOfMask(mask), jet);
  // The jet may hold more than was asked for, as second derivatives bring the lower ones with
  // them. The mask is therefore tested again for each output.
  if (mask & HyxMathMaskValue && f) *f = jet[0];
  if (mask & HyxMathMaskFirst && fx) *fx = jet[1];
  if (mask & HyxMathMaskFirst && fy) *fy = jet[2];
  if (mask & HyxMathMaskSecond && fxx) *fxx = jet[3];
  if (mask & HyxMathMaskSecond && fxy) *fxy = jet[4];
  if (mask & HyxMathMaskSecond && fyy) *fyy = jet[5];
}

void HyxMathExactFunctionXY::EvalGrid(int nu, const double* u, int nv, const double* v, int mask, double* f, double* fx,
                                      double* fy, double* fxx, double* fxy, double* fyy) const {
  // Same order as the jet and HyxMathMaskOfJetEntry, so that one index k serves all three.
  double* const outputs[] = {f, fx, fy, fxx, fxy, fyy};
  const int order = HyxMathOrderOfMask(mask);
  const int size = HyxMathJetSize(order);
  // Holds one row of jets, and is overwritten for each u[i].
  HyxMathScratch jets(static_cast<size_t>(size) * std::max(nv, 0));
  for (int i = 0; i < nu; ++i) {
    EvalRow(u[i], nv, v, order, jets);
    for (int k = 0; k < size; ++k) {
      if (!(mask & HyxMathMaskOfJetEntry[k]) || !outputs[k]) continue;
      // Sorts the row's jets into separate arrays. With nv = 3 and order 1, fy at i = 1, j = 2
      // goes from jets[8] to fy[5].
      for (int j = 0; j < nv; ++j) outputs[k][static_cast<size_t>(i) * nv + j] = jets[j * size + k];
    }
  }
}
