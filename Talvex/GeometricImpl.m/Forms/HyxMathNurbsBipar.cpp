// The value of a bipar: construction, arithmetic and weights.
#include "HyxMathNurbsBipar.h"
#include "HyxMathSetOfPoints.h"
#include "HyxNurbsArrays.h"
#include "HyxQelOutput.h"
#include "HyxQelVersionLevel.h"

namespace {

// Does not return, so the additions below call it before they touch a point and a refused bipar
// keeps its value.
[[noreturn]] void RefuseAddition() {
  HyxQelOutput::GetOut() << " ERROR : HyxMathNurbsBipar addition cannot be computed\n";
  HyxQelnull();
}

// An array of the right size stays where it is, for callers who point into it.
template <class T> void Take(std::vector<T>& array, std::vector<T>&& values) noexcept {
  // With equal sizes the elements are written into the existing buffer. With any other size the
  // buffer itself is replaced, and pointers into the old one no longer hold.
  if (array.size() == values.size()) std::ranges::copy(values, array.begin());
  else array = std::move(values);
}

// Weights whose steps all stay below this share of the tolerance are constant, however far they drift.
constexpr double negligibleStep = 0.001;

// A weight that is not a number differs from every other.
bool IsConstant(const double* weights, int count, int stride, double tolerance) {
  const auto at = [=](int k) { return weights[static_cast<ptrdiff_t>(k) * stride]; };
  double largestStep = 0, sum = at(0);
  for (int k = 1; k < count; ++k) {
    const double step = std::abs(at(k) - at(k - 1));
    // Two weights within the tolerance of the mean are at most twice the tolerance apart, so a
    // larger step settles the answer early. The negated test also catches a step that is not a
    // number.
    if (!(step <= 2 * tolerance)) return false;
    largestStep = std::max(largestStep, step);
    sum += at(k);
  }
  // With a tolerance of 0.1, steps of 0.00005 pass here even when 10000 of them put the ends 0.5
  // apart.
  if (largestStep <= negligibleStep * tolerance) return true;
  for (int k = 0; k < count; ++k)
    if (std::abs(at(k) - sum / count) > tolerance) return false;
  return true;
}

}

HyxMathNurbsBipar::HyxMathNurbsBipar(const HyxMathNurbsBipar& other)
    : _Tolerance(other._Tolerance), _SoftwareConfiguration(HyxKeep(other.GetSoftwareConfiguration())),
      _Weights(other._Weights), _ControlPoints(other._ControlPoints), _U(other._U), _V(other._V) {}

// The tolerance is held by address and copies share it, so it must outlive the bipar and its
// copies.
HyxMathNurbsBipar::HyxMathNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxTolerance& tolerance)
    : _Tolerance(&tolerance), _SoftwareConfiguration(HyxKeep(configuration)) {}

HyxMathNurbsBipar::HyxMathNurbsBipar(HyxSoftwareConfiguration* configuration, const HyxMathSetOfPoints* points,
                                     int isRational, const HyxKnotVector* u, const HyxKnotVector* v, int nU, int nV,
                                     const double* weights, const HyxTolerance& tolerance)
    : HyxMathNurbsBipar(configuration, tolerance) {
  // The counts must be those of the knot vectors, because later index checks take their bounds
  // from the knot vectors and not from the arrays.
  if (!points || !u || !v || nU != u->GetNumberOfControlPoints() || nV != v->GetNumberOfControlPoints()) HyxQelnull();
  _ControlPoints.reserve(nU * nV);
  for (int k = 0; k < nU * nV; ++k) _ControlPoints.push_back(points->GetPoint(k));
  // An empty weight array is how a bipar has no weights, so a zero flag or a null array just
  // leaves it empty.
  if (isRational && weights) _Weights.assign(weights, weights + nU * nV);

  // The default tolerance lets a copy keep that of its source.
  const HyxTolerance& ofKnots =
      HasLevel(HyxQelVersionLevel_HyxNurbs_MinorChanges) ? tolerance : HyxGetDefaultTolerance();
  _U.TakeKnotsAndOffset(HyxKnotVector(*u, 1, 0, ofKnots));
  _V.TakeKnotsAndOffset(HyxKnotVector(*v, 1, 0, ofKnots));
}

// The source is copied before anything here changes, so a copy that fails leaves the target as it
// was.
HyxMathNurbsBipar& HyxMathNurbsBipar::operator=(const HyxMathNurbsBipar& other) {
  if (&other == this) return *this;
  HyxMathNurbsBipar copy(other);
  // Without that level, a configuration that differs from the target's is dropped and the target
  // ends up with none.
  if (copy._SoftwareConfiguration != _SoftwareConfiguration &&
      !copy.HasLevel(HyxQelVersionLevel_Sweep_DeploySoftwareConfigurationV7))
    copy._SoftwareConfiguration.reset();
  _Tolerance = copy._Tolerance;
  _SoftwareConfiguration = std::move(copy._SoftwareConfiguration);
  // TakeValue moves only grid and directions, which is why tolerance and configuration are set by
  // hand above.
  TakeValue(std::move(copy));
  return *this;
}

// Changes this bipar and returns it, as the two operators below also do: after a + b the sum is in
// a.
HyxMathNurbsBipar& HyxMathNurbsBipar::operator+(const HyxMathVector& translation) {
  if (IsRational()) RefuseAddition();
  for (HyxMathPoint& point : _ControlPoints) point = point + translation;
  return *this;
}

