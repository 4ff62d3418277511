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

HyxMathInterval GetEvenPart(const HyxMathInterval& x, int i, int count) {
  return {HyxMathEvenParameter(x, i, count + 1), HyxMathEvenParameter(x, i + 1, count + 1)};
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
