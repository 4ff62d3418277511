#pragma once
#include "HyxForeignSurfaceData.h"
#include "HyxMathFunctionXY.h"
#include "HyxQelClassPool.h"
#include "HyxSurLimits.h"
#include <array>

// One coordinate of a HyxForeignDebugSurfaceData. A code that is none of these gives 0 everywhere.
class HyxForeignDebugSurfaceFunc : public HyxMathFunctionXY {
public:
  enum Code { None = -1, U = 0, V = 1, One = 2, SquareOfU = 3 };

  using HyxMathFunctionXY::Eval;
  explicit HyxForeignDebugSurfaceFunc(int code = None) : _code(code) {}

  const char* IsA() const override { return "HyxForeignDebugSurfaceFunc"; }
  HyxMathFunctionXY* Duplicate() const override { return new HyxForeignDebugSurfaceFunc(*this); }
  double Eval(double u, double v) const override;
  double EvalFirstDerivX(double u, double v) const override;
  double EvalFirstDerivY(double u, double v) const override;

  void Stream(HyxQelStream&) const;
  void UnStream(HyxQelStream&);

private:
  int _code;
};

// A small foreign surface of one patch, to try the mechanism with. It stays in its place when it is moved.
class HyxForeignDebugSurfaceData : public HyxForeignSurfaceData {
  HyxDeclareAttribute(HyxForeignDebugSurfaceData)
  HyxDeclareClassPool(HyxForeignDebugSurfaceData, 10, hyxqelPoolTEMP)

  HyxForeignGeometryData* Clone(HyxCloneManager&) const override { return new HyxForeignDebugSurfaceData(*this); }
  void Move3D(HyxTransfoManager&) override {}
  void Stream(HyxQelStream&) const override;
  void UnStream(HyxQelStream&) override;

  void CreateLocalEquation(int i, int j, HyxMathFunctionXY*& x, HyxMathFunctionXY*& y,
                           HyxMathFunctionXY*& z) const override;   // only of patch (1, 1)
  void GetLimits(HyxSurLimits& limits) const override { limits = LimitsOf(_limits); }
  void SetLimits(const HyxSurLimits&) override;
  void GetMaxLimits(HyxSurLimits& limits) const override { limits = LimitsOf(_maximalLimits); }
  void GetInternalMaxLimits(int i, int j, HyxSurLimits&) const override;   // only of patch (1, 1)
  unsigned char Extrapolate(const HyxMathVector2D& step, HyxMathVector2D* done) override;

protected:
  HyxForeignDebugSurfaceData() = default;
  // Takes the codes of x, y and z, and the limits as the lowest u and v, then the highest ones.
  HyxForeignDebugSurfaceData(const int codes[3], const double limits[4]);
  HyxForeignDebugSurfaceData(const HyxForeignDebugSurfaceData&) = default;

private:
  enum Corner { LowU, LowV, HighU, HighV };
  using Limits = std::array<double, 4>;
  HyxSurLimits LimitsOf(const Limits&) const;

  std::array<HyxForeignDebugSurfaceFunc, 3> _functions;
  Limits _limits{}, _maximalLimits{};
  int _reserved = 0;   // stands in the stream only
};
