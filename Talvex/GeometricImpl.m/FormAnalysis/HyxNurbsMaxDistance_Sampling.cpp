// The distance by sampling, and the points that a deformed surface must keep.
#include "HyxFormSamples.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxNurbsMaxDistance.h"
#include "HyxQelVersionLevel.h"

namespace {

// About `count` parameters, from the first knot to the last. All arcs get as many, however short they are, and at least
// two.
std::vector<double> SpreadOverArcs(const HyxKnotVector& vector, int count) {
  const auto knots = vector.Knots();
  const int arcCount = vector.GetNumberOfArcs();
  // With count 10 on 4 arcs this is 8 / 4 + 1 = 3 per arc, and 13 parameters with the last knot.
  // With count 4 it would be 1, and is raised to 2.
  const int countPerArc = std::max((count - 2) / arcCount + 1, 2);
  std::vector<double> parameters;
  parameters.reserve(static_cast<size_t>(countPerArc) * arcCount + 1);
  // An arc gives its start but not its end, which is the start of the next one, so no inner knot
  // comes twice. The counter is a double to keep the division below from being one of integers.
  for (int arc = 0; arc < arcCount; ++arc)
    for (double i = 0; i < countPerArc; ++i)
      parameters.push_back(std::lerp(knots[arc], knots[arc + 1], i / countPerArc));
  parameters.push_back(knots.back());
  return parameters;
}

// The same places on a vector that may have another range.
std::vector<double> MovedTo(const HyxKnotVector& vector, std::vector<double> parameters) {
  const double first = parameters.front(), last = parameters.back();
  const double newFirst = vector.Knots().front(), newLast = vector.Knots().back();
  // Equal ranges keep their parameters to the last bit. Otherwise the place is kept as a share of
  // the range: 0.5 on 0 to 2 becomes 2.5 on 0 to 10.
  if (first == newFirst && last == newLast) return parameters;
  for (double& t : parameters) t = std::lerp(newFirst, newLast, (t - first) / (last - first));
  return parameters;
}

}

// What is known of the initial form. It is kept between calls, so a further deformed form costs
// only its own samples.
struct HyxNurbsMaxDistance::Samples {
  std::vector<HyxMathPoint> Of(const HyxMathNurbsMultiForm& forms) const {
    // The forms follow one another, each with as many points as there are parameters in u.
    // TakeSamples relies on this for its row size.
    const std::vector<double> parameters = MovedTo(*forms.GetKnotVector(), u);
    std::vector<HyxMathPoint> all;
    for (int form = 0; form < forms.GetNumberOfForms(); ++form)
      std::ranges::copy(HyxSample(forms, form, parameters), std::back_inserter(all));
    return all;
  }

  std::vector<HyxMathPoint> Of(const HyxMathNurbsBipar& bipar) const {
    return HyxSample(bipar, MovedTo(*bipar.GetKnotVectorU(), u), MovedTo(*bipar.GetKnotVectorV(), v));
  }

  std::vector<double> u, v;           // the parameters on the initial form
  std::vector<HyxMathPoint> points;   // those of the initial form
};

// Compares points at equal places of the two parameter ranges, without looking for nearer ones.
// Answers 1 if the forms can't be compared.
int HyxNurbsMaxDistance::ComputeIsoparametricalMaxDistance() {
  if (!_Samples) {
    Samples samples{};
    if (_InitialBipar) {
      samples.u =
          SpreadOverArcs(*_InitialBipar->GetKnotVectorU(), _DiscretizationFactor * _InitialBipar->GetNumberOfCPsU());
      samples.v =
          SpreadOverArcs(*_InitialBipar->GetKnotVectorV(), _DiscretizationFactor * _InitialBipar->GetNumberOfCPsV());
      samples.points = samples.Of(*_InitialBipar);
    } else {
      samples.u = SpreadOverArcs(*_InitialMultiForm->GetKnotVector(),
                                 _DiscretizationFactor * _InitialMultiForm->GetNumberOfCPsByForm());
      samples.points = samples.Of(*_InitialMultiForm);
      MoveToSupport(samples.points);
    }
    // Stored only when complete: if the sampling throws, the next call starts afresh.
    _Samples = std::make_shared<const Samples>(std::move(samples));
  }

  if (_InitialMultiForm) {
    if (!_DeformedMultiForm || !_DeformedMultiForm->GetKnotVector()) return 1;
    std::vector<HyxMathPoint> deformed = _Samples->Of(*_DeformedMultiForm);
    MoveToSupport(deformed);
    return TakeSamples(deformed, false);
  }
  // Without a deformed surface there is no distance to take. That is no failure if there are
  // measure points, as ComputeSpecificMeasures then takes the initial surface.
  if (!_DeformedBipar) return !_MeasurePoints.parameters;
  if (!_DeformedBipar->GetKnotVectorU() || !_DeformedBipar->GetKnotVectorV()) return 1;
  return TakeSamples(_Samples->Of(*_DeformedBipar), _MeasurePoints.parameters && !_ExactMax);
}

