#include "HyxOptimiseContinuityVd11.h"
#include "HyxOptimiseContinuityImpl.h"
#include "HyxOptimiserInput.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include <algorithm>

namespace {

// A form has no more control points than this in one direction.
constexpr int mostControlPoints = 32766;

void ReportInconsistentCall() {
  HyxQelOutput::GetOut() << " *** HyxOptimiseContinuityRoot::InconsistentCall() check operator specifications ***"
                         << std::endl;
}

bool HasInnerKnots(const HyxWorkForm& form) {
  for (int d = 0; d < form.CountDirections(); ++d)
    if (form.KnotsAlong(d).GetNumberOfKnots() > 2) return true;
  return false;
}

}

// Any negative tolerance counts as its opposite, also the one that would ask for the forced optimiser.
HyxOptimiseContinuityVd11::HyxOptimiseContinuityVd11(HyxFrFNurbsMultiForm& curves, double tolerance, int maxDegree)
    : HyxOptimiseContinuityRoot(curves), _Tolerance(std::abs(tolerance)), _MaxDegree(maxDegree) {
  _ObjectiveContinuity = 2;
}

HyxOptimiseContinuityVd11::HyxOptimiseContinuityVd11(HyxFrFNurbsBipar& surface, double tolerance, int maxDegree)
    : HyxOptimiseContinuityRoot(surface), _Tolerance(std::abs(tolerance)), _MaxDegree(maxDegree) {
  _ObjectiveContinuity = 2;
  if (HyxSettings::Get().HyxQel_Optimise_TestWithInitialCtrlPoints_ != 0) _DiscretizationFactor = 1;
}

HyxOptimiseContinuityVd11::HyxOptimiseContinuityVd11(std::unique_ptr<HyxFrFNurbsMultiForm> curves,
                                                     HyxFrFNurbsBipar& surface, int direction, double tolerance,
                                                     int maxDegree)
    : HyxOptimiseContinuityRoot(*curves), _Tolerance(std::abs(tolerance)), _MaxDegree(maxDegree),
      _Curves(std::move(curves)), _Surface(&surface), _Direction(direction) {
  _ObjectiveContinuity = 2;
  _SlidingMode = 1;
}

int HyxOptimiseContinuityVd11::AddMeasurePoints(const HyxMathSetOfPointsND*, const HyxMathPoint**,
                                                const HyxMathVector**, const double*, const double*) {
  ReportInconsistentCall();
  return 1;
}

void HyxOptimiseContinuityVd11::SetDiscreetMeasureMode(int mode) {
  ReportInconsistentCall();
  HyxOptimiseContinuityRoot::SetDiscreetMeasureMode(mode);
}

HyxOptimiserInput HyxOptimiseContinuityVd11::GetInput() const {
  HyxOptimiserInput input = HyxOptimiseContinuityRoot::GetInput();
  input.tolerance = _Tolerance;
  input.maxDegree = _MaxDegree;
  input.discreetMeasureMode = _DiscreetMeasureMode.value_or(1);   // only told, never used
  if (!_Surface) return input;
  input.slidingDirection = _Direction + 1;
  input.curves = nullptr;
  input.surface = _Surface;
  return input;
}

int HyxOptimiseContinuityVd11::RunOptimisation() {
  Step step{CopyOfInput()};
  const bool mustRaise = ScoreOf(step.form) > 1;
  const bool mustRemove = !_KeepSegmentation && HasInnerKnots(step.form);
  if (HasOnlyCorners() || (!mustRaise && !mustRemove)) {
    SetResult(std::move(step.form));
    return 0;
  }
  int status = mustRaise ? RaiseContinuity(step) : 0;
  if (status == 0 && mustRemove) status = RunGeneralOptimiser(Goal::RemoveKnots, step);
  if (status != 0) return status;

  _Deformation = step.deformation;
  if (_Surface) {
    HyxWorkForm surface(*_Surface);
    surface.Surface()->SetGlobal(step.form.Curves(), _Direction + 1);
    step.form = std::move(surface);
  }
  SetResult(std::move(step.form));
  return 0;
}

