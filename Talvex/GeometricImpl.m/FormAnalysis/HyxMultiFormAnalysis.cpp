/*
 * Measures one form of a multi-form curve: its distance to another form, the lengths, energies and
 * turning of its control polygon, and its exact length by integrating the speed over each arc. Run
 * goes through the enabled measures in that order and returns 1 at the first that can't be made,
 * so results of earlier ones may already be stored. The polygon sums come from
 * HyxControlPolygonSweep. The last class offers the speed of a curve given by three coordinate
 * functions, with its slope.
 */
#include "HyxMultiFormAnalysis.h"
#include "HyxFormSamples.h"

namespace {

// The speed on one arc, as a function of the distance from its start.
class ArcSpeed : public HyxMathFunctionX {
public:
  ArcSpeed(const HyxMathNurbsMultiForm& forms, int form, int arc) : _forms(forms), _form(form), _arc(arc) {}

  using HyxMathFunctionX::Eval;
  const char* IsA() const override { return "ArcSpeed"; }
  double Eval(const double& local) const override {
    HyxMathVector jet[2];
    HyxEvalForm(_forms, _form, _arc, local, jet);
    return jet[1].Norm();
  }
  HyxMathFunctionX* Duplicate() const override { return new ArcSpeed(*this); }

private:
  // Held by reference, so the forms must outlive this function and its duplicates.
  const HyxMathNurbsMultiForm& _forms;
  int _form, _arc;
};

}

HyxMultiFormAnalysis::HyxMultiFormAnalysis(const HyxMathNurbsMultiForm* form) : _Form(&HyxRequired(form)) {}

void HyxMultiFormAnalysis::Extremes::Take(double value) {
  // The first value sets both bounds, so whatever they held before has no influence.
  min = isEmpty ? value : std::min(min, value);
  max = isEmpty ? value : std::max(max, value);
  isEmpty = false;
}

void HyxMultiFormAnalysis::GetLengthParamRatios(double& min, double& max) const {
  min = _LengthParamRatios.min;
  max = _LengthParamRatios.max;
}

void HyxMultiFormAnalysis::GetArcLengthComparisons(double& min, double& max) const {
  min = _ArcLengthComparisons.min;
  max = _ArcLengthComparisons.max;
}

// The caller's array needs room for one length per arc, as ComputeC0PolygoneArcsLengths stored
// them.
void HyxMultiFormAnalysis::GetC0PolygoneArcLengths(double* lengths, double& total) const {
  std::ranges::copy(_C0ArcLengths, &HyxRequired(lengths));
  total = 0;
  for (const double length : _C0ArcLengths) total += length;
}

int HyxMultiFormAnalysis::Run(int form) {
  if (form < 0 || form >= _Form->GetNumberOfForms()) return 1;
  if (_IsoMode && ComputeIsoparametricalMaxDistance(form) != 0) return 1;
  if (_C0ArcLengthsMode && ComputeC0PolygoneArcsLengths(form) != 0) return 1;
  RunControlPointsComputation(form);
  return _LengthMode ? RunExactComputation(form) : 0;
}

int HyxMultiFormAnalysis::ComputeIsoparametricalMaxDistance(int form) {
  const HyxMathNurbsMultiForm& other = HyxRequired(_IsoForm);
  if (form >= other.GetNumberOfForms()) return 1;
  // Widened before the product, which could overflow an int.
  const long long count = static_cast<long long>(_IsoSamplesPerPoint) * _Form->GetNumberOfCPsByForm();
  // Each form has a knot vector of its own and so needs its own walk. Samples with the same number
  // i are compared.
  HyxKnotWalk here(*_Form->GetKnotVector()), there(*other.GetKnotVector());
  const auto sample = [&](const HyxMathNurbsMultiForm& forms, HyxKnotWalk& walk, long long i) {
    return HyxPointOfForm(forms, form, walk.At(HyxEvenParameter(*forms.GetKnotVector(), i, count)));
  };
  double largest = 0;
  for (long long i = 0; i < count; ++i) {
    HyxMathVector gap = sample(*_Form, here, i) - sample(other, there, i);
    if (_Form->GetDimension() < 3) gap.z = 0;
    const double square = gap.SquareNorm();
    // std::max would pass over a NaN and hide the bad sample, so it counts as infinitely far.
    largest = std::max(largest, std::isnan(square) ? HUGE_VAL : square);
  }
  _IsoMaxDistance = std::sqrt(largest);
  return 0;
}

