#pragma once
#include "HyxMathFunctionX.h"
#include <vector>

// Polynomial: the sum of a_k (x - origin)^k.
class HyxMathPolynomX : public HyxMathExactFunctionX {
public:
  HyxMathDeclareFunction(HyxMathPolynomX, HyxMathFunctionX, GetPolynomKind());

  HyxMathPolynomX(int degree, const double* coefficients, double origin);   // a_0 first; null = all 0

  int GetDegree() const { return static_cast<int>(_coefficients.size()) - 1; }
  const double* GetCoefficients() const { return _coefficients.data(); }
  double GetOrigin() const { return _origin; }
  void SetOrigin(double origin) { _origin = origin; }             // coefficients unchanged
  void SetCoefficients(int degree, const double* coefficients);   // origin unchanged
  void ApplyScalingOnVariable(double c);                          // p(x) becomes p(c x), by a new origin; c not 0
  void ApplyFormalShiftOnVariable(double s);   // p(x) becomes p(x + s) in powers of x: origin 0, for s = 0 too

  using HyxMathExactFunctionX::Eval;
  double Eval(const double& t) const override;
  void EvalJet(double t, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const override;
  // Ranges of this - factor * other, which is alike: what both have in common cancels out.
  void EvalDifference(const HyxMathInterval&, int order, HyxMathInterval* jet, double factor,
                      const HyxMathPolynomX* other) const;
  bool IsAlike(const HyxMathPolynomX& other) const {
    return GetDegree() == other.GetDegree() && _origin == other._origin;
  }

  size_t GetDynamicMemoryBytes() const override { return _coefficients.capacity() * sizeof(double); }

protected:
  void StreamData(HyxMathStream&) const override;

private:
  bool IsLinear() const { return GetDegree() == 1 && _origin == 0; }   // a0 + a1 x
  int GetPolynomKind() const {
    if (GetDegree() > HyxMathMaxStreamedDegree) return HyxMathNotStreamed;
    return IsLinear() ? HyxMathStreamedLinearX : HyxMathStreamedPolynomX;
  }

  std::vector<double> _coefficients;
  double _origin;
};

// The results have the degree (0 at least), coefficients and origin of the answer.
void Product(const HyxMathPolynomX& a, const HyxMathPolynomX& b, HyxMathPolynomX& result);   // a and b have one origin
void FirstDeriv(const HyxMathPolynomX&, HyxMathPolynomX& result);
void SecondDeriv(const HyxMathPolynomX&, HyxMathPolynomX& result);
HyxMathPolynomX* ThirdDeriv(const HyxMathPolynomX&);   // new, the caller's

// a0 + a1 x
class HyxMathLinearX : public HyxMathPolynomX {
public:
  HyxMathDeclareFunction(HyxMathLinearX, HyxMathFunctionX, HyxMathPolynomX::GetStreamKind());

  HyxMathLinearX(double a0, double a1);
};

// Coefficients, constant first, of the polynomial on [0, L] with these values p, first derivatives d and second
// derivatives e at its ends.
void HyxMathPointsToCubic(double p0, double d0, double p1, double d1, double L, double out[4]);   // L = 0: p0, d0, 0, 0
void HyxMathHermiteQuintic(double p0, double d0, double e0, double p1, double d1, double e1, double L, double out[6]);
