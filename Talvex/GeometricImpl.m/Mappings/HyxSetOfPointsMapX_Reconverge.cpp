// Refines a parameter that was interpolated in the table.
//
// Let A be the point of the source curve, and B(x) the point of the target curve at x. The two correspond when they
// face each other: when the gap between them has no component along the curves. That is a root of the residual
//
//   F(x) = (B'(x) + A') * (A - B(x)),
//
// where A' is turned so that both derivatives point the same way.
//
// Reconverge runs Newton's method. Where that leaves the curve, or ends farther away than the recorded gap, it goes on
// to ReconvergeBetter between the limits of the mapping, and to LocalReconverge between two couples of the table. Where
// the two points still lie far apart then, the position is looked for along both curves (FindNearer).
#include "HyxCrvLimits.h"
#include "HyxGuards.h"
#include "HyxQelVersionLevel.h"
#include "HyxRootSearch.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <tuple>

namespace {

// Newton's method evaluates the target curve this often at most.
constexpr int newtonRounds = 14;

// The search between two ends takes so many rounds. Then it halves the interval, this often at most, and each halving
// counts among the rounds that follow.
constexpr int roundsBeforeHalving = 30;
constexpr int roundsFromHalving = 19;
constexpr int maxHalvings = 10;
// The halving ends at an interval of this length, in units of the rounding error.
constexpr double halvedLength = 100;

// FindNearer goes along each curve in so many steps. Of random positions, half as many steps miss twice as many, and
// twice as many hardly find more. From there it goes downhill in so many more, which lead to the nearest place within
// the resolution. The first of them is this share of the way between the couples: long enough to pass a corner.
constexpr int stepsAlongCurve = 100;
constexpr int stepsDownhill = 40;
constexpr double firstStepDownhill = 1.0 / 12;
// On so small a share of the table, a projection hardly comes by the same place again.
constexpr double smallShare = 0.1;

// Of a mapping without projection, it is only asked where the points lie this many resolutions apart, which those of an
// edge rarely do. A mere guess is doubted from one resolution on.
constexpr double farOff = 100;
constexpr double farOffGuess = 1;
// The points must also lie this many times as far apart as at a couple, and as at the place that it finds. For a root,
// a few times as far is no proof of a wrong position: beside a corner, the points that face each other lie farther
// apart than the curves.
constexpr double muchFarther = 10;
constexpr double muchFartherWithoutRoot = 2;

// No mapping leads from so close to one end to so close to the other, as a share of the way between them.
constexpr double fromEndToEnd = 0.99;

// An interpolated parameter stays when its point is as near as this part of the tolerance.
constexpr double nearEnough = 1e-5;
constexpr double nearEnoughInOldReleases = 1e-3;

bool ChecksSteps(const int* level) { return level && *level >= HyxQelVersionLevel_SetOfPointMapX_ReconvergeStepCheck; }
bool KeepsBestResult(const int* level) {
  return level && *level >= HyxQelVersionLevel_SetOfPointsMapX_Reconverge_KeepBestResult;
}

// The tolerance as a length; 0 stands for the resolution.
double LengthOf(double tolerance, const HyxCurve& curve) {
  return tolerance == 0 ? curve.GetToleranceObject().Resolution() : tolerance;
}

HyxMathPoint PointAt(const HyxCurve& curve, double param) {
  return HyxCurveValues(curve, param, HyxCrvEvalCommand::EvalPoint).point;
}

double SpeedAt(const HyxCurve& curve, double param) {
  return HyxCurveValues(curve, param, HyxCrvEvalCommand::EvalFirstDerivative).first.Norm();
}

double LengthBetween(const HyxCurve& curve, double start, double end) {
  const double step = (end - start) / stepsAlongCurve;
  double length = 0;
  for (int i = 0; i < stepsAlongCurve; ++i) length += std::abs(step) * SpeedAt(curve, start + (i + 0.5) * step);
  return length;
}

// Answers the parameter to which this length leads from `start`, but none beyond `end`.
double GoAlong(const HyxCurve& curve, double start, double end, double length) {
  const double step = (end - start) / stepsAlongCurve;
  double at = start;
  for (int i = 0; i < stepsAlongCurve && length > 0; ++i) {
    const double way = std::abs(step) * SpeedAt(curve, at + step / 2);
    at += std::min(1.0, length / way) * step;
    length -= way;
  }
  return at;
}

// Looks for the least value near `start`. A step that doesn't lead downhill is halved and turned round.
template <class Function>
double GoDownhill(const Function& f, double start, double step, const HyxParamRange<double>& limits) {
  double at = start;
  double least = f(start);
  for (int i = 0; i < stepsDownhill; ++i) {
    const double next = std::clamp(at + step, limits.low, limits.high);
    const double value = f(next);
    if (value < least) {
      at = next;
      least = value;
    } else {
      step /= -2;
    }
  }
  return at;
}

// The point A, its derivative, and the target curve.
class Facing {
public:
  // A parameter on the target curve, and what is found there.
  struct Trial {
    double param;
    HyxMathPoint point;
    HyxResidual f;
    double squareDistance;   // between the two points
  };

