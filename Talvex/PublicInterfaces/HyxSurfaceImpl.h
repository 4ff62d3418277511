#pragma once
#include "HyxGeometryImpl.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

// Base of a client's surface that is no object of a factory. A derived class overrides what it can answer, and
// HyxQuery<HyxSurface> gives the interface, where the operations are explained. What it leaves alone raises internal
// error 0x20001 with "HyxSurfaceImpl::" and the operation's name.
class HyxSurfaceImpl : public HyxGeometryImpl {
  HyxDeclareClass(HyxSurfaceImpl, HyxBaseUnknown)
  static HyxBaseUnknown* CreateItself() { return nullptr; }   // it can't be made by name
  static void RegisterInterface();                            // for the start-up

  using HyxGeometryImpl::GetAdvancedBox;
  int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const override { NotImplemented(); }

  virtual void GetBox(const HyxSurLimits&, HyxMathBox&) const { NotImplemented(); }
  virtual HyxMathPoint EvalPoint(const HyxSurParam&) const { NotImplemented(); }
  virtual void EvalPoint(const HyxSurParam&, HyxMathPoint&) const { NotImplemented(); }
  virtual void EvalFirstDeriv(const HyxSurParam&, HyxMathVector&, HyxMathVector&) const { NotImplemented(); }
  virtual void EvalSecondDeriv(const HyxSurParam&, HyxMathVector&, HyxMathVector&, HyxMathVector&) const {
    NotImplemented();
  }
  virtual void EvalThirdDeriv(const HyxSurParam&, HyxMathVector&, HyxMathVector&, HyxMathVector&,
                              HyxMathVector&) const {
    NotImplemented();
  }
  virtual void EvalNormal(const HyxSurParam&, HyxMathDirection&) const { NotImplemented(); }
  virtual HyxMathDirection EvalNormal(const HyxSurParam&) const { NotImplemented(); }
  virtual void Eval(const HyxSurLimits&, int, HyxMathGridOfPoints*, HyxMathGridOfVectors*,
                    HyxMathGridOfVectors*) const {
    NotImplemented();
  }
  virtual void EvalMultiple(const HyxSurLimits&, int, int, const HyxSurEvalCommand&, HyxSurEvalResult&) const {
    NotImplemented();
  }
  virtual void EvalLocal(const HyxSurParam&, const HyxSurEvalCommand&, HyxSurEvalLocal&) const { NotImplemented(); }

  virtual HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const {
    NotImplemented();
  }
  virtual unsigned char IsClosedU() const { NotImplemented(); }
  virtual unsigned char IsClosedV() const { NotImplemented(); }
  virtual void GetMappingU(HyxMathTransformation1D&) const { NotImplemented(); }
  virtual void GetMappingV(HyxMathTransformation1D&) const { NotImplemented(); }
  virtual short GetOrientation() const { NotImplemented(); }
  virtual void SetOrientation(short) { NotImplemented(); }

  virtual const HyxKnotVector* GetKnotVectorU() const { NotImplemented(); }
  virtual const HyxKnotVector* GetKnotVectorV() const { NotImplemented(); }
  virtual HyxSurParam CreateParam(const double&, const int&, const double&, const int&) const { NotImplemented(); }
  virtual HyxSurParam CreateParam(const double&, const double&) const { NotImplemented(); }
  virtual void CreateParam(const double&, const int&, const double&, const int&, HyxSurParam&) const {
    NotImplemented();
  }
  virtual void CreateParam(const double&, const double&, HyxSurParam&) const { NotImplemented(); }
  virtual const HyxSurParamReference* GetParamReference() const { NotImplemented(); }

