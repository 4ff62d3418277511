#pragma once
#include "HyxCrvLimits.h"
#include "HyxCurve.h"
#include "HyxGeometryImpl.h"

// Base of a client's own curve, which is not an object of a factory. A derived class overrides what it can answer, and
// HyxQuery<HyxCurve> gives it the interface HyxCurve, where the operations are explained. Each operation that is
// declared here and not overridden raises HyxTalvexInternalError::UnavailableMethod, with "HyxCurveImpl::" and its
// name.
class HyxCurveImpl : public HyxGeometryImpl {
  HyxDeclareClass(HyxCurveImpl, HyxBaseUnknown)
  // Always answers null: the class can't be made by name.
  static HyxBaseUnknown* CreateItself() { return nullptr; }
  // Tells HyxQuery how to make the interface. The library calls it at start-up.
  static void RegisterInterface();

  using HyxGeometryImpl::GetAdvancedBox;
  int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const override { NotImplemented(); }

  virtual HyxMathPoint EvalPoint(const HyxCrvParam&) const { NotImplemented(); }
  virtual HyxMathVector EvalFirstDeriv(const HyxCrvParam&) const { NotImplemented(); }
  virtual HyxMathVector EvalSecondDeriv(const HyxCrvParam&) const { NotImplemented(); }
  virtual HyxMathVector EvalThirdDeriv(const HyxCrvParam&) const { NotImplemented(); }
  virtual void Eval(const HyxCrvLimits&, int /*count*/, HyxMathSetOfPoints*&, HyxMathSetOfVectors*& /*first*/,
                    HyxMathSetOfVectors*& /*second*/) const {
    NotImplemented();
  }

  virtual HyxCrvParam CreateParam(const double& /*local*/, const int& /*arc*/) const { NotImplemented(); }
  virtual HyxCrvParam CreateParam(const double& /*global*/) const { NotImplemented(); }
  virtual const HyxCrvParamReference* GetParamReference() const { NotImplemented(); }
  virtual int GetNumberOfComponent() const { NotImplemented(); }
  virtual const HyxKnotVector* GetKnotVector() const { NotImplemented(); }
  virtual HyxCrvLimits GetLimits() const { NotImplemented(); }
  virtual HyxCrvLimits GetMaxLimits() const { NotImplemented(); }
  virtual HyxCrvLimits GetInternalMaxLimits(int /*arc*/) const { NotImplemented(); }
  virtual HyxCrvLimits GetInternalLimits(int /*arc*/) const { NotImplemented(); }
  virtual HyxCrvParam GetStartLimit() const { NotImplemented(); }
  virtual HyxCrvParam GetEndLimit() const { NotImplemented(); }
  virtual double GetNaturalParamFromParam(const HyxCrvParam&) const { NotImplemented(); }
  virtual void GetParamFromNaturalParam(double /*natural*/, HyxCrvParam&) const { NotImplemented(); }
  virtual void SetLimits(const HyxCrvLimits&) { NotImplemented(); }

  virtual void Lock() { NotImplemented(); }
  virtual void Unlock() { NotImplemented(); }
  virtual void OpenEquation() const { NotImplemented(); }
  virtual void CloseEquation() const { NotImplemented(); }
  virtual void GetEquation(int /*arc*/, const HyxMathFunctionX*& /*x*/, const HyxMathFunctionX*& /*y*/,
                           const HyxMathFunctionX*& /*z*/) const {
    NotImplemented();
  }
  virtual void GetGlobalEquation(const HyxMathFunctionX*& /*x*/, const HyxMathFunctionX*& /*y*/,
                                 const HyxMathFunctionX*& /*z*/) const {
    NotImplemented();
  }

  virtual unsigned char IsClosed() const { NotImplemented(); }
  virtual HyxMathBox GetInternalMaxBoundingBox(int /*arc*/) const { NotImplemented(); }
  virtual HyxMathBox GetInternalBoundingBox(int /*arc*/) const { NotImplemented(); }
  virtual HyxMathCurve* GetMathCurve() const { NotImplemented(); }
  virtual unsigned char HasMathCurve() const { NotImplemented(); }
  virtual const HyxCurve* GetGeometricRep(HyxCrvLimits&, short& /*orientation*/) const { NotImplemented(); }
  virtual HyxCurve::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&, const HyxCrvLimits&) const {
    NotImplemented();
  }
  virtual HyxCurve::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&) const { NotImplemented(); }
  virtual HyxCurve::HyxProjectionDiagnostic CreateProjection(HyxPlane*, HyxPCurve*&, HyxSetOfCrvParams* /*in*/,
                                                             HyxSetOfCrvParams* /*out*/) const {
    NotImplemented();
  }
  virtual unsigned char IsContaining(const HyxCurve*) const { NotImplemented(); }
  virtual HyxGeometry* GetOwner() const { NotImplemented(); }
  virtual void GetBox(const HyxCrvLimits&, HyxMathBox&) const { NotImplemented(); }
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation1D* /*map*/) const {
    NotImplemented();
  }

  // The following operations are not virtual, so a derived class can't supply them: called through HyxCurve, they
  // always raise HyxTalvexInternalError::UnavailableMethod.
  void CreateParam(double /*global*/, HyxCrvParam&) const { NotImplemented(); }
  void CreateParam(double /*local*/, int /*arc*/, HyxCrvParam&) const { NotImplemented(); }
  void Eval(const HyxCrvLimits&, int /*count*/, const HyxCrvEvalCommand&, HyxCrvEvalResult&) const { NotImplemented(); }
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&) const { NotImplemented(); }
  void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* /*first*/,
            HyxMathVector* /*second*/, HyxMathVector* /*third*/) const {
    NotImplemented();
  }
  void GetLimits(HyxCrvLimits&) const { NotImplemented(); }
  void GetMaxLimits(HyxCrvLimits&) const { NotImplemented(); }
  void GetInternalMaxLimits(int /*arc*/, HyxCrvLimits&) const { NotImplemented(); }
  void GetInternalLimits(int /*arc*/, HyxCrvLimits&) const { NotImplemented(); }
  void GetStartLimit(HyxCrvParam&) const { NotImplemented(); }
  void GetEndLimit(HyxCrvParam&) const { NotImplemented(); }
  void GetInternalMaxBoundingBox(int /*arc*/, HyxMathBox&) const { NotImplemented(); }
  void GetInternalBoundingBox(int /*arc*/, HyxMathBox&) const { NotImplemented(); }
  unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve*, HyxMathTransformation1D* /*map*/) const {
    NotImplemented();
  }

private:
  [[noreturn]] void NotImplemented(const Operation& operation = {}) const {
    RaiseNotImplemented(ClassName(), operation);
  }
};

// Makes the interface HyxCurve for a HyxCurveImpl. Clients call HyxQuery instead.
extern "C" HyxBaseUnknown* CreateTIEHyxCurveHyxCurveImpl(HyxBaseUnknown* curve);
