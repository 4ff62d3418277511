#pragma once
#include "HyxOptimiseContinuityRoot.h"

// The forced optimiser. It gives each direction the knots that the objective continuity asks for, whatever that does to
// the form, and tells how far the form has moved.
class HyxForceOptimiseContinuityImpl : public HyxOptimiseContinuityRoot {
  HyxDeclareClassPool(HyxForceOptimiseContinuityImpl, 5, hyxqelPoolTEMP)

  explicit HyxForceOptimiseContinuityImpl(auto& form) : HyxOptimiseContinuityRoot(form, 0) {
    _Options.objectiveContinuity = 2;
  }

  // There is no check: the angle is only stored.
  void ActivateG1BoundaryCheck(double angle) override;
  double GetDeformationRatio() override { return -1; }
  Type GetType() const override { return Forced; }

protected:
  int RunOptimisation() override;

private:
  // Answers nothing if the ranks of the knots to keep aren't those of inner knots in increasing order.
  std::optional<HyxKnotsLeft> FindForcedKnots(const HyxKnotVector&, int direction) const;
};
