/*
 * Measures how far two NURBS forms lie apart when a sample of one may slide along the other to a
 * nearer place. Both forms are sampled at the same parameters, taken from the knots of the initial
 * one, so samples with the same index are the first guess at a match. For multi-forms, Newton's
 * method then slides along the curve; surfaces are compared sample with sample or, if
 * _IsContinuous is set, with the other surface itself. Distances stay squared until they are
 * stored in _MaxDistance. Run clears the earlier results first, and a status of 1 means that no
 * valid distance was found.
 */
#include "HyxNurbsMaxMinDistance.h"
#include "HyxControlPointSupport.h"
#include "HyxEquationDistancePtSur.h"
#include "HyxFormSamples.h"
#include "HyxNearestPoint.h"
#include "HyxQelError.h"
#include "HyxQelOutput.h"
#include "HyxQelVersionLevel.h"
#include "HyxSettings.h"

namespace {

constexpr int leastSamplesInPlane = 20;   // on an arc of a curve that lies on a support
constexpr int samplesOfUndeformedArc = 2;
constexpr int mostSteps = 10;                 // of a search; nearly all end after two or three
constexpr double shareWithoutSearch = 0.1;    // of the maximum
constexpr double leastCurvatureShare = 0.1;   // of that on a straight curve, for a step that trusts it

// Measures many points against one surface. _distance works on raw pointers to the coordinate
// functions in _surface, so _surface must stay declared before it, to be built earlier and
// destroyed later. The tolerance is only referred to and must outlive the object.
class SurfaceDistance {
public:
  SurfaceDistance(const HyxMathNurbsBipar& bipar, const HyxTolerance& tolerance)
      : _tolerance(tolerance), _rangeU(RangeOf(bipar, &HyxMathNurbsBipar::GetLimitsU)),
        _rangeV(RangeOf(bipar, &HyxMathNurbsBipar::GetLimitsV)), _surface(HyxCoordinatesOf(bipar)),
        _distance(nullptr, _surface[0].get(), _surface[1].get(), _surface[2].get(), tolerance) {}

  // The squared distance from a point to the surface, at a minimum near (u, v).
  double From(const HyxMathPoint& point, double u, double v) {
    _distance.SetPoint(point);
    _distance.MinimizeNewton(u, v, _rangeU, _rangeV, _tolerance, nullptr);
    return _distance.Eval(u, v);
  }

private:
  // A surface ends at its limits: beyond them it may run anywhere, even through the point that is measured.
  static HyxMathInterval RangeOf(const HyxMathNurbsBipar& bipar, auto getLimits) {
    double low, high;
    (bipar.*getLimits)(low, high);
    return {low, high};
  }

  const HyxTolerance& _tolerance;
  HyxMathInterval _rangeU, _rangeV;
  std::array<std::shared_ptr<HyxMathFunctionXY>, 3> _surface;
  HyxEquationDistancePtSur _distance;
};

// Runs an action that needs memory for so many points.
void WithMemoryFor(double pointCount, auto action) {
  // Only a failed allocation is turned into an error that tells the bytes needed; other exceptions
  // pass through. The count is a double because the product of two sample counts may be too large
  // for an integer.
  try {
    action();
  } catch (const std::bad_alloc&) {
    (new HyxQelNoMoreMemoryError(static_cast<size_t>(pointCount * sizeof(HyxMathPoint))))->Throw(__FILE__, __LINE__);
  }
}

// A flag of 0 marks an arc that isn't deformed. Without flags all arcs count as deformed.
bool HasUndeformedArc(const HyxKnotVector& knots, const unsigned char* flags) {
  return flags && std::count(flags, flags + knots.GetNumberOfArcs(), 0) > 0;
}

}

