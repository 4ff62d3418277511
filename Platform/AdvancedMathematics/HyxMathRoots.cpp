#include "HyxMathEstimate.h"
#include "HyxMathFunctionX.h"
#include "HyxMathSearch.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxQelnull.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <numeric>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace {

struct Place {
  double x, f;
};

// All roots of a function in an interval. It is halved until each part has no root, or the function only rises or only
// falls there.
//
// One question tells a root from a jump over 0 and from a pole: does |f| still fall on the last bit of the way there?
class RootSearch {
public:
  RootSearch(const HyxMathFunctionX& function, const HyxMathInterval& whole, const HyxTolerance& tolerance)
      : _function(function), _whole(whole), _tolerance(tolerance) {}

  // Answers false when the search was given up.
  bool Run() {
    const int firstParts = CountFirstParts();
    AddEnd(_whole.GetLow(), 1);
    Place low = At(_whole.GetLow());
    for (int i = 1; i <= firstParts; ++i) {
      const Place high = At(HyxMathEvenParameter(_whole, i, firstParts + 1));
      _largest = std::fmax(std::abs(low.f), std::abs(high.f));
      Search(low, high);
      low = high;
    }
    CloseUndecided();
    AddEnd(_whole.GetHigh(), -1);
    JoinAtSteps();
    return !IsGivenUp() && _meetsNumbers;
  }

  // In ascending order.
  std::vector<double> GetRoots() const {
    std::vector<double> roots;
    for (const Root& root : _roots) roots.push_back(root.x);
    return roots;
  }

private:
  struct Stretch {
    Place low, high;
  };
  struct Root {
    double x, size;          // size = |f(x)|
    HyxMathInterval place;   // in which the root is the only one
    bool isUndecided;
  };

  // ---- The function near a place

  // Beyond an end of the interval the function may not exist, so the end stands for what lies there.
  Place At(double x) const {
    const double inside = std::clamp(x, _whole.GetLow(), _whole.GetHigh());
    return {inside, _function.Eval(inside)};
  }
  // |f|, which is infinite where the function doesn't exist.
  static double SizeOf(const Place& place) {
    return std::fmin(std::abs(place.f), std::numeric_limits<double>::infinity());
  }
  double SizeAt(double x) const { return SizeOf(At(x)); }
  // Whether so small a difference between values near x is mere rounding. The range at a single place tells how much of
  // that there is, as in the height of a curve over a plane far from the origin. Where it is wide, there is a step.
  // Samples can't tell either from the other, so for them it is a share of the values.
  bool IsRounding(double difference, double x) const {
    if (difference <= 0) return true;
    if (difference > _tolerance.Resolution()) return false;
    if (!_hasTrueRange)
      return difference <= std::min(_tolerance.RelativeEpsilon() * _largest, _tolerance.AbsoluteEpsilon());
    const double rounding = _function.Eval(HyxMathInterval(x)).GetWidth();
    return difference <= rounding && rounding <= _tolerance.Resolution();
  }
  bool IsNull(const Place& place) const {
    const double size = std::abs(place.f);
    return size <= _tolerance.AbsoluteEpsilon() || IsRounding(size, place.x);
  }

  // How near to a crossing |f| is looked at, in roundings of its place.
  static constexpr double leastRoundings = 16, mostRoundings = 256;

  // How well a crossing is known. In a short interval far from 0 it is known better than usual.
  double Rounding(double x) const {
    constexpr double finest = 16 * std::numeric_limits<double>::epsilon(), shareOfWhole = 1e-9;
    constexpr double usualShare = 4 * HyxTolerance::RelativeEpsilon();
    const double usual = usualShare * (std::abs(x) + _tolerance.Scale());
    return std::max(std::min(usual, shareOfWhole * _whole.GetWidth()), finest * std::abs(x));
  }
  // How well a place is known at which the function only touches 0. Near x, parts of this width are not halved.
  double Blur(double x) const {
    constexpr double share = 1e-6;
    return std::max(share * std::min(_whole.GetWidth(), std::max(1.0, std::abs(x))), Rounding(x));
  }

  // Whether |f| falls all the way to x, from one side at least. It takes two falls, as a step gives one.
  bool IsApproached(double x, double bit) const {
    constexpr double mostLeft = 0.8;   // of |f|, when three quarters of the way are gone
    const auto falls = [&](double way) {
      const double far = SizeAt(x + way), near = SizeAt(x + way / 4), nearest = SizeAt(x + way / 16);
      return near < mostLeft * far && nearest < mostLeft * near;
    };
    return falls(-bit) || falls(bit);
  }

