#pragma once
#include "HyxFixed.h"
#include "HyxInlining.h"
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

  HYX_INLINE_CALLS HyxMathPoint EvalPoint(const HyxSurParam& position) const {
    return HyxMathPoint(JetOf(position, 0)(0, 0));
  }
  void EvalPoint(const HyxSurParam& position, HyxMathPoint& point) const { point = EvalPoint(position); }
  HYX_INLINE_CALLS void EvalFirstDeriv(const HyxSurParam& position, HyxMathVector& du, HyxMathVector& dv) const {
    JetOf(position, 1).GetOrder(du, dv);
  }
  HYX_INLINE_CALLS void EvalSecondDeriv(const HyxSurParam& position, HyxMathVector& duu, HyxMathVector& duv,
                                        HyxMathVector& dvv) const {
    JetOf(position, 2).GetOrder(duu, duv, dvv);
  }
  HyxMathDirection EvalNormal(const HyxSurParam& position) const {
    return Itself().NormalAt(position.GetParamDataU(), position.GetParamDataV(), this->GetToleranceObject());
  }
  void EvalNormal(const HyxSurParam& position, HyxMathDirection& normal) const { normal = EvalNormal(position); }
  HYX_INLINE_CALLS void EvalLocal(const HyxSurParam& position, const HyxSurEvalCommand& command,
                                  HyxSurEvalLocal& local) const {
    HyxWithOrder(command.GetOrder(), [&](int order) { this->Put(JetOf(position, order), order, command, local); });
    if (command.IsSetToEvalNormal()) this->PutNormal(position, local);
  }
  HYX_INLINE_CALLS void EvalJets(std::span<const HyxParamData> u, std::span<const HyxParamData> v, int order,
                                 HyxSurfaceJet* jets) const override {
    HyxWithOrder(order, [&](int order) {
      for (const HyxParamData& atU : u)
        for (const HyxParamData& atV : v) Itself().EvalJet(atU, atV, order, *jets++);
    });
  }

protected:
  using Base::Base;

  const Surface& Itself() const { return static_cast<const Surface&>(*this); }

private:
  HyxSurfaceJet JetOf(const HyxSurParam& position, int order) const {
    HyxSurfaceJet jet;
    Itself().EvalJet(position.GetParamDataU(), position.GetParamDataV(), order, jet);
    return jet;
  }
};

// Base of a surface whose formula falls into what it needs of u alone, what it needs of v alone, and the rest. In a
// grid, each of the first two then serves many positions. The class that derives from it states them in place of
// EvalJet: as AtU(u, order), AtV(v, order), and Join(atU, atV, order, jet), which fills the jet from what these answer.
template <class Surface, class Base = HyxSurfaceQel>
class HyxSeparableSurfaceQel : public HyxFormulaSurfaceQel<Surface, Base> {
public:
  void EvalJet(const HyxParamData& u, const HyxParamData& v, int order, HyxSurfaceJet& jet) const final {
    const auto atU = this->Itself().AtU(u, order);
    const auto atV = this->Itself().AtV(v, order);
    this->Itself().Join(atU, atV, order, jet);
  }
  HYX_INLINE_CALLS void EvalJets(std::span<const HyxParamData> u, std::span<const HyxParamData> v, int order,
                                 HyxSurfaceJet* jets) const final {
    HyxWithOrder(order, [&](int order) {
      decltype(this->Itself().AtV(v[0], order)) columns[Base::mostAtOnce];
      for (size_t j = 0; j < v.size(); ++j) columns[j] = this->Itself().AtV(v[j], order);
      for (const HyxParamData& position : u) {
        const auto row = this->Itself().AtU(position, order);
        for (size_t j = 0; j < v.size(); ++j) this->Itself().Join(row, columns[j], order, *jets++);
      }
    });
  }

protected:
  using HyxFormulaSurfaceQel<Surface, Base>::HyxFormulaSurfaceQel;
};
