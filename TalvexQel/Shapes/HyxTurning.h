#pragma once
#include "HyxAngles.h"
#include "HyxMathAxis.h"
#include "HyxSinCos.h"
#include "HyxSurfaceShape.h"

// How much a parameter grows with the angle or the length that it stands for. Its inverse is kept, since a division
// takes as long as several products.
class HyxScale {
public:
  HyxScale(double scale) : _scale(scale), _inverse(1 / scale) {}
  operator double() const { return _scale; }
  double GetInverse() const { return _inverse; }
  // Calls action(double&), which may change the scale.
  template <class Action> void Change(Action action) {
    action(_scale);
    _inverse = 1 / _scale;
  }

private:
  double _scale, _inverse;
};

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
  void RestoreFrame(const HyxMathAxis& frame) {
    _frame = frame;
    _hand = HandOf(frame);
  }
  double GetHand() const { return _hand; }   // 1 where the frame is right-handed, -1 where it is left-handed

  HyxMathVector ToFrame(const HyxMathVector& v) const {
    return {v * _frame.First, v * _frame.Second, v * _frame.Third};
  }
  HyxMathVector ToFrame(const HyxMathPoint& p) const { return ToFrame(p - _frame.Origin); }
  HyxMathAxis Turned(double angle) const;   // the frame, turned by the angle

  // A turn by an angle: as the cosine and the sine, or as the first two directions of the frame after it.
  static HyxMathVector2D CosSinAt(double angle) {
    const auto [sin, cos] = HyxSinCos(angle);
    return {cos, sin};
  }
  struct Directions {
    HyxMathVector first, second;
  };
  Directions DirectionsAt(double angle) const {
    const auto [cos, sin] = CosSinAt(angle);
    return {cos * _frame.First + sin * _frame.Second, cos * _frame.Second - sin * _frame.First};
  }

  // The jet of the surface from that of the profile, after a turn. The angle grows by `rate` with each unit of its
  // parameter, which is u or v. A profile in the plane of the first and the third direction has no y, and is turned
  // fastest by Directions; any other takes the cosine and the sine.
  template <bool angleIsU>
  void EvalJet(const auto& profile, const auto& turn, double rate, int order, HyxSurfaceJet& jet) const {
    const auto at = [&](int byAngle, int byProfile) -> HyxMathVector& {
      return angleIsU ? jet(byAngle, byProfile) : jet(byProfile, byAngle);
    };
    // The way from the axis, and the same a quarter of a turn further. Derivatives by the angle are multiples of these.
    const auto across = [&](int i) { return Across(profile[i], turn); };
    const auto ahead = [&](int i) { return Ahead(profile[i], turn); };
    const auto along = [&](int i) { return profile[i].z * _frame.Third; };
    at(0, 0) = _frame.Origin - HyxMathO + across(0) + along(0);
    if (order < 1) return;
    at(1, 0) = rate * ahead(0);
    at(0, 1) = across(1) + along(1);
    if (order < 2) return;
    at(2, 0) = -rate * rate * across(0);
    at(1, 1) = rate * ahead(1);
    at(0, 2) = across(2) + along(2);
    if (order < 3) return;
    at(3, 0) = -rate * rate * rate * ahead(0);
    at(2, 1) = -rate * rate * across(1);
    at(1, 2) = rate * ahead(2);
    at(0, 3) = across(3) + along(3);
  }

  // The turn that brings a point of the profile nearest to the target.
  static double NearestAngle(const HyxMathVector& point, const HyxMathVector& target, const HyxRange& angles) {
    return HyxNearestAngle(point.x * target.x + point.y * target.y, point.x * target.y - point.y * target.x, angles);
  }

private:
  static HyxMathVector Across(const auto& point, const Directions& turned) { return point.x * turned.first; }
  static HyxMathVector Ahead(const auto& point, const Directions& turned) { return point.x * turned.second; }
  HyxMathVector Across(const HyxMathVector& point, const HyxMathVector2D& cosSin) const {
    const auto [cos, sin] = cosSin;
    return (point.x * cos - point.y * sin) * _frame.First + (point.x * sin + point.y * cos) * _frame.Second;
  }
  HyxMathVector Ahead(const HyxMathVector& point, const HyxMathVector2D& cosSin) const {
    return Across({-point.y, point.x, 0}, cosSin);
  }

  static double HandOf(const HyxMathAxis& frame) {
    return std::copysign(1.0, (frame.First ^ frame.Second) * frame.Third);
  }

  HyxMathAxis _frame;
  double _hand = 1;
};

inline HyxMathAxis HyxTurning::Turned(double angle) const {
  HyxMathAxis turned = _frame;
  const auto [first, second] = DirectionsAt(angle);
  turned.First = first;
  turned.Second = second;
  return turned;
}