  // Whether the function has a root at x, where its sign changes.
  bool IsCrossing(double x) const {
    const double rounding = Rounding(x);
    const Place before = At(x - rounding), behind = At(x + rounding);
    if (std::abs(before.f) + std::abs(behind.f) <= _tolerance.Resolution()) return true;
    if (IsApproached(x, std::clamp(Blur(x), leastRoundings * rounding, mostRoundings * rounding))) return true;

    // The ways on which a function that goes on in steps makes one each, as shares of the interval. Over the longer
    // one, a wave of a long function may turn back.
    constexpr double shares[] = {0x1p-10, 0x1p-14};
    const double step = behind.f - before.f;
    const auto goesOn = [&](double share) {
      const double way = share * _whole.GetWidth();
      return GoesOnInSteps(x, step, -way) || GoesOnInSteps(x, step, way);
    };
    return ChangesSign(before, behind) && std::ranges::any_of(shares, goesOn);
  }

  // How much the function changes with its largest step on the way from one place to another. A positive `direction`
  // asks for a step up, a negative one for a step down. It is found by halving, always into the half that changes more
  // in this direction.
  double FindStep(Place from, Place to, double direction) const {
    while (std::abs(to.x - from.x) > Rounding(from.x)) {
      const Place middle = At(std::midpoint(from.x, to.x));
      const bool isNearer = direction * (middle.f - from.f) > direction * (to.f - middle.f);
      (isNearer ? to : from) = middle;
    }
    return to.f - from.f;
  }

  // Whether the function makes more steps like that at x, as one does that is computed in single precision. Each of the
  // next parts must hold one. They are as wide as `way`, and lie behind x, or before it where that is negative.
  bool GoesOnInSteps(double x, double step, double way) const {
    constexpr int parts = 6;
    constexpr double leastShare = 0.0625;   // of the step at x, for the others
    const double side = std::copysign(1, way);
    if (!_whole.IsContaining(x + parts * way)) return false;
    for (int i = 0; i < parts; ++i) {
      const double next = FindStep(At(x + i * way + side * Rounding(x)), At(x + (i + 1) * way), side * step);
      if (!(side * next / step >= leastShare)) return false;
    }
    return true;
  }

  // Whether |f| gets much larger on the way from a place where it is small.
  bool Rises(const Place& from, double way) const {
    constexpr double leastRise = 2;   // times as large
    return SizeAt(from.x + way) >= leastRise * SizeOf(from);
  }

  // Whether the function has a root at x, where |f| is smallest.
  bool IsTouching(double x) const {
    const Place place = At(x);
    const double blur = Blur(x);
    return IsNull(place) || (Rises(place, -blur) && Rises(place, blur) && IsApproached(x, blur));
  }

  // ---- The search

  static constexpr double mostUndecided = 0.01;   // of the interval
  static constexpr double undecidedBlurs = 16;    // between an undecided place and the next root, at least
  static constexpr double crossingBlurs = 2;      // between two crossings, at least

  // A search that gets on comes to its end, and one that gets nowhere is given up soon.
  bool IsGivenUp() const {
    constexpr int leastParts = 4000, morePartsForAll = 16000;   // that may be looked at
    const double shareDone = (_reached - _whole.GetLow()) / _whole.GetWidth();
    return _count > leastParts + morePartsForAll * shareDone || _undecidedWidth > mostUndecided * _whole.GetWidth();
  }

  // A few samples of the whole would overlook what is narrow. Each part takes nine.
  int CountFirstParts() const {
    constexpr int forTrueValues = 32, forSamples = 80;
    if (_isExact) return 1;
    return _hasTrueRange ? forTrueValues : forSamples;
  }

  static bool Misses0(const HyxMathInterval& range) { return range.GetLow() > 0 || range.GetHigh() < 0; }
  // False where a value is no number. A root at the high end belongs to the part in which the sign changes.
  static bool ChangesSign(const Place& low, const Place& high) {
    return (low.f < 0 && high.f >= 0) || (low.f >= 0 && high.f < 0);
  }

  // Whether the function may change so much between two places.
  bool IsPossibleChange(const Place& low, const Place& high, const HyxMathInterval& slope) const {
    return IsRounding(HyxMathContradiction(high.x - low.x, high.f - low.f, slope), low.x);
  }

