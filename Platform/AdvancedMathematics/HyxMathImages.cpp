#include "HyxMathFunctionXY.h"
#include "HyxMathSearch.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <queue>

namespace {

typedef double Sense;   // factor that makes the value looked for the smallest one
constexpr Sense Lowest = 1, Highest = -1;

struct Rectangle {
  double bound;   // no value in it lies below
  HyxMathInterval u, v;
  bool changesMoreAlongU;
  bool operator<(const Rectangle& other) const { return bound > other.bound; }   // the queue has its largest on top
};

bool CanBeHalved(const HyxMathInterval& x) { return x.GetLow() < x.GetMiddle() && x.GetMiddle() < x.GetHigh(); }

double LargestChange(const HyxMathInterval& x, const HyxMathInterval& slope) {
  return x.GetWidth() * std::max(-slope.GetLow(), slope.GetHigh());
}

// The part of x where a function is lowest: one end if it only rises or only falls.
HyxMathInterval LowestPart(const HyxMathInterval& x, const HyxMathInterval& slope) {
  if (slope.GetLow() >= 0) return HyxMathInterval(x.GetLow());
  if (slope.GetHigh() <= 0) return HyxMathInterval(x.GetHigh());
  return x;
}

// A bound that a function, or its negative, never gets below, and reaches but for rounding. Of the rectangles, the one
// whose range reaches lowest is halved, until that is no lower than a value met.
double FindBound(Sense sense, const HyxMathFunctionXY& function, const HyxMathInterval& wholeU,
                 const HyxMathInterval& wholeV, const HyxTolerance& tolerance) {
  constexpr int mostRectangles = 4000;
  double best = HyxdoubleMax;
  const auto visit = [&](double u, double v) { best = std::min(best, sense * function.Eval(u, v)); };
  std::priority_queue<Rectangle> open;
  const auto add = [&](HyxMathInterval u, HyxMathInterval v) {
    HyxMathInterval jet[3];
    double width;
    do {
      width = u.GetWidth() + v.GetWidth();
      function.EvalJet(u, v, 1, jet);
      if (sense == Highest) std::transform(jet, jet + 3, jet, std::negate());
      u = LowestPart(u, jet[1]);
      v = LowestPart(v, jet[2]);
    } while (u.GetWidth() + v.GetWidth() < width);
    const double bound = jet[0].GetLow();
    const bool changesMoreAlongU = LargestChange(u, jet[1]) > LargestChange(v, jet[2]);
    open.push({std::max(-HyxdoubleMax, bound), u, v, changesMoreAlongU});   // a NaN reaches lowest
  };

  for (const double u : {wholeU.GetLow(), wholeU.GetHigh()})
    for (const double v : {wholeV.GetLow(), wholeV.GetHigh()}) visit(u, v);
  add(wholeU, wholeV);
  for (int count = 1; count < mostRectangles; count += 2) {
    const auto [bound, u, v, changesMoreAlongU] = open.top();
    if (!(bound < best - tolerance.RelativeEpsilon() * (std::abs(best) + tolerance.Scale()))) break;
    if (!CanBeHalved(changesMoreAlongU ? u : v)) break;
    open.pop();
    const double middleU = u.GetMiddle(), middleV = v.GetMiddle();
    if (changesMoreAlongU) {
      for (const double y : {v.GetLow(), v.GetHigh()}) visit(middleU, y);
      add({u.GetLow(), middleU}, v);
      add({middleU, u.GetHigh()}, v);
    } else {
      for (const double x : {u.GetLow(), u.GetHigh()}) visit(x, middleV);
      add(u, {v.GetLow(), middleV});
      add(u, {middleV, v.GetHigh()});
    }
  }
  return sense * open.top().bound;
}

}

void ComputeOptimalImageFunctionXY(const HyxMathFunctionXY* function, const HyxMathInterval& u,
                                   const HyxMathInterval& v, const HyxTolerance& tolerance,
                                   const HyxMathAttrScaleOption&, double& low, double& high) {
  if (!function) HyxQelnull();
  low = FindBound(Lowest, *function, u, v, tolerance);
  high = FindBound(Highest, *function, u, v, tolerance);
}