  virtual HyxSurParam GetStartLimit() const { NotImplemented(); }
  virtual void GetStartLimit(HyxSurParam&) const { NotImplemented(); }
  virtual HyxSurParam GetEndLimit() const { NotImplemented(); }
  virtual void GetEndLimit(HyxSurParam&) const { NotImplemented(); }
  virtual HyxSurLimits GetLimits() const { NotImplemented(); }
  virtual void GetLimits(HyxSurLimits&) const { NotImplemented(); }
  virtual HyxSurLimits GetMaxLimits() const { NotImplemented(); }
  virtual void GetMaxLimits(HyxSurLimits&) const { NotImplemented(); }
  virtual HyxSurLimits GetInternalMaxLimits(int, int) const { NotImplemented(); }
  virtual void GetInternalMaxLimits(int, int, HyxSurLimits&) const { NotImplemented(); }
  virtual HyxSurLimits GetInternalLimits(int, int) const { NotImplemented(); }
  virtual void GetInternalLimits(int, int, HyxSurLimits&) const { NotImplemented(); }
  virtual void SetLimits(const HyxSurLimits&) { NotImplemented(); }
  virtual HyxMathSetOfLongs* GetNumberOfComponent() const { NotImplemented(); }
  virtual void GetNumberOfComponent(int&, int&) const { NotImplemented(); }

  virtual void Lock() { NotImplemented(); }
  virtual void Unlock() { NotImplemented(); }
  virtual void OpenEquation() { NotImplemented(); }
  virtual void CloseEquation() const { NotImplemented(); }
  virtual void GetEquation(int, int, const HyxMathFunctionXY*&, const HyxMathFunctionXY*&,
                           const HyxMathFunctionXY*&) const {
    NotImplemented();
  }
  virtual void GetGlobalEquation(const HyxMathFunctionXY*&, const HyxMathFunctionXY*&,
                                 const HyxMathFunctionXY*&) const {
    NotImplemented();
  }
  virtual HyxMathFunctionRN* GetImplicitEquation() const { NotImplemented(); }
  virtual unsigned char HasImplicitEquation() const { NotImplemented(); }
  virtual HyxMathCurve* GetMathCurve(HyxIsoParameter, const HyxSurParam&) const { NotImplemented(); }
  virtual unsigned char HasMathCurve(HyxIsoParameter, const HyxSurParam&) const { NotImplemented(); }

  virtual HyxMathBox GetInternalBoundingBox(int, int) const { NotImplemented(); }
  virtual void GetInternalBoundingBox(int, int, HyxMathBox&) const { NotImplemented(); }
  virtual HyxMathBox GetInternalMaxBoundingBox(int, int) const { NotImplemented(); }
  virtual void GetInternalMaxBoundingBox(int, int, HyxMathBox&) const { NotImplemented(); }
  virtual void GetDirBox(HyxMathDirBox&) const { NotImplemented(); }
  virtual void GetInternalDirBox(int, int, HyxMathDirBox&) const { NotImplemented(); }

  virtual HyxSurface::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&, const HyxSurLimits&) const {
    NotImplemented();
  }
  virtual HyxSurface::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&) const { NotImplemented(); }
  virtual HyxSurface::HyxSolutionDiagnostic GetParamOnIsopar(const HyxMathPoint&, const HyxIsoParameter&,
                                                             const HyxSurParam&, const HyxSurParam&, double&) const {
    NotImplemented();
  }
  virtual unsigned char Compare(const HyxSurParam&, const HyxSurParam&) const { NotImplemented(); }
  virtual HyxIsoParameter IsLinear() const { NotImplemented(); }
  virtual HyxIsoParameter IsCircular() const { NotImplemented(); }
  virtual const HyxSurface* GetGeometricRep() const { NotImplemented(); }
  virtual HyxSurface* CreateOffset(HyxGeoFactory*, const double&, const HyxSurLimits&,
                                   HyxMathTransformation2D*&) const {
    NotImplemented();
  }
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface*, HyxMathTransformation2D*) const {
    NotImplemented();
  }
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation2D*) const { NotImplemented(); }

private:
  [[noreturn]] static void NotImplemented(const Operation& operation = {}) {
    RaiseNotImplemented(ClassName(), operation);
  }
};

extern "C" HyxBaseUnknown* CreateTIEHyxSurfaceHyxSurfaceImpl(HyxBaseUnknown* surface);
