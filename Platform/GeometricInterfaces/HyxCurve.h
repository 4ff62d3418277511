#pragma once
#include "HyxGeometry.h"

class HyxCrvEvalCommand;
class HyxCrvEvalLocal;
class HyxCrvEvalResult;
class HyxCrvLimits;
class HyxCrvParam;
class HyxCrvParamReference;
class HyxKnotVector;
class HyxMathCurve;
class HyxMathFunctionX;
class HyxMathSetOfPoints;
class HyxMathSetOfVectors;
class HyxQelQueryManager;
class HyxSetOfCrvParams;
struct HyxMathTransformation1D;

// A curve is made of arcs, numbered from 1; those of a knot vector with an index offset start at 1 - offset, so loops
// take their ends from the limits. A position is an arc and a local parameter in it, or one global parameter. An arc
// that doesn't exist raises an input error unless stated.
class HyxCurve : public HyxGeometry {
  HyxDeclareInterface(HyxCurve, HyxGeometry)

  enum HyxSolutionDiagnostic {
    HyxNoSolution = 0,   // the failure: the parameter stays as it was
    HyxOneSolution = 1,
    HyxSeveralSolutions = 2
  };
  enum HyxProjectionDiagnostic { HyxNoProjection = 0, HyxProjectionDone = 1 };

  virtual void Eval(const HyxCrvLimits&, int n, HyxMathSetOfPoints*&, HyxMathSetOfVectors*& first,
                    HyxMathSetOfVectors*& second) const = 0;
  // An output is written only when its bit (1, 2, 4, 8) is in the command and its pointer is given.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxMathPoint*, HyxMathVector* first = nullptr,
                    HyxMathVector* second = nullptr, HyxMathVector* third = nullptr) const = 0;
  virtual void Eval(const HyxCrvLimits&, int n, const HyxCrvEvalCommand&, HyxCrvEvalResult&) const = 0;
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&) const = 0;

  virtual HyxCrvParam CreateParam(const double& global) const = 0;
  virtual HyxCrvParam CreateParam(const double& local, const int& arc) const = 0;
  virtual void CreateParam(double local, int arc, HyxCrvParam&) const = 0;
  virtual void CreateParam(double global, HyxCrvParam&) const = 0;
  virtual const HyxKnotVector* GetKnotVector() const = 0;   // null without one

  virtual HyxCrvLimits GetLimits() const = 0;   // the current ones
  virtual void GetLimits(HyxCrvLimits&) const = 0;
  virtual HyxCrvLimits GetMaxLimits() const = 0;
  virtual void GetMaxLimits(HyxCrvLimits&) const = 0;
  virtual HyxCrvLimits GetInternalMaxLimits(int arc) const = 0;   // empty for an arc that does not exist
  virtual void GetInternalMaxLimits(int arc, HyxCrvLimits&) const = 0;
  virtual HyxCrvLimits GetInternalLimits(int arc) const = 0;
  virtual void GetInternalLimits(int arc, HyxCrvLimits&) const = 0;
  virtual HyxCrvParam GetStartLimit() const = 0;
  virtual void GetStartLimit(HyxCrvParam&) const = 0;
  virtual HyxCrvParam GetEndLimit() const = 0;
  virtual void GetEndLimit(HyxCrvParam&) const = 0;
  virtual void SetLimits(const HyxCrvLimits&) = 0;   // may raise

  // The equations live between Lock and Unlock, which may be nested. They stay the curve's. Those of an arc are over
  // its local parameter.
  virtual void Lock() const = 0;
  virtual void Unlock() const = 0;
  virtual void GetEquation(int arc, const HyxMathFunctionX*& x, const HyxMathFunctionX*& y,
                           const HyxMathFunctionX*& z) const = 0;
  virtual void GetGlobalEquation(const HyxMathFunctionX*& x, const HyxMathFunctionX*& y,
                                 const HyxMathFunctionX*& z) const = 0;

  virtual unsigned char IsClosed() const = 0;
  // Whether the curve moved is itself, or the other one. The map, which may be null, leads from a parameter here to the
  // one there.
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation1D* map) const = 0;
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve* other,
                                   HyxMathTransformation1D* map) const = 0;

  // The boxes of consecutive arcs touch: their squared distance is at most RelativeEpsilon() * Scale() of the tolerance
  // object.
  virtual HyxMathBox GetInternalMaxBoundingBox(int arc) const = 0;
  virtual void GetInternalMaxBoundingBox(int arc, HyxMathBox&) const = 0;
  virtual HyxMathBox GetInternalBoundingBox(int arc) const = 0;
  virtual void GetInternalBoundingBox(int arc, HyxMathBox&) const = 0;
  virtual void GetBox(const HyxCrvLimits&, HyxMathBox&) const = 0;

  virtual HyxMathCurve* GetMathCurve() const = 0;
  virtual unsigned char HasMathCurve() const = 0;
  // the curve that carries the geometry, or null
  virtual const HyxCurve* GetGeometricRep(HyxCrvLimits&, short& orientation) const = 0;
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&, const HyxCrvLimits&) const = 0;
  // of a point that lies on the curve within the resolution
  virtual HyxSolutionDiagnostic GetParam(const HyxMathPoint&, HyxCrvParam&) const = 0;
  virtual unsigned char IsContaining(const HyxCurve*) const = 0;   // 1 for one of the curves of an edge curve, else 0
  // lives as long as the curve; compared by address. May raise
  virtual const HyxCrvParamReference* GetParamReference() const = 0;
  virtual int GetNumberOfComponent() const = 0;   // number of arcs
  virtual HyxProjectionDiagnostic CreateProjection(HyxPlane*, HyxPCurve*&, HyxSetOfCrvParams* in,
                                                   HyxSetOfCrvParams* out) const = 0;
  virtual HyxGeometry* GetOwner() const = 0;   // may be null

  virtual HyxMathPoint EvalPoint(const HyxCrvParam&) const = 0;
  virtual HyxMathVector EvalFirstDeriv(const HyxCrvParam&) const = 0;
  virtual HyxMathVector EvalSecondDeriv(const HyxCrvParam&) const = 0;
  virtual HyxMathVector EvalThirdDeriv(const HyxCrvParam&) const = 0;

  virtual void OpenEquation() const = 0;   // these two around each single reading of the equations
  virtual void CloseEquation() const = 0;

  // Natural: the length on a line, the angle on a conic, else the global parameter.
  virtual double GetNaturalParamFromParam(const HyxCrvParam&) const = 0;
  virtual void GetParamFromNaturalParam(double, HyxCrvParam&) const = 0;
  virtual int GetAdvancedBox(const HyxCrvLimits&, HyxMathAdvancedBox&) const = 0;   // 0 = filled, -1 = not available
  virtual void PropagateQuery(HyxIQelUnknown*, const HyxCrvLimits&, HyxQelQueryManager&) {}
};