// One form of a multi-form with its points at the given parameters. The forms, the parameters and
// the support are only referred to, so they must outlive it.
struct HyxNurbsMaxMinDistance::Samples {
  Samples(const HyxFrFNurbsMultiForm& forms, int form, const std::vector<double>& parameters,
          const HyxMathFunctionXY* const* support, bool staysInLimits)
      : forms(forms), form(form), support(support), parameters(parameters), points(HyxSample(forms, form, parameters)) {
    const auto knots = forms.GetKnotVector()->Knots();
    const double length = knots.back() - knots.front();
    // A point may slide one whole length beyond either end: on knots from 0 to 2, from -2 to 4.
    // With staysInLimits the limits of the form replace both values.
    low = knots.front() - length;
    high = knots.back() + length;
    if (staysInLimits) forms.GetLimits(low, high);
    if (!support) return;
    const HyxControlPointSupport surface(support[0], support[1], support[2]);
    // The points of a plane form are parameters on the support. They are replaced by their places
    // on it, so that distances are measured in space.
    for (HyxMathPoint& point : points) point = surface.PlaceOf(point);
  }

  // Gives the point of the form, and its first two derivatives.
  void Eval(double t, HyxMathVector (&jet)[3]) const {
    const HyxKnotPlace place = HyxKnotPlace::Of(*forms.GetKnotVector(), t);
    HyxEvalForm(forms, form, place.arc, place.local, jet);
    // The derivatives of the support up to the second order are needed to carry both derivatives
    // of the curve over by the chain rule.
    if (support) HyxMoveToSurface(HyxEvalCoordinates(support, jet[0].x, jet[0].y, 2), jet);
  }

  // The squared distance from a point to the nearest one of the form, going downhill from t. It is never more than the
  // distance at t.
  double SquareDistanceFrom(const HyxMathPoint& point, double t, const HyxTolerance& tolerance) const;

  const HyxFrFNurbsMultiForm& forms;
  const int form;
  const HyxMathFunctionXY* const* support;   // three coordinates, or null
  const std::vector<double>& parameters;
  std::vector<HyxMathPoint> points;
  double low, high;   // where a point may slide
};

// This is Newton's method for the foot of the perpendicular. Where the distance curves the wrong way, the curve is
// taken as straight instead. A step that has led away is halved.
double HyxNurbsMaxMinDistance::Samples::SquareDistanceFrom(const HyxMathPoint& point, double t,
                                                           const HyxTolerance& tolerance) const {
  const double negligible = tolerance.CoincidenceSquare();
  double nearest = HUGE_VAL, best = t;
  for (int step = 0; step < mostSteps; ++step) {
    HyxMathVector jet[3];
    Eval(t, jet);
    const HyxMathVector gap = jet[0] - (point - HyxMathO);
    const double square = gap.SquareNorm();
    // Written as a negation so that a NaN also counts as no progress. If a step from 0.2 to 0.6
    // leads away, 0.4 is tried next and then 0.3; each try uses up one of the steps. If the very
    // first value is NaN, the answer stays HUGE_VAL and the caller's minimum keeps the distance it
    // had.
    if (!(square < nearest)) {
      if (std::abs(t - best) < tolerance.ParametricEpsilon()) break;
      t = (t + best) / 2;
      continue;
    }
    nearest = square;
    best = t;
    const double slope = gap * jet[1], speedSquare = jet[1].SquareNorm();
    // Slope and curvature are half the first and second derivatives of the squared distance.
    const double curvature = speedSquare + gap * jet[2];
    // With a squared speed of 4 and a second term of -3.8, the curvature is 0.2. That is below
    // 0.4, so the step divides by 4. With a second term of -2 it divides by 2.
    const double divisor = curvature > leastCurvatureShare * speedSquare ? curvature : speedSquare;
    const double gain = slope * slope / divisor;   // what a step promises
    // Where the curve stands still, the gain is 0 or NaN. The negation ends the search in both
    // cases, before the division below can spoil t.
    if (!(nearest > negligible && gain > negligible)) break;
    // If t is held at a limit where it was already, the next round finds no progress and no
    // distance to best, and ends.
    t = std::clamp(t - slope / divisor, low, high);
  }
  return nearest;
}

