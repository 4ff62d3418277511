#pragma once
#include "HyxMathConstants.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxMathInterval.h"

class HyxMathAttrScaleOption;
class HyxSoftwareConfiguration;

// Function of one variable. A derived class must give IsA, Eval(t) and Duplicate, and brings the other overloads back
// with `using`.
//
// What it doesn't give is made of what it gives: each derivative is a central difference of the one below. Relative
// errors: first 1e-11; second 1e-9 on an exact first derivative, else 1e-7; third 1e-4 when all are differences. Where
// the function is constant on one side only the other side counts, so that a function clamped to its domain keeps its
// slope at the ends. Ranges over an interval are estimated from 9 samples.
class HyxMathFunctionX : public HyxMathFunctionGeneral {
public:
  int IsAKindOf(const char* className) const override;

  virtual HyxMathInterval Eval(const HyxMathInterval&) const;   // range over the interval, likewise below
  virtual void Eval(double t, int mask, double* f, double* df, double* d2f) const;
  virtual double Eval(const double& t) const = 0;
  virtual HyxMathInterval EvalFirstDeriv(const HyxMathInterval&) const;
  virtual double EvalFirstDeriv(const double& t) const;
  virtual HyxMathInterval EvalSecondDeriv(const HyxMathInterval&) const;
  virtual double EvalSecondDeriv(const double& t) const;
  virtual double EvalThirdDeriv(const double& t) const;
  // The value and all derivatives up to `order` in one pass: 3 at most, 2 over an interval.
  virtual void EvalJet(double t, int order, double* jet) const;
  virtual void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const;

  // New, the caller's: owned functions are duplicated, the others shared. A class may refuse: HyxMathInputError.
  virtual HyxMathFunctionX* Duplicate() const = 0;
  virtual HyxMathFunctionX* DeepDuplicate() const;   // duplicates the others too
  virtual double GetChebyshevConfidenceParametre() const { return 1e-5; }

  HyxMathFunctionX* CreateDeriv() const;   // new: the derivative of a deep duplicate
  // At n evenly placed parameters, both ends exact; the low end for n = 1.
  void Eval(const HyxMathInterval&, int n, int mask, double* f, double* df = nullptr, double* d2f = nullptr) const;

  // Adaptive: breaks of the function or its derivatives do no harm. The best estimate when the tolerance isn't reached.
  double IntegrateRelative(const HyxMathInterval&, double relativeTolerance) const;

  // One root in [low, high], searched from x. Solved when fLow and fHigh have opposite signs, to RelativeEpsilon of x;
  // otherwise 1 when none is found, and a root within ParametricEpsilon beyond an end gives that end. x stays when
  // there is none.
  HyxMathDiagnostic SolveNewton(double low, double high, double fLow, double fHigh, int option, double& x,
                                const HyxTolerance&, const HyxMathAttrScaleOption*, HyxSoftwareConfiguration*) const;

  // outer(inner(t)), owns both
  static HyxMathFunctionX* CreateCompositionXDel(HyxMathFunctionX* outer, HyxMathFunctionX* inner);
  // Cubic arcs through the points, x rising or falling; monotone points give a monotone function. Null for n < 2 or an
  // x that does neither.
  static HyxMathFunctionX* CreateCubicInterpolation(int n, const double* x, const double* y, const HyxTolerance&);
};

// Base of functions defined outside of this library.
class HyxMathBasisFunctionX : public HyxMathFunctionX {
public:
  HyxMathBasisFunctionX(const HyxTolerance&, int) {}
};

// Base of the functions of this library, where one pass gives all orders and true ranges.
class HyxMathExactFunctionX : public HyxMathFunctionX {
public:
  using HyxMathFunctionX::Eval;
  void EvalJet(double t, int order, double* jet) const override = 0;
  void EvalJet(const HyxMathInterval&, int order, HyxMathInterval* jet) const override = 0;

  unsigned char IsOption(int mask) const override;
  HyxMathInterval Eval(const HyxMathInterval& t) const override { return Deriv(t, 0); }
  void Eval(double t, int mask, double* f, double* df, double* d2f) const override;
  double Eval(const double& t) const override { return Deriv(t, 0); }
  HyxMathInterval EvalFirstDeriv(const HyxMathInterval& t) const override { return Deriv(t, 1); }
  double EvalFirstDeriv(const double& t) const override { return Deriv(t, 1); }
  HyxMathInterval EvalSecondDeriv(const HyxMathInterval& t) const override { return Deriv(t, 2); }
  double EvalSecondDeriv(const double& t) const override { return Deriv(t, 2); }
  double EvalThirdDeriv(const double& t) const override { return Deriv(t, 3); }

private:
  template <class T> T Deriv(const T& t, int order) const {
    T jet[4];
    EvalJet(t, order, jet);
    return jet[order];
  }
};
