#pragma once
#include "HyxSurfaceQel.h"

// Base of a surface whose jet is a formula. The class that derives from it, `Surface`, states that as a final EvalJet,
// which takes the order as a plain number in loops and conditions. What is asked most then takes no detour: behind the
// interface comes what the formula needs for that order, without a virtual call. For this, EvalJet must stand in the
// header or in the source that makes the interface.
template <class Surface, class Base = HyxSurfaceQel> class HyxFormulaSurfaceQel : public Base {
public:
  using Base::CreateParam;
  HyxSurParam CreateParam(double u, double v) const {
    const HyxUV<HyxArcs> patches = Itself().GetPatches();
    return {patches.u.ToLocalInside(u), patches.v.ToLocalInside(v), this->ReferenceFor(patches)};
  }
  void CreateParam(double u, double v, HyxSurParam& position) const { position = CreateParam(u, v); }

  [[gnu::flatten]] HyxMathPoint EvalPoint(const HyxSurParam& position) const {
    return HyxMathPoint(JetOf<0>(position)(0, 0));
  }
  void EvalPoint(const HyxSurParam& position, HyxMathPoint& point) const { point = EvalPoint(position); }
  [[gnu::flatten]] void EvalFirstDeriv(const HyxSurParam& position, HyxMathVector& du, HyxMathVector& dv) const {
    JetOf<1>(position).GetOrder(du, dv);
  }
  [[gnu::flatten]] void EvalSecondDeriv(const HyxSurParam& position, HyxMathVector& duu, HyxMathVector& duv,
                                        HyxMathVector& dvv) const {
    JetOf<2>(position).GetOrder(duu, duv, dvv);
  }

protected:
  using Base::Base;

private:
  const Surface& Itself() const { return static_cast<const Surface&>(*this); }

  template <int order> HyxSurfaceJet JetOf(const HyxSurParam& position) const {
    HyxSurfaceJet jet;
    Itself().EvalJet(position.GetParamDataU(), position.GetParamDataV(), order, jet);
    return jet;
  }
};
