#include "HyxOptimiseContinuityVd11.h"
#include "HyxOptimiseContinuityImpl.h"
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

HyxOptimiseContinuityVd11::HyxOptimiseContinuityVd11(HyxFrFNurbsMultiForm& curves, double tolerance, int maxDegree)
    : HyxOptimiseContinuityRoot(curves, tolerance) {
  Aim(maxDegree);
}

HyxOptimiseContinuityVd11::HyxOptimiseContinuityVd11(HyxFrFNurbsBipar& surface, double tolerance, int maxDegree)
    : HyxOptimiseContinuityRoot(surface, tolerance) {
  Aim(maxDegree);
  if (HyxSettings::Get().HyxQel_Optimise_TestWithInitialCtrlPoints_ != 0) _Options.discretizationFactor = 1;
}

HyxOptimiseContinuityVd11::HyxOptimiseContinuityVd11(std::unique_ptr<HyxFrFNurbsMultiForm> curves,
                                                     HyxFrFNurbsBipar& surface, int direction, double tolerance,
                                                     int maxDegree)
    : HyxOptimiseContinuityRoot(*curves, tolerance), _Curves(std::move(curves)), _Surface(&surface),
      _Direction(direction) {
  Aim(maxDegree);
  _Options.slidingMode = 1;
}

void HyxOptimiseContinuityVd11::Aim(int maxDegree) {
  _Options.maxDegree = maxDegree;
  _Options.objectiveContinuity = 2;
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
  input.discreetMeasureMode = _Options.chosenMeasureMode.value_or(1);   // only told, never used
  if (!_Surface) return input;
  input.slidingDirection = _Direction + 1;
  input.curves = nullptr;
  input.surface = _Surface;
  return input;
}

int HyxOptimiseContinuityVd11::RunOptimisation() {
  Step step{CopyOfInput()};
  const bool mustRaise = ScoreOf(step.form) > 1;
  const bool mustRemove = !_Options.keepsSegmentation && HasInnerKnots(step.form);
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
  if (_Options.objectiveContinuity != 2 || !_InputMultiForm || _Surface || _InputMultiForm->GetDimension() != 2)
    return false;
  const HyxSoftwareConfiguration* const configuration = GetSoftwareConfiguration();
  const bool isAsked = configuration
                           ? GetQelLevel(configuration, "") >= HyxQelVersionLevel_OptimizeContinuity_CheckAllC0
                           : HyxSettings::Get().HyxOptimise_CheckAllC0 != 0;
  const HyxKnotVector& knots = *_InputMultiForm->GetKnotVector();
  const auto multiplicities = knots.Multiplicities();
  return isAsked && std::all_of(multiplicities.begin() + 1, multiplicities.end() - 1,
                                [&](int multiplicity) { return multiplicity == knots.GetDegree(); });
}

double HyxOptimiseContinuityVd11::ScoreOf(const HyxWorkForm& form) const {
  double score = 1;
  for (int d = 0; d < form.CountDirections(); ++d)
    score *= 1 + HyxCountRoughKnots(form.KnotsAlong(d), _Options.objectiveContinuity);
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
    if (HyxCountRoughKnots(other.KnotsAlong(d), _Options.objectiveContinuity) == 0) continue;
    const HyxKnotVector& knots = original.KnotsAlong(d);
    const int increase = std::min(mostControlPoints / knots.GetNumberOfArcs(), _Options.maxDegree) - knots.GetDegree();
    if (increase <= 0) continue;
    original.IncreaseDegree(increase, d);
    isRaised = true;
  }
  return isRaised;
}

HyxOptimiserOptions HyxOptimiseContinuityVd11::OptionsFor(Goal goal, const Step& step) const {
  HyxOptimiserOptions options = _Options;
  // What is measured from a reference contains what earlier steps have done.
  if (!options.reference) {
    options.tolerance = std::max(options.tolerance - step.deformation, 0.0);
    if (options.checksG1) options.g1Tolerance = std::max(options.g1Tolerance - step.borderTurn, 0.0);
  }
  options.keepsSegmentation = goal == Goal::ReachObjective;
  if (goal == Goal::RemoveKnots) options.objectiveContinuity = -1;
  // The curves of a sliding run have one direction.
  if (_Direction == 1) {
    if (!options.knotsToKeep[1].empty()) options.knotsToKeep[0] = options.knotsToKeep[1];
    if (options.ends[1].isImposed) options.ends[0] = options.ends[1];
  }
  // These count only for the whole.
  options.chosenMeasureMode.reset();
  options.multiFormFunctionMode.reset();
  options.support = options.debugSupport = nullptr;
  return options;
}

int HyxOptimiseContinuityVd11::RunGeneralOptimiser(Goal goal, Step& step) const {
  HyxWorkForm& form = step.form;
  const HyxOptimiserOptions options = OptionsFor(goal, step);
  const std::unique_ptr<HyxOptimiseContinuityImpl> optimiser(
      form.Surface() ? new HyxOptimiseContinuityImpl(*form.Surface(), options.tolerance)
                     : new HyxOptimiseContinuityImpl(*form.Curves(), options.tolerance));
  const int status = optimiser->RunInside(*this, options);
  if (status != 0) return status;
  const bool isSinceOriginal = _Options.reference != nullptr;
  step.deformation = optimiser->GetDeformation() + (isSinceOriginal ? 0 : step.deformation);
  step.borderTurn = optimiser->GetBorderTurn() + (isSinceOriginal ? 0 : step.borderTurn);
  form = HyxWorkForm(optimiser->GetResultMultiForm(), optimiser->GetResultBipar());
  return 0;
}
