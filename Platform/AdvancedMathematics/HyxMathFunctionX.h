#pragma once
#include "HyxMathConstants.h"
#include "HyxMathFunctionGeneral.h"
#include "HyxMathInterval.h"

class HyxMathAttrScaleOption;
class HyxSoftwareConfiguration;

// A function of one variable, such as one coordinate of a curve. HyxMathFunctionGeneral.h says who owns functions, and
// HyxMathSearch.h finds their roots and extrema.
//
// A class of your own must give IsA, Eval(t) and Duplicate, and brings the other overloads of Eval back with `using`.
// What it doesn't give is estimated from what it gives. Each derivative is a central difference of the one below. The
// relative error is about 1e-11 for the first; 1e-9 for the second when the first is exact, else 1e-7; and 1e-6 for the
// third when all are differences. Where the function is constant on one side of t, or is no number there, only the
// other side counts, so a function that is clamped to its domain, or exists only in it, keeps its slope up to the ends.
//
// For a derivative, your function is asked up to 0.03 away from t, or 0.03 * |t| where |t| is above 1. So if it has
// small features far from 0, it should give its derivatives. It should also give the first one if it is to give
// curvatures and its values are differences of larger ones, as those of R - sqrt(R * R - t * t) are: their rounding
// can't be seen, and the second derivative may be off by percents.
//
// A range over an interval is estimated from 9 samples, and can miss a narrow peak.
class HyxMathFunctionX : public HyxMathFunctionGeneral {
public:
  int IsAKindOf(const char* className) const override;

  // Over an interval, Eval, EvalFirstDeriv, EvalSecondDeriv and EvalJet give ranges. A range is an interval that holds
  // all values which the function, or its derivative, takes there. It may be wider than needed. A class of your own
  // that gives true ranges says so in IsOption, or they are taken for estimates.
  virtual HyxMathInterval Eval(const HyxMathInterval& t) const;
  // Gives the value, the first and the second derivative, as far as the mask asks for them. The mask is a sum of
  // HyxMathMaskValue, HyxMathMaskFirst and HyxMathMaskSecond. A null output is skipped.
  virtual void Eval(double t, int mask, double* f, double* df, double* d2f) const;
  virtual double Eval(const double& t) const = 0;
  virtual HyxMathInterval EvalFirstDeriv(const HyxMathInterval& t) const;
  virtual double EvalFirstDeriv(const double& t) const;
  virtual HyxMathInterval EvalSecondDeriv(const HyxMathInterval& t) const;
  virtual double EvalSecondDeriv(const double& t) const;
  virtual double EvalThirdDeriv(const double& t) const;
  // Both give a jet: the value in jet[0], and the k-th derivative in jet[k] for each k up to `order`. The order is 3 at
  // most, and 2 at most over an interval; it is not checked.
  virtual void EvalJet(double t, int order, double* jet) const;
  virtual void EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const;
  // Whether the value makes a step within the interval, as between two pieces that don't meet, or a derivative does up
  // to that order. The range of a derivative leaves out the steps of what it is the derivative of, so the searches for
  // roots and extremes ask for them here. A function of your own that makes steps should tell them, or a root close
  // beside one may be missed.
  virtual bool HasStep(const HyxMathInterval& /*t*/, int /*order*/) const { return false; }

  // A new copy, which the caller deletes. The functions that this one owns are copied too; those that it only refers to
  // are shared. A class may refuse with HyxMathInputError.
  virtual HyxMathFunctionX* Duplicate() const = 0;
  // A new copy, which the caller deletes, with copies even of the functions that this one only refers to.
  virtual HyxMathFunctionX* DeepDuplicate() const;
  // Always answers 1e-5 unless it is overridden. Nothing in this library reads it.
  virtual double GetChebyshevConfidenceParametre() const { return 1e-5; }

  // The derivative as a new function, which the caller deletes. It works on a DeepDuplicate of this one.
  HyxMathFunctionX* CreateDeriv() const;
  // Evaluates at n evenly spaced parameters, from exactly the low end of the interval to exactly its high end; with n =
  // 1, at the low end. Each output that is not null has room for n values.
  void Eval(const HyxMathInterval& t, int n, int mask, double* f, double* df = nullptr, double* d2f = nullptr) const;

  // The integral over the interval. It refines where it has to, so jumps of the function or its derivatives do no harm.
  // When the tolerance can't be reached, as with noisy values, it answers its best estimate, without saying so.
  //
  // It begins with 17 values, and stops where these agree, so it leaves out what is narrow and lies between them. Add
  // up the length of a curve arc by arc. A line on a surface has one arc, however many patches it crosses: cut it where
  // it enters another patch.
  double IntegrateRelative(const HyxMathInterval& t, double relativeTolerance) const;

  // Looks for one root in [low, high], starting from x, and leaves it in x. fLow and fHigh are the values of the
  // function at the two ends.
  //
  // When their signs are opposite it always answers HyxMathSuccess, and x is good to RelativeEpsilon(). Otherwise it
  // may find no root, and then answers HyxMathNotFound and leaves x alone; a root within ParametricEpsilon() beyond an
  // end gives that end. `option` and the last two arguments are not used; the pointers may be null.
  HyxMathDiagnostic SolveNewton(double low, double high, double fLow, double fHigh, int option, double& x,
                                const HyxTolerance&, const HyxMathAttrScaleOption*, HyxSoftwareConfiguration*) const;

  // The new function outer(inner(t)), which the caller deletes. It takes over both arguments, and may delete them at
  // once. A null one raises HyxFatalError.
  static HyxMathFunctionX* CreateCompositionXDel(HyxMathFunctionX* outer, HyxMathFunctionX* inner);
  // A new function of cubic arcs through the n points (x[i], y[i]), which the caller deletes. Where the points only
  // rise or only fall, so does the function. It is null when n is below 2, or when x neither strictly rises nor
  // strictly falls.
  static HyxMathFunctionX* CreateCubicInterpolation(int n, const double* x, const double* y, const HyxTolerance&);
};

// A base for functions that are defined outside this library. The arguments of its constructor are not used.
class HyxMathBasisFunctionX : public HyxMathFunctionX {
public:
  HyxMathBasisFunctionX(const HyxTolerance&, int) {}
};

// The base of this library's own functions. They give the two EvalJet, from which all else is taken, so that their
// derivatives are exact and their ranges true.
class HyxMathExactFunctionX : public HyxMathFunctionX {
public:
  using HyxMathFunctionX::Eval;
  void EvalJet(double t, int order, double* jet) const override = 0;
  void EvalJet(const HyxMathInterval& t, int order, HyxMathInterval* jet) const override = 0;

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
