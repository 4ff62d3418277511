#pragma once

class HyxCrvLimits;
class HyxCrvParam;
class HyxCurve;
class HyxSoftwareConfiguration;

// Finds the places of a curve where it stops being smooth, and measures by how much it jumps there:
//
//   const std::unique_ptr<HyxCrvContAnalysis> analysis(
//       HyxCreateCrvContAnalysis(configuration, curve, curve->GetLimits()));
//   analysis->SetMaxOrder(1);
//   analysis->ActivateJumpMeasure();
//   if (analysis->Run() == 0 && analysis->GetNumberOfDiscontinuities() > 0) ... there are corners
//
// The order of a discontinuity is that of the lowest derivative that may jump: 0 for the point itself, 1 at a corner, 2
// where the curvature jumps. The places come from knots and definitions, not from samples. So a jump may turn out to be
// 0 where the curve is smoother than its knots promise. The simple knots of a cubic HyxSplineCurve, and of every cubic
// curve in (u, v), are given the order 2.
//
// A curve on a surface also stops being smooth where it crosses a line at which the surface does. On a surface that is
// closed without being periodic, neither the seam nor the lines beyond it are found.
//
// Set what you need, run it, and read the results. The analysis refers to the curve, which must live as long. The ends
// of the limits are no discontinuities. So the seam of a periodic curve counts only within limits that go beyond it.
class HyxCrvContAnalysis {
public:
  virtual ~HyxCrvContAnalysis() = default;

  // The highest order that is looked for: 3 unless it is set. A negative one is ignored.
  virtual void SetMaxOrder(int order) = 0;
  // For a curve on a surface: has the curve in (u, v) analysed, without regard to the surface, and answers 1. For any
  // other curve it answers 0 and changes nothing.
  virtual int SetParameterSpaceMode() = 0;
  // Has Run measure the jumps.
  virtual void ActivateJumpMeasure() = 0;
  // Of two places closer together than this gap, in parameters, only the one of the higher order is kept. So a corner
  // can hide behind a harmless knot. The gap is the AbsoluteEpsilon of the curve's tolerance unless it is set.
  virtual void SetMergeGap(double gap) = 0;
  // Lets an offset count as smooth as its base, instead of one order less.
  virtual void KeepDerivedOrders() = 0;

  // Answers 0, or 1 when the places can't be found. Then there are no results. That is so for limits that are empty or
  // no numbers, and for the kinds that HyxContinuityQuery doesn't support.
  virtual int Run() = 0;

  // The jump is the length of the difference between the derivatives on both sides; in (u, v) mode, of those of (u, v).
  // It is -1 if it wasn't measured, 0 for an order that is negative or above 3, and infinite where the curve gives no
  // numbers.
  //
  // GetLowestDiscontinuity gives the worst place: of the lowest order, and there of the largest jump. When there is
  // none, `order` becomes 1000 and the rest stays as it was.
  virtual void GetLowestDiscontinuity(int& order, HyxCrvParam& where, double& jump) const = 0;
  virtual int GetNumberOfDiscontinuities() const = 0;
  // They are sorted along the curve. The index counts from 0, and one that doesn't exist is fatal.
  virtual void GetDiscontinuity(int index, int& order, HyxCrvParam& where, double& jump) const = 0;

protected:
  HyxCrvContAnalysis() = default;
};

// The caller deletes the analysis. A null curve is fatal. The configuration is not used, and may be null.
HyxCrvContAnalysis* HyxCreateCrvContAnalysis(HyxSoftwareConfiguration*, const HyxCurve*, const HyxCrvLimits&);