  // Whether a tip may touch 0 so close beside an end that the slope doesn't show it.
  bool MayHideTip(const Place& low, const Place& high, const HyxMathInterval& slope) const {
    constexpr double blurs = 8;   // over so many, numeric slopes see the other side of a tip
    const double smallest = std::min(std::abs(low.f), std::abs(high.f));
    const double steepest = std::max(std::abs(slope.GetLow()), std::abs(slope.GetHigh()));
    return smallest > _tolerance.AbsoluteEpsilon() && smallest <= blurs * Blur(low.x) * steepest;
  }

  // The range that the function's own values show, whatever it is made of. Its ends are NaN if no value is a number.
  HyxMathInterval SampleRange(const HyxMathInterval& part) const { return _function.HyxMathFunctionX::Eval(part); }

  // Whether a part has no root although the range of the value holds 0. The range of a difference of large functions is
  // far too wide, and the slope cuts it. But the slope is estimated, so the function's own values must agree. Where
  // they contradict it, as far from 0, they decide alone.
  bool IsCutOff(const HyxMathInterval& part, const Place& middle, const HyxMathInterval& slope,
                bool isSlopeRight) const {
    const bool missesBySlope = !isSlopeRight || Misses0(middle.f + slope * (part - middle.x));
    return missesBySlope && Misses0(SampleRange(part));
  }

  // What is known of the roots in a part.
  enum Content { NoNumbers, NoRoot, OneCrossing, Anything };

  Content Judge(const Place& low, const Place& high) const {
    const HyxMathInterval part(low.x, high.x);
    if (std::isnan(low.f) && std::isnan(high.f) && std::isnan(SampleRange(part).GetLow())) return NoNumbers;
    if (std::isnan(low.f) || std::isnan(high.f)) return Anything;

    const bool changesSign = ChangesSign(low, high);
    HyxMathInterval ranges[2];   // of the function and of its slope; exact functions work out both together
    if (_isExact) _function.EvalJet(part, 1, ranges);
    else if (!changesSign) ranges[0] = _function.Eval(part);   // otherwise it holds 0
    if (!changesSign && Misses0(ranges[0])) return NoRoot;
    if (_function.HasStep(part, 0)) return Anything;   // the slope leaves it out

    constexpr double between = 0.31;   // uneven, so that no wave looks level
    const Place early = At(std::lerp(low.x, high.x, between)), middle = At(part.GetMiddle());
    const HyxMathInterval slope = _isExact ? ranges[1] : _function.EvalFirstDeriv(part);
    const bool isSlopeRight = IsPossibleChange(low, early, slope) && IsPossibleChange(early, middle, slope) &&
                              IsPossibleChange(middle, high, slope);
    if (!changesSign && !_hasTrueRange && IsCutOff(part, middle, slope, isSlopeRight)) return NoRoot;
    if (!isSlopeRight || !Misses0(slope)) return Anything;

    // Where all is 0 but for rounding, the slope means nothing.
    const auto isRounding = [&](const Place& place) { return IsRounding(std::abs(place.f), place.x); };
    if (isRounding(low) && isRounding(early) && isRounding(middle) && isRounding(high)) return Anything;
    if (changesSign) return OneCrossing;
    return MayHideTip(low, high, slope) ? Anything : NoRoot;
  }

  void Search(const Place& low, const Place& high) {
    if (IsGivenUp()) return;
    ++_count;
    _reached = low.x;
    const Content content = Judge(low, high);
    _meetsNumbers |= content != NoNumbers;
    if (content == NoNumbers || content == NoRoot) return;
    if (content == OneCrossing) {
      const double x = Solve(low, high);
      if (IsCrossing(x)) return Add({x, SizeAt(x), HyxMathInterval(x), false});
      // Otherwise it is a pole or a step that wasn't told, and there may be roots beside it.
    }

    constexpr double smallestNullPart = 1.0 / 800;   // of the interval
    const double width = high.x - low.x;
    const Place middle = At(low.x + width / 2);
    const bool isSmallest = width <= Blur(middle.x) || !(low.x < middle.x && middle.x < high.x);
    const bool isNull = IsNull(low) && IsNull(middle) && IsNull(high);
    if (isSmallest || (isNull && width <= smallestNullPart * _whole.GetWidth())) return AddUndecided(low, high);
    Search(low, middle);
    Search(middle, high);
  }

