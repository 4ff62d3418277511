#pragma once
#include "HyxNurbsMaxMinDistance.h"
#include <array>
#include <atomic>

// Measures how far a deformed form lies from an initial one of the same kind, over the same range of parameters. One
// measure serves many deformed forms, one after the other:
//
//   HyxNurbsMaxDistance measure(&initial, 1);
//   measure.SetIsoparametricalMaxDistanceComputation(&deformed, 5, 0, 0);
//   if (measure.Run() == 0 && measure.GetMaxDistance() <= tolerance) accept(deformed);
//
// There are three ways to compare points:
// - Knot insertion refines both forms to common knots, and takes the largest distance between their control points.
//   Without weights and without a support that is a BOUND: no two points are farther apart. Cut into more pieces, the
//   forms give a tighter one.
// - Sampling takes the largest distance between points at the same parameters. All arcs of the initial form get equally
//   many of them, at least two, however short they are. The forms may be farther apart in between.
// - The sliding measure lets points slide along the forms. HyxNurbsMaxMinDistance tells how.
//
// The forms, the support and whatever is given as an array or a function are not owned, and must outlive the runs. A
// null form is fatal where it is needed.
class HyxNurbsMaxDistance : public HyxQelVirtual {
  HyxDeclareClassPool(HyxNurbsMaxDistance, 5, hyxqelPoolTEMP)

  // With a mode other than 0 the forms are compared by knot insertion, else by sampling. For a null bipar each run
  // answers 1.
  HyxNurbsMaxDistance(HyxFrFNurbsBipar* initial, int knotInsertionMode);
  // Null is fatal.
  HyxNurbsMaxDistance(HyxFrFNurbsMultiForm* initial, int knotInsertionMode);

  // Choose the deformed form. `factor` is the number of pieces into which knot insertion cuts an arc, or the number of
  // samples for each control point, in each direction. It is taken as 1 at least, and as no more than keeps the refined
  // forms within the size of a knot vector. With `deformedArcsOnly` knot insertion cuts only the arcs near a knot that
  // the deformed form lacks, and the sliding measure of bipars looks at no others: it sees no points that have moved
  // elsewhere.
  //
  // The initial form is refined or sampled only once, with the factor and for the knots of the first deformed form that
  // can be measured. With `resetInitial` the next run does so anew. That is needed when the initial form has changed,
  // and when a later deformed form has knots that neither the initial nor the first one has.
  void SetIsoparametricalMaxDistanceComputation(HyxFrFNurbsBipar* deformed, int factor, unsigned char deformedArcsOnly,
                                                unsigned char resetInitial);
  void SetIsoparametricalMaxDistanceComputation(HyxFrFNurbsMultiForm* deformed, int factor,
                                                unsigned char deformedArcsOnly, unsigned char resetInitial);

  // Chooses sampling, or knot insertion if the mode is 0.
  void SetDiscreetMeasureMode(int discreet) { _KnotInsertionMode = discreet == 0; }
  // Chooses the sliding measure over both others, or them again if the mode is 0. It compares a bipar in continuous
  // mode, and has the factor of SetIsoparametricalMaxDistanceComputation.
  void SetSlidingConvergenceMode(int mode) { _SlidingConvergenceMode = mode != 0; }

  // With `exactMax` 0 a run may stop at the first distance above the maximum. It then gives that distance, which is no
  // bound. Sampling never stops, unless it has measure points. The sliding measure of bipars takes samples within a
  // tenth of the maximum as near enough, and doesn't let them slide.
  void SetMaximumDeviation(double maximum, unsigned char exactMax) {
    _MaximumDeviation = maximum;
    _ExactMax = exactMax;
  }

  // A multi-form of dimension 2 may lie on a support: x and y are then the u and v of the support, and distances and
  // angles are measured in space. For other forms a support is ignored. The support of the first run stays for good.
  void SetSupport(HyxFrFNurbsBipar*);
  // Gives the support as its three coordinates. Answers 0; or 1 for a null function and for other forms; or 2, if there
  // are coordinates already.
  int SetSupportEquations(const HyxMathFunctionXY* x, const HyxMathFunctionXY* y, const HyxMathFunctionXY* z);

  // Gives points that a deformed bipar must keep. Each has its u and v, and a place or a normal or both; the array of
  // places or that of normals may be null, or have null entries. A point passes if the surface lies there within the
  // point's tolerance, and its normal within the point's angle, in radians, whatever its sense. Without an array of
  // tolerances, that is the distance found by the last run, and half a degree.
  //
  // Answers 0. If a point has failed in the last run, it answers 1 instead, and forgets the points.
  int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                       const HyxMathVector** normals, const double* tolerances, const double* angles);

  // The next runs find GetG1Deviation too.
  void ActivateG1BoundaryCheck() { _G1Check = true; }

  // Says that knots of a multi-form were changed, which must have a single form then. If a run may stop early, it first
  // compares the points at the knots of the initial form. The numbers of the changed knots have no effect.
  void SetChangedKnotNumbers(int /*count*/, int* /*numbers*/) { _ChangedKnots = true; }

  // Answers 0, or 1 for what can't be measured:
  // - a form without knots, and multi-forms with different numbers of forms;
  // - for knot insertion, different ranges of parameters, different degrees, and deformed forms with other knots than
  //   the common ones;
  // - a distance that is not a number;
  // - several forms with changed knots;
  // - measure points that are not pairs or have nothing to keep;
  // - the border of an initial bipar that has no tolerance.
  //
  // From the level HyxQelVersionLevel_HyxNurbsMaxDistance_AllowExtraKnotsAndDeg on, the deformed form may have knots
  // that the initial one lacks. The bipar of lower degree is then RAISED to the degree of the other: the caller's own,
  // not a copy.
  int Run();

  // The distance found by the last run that has measured one. If a measure point fails, no distance is measured.
  double GetMaxDistance() const { return _MaxDistance; }
  // The largest angle, in radians, by which the deformed form leaves its border in another direction than the initial
  // one, or -1 if there is none. For a surface only knot insertion finds it.
  double GetG1Deviation() const { return _G1Deviation; }
  // Whether all measure points have passed in the last run.
  int GetStatusOnSpecificsMeasurePoints() const { return _SpecificStatus; }

  // Gives what HyxNurbsMaxMinDistance::GetBrokenTol does for the last sliding measure. The arrays are valid until the
  // next run. Without such a measure both arguments stay.
  void GetBrokenTol(unsigned char*& u, unsigned char*& v) {
    if (_SlidingMeasure) _SlidingMeasure->GetBrokenTol(u, v);
  }

  // How many measures the process has made. Copies don't count.
  static std::atomic<int> _Ref;

