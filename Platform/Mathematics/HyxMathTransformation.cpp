#include "HyxMathTransformation.h"
#include <algorithm>

namespace {

// Callers compare ratios with 1.0 and -1.0.
double Snapped(double ratio) {
  return std::abs(std::abs(ratio) - 1) <= HyxTolerance::UnitEpsilon() ? std::copysign(1.0, ratio) : ratio;
}

// The common length of columns that are perpendicular to each other and equally long; 0 when they are not.
template <class Vector, size_t n> double LengthOfOrthogonal(const Vector (&columns)[n]) {
  double square = 0;
  for (const Vector& column : columns) square += column.SquareNorm() / n;
  for (size_t i = 0; i < n; ++i) {
    for (size_t j = 0; j <= i; ++j) {
      const double expected = i == j ? square : 0;
      if (!(std::abs(columns[i] * columns[j] - expected) <= HyxTolerance::UnitEpsilon() * square)) return 0;
    }
  }
  return std::sqrt(square);
}

template <class Vector, size_t n>
int IsSimilitude(const Vector (&columns)[n], double determinant, double* signedRatio) {
  const double length = LengthOfOrthogonal(columns);
  if (!(length > 0)) return 0;
  if (signedRatio) *signedRatio = Snapped(std::copysign(length, determinant));
  return 1;
}

template <class Vector, size_t n, class Point>
int IsScaling(const Vector (&columns)[n], const Vector& translation, Point& centre, double& ratio) {
  double mean = 0;
  for (size_t i = 0; i < n; ++i) mean += columns[i][i] / n;
  if (mean == 0) return 0;
  for (size_t i = 0; i < n; ++i)
    for (size_t j = 0; j < n; ++j)
      if (!(std::abs(columns[i][j] - (i == j ? mean : 0)) <= HyxTolerance::UnitEpsilon() * std::abs(mean))) return 0;

  const double k = Snapped(mean);
  if (k == 1 && !(translation.Norm() <= HyxFunctionEpsg())) return 0;
  centre = k == 1 ? Point() : Point(translation / (1 - k));
  ratio = k;
  return 1;
}

// The derivative of that order, from 1 to 3, along a straight line, from differences over four steps to either side.
// With the usual weights its error is of the eighth order, and of the sixth for the third derivative.
HyxMathVector DerivativeAlong(const HyxMathNonLinearTransformation& map, const HyxMathPoint& point, int order,
                              const HyxMathVector& direction) {
  // For a map that turns within a unit, a hundred units from the origin, the errors of the differences and those of
  // rounding are then alike.
  constexpr double step = 0.1;
  constexpr double weights[3][4] = {{4. / 5, -1. / 5, 4. / 105, -1. / 280},
                                    {8. / 5, -1. / 5, 8. / 315, -1. / 560},
                                    {-61. / 30, 169. / 120, -3. / 10, 7. / 240}};
  const double length = direction.Norm();
  if (!(length > HyxTolerance::UnitEpsilon())) return {};
  const HyxMathVector aside = step / length * direction;
  const HyxMathPoint centre = map.Apply(point);
  const double signBehind = order == 2 ? 1 : -1;
  HyxMathVector sum;
  for (int i = 1; i <= 4; ++i) {
    const HyxMathVector ahead = map.Apply(point + i * aside) - centre;
    const HyxMathVector behind = map.Apply(point - i * aside) - centre;
    sum += weights[order - 1][i - 1] * (ahead + signBehind * behind);
  }
  return std::pow(length / step, order) * sum;
}

}

HyxMathDiagnostic HyxMath2x2Matrix::Inverse(HyxMath2x2Matrix& out) const {
  const double determinant = a11 * a22 - a12 * a21;
  if (!(std::abs(determinant) > HyxTolerance::RelativeEpsilon() * std::hypot(a11, a21) * std::hypot(a12, a22)))
    return HyxMathSingular;
  out = {a22 / determinant, -a12 / determinant, -a21 / determinant, a11 / determinant};
  return HyxMathSuccess;
}

