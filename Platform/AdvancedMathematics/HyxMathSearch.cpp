#include "HyxMathSearch.h"
#include "HyxMathEstimate.h"
#include "HyxMathFunctionX.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <functional>
#include <limits>
#include <numeric>
#include <queue>
#include <vector>

HyxMathAttrList::HyxMathAttrList() : _tolerance(&HyxGetDefaultTolerance()) {}

namespace {
constexpr int budget = 4000;   // intervals or rectangles of one search

HyxMathInterval LowHalf(const HyxMathInterval& x) { return {x.GetLow(), x.GetMiddle()}; }
HyxMathInterval HighHalf(const HyxMathInterval& x) { return {x.GetMiddle(), x.GetHigh()}; }
bool CanBeHalved(const HyxMathInterval& x) { return x.GetLow() < x.GetMiddle() && x.GetMiddle() < x.GetHigh(); }
bool Misses0(const HyxMathInterval& range) { return range.GetLow() > 0 || range.GetHigh() < 0; }   // false for a NaN

// Whether a function may change so much over a part of this width. An estimated range of the slope leaves out steps.
bool IsPossibleChange(double change, double width, const HyxMathInterval& slope) {
  const HyxMathInterval aboutWidth(width / 2, width * 2);
  return (slope * aboutWidth).IsContaining(change);
}

HyxMathInterval GetEvenPart(const HyxMathInterval& x, int i, int count) {
  return {HyxMathEvenParameter(x, i, count + 1), HyxMathEvenParameter(x, i + 1, count + 1)};
}

// The number of parts with which a search begins. Estimated ranges are taken from a few samples, which would overlook
// what is narrow in the whole interval.
int GetNumberOfFirstParts(const HyxMathFunctionX& function) {
  constexpr int partsOfEstimates = 32;
  return function.IsOption(HyxMathMaskValueRange | HyxMathMaskFirstRange) ? 1 : partsOfEstimates;
}

// The part of x where a function is smallest: one end if it only rises or only falls.
HyxMathInterval GetLowestPart(const HyxMathInterval& x, const HyxMathInterval& slope) {
  if (slope.GetLow() >= 0) return HyxMathInterval(x.GetLow());
  if (slope.GetHigh() <= 0) return HyxMathInterval(x.GetHigh());
  return x;
}

double GetLargestChange(const HyxMathInterval& x, const HyxMathInterval& slope) {
  return x.GetWidth() * std::max(-slope.GetLow(), slope.GetHigh());
}

typedef double Sense;   // factor that makes the value looked for the smallest one
constexpr Sense Minimum = 1, Maximum = -1;

// How long a search for an extreme value goes on.
struct Effort {
  int firstParts;      // along u, with which it begins
  double leastWidth;   // of a part along u that is halved, as a share of the whole
  int mostPoints;      // of the parts that can't be halved
};

struct Extremum {
  double u, v;    // a place of the extreme value
  bool isFound;   // false when no value met is a number
  double bound;   // no value lies beyond
};

// The smallest or largest value of a function over a rectangle. The part whose range reaches farthest is halved, until
// none reaches beyond the best value met. `ranges(u, v, order, out)` gives the range of f, and with the order 1 those
// of fu and fv too; `value(u, v)` gives the value of f.
template <class Ranges, class Value>
Extremum FindExtremum(Sense sense, const HyxMathInterval& wholeU, const HyxMathInterval& wholeV, const Effort& effort,
                      const HyxTolerance& tolerance, const Ranges& ranges, const Value& value) {
  // From here on the smallest value is looked for, of f or -f.
  double bestU = wholeU.GetLow(), bestV = wholeV.GetLow();
  double best = HyxdoubleMax;
  const auto isBetter = [&](double f) {
    return f < best - tolerance.RelativeEpsilon() * (std::abs(best) + tolerance.Scale());
  };
  const auto visit = [&](double u, double v) {
    const double f = sense * value(u, v);
    if (!isBetter(f)) return;
    bestU = u;
    bestV = v;
    best = f;
  };
  for (const double u : {wholeU.GetLow(), wholeU.GetHigh()})
    for (const double v : {wholeV.GetLow(), wholeV.GetHigh()}) visit(u, v);

  struct Part {
    HyxMathInterval u, v;
    double bound;
    bool isHalvedAlongU;
    bool operator<(const Part& other) const { return bound > other.bound; }   // the queue has its largest on top
  };
  std::priority_queue<Part> parts;
  int count = 0;
  const auto evaluate = [&](const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* range) {
    ranges(u, v, order, range);
    if (sense == Maximum) std::transform(range, range + 3, range, std::negate());
    ++count;
  };
  const auto push = [&](const HyxMathInterval& u, const HyxMathInterval& v, double bound, bool isHalvedAlongU) {
    parts.push({u, v, std::max(-HyxdoubleMax, bound), isHalvedAlongU});   // a NaN reaches farthest
  };
  const auto add = [&](HyxMathInterval u, HyxMathInterval v) {
    HyxMathInterval range[3];
    for (bool isShrinking = true; isShrinking;) {
      evaluate(u, v, 1, range);
      const double widthU = u.GetWidth(), widthV = v.GetWidth();
      u = GetLowestPart(u, range[1]);
      v = GetLowestPart(v, range[2]);
      isShrinking = u.GetWidth() < widthU || v.GetWidth() < widthV;
    }
    visit(u.GetMiddle(), v.GetMiddle());
    const bool isHalvedAlongU = GetLargestChange(u, range[1]) > GetLargestChange(v, range[2]);
    push(u, v, range[0].GetLow(), isHalvedAlongU);
  };

  if (effort.firstParts == 1) {
    add(wholeU, wholeV);
  } else {
    for (int i = 0; i < effort.firstParts; ++i) {
      const HyxMathInterval u = GetEvenPart(wholeU, i, effort.firstParts);
      HyxMathInterval range[3];
      evaluate(u, wholeV, 0, range);   // most of these parts are never halved, and need no slopes
      push(u, wholeV, range[0].GetLow(), /*isHalvedAlongU=*/true);
    }
  }
  // A part that can't be halved any more lies at a step, and is put aside.
  const double leastWidth = effort.leastWidth * wholeU.GetWidth();
  int pointCount = 0;
  double bound = HyxdoubleMax;   // of the parts put aside
  while (!parts.empty() && isBetter(parts.top().bound) && count < budget && pointCount < effort.mostPoints) {
    const Part part = parts.top();
    parts.pop();
    const bool isTooNarrow = part.isHalvedAlongU && part.u.GetWidth() < leastWidth;
    if (isTooNarrow || !CanBeHalved(part.isHalvedAlongU ? part.u : part.v)) {
      bound = std::min(bound, part.bound);
      ++pointCount;
    } else if (part.isHalvedAlongU) {
      add(LowHalf(part.u), part.v);
      add(HighHalf(part.u), part.v);
    } else {
      add(part.u, LowHalf(part.v));
      add(part.u, HighHalf(part.v));
    }
  }
  if (!parts.empty()) bound = std::min(bound, parts.top().bound);
  return {bestU, bestV, best < HyxdoubleMax, sense * bound};
}

// Newton's steps on the derivative, from a place that is near already, as long as they get shorter and the value gets
// no worse.
double Polish(Sense sense, const HyxMathFunctionX& function, const HyxMathInterval& whole, double x) {
  constexpr int maxSteps = 20;
  constexpr double longestStepShare = 0x1p-10;   // of the interval
  double last = longestStepShare * whole.GetWidth();
  for (int i = 0; i < maxSteps; ++i) {
    const double step = -function.EvalFirstDeriv(x) / function.EvalSecondDeriv(x);
    if (!(std::abs(step) < last)) break;
    const double next = std::clamp(x + step, whole.GetLow(), whole.GetHigh());
    if (!(sense * function.Eval(next) <= sense * function.Eval(x))) break;
    last = std::abs(step);
    x = next;
  }
  return x;
}

HyxMathDiagnostic AddExtremum(Sense sense, const HyxMathFunctionX* function, const HyxMathInterval& whole,
                              const HyxMathAttrList& attributes, HyxMathSetOfPointsND& where) {
  if (!function || where.GetDimension() != 1) HyxQelnull();
  const int firstParts = GetNumberOfFirstParts(*function);
  const bool isEstimated = firstParts > 1;
  // Noise has thousands of steps, so not all are followed to the end.
  const Effort effort{firstParts, /*leastWidth=*/isEstimated ? 0x1p-30 : 0, /*mostPoints=*/32};
  // An estimated slope leaves out steps that the values show. But over tiny parts, rounding contradicts any slope.
  const auto showsStep = [&](const HyxMathInterval& t, const HyxMathInterval& slope) {
    constexpr double tiny = 1e-6;   // as a share of the interval
    return isEstimated && t.GetWidth() > tiny * whole.GetWidth() &&
           !IsPossibleChange(function->Eval(t.GetHigh()) - function->Eval(t.GetLow()), t.GetWidth(), slope);
  };
  const auto ranges = [&](const HyxMathInterval& t, const HyxMathInterval&, int order, HyxMathInterval* out) {
    function->EvalJet(t, order, out);
    if (order > 0 && (function->HasStep(t, 0) || showsStep(t, out[1]))) out[1] = {-HyxMathInfinite, HyxMathInfinite};
  };
  const auto value = [&](double t, double) { return function->Eval(t); };
  const Extremum extremum =
      FindExtremum(sense, whole, HyxMathInterval(), effort, attributes.GetTolerance(), ranges, value);
  if (!extremum.isFound) return HyxMathNotFound;
  const double x = Polish(sense, *function, whole, extremum.u);
  where.AddPoint(&x);
  return HyxMathSuccess;
}
}

HyxMathDiagnostic MinimizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                    const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                    HyxMathSetOfPointsND& where) {
  return AddExtremum(Minimum, function, whole, attributes, where);
}

HyxMathDiagnostic MaximizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                    const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                    HyxMathSetOfPointsND& where) {
  return AddExtremum(Maximum, function, whole, attributes, where);
}

void ComputeOptimalImageFunctionXY(const HyxMathFunctionXY* function, const HyxMathInterval& u,
                                   const HyxMathInterval& v, const HyxTolerance& tolerance,
                                   const HyxMathAttrScaleOption&, double& low, double& high) {
  if (!function) HyxQelnull();
  const auto ranges = [&](const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* out) {
    function->EvalJet(u, v, order, out);
  };
  const auto value = [&](double u, double v) { return function->Eval(u, v); };
  const Effort effort{/*firstParts=*/1, /*leastWidth=*/0, /*mostPoints=*/1};   // others wouldn't narrow the bound
  low = FindExtremum(Minimum, u, v, effort, tolerance, ranges, value).bound;
  high = FindExtremum(Maximum, u, v, effort, tolerance, ranges, value).bound;
}
