/*
 * Collects the parameters at which curves and surfaces stop being smooth by following their
 * definitions down to knots. A curve is handled in two steps: first the breaks of its own
 * definition, then, if it lies on a surface, its crossings with the lines where that surface
 * breaks. The two kinds lead to each other, since a surface swept from a profile asks for the
 * breaks of that curve. Where a derived geometry loses an order, its base is searched one order
 * higher and the orders are lowered afterwards. A failure at any depth is passed up to the caller.
 */
#include "HyxDiscontinuitySearch.h"
#include "HyxArcIntervals.h"
#include "HyxContinuitySource.h"
#include "HyxCrvLimits.h"
#include "HyxEdgeCurve.h"
#include "HyxExactUVBox.h"
#include "HyxGuards.h"
#include "HyxHelix.h"
#include "HyxLaw.h"
#include "HyxMathCombinationX.h"
#include "HyxMathSearch.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxMathTransformation.h"
#include "HyxPCurve.h"
#include "HyxProcCurve.h"
#include "HyxProcCurveDef.h"
#include "HyxProfileSurface.h"
#include "HyxSurLimits.h"
#include "HyxSurfaceOnSurface.h"
#include "HyxTolerance.h"
#include "HyxTrimmedPCurve.h"

namespace {

using Range = HyxParamRange<double>;

// Keeps the list ascending whatever the order of arrival. An entry with an equal parameter goes
// behind those already there, so one place can appear twice, for example where a curve passes
// through the corner of two lines.
void Insert(int order, double t, HyxDiscontinuities& found) {
  int position = found.parameters.Size() + 1;
  while (position > 1 && found.parameters[position - 1] > t) --position;
  found.orders.InsertAt(position, order);
  found.parameters.InsertAt(position, t);
}

// Where a coordinate of a curve in (u, v) takes a value.
class Crossings {
public:
  // The coordinate is evaluated over each whole arc to get the range of its values, which lets
  // Find pass over arcs cheaply. The coordinate and the tolerance are held by reference and must
  // outlive the object.
  Crossings(const HyxMathFunctionX& coordinate, const std::vector<HyxMathInterval>& arcs, const HyxTolerance& tolerance)
      : _coordinate(coordinate), _tolerance(tolerance) {
    _settings.Add(HyxMathAttrTolObject(tolerance));
    for (const HyxMathInterval& arc : arcs) _arcs.push_back({arc, coordinate.Eval(arc)});
  }

  std::vector<double> Find(double value) const {
    const HyxMathFunctionX* const functions[] = {&_coordinate};
    constexpr double coefficients[] = {1};
    // This is the coordinate minus the value, so its roots are the crossings.
    const HyxMathCombinationX difference(1, functions, coefficients, -value);
    const double rounding = _tolerance.KnotEpsilon(value);
    std::vector<double> crossings;
    for (const auto& [interval, values] : _arcs) {
      // The range is widened by the rounding, so that an arc which just reaches the value at its
      // end or its peak is still searched.
      if (value < values.GetLow() - rounding || value > values.GetHigh() + rounding) continue;
      HyxMathSetOfPointsND roots(1, 1);
      SolveFunctionX(&difference, interval, _settings, nullptr, roots);   // finds none where it runs along the line
      for (int i = 0; i < roots.GetNumberOfPoints(); ++i) {
        double root;
        roots.GetPoint(i, &root);
        Add(Refined(root, difference, interval), difference, crossings);
      }
    }
    return crossings;
  }

private:
  struct Arc {
    HyxMathInterval interval, values;
  };

  // The search finds a root to a relative 1e-12. Far from 0 that is more than the distance at which a jump is measured,
  // so Newton's steps go on as long as they come closer.
  static double Refined(double root, const HyxMathFunctionX& difference, const HyxMathInterval& arc) {
    double value = difference.Eval(root);
    while (value != 0) {
      // A derivative of 0 makes the step infinite, and the clamp then puts it on an end of the
      // arc. The point is accepted only if it lies closer to the line, so the error shrinks with
      // each round and the loop ends.
      const double next = std::clamp(root - value / difference.EvalFirstDeriv(root), arc.GetLow(), arc.GetHigh());
      const double nextValue = difference.Eval(next);
      if (!(std::abs(nextValue) < std::abs(value))) break;
      root = next;
      value = nextValue;
    }
    return root;
  }

  // A crossing near a knot is found on both arcs. The better answer stands for both.
  void Add(double root, const HyxMathFunctionX& difference, std::vector<double>& crossings) const {
    // Only the last crossing is compared, and the difference is signed, so this relies on arcs and
    // roots that come in ascending order.
    const double sameRoot = 2 * std::max(_tolerance.ParametricEpsilon(), _tolerance.KnotEpsilon(root));
    const bool isNew = crossings.empty() || root - crossings.back() > sameRoot;
    if (isNew) crossings.push_back(root);
    else if (std::abs(difference.Eval(root)) < std::abs(difference.Eval(crossings.back()))) crossings.back() = root;
  }

