/*
 * Takes spare copies of knots out of curves or a surface while the measured deformation stays
 * within the tolerance. The constructors settle the level and whether weights count. A run copies
 * the input into _Present, puts a gate before the measure, gives each direction its limits, tries
 * to smooth crowded knots and then removes copies. Later steps rely on this order: smoothing reads
 * the limits, and both smoothing and removal need the gate. A mode for the curves' own function
 * bypasses all of this and yields a deformation but no result.
 */
#include "HyxOptimiseContinuityImpl.h"
#include "HyxBatchThinning.h"
#include "HyxKnotSmoother.h"
#include "HyxMathSetOfPointsND.h"
#include "HyxOptimiserRecording.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include <algorithm>
#include <atomic>

namespace {

// The number must be at least 1, since 0 would never leave the loop. 100 shrinks to 10 and then 1,
// which passes; 20 stops at 2, which does not.
bool IsPowerOfTen(long long number) {
  while (number % 10 == 0) number /= 10;
  return number == 1;
}

}

HyxOptimiseContinuityImpl::HyxOptimiseContinuityImpl(HyxFrFNurbsMultiForm& curves, double tolerance)
    : HyxOptimiseContinuityRoot(curves, tolerance) {
  ApplyConfig();
}

HyxOptimiseContinuityImpl::HyxOptimiseContinuityImpl(HyxFrFNurbsBipar& surface, double tolerance)
    : HyxOptimiseContinuityRoot(surface, tolerance) {
  // Replaces the factor that the root has chosen. A later call of SetDiscretization still
  // overrides it.
  if (HyxSettings::Get().HyxQel_Optimise_TestWithInitialCtrlPoints != 0) _Options.discretizationFactor = 1;
  ApplyConfig();
}

void HyxOptimiseContinuityImpl::ApplyConfig() {
  const HyxSettings& settings = HyxSettings::Get();
  const HyxSoftwareConfiguration* const configuration = GetSoftwareConfiguration();
  _Level = GetQelLevel(configuration, "");
  // Must be set before the warning, which reads it. Without a configuration the setting alone
  // decides; with one, the level must allow weights too.
  _UsesWeights = settings.HyxOptimise_Rational != 0;
  if (configuration) {
    _UsesWeights = _UsesWeights && _Level >= HyxQelVersionLevel_OptimizeContinuity_RationalComputation;
  } else {
    WarnOfMissingConfiguration();
  }
}

// Every time it writes one line; the 1st, 10th, 100th time and so on it also says what to do.
void HyxOptimiseContinuityImpl::WarnOfMissingConfiguration() const {
  // One count for all optimisers and threads. The value of the increment itself is kept below, so
  // no two calls get the same number.
  static std::atomic<long long> callCount;
  HyxQelOutput& trace = HyxQelOutput::GetOut();
  trace << " WARNING NO CONFIG Defined for HyxOptimiseContinuityImpl::ApplyConfig";
  if (_UsesWeights) {
    trace << " --> CAUTION: LevelRational is set, as for configuration with QelLevel >= "
          << static_cast<int>(HyxQelVersionLevel_OptimizeContinuity_RationalComputation);
  }
  trace << std::endl;
  const long long call = ++callCount;
  if (!IsPowerOfTen(call)) return;
  trace << "| NO CONFIG Defined for HyxOptimiseContinuityImpl::ApplyConfig (call number " << call << ")" << std::endl
        << "| may be due to previous call without software configuration" << std::endl
        << "| to HyxPrtMakeNurbsCurveClamped/HyxMakeNurbsCurveClamped/HyxClampNurbsCurve" << std::endl
        << "| or HyxPrtMakeNurbsSurfaceClamped/HyxMakeNurbsSurfaceClamped/HyxClampNurbsSurface" << std::endl
        << "| or more generally to the creation of a HyxFrFNurbsMultiForm or HyxFrFNurbsBipar" << std::endl
        << "| without software configuration" << std::endl
        << "| use breakpoint in HyxOptimiseContinuityImpl_NoConfig" << std::endl
        << "| ==> Check and fix your code PLEASE" << std::endl
        << std::endl;
}

