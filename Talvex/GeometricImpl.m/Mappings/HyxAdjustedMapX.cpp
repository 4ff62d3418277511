/*
 * Puts new parameter intervals in front of an existing mapping, so that callers see other
 * parameters on both curves. The intervals _ref and _crv are those the callers use, while
 * _refMapping and _crvMapping are the matching ones inside the wrapped mapping. A parameter is
 * stretched from the outer interval to the inner one, sent through the wrapped mapping, and
 * stretched out again on the other curve. The inner intervals must be found before the degenerate
 * ones are marked, since both stretches rely on those marks. Questions about the curves, the gap
 * and the orientation go straight to the wrapped mapping.
 */
#include "HyxAdjustedMapX.h"
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxTolerance.h"

double HyxAdjustedMapX::Interval::Clamp(double param) const {
  // An interval may run backwards, so its ends are sorted first.
  const auto& [low, high] = std::minmax(start, end);
  return HyxMapX::Clamp(param, low, high);
}

// Linear and without clamping: from 2..4 onto 10..20, 3 becomes 15 and 5 becomes 25. A degenerate
// interval has no usable length to divide by, so the middle of the target stands for the whole of
// it.
double HyxAdjustedMapX::Interval::Stretch(double param, const Interval& onto) const {
  if (isDegenerate) return onto.Middle();
  return onto.start + (onto.end - onto.start) * (param - start) / (end - start);
}

HyxAdjustedMapX::HyxAdjustedMapX(HyxMapX* wrapped, const HyxCrvParam& pieceStart, const HyxCrvParam& pieceEnd,
                                 const HyxCrvParam& refStart, const HyxCrvParam& refEnd, const HyxCrvParam& curveStart,
                                 const HyxCrvParam& curveEnd)
    : HyxMapX(wrapped), _wrapped(wrapped), _ref{refStart.GetParam(), refEnd.GetParam()}, _crv{curveStart.GetParam(),
                                                                                              curveEnd.GetParam()} {
  MapEnds(pieceStart, pieceEnd, /*refine*/ 1);
  UpdateDegenerateDiags();
}

HyxAdjustedMapX::HyxAdjustedMapX(HyxMapX* wrapped, const HyxCrvParam& refStart, const HyxCrvParam& refEnd,
                                 const HyxCrvParam& curveStart, const HyxCrvParam& curveEnd)
    : HyxAdjustedMapX(wrapped, curveStart, curveEnd, refStart, refEnd, curveStart, curveEnd) {
  // The refinement can draw two positions together that the table keeps apart.
  const double epsilon = HyxRequired(GetCurve()).GetToleranceObject().ParametricEpsilon();
  const auto isShort = [&](const Interval& interval) { return std::abs(interval.start - interval.end) < epsilon; };
  if (!isShort(_refMapping) && !isShort(_crvMapping)) return;
  // Both intervals are mapped again even if only one is short, so that they still come from the
  // same kind of evaluation.
  MapEnds(curveStart, curveEnd, /*refine*/ 0);
  UpdateDegenerateDiags();
}

// The ends are given on the curve. They go to the reference curve and from there back, so
// _crvMapping holds what the wrapped mapping returns for _refMapping and may differ slightly from
// the ends given.
void HyxAdjustedMapX::MapEnds(const HyxCrvParam& pieceStart, const HyxCrvParam& pieceEnd, short refine) {
  const HyxCurve& curve = HyxRequired(GetCurve());
  const auto mapEnd = [&](const HyxCrvParam& pieceEnd, double& onRefCurve, double& onCurve) {
    onRefCurve = _wrapped->GetEquivalentDouble(&curve, pieceEnd.GetParam(), refine);
    onCurve = _wrapped->GetEquivalentDouble(GetRefCurve(), onRefCurve, refine);
  };
  mapEnd(pieceStart, _refMapping.start, _crvMapping.start);
  mapEnd(pieceEnd, _refMapping.end, _crvMapping.end);
}

