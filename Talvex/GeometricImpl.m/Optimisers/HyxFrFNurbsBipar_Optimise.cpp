// Surfaces with fewer knots or lower degrees, within a tolerance.
#include "HyxOptimiseContinuity.h"
#include "HyxSettings.h"
#include "HyxThinnedForm.h"
#include <algorithm>
#include <optional>

namespace {

using KnotsToKeep = std::array<std::vector<int>, 2>;

// The continuities that OptimiseContinuities understands. Spare copies are those that allow less than two continuous
// derivatives.
enum CopiesToTake { AllCopies, SpareCopies, SpareCopiesFirst };

// Answers the share of the tolerance that was used.
double RemoveKnots(HyxFrFNurbsBipar& surface, double tolerance, CopiesToTake copies, const KnotsToKeep& toKeep) {
  HyxThinnedForm thinned{HyxWorkForm(surface)};
  for (int d = 0; d < 2; ++d) {
    thinned.Keep(toKeep[d], d);
    if (copies != AllCopies)
      thinned.directions[d].leastMultiplicity = std::max(thinned.KnotsAlong(d).GetDegree() - 2, 0);
  }
  // A surface without weights is measured as Bezier patches. With weights it is sampled, and two samples for each
  // control point would miss too much.
  const int factor = surface.IsRational() ? 3 : 1;
  HyxNurbsMaxDistance measure(&surface, !surface.IsRational());
  HyxDeformationGate gate(measure, {.tolerance = tolerance, .factor = factor, .findsFarPlaces = true});
  constexpr bool usesWeights = true;
  thinned.Thin(gate, usesWeights);
  if (copies == SpareCopiesFirst) {
    for (HyxThinnedForm::Direction& direction : thinned.directions) direction.leastMultiplicity = 0;
    thinned.Thin(gate, usesWeights);
  }
  surface = *thinned.Surface();
  return gate.GetRatio();
}

// Answers the share of the tolerance that was used, or nothing if the run has failed. With the continuity 0 the
// optimiser first smooths and then removes, otherwise it only smooths.
std::optional<double> RunBiparOptimiser(HyxFrFNurbsBipar& surface, double tolerance, int continuity,
                                        const KnotsToKeep& toKeep) {
  constexpr int noHigherDegree = 0;
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(
      CreateGlobalBiparOptimiseContinuity(&surface, tolerance, noHigherDegree));
  const bool onlySmooths = continuity != 0;
  optimiser->SetKeepSegmentation(onlySmooths);
  for (int d = 0; d < 2; ++d) {
    optimiser->SetKnotsToKeep(static_cast<int>(toKeep[d].size()), toKeep[d].data(), d);
    if (!onlySmooths && HyxSettings::Get().optimiseC1 != 0) optimiser->SetImposedBoundaryContinuity(1, 1, d);
  }
  if (optimiser->Run() != 0) return std::nullopt;
  surface = *std::unique_ptr<HyxFrFNurbsBipar>(optimiser->GetResultBipar());
  return optimiser->GetDeformationRatio();
}

}

double HyxFrFNurbsBipar::OptimiseContinuities(const double& given, int continuity, int countU, const int* knotsU,
                                              int countV, const int* knotsV, int mode) {
  HyxRequired(_Tolerance);
  const double tolerance = std::abs(given);
  const auto isMissing = [](int count, const int* list) { return count < 0 || (count > 0 && !list); };
  if (isMissing(countU, knotsU) || isMissing(countV, knotsV)) Refuse();
  const KnotsToKeep toKeep{std::vector(knotsU, knotsU + countU), std::vector(knotsV, knotsV + countV)};
  if (mode != 0 || HyxSettings::Get().HyxNewOptimise != 0) {
    const std::optional<double> ratio = RunBiparOptimiser(*this, tolerance, continuity, toKeep);
    if (!ratio) Refuse();
    return *ratio;
  }
  if (continuity < AllCopies || continuity > SpareCopiesFirst) return 0;

  return RemoveKnots(*this, tolerance, static_cast<CopiesToTake>(continuity), toKeep);
}

// Each direction has two rounds in turn, the one with the higher degree first. The first round may use half of the
// tolerance, and each later one all that is left. A round that lowers nothing is the last; only after the first, the
// other direction still gets one.
double HyxFrFNurbsBipar::OptimiseDegree(const double& tolerance, int lowestV, int lowestU) {
  if (!_U._KnotVector || !_V._KnotVector) return 0;
  int direction = GetDegreeU() > GetDegreeV() ? AlongU : AlongV;
  const double whole = std::abs(tolerance);
  double rest = whole / 2, spent = 0;
  int roundCount = 4;
  for (int round = 0; round < roundCount && rest > 0; ++round) {
    HyxFrFNurbsMultiForm forms(GetSoftwareConfiguration(), this, direction, HyxRequired(_Tolerance));
    const int degree = forms.GetKnotVector()->GetDegree();
    const double deformation = forms.OptimiseDegree(rest, direction == AlongU ? lowestU : lowestV);
    if (forms.GetKnotVector()->GetDegree() < degree) {
      SetGlobal(&forms, direction);
      spent += deformation;
    } else {
      roundCount = round == 0 ? 2 : 0;
    }
    rest = whole - spent;
    direction = direction == AlongU ? AlongV : AlongU;
  }
  return spent;
}
