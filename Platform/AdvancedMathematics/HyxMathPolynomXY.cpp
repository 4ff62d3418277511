/*
 * Evaluates functions of two variables with their partial derivatives, at single points, along
 * rows of points that share u, and over intervals. The polynomial does its own arithmetic by
 * Horner's scheme. The sum, the piecewise function, the fraction and the scaled function let their
 * parts fill a jet and then add, pick, divide or rescale it. All of them rely on the order that
 * JetIndex sets: the value, then u, v, then uu, uv, vv, then uuu, uuv, uvv, vvv. At points the
 * order must lie in 0 to 3; over intervals the piecewise function and the fraction have room for
 * order 2 at most.
 */
#include "HyxMathPolynomXY.h"
#include "HyxMathMeanValue.h"
#include "HyxMathPolynomRange.h"
#include "HyxMathScratch.h"
#include "HyxMathStream.h"

namespace {
// A jet holds the derivative taken i times along u and j times along v at this place.
constexpr int JetIndex(int i, int j) { return HyxMathJetSize(i + j - 1) + j; }

// Points of a row that are evaluated together.
constexpr int BlockSize = 32;

// A Taylor coefficient for u^i v^j becomes the derivative when multiplied by i! j!. The table ends
// at 3!, so a higher order needs more entries here.
constexpr double factorials[] = {1, 1, 2, 6};

// Horner's scheme for a jet: in u on polynomials in v, which are evaluated likewise. Until the end, derivatives are
// divided by their factorials.
template <int order> void Horner(const double* c, int du, int dv, double u, double v, double* jet) {
  // t[i][j] gathers the Taylor coefficient for i steps along u and j along v. The part with i + j
  // > order stays 0 and is not read.
  double t[order + 1][order + 1] = {};
  for (int a = du; a >= 0; --a) {
    const double* row = c + a * (dv + 1);
    double r[order + 1] = {};
    for (int b = dv; b >= 0; --b) {
      // Going down in j uses r[j - 1] from before this step, as the product rule asks. For 1 + 2v
      // + 3v^2 at v = 2 with order 1, r[0] goes 3, 8, 17 and r[1] goes 0, 3, 14: the value and the
      // slope.
      for (int j = order; j > 0; --j) r[j] = r[j] * v + r[j - 1];
      r[0] = r[0] * v + row[b];
    }
    for (int j = 0; j <= order; ++j) {
      // The same step along u, with the row's jet r in place of a coefficient. As r doesn't depend
      // on u, it enters at i = 0 alone. Here too i must go down, or t[i - 1][j] would already be
      // the new one.
      for (int i = order - j; i > 0; --i) t[i][j] = t[i][j] * u + t[i - 1][j];
      t[0][j] = t[0][j] * u + r[j];
    }
  }
  for (int i = 0; i <= order; ++i)
    for (int j = 0; i + j <= order; ++j) jet[JetIndex(i, j)] = t[i][j] * factorials[i] * factorials[j];
}

// Horner's scheme for a row of points. What it leaves of u, which is a polynomial in v and its derivatives along u,
// serves all of them.
template <int order>
void HornerRow(const double* c, int du, int dv, double u, int n, const double* v, double originV, double* jets) {
  const int columns = dv + 1;
  HyxMathScratch scratch((order + 1) * columns);
  double* const p = scratch;   // the i-th derivative along u begins at i * columns
  // The recurrence reads p before it has stored anything there, so it must start from 0.
  std::fill(p, p + (order + 1) * columns, 0.0);
  for (int a = du; a >= 0; --a) {
    for (int b = 0; b < columns; ++b) {
      // Eliminates u from all columns at once. This costs (du + 1) * columns steps for the whole
      // row, after which a point costs only a pass over dv.
      for (int i = order; i > 0; --i) p[i * columns + b] = p[i * columns + b] * u + p[(i - 1) * columns + b];
      p[b] = p[b] * u + c[a * columns + b];
    }
  }

  for (int k = 0; k < n; ++k) {
    const double x = v[k] - originV;
    double t[order + 1][order + 1] = {};
    for (int b = dv; b >= 0; --b) {
      for (int i = 0; i <= order; ++i) {
        // t[i] takes in the coefficients of the i-th derivative along u, so this pass
        // differentiates along v alone. The limit order - i drops what the jet has no place for.
        for (int j = order - i; j > 0; --j) t[i][j] = t[i][j] * x + t[i][j - 1];
        t[i][0] = t[i][0] * x + p[i * columns + b];
      }
    }
    for (int i = 0; i <= order; ++i)
      for (int j = 0; i + j <= order; ++j) jets[JetIndex(i, j)] = t[i][j] * factorials[i] * factorials[j];
    jets += HyxMathJetSize(order);
  }
}

// Makes the (du + 1) * (dv + 1) coefficients, row by row with v running fastest. Degree 0 is valid
// and gives a constant.
std::vector<double> Copy(int du, int dv, const double* c) {
  if (du < 0 || dv < 0) HyxQelnull();
  // The cast comes before the product, so that it is formed in size_t and large degrees don't
  // overflow an int.
  const size_t n = static_cast<size_t>(du + 1) * (dv + 1);
  return c ? std::vector<double>(c, c + n) : std::vector<double>(n);
}

// Jet of the function f with f d = numerator, by Leibniz' rule. f holds the numerator's derivatives until their turn.
template <class T> void Divide(int order, T* f, const T* d) {
  // The entries must be worked out in ascending order, as each one needs the quotient's lower
  // derivatives. With f = {6, 5, ..} and d = {2, 1, ..}, f[0] becomes 3 and f[1] becomes (5 - 3 *
  // 1) / 2 = 1. For plain numbers the caller makes sure that d[0] isn't 0.
  f[0] = f[0] / d[0];
  if (order > 0) {
    f[1] = (f[1] - f[0] * d[1]) / d[0];
    f[2] = (f[2] - f[0] * d[2]) / d[0];
  }
  if (order > 1) {
    f[3] = (f[3] - 2.0 * f[1] * d[1] - f[0] * d[3]) / d[0];
    f[4] = (f[4] - f[1] * d[2] - f[2] * d[1] - f[0] * d[4]) / d[0];
    f[5] = (f[5] - 2.0 * f[2] * d[2] - f[0] * d[5]) / d[0];
  }
  if (order > 2) {
    f[6] = (f[6] - 3.0 * (f[3] * d[1] + f[1] * d[3]) - f[0] * d[6]) / d[0];
    f[7] = (f[7] - f[3] * d[2] - f[2] * d[3] - 2.0 * (f[4] * d[1] + f[1] * d[4]) - f[0] * d[7]) / d[0];
    f[8] = (f[8] - f[5] * d[1] - f[1] * d[5] - 2.0 * (f[4] * d[2] + f[2] * d[4]) - f[0] * d[8]) / d[0];
    f[9] = (f[9] - 3.0 * (f[5] * d[2] + f[2] * d[5]) - f[0] * d[9]) / d[0];
  }
}

// Sum of coef[i] f[i], plus a constant.
class HyxMathCombinationXY : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(HyxMathCombinationXY, HyxMathFunctionXY, HyxMathStreamedCombinationXY);

