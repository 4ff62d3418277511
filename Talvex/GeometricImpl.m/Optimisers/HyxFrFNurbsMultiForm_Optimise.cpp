// Curves with fewer knots or a lower degree, within a tolerance.
#include "HyxOptimiseContinuity.h"
#include "HyxOptimiserRecording.h"
#include "HyxQelOutput.h"
#include "HyxSettings.h"
#include "HyxThinnedForm.h"
#include <algorithm>
#include <optional>
#include <string_view>

namespace {

using Curves = HyxFrFNurbsMultiForm;

constexpr int along = 0;          // the only direction of curves
constexpr int piecesPerArc = 5;   // how finely the deformation is measured

enum Method { KnotRemoval = 0, SlidingOptimiser = 1 };   // any higher one means the optimiser as it is

struct Order {
  double tolerance;
  int continuity;
  std::vector<int> toKeep;
};

bool IsRecorded() {
  const char* const keepName = HyxOptimiserRecording::GetKeepName();
  return keepName && std::string_view(keepName) == "HyxOptimiseContinuity";
}

void SetKnotsToKeep(HyxOptimiseContinuity& optimiser, const std::vector<int>& ranks) {
  optimiser.SetKnotsToKeep(static_cast<int>(ranks.size()), ranks.data(), along);
}

// These three answer the share of the tolerance that the curves use, or nothing if a run has failed.

// The optimiser calls OptimiseContinuities again, with a mode that doesn't ask.
std::optional<double> OptimiseAndRecord(Curves& curves, const Order& order, int mode) {
  const std::unique_ptr<HyxOptimiseContinuity> optimiser(
      CreateMultiFormOptimiseContinuity_EmulateMultiFormFunction(&curves, order.tolerance));
  optimiser->SetObjectiveContinuity(order.continuity);
  SetKnotsToKeep(*optimiser, order.toKeep);
  optimiser->SetMultiFormFunctionMode(mode);
  if (optimiser->Run() != 0) return std::nullopt;
  return optimiser->GetDeformationRatio();
}

// Works on a copy, so that the curves stay as they are if a run fails. Deviations of successive
// runs add up at worst, so their sum is held against the tolerance.
std::optional<double> RunOptimisers(Curves& curves, const Order& order, bool slides) {
  const HyxKnotVector& knots = *curves.GetKnotVector();
  Curves present(curves);
  double deformation = 0;
  const auto run = [&](int objective, bool keepsSegmentation, bool isSliding) {
    // If the first run used 0.004 of 0.01, the next one gets 0.006.
    const double rest = std::max(order.tolerance - deformation, 0.0);
    const std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateMultiFormOptimiseContinuity(&present, rest));
    optimiser->SetObjectiveContinuity(objective);
    optimiser->SetKeepSegmentation(keepsSegmentation);
    optimiser->SetSlidingMode(isSliding);
    // The ranks to keep count the knots of the given curves. An earlier run may have changed the
    // knots, so the ranks are carried over to the present vector.
    SetKnotsToKeep(*optimiser, HyxFollowKnots(order.toKeep, knots, *present.GetKnotVector()));
    if (optimiser->Run() != 0) return false;
    const std::unique_ptr<Curves> result(optimiser->GetResultMultiForm());
    present = *result;
    deformation += optimiser->GetDeformation();
    return true;
  };

  constexpr int twiceContinuous = 2, asSmoothAsPossible = -1, degreeOfSliding = 5;
  // A nonzero continuity takes one run that keeps the segmentation. With 0, the first run smooths
  // and the second may give up the segmentation, within what tolerance is left.
  if (order.continuity != 0) {
    if (!run(order.continuity, true, false)) return std::nullopt;
  } else {
    // Cubic curves are raised by 2. A single arc has no inner knot to slide, so it keeps its
    // degree.
    if (slides && knots.GetNumberOfArcs() > 1) present.IncreaseDegree(degreeOfSliding - knots.GetDegree());
    if (!run(twiceContinuous, true, slides) || !run(asSmoothAsPossible, false, false)) return std::nullopt;
  }
  // A higher degree has more control points at each knot. That only pays if the curves have become smoother.
  const int aim = order.continuity != 0 ? order.continuity : twiceContinuous;
  // knots refers into curves, so this comparison has to come before curves are replaced.
  const bool isSmoother = HyxCountRoughKnots(*present.GetKnotVector(), aim) < HyxCountRoughKnots(knots, aim);
  // The 0 means that no tolerance was used, not that a run failed.
  if (!isSmoother && present.GetNumberOfCPs() > curves.GetNumberOfCPs()) return 0;
  curves = present;
  // The test avoids 0 / 0 when the tolerance is 0.
  return deformation == 0 ? 0 : deformation / order.tolerance;
}

