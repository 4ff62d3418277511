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

// All roots of a function in an interval. It is halved until each part has no root, or the function only rises or only
// falls there. What stays undecided in the smallest parts is a multiple root, a corner, a pole or a jump.
class RootSearch {
public:
  RootSearch(const HyxMathFunctionX& function, const HyxMathInterval& whole, const HyxTolerance& tolerance)
      : _function(function), _whole(whole), _tolerance(tolerance) {}

  // Answers false when the search was given up.
  bool Run() {
    AddEnd(_whole.GetLow());
    const int firstParts = GetNumberOfFirstParts(_function);
    Place low = PlaceAt(_whole.GetLow());
    for (int i = 0; i < firstParts; ++i) {
      const Place high = PlaceAt(GetEvenPart(_whole, i, firstParts).GetHigh());
      Search(low, high);
      low = high;
    }
    AddEnd(_whole.GetHigh());
    return !IsGivenUp();
  }

  // The roots in ascending order. Of the answers that stand for one root, the one with the smallest |f| counts.
  std::vector<double> GetRoots() const {
    const auto isSmaller = [](const Answer& a, const Answer& b) { return a.size < b.size; };
    std::vector<double> roots;
    auto first = _answers.begin();
    while (first != _answers.end()) {
      auto end = std::next(first);
      while (end != _answers.end() && IsSameRoot(*std::prev(end), *end)) ++end;
      const Answer& best = *std::min_element(first, end, isSmaller);
      if (best.size < noRoot) roots.push_back(best.x);
      first = end;
    }
    return roots;
  }

private:
  struct Place {
    double x, f;
  };
  enum Direction { Falling = -1, Undecided = 0, Rising = 1 };
  struct Answer {
    double x, size;         // size = |f(x)|
    Direction direction;    // of the function at x
    HyxMathInterval part;   // x alone unless undecided
  };
  // The size of an answer that is no root. It only joins those around a multiple root.
  static constexpr double noRoot = std::numeric_limits<double>::infinity();

  // Around a root at which the function is flat, it is 0 up to rounding over a stretch. These are shares of the whole
  // interval.
  static constexpr double smallestFlatPart = 0x1p-13;   // which is not halved any more
  static constexpr double mostFlat = 0.01;              // with more in all, the search is given up

  bool IsGivenUp() const { return _count > budget || _flatWidth > mostFlat * _whole.GetWidth(); }

  Place PlaceAt(double x) const { return {x, _function.Eval(x)}; }
  Answer At(double x, Direction direction, const HyxMathInterval& part) const {
    return {x, std::abs(_function.Eval(x)), direction, part};
  }

  // Near x, parts of this width are not halved any more.
  double SmallestWidth(double x) const {
    constexpr double share = 1e-6;
    return share * std::min(_whole.GetWidth(), std::max(1.0, std::abs(x)));
  }

  // Solve finds a root up to rounding. A place that is so far from the answer surely lies on the same side of the root.
  double ClearWay(double x) const { return 4 * (std::abs(x) + _tolerance.Scale()) * _tolerance.RelativeEpsilon(); }

  bool IsNull(double f) const { return std::abs(f) <= _tolerance.AbsoluteEpsilon(); }
  // Whether the function is 0 up to rounding all over a part. The places between the ends are uneven, so that no wave
  // has a root at each of them.
  bool IsFlat(const Place& low, const Place& high) const {
    const auto isNullAt = [&](double share) { return IsNull(_function.Eval(std::lerp(low.x, high.x, share))); };
    return IsNull(low.f) && IsNull(high.f) && isNullAt(0.3) && isNullAt(0.64);
  }

  // Around a multiple root, rounding gives several answers. Two neighbours are two roots only when the function isn't 0
  // between them, and either turns there or has room to.
  bool IsSameRoot(const Answer& a, const Answer& b) const {
    constexpr double partsBetween = 16;
    const bool isNear = b.part.GetLow() - a.part.GetHigh() <= partsBetween * SmallestWidth(b.x);
    const bool turnsBetween = a.direction * b.direction < 0;
    if (isNear && !turnsBetween) return true;
    const double between = std::lerp(a.x, b.x, 0.4);   // in the middle, a symmetric function may have a pole
    // Within one flat stretch, rounding may leave parts without an answer.
    const bool mayBeFlat = !turnsBetween && b.x - a.x <= mostFlat * _whole.GetWidth();
    if (mayBeFlat && IsNull(_function.Eval(between))) return true;
    return !Misses0(_function.Eval(HyxMathInterval(between)));
  }

