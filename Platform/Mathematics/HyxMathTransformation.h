#pragma once
#include "HyxMathAxis.h"

struct HyxMath3x3Matrix {
  double a[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};   // [row][column]

  constexpr double Determinant() const {
    return a[0][0] * (a[1][1] * a[2][2] - a[1][2] * a[2][1]) - a[0][1] * (a[1][0] * a[2][2] - a[1][2] * a[2][0]) +
           a[0][2] * (a[1][0] * a[2][1] - a[1][1] * a[2][0]);
  }
  constexpr HyxMathVector Column(int i) const { return {a[0][i], a[1][i], a[2][i]}; }
  constexpr HyxMathVector operator*(const HyxMathVector& v) const {
    return {a[0][0] * v.x + a[0][1] * v.y + a[0][2] * v.z, a[1][0] * v.x + a[1][1] * v.y + a[1][2] * v.z,
            a[2][0] * v.x + a[2][1] * v.y + a[2][2] * v.z};
  }
  constexpr HyxMath3x3Matrix operator*(const HyxMath3x3Matrix& first) const {
    return FromColumns(*this * first.Column(0), *this * first.Column(1), *this * first.Column(2));
  }
  static constexpr HyxMath3x3Matrix FromColumns(const HyxMathVector& u, const HyxMathVector& v,
                                                const HyxMathVector& w) {
    return {{{u.x, v.x, w.x}, {u.y, v.y, w.y}, {u.z, v.z, w.z}}};
  }
};

struct HyxMath2x2Matrix {
  double a11 = 1, a12 = 0, a21 = 0, a22 = 1;

  HyxMathDiagnostic Inverse(HyxMath2x2Matrix& out) const;   // 10 and out untouched when singular
  constexpr HyxMathPoint2D operator*(const HyxMathPoint2D& p) const {
    return {a11 * p.x + a12 * p.y, a21 * p.x + a22 * p.y};
  }
};

// Affine maps. Products run from right to left: (a * b) * p = a * (b * p).
//
// A similitude keeps angles: its matrix M has M'M = r^2 times the identity, within 1e-10 r^2. The signed ratio is below
// 0 when it mirrors. A scaling has k times the identity, within 1e-10 |k|, k not 0. With k = 1 it is one only without
// translation; its centre is the origin. Ratios within 1e-10 of 1 or -1 are answered as exactly that, so that callers
// may compare. What is not found is left untouched.

// p -> Matrix * p + Vector
struct HyxMathTransformation {
  HyxMath3x3Matrix Matrix;
  HyxMathVector Vector;

  constexpr HyxMathTransformation() = default;
  constexpr HyxMathTransformation(const HyxMath3x3Matrix& matrix, const HyxMathVector& vector)
      : Matrix(matrix), Vector(vector) {}
  // moves origin and directions of one onto those of the other
  HyxMathTransformation(const HyxMathAxis& from, const HyxMathAxis& to);
  constexpr HyxMathTransformation(const HyxMathPoint& centre, double ratio)
      : Matrix{{{ratio, 0, 0}, {0, ratio, 0}, {0, 0, ratio}}}, Vector((1 - ratio) * (centre - HyxMathO)) {}

  void GetCoef(double* c, int = 12) const;   // the matrix row by row, then the vector
  void SetCoef(const double* c, int = 12);

  constexpr HyxMathTransformation operator*(const HyxMathTransformation& first) const {
    return {Matrix * first.Matrix, Matrix * first.Vector + Vector};
  }
  HyxMathDiagnostic Inverse(HyxMathTransformation& out) const;   // 10 and out untouched when singular
  constexpr double Determinant() const { return Matrix.Determinant(); }

  int IsIsometry() const;   // a similitude of ratio 1 or -1
  int IsSimilitude(double* signedRatio = nullptr) const;
  int IsScaling(HyxMathPoint& centre, double& ratio) const;
};

constexpr HyxMathPoint operator*(const HyxMathTransformation& t, const HyxMathPoint& p) {
  return HyxMathPoint(t.Matrix * (p - HyxMathO) + t.Vector);
}
// not translated
constexpr HyxMathVector operator*(const HyxMathTransformation& t, const HyxMathVector& v) { return t.Matrix * v; }
// of unit length
constexpr HyxMathDirection operator*(const HyxMathTransformation& t, const HyxMathDirection& d) { return t.Matrix * d; }

// Made anew from what moved. A map that flattens them is refused with HyxMathInputError.
inline HyxMathPlane operator*(const HyxMathTransformation& t, const HyxMathPlane& plane) {
  return {t * plane.Origin, t.Matrix * plane.U, t.Matrix * plane.V};
}
inline HyxMathAxis operator*(const HyxMathTransformation& t, const HyxMathAxis& axis) {
  return {t * axis.Origin, t * axis.First, t * axis.Second, t * axis.Third};
}

// x -> a x + b
struct HyxMathTransformation1D {
  double a = 1, b = 0;

  constexpr double Apply(double x) const { return a * x + b; }
  constexpr void GetCoef(double& a, double& b) const { a = this->a, b = this->b; }
  constexpr void SetCoef(double a, double b) { this->a = a, this->b = b; }
};

// (x, y) -> (c0 x + c2 y + c4, c1 x + c3 y + c5)
struct HyxMathTransformation2D {
  double c[6] = {1, 0, 0, 1, 0, 0};

  void GetCoef(double* coefficients) const;
  void SetCoef(const double* coefficients);
  void GetMatrix(double& a11, double& a12, double& a21, double& a22) const {
    a11 = c[0], a12 = c[2], a21 = c[1], a22 = c[3];
  }

  constexpr HyxMathTransformation2D operator*(const HyxMathTransformation2D& first) const;
  constexpr HyxMathPoint2D operator*(const HyxMathPoint2D& p) const {
    return {c[0] * p.x + c[2] * p.y + c[4], c[1] * p.x + c[3] * p.y + c[5]};
  }

  int IsSimilitude(double* signedRatio = nullptr) const;
  int IsScaling(HyxMathPoint2D& centre, double& ratio) const;
};

// Any other map of space, derived by those who have one.
class HyxMathNonLinearTransformation {
public:
  virtual ~HyxMathNonLinearTransformation() = default;
  virtual HyxMathNonLinearTransformation* Duplicate() const = 0;   // new, the caller's
};
class HyxMathNonLinearTransformation2D;

constexpr HyxMathTransformation2D HyxMathTransformation2D::operator*(const HyxMathTransformation2D& first) const {
  const double* f = first.c;
  return {{c[0] * f[0] + c[2] * f[1], c[1] * f[0] + c[3] * f[1], c[0] * f[2] + c[2] * f[3], c[1] * f[2] + c[3] * f[3],
           c[0] * f[4] + c[2] * f[5] + c[4], c[1] * f[4] + c[3] * f[5] + c[5]}};
}
