/*
 * Supplies a raising default body for the operations of a surface, so that a client's class
 * compiles with just the ones it supports. A client's call on the interface is meant to end in one
 * of these virtual functions: an override answers it, and otherwise the default body goes to the
 * one private function that raises the error. No default calls another operation or falls back on
 * one, so a missing override shows up only when it is called, not when the class is compiled. No
 * data is declared here either, so any state that links operations, such as limits or an open
 * equation, belongs to the derived class.
 */
#pragma once
#include "HyxGeometryImpl.h"
#include "HyxSurLimits.h"
#include "HyxSurface.h"

// Base of a client's own surface, which is not an object of a factory. A derived class overrides what it can answer,
// and HyxQuery<HyxSurface> gives it the interface HyxSurface, where the operations are explained. Each operation that
// is declared here and not overridden raises HyxTalvexInternalError::UnavailableMethod, with "HyxSurfaceImpl::" and its
// name.
class HyxSurfaceImpl : public HyxGeometryImpl {
  HyxDeclareClass(HyxSurfaceImpl, HyxBaseUnknown)
  // Always answers null: the class can't be made by name.
  static HyxBaseUnknown* CreateItself() { return nullptr; }
  // Tells HyxQuery how to make the interface. The library calls it at start-up.
  static void RegisterInterface();

  using HyxGeometryImpl::GetAdvancedBox;
  // Declaring this overload would hide the others of the same name in HyxGeometryImpl, which is
  // why the using declaration stands before it. It replaces the inherited body with one that
  // raises.
  int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const override { NotImplemented(); }

  // From here on the functions are new virtuals. An override whose parameters or const differ from
  // these compiles as an unrelated function, and calls still reach the raising body. Writing
  // override in the derived class turns such a slip into a compile error.
  virtual void GetBox(const HyxSurLimits&, HyxMathBox&) const { NotImplemented(); }
  // The form that returns its result and the form that fills an argument are independent. A class
  // that overrides only this one still raises when the other EvalPoint is called, so both need a
  // body, and one may simply call the other. The same holds for EvalNormal, CreateParam and the
  // limit queries.
  virtual HyxMathPoint EvalPoint(const HyxSurParam&) const { NotImplemented(); }
  virtual void EvalPoint(const HyxSurParam&, HyxMathPoint&) const { NotImplemented(); }
  virtual void EvalFirstDeriv(const HyxSurParam&, HyxMathVector& /*du*/, HyxMathVector& /*dv*/) const {
    NotImplemented();
  }
  virtual void EvalSecondDeriv(const HyxSurParam&, HyxMathVector& /*duu*/, HyxMathVector& /*duv*/,
                               HyxMathVector& /*dvv*/) const {
    NotImplemented();
  }
  virtual void EvalThirdDeriv(const HyxSurParam&, HyxMathVector& /*duuu*/, HyxMathVector& /*duuv*/,
                              HyxMathVector& /*duvv*/, HyxMathVector& /*dvvv*/) const {
    NotImplemented();
  }
  virtual void EvalNormal(const HyxSurParam&, HyxMathDirection&) const { NotImplemented(); }
  virtual HyxMathDirection EvalNormal(const HyxSurParam&) const { NotImplemented(); }
  virtual void Eval(const HyxSurLimits&, int /*count*/, HyxMathGridOfPoints*, HyxMathGridOfVectors*,
                    HyxMathGridOfVectors*) const {
    NotImplemented();
  }
  virtual void EvalMultiple(const HyxSurLimits&, int /*countU*/, int /*countV*/, const HyxSurEvalCommand&,
                            HyxSurEvalResult&) const {
    NotImplemented();
  }
  virtual void EvalLocal(const HyxSurParam&, const HyxSurEvalCommand&, HyxSurEvalLocal&) const { NotImplemented(); }

