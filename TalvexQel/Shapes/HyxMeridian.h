#pragma once
#include "HyxSinCos.h"
#include "HyxTurning.h"

// The profile of an elementary surface: a line or a circle, with x from the axis and z along it. Its natural parameter
// is a length or an angle.
class HyxMeridian {
public:
  HyxMeridian() = default;
  // The line starts at (radius, 0), and leans from the direction of z by the angle `slant`.
  static HyxMeridian Line(double radius, double slant) { return {radius, 0, std::sin(slant), std::cos(slant)}; }
  static HyxMeridian Circle(double centre, double radius) { return {centre, radius, 0, 0}; }

  bool IsCircle() const { return _radius != 0; }
  // Whether it is a line that leans by this angle, as Line makes it.
  bool IsLine(double slant) const {
    constexpr double rounding = HyxTolerance::UnitEpsilon();   // processors differ in the last digits of a sine
    return !IsCircle() && std::abs(_dx - std::sin(slant)) <= rounding && std::abs(_dz - std::cos(slant)) <= rounding;
  }
  double GetOffset() const { return _offset; }   // from the axis to the origin of the line, or to the centre
  double GetRadius() const { return _radius; }

  void Scale(double factor) {
    _offset *= factor;
    _radius *= factor;
  }
  // Calls action(double&) for each of the numbers that it is made of, which may change them.
  template <class Action> void ForEachNumber(Action action) {
    for (double* const number : {&_offset, &_radius, &_dx, &_dz}) action(*number);
  }

  // A point or a derivative.
  struct Value {
    double x, z;
  };
  typedef std::array<Value, 4> Jet;

  // The derivatives are by the parameter of the surface. With each unit of that, the natural one grows by `rate`.
  Jet JetAt(double natural, double rate, int order) const {
    Jet jet;
    if (IsCircle()) {
      const auto [sin, cos] = HyxSinCos(natural);
      jet[0] = {_radius * cos, _radius * sin};
      for (int i = 1; i <= order; ++i) jet[i] = {-rate * jet[i - 1].z, rate * jet[i - 1].x};
    } else {
      jet[0] = {natural * _dx, natural * _dz};
      for (int i = 1; i <= order; ++i) jet[i] = i == 1 ? Value{rate * _dx, rate * _dz} : Value{0, 0};
    }
    jet[0].x += _offset;
    return jet;
  }
  Value PointAt(double natural) const { return JetAt(natural, 1, 0)[0]; }

  double FindNearest(double x, double z, const HyxRange& range) const {
    return IsCircle() ? HyxNearestAngle(x - _offset, z, range)
                      : std::clamp((x - _offset) * _dx + z * _dz, range.low, range.high);
  }

  // Answers the values that a x + b z takes over a range of the natural parameter, when the meridian is moved aside: a
  // circle becomes larger by that, and a line that runs along z goes towards x.
  HyxRange RangeOf(double a, double b, const HyxRange& range, double aside) const {
    const double radius = _radius + aside;
    const double slope = a * _dx + b * _dz;
    const double start = a * _offset + (IsCircle() ? 0 : (a * _dz - b * _dx) * aside);
    const HyxRange values =
        IsCircle() ? HyxRangeOfWave(a * radius, b * radius, range) : HyxRange{slope * range.low, slope * range.high};
    return HyxRange{start + values.low, start + values.high}.Ordered();
  }

private:
  HyxMeridian(double offset, double radius, double dx, double dz)
      : _offset(offset), _radius(radius), _dx(dx), _dz(dz) {}

  double _offset = 0, _radius = 0;
  double _dx = 0, _dz = 1;   // the direction of a line
};
