// The creators of optimisers.
#include "HyxOptimiseContinuity.h"
#include "../Forms/HyxRefuseInput.h"
#include "HyxForceOptimiseContinuityImpl.h"
#include "HyxOptimiseContinuityImpl.h"
#include "HyxOptimiseContinuityVd11.h"
#include "HyxSettings.h"

namespace {

constexpr double forcing = -1;   // the tolerance that asks for the forced optimiser
constexpr int degreeOfSliding = 5;

// The dereference counts on the refusal not coming back, so callers may use the answer without a
// test of their own.
template <class Form> Form& Checked(Form* form) {
  if (!form) HyxRefuseUnsuited("HyxOptimiseContinuity");
  return *form;
}

HyxOptimiseContinuity* Create(auto& form, double tolerance) {
  if (tolerance == forcing) return new HyxForceOptimiseContinuityImpl(form);
  return new HyxOptimiseContinuityImpl(form, tolerance);
}

bool IsStraight(const HyxKnotVector* knots) {
  return knots && knots->GetNumberOfKnots() == 2 && knots->GetDegree() == 1;
}

}

HyxOptimiseContinuity* CreateBiparOptimiseContinuity(HyxFrFNurbsBipar* surface, double tolerance) {
  return Create(Checked(surface), tolerance);
}

HyxOptimiseContinuity* CreateMultiFormOptimiseContinuity(HyxFrFNurbsMultiForm* curves, double tolerance) {
  return Create(Checked(curves), tolerance);
}

HyxOptimiseContinuity* CreateMultiFormOptimiseContinuity_EmulateMultiFormFunction(HyxFrFNurbsMultiForm* curves,
                                                                                  double tolerance) {
  // The general optimiser is made directly, so a tolerance of -1 has no special meaning here and
  // counts as 1.
  auto* const optimiser = new HyxOptimiseContinuityImpl(Checked(curves), tolerance);
  // With a mode set, the run hands the work to OptimiseContinuities of the curves and returns
  // before it sets a result; only the deformation can be asked for afterwards.
  optimiser->SetMultiFormFunctionMode(0);
  return optimiser;
}

HyxOptimiseContinuity* CreateGlobalBiparOptimiseContinuity(HyxFrFNurbsBipar* surface, double tolerance, int maxDegree) {
  return new HyxOptimiseContinuityVd11(Checked(surface), tolerance, maxDegree);
}

HyxOptimiseContinuity* CreateGlobalMultiFormOptimiseContinuity(HyxFrFNurbsMultiForm* curves, double tolerance,
                                                               int maxDegree) {
  return new HyxOptimiseContinuityVd11(Checked(curves), tolerance, maxDegree);
}

HyxOptimiseContinuity* CreateSlidingBiparOptimiseContinuity(HyxFrFNurbsBipar* surface, int slidingMode,
                                                            double tolerance, int maxDegree) {
  const bool isStraightInU = IsStraight(Checked(surface).GetKnotVectorU());
  const bool isStraightInV = IsStraight(surface->GetKnotVectorV());
  // Sliding needs a direction that is a single arc of degree 1, so that the surface can be treated
  // as curves along the other one.
  if (slidingMode == 0 || !(isStraightInU || isStraightInV))
    return CreateGlobalBiparOptimiseContinuity(surface, tolerance, maxDegree);

  // This is the direction to optimise, across the straight one. If both are straight, V counts as
  // the straight one and U is optimised.
  const int direction = isStraightInV ? 0 : 1;
  const HyxTolerance* model = nullptr;
  surface->GetTolerance(model);
  auto curves = std::make_unique<HyxFrFNurbsMultiForm>(surface->GetSoftwareConfiguration(), surface, direction + 1,
                                                       HyxRequired(model));
  // Fetched now because the move below empties the unique_ptr.
  HyxFrFNurbsMultiForm* const reference = curves.get();
  const bool hasReference = HyxSettings::Get().HyxOptimise_ModifPerfo != 0 && !surface->IsRational();
  // With a reference the degree is 5 and the caller's maxDegree has no effect.
  auto* const optimiser = new HyxOptimiseContinuityVd11(std::move(curves), *surface, direction, tolerance,
                                                        hasReference ? degreeOfSliding : maxDegree);
  if (hasReference) optimiser->SetReferenceMultiForm(reference);
  return optimiser;
}
