#pragma once
#include "HyxMathAxis.h"

// By default it is the identity. Rows and columns count from 0.
struct HyxMath3x3Matrix {
  double a[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};   // [row][column]

  constexpr double Determinant() const {
    const double minor0 = a[1][1] * a[2][2] - a[1][2] * a[2][1];
    const double minor1 = a[1][0] * a[2][2] - a[1][2] * a[2][0];
    const double minor2 = a[1][0] * a[2][1] - a[1][1] * a[2][0];
    return a[0][0] * minor0 - a[0][1] * minor1 + a[0][2] * minor2;
  }
  constexpr HyxMathVector Column(int i) const { return {a[0][i], a[1][i], a[2][i]}; }
  constexpr HyxMathVector operator*(const HyxMathVector& v) const {
    return {
        a[0][0] * v.x + a[0][1] * v.y + a[0][2] * v.z,
        a[1][0] * v.x + a[1][1] * v.y + a[1][2] * v.z,
        a[2][0] * v.x + a[2][1] * v.y + a[2][2] * v.z,
    };
  }
  constexpr HyxMath3x3Matrix operator*(const HyxMath3x3Matrix& first) const {
    return FromColumns(*this * first.Column(0), *this * first.Column(1), *this * first.Column(2));
  }
  static constexpr HyxMath3x3Matrix FromColumns(const HyxMathVector& u, const HyxMathVector& v,
                                                const HyxMathVector& w) {
    return {{{u.x, v.x, w.x}, {u.y, v.y, w.y}, {u.z, v.z, w.z}}};
  }
};

// By default it is the identity. a12 stands in the first row and the second column.
struct HyxMath2x2Matrix {
  double a11 = 1, a12 = 0, a21 = 0, a22 = 1;

  // Answers HyxMathSuccess; or HyxMathSingular, leaving `out` alone, when there is no inverse.
  HyxMathDiagnostic Inverse(HyxMath2x2Matrix& out) const;
  constexpr HyxMathPoint2D operator*(const HyxMathPoint2D& p) const {
    return {a11 * p.x + a12 * p.y, a21 * p.x + a22 * p.y};
  }
};

// An affine map of space: the point p goes to Matrix * p + Vector. By default it is the identity. It is applied with *,
// as in `map * point`. Products run from right to left: (a * b) * p is a * (b * p).
struct HyxMathTransformation {
  HyxMath3x3Matrix Matrix;
  HyxMathVector Vector;

  constexpr HyxMathTransformation() = default;
  constexpr HyxMathTransformation(const HyxMath3x3Matrix& matrix, const HyxMathVector& vector)
      : Matrix(matrix), Vector(vector) {}
  // The map that moves the origin and the three directions of `from` onto those of `to`.
  HyxMathTransformation(const HyxMathAxis& from, const HyxMathAxis& to);
  // The scaling by `ratio` that keeps `centre` in its place.
  constexpr HyxMathTransformation(const HyxMathPoint& centre, double ratio)
      : Matrix{{{ratio, 0, 0}, {0, ratio, 0}, {0, 0, ratio}}}, Vector((1 - ratio) * (centre - HyxMathO)) {}

  // The array holds 12 coefficients: the matrix row by row, then the vector. The second argument is not used.
  void GetCoef(double* c, int = 12) const;
  void SetCoef(const double* c, int = 12);

  // The map that applies `first`, and then this one.
  constexpr HyxMathTransformation operator*(const HyxMathTransformation& first) const {
    return {Matrix * first.Matrix, Matrix * first.Vector + Vector};
  }
  // Answers HyxMathSuccess; or HyxMathSingular, leaving `out` alone, when there is no inverse. `out` may be this map.
  HyxMathDiagnostic Inverse(HyxMathTransformation& out) const;
  constexpr double Determinant() const { return Matrix.Determinant(); }

  // Answers 1 when the map keeps all lengths, within 1e-10 of them. It may mirror.
  int IsIsometry() const;
  // Answers 1 when the map keeps all angles: the transpose of Matrix times Matrix is r^2 times the identity, within
  // 1e-10 r^2. Then `signedRatio`, unless it is null, receives the factor r on lengths, which is below 0 when the map
  // mirrors. A ratio within 1e-10 of 1 or -1 is given as exactly that, so that callers may compare it.
  int IsSimilitude(double* signedRatio = nullptr) const;
  // Answers 1 when the map scales around a centre: Matrix is k times the identity, within 1e-10 |k|, and k is not 0.
  // The identity counts as a scaling by 1 around the origin; a translation is no scaling. A ratio within 1e-10 of 1 or
  // -1 is given as exactly that. When it answers 0, `centre` and `ratio` are left alone.
  int IsScaling(HyxMathPoint& centre, double& ratio) const;
};