  // The sense is 1 when the two curves run the same way, and -1 when they run against each other.
  Facing(const HyxCurveValues& source, double sense, const HyxCurve& target)
      : _point(source.point), _derivative(sense * source.first), _target(target) {}

  Trial At(double param) const { return At(param, {_target, param, HyxCrvEvalCommand::EvalUpToSecondDerivative}); }
  Trial At(double param, const HyxCurveValues& b) const {
    const HyxMathVector gap = _point - b.point;
    const HyxMathVector along = b.first + _derivative;
    return {param, b.point, {along * gap, b.second * gap - along * b.first}, gap.SquareNorm()};
  }

private:
  HyxMathPoint _point;
  HyxMathVector _derivative;
  const HyxCurve& _target;
};

using Trial = Facing::Trial;

// Looks for a root between two ends. It takes Newton's steps as long as the residual falls and they stay inside, and
// secants from then on. When one of the ends is a root itself, there are no secants: that end is the answer.
class SearchBetweenEnds {
public:
  struct Bounds {
    double residual;     // the residual of a root is below it
    double distance;     // a root counts when its point is nearer than this
    double coincident;   // two ends whose points are this near are one
  };

  SearchBetweenEnds(const Facing& facing, const Trial& start, const Trial& low, const Trial& high, const Bounds& bounds,
                    const HyxTolerance& tolerances, const int* level)
      : _facing(facing), _bounds(bounds), _tolerances(tolerances), _level(level), _start(start),
        _ends(low, high, bounds.residual), _areEndsOne(low.point.DistanceTo(high.point) <= bounds.coincident) {}

  // Answers whether `guess` is now a root whose point is near enough. It may be a better one even when not.
  bool Run(double& guess) {
    if (!_ends.HasRoot()) return false;
    Outcome outcome = Iterate(roundsBeforeHalving);
    if (outcome == NotYet && !IsSettled()) {
      const int halvings = Halve();
      _needsSecants = false;
      outcome = Iterate(roundsFromHalving - halvings);
    }
    return outcome == OnlyEndIsLeft ? AcceptEnd(guess) : Accept(guess);
  }

private:
  enum Outcome { NotYet, Settled, OnlyEndIsLeft };

  static bool IsLarger(const Trial& a, const Trial& b) { return std::abs(a.f.value) > std::abs(b.f.value); }

  Outcome Iterate(int rounds) {
    for (int i = 0; i < rounds; ++i) {
      if (i > 0 && IsSettled()) return Settled;
      if (!Step(i > 0)) return OnlyEndIsLeft;
    }
    return NotYet;
  }

  // Whether the last step changed nothing any more, but for rounding.
  bool IsSettled() const {
    if (std::abs(_at.f.value) < _bounds.residual && !IsLarger(_previous, _at)) return true;
    return ChecksSteps(_level) && _at.param == _previous.param && !IsLarger(_at, _start);
  }

  // Answers false when it can't go on, because only an end is left.
  bool Step(bool hasPrevious) {
    if (hasPrevious && IsLarger(_at, _previous)) {
      if (!_needsSecants) _at = _previous;
      _needsSecants = true;
    } else if (!(HyxSquare(_at.f.slope) >= _tolerances.UnitEpsilon())) {
      _needsSecants = true;
    }
    _previous = _at;
    if (!_needsSecants) {
      const double next = _at.param - _at.f.value / _at.f.slope;
      if (_ends.Contains(next)) {
        _at = _facing.At(next);
        return true;
      }
      _needsSecants = true;
    }
    if (_ends.HasRootAtEnd()) return false;
    _ends.Narrow(_at.param, _at.f.value);
    _at = _facing.At(_ends.Secant());
    return true;
  }

