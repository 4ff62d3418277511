#include "HyxMathEstimate.h"
#include "HyxMathFunctionX.h"
#include "HyxMathSearch.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>
#include <queue>
#include <vector>

namespace {

typedef double Sense;   // factor that makes the value looked for the smallest one
constexpr Sense Minimum = 1, Maximum = -1;

constexpr double noValue = HyxdoubleMax;   // stands where the function is no number

// How to search a function, by what is known of it.
struct Plan {
  bool hasRanges;   // of its values and of its slope
  // The range of the slope leaves out steps of the value, which are of order 0. One that is taken from samples may
  // leave out its own steps, too.
  int stepOrder;
  // How many parts the search begins with. Prime numbers keep waves and corners from falling on all their ends.
  int firstParts;
  // Where a part is divided. Corners lie at round shares, and there some curves answer now for one side, now for the
  // other.
  double share;
  // Rounding blurs what lies in a part narrower than this. It is a share of the interval or, near an x where that is
  // less, of |x|.
  double narrow;
};
constexpr Plan ByValues{false, 0, 719, 0.4567, 1e-7};
constexpr Plan ByRanges{true, 1, 23, 0.4567, 1e-7};
constexpr Plan ByExactRanges{true, 0, 1, 0.5, 1e-9};

const Plan& PlanFor(const HyxMathFunctionX& function) {
  if (function.IsOption(HyxMathMaskRanges)) return ByExactRanges;
  return function.IsOption(HyxMathMaskValueRange) ? ByRanges : ByValues;
}

// Finds where a function, or its negative, is smallest. Of the parts between known places, the one where it may get
// lowest is divided next, until none can get below the best value met.
class ExtremeSearch {
public:
  ExtremeSearch(Sense sense, const HyxMathFunctionX& function, const HyxMathInterval& whole,
                const HyxTolerance& tolerance)
      : _sense(sense), _function(function), _whole(whole), _tolerance(tolerance), _plan(PlanFor(function)) {}

  // Null when no value met is a number.
  std::optional<double> Run() {
    const int last = _plan.firstParts;
    for (int i = 0; i <= last; ++i)
      AddPlace(HyxMathEvenParameter(_whole, i, last + 1), i > 0 ? i - 1 : none, i < last ? i + 1 : none);
    for (int i = 0; i < last; ++i) Judge(i);
    while (const std::optional<int> part = TakeNextPart()) Divide(*part);
    if (Best().f == noValue) return {};
    LookFromItsSide();
    return Best().x;
  }

private:
  // A known place. Its index stands for the part from there to the next one, too.
  struct Place {
    double x, f;
    int before, next;   // indices, or none
    double bound;       // how low the function may get in the part
  };
  static constexpr int none = -1;

  // The part with the lowest bound comes first and, of several, the widest.
  struct Candidate {
    double bound, negativeWidth;
    int part;
    auto operator<=>(const Candidate&) const = default;
  };

  const Place& Best() const { return _places[_best]; }
  double WidthOf(int part) const { return _places[_places[part].next].x - _places[part].x; }

  // Whether a value is below the best one by more than rounding.
  bool IsBetter(double f) const {
    const double rounding = _tolerance.RelativeEpsilon();
    return f < Best().f - rounding * std::abs(Best().f) - std::min(rounding * _largest, _tolerance.AbsoluteEpsilon());
  }

  void AddPlace(double x, int before, int next) {
    const double f = _sense * _function.Eval(x);
    const bool isNumber = f < noValue;
    _places.push_back({x, isNumber ? f : noValue, before, next, noValue});
    if (isNumber) {
      _largest = std::max(_largest, std::abs(f));
      _highest = std::max(_highest, f);
    }
    if (IsBetter(f)) _best = static_cast<int>(_places.size()) - 1;
  }

  // The part to divide next, or null when the search is done.
  std::optional<int> TakeNextPart() {
    while (!_open.empty() && IsWorthDividing(_open.top().bound)) {
      const auto [bound, negativeWidth, part] = _open.top();
      _open.pop();
      if (bound == _places[part].bound) return part;   // else it has been judged anew since
    }
    // Narrow parts are divided beside the best place only. So one of many equal extremes gets exact.
    for (const int part : {Best().before, _best})
      if (part != none && IsBetter(_places[part].bound)) return part;
    return {};
  }

  bool IsWorthDividing(double bound) const {
    constexpr size_t mostPlaces = 10'000;
    constexpr size_t manyPlaces = 2000;
    constexpr double smallGain =
        1e-6;   // as a share of the range of values: derivatives that are differences are level but for that
    if (_places.size() >= mostPlaces || !IsBetter(bound)) return false;
    if (_places.size() < manyPlaces) return true;
    const double range = _highest - Best().f;
    // Ranges are too wide for what is flat, as for the height of a circle over its own plane.
    return _plan.hasRanges ? range > _tolerance.Resolution() : bound < Best().f - smallGain * range;
  }

  void Divide(int low) {
    const int high = _places[low].next, middle = static_cast<int>(_places.size());
    AddPlace(std::lerp(_places[low].x, _places[high].x, _plan.share), low, high);
    _places[low].next = middle;
    _places[high].before = middle;
    Judge(low);
    Judge(middle);
    // The new value tells how the function comes to the parts beside this one.
    for (const int part : {_places[low].before, high})
      if (part != none && _places[part].next != none && IsJudgedByValues(part)) Judge(part);
  }

  // At a knot, the equation of a curve answers for the side that it has looked at last, and the caller asks for the
  // value next. The best place has that of the neighbour whose value is nearer.
  void LookFromItsSide() const {
    const auto apart = [this](int i) { return i == none ? noValue : std::abs(_places[i].f - Best().f); };
    const int neighbour = apart(Best().before) < apart(Best().next) ? Best().before : Best().next;
    _function.Eval(_places[neighbour].x);
  }

