#include "HyxMathPolynomXY.h"
#include "HyxMathMeanValue.h"
#include "HyxMathPolynomRange.h"
#include "HyxMathStream.h"

namespace {
constexpr int JetSize(int order) { return (order + 1) * (order + 2) / 2; }

// A jet holds the derivative taken i times along u and j times along v at this place.
constexpr int JetIndex(int i, int j) { return JetSize(i + j - 1) + j; }

constexpr double factorials[] = {1, 1, 2, 6};

// Horner's scheme in u on polynomials in v, whose derivatives are found likewise. t holds derivatives divided by their factorials.
template <int order> void Horner(const double* c, int du, int dv, double u, double v, double* jet) {
  double t[order + 1][order + 1] = {};
  for (int a = du; a >= 0; --a) {
    const double* row = c + a * (dv + 1);
    double r[order + 1] = {};
    for (int b = dv; b >= 0; --b) {
      for (int j = order; j > 0; --j) r[j] = r[j] * v + r[j - 1];
      r[0] = r[0] * v + row[b];
    }
    for (int j = 0; j <= order; ++j) {
      for (int i = order - j; i > 0; --i) t[i][j] = t[i][j] * u + t[i - 1][j];
      t[0][j] = t[0][j] * u + r[j];
    }
  }
  for (int i = 0; i <= order; ++i)
    for (int j = 0; i + j <= order; ++j) jet[JetIndex(i, j)] = t[i][j] * factorials[i] * factorials[j];
}

std::vector<double> Copy(int du, int dv, const double* c) {
  if (du < 0 || dv < 0) HyxQelnull();
  const size_t n = static_cast<size_t>(du + 1) * (dv + 1);
  return c ? std::vector<double>(c, c + n) : std::vector<double>(n);
}

// Sum of coef[i] f[i], plus a constant.
class Combination : public HyxMathCompoundXY {
public:
  HyxMathDeclareFunction(Combination, HyxMathFunctionXY, HyxMathStreamedCombinationXY);

  Combination(int n, const HyxMathFunctionXY* const* f, const double* coef, double constant)
      : HyxMathCompoundXY(n, f, false), _coef(coef, coef + n), _constant(constant) {}

  void EvalJet(double u, double v, int order, double* jet) const override { Formula(u, v, order, jet); }
  void EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const override {
    HyxMathCutRange(u, v, order, jet, [this](auto&&... arguments) { Formula(arguments...); });
  }
  size_t GetDynamicMemoryBytes() const override { return HyxMathCompoundXY::GetDynamicMemoryBytes() + _coef.capacity() * sizeof(double); }

protected:
  void StreamData(HyxMathStream& stream) const override {
    stream.WriteLong(static_cast<int>(_coef.size()));
    stream.WriteDouble(_coef.data(), static_cast<int>(_coef.size()));
    stream.WriteDouble(_constant);
    HyxMathCompoundXY::StreamData(stream);
  }

private:
  template <class T> void Formula(const T& u, const T& v, int order, T* jet) const {
    std::fill(jet, jet + JetSize(order), T());
    jet[0] = T(_constant);
    for (size_t i = 0; i < _coef.size(); ++i) {
      T f[10];
      _parts[i]->EvalJet(u, v, order, f);
      for (int k = 0; k < JetSize(order); ++k) jet[k] = jet[k] + f[k] * _coef[i];
    }
  }

  std::vector<double> _coef;
  double _constant;
};
}

HyxMathPolynomXY::HyxMathPolynomXY(int du, int dv, const double* c, double originU, double originV)
    : _du(du), _dv(dv), _c(Copy(du, dv, c)), _originU(originU), _originV(originV) {}

void HyxMathPolynomXY::SetCoefficients(int du, int dv, const double* c) {
  _c = Copy(du, dv, c);
  _du = du, _dv = dv;
}

void HyxMathPolynomXY::EvalJet(double u, double v, int order, double* jet) const {
  constexpr void (*horner[])(const double*, int, int, double, double, double*) = {Horner<0>, Horner<1>, Horner<2>, Horner<3>};
  horner[order](_c.data(), _du, _dv, u - _originU, v - _originV, jet);
}