  const HyxMathFunctionX& _coordinate;
  const HyxTolerance& _tolerance;
  HyxMathAttrList _settings;
  std::vector<Arc> _arcs;
};

// Gives no places, only whether the laws are smooth enough. If one is not, the search on the helix
// fails as a whole, since its breaks are not located here. A rank without a law does no harm.
bool LawsAreSmooth(const HyxHelix& helix, int maxOrder) {
  for (int rank = 1; rank <= 3; ++rank) {
    const HyxLaw* const law = helix.GetLaw(rank);
    if (law && law->GetContinuity() <= maxOrder) return false;
  }
  return true;
}

}

HyxDiscontinuitySearch HyxDiscontinuitySearch::OneOrderHigher() const {
  HyxDiscontinuitySearch search = *this;
  // The guard keeps the largest possible limit from overflowing.
  if (maxOrder < std::numeric_limits<int>::max()) ++search.maxOrder;
  return search;
}

bool HyxDiscontinuitySearch::FindOnCurve(const HyxCurve& curve, const Range& range, HyxDiscontinuities& found) const {
  if (!FindOnDefinition(curve, range, found)) return false;
  // The second step needs the first one's results in place, because it sorts its crossings in
  // among them.
  return !curve.IsATypeOf(HyxPCurveType) || AddLinesCrossed(static_cast<const HyxPCurve&>(curve), range, found);
}

bool HyxDiscontinuitySearch::FindInUV(const HyxPCurve& curve, const Range& range, HyxDiscontinuities& found) const {
  return FindOnDefinition(curve, range, found);
}

// On a curve on a surface this finds the discontinuities of the (u, v).
bool HyxDiscontinuitySearch::FindOnDefinition(const HyxCurve& curve, const Range& range,
                                              HyxDiscontinuities& found) const {
  switch (HyxContinuitySourceOf(curve)) {
    // One arc has no inner breaks, so an untouched list is the full answer.
    case HyxCurveContinuity::OneArc: return true;
    case HyxCurveContinuity::Knots: {
      const bool isSpline = curve.IsATypeOf(HyxSplineCurveType) || curve.IsATypeOf(HyxPCurveType);
      return CollectKnotDiscontinuities(&curve.GetToleranceObject(), curve.GetKnotVector(), range.low, range.high,
                                        maxOrder, found.orders, found.parameters, isSpline) == 0;
    }
    case HyxCurveContinuity::Laws: return LawsAreSmooth(static_cast<const HyxHelix&>(curve), maxOrder);
    case HyxCurveContinuity::BaseCurve: {
      const auto& derived = static_cast<const HyxProcCurve&>(curve);
      const HyxProcCurveDef* const definition = derived.GetDefinition();
      if (!definition) return true;
      const HyxCurve& base = HyxRequired(derived.GetCurve());
      // A linear transformation keeps the orders of its base. Other definitions lose one, unless
      // the caller wants the orders as they are on the base.
      if (keepsDerivedOrders || definition->GetType() == HyxProcCurveDef::LinearTransfo)
        return FindOnCurve(base, range, found);
      // With a limit of 3 the base is searched up to order 4. A break of order 4 there is one of
      // order 3 here, and a search up to 3 would miss it.
      if (!OneOrderHigher().FindOnCurve(base, range, found)) return false;
      DecrementContinuityOrders(found.orders);
      return true;
    }
    case HyxCurveContinuity::BasePCurve:
      return FindInUV(HyxRequired(static_cast<const HyxTrimmedPCurve&>(curve).GetPCurve()), range, found);
    case HyxCurveContinuity::OtherCurves: {
      const HyxCurve* const reference = static_cast<const HyxEdgeCurve&>(curve).GetRefCurve();
      // The range goes to the reference curve unchanged, and the parameters found there are taken
      // as those of the edge curve. Without a reference curve the search fails.
      return reference && FindOnCurve(*reference, range, found);
    }
    case HyxCurveContinuity::Unknown: break;
  }
  return false;
}

// Adds the places at which a curve crosses a line where its surface stops being smooth.
bool HyxDiscontinuitySearch::AddLinesCrossed(const HyxPCurve& curve, const Range& range,
                                             HyxDiscontinuities& found) const {
  const HyxCrvLimits limits(range.low, range.high, curve.GetParamReference());
  HyxSurLimits covered;
  // The exact box keeps the number of lines small. As knots at the ends of a range are left out, a
  // line that the curve touches only at the rim of its box is not looked at, since the curve does
  // not pass over it.
  if (HyxExactUVBox(&curve, &limits, &covered, nullptr, nullptr) != HyxMathSuccess) return false;
  HyxMathBox2D box;
  covered.Get2DBox(box);
  HyxDiscontinuities alongU, alongV;
  if (!FindOnSurface(*curve.GetSurface(), box, HyxFamilyOf(curve), alongU, alongV)) return false;

  const HyxTolerance& tolerance = curve.GetToleranceObject();
  const std::vector<HyxMathInterval> arcs = HyxArcIntervals(curve, limits);
  const auto addCrossings = [&](const HyxDiscontinuities& lines, const HyxMathFunctionX& coordinate) {
    if (lines.parameters.Size() == 0) return;
    const Crossings crossings(coordinate, arcs, tolerance);
    for (int i = 1; i <= lines.parameters.Size(); ++i) {
      for (const double t : crossings.Find(lines.parameters[i])) {
        const double epsilon = tolerance.KnotEpsilon(t);
        // A crossing within rounding of either end is dropped, since the ends of the range are no
        // discontinuities.
        if (t - range.low > epsilon && range.high - t > epsilon) Insert(lines.orders[i], t, found);
      }
    }
  };
  // The equations of u and v are fetched and used within the same lock, and the Crossings that
  // refer to them do not outlive it.
  HyxWhileLocked(curve, [&] {
    const HyxMathFunctionX *u, *v;
    curve.GetGlobalEquation(u, v);
    addCrossings(alongV, *v);
    addCrossings(alongU, *u);
  });
  return true;
}

