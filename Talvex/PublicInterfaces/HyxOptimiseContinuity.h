#pragma once
#include "HyxQelVirtual.h"

class HyxFrFNurbsBipar;
class HyxFrFNurbsMultiForm;
class HyxMathFunctionXY;
struct HyxMathPoint;
class HyxMathSetOfPointsND;
struct HyxMathVector;

// Makes NURBS curves or a surface lighter and smoother: removes knots, and copies of knots, as long as the result stays
// within a tolerance of the original.
//
//   std::unique_ptr<HyxOptimiseContinuity> optimiser(CreateMultiFormOptimiseContinuity(&curves, 0.001));
//   optimiser->Run();
//   std::unique_ptr<HyxFrFNurbsMultiForm> lighter(optimiser->GetResultMultiForm());
//
// Set the options first, then run it once. The original stays as it is. Everything that an optimiser is given as a
// pointer is not owned, and must outlive the run; arrays of knots are copied.
//
// The configuration of the original chooses the rules. Under the newest ones a closed surface stays closed, while some
// older ones open it a little. Without a configuration the rules are the oldest, and the general optimiser writes a
// warning on the standard trace when it is made.
//
// A direction is 0 for U, which is the only one of curves, or 1 for V. Knots are named by their rank in the knot vector
// of the original, from 0.
class HyxOptimiseContinuity : public HyxQelVirtual {
public:
  // Also refuses results whose first legs at the borders turn by more than this angle, in radians. A negative angle
  // means a quarter of a degree. Surfaces are only checked if they are measured by knot insertion.
  virtual void ActivateG1BoundaryCheck(double angle) = 0;
  // With a flag other than 0 no knot loses its last copy. The general optimiser only sees to that if it also has an
  // objective continuity.
  virtual void SetKeepSegmentation(int flag) = 0;
  // Knots lose no more copies than it takes to reach this many continuous derivatives. With -1, which is the default of
  // the general optimiser, they lose as many as they can. From the newer levels on, a knot that can't lose its copies
  // may make way for two smoother ones beside it, also when the segmentation is kept.
  virtual void SetObjectiveContinuity(int order) = 0;
  // Chooses how finely the result is measured, as HyxNurbsMaxDistance::SetIsoparametricalMaxDistanceComputation takes
  // it.
  virtual void SetDiscretization(int factor, unsigned char deformedArcsOnly) = 0;
  // These knots keep all their copies. The forced optimiser only does that while it keeps the segmentation; otherwise
  // it leaves them no more copies than the objective continuity allows. A negative count, or a missing list, raises
  // HyxTalvexInternalError::ObjectCreationFailed.
  virtual void SetKnotsToKeep(int count, const int* knots, int direction) = 0;
  // The two ends of a direction keep their derivatives up to these orders, from 0 to 2. Any other number raises
  // HyxTalvexInternalError::ObjectCreationFailed. The forced optimiser, and older rules, keep only the end points of
  // rational forms.
  virtual void SetImposedBoundaryContinuity(int left, int right, int direction) = 0;
  // With a mode other than 0 points may slide along the original when the result is measured. The measure is then an
  // estimate.
  virtual void SetSlidingMode(int mode) = 0;
  virtual int GetSlidingMode() = 0;

  // Curves of dimension 2 may lie on a surface, with x and y as its u and v. Distances and angles are then measured in
  // space, and distances are estimates. If there are coordinates already, these count, and the surface is only
  // recorded.
  virtual void SetSupport(HyxFrFNurbsBipar*) = 0;
  // The description of a recorded run shows this surface too. The run doesn't use it.
  virtual void SetDebugSupport(HyxFrFNurbsBipar*) = 0;
  // Gives the support as its three coordinates. Answers 0; or 2 if there are coordinates already; or 666 for a null
  // function, and if a surface is optimised.
  virtual int SetSupportEquations(HyxMathFunctionXY* x, HyxMathFunctionXY* y, HyxMathFunctionXY* z) = 0;
  // Gives points that a surface must keep, and answers, as HyxNurbsMaxDistance::AddMeasurePoints does. But without
  // tolerances of their own they may move as far as all others. The forced optimiser doesn't keep them.
  virtual int AddMeasurePoints(const HyxMathSetOfPointsND* parameters, const HyxMathPoint** places,
                               const HyxMathVector** normals, const double* tolerances, const double* angles) = 0;
  // Chooses sampling to measure the result, or knot insertion if the mode is 0. Forms with weights are sampled unless
  // it is said otherwise, and all others are measured by knot insertion.
  virtual void SetDiscreetMeasureMode(int mode) = 0;
  // Curves are compared with these instead of the original. If their degree is another one, the measure is an estimate.
  // For a surface it has no effect.
  virtual void SetReferenceMultiForm(HyxFrFNurbsMultiForm*) = 0;

