#include "HyxMathSearch.h"
#include "HyxMathFunctionX.h"
#include "HyxMathFunctionXY.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <queue>
#include <vector>

HyxMathAttrList::HyxMathAttrList() : _tolerance(&HyxGetDefaultTolerance()) {}

namespace {
constexpr int budget = 4000;   // intervals or rectangles of one search

double Width(const HyxMathInterval& x) { return x.GetHigh() - x.GetLow(); }
double Middle(const HyxMathInterval& x) { return x.GetLow() + Width(x) / 2; }
HyxMathInterval LowHalf(const HyxMathInterval& x) { return {x.GetLow(), Middle(x)}; }
HyxMathInterval HighHalf(const HyxMathInterval& x) { return {Middle(x), x.GetHigh()}; }
bool CanBeHalved(const HyxMathInterval& x) { return x.GetLow() < Middle(x) && Middle(x) < x.GetHigh(); }
bool Misses0(const HyxMathInterval& range) { return range.GetLow() > 0 || range.GetHigh() < 0; }   // not for a NaN

// All roots of a function in an interval.
class RootSearch {
public:
  RootSearch(const HyxMathFunctionX& function, const HyxMathInterval& whole, const HyxTolerance& tolerance)
      : _function(function), _whole(whole), _tolerance(tolerance) {}

  bool Run() {   // false: the budget is used up
    AddEnd(_whole.GetLow());
    AddEnd(_whole.GetHigh());
    Search(_whole, 0);
    return _count <= budget;
  }

  // Ascending. Answers within 2^-16 of the whole from each other are one root, and that of smallest |f| stands for them.
  std::vector<double> GetRoots() {
    std::sort(_answers.begin(), _answers.end(), [](const Answer& a, const Answer& b) { return a.x < b.x; });
    std::vector<double> roots;
    for (auto first = _answers.begin(), end = first; first != _answers.end(); first = end) {
      for (++end; end != _answers.end() && end->x - std::prev(end)->x <= 0x1p-16 * Width(_whole);) ++end;
      roots.push_back(std::min_element(first, end, [](const Answer& a, const Answer& b) { return a.size < b.size; })->x);
    }
    return roots;
  }

private:
  struct Answer {
    double x, size;   // size = |f(x)|
  };

  void Add(double x) { _answers.push_back({x, std::abs(_function.Eval(x))}); }

  void AddEnd(double x) {   // if there is a root, which rounding may have moved out of the interval
    if (std::abs(_function.Eval(x)) < _tolerance.ParametricEpsilon() * std::abs(_function.EvalFirstDeriv(x))) Add(x);
  }

  void Search(const HyxMathInterval& part, int depth) {
    if (++_count > budget) return;
    HyxMathInterval ranges[2];   // of the value and the first derivative
    _function.EvalJet(part, 1, ranges);
    if (Misses0(ranges[0])) return;
    const bool isMonotone = Misses0(ranges[1]), isSmallest = depth == 20 || !CanBeHalved(part);
    if (isMonotone || isSmallest) AddSignChange(part);
    if (isMonotone) return;
    if (isSmallest) {   // a multiple root
      for (const double x : {part.GetLow(), Middle(part), part.GetHigh()}) Add(x);
      return;
    }
    Search(LowHalf(part), depth + 1);
    Search(HighHalf(part), depth + 1);
  }

  void AddSignChange(const HyxMathInterval& part) {
    const double low = part.GetLow(), high = part.GetHigh(), fLow = _function.Eval(low), fHigh = _function.Eval(high);
    double x = fLow == 0 ? low : fHigh == 0 ? high
                                            : Middle(part);
    if (fLow == 0 || fHigh == 0) Add(x);
    else if ((fLow < 0) != (fHigh < 0) && _function.SolveNewton(low, high, fLow, fHigh, 0, x, _tolerance, nullptr, nullptr) == 0) Add(x);
  }