constexpr HyxMathPoint operator*(const HyxMathTransformation& t, const HyxMathPoint& p) {
  return HyxMathPoint(t.Matrix * (p - HyxMathO) + t.Vector);
}
// A vector is turned and scaled, but not translated.
constexpr HyxMathVector operator*(const HyxMathTransformation& t, const HyxMathVector& v) { return t.Matrix * v; }
// A direction is turned, and has length 1 again afterwards.
constexpr HyxMathDirection operator*(const HyxMathTransformation& t, const HyxMathDirection& d) { return t.Matrix * d; }

// A plane and an axis system are made anew from their moved origin and directions, so the directions have length 1
// again and those of a plane are perpendicular. A map that makes the directions dependent raises HyxMathInputError.
inline HyxMathPlane operator*(const HyxMathTransformation& t, const HyxMathPlane& plane) {
  return {t * plane.Origin, t.Matrix * plane.U, t.Matrix * plane.V};
}
inline HyxMathAxis operator*(const HyxMathTransformation& t, const HyxMathAxis& axis) {
  return {t * axis.Origin, t * axis.First, t * axis.Second, t * axis.Third};
}

// The map of numbers that takes x to a x + b. By default it is the identity.
struct HyxMathTransformation1D {
  double a = 1, b = 0;

  constexpr double Apply(double x) const { return a * x + b; }
  constexpr void GetCoef(double& factor, double& shift) const {
    factor = a;
    shift = b;
  }
  constexpr void SetCoef(double factor, double shift) {
    a = factor;
    b = shift;
  }
};

// An affine map of a plane: (x, y) goes to (c[0] x + c[2] y + c[4], c[1] x + c[3] y + c[5]). By default it is the
// identity.
struct HyxMathTransformation2D {
  double c[6] = {1, 0, 0, 1, 0, 0};

  // The array holds the 6 coefficients in the order of c: the matrix COLUMN by column, then the translation.
  void GetCoef(double* coefficients) const;
  void SetCoef(const double* coefficients);
  void GetMatrix(double& a11, double& a12, double& a21, double& a22) const {
    a11 = c[0];
    a12 = c[2];
    a21 = c[1];
    a22 = c[3];
  }

  // The map that applies `first`, and then this one.
  constexpr HyxMathTransformation2D operator*(const HyxMathTransformation2D& first) const;
  constexpr HyxMathPoint2D operator*(const HyxMathPoint2D& p) const {
    return {c[0] * p.x + c[2] * p.y + c[4], c[1] * p.x + c[3] * p.y + c[5]};
  }

  // Answers 1 when the map keeps all angles. Then `signedRatio`, unless it is null, receives the factor on lengths,
  // which is below 0 when the map mirrors. A ratio within 1e-10 of 1 or -1 is given as exactly that.
  int IsSimilitude(double* signedRatio = nullptr) const;
  // Answers 1 when the map scales around a centre, by a ratio that is not 0. The identity counts as a scaling by 1
  // around the origin; a translation is no scaling. When it answers 0, `centre` and `ratio` are left alone.
  int IsScaling(HyxMathPoint2D& centre, double& ratio) const;
};

// The base of maps of space that are not affine, such as a bend. A user writes the map of a point. Derivatives are
// taken from differences of it, unless the user's class knows them.
class HyxMathNonLinearTransformation {
public:
  virtual ~HyxMathNonLinearTransformation() = default;
  // A new copy, which the caller deletes.
  virtual HyxMathNonLinearTransformation* Duplicate() const = 0;

  virtual HyxMathPoint Apply(const HyxMathPoint&) const = 0;
  // The derivative of Apply at a point, along each of the given directions: one gives the first derivative, two the
  // second, and three the third. The order of the directions doesn't matter.
  virtual HyxMathVector EvalDeriv(const HyxMathPoint&, int order, const HyxMathVector* directions) const;
};
class HyxMathNonLinearTransformation2D;   // only a name: the class is defined nowhere

constexpr HyxMathTransformation2D HyxMathTransformation2D::operator*(const HyxMathTransformation2D& first) const {
  const double* f = first.c;
  return {{
      c[0] * f[0] + c[2] * f[1],
      c[1] * f[0] + c[3] * f[1],
      c[0] * f[2] + c[2] * f[3],
      c[1] * f[2] + c[3] * f[3],
      c[0] * f[4] + c[2] * f[5] + c[4],
      c[1] * f[4] + c[3] * f[5] + c[5],
  }};
}
