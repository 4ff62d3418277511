#pragma once
#include "HyxPointOnCurve.h"

// Its curve is the edge curve, and its parameter the one on that.
class HyxPointOnEdgeCurve : public HyxPointOnCurve {
  HyxDeclareInterface(HyxPointOnEdgeCurve, HyxPointOnCurve)
  using HyxPointOnCurve::GetParam;

  virtual HyxEdgeCurve* GetEdgeCurve() const = 0;
  virtual int GetNumberOfCurves() const = 0;   // may be 0: then only the own parameter counts
  virtual void GetCurveAndParam(int i, HyxCurve*&, HyxCrvParam&) const = 0;   // from 0
  virtual void GetParam(const HyxCurve*, HyxCrvParam&) const = 0;             // on the edge curve or any of its curves
  virtual void Add(HyxCurve*, const HyxCrvParam&) = 0;                        // one more of the edge curve's curves
};
