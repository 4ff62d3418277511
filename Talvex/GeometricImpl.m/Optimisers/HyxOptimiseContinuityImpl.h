#pragma once
#include "HyxOptimiseContinuityRoot.h"

// The general optimiser. It takes copies of knots out, the cheapest first and many at a time, and keeps what stays
// within the tolerance. Before that, a knot with too many copies may make way for two smoother ones beside it.
class HyxOptimiseContinuityImpl : public HyxOptimiseContinuityRoot {
  HyxDeclareClassPool(HyxOptimiseContinuityImpl, 5, hyxqelPoolTEMP)

  HyxOptimiseContinuityImpl(HyxFrFNurbsMultiForm&, double tolerance);
  HyxOptimiseContinuityImpl(HyxFrFNurbsBipar&, double tolerance);

  int SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) override;
  int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                       const HyxMathVector** normals, const double* tolerances, const double* angles) override;
  double GetDeformationRatio() override { return _Deformation == 0 ? 0 : _Deformation / std::abs(_Tolerance); }
  Type GetType() const override { return General; }

protected:
  int RunOptimisation() override;

private:
  // The knots of one direction. Ranks count from 0 in the knot vector that the removal starts with.
  struct Direction {
    std::vector<int> RanksLeft() const;

    HyxKnotsLeft left;
    std::vector<bool> isKept;
    int objectiveMultiplicity = 0;
    bool isDone = false;
  };
  // A copy of a knot that may go.
  struct Candidate {
    int rank;       // in the Direction
    int position;   // in the present knot vector, from 0
    double weight;
  };
  struct Batch {
    int direction = 0;
    std::vector<int> ranks;
  };
  enum class Outcome { Taken, Dropped, Impossible };

  void ApplyConfig();
  void WarnOfMissingConfiguration() const;

  void StartDirections();

  // Does nothing if the result would not be accepted.
  void PreSmooth();
  std::vector<int> FindKnotsToSmooth(int direction) const;
  // Answers whether the form has changed; the direction then has its new knots.
  bool SmoothAlong(int direction, HyxWorkForm&, Direction&) const;

  bool IsSlidingTested() const;
  int ReduceWhileSliding();

  int RemoveKnots();
  std::vector<Candidate> FindCandidates(int direction) const;
  int CountSparePoints(int direction) const;
  size_t CountBatch(int direction, const std::vector<Candidate>&) const;
  Batch SelectBatch();
  // Answers the status of the measure.
  int Try(const Batch&, Outcome&);
  // Measures a form, and tells whether it may take the place of the present one. Answers the status of the measure.
  int Judge(HyxWorkForm&, bool& isAccepted);

  const double _Tolerance;
  std::vector<double> _PointTolerances;   // of measure points that came without
  int _Level = 0;                         // that of the configuration
  int _OptimiseLevel = 0;                 // from 1 on, only neighbouring knots add up their errors
  bool _UsesWeights = true;

  std::optional<HyxWorkForm> _Present;   // what the trials that were accepted have made of the original
  std::array<Direction, 2> _Directions;
  int _CurrentDirection = 0;
  std::optional<int> _FailedBatchSize;
};
