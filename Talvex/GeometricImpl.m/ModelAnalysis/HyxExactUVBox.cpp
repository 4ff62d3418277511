/*
 * Computes how far curves on a surface reach in (u, v), either along u and v or along the axes of
 * a given frame. Both entry points go through FindExtrema, which locks a curve and looks for the
 * largest and smallest value along two axes. The curve is cut into arcs with known bounds, and the
 * arcs are searched from the most promising one on until no other can improve the result.
 * HyxExactUVBox can also report the parameters of the extrema and how far they lie beyond the
 * surface's maximal limits, while HyxExact2DBox joins the boxes of several curves on one surface.
 */
#include "HyxExactUVBox.h"
#include "HyxArcIntervals.h"
#include "HyxCrvLimits.h"
#include "HyxGuards.h"
#include "HyxMathCombinationX.h"
#include "HyxMathSearch.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"
#include "HyxTolerance.h"
#include <algorithm>
#include <array>
#include <numeric>
#include <optional>
#include <vector>

namespace {

// The sign lets one loop serve both directions: values are multiplied by it, so that larger is
// better even when the smallest is wanted.
struct Sense {
  decltype(&MaximizeFunctionX) search;
  double sign;   // makes the wanted value the largest one
};
constexpr Sense Largest{&MaximizeFunctionX, 1}, Smallest{&MinimizeFunctionX, -1};

// What is measured along a curve.
struct Axis {
  double Of(const HyxMathPoint2D& uv) const { return u * uv.x + v * uv.y; }
  bool operator==(const Axis&) const = default;

  double u, v;
};
constexpr Axis AlongU{1, 0}, AlongV{0, 1};

struct Extremum {
  double parameter;
  HyxMathPoint2D uv;
};
using Found = std::optional<Extremum>;

// The (u, v) of a locked curve between limits. A search over many arcs at once would run out of its budget, so only
// those arcs are searched, one by one, whose range reaches beyond the best value so far.
class CurveInUV {
public:
  // The object keeps the pointers to the equations of u and v, so it must be built and used while
  // the curve is locked.
  CurveInUV(const HyxPCurve& curve, const HyxCrvLimits& limits) : _isLine(curve.IsATypeOf(HyxPLineType)) {
    _settings.Add(HyxMathAttrTolObject(curve.GetToleranceObject()));
    curve.GetGlobalEquation(_u, _v);
    for (const HyxMathInterval& interval : HyxArcIntervals(curve, limits)) {
      HyxSurLimits covered;
      // These bounds may be wider than the arc, but not narrower, or FindFarthest could stop
      // before the arc that holds the extremum.
      curve.GetBoundingBoxUV({interval.GetLow(), interval.GetHigh(), curve.GetParamReference()}, covered);
      HyxMathBox2D box;
      covered.Get2DBox(box);
      _arcs.push_back({interval, {box.LowU, box.HighU}, {box.LowV, box.HighV}});
    }
  }

  Found Find(const Sense& sense, const Axis& axis) const {
    if (_isLine) return FindOnLine(sense, axis);
    // Along u or v alone the curve's own equation will do. Other axes need a combination of both.
    if (axis == AlongU) return FindFarthest(sense, axis, *_u);
    if (axis == AlongV) return FindFarthest(sense, axis, *_v);
    const HyxMathFunctionX* const functions[] = {_u, _v};
    const double coefficients[] = {axis.u, axis.v};
    return FindFarthest(sense, axis, HyxMathCombinationX(2, functions, coefficients, 0));
  }

private:
  struct Arc {
    HyxMathInterval interval, u, v;   // no u or v of the arc lies beyond these
  };
  struct Candidate {
    HyxMathInterval interval;
    double bound;
  };

  Extremum At(double t) const { return {t, {_u->Eval(t), _v->Eval(t)}}; }

  // On a line that runs across the axis, the middle stands for all points.
  Found FindOnLine(const Sense& sense, const Axis& axis) const {
    // Along a line a coordinate rises or falls steadily, so its extremes are at the ends and no
    // search is needed.
    const Extremum start = At(_arcs.front().interval.GetLow()), end = At(_arcs.back().interval.GetHigh());
    const double rise = sense.sign * (axis.Of(end.uv) - axis.Of(start.uv));
    if (rise == 0) return Extremum{std::midpoint(start.parameter, end.parameter), start.uv + (end.uv - start.uv) / 2};
    return rise > 0 ? end : start;
  }

