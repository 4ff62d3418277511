#pragma once
#include "HyxCurve.h"

class HyxMapX;

// The geometry of one edge, described by several curves at once: p-curves on the surfaces that meet there, curves in
// space, and other edge curves, which are then *nested*. The curves may lie a little apart.
//
// One of them is the reference curve. As a curve, the edge curve is that one, with the same parameter and arcs. Its
// maximal limits are the stretch of that curve to which all the others correspond. Its limits are its own: setting them
// trims none of its curves, and trimming one of those leaves the edge curve as it is. When one of its curves is
// redefined, the positions that correspond stay the same parameters, as far as there is still a curve. The gap then
// shows how well they fit.
class HyxEdgeCurve : public HyxCurve {
  HyxDeclareInterface(HyxEdgeCurve, HyxCurve)

  // Goes through its curves, each once, from the reference curve on. Null asks for the first one, and the answer behind
  // the last one is null.
  virtual HyxCurve* Next(const HyxCurve* previous) const = 0;
  // Answers 1 for one of its curves that runs the same way as the edge curve, -1 for one that runs against it, and 0
  // for a curve that is none of its own.
  virtual short GetRelativeOrientation(const HyxCurve*) const = 0;
  // The curve that it takes as its own, which may be an edge curve again. Only a broken edge curve answers null.
  virtual HyxCurve* GetRefCurve() const = 0;
  // The mapping that leads from the reference curve to one of its other curves. For the reference curve it is a mapping
  // without a second curve, and for a curve that is none of its own null. The mapping stays the edge curve's, and lives
  // as long as that. Only a move in place that changes the kind of the mapping puts another one there: when it shifts
  // the parameter of one curve alone, parameters that were equal become linear.
  virtual HyxMapX* GetMapping(const HyxCurve*) const = 0;
  // The largest gap between its curves, as it was recorded; it is not measured anew.
  virtual double GetMaxGap() const = 0;

  // Finds the position `to` on `target` that corresponds to the position `from` on `source`. Each of the two curves is
  // one of its own, one of a nested edge curve, or the edge curve itself. Any other one raises
  // HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve. With `refine`, a position that is found by
  // interpolation is then improved on the curves themselves.
  virtual void GetEquivalentParam(const HyxCrvParam& from, const HyxCurve* source, const HyxCurve* target,
                                  HyxCrvParam& to, short refine = 1) const = 0;

  // Makes the function, with first and second derivatives, that leads from a parameter of the p-curve `from` to the
  // corresponding one of `to`. The caller owns it. The answer is null when no such function is available.
  //
  // With `flag` 1, it takes `fromStart` to `toStart` and `fromEnd` to `toEnd`. Where the edge curve knows the
  // correspondence only by couples of parameters, it is then a smooth one through a few positions, and may stray
  // between them. With `flag` 0, it finds each position on the curves themselves, but only estimates its derivatives.
  // It takes no heed of the given ends then.
  virtual HyxMathFunctionX* CreateParamMap(const HyxPCurve* from, const HyxPCurve* to, double fromStart, double fromEnd,
                                           double toStart, double toEnd, int flag) const = 0;
};

// Answers the curve if it is an edge curve, and otherwise null. Null is allowed.
inline const HyxEdgeCurve* HyxAsEdgeCurve(const HyxCurve* curve) {
  return curve && curve->IsATypeOf(HyxEdgeCurveType) ? static_cast<const HyxEdgeCurve*>(curve) : nullptr;
}