  // Whether |f| falls towards an answer from both sides. At a pole it rises, even if the value at the pole itself is
  // small, as that of a fraction may be. A function that steps over 0 need not fall.
  bool IsApproached(const Answer& answer) const {
    constexpr double partsNear = 2, partsFar = 64;
    constexpr double riseOfPole = 8;   // of |f|, on the way from far to near
    if (IsNull(answer.size)) return true;
    const auto sizeAt = [&](double parts) {
      const double x = answer.x + parts * std::max(SmallestWidth(answer.x), ClearWay(answer.x));
      return _whole.IsContaining(x) ? std::abs(_function.Eval(x)) : std::numeric_limits<double>::infinity();
    };
    const double before = sizeAt(-partsNear), behind = sizeAt(partsNear);
    const bool isPole = before > riseOfPole * sizeAt(-partsFar) && behind > riseOfPole * sizeAt(partsFar);
    const bool falls = before >= 2 * answer.size && behind >= 2 * answer.size && !isPole;
    return falls || IsCrossedInSteps(answer.x);
  }

  // Whether the function jumps over 0 there: from either side, it hardly changes any more on the last bit of the way.
  bool IsJump(const Answer& answer) const {
    if (IsNull(answer.size)) return false;
    const double away = 2 * SmallestWidth(answer.x);
    const double near = std::max(away / 128, ClearWay(answer.x));
    const double before = _function.Eval(answer.x - near), behind = _function.Eval(answer.x + near);
    const auto hardlyChanges = [&](double f, double side) {
      constexpr double mostChange = 0.125;   // of f, over half the way to the answer
      constexpr double mostFall = 16;        // a value that has fallen more, on the way from `away`, may be rounding
      return std::abs(_function.Eval(answer.x + side * near / 2) - f) < mostChange * std::abs(f) &&
             std::abs(_function.Eval(answer.x + side * away)) < mostFall * std::abs(f);
    };
    return (before < 0) != (behind < 0) && hardlyChanges(before, -1) && hardlyChanges(behind, 1) &&
           !IsCrossedInSteps(answer.x);
  }

  // Whether the function steps over 0 at x, by no more than the resolution or as it does everywhere.
  bool IsCrossedInSteps(double x) const {
    const Place before = PlaceAt(x - ClearWay(x)), behind = PlaceAt(x + ClearWay(x));
    if ((before.f < 0) == (behind.f < 0)) return false;
    const double step = std::abs(behind.f - before.f);
    return step <= _tolerance.Resolution() || (GoesOnInSteps(before, step, -1) && GoesOnInSteps(behind, step, 1));
  }

  // Whether the function goes on from a step over 0 in steps, as one does that is computed in single precision: it
  // makes another such step away from 0, and hardly changes on the way there. Smooth pieces between gaps do change.
  bool GoesOnInSteps(const Place& from, double step, double side) const {
    constexpr double farthest = 0x1p-10;   // to the next step, as a share of the whole interval
    constexpr double leastShare = 0.25;    // of the step over 0, for the next one
    constexpr double mostSlope = 0.0625;   // on the way there, as a share of the mean slope
    const auto changeAfter = [&](double way) {
      return std::copysign(1.0, from.f) * (_function.Eval(from.x + side * way) - from.f);
    };
    const double shortest = ClearWay(from.x);
    double near = 0, far = shortest;
    while (changeAfter(far) < step / 2) {
      near = far;
      far *= 2;
      if (far > farthest * _whole.GetWidth()) return false;
      if (!_whole.IsContaining(from.x + side * far)) return true;   // the other side tells
    }
    while (far - near > shortest) {
      const double middle = std::midpoint(near, far);
      (changeAfter(middle) < step / 2 ? near : far) = middle;
    }
    if (!(changeAfter(far) - changeAfter(near) >= leastShare * step)) return false;
    // Differences of such values hop to and fro, so one place on the way is enough.
    for (double way = near / 4; way > shortest; way /= 4)
      if (std::abs(changeAfter(way)) <= mostSlope * step * (way / near)) return true;
    return false;
  }

  // Adds an end of the interval if it has a root, which rounding may have moved to just outside. On a gentle slope it
  // moves a root farther.
  void AddEnd(double x) {
    const double slope = _function.EvalFirstDeriv(x);
    const Answer end = At(x, slope > 0 ? Rising : slope < 0 ? Falling : Undecided, HyxMathInterval(x));
    const double farthest = IsNull(end.size) ? SmallestWidth(x) : _tolerance.ParametricEpsilon();
    if (end.size == 0 || end.size < farthest * std::abs(slope)) _answers.push_back(end);
  }