int HyxOptimiseContinuityImpl::SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) {
  // The test below looks at the equations and not at the status, so a second call, which the root
  // answers with 2, writes the line again.
  const int status = HyxOptimiseContinuityRoot::SetSupportEquations(x, y, z);
  if (HasSupportEquations())
    HyxQelOutput::GetOut() << " === Qoj - Optimize 2D avec support surfacique !! === " << std::endl;
  return status;
}

// The measure by itself would let points move only as far as the last result has, and that starts with 0.
int HyxOptimiseContinuityImpl::AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                                                const HyxMathVector** normals, const double* tolerances,
                                                const double* angles) {
  if (parameters && !tolerances) {
    // One entry for each point, all with the general tolerance. The member keeps the array alive
    // beyond this call, until the next call without tolerances fills it anew.
    _PointTolerances.assign(parameters->GetNumberOfPoints(), _Options.tolerance);
    tolerances = _PointTolerances.data();
  }
  return HyxOptimiseContinuityRoot::AddMeasurePoints(parameters, places, normals, tolerances, angles);
}

// Answers 0 on success. On any other status it leaves before SetResult, so the client finds no new
// result.
int HyxOptimiseContinuityImpl::RunOptimisation() {
  if (_Options.multiFormFunctionMode) {
    CallMultiFormFunction();
    return 0;
  }
  _Present = CopyOfInput();
  HyxFrFNurbsMultiForm* const reference = _Options.reference;
  // The constructor's measure compares with the original. It must be replaced before the gate is
  // made, because the gate is built on the measure that is there at that time.
  if (reference) CreateMaxDistance(reference);
  _Gate.emplace(MakeGate());
  // Against a reference, the starting form may itself be some distance away, so the gate has to
  // admit it before any knot is touched.
  if (reference && _Gate->Admit(*_Present) != 0) return _Gate->GetStatus();
  // The old rules don't ask where a form is too far away. So a look at the knots alone rules out most such curves.
  const bool comparesEqualParameters = _Options.slidingMode == 0 && !reference && !HasSupportEquations();
  if (FollowsOldRules() && comparesEqualParameters && _InputMultiForm && _InputMultiForm->GetNumberOfForms() == 1)
    _Measure->SetChangedKnotNumbers(0, nullptr);
  // Sets the least multiplicities, the ends and the kept knots, which pre-smoothing reads when it
  // picks its knots.
  StartDirections();
  PreSmooth();
  int status;
  if (IsSlidingTested()) {
    status = ReduceWhileSliding();
  } else {
    status = RemoveKnots();
    // Only here, since ReduceWhileSliding measures with gates of its own and sets the deformation
    // itself.
    _Deformation = _Gate->GetDeformation();
  }
  if (status != 0) return status;
  SetResult(std::move(*_Present));
  return 0;
}

// Does nothing for a surface. Curves have one direction, so only the first list of knots to keep
// counts.
void HyxOptimiseContinuityImpl::CallMultiFormFunction() {
  if (!_InputMultiForm) return;
  const std::vector<int>& toKeep = _Options.knotsToKeep[0];
  constexpr int highestMode = 2;
  // The mode is limited to 0 to 2 before the offset is added: 7 counts as 2, and -3 as 0.
  const int mode = std::clamp(*_Options.multiFormFunctionMode, 0, highestMode) + HyxOptimiserRecording::unrecorded;
  const double ratio = _InputMultiForm->OptimiseContinuities(_Options.tolerance, _Options.objectiveContinuity,
                                                             static_cast<int>(toKeep.size()), toKeep.data(), mode);
  // The function answers a share of the tolerance, and the deformation is a distance: 0.4 at a
  // tolerance of 0.01 becomes 0.004.
  _Deformation = ratio == 0 ? 0 : ratio * _Options.tolerance;
}