  // The function gives the value along the axis.
  Found FindFarthest(const Sense& sense, const Axis& axis, const HyxMathFunctionX& function) const {
    const HyxTolerance& tolerance = _settings.GetTolerance();
    std::optional<double> where;
    double best = 0;
    for (const auto& [interval, bound] : FarthestFirst(sense, axis)) {
      // The bounds come in descending order, so once one is no better than the best value, beyond
      // rounding, the later ones aren't either. With bounds 9, 7 and 4 and a best value of 7.5
      // from the first arc, the other two are not searched. The first arc is always searched, as
      // there is no best value yet.
      if (where && bound - best <= tolerance.RelativeEpsilon() * (std::abs(best) + tolerance.Scale())) break;
      HyxMathSetOfPointsND found(1, 1);
      // One failed search gives up the whole extremum, because the arc might have held it.
      if (sense.search(&function, interval, _settings, nullptr, found) != HyxMathSuccess) return {};
      double t;
      found.GetPoint(0, &t);
      const double value = sense.sign * function.Eval(t);
      // Among equal values the one found first stays.
      if (where && value <= best) continue;
      where = t;
      best = value;
    }
    return At(*where);
  }

  std::vector<Candidate> FarthestFirst(const Sense& sense, const Axis& axis) const {
    std::vector<Candidate> candidates;
    for (const auto& [interval, u, v] : _arcs)
      candidates.push_back({interval, ((u * axis.u + v * axis.v) * sense.sign).GetHigh()});
    // The stable sort keeps arcs with equal bounds in their order along the curve, so the result
    // does not vary between runs. For the smallest value, an arc ranging from 2 to 5 becomes -5 to
    // -2 and has the bound -2.
    std::ranges::stable_sort(candidates, std::greater(), &Candidate::bound);
    return candidates;
  }

  bool _isLine;
  HyxMathAttrList _settings;
  const HyxMathFunctionX *_u, *_v;
  std::vector<Arc> _arcs;
};

// The largest and the smallest along the first axis, then those along the second.
using Extrema = std::array<Extremum, 4>;

std::optional<Extrema> FindExtrema(const HyxPCurve& curve, const HyxCrvLimits& limits, const Axis& a, const Axis& b) {
  // The negated comparison refuses NaN limits as well.
  if (limits.IsEmpty() || !(limits.GetLowParam() <= limits.GetHighParam())) return {};
  Found found[4];
  HyxWhileLocked(curve, [&] {
    const CurveInUV uv(curve, limits);
    found[0] = uv.Find(Largest, a);
    found[1] = uv.Find(Smallest, a);
    found[2] = uv.Find(Largest, b);
    found[3] = uv.Find(Smallest, b);
  });
  // A box needs all four sides, so one missing extremum makes the result empty.
  if (!std::ranges::all_of(found, &Found::has_value)) return {};
  // Along an axis on which the curve stands still, rounding decides which end comes out larger.
  if (a.Of(found[0]->uv) < a.Of(found[1]->uv)) std::swap(found[0], found[1]);
  if (b.Of(found[2]->uv) < b.Of(found[3]->uv)) std::swap(found[2], found[3]);
  return Extrema{*found[0], *found[1], *found[2], *found[3]};
}

// A side of the maximal limits of a surface.
struct Border {
  // A pointer to the member lets the same code treat borders in u and in v.
  double HyxMathPoint2D::*coordinate;
  double value;
  double outwards;   // the sign of the way out
};

// The distance is measured in space, from the point to the one with the same other coordinate on
// the border. It is positive outside and negative inside: with the low border at 0 and a
// coordinate of 3, the excess is -1 * (3 - 0) = -3, so the distance is negative.
double DistanceOutside(const HyxSurface& surface, const HyxMathPoint2D& uv, const Border& border) {
  HyxMathPoint2D onBorder = uv;
  onBorder.*border.coordinate = border.value;
  const double excess = border.outwards * (uv.*border.coordinate - border.value);
  if (excess == 0) return 0;
  const HyxMathPoint point = surface.EvalPoint(surface.CreateParam(uv.x, uv.y));
  return std::copysign(point.DistanceTo(surface.EvalPoint(surface.CreateParam(onBorder.x, onBorder.y))), excess);
}

}