  // Whether the values at its ends show a root, a pole or a jump in a part. A root at the low end belongs to the part
  // before.
  static bool Reaches0(const Place& low, const Place& high) {
    return high.f == 0 || (low.f < 0 && high.f > 0) || (low.f > 0 && high.f < 0);
  }

  void Search(const Place& low, const Place& high) {
    ++_count;
    if (IsGivenUp()) return;
    const HyxMathInterval part(low.x, high.x);
    HyxMathInterval ranges[2];   // of the function and of its slope
    _function.EvalJet(part, _givesSlopesToo ? 1 : 0, ranges);
    // Rounding, or a poor estimate, may take the range off 0 though the values don't agree.
    if (Misses0(ranges[0]) && !Reaches0(low, high)) return;
    if (!_givesSlopesToo) ranges[1] = _function.EvalFirstDeriv(part);
    if (Misses0(ranges[1]) && !_function.HasStep(part, 0) && TakeAsMonotone(low, high, ranges[1])) return;
    if (part.GetWidth() <= smallestFlatPart * _whole.GetWidth() && IsFlat(low, high)) {
      _flatWidth += part.GetWidth();
      return AddUndecided(low, high);
    }
    if (part.GetWidth() <= SmallestWidth(part.GetMiddle()) || !CanBeHalved(part)) return AddUndecided(low, high);
    const Place middle = PlaceAt(part.GetMiddle());
    Search(low, middle);
    Search(middle, high);
  }

  // Adds the root of a part in which the function only rises or only falls. Answers false when the values contradict
  // the slope, as they may where that is an estimate.
  bool TakeAsMonotone(const Place& low, const Place& high, const HyxMathInterval& slope) {
    if (!IsPossibleChange(high.f - low.f, high.x - low.x, slope)) return false;
    if (!Reaches0(low, high)) return true;
    const double x = Solve(low, high);
    const Answer root = At(x, slope.GetLow() > 0 ? Rising : Falling, HyxMathInterval(x));
    if (!IsApproached(root) || IsJump(root)) return false;
    _answers.push_back(root);
    return true;
  }

  // Adds the best answer in a part that isn't halved any more.
  void AddUndecided(const Place& low, const Place& high) {
    const HyxMathInterval part(low.x, high.x);
    const Place middle = PlaceAt(part.GetMiddle());
    std::vector<double> places = {low.x, middle.x, high.x};
    // Where a parabola through the three values turns back.
    const double turn = middle.x - part.GetWidth() / 4 * (high.f - low.f) / (high.f - 2 * middle.f + low.f);
    if (part.IsContaining(turn)) places.push_back(turn);
    if ((low.f < 0) != (middle.f < 0)) places.push_back(Solve(low, middle));
    if ((middle.f < 0) != (high.f < 0)) places.push_back(Solve(middle, high));

    Answer best{middle.x, noRoot, Undecided, part};
    for (const double x : places) {
      const Answer answer = At(x, Undecided, part);
      if (IsJump(answer)) return;
      if (answer.size < best.size && IsApproached(answer)) best = answer;
    }
    _answers.push_back(best);
  }

  // A root between two places where the signs differ.
  double Solve(const Place& low, const Place& high) const {
    if (low.f == 0) return low.x;
    if (high.f == 0) return high.x;
    double x = std::midpoint(low.x, high.x);
    _function.SolveNewton(low.x, high.x, low.f, high.f, 0, x, _tolerance, nullptr, nullptr);
    return x;
  }

  const HyxMathFunctionX& _function;
  const HyxMathInterval _whole;
  const HyxTolerance& _tolerance;
  // The functions of this library work out the range of the slope anyway. For others it takes many values.
  const bool _givesSlopesToo = dynamic_cast<const HyxMathExactFunctionX*>(&_function);
  int _count = 0;
  double _flatWidth = 0;          // of the parts that are 0 up to rounding
  std::vector<Answer> _answers;   // in ascending order
};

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

HyxMathDiagnostic SolveFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                 const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                 HyxMathSetOfPointsND& roots) {
  if (!function || roots.GetDimension() != 1) HyxQelnull();
  RootSearch search(*function, whole, attributes.GetTolerance());
  if (!search.Run()) return HyxMathNotFound;
  for (const double root : search.GetRoots()) roots.AddPoint(&root);
  return HyxMathSuccess;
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
