#pragma once
#include "HyxCurve.h"

class HyxSurLimits;
class HyxSurParam;
struct HyxMathTransformation2D;

// Curve in the (u, v) plane of a surface, its support.
class HyxPCurve : public HyxCurve {
  HyxDeclareInterface(HyxPCurve, HyxCurve)
  using HyxCurve::Eval;
  using HyxCurve::GetEquation;
  using HyxCurve::GetGlobalEquation;
  using HyxCurve::IsInvariant;

  virtual HyxSurface* GetSurface() const = 0;
  virtual void SetSurface(HyxSurface*) = 0;   // another support, same (u, v) curve
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxSurParam*, HyxMathVector2D* first = nullptr,
                    HyxMathVector2D* second = nullptr, HyxMathVector2D* third = nullptr) const = 0;
  virtual void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const = 0;
  virtual void GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const = 0;
  // what it covers of the support over these limits
  virtual void GetBoundingBoxUV(const HyxCrvLimits&, HyxSurLimits&) const = 0;
  virtual unsigned char IsInvariant(const HyxMathTransformation2D&, HyxMathTransformation1D* map) const = 0;

  // Its 3D image in that factory, the given parameters mapped onto it in order; null when none can be made.
  virtual HyxCurve* Create3DCurve(HyxGeoFactory*, const HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const = 0;
};