  const HyxMathFunctionX& _function;
  const HyxMathInterval _whole;
  const HyxTolerance& _tolerance;
  int _count = 0;
  std::vector<Answer> _answers;
};

// The part of x where a function is smallest: one end if it only rises or only falls.
HyxMathInterval GetLowestPart(const HyxMathInterval& x, const HyxMathInterval& slope) {
  return slope.GetLow() >= 0 ? HyxMathInterval(x.GetLow()) : slope.GetHigh() <= 0 ? HyxMathInterval(x.GetHigh())
                                                                                  : x;
}

struct Lowest {
  double u, v;    // a place of the smallest value
  double value;   // met there; HyxdoubleMax when none is a number
  double bound;   // no value is smaller
};

// The smallest value over a rectangle: the part whose range reaches lowest is halved, until none reaches below the best value met.
// `ranges(u, v, out)` gives the ranges of f, fu and fv, `value(u, v)` that of f.
template <class Ranges, class Value>
Lowest FindLowest(const HyxMathInterval& wholeU, const HyxMathInterval& wholeV, const HyxTolerance& tolerance, Ranges ranges, Value value) {
  Lowest lowest{wholeU.GetLow(), wholeV.GetLow(), HyxdoubleMax, 0};
  const auto isLower = [&](double f) {
    return f < lowest.value - tolerance.RelativeEpsilon() * (std::abs(lowest.value) + tolerance.Scale());
  };
  const auto visit = [&](double u, double v) {
    if (const double f = value(u, v); isLower(f)) lowest.u = u, lowest.v = v, lowest.value = f;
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
  const auto add = [&](HyxMathInterval u, HyxMathInterval v) {
    HyxMathInterval range[3];
    for (bool isShrinking = true; isShrinking; ++count) {
      ranges(u, v, range);
      const double widthU = Width(u), widthV = Width(v);
      u = GetLowestPart(u, range[1]), v = GetLowestPart(v, range[2]);
      isShrinking = Width(u) < widthU || Width(v) < widthV;
    }
    visit(Middle(u), Middle(v));
    const double changeU = Width(u) * std::max(-range[1].GetLow(), range[1].GetHigh());
    const double changeV = Width(v) * std::max(-range[2].GetLow(), range[2].GetHigh());
    parts.push({u, v, std::max(-HyxdoubleMax, range[0].GetLow()), changeU > changeV});   // a NaN reaches lowest
  };

  for (add(wholeU, wholeV); isLower(parts.top().bound) && count < budget;) {
    const Part part = parts.top();
    if (!CanBeHalved(part.isHalvedAlongU ? part.u : part.v)) break;
    parts.pop();
    if (part.isHalvedAlongU) add(LowHalf(part.u), part.v), add(HighHalf(part.u), part.v);
    else add(part.u, LowHalf(part.v)), add(part.u, HighHalf(part.v));
  }
  lowest.bound = parts.top().bound;
  return lowest;
}

// Newton's steps on the derivative, from a place that is near already, as long as they get shorter and the function gets no larger.
double Polish(const HyxMathFunctionX& function, const HyxMathInterval& whole, double x, double sign) {
  double last = 0x1p-10 * Width(whole);
  for (int i = 0; i < 20; ++i) {
    const double step = -function.EvalFirstDeriv(x) / function.EvalSecondDeriv(x), next = HyxMathInterval(x + step).ClampTo(whole).GetLow();
    if (!(std::abs(step) < last) || !(sign * function.Eval(next) <= sign * function.Eval(x))) break;
    last = std::abs(step);
    x = next;
  }
  return x;
}

// sign: 1 for the minimum, -1 for the maximum.
HyxMathDiagnostic FindExtremum(const HyxMathFunctionX* function, const HyxMathInterval& whole, const HyxMathAttrList& attributes, double sign,
                               HyxMathSetOfPointsND& where) {
  if (!function || where.GetDimension() != 1) HyxQelnull();
  const Lowest lowest = FindLowest(
      whole, HyxMathInterval(), attributes.GetTolerance(),
      [&](const HyxMathInterval& t, const HyxMathInterval&, HyxMathInterval* out) {
        function->EvalJet(t, 1, out);
        if (sign < 0) out[0] = -out[0], out[1] = -out[1];
        out[2] = HyxMathInterval();
      },
      [&](double t, double) { return sign * function->Eval(t); });
  if (lowest.value == HyxdoubleMax) return 1;
  const double x = Polish(*function, whole, lowest.u, sign);
  where.AddPoint(&x);
  return 0;
}
}

HyxMathDiagnostic SolveFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole, const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                 HyxMathSetOfPointsND& roots) {
  if (!function || roots.GetDimension() != 1) HyxQelnull();
  RootSearch search(*function, whole, attributes.GetTolerance());
  if (!search.Run()) return 1;
  for (const double root : search.GetRoots()) roots.AddPoint(&root);
  return 0;
}

HyxMathDiagnostic MinimizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole, const HyxMathAttrList& attributes,
                                    HyxSoftwareConfiguration*, HyxMathSetOfPointsND& where) {
  return FindExtremum(function, whole, attributes, 1, where);
}

HyxMathDiagnostic MaximizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole, const HyxMathAttrList& attributes,
                                    HyxSoftwareConfiguration*, HyxMathSetOfPointsND& where) {
  return FindExtremum(function, whole, attributes, -1, where);
}

void ComputeOptimalImageFunctionXY(const HyxMathFunctionXY* function, const HyxMathInterval& u, const HyxMathInterval& v, const HyxTolerance& tolerance,
                                   const HyxMathAttrScaleOption&, double& low, double& high) {
  if (!function) HyxQelnull();
  const auto getBound = [&](double sign) {
    const auto ranges = [&](const HyxMathInterval& u, const HyxMathInterval& v, HyxMathInterval* out) {
      function->EvalJet(u, v, 1, out);
      for (int i = 0; i < 3 && sign < 0; ++i) out[i] = -out[i];
    };
    return sign * FindLowest(u, v, tolerance, ranges, [&](double u, double v) { return sign * function->Eval(u, v); }).bound;
  };
  low = getBound(1);
  high = getBound(-1);
}
