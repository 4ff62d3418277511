#pragma once
#include "HyxPointOnCurve.h"

// A point on an edge curve, which may also carry its position on some of the curves that make up the edge curve. The
// inherited GetCurve and GetParam answer the edge curve and the position on that. All its positions keep their global
// parameters when the curves change, as those of a HyxPointOnCurve do. A copy that a manager puts on another edge curve
// keeps only positions on curves that this one contains.
class HyxPointOnEdgeCurve : public HyxPointOnCurve {
  HyxDeclareInterface(HyxPointOnEdgeCurve, HyxPointOnCurve)
  using HyxPointOnCurve::GetParam;

  virtual HyxEdgeCurve* GetEdgeCurve() const = 0;
  // The number of curves on which it carries a position. With 0, only its position on the edge curve counts.
  virtual int GetNumberOfCurves() const = 0;
  // One of the curves on which it carries a position, and that position. The index counts from 0; one out of range
  // raises HyxTalvexInputError::InvalidInputValueBeetweenI.
  virtual void GetCurveAndParam(int index, HyxCurve*&, HyxCrvParam&) const = 0;
  // Its position on the given curve, which is the edge curve or one that this contains. Where it carries none, the
  // answer is what corresponds to its position on the edge curve.
  virtual void GetParam(const HyxCurve*, HyxCrvParam&) const = 0;
  // Adds its position on one more of the curves that the edge curve contains. For the edge curve itself nothing is
  // added. Any other curve raises HyxTalvexInputError::InvalidInputCurveDoesNotBelongToEdgeCurve, and one on which it
  // carries a position already InvalidInputCurveSeveralTimesInEdgeCurve.
  virtual void Add(HyxCurve*, const HyxCrvParam&) = 0;
};
