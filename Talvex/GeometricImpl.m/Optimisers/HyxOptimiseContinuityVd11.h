#pragma once
#include "HyxOptimiseContinuityRoot.h"

// The global optimiser. It first reaches the objective continuity, with a higher degree if that helps, and then removes
// the knots that the rest of the tolerance allows. Each step is a run of the general optimiser.
//
// It can also slide: a surface that is straight along one direction is optimised as the curves that run along the
// other.
class HyxOptimiseContinuityVd11 : public HyxOptimiseContinuityRoot {
  HyxDeclareClassPool(HyxOptimiseContinuityVd11, 5, hyxqelPoolTEMP)

  HyxOptimiseContinuityVd11(HyxFrFNurbsMultiForm&, double tolerance, int maxDegree);
  HyxOptimiseContinuityVd11(HyxFrFNurbsBipar&, double tolerance, int maxDegree);
  // Slides with the curves of a surface that run along this direction, 0 for U or 1 for V.
  HyxOptimiseContinuityVd11(std::unique_ptr<HyxFrFNurbsMultiForm> curves, HyxFrFNurbsBipar&, int direction,
                            double tolerance, int maxDegree);

  // Whether this one was made to slide, whatever mode was set since.
  int GetSlidingMode() override { return _Surface != nullptr; }
  // The runs within have measures of their own. So these two complain on the standard trace, and the points are refused
  // with 1.
  int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                       const HyxMathVector** normals, const double* tolerances, const double* angles) override;
  void SetDiscreetMeasureMode(int mode) override;
  Type GetType() const override { return Global; }
  HyxOptimiserInput GetInput() const override;

protected:
  int RunOptimisation() override;

private:
  enum class Goal { ReachObjective, RemoveKnots };
  struct Step {
    HyxWorkForm form;
    double deformation = 0, borderTurn = 0;   // since the original
  };

  void Aim(int maxDegree);
  bool HasOnlyCorners() const;
  // Answers 1 once the objective is met everywhere, and the more the worse.
  double ScoreOf(const HyxWorkForm&) const;

  // These two go on from a step, and answer 0 or the status of a run that has failed.
  int RaiseContinuity(Step&) const;
  int RunGeneralOptimiser(Goal, Step&) const;
  // What the general optimiser is asked to do from there.
  HyxOptimiserOptions OptionsFor(Goal, const Step&) const;
  // Raises the degree of the original in the directions where another form has rough knots. Answers whether any could
  // be raised.
  bool RaiseDegree(HyxWorkForm& original, const HyxWorkForm& other) const;

  // Only a sliding run has these. The curves stand for the surface, and run along this direction of it.
  const std::unique_ptr<HyxFrFNurbsMultiForm> _Curves;
  HyxFrFNurbsBipar* const _Surface = nullptr;
  const int _Direction = 0;
};