  HyxMathCombinationXY(int n, const HyxMathFunctionXY* const* f, const double* coef, double constant)
      : HyxMathCompoundXY(n, f, false), _coef(coef, coef + n), _constant(constant) {}

  void EvalJet(double u, double v, int order, double* jet) const override { Formula(u, v, order, jet); }
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override {
    // Ranges added term by term forget that the terms vary together: f - f with f in [0, 1] gives
    // [-1, 1]. So HyxMathCutRange gets the function itself beside the formula.
    HyxMathCutRange(*this, u, v, order, jet, [this](auto&&... arguments) { Formula(arguments...); });
  }
  size_t GetDynamicMemoryBytes() const override {
    return HyxMathCompoundXY::GetDynamicMemoryBytes() + _coef.capacity() * sizeof(double);
  }

protected:
  void StreamData(HyxMathStream& stream) const override {
    stream.WriteLong(static_cast<int>(_coef.size()));
    stream.WriteDouble(_coef.data(), static_cast<int>(_coef.size()));
    stream.WriteDouble(_constant);
    HyxMathCompoundXY::StreamData(stream);
  }

private:
  // One body serves numbers and intervals. Differentiation is linear, so each derivative is summed
  // like the value, and the constant enters jet[0] alone.
  template <class T> void Formula(const T& u, const T& v, int order, T* jet) const {
    std::fill(jet, jet + HyxMathJetSize(order), T());
    jet[0] = T(_constant);
    for (size_t i = 0; i < _coef.size(); ++i) {
      T f[10];
      _parts[i]->EvalJet(u, v, order, f);
      for (int k = 0; k < HyxMathJetSize(order); ++k) jet[k] = jet[k] + f[k] * _coef[i];
    }
  }

