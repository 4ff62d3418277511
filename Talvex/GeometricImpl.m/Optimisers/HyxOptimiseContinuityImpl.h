#pragma once
#include "HyxOptimiseContinuityRoot.h"
#include "HyxThinnedForm.h"

// The general optimiser. It takes copies of knots out, the cheapest first and many at a time, and keeps what stays
// within the tolerance. Before that, a knot with too many copies may make way for two smoother ones beside it.
class HyxOptimiseContinuityImpl : public HyxOptimiseContinuityRoot {
  HyxDeclareClassPool(HyxOptimiseContinuityImpl, 5, hyxqelPoolTEMP)

  HyxOptimiseContinuityImpl(HyxFrFNurbsMultiForm&, double tolerance);
  HyxOptimiseContinuityImpl(HyxFrFNurbsBipar&, double tolerance);

  int SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) override;
  int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                       const HyxMathVector** normals, const double* tolerances, const double* angles) override;
  Type GetType() const override { return General; }
  // The angle by which the borders have turned, if that is checked, and otherwise 0.
  double GetBorderTurn() const { return _Gate ? _Gate->GetBorderTurn() : 0; }

protected:
  int RunOptimisation() override;

private:
  void ApplyConfig();
  void WarnOfMissingConfiguration() const;

  void CallMultiFormFunction();
  void StartDirections();
  HyxThinnedForm::Way FirstWayAlong(int direction) const;
  int RemoveKnots();

  // Does nothing if the result would not be accepted.
  void PreSmooth();
  std::vector<int> FindKnotsToSmooth(int direction) const;
  // Answers whether the form has changed. It then starts anew from its new knots.
  bool SmoothAlong(int direction, HyxThinnedForm&) const;

  bool IsSlidingTested() const;
  int ReduceWhileSliding();

  std::vector<double> _PointTolerances;   // of measure points that came without
  int _Level = 0;                         // that of the configuration
  bool _UsesWeights = true;

  std::optional<HyxDeformationGate> _Gate;
  std::optional<HyxThinnedForm> _Present;   // what the trials that were accepted have made of the original
};
