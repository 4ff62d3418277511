#pragma once
#include "HyxMathPoint.h"
#include "HyxQelClassPool.h"
#include "HyxQelVirtual.h"

class HyxMathNurbsBipar;
class HyxMathNurbsMultiForm;
class HyxTolerance;

// Tells how smooth a NURBS curve or surface really is at one of its knots, by comparing the derivatives on both sides:
//
//   HyxNurbsInternalContinuity continuity(&form);
//   continuity.SetContinuityParameters(HyxNurbsInternalContinuity::ParametricTests, 2, 0, nullptr, nullptr);
//   continuity.SetIsopareToAnalyse(0, knotIndex);
//   if (continuity.Run() == 0 && continuity.GetC1Continuity() < 0) ... there is a corner
//
// A surface is tested all along the line of the knot, and its weakest point counts. The forms are not owned, and are
// only read. They may change between runs.
class HyxNurbsInternalContinuity : public HyxQelVirtual {
  HyxDeclareClassPool(HyxNurbsInternalContinuity, 5, hyxqelPoolTEMP)

  // A verdict of order 1 or 2. A negative one means a discontinuity.
  enum Verdict {
    NotContinuous = -1,           // or not tested
    NoVerdict = 0,                // no test of this order was called for
    Geometric = 1,                // G1: one tangent line or plane; G2: equal curvature vectors
    GeometricUndetermined = 2,    // the derivatives are too small
    Parametric = 3,               // equal derivatives
    ParametricUndetermined = 4,   // the derivatives are too small
    ByMultiplicity = 5            // the multiplicity of the knot promises it
  };

  enum TestMode {
    MultiplicityOnly = 0,
    GeometricTests = 1,              // G1, then G2
    ParametricTests = 2,             // C1, then C2
    ParametricOrGeometricTests = 3   // C1, then C2; where one fails, G1 or G2
  };

  enum Direction { AcrossU = 1, AcrossV = 2 };   // the knot is one of the knots in U, or in V

  // Null is fatal.
  explicit HyxNurbsInternalContinuity(const HyxMathNurbsBipar*);
  explicit HyxNurbsInternalContinuity(const HyxMathNurbsMultiForm*);
  // A curve in the plane of the parameters of a support: x and y are taken as its u and v, and the curve on the support
  // is tested. The knots of the curve promise nothing then, since the support has knots of its own.
  HyxNurbsInternalContinuity(const HyxMathNurbsMultiForm*, const HyxMathNurbsBipar* support);

  // The mode is a TestMode. The order is 1 if only C1 matters, 2 if C2 does, and 0 to try all tests of the mode. For a
  // curve any other order means 0 too. Along the line of a knot, a surface is tested `samplesPerArc` times from one
  // control point to the next.
  //
  // `c1` holds the largest relative difference of the first derivatives, then the largest angle of two tangents. `c2`
  // holds the largest relative difference of the second derivatives, then that of the curvatures. With null the values
  // stay. A negative one stands for the default: 0.001, half a degree, 1e-6 and 0.001.
  void SetContinuityParameters(int testMode, int targetOrder, int samplesPerArc, const double* c1, const double* c2);
  // The direction is a Direction, and has no meaning for curves. The knots count from 0, each of them once. Where a
  // periodic form closes, its first and its last knot give the same verdicts.
  void SetIsopareToAnalyse(int direction, int knotIndex) {
    _Direction = direction;
    _KnotIndex = knotIndex;
  }
  // Before the first run: makes the tests of derivatives follow the size of the geometry, and lets second derivatives
  // pass if they don't point in opposite directions and neither is small beside the other.
  void SetC1MixteMode() { _IsMixed = true; }
  // Has no effect.
  void ForceWholeComputation() {}

  // Answers 0, or 1 for what can't be tested: several forms or none, a knot that doesn't exist or whose multiplicity is
  // above the degree, a mode out of range, and for a surface also an order, direction or number of samples out of
  // range.
  //
  // The settings firstC2Epsilon and secondC2Epsilon hold over the tolerances of the second derivatives.
  int Run();

  // Both answer a Verdict.
  int GetC1Continuity() const { return _C1; }
  int GetC2Continuity() const { return _C2; }
  // The largest angle, in radians, that the tests for G1 have met between two tangents or two normals, without regard
  // to their sense. It is the largest of all runs. A corner of exactly 90 degrees is not counted.
  double GetOrderOneMaxDeviation() const { return _MaxDeviation; }

private:
  // The derivatives at one side of the knot.
  struct Side {
    HyxMathVector first, second;   // across the knot
    HyxMathVector along;           // along the line of the knot, on a surface
  };
  struct Sides {
    Side before, after;
  };
  struct Verdicts {
    int c1, c2;
  };

  void ComputeContinuityParameters();
  double ApproximateSize() const;
  int MFIsNearlyContinuous();
  int BipareIsNearlyContinuous();
  bool TakeMultiplicity(int degree, int multiplicity);
  bool IsAcceptable() const;

  Sides SidesOfCurve() const;
  Side OnSupport(const Side& inPlane, HyxMathPoint uv, double sense) const;
  Sides SidesOfSurface(double along, int alongArc) const;

  Verdicts Test(const Sides&);
  int C1Test(const Sides&) const;
  int C2Test(const Sides&) const;
  int G1Test(const Sides&);
  int G2Test(const Sides&) const;

  const HyxMathNurbsBipar* _Bipar = nullptr;   // the surface, or the support of the curve
  const HyxMathNurbsMultiForm* _MultiForm = nullptr;
  const HyxTolerance* _Tolerance;

  int _TestMode = MultiplicityOnly;
  int _TargetOrder = 0;
  int _SamplesPerArc = 0;
  int _Direction = 0;
  int _KnotIndex = 0;
  bool _IsMixed = false;
  bool _HasParameters = false;   // the tolerances below are final

  // A negative tolerance stands for its default.
  double _G1Angle = -1, _SmallDerivative = -1, _C1Relative = -1, _G2Relative = -1;
  double _C2Small = -1, _C2Relative = -1;
  double _MixedRatio = -1;

  int _C1 = NoVerdict, _C2 = NoVerdict;
  double _MaxDeviation = 0;
};