  // The crossing between two places where the signs differ. Each round halves the way between them at least. It also
  // looks where the root would lie if the function were a straight line times an exponential one (Ridders: A new
  // algorithm for computing a single root of a real continuous function), and just beyond that place. It ends where the
  // function has no number.
  double Solve(Place low, Place high) const {
    const auto narrowAt = [&](const Place& place) {
      if (std::isnan(low.f)) return;
      (ChangesSign(low, place) ? high : low) = place;
    };
    const auto narrow = [&](double x) {
      if (x > low.x && x < high.x) narrowAt(At(x));
    };
    const auto isFound = [&] { return low.f == 0 || high.f == 0 || high.x - low.x <= Rounding(low.x); };
    constexpr int mostRounds = 200;   // for intervals of a few numbers
    for (int i = 0; i < mostRounds && !isFound() && !std::isnan(low.f); ++i) {
      const Place middle = At(std::midpoint(low.x, high.x));
      const double share = middle.f / std::sqrt(middle.f * middle.f - low.f * high.f);
      const double guess = middle.x + (low.f < 0 ? -share : share) * (high.x - middle.x);
      narrowAt(middle);
      narrow(guess);
      narrow(guess == low.x ? guess + Rounding(guess) / 2 : guess - Rounding(guess) / 2);
    }
    return std::abs(high.f) <= std::abs(low.f) ? high.x : low.x;
  }

  // Parts that lie near each other are one place.
  void AddUndecided(const Place& low, const Place& high) {
    _undecidedWidth += high.x - low.x;
    if (_undecided && low.x - _undecided->high.x <= undecidedBlurs * Blur(low.x)) {
      _undecided->high = high;
    } else {
      CloseUndecided();
      _undecided = {low, high};
    }
  }

  // Adds the root in the undecided place, if it has one.
  void CloseUndecided() {
    if (!_undecided) return;
    auto [low, high] = *std::exchange(_undecided, {});
    const HyxMathInterval place(low.x, high.x);
    // At a knot, the equation of a curve may answer for either side. So it is looked at from outside first.
    const Place before = At(low.x - Rounding(low.x)), behind = At(high.x + Rounding(high.x));
    if (ChangesSign(before, behind)) {
      low = before;
      high = behind;
    }
    const bool isCrossed = ChangesSign(low, high);
    const double x = isCrossed ? Solve(low, high) : FindSmallest(place);
    // A step or a pole leaves a few parts undecided. Where there are many, the function hops to and fro over 0.
    constexpr double mostBlursOfStep = 8;
    const bool isNoisy = place.GetWidth() > mostBlursOfStep * Blur(x);
    if (isCrossed ? isNoisy || IsCrossing(x) : IsTouching(x)) Add({x, SizeAt(x), place, true});
  }

  // Where |f| is smallest in a narrow place.
  double FindSmallest(HyxMathInterval place) const {
    constexpr int rounds = 4, parts = 8;   // each round leaves a quarter
    Place best = At(place.GetLow());
    for (int round = 0; round < rounds; ++round) {
      for (int i = 0; i <= parts; ++i) {
        const Place next = At(HyxMathEvenParameter(place, i, parts + 1));
        if (SizeOf(next) < SizeOf(best)) best = next;
      }
      const double aside = place.GetWidth() / parts;
      place = {std::max(place.GetLow(), best.x - aside), std::min(place.GetHigh(), best.x + aside)};
    }
    return best.x;
  }

  // Adds an end of the interval if it has a root, which rounding may have moved to just outside. On a gentle slope it
  // moves a root farther.
  void AddEnd(double x, double inwards) {
    const Place end = At(x);
    const double blur = Blur(x), bit = std::min(blur, mostRoundings * Rounding(x));
    const bool isRoot = IsApproached(x, bit) || (IsNull(end) && Rises(end, inwards * blur));
    if (isRoot) Add({x, SizeOf(end), HyxMathInterval(x), false});
  }

  // Of the answers that stand for one root, the one with the smallest |f| counts.
  void Add(const Root& root) {
    CloseUndecided();
    if (_roots.empty() || !IsSame(_roots.back(), root)) {
      _roots.push_back(root);
      return;
    }
    Root& last = _roots.back();
    if (root.size < last.size) {
      last.x = root.x;
      last.size = root.size;
    }
    last.place.AddInside(root.place);
    last.isUndecided = last.isUndecided && root.isUndecided;
  }

