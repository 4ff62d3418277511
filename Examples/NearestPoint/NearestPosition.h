// Finds the position on a curve or a surface, within its limits, that is nearest to a point in space. Copy this file
// into a program of your own.
//
// Newton's method leads to a place that is nearer than all around it. To find the nearest of all, it starts at each of
// many samples that has no nearer one beside it. Where a curve or a surface bends several times between two samples,
// take more of them.
#pragma once
#include "HyxTalvex.h"
#include <algorithm>
#include <cmath>

// Starts at the parameter t of a curve, and leads to a place between low and high where the distance from the point is
// least. There the curve runs at a right angle to the way from the point.
inline HyxCrvParam Descend(const HyxCurve& curve, const HyxMathPoint& point, double low, double t, double high) {
  constexpr int mostSteps = 50;
  constexpr double shortestStep = 1e-10;
  for (int i = 0; i < mostSteps; ++i) {
    HyxMathPoint onCurve;
    HyxMathVector first, second;
    curve.Eval(curve.CreateParam(t), HyxCrvEvalCommand::EvalUpToSecondDerivative, &onCurve, &first, &second);
    const HyxMathVector way = onCurve - point;
    const double slope = way * first;   // of half the squared distance
    if (slope > 0) high = t;
    else low = t;

    double next = t - slope / (first * first + way * second);
    if (!(low < next && next < high)) next = (low + high) / 2;
    if (std::abs(next - t) < shortestStep) break;
    t = next;
  }
  return curve.CreateParam(t);
}

inline HyxCrvParam FindNearestPosition(const HyxCurve& curve, const HyxMathPoint& point) {
  HyxCrvParam nearest = curve.GetStartLimit();
  double least = HUGE_VAL;
  const int firstArc = nearest.GetArcNumber();
  const int lastArc = curve.GetEndLimit().GetArcNumber();
  // A line on a wavy surface has many bends, but only one arc.
  const int steps = std::max(8, 100 / (lastArc - firstArc + 1));
  HyxCrvEvalResult samples;
  for (int arc = firstArc; arc <= lastArc; ++arc) {   // one by one, since there may be corners between them
    const HyxCrvLimits limits = curve.GetInternalLimits(arc);
    curve.Eval(limits, steps + 1, HyxCrvEvalCommand::EvalPoint, samples);
    const auto distanceAt = [&](int i) {
      return i < 0 || i > steps ? HUGE_VAL : point.SquareDistanceTo(samples.GetPoints().GetPoint(i));
    };
    const auto parameterAt = [&](int i) {
      return std::lerp(limits.GetLowParam(), limits.GetHighParam(), std::clamp(i, 0, steps) / double(steps));
    };

    for (int i = 0; i <= steps; ++i) {
      if (distanceAt(i) > distanceAt(i - 1) || distanceAt(i) > distanceAt(i + 1)) continue;
      const HyxCrvParam found = Descend(curve, point, parameterAt(i - 1), parameterAt(i), parameterAt(i + 1));
      const double distance = point.SquareDistanceTo(curve.EvalPoint(found));
      if (distance < least) {
        least = distance;
        nearest = found;
      }
    }
  }
  return nearest;
}

// The equations of a surface are there between Lock and Unlock. A guard unlocks also when an error is raised.
class LockedSurface {
public:
  explicit LockedSurface(const HyxSurface& surface) : _surface(surface) { _surface.Lock(); }
  LockedSurface(const LockedSurface&) = delete;
  ~LockedSurface() { _surface.Unlock(); }

private:
  const HyxSurface& _surface;
};

inline HyxSurParam FindNearestPosition(const HyxSurface& surface, const HyxMathPoint& point) {
  const LockedSurface lock(surface);
  const HyxMathFunctionXY *x, *y, *z;
  surface.GetGlobalEquation(x, y, z);
  const HyxTolerance& tolerance = surface.GetToleranceObject();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxEquationDistancePtSur squaredDistance(newest.get(), x, y, z, tolerance);
  squaredDistance.SetPoint(point);

  // A step for each patch, but some at least: a whole torus has only one patch.
  int stepsU, stepsV;
  surface.GetNumberOfComponent(stepsU, stepsV);
  stepsU = std::max(stepsU, 12);
  stepsV = std::max(stepsV, 12);
  HyxSurEvalResult samples;
  surface.EvalMultiple(surface.GetLimits(), stepsU + 1, stepsV + 1, HyxSurEvalCommand(), samples);
  const auto distanceAt = [&](int i, int j) {
    const bool isOutside = i < 0 || i > stepsU || j < 0 || j > stepsV;
    return isOutside ? HUGE_VAL : point.DistanceTo(samples.GetPoints().GetPoint(i, j));
  };

  const HyxSurParam low = surface.GetStartLimit(), high = surface.GetEndLimit();
  const HyxMathInterval rangeU(low.GetParamU(), high.GetParamU()), rangeV(low.GetParamV(), high.GetParamV());
  HyxSurParam nearest = low;
  double least = HUGE_VAL;
  for (int i = 0; i <= stepsU; ++i) {
    for (int j = 0; j <= stepsV; ++j) {
      const double besides =
          std::min({distanceAt(i - 1, j), distanceAt(i + 1, j), distanceAt(i, j - 1), distanceAt(i, j + 1)});
      // At a pole many samples are one point. Rounding must not choose among them.
      if (distanceAt(i, j) > besides + tolerance.Resolution()) continue;
      double u = std::lerp(rangeU.GetLow(), rangeU.GetHigh(), double(i) / stepsU);
      double v = std::lerp(rangeV.GetLow(), rangeV.GetHigh(), double(j) / stepsV);
      // Where it doesn't reach the minimum, it still leaves the best position that it met.
      squaredDistance.MinimizeNewton(u, v, rangeU, rangeV, tolerance, newest.get());
      const double distance = squaredDistance.Eval(u, v);
      if (distance < least) {
        least = distance;
        nearest = surface.CreateParam(u, v);
      }
    }
  }
  return nearest;
}
