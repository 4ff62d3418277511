#pragma once
#include "HyxForeignAnyCurveData.h"

class HyxCrvEvalCommand;
class HyxCrvParam;
class HyxMathFunctionX;
class HyxPCurve;
class HyxSurParam;
struct HyxMathTransformation1D;
struct HyxMathTransformation2D;
struct HyxMathVector2D;

// Base of the data of a curve on a surface (HyxForeignGeometryData.h). It says what the (u, v) of the curve are, which
// are global parameters of the surface. HyxForeignCurveData.h shows how such a class looks.
class HyxForeignPCurveData : public HyxForeignAnyCurveData {
  HyxDeclareAttribute(HyxForeignPCurveData)

  // Creates the u and the v of an arc, as functions of its local parameter. The geometry deletes them, and may do so
  // after the data has gone.
  virtual void CreateLocalEquation(int arc, HyxMathFunctionX*& u, HyxMathFunctionX*& v) const = 0;
  // Moves the data in the (u, v) plane, because the parameters of the surface have changed by this map. Each point
  // keeps its parameter on the curve.
  virtual void ApplyTransformation(const HyxMathTransformation2D&) = 0;

  // Whether the transformation of the (u, v) plane moves the curve onto the other one, which is foreign too. If so,
  // `map` gets the function that leads from a parameter here to the one there, unless it is null. Where the data
  // answers 0, as it does by default, the geometry compares points.
  virtual unsigned char IsConfused(const HyxMathTransformation2D&, const HyxPCurve* /*other*/,
                                   HyxMathTransformation1D* /*map*/) const {
    return 0;
  }
  // Asks IsConfused about the curve itself.
  virtual unsigned char IsInvariant(const HyxMathTransformation2D&, HyxMathTransformation1D* map) const;

  // Lays the curve on the image of its surface, and follows the change of (u, v) there. The geometry does both by
  // itself when it is moved, and doesn't call this.
  void Move3D(HyxTransfoManager&) override;
  // Answers null, for the usual copy.
  HyxGeometry* CloneAndMove3D(HyxTransfoManager&) const override { return nullptr; }

  // Has the geometry compute what the command orders: the position on the surface, and the derivatives of (u, v). An
  // output that is ordered and null is fatal.
  virtual void EvalUV(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxSurParam* point, HyxMathVector2D* first,
                      HyxMathVector2D* second, HyxMathVector2D* third) const;
};
