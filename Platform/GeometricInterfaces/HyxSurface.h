#pragma once
#include "HyxGeometry.h"
#include "HyxIsoParameter.h"

class HyxKnotVector;
class HyxMathCurve;
class HyxMathFunctionRN;
class HyxMathFunctionXY;
class HyxMathGridOfPoints;
class HyxMathGridOfVectors;
class HyxMathSetOfLongs;
class HyxQelQueryManager;
class HyxSurEvalCommand;
class HyxSurEvalLocal;
class HyxSurEvalResult;
class HyxSurLimits;
class HyxSurParam;
class HyxSurParamReference;
struct HyxMathTransformation1D;
struct HyxMathTransformation2D;

// A surface is made of patches (i, j), numbered as the arcs of a curve. What isn't explained is as in HyxCurve.
class HyxSurface : public HyxGeometry {
  HyxDeclareInterface(HyxSurface, HyxGeometry)

  enum HyxSolutionDiagnostic { HyxNoSolution = 0, HyxOneSolution = 1, HyxSeveralSolutions = 2 };

  virtual void GetBox(const HyxSurLimits&, HyxMathBox&) const = 0;
  virtual HyxMathPoint EvalPoint(const HyxSurParam&) const = 0;
  virtual void EvalPoint(const HyxSurParam&, HyxMathPoint&) const = 0;
  virtual void EvalFirstDeriv(const HyxSurParam&, HyxMathVector& du, HyxMathVector& dv) const = 0;
  virtual void EvalSecondDeriv(const HyxSurParam&, HyxMathVector& duu, HyxMathVector& duv,
                               HyxMathVector& dvv) const = 0;
  virtual void EvalThirdDeriv(const HyxSurParam&, HyxMathVector& duuu, HyxMathVector& duuv, HyxMathVector& duvv,
                              HyxMathVector& dvvv) const = 0;
  virtual HyxMathDirection EvalNormal(const HyxSurParam&) const = 0;
  virtual void EvalNormal(const HyxSurParam&, HyxMathDirection&) const = 0;
  virtual void EvalMultiple(const HyxSurLimits&, int nu, int nv, const HyxSurEvalCommand&, HyxSurEvalResult&) const = 0;
  virtual void EvalLocal(const HyxSurParam&, const HyxSurEvalCommand&, HyxSurEvalLocal&) const = 0;