  bool IsSame(const Root& a, const Root& b) const {
    const double blurs = a.isUndecided || b.isUndecided ? undecidedBlurs : crossingBlurs;
    const double from = a.place.GetHigh(), to = b.place.GetLow();
    if (to - from <= blurs * Blur(b.x)) return true;
    constexpr double share = 0.4;   // of the way: in the middle, a symmetric function may have a pole
    const Place between = At(std::lerp(from, to, share));
    return to - from <= mostUndecided * _whole.GetWidth() && IsRounding(std::abs(between.f), between.x);
  }

  // ---- Where two pieces nearly meet

  // There, the function may cross 0 just before its step, with it, and just behind it. As it gets to the other side
  // only once, that is one root: the one with the smallest |f|.
  void JoinAtSteps() {
    constexpr double share = 1e-4;   // of the interval: roots farther apart are cuts of their own
    const auto areApart = [&](const Root& a, const Root& b) {
      return b.place.GetLow() - a.place.GetHigh() > share * _whole.GetWidth();
    };
    std::vector<Root> joined;
    for (auto first = _roots.begin(); first != _roots.end();) {
      const auto last = std::adjacent_find(first, _roots.end(), areApart);
      const auto next = last == _roots.end() ? last : last + 1;
      const std::span near(first, next);
      if (IsOneCrossing(near)) joined.push_back(std::ranges::min(near, {}, &Root::size));
      else joined.insert(joined.end(), first, next);
      first = next;
    }
    _roots = std::move(joined);
  }

  // Whether these roots, which lie near each other and apart from all others, are one crossing with a step back in it.
  bool IsOneCrossing(std::span<const Root> roots) const {
    constexpr size_t most = 3;   // or two, where the one at the step is so near another that both count as one
    if (roots.size() < 2 || roots.size() > most) return false;
    const double first = roots.front().x, last = roots.back().x, blur = Blur(first);
    const Place before = At(first - blur), behind = At(last + blur);
    if (!ChangesSign(before, behind)) return false;

    // A signal that goes on, off and on again leaps over 0 each time.
    if (!IsApproached(first, blur) || !IsApproached(last, blur)) return false;
    if (roots.size() == most && IsApproached(roots[1].x, blur)) return false;

    const double step = FindStep(At(first - Rounding(first)), At(last + Rounding(last)), before.f);
    const bool isBack = step * before.f > 0;
    if (!isBack || std::abs(step) > _tolerance.Resolution()) return false;

    // Two pieces that nearly meet go on. A signal that rests beside these roots has passed 0 as often as it says.
    constexpr double lengths = 8;   // so far it is followed, in distances between the roots
    const double length = last - first;
    const auto goesOn = [&](double from, double way) {
      return !_whole.IsContaining(from + way) || Rises(At(from), way);
    };
    if (!goesOn(first - length, -lengths * length) || !goesOn(last + length, lengths * length)) return false;

    // A function that gets farther from 0 than its step is high turns back by itself.
    constexpr int parts = 8;
    for (int i = 1; i < parts; ++i) {
      if (SizeAt(std::lerp(first, last, double(i) / parts)) > std::abs(step)) return false;
    }
    return true;
  }

  const HyxMathFunctionX& _function;
  const HyxMathInterval _whole;
  const HyxTolerance& _tolerance;
  const bool _hasTrueRange = _function.IsOption(HyxMathMaskValueRange);   // or one that is estimated from samples
  const bool _isExact = _function.IsOption(HyxMathMaskRanges);            // its slopes have true ranges, too
  double _largest = 0;                 // |f| at the ends of the undivided part that is being searched
  int _count = 0;                      // of the parts
  double _reached = _whole.GetLow();   // the low end of the last part
  bool _meetsNumbers = false;
  std::vector<Root> _roots;
  std::optional<Stretch> _undecided;   // the last place that may hold a root, but isn't added yet
  double _undecidedWidth = 0;          // of all such places
};

}

HyxMathDiagnostic SolveFunctionX(const HyxMathFunctionX* function, const HyxMathInterval& whole,
                                 const HyxMathAttrList& attributes, HyxSoftwareConfiguration*,
                                 HyxMathSetOfPointsND& roots) {
  if (!function || roots.GetDimension() != 1) HyxQelnull();
  if (!std::isfinite(whole.GetWidth())) return HyxMathNotFound;
  RootSearch search(*function, whole, attributes.GetTolerance());
  if (!search.Run()) return HyxMathNotFound;
  for (const double root : search.GetRoots()) roots.AddPoint(&root);
  return HyxMathSuccess;
}