  bool IsNarrow(int part) const {
    constexpr double roundingOfX = 16 * std::numeric_limits<double>::epsilon();
    const double x = std::abs(_places[part].x);
    return WidthOf(part) <=
           std::max(_plan.narrow * std::min(_whole.GetWidth(), x + _tolerance.Scale()), roundingOfX * x);
  }
  bool IsJudgedByValues(int part) const { return !_plan.hasRanges || IsNarrow(part); }

  void Judge(int part) {
    const double bound = IsJudgedByValues(part) ? BoundByValues(part) : BoundByRange(part);
    _places[part].bound = bound;
    if (bound <= Best().f && !IsNarrow(part)) _open.push({bound, -WidthOf(part), part});
  }

  double BoundByRange(int part) const {
    const HyxMathInterval t(_places[part].x, _places[_places[part].next].x);
    if (!_givesSlopesToo) {
      const double bound = LowestOf(_function.Eval(t));
      if (!IsBetter(bound)) return bound;
    }
    HyxMathInterval jet[2];   // ranges of the function and of its slope
    _function.EvalJet(t, 1, jet);
    if (IsContradicted(part, jet[1])) return -HyxdoubleMax;   // nothing is known of it
    const bool isMonotone = (jet[1].GetLow() > 0 || jet[1].GetHigh() < 0) && !_function.HasStep(t, _plan.stepOrder);
    if (isMonotone) return noValue;   // it is smallest at an end, which is known
    return LowestOf(jet[0]);
  }
  double LowestOf(const HyxMathInterval& range) const { return _sense == Minimum ? range.GetLow() : -range.GetHigh(); }
  // Whether the values at the ends of a part show what the samples of its slope have left out.
  bool IsContradicted(int part, const HyxMathInterval& slope) const {
    if (_plan.stepOrder == 0) return false;
    const double change = _sense * (_places[_places[part].next].f - _places[part].f);
    return HyxMathContradiction(WidthOf(part), change, slope) > _tolerance.ParametricEpsilon();
  }

  // The function may bend in the part by several times as much as it does at the part's ends.
  double BoundByValues(int part) const {
    const Place &low = _places[part], &high = _places[low.next];
    constexpr double roundingOfX = 4 * std::numeric_limits<double>::epsilon();
    // So near a knot, the equation of a curve may answer for either side.
    const double besideKnot = _plan.stepOrder > 0 ? _tolerance.ParametricEpsilon() : 0;
    const double narrowest =
        besideKnot + _tolerance.RelativeEpsilon() * _whole.GetWidth() + roundingOfX * std::abs(low.x);
    if (!(WidthOf(part) > narrowest)) return noValue;   // the ends may lie on either side of a step
    constexpr double mostBend = 6, mostBendWhereNarrow = 2.5;
    const bool isNarrow = WidthOf(part) < 0.1 * _whole.GetWidth() / _plan.firstParts;
    const double bend = std::max(BendAt(low, high, &Place::before), BendAt(high, low, &Place::next));
    return std::min(low.f, high.f) - (isNarrow ? mostBendWhereNarrow : mostBend) * bend;
  }

  // How far the function is, at the other end of a part, from the straight line that leads there over `end`. The line
  // comes from the nearest place that is about as far away on the other side. Beyond the ends of the interval and of
  // the domain, the function is thought of as level.
  double BendAt(const Place& end, const Place& other, int Place::*away) const {
    constexpr double aboutAsFar = 0.99;
    if (end.f == noValue) return 0;
    const double width = std::abs(other.x - end.x);
    int from = end.*away;
    while (from != none && std::abs(_places[from].x - end.x) < aboutAsFar * width) from = _places[from].*away;
    const bool isKnown = from != none && _places[from].f != noValue;
    const double slope = isKnown ? (end.f - _places[from].f) / std::abs(end.x - _places[from].x) : 0;
    const double change = other.f == noValue ? 0 : other.f - end.f;
    return std::abs(change - slope * width);
  }

  const Sense _sense;
  const HyxMathFunctionX& _function;
  const HyxMathInterval _whole;
  const HyxTolerance& _tolerance;
  const Plan& _plan;
  // Functions made of others work out the range of the slope anyway. For the rest it takes long, and few parts need it.
  const bool _givesSlopesToo = dynamic_cast<const HyxMathExactFunctionX*>(&_function);
  std::vector<Place> _places;
  std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> _open;
  int _best = 0;
  double _largest = 0;          // |f| met
  double _highest = -noValue;   // f met
};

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

HyxMathDiagnostic AddExtreme(Sense sense, const HyxMathFunctionX* function, const HyxMathInterval& whole,
                             const HyxMathAttrList& attributes, HyxMathSetOfPointsND& where) {
  if (!function || where.GetDimension() != 1) HyxQelnull();
  const std::optional<double> found = ExtremeSearch(sense, *function, whole, attributes.GetTolerance()).Run();
  if (!found) return HyxMathNotFound;
  const bool isEnd = *found == whole.GetLow() || *found == whole.GetHigh();
  const double x = isEnd ? *found : Polish(sense, *function, whole, *found);
  where.AddPoint(&x);
  return HyxMathSuccess;
}

}

HyxMathDiagnostic MinimizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                    const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                    HyxMathSetOfPointsND& where) {
  return AddExtreme(Minimum, function, whole, attributes, where);
}

HyxMathDiagnostic MaximizeFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                    const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                    HyxMathSetOfPointsND& where) {
  return AddExtreme(Maximum, function, whole, attributes, where);
}
