#pragma once
#include "HyxMathConstants.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxMathInterval.h"

class HyxSoftwareConfiguration;

// How many numbers the jet of a function of two variables has: 1, 3, 6 or 10 for the orders 0 to 3.
constexpr int HyxMathJetSize(int order) { return (order + 1) * (order + 2) / 2; }
// The bit of a mask that asks for each of the first six numbers of such a jet.
constexpr int HyxMathMaskOfJetEntry[] = {HyxMathMaskValue,  HyxMathMaskFirst,  HyxMathMaskFirst,
                                         HyxMathMaskSecond, HyxMathMaskSecond, HyxMathMaskSecond};

// A function of two variables, such as one coordinate of a surface. HyxMathFunctionGeneral.h says who owns functions.
//
// A class of your own must give IsA, Eval(x, y) and Duplicate, and brings the other overloads of Eval back with
// `using`. What it doesn't give is estimated: each derivative as a central difference of a lower one, and each range
// from 9 by 9 samples, which can miss a narrow peak. For a derivative, your function is asked up to 0.03 away from x
// or y, or 0.03 * |x| or |y| where these are above 1.
//
// Where the values are large beside their changes, the mixed second derivative is off by percents. Where they are
// differences of larger ones, so are all second derivatives. A class that is to give curvatures should give its first
// derivatives.
class HyxMathFunctionXY : public HyxMathFunctionGeneral {
public:
  int IsAKindOf(const char* className) const override;

  virtual double Eval(double x, double y) const = 0;
  virtual double EvalFirstDerivX(double x, double y) const;
  virtual double EvalFirstDerivY(double x, double y) const;
  // The name says along which variables a derivative is taken: X2Y is twice along x and once along y.
  virtual double EvalSecondDerivX2(double x, double y) const;
  virtual double EvalSecondDerivXY(double x, double y) const;
  virtual double EvalSecondDerivY2(double x, double y) const;
  virtual double EvalThirdDerivX3(double x, double y) const;
  virtual double EvalThirdDerivX2Y(double x, double y) const;
  virtual double EvalThirdDerivXY2(double x, double y) const;
  virtual double EvalThirdDerivY3(double x, double y) const;
  // Gives the value and the first and second derivatives, as far as the mask asks for them. The mask is a sum of
  // HyxMathMaskValue, HyxMathMaskFirst and HyxMathMaskSecond. A null output is skipped.
  virtual void Eval(double x, double y, int mask, double* f, double* fx, double* fy, double* fxx, double* fxy,
                    double* fyy) const;

  // These six answer a range: an interval that holds all values which the function, or its derivative, takes over that
  // rectangle. It may be wider than needed.
  virtual HyxMathInterval Eval(const HyxMathInterval& x, const HyxMathInterval& y, const HyxTolerance&) const;
  virtual HyxMathInterval EvalFirstDerivX(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalFirstDerivY(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalSecondDerivX2(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalSecondDerivXY(const HyxMathInterval& x, const HyxMathInterval& y) const;
  virtual HyxMathInterval EvalSecondDerivY2(const HyxMathInterval& x, const HyxMathInterval& y) const;

  // Both give a jet: the value and all derivatives up to `order`, which are HyxMathJetSize(order) numbers in the order
  // f, fx, fy, fxx, fxy, fyy, fxxx, fxxy, fxyy, fyyy. The order is 3 at most, and 2 at most over a rectangle; it is not
  // checked.
  virtual void EvalJet(double x, double y, int order, double* jet) const;
  virtual void EvalJet(const HyxMathInterval& x, const HyxMathInterval& y, int order, HyxMathInterval* jet) const;

  // Gives the n jets at (x, y[0]), (x, y[1]) and so on, one behind the other. This is faster than n calls of EvalJet
  // where a function can do a part of the work once for the whole row.
  virtual void EvalRow(double x, int n, const double* y, int order, double* jets) const;

  // Evaluates what the mask asks for at all nu * nv points of a grid. The result at (u[i], v[j]) goes to the position i
  // * nv + j of each output that is not null.
  virtual void EvalGrid(int nu, const double* u, int nv, const double* v, int mask, double* f, double* fx = nullptr,
                        double* fy = nullptr, double* fxx = nullptr, double* fxy = nullptr,
                        double* fyy = nullptr) const;

  // A new copy, which the caller deletes. The functions that this one owns are copied too; those that it only refers to
  // are shared.
  virtual HyxMathFunctionXY* Duplicate() const = 0;

  // Calls EvalGrid with nu and nv evenly spaced parameters, from exactly the low end of each interval to exactly its
  // high end. A count of 1 gives the low end.
  void Eval(const HyxMathInterval& u, int nu, const HyxMathInterval& v, int nv, int mask, double* f,
            double* fx = nullptr, double* fy = nullptr, double* fxx = nullptr, double* fxy = nullptr,
            double* fyy = nullptr) const;
  void EvalThirdDeriv(double x, double y, double& x3, double& x2y, double& xy2, double& y3) const;

  // Goes downhill from (u, v) to a LOCAL minimum within the ranges, which may lie on their border. A start outside the
  // ranges is moved into them first. It answers HyxMathSuccess when its steps have become shorter than
  // ParametricEpsilon(), and HyxMathNotFound when 50 steps don't get there or the function gives no finite number.
  // Either way (u, v) ends at the best point that it met. A start at which both slopes are exactly 0 counts as a
  // success, even when it is a maximum. The configuration is not used and may be null.
  HyxMathDiagnostic MinimizeNewton(double& u, double& v, const HyxMathInterval& uRange, const HyxMathInterval& vRange,
                                   const HyxTolerance&, HyxSoftwareConfiguration*) const;
};

// A switch for callers, 0 unless a program sets it. They use EvalThirdDeriv in place of the four single operations when
// its low byte is negative. The values are the same either way.
extern int _HyxNewThirdDeriv;

// The base of this library's own functions. They give the two EvalJet, from which all else is taken, so that their
// derivatives are exact and their ranges true.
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
