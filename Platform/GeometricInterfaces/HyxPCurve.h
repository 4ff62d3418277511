#pragma once
#include "HyxIsoParameter.h"
#include "HyxNurbsCurve.h"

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
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxSurParam*, HyxMathVector2D* first = nullptr, HyxMathVector2D* second = nullptr,
                    HyxMathVector2D* third = nullptr) const = 0;
  virtual void GetEquation(int arc, const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const = 0;
  virtual void GetGlobalEquation(const HyxMathFunctionX*& u, const HyxMathFunctionX*& v) const = 0;
  virtual void GetBoundingBoxUV(const HyxCrvLimits&, HyxSurLimits&) const = 0;   // what it covers of the support over these limits
  virtual unsigned char IsInvariant(const HyxMathTransformation2D&, HyxMathTransformation1D* map) const = 0;

  // Its 3D image in that factory, the given parameters mapped onto it in order; null when none can be made.
  virtual HyxCurve* Create3DCurve(HyxGeoFactory*, const HyxSetOfCrvParams* in, HyxSetOfCrvParams* out) const = 0;
};

// Its (u, v) box is spanned by its two ends.
class HyxPLine : public HyxPCurve {
  HyxDeclareInterface(HyxPLine, HyxPCurve)

  virtual void GetStart(HyxSurParam&) const = 0;
  virtual void GetEnd(HyxSurParam&) const = 0;
  virtual HyxIsoParameter GetIsoParameter() const = 0;   // HyxIsoNone when oblique
};

class HyxPCircle : public HyxPCurve {
  HyxDeclareInterface(HyxPCircle, HyxPCurve)

  virtual double GetRadius() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void GetCenter(HyxSurParam&) const = 0;
};

class HyxPEllipse : public HyxPCurve {
  HyxDeclareInterface(HyxPEllipse, HyxPCurve)

  virtual double GetMajorRadius() const = 0;
  virtual double GetMinorRadius() const = 0;
  virtual double GetAxisAngle() const = 0;
  virtual double GetStartAngle() const = 0;
  virtual double GetEndAngle() const = 0;
  virtual void GetCenter(HyxSurParam&) const = 0;
};

// As HyxNurbsCurve, with (u, v) control points.
class HyxPNurbs : public HyxPCurve {
  HyxDeclareInterface(HyxPNurbs, HyxPCurve)

  virtual int IsRational() const = 0;
  virtual int GetNumberOfControlPoints() const = 0;
  virtual void GetOneControlPoint(int i, HyxSurParam&) const = 0;
  virtual void SetOneControlPoint(int i, const HyxSurParam&) = 0;
  virtual double GetOneWeight(int i) const = 0;
  virtual void SetDefinition(const HyxKnotVector&, const int& isRational, const double* uvPairs, const double* weights, HyxSurface* support,
                             HyxParameterizationOption = HyxParameterizationNew) = 0;
};

// As HyxSplineCurve.
class HyxPSpline : public HyxPCurve {
  HyxDeclareInterface(HyxPSpline, HyxPCurve)

  virtual void GetPointAndTangent(int arc, HyxSurParam&, HyxMathVector2D&) const = 0;
};

class HyxTrimmedPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxTrimmedPCurve, HyxPCurve)

  virtual HyxPCurve* GetPCurve() const = 0;   // the underlying p-curve, same parameter
};

class HyxPCurveEquation : public HyxPCurve {
  HyxDeclareInterface(HyxPCurveEquation, HyxPCurve)
};
class HyxPParabola : public HyxPCurve {
  HyxDeclareInterface(HyxPParabola, HyxPCurve)
};
class HyxPHyperbola : public HyxPCurve {
  HyxDeclareInterface(HyxPHyperbola, HyxPCurve)
};
class HyxIForeignPCurve : public HyxPCurve {
  HyxDeclareInterface(HyxIForeignPCurve, HyxPCurve)
};