  virtual HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const {
    NotImplemented();
  }
  // The default raises instead of answering 0, so a surface that is open in u has to override this
  // too.
  virtual unsigned char IsClosedU() const { NotImplemented(); }
  virtual unsigned char IsClosedV() const { NotImplemented(); }
  virtual void GetMappingU(HyxMathTransformation1D&) const { NotImplemented(); }
  virtual void GetMappingV(HyxMathTransformation1D&) const { NotImplemented(); }
  virtual short GetOrientation() const { NotImplemented(); }
  virtual void SetOrientation(short /*orientation*/) { NotImplemented(); }

  virtual const HyxKnotVector* GetKnotVectorU() const { NotImplemented(); }
  virtual const HyxKnotVector* GetKnotVectorV() const { NotImplemented(); }
  // The parameter comes before its patch here, while the constructor of HyxSurParam takes the
  // patch first. Since int and double convert silently, passing the arguments on in the same order
  // compiles: CreateParam(0.5, 2, 0.25, 1) passed on as HyxSurParam(0.5, 2, 0.25, 1, reference)
  // gives patches (0, 0) and local parameters (2, 1), instead of patches (2, 1) and local
  // parameters (0.5, 0.25).
  virtual HyxSurParam CreateParam(const double& /*u*/, const int& /*patchU*/, const double& /*v*/,
                                  const int& /*patchV*/) const {
    NotImplemented();
  }
  virtual HyxSurParam CreateParam(const double& /*u*/, const double& /*v*/) const { NotImplemented(); }
  virtual void CreateParam(const double& /*u*/, const int& /*patchU*/, const double& /*v*/, const int& /*patchV*/,
                           HyxSurParam&) const {
    NotImplemented();
  }
  virtual void CreateParam(const double& /*u*/, const double& /*v*/, HyxSurParam&) const { NotImplemented(); }
  // A HyxSurParam keeps this pointer without owning it, so an override must return an object that
  // outlives the positions built with it, such as a member of the surface, never a local variable.
  // For a surface of one patch, a HyxSurParamRefMonoPatch member will do.
  virtual const HyxSurParamReference* GetParamReference() const { NotImplemented(); }

  virtual HyxSurParam GetStartLimit() const { NotImplemented(); }
  virtual void GetStartLimit(HyxSurParam&) const { NotImplemented(); }
  virtual HyxSurParam GetEndLimit() const { NotImplemented(); }
  virtual void GetEndLimit(HyxSurParam&) const { NotImplemented(); }
  virtual HyxSurLimits GetLimits() const { NotImplemented(); }
  virtual void GetLimits(HyxSurLimits&) const { NotImplemented(); }
  virtual HyxSurLimits GetMaxLimits() const { NotImplemented(); }
  virtual void GetMaxLimits(HyxSurLimits&) const { NotImplemented(); }
  virtual HyxSurLimits GetInternalMaxLimits(int /*i*/, int /*j*/) const { NotImplemented(); }
  virtual void GetInternalMaxLimits(int /*i*/, int /*j*/, HyxSurLimits&) const { NotImplemented(); }
  virtual HyxSurLimits GetInternalLimits(int /*i*/, int /*j*/) const { NotImplemented(); }
  virtual void GetInternalLimits(int /*i*/, int /*j*/, HyxSurLimits&) const { NotImplemented(); }
  virtual void SetLimits(const HyxSurLimits&) { NotImplemented(); }
  virtual HyxMathSetOfLongs* GetNumberOfComponent() const { NotImplemented(); }
  virtual void GetNumberOfComponent(int& /*countU*/, int& /*countV*/) const { NotImplemented(); }