private:
  struct Refined;   // an initial form as knot insertion compares it
  struct Samples;   // points at even parameters

  // The distances between corresponding points, which stand row after row.
  struct Comparison {
    // Answers whether to go on: not after a distance that is no number, nor, if it may stop, above the maximum.
    bool Add(std::span<const HyxMathPoint> initial, std::span<const HyxMathPoint> deformed);
    void MarkFar(std::span<const HyxMathPoint> initial, std::span<const HyxMathPoint> deformed);

    double maximumSquare;
    bool mayStop;
    size_t rowSize;
    double largestSquare = 0;
    size_t count = 0;
    std::vector<bool> farRows{}, farColumns{};   // those with a distance above the maximum
  };

  struct MeasurePoints {
    const HyxMathSetOfPointsND* parameters = nullptr;
    const HyxMathPoint** places = nullptr;
    const HyxMathVector** normals = nullptr;
    const double *tolerances = nullptr, *angles = nullptr;
  };

  void TakeOptions(int factor, bool deformedArcsOnly, bool resetInitial);
  void ForgetInitial();
  void TakeSupport();
  // Puts the points of a multi-form on its support, if there is one.
  void MoveToSupport(std::vector<HyxMathPoint>&) const;
  bool CapDiscretizationFactor();
  int CompareAtKnots(bool& isBroken);
  void ElevateToSameDegree();
  Comparison StartComparison(bool mayStop, size_t rowSize) const;
  // Answers 1 if a distance is not a number.
  int TakeMaxDistance(const Comparison&);
  // Answers 1 also if the numbers of points differ.
  int TakeMaxDistance(std::span<const HyxMathPoint> initial, std::span<const HyxMathPoint> deformed, bool mayStop);
  void TakeFarPlaces(int direction, const std::vector<bool>& isFar, const std::vector<double>& places);

  int ComputeKnotInsertionMaxDistance();
  int ComputeIsoparametricalMaxDistance();
  int TakeSamples(const std::vector<HyxMathPoint>& deformed, bool mayStop);
  int ComputeSlidingMaxDistance();
  int ComputeSpecificMeasures();
  bool Passes(const HyxMathNurbsBipar&, int measurePoint) const;

  // The angle between the first legs of two control polygons at a border, or -1 if a leg is too short.
  double BorderAngle(const HyxMathVector& initialLeg, const HyxMathVector& deformedLeg) const;
  // The first leg at the border of a curve, as a direction in space if the curve lies on a support.
  HyxMathVector BorderLeg(const HyxMathPoint* border, ptrdiff_t step) const;
  void ComputeG1CrvBoundaryDeviation();
  void ComputeG1SurBoundaryDeviation(const std::vector<HyxMathPoint>& deformed);

  bool IsInPlane() const { return _InitialMultiForm && _InitialMultiForm->GetDimension() == 2; }
  bool HasLevel(int level) const { return _Level >= level; }

  HyxFrFNurbsBipar *_InitialBipar = nullptr, *_DeformedBipar = nullptr;
  HyxFrFNurbsMultiForm *_InitialMultiForm = nullptr, *_DeformedMultiForm = nullptr;
  const HyxTolerance* _Tolerance = &HyxGetDefaultTolerance();   // null for a bipar that has none
  int _Level = 0;                                               // that of the initial form's configuration

  bool _KnotInsertionMode, _SlidingConvergenceMode = false;
  bool _DeformedArcsOnly = false;
  int _DiscretizationFactor = 1;
  double _MaximumDeviation = -1;
  bool _ExactMax = true;
  bool _ChangedKnots = false;
  bool _G1Check = false;
  MeasurePoints _MeasurePoints;

  const HyxFrFNurbsBipar* _Support = nullptr;
  std::shared_ptr<const HyxMathFunctionXY> _SupportX, _SupportY, _SupportZ;   // not owned if a client gave them

  // The initial form, once a run has prepared it. Copies of a measure share it, since it never changes.
  std::shared_ptr<const Refined> _Refined;
  std::shared_ptr<const Samples> _Samples;
  std::optional<HyxNurbsMaxMinDistance> _SlidingMeasure;   // the last one

  // Where the last run has found points farther apart than the maximum, along u and along v. They are complete if the
  // run couldn't stop there. The sliding measure doesn't tell.
  friend class HyxDeformationGate;
  std::array<std::vector<double>, 2> _FarPlaces;

  double _MaxDistance = 0, _G1Deviation = -1;
  int _SpecificStatus = 1;
};
