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
  // The range of the slope comes from samples, as that of the equations of curves does.
  bool hasSampledSlopes;
  // How many parts the search begins with. Prime numbers keep waves and corners from falling on all their ends.
  int firstParts;
  // Where a part is divided. Corners lie at round shares, and there some curves answer now for one side, now for the
  // other.
  double share;
  // Rounding blurs what lies in a part narrower than this. It is a share of the interval or, near an x where that is
  // less, of |x|.
  double narrow;
};
constexpr Plan ByValues{false, false, 719, 0.4567, 1e-7};
constexpr Plan ByRanges{true, true, 23, 0.4567, 1e-7};
constexpr Plan ByExactRanges{true, false, 1, 0.5, 1e-9};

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
    const double x = Polish(Best().x);
    if (x == Best().x) LookFromItsSide();   // polishing has looked beside it
    return x;
  }

private:
  // A known place. Its index stands for the part from there to the next one, too.
  struct Place {
    double x, f;
    int before, next;   // indices, or none
    double bound;       // how low the function may get in the part
  };
  static constexpr int none = -1;
  // After so many places, only a plain gain is worth another one.
  static constexpr size_t enoughForMost = 2000;
  // With so many, a search ends at the latest. Some of them are kept to make the best place exact.
  static constexpr size_t mostPlaces = 10'000, keptForBest = 200;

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
    constexpr double share = HyxTolerance::RelativeEpsilon();
    return f < Best().f - share * std::abs(Best().f) - std::min(share * _largest, _tolerance.AbsoluteEpsilon());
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
      const int part = _open.top().part;
      _open.pop();
      // Ranges are too wide for what is nearly level, as the distance of a circle from a point beside its centre. After
      // so many places, the values must promise a gain, too.
      const bool isRangeEnough = !_plan.hasRanges || _places.size() < enoughForMost;
      if (isRangeEnough || IsWorthDividing(BoundByValues(part))) return part;
    }
    // Narrow parts are divided beside the best place only. So one of many equal extremes gets exact.
    if (_places.size() >= mostPlaces) return {};
    for (const int part : {Best().before, _best})
      if (part != none && IsBetter(_places[part].bound)) return part;
    return {};
  }

  // Whether it is worth another place to divide a part where the function may get so low.
  bool IsWorthDividing(double bound) const {
    constexpr size_t enoughForLevels = 1000;
    const size_t count = _places.size();
    const double range = _highest - Best().f;
    if (count < enoughForMost) {
      if (_plan.hasRanges) return IsBetter(bound);
      // Rounded values are level around an extreme, and may be better in between.
      if (count < enoughForLevels && range > 0 && bound <= Best().f) return true;
      // Values alone don't tell how much rounding is in them.
      return IsBetter(bound + _tolerance.RelativeEpsilon() * _tolerance.Scale());
    }
    // Some functions are level but for rounding, as the height of a circle over its own plane and the numeric slope of
    // a line. Other numeric slopes are so between their steps.
    constexpr double flatShare = 1e-9, smallGain = 1e-6;
    const double flat = _plan.hasRanges ? _tolerance.AbsoluteEpsilon() : flatShare * _largest;
    return count < mostPlaces - keptForBest && range > flat && IsBetter(bound + smallGain * range);
  }

  void Divide(int low) {
    const int high = _places[low].next, middle = static_cast<int>(_places.size());
    AddPlace(std::lerp(_places[low].x, _places[high].x, _plan.share), low, high);
    _places[low].next = middle;
    _places[high].before = middle;
    Judge(low);
    Judge(middle);
  }

  // At a knot, the equation of a curve answers for the side that it has looked at last, and the caller asks for the
  // value next. The best value came from the side of the neighbour whose value is nearer.
  void LookFromItsSide() const {
    const Place& best = Best();
    const auto difference = [&](int i) { return std::abs(_places[i].f - best.f); };
    const bool isBefore = best.next == none || (best.before != none && difference(best.before) < difference(best.next));
    _function.Eval(_places[isBefore ? best.before : best.next].x);
  }

  bool IsNarrow(int part) const {
    constexpr double roundingOfX = 16 * std::numeric_limits<double>::epsilon();
    const double x = std::abs(_places[part].x);
    const double share = _plan.narrow * std::min(_whole.GetWidth(), x + _tolerance.Scale());
    return WidthOf(part) <= std::max(share, roundingOfX * x);
  }

  void Judge(int part) {
    const bool isNarrow = IsNarrow(part);
    const double bound = _plan.hasRanges && !isNarrow ? BoundByRange(part) : BoundByValues(part);
    _places[part].bound = bound;
    if (bound <= Best().f && !isNarrow) _open.push({bound, -WidthOf(part), part});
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
    // The range of the slope leaves out steps of the value, which are of order 0, and samples leave out its own.
    const int stepOrder = _plan.hasSampledSlopes ? 1 : 0;
    const bool isMonotone = (jet[1].GetLow() > 0 || jet[1].GetHigh() < 0) && !_function.HasStep(t, stepOrder);
    if (isMonotone) return noValue;   // it is smallest at an end, which is known
    return LowestOf(jet[0]);
  }
  double LowestOf(const HyxMathInterval& range) const { return _sense == Minimum ? range.GetLow() : -range.GetHigh(); }
  // Whether the values at the ends of a part show what the samples of its slope have left out.
  bool IsContradicted(int part, const HyxMathInterval& slope) const {
    if (!_plan.hasSampledSlopes) return false;
    const double change = _sense * (_places[_places[part].next].f - _places[part].f);
    return HyxMathContradiction(WidthOf(part), change, slope) > _tolerance.ParametricEpsilon();
  }

  // The function may bend in the part by several times as much as it does at the part's ends.
  double BoundByValues(int part) const {
    const Place &low = _places[part], &high = _places[low.next];
    const double width = WidthOf(part);
    // So near a knot, the equation of a curve may answer for either side.
    const double besideKnot = _plan.hasSampledSlopes ? _tolerance.ParametricEpsilon() : 0;
    const double rounding =
        HyxTolerance::RelativeEpsilon() * _whole.GetWidth() + std::numeric_limits<double>::epsilon() * std::abs(low.x);
    if (!(width > besideKnot + rounding)) return noValue;   // the ends may lie on either side of a step

    // The highest of noisy values, and what stands between two steps, may lie within one of the first parts. In smaller
    // ones, tips and ends of the domain need no more than the second factor.
    constexpr double mostBend = 12, mostBendOfSmallPart = 2.5, smallShare = 0.2;
    const bool isSmall = width < smallShare * _whole.GetWidth() / _plan.firstParts;
    const double bend = std::max(BendAt(low, low.before, high), BendAt(high, high.next, low));
    return std::min(low.f, high.f) - (isSmall ? mostBendOfSmallPart : mostBend) * bend;
  }

  // How far the value at the other end of a part is from the straight line that leads there over this end, from the
  // place beyond. Outside of the interval and of its domain, the function is thought of as level.
  double BendAt(const Place& end, int beyond, const Place& otherEnd) const {
    if (end.f == noValue) return 0;
    const bool isKnownBeyond = beyond != none && _places[beyond].f != noValue;
    const bool isKnownInside = otherEnd.f != noValue;
    if (!isKnownBeyond && !isKnownInside) return HyxdoubleMax;   // a single value tells nothing
    const double slope = isKnownBeyond ? (end.f - _places[beyond].f) / (end.x - _places[beyond].x) : 0;
    const double change = isKnownInside ? otherEnd.f - end.f : 0;
    return std::abs(change - slope * (otherEnd.x - end.x));
  }

  // Newton's steps on the derivative, from a place that is near already, as long as they get shorter and the value gets
  // no worse.
  double Polish(double x) const {
    constexpr int maxSteps = 20;
    constexpr double longestStepShare = 0x1p-10;   // of the interval
    if (x == _whole.GetLow() || x == _whole.GetHigh()) return x;
    double last = longestStepShare * _whole.GetWidth();
    for (int i = 0; i < maxSteps; ++i) {
      const double step = -_function.EvalFirstDeriv(x) / _function.EvalSecondDeriv(x);
      if (!(std::abs(step) < last)) break;
      const double next = std::clamp(x + step, _whole.GetLow(), _whole.GetHigh());
      if (!(_sense * _function.Eval(next) <= _sense * _function.Eval(x))) break;
      last = std::abs(step);
      x = next;
    }
    return x;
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
  double _largest = 0;          // of all |f| met
  double _highest = -noValue;   // of all f met
};

HyxMathDiagnostic AddExtreme(Sense sense, const HyxMathFunctionX* function, const HyxMathInterval& whole,
                             const HyxMathAttrList& attributes, HyxMathSetOfPointsND& where) {
  if (!function || where.GetDimension() != 1) HyxQelnull();
  const std::optional<double> found = ExtremeSearch(sense, *function, whole, attributes.GetTolerance()).Run();
  if (!found) return HyxMathNotFound;
  where.AddPoint(&*found);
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
