/*
 * Evaluates one coordinate of an offset profile on an arc, at a parameter or over an interval of
 * parameters. At a parameter, HyxSidewaysShift does the work on a function that evaluates the
 * three coordinates, and one coordinate of its result is kept. Over an interval the same steps,
 * directions, normals and division by the length, run here on vectors of intervals. Both need the
 * profile one order higher than what they deliver, because the normal is made from the tangent.
 */
#include "HyxOffsetProfileEquationX.h"
#include "HyxMathDifference.h"
#include "HyxQelVersionLevel.h"
#include "HyxSoftwareConfiguration.h"

namespace {

// A vector whose coordinates are only known within bounds.
struct IntervalVector {
  HyxMathInterval x, y, z;

  IntervalVector() = default;
  IntervalVector(const HyxMathInterval& x, const HyxMathInterval& y, const HyxMathInterval& z) : x(x), y(y), z(z) {}
  // Implicit, because EvalJet copies plain vectors into interval ones with copy_n.
  IntervalVector(const HyxMathVector& v) : x(v.x), y(v.y), z(v.z) {}

  const HyxMathInterval& operator[](int i) const { return i == 0 ? x : (i == 1 ? y : z); }
  HyxMathInterval& operator[](int i) { return i == 0 ? x : (i == 1 ? y : z); }
  IntervalVector operator+(const IntervalVector& v) const { return {x + v.x, y + v.y, z + v.z}; }
  IntervalVector operator-(const IntervalVector& v) const { return {x - v.x, y - v.y, z - v.z}; }
  friend IntervalVector operator*(double s, const IntervalVector& v) { return {s * v.x, s * v.y, s * v.z}; }
  HyxMathInterval operator*(const IntervalVector& v) const { return x * v.x + y * v.y + z * v.z; }
  IntervalVector operator^(const IntervalVector& v) const {
    return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
  }
  // Multiplying [-1, 2] by itself as two independent factors would give [-2, 4], though no square
  // lies below 0.
  HyxMathInterval SquareNorm() const { return x.Square() + y.Square() + z.Square(); }
};

}

auto HyxOffsetProfileEquationX::ProfileAt(double t) const {
  // The function holds this object by its pointer, so it must not outlive it. It turns the values
  // round, from orders for each coordinate to a vector for each order, and has room for orders up
  // to 3.
  return [this, t](int upTo, HyxMathVector* c, double step) {
    for (int i = 0; i < 3; ++i) {
      double values[4];
      _parts[i]->EvalJet(t + step, upTo, values);
      for (int k = 0; k <= upTo; ++k) c[k][i] = values[k];
    }
  };
}

void HyxOffsetProfileEquationX::EvalJet(double t, int order, double* jet) const {
  HyxMathVector points[3];
  const auto getWayToMiddle = [&] { return _middle - t; };
  _shift.EvalJet(std::min(order, 2), ProfileAt(t), getWayToMiddle, points);
  for (int k = 0; k <= std::min(order, 2); ++k) jet[k] = points[k][_coordinate];
  if (order > 2) {
    const auto evalSecond = [this](double at) { return EvalSecondDeriv(at); };
    jet[3] = HyxMathDifference(
        3, t, [this](double at) { return Eval(at); }, evalSecond);
  }
}

void HyxOffsetProfileEquationX::EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const {
  const int known = std::min(order, 1);
  IntervalVector c[3], w[2], n[2];
  for (int i = 0; i < 3; ++i) {
    HyxMathInterval values[3];
    _parts[i]->EvalJet(t, known + 1, values);
    for (int k = 0; k <= known + 1; ++k) c[k][i] = values[k];
  }
  _shift.GetDirections(c, known, w);
  const HyxMathInterval squareFromAxis = w[0].SquareNorm();
  // The low bound tells whether some place of t may lie on the axis, the high bound below whether
  // all of them do.
  if (_shift.IsOnAxis(squareFromAxis.GetLow())) {
    // Places on the axis take their directions from the profile beside it. Those in the middle of t stand for all.
    const double t0 = t.GetMiddle();
    const auto evalProfile = ProfileAt(t0);
    const auto getWayToMiddle = [&] { return _middle - t0; };
    HyxMathVector c0[3], onAxis[2];
    evalProfile(known + 1, c0, 0);
    _shift.GetDirectionsOnAxis(c0, known, evalProfile, getWayToMiddle, onAxis);
    const bool isAllOnAxis = _shift.IsOnAxis(squareFromAxis.GetHigh());
    // A positive product all over t means that the profile doesn't change sides there, so the
    // bounds of w can stay as they are.
    const bool isOnOneSide = (w[0] * IntervalVector(onAxis[0])).GetLow() > 0;
    if (isAllOnAxis) std::copy_n(onAxis, known + 1, w);
    else if (!isOnOneSide) w[0] = {};   // then no direction is known
  }
  _shift.GetNormals(c, w, known, n);

  // Where n may be null, its length divides to the whole line. But no coordinate of a unit vector lies beyond 1.
  const HyxMathInterval square = n[0].SquareNorm(), norm = square.Sqrt();
  // With an offset of 2 and no known direction, the clamp still keeps the value within 2 of the
  // profile's coordinate.
  const HyxMathInterval unit = (n[0][_coordinate] / norm).ClampTo({-1, 1});
  jet[0] = c[0][_coordinate] + _shift.offset * unit;
  // This is the derivative of n / |n|. It reuses the clamped coordinate, which keeps the bounds
  // narrower than a fresh quotient would.
  if (order > 0)
    jet[1] = c[1][_coordinate] + _shift.offset * ((n[1][_coordinate] - (n[0] * n[1]) / norm * unit) / norm);
  if (order > 1) jet[2] = HyxMathFunctionX::EvalSecondDeriv(t);
}

unsigned char HyxOffsetProfileEquationX::IsOption(int mask) const {
  // Further derivatives are refused here. For the value alone, the line below asks for the value
  // and the first derivative.
  if (mask & ~(HyxMathMaskValue | HyxMathMaskFirst | HyxMathMaskValueRange)) return 0;
  return HyxMathCompoundX::IsOption(mask | mask << 1);   // the bit of an order stands before that of the next
}

double HyxOffsetTabProfileEquationX::GetChebyshevConfidenceParametre() const {
  constexpr int lessSmoothType = 92;
  constexpr double confidence = 1e-5;
  const bool isNewer = HyxMathDirtyQelLevel() >= HyxQelVersionLevel_HyxOffsetTabProfileEquationX_ChebyshevConfidence;
  return isNewer && GetOwnCoordinate().IsATypeOf(lessSmoothType) ? -confidence : confidence;
}
