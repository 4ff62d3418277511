#pragma once
#include "HyxCurve.h"

class HyxMapX;

// The geometry of one edge, described by several curves at once: p-curves on the surfaces that meet there, curves in
// space, and other edge curves. The factory of this library creates no edge curves: their creators raise an error.
class HyxEdgeCurve : public HyxCurve {
  HyxDeclareInterface(HyxEdgeCurve, HyxCurve)

  // Goes through its curves. Null asks for the first one, and the answer behind the last one is null.
  virtual HyxCurve* Next(const HyxCurve* previous) const = 0;
  // Answers 1 for one of its curves that runs the same way as the edge curve, -1 for one that runs against it, and 0
  // for a curve that is none of its own.
  virtual short GetRelativeOrientation(const HyxCurve*) const = 0;
  // The curve that it takes as its own, which may be an edge curve again. Only a broken edge curve answers null.
  virtual HyxCurve* GetRefCurve() const = 0;
  // The mapping of parameters that it keeps for one of its curves, or null. The mapping stays the edge curve's.
  virtual HyxMapX* GetMapping(const HyxCurve*) const = 0;
  // The largest gap between its curves, as it was recorded; it is not measured anew.
  virtual double GetMaxGap() const = 0;

  // Finds the position `to` on `target` that corresponds to the position `from` on `source`. Each of the two curves is
  // one of its own, or the edge curve itself. With `refine`, a position that is found by interpolation is then improved
  // on the curves themselves.
  virtual void GetEquivalentParam(const HyxCrvParam& from, const HyxCurve* source, const HyxCurve* target,
                                  HyxCrvParam& to, short refine = 1) const = 0;

  // Makes the function, with first and second derivatives, that leads from a parameter of the p-curve `from` to the
  // corresponding one of `to`. It takes `fromStart` to `toStart` and `fromEnd` to `toEnd`. The caller owns it. The
  // answer is null when no such function is available: ask with `flag` 1 first, and then with 0.
  virtual HyxMathFunctionX* CreateParamMap(const HyxPCurve* from, const HyxPCurve* to, double fromStart, double fromEnd,
                                           double toStart, double toEnd, int flag) const = 0;
};
