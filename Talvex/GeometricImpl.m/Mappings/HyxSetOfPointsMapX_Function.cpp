// A table as a function between given ends: a cubic one through samples, of which it takes as many as there are
// couples.
#include "HyxAdjustedMapX.h"
#include "HyxCrvParam.h"
#include "HyxCurve.h"
#include "HyxMapMathFunctionX.h"
#include "HyxQelOutput.h"
#include "HyxSetOfPointsMapX.h"
#include "HyxSettings.h"
#include "HyxSoftwareConfiguration.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <cmath>
#include <vector>

namespace {

struct Sample {
  double onRefCurve, onCurve;

  Sample operator-(const Sample& other) const { return {onRefCurve - other.onRefCurve, onCurve - other.onCurve}; }
};
using Samples = std::vector<Sample>;

double Equivalent(const HyxMapX& mapping, const HyxCurve* from, double param) {
  HyxCrvParam equivalent;
  mapping.GetEquivalentParam(from, from->CreateParam(param), equivalent);
  return equivalent.GetParam();
}

// Takes samples of a mapping between two ends, onto which it is stretched.
class Sampler {
public:
  Sampler(HyxMapX& mapping, const Sample& start, const Sample& end)
      : _mapping(mapping), _refCurve(mapping.GetRefCurve()), _curve(mapping.GetCurve()), _start(start), _end(end),
        _adjusted(&mapping, _refCurve->CreateParam(start.onRefCurve), _refCurve->CreateParam(end.onRefCurve),
                  _curve->CreateParam(start.onCurve), _curve->CreateParam(end.onCurve)) {}

  // Both ends, and samples at even steps between them. An end that lies beyond the mapping gets one sample more.
  Samples Take(int count) const {
    Samples samples{_start};
    Samples last{_end};
    AddNear(_start, _end, samples);
    AddNear(_end, _start, last);
    const size_t steps = count + samples.size() + last.size() - 3;
    for (size_t i = samples.size(); i + last.size() <= steps; ++i) {
      const double ratio = static_cast<double>(i) / steps;
      samples.push_back(At(std::lerp(_start.onRefCurve, _end.onRefCurve, ratio)));
    }
    samples.insert(samples.end(), last.rbegin(), last.rend());
    return samples;
  }

private:
  Sample At(double onRefCurve) const { return {onRefCurve, Equivalent(_adjusted, _refCurve, onRefCurve)}; }

  // How far from a parameter the mapping comes back to its curve.
  double GapAt(const HyxCurve* from, double param) const {
    const double equivalent = Equivalent(_mapping, from, param);
    return std::abs(Equivalent(_mapping, _mapping.OtherCurve(from), equivalent) - param);
  }

  void AddNear(const Sample& end, const Sample& opposite, Samples& samples) const {
    const double refGap = GapAt(_refCurve, end.onRefCurve);
    const double curveGap = GapAt(_curve, end.onCurve);
    if (std::max(refGap, curveGap) <= _refCurve->GetToleranceObject().Resolution()) return;
    if (refGap >= curveGap) {
      samples.push_back(At(end.onRefCurve + std::copysign(refGap / 2, opposite.onRefCurve - end.onRefCurve)));
    } else {
      const double onCurve = end.onCurve + std::copysign(curveGap / 2, opposite.onCurve - end.onCurve);
      samples.push_back({Equivalent(_adjusted, _curve, onCurve), onCurve});
    }
  }

  const HyxMapX& _mapping;
  const HyxCurve *_refCurve, *_curve;
  const Sample _start, _end;
  const HyxAdjustedMapX _adjusted;
};

// Answers the first sample to which a parameter doesn't change in the sense of its first step; 0 when there is none.
size_t FindTurn(const Samples& samples) {
  const Sample sense = samples[1] - samples[0];
  for (size_t i = 1; i < samples.size(); ++i) {
    const Sample step = samples[i] - samples[i - 1];
    if (!(step.onRefCurve * sense.onRefCurve > 0 && step.onCurve * sense.onCurve > 0)) return i;
  }
  return 0;
}

// Takes out the samples at which a parameter turns, but never an end. Answers false when there are more than two.
bool MakeMonotone(Samples& samples) {
  constexpr int mostRemoved = 2;
  for (int removed = 0; removed <= mostRemoved; ++removed) {
    const size_t turn = FindTurn(samples);
    if (turn == 0) return true;
    if (samples.size() == 2) return false;
    samples.erase(samples.begin() + std::min(turn, samples.size() - 2));
  }
  return false;
}

// Whether a function would be too steep between two samples. `step` is that of its variable.
bool IsTooSteep(double step, double stepOfValue, const HyxTolerance& tolerance) {
  return step * step < tolerance.CoincidenceSquare() || std::abs(step) * HyxMathInfinite < std::abs(stepOfValue);
}

bool ChecksBothSteps(short direction) {
  return !direction && (HyxSettings::Get().ComposesTrivialMaps() ||
                        HyxMathDirtyQelLevel() >= HyxQelVersionLevel_EdgeCrvSimplify_NotComposeWithTrivial);
}

}

HyxMathFunctionX* HyxSetOfPointsMapX::CreateFunctionX(short direction, unsigned char useLimits,
                                                      const double* values) const {
  const HyxTolerance& tolerance = HyxRequired(_refCurve).GetToleranceObject();
  if (!useLimits || !values) return new HyxMapMathFunctionX(this, tolerance, direction);
  HyxRequired(_curve);
  if (_count < 2) return nullptr;

  const double* const onRefCurve = direction ? values : values + 2;
  const double* const onCurve = direction ? values + 2 : values;
  const Sampler sampler(const_cast<HyxSetOfPointsMapX&>(*this), {onRefCurve[0], onCurve[0]},
                        {onRefCurve[1], onCurve[1]});
  Samples samples = sampler.Take(_count);
  if (!MakeMonotone(samples)) return nullptr;

  const bool checksBothSteps = ChecksBothSteps(direction);
  const auto isDegenerate = [&](const Sample& from, const Sample& to) {
    const auto [refStep, curveStep] = to - from;
    return IsTooSteep(refStep, curveStep, tolerance) || (checksBothSteps && IsTooSteep(curveStep, refStep, tolerance));
  };
  if (std::ranges::adjacent_find(samples, isDegenerate) != samples.end()) {
    HyxQelOutput::GetOut() << " degenere non cree\n";
    return nullptr;
  }

  std::vector<double> refParams, curveParams;
  for (const Sample& sample : samples) {
    refParams.push_back(sample.onRefCurve);
    curveParams.push_back(sample.onCurve);
  }
  const std::vector<double>& variable = direction ? refParams : curveParams;
  const std::vector<double>& value = direction ? curveParams : refParams;
  return HyxMathFunctionX::CreateCubicInterpolation(static_cast<int>(samples.size()), variable.data(), value.data(),
                                                    tolerance);
}