// Points are added index by index, which needs equal degrees and counts. The sum keeps the knots
// of the left operand.
HyxMathNurbsBipar& HyxMathNurbsBipar::operator+(const HyxMathNurbsBipar& other) {
  if (IsRational() || other.IsRational() || GetDegreeU() != other.GetDegreeU() || GetDegreeV() != other.GetDegreeV() ||
      GetNumberOfCPsU() != other.GetNumberOfCPsU() || GetNumberOfCPsV() != other.GetNumberOfCPsV())
    RefuseAddition();
  std::ranges::transform(_ControlPoints, other._ControlPoints, _ControlPoints.begin(), std::plus());
  return *this;
}

// Rational bipars are accepted: with the weights unchanged, multiplying all points by one factor
// scales the surface by that factor.
HyxMathNurbsBipar& HyxMathNurbsBipar::operator*(double factor) {
  for (HyxMathPoint& point : _ControlPoints) point = point * factor;
  return *this;
}

// The indices are checked even when there are no weights; the weight itself is then ignored.
void HyxMathNurbsBipar::SetOneWeight(int iU, int iV, double weight) {
  const size_t position = CheckedPosition(iU, iV);
  if (!_Weights.empty()) _Weights[position] = weight;
}

// Only missing entries are filled with 1, so a bipar that already has weights keeps them.
void HyxMathNurbsBipar::BecomesRational() { _Weights.resize(_ControlPoints.size(), 1); }

void HyxMathNurbsBipar::SetOneControlPoint(int iU, int iV, const HyxMathPoint* point) {
  _ControlPoints[CheckedPosition(iU, iV)] = HyxRequired(point);
}

// Returns 0 when no weights remain and 1 when the check kept them. With check at 0 they go
// whatever their values.
int HyxMathNurbsBipar::RemoveWeights(int check) {
  const HyxTolerance& tolerance = HyxRequired(_Tolerance);
  if (_Weights.empty()) return 0;
  if (check) {
    const double epsilon =
        HasLevel(HyxQelVersionLevel_Sweep_XScaleEra52) ? tolerance.RelativeEpsilon() : tolerance.AbsoluteEpsilon();
    // A check that ends early leaves NoWeights here, which counts as not equal and keeps the
    // weights.
    int diagnosis = NoWeights;
    CheckRationality(diagnosis, epsilon);
    if (diagnosis != AllWeightsEqual) return 1;
  }
  _Weights.clear();
  return 0;
}

// Reads one weight for each control point. A null array gives weights of 1 only where the bipar
// has none yet.
void HyxMathNurbsBipar::SetWeights(const double* weights) {
  if (!_U._KnotVector || !_V._KnotVector) HyxQelnull();
  if (weights) HyxOverwrite(_Weights, weights, _ControlPoints.size());
  else BecomesRational();
}

int HyxMathNurbsBipar::CheckRationality(int& diagnosis, double tolerance) const {
  diagnosis = NoWeights;
  if (_Weights.empty()) return 0;
  return CheckRationality(_Weights.data(), _U.PointCount(), _V.PointCount(), diagnosis, tolerance);
}

// Weights run along V first, so a neighbour in U is nV entries away. For nU 2 and nV 3, the
// weights 1 2 3 1 2 3 vary with V, and 1 1 1 2 2 2 vary with U. Counts below 1 return 1 and leave
// the diagnosis untouched.
int HyxMathNurbsBipar::CheckRationality(const double* weights, int nU, int nV, int& diagnosis, double tolerance) {
  if (nU < 1 || nV < 1) return 1;
  if (!weights) HyxQelnull();
  const auto areLinesConstant = [&](int lineCount, int lineStride, int count, int stride) {
    for (int line = 0; line < lineCount; ++line)
      if (!IsConstant(weights + line * lineStride, count, stride, tolerance)) return false;
    return true;
  };
  // With a single point along V, each row would be trivially constant, so that case is called
  // general before the row test is reached.
  if (IsConstant(weights, nU * nV, 1, tolerance)) diagnosis = AllWeightsEqual;
  else if (nV < 2) diagnosis = GeneralWeights;
  else if (areLinesConstant(nV, 1, nU, nV)) diagnosis = WeightsVaryWithV;
  else if (areLinesConstant(nU, nV, nV, 1)) diagnosis = WeightsVaryWithU;
  else diagnosis = GeneralWeights;
  return 0;
}

// An empty set counts as constant but returns 1, and its pointer is not looked at.
int HyxMathNurbsBipar::AnalyseOneSetOfWeights(const double* weights, int count, int stride, int& isConstant,
                                              double tolerance) {
  isConstant = count < 1 || IsConstant(&HyxRequired(weights), count, stride, tolerance);
  return count < 1;
}

void HyxMathNurbsBipar::TakeGrid(std::vector<HyxMathPoint>&& points, std::vector<double>&& weights) noexcept {
  Take(_ControlPoints, std::move(points));
  Take(_Weights, std::move(weights));
}

void HyxMathNurbsBipar::TakeValue(HyxMathNurbsBipar&& other) noexcept {
  TakeGrid(std::move(other._ControlPoints), std::move(other._Weights));
  _U = std::move(other._U);
  _V = std::move(other._V);
}

// Indices start at 1 in both directions.
size_t HyxMathNurbsBipar::CheckedPosition(int iU, int iV) const {
  if (iU < 1 || iU > _U.PointCount() || iV < 1 || iV > _V.PointCount()) HyxQelnull();
  return Position(iU, iV);
}
