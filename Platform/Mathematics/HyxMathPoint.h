#pragma once
#include <cmath>

// Points, vectors and directions are plain values: n of them are 3 n doubles in a row.

struct HyxMathVector {
  double x = 0, y = 0, z = 0;

  constexpr HyxMathVector() = default;
  constexpr HyxMathVector(double x, double y, double z) : x(x), y(y), z(z) {}

  double& operator[](int i) { return i == 0 ? x : (i == 1 ? y : z); }   // 0, 1, 2
  const double& operator[](int i) const { return i == 0 ? x : (i == 1 ? y : z); }

  constexpr HyxMathVector operator+(const HyxMathVector& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr HyxMathVector operator-(const HyxMathVector& v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr HyxMathVector operator-() const { return {-x, -y, -z}; }
  constexpr HyxMathVector operator*(double s) const { return {x * s, y * s, z * s}; }
  constexpr friend HyxMathVector operator*(double s, const HyxMathVector& v) { return v * s; }
  constexpr HyxMathVector operator/(double s) const { return {x / s, y / s, z / s}; }
  constexpr HyxMathVector& operator+=(const HyxMathVector& v) { return *this = *this + v; }
  constexpr HyxMathVector& operator-=(const HyxMathVector& v) { return *this = *this - v; }
  constexpr HyxMathVector& operator*=(double s) { return *this = *this * s; }

  constexpr double operator*(const HyxMathVector& v) const { return x * v.x + y * v.y + z * v.z; }   // dot product
  // Cross product. ^ binds weaker than +, * and ==, so it stands in parentheses.
  constexpr HyxMathVector operator^(const HyxMathVector& v) const {
    return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
  }

  constexpr double SquareNorm() const { return *this * *this; }
  double Norm() const { return std::sqrt(SquareNorm()); }
  constexpr void Normalize();                   // a null vector becomes (1, 0, 0)
  double AngleTo(const HyxMathVector&) const;   // 0 to pi; 0 with a null vector
};

struct HyxMathPoint {
  double x = 0, y = 0, z = 0;

  constexpr HyxMathPoint() = default;
  constexpr HyxMathPoint(double x, double y, double z) : x(x), y(y), z(z) {}
  // where the vector leads from the origin
  constexpr explicit HyxMathPoint(const HyxMathVector& v) : x(v.x), y(v.y), z(v.z) {}

  double& operator[](int i) { return i == 0 ? x : (i == 1 ? y : z); }
  const double& operator[](int i) const { return i == 0 ? x : (i == 1 ? y : z); }

  constexpr HyxMathVector operator-(const HyxMathPoint& p) const { return {x - p.x, y - p.y, z - p.z}; }
  constexpr HyxMathPoint operator+(const HyxMathVector& v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr HyxMathPoint operator-(const HyxMathVector& v) const { return {x - v.x, y - v.y, z - v.z}; }

  // Weighted sums.
  constexpr HyxMathPoint operator*(double s) const { return {x * s, y * s, z * s}; }
  constexpr friend HyxMathPoint operator*(double s, const HyxMathPoint& p) { return p * s; }
  constexpr HyxMathPoint operator+(const HyxMathPoint& p) const { return {x + p.x, y + p.y, z + p.z}; }

  constexpr double SquareDistanceTo(const HyxMathPoint& p) const { return (*this - p).SquareNorm(); }
  double DistanceTo(const HyxMathPoint& p) const { return std::sqrt(SquareDistanceTo(p)); }
};

// A vector of unit length.
struct HyxMathDirection : HyxMathVector {
  constexpr HyxMathDirection() : HyxMathVector(1, 0, 0) {}
  constexpr HyxMathDirection(const HyxMathVector& v) : HyxMathVector(v) { Normalize(); }
  constexpr HyxMathDirection(double x, double y, double z) : HyxMathVector(x, y, z) { Normalize(); }
};

struct HyxMathVector2D {
  double x = 0, y = 0;

  constexpr HyxMathVector2D() = default;
  constexpr HyxMathVector2D(double x, double y) : x(x), y(y) {}

  double& operator[](int i) { return i == 0 ? x : y; }   // 0, 1
  const double& operator[](int i) const { return i == 0 ? x : y; }

  constexpr HyxMathVector2D operator+(const HyxMathVector2D& v) const { return {x + v.x, y + v.y}; }
  constexpr HyxMathVector2D operator-(const HyxMathVector2D& v) const { return {x - v.x, y - v.y}; }
  constexpr HyxMathVector2D operator-() const { return {-x, -y}; }
  constexpr HyxMathVector2D operator*(double s) const { return {x * s, y * s}; }
  constexpr friend HyxMathVector2D operator*(double s, const HyxMathVector2D& v) { return v * s; }
  constexpr HyxMathVector2D operator/(double s) const { return {x / s, y / s}; }
  constexpr HyxMathVector2D& operator+=(const HyxMathVector2D& v) { return *this = *this + v; }
  constexpr HyxMathVector2D& operator-=(const HyxMathVector2D& v) { return *this = *this - v; }
  constexpr HyxMathVector2D& operator*=(double s) { return *this = *this * s; }
  constexpr double operator*(const HyxMathVector2D& v) const { return x * v.x + y * v.y; }   // dot product

  constexpr double SquareNorm() const { return *this * *this; }
  double Norm() const { return std::sqrt(SquareNorm()); }
  constexpr void Normalize();   // a null vector becomes (1, 0)
};

struct HyxMathPoint2D {
  double x = 0, y = 0;

  constexpr HyxMathPoint2D() = default;
  constexpr HyxMathPoint2D(double x, double y) : x(x), y(y) {}
  constexpr explicit HyxMathPoint2D(const HyxMathVector2D& v) : x(v.x), y(v.y) {}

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
  // the square had left the range of exact numbers
  *this = *this / std::fmax(std::fmax(std::abs(x), std::abs(y)), std::abs(z));
  *this = *this / Norm();
}

inline double HyxMathVector::AngleTo(const HyxMathVector& v) const {
  return std::atan2((*this ^ v).Norm(), *this * v + 0.0);   // of 0 and -0 the answer would be pi
}

constexpr void HyxMathVector2D::Normalize() {
  HyxMathVector v(x, y, 0);
  v.Normalize();
  *this = {v.x, v.y};
}

constexpr HyxMathPoint HyxMathO;
constexpr HyxMathDirection HyxMathI;
constexpr HyxMathDirection HyxMathJ(0, 1, 0);
constexpr HyxMathDirection HyxMathK(0, 0, 1);

template <class T> class HyxRawColl;   // HyxRawColl.h
typedef HyxRawColl<HyxMathPoint> HyxListValHyxMathPoint;
