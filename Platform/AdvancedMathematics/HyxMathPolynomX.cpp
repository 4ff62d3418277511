/*
 * Handles polynomials stored as coefficients of the powers of (t - origin), lowest first. Numbers
 * are evaluated by Horner's scheme, intervals through HyxMathPolynomRange. The functions that make
 * new polynomials finish their coefficients in a separate vector before they set the result, so
 * the result may be one of the operands. Two functions at the end compute coefficients that match
 * given values and derivatives at both ends of an interval.
 */
#include "HyxMathPolynomX.h"
#include "HyxMathPolynomRange.h"
#include "HyxMathStream.h"
#include "HyxQelnull.h"

namespace {
// Without coefficients it gives zeros, as many as the degree needs.
std::vector<double> Copy(int degree, const double* coefficients) {
  if (degree < 0) HyxQelnull();
  return coefficients ? std::vector<double>(coefficients, coefficients + degree + 1) : std::vector<double>(degree + 1);
}

// Horner's scheme: the derivatives up to the order in one pass.
template <int order> void Horner(const std::vector<double>& a, double x, double* jet) {
  // d[i] gathers the i-th derivative divided by i!. The inner loop runs downwards because d[i]
  // needs d[i - 1] from before this step. For 1 + 2x + 3x^2 at x = 2, d[0] goes 3, 8, 17 and d[1]
  // goes 0, 3, 14.
  double d[order + 1] = {};
  for (size_t k = a.size(); k-- > 0;) {
    for (int i = order; i > 0; --i) d[i] = d[i] * x + d[i - 1];
    d[0] = d[0] * x + a[k];
  }
  constexpr double factorials[] = {1, 1, 2, 6};
  for (int i = 0; i <= order; ++i) jet[i] = d[i] * factorials[i];
}

std::vector<double> Derivative(const HyxMathPolynomX& p, int order) {
  const int degree = p.GetDegree() - order;
  // Where the order exceeds the degree, one coefficient 0 remains, so that the result is never
  // empty.
  std::vector<double> result(std::max(degree, 0) + 1);
  for (int k = 0; k <= degree; ++k)
    result[k] = p.GetCoefficients()[k + order] * HyxMathFallingFactorial(k + order, order);
  return result;
}

void Set(HyxMathPolynomX& p, const std::vector<double>& coefficients, double origin) {
  p.SetCoefficients(static_cast<int>(coefficients.size()) - 1, coefficients.data());
  p.SetOrigin(origin);
}
}

HyxMathPolynomX::HyxMathPolynomX(int degree, const double* coefficients, double origin)
    : _coefficients(Copy(degree, coefficients)), _origin(origin) {}

void HyxMathPolynomX::SetCoefficients(int degree, const double* coefficients) {
  _coefficients = Copy(degree, coefficients);
}

// Puts c times the new variable in place of the old: 3x^2 with c = 2 becomes 12x^2. The origin is
// divided by c, which is why 0 is refused.
void HyxMathPolynomX::ApplyScalingOnVariable(double c) {
  if (!(std::abs(c) > 0)) HyxQelnull();
  double power = 1;
  for (double& a : _coefficients) {
    a *= power;
    power *= c;
  }
  _origin /= c;
}

void HyxMathPolynomX::ApplyFormalShiftOnVariable(double s) {
  // Around the point where the new variable is 0, by repeated synthetic division.
  const double x = s - _origin;
  const size_t n = _coefficients.size();
  // Each pass finishes one more coefficient, from the lowest on. For x^2 and a shift of 1, the
  // coefficients 0, 0, 1 become 1, 1, 1 and then 1, 2, 1.
  for (size_t first = 0; first + 1 < n; ++first)
    for (size_t k = n - 1; k-- > first;) _coefficients[k] += x * _coefficients[k + 1];
  _origin = 0;
}

double HyxMathPolynomX::Eval(const double& t) const {
  double f;
  Horner<0>(_coefficients, t - _origin, &f);
  return f;
}

void HyxMathPolynomX::EvalJet(double t, int order, double* jet) const {
  constexpr decltype(&Horner<0>) horner[] = {Horner<0>, Horner<1>, Horner<2>, Horner<3>};
  // The order picks the table entry unchecked, so it has to lie between 0 and 3.
  horner[order](_coefficients, t - _origin, jet);
}