  std::vector<double> _coef;
  double _constant;
};
}

HyxMathPolynomXY::HyxMathPolynomXY(int du, int dv, const double* c, double originU, double originV)
    : _du(du), _dv(dv), _c(Copy(du, dv, c)), _originU(originU), _originV(originV) {}

void HyxMathPolynomXY::SetCoefficients(int du, int dv, const double* c) {
  // The new array is complete before the old one is replaced, so c may point into the present
  // coefficients. The degrees follow last, and stay in step with the array if the copy fails.
  _c = Copy(du, dv, c);
  _du = du;
  _dv = dv;
}

void HyxMathPolynomXY::EvalJet(double u, double v, int order, double* jet) const {
  // Turns the order known at run time into a template argument, which fixes the sizes of the local
  // arrays. The order is not checked, and beyond 3 it would read past the table.
  constexpr decltype(&Horner<0>) horner[] = {Horner<0>, Horner<1>, Horner<2>, Horner<3>};
  horner[order](_c.data(), _du, _dv, u - _originU, v - _originV, jet);
}

void HyxMathPolynomXY::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order,
                               HyxMathInterval* jet) const {
  EvalDifference(u, v, order, jet, 0, nullptr);
}

void HyxMathPolynomXY::EvalDifference(const HyxMathInterval& u, const HyxMathInterval& v, int order,
                                      HyxMathInterval* jet, double factor, const HyxMathPolynomXY* other) const {
  // The intervals are moved by this polynomial's origins and then serve both polynomials. The
  // other's coefficients are also read with this one's degrees, which is why the two must be
  // alike.
  const HyxMathInterval x(u.GetLow() - _originU, u.GetHigh() - _originU);
  const HyxMathInterval y(v.GetLow() - _originV, v.GetHigh() - _originV);
  const double* d = other ? other->_c.data() : nullptr;
  for (int n = 0; n <= order; ++n)
    for (int j = 0; j <= n; ++j)
      jet[JetIndex(n - j, j)] = HyxMathPolynomRange(_c.data(), _du, _dv, n - j, j, x, y, factor, d);
}

void HyxMathPolynomXY::EvalRow(double u, int n, const double* v, int order, double* jets) const {
  constexpr decltype(&HornerRow<0>) horner[] = {HornerRow<0>, HornerRow<1>, HornerRow<2>, HornerRow<3>};
  horner[order](_c.data(), _du, _dv, u - _originU, n, v, _originV, jets);
}

void HyxMathPolynomXY::StreamData(HyxMathStream& stream) const {
  stream.WriteLong(_du);
  stream.WriteLong(_dv);
  stream.WriteDouble(_originU);
  stream.WriteDouble(_originV);
  stream.WriteDouble(_c.data(), static_cast<int>(_c.size()));
}

HyxMathPiecewiseXY::HyxMathPiecewiseXY(HyxMathBreaks u, HyxMathBreaks v,
                                       const std::vector<const HyxMathFunctionXY*>& patches, bool isOwner)
    : HyxMathCompoundXY(static_cast<int>(patches.size()), patches.data(), isOwner), _u(std::move(u)), _v(std::move(v)) {
}

void HyxMathPiecewiseXY::EvalJet(double u, double v, int order, double* jet) const {
  const int i = _u.Find(u), j = _v.Find(v);
  // Patches lie row by row in u: with 3 pieces along v, i = 1 and j = 2 gives patch 5. Moving the
  // parameters has slope 1, so the patch's derivatives need no correction.
  _parts[i * _v.GetNumberOfPieces() + j]->EvalJet(_u.ToPiece(i, u), _v.ToPiece(j, v), order, jet);
}