  // Answers how often it has halved the interval. Without a change of sign that is never, and the parameter stays.
  int Halve() {
    if (!_ends.HasChangeOfSign()) return 0;
    const double enough = (_ends.Length() + _tolerances.Scale()) * halvedLength * _tolerances.RelativeEpsilon();
    int halvings = 0;
    do {
      _at = _facing.At(_ends.Middle());
      _ends.Narrow(_at.param, _at.f.value);
      ++halvings;
    } while (_ends.Length() > enough && std::abs(_at.f.value) > _bounds.residual && halvings < maxHalvings);
    return halvings;
  }

  bool Accept(double& guess) {
    const double rounding = std::max(_tolerances.Scale(), std::abs(_at.param)) * _tolerances.RelativeEpsilon();
    const bool hasMoved = std::abs(_at.param - _previous.param) >= rounding;
    if (ChecksSteps(_level) && hasMoved && IsLarger(_at, _previous)) _at = _previous;
    if (KeepsBestResult(_level) && IsLarger(_start, _at)) guess = _at.param;
    if (!(_at.squareDistance < HyxSquare(_bounds.distance))) return false;
    guess = _at.param;
    return true;
  }

  bool AcceptEnd(double& guess) const {
    const HyxRootBracket::End& end = _areEndsOne ? _ends.NearestEnd(_at.param) : _ends.RootAtEnd(_at.param);
    if (!(_facing.At(end.param).squareDistance <= _start.squareDistance)) return false;
    guess = end.param;
    return true;
  }

  const Facing& _facing;
  const Bounds _bounds;
  const HyxTolerance& _tolerances;
  const int* const _level;
  const Trial _start;
  HyxRootBracket _ends;
  const bool _areEndsOne;

  Trial _at = _start;
  Trial _previous = _start;
  bool _needsSecants = false;
};

}

// One run of Reconverge. The curves are locked meanwhile.
struct HyxSetOfPointsMapX::Refinement {
  const HyxSetOfPointsMapX& mapping;
  const HyxCurve& from;
  const double param;
  const HyxCurve& to;
  const double low, high, tolerance;
  int level;
  const Facing facing;
  const Trial start;

  double Run() {
    const HyxTolerance& tolerances = from.GetToleranceObject();
    HyxCrvLimits limits;
    to.GetMaxLimits(limits);
    HyxParamRange<double> all;
    limits.GetExtremities(all.low, all.high);
    const double length = all.high - all.low;
    const double margin = (std::abs(all.low) + std::abs(length) + tolerances.Scale()) * tolerances.RelativeEpsilon();
    const double farBeyond = all.high + length / 2;
    const auto [lowest, highest] = all.Widened(margin);

    Trial at = start;
    int roundsLeft = newtonRounds;
    for (;;) {
      const bool isRoot = std::abs(at.f.value) < tolerances.ParametricEpsilon();
      if (!isRoot) --roundsLeft;
      if (!(std::abs(at.f.slope) > tolerances.RelativeEpsilon())) return Check(at);

      const bool isLast = roundsLeft == 0;
      const double next = at.param - at.f.value / at.f.slope;
      if (next < lowest || (isLast && next < low)) return SearchFromStart({low});
      if (next > std::max(highest, farBeyond)) return SearchFromStart({high, low});
      if (next > highest || (isLast && next > high)) return SearchFromStart({high});
      if (isLast || isRoot) return Confirm(at);
      at = facing.At(next);
    }
  }

  // Newton's method has left the curve. Without a better answer, the nearest of the given ends counts, or the start.
  // That is only a guess, and on a closed curve it may be the wrong end.
  double SearchFromStart(std::initializer_list<double> ends) const {
    double found = start.param;
    if (mapping.ReconvergeBetter(&from, param, &to, found, low, high, tolerance, nullptr))
      return Check(facing.At(found));
    if (mapping.LocalReconverge(&from, param, &to, found, tolerance, nullptr)) return Check(facing.At(found));
    Trial nearest = start;
    for (const double end : ends) {
      const Trial atEnd = facing.At(end);
      if (atEnd.squareDistance < nearest.squareDistance) nearest = atEnd;
    }
    return Check(nearest, farOffGuess);
  }