  // Makes the general optimiser of curves call HyxFrFNurbsMultiForm::OptimiseContinuities in this mode instead of its
  // own work. That changes the original itself, and there is no other result.
  virtual void SetMultiFormFunctionMode(int mode) = 0;

  // Names the run. Under the test harness, the name of its record's file contains this text, with "_" for each blank.
  // Null and an empty text leave it without a name.
  virtual void SetName(const char*) = 0;

  // Answers 0 if there is a result, which may be a mere copy. An empty form answers 1. The run is recorded if the
  // setting HyxQelReplay keeps the operators named HyxOptimiseContinuity.
  virtual int Run() = 0;

  // The results are null before the run, and for the kind that was not optimised. They belong to the caller, and
  // outlive the optimiser.
  virtual HyxFrFNurbsBipar* GetResultBipar() = 0;
  virtual HyxFrFNurbsMultiForm* GetResultMultiForm() = 0;
  // The share of the tolerance that was used, or -1 for the forced optimiser, which has none.
  virtual double GetDeformationRatio() = 0;
  // The distance between the result and the original. Without weights, support and sliding it is a bound; otherwise an
  // estimate.
  virtual double GetDeformation() = 0;
};

// Make a new optimiser for a surface or for curves, which the caller deletes. A null form raises
// HyxTalvexInternalError::ObjectCreationFailed.
//
// With a tolerance of exactly -1 it is the forced optimiser: it gives all inner knots the objective continuity, which
// is 2 by default, and drops all but those to keep, unless the segmentation is kept. Then GetDeformation tells what
// that did to the form. Any other negative tolerance counts as its opposite.
HyxOptimiseContinuity* CreateBiparOptimiseContinuity(HyxFrFNurbsBipar*, double tolerance);
HyxOptimiseContinuity* CreateMultiFormOptimiseContinuity(HyxFrFNurbsMultiForm*, double tolerance);
// Makes a new general optimiser, whatever the tolerance, and calls its SetMultiFormFunctionMode with 0.
HyxOptimiseContinuity* CreateMultiFormOptimiseContinuity_EmulateMultiFormFunction(HyxFrFNurbsMultiForm*,
                                                                                  double tolerance);

// Make a new global optimiser, which the caller deletes. It first gives the form the objective continuity, which is 2
// by default, and then removes the knots that the rest of the tolerance allows, unless the segmentation is kept. Where
// a knot can't become smooth enough, it also tries a higher degree, up to `maxDegree`, and keeps what has come nearer
// to the objective. A negative tolerance counts as its opposite, and a null form raises
// HyxTalvexInternalError::ObjectCreationFailed.
//
// It accepts neither measure points nor a measure mode: it writes a complaint on the standard trace, and answers 1 to
// the points.
HyxOptimiseContinuity* CreateGlobalBiparOptimiseContinuity(HyxFrFNurbsBipar*, double tolerance, int maxDegree);
HyxOptimiseContinuity* CreateGlobalMultiFormOptimiseContinuity(HyxFrFNurbsMultiForm*, double tolerance, int maxDegree);
// With a mode other than 0, and a surface that is a single arc of degree 1 along a direction, the global optimiser
// slides: it works on the curves that run along the other direction, in sliding mode. Only the options of that
// direction count, or those of direction 0 where it was given none. The highest degree is then 5, unless the surface is
// rational. The result is a surface again; but if there was nothing to do, it is a copy of the curves.
HyxOptimiseContinuity* CreateSlidingBiparOptimiseContinuity(HyxFrFNurbsBipar*, int slidingMode, double tolerance,
                                                            int maxDegree);