void HyxMathPolynomXY::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const {
  const HyxMathInterval x(u.GetLow() - _originU, u.GetHigh() - _originU), y(v.GetLow() - _originV, v.GetHigh() - _originV);
  for (int n = 0; n <= order; ++n)
    for (int j = 0; j <= n; ++j) jet[JetIndex(n - j, j)] = HyxMathPolynomRange(_c.data(), _du, _dv, n - j, j, x, y);
}

void HyxMathPolynomXY::EvalGrid(int nu, const double* u, int nv, const double* v, int mask, double* f, double* fx, double* fy, double* fxx,
                                double* fxy, double* fyy) const {
  const int order = mask & 4 ? 2 : (mask & 2 ? 1 : 0);
  std::vector<double> along(3 * (_dv + 1));   // the polynomial in v, and its first two derivatives along u
  double *p = along.data(), *pu = p + _dv + 1, *puu = pu + _dv + 1;
  const auto set = [](double* output, size_t k, double value) {
    if (output) output[k] = value;
  };
  size_t k = 0;
  for (int i = 0; i < nu; ++i) {
    const double x = u[i] - _originU;
    std::fill(along.begin(), along.end(), 0.0);
    for (int a = _du; a >= 0; --a)
      for (int b = 0; b <= _dv; ++b) {
        if (order > 1) puu[b] = puu[b] * x + 2 * pu[b];
        if (order > 0) pu[b] = pu[b] * x + p[b];
        p[b] = p[b] * x + _c[a * (_dv + 1) + b];
      }
    for (int j = 0; j < nv; ++j, ++k) {
      const double y = v[j] - _originV;
      double d[3] = {}, du[2] = {}, duu = 0;
      for (int b = _dv; b >= 0; --b) {
        if (order > 1) {
          d[2] = d[2] * y + 2 * d[1];
          du[1] = du[1] * y + du[0];
          duu = duu * y + puu[b];
        }
        if (order > 0) {
          d[1] = d[1] * y + d[0];
          du[0] = du[0] * y + pu[b];
        }
        d[0] = d[0] * y + p[b];
      }
      if (mask & 1) set(f, k, d[0]);
      if (mask & 2) set(fx, k, du[0]), set(fy, k, d[1]);
      if (mask & 4) set(fxx, k, duu), set(fxy, k, du[1]), set(fyy, k, d[2]);
    }
  }
}

void HyxMathPolynomXY::StreamData(HyxMathStream& stream) const {
  stream.WriteLong(_du);
  stream.WriteLong(_dv);
  stream.WriteDouble(_originU);
  stream.WriteDouble(_originV);
  stream.WriteDouble(_c.data(), static_cast<int>(_c.size()));
}

HyxMathPiecewiseXY::HyxMathPiecewiseXY(HyxMathBreaks u, HyxMathBreaks v, const std::vector<const HyxMathFunctionXY*>& patches, bool isOwner)
    : HyxMathCompoundXY(static_cast<int>(patches.size()), patches.data(), isOwner), _u(std::move(u)), _v(std::move(v)) {}

void HyxMathPiecewiseXY::EvalJet(double u, double v, int order, double* jet) const {
  const int i = _u.Find(u), j = _v.Find(v);
  _parts[i * _v.GetNumberOfPieces() + j]->EvalJet(_u.ToPiece(i, u), _v.ToPiece(j, v), order, jet);
}

void HyxMathPiecewiseXY::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const {
  const int firstU = _u.Find(u.GetLow()), lastU = _u.Find(u.GetHigh()), firstV = _v.Find(v.GetLow()), lastV = _v.Find(v.GetHigh());
  for (int i = firstU; i <= lastU; ++i)
    for (int j = firstV; j <= lastV; ++j) {
      HyxMathInterval patch[6];
      _parts[i * _v.GetNumberOfPieces() + j]->EvalJet(_u.ToPiece(i, u), _v.ToPiece(j, v), order, patch);
      for (int k = 0; k < JetSize(order); ++k) {
        if (i == firstU && j == firstV) jet[k] = patch[k];
        else jet[k].AddInside(patch[k]);
      }
    }
}

