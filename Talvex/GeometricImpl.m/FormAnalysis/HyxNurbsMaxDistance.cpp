/*
 * Measures the largest distance between an initial NURBS form and a deformed one, for surfaces and
 * for curves, which may lie in the parameter plane of a support surface. The setters store the
 * forms and options; Run then caps the sampling factor, prepares support and degrees, and hands
 * over to the sliding, the knot insertion or the isoparametric measure. Comparison works through
 * point lists by squared distance and can stop once the maximum is exceeded. ForgetInitial drops
 * what is kept of the initial form, which is needed when the support changes.
 */
#include "HyxNurbsMaxDistance.h"
#include "HyxCommonKnots.h"
#include "HyxControlPointSupport.h"
#include "HyxFormSamples.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelVersionLevel.h"

namespace {

// A refined form has no more control points than this in one direction.
constexpr int mostControlPoints = 32766;

int CappedFactor(const HyxKnotVector& knots, int factor) {
  // The control points grow with degree * arcs * factor. Degree 5 with 100 arcs allows 32766 / 500
  // = 65, so a factor of 100 falls to 65, or lower if the knots demand it. The result is at least
  // 1, even for a form that is at the limit already.
  const int byPoints = mostControlPoints / (knots.GetDegree() * knots.GetNumberOfArcs());
  const int byKnots = HyxMAXKnotsCount() / knots.GetNumberOfKnots();
  return std::max(std::min({factor, byPoints, byKnots}), 1);
}

// One flag for each arc of the initial vector: whether the vectors differ near it.
std::vector<unsigned char> FindDeformedArcs(const HyxKnotVector& initial, const HyxKnotVector& deformed) {
  const HyxUnitedKnots united(initial, deformed);
  const std::vector<bool> isChanged = united.FindChangedArcs(initial.GetDegree());
  std::vector<unsigned char> flags(initial.GetNumberOfArcs());
  int arc = -1;
  for (size_t i = 0; i < isChanged.size(); ++i) {
    // A count above zero marks a knot that the initial vector has, so arc follows the initial
    // arcs. With initial knots 0, 1, 2 and a deformed knot at 0.5, the pieces from 0 and from 0.5
    // both belong to arc 0. Pieces outside the initial vector set no flag.
    if (united.first[i] > 0) ++arc;
    if (isChanged[i] && arc >= 0 && arc < std::ssize(flags)) flags[arc] = 1;
  }
  return flags;
}

}

std::atomic<int> HyxNurbsMaxDistance::_Ref;

HyxNurbsMaxDistance::HyxNurbsMaxDistance(HyxFrFNurbsBipar* initial, int knotInsertionMode)
    : _InitialBipar(initial), _KnotInsertionMode(knotInsertionMode != 0) {
  ++_Ref;
  // A null surface is accepted here; Run then answers 1, because CapDiscretizationFactor finds no
  // form.
  if (!initial) return;
  initial->GetTolerance(_Tolerance);
  _Level = GetQelLevel(initial->GetSoftwareConfiguration(), "");
}

HyxNurbsMaxDistance::HyxNurbsMaxDistance(HyxFrFNurbsMultiForm* initial, int knotInsertionMode)
    : _InitialMultiForm(&HyxRequired(initial)), _KnotInsertionMode(knotInsertionMode != 0) {
  ++_Ref;
  initial->GetTolerance(_Tolerance);
  _Level = GetQelLevel(initial->GetSoftwareConfiguration(), "");
}

void HyxNurbsMaxDistance::SetIsoparametricalMaxDistanceComputation(HyxFrFNurbsBipar* deformed, int factor,
                                                                   unsigned char deformedArcsOnly,
                                                                   unsigned char resetInitial) {
  _DeformedBipar = deformed;
  TakeOptions(factor, deformedArcsOnly, resetInitial);
}

void HyxNurbsMaxDistance::SetIsoparametricalMaxDistanceComputation(HyxFrFNurbsMultiForm* deformed, int factor,
                                                                   unsigned char deformedArcsOnly,
                                                                   unsigned char resetInitial) {
  _DeformedMultiForm = deformed;
  TakeOptions(factor, deformedArcsOnly, resetInitial);
}

void HyxNurbsMaxDistance::TakeOptions(int factor, bool deformedArcsOnly, bool resetInitial) {
  _DiscretizationFactor = factor;
  _DeformedArcsOnly = deformedArcsOnly;
  if (resetInitial) ForgetInitial();
}

void HyxNurbsMaxDistance::ForgetInitial() {
  _Refined.reset();
  _Samples.reset();
}

void HyxNurbsMaxDistance::SetSupport(HyxFrFNurbsBipar* support) {
  if (IsInPlane()) _Support = support;
}

