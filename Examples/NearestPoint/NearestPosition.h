// Finds the position on a curve or a surface, within its limits, that is nearest to a point in space. Copy this file
// into a program of your own.
//
// Newton's method leads to a place that is nearer than all around it. To find the nearest of all, it starts at each of
// many samples that has no nearer one beside it. Each arc of a curve and each patch of a surface has some of its own,
// however short its range of parameters is, and so has each side of a sharp edge within a surface. A nearer place
// between two samples can still be missed, where a curve or a surface bends several times between them. Take more
// samples there.
#pragma once
#include "HyxTalvex.h"
#include <algorithm>
#include <cmath>
#include <vector>

// Takes about `steps` even steps from the first border to the last, but at least two between each border and the next.
// The samples are the middles of these steps, and the first and the last border.
inline std::vector<double> TakeSamples(const std::vector<double>& borders, int steps) {
  const double evenStep = (borders.back() - borders.front()) / steps;
  std::vector<double> samples;
  samples.reserve(steps + 2 * borders.size());
  samples.push_back(borders.front());
  for (size_t i = 1; i < borders.size(); ++i) {
    const double low = borders[i - 1], high = borders[i];
    const double count = std::max(2.0, std::round((high - low) / evenStep));
    for (int step = 0; step < count; ++step) samples.push_back(std::lerp(low, high, (step + 0.5) / count));
  }
  samples.push_back(borders.back());
  return samples;
}

// An edge curve has the shape and the parameters of one of its curves, which is answered in its place.
inline const HyxCurve& ShapeOf(const HyxCurve& curve) {
  HyxCrvLimits limits;
  short orientation;
  const HyxCurve* const shape = curve.GetGeometricRep(limits, orientation);
  return shape ? *shape : curve;
}

// Whether a whole curve, or a whole surface, has only one place that is nearer to a point than all around it. Then few
// steps do, also for a part of it, where the nearest place may be an end.
inline bool HasOneNearestPlace(const HyxCurve& shape) {
  if (shape.IsATypeOf(HyxPLineType) || shape.IsATypeOf(HyxPCircleType))
    return static_cast<const HyxPCurve&>(shape).GetSurface()->IsATypeOf(HyxPlaneType);
  return shape.IsATypeOf(HyxLineType) || shape.IsATypeOf(HyxCircleType);
}
inline bool HasOneNearestPlace(const HyxSurface& surface) {
  return surface.IsATypeOf(HyxPlaneType) || surface.IsATypeOf(HyxCylinderType) || surface.IsATypeOf(HyxSphereType);
}
constexpr int fewSteps = 4;   // none of them is longer than a quarter turn

// Between its borders, a curve may cross many patches of a surface, and bend in each. This adds borders until
// neighbours lie on the same patch or on adjacent ones.
inline std::vector<double> DivideByPatches(const HyxPCurve& curve, int arc, std::vector<double> borders) {
  int patchesU, patchesV;
  curve.GetSurface()->GetNumberOfComponent(patchesU, patchesV);
  if (std::max(patchesU, patchesV) <= 2) return borders;   // all patches are adjacent

  const auto leapsOverPatch = [&](double from, double to) {
    HyxSurParam a, b;
    curve.Eval(curve.CreateParam(from, arc), HyxCrvEvalCommand::EvalPoint, &a);
    curve.Eval(curve.CreateParam(to, arc), HyxCrvEvalCommand::EvalPoint, &b);
    return std::abs(a.GetPatchNumberU() - b.GetPatchNumberU()) > 1 ||
           std::abs(a.GetPatchNumberV() - b.GetPatchNumberV()) > 1;
  };
  constexpr double shortestStep = 1e-6;   // at a seam, the patch numbers leap however short the step is
  borders = TakeSamples(borders, 6);      // so that a curve that leaves a patch and comes back is noticed
  for (size_t i = 1; i < borders.size();) {
    const double from = borders[i - 1], to = borders[i];
    if (to - from > shortestStep && leapsOverPatch(from, to)) borders.insert(borders.begin() + i, (from + to) / 2);
    else ++i;
  }
  return borders;
}