HyxMathTransformation::HyxMathTransformation(const HyxMathAxis& from, const HyxMathAxis& to) {
  const auto ontoAxis = [](const HyxMathAxis& axis) {
    return HyxMathTransformation(HyxMath3x3Matrix::FromColumns(axis.First, axis.Second, axis.Third),
                                 axis.Origin - HyxMathO);
  };
  ontoAxis(from).Inverse(*this);   // the directions of an axis system are independent
  *this = ontoAxis(to) * *this;
}

void HyxMathTransformation::GetCoef(double* c, int) const {
  std::copy_n(&Matrix.a[0][0], 9, c);
  c[9] = Vector.x;
  c[10] = Vector.y;
  c[11] = Vector.z;
}

void HyxMathTransformation::SetCoef(const double* c, int) {
  std::copy_n(c, 9, &Matrix.a[0][0]);
  Vector = {c[9], c[10], c[11]};
}

HyxMathDiagnostic HyxMathTransformation::Inverse(HyxMathTransformation& out) const {
  const HyxMathVector u = Matrix.Column(0), v = Matrix.Column(1), w = Matrix.Column(2);
  const double determinant = Determinant();
  if (!(std::abs(determinant) > HyxTolerance::RelativeEpsilon() * u.Norm() * v.Norm() * w.Norm()))
    return HyxMathSingular;
  const HyxMathVector rows[] = {(v ^ w) / determinant, (w ^ u) / determinant, (u ^ v) / determinant};
  const HyxMathVector translation = Vector;   // out may be this very map
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) out.Matrix.a[i][j] = rows[i][j];
    out.Vector[i] = -(rows[i] * translation);
  }
  return HyxMathSuccess;
}

int HyxMathTransformation::IsIsometry() const {
  double ratio;
  return IsSimilitude(&ratio) && std::abs(ratio) == 1;
}

int HyxMathTransformation::IsSimilitude(double* signedRatio) const {
  return ::IsSimilitude({Matrix.Column(0), Matrix.Column(1), Matrix.Column(2)}, Determinant(), signedRatio);
}

int HyxMathTransformation::IsScaling(HyxMathPoint& centre, double& ratio) const {
  return ::IsScaling({Matrix.Column(0), Matrix.Column(1), Matrix.Column(2)}, Vector, centre, ratio);
}

// A derivative is a symmetric form. It is known from its values for one direction taken several times, which are the
// derivatives along a line.
HyxMathVector HyxMathNonLinearTransformation::EvalDeriv(const HyxMathPoint& point, int order,
                                                        const HyxMathVector* directions) const {
  if (order == 0) return Apply(point) - HyxMathO;
  HyxMathVector unit[3];   // directions of very different lengths would lose digits
  double scale = 1;
  for (int i = 0; i < order; ++i) {
    const double length = directions[i].Norm();
    if (!(length > 0)) return {};
    unit[i] = directions[i] / length;
    scale *= length;
  }
  const auto along = [&](const HyxMathVector& direction) { return DerivativeAlong(*this, point, order, direction); };
  const auto& [a, b, c] = unit;
  if (order == 1) return scale * along(a);
  if (order == 2) return scale / 4 * (along(a + b) - along(a - b));
  return scale / 24 * (along(a + b + c) - along(a + b - c) - along(a - b + c) + along(a - b - c));
}

void HyxMathTransformation2D::GetCoef(double* coefficients) const { std::copy_n(c, 6, coefficients); }
void HyxMathTransformation2D::SetCoef(const double* coefficients) { std::copy_n(coefficients, 6, c); }

int HyxMathTransformation2D::IsSimilitude(double* signedRatio) const {
  return ::IsSimilitude<HyxMathVector2D, 2>({{c[0], c[1]}, {c[2], c[3]}}, c[0] * c[3] - c[1] * c[2], signedRatio);
}

int HyxMathTransformation2D::IsScaling(HyxMathPoint2D& centre, double& ratio) const {
  return ::IsScaling<HyxMathVector2D, 2>({{c[0], c[1]}, {c[2], c[3]}}, {c[4], c[5]}, centre, ratio);
}