HyxMathDiagnostic HyxExactUVBox(const HyxPCurve* curve, const HyxCrvLimits* limits, HyxSurLimits* box,
                                double* parametersAtExtrema, double* distancesOutside) {
  if (!curve || !limits || !box) HyxQelnull();
  // The outputs are written only after this has succeeded, so on HyxMathSingular they keep their
  // former contents.
  const std::optional<Extrema> extrema = FindExtrema(*curve, *limits, AlongU, AlongV);
  if (!extrema) return HyxMathSingular;
  const auto& [maxU, minU, maxV, minV] = *extrema;

  const HyxSurface& surface = *curve->GetSurface();
  if (distancesOutside) {
    double lowU, lowV, highU, highV;
    surface.GetMaxLimits().GetExtremities(lowU, lowV, highU, highV);
    distancesOutside[0] = DistanceOutside(surface, maxU.uv, {&HyxMathPoint2D::x, highU, 1});
    distancesOutside[1] = DistanceOutside(surface, minU.uv, {&HyxMathPoint2D::x, lowU, -1});
    distancesOutside[2] = DistanceOutside(surface, maxV.uv, {&HyxMathPoint2D::y, highV, 1});
    distancesOutside[3] = DistanceOutside(surface, minV.uv, {&HyxMathPoint2D::y, lowV, -1});
  }
  // Both optional arrays need room for four values, in the order largest u, smallest u, largest v,
  // smallest v.
  if (parametersAtExtrema) std::ranges::transform(*extrema, parametersAtExtrema, &Extremum::parameter);
  box->SetExtremities(minU.uv.x, minV.uv.y, maxU.uv.x, maxV.uv.y, surface.GetParamReference());
  return HyxMathSuccess;
}

HyxMathDiagnostic HyxExact2DBox(const HyxListPtrHyxPCurve& curves, const HyxListPtrHyxCrvLimits& limits,
                                HyxMath2x2Matrix& frame, HyxSurParam& low, HyxSurParam& high) {
  if (curves.Size() == 0 || curves.Size() != limits.Size()) return HyxMathInconsistentInput;
  const HyxSurface* const surface = HyxRequired(curves[1]).GetSurface();
  HyxMath2x2Matrix toFrame;
  if (frame.Inverse(toFrame) != HyxMathSuccess) return HyxMathSingular;
  // Coordinates on different surfaces can't share a box, so the curves must all refer to the same
  // surface object.
  const auto liesElsewhere = [&](const HyxPCurve* curve) { return HyxRequired(curve).GetSurface() != surface; };
  if (std::ranges::any_of(curves, liesElsewhere)) return HyxMathInconsistentInput;

  // The rows of the inverse give the coordinates in the frame. For a frame with 2 and 4 on its
  // diagonal and 0 elsewhere, the point (6, 8) has the coordinates 6 / 2 = 3 and 8 / 4 = 2.
  const Axis a{toFrame.a11, toFrame.a12}, b{toFrame.a21, toFrame.a22};
  // Starting from the infinities, the first curve sets all four sides.
  HyxMathPoint2D lowest(HyxMathInfinite, HyxMathInfinite), highest(-HyxMathInfinite, -HyxMathInfinite);
  for (int i = 1; i <= curves.Size(); ++i) {
    const std::optional<Extrema> extrema = FindExtrema(*curves[i], HyxRequired(limits[i]), a, b);
    if (!extrema) return HyxMathSingular;
    const auto& [maxA, minA, maxB, minB] = *extrema;
    lowest = {std::min(lowest.x, a.Of(minA.uv)), std::min(lowest.y, b.Of(minB.uv))};
    highest = {std::max(highest.x, a.Of(maxA.uv)), std::max(highest.y, b.Of(maxB.uv))};
  }
  // The corners are lowest and highest in the frame, not in (u, v). In a frame turned by 90
  // degrees, a high corner of (2, 3) becomes (-3, 2), whose u lies below that of a low corner at
  // the origin.
  const HyxMathPoint2D lowCorner = frame * lowest, highCorner = frame * highest;
  surface->CreateParam(lowCorner.x, lowCorner.y, low);
  surface->CreateParam(highCorner.x, highCorner.y, high);
  return HyxMathSuccess;
}