  // Newton's method has ended. When its point is too far away, others are tried, and the smallest residual counts.
  double Confirm(const Trial& end) {
    if (std::sqrt(end.squareDistance) < mapping.GetMaxGap()) return Check(end);

    Trial best = end;
    double found = end.param;
    if (mapping.ReconvergeBetter(&from, param, &to, found, low, high, tolerance, &level))
      return Check(facing.At(found));
    KeepBetter(found, best);
    found = start.param;
    if (mapping.LocalReconverge(&from, param, &to, found, 0, &level)) return Check(facing.At(found));
    KeepBetter(found, best);

    const bool isStartRight = (IsFartherThanStart(end) && IsStartInTable()) || IsBeyondTip(best);
    return Check(isStartRight ? start : best);
  }

  // Answers what the search has found, or a better position where the points lie more than so many resolutions apart.
  // Beyond the mapping a curve may come by the same place again, so the end of the mapping counts instead.
  double Check(Trial found, double resolutions = farOff) const {
    if (found.param < low || found.param > high) found = facing.At(std::clamp(found.param, low, high));
    const HyxTolerance& tolerances = from.GetToleranceObject();
    const bool isRoot = std::abs(found.f.value) < tolerances.ParametricEpsilon();
    const double enough = resolutions * tolerances.Resolution();
    if (!(found.squareDistance > HyxSquare(enough))) return found.param;
    return mapping.FindNearer(from, param, to, found.param, isRoot ? muchFarther : muchFartherWithoutRoot);
  }

  // Whether the search has come from one end of the table to the other. Where one of two closed curves stops a little
  // short, its other end may face the position better than the right one.
  bool IsAtOtherEnd(double found) const {
    const auto shareOf = [&](const double* column, double x) {
      const HyxParamRange<double> ends{column[0], column[mapping._count - 1]};
      return std::clamp(ends.RatioOf(x), 0.0, 1.0);
    };
    const auto [sources, targets] = mapping.GetColumns(&from);
    return std::abs(shareOf(targets, found) - shareOf(sources, param)) > fromEndToEnd;
  }

  bool IsFartherThanStart(const Trial& found) const {
    return std::sqrt(found.squareDistance) - std::sqrt(start.squareDistance) > LengthOf(tolerance, from);
  }

  // Beyond a tight tip or a corner the curves face each other once more, much farther apart. On the right side of it a
  // facing point may be farther than the start too, but where the curves run at less than a right angle to each other,
  // that is by a factor of about the root of 2 at most.
  bool IsBeyondTip(const Trial& found) const {
    constexpr double mostTimes = 2;
    return IsFartherThanStart(found) && found.squareDistance > HyxSquare(mostTimes) * start.squareDistance;
  }

  void KeepBetter(double found, Trial& best) const {
    const double epsilon = from.GetToleranceObject().ParametricEpsilon();
    if (!KeepsBestResult(&level) || !(std::abs(best.f.value) > epsilon)) return;
    const Trial trial = facing.At(found);
    if (std::abs(best.f.value) - std::abs(trial.f.value) > epsilon) best = trial;
  }

  bool IsStartInTable() const {
    const double* const column = mapping.GetColumns(&from).to;
    const double rounding =
        (std::abs(start.param) + from.GetToleranceObject().Scale()) * HyxTolerance::RelativeEpsilon();
    const int next = mapping.FindStep(column, start.param);
    const auto isStart = [&](double couple) { return std::abs(couple - start.param) <= rounding; };
    return isStart(column[next - 1]) || (next < mapping._count && isStart(column[next]));
  }
};

void HyxSetOfPointsMapX::Reconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess, double low,
                                    double high, double tolerance) const {
  const HyxCurve& source = HyxRequired(from);
  const HyxCurve& target = HyxRequired(to);
  const int level = HyxMathDirtyQelLevel();
  const bool isPrecise = level >= HyxQelVersionLevel_SetOfPointsMapX_Reconverge_Precision;
  const double reach = (isPrecise ? nearEnough : nearEnoughInOldReleases) * LengthOf(tolerance, source);
  const HyxCurveValues a(source, param, HyxCrvEvalCommand::EvalUpToFirstDerivative);
  const HyxCurveValues b(target, guess, HyxCrvEvalCommand::EvalUpToSecondDerivative);
  if (a.point.SquareDistanceTo(b.point) <= HyxSquare(reach)) return;

  const Facing facing(a, a.first * b.first >= 0 ? 1 : -1, target);
  Refinement refinement{*this, source, param, target, low, high, tolerance, level, facing, facing.At(guess, b)};
  double found = guess;
  HyxWhileLocked(target, [&] { HyxWhileLocked(source, [&] { found = refinement.Run(); }); });
  if (!refinement.IsAtOtherEnd(found)) guess = found;
}

