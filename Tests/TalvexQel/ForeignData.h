// Geometry as an application defines it: a cubic curve, a parabola in the (u, v) of a surface, and a surface of two
// patches.
#pragma once
#include "HyxTalvex.h"
#include <optional>

// (t, t^2 / 4, t^3 / 20) over [0, 4], which an affine map may have moved.
class CubicData : public HyxForeignCurveData {
  HyxDeclareAttribute(CubicData)

  static HyxMathPoint At(double t) { return {t, t * t / 4, t * t * t / 20}; }

  CubicData() = default;
  // The knots make it a curve of several arcs.
  explicit CubicData(const HyxKnotVector& knots) : _knots(knots) {}

  void GetMaxLimits(HyxCrvLimits& limits) const override { limits = {0, 4, GetParamReference()}; }
  const HyxKnotVector* GetKnotVector() const override { return _knots ? &*_knots : nullptr; }
  void CreateLocalEquation(int arc, HyxMathFunctionX*& x, HyxMathFunctionX*& y, HyxMathFunctionX*& z) const override;
  HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new CubicData(*this); }
  void Move3D(HyxTransfoManager&) override;
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  HyxMathTransformation _place;
  std::optional<HyxKnotVector> _knots;
};

// u = 1 + t, v = 0.5 + t^2 / 8 over [0, 4], which an affine map of the (u, v) plane may have moved.
class ParabolaOnSurfaceData : public HyxForeignPCurveData {
  HyxDeclareAttribute(ParabolaOnSurfaceData)

  static HyxMathPoint2D At(double t) { return {1 + t, 0.5 + t * t / 8}; }

  void GetMaxLimits(HyxCrvLimits& limits) const override { limits = {0, 4, GetParamReference()}; }
  void CreateLocalEquation(int arc, HyxMathFunctionX*& u, HyxMathFunctionX*& v) const override;
  void ApplyTransformation(const HyxMathTransformation2D& map) override { _place = map * _place; }
  HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new ParabolaOnSurfaceData(*this); }
  void Stream(HyxQelStream& stream) const override { stream.WriteDouble(_place.c, 6); }
  void UnStream(HyxQelStream& stream) override { stream.ReadDouble(_place.c, 6); }

private:
  HyxMathTransformation2D _place;
};

// (u, v, u^2 v / 10) over [0, 6] x [0, 3], in two patches that meet at u = 2. An affine map may have moved it.
class SaddleData : public HyxForeignSurfaceData {
  HyxDeclareAttribute(SaddleData)

  static HyxMathPoint At(double u, double v) { return {u, v, u * u * v / 10}; }

  void GetMaxLimits(HyxSurLimits& limits) const override {
    limits = {HyxMathPoint2D(0, 0), HyxMathPoint2D(6, 3), GetParamReference(), HyxVerificationOff};
  }
  const HyxKnotVector* GetKnotVectorU() const override { return &_knots; }
  void CreateLocalEquation(int i, int j, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                           HyxMathFunctionXY*& z) const override;
  HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new SaddleData(*this); }
  void Move3D(HyxTransfoManager&) override;
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

private:
  static constexpr double borders[] = {0, 2, 6};

  HyxMathTransformation _place;
  HyxKnotVector _knots{/*isPeriodic=*/0, std::size(borders), borders, /*continuity=*/2};
};
