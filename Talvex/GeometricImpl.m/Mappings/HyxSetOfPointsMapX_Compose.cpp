// Leads a table on over another mapping, and brings it in line with its limits.
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// The couples of a table, in the order in which the parameter on one of its curves rises.
class RisingCouples {
public:
  RisingCouples(const double* params, const double* opposite, int count)
      : _params(params), _opposite(opposite), _left(count) {
    if (params[count - 1] >= params[0]) return;
    _next = count - 1;
    _step = -1;
  }

  bool IsAtEnd() const { return _left == 0; }
  double Param() const { return _params[_next]; }
  double Opposite() const { return _opposite[_next]; }
  void Advance() {
    _next += _step;
    --_left;
  }

private:
  const double *_params, *_opposite;
  int _left, _next = 0, _step = 1;
};

// The end of a range on one curve of a mapping that corresponds to the low or the high end on the other curve.
double& OppositeEnd(HyxParamRange<double>& range, bool isLow, const HyxMapX& mapping) {
  return isLow == (mapping.GetOrientation() > 0) ? range.low : range.high;
}

}

void HyxSetOfPointsMapX::Compose(const HyxMapX* other, const HyxCurve* common) {
  switch (HyxRequired(other).GetType()) {
    case SetOfPoints:
    case ProjectCrvSur:
    case ProjectInDirectionCrvSur: return ComposeTable(static_cast<const HyxSetOfPointsMapX&>(*other), *other, common);
    case Linear:
    case MathFunction:
      ComposeTable(EndsOf(*other), *other, common);
      // Its gap counts twice: for the table of its ends, and for the mapping itself.
      _maxGap += other->GetMaxGap();
      return;
    default: return HyxIdentityMapX::Compose(other, common);
  }
}

HyxSetOfPointsMapX HyxSetOfPointsMapX::EndsOf(const HyxMapX& mapping) {
  const HyxCurve* const refCurve = mapping.GetRefCurve();
  const HyxCurve* const curve = mapping.GetCurve();
  HyxCrvLimits limits;
  mapping.GetLimits(refCurve, limits);
  const Range range = RangeOf(limits);
  const double onCurve[] = {EquivalentOf(mapping, refCurve, range.low, 1),
                            EquivalentOf(mapping, refCurve, range.high, 1)};
  const double onRefCurve[] = {EquivalentOf(mapping, curve, onCurve[0], 1),
                               EquivalentOf(mapping, curve, onCurve[1], 1)};
  HyxSetOfPointsMapX ends(refCurve, onRefCurve[0], onRefCurve[1], curve, onCurve[0], onCurve[1], mapping.GetMaxGap(),
                          /*n*/ 0, nullptr, nullptr, /*copy*/ 1);
  ends.SetTable(2, CopyOf(onRefCurve, 2), CopyOf(onCurve, 2), OwnArrays, Silent);
  return ends;
}

void HyxSetOfPointsMapX::ComposeTable(const HyxSetOfPointsMapX& table, const HyxMapX& next, const HyxCurve* common) {
  Range covered, coveredByNext;
  GetMappingLimits(common, covered.low, covered.high);
  table.GetMappingLimits(common, coveredByNext.low, coveredByNext.high);
  if (!covered.Meets(coveredByNext)) return HyxIdentityMapX::Compose(&next, common);

  const HyxCurve* const farCurve = next.OtherCurve(common);
  const short refine = common && farCurve;
  const short orientation = GetOrientation() * next.GetOrientation();
  const HyxMathSetOfPointsND couples = MergeCouples(table, next, common, covered.Intersection(coveredByNext), refine);

  // A mapping that reaches farther on the common curve than the other one is cut on its other curve.
  const Range& rangeOfNext = table.RangeOn(common);
  const double scale = _refCurve->GetToleranceObject().Scale();
  Range refRange = _refRange;
  Range farRange = table.RangeOn(farCurve);
  for (const bool isLow : {true, false}) {
    const double end = isLow ? _curveRange.low : _curveRange.high;
    const double endOfNext = isLow ? rangeOfNext.low : rangeOfNext.high;
    if (std::abs(end - endOfNext) <= (std::abs(end) + scale) * HyxTolerance::RelativeEpsilon()) continue;
    const bool nextIsShorter = isLow == (endOfNext > end);
    if (nextIsShorter) OppositeEnd(refRange, isLow, *this) = GetEquivalentDouble(common, endOfNext, refine);
    else OppositeEnd(farRange, isLow, next) = EquivalentOf(next, common, end, refine);
  }

  _curve = farCurve;
  _refRange = refRange;
  _curveRange = farRange;
  _maxGap += next.GetMaxGap();
  SetTable(couples, /*refFirst*/ true, OwnArrays, Silent);
  if (_count == 2 && GetOrientation() != orientation) {
    // On a closed curve, an end may have been taken for the other one.
    std::swap(_curveParams[0], _curveParams[1]);
    ComputeSenses(Silent);
  }
  if (refine) UpdateLimits();
}