void HyxMathPolynomX::EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const {
  EvalDifference(t, order, jet, 0, nullptr);
}

// The coefficients of `other` are read up to this polynomial's degree and taken about this origin,
// so it needs at least that degree and the same origin.
void HyxMathPolynomX::EvalDifference(const HyxMathInterval& t, int order, HyxMathInterval* jet, double factor,
                                     const HyxMathPolynomX* other) const {
  const HyxMathInterval x(t.GetLow() - _origin, t.GetHigh() - _origin);
  const double* c = GetCoefficients();
  const double* d = other ? other->GetCoefficients() : nullptr;
  for (int i = 0; i <= order; ++i)
    jet[i] = HyxMathPolynomRange(c, GetDegree(), 0, i, 0, x, HyxMathInterval(), factor, d);
}

void HyxMathPolynomX::StreamData(HyxMathStream& stream) const {
  // A linear polynomial is written as its coefficients alone, so a reader has to know beforehand
  // that it is linear.
  if (!IsLinear()) {
    stream.WriteLong(GetDegree());
    stream.WriteDouble(_origin);
  }
  stream.WriteDouble(GetCoefficients(), GetDegree() + 1);
}

// The result takes the origin of a, so both factors need the same one.
void Product(const HyxMathPolynomX& a, const HyxMathPolynomX& b, HyxMathPolynomX& result) {
  std::vector<double> product(a.GetDegree() + b.GetDegree() + 1);
  for (int i = 0; i <= a.GetDegree(); ++i)
    for (int j = 0; j <= b.GetDegree(); ++j) product[i + j] += a.GetCoefficients()[i] * b.GetCoefficients()[j];
  Set(result, product, a.GetOrigin());
}

void FirstDeriv(const HyxMathPolynomX& p, HyxMathPolynomX& result) { Set(result, Derivative(p, 1), p.GetOrigin()); }

void SecondDeriv(const HyxMathPolynomX& p, HyxMathPolynomX& result) { Set(result, Derivative(p, 2), p.GetOrigin()); }

// The caller owns the new polynomial.
HyxMathPolynomX* ThirdDeriv(const HyxMathPolynomX& p) {
  const std::vector<double> derivative = Derivative(p, 3);
  return new HyxMathPolynomX(static_cast<int>(derivative.size()) - 1, derivative.data(), p.GetOrigin());
}

// The temporary list lives until the base class has copied it.
HyxMathLinearX::HyxMathLinearX(double a0, double a1) : HyxMathPolynomX(1, std::data({a0, a1}), 0.0) {}

// Cubic over 0 to L with values p0, p1 and slopes d0, d1 at the ends. Values 0 and 1 with slopes 0
// and L = 1 give 3x^2 - 2x^3. For L = 0 only the line from the start is left.
void HyxMathPointsToCubic(double p0, double d0, double p1, double d1, double L, double out[4]) {
  out[0] = p0;
  out[1] = d0;
  std::fill(out + 2, out + 4, 0.0);
  if (L == 0) return;
  const double chord = (p1 - p0) / L;
  out[2] = (3 * chord - 2 * d0 - d1) / L;
  out[3] = (d0 + d1 - 2 * chord) / (L * L);
}

// Like the cubic, with second derivatives e0 and e1 as well. The first three coefficients settle
// the start, and the others, which vanish there up to the second derivative, correct the far end.
// Going from 0 to 1 over L = 1 with all derivatives 0 gives p = 1, d = e = 0, thus 10x^3 - 15x^4 +
// 6x^5.
void HyxMathHermiteQuintic(double p0, double d0, double e0, double p1, double d1, double e1, double L, double out[6]) {
  out[0] = p0;
  out[1] = d0;
  out[2] = e0 / 2;
  std::fill(out + 3, out + 6, 0.0);
  if (L == 0) return;
  // What the parabola from the start misses at the other end.
  const double p = (p1 - p0 - L * (d0 + L * e0 / 2)) / (L * L * L);
  const double d = (d1 - d0 - L * e0) / (L * L);
  const double e = (e1 - e0) / L;
  out[3] = 10 * p - 4 * d + e / 2;
  out[4] = (-15 * p + 7 * d - e) / L;
  out[5] = (6 * p - 3 * d + e / 2) / (L * L);
}