bool HyxSetOfPointsMapX::ReconvergeBetter(const HyxCurve* from, double param, const HyxCurve* to, double& guess,
                                          double low, double high, double tolerance, int* level) const {
  const HyxCurve& source = HyxRequired(from);
  const HyxCurve& target = HyxRequired(to);
  const HyxTolerance& tolerances = source.GetToleranceObject();
  const HyxCurveValues a(source, param, HyxCrvEvalCommand::EvalUpToFirstDerivative);
  const HyxCurveValues b(target, guess, HyxCrvEvalCommand::EvalUpToSecondDerivative);
  const Facing facing(a, GetOrientation(), target);
  const Trial start = facing.At(guess, b);

  const double coincident = LengthOf(tolerance, source);
  const double magnitude = (a.first.Norm() + b.first.Norm()) * std::sqrt(start.squareDistance) + tolerances.Scale();
  const SearchBetweenEnds::Bounds bounds{.residual = magnitude * tolerances.RelativeEpsilon(),
                                         .distance = std::max(coincident, GetMaxGap()),
                                         .coincident = coincident};
  return SearchBetweenEnds(facing, start, facing.At(low), facing.At(high), bounds, tolerances, level).Run(guess);
}

bool HyxSetOfPointsMapX::LocalReconverge(const HyxCurve* from, double param, const HyxCurve* to, double& guess,
                                         double tolerance, int* level) const {
  const Columns columns = GetColumns(from);
  double low;
  double high;
  if (!Bracket(columns.from, columns.to, param, low, high)) return false;
  double found = guess;
  if (!ReconvergeBetter(from, param, to, found, low, high, tolerance, level)) return false;
  guess = found;
  return true;
}

double HyxSetOfPointsMapX::FindNearer(const HyxCurve& from, double param, const HyxCurve& to, double found,
                                      double times, const HyxMathVector* direction) const {
  const auto [sources, targets] = GetColumns(&from);
  const int next = FindStep(sources, param);
  if (next == _count) return found;
  const Range source{sources[next - 1], sources[next]}, target{targets[next - 1], targets[next]};
  const Range all = Range{targets[0], targets[_count - 1]}.Ordered();
  const double way = target.high - target.low;
  const bool isSmallShare = std::abs(way) < smallShare * (all.high - all.low);
  if (IsProjection() && isSmallShare && target.Ordered().Contains(found)) return found;

  const auto distance = [&](const HyxMathPoint& point, double onTarget) {
    const HyxMathVector gap = PointAt(to, onTarget) - point;
    return direction ? (gap ^ *direction).Norm() / direction->Norm() : gap.Norm();
  };
  const HyxMathPoint point = PointAt(from, param);
  const auto distanceTo = [&](double onTarget) { return distance(point, onTarget); };
  const double resolution = from.GetToleranceObject().Resolution();
  const double former = distanceTo(found);
  // A projection may well lie farther away at one couple than at the other. In any other table, such a couple was given
  // roughly.
  const auto [less, more] =
      std::minmax({distance(PointAt(from, source.low), target.low), distance(PointAt(from, source.high), target.high)});
  if (!(former > times * (IsProjection() ? more : less) + resolution)) return found;

  // The same share of the length leads near the place.
  const double before = LengthBetween(from, source.low, param), behind = LengthBetween(from, param, source.high);
  const double length = LengthBetween(to, target.low, target.high) * before / (before + behind);
  const double start = GoAlong(to, target.low, target.high, length);
  const double ahead = GoDownhill(distanceTo, start, firstStepDownhill * way, all);
  const double back = GoDownhill(distanceTo, start, -firstStepDownhill * way, all);
  const double nearest = distanceTo(ahead) <= distanceTo(back) ? ahead : back;
  return times * distanceTo(nearest) + resolution < former ? nearest : found;
}

bool HyxSetOfPointsMapX::Bracket(const double* search, const double* other, double param, double& low,
                                 double& high) const {
  if (_count < 1) HyxQelnull();
  const HyxParamRange<double> column = HyxParamRange<double>{search[0], search[_count - 1]}.Ordered();
  if (!(column.low < param && param < column.high)) return false;
  const int next = FindStep(search, param);
  std::tie(low, high) = std::minmax(other[next - 1], other[next]);
  return true;
}
