// What a bipar does along one direction, mostly through the multi-form of the polygons that run that way.
#include "HyxError.h"
#include "HyxMathNurbsBipar.h"
#include "HyxMathNurbsMultiForm.h"
#include "HyxNurbsArrays.h"
#include "HyxQelVersionLevel.h"
#include "HyxSettings.h"
#include <utility>

namespace {

// The value of the debug setting Qel_NurbsMultiForm_PerfoMemmove that asks for the oldest rule of which knots coincide,
// whatever the level.
constexpr int oldestInsertionRule = 2;

// Refuses any value but the two directions, so a false result can be read as V.
bool IsU(int direction) {
  if (direction != HyxMathNurbsBipar::AlongU && direction != HyxMathNurbsBipar::AlongV) HyxQelnull();
  return direction == HyxMathNurbsBipar::AlongU;
}

// The points or weights of a multi-form in the order of a bipar.
template <class T> std::vector<T> AsGrid(const T* values, const HyxMathNurbsMultiForm& forms, bool isU) {
  // Forms along U already have the bipar's layout. Forms along V must be transposed: two forms a
  // and b of three points go from a1 b1 a2 b2 a3 b3 to a1 a2 a3 b1 b2 b3. A null array takes the
  // second path in either direction, as there is no range to copy.
  if (values && isU) return {values, values + forms.GetNumberOfCPs()};
  return HyxTransposed(values, forms.GetNumberOfCPsByForm(), forms.GetNumberOfForms());
}

}

// Both knot vectors must be there, even though the forms run along only one of them.
HyxMathNurbsMultiForm HyxMathNurbsBipar::FormsAlong(int direction) const {
  if (!_U._KnotVector || !_V._KnotVector) HyxQelnull();
  return {GetSoftwareConfiguration(), this, IsU(direction) ? AlongU : AlongV, HyxRequired(_Tolerance)};
}

// Runs one operation on separate forms and writes the result back last, so an operation that fails
// leaves the bipar unchanged.
template <class... Arguments>
void HyxMathNurbsBipar::ChangeAlong(int direction, void (HyxMathNurbsMultiForm::*operation)(Arguments...),
                                    Arguments... arguments) {
  HyxMathNurbsMultiForm forms = FormsAlong(direction);
  (forms.*operation)(arguments...);
  SetGlobal(&forms, direction);
}

// Works on a copy and touches only directions whose limits go past the seam, so the bipar itself
// keeps its seam.
HyxMathNurbsBipar HyxMathNurbsBipar::WithSeamsAtLimits() const {
  HyxMathNurbsBipar moved(*this);
  if (_U.HasLimitsBeyondSeam()) moved.ChangeAlong(AlongU, &HyxMathNurbsMultiForm::MoveSeamToLimits);
  if (_V.HasLimitsBeyondSeam()) moved.ChangeAlong(AlongV, &HyxMathNurbsMultiForm::MoveSeamToLimits);
  return moved;
}

double HyxMathNurbsBipar::GetMeanPolygonLengthU() const { return FormsAlong(AlongU).GetPolygonLength(); }
double HyxMathNurbsBipar::GetMeanPolygonLengthV() const { return FormsAlong(AlongV).GetPolygonLength(); }

// Replaces the grid and everything held for one direction, while the other direction stays and
// must fit the number of forms.
void HyxMathNurbsBipar::SetGlobal(const HyxMathNurbsMultiForm* given, int direction) {
  const HyxMathNurbsMultiForm& forms = HyxRequired(given);
  const bool isU = IsU(direction);
  const HyxNurbsDirection& across = isU ? _V : _U;
  // A direction without knots has nothing to compare, so this check is skipped for it.
  if (across._KnotVector && across.PointCount() != forms.GetNumberOfForms()) HyxQelnull();

  // The new direction is built aside, so a failure while reading the forms leaves the old one in
  // place.
  HyxNurbsDirection along;
  along.TakeKnotsAndOffset(HyxKnotVector(HyxRequired(forms.GetKnotVector())));
  // The forms hold their offset beside the knot vector, so it has to be set after the knots,
  // replacing the one taken from them.
  along._IndexOffset = forms.GetIndexOffset();
  along._IsLimited = forms.IsLimited();
  forms.GetLimits(along._Limits[0], along._Limits[1]);
  // Both arrays are complete before TakeGrid starts, so running out of memory cannot leave new
  // points with old weights.
  TakeGrid(AsGrid(forms.GetControlPoints(), forms, isU), AsGrid(forms.GetWeights(), forms, isU));
  (isU ? _U : _V) = std::move(along);
}

void HyxMathNurbsBipar::Invert(int direction) { ChangeAlong(direction, &HyxMathNurbsMultiForm::Invert); }

void HyxMathNurbsBipar::IncreaseDegree(int increase, int direction) {
  ChangeAlong(direction, &HyxMathNurbsMultiForm::IncreaseDegree, increase);
}