int HyxNurbsMaxDistance::SetSupportEquations(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y,
                                             const HyxMathFunctionXY* z) {
  if (_SupportX) return 2;
  if (!IsInPlane() || !x || !y || !z) return 1;
  // These share nothing, so they delete nothing.
  const std::shared_ptr<const void> owner;
  // The caller must therefore keep the functions alive for as long as this object uses them.
  _SupportX = {owner, x};
  _SupportY = {owner, y};
  _SupportZ = {owner, z};
  ForgetInitial();
  return 0;
}

int HyxNurbsMaxDistance::AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                                          const HyxMathVector** normals, const double* tolerances,
                                          const double* angles) {
  // Without _SpecificStatus the new points are refused, the earlier ones are dropped too, and the
  // answer is 1.
  const bool isRefused = !_SpecificStatus;
  _MeasurePoints = isRefused ? MeasurePoints() : MeasurePoints{parameters, places, normals, tolerances, angles};
  return isRefused;
}

int HyxNurbsMaxDistance::Run() {
  _FarPlaces = {};
  if (!CapDiscretizationFactor()) return 1;
  // This must come before CompareAtKnots, which moves its points with these functions.
  if (_Support && !_SupportX) TakeSupport();
  if (_ChangedKnots && _InitialMultiForm) {
    if (_InitialMultiForm->GetNumberOfForms() != 1) return 1;
    bool isBroken = false;
    // The distance at the knots is a lower bound for the largest one. If it is beyond the maximum
    // already, Run ends with status 0 and that distance in _MaxDistance. An exact maximum cannot
    // be had this way, so the look is skipped for it.
    const int status = _ExactMax ? 0 : CompareAtKnots(isBroken);
    if (status != 0 || isBroken) return status;
  }
  if (_InitialBipar && HasLevel(HyxQelVersionLevel_HyxNurbsMaxDistance_AllowExtraKnotsAndDeg)) ElevateToSameDegree();

  if (_InitialBipar) {
    const int status = ComputeSpecificMeasures();
    // For a surface without _SpecificStatus the run ends here with the status of the specific
    // measures, and none of the three general measures is made.
    if (status != 0 || !_SpecificStatus) return status;
  }
  const int status = _SlidingConvergenceMode ? ComputeSlidingMaxDistance()
                     : _KnotInsertionMode    ? ComputeKnotInsertionMaxDistance()
                                             : ComputeIsoparametricalMaxDistance();
  if (status == 0 && _InitialMultiForm && _G1Check) ComputeG1CrvBoundaryDeviation();
  return status;
}

bool HyxNurbsMaxDistance::CapDiscretizationFactor() {
  const auto cap = [this](const HyxKnotVector* knots) {
    // The capped factor is written back, so the second direction of a surface starts from what the
    // first has left, and one factor holds for both.
    if (knots) _DiscretizationFactor = CappedFactor(*knots, _DiscretizationFactor);
    return knots != nullptr;
  };
  if (_InitialMultiForm) return cap(_InitialMultiForm->GetKnotVector());
  return _InitialBipar && cap(_InitialBipar->GetKnotVectorU()) && cap(_InitialBipar->GetKnotVectorV());
}

// A quick look before a form of many pieces is made.
int HyxNurbsMaxDistance::CompareAtKnots(bool& isBroken) {
  const HyxFrFNurbsMultiForm& deformed = HyxRequired(_DeformedMultiForm);
  if (!deformed.GetKnotVector()) return 1;
  const auto pointAt = [](const HyxMathNurbsMultiForm& form, double t) {
    return HyxPointOfForm(form, 0, HyxKnotPlace::Of(*form.GetKnotVector(), t));
  };
  std::vector<HyxMathPoint> initialPoints, deformedPoints;
  for (const double knot : _InitialMultiForm->GetKnotVector()->Knots()) {
    initialPoints.push_back(pointAt(*_InitialMultiForm, knot));
    deformedPoints.push_back(pointAt(deformed, knot));
  }
  MoveToSupport(initialPoints);
  MoveToSupport(deformedPoints);
  if (TakeMaxDistance(initialPoints, deformedPoints, true) != 0) return 1;
  isBroken = _MaxDistance > std::abs(_MaximumDeviation);
  return 0;
}