int HyxMultiFormAnalysis::ComputeC0PolygoneArcsLengths(int form) {
  const HyxKnotVector& knots = *_Form->GetKnotVector();
  const int degree = knots.GetDegree();
  // The end knots are left out. A single arc has no inner knots and passes as Bezier.
  const auto inner = knots.Multiplicities().subspan(1, knots.GetNumberOfArcs() - 1);
  const bool isBezier = std::ranges::all_of(inner, [&](int multiplicity) { return multiplicity == degree; });
  if (!isBezier || knots.IsPeriodic()) return 1;

  const HyxControlPolygon polygon = HyxPolygonOf(*_Form, form);
  _C0ArcLengths.assign(knots.GetNumberOfArcs(), 0);
  for (int arc = 0; arc < knots.GetNumberOfArcs(); ++arc) {
    // Arcs share their end points: with degree 3, arc 2 takes points 6 to 9. The null tolerance is
    // allowed because only the angle sum needs one, and it is switched off here.
    HyxControlPolygonSweep sweep(polygon.points + static_cast<size_t>(arc) * degree * polygon.stride, degree + 1,
                                 polygon.stride, nullptr);
    sweep.Run(1, 0, 0, 0);
    _C0ArcLengths[arc] = sweep.GetPolygonLength();
  }
  return 0;
}

void HyxMultiFormAnalysis::RunControlPointsComputation(int form) {
  const HyxTolerance* tolerance;
  _Form->GetTolerance(tolerance);
  const HyxControlPolygon polygon = HyxPolygonOf(*_Form, form);
  HyxControlPolygonSweep sweep(polygon.points, polygon.count, polygon.stride, tolerance);
  sweep.Run(_PolygonLengthMode, _LevelOneEnergyMode, _LevelTwoEnergyMode, _AngleSumMode);
  if (_PolygonLengthMode) _PolygonLength = sweep.GetPolygonLength();
  if (_LevelOneEnergyMode) _LevelOneEnergy = sweep.GetLevelOneEnergy();
  if (_LevelTwoEnergyMode) _LevelTwoEnergy = sweep.GetLevelTwoEnergy();
  if (_AngleSumMode) _AngleSum = sweep.GetAngleSum();
}

int HyxMultiFormAnalysis::RunExactComputation(int form) {
  const HyxKnotVector& knots = *_Form->GetKnotVector();
  const int degree = knots.GetDegree(), arcCount = knots.GetNumberOfArcs();
  if (degree >= 3) {
    for (int knot = 1; knot + 1 < arcCount; ++knot)
      if (knots.Multiplicities()[knot] > degree - 1) return 1;
  }

  const HyxTolerance* tolerance;
  _Form->GetTolerance(tolerance);
  const double least = tolerance->AbsoluteEpsilon();
  constexpr double relativeTolerance = HyxHardTol(1e-7);
  double total = 0, previous = 0;
  // Gathered in locals and stored after the last arc, so a failure midway leaves the former
  // results whole.
  Extremes ratios, comparisons;
  for (int arc = 0; arc < arcCount; ++arc) {
    const double interval = knots.Knots()[arc + 1] - knots.Knots()[arc];
    const double length =
        ArcSpeed(*_Form, form, arc).IntegrateRelative(HyxMathInterval(0, interval), relativeTolerance);
    // Keeps the divisions below away from zero, including the one by the previous length in the
    // next round. Written as a negation, it refuses NaN as well.
    if (!(interval >= least && length >= least)) return 1;
    total += length;
    ratios.Take(length / interval);
    // Each arc is compared with the one before: lengths 2, 6, 3 give 3 and 0.5. A single arc
    // leaves the comparisons empty.
    if (arc > 0) comparisons.Take(length / previous);
    previous = length;
  }
  _Length = total;
  _LengthParamRatios = ratios;
  _ArcLengthComparisons = comparisons;
  return 0;
}

