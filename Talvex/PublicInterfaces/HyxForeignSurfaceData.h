#pragma once
#include "HyxForeignGeometryData.h"
#include "HyxIsoParameter.h"

class HyxCurve;
class HyxGeoFactory;
class HyxKnotVector;
class HyxMathCurve;
class HyxMathFunctionRN;
class HyxMathFunctionXY;
class HyxSurEvalCommand;
class HyxSurEvalLocal;
class HyxSurEvalResult;
class HyxSurLimits;
class HyxSurParam;
class HyxSurParamReference;
class HyxSurface;
struct HyxMathBox;
struct HyxMathPoint;
struct HyxMathTransformation;
struct HyxMathTransformation2D;
struct HyxMathVector;
struct HyxMathVector2D;

// Base of the data of a surface (HyxForeignGeometryData.h). HyxForeignCurveData.h shows how such a class looks.
//
// A patch is named by its rank i in u and its rank j in v, both counted from 1. In a direction with knots a local
// parameter is the distance from the start of its patch. In a direction without them it is the global parameter.
class HyxForeignSurfaceData : public HyxForeignGeometryData {
  HyxDeclareAttribute(HyxForeignSurfaceData)

  // Gives the limits between which the surface is defined, with GetParamReference as their reference.
  virtual void GetMaxLimits(HyxSurLimits&) const = 0;
  // Creates the three coordinates of a patch, as functions of its local parameters. The geometry deletes them, and may
  // do so after the data has gone.
  virtual void CreateLocalEquation(int i, int j, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                                   HyxMathFunctionXY*& z) const = 0;

  // A new surface starts with the limits of GetLimits, by default the maximal ones. Later it tells SetLimits of new
  // ones.
  virtual void GetLimits(HyxSurLimits& limits) const { GetMaxLimits(limits); }
  virtual void SetLimits(const HyxSurLimits&) {}
  // The knots between which the patches lie. In a direction without knots, which is the default, there is one patch.
  virtual const HyxKnotVector* GetKnotVectorU() const { return nullptr; }
  virtual const HyxKnotVector* GetKnotVectorV() const { return nullptr; }
  // Whether the surface begins again behind its maximal limits, in a direction without knots. Its functions must then
  // go on there.
  virtual unsigned char IsPeriodicU() const { return 0; }
  virtual unsigned char IsPeriodicV() const { return 0; }
  // The whole of a patch.
  virtual void GetInternalMaxLimits(int i, int j, HyxSurLimits&) const;
  // Extends the maximal limits by a step in u and one in v: a positive one moves the high end, a negative one the low
  // end. `done` gets the steps that were made, unless it is null. The answer is 0, as it is by default, when the
  // surface can't be extended.
  virtual unsigned char Extrapolate(const HyxMathVector2D& /*step*/, HyxMathVector2D* /*done*/) { return 0; }

  // Computes what the command orders at one position. All values of the geometry come from here, except that it finds
  // the normals at its poles itself. By default they are those of the three functions; override it where one formula is
  // faster than three.
  virtual void EvalLocal(const HyxSurParam&, const HyxSurEvalCommand&, HyxSurEvalLocal&) const;
  // These four answer what EvalLocal computes.
  virtual void EvalPoint(const HyxSurParam&, HyxMathPoint&) const;
  virtual void EvalFirstDeriv(const HyxSurParam&, HyxMathVector& du, HyxMathVector& dv) const;
  virtual void EvalSecondDeriv(const HyxSurParam&, HyxMathVector& duu, HyxMathVector& duv, HyxMathVector& dvv) const;
  virtual void EvalThirdDeriv(const HyxSurParam&, HyxMathVector& duuu, HyxMathVector& duuv, HyxMathVector& duvv,
                              HyxMathVector& dvvv) const;
  // Has the geometry compute what the command orders on a grid of evenly spaced positions.
  virtual void EvalMultiple(const HyxSurLimits&, int countU, int countV, const HyxSurEvalCommand&,
                            HyxSurEvalResult&) const;
  // Gives the box that the geometry has over the limits.
  virtual void GetBox(const HyxSurLimits&, HyxMathBox&) const;

  // Which iso-parametric curves are all lines, or all circles.
  virtual HyxIsoParameter IsLinear() const { return HyxIsoNone; }
  virtual HyxIsoParameter IsCircular() const { return HyxIsoNone; }
  // Whether the transformation moves the surface onto the other one, which is foreign too. If so, `map` gets the map
  // that leads from the parameters here to those there, unless it is null. Where the data answers 0, as it does by
  // default, the geometry compares points.
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxSurface* /*other*/,
                                   HyxMathTransformation2D* /*map*/) const {
    return 0;
  }
  // Asks IsConfused about the surface itself.
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation2D* map) const;
  // Creates the surface at a distance along the normal, as HyxSurface::CreateOffset does. Where the data answers null,
  // as it does by default, the geometry creates an offset surface.
  virtual HyxSurface* CreateOffset(HyxGeoFactory*, double /*offset*/, const HyxSurLimits&,
                                   HyxMathTransformation2D*& /*map*/) const {
    return nullptr;
  }

  // This library never asks for these four.
  virtual HyxMathFunctionRN* CreateImplicitEquation() const { return nullptr; }
  virtual unsigned char HasImplicitEquation() const { return 0; }
  virtual HyxMathCurve* GetMathCurve(HyxIsoParameter, const HyxSurParam&) const { return nullptr; }
  virtual unsigned char HasMathCurve(HyxIsoParameter, const HyxSurParam&) const { return 0; }
  // These raise HyxTalvexInternalError::InvalidMethodCall. Ask the geometry, which can find the position of a point.
  virtual int GetParam(const HyxMathPoint&, HyxSurParam&, const HyxSurLimits&) const;
  virtual int GetParam(const HyxMathPoint&, HyxSurParam&) const;
  virtual int GetParamOnIsopar(const HyxMathPoint&, HyxIsoParameter, const HyxSurParam& from, const HyxSurParam& to,
                               double& running) const;

  // What positions and limits on the surface use to convert their parameters.
  const HyxSurParamReference* GetParamReference() const;
  // Creates the curve through the position on which u is fixed (HyxIsoU) or v is fixed (HyxIsoV), as a curve on the
  // surface from limit to limit.
  HyxCurve* ExtractIsoParametricCurve(HyxIsoParameter, const HyxSurParam&, HyxGeoFactory*) const;
};
