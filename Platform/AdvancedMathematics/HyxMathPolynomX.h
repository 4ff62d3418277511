#pragma once
#include "HyxMathFunctionX.h"
#include <vector>

// Polynomial: the sum of a_k (x - origin)^k.
class HyxMathPolynomX : public HyxMathExactFunctionX {
public:
  HyxMathDeclareFunction(HyxMathPolynomX, HyxMathFunctionX, GetPolynomKind());

  // The coefficients begin with a_0. A null array makes them all 0.
  HyxMathPolynomX(int degree, const double* coefficients, double origin);

  int GetDegree() const { return static_cast<int>(_coefficients.size()) - 1; }
  const double* GetCoefficients() const { return _coefficients.data(); }
  double GetOrigin() const { return _origin; }
  void SetOrigin(double origin) { _origin = origin; }             // coefficients unchanged
  void SetCoefficients(int degree, const double* coefficients);   // origin unchanged
  // p(x) becomes p(c x), which changes the origin too. c must not be 0.
  void ApplyScalingOnVariable(double c);
  // p(x) becomes p(x + s), written in powers of x: the origin is 0 afterwards, even for s = 0.
  void ApplyFormalShiftOnVariable(double s);

  using HyxMathExactFunctionX::Eval;
  double Eval(const double& t) const override;
  void EvalJet(double t, int order, double* jet) const override;
  void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const override;
  // The ranges of this - factor * other, in which what both have in common cancels out. IsAlike(*other) must hold.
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

void Product(const HyxMathPolynomX& a, const HyxMathPolynomX& b,
             HyxMathPolynomX& result);   // a and b share their origin
void FirstDeriv(const HyxMathPolynomX&, HyxMathPolynomX& result);
void SecondDeriv(const HyxMathPolynomX&, HyxMathPolynomX& result);
// A new polynomial, which the caller deletes.
HyxMathPolynomX* ThirdDeriv(const HyxMathPolynomX&);

// a0 + a1 x
class HyxMathLinearX : public HyxMathPolynomX {
public:
  HyxMathDeclareFunction(HyxMathLinearX, HyxMathFunctionX, HyxMathPolynomX::GetStreamKind());

  HyxMathLinearX(double a0, double a1);
};

// Both give the coefficients, the constant first, of the polynomial on [0, L] that has the values p, the first
// derivatives d and the second derivatives e at its two ends. For L = 0 only the data at the start counts.
void HyxMathPointsToCubic(double p0, double d0, double p1, double d1, double L, double out[4]);
void HyxMathHermiteQuintic(double p0, double d0, double e0, double p1, double d1, double e1, double L, double out[6]);