  virtual void Lock() { NotImplemented(); }
  virtual void Unlock() { NotImplemented(); }
  virtual void OpenEquation() { NotImplemented(); }
  // This is const although OpenEquation is not. An override must be const as well, and can then
  // change only mutable members or what the surface points to.
  virtual void CloseEquation() const { NotImplemented(); }
  virtual void GetEquation(int /*i*/, int /*j*/, const HyxMathFunctionXY*& /*x*/, const HyxMathFunctionXY*& /*y*/,
                           const HyxMathFunctionXY*& /*z*/) const {
    NotImplemented();
  }
  virtual void GetGlobalEquation(const HyxMathFunctionXY*& /*x*/, const HyxMathFunctionXY*& /*y*/,
                                 const HyxMathFunctionXY*& /*z*/) const {
    NotImplemented();
  }
  virtual HyxMathFunctionRN* GetImplicitEquation() const { NotImplemented(); }
  // A surface without an implicit equation must override this to answer 0, because the default
  // raises even for the question. HasMathCurve behaves in the same way.
  virtual unsigned char HasImplicitEquation() const { NotImplemented(); }
  virtual HyxMathCurve* GetMathCurve(HyxIsoParameter, const HyxSurParam&) const { NotImplemented(); }
  virtual unsigned char HasMathCurve(HyxIsoParameter, const HyxSurParam&) const { NotImplemented(); }

  virtual HyxMathBox GetInternalBoundingBox(int /*i*/, int /*j*/) const { NotImplemented(); }
  virtual void GetInternalBoundingBox(int /*i*/, int /*j*/, HyxMathBox&) const { NotImplemented(); }
  virtual HyxMathBox GetInternalMaxBoundingBox(int /*i*/, int /*j*/) const { NotImplemented(); }
  virtual void GetInternalMaxBoundingBox(int /*i*/, int /*j*/, HyxMathBox&) const { NotImplemented(); }
  virtual void GetDirBox(HyxMathDirBox&) const { NotImplemented(); }
  virtual void GetInternalDirBox(int /*i*/, int /*j*/, HyxMathDirBox&) const { NotImplemented(); }

  virtual HyxSurface::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&, const HyxSurLimits&) const {
    NotImplemented();
  }
  // This form does not fall back on the one with limits, so a class has to choose the range to
  // search itself.
  virtual HyxSurface::HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&) const { NotImplemented(); }
  virtual HyxSurface::HyxSolutionDiagnostic GetParamOnIsopar(const HyxMathPoint&, const HyxIsoParameter&,
                                                             const HyxSurParam& /*from*/, const HyxSurParam& /*to*/,
                                                             double& /*running*/) const {
    NotImplemented();
  }
  virtual unsigned char Compare(const HyxSurParam&, const HyxSurParam&) const { NotImplemented(); }
  virtual HyxIsoParameter IsLinear() const { NotImplemented(); }
  virtual HyxIsoParameter IsCircular() const { NotImplemented(); }
  virtual const HyxSurface* GetGeometricRep() const { NotImplemented(); }
  // The map is a pointer taken by reference, so an override can set the caller's pointer. In
  // IsConfused and IsInvariant the pointer is passed by value: there an override can only change
  // the object it points to, and assigning the pointer has no effect for the caller.
  virtual HyxSurface* CreateOffset(HyxGeoFactory*, const double& /*offset*/, const HyxSurLimits&,
                                   HyxMathTransformation2D*& /*map*/) const {
    NotImplemented();
  }
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface*,
                                   HyxMathTransformation2D* /*map*/) const {
    NotImplemented();
  }
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation2D* /*map*/) const {
    NotImplemented();
  }

private:
  // The default argument is built anew in each operation that calls this, which is how the
  // operation can be told apart although no body passes a name. For example, GetOrientation
  // without an override raises the error with "HyxSurfaceImpl::GetOrientation". The noreturn
  // attribute lets the bodies that should give a value do without a return statement, so
  // RaiseNotImplemented must never come back: returning from here would be undefined behaviour.
  [[noreturn]] void NotImplemented(const Operation& operation = {}) const {
    RaiseNotImplemented(ClassName(), operation);
  }
};

// Makes the interface HyxSurface for a HyxSurfaceImpl. Clients call HyxQuery instead.
extern "C" HyxBaseUnknown* CreateTIEHyxSurfaceHyxSurfaceImpl(HyxBaseUnknown* surface);