  virtual HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const = 0;
  virtual unsigned char IsClosedU() const = 0;   // also: periodic in u
  virtual unsigned char IsClosedV() const = 0;
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation2D* map) const = 0;
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface* other,
                                   HyxMathTransformation2D* map) const = 0;

  virtual const HyxKnotVector* GetKnotVectorU() const = 0;
  virtual const HyxKnotVector* GetKnotVectorV() const = 0;
  virtual HyxSurParam CreateParam(const double& u, const int& patchU, const double& v, const int& patchV) const = 0;
  virtual HyxSurParam CreateParam(const double& u, const double& v) const = 0;
  virtual void CreateParam(const double& u, const int& patchU, const double& v, const int& patchV,
                           HyxSurParam&) const = 0;
  virtual void CreateParam(const double& u, const double& v, HyxSurParam&) const = 0;

  virtual HyxSurParam GetStartLimit() const = 0;
  virtual void GetStartLimit(HyxSurParam&) const = 0;
  virtual HyxSurParam GetEndLimit() const = 0;
  virtual void GetEndLimit(HyxSurParam&) const = 0;
  virtual HyxSurLimits GetLimits() const = 0;
  virtual void GetLimits(HyxSurLimits&) const = 0;
  virtual HyxSurLimits GetMaxLimits() const = 0;
  virtual void GetMaxLimits(HyxSurLimits&) const = 0;
  virtual HyxSurLimits GetInternalLimits(int i, int j) const = 0;
  virtual void GetInternalLimits(int i, int j, HyxSurLimits&) const = 0;
  virtual HyxSurLimits GetInternalMaxLimits(int i, int j) const = 0;
  virtual void GetInternalMaxLimits(int i, int j, HyxSurLimits&) const = 0;
  virtual void SetLimits(const HyxSurLimits&) = 0;

  // The equations of a patch are over its local parameters.
  virtual void Lock() const = 0;
  virtual void Unlock() const = 0;
  virtual void GetEquation(int i, int j, const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                           const HyxMathFunctionXY*& z) const = 0;
  virtual void GetGlobalEquation(const HyxMathFunctionXY*& x, const HyxMathFunctionXY*& y,
                                 const HyxMathFunctionXY*& z) const = 0;

  virtual HyxMathCurve* GetMathCurve(HyxIsoParameter, const HyxSurParam&) const = 0;
  virtual unsigned char HasMathCurve(HyxIsoParameter, const HyxSurParam&) const = 0;
  virtual HyxMathBox GetInternalBoundingBox(int i, int j) const = 0;
  virtual void GetInternalBoundingBox(int i, int j, HyxMathBox&) const = 0;
  virtual HyxMathBox GetInternalMaxBoundingBox(int i, int j) const = 0;
  virtual void GetInternalMaxBoundingBox(int i, int j, HyxMathBox&) const = 0;

  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&, const HyxSurLimits&) const = 0;
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxSurParam&) const = 0;
  // On the iso-parametric curve between the two.
  virtual HyxSolutionDiagnostic GetParamOnIsopar(const HyxMathPoint&, const HyxIsoParameter&, const HyxSurParam& from,
                                                 const HyxSurParam& to, double& running) const = 0;
  // 1 = the same point of the surface
  virtual unsigned char Compare(const HyxSurParam&, const HyxSurParam&) const = 0;

  virtual HyxIsoParameter IsLinear() const = 0;     // the family of iso-parametric curves that are lines
  virtual HyxIsoParameter IsCircular() const = 0;   // or circles
  // the surface that carries the geometry, maybe itself; null: callers take the surface
  virtual const HyxSurface* GetGeometricRep() const = 0;
  // first coefficient: length (or angle) per unit of parameter
  virtual void GetMappingU(HyxMathTransformation1D&) const = 0;
  virtual void GetMappingV(HyxMathTransformation1D&) const = 0;
  virtual short GetOrientation() const = 0;
  virtual void SetOrientation(short) = 0;
  virtual const HyxSurParamReference* GetParamReference() const = 0;
  virtual HyxMathSetOfLongs* GetNumberOfComponent() const = 0;   // patches in u and in v; the set is the caller's
  virtual void GetNumberOfComponent(int& nu, int& nv) const = 0;
  // A surface of that factory, at this distance along the normal. `map` comes back null when it has the parameters of
  // this one; else it takes them to its own, and is the caller's to delete.
  virtual HyxSurface* CreateOffset(HyxGeoFactory*, const double& offset, const HyxSurLimits&,
                                   HyxMathTransformation2D*& map) const = 0;
  virtual HyxMathFunctionRN* GetImplicitEquation() const = 0;
  virtual unsigned char HasImplicitEquation() const = 0;

  virtual void GetDirBox(HyxMathDirBox&) const = 0;
  virtual void GetInternalDirBox(int i, int j, HyxMathDirBox&) const = 0;
  virtual void Eval(const HyxSurLimits&, int, HyxMathGridOfPoints*, HyxMathGridOfVectors*,
                    HyxMathGridOfVectors*) const = 0;
  virtual int GetAdvancedBox(const HyxSurLimits&, HyxMathAdvancedBox&) const = 0;
  virtual int GetInternalMaxAdvancedBoundingBox(int i, int j, HyxMathAdvancedBox&) const = 0;
  virtual void OpenEquation() const = 0;
  virtual void CloseEquation() const = 0;
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxSurLimits&, HyxQelQueryManager&) {}
};
