#pragma once
#include <cmath>

// Points, vectors and directions are plain values that belong to no container. In memory, n of them are 3 n doubles in
// a row. Lengths are in the unit of the model, which is the millimetre; angles are in radians. There is no operator==:
// compare a distance with a tolerance (HyxTolerance.h).

// A displacement in space. By default it is the null vector.
struct HyxMathVector {
  double x = 0, y = 0, z = 0;

  constexpr HyxMathVector() = default;
  constexpr HyxMathVector(double dx, double dy, double dz) : x(dx), y(dy), z(dz) {}

  // The coordinates by number: 0 is x, 1 is y and 2 is z. The number is not checked.
  double& operator[](int i) { return i == 0 ? x : (i == 1 ? y : z); }
  const double& operator[](int i) const { return i == 0 ? x : (i == 1 ? y : z); }

  constexpr HyxMathVector operator+(const HyxMathVector& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr HyxMathVector operator-(const HyxMathVector& v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr HyxMathVector operator-() const { return {-x, -y, -z}; }
  constexpr HyxMathVector operator*(double s) const { return {x * s, y * s, z * s}; }
  constexpr friend HyxMathVector operator*(double s, const HyxMathVector& v) { return v * s; }
  constexpr HyxMathVector operator/(double s) const { return {x / s, y / s, z / s}; }
  constexpr HyxMathVector& operator+=(const HyxMathVector& v) {
    *this = *this + v;
    return *this;
  }
  constexpr HyxMathVector& operator-=(const HyxMathVector& v) {
    *this = *this - v;
    return *this;
  }
  constexpr HyxMathVector& operator*=(double s) {
    *this = *this * s;
    return *this;
  }

  // The dot product.
  constexpr double operator*(const HyxMathVector& v) const { return x * v.x + y * v.y + z * v.z; }
  // The cross product. In C++, ^ binds more weakly than +, * and ==, so write it in parentheses: (a ^ b) * c.
  constexpr HyxMathVector operator^(const HyxMathVector& v) const {
    return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
  }

  constexpr double SquareNorm() const { return *this * *this; }
  double Norm() const { return std::sqrt(SquareNorm()); }
  // Scales the vector to length 1. A null vector becomes (1, 0, 0), without an error.
  constexpr void Normalize();
  // The angle between the vectors, from 0 to pi. It is 0 when one of them is null.
  double AngleTo(const HyxMathVector& v) const;
};

// A place in space. By default it is the origin.
struct HyxMathPoint {
  double x = 0, y = 0, z = 0;

  constexpr HyxMathPoint() = default;
  constexpr HyxMathPoint(double x0, double y0, double z0) : x(x0), y(y0), z(z0) {}
  // The point to which the vector leads from the origin. The way back is `point - HyxMathO`.
  constexpr explicit HyxMathPoint(const HyxMathVector& v) : x(v.x), y(v.y), z(v.z) {}

  // The coordinates by number: 0 is x, 1 is y and 2 is z. The number is not checked.
  double& operator[](int i) { return i == 0 ? x : (i == 1 ? y : z); }
  const double& operator[](int i) const { return i == 0 ? x : (i == 1 ? y : z); }

  constexpr HyxMathVector operator-(const HyxMathPoint& p) const { return {x - p.x, y - p.y, z - p.z}; }
  constexpr HyxMathPoint operator+(const HyxMathVector& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr HyxMathPoint operator-(const HyxMathVector& v) const { return {x - v.x, y - v.y, z - v.z}; }

  // Points can be scaled and added, for weighted sums such as 0.5 * (a + b).
  constexpr HyxMathPoint operator*(double s) const { return {x * s, y * s, z * s}; }
  constexpr friend HyxMathPoint operator*(double s, const HyxMathPoint& p) { return p * s; }
  constexpr HyxMathPoint operator+(const HyxMathPoint& p) const { return {x + p.x, y + p.y, z + p.z}; }

  constexpr double SquareDistanceTo(const HyxMathPoint& p) const { return (*this - p).SquareNorm(); }
  double DistanceTo(const HyxMathPoint& p) const { return std::sqrt(SquareDistanceTo(p)); }
};

// A vector of unit length, by default (1, 0, 0). The constructors scale what they are given, and turn a null vector
// into (1, 0, 0) without an error. The inherited operations that change a vector, such as +=, don't scale it again.
struct HyxMathDirection : HyxMathVector {
  constexpr HyxMathDirection() : HyxMathVector(1, 0, 0) {}
  constexpr HyxMathDirection(const HyxMathVector& v) : HyxMathVector(v) { Normalize(); }
  constexpr HyxMathDirection(double dx, double dy, double dz) : HyxMathVector(dx, dy, dz) { Normalize(); }
};

// A displacement in a plane. By default it is the null vector.
struct HyxMathVector2D {
  double x = 0, y = 0;

  constexpr HyxMathVector2D() = default;
  constexpr HyxMathVector2D(double dx, double dy) : x(dx), y(dy) {}

  // The coordinates by number: 0 is x and 1 is y. The number is not checked.
  double& operator[](int i) { return i == 0 ? x : y; }
  const double& operator[](int i) const { return i == 0 ? x : y; }

  constexpr HyxMathVector2D operator+(const HyxMathVector2D& v) const { return {x + v.x, y + v.y}; }
  constexpr HyxMathVector2D operator-(const HyxMathVector2D& v) const { return {x - v.x, y - v.y}; }
  constexpr HyxMathVector2D operator-() const { return {-x, -y}; }
  constexpr HyxMathVector2D operator*(double s) const { return {x * s, y * s}; }
  constexpr friend HyxMathVector2D operator*(double s, const HyxMathVector2D& v) { return v * s; }
  constexpr HyxMathVector2D operator/(double s) const { return {x / s, y / s}; }
  constexpr HyxMathVector2D& operator+=(const HyxMathVector2D& v) {
    *this = *this + v;
    return *this;
  }
  constexpr HyxMathVector2D& operator-=(const HyxMathVector2D& v) {
    *this = *this - v;
    return *this;
  }
  constexpr HyxMathVector2D& operator*=(double s) {
    *this = *this * s;
    return *this;
  }

  // The dot product.
  constexpr double operator*(const HyxMathVector2D& v) const { return x * v.x + y * v.y; }

  constexpr double SquareNorm() const { return *this * *this; }
  double Norm() const { return std::sqrt(SquareNorm()); }
  // Scales the vector to length 1. A null vector becomes (1, 0), without an error.
  constexpr void Normalize();
};

// A place in a plane, or a pair of parameters of a surface with u in x and v in y. By default it is the origin.
struct HyxMathPoint2D {
  double x = 0, y = 0;

  constexpr HyxMathPoint2D() = default;
  constexpr HyxMathPoint2D(double x0, double y0) : x(x0), y(y0) {}
  // The point to which the vector leads from the origin.
  constexpr explicit HyxMathPoint2D(const HyxMathVector2D& v) : x(v.x), y(v.y) {}

  // The coordinates by number: 0 is x and 1 is y. The number is not checked.
  double& operator[](int i) { return i == 0 ? x : y; }
  const double& operator[](int i) const { return i == 0 ? x : y; }

  constexpr HyxMathVector2D operator-(const HyxMathPoint2D& p) const { return {x - p.x, y - p.y}; }
  constexpr HyxMathPoint2D operator+(const HyxMathVector2D& v) const { return {x + v.x, y + v.y}; }
  constexpr HyxMathPoint2D operator-(const HyxMathVector2D& v) const { return {x - v.x, y - v.y}; }
  constexpr HyxMathPoint2D operator*(double s) const { return {x * s, y * s}; }
  constexpr friend HyxMathPoint2D operator*(double s, const HyxMathPoint2D& p) { return p * s; }
  constexpr HyxMathPoint2D operator+(const HyxMathPoint2D& p) const { return {x + p.x, y + p.y}; }

  constexpr double SquareDistanceTo(const HyxMathPoint2D& p) const { return (*this - p).SquareNorm(); }
  double DistanceTo(const HyxMathPoint2D& p) const { return std::sqrt(SquareDistanceTo(p)); }
};

constexpr void HyxMathVector::Normalize() {
  const double square = SquareNorm();
  // A unit vector stays bit for bit. Only this case can be a constant: std::sqrt is not constexpr.
  if (square == 1) return;
  if (square > 1e-200 && square < 1e200) {
    *this = *this / std::sqrt(square);
    return;
  }
  if (x == 0 && y == 0 && z == 0) {
    *this = {1, 0, 0};
    return;
  }
  // The square is close to an overflow or underflow, or beyond: divide by the largest coordinate first.
  *this = *this / std::fmax(std::fmax(std::abs(x), std::abs(y)), std::abs(z));
  *this = *this / Norm();
}

inline double HyxMathVector::AngleTo(const HyxMathVector& v) const {
  // Adding 0 turns a dot product of -0 into 0: atan2(0, -0) would be pi.
  return std::atan2((*this ^ v).Norm(), *this * v + 0.0);
}

constexpr void HyxMathVector2D::Normalize() {
  HyxMathVector v(x, y, 0);
  v.Normalize();
  *this = {v.x, v.y};
}

// The origin, and the directions of the x, y and z axes.
constexpr HyxMathPoint HyxMathO;
constexpr HyxMathDirection HyxMathI;
constexpr HyxMathDirection HyxMathJ(0, 1, 0);
constexpr HyxMathDirection HyxMathK(0, 0, 1);

template <class T> class HyxRawColl;   // HyxRawColl.h
// A list of points whose positions count from 1.
typedef HyxRawColl<HyxMathPoint> HyxListValHyxMathPoint;
