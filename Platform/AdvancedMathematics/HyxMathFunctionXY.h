#pragma once
#include "HyxMathConstants.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxMathInterval.h"

class HyxSoftwareConfiguration;

constexpr int HyxMathJetSize(int order) { return (order + 1) * (order + 2) / 2; }   // of a function of two variables

// Function of two variables. A derived class must give IsA, Eval(x, y) and Duplicate; the rest has defaults as
// HyxMathFunctionX.
class HyxMathFunctionXY : public HyxMathFunctionGeneral {
public:
  int IsAKindOf(const char* className) const override;

  virtual double Eval(double x, double y) const = 0;
  virtual double EvalFirstDerivX(double x, double y) const;
  virtual double EvalFirstDerivY(double x, double y) const;
  virtual double EvalSecondDerivX2(double x, double y) const;
  virtual double EvalSecondDerivXY(double x, double y) const;
  virtual double EvalSecondDerivY2(double x, double y) const;
  virtual double EvalThirdDerivX3(double x, double y) const;
  virtual double EvalThirdDerivX2Y(double x, double y) const;
  virtual double EvalThirdDerivXY2(double x, double y) const;
  virtual double EvalThirdDerivY3(double x, double y) const;
  virtual void Eval(double x, double y, int mask, double* f, double* fx, double* fy, double* fxx, double* fxy,
                    double* fyy) const;

  // Ranges over the rectangle.
  virtual HyxMathInterval Eval(const HyxMathInterval& x, const HyxMathInterval& y, const HyxTolerance&) const;
  virtual HyxMathInterval EvalFirstDerivX(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalFirstDerivY(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalSecondDerivX2(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalSecondDerivXY(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalSecondDerivY2(const HyxMathInterval& x, const HyxMathInterval& y) const;

  // The value and all derivatives up to `order` in one pass: 3 at most, 2 over a rectangle.
  // In this order: f, fx, fy, fxx, fxy, fyy, fxxx, fxxy, fxyy, fyyy.
  virtual void EvalJet(double x, double y, int order, double* jet) const;
  virtual void EvalJet(const HyxMathInterval& x, const HyxMathInterval& y, int order, HyxMathInterval* jet) const;

  // The same at (x, y[0]), (x, y[1]) ..., one jet behind the other: many functions do a part of the work once for all
  // of them.
  virtual void EvalRow(double x, int n, const double* y, int order, double* jets) const;

  // (u[i], v[j]) in [i * nv + j].
  virtual void EvalGrid(int nu, const double* u, int nv, const double* v, int mask, double* f, double* fx = nullptr,
                        double* fy = nullptr, double* fxx = nullptr, double* fxy = nullptr,
                        double* fyy = nullptr) const;

  // new, the caller's: owned functions are duplicated, the others shared
  virtual HyxMathFunctionXY* Duplicate() const = 0;

  // The grid of evenly placed parameters, ends exact.
  void Eval(const HyxMathInterval& u, int nu, const HyxMathInterval& v, int nv, int mask, double* f,
            double* fx = nullptr, double* fy = nullptr, double* fxx = nullptr, double* fxy = nullptr,
            double* fyy = nullptr) const;
  void EvalThirdDeriv(double x, double y, double& x3, double& x2y, double& xy2, double& y3) const;

  // Local minimum from (u, v) inside the ranges. 1 when it isn't reached; (u, v) always ends at the best point met.
  HyxMathDiagnostic MinimizeNewton(double& u, double& v, const HyxMathInterval& uRange, const HyxMathInterval& vRange,
                                   const HyxTolerance&, HyxSoftwareConfiguration*) const;
};

// 0. Callers use EvalThirdDeriv when it is non-zero with a negative low byte; the values are the same
extern int _HyxNewThirdDeriv;

// Base of the functions of this library, where one pass gives all orders and true ranges.
class HyxMathExactFunctionXY : public HyxMathFunctionXY {
public:
  using HyxMathFunctionXY::Eval;
  void EvalJet(double x, double y, int order, double* jet) const override = 0;
  void EvalJet(const HyxMathInterval& x, const HyxMathInterval& y, int order, HyxMathInterval* jet) const override = 0;

  unsigned char IsOption(int mask) const override;
  void Eval(double x, double y, int mask, double* f, double* fx, double* fy, double* fxx, double* fxy,
            double* fyy) const override;
  void EvalGrid(int nu, const double* u, int nv, const double* v, int mask, double* f, double* fx = nullptr,
                double* fy = nullptr, double* fxx = nullptr, double* fxy = nullptr,
                double* fyy = nullptr) const override;
  double Eval(double x, double y) const override { return Deriv(x, y, 0, 0); }
  double EvalFirstDerivX(double x, double y) const override { return Deriv(x, y, 1, 1); }
  double EvalFirstDerivY(double x, double y) const override { return Deriv(x, y, 1, 2); }
  double EvalSecondDerivX2(double x, double y) const override { return Deriv(x, y, 2, 3); }
  double EvalSecondDerivXY(double x, double y) const override { return Deriv(x, y, 2, 4); }
  double EvalSecondDerivY2(double x, double y) const override { return Deriv(x, y, 2, 5); }
  double EvalThirdDerivX3(double x, double y) const override { return Deriv(x, y, 3, 6); }
  double EvalThirdDerivX2Y(double x, double y) const override { return Deriv(x, y, 3, 7); }
  double EvalThirdDerivXY2(double x, double y) const override { return Deriv(x, y, 3, 8); }
  double EvalThirdDerivY3(double x, double y) const override { return Deriv(x, y, 3, 9); }
  HyxMathInterval Eval(const HyxMathInterval& x, const HyxMathInterval& y, const HyxTolerance&) const override {
    return Deriv(x, y, 0, 0);
  }
  HyxMathInterval EvalFirstDerivX(const HyxMathInterval& x, const HyxMathInterval& y) const override {
    return Deriv(x, y, 1, 1);
  }
  HyxMathInterval EvalFirstDerivY(const HyxMathInterval& x, const HyxMathInterval& y) const override {
    return Deriv(x, y, 1, 2);
  }
  HyxMathInterval EvalSecondDerivX2(const HyxMathInterval& x, const HyxMathInterval& y) const override {
    return Deriv(x, y, 2, 3);
  }
  HyxMathInterval EvalSecondDerivXY(const HyxMathInterval& x, const HyxMathInterval& y) const override {
    return Deriv(x, y, 2, 4);
  }
  HyxMathInterval EvalSecondDerivY2(const HyxMathInterval& x, const HyxMathInterval& y) const override {
    return Deriv(x, y, 2, 5);
  }

private:
  template <class T> T Deriv(const T& x, const T& y, int order, int index) const {
    T jet[10];
    EvalJet(x, y, order, jet);
    return jet[index];
  }
};