void HyxOptimiseContinuityImpl::StartDirections() {
  bool isPeriodic = false;
  for (int d = 0; d < _Present->CountDirections(); ++d) {
    HyxThinnedForm::Direction& direction = _Present->directions[d];
    const HyxKnotVector& knots = _Present->KnotsAlong(d);
    const int least = _Options.keepsSegmentation ? 1 : 0;
    // A knot of multiplicity m in degree p has continuity p - m, so degree 5 and objective 2 leave
    // 3 copies. An objective at or above the degree would leave none, unless segmentation is kept,
    // which holds 1. An objective of -1 sets no limit.
    direction.leastMultiplicity =
        _Options.objectiveContinuity == -1 ? 0 : std::max(knots.GetDegree() - _Options.objectiveContinuity, least);
    direction.ends = _Options.ends[d];
    direction.way = FirstWayAlong(d);
    _Present->Keep(_Options.knotsToKeep[d], d);
    isPeriodic |= knots.IsPeriodic() != 0;
  }
  if (isPeriodic) HyxQelOutput::GetOut() << "@@@@ HyxOptimiseContinuityImpl with periodic KnotVector !! " << std::endl;
}

// Chooses how the form is changed first along this direction. Without imposed ends, only surfaces
// in a range of levels are reduced; the lower level belongs to the range and the upper one does
// not.
HyxThinnedForm::Way HyxOptimiseContinuityImpl::FirstWayAlong(int d) const {
  const HyxEndOrders& ends = _Options.ends[d];
  if (!ends.isImposed) {
    // Reducing moves the borders, so a closed surface would open.
    const bool reduces = _InputBipar && _Level >= HyxQelVersionLevel_OptimiseContinuity_ReduceNotChange &&
                         _Level < HyxQelVersionLevel_OptimiseContinuity_KeepBorders;
    return reduces ? HyxThinnedForm::Reducing : HyxThinnedForm::Changing;
  }
  // Orders 0 and 0 need no special way, and neither does a periodic direction. Orders 1 and 0 on
  // an open one give ChangingBetweenEnds, unless the old rules hold.
  const bool keepsDerivatives = ends.left + ends.right > 0 && !_Present->KnotsAlong(d).IsPeriodic();
  return keepsDerivatives && !FollowsOldRules() ? HyxThinnedForm::ChangingBetweenEnds : HyxThinnedForm::Changing;
}

int HyxOptimiseContinuityImpl::RemoveKnots() {
  if (!FollowsOldRules()) return _Present->Thin(*_Gate, _UsesWeights);
  // A setting other than 0 overrides the level: -1 adds up all, 1 only neighbours. At 0 the level
  // of the configuration decides.
  const int chosen = HyxSettings::Get().HyxOptimise_Level;
  const bool addsUpAll = chosen != 0 ? chosen < 1 : _Level < HyxQelVersionLevel_OptimizeContinuity_LocalEstimator;
  const HyxBatchThinning::Sum sum = addsUpAll ? HyxBatchThinning::OfAll : HyxBatchThinning::OfNeighbours;
  return HyxBatchThinning(*_Present, *_Gate, sum, _UsesWeights).Run();
}

// Pre-smoothing.

void HyxOptimiseContinuityImpl::PreSmooth() {
  const int neededLevel = _InputBipar ? HyxQelVersionLevel_OptimiseContinuity_PreSmoothBipar
                                      : HyxQelVersionLevel_OptimiseContinuity_PreSmoothMF;
  // An objective of -1 names no continuity from which a multiplicity for the new knots could be
  // derived.
  if (_Level < neededLevel || _Options.objectiveContinuity < 0) return;

  // All work is done on a copy, so an error or a refusal by the gate leaves _Present as it was.
  HyxThinnedForm smoothed(*_Present);
  bool isSmoothed = false;
  HyxError* error = HyxErrorRaisedBy([&] {
    for (int d = 0; d < smoothed.CountDirections(); ++d) isSmoothed |= SmoothAlong(d, smoothed);
  });
  // A failure here doesn't end the run. The error is flushed, and removal starts from the
  // unsmoothed form.
  const bool hasFailed = error != nullptr;
  HyxError::Flush(error);
  if (!hasFailed && isSmoothed && _Gate->Accepts(smoothed)) _Present = std::move(smoothed);
}