// The factor counts samples per degree on each arc. With 2, a surface of degree 5 gets 10 samples
// along a deformed arc; multi-forms start with 5.
HyxNurbsMaxMinDistance::HyxNurbsMaxMinDistance(const HyxFrFNurbsBipar* initial, const HyxFrFNurbsBipar* deformed)
    : _InitialBipar(&HyxRequired(initial)), _DeformedBipar(&HyxRequired(deformed)), _DiscretizationFactor(2) {
  initial->GetTolerance(_Tolerance);
}

HyxNurbsMaxMinDistance::HyxNurbsMaxMinDistance(const HyxFrFNurbsMultiForm* initial,
                                               const HyxFrFNurbsMultiForm* deformed)
    : _InitialMultiForm(&HyxRequired(initial)), _DeformedMultiForm(&HyxRequired(deformed)), _DiscretizationFactor(5) {
  initial->GetTolerance(_Tolerance);
}

void HyxNurbsMaxMinDistance::SetSupportEquations(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y,
                                                 const HyxMathFunctionXY* z) {
  // On anything but a plane multi-form the call has no effect. Null equations are accepted here
  // and tested only when measuring.
  if (!_InitialMultiForm || _InitialMultiForm->GetDimension() != 2) return;
  _Support[0] = x;
  _Support[1] = y;
  _Support[2] = z;
  _HasSupport = true;
}

// The flags, one for each arc, belong to this object and hold until the next Run. They are null
// unless that Run got as far as comparing with the surfaces.
void HyxNurbsMaxMinDistance::GetBrokenTol(unsigned char*& u, unsigned char*& v) {
  u = _BrokenU.empty() ? nullptr : _BrokenU.data();
  v = _BrokenV.empty() ? nullptr : _BrokenV.data();
}

int HyxNurbsMaxMinDistance::Run() {
  // ComputeSlidingDeviation only ever raises this value, so an old result would survive without
  // the reset.
  _MaxDistance = 0;
  _BrokenU.clear();
  _BrokenV.clear();
  return _InitialBipar ? MeasureBipars() : MeasureMultiForms();
}

HyxNurbsMaxMinDistance::Parameters HyxNurbsMaxMinDistance::ComputeParameters(const HyxKnotVector& knots,
                                                                             const unsigned char* deformedArcs) const {
  const bool isInPlane = _InitialMultiForm && _InitialMultiForm->GetDimension() == 2;
  // The product is taken in long long, as a large factor could overflow an int.
  const long long wanted = 1LL * knots.GetDegree() * _DiscretizationFactor;
  // Degree 3 with factor 5 wants 15 samples, which a plane form raises to 20.
  const long long onDeformedArc = std::max(wanted, isInPlane ? leastSamplesInPlane : 0LL);
  const auto countOn = [&](int arc) {
    return deformedArcs && !deformedArcs[arc] ? samplesOfUndeformedArc : onDeformedArc;
  };
  long long total = 1;
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) total += countOn(arc);

  Parameters parameters;
  // A factor or degree below 1 gives no parameters, which the callers answer with 1.
  if (onDeformedArc < 1) return parameters;
  WithMemoryFor(total, [&] {
    parameters.values.reserve(total);
    parameters.arcs.reserve(total);
  });
  const auto add = [&](int arc, double t) {
    parameters.values.push_back(t);
    parameters.arcs.push_back(arc);
  };
  // The first knot is added alone, and then each arc adds its inner samples and its end. A knot
  // between two arcs thus comes once and belongs to the arc before it, which decides the arc that
  // is flagged as broken.
  add(0, knots.Knots().front());
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
    const long long count = countOn(arc);
    for (long long i = 1; i <= count; ++i)
      add(arc, std::lerp(knots.Knots()[arc], knots.Knots()[arc + 1], static_cast<double>(i) / count));
  }
  return parameters;
}