int HyxControlPolygonSweep::Run(int polygonLength, int levelOneEnergy, int levelTwoEnergy, int angleSum) {
  _PolygonLength = 0;
  _LevelOneEnergy = 0;
  _LevelTwoEnergy = 0;
  for (int i = 1; i < _Count && (polygonLength || levelOneEnergy); ++i) {
    const double square = Leg(i).SquareNorm();
    if (polygonLength) _PolygonLength += std::sqrt(square);
    if (levelOneEnergy) _LevelOneEnergy += square;
  }
  // Sums the squared changes from leg to leg, so evenly spaced points on a line give 0. Fewer than
  // three points give 0 too.
  for (int i = 2; i < _Count && levelTwoEnergy; ++i) _LevelTwoEnergy += (Leg(i) - Leg(i - 1)).SquareNorm();
  _AngleSum = angleSum ? SumAngles() : 0;
  return 0;
}

// A leg without length has no direction, so the legs around it are compared. Where the polygon goes straight on or
// back, it turns to no side.
double HyxControlPolygonSweep::SumAngles() const {
  const double epsilon = HyxRequired(_Tolerance).AbsoluteEpsilon();
  double sum = 0;
  HyxMathVector before;                     // the last leg that has a length
  std::optional<HyxMathDirection> normal;   // that of the first turn, and later of each that changes the side
  for (int i = 1; i < _Count; ++i) {
    const HyxMathVector leg = Leg(i);
    // The short leg is skipped without touching `before`, so the next one is compared with the
    // last real leg.
    if (leg.Norm() <= epsilon) continue;
    const double angle = before.AngleTo(leg);   // 0 at the first leg
    const HyxMathVector product = before ^ leg;
    // The product divided by the longer leg is the shorter leg times the sine of the angle. Legs
    // of 10 and 0.01 at 30 degrees give 0.005, which is compared with epsilon.
    const bool hasSide = product.Norm() > epsilon * std::max(before.Norm(), leg.Norm());
    const bool changesSide = hasSide && normal && *normal * HyxMathDirection(product) < epsilon;
    if (changesSide || (hasSide && !normal)) normal = product;
    // A turn is subtracted where it leaves the side of the current normal, which it then replaces.
    // In a plane, 30 degrees left, 20 right and 10 right give 30 - 20 + 10 = 20.
    sum += changesSide ? -angle : angle;
    before = leg;
  }
  return sum;
}

// Returns the speed and its slope, which is the first derivative times the second, divided by the
// speed: (3, 4, 0) and (1, 2, 0) give 11 / 5 = 2.2. Below epsilon the division is avoided and the
// slope is reported as -1, which a caller can't tell from a true slope of -1.
std::pair<double, double> HyxNormDerivativeFunction::EvalSpeed(double t) const {
  HyxMathVector first, second;
  for (int axis = 0; axis < 3; ++axis)
    HyxRequired(_Coordinates[axis]).Eval(t, HyxMathMaskFirst | HyxMathMaskSecond, nullptr, &first[axis], &second[axis]);
  const double speed = first.Norm();
  return {speed, speed < _Tolerance->AbsoluteEpsilon() ? -1 : first * second / speed};
}

void HyxNormDerivativeFunction::Eval(double t, int, double* f, double* df, double* d2f) const {
  // One evaluation serves both the value and the slope. Outputs passed as null are skipped, and
  // the second derivative is worked out only on request.
  const auto [speed, slope] = EvalSpeed(t);
  if (f) *f = speed;
  if (df) *df = slope;
  if (d2f) *d2f = EvalSecondDeriv(t);
}

// Needs no second derivatives, so it asks the coordinates for the first ones alone.
double HyxNormDerivativeFunction::Eval(const double& t) const {
  HyxMathVector first;
  for (int axis = 0; axis < 3; ++axis) first[axis] = HyxRequired(_Coordinates[axis]).EvalFirstDeriv(t);
  return first.Norm();
}

double HyxNormDerivativeFunction::EvalFirstDeriv(const double& t) const { return EvalSpeed(t).second; }

HyxMathFunctionX* HyxNormDerivativeFunction::Duplicate() const {
  return new HyxNormDerivativeFunction(_Coordinates[0], _Coordinates[1], _Coordinates[2], HyxGetDefaultTolerance());
}