// Curves on a surface that have a corner at each knot are left alone.
bool HyxOptimiseContinuityVd11::HasOnlyCorners() const {
  if (_ObjectiveContinuity != 2 || !_InputMultiForm || _Surface || _InputMultiForm->GetDimension() != 2) return false;
  const HyxSoftwareConfiguration* const configuration = GetSoftwareConfiguration();
  const bool isAsked = configuration
                           ? GetQelLevel(configuration, "") >= HyxQelVersionLevel_OptimizeContinuity_CheckAllC0
                           : HyxSettings::Get().HyxOptimise_CheckAllC0 != 0;
  const HyxKnotVector& knots = *_InputMultiForm->GetKnotVector();
  const auto multiplicities = knots.Multiplicities();
  return isAsked && std::all_of(multiplicities.begin() + 1, multiplicities.end() - 1,
                                [&](int multiplicity) { return multiplicity == knots.GetDegree(); });
}

int HyxOptimiseContinuityVd11::CountBadKnots(const HyxWorkForm& form, int direction) const {
  const HyxKnotVector& knots = form.KnotsAlong(direction);
  const auto multiplicities = knots.Multiplicities();
  return static_cast<int>(std::count_if(multiplicities.begin() + 1, multiplicities.end() - 1, [&](int multiplicity) {
    return multiplicity > knots.GetDegree() - _ObjectiveContinuity;
  }));
}

double HyxOptimiseContinuityVd11::ScoreOf(const HyxWorkForm& form) const {
  double score = 1;
  for (int d = 0; d < form.CountDirections(); ++d) score *= 1 + CountBadKnots(form, d);
  return score;
}

// Tries the degree of the original first, and then a higher one.
int HyxOptimiseContinuityVd11::RaiseContinuity(Step& step) const {
  Step second{HyxWorkForm(step.form)};
  const bool keepsSurface = _InputBipar && HyxSettings::Get().minimumDegreSurf != 0;
  int status = keepsSurface ? 0 : RunGeneralOptimiser(Goal::ReachObjective, step);
  if (status != 0 || !RaiseDegree(second.form, step.form)) return status;

  status = RunGeneralOptimiser(Goal::ReachObjective, second);
  if (status == 0 && ScoreOf(second.form) < ScoreOf(step.form)) step = std::move(second);
  return status;
}

bool HyxOptimiseContinuityVd11::RaiseDegree(HyxWorkForm& original, const HyxWorkForm& other) const {
  bool isRaised = false;
  for (int d = 0; d < original.CountDirections(); ++d) {
    if (CountBadKnots(other, d) == 0) continue;
    const HyxKnotVector& knots = original.KnotsAlong(d);
    const int increase = std::min(mostControlPoints / knots.GetNumberOfArcs(), _MaxDegree) - knots.GetDegree();
    if (increase <= 0) continue;
    original.IncreaseDegree(increase, d);
    isRaised = true;
  }
  return isRaised;
}

int HyxOptimiseContinuityVd11::RunGeneralOptimiser(Goal goal, Step& step) const {
  HyxWorkForm& form = step.form;
  // What is measured from a reference contains what earlier steps have done.
  const double deformation = _Reference ? 0 : step.deformation, borderTurn = _Reference ? 0 : step.borderTurn;
  const double rest = std::max(_Tolerance - deformation, 0.0);
  const std::unique_ptr<HyxOptimiseContinuityImpl> optimiser(form.Surface()
                                                                 ? new HyxOptimiseContinuityImpl(*form.Surface(), rest)
                                                                 : new HyxOptimiseContinuityImpl(*form.Curves(), rest));
  optimiser->RunInside(*this, _Direction);
  if (_G1Check) optimiser->ActivateG1BoundaryCheck(std::max(_G1Tolerance - borderTurn, 0.0));
  if (goal == Goal::ReachObjective) {
    optimiser->SetObjectiveContinuity(_ObjectiveContinuity);
    optimiser->SetKeepSegmentation(1);
  }
  const int status = optimiser->Run();
  if (status != 0) return status;
  step.deformation = deformation + optimiser->GetDeformation();
  step.borderTurn = borderTurn + optimiser->GetBorderTurn();
  form = HyxWorkForm(optimiser->GetResultMultiForm(), optimiser->GetResultBipar());
  return 0;
}
