#pragma once
#include "HyxCurveQel.h"
#include "HyxSurface.h"

// Base of all kinds of curves on a surface. A kind gives its shape in (u, v); the shape in space and all of HyxPCurve are answered here.
//
// The constructor of a kind goes: this one, which checks the surface; its own checks and its shape; InitLimits; EmbedInterface; HoldSurface.
// Its (u, v) are global parameters of the surface, so they keep their meaning when that gets other patches.
class HyxPCurveQel : public HyxCurveQel {
  HyxDeclareClass(HyxPCurveQel, HyxCurveQel)

  using HyxCurveQel::Eval;
  using HyxCurveQel::GetEquation;
  using HyxCurveQel::GetGlobalEquation;
  using HyxCurveQel::IsInvariant;

  virtual const HyxCurveShape& GetShapeUV() const = 0;   // (u, v, 0)
  const HyxCurveShape& GetShape() const final { return _inSpace; }

  HyxSurface* GetSurface() const { return &SupportOf<HyxSurface>(_links[0]); }
  void SetSurface(HyxSurface*);

  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxSurParam*, HyxMathVector2D* first, HyxMathVector2D* second, HyxMathVector2D* third) const;
  void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const;
  void GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const;
  void GetBoundingBoxUV(const HyxCrvLimits&, HyxSurLimits&) const;
  unsigned char IsInvariant(const HyxMathTransformation2D&, HyxMathTransformation1D* map) const;
  HyxCurve* Create3DCurve(HyxGeoFactory*, const HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const;

protected:
  explicit HyxPCurveQel(HyxQelContainer* container) : HyxCurveQel(container) {}   // for an empty one
  HyxPCurveQel(HyxQelContainer*, HyxSurface*);                                    // CheckSurface; it doesn't hold it yet

  void CheckSurface(HyxSurface*) const;                                    // raises for one that is null, removed, of another factory, or defined on this curve
  void CheckPointUV(const HyxMathPoint2D&) const;                          // as CheckPoint
  void HoldSurface(HyxSurface* surface) { SetLink(_links[0], surface); }   // one that has been checked; nobody is told
  std::span<Link> Links() override { return _links; }

  virtual Equations MakeEquationsUV(int arc) const;   // u and v of an arc that it has. Here: functions that evaluate its shape

  // Its image in space over its limits, where that is a curve of a simple kind; the map leads from its parameter to that of the image.
  // Null, as here: a cubic is fitted.
  virtual HyxCurve* CreateExact3DCurve(HyxGeoFactory&, HyxMathTransformation1D& map) const;

private:
  class InSpace final : public HyxCurveShape {
  public:
    explicit InSpace(const HyxPCurveQel& curve) : _curve(curve) {}

    HyxArcs GetArcs() const override { return _curve.GetShapeUV().GetArcs(); }
    void EvalJet(const HyxParamData&, int order, HyxMathVector* jet) const override;
    void AddToBox(int arc, const HyxRange& local, HyxMathBox&) const override;
    double FindNearest(const HyxMathPoint&, const HyxRange&, double reach) const override;
    double GetParamScale() const override { return _curve.GetShapeUV().GetParamScale(); }

  private:
    const HyxPCurveQel& _curve;
  };

  Link _links[1] = {{HyxSurfaceType, HyxSubscribe}};
  InSpace _inSpace{*this};
};
