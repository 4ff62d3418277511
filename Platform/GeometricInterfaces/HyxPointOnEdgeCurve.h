#pragma once
#include "HyxPointOnCurve.h"

// A point on an edge curve, which may also carry its position on some of the curves that make up the edge curve. The
// inherited GetCurve and GetParam answer the edge curve and the position on that. The factory of this library creates
// none: its creators raise an error.
class HyxPointOnEdgeCurve : public HyxPointOnCurve {
  HyxDeclareInterface(HyxPointOnEdgeCurve, HyxPointOnCurve)
  using HyxPointOnCurve::GetParam;

  virtual HyxEdgeCurve* GetEdgeCurve() const = 0;
  // The number of curves on which it carries a position. With 0, only its position on the edge curve counts.
  virtual int GetNumberOfCurves() const = 0;
  // One of the curves on which it carries a position, and that position. The index counts from 0.
  virtual void GetCurveAndParam(int index, HyxCurve*&, HyxCrvParam&) const = 0;
  // Its position on the given curve, which is the edge curve or any of the curves of that.
  virtual void GetParam(const HyxCurve*, HyxCrvParam&) const = 0;
  // Adds its position on one more of the edge curve's curves.
  virtual void Add(HyxCurve*, const HyxCrvParam&) = 0;
};