void HyxMathPiecewiseXY::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order,
                                 HyxMathInterval* jet) const {
  // As an inner break belongs to the piece before it, an interval that begins on a break takes in
  // that piece as well. With breaks 0, 1, 2, the interval [1, 1.5] covers pieces 0 and 1.
  const int firstU = _u.Find(u.GetLow());
  const int lastU = _u.Find(u.GetHigh());
  const int firstV = _v.Find(v.GetLow());
  const int lastV = _v.Find(v.GetHigh());
  for (int i = firstU; i <= lastU; ++i) {
    for (int j = firstV; j <= lastV; ++j) {
      HyxMathInterval patch[6];
      _parts[i * _v.GetNumberOfPieces() + j]->EvalJet(_u.ToPiece(i, u), _v.ToPiece(j, v), order, patch);
      for (int k = 0; k < HyxMathJetSize(order); ++k) {
        // The first patch sets the range and the others widen it. The caller's jet may hold
        // anything, so it can't be widened from the start.
        if (i == firstU && j == firstV) jet[k] = patch[k];
        else jet[k].AddInside(patch[k]);
      }
    }
  }
}

void HyxMathPiecewiseXY::EvalRow(double u, int n, const double* v, int order, double* jets) const {
  const int i = _u.Find(u);
  for (int first = 0, last; first < n; first = last) {   // points in one patch
    const int j = _v.Find(v[first]);
    double inPatch[BlockSize];
    // The points needn't be sorted; disorder just makes the runs shorter. v[first] itself lies in
    // piece j, so each run has a point and the loop moves on. 40 points in one patch go as 32 and
    // 8.
    for (last = first; last < n && last - first < BlockSize && _v.Find(v[last]) == j; ++last)
      inPatch[last - first] = _v.ToPiece(j, v[last]);
    _parts[i * _v.GetNumberOfPieces() + j]->EvalRow(_u.ToPiece(i, u), last - first, inPatch, order,
                                                    jets + first * HyxMathJetSize(order));
  }
}

size_t HyxMathPiecewiseXY::GetDynamicMemoryBytes() const {
  return HyxMathCompoundXY::GetDynamicMemoryBytes() + _u.GetDynamicMemoryBytes() + _v.GetDynamicMemoryBytes();
}

void HyxMathPiecewiseXY::StreamData(HyxMathStream& stream) const {
  const int nu = _u.GetNumberOfPieces(), nv = _v.GetNumberOfPieces();
  stream.WriteLong(nu);
  stream.WriteLong(nv);
  // nu pieces have nu + 1 breaks but nu starts. The counts are written first, as they give the
  // lengths of all four arrays.
  stream.WriteDouble(_u.GetBreaks(), nu + 1);
  stream.WriteDouble(_v.GetBreaks(), nv + 1);
  stream.WriteDouble(_u.GetStarts(), nu);
  stream.WriteDouble(_v.GetStarts(), nv);
  HyxMathCompoundXY::StreamData(stream);
}

HyxMathFractionXYDel::HyxMathFractionXYDel(HyxMathFunctionXY* numerator, HyxMathFunctionXY* denominator,
                                           const HyxTolerance&, HyxSoftwareConfiguration*, int ownsDenominator)
    : HyxMathCompoundXY({{numerator, true}, {denominator, ownsDenominator != 0}}) {}

void HyxMathFractionXYDel::EvalJet(double u, double v, int order, double* jet) const {
  double denominator[HyxMathJetSize(3)];
  _parts[0]->EvalJet(u, v, order, jet);
  _parts[1]->EvalJet(u, v, order, denominator);
  // The numerator's jet already stands in the result, so leaving it alone is the same as dividing
  // by the constant 1. The test is for exactly 0; a tiny denominator still divides.
  if (denominator[0] != 0) Divide(order, jet, denominator);
}