void HyxAdjustedMapX::UpdateDegenerateDiags() {
  const double scale = HyxRequired(_refCurve).GetToleranceObject().Scale();
  for (Interval* interval : {&_refMapping, &_ref, &_crvMapping, &_crv}) {
    // The limit grows with the parameters, as their rounding does. The scale keeps it from
    // shrinking to nothing for an interval close to 0.
    const double size = std::abs(interval->start) + std::abs(interval->end) + scale;
    interval->isDegenerate = std::abs(interval->end - interval->start) < size * HyxTolerance::UnitEpsilon();
  }
}

const HyxCurve* HyxAdjustedMapX::GetRefCurve() const { return _wrapped->GetRefCurve(); }
size_t HyxAdjustedMapX::GetDynamicMemoryBytes() const {
  return HyxMapX::GetDynamicMemoryBytes() + _wrapped->GetEstimatedMemoryBytes();
}

HyxMathFunctionX* HyxAdjustedMapX::CreateFunctionX(short direction, unsigned char, const double* values) const {
  const Interval& from = direction ? _ref : _crv;
  const Interval& to = direction ? _crv : _ref;
  // Start and end of the source, then of the target. HyxIdentityMapX::CreateFunctionX reads its
  // values in these pairs.
  const double ends[] = {from.start, from.end, to.start, to.end};
  return _wrapped->CreateFunctionX(direction, /*useLimits*/ 1, values ? values : ends);
}

short HyxAdjustedMapX::GetOrientation() const { return _wrapped->GetOrientation(); }
double HyxAdjustedMapX::GetMaxGap() const { return _wrapped->GetMaxGap(); }
void HyxAdjustedMapX::ForceMaxGap(double maxGap) { _wrapped->ForceMaxGap(maxGap); }

const HyxCurve* HyxAdjustedMapX::GetCurve() const { return _wrapped->GetCurve(); }
const HyxCurve* HyxAdjustedMapX::OtherCurve(const HyxCurve* curve) const { return _wrapped->OtherCurve(curve); }
HyxMapX* HyxAdjustedMapX::CreateComposition(const HyxMapX* other) const { return _wrapped->CreateComposition(other); }
short HyxAdjustedMapX::IsContaining(const HyxCurve* curve) const { return _wrapped->IsContaining(curve); }

double HyxAdjustedMapX::GetEquivalentDouble(const HyxCurve* from, double param, short refine) const {
  return ThroughWrapped(from, param,
                        [&](double mapped) { return _wrapped->GetEquivalentDouble(from, mapped, refine); });
}

double HyxAdjustedMapX::GetApproximateEquivalentDouble(const HyxCurve* from, double param,
                                                       const double& tolerance) const {
  return ThroughWrapped(
      from, param, [&](double mapped) { return _wrapped->GetApproximateEquivalentDouble(from, mapped, tolerance); });
}

template <class Wrapped>
double HyxAdjustedMapX::ThroughWrapped(const HyxCurve* from, double param, Wrapped wrapped) const {
  // A curve other than the reference curve is taken for the second one without a check here.
  if (!from) HyxQelnull();
  const bool isFromRefCurve = from == _refCurve;
  const Interval& source = isFromRefCurve ? _ref : _crv;
  const Interval& sourceMapping = isFromRefCurve ? _refMapping : _crvMapping;
  const Interval& targetMapping = isFromRefCurve ? _crvMapping : _refMapping;
  const Interval& target = isFromRefCurve ? _crv : _ref;

  // Clamping comes after the stretch, because a parameter outside the source interval, or
  // rounding, can lead past the inner one.
  const double mapped = wrapped(sourceMapping.Clamp(source.Stretch(param, sourceMapping)));
  // A source that is one point inside the wrapped mapping cannot tell where on the target the
  // parameter belongs.
  if (sourceMapping.isDegenerate) return target.Middle();
  // With an inner target of 5..9 and an outer one of 0..10, a mapped value of 6 becomes 2.5. If
  // the inner target is degenerate, Stretch gives the middle.
  return targetMapping.Stretch(targetMapping.Clamp(mapped), target);
}