// Starts at a position on an arc, and leads to one between the local parameters low and high where the distance from
// the point is least. There the curve runs at a right angle to the way from the point.
inline HyxCrvParam Descend(const HyxCurve& curve, const HyxMathPoint& point, double low, HyxCrvParam position,
                           double high) {
  constexpr int mostSteps = 50;
  constexpr double shortestStep = 1e-10;
  for (int i = 0; i < mostSteps && high - low > shortestStep; ++i) {
    HyxMathPoint onCurve;
    HyxMathVector first, second;
    curve.Eval(position, HyxCrvEvalCommand::EvalUpToSecondDerivative, &onCurve, &first, &second);
    const HyxMathVector way = onCurve - point;
    const double slope = way * first;   // of half the squared distance
    const double t = position.GetLocalParam();
    if (slope > 0) high = t;
    else low = t;

    const double middle = (low + high) / 2;
    const double bend = first * first + way * second;
    double next = bend > 0 ? t - slope / bend : middle;   // elsewhere Newton's step leads away from the minimum
    if (std::abs(next - t) < shortestStep) break;
    if (!(low < next && next < high)) next = middle;
    position.SetLocalParam(next);
  }
  return position;
}

inline HyxCrvParam FindNearestPosition(const HyxCurve& curve, const HyxMathPoint& point) {
  const HyxCrvParam start = curve.GetStartLimit(), end = curve.GetEndLimit();
  const HyxCurve& shape = ShapeOf(curve);
  // A line on a wavy surface has many bends, but only one arc.
  const int manySteps = std::max(8, 100 / (end.GetArcNumber() - start.GetArcNumber() + 1));
  const int steps = HasOneNearestPlace(shape) ? fewSteps : manySteps;
  HyxCrvParam nearest = start;
  double least = HUGE_VAL;
  // The arcs are searched one by one, since there may be corners between them.
  for (int arc = start.GetArcNumber(); arc <= end.GetArcNumber(); ++arc) {
    const HyxCrvLimits limits = curve.GetInternalLimits(arc);
    std::vector<double> borders = {limits.GetLowLocalParam(), limits.GetHighLocalParam()};
    if (shape.IsATypeOf(HyxPCurveType)) borders = DivideByPatches(static_cast<const HyxPCurve&>(shape), arc, borders);
    const std::vector<double> samples = TakeSamples(borders, steps);
    std::vector<double> distances;
    distances.reserve(samples.size());
    for (const double t : samples)
      distances.push_back(point.SquareDistanceTo(curve.EvalPoint(HyxCrvParam(arc, t, start))));

    const size_t last = samples.size() - 1;
    for (size_t i = 0; i <= last; ++i) {
      const size_t before = i == 0 ? 0 : i - 1, behind = std::min(i + 1, last);
      if (distances[i] > distances[before] || distances[i] > distances[behind]) continue;
      const HyxCrvParam found =
          Descend(curve, point, samples[before], HyxCrvParam(arc, samples[i], start), samples[behind]);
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

// On a sharp edge within a surface, slopes may be those of either side. The search stays this far away from it, in
// parameters.
constexpr double hair = 1e-9;

// Whether the surface has an edge between two positions, one just before a knot and one just behind it. There a
// derivative turns, or has no direction since it is null.
inline bool HasEdgeBetween(const HyxSurface& surface, const HyxSurParam& before, const HyxSurParam& behind) {
  constexpr double leastAngle = 1e-3;   // up to 2 m away, a flatter edge makes a difference below the resolution
  const auto turns = [](const HyxMathVector& from, const HyxMathVector& to) {
    return !((from ^ to).Norm() < leastAngle * (from * to));
  };
  HyxMathVector beforeU, beforeV, behindU, behindV;
  surface.EvalFirstDeriv(before, beforeU, beforeV);
  surface.EvalFirstDeriv(behind, behindU, behindV);
  return turns(beforeU, behindU) || turns(beforeV, behindV);
}

// Answers the ends of a range of parameters, and between them the knots at which all patches but the first one begin. A
// knot with an edge comes twice, so that each side gets a sample on it. `positionAt` makes a position from a
// parameter, and from a ratio of the range in the other direction.
template <class PositionAt>
std::vector<double> FindBorders(const HyxSurface& surface, const HyxMathInterval& range, const HyxKnotVector* knots,
                                int firstPatch, int lastPatch, PositionAt positionAt) {
  std::vector<double> borders = {range.GetLow()};
  for (int patch = firstPatch + 1; patch <= lastPatch; ++patch) {
    double knot;
    knots->ConvertLocalToGlobalParameter(0, patch, knot);
    borders.push_back(knot);
    if (knots->IsContinuousOnDomain(1, patch - 1, patch)) continue;
    // Many knots promise no tangent, though the surface is smooth there. An edge may fade out, so it is sought twice.
    const auto hasEdgeAt = [&](double ratio) {
      return HasEdgeBetween(surface, positionAt(knot - hair, ratio), positionAt(knot + hair, ratio));
    };
    if (hasEdgeAt(0.2) || hasEdgeAt(0.7)) borders.push_back(knot);
  }
  borders.push_back(range.GetHigh());
  return borders;
}

// Answers the range around a sample, as far as the next edge on each side. Samples on an edge come twice.
inline HyxMathInterval FindSmoothRange(const std::vector<double>& samples, int sample) {
  const auto before = std::adjacent_find(samples.rend() - sample - 1, samples.rend());
  const auto behind = std::adjacent_find(samples.begin() + sample, samples.end());
  return {before == samples.rend() ? samples.front() : *before + hair,
          behind == samples.end() ? samples.back() : *behind - hair};
}

// Answers the distances of the surface from a point: for each sample of u, those at all samples of v.
inline std::vector<double> MeasureDistances(const HyxSurface& surface, const HyxMathPoint& point,
                                            const std::vector<double>& samplesU, const std::vector<double>& samplesV) {
  std::vector<HyxParamData> localV;   // with their patches, which makes the evaluation faster
  for (const double v : samplesV) localV.push_back(surface.CreateParam(samplesU.front(), v).GetParamDataV());
  std::vector<double> distances;
  distances.reserve(samplesU.size() * samplesV.size());
  for (const double u : samplesU) {
    const HyxSurParam first = surface.CreateParam(u, samplesV.front());
    for (const HyxParamData& v : localV) {
      const HyxSurParam position(first.GetParamDataU(), v, first.GetReference());
      distances.push_back(point.DistanceTo(surface.EvalPoint(position)));
    }
  }
  return distances;
}

inline HyxSurParam FindNearestPosition(const HyxSurface& surface, const HyxMathPoint& point) {
  const LockedSurface lock(surface);
  const HyxMathFunctionXY *x, *y, *z;
  surface.GetGlobalEquation(x, y, z);
  const HyxTolerance& tolerance = surface.GetToleranceObject();
  const HyxKept<HyxSoftwareConfiguration> newest(HyxCreateSoftwareConfiguration(HyxNewestRules));
  HyxEquationDistancePtSur squaredDistance(newest.get(), x, y, z, tolerance);
  squaredDistance.SetPoint(point);

  const HyxSurParam low = surface.GetStartLimit(), high = surface.GetEndLimit();
  const HyxMathInterval rangeU(low.GetParamU(), high.GetParamU()), rangeV(low.GetParamV(), high.GetParamV());
  const int steps = HasOneNearestPlace(surface) ? fewSteps : 11;   // at least, since a whole torus has only one patch
  const auto atU = [&](double u, double ratioV) {
    return surface.CreateParam(u, std::lerp(rangeV.GetLow(), rangeV.GetHigh(), ratioV));
  };
  const auto atV = [&](double v, double ratioU) {
    return surface.CreateParam(std::lerp(rangeU.GetLow(), rangeU.GetHigh(), ratioU), v);
  };
  const std::vector<double> bordersU =
      FindBorders(surface, rangeU, surface.GetKnotVectorU(), low.GetPatchNumberU(), high.GetPatchNumberU(), atU);
  const std::vector<double> bordersV =
      FindBorders(surface, rangeV, surface.GetKnotVectorV(), low.GetPatchNumberV(), high.GetPatchNumberV(), atV);
  const std::vector<double> samplesU = TakeSamples(bordersU, steps), samplesV = TakeSamples(bordersV, steps);
  const std::vector<double> distances = MeasureDistances(surface, point, samplesU, samplesV);
  const int countU = static_cast<int>(samplesU.size()), countV = static_cast<int>(samplesV.size());
  const auto distanceAt = [&](int i, int j) {
    const bool isOutside = i < 0 || i >= countU || j < 0 || j >= countV;
    return isOutside ? HUGE_VAL : distances[i * countV + j];
  };

  HyxSurParam nearest = low;
  double least = HUGE_VAL;
  for (int i = 0; i < countU; ++i) {
    for (int j = 0; j < countV; ++j) {
      // At a pole many samples are one point. Rounding must not choose among them.
      const double clearlyNearer = distanceAt(i, j) - tolerance.Resolution();
      if (distanceAt(i - 1, j) < clearlyNearer || distanceAt(i + 1, j) < clearlyNearer ||
          distanceAt(i, j - 1) < clearlyNearer || distanceAt(i, j + 1) < clearlyNearer)
        continue;
      double u = samplesU[i], v = samplesV[j];
      // Where it doesn't reach the minimum, it still leaves the best position that it met.
      squaredDistance.MinimizeNewton(u, v, FindSmoothRange(samplesU, i), FindSmoothRange(samplesV, j), tolerance,
                                     newest.get());
      const HyxSurParam found = surface.CreateParam(u, v);
      const double distance = point.SquareDistanceTo(surface.EvalPoint(found));
      if (distance < least) {
        least = distance;
        nearest = found;
      }
    }
  }
  return nearest;
}
