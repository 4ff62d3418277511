// Surfaces with fewer knots or lower degrees, within a tolerance.
#include "HyxOptimiseContinuity.h"
#include "HyxQelVersionLevel.h"
#include "HyxSettings.h"
#include "HyxThinnedForm.h"
#include <algorithm>
#include <optional>

namespace {

using KnotsToKeep = std::array<std::vector<int>, 2>;

// The continuities that OptimiseContinuities understands. Spare copies are those that allow less than two continuous
// derivatives.
enum CopiesToTake { AllCopies, SpareCopies, SpareCopiesFirst };

// Takes copies of knots out of a copy of the surface. Each trial works along one direction: the one that costs less,
// unless the present one still has copies that cost nothing.
class Removal {
public:
  Removal(HyxFrFNurbsBipar& original, double tolerance, double free, CopiesToTake copies, const KnotsToKeep& toKeep)
      : _Form(HyxWorkForm(original)), _Measure(&original, !original.IsRational()),
        _Gate(_Measure, {.tolerance = tolerance, .factor = asBezierPatches}), _Tolerance(tolerance), _Free(free),
        _MayTakeAllLater(copies == SpareCopiesFirst) {
    for (int d = 0; d < 2; ++d) {
      _Form.Keep(toKeep[d], d);
      if (copies != AllCopies) _Form.directions[d].leastMultiplicity = std::max(_Form.KnotsAlong(d).GetDegree() - 2, 0);
    }
  }

  void Run() {
    while (SelectDirection()) {
      const double limit = std::min(_Tolerance, CostAlong(1 - _Direction));
      if (!_Form.RemoveSome(_Candidates[_Direction], _Direction, _Free, limit, _Gate)) _IsFinished[_Direction] = true;
    }
  }

  const HyxFrFNurbsBipar& GetSurface() { return *_Form.Surface(); }
  double GetRatio() const { return _Gate.GetRatio(); }

private:
  static constexpr int asBezierPatches = 1;

  // Answers false if nothing more can go.
  bool SelectDirection() {
    constexpr bool usesWeights = true;
    for (int d = 0; d < 2; ++d) _Candidates[d] = _Form.FindCandidates(d, usesWeights);
    const int other = 1 - _Direction;
    const bool isDearer = CostAlong(_Direction) >= _Free && CostAlong(other) < CostAlong(_Direction);
    if (CanGoOnAlong(other) && (isDearer || !CanGoOnAlong(_Direction))) _Direction = other;
    if (CanGoOnAlong(_Direction)) return true;

    if (!_MayTakeAllLater) return false;
    _MayTakeAllLater = false;
    for (HyxThinnedForm::Direction& direction : _Form.directions) direction.leastMultiplicity = 0;
    return SelectDirection();
  }

  bool CanGoOnAlong(int d) const { return !_IsFinished[d] && !_Candidates[d].empty(); }
  // That of the cheapest candidate.
  double CostAlong(int d) const { return _Candidates[d].empty() ? HUGE_VAL : _Candidates[d].front().weight; }

  HyxThinnedForm _Form;
  HyxNurbsMaxDistance _Measure;
  HyxDeformationGate _Gate;
  const double _Tolerance, _Free;
  bool _MayTakeAllLater;
  std::array<bool, 2> _IsFinished{};
  std::array<std::vector<HyxThinnedForm::Candidate>, 2> _Candidates;
  int _Direction = 0;
};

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
  const HyxTolerance& model = HyxRequired(_Tolerance);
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

  const double scale = HasLevel(HyxQelVersionLevel_Sweep_XScaleEra56) ? model.Scale() : 1;
  const double free = std::min(tolerance / 100, 1e-9 * scale);
  Removal removal(*this, tolerance, free, static_cast<CopiesToTake>(continuity), toKeep);
  removal.Run();
  *this = removal.GetSurface();
  return removal.GetRatio();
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