int HyxNurbsMaxMinDistance::MeasureMultiForms() {
  const int allForms = _InitialMultiForm->GetNumberOfForms();
  const int formCount = HyxSettings::Get().HyxNurbsDistance_OnlyFirstForm ? std::min(allForms, 1) : allForms;
  if (formCount == 0) return 0;
  const HyxKnotVector& knots = *_InitialMultiForm->GetKnotVector();
  // Further deformed forms are ignored, but missing ones can't be. Arcs left out by flags are
  // handled for surfaces only.
  if (formCount > _DeformedMultiForm->GetNumberOfForms() || HasUndeformedArc(knots, _DeformedArcsU)) return 1;
  const std::vector<double> parameters = ComputeParameters(knots, nullptr).values;
  if (parameters.empty()) return 1;

  const HyxMathFunctionXY* const* support = _HasSupport ? _Support : nullptr;
  if (support && !(support[0] && support[1] && support[2])) HyxQelnull();
  const int level = GetQelLevel(_InitialMultiForm->GetSoftwareConfiguration(), "");
  // Below this level, points may slide past the ends of the curve.
  const bool staysInLimits = level >= HyxQelVersionLevel_NurbsMaxMinDistance_UseDomain;
  for (int form = 0; form < formCount; ++form) {
    const Samples initial(*_InitialMultiForm, form, parameters, support, staysInLimits);
    const Samples deformed(*_DeformedMultiForm, form, parameters, support, staysInLimits);
    if (ComputeSlidingDeviation(initial, deformed) != 0) return 1;
    // The first call misses a part of the initial form that the deformed one doesn't reach.
    // Measuring the other way round finds it.
    if (_BothSides && ComputeSlidingDeviation(deformed, initial) != 0) return 1;
  }
  return 0;
}

// How far the measured samples lie from the reference, up to the first one that is beyond the maximum.
int HyxNurbsMaxMinDistance::ComputeSlidingDeviation(const Samples& reference, const Samples& measured) {
  const double coincidence = _Tolerance->CoincidenceSquare();
  const double maximum = _MaximumDeviation * _MaximumDeviation;
  double largest = 0;
  // After a stop, the result tells that the maximum is exceeded, but not by how much at worst.
  for (size_t i = 0; i < measured.points.size() && !(largest > maximum); ++i) {
    const HyxMathPoint& point = measured.points[i];
    double square = point.SquareDistanceTo(reference.points[i]);
    // This must come before the maximum below, where std::max would drop a NaN and keep the old
    // value.
    if (std::isnan(square)) return 1;
    // A search can only lower the distance. If the largest square is 4, a sample with 3 can't
    // change the result and needs none.
    if (square >= coincidence && square > largest)
      square = std::min(square, reference.SquareDistanceFrom(point, reference.parameters[i], *_Tolerance));
    largest = std::max(largest, square);
  }
  _MaxDistance = std::max(_MaxDistance, std::sqrt(largest));
  return 0;
}

int HyxNurbsMaxMinDistance::MeasureBipars() {
  const Parameters u = ComputeParameters(HyxRequired(_InitialBipar->GetKnotVectorU()), _DeformedArcsU);
  const Parameters v = ComputeParameters(HyxRequired(_InitialBipar->GetKnotVectorV()), _DeformedArcsV);
  if (u.values.empty()) return 1;
  HyxRequired(_DeformedBipar->GetKnotVectorU());
  HyxRequired(_DeformedBipar->GetKnotVectorV());
  std::vector<HyxMathPoint> initial, deformed;
  WithMemoryFor(static_cast<double>(u.values.size()) * static_cast<double>(v.values.size()), [&] {
    initial = HyxSample(*_InitialBipar, u.values, v.values);
    deformed = HyxSample(*_DeformedBipar, u.values, v.values);
  });
  return _IsContinuous ? CompareWithSurfaces(u, v, initial, deformed) : CompareSamples(initial, deformed);
}