void HyxMathFractionXYDel::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order,
                                   HyxMathInterval* jet) const {
  const auto* numerator = dynamic_cast<const HyxMathPolynomXY*>(&*_parts[0]);
  const auto* denominator = dynamic_cast<const HyxMathPolynomXY*>(&*_parts[1]);
  HyxMathInterval d[6];
  if (numerator && denominator && numerator->IsAlike(*denominator)) {
    // n / d = c + (n - c d) / d. With c the value in the middle, n - c d is small. It is 0 along a variable on which
    // the fraction doesn't depend.
    const double c = Eval(u.GetMiddle(), v.GetMiddle());
    // For (6 + 3u) / (2 + u) on [0, 1], dividing the ranges [6, 9] and [2, 3] would give [2, 4.5].
    // Here c = 3, the difference vanishes and the result is 3. The identity holds for any c, so c
    // affects how narrow the range is, not whether it is right.
    numerator->EvalDifference(u, v, order, jet, c, denominator);
    denominator->EvalJet(u, v, order, d);
    Divide(order, jet, d);
    // c is a constant, so the derivatives don't need it back.
    jet[0] = jet[0] + c;
    return;
  }
  // The parameters hide the outer u and v, so the formula works on whichever intervals it is
  // called with. d is shared by all calls and filled anew in each.
  const auto formula = [&](const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) {
    _parts[0]->EvalJet(u, v, order, jet);
    _parts[1]->EvalJet(u, v, order, d);
    Divide(order, jet, d);
  };
  HyxMathCutRange(*this, u, v, order, jet, formula);
}

void HyxMathFractionXYDel::EvalRow(double u, int n, const double* v, int order, double* jets) const {
  // The numerators of the whole row go straight into the result, while the denominators pass
  // through a buffer on the stack, block by block.
  _parts[0]->EvalRow(u, n, v, order, jets);
  const int size = HyxMathJetSize(order);
  for (int first = 0; first < n; first += BlockSize) {
    const int count = std::min(n - first, BlockSize);
    double denominators[BlockSize * HyxMathJetSize(3)];
    _parts[1]->EvalRow(u, count, v + first, order, denominators);
    for (int k = 0; k < count; ++k) {
      // Jets are packed by the size for this order, not by the 10 entries that the buffer allows
      // for each.
      const double* d = denominators + k * size;
      if (d[0] != 0) Divide(order, jets, d);
      // Moves on even where the division was left out, or later points would get the wrong
      // denominators.
      jets += size;
    }
  }
}

HyxMathScaleFunctionXY::HyxMathScaleFunctionXY(HyxMathFunctionXY* f, double valueFactor, double uFactor, double vFactor)
    : HyxMathCompoundXY({{f, true}}), _valueFactor(valueFactor), _uFactor(uFactor), _vFactor(vFactor) {}

// By the chain rule, the derivative i times along u and j times along v takes the factor
// valueFactor * uFactor^i * vFactor^j. With factors 2, 3 and 5, that is 2 * 3 * 5 = 30 for uv and
// 2 * 9 = 18 for uu. valueFactor sits in alongU[0] and so enters each product once.
template <class T> void HyxMathScaleFunctionXY::Formula(const T& u, const T& v, int order, T* jet) const {
  _parts[0]->EvalJet(u * _uFactor, v * _vFactor, order, jet);
  // The factors of the derivatives.
  double alongU[4] = {_valueFactor};
  double alongV[4] = {1};
  for (int n = 0; n <= order; ++n) {
    if (n > 0) {
      alongU[n] = alongU[n - 1] * _uFactor;
      alongV[n] = alongV[n - 1] * _vFactor;
    }
    for (int j = 0; j <= n; ++j) jet[JetIndex(n - j, j)] = jet[JetIndex(n - j, j)] * (alongU[n - j] * alongV[j]);
  }
}

void HyxMathScaleFunctionXY::EvalJet(double u, double v, int order, double* jet) const { Formula(u, v, order, jet); }

void HyxMathScaleFunctionXY::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order,
                                     HyxMathInterval* jet) const {
  Formula(u, v, order, jet);
}

void HyxMathScaleFunctionXY::StreamData(HyxMathStream& stream) const {
  stream.WriteDouble(_valueFactor);
  stream.WriteDouble(_uFactor);
  stream.WriteDouble(_vFactor);
  HyxMathCompoundXY::StreamData(stream);
}

HyxMathFunctionXY* CreateCombination(int n, const HyxMathFunctionXY* const* f, const double* coef, double constant) {
  // The tests run in this order so that f is not searched when it is null or n is below 1. A null
  // result also comes before the check of coef.
  if (n < 1 || !f || std::find(f, f + n, nullptr) != f + n) return nullptr;
  if (!coef) HyxQelnull();
  return new HyxMathCombinationXY(n, f, coef, constant);
}