int HyxNurbsMaxDistance::TakeSamples(const std::vector<HyxMathPoint>& deformed, bool mayStop) {
  const auto& [u, v, initial] = *_Samples;
  // This also catches multi-forms with different numbers of forms, since each form gives u.size()
  // points.
  if (initial.size() != deformed.size()) return 1;
  // A row of a surface holds all v at one u. A row of a multi-form is one form, so there it is the
  // columns that run along u.
  Comparison comparison = StartComparison(mayStop, _InitialBipar ? v.size() : u.size());
  comparison.Add(initial, deformed);
  TakeFarPlaces(0, _InitialBipar ? comparison.farRows : comparison.farColumns, u);
  if (_InitialBipar) TakeFarPlaces(1, comparison.farColumns, v);
  return TakeMaxDistance(comparison);
}

// The answer tells whether the check could be made, and _SpecificStatus whether the points pass.
// Without points it stays 1.
int HyxNurbsMaxDistance::ComputeSpecificMeasures() {
  _SpecificStatus = 1;
  const HyxMathSetOfPointsND* parameters = _MeasurePoints.parameters;
  if (!parameters || parameters->GetNumberOfPoints() == 0) return 0;
  if (parameters->GetDimension() != 2 || (!_MeasurePoints.places && !_MeasurePoints.normals)) return 1;
  const HyxMathNurbsBipar& bipar = _DeformedBipar ? *_DeformedBipar : *_InitialBipar;
  if (!bipar.GetKnotVectorU() || !bipar.GetKnotVectorV()) return 1;
  HyxRequired(_Tolerance);
  // The first point that fails ends the loop.
  for (int i = 0; i < parameters->GetNumberOfPoints() && _SpecificStatus; ++i) _SpecificStatus = Passes(bipar, i);
  return 0;
}

// A surface that gives no number there doesn't pass.
bool HyxNurbsMaxDistance::Passes(const HyxMathNurbsBipar& bipar, int i) const {
  const auto& [parameters, places, normals, tolerances, angles] = _MeasurePoints;
  double uv[2];
  parameters->GetPoint(i, uv);
  const HyxPatchJet jet = HyxEvalBipar(bipar, HyxKnotPlace::Of(*bipar.GetKnotVectorU(), uv[0]),
                                       HyxKnotPlace::Of(*bipar.GetKnotVectorV(), uv[1]), HyxFixed<1>());
  if (places && places[i]) {
    // Measured at the given parameters, not at the nearest point of the surface. Without
    // tolerances of their own the places are held to _MaxDistance, as it stands when this runs.
    const double distance = places[i]->DistanceTo(HyxMathPoint(jet(0, 0)));
    if (!(distance <= (tolerances ? tolerances[i] : _MaxDistance))) return false;
  }
  if (!normals || !normals[i]) return true;
  const HyxMathVector normal = jet(1, 0) ^ jet(0, 1);
  const double leastSquare =
      HasLevel(HyxQelVersionLevel_Sweep_XScaleEra53) ? HyxTolerance::RelativeEpsilon() : _Tolerance->AbsoluteEpsilon();
  if (normal.SquareNorm() < leastSquare) return true;   // it has no direction
  const double angle = normal.AngleTo(*normals[i]);
  // The side to which a normal points doesn't matter: 179 degrees count as 1.
  return std::min(angle, HyxPI - angle) <= (angles ? angles[i] : HyxTolerance::ResolutionC1());
}