void HyxMathNurbsBipar::DecreaseDegreeU(int decrease, int leftContinuity, int rightContinuity) {
  ChangeAlong(AlongU, &HyxMathNurbsMultiForm::DecreaseDegree, decrease, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::DecreaseDegreeV(int decrease, int leftContinuity, int rightContinuity) {
  ChangeAlong(AlongV, &HyxMathNurbsMultiForm::DecreaseDegree, decrease, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::SetDegreeU(int degree, int leftContinuity, int rightContinuity) {
  ChangeAlong(AlongU, &HyxMathNurbsMultiForm::SetDegree, degree, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::SetDegreeV(int degree, int leftContinuity, int rightContinuity) {
  ChangeAlong(AlongV, &HyxMathNurbsMultiForm::SetDegree, degree, leftContinuity, rightContinuity);
}

void HyxMathNurbsBipar::KnotRemoval(double knot, int removals, int direction) {
  ChangeAlong(direction, &HyxMathNurbsMultiForm::NaturalKnotRemoval, knot, removals);
}

// Each array holds the two ends to keep in its direction. The V cut works on the result of the U
// cut, and both are done on a copy so that a failure in the second does not leave the bipar cut in
// U only.
void HyxMathNurbsBipar::ActiveSplit(const double* endsU, const double* endsV) {
  HyxMathNurbsBipar cut(*this);
  cut.ChangeAlong(AlongU, &HyxMathNurbsMultiForm::ActiveSplit, endsU, 0.0);
  cut.ChangeAlong(AlongV, &HyxMathNurbsMultiForm::ActiveSplit, endsV, 0.0);
  TakeValue(std::move(cut));
}

void HyxMathNurbsBipar::MultipleKnotInsertion(const double* knots, const int* multiplicities, int count, int direction,
                                              HyxError** error) {
  // These checks and the one on the direction come before the error slot is used, so what they
  // refuse is not reported through it.
  if (!_U._KnotVector || !_V._KnotVector) HyxQelnull();
  const bool isPeriodic = (IsU(direction) ? _U : _V).RequiredKnotVector().IsPeriodic();
  const auto insert = [&] {
    HyxMathNurbsMultiForm forms = FormsAlong(direction);
    // Clearing the configuration affects these forms alone; SetGlobal does not copy it, so the
    // bipar keeps its own.
    if (HyxSettings::Get().Qel_NurbsMultiForm_PerfoMemmove == oldestInsertionRule && !isPeriodic)
      forms.SetSoftwareConfiguration(nullptr);
    forms.MultipleKnotInsertion(knots, multiplicities, count, 0);
    SetGlobal(&forms, direction);
  };
  // A failed insertion never reaches SetGlobal's writes, so the bipar is unchanged whether the
  // error is handed back or passed on.
  if (error) *error = HyxErrorRaisedBy(insert);
  else insert();
}

// Makes one bipar from each strip, with the configuration and tolerance of this one.
std::vector<HyxMathNurbsBipar> HyxMathNurbsBipar::CutAt(const double* parameters, int count, int direction) const {
  const std::vector<HyxMathNurbsMultiForm> strips = FormsAlong(direction).CutAt(parameters, count);
  std::vector<HyxMathNurbsBipar> pieces;
  pieces.reserve(strips.size());
  for (const HyxMathNurbsMultiForm& strip : strips) {
    // The tolerance can be followed without a test because FormsAlong has already required it.
    HyxMathNurbsBipar& piece = pieces.emplace_back(GetSoftwareConfiguration(), *_Tolerance);
    // The uncut direction goes in first so that SetGlobal can check the strip against it.
    if (IsU(direction)) piece._V = _V;
    else piece._U = _U;
    piece.SetGlobal(&strip, direction);
  }
  return pieces;
}

// Expects one piece more than there are parameters, so two cuts give three. Adding a size_t keeps
// the sum out of int.
HyxMathNurbsBipar** HyxMathNurbsBipar::Explode(const double* parameters, int count, int direction) const {
  return HyxHandOutAs<HyxMathNurbsBipar>(CutAt(parameters, count, direction), count + size_t{1});
}

void HyxMathNurbsBipar::ExchangeUV() {
  const int nU = _U.PointCount(), nV = _V.PointCount();
  // Transposing a 2 by 3 grid gives 3 by 2 with as many entries, so TakeGrid writes in place and
  // pointers into the arrays stay valid.
  TakeGrid(HyxTransposed(GetControlPoints(), nU, nV), HyxTransposed(GetWeights(), nU, nV));
  std::swap(_U._KnotVector, _V._KnotVector);
}

// Returns 1 and changes nothing when the present or the wanted interval is shorter than the
// tolerance.
int HyxMathNurbsBipar::ChangeParametricSpaceLimitsUOrV(double start, double end, HyxNurbsDirection& along) {
  const double epsilon = HyxRequired(_Tolerance).AbsoluteEpsilon();
  const double first = along.RequiredKnotVector().Knots().front();
  const double length = along._KnotVector->Knots().back() - first;
  // Negated so that a bound that is not a number is refused too; it also keeps the division below
  // away from a zero length.
  if (!(length >= epsilon && end - start >= epsilon)) return 1;
  const double scale = (end - start) / length;
  const double offset =
      start - (HasLevel(HyxQelVersionLevel_Sweep_DeploySoftwareConfigurationV12) ? scale * first : first);
  along._KnotVector->Set(*along._KnotVector, scale, offset);
  // Limits are moved by their distance from the old first knot. Going from 2..6 to 10..12 the
  // scale is 0.5, and a limit at 4 becomes 11.
  for (double& limit : along._Limits) limit = (limit - first) * scale + start;
  return 0;
}

int HyxMathNurbsBipar::ChangeParametricSpaceUOrV(double coefficient, double offset, HyxNurbsDirection& along) {
  // Read before Set overwrites the knots, since the limits are measured from the old first knot.
  const double first = along.RequiredKnotVector().Knots().front();
  along._KnotVector->Set(*along._KnotVector, coefficient, offset);
  // The new first knot is read back after Set, so a limit 1.5 past the old one lies 3 past the new
  // one for a coefficient of 2.
  for (double& limit : along._Limits) limit = (limit - first) * coefficient + along._KnotVector->Knots().front();
  return 0;
}