size_t HyxMathPiecewiseXY::GetDynamicMemoryBytes() const {
  return HyxMathCompoundXY::GetDynamicMemoryBytes() + _u.GetDynamicMemoryBytes() + _v.GetDynamicMemoryBytes();
}

void HyxMathPiecewiseXY::StreamData(HyxMathStream& stream) const {
  const int nu = _u.GetNumberOfPieces(), nv = _v.GetNumberOfPieces();
  stream.WriteLong(nu);
  stream.WriteLong(nv);
  stream.WriteDouble(_u.GetBreaks(), nu + 1);
  stream.WriteDouble(_v.GetBreaks(), nv + 1);
  stream.WriteDouble(_u.GetStarts(), nu);
  stream.WriteDouble(_v.GetStarts(), nv);
  HyxMathCompoundXY::StreamData(stream);
}

HyxMathFractionXYDel::HyxMathFractionXYDel(HyxMathFunctionXY* numerator, HyxMathFunctionXY* denominator, const HyxTolerance&,
                                           HyxSoftwareConfiguration*, int ownsDenominator)
    : HyxMathCompoundXY({{numerator, true}, {denominator, ownsDenominator != 0}}) {}

template <class T> void HyxMathFractionXYDel::Formula(const T& u, const T& v, int order, T* f) const {
  T d[10];
  _parts[0]->EvalJet(u, v, order, f);
  _parts[1]->EvalJet(u, v, order, d);
  if constexpr (std::is_same_v<T, double>)
    if (d[0] == 0) return;
  // f d = numerator, derived by Leibniz' rule. f holds the numerator's derivatives until their turn.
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

void HyxMathFractionXYDel::EvalJet(double u, double v, int order, double* jet) const { Formula(u, v, order, jet); }

void HyxMathFractionXYDel::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const {
  HyxMathCutRange(u, v, order, jet, [this](auto&&... arguments) { Formula(arguments...); });
}

HyxMathScaleFunctionXY::HyxMathScaleFunctionXY(HyxMathFunctionXY* f, double valueFactor, double uFactor, double vFactor)
    : HyxMathCompoundXY({{f, true}}), _valueFactor(valueFactor), _uFactor(uFactor), _vFactor(vFactor) {}

template <class T> void HyxMathScaleFunctionXY::Formula(const T& u, const T& v, int order, T* jet) const {
  _parts[0]->EvalJet(u * _uFactor, v * _vFactor, order, jet);
  double alongU[4] = {_valueFactor}, alongV[4] = {1};   // factors of the derivatives
  for (int n = 0; n <= order; ++n) {
    if (n > 0) alongU[n] = alongU[n - 1] * _uFactor, alongV[n] = alongV[n - 1] * _vFactor;
    for (int j = 0; j <= n; ++j) jet[JetIndex(n - j, j)] = jet[JetIndex(n - j, j)] * (alongU[n - j] * alongV[j]);
  }
}

void HyxMathScaleFunctionXY::EvalJet(double u, double v, int order, double* jet) const { Formula(u, v, order, jet); }

void HyxMathScaleFunctionXY::EvalJet(const HyxMathInterval& u, const HyxMathInterval& v, int order, HyxMathInterval* jet) const {
  Formula(u, v, order, jet);
}

void HyxMathScaleFunctionXY::StreamData(HyxMathStream& stream) const {
  stream.WriteDouble(_valueFactor);
  stream.WriteDouble(_uFactor);
  stream.WriteDouble(_vFactor);
  HyxMathCompoundXY::StreamData(stream);
}

HyxMathFunctionXY* CreateCombination(int n, const HyxMathFunctionXY* const* f, const double* coef, double constant) {
  if (n < 1 || !f || std::find(f, f + n, nullptr) != f + n) return nullptr;
  if (!coef) HyxQelnull();
  return new Combination(n, f, coef, constant);
}