// The nearest sample is searched for only where it can raise the result.
int HyxNurbsMaxMinDistance::CompareSamples(const std::vector<HyxMathPoint>& initial,
                                           const std::vector<HyxMathPoint>& deformed) {
  // All pairs are tested first, since the maximum below could hide a NaN.
  for (size_t i = 0; i < initial.size(); ++i)
    if (std::isnan(initial[i].SquareDistanceTo(deformed[i]))) return 1;
  double largest = 0;
  // Each set serves once as the reference, so a bulge that only one of them has is found too. The
  // ties hold references, so no points are copied.
  for (const auto& [reference, measured] : {std::tie(initial, deformed), std::tie(deformed, initial)}) {
    HyxNearestPoint nearest(reference);
    for (size_t i = 0; i < measured.size(); ++i) {
      // The sample with the same index bounds the distance to the nearest one from above.
      const double known = measured[i].SquareDistanceTo(reference[i]);
      largest = std::max(largest, nearest.SquareDistanceFrom(measured[i], known, largest));
    }
  }
  _MaxDistance = std::sqrt(largest);
  return 0;
}

int HyxNurbsMaxMinDistance::CompareWithSurfaces(const Parameters& u, const Parameters& v,
                                                const std::vector<HyxMathPoint>& initial,
                                                const std::vector<HyxMathPoint>& deformed) {
  const HyxTolerance& tolerance = HyxRequired(_Tolerance);
  SurfaceDistance fromInitial(*_InitialBipar, tolerance), fromDeformed(*_DeformedBipar, tolerance);
  _BrokenU.assign(_InitialBipar->GetKnotVectorU()->GetNumberOfArcs(), 0);
  _BrokenV.assign(_InitialBipar->GetKnotVectorV()->GetNumberOfArcs(), 0);
  const double maximum = _MaximumDeviation * _MaximumDeviation;
  double largest = 0;
  for (size_t i = 0; i < initial.size(); ++i) {
    // v runs fastest: with 5 values of v, sample 13 lies at u 2 and v 3.
    const size_t atU = i / v.values.size(), atV = i % v.values.size();
    const int arcU = u.arcs[atU], arcV = v.arcs[atV];
    // A patch is skipped only if its arcs are undeformed in both directions, and only if both sets
    // of flags are given.
    if (_DeformedArcsU && _DeformedArcsV && !_DeformedArcsU[arcU] && !_DeformedArcsV[arcV]) continue;
    double square = initial[i].SquareDistanceTo(deformed[i]);
    if (std::isnan(square)) return 1;
    // Squares are compared, so the share is squared too: with a maximum of 2, distances up to 0.2
    // are taken as they are.
    if (square > shareWithoutSearch * shareWithoutSearch * maximum) {
      // Each surface is measured from the other's sample, and the worse of the two counts.
      // Newton's method may end at a farther minimum, so the distance at equal parameters remains
      // the upper bound.
      const double found = std::max(fromInitial.From(deformed[i], u.values[atU], v.values[atV]),
                                    fromDeformed.From(initial[i], u.values[atU], v.values[atV]));
      square = std::min(square, found);
    }
    // The flags mark arcs, not patches: if patches (0, 0) and (1, 1) are broken, (0, 1) looks
    // broken as well.
    if (square > maximum) {
      _BrokenU[arcU] = 1;
      _BrokenV[arcV] = 1;
    }
    largest = std::max(largest, square);
    // After this stop, the flags show only what was found so far. They are complete only with
    // _ContinuesBeyond.
    if (!_ContinuesBeyond && largest > maximum) {
      HyxQelOutput::GetOut() << "MaxDist KO" << largest << "\n";
      break;
    }
  }
  _MaxDistance = std::sqrt(largest);
  return 0;
}
