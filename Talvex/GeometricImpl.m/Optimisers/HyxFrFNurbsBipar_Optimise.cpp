// Surfaces with fewer knots, within a tolerance.
#include "HyxFrFNurbsBipar.h"
#include "HyxOptimiseContinuity.h"
#include "HyxQelVersionLevel.h"
#include "HyxSettings.h"
#include "HyxTalvexError.h"
#include "HyxThinnedForm.h"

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
      : _Form(HyxWorkForm(original)), _Limit(original, tolerance, asBezierPatches), _Tolerance(tolerance), _Free(free),
        _MayTakeAllLater(copies == SpareCopiesFirst) {
    for (int d = 0; d < 2; ++d) {
      _Form.Keep(toKeep[d], d);
      if (copies != AllCopies) _Form.directions[d].leastMultiplicity = std::max(_Form.KnotsAlong(d).GetDegree() - 2, 0);
    }
  }

  void Run() {
    while (SelectDirection()) {
      const double limit = std::min(_Tolerance, CostAlong(1 - _Direction));
      const auto isNear = [&](HyxWorkForm& trial) { return _Limit.Accepts(trial); };
      if (!_Form.RemoveSome(_Candidates[_Direction], _Direction, _Free, limit, isNear)) _IsFinished[_Direction] = true;
    }
  }

  const HyxFrFNurbsBipar& GetSurface() { return *_Form.Surface(); }
  double GetRatio() const { return _Limit.GetRatio(); }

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
  HyxDeformationLimit _Limit;
  const double _Tolerance, _Free;
  bool _MayTakeAllLater;
  std::array<bool, 2> _IsFinished{};
  std::array<std::vector<HyxThinnedForm::Candidate>, 2> _Candidates;
  int _Direction = 0;
};

[[noreturn]] void Refuse(const char* file = __builtin_FILE(), int line = __builtin_LINE()) {
  HyxTalvexInternalError::Raise({HyxTalvexInternalError::ObjectCreationFailed, nullptr, file, line},
                                "HyxFrFNurbsBipar");
}

std::vector<int> ListOf(int count, const int* ranks) {
  if (count < 0 || (count > 0 && !ranks)) Refuse();
  return {ranks, ranks + count};
}

// Answers the share of the tolerance that was used.
double RunOptimiser(HyxFrFNurbsBipar& surface, double tolerance, int continuity, const KnotsToKeep& toKeep) {
  constexpr int noHigherDegree = 0;
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(
      CreateGlobalBiparOptimiseContinuity(&surface, tolerance, noHigherDegree));
  const bool onlySmooths = continuity != 0;
  optimiser->SetKeepSegmentation(onlySmooths);
  for (int d = 0; d < 2; ++d) {
    optimiser->SetKnotsToKeep(static_cast<int>(toKeep[d].size()), toKeep[d].data(), d);
    if (!onlySmooths && HyxSettings::Get().optimiseC1 != 0) optimiser->SetImposedBoundaryContinuity(1, 1, d);
  }
  if (optimiser->Run() != 0) Refuse();
  surface = *std::unique_ptr<HyxFrFNurbsBipar>(optimiser->GetResultBipar());
  return optimiser->GetDeformationRatio();
}

}

double HyxFrFNurbsBipar::OptimiseContinuities(const double& given, int continuity, int countU, const int* knotsU,
                                              int countV, const int* knotsV, int mode) {
  const HyxTolerance& model = HyxRequired(_Tolerance);
  const double tolerance = std::abs(given);
  const KnotsToKeep toKeep = {ListOf(countU, knotsU), ListOf(countV, knotsV)};
  if (mode != 0 || HyxSettings::Get().HyxNewOptimise != 0) return RunOptimiser(*this, tolerance, continuity, toKeep);
  if (continuity < AllCopies || continuity > SpareCopiesFirst) return 0;

  const double scale = HasLevel(HyxQelVersionLevel_Sweep_XScaleEra56) ? model.Scale() : 1;
  const double free = std::min(tolerance / 100, 1e-9 * scale);
  Removal removal(*this, tolerance, free, static_cast<CopiesToTake>(continuity), toKeep);
  removal.Run();
  *this = removal.GetSurface();
  return removal.GetRatio();
}