bool HyxDiscontinuitySearch::FindOnSurface(const HyxSurface& surface, const HyxMathBox2D& box, int family,
                                           HyxDiscontinuities& alongU, HyxDiscontinuities& alongV) const {
  const HyxSurface* const carrier = surface.GetGeometricRep();
  // The type and the knots are read from the geometry that carries the surface, if there is one,
  // while the tolerance comes from the surface itself.
  const HyxSurface& examined = carrier ? *carrier : surface;
  const HyxTolerance& tolerance = surface.GetToleranceObject();
  const auto collectU = [&] {
    return CollectKnotDiscontinuities(&tolerance, examined.GetKnotVectorU(), box.LowU, box.HighU, maxOrder,
                                      alongU.orders, alongU.parameters, false) == 0;
  };
  const auto collectV = [&] {
    return CollectKnotDiscontinuities(&tolerance, examined.GetKnotVectorV(), box.LowV, box.HighV, maxOrder,
                                      alongV.orders, alongV.parameters, false) == 0;
  };
  // The search is a parameter so that an offset can pass one with a higher limit. Box and family
  // go on unchanged, which takes the base to have the same (u, v).
  const auto findOnBase = [&](const HyxDiscontinuitySearch& search) {
    const HyxSurface* const base = static_cast<const HyxSurfaceOnSurface&>(examined).GetSurface();
    return search.FindOnSurface(HyxRequired(base), box, family, alongU, alongV);
  };

  switch (HyxContinuitySourceOf(examined)) {
    case HyxSurfaceContinuity::OneArc: return true;
    case HyxSurfaceContinuity::Knots: {
      // A curve that keeps its u cannot cross a line of fixed u, so with HyxIsoU the knots in u
      // are skipped, and with HyxIsoV those in v.
      const bool hasU = family == HyxIsoNone || family == HyxIsoV;
      const bool hasV = family == HyxIsoNone || family == HyxIsoU;
      return (!hasU || collectU()) && (!hasV || collectV());
    }
    case HyxSurfaceContinuity::KnotsU:
    case HyxSurfaceContinuity::CircularSweep: return family == HyxIsoU || collectU();
    case HyxSurfaceContinuity::Profile: return family == HyxIsoU || FindOnProfile(examined, box, alongU);
    case HyxSurfaceContinuity::BaseSurface: return findOnBase(*this);
    case HyxSurfaceContinuity::OffsetBaseSurface:
      if (keepsDerivedOrders) return findOnBase(*this);
      if (!findOnBase(OneOrderHigher())) return false;
      // This lowers whatever is in the lists, not just what the base has added, which is one
      // reason why they must be empty on entry.
      DecrementContinuityOrders(alongU.orders);
      DecrementContinuityOrders(alongV.orders);
      return true;
    case HyxSurfaceContinuity::Unknown: break;
  }
  return false;
}

bool HyxDiscontinuitySearch::FindOnProfile(const HyxSurface& surface, const HyxMathBox2D& box,
                                           HyxDiscontinuities& alongU) const {
  const auto& swept = static_cast<const HyxProfileSurface&>(surface);
  HyxMathTransformation1D toProfile;
  swept.GetProfileMapping(toProfile);
  // With a factor of 0 all u would fall on one point of the profile, and its breaks could not be
  // taken back to u.
  if (!(toProfile.a != 0)) return false;
  // A negative factor turns the range round, so it is put in order before the profile is searched.
  const Range range = Range{toProfile.Apply(box.LowU), toProfile.Apply(box.HighU)}.Ordered();
  HyxDiscontinuities onProfile;
  if (!FindOnCurve(HyxRequired(swept.GetProfile()), range, onProfile)) return false;
  // For a = 2 and b = 1, a break at 5 on the profile lies at u = (5 - 1) / 2 = 2. With a negative
  // factor the breaks arrive in descending u, and Insert puts them right.
  for (int i = 1; i <= onProfile.parameters.Size(); ++i)
    Insert(onProfile.orders[i], (onProfile.parameters[i] - toProfile.b) / toProfile.a, alongU);
  return true;
}
