#pragma once
#include "HyxSurfaceShape.h"
#include <algorithm>

inline double HyxClamp(double x, const HyxRange& range) { return std::clamp(x, range.low, range.high); }

// The function (uu a^2 + 2 uv a b + vv b^2) / 2 + u a + v b of a and b, which is never concave.
struct HyxQuadratic {
  double uu, uv, vv, u, v;

  // Answers |gap + a du + b dv|^2 / 2, less a constant.
  static HyxQuadratic OfDistance(const HyxMathVector& gap, const HyxMathVector& du, const HyxMathVector& dv) {
    return {du * du, du * dv, dv * dv, gap * du, gap * dv};
  }
  double Determinant() const { return uu * vv - uv * uv; }
  bool HasOneMinimum() const { return uu > 0 && Determinant() > leastRelativeDeterminant * uu * vv; }

  HyxUV<double> MinimumIn(const HyxUV<HyxRange>& box) const {
    if (HasOneMinimum()) {
      const HyxUV<double> free{(uv * v - vv * u) / Determinant(), (uv * u - uu * v) / Determinant()};
      if (box.u.Contains(free.u) && box.v.Contains(free.v)) return free;
    }
    const auto atU = [&](double a) { return HyxUV<double>{a, HyxClamp(vv > 0 ? -(v + uv * a) / vv : 0, box.v)}; };
    const auto atV = [&](double b) { return HyxUV<double>{HyxClamp(uu > 0 ? -(u + uv * b) / uu : 0, box.u), b}; };
    return std::min({atU(box.u.low), atU(box.u.high), atV(box.v.low), atV(box.v.high)},
                    [this](const auto& a, const auto& b) { return IsLower(a, b); });
  }

private:
  // Below this part of uu * vv, the determinant is taken for rounding.
  static constexpr double leastRelativeDeterminant = 1e-14;

  // Compares two places by the slope halfway between them, since the values themselves may be too large to tell apart.
  bool IsLower(const HyxUV<double>& a, const HyxUV<double>& b) const {
    const double x = (a.u + b.u) / 2;
    const double y = (a.v + b.v) / 2;
    return (a.u - b.u) * (uu * x + uv * y + u) + (a.v - b.v) * (uv * x + vv * y + v) < 0;
  }
};
