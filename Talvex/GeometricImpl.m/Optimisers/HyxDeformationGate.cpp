/*
 * Measures a form against the original and remembers the deformation of the last one let in.
 * Accepts forgets the previous run, then checks weights, distance, border turn and the given
 * points, while Admit asks only that the measure succeeds. Both go through Measure, and LetIn
 * stores the values.
 */
#include "HyxDeformationGate.h"
#include "HyxQelOutput.h"

HyxDeformationGate::HyxDeformationGate(HyxNurbsMaxDistance& measure, const Rules& rules)
    : _Measure(measure), _Rules(rules) {
  _Rules.tolerance = std::abs(rules.tolerance);
  if (rules.borderTurn) _Measure.ActivateG1BoundaryCheck();
}

void HyxDeformationGate::Refuse() {
  _Status = 0;
  _IsMeasured = false;
}

bool HyxDeformationGate::Accepts(HyxWorkForm& form) {
  Refuse();
  // Tested first, so that such a form costs no measurement. The status stays 0.
  if (!form.HasPositiveWeights()) return false;
  Measure(form, _Rules.findsFarPlaces);
  if (_Status != 0) return false;
  const double distance = _Measure.GetMaxDistance(), turn = _Measure.GetG1Deviation();
  if (_Rules.borderTurn) HyxQelOutput::GetOut() << " G1Deviation : " << turn << std::endl;
  // The tolerance may be HUGE_VAL, which an infinite distance would also meet, hence the test for
  // a finite one.
  const bool isNear = std::isfinite(distance) && distance <= _Rules.tolerance;
  const bool hasTurned = _Rules.borderTurn && turn > *_Rules.borderTurn;
  if (!isNear || hasTurned || _Measure.GetStatusOnSpecificsMeasurePoints() == 0) return false;
  LetIn();
  return true;
}

int HyxDeformationGate::Admit(HyxWorkForm& form) {
  Measure(form, true);
  if (_Status == 0) LetIn();
  return _Status;
}

void HyxDeformationGate::Measure(HyxWorkForm& form, bool isExact) {
  const auto choose = [this](auto* deformed) {
    _Measure.SetIsoparametricalMaxDistanceComputation(deformed, _Rules.factor, _Rules.deformedArcsOnly,
                                                      _Rules.resetsInitial);
  };
  if (form.Surface()) choose(form.Surface());
  else choose(form.Curves());
  _Measure.SetMaximumDeviation(_Rules.tolerance, isExact);
  _Status = _Measure.Run();
  _IsMeasured = true;
}

void HyxDeformationGate::LetIn() {
  _Deformation = _Measure.GetMaxDistance();
  _BorderTurn = std::max(_Measure.GetG1Deviation(), 0.0);
}