HyxMathSetOfPointsND HyxSetOfPointsMapX::MergeCouples(const HyxSetOfPointsMapX& table, const HyxMapX& next,
                                                      const HyxCurve* common, const Range& range, short refine) const {
  const double epsilon = _refCurve->GetToleranceObject().ParametricEpsilon();
  const Range window = range.Widened(epsilon);
  const auto couplesOf = [&](const HyxSetOfPointsMapX& mapping) {
    const Columns columns = mapping.GetColumns(common);
    return RisingCouples(columns.from, columns.to, mapping._count);
  };
  RisingCouples mine = couplesOf(*this);
  RisingCouples others = couplesOf(table);

  HyxMathSetOfPointsND merged(/*dimension*/ 2, _count + table._count);
  double last = -std::numeric_limits<double>::infinity();
  while (!mine.IsAtEnd() || !others.IsAtEnd()) {
    // Of two couples at one place, the own one comes first.
    const bool isOwn = others.IsAtEnd() || (!mine.IsAtEnd() && mine.Param() <= others.Param() + epsilon);
    RisingCouples& source = isOwn ? mine : others;
    const double param = source.Param();
    const double opposite = source.Opposite();
    source.Advance();
    if (!window.Contains(param) || param - last <= epsilon) continue;

    last = param;
    if (isOwn) AddCouple(merged, opposite, EquivalentOf(next, common, param, refine));
    else AddCouple(merged, GetEquivalentDouble(common, param, refine), opposite);
  }
  return merged;
}

void HyxSetOfPointsMapX::UpdateLimits() {
  HyxIdentityMapX::UpdateLimits();
  // The couples are looked up in a copy: a table in which half a couple has moved leads astray.
  const std::unique_ptr<const HyxMapX> before(Duplicate());
  const auto toRefCurve = [&](double onCurve) { return EquivalentOf(*before, _curve, onCurve, 1); };
  const auto toCurve = [&](double onRefCurve) { return EquivalentOf(*before, _refCurve, onRefCurve, 1); };

  const short orientation = GetOrientation();
  DropCouplesBeyondLimits();
  for (int i = 0; i < _count; ++i) {
    if (!_refRange.Contains(_refParams[i])) _refParams[i] = toRefCurve(_curveParams[i]);
    if (!_curveRange.Contains(_curveParams[i])) _curveParams[i] = toCurve(_refParams[i]);
  }
  ComputeSenses(Silent);
  if (RunsWith(orientation)) return;

  for (int i = 0; i < _count; ++i) {
    _refParams[i] = toRefCurve(_curveParams[i]);
    _curveParams[i] = toCurve(_refParams[i]);
  }
  ComputeSenses(Silent);
  if (RunsWith(orientation)) return;

  // The couples can't be brought in order, so only the ends remain.
  const double refParams[] = {_refRange.low, _refRange.high};
  double curveParams[] = {_curveRange.low, _curveRange.high};
  if (orientation < 0) std::swap(curveParams[0], curveParams[1]);
  SetTable(2, CopyOf(refParams, 2), CopyOf(curveParams, 2), OwnArrays, Silent);
}

// All couples that are beyond an end on both curves would land on that end. The nearest of them will stand for it. One
// that is beyond on one curve only has a wrong parameter there, and stays to be put right.
void HyxSetOfPointsMapX::DropCouplesBeyondLimits() {
  const double epsilon = _refCurve->GetToleranceObject().ParametricEpsilon();
  const short orientation = GetOrientation();
  const double curveStart = OppositeEnd(_curveRange, /*isLow*/ true, *this);
  const double curveEnd = OppositeEnd(_curveRange, /*isLow*/ false, *this);
  const auto isBeforeStart = [&](int i) {
    return _refParams[i] <= _refRange.low + epsilon && orientation * (_curveParams[i] - curveStart) <= epsilon;
  };
  const auto isBehindEnd = [&](int i) {
    return _refParams[i] >= _refRange.high - epsilon && orientation * (_curveParams[i] - curveEnd) >= -epsilon;
  };

  int first = 0;
  int last = _count - 1;
  while (first < last && isBeforeStart(first + 1)) ++first;
  while (first < last && isBehindEnd(last - 1)) --last;
  const int left = last + 1 - first;
  if (left == _count) return;
  SetTable(left, CopyOf(GetRefParams() + first, left), CopyOf(GetCurveParams() + first, left), OwnArrays, Silent);
}
