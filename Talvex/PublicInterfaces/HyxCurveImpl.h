#pragma once
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxGeometryImpl.h"

// Base of a client's curve that is no object of a factory. A derived class overrides what it can answer, and
// HyxQuery<HyxCurve> gives the interface, where the operations are explained. What it leaves alone raises internal
// error 0x20001 with "HyxCurveImpl::" and the operation's name.
class HyxCurveImpl : public HyxGeometryImpl {
  HyxDeclareClass(HyxCurveImpl, HyxBaseUnknown)
  static HyxBaseUnknown* CreateItself() { return nullptr; }   // it can't be made by name
  static void RegisterInterface();                            // for the start-up

  using HyxGeometryImpl::GetAdvancedBox;
  int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const override { NotImplemented(); }

  virtual HyxMathPoint EvalPoint(const HyxCrvParam&) const { NotImplemented(); }
  virtual HyxMathVector EvalFirstDeriv(const HyxCrvParam&) const { NotImplemented(); }
  virtual HyxMathVector EvalSecondDeriv(const HyxCrvParam&) const { NotImplemented(); }
  virtual HyxMathVector EvalThirdDeriv(const HyxCrvParam&) const { NotImplemented(); }
  virtual void Eval(const HyxCrvLimits&, int, HyxMathSetOfPoints*&, HyxMathSetOfVectors*&,
                    HyxMathSetOfVectors*&) const {
    NotImplemented();
  }

  virtual HyxCrvParam CreateParam(const double& /*local*/, const int& /*arc*/) const { NotImplemented(); }
  virtual HyxCrvParam CreateParam(const double& /*global*/) const { NotImplemented(); }
  virtual const HyxCrvParamReference* GetParamReference() const { NotImplemented(); }
  virtual int GetNumberOfComponent() const { NotImplemented(); }
  virtual const HyxKnotVector* GetKnotVector() const { NotImplemented(); }
  virtual HyxCrvLimits GetLimits() const { NotImplemented(); }
  virtual HyxCrvLimits GetMaxLimits() const { NotImplemented(); }
  virtual HyxCrvLimits GetInternalMaxLimits(int) const { NotImplemented(); }
  virtual HyxCrvLimits GetInternalLimits(int) const { NotImplemented(); }
  virtual HyxCrvParam GetStartLimit() const { NotImplemented(); }
  virtual HyxCrvParam GetEndLimit() const { NotImplemented(); }
  virtual double GetNaturalParamFromParam(const HyxCrvParam&) const { NotImplemented(); }
  virtual void GetParamFromNaturalParam(double, HyxCrvParam&) const { NotImplemented(); }
  virtual void SetLimits(const HyxCrvLimits&) { NotImplemented(); }

  virtual void Lock() { NotImplemented(); }
  virtual void Unlock() { NotImplemented(); }
  virtual void OpenEquation() const { NotImplemented(); }
  virtual void CloseEquation() const { NotImplemented(); }
  virtual void GetEquation(int, const HyxMathFunctionX*&, const HyxMathFunctionX*&, const HyxMathFunctionX*&) const {
    NotImplemented();
  }
  virtual void GetGlobalEquation(const HyxMathFunctionX*&, const HyxMathFunctionX*&, const HyxMathFunctionX*&) const {
    NotImplemented();
  }

  virtual unsigned char IsClosed() const { NotImplemented(); }
  virtual HyxMathBox GetInternalMaxBoundingBox(int) const { NotImplemented(); }
  virtual HyxMathBox GetInternalBoundingBox(int) const { NotImplemented(); }
  virtual HyxMathCurve* GetMathCurve() const { NotImplemented(); }
  virtual unsigned char HasMathCurve() const { NotImplemented(); }
  virtual const HyxCurve* GetGeometricRep(HyxCrvLimits&, short&) const { NotImplemented(); }
  virtual HyxCurve::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&, const HyxCrvLimits&) const {
    NotImplemented();
  }
  virtual HyxCurve::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&) const { NotImplemented(); }
  virtual HyxCurve::HyxProjectionDiagnostic CreateProjection(HyxPlane*, HyxPCurve*&, HyxSetOfCrvParams*,
                                                             HyxSetOfCrvParams*) const {
    NotImplemented();
  }
  virtual unsigned char IsContaining(const HyxCurve*) const { NotImplemented(); }
  virtual HyxGeometry* GetOwner() const { NotImplemented(); }
  virtual void GetBox(const HyxCrvLimits&, HyxMathBox&) const { NotImplemented(); }
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation1D*) const { NotImplemented(); }

  // Not virtual: through HyxCurve these raise always, whatever a derived class has.
  void CreateParam(double, HyxCrvParam&) const { NotImplemented(); }
  void CreateParam(double, int, HyxCrvParam&) const { NotImplemented(); }
  void Eval(const HyxCrvLimits&, int, const HyxCrvEvalCommand&, HyxCrvEvalResult&) const { NotImplemented(); }
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&) const { NotImplemented(); }
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector*, HyxMathVector*,
            HyxMathVector*) const {
    NotImplemented();
  }
  void GetLimits(HyxCrvLimits&) const { NotImplemented(); }
  void GetMaxLimits(HyxCrvLimits&) const { NotImplemented(); }
  void GetInternalMaxLimits(int, HyxCrvLimits&) const { NotImplemented(); }
  void GetInternalLimits(int, HyxCrvLimits&) const { NotImplemented(); }
  void GetStartLimit(HyxCrvParam&) const { NotImplemented(); }
  void GetEndLimit(HyxCrvParam&) const { NotImplemented(); }
  void GetInternalMaxBoundingBox(int, HyxMathBox&) const { NotImplemented(); }
  void GetInternalBoundingBox(int, HyxMathBox&) const { NotImplemented(); }
  unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve*, HyxMathTransformation1D*) const {
    NotImplemented();
  }

private:
  [[noreturn]] static void NotImplemented(const Operation& operation = {}) {
    RaiseNotImplemented(ClassName(), operation);
  }
};

extern "C" HyxBaseUnknown* CreateTIEHyxCurveHyxCurveImpl(HyxBaseUnknown* curve);
