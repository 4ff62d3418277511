// What compares the table with the curves themselves: simpler and shorter tables, and the gap.
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxEdgeCurveGapUtil.h"
#include "HyxGeoFactory.h"
#include "HyxLinearMapX.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxSettings.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cmath>

namespace {

// The root of 1e-15 is about 3.2e-8, so at scale 1 points that far apart still count as one.
constexpr double linearPrecision = 1e-15;   // squared distance of points that correspond, at scale 1
constexpr double slackOfEnds = 0.01;        // of the table, as a part of the resolution

HyxMathPoint PointAt(const HyxCurve& curve, double param) { return curve.EvalPoint(curve.CreateParam(param)); }

const HyxGeoFactory& FactoryOf(const HyxCurve& curve) {
  return HyxRequired(curve.GetContainer(/*throwIfNone*/ 1, HyxQelExplicit));
}

}

// Turns a table of two couples into a linear mapping when points at equal ratios between them
// coincide on both curves. In every other case the base class answers. The linear mapping is a new
// object that passes to the caller.
HyxMapX* HyxSetOfPointsMapX::Simplify() const {
  const HyxCurve& refCurve = HyxRequired(_refCurve);
  const HyxCurve& curve = HyxRequired(_curve);
  const double scale = refCurve.GetToleranceObject().Scale();
  const bool isLine = _count == 2 && _refSense && _curveSense;
  if (!isLine || curve.GetToleranceObject().Scale() != scale) return HyxMapX::Simplify();

  constexpr int sampleCount = 6;
  for (int i = 0; i < sampleCount; ++i) {
    const double ratio = static_cast<double>(i) / sampleCount;
    const HyxMathPoint onRefCurve = PointAt(refCurve, std::lerp(_refParams[0], _refParams[1], ratio));
    const HyxMathPoint onCurve = PointAt(curve, std::lerp(_curveParams[0], _curveParams[1], ratio));
    // Because the comparison is negated, a distance that isn't a number fails too.
    if (!(onRefCurve.SquareDistanceTo(onCurve) <= scale * scale * linearPrecision)) return HyxMapX::Simplify();
  }
  auto linear = std::make_unique<HyxLinearMapX>(_refCurve, _refRange.low, _refRange.high, _curve, _curveRange.low,
                                                _curveRange.high, _maxGap, /*scale*/ 1, /*shift*/ 0);
  linear->Set(_refParams[0], _curveParams[0], _refParams[1], _curveParams[1]);
  linear->SetEdgeCurve(GetEdgeCurve());
  return linear.release();
}

// Cuts the table to limits on the reference curve, with new couples at the ends that FindCut asks
// for. OnlyCheck tries this on a copy and answers 0 or -1; only CutToLimits changes the mapping.
int HyxSetOfPointsMapX::Unextrapolate(const HyxCrvLimits& limits, double tolerance, int mode) {
  const HyxCurve& refCurve = HyxRequired(_refCurve);
  const HyxCurve& curve = HyxRequired(_curve);
  const Range wanted = RangeOf(limits);
  const auto [first, last, hasNewLow, hasNewHigh] = FindCut(wanted);
  // Here all couples lie below the wanted range, or all above it, and `first` or `last` is no
  // index of the table.
  if (first == _count || last < 0) {
    if (mode == OnlyCheck) return -1;
    HyxQelnull();
  }

  HyxMathSetOfPointsND couples(/*dimension*/ 2, _count + 2);
  // Both limits can fall between two neighbours: with couples at 0 and 10 and limits 3 and 7,
  // first is 1 and last is 0. No old couple remains then, so addEnd must add both ends however
  // small the step.
  const bool isBetweenCouples = first > last;
  double largestSquare = 0;
  const auto addEnd = [&](double refParam, double curveParamOfNeighbour) {
    const double curveParam = GetEquivalentDouble(_refCurve, refParam, 1);
    largestSquare = std::max(largestSquare, PointAt(refCurve, refParam).SquareDistanceTo(PointAt(curve, curveParam)));
    // Where the mapping ends before the limits do, its own end remains.
    const double step = std::abs(curveParam - curveParamOfNeighbour);
    if (isBetweenCouples || step >= curve.GetToleranceObject().AbsoluteEpsilon())
      AddCouple(couples, refParam, curveParam);
  };
  if (hasNewLow) addEnd(wanted.low, _curveParams[first]);
  for (int i = first; i <= last; ++i) AddCouple(couples, _refParams[i], _curveParams[i]);
  if (hasNewHigh) addEnd(wanted.high, _curveParams[last]);

  if (mode == OnlyCheck) {
    HyxSetOfPointsMapX cut(*this);
    cut.SetTable(couples, /*refFirst*/ true, OwnArrays, Silent);
    return _count > 1 && cut._count > 1 && cut.RunsWith(GetOrientation()) && largestSquare <= tolerance ? 0 : -1;
  }
  if (mode == CutToLimits) {
    // Taken before SetTable, while the old couples still tell where the limits lie on the other
    // curve.
    const HyxCrvLimits curveLimits(GetEquivalentDouble(_refCurve, wanted.low, 1),
                                   GetEquivalentDouble(_refCurve, wanted.high, 1), curve.GetParamReference());
    SetTable(couples, /*refFirst*/ true, _origin, Silent);
    SetLimits(_refCurve, limits);
    SetLimits(_curve, curveLimits);
  }
  return 0;
}

