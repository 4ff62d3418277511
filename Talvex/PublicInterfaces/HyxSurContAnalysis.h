#pragma once

class HyxSoftwareConfiguration;
class HyxSurface;
class HyxSurLimits;
class HyxSurParam;

// Finds the lines of a surface across which it stops being smooth, and measures by how much it jumps there. It works as
// HyxCrvContAnalysis does, which says what an order is and which places are found.
//
// The lines come in two directions, which are values of HyxIsoParameter. Direction 1 (HyxIsoU) has the lines of fixed
// v, which the curves of fixed u cross. Direction 2 (HyxIsoV) has the lines of fixed u.
class HyxSurContAnalysis {
public:
  virtual ~HyxSurContAnalysis() = default;

  // The highest order that is looked for: 3 unless it is set. A negative one is ignored.
  virtual void SetMaxOrder(int order) = 0;
  // Restricts the search to one direction. 0 (HyxIsoNone), which holds at first, stands for both.
  virtual void SetIsoParameter(int direction) = 0;
  // Has Run measure the jumps of the orders 1 and 2.
  virtual void ActivateJumpMeasure() = 0;
  // Of two lines closer together than this gap, in parameters, only the one of the higher order is kept. So an edge can
  // hide behind a harmless knot. The gap is the AbsoluteEpsilon of the surface's tolerance unless it is set.
  virtual void SetMergeGap(double gap) = 0;
  // Lets an offset count as smooth as its base, instead of one order less.
  virtual void KeepDerivedOrders() = 0;

  // Answers 0, or 1 when the lines can't be found. Then there are no results. That is so for limits that are empty or
  // no numbers, and for the kinds that HyxContinuityQuery doesn't support.
  virtual int Run() = 0;

  // The place of a line is its point halfway between the limits. The jump is the largest of 21 along the line, each the
  // length of the difference between the derivatives across it. It is -1 if it wasn't measured, and infinite where the
  // surface gives no numbers.
  //
  // GetLowestDiscontinuity gives the worst line of a direction: of the lowest order, and there of the largest jump.
  // When there is none, `order` becomes 1000 and the rest stays as it was.
  virtual void GetLowestDiscontinuity(int direction, int& order, HyxSurParam& where, double& jump) const = 0;
  // A direction other than 1 and 2 has none.
  virtual int GetNumberOfDiscontinuities(int direction) const = 0;
  // They are sorted by their parameter. The index counts from 0, and one that doesn't exist is fatal.
  virtual void GetDiscontinuity(int direction, int index, int& order, HyxSurParam& where, double& jump) const = 0;

protected:
  HyxSurContAnalysis() = default;
};

// The caller deletes the analysis. A null surface is fatal. The configuration is not used, and may be null.
HyxSurContAnalysis* HyxCreateSurContAnalysis(HyxSoftwareConfiguration*, const HyxSurface*, const HyxSurLimits&);
