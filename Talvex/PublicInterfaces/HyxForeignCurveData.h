#pragma once
#include "HyxForeignAnyCurveData.h"

class HyxCrvEvalCommand;
class HyxCrvEvalLocal;
class HyxCrvEvalResult;
class HyxCrvParam;
class HyxCurve;
class HyxMathCurve;
class HyxMathFunctionX;
struct HyxMathPoint;
struct HyxMathTransformation;
struct HyxMathTransformation1D;

// Base of the data of a curve in space (HyxForeignGeometryData.h). The simplest one says how far its parameter goes and
// what its coordinates are, and can be copied, moved and stored:
//
//   class SpiralData : public HyxForeignCurveData {
//     HyxDeclareAttribute(SpiralData)
//     explicit SpiralData(double pitch = 1) : _pitch(pitch) {}
//
//     void GetMaxLimits(HyxCrvLimits& limits) const override { limits = {0, 10, GetParamReference()}; }
//     void CreateLocalEquation(int, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const override;
//     HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new SpiralData(*this); }
//     void Move3D(HyxTransfoManager&) override;
//     void Stream(HyxQelStream& stream) const override { stream.WriteDouble(_pitch); }
//     void UnStream(HyxQelStream& stream) override { stream.ReadDouble(_pitch); }
//     ...
//   };
class HyxForeignCurveData : public HyxForeignAnyCurveData {
  HyxDeclareAttribute(HyxForeignCurveData)

  // Creates the three coordinates of an arc, as functions of its local parameter. The geometry deletes them, and may do
  // so after the data has gone.
  virtual void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const = 0;

  // Computes what the command orders at one position. All values of the geometry come from here. By default they are
  // those of the three functions; override it where one formula is faster than three.
  virtual void Eval(const HyxCrvParam&, const HyxCrvEvalCommand&, HyxCrvEvalLocal&) const;
  // Has the geometry compute what the command orders at `count` evenly spaced positions.
  virtual void Eval(const HyxCrvLimits&, int count, const HyxCrvEvalCommand&, HyxCrvEvalResult&) const;

  // Whether the transformation moves the curve onto the other one, which is foreign too. If so, `map` gets the function
  // that leads from a parameter here to the one there, unless it is null. Where the data answers 0, as it does by
  // default, the geometry compares points.
  virtual unsigned char IsConfused(const HyxMathTransformation&, const HyxCurve* /*other*/,
                                   HyxMathTransformation1D* /*map*/) const {
    return 0;
  }
  // Asks IsConfused about the curve itself.
  virtual unsigned char IsInvariant(const HyxMathTransformation&, HyxMathTransformation1D* map) const;

  // This library never asks for these two.
  virtual HyxMathCurve* GetMathCurve() const { return nullptr; }
  virtual unsigned char HasMathCurve() const { return 0; }
  // Both raise HyxTalvexInternalError::InvalidMethodCall. Ask the geometry, which can find the position of a point.
  virtual int GetParam(const HyxMathPoint&, HyxCrvParam&, const HyxCrvLimits&) const;
  virtual int GetParam(const HyxMathPoint&, HyxCrvParam&) const;
};