// Answers which couples stay and which ends need a new one. With couples at 0, 5 and 10 and limits
// 2 and 10, these are 1 to 2, with a new low end only.
HyxSetOfPointsMapX::Cut HyxSetOfPointsMapX::FindCut(const Range& wanted) const {
  if (_count == 0) HyxQelnull();
  const double resolution = FactoryOf(*_refCurve).GetResolution();
  const auto isNear = [&](double a, double b) {
    return PointAt(*_refCurve, a).DistanceTo(PointAt(*_refCurve, b)) < resolution;
  };

  // An end of the table stays when the limits hardly move it.
  const double slack = slackOfEnds * resolution;
  int first = 0;
  int last = _count - 1;
  // Being near the end of the range isn't enough, as the table may start later. With a resolution
  // of 0.001, a first couple at 0.5 doesn't reach a limit at 0, so a new end is needed.
  const bool keepsLow = isNear(wanted.low, _refRange.low) && _refParams[first] - slack <= wanted.low;
  const bool keepsHigh = isNear(wanted.high, _refRange.high) && _refParams[last] + slack >= wanted.high;

  // Otherwise the couples beyond the new end go, and so does one that is as good as that end.
  while (!keepsLow && first < _count && _refParams[first] < wanted.low) ++first;
  while (!keepsHigh && last >= 0 && _refParams[last] > wanted.high) --last;
  // The new end takes the place of this couple. The check of first < last leaves at least one
  // couple.
  if (!keepsLow && first < last && isNear(_refParams[first], wanted.low)) ++first;
  if (!keepsHigh && first < last && isNear(_refParams[last], wanted.high)) --last;
  return {first, last, !keepsLow, !keepsHigh};
}

// Records the largest distance found as the gap, capped in proportion to the model size, and
// answers it.
double HyxSetOfPointsMapX::ComputeMaxGap() {
  const HyxSettings& settings = HyxSettings::Get();
  if (settings.Xuv_Xej_SMAPX || settings.Xuv_Xej_FIXES) {
    ForceMaxGap(HyxEdgeCurveGapUtil::ComputeMaxGap(this, nullptr, /*recursive*/ false));
    return _maxGap;
  }

  const HyxCurve& refCurve = HyxRequired(_refCurve);
  const HyxCurve& curve = HyxRequired(_curve);
  const double modelSize = FactoryOf(refCurve).GetModelSize();
  // Two couples are too few to tell what lies between them.
  const double sampled = _count == 2 ? HyxIdentityMapX::ComputeMaxGap() : 0;

  double largestSquare = 0;
  const auto measure = [&](double refParam, double curveParam) {
    largestSquare = std::max(largestSquare, PointAt(refCurve, refParam).SquareDistanceTo(PointAt(curve, curveParam)));
  };
  for (int i = 0; i < _count; ++i) measure(_refParams[i], _curveParams[i]);
  for (const double end : {_refRange.low, _refRange.high}) measure(end, GetEquivalentDouble(_refCurve, end, 1));
  // The ends are looked up from both sides, since the partner of an end needn't be an end itself.
  for (const double end : {_curveRange.low, _curveRange.high}) measure(GetEquivalentDouble(_curve, end, 1), end);

  ForceMaxGap(std::min(std::max(sampled, std::sqrt(largestSquare)), LargestGap * modelSize));
  return _maxGap;
}