void HyxNurbsMaxDistance::ElevateToSameDegree() {
  HyxFrFNurbsBipar& deformed = HyxRequired(_DeformedBipar);
  if (!deformed.GetKnotVectorU() || !deformed.GetKnotVectorV()) return;
  const auto raise = [this](HyxFrFNurbsBipar& bipar, int direction, int increase) {
    if (increase <= 0) return;
    bipar.IncreaseDegree(increase, direction);
    if (&bipar == _InitialBipar) _Refined.reset();
  };
  // Both differences are taken before a degree is raised. Initial 3 and deformed 5 give 2, which
  // raises the initial surface, while -2 leaves the deformed one alone. The surfaces themselves
  // are changed, not copies.
  const int increaseU = deformed.GetDegreeU() - _InitialBipar->GetDegreeU();
  const int increaseV = deformed.GetDegreeV() - _InitialBipar->GetDegreeV();
  raise(*_InitialBipar, HyxMathNurbsBipar::AlongU, increaseU);
  raise(*_InitialBipar, HyxMathNurbsBipar::AlongV, increaseV);
  raise(deformed, HyxMathNurbsBipar::AlongU, -increaseU);
  raise(deformed, HyxMathNurbsBipar::AlongV, -increaseV);
}

void HyxNurbsMaxDistance::TakeSupport() {
  const auto [x, y, z] = HyxCoordinatesOf(*_Support);
  _SupportX = x;
  _SupportY = y;
  _SupportZ = z;
  ForgetInitial();
}

void HyxNurbsMaxDistance::MoveToSupport(std::vector<HyxMathPoint>& points) const {
  if (!_SupportX) return;
  const HyxControlPointSupport support(_SupportX.get(), _SupportY.get(), _SupportZ.get());
  for (HyxMathPoint& point : points) point = support.PlaceOf(point);
}

bool HyxNurbsMaxDistance::Comparison::Add(std::span<const HyxMathPoint> initial,
                                          std::span<const HyxMathPoint> deformed) {
  double largest = 0, sum = 0;
  for (size_t i = 0; i < initial.size(); ++i) {
    const double square = initial[i].SquareDistanceTo(deformed[i]);
    largest = std::max(largest, square);
    sum += square;   // shows in the end whether all were numbers
    if (mayStop && largest > maximumSquare) break;
  }
  // std::max passes over a NaN in its second argument, so without the sum it would be lost. Kept
  // in largestSquare, it makes TakeMaxDistance answer 1.
  largestSquare = std::isnan(sum) ? sum : std::max(largestSquare, largest);
  if (std::isnan(sum) || (mayStop && largest > maximumSquare)) return false;
  // A distance beyond the maximum gets this far just when mayStop is off. MarkFar needs count
  // without this list, so count grows afterwards.
  if (largest > maximumSquare) MarkFar(initial, deformed);
  count += initial.size();
  return true;
}

void HyxNurbsMaxDistance::Comparison::MarkFar(std::span<const HyxMathPoint> initial,
                                              std::span<const HyxMathPoint> deformed) {
  const auto mark = [](std::vector<bool>& flags, size_t place) {
    if (place >= flags.size()) flags.resize(place + 1);
    flags[place] = true;
  };
  for (size_t i = 0; i < initial.size(); ++i) {
    if (!(initial[i].SquareDistanceTo(deformed[i]) > maximumSquare)) continue;
    // Samples are numbered row by row across the calls of Add. With rowSize 10, count 20 and i = 3
    // the place is 23, which is row 2, column 3.
    mark(farRows, (count + i) / rowSize);
    mark(farColumns, (count + i) % rowSize);
  }
}

HyxNurbsMaxDistance::Comparison HyxNurbsMaxDistance::StartComparison(bool mayStop, size_t rowSize) const {
  return {_MaximumDeviation * _MaximumDeviation, mayStop, rowSize};
}

void HyxNurbsMaxDistance::TakeFarPlaces(int direction, const std::vector<bool>& isFar,
                                        const std::vector<double>& places) {
  for (size_t i = 0; i < isFar.size(); ++i)
    if (isFar[i]) _FarPlaces[direction].push_back(places[i]);
}

int HyxNurbsMaxDistance::TakeMaxDistance(const Comparison& comparison) {
  if (std::isnan(comparison.largestSquare)) return 1;
  _MaxDistance = std::sqrt(comparison.largestSquare);
  return 0;
}

// With mayStop the result can be the first distance beyond the maximum instead of the largest.
// Points are compared by index, so lists of different sizes are refused.
int HyxNurbsMaxDistance::TakeMaxDistance(std::span<const HyxMathPoint> initial, std::span<const HyxMathPoint> deformed,
                                         bool mayStop) {
  if (initial.size() != deformed.size()) return 1;
  Comparison comparison = StartComparison(mayStop, initial.size());
  comparison.Add(initial, deformed);
  return TakeMaxDistance(comparison);
}