// Inner knots with too many copies, but for those that are kept and those that shape the derivatives at imposed ends.
std::vector<int> HyxOptimiseContinuityImpl::FindKnotsToSmooth(int d) const {
  const HyxThinnedForm::Direction& direction = _Present->directions[d];
  const std::vector<int>& multiplicities = direction.left.multiplicities;
  const HyxEndOrders& ends = direction.ends;
  // Ranks 0 and CountInner() + 1 are the end knots, which are never smoothed.
  int first = 1, last = direction.left.CountInner();
  if (ends.isImposed) {
    // Skips knots until more copies than the imposed order have gone by. With order 2 and
    // multiplicities 1, 1, 3 all three are skipped; with 3 at the front only that one is.
    for (int copies = 0; copies <= ends.left && first <= last; ++first) copies += multiplicities[first];
    for (int copies = 0; copies <= ends.right && first <= last; --last) copies += multiplicities[last];
  }
  std::vector<int> ranks;
  for (int rank = first; rank <= last; ++rank)
    if (multiplicities[rank] > direction.leastMultiplicity && !direction.isKept[rank]) ranks.push_back(rank);
  return ranks;
}

// Builds the list of knots that shall be left, with crowded knots replaced by pairs, and then
// brings the form to that list. The form's knots along d must still be those of _Present.
bool HyxOptimiseContinuityImpl::SmoothAlong(int d, HyxThinnedForm& form) const {
  HyxThinnedForm::Direction& direction = form.directions[d];
  const int multiplicity = form.KnotsAlong(d).GetDegree() - _Options.objectiveContinuity;
  const std::vector<int> ranks = FindKnotsToSmooth(d);
  if (multiplicity < 1 || ranks.empty()) return false;

  const HyxTolerance* tolerance = nullptr;
  if (_InputBipar) _InputBipar->GetTolerance(tolerance);
  // The arcs come from the input, while the ranks were found in _Present. They fit together only
  // as long as no knot has been removed, so smoothing has to come before RemoveKnots.
  const HyxKnotSmoother smoother(
      _InputBipar ? HyxFrFNurbsMultiForm(GetSoftwareConfiguration(), _InputBipar, d + 1, HyxRequired(tolerance))
                  : *_InputMultiForm,
      multiplicity, _Options.tolerance, _Options.supportEquations);
  // This refers to the list that is replaced at the end, so the new one is built apart from it.
  const HyxKnotsLeft& before = direction.left;
  HyxKnotsLeft smooth;
  std::vector<bool> isKeptThen;
  const auto add = [&](double knot, int copies, bool isKept) {
    smooth.knots.push_back(knot);
    smooth.multiplicities.push_back(copies);
    isKeptThen.push_back(isKept);
  };
  std::vector<double> newKnots;
  for (int rank = 0; rank < std::ssize(before.knots); ++rank) {
    const double knot = before.knots[rank];
    // The search needs ascending ranks, as FindKnotsToSmooth delivers them. Knots that are not
    // among them are copied unchanged, the ends included.
    const std::optional<double> width =
        std::ranges::binary_search(ranks, rank) ? smoother.FindHalfWidth(rank) : std::nullopt;
    if (!width) {
      add(knot, before.multiplicities[rank], direction.isKept[rank]);
    } else if (*width == 0) {
      add(knot, multiplicity, false);
    } else {
      // A knot at 0.5 with width 0.1 becomes 0.4 and 0.6. As a width is at most a third of the
      // shorter arc, pairs of neighbouring knots don't cross: knots at 0.5 and 0.8 reach at most
      // 0.6 and 0.7. The list stays ascending.
      for (const double beside : {knot - *width, knot + *width}) {
        add(beside, multiplicity, false);
        newKnots.push_back(beside);
      }
    }
  }
  // Without new knots the removal does as well by itself.
  if (newKnots.empty()) return false;
  // Insertion comes first, because the reduction can only leave knots that the form already has.
  // It then takes out the old knots, which the list no longer names.
  form.InsertKnots(newKnots, multiplicity, d);
  form.ReduceKnots(smooth, d);
  direction.left = std::move(smooth);
  direction.isKept = std::move(isKeptThen);
  return true;
}
