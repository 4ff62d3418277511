#pragma once
#include "HyxAngles.h"
#include "HyxMathAxis.h"
#include "HyxSinCos.h"
#include "HyxSurfaceShape.h"

// The turn of a profile about the third direction of a frame, from the first one towards the second. Profiles are given
// in the frame's coordinates.
class HyxTurning {
public:
  HyxTurning() = default;
  // The frame is nearly orthonormal, and of either hand. It is made orthonormal, unless only rounding is amiss.
  explicit HyxTurning(const HyxMathAxis&);

  const HyxMathAxis& GetFrame() const { return _frame; }
  void SetOrigin(const HyxMathPoint& origin) { _frame.Origin = origin; }
  // Takes a frame that another turning had, to the last bit.
  void RestoreFrame(const HyxMathAxis& frame) { _frame = frame; }

  HyxMathVector ToFrame(const HyxMathVector& v) const {
    return {v * _frame.First, v * _frame.Second, v * _frame.Third};
  }
  HyxMathVector ToFrame(const HyxMathPoint& p) const { return ToFrame(p - _frame.Origin); }
  HyxMathVector ToSpace(const HyxMathVector& v) const {
    return v.x * _frame.First + v.y * _frame.Second + v.z * _frame.Third;
  }
  HyxMathAxis Turned(double angle) const;   // the frame, turned by the angle

  // The jet of the surface from that of the profile. The angle grows by `rate` with each unit of its parameter, which
  // is u or v.
  template <bool angleIsU>
  void EvalJet(const HyxMathVector* profile, double angle, double rate, int order, HyxSurfaceJet& jet) const {
    const auto [sin, cos] = HyxSinCos(angle);
    for (int j = 0; j <= order; ++j) {
      double x = profile[j].x * cos - profile[j].y * sin;
      double y = profile[j].x * sin + profile[j].y * cos;
      (angleIsU ? jet(0, j) : jet(j, 0)) = ToSpace({x, y, profile[j].z});
      for (int i = 1; i + j <= order; ++i) {   // each derivative is a quarter of a turn further
        const double nextY = rate * x;
        x = -rate * y;
        y = nextY;
        (angleIsU ? jet(i, j) : jet(j, i)) = x * _frame.First + y * _frame.Second;
      }
    }
    jet(0, 0) += _frame.Origin - HyxMathO;
  }

  // The turn that brings a point of the profile nearest to the target.
  static double NearestAngle(const HyxMathVector& point, const HyxMathVector& target, const HyxRange& angles) {
    return HyxNearestAngle(point.x * target.x + point.y * target.y, point.x * target.y - point.y * target.x, angles);
  }

private:
  HyxMathAxis _frame;
};

inline HyxMathAxis HyxTurning::Turned(double angle) const {
  const auto [sin, cos] = HyxSinCos(angle);
  HyxMathAxis turned = _frame;
  turned.First = cos * _frame.First + sin * _frame.Second;
  turned.Second = cos * _frame.Second - sin * _frame.First;
  return turned;
}