int HyxNurbsMaxDistance::ComputeSlidingMaxDistance() {
  // Declared outside the branch because _SlidingMeasure is given pointers into them, which must
  // hold until its Run returns.
  std::vector<unsigned char> deformedArcsU, deformedArcsV;
  if (_InitialBipar) {
    const HyxFrFNurbsBipar& deformed = HyxRequired(_DeformedBipar);
    if (!deformed.GetKnotVectorU() || !deformed.GetKnotVectorV()) {
      _SlidingMeasure.reset();
      return 1;
    }
    _SlidingMeasure.emplace(_InitialBipar, &deformed);
    _SlidingMeasure->SetContinuousMode();
    // Without a maximum all samples may slide.
    _SlidingMeasure->SetMaximumDeviation(std::max(_MaximumDeviation, 0.0), _ExactMax);
    if (_DeformedArcsOnly) {
      deformedArcsU = FindDeformedArcs(*_InitialBipar->GetKnotVectorU(), *deformed.GetKnotVectorU());
      deformedArcsV = FindDeformedArcs(*_InitialBipar->GetKnotVectorV(), *deformed.GetKnotVectorV());
      _SlidingMeasure->SetDeformedArcs(deformedArcsU.data(), HyxMathNurbsBipar::AlongU);
      _SlidingMeasure->SetDeformedArcs(deformedArcsV.data(), HyxMathNurbsBipar::AlongV);
    }
  } else {
    _SlidingMeasure.emplace(_InitialMultiForm, _DeformedMultiForm);
    // A multi-form is measured only up to the first sample beyond the maximum.
    _SlidingMeasure->SetMaximumDeviation(_ExactMax ? HUGE_VAL : _MaximumDeviation, 0);
    if (_SupportX) _SlidingMeasure->SetSupportEquations(_SupportX.get(), _SupportY.get(), _SupportZ.get());
  }
  _SlidingMeasure->SetDiscretizationFactor(_DiscretizationFactor);
  const int status = _SlidingMeasure->Run();
  for (const int direction : {HyxMathNurbsBipar::AlongU, HyxMathNurbsBipar::AlongV})
    _SlidingMeasure->SetDeformedArcs(nullptr, direction);   // they end here
  if (status == 0) _MaxDistance = _SlidingMeasure->GetMaxDistance();
  return status;
}

double HyxNurbsMaxDistance::BorderAngle(const HyxMathVector& initialLeg, const HyxMathVector& deformedLeg) const {
  const double least = _Tolerance->AbsoluteEpsilon();
  const double leastProduct = HasLevel(HyxQelVersionLevel_Sweep_XScaleEra53) ? _Tolerance->CoincidenceSquare() : least;
  const double initialLength = initialLeg.Norm(), deformedLength = deformedLeg.Norm();
  const bool hasDirections =
      initialLength >= least && deformedLength >= least && initialLength * deformedLength >= leastProduct;
  // The -1 says that a leg is too short to have a direction. It lies below any real angle, so the
  // std::max in ComputeG1CrvBoundaryDeviation passes over it. The product has a limit of its own:
  // if both limits are 0.001, two legs of 0.01 pass singly but fail with 0.0001.
  return hasDirections ? initialLeg.AngleTo(deformedLeg) : -1;
}

HyxMathVector HyxNurbsMaxDistance::BorderLeg(const HyxMathPoint* border, ptrdiff_t step) const {
  const HyxMathVector leg = border[step] - *border;
  if (!_SupportX) return leg;
  const HyxMathFunctionXY* const support[] = {_SupportX.get(), _SupportY.get(), _SupportZ.get()};
  const HyxPatchJet surface = HyxEvalCoordinates(support, border->x, border->y, 1);
  // In the parameter plane a leg is a step in u and v; the first derivatives of the surface at the
  // end point carry it into space.
  return leg.x * surface(1, 0) + leg.y * surface(0, 1);
}

void HyxNurbsMaxDistance::ComputeG1CrvBoundaryDeviation() {
  const int formCount = _InitialMultiForm->GetNumberOfForms();
  const HyxMathPoint* initial = _InitialMultiForm->GetControlPoints();
  const HyxMathPoint* deformed = _DeformedMultiForm->GetControlPoints();
  // The points of the forms are interleaved. With 2 forms and 12 points the last group starts at
  // 10, so form 1 ends at point 11 and its neighbour is 11 - 2 = 9. The deformed one must have the
  // same number of forms, since formCount serves for both.
  const ptrdiff_t initialEnd = _InitialMultiForm->GetNumberOfCPs() - formCount;
  const ptrdiff_t deformedEnd = _DeformedMultiForm->GetNumberOfCPs() - formCount;
  _G1Deviation = -1;
  if (initialEnd == 0 || deformedEnd == 0) return;   // a closed form of a single point has no legs
  for (int form = 0; form < formCount; ++form) {
    const double atStart = BorderAngle(BorderLeg(initial + form, formCount), BorderLeg(deformed + form, formCount));
    const double atEnd = BorderAngle(BorderLeg(initial + initialEnd + form, -formCount),
                                     BorderLeg(deformed + deformedEnd + form, -formCount));
    _G1Deviation = std::max({_G1Deviation, atStart, atEnd});
  }
}
