// What a bipar does along one direction, mostly through the multi-form of the polygons that run that way.
#include "HyxError.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxQelVersionLevel.h"
#include "HyxSettings.h"
#include <cstdlib>
#include <utility>

namespace {

bool IsU(int direction) {
  // Directions are 1 for U and 2 for V.
  if (direction != 1 && direction != 2) HyxQelnull();
  return direction == 1;
}

// A grid that is stored row after row, column after column; nothing for null.
template <class T> std::vector<T> Transposed(const T* values, size_t rowCount, size_t columnCount) {
  std::vector<T> result;
  if (!values) return result;
  result.reserve(rowCount * columnCount);
  // Two rows a b c and d e f become a d b e c f.
  for (size_t column = 0; column < columnCount; ++column)
    for (size_t row = 0; row < rowCount; ++row) result.push_back(values[row * columnCount + column]);
  return result;
}

// The points or weights of a multi-form in the order of a bipar.
template <class T> std::vector<T> AsGrid(const T* values, const HyxMathNurbsMultiForm& forms, bool isU) {
  // A multi-form keeps the first points of all its forms together, then the second ones, and so
  // on. For forms along U this already is the order of a bipar, in which V runs fastest. For V the
  // grid has to be turned. Null ends up in Transposed and gives an empty list.
  if (values && isU) return {values, values + forms.GetNumberOfCPs()};
  return Transposed(values, forms.GetNumberOfCPsByForm(), forms.GetNumberOfForms());
}

using DegreeIncrease = void (HyxMathNurbsBipar::*)(int);
using DegreeDecrease = void (HyxMathNurbsBipar::*)(int, int, int);

void SetDegree(HyxMathNurbsBipar& bipar, const HyxKnotVector& knots, DegreeIncrease increase, DegreeDecrease decrease, int degree, int left, int right) {
  const int change = degree - knots.GetDegree();
  // A periodic direction takes this way for every change, even for none, and a rise becomes a
  // negative decrease: from degree 3 to 5 it passes -2. Otherwise an unchanged degree does
  // nothing, and the continuities matter only when the degree falls.
  if (change < 0 || knots.IsPeriodic()) (bipar.*decrease)(-change, left, right);
  else if (change > 0) (bipar.*increase)(change);
}

}

HyxMathNurbsMultiForm HyxMathNurbsBipar::FormsAlong(int direction) const {
  if (!_U.knots || !_V.knots) HyxQelnull();
  return {GetSoftwareConfiguration(), this, IsU(direction) ? 1 : 2, HyxRequired(_Tolerance)};
}

// The operation works on a multi-form of its own, and its result reaches the bipar only through
// SetGlobal. If the operation throws, the bipar stays as it was.
template <class... Arguments> void HyxMathNurbsBipar::ChangeAlong(int direction, void (HyxMathNurbsMultiForm::*operation)(Arguments...), Arguments... arguments) {
  HyxMathNurbsMultiForm forms = FormsAlong(direction);
  (forms.*operation)(arguments...);
  SetGlobal(&forms, direction);
}

double HyxMathNurbsBipar::GetMeanPolygonLengthU() const { return FormsAlong(1).GetPolygonLength(); }
double HyxMathNurbsBipar::GetMeanPolygonLengthV() const { return FormsAlong(2).GetPolygonLength(); }

void HyxMathNurbsBipar::SetGlobal(const HyxMathNurbsMultiForm* given, int direction) {
  const HyxMathNurbsMultiForm& forms = HyxRequired(given);
  const bool isU = IsU(direction);
  const Direction& across = isU ? _V : _U;
  // Each form is one line of the grid, so their number must match the other direction. That one
  // may still be without knots, and then nothing is compared.
  if (across.knots && across.Count() != forms.GetNumberOfForms()) HyxQelnull();

  Direction along;
  along.SetKnots(HyxKnotVector(HyxRequired(forms.GetKnotVector())));
  along.indexOffset = forms.GetIndexOffset();
  along.isLimited = forms.IsLimited();
  forms.GetLimits(along.limits[0], along.limits[1]);
  // Both grids are complete before the first member changes, so a failed allocation can't leave
  // points, weights and knots that don't belong together.
  std::vector<HyxMathPoint> points = AsGrid(forms.GetControlPoints(), forms, isU);
  _Weights = AsGrid(forms.GetWeights(), forms, isU);
  _ControlPoints = std::move(points);
  (isU ? _U : _V) = std::move(along);
}

void HyxMathNurbsBipar::Invert(int direction) { ChangeAlong(direction, &HyxMathNurbsMultiForm::Invert); }

void HyxMathNurbsBipar::IncreaseDegreeU(int increase) { ChangeAlong(1, &HyxMathNurbsMultiForm::IncreaseDegree, increase); }
void HyxMathNurbsBipar::IncreaseDegreeV(int increase) { ChangeAlong(2, &HyxMathNurbsMultiForm::IncreaseDegree, increase); }

void HyxMathNurbsBipar::IncreaseDegree(int increase, int direction) {
  // Zero or less is ignored here, whereas IncreaseDegreeU and IncreaseDegreeV pass on whatever
  // they get.
  if (increase > 0) ChangeAlong(direction, &HyxMathNurbsMultiForm::IncreaseDegree, increase);
}

