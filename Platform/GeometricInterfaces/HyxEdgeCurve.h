#pragma once
#include "HyxCurve.h"

class HyxMapX;

// One edge made of several curves: p-curves, space curves and nested edge curves.
class HyxEdgeCurve : public HyxCurve {
  HyxDeclareInterface(HyxEdgeCurve, HyxCurve)

  virtual HyxCurve* Next(const HyxCurve* previous) const = 0;        // null starts, null ends
  virtual short GetRelativeOrientation(const HyxCurve*) const = 0;   // +1 or -1 for one of its curves, else 0
  // the one that it takes as its own, maybe an edge curve; null = a broken edge curve
  virtual HyxCurve* GetRefCurve() const = 0;
  // kept for one of its curves, or null; stays the edge curve's
  virtual HyxMapX* GetMapping(const HyxCurve*) const = 0;
  virtual double GetMaxGap() const = 0;   // the gap that it has recorded

  // The position on `target` that corresponds to `from` on `source`; each of the two is one of its curves or the edge
  // curve itself.
  virtual void GetEquivalentParam(const HyxCrvParam& from, const HyxCurve* source, const HyxCurve* target,
                                  HyxCrvParam& to, short refine = 1) const = 0;

  // w2 = m(w1) over [t0, t1], its ends going to q0 and q1, with first and second derivatives; the caller's. Null = not
  // available: asked with flag 1, then with 0.
  virtual HyxMathFunctionX* CreateParamMap(const HyxPCurve* from, const HyxPCurve* to, double t0, double t1, double q0,
                                           double q1, int flag) const = 0;
};