double RemoveKnots(Curves& curves, const Order& order) {
  if (order.continuity < 0) return 0;
  HyxThinnedForm thinned{HyxWorkForm(curves)};
  thinned.Keep(order.toKeep, along);
  if (order.continuity > 0) {
    const int degree = curves.GetKnotVector()->GetDegree();
    // Degree 5 with continuity 2 gives a least multiplicity of 3.
    thinned.directions[along].leastMultiplicity = std::max(degree - order.continuity, 0);
  }

  HyxNurbsMaxDistance measure(&curves, !curves.IsRational());
  HyxDeformationGate gate(measure, {.tolerance = order.tolerance, .factor = piecesPerArc, .findsFarPlaces = true});
  thinned.Thin(gate, true);
  // The measure points to curves as the original, so they may be replaced only once the thinning
  // is over.
  curves = *thinned.Curves();
  return gate.GetRatio();
}

}

double HyxFrFNurbsMultiForm::OptimiseContinuities(const double& tolerance, int continuity, int countToKeep,
                                                  const int* knotsToKeep, int mode) {
  RequiredKnotVector();
  if (countToKeep < 0 || (countToKeep > 0 && !knotsToKeep)) Refuse();
  const Order order{std::abs(tolerance), continuity, {knotsToKeep, knotsToKeep + countToKeep}};
  std::optional<double> ratio;
  constexpr int unrecorded = HyxOptimiserRecording::unrecorded;
  // A mode from unrecorded on passes this branch by, which keeps the optimiser's inner call from
  // starting one more optimiser without end.
  if (mode < unrecorded && IsRecorded()) {
    ratio = OptimiseAndRecord(*this, order, mode);
  } else {
    // The higher of mode and setting wins: mode 0 with setting 1 slides. The offset is taken off
    // first, so unrecorded + 1 counts as 1.
    const int method = std::max(mode < unrecorded ? mode : mode - unrecorded, HyxSettings::Get().HyxNewOptimise);
    ratio = method <= KnotRemoval ? RemoveKnots(*this, order) : RunOptimisers(*this, order, method == SlidingOptimiser);
  }
  if (!ratio) Refuse();
  return *ratio;
}

// Tries the degrees upwards from the lowest allowed one and takes the first that passes. Answers a
// distance, not a share of the tolerance as OptimiseContinuities does.
double HyxFrFNurbsMultiForm::OptimiseDegree(const double& tolerance, int lowest) {
  const HyxKnotVector& knots = RequiredKnotVector();
  const int degree = knots.GetDegree();
  int lower = std::max(lowest, knots.GetNumberOfArcs() > 1 ? 3 : 1);
  // To keep its continuity, an inner knot loses a copy for each degree less, and one must remain.
  // Degree 5 with 3 copies can go down to 3. With a single copy lower becomes 5, and the loop
  // below doesn't run.
  for (int rank = 1; rank < knots.GetNumberOfArcs(); ++rank)
    lower = std::max(lower, degree + 1 - knots.Multiplicities()[rank]);

  HyxNurbsMaxDistance measure(this, !IsRational());
  HyxDeformationGate gate(measure, {.tolerance = tolerance, .factor = piecesPerArc});
  for (; lower < degree; ++lower) {
    HyxWorkForm lowered(*this);
    HyxError* error = TrySetDegree(lowered.Curves(), lower, 0, 0);
    const bool hasFailed = error != nullptr;
    HyxError::Flush(error);
    // A degree that can't be set ends the search, and higher ones aren't tried.
    if (hasFailed) return 0;

    // Raising the degree doesn't change the shape, so the raised copy stands in for the lowered
    // one in the measure, with as many control points as the original. The lowered curves are what
    // is kept.
    HyxWorkForm raised(lowered);
    raised.Curves()->SetDegree(degree, 0, 0);
    if (raised.Curves()->GetNumberOfCPs() != GetNumberOfCPs()) {
      HyxQelOutput::GetOut() << " Wrong Number of control points !! " << std::endl;
    } else if (lowered.HasPositiveWeights() && gate.Accepts(raised)) {
      *this = *lowered.Curves();
      return gate.GetDeformation();
    }
  }
  return 0;
}