void HyxMathNurbsBipar::DecreaseDegreeU(int decrease, int leftContinuity, int rightContinuity) {
  ChangeAlong(1, &HyxMathNurbsMultiForm::DecreaseDegree, decrease, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::DecreaseDegreeV(int decrease, int leftContinuity, int rightContinuity) {
  ChangeAlong(2, &HyxMathNurbsMultiForm::DecreaseDegree, decrease, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::SetDegreeU(int degree, int leftContinuity, int rightContinuity) {
  SetDegree(*this, _U.Knots(), &HyxMathNurbsBipar::IncreaseDegreeU, &HyxMathNurbsBipar::DecreaseDegreeU, degree, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::SetDegreeV(int degree, int leftContinuity, int rightContinuity) {
  SetDegree(*this, _V.Knots(), &HyxMathNurbsBipar::IncreaseDegreeV, &HyxMathNurbsBipar::DecreaseDegreeV, degree, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::KnotRemoval(double knot, int removals, int direction) {
  ChangeAlong(direction, &HyxMathNurbsMultiForm::NaturalKnotRemoval, knot, removals);
}

void HyxMathNurbsBipar::ActiveSplit(const double* endsU, const double* endsV) {
  ChangeAlong(1, &HyxMathNurbsMultiForm::ActiveSplit, endsU, 0.0);
  // Starts from the result of the split along U, so the U split remains if this one throws.
  ChangeAlong(2, &HyxMathNurbsMultiForm::ActiveSplit, endsV, 0.0);
}

void HyxMathNurbsBipar::MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, int direction, HyxError** error) {
  if (error) *error = nullptr;
  HyxMathNurbsMultiForm forms = FormsAlong(direction);
  // This debug setting asks for the oldest rule of which knots coincide, whatever the level.
  if (HyxSettings::Get().Qel_NurbsMultiForm_PerfoMemmove == 2 && !forms.GetKnotVector()->IsPeriodic()) forms.SetSoftwareConfiguration(nullptr);
  // A caller who passes `error` gets the refusal there and no exception, and null on success.
  // Without it the exception goes on. SetGlobal comes after the insertion, so a refused insertion
  // changes nothing.
  try {
    forms.MultipleKnotInsertion(knots, multiplicities, count, 0);
    SetGlobal(&forms, direction);
  } catch (HyxError* refusal) {
    if (!error) throw;
    *error = refusal;
  }
}

HyxMathNurbsBipar** HyxMathNurbsBipar::Explode(const double* parameters, int count, int direction) const {
  HyxMathNurbsMultiForm** const exploded = FormsAlong(direction).Explode(parameters, count);
  // The array comes from malloc and the multi-forms in it from new, so each gets its own owner
  // here and is released even if a later step throws.
  const std::unique_ptr<void, decltype(&std::free)> array(exploded, std::free);
  const std::vector<std::unique_ptr<HyxMathNurbsMultiForm>> strips(exploded, exploded + count + 1);

  std::vector<std::unique_ptr<HyxMathNurbsBipar>> pieces(strips.size());
  for (int i = 0; i <= count; ++i) {
    // Two parameters give three strips. A null strip keeps its place in the result as a null
    // piece.
    if (!strips[i]) continue;
    pieces[i] = std::make_unique<HyxMathNurbsBipar>(GetSoftwareConfiguration(), *_Tolerance);
    // SetGlobal sets only the direction that was split, so the other one is copied first, and
    // SetGlobal can compare its count with the strip.
    if (IsU(direction)) pieces[i]->_V = _V;
    else pieces[i]->_U = _U;
    pieces[i]->SetGlobal(strips[i].get(), direction);
  }

  // The caller gets an array from malloc, with pieces made by new. The pieces are released into it
  // only after the last step that can fail.
  const auto result = static_cast<HyxMathNurbsBipar**>(std::malloc(pieces.size() * sizeof(HyxMathNurbsBipar*)));
  if (!result) throw std::bad_alloc();
  for (int i = 0; i <= count; ++i) result[i] = pieces[i].release();
  return result;
}

void HyxMathNurbsBipar::ExchangeUV() {
  // Both grids are read with the old counts, so the knots are exchanged last.
  std::vector<HyxMathPoint> points = Transposed(GetControlPoints(), _U.Count(), _V.Count());
  _Weights = Transposed(GetWeights(), _U.Count(), _V.Count());
  _ControlPoints = std::move(points);
  std::swap(_U.knots, _V.knots);
}

int HyxMathNurbsBipar::ChangeParametricSpaceLimitsUOrV(double start, double end, Direction& along) {
  const double epsilon = HyxRequired(_Tolerance).AbsoluteEpsilon();
  const double first = along.Knots().Knots().front(), length = along.knots->Knots().back() - first;
  // Written as a negation so that limits that are not a number are refused too. Nothing has been
  // changed when 1 is returned.
  if (!(length >= epsilon && end - start >= epsilon)) return 1;
  const double scale = (end - start) / length;
  const double offset = start - (HasLevel(HyxQelVersionLevel_Sweep_DeploySoftwareConfigurationV12) ? scale * first : first);
  along.knots->Set(*along.knots, scale, offset);
  // Uses the first knot as it was before Set. Going from 2 to 4 over to 0 to 1, the scale is 0.5
  // and a limit of 3 becomes 0.5.
  for (double& limit : along.limits) limit = (limit - first) * scale + start;
  return 0;
}

int HyxMathNurbsBipar::ChangeParametricSpaceUOrV(double coefficient, double offset, Direction& along) {
  // Must be read before Set changes the knots. The limits keep their distance from the first knot,
  // multiplied by the coefficient, and are then counted from the new first knot.
  const double first = along.Knots().Knots().front();
  along.knots->Set(*along.knots, coefficient, offset);
  for (double& limit : along.limits) limit = (limit - first) * coefficient + along.knots->Knots().front();
  return 0;
}
